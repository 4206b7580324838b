import { afterEach, describe, expect, test, vi } from "vitest";
import { locales } from "../../core/locale/locales";
import { _FormatDefinition } from "./FormatDefinition";
import { FormatModel } from "./FormatModel";
import { NumberFormatUtility } from "./NumberFormatUtility";

afterEach(() => void vi.useRealTimers());

describe("formats for the server", () => {
  test("hold fills, borders and flags in its own numbers", () => {
    const fill = (value: unknown) => FormatModel.getFormatUpdate("bc", value)["FormattingPatterns"];
    const gradient = { c1: "#FF0000", c2: "#0000FF" };
    const both = { FillColor: 255, GradientColor: 16711680, GradientXOffset: 0, GradientYOffset: 0, FillStyle: 2 };
    expect(fill({ ...gradient, or: 1 })).toEqual({ ...both, GradientAngle: 0 });
    expect(fill({ ...gradient, or: 0 })).toEqual({ ...both, GradientAngle: 90 });
    expect([fill("transparent"), fill("#f00"), fill("rgb(255, 0, 0)")]).toEqual([
      ...[{ FillStyle: 1 }, { FillColor: 255, FillStyle: 0 }, { FillColor: 255, FillStyle: 0 }],
    ]);
    const update = FormatModel.getFormatUpdate("fw", true);
    FormatModel.getFormatUpdate("borderColor", "#0000FF", update);
    const color = 16711680;
    expect(update).toEqual({
      FormattingFont: { Bold: 1 },
      FormattingBorder: { TopColor: color, RightColor: color, BottomColor: color, LeftColor: color },
    });
    expect([FormatModel.getValueFromUpdate("fw", update), FormatModel.getValueFromUpdate("h", update)]).toEqual([
      ...[1, null],
    ]);
    const lines = ["2pt dotted", "1pt dashed", "none"];
    expect(lines.map((line) => FormatModel.getFormatUpdate("bts", line)["FormattingBorder"]!["TopStyle"])).toEqual([
      ...[5, 3, 0],
    ]);
    expect([5, 7, 0].map((code) => FormatModel.decodeValue("bts", code))).toEqual(["2pt solid", "1pt solid", "none"]);
    expect([1, "1", -1].map((value) => FormatModel.decodeValue("fw", value))).toEqual([true, true, false]);
    expect(() => FormatModel.getFormatUpdate("bts", "1pt wavy")).toThrow("Invalid border style value");
    expect(() => FormatModel.getFormatUpdate("constructor", 1)).toThrow("Invalid property constructor");
  });

  test("come from the styles of a unit and go there", () => {
    const styles: Record<string, any> = { font: "bold 10pt Arial", "text-decoration": "none" };
    const write = (key: string, value: unknown) => FormatModel.updateFormatBlock(styles, key, value);
    const read = (...keys: string[]) => keys.map((key) => FormatModel.getFormatBlockValue(styles, key));
    write("fsz", 12);
    write("fit", true);
    write("fun", true);
    write("fst", true);
    expect(read("ff", "fsz", "fw", "fit", "fun", "fst")).toEqual(["Arial", "12pt", true, true, true, true]);
    write("fun", false);
    write("fst", false);
    expect(styles["text-decoration"]).toBe("none");
    write("borderStyle", "2pt dashed");
    expect(styles["border"]).toBe("2pt dashed transparent");
    write("borderColor", "#ff0000");
    expect([styles["border"], ...read("btc", "bls")]).toEqual(["2pt dashed #ff0000", "#ff0000", "2pt dashed"]);
    expect(FormatModel.updateFormatBlock({ border: "1pt solid red" }, "borderStyle", "2pt dashed")["border"]).toBe(
      "2pt dashed red",
    );
    write("bc", "rgb(0, 255, 0)");
    expect(styles["background-color"]).toBe("#00ff00");
    write("bc", { c1: "#000000", c2: "#ffffff", or: 1 });
    expect([styles["background-color"], FormatModel.getGradientValues(styles)]).toEqual([
      ...[undefined, { c1: "#000000", c2: "#ffffff", or: 1 }],
    ]);
  });
});

