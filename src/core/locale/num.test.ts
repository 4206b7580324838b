import { afterEach, describe, expect, it, test } from "vitest";
import { locales } from "./locales";
import { num } from "./num";

const english = locales.number;
const globals = globalThis as any;

/** "." between thousands, "," before decimals. */
const useGermanNumbers = () =>
  locales.update({ number: { ...english, THOUSANDSEPARATOR: ".", DECIMALSEPARATOR: "," } });

afterEach(() => {
  locales.number = english;
  delete globals.SSF;
  delete globals.zorv_profile;
});

describe("reading", () => {
  test.each([
    ["1,234.5", 1234.5],
    ["-12,345,678", -12345678],
    [".5", 0.5],
    ["1.5e-7", 1.5e-7],
    ["5.", Number.NaN],
    ["1,23", Number.NaN],
    [",123", Number.NaN],
    ["0,125", Number.NaN],
    ["1.05e3", Number.NaN],
    ["1.5e+7", Number.NaN],
    ["", Number.NaN],
    ["12 kg", Number.NaN],
    [null, Number.NaN],
    [Number.POSITIVE_INFINITY, Number.NaN],
    [1e-7, 1e-7],
  ])("%j is the number %d", (value, number) => {
    expect(num.isNumeric(value)).toBe(!Number.isNaN(number));
    expect(num.parseNumeric(value)).toBe(number);
  });

  test("whole numbers", () => {
    const read = ["1,234", "-7", 42, "1.0", "12,34", 1.5, ""].map((value) => num.parseInteger(value));
    expect(read).toEqual([1234, -7, 42, Number.NaN, Number.NaN, Number.NaN, Number.NaN]);
    expect(num.parseInteger("10", 16)).toBe(16);
  });

  it("follows the locale, and takes numbers as they are", () => {
    expect(num.parseNumeric("1,234.5")).toBe(1234.5);
    useGermanNumbers();
    const typed = ["1,5", "1.234,5", "1.234", "1,234.5", "0.125"];
    expect(typed.map(num.parseNumeric)).toEqual([1.5, 1234.5, 1234, Number.NaN, Number.NaN]);
    expect([0.256, 1.5, 1.234].map(num.parseNumeric)).toEqual([0.256, 1.5, 1.234]);
    expect(num.isInt(1.234)).toBe(false);
    expect(num.toLocaleString(1.5)).toBe("1,5");
    expect(num.toString("1.234,5", true)).toBe("1234.5");
    expect(num.countOfDecimals("2,50")).toBe(2);
    locales.update({ number: { ...english, THOUSANDSEPARATOR: "\u202F", DECIMALSEPARATOR: "," } });
    expect(["1\u202F234,5", "1 234,5", "1 23"].map(num.parseNumeric)).toEqual([1234.5, 1234.5, Number.NaN]);
    locales.update({ number: { ...english, THOUSANDSEPARATOR: "’" } });
    expect(["1’234.5", "1'234.5", "1,234.5"].map(num.parseNumeric)).toEqual([1234.5, 1234.5, Number.NaN]);
    useGermanNumbers();
    expect(num.inNumericRange(1.5, 0.5, "1.6")).toBe(0);
    expect(num.inNumericRange("1,7", 0.5, "1.6")).toBe(1);
  });
});

test.each([
  ["5", 1, 10, 0],
  [10, 1, 10, 0],
  ["11", 1, 10, 1],
  ["0", 1, 10, -1],
  [5, null, 0, 1],
  [-5, 0, undefined, -1],
  [0, 1e-7, undefined, -1],
  ["x", 1, undefined, -1],
  ["x", undefined, undefined, 0],
])("%j between %j and %j: %d", (value, min, max, side) => {
  expect(num.inNumericRange(value, min, max)).toBe(side);
});

test("lengths", () => {
  const { CM, IN, PX } = num.UNIT;
  expect(num.convertToLocalUnits(1, CM, true)).toBe("2.5400");
  expect(num.convertToLocalUnits("1.5", PX)).toBe("144");
  expect(num.convertToUSUnits(96, PX, true)).toBe("1");
  expect(num.convertUnits(CM, IN, 5.08)).toBe("2.0000");
  useGermanNumbers();
  expect(num.convertToLocalUnits(num.convertToUSUnits("2,54", CM), CM)).toBe("2,5400");
  expect(num.convertUnits(CM, IN, "5.08")).toBe("2.0000");
});

