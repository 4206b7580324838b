import "../../../css/conditions.css";
import "../../../css/dials.css";
import { describe, expect, test, vi } from "vitest";
import type { Props } from "../../core/classes";
import { ET, FN, TP } from "../../core/locale/exprCodes";
import { clone } from "../../core/util/clone";
import { page } from "../../host/page";
import type { ExprNode } from "../filters/ExprNode";
import { LEVEL_OPTIONAL } from "./ConditionModel";
import { ConditionWalk } from "./ConditionWalk";
import { ConditionWalkWithLevel } from "./ConditionWalkWithLevel";

const city = { did: "city", n: "City", t: TP.ATTR };
const year = { did: "year", n: "Year", t: TP.ATTR };
const sales = { did: "sales", n: "Sales", t: TP.METRIC };
const costs = { did: "costs", n: "Costs", t: TP.METRIC };
const name = { did: "name", n: "Name", dtp: 8 };
const founded = { did: "founded", n: "Founded", dtp: 14 };
const elements = ["Berlin", "Lima", "Oslo"].map((n) => ({ v: `h${n}`, n }));
const texts = (...values: string[]) => values.map((v) => ({ v, dtp: 8 }));

const onCity = { et: ET.AQ, a: city, fm: name, fn: FN.EQUAL, cs: texts("Oslo") };
const cities = { et: ET.AL, a: city, fm: name, fn: FN.IN_LIST, cs: texts("a", "b", "c") };
const onSales = { et: ET.MQ, m: sales, fn: FN.BETWEEN, fnt: 1, cs: [{ v: "10" }, { v: "20" }] };

let walk: ConditionWalk;
function open(condition: ExprNode, props: Props = {}, Walk = ConditionWalk): void {
  page.zorvConfig = { listSep: ";" };
  walk = new Walk({
    targets: [city, year, sales, costs],
    targetsLastMod: 1,
    dimtyTypes: LEVEL_OPTIONAL,
    getAttributeForms: () => [name, founded],
    getElements: (_attribute: unknown, { success }: any) => success({ es: elements }),
    model: clone(condition),
    placeholder: document.body.appendChild(document.createElement("div")),
    ...props,
  });
  walk.render();
}
const columns = () => (walk.columnWalk.children ?? []).map(({ alias }) => alias).join(" ");
const read = () => JSON.parse(JSON.stringify(walk.model!.get(), (_, value) => value ?? undefined));
/** The row of that name in a list of the walk. */
function row(list: string, text: string): HTMLElement {
  const rows = [...walk.domNode!.querySelectorAll<HTMLElement>(`.zorvquib-${list} :is(.item, .dial-item)`)];
  const found = rows.find(({ textContent }) => textContent === text);
  if (!found) throw new Error(`No "${text}" among ${rows.map(({ textContent }) => textContent)}`);
  return found;
}
function choose(list: string, text: string): void {
  const node = row(list, text);
  node.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  node.click();
}
const box = (index = 0) =>
  [...walk.domNode!.querySelectorAll<HTMLInputElement>(".zorvquib-cst input")].filter((input) => input.offsetParent)[
    index
  ]!;
/** Key by key, as people do. */
function type(text: string, index = 0): void {
  box(index).focus();
  box(index).value = "";
  for (const key of text || [""]) {
    const input = box(index);
    input.value += key;
    input.dispatchEvent(new Event("input", { bubbles: true }));
    input.dispatchEvent(new KeyboardEvent("keyup", { bubbles: true }));
  }
}
const canConfirm = () => walk.okBtn.visible;

describe("an untouched condition is handed over as it was", () => {
  const stored: Record<string, ExprNode> = {
    "a value": onCity,
    "a list of values": cities,
    "two bounds": onSales,
    elements: { et: ET.AE, a: city, fn: FN.IN_LIST, es: [{ v: "hRome", n: "Rome" }, elements[1]!] },
    "another metric": { et: ET.MC, m: sales, fn: FN.LESS, fnt: 1, m2: costs },
    "the form of another attribute": { et: ET.AC, a: city, fm: name, fn: FN.EQUAL, a2: year, fm2: name },
    "a prompt": { ...onCity, cs: [{ p: { did: "ask", n: "Which?", t: TP.PROMPT, st: 2563 } }] },
    "an attribute that isn't offered": { ...onCity, a: { did: "region", n: "Region", t: TP.ATTR } },
  };
  test.each(Object.entries(stored))("%s", (_name, condition) => {
    open(condition);
    expect([canConfirm(), read()]).toEqual([true, condition]);
  });
});

test("a new condition is built from column to column", () => {
  open({ et: ET.AQ });
  expect([columns(), canConfirm()]).toEqual(["target", false]);
  choose("target", "City");
  choose("fm", "Name");
  expect(columns()).toBe("target fm fn");
  choose("fn", "[Equals]");
  expect([columns(), document.activeElement]).toEqual(["target fm fn c0", box()]);
  type("Oslo");
  expect([canConfirm(), read()]).toEqual([true, onCity]);
  choose("fn", "[Is Null]");
  expect([columns(), canConfirm()]).toEqual(["target fm fn", true]);
  choose("fm", "[In List]");
  expect([columns(), canConfirm()]).toEqual(["target fm es", false]);
  choose("es", "Lima");
  choose("es", "Oslo");
  choose("es", "Lima");
  expect([canConfirm(), read()]).toEqual([true, { et: ET.AE, a: city, fn: FN.IN_LIST, es: [elements[2]] }]);
  choose("fm", "[Qualification]");
  expect(row("fm", "[In List]").classList.contains("selected")).toBe(true);
  choose("fm", "Founded");
  choose("fn", "[Equals]");
  expect(box().closest(".zorvquib-DateTextBox")).not.toBe(null);
  choose("target", "Sales");
  expect(columns()).toBe("target fn");
});