test("one side of a border changes alone, and a border that is the same all around is one text again", () => {
  const styles: Record<string, any> = { border: "1pt solid #000000" };
  const write = (key: string, value: string) => FormatModel.updateFormatBlock(styles, key, value);
  const read = (part: "c" | "s") =>
    [..."trbl"].map((side) => FormatModel.getFormatBlockValue(styles, `b${side}${part}`));
  write("btc", "#ff0000");
  write("bls", "2pt dashed");
  write("brs", "none");
  expect([read("c"), read("s")]).toEqual([
    ["#ff0000", "#000000", "#000000", "#000000"],
    ["1pt solid", "none", "1pt solid", "2pt dashed"],
  ]);
  expect(styles["border-width"]).toBe("1pt 0pt 1pt 2pt");
  // As the unit draws it.
  const drawn = document.body.appendChild(document.createElement("div"));
  for (const name in styles) drawn.style.setProperty(name, styles[name]);
  const { borderTopColor, borderRightWidth, borderBottomStyle, borderLeftStyle } = getComputedStyle(drawn);
  expect([borderTopColor, borderRightWidth, borderBottomStyle, borderLeftStyle]).toEqual([
    ...["rgb(255, 0, 0)", "0px", "solid", "dashed"],
  ]);
  write("borderStyle", "1pt solid");
  write("borderColor", "#0000ff");
  expect(styles).toEqual({ border: "1pt solid #0000ff" });
  // A side without a colour of its own takes none from its neighbours.
  write("brc", "#ff0000");
  write("btc", "");
  expect(styles["border-color"]).toBe("currentcolor #ff0000 #0000ff #0000ff");

  const bare = FormatModel.updateFormatBlock({ border: "none" }, "bts", "2pt dashed");
  expect([bare["border-width"], bare["border-style"]]).toEqual(["2pt 0px 0px 0px", "dashed none none none"]);
});

test("edited formats are taken over, and reset where the editor has nothing", () => {
  const stored: any = {
    grid_format: { FormattingFont: { Bold: "-1", Size: "9" } },
    header_format: { FormattingFont: {} },
  };
  const edited = {
    grid_format: { FormattingFont: { Size: "12", Unknown: "1" }, FormattingNumber: { Category: "pru" } },
  };
  _FormatDefinition.saveFormatModel(edited, stored, ["grid_format", "header_format"]);
  expect(stored).toEqual({ grid_format: { FormattingFont: { Bold: "pru", Size: "12" } } });
  const standard = _FormatDefinition.getStandardFormat({ FormattingFont: { Bold: "-1" } });
  const plain = {};
  _FormatDefinition.extractModel(standard, plain);
  expect([Object.keys(standard).length, plain]).toEqual([6, { FormattingFont: { Bold: "-1" } }]);
  const { Sizes, SizesInQX, Families } = _FormatDefinition;
  expect([Sizes.length, SizesInQX.length, SizesInQX[0]!.v, SizesInQX[11]!.v, Families.length]).toEqual([
    ...[21, 12, "8", "36", 31],
  ]);
});

test.each([
  ["mmmm yyyy", "January 2026"],
  ["dddd ddd", `${locales.datetime.dayNames[0]} Mon`],
  ["m/d/yy", "7/1/26"],
  ["mm/dd/yyyy", "07/10/2026"],
  ["h:mm:ss", "8:07:04"],
  ["h:mm AM/PM", "8:07 AM/PM"],
  ['"my day" d', '"my day" 1'],
  ["#,##0.00", "1,234.12"],
  ["#,##0.00;[RED](#,##0.00)", "1,234.12"],
  ['[>=1000]#,##0,"K";0', "1K"],
])("the mask %s is shown as %s", (mask, shown) => {
  vi.useFakeTimers({ now: new Date(2026, 0, 4) });
  expect(NumberFormatUtility.applyFormatToNumber(mask, 1234.12)).toBe(shown);
});
