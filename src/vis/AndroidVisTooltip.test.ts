import { beforeEach, expect, test } from "vitest";
import { AndroidVisTooltip, type TooltipItem } from "./AndroidVisTooltip";

const sheet = document.createElement("style");
sheet.textContent = `body { margin: 0; width: 600px; height: 500px; min-height: 0; position: relative }
  .vis-tooltip { position: absolute; font: 12px Arial; line-height: 20px }
  .vis-tooltip-table { border-collapse: collapse; table-layout: fixed }
  .vis-tooltip td { padding: 0 }`;

let tooltip: AndroidVisTooltip;
beforeEach(() => {
  document.head.append(sheet);
  document.body.innerHTML = "<i></i>";
  tooltip = new AndroidVisTooltip({ placeholder: document.body.firstChild, cssClass: "own" });
  tooltip.render();
  tooltip.toggle(false);
});

const show = (items: (TooltipItem | undefined)[], noColon?: boolean) => {
  tooltip.displayInfo(items, undefined, noColon);
  tooltip.toggle(true);
  return [...tooltip.domNode!.querySelectorAll("tr")];
};
const textsOf = (row: HTMLTableRowElement) => [...row.cells].map(({ textContent }) => textContent);

test("names and values stand in columns as wide as their texts", () => {
  const rows = show([{ n: "<b>A & B", v: "12" }, undefined, { n: "Longer name", v: "a\nb" }, { n: "n", v: "v" }]);
  expect(textsOf(rows[0]!)).toEqual(["<b>A & B", ":", "12"]);
  expect(rows.map(({ className }) => className.replace("vis-tooltip-tr", "").trim())).toEqual([
    "",
    "separator",
    "below-separator",
    "",
  ]);
  expect(rows[2]!.cells[2]!.querySelector("br")).toBeTruthy();
  const [name, , value] = tooltip.domNode!.querySelectorAll("col");
  const table = tooltip.domNode!.querySelector("table")!;
  expect(table.offsetWidth).toBe(Number.parseInt(name!.style.width, 10) + Number.parseInt(value!.style.width, 10) + 8);
  expect(rows[2]!.offsetHeight).toBe(40);
  expect(rows[0]!.offsetHeight).toBe(20);
  expect(tooltip.domNode!.className).toMatch(/own vis-tooltip/);
  expect(textsOf(show([{ n: "<b>a</b>", v: "1", skipEncode: true }], true)[0]!)).toEqual(["a", "", "1"]);
});

test("a long name has two lines, a long word one", () => {
  const [words, word, value, whole] = show([
    { n: "many short words ".repeat(8), v: "1" },
    { n: "W".repeat(40), v: "1" },
    { n: "n", v: "many short words ".repeat(8) },
    { n: "n", v: "many short words ".repeat(8), noTruncate: true },
  ]);
  expect(tooltip.domNode!.querySelector("col")!.style.width).toBe("165px");
  expect([words, word, value].map((row) => row!.offsetHeight)).toEqual([40, 20, 40]);
  for (const cell of [words!.cells[0], word!.cells[0], value!.cells[2]]) expect(cell!.textContent).toMatch(/\.\.\.$/);
  expect(whole!.cells[2]!.textContent!.trim()).toBe("many short words ".repeat(8).trim());
  const [encoded, plain] = ["&lt;", "<"].map((sign) => show([{ n: sign.repeat(100), v: "1" }])[0]!.cells[0]!);
  expect(encoded!.textContent).toBe(plain!.textContent);
});

test("a formula shows its powers", () => {
  const formula = (power: boolean) => [{ v: "y = 3x" }, { v: "2", isSuper: power }, { v: " + <1" }];
  const [raised, plain] = [true, false].map(
    (power) => show([{ n: "f", v: formula(power), isTrendLineFuncToken: true }])[0]!.cells[2]!,
  );
  expect([raised!.querySelector("sup")!.textContent, raised!.textContent]).toEqual(["2", "y = 3x2 + <1"]);
  expect([plain!.querySelector("sup"), plain!.textContent]).toEqual([null, "y = 3x2 + <1"]);
  const long = Array.from({ length: 30 }, (_, n) => ({ v: `${n}x`, isSuper: n % 2 === 1 }));
  const cell = show([{ n: "f", v: long, isTrendLineFuncToken: true }])[0]!.cells[2]!;
  expect(cell.textContent).toMatch(/^0x1x.*\.\.\.$/);
});

test("rows end when the tooltip is high enough, also while it is hidden", () => {
  const rows = show(Array.from({ length: 100 }, (_, n) => ({ n: `Row ${n}`, v: "1" })));
  expect(rows).toHaveLength(17);
  expect(tooltip.domNode!.offsetHeight).toBe(340);
});

test("the tooltip lies beside the point and inside the page", () => {
  tooltip.displayInfo([{ n: "Name", v: "Value" }], { x: 100, y: 100 });
  expect(tooltip.domNode!.style.display).toBe("none");
  tooltip.toggle(true);
  const { offsetWidth: w, offsetHeight: h } = tooltip.domNode!;
  const place = (x: number, y: number) => {
    tooltip.moveTo(x, y);
    return [tooltip.domNode!.offsetLeft, tooltip.domNode!.offsetTop];
  };
  const { left, top } = tooltip.domNode!.style;
  expect([left, top]).toEqual(["120px", "120px"]);
  expect(place(590, 100)).toEqual([600 - w, 120]);
  expect(place(100, 490)).toEqual([120, 500 - h]);
  expect(place(590, 490)).toEqual([600 - w, 470 - h]);
});

test("it fits into a width at the cost of its values, and shows errors as text", () => {
  const [row] = show([{ n: "Name", v: "many short words" }]);
  tooltip.doLayout(500);
  expect(row!.offsetHeight).toBe(20);
  tooltip.doLayout(100);
  expect(tooltip.domNode!.offsetWidth).toBe(100 - 2);
  expect(row!.offsetHeight).toBeGreaterThan(20);
  tooltip.renderErrMsg("<b>Lost");
  expect(tooltip.domNode!.querySelector("td")!.textContent).toBe("<b>Lost");
  expect(tooltip.domNode!.querySelectorAll("td")).toHaveLength(1);
});