test("forms that come once people have chosen elements stand there once", () => {
  const answers: any[] = [];
  page.zorvApp = { serverRequest: (_task: unknown, callbacks: unknown) => void answers.push(callbacks) };
  vi.useFakeTimers();
  open(onCity, { getAttributeForms: undefined });
  vi.advanceTimersByTime(1000);
  choose("fm", "[In List]");
  answers[0].success({ fms: [name, founded] });
  const forms = [...walk.domNode!.querySelectorAll(".zorvquib-fm .item")].map(({ textContent }) => textContent);
  expect(forms.slice(-3)).toEqual(["[Qualification]", "Name", "Founded"]);
});

test("an object far down its list is in view, and a finger reaches those around it", () => {
  const targets = Array.from({ length: 40 }, (_, n) => ({ did: `m${n}`, n: `Metric ${10 + n}`, t: TP.METRIC }));
  open({ ...onSales, m: targets[30]! }, { targets });
  const column = (walk.columnWalk as any).target.scrollNode as HTMLElement;
  const [{ top, bottom }, box] = [row("target", "Metric 40"), column].map((node) => node.getBoundingClientRect()) as [
    DOMRect,
    DOMRect,
  ];
  expect([top > box.top, bottom < box.bottom, getComputedStyle(column).overflowY]).toEqual([true, true, "scroll"]);
});

test("what is typed is left alone, blanks and wrong texts too", () => {
  open(cities);
  type("New York; Rio");
  expect([box().value, read().cs]).toEqual(["New York; Rio", texts("New York", "Rio")]);

  open(onSales);
  type("x", 1);
  expect([canConfirm(), box(1).value, box(1).className]).toEqual([
    false,
    "x",
    expect.stringContaining("ErrValidation"),
  ]);
  expect([document.activeElement, read().cs[0].v]).toEqual([box(1), "10"]);
  type("30", 1);
  type("");
  expect([canConfirm(), read().cs[1].v]).toEqual([false, "30"]);
  type("15");
  expect([canConfirm(), read().cs.map(({ v }: any) => v)]).toEqual([true, ["15", "30"]]);
});

test("a chosen object takes the place of a typed value, and the other way round", () => {
  open(onCity);
  type("x");
  choose("cst", "Year");
  box().blur();
  expect([columns(), read().a2, box().value]).toEqual(["target fm fn c0 fm2", year, ""]);
  choose("fm2", "Founded");
  expect([canConfirm(), read().fm2]).toEqual([true, founded]);
  type("Oslo");
  expect([columns(), canConfirm(), read()]).toEqual(["target fm fn c0", true, onCity]);

  open({ ...onSales, fn: FN.LESS, cs: [{ v: "5" }] });
  expect(() => row("cst", "Sales")).toThrow("No");
  choose("cst", "Costs");
  expect([canConfirm(), read()]).toEqual([true, { et: ET.MC, m: sales, fn: FN.LESS, fnt: 1, m2: costs }]);
});

test("a press on the calendar's icon leaves it where it is", () => {
  open({ et: ET.AC, a: city, fm: founded, fn: FN.EQUAL, a2: year, fm2: founded });
  const before = columns();
  const icon = walk.domNode!.querySelector(".zorvquib-DateTextBox-icon")!;
  icon.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  expect(columns()).toBe(before);
});

test("a bound of one function doesn't hold for the next, nor a mistake for the next condition", () => {
  open({ et: ET.MQ, m: sales, fn: 1, fnt: 2, cs: [{ v: "3" }] });
  type("-3");
  expect(canConfirm()).toBe(false);
  choose("fn", "[Equals]");
  expect(canConfirm()).toBe(true);
  type("x");
  walk.set("model", clone(onCity));
  expect(canConfirm()).toBe(true);
});

test("an object of the browser becomes one to choose from", () => {
  open({ et: ET.AQ });
  const { target } = (walk.columnWalk as any).target;
  walk.ob = { browser: { target } };
  walk.onOBSelect({ did: "shop", n: "Shop", t: TP.ATTR });
  expect([read().a.n, walk.targets!.length, row("target", "Shop").classList.contains("selected")]).toEqual([
    "Shop",
    5,
    true,
  ]);
  let isDone = false;
  walk.onOK = () => void (isDone = true);
  walk.onOBSelect({ did: "best", n: "Best", t: TP.REPORT, st: 768 });
  expect([isDone, read().r.n]).toEqual([true, "Best"]);
});

test("the level that was chosen outlives further edits", () => {
  const condition: any = { tree: { level: 1 } };
  open(onSales, { condition }, ConditionWalkWithLevel);
  type("11");
  expect(condition.level).toBe(1);
  const { level } = walk as ConditionWalkWithLevel;
  level.choose(0);
  type("12");
  expect(condition.level).toBe(0);
  choose("target", "City");
  expect(condition.level).toBe(1);
  choose("target", "Costs");
  expect(condition.level).toBe(0);
});

test("keys choose too", () => {
  open(onCity);
  const press = (node: HTMLElement) =>
    node.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }));
  press(row("fn", "[Less than]"));
  press(row("cst", "Year"));
  press(row("fm2", "Name"));
  let isDone = false;
  walk.onOK = () => void (isDone = true);
  press(walk.okBtn.domNode!);
  expect([isDone, read()]).toEqual([true, { et: ET.AC, a: city, fm: name, fn: FN.LESS, a2: year, fm2: name }]);
  expect([...walk.domNode!.querySelectorAll(".item.unselectable[tabindex]")]).toEqual([]);
});