test("separators and decimals", () => {
  expect(["-123456", "1234567", "12", "1234.5678"].map((digits) => num.addSeparators(digits, ","))).toEqual([
    "-123,456",
    "1,234,567",
    "12",
    "1,234.5,678",
  ]);
  expect(num.countOfDecimals(1, ".")).toBe(0);
  expect(num.countOfDecimals("2.50", ".")).toBe(2);
  expect(["0.00%", "0", "1.2.34"].map(num.getDecimalLength)).toEqual([2, 0, 1]);
  expect(num.generateUniqueID(32)).toMatch(/^[0-9A-F]{32}$/);
});

describe("number masks", () => {
  const accounting = '"$"#,##0.00;("$"#,##0.00)';
  const condensed = '[>=1000000]#,##0,,"M";[>=1000]#,##0,"K";0';
  test.each([
    // Decimals, grouping and scaling.
    ["#,##0.00", 1234.5, "1,234.50"],
    ["#,##0", 1234567.5, "1,234,568"],
    ["#,##0", 1.5e21, "1.5e+21"],
    ["0.0#", Math.PI, "3.14"],
    ["0.0#", 3, "3.0"],
    ["#", 0, "0"],
    ["0.00", 1.005, "1.00"],
    ["0.00", 1.125, "1.13"],
    ["#,##0,", 1234567, "1,235"],
    ["#,##0.0,,", 22422599.2, "22.4"],
    ["0.0#,,;(0.0#,,)", -1250000, "(1.25)"],
    // A comma that is text.
    ['0\\,;-0","', 1234567, "1234567,"],
    ['0\\,;-0","', -1234567, "-1234567,"],
    ["0%", 0.256, "26%"],
    ["0.00%", 0.07, "7.00%"],
    ["General", 3, "3.00"],
    ['#,##0,"K"', 1234567, "1,235K"],
    ['"$"#,##0.0,,"M"', 2500000, "$2.5M"],
    // Texts hold no placeholders.
    ['0.0 "kg"', 7, "7.0 kg"],
    ['"fr."#,##0.00', 1234.5, "fr.1,234.50"],
    ['0.0"%"', 12.5, "12.5%"],
    // Currencies.
    [accounting, 1234.5, "$1,234.50"],
    [accounting, -1234.5, "($1,234.50)"],
    ['"$"#,##0.00', -1234.5, "-$1,234.50"],
    ['#,##0.00"€"', 1234.5, "1,234.50€"],
    ['"[$€-407]"#,##0.00;[RED]-"[$€-407]"#,##0.00', -5, "-€5.00"],
    ['_("$"* #,##0_)', 5000, "$5,000"],
    // Negative values.
    ["#,##0.00;[RED]#,##0.00", -1234.5, "-1,234.50"],
    ["0;0", -5, "5"],
    ['"▲ "0;"▼ "0', -5, "▼ 5"],
    ["+0.0%;-0.0%", 0.05, "+5.0%"],
    ["0%;(0%)", -0.256, "(26%)"],
    ['0.00;"loss"', -3, "loss"],
    ["#,##0_);(#,##0)", -1234, "(1,234)"],
    // Zero.
    ["+0;-0;0", 0, "0"],
    ['_($* #,##0_);_($* (#,##0);_($* "-"??_)', 0, "$-"],
    // Marks among the digits part thousands, or mean nothing.
    ["#'##0.00", 1234.5, "1,234.50"],
    ["(000) 000-0000", 1234567, "1,234,567"],
    // Conditions.
    [condensed, 5000000, "5M"],
    [condensed, 1234.12, "1K"],
    [condensed, 999, "999"],
    [condensed, -1234, "-1234"],
    ['[<0]"loss "0;0', -3, "loss 3"],
    ['[>=1000]0,"K";-0;0', 5, "5"],
    ['[>=1000]0,"K"', 5, "5"],
    // Scientific.
    ["0.00E+00", 12345, "1.23E+04"],
    ["0.00E+00", -0.00012, "-1.20E-04"],
    ["0.00E+00", 0, "0"],
    ["0.00E+00", 1000, "10.00E+02"],
    // Fractions.
    ["# ?/?", 2.75, "2 3/4"],
    ["# ?/?", -0.5, "-1/2"],
    ["# ?/?", 2.99, "3"],
    ["# ?/?", 7, "7"],
    ["# ??/??", 12.321, "12 26/81"],
    ["?/?", 0.1, "1/9"],
    ["?/?", 2.5, "5/2"],
    ["?/?", 0, "0"],
    // Texts that are numbers, and what can't be shown.
    ["0.##", " -3.10 ", "-3.10"],
    ["0.00", "Null", "Null"],
    ["0.00", "Item 3", "Item 3"],
    ["0.00", "1/2/2024", "1/2/2024"],
    ["0.00", "", ""],
    ["0.00", null, null],
    ["?/?", Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY],
    // Without a mask.
    ["", 0.1 + 0.2, "0.3"],
    ["", -1234.5678, "-1234.568"],
    ["", 0.00012345, "0.000123"],
    ["", "0.30000", "0.30000"],
    ["", Number.NaN, Number.NaN],
  ])("%s of %j: %j", (mask, value, text) => {
    expect(num.formatByMask<unknown>(mask, value)).toBe(text);
  });

  it("writes the locale's separators", () => {
    useGermanNumbers();
    expect(num.formatByMask(accounting, -1234.5)).toBe("($1.234,50)");
    expect(num.formatByMask("0%", 0.256)).toBe("26%");
    expect(num.formatByMask(undefined, 0.5)).toBe("0,5");
  });

  test("made from a kind", () => {
    expect(num.format(4, 2, "", 0.5)).toBe("50.00%");
    expect(num.format(0, 2, "", 1234.5)).toBe("1,234.50");
    expect(num.format(1, 0, "€", 1234.5)).toBe("€1,235");
    expect(num.format(6, 1, "", 12345)).toBe("1.2E+04");
    expect(num.format(9, 0, "", 2)).toBe("2.00");
  });

  test("checked", () => {
    expect([accounting, "0.00", "0.00;(0)"].map(num.validateFormat)).toEqual([true, true, false]);
  });
});

