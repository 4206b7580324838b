import { afterEach, expect, test } from "vitest";
import { useLocale } from "../../core/locale/locales.fixture";
import { Obj } from "../../core/Obj";
import { NumberFormatCategory as KINDS } from "./FormatDefinition";
import { type NumberFormat, NumberFormatter } from "./NumberFormatter";
import { CONDENSE, shiftDecimals } from "./numberMasks";

let formatter: NumberFormatter;
afterEach(() => {
  formatter?.destroy();
  useLocale("English");
});

function open(given: Partial<NumberFormat>) {
  const formatValue: NumberFormat = {
    ...{ category: KINDS.Fixed, decimalPlaces: "2", thousandSeparator: -1, currencySymbol: "$" },
    ...{ currencyPosition: "0", format: "", negativeNumbers: "3", ...given },
  };
  const myData = new Obj({ ...formatValue }) as Obj & NumberFormat;
  const placeholder = document.body.appendChild(document.createElement("i"));
  formatter = new NumberFormatter({ formatValue, myData, placeholder });
  formatter.render();
  const { formatterContainer: panels, categoryPicker, shortcutRow } = formatter;
  const pick = (kind: number) =>
    categoryPicker.set(
      "selectedIndex",
      categoryPicker.items.findIndex(({ v }) => v === kind),
    );
  const negatives = (panel: string) => panels[panel].negativeDDL.items.map(({ n }: { n: string }) => n);
  const sample = () => formatter.preview.preview_label.domNode.textContent.replaceAll("\u00a0", " ");
  const move = (step: number) => shortcutRow[step > 0 ? "moveLeftBtn" : "moveRightBtn"].onclick();
  const shown = () => panels.children.filter(({ visible }: any) => visible).map(({ alias }: any) => alias);
  return { shortcutRow, myData, panels, pick, negatives, sample, move, shown };
}

test("fixed numbers have places, separators and forms below zero", () => {
  const { myData, panels, negatives, sample, move, shown, shortcutRow } = open({});
  expect([shown(), panels.fixed_btn.checked, negatives("fixed_hBox")[3]]).toEqual([
    ...[["fixed_hBox", "fixed_btn"], true, "(1,234.01)"],
  ]);
  expect([myData.format, sample()]).toEqual(["#,##0.00;(#,##0.00)", "1,234.12"]);
  move(1);
  expect([myData.decimalPlaces, myData.format]).toEqual([3, "#,##0.000;(#,##0.000)"]);
  for (let step = 0; step < 5; step++) move(-1);
  panels.fixed_btn.checked = false;
  panels.fixed_btn.onclick();
  expect([myData.decimalPlaces, negatives("fixed_hBox")]).toEqual([0, ["-1234", "-1234", "1234", "(1234)", "(1234)"]]);
  expect(myData.format).toBe("###0;(###0)");
  shortcutRow.fixedBtn.onclick();
  expect([panels.fixed_btn.checked, myData.thousandSeparator, myData.format]).toEqual([true, -1, "#,##0;(#,##0)"]);
});

test("currencies stand where they are wanted, and any text may be one", () => {
  const { myData, panels, negatives } = open({ category: KINDS.Currency, negativeNumbers: 1, currencyPosition: 1 });
  panels.currency_hBox1.currency_symbol.set("selectedValue", "€");
  expect([negatives("currency_hBox2")[0], myData.format]).toEqual(["-1,234.01€", '#,##0.00"€"']);
  panels.currency_hBox1.currency_symbol.set("selectedValue", '$&"');
  expect(myData.format).toBe('#,##0.00"$&"');
  panels.currency_hBox1.currency_position.set("selectedIndex", 2);
  expect([myData.currencyPosition, myData.format]).toEqual([2, '"$& "#,##0.00']);
});

test("forms below zero have the separators of the language, and masks their own", () => {
  useLocale("German");
  const { myData, negatives } = open({ category: KINDS.Currency, currencySymbol: "fr.", currencyPosition: 0 });
  expect([negatives("currency_hBox2")[0], myData.format]).toEqual(["-fr.1.234,01", '"fr."#,##0.00;("fr."#,##0.00)']);
});

test("every kind gives its mask and a sample", () => {
  const { myData, pick, sample, panels, move } = open({ category: KINDS.General, format: "General" });
  expect(myData.category).toBe(KINDS.Automatic);
  const kinds = { Date: "m/d", Time: "h:mm", Fraction: "# ?/?", Scientific: "0.00E+0#" } as const;
  for (const kind of Object.keys(kinds) as (keyof typeof kinds)[]) {
    pick(KINDS[kind]);
    expect([kind, myData.format]).toEqual([kind, kinds[kind]]);
  }
  expect(sample()).toBe("1.01E+03");
  pick(KINDS.Custom);
  expect([panels.custom_text.value, myData.customText]).toEqual(["0.00E+0#", undefined]);
  panels.custom_text.set("value", "#,##0");
  move(1);
  expect([myData.format, myData.customText, panels.custom_text.value, sample()]).toEqual([
    ...["#,##0.0", "#,##0.0", "#,##0.0", "1,234.1"],
  ]);
  pick(KINDS.Date);
  pick(KINDS.Custom);
  expect(myData.format).toBe("#,##0.0");
});

test.each([
  ["#,##0.00", 1, "#,##0.000"],
  ["#,##0.00", -1, "#,##0.0"],
  ["#,##0.0", -1, "#,##0"],
  ["#,##0", -1, "#,##0"],
  [CONDENSE, 1, '[>=1000000]#,##0.0,,"M";[>=1000]#,##0.0,"K";0.0'],
  ['"fr."#,##0.00;[>1.5]0.00', 1, '"fr."#,##0.000;[>1.5]0.000'],
])("the places of %s change by %i: %s", (mask, step, changed) => {
  expect(shiftDecimals(mask, step)).toBe(changed);
});