describe("date masks", () => {
  test.each([
    ["m/d/yyyy", 43831, "1/1/2020"],
    ["yy", 43831, "20"],
    ["d-mmm-yy", 43831, "1-Jan-20"],
    ["mmmm d, yyyy", 43922.25, "April 1, 2020"],
    ["m/d/yy h:mm AM/PM", 43831.75, "1/1/20 6:00 PM"],
    ["h:mm AM/PM", 43831.5, "0:00 PM"],
    ["[$-409]hh:mm:ss;@", 0.2916666, "07:00:00"],
    ["[h]:mm", 1.5, "36:00"],
    ["[h]:mm", 0.2916666, "7:00"],
    ["[h]:mm", 0, "0:00"],
    ["[h]:mm", -0.5, "-12:00"],
    ["[m]", 0.5, "720"],
    ["mm:ss", 0.01, "14:24"],
    ["yyyy-mm-dd hh:mm:ss", 45000.75, "2023-03-15 18:00:00"],
    ["dddd, mmmm d, yyyy", 45000, `${locales.datetime.dayNames[3]}, March 15, 2023`],
    ['d "days" h":"mm', 2.5, "2 days 12:00"],
    ["mm/dd/yyyy", "March 5, 2021 17:00", "03/05/2021"],
    ["m/d/yyyy", "2021-03-05", "3/5/2021"],
    ["m/d/yyyy", "no date", "no date"],
    ["m/d/yyyy", "", ""],
    ["m/d/yyyy", null, null],
  ])("%s of %j: %j", (mask, value, text) => {
    expect(num.formatByMask<unknown>(mask, value)).toBe(text);
  });
});

describe("the page's own spreadsheet formatter", () => {
  it("takes over what the rules don't cover", () => {
    globals.SSF = { format: (mask: string, value: unknown) => `${mask} of ${value}` };
    expect(num.formatByMask('0.0 "kg"', -7)).toBe('0.0 "kg" of -7');
    expect(num.formatByMask("m/d", 43831)).toBe("m/d of 43831");
    expect(num.formatByMask("0.0", 7)).toBe("7.0");
  });

  it("is replaced by the rules when it fails, and its error logged", () => {
    const logged: unknown[] = [];
    const error = new Error("no such mask");
    globals.zorv_profile = { log: (entry: unknown) => logged.push(entry) };
    globals.SSF = {
      format() {
        throw error;
      },
    };
    expect(num.formatByMask('0.0 "kg"', -7)).toBe("-7.0 kg");
    expect(num.formatBySSF("0", 1, "one")).toBe("one");
    expect(logged).toEqual([error, error]);
  });
});
