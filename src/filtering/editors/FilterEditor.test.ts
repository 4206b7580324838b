import { seeded } from "../../core/random.fixture";
import "../../../css/conditions.css";
import "../../../css/dials.css";
import { describe, expect, test } from "vitest";
import type { Class, Props } from "../../core/classes";
import { ET, FN, TP } from "../../core/locale/exprCodes";
import { clone } from "../../core/util/clone";
import { page } from "../../host/page";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import type { ExprNode } from "../filters/ExprNode";
import { FilterUtils } from "../filters/FilterUtils";
import { FilterEditor } from "./FilterEditor";
import { type FilterEditorBase, type FilterModel, normalize } from "./FilterEditorBase";
import { ReportFilterEditor } from "./ReportFilterEditor";

const city = { did: "city", n: "City", t: TP.ATTR };
const year = { did: "year", n: "Year", t: TP.ATTR };
const sales = { did: "sales", n: "Sales", t: TP.METRIC };
const costs = { did: "costs", n: "Costs", t: TP.METRIC };
const name = { did: "name", n: "Name", dtp: 8 };

const over = (m: object, v: string): ExprNode => ({ et: ET.MQ, m, fn: FN.GREATER, fnt: 1, cs: [{ v, dtp: 3 }] });
const called = (v: string): ExprNode => ({ et: ET.AQ, a: city, fm: name, fn: FN.EQUAL, cs: [{ v, dtp: 8 }] });
const group = (fn: number, ...nds: ExprNode[]): ExprNode => ({ et: ET.ANDOR, fn, nds });
/** Without marks of the editor and without what is empty. */
const plain = (value: unknown) =>
  JSON.parse(
    JSON.stringify(value, (key, member) =>
      key === "mdxUnitId" || member === false ? undefined : (member ?? undefined),
    ) ?? "null",
  );

let editor: FilterEditorBase;
let saved: FilterModel | undefined;
function open(model: FilterModel, Editor: Class<FilterEditorBase> = ReportFilterEditor, props: Props = {}): void {
  page.zorvConfig = { listSep: ";" };
  saved = undefined;
  editor = new Editor({ onSave: (model: FilterModel) => void (saved = model), ...props });
  Object.assign(editor.walk, {
    getAttributeForms: () => [name],
    getElements: (_attribute: unknown, { success }: any) => success({ es: [{ v: "hOslo", n: "Oslo" }] }),
  });
  editor.set("model", { targets: [city, year, sales, costs], ...clone(model) });
  editor.open(null);
}
const visible = (selector: string) =>
  [...editor.domNode!.querySelectorAll<HTMLElement>(selector)].filter((node) => node.offsetParent);
const texts = () => visible(".zorvquib-expr .zorvquib-cond-text");
function click(node: HTMLElement | undefined): void {
  node!.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  node!.click();
}
const save = () => {
  (editor.btnHbox as any).saveBtn.domNode.click();
  return plain({ expr: saved?.expr, limitExpr: saved?.limitExpr });
};
function type(text: string): void {
  const [box] = visible(".zorvquib-cst input") as HTMLInputElement[];
  box!.value = text;
  box!.dispatchEvent(new Event("input", { bubbles: true }));
}
const confirm = () => editor.walk.okBtn.domNode!.click();
const NO_LIMIT = group(FN.AND);

test("one condition is changed, and the rest stays as it was", () => {
  const filter = group(FN.AND, called("Oslo"), group(FN.OR, over(sales, "5"), over(costs, "7")));
  open({ expr: filter });
  click(texts()[1]);
  expect([texts().length, (editor.btnHbox as any).saveBtn.enabled]).toEqual([0, false]);
  type("50");
  confirm();
  expect(texts()[1]!.textContent).toContain("50");
  const expected = clone(filter)!;
  expected.nds![1]!.nds![0] = over(sales, "50");
  expect(save()).toEqual({ expr: expected, limitExpr: NO_LIMIT });
  expect(editor.visible).toBe(false);
});

test("a new condition that says nothing goes when its walk is left, also by closing the editor", () => {
  open({ expr: called("Oslo") });
  const add = () => click(visible(".zorvquib-FE-addCondition .zorvquib-Button")[0]);
  add();
  expect(editor.isNewCond).toBe(true);
  editor.walk.close!();
  add();
  editor.closeNode!.dispatchEvent(new MouseEvent("mouseup", { bubbles: true }));
  expect(editor.visible).toBe(false);
  editor.set("model", { expr: called("Rome") });
  editor.open(null);
  expect(texts().map(({ textContent }) => textContent)).toEqual([expect.stringContaining("Rome")]);
  expect(save().expr).toEqual(called("Rome"));
});

test("the joining word is chosen from a list", () => {
  open({ expr: group(FN.AND, called("a"), called("b"), called("c")) });
  click(visible(".zorvquib-connector-word .zorvquib-andor")[1]);
  const { list } = editor.andOrPopupRef;
  expect(list.selectedItem.did).toBe(FN.AND);
  click(list.itemsContainerNode.children[3]);
  expect(editor.andOrPopupRef.visible).toBe(false);
  expect(save().expr).toEqual(group(FN.AND, called("a"), group(FN.OR, called("b"), { ...called("c"), not: true })));
});

test("groups of one give way to their node, with its negation", () => {
  const [a, b] = [called("a"), called("b")];
  const cases: [ExprNode | null, ExprNode[]][] = [
    [null, []],
    [group(FN.AND, group(FN.OR)), []],
    [group(FN.AND, a), [a]],
    [{ ...group(FN.AND, a), not: true }, [{ ...a, not: true }]],
    [{ ...group(FN.AND, { ...a, not: true }), not: true }, [a]],
    [group(FN.AND, a, group(FN.OR, b)), [group(FN.AND, a, b)]],
  ];
  for (const [given, expected] of cases) expect(plain(normalize([clone(given)]))).toEqual(expected);
});

describe("the conditions of a grid", () => {
  const [s1, s2, c1] = [over(sales, "1"), over(sales, "2"), over(costs, "3")];

  test("a metric's condition goes to the template and back, and joins the others on its metric", () => {
    open({ expr: group(FN.AND, called("a"), s1), limitExpr: group(FN.AND, c1, s2) }, FilterEditor);
    click(visible(".zorvquib-moveToViewLimit")[0]);
    expect(save()).toEqual({ expr: called("a"), limitExpr: group(FN.AND, c1, group(FN.AND, s2, s1)) });
    editor.open(null);
    click(visible(".zorvquib-moveToViewFilter")[0]);
    expect(save()).toEqual({ expr: group(FN.AND, called("a"), c1), limitExpr: group(FN.AND, group(FN.AND, s2, s1)) });
  });

  test("the conditions of a whole group are dragged together to the template, which may be empty", async () => {
    open({ expr: group(FN.AND, called("a"), group(FN.OR, s1, c1)) }, FilterEditor);
    const [, both] = editor.mainExpr.madeWidgets()[0].madeWidgets();
    both.set("selectedIndices", { 0: true, 1: true });
    const middleOf = (node: Element): [number, number] => {
      const { left, top, height } = node.getBoundingClientRect();
      return [left + 8, top + height / 2];
    };
    const [limits] = visible(".zorvquib-FE-limitExpr");
    await mouse.drag(middleOf(both.madeWidgets()[0].contentsNode), middleOf(limits!));
    expect(save()).toEqual({ expr: called("a"), limitExpr: group(FN.AND, s1, c1) });
  });

  test("the level that is chosen in the walk moves the condition", () => {
    open({ expr: group(FN.AND, called("a"), s1), limitExpr: s2 }, FilterEditor);
    click(texts()[1]);
    (editor.walk as any).level.choose(0);
    confirm();
    expect(save()).toEqual({ expr: called("a"), limitExpr: group(FN.AND, group(FN.AND, s2, s1)) });
  });

  test("conditions on metrics stay in sight where those of the template don't show", () => {
    open({ expr: s1 }, FilterEditor, { showLimits: false });
    expect(visible(".zorvquib-moveToViewLimit")).toEqual([]);
    click(visible(".zorvquib-FE-addCondition .zorvquib-Button")[0]);
    const choose = (text: string) => click(visible(".walk .item").find(({ textContent }) => textContent === text));
    for (const text of ["Costs", "[Greater than]"]) choose(text);
    type("3");
    confirm();
    expect(save()).toEqual({ expr: group(FN.AND, s1, c1), limitExpr: NO_LIMIT });
  });
});

test("an editor that is busy takes no presses", () => {
  open({ expr: called("Oslo") });
  const atText = () => {
    const { left, top } = texts()[0]!.getBoundingClientRect();
    return texts()[0]!.contains(document.elementFromPoint(left + 3, top + 3));
  };
  const states = [false, true, false].map((busy) => {
    editor.set("busy", busy);
    return [editor.enabled, atText(), visible(".zorvquib-WaitIcon").length];
  });
  expect(states).toEqual([
    [true, true, 0],
    [false, false, 1],
    [true, true, 0],
  ]);
});

test("whatever is opened, left and saved: a filter says what the editor showed", () => {
  const random = seeded(7);
  const pick = <T>(...from: T[]): T => from[random(from.length)]!;
  const condition = (): ExprNode => {
    const made: ExprNode = pick<() => ExprNode>(
      () => called(`${random(100)}`),
      () => over(pick(sales, costs), `${random(100)}`),
      () => ({
        ...over(sales, "1"),
        fn: FN.BETWEEN,
        cs: [
          { v: "1", dtp: 3 },
          { v: `${random(50)}`, dtp: 3 },
        ],
      }),
      () => ({ ...called(""), et: ET.AL, fn: FN.IN_LIST, cs: ["a", "b c", "d"].map((v) => ({ v, dtp: 8 })) }),
      () => ({ et: ET.AE, a: city, fn: FN.NOT_IN_LIST, es: [{ v: "hRome", n: "Rome" }] }),
      () => ({ et: ET.AC, a: city, fm: name, fn: FN.LESS, a2: year, fm2: name }),
      () => ({ et: ET.MC, m: sales, fn: FN.LESS, fnt: 1, m2: costs }),
      () => ({ et: ET.F, f: { did: "f", n: "Saved", t: TP.FILTER, st: 256 } }),
      () => ({ et: ET.XML, xml: "<x/>", n: "Of the server", other: 5 }),
    )();
    return random(3) ? made : { ...made, not: true };
  };
  const filter = (depth: number): ExprNode =>
    depth && random(3)
      ? group(pick(FN.AND, FN.OR), ...Array.from({ length: 2 + random(3) }, () => filter(depth - 1)))
      : condition();

  for (let run = 0; run < 12; run++) {
    const expr = filter(3);
    open({ expr });
    // Its own kind of walk, confirmed or given up.
    for (let visit = 0; visit < 3; visit++) {
      click(pick(...texts()));
      if (!editor.showCondWalk) continue;
      expect(editor.walk.okBtn.visible).toBe(true);
      if (random(2)) confirm();
      else editor.walk.close!();
    }
    expect(save().expr).toEqual(expr);

    editor.open(null);
    const values = (node: ExprNode): ExprNode[] =>
      node.nds ? node.nds.flatMap(values) : node.et === ET.MQ && node.fn === FN.GREATER ? [node] : [];
    const [edited] = values(expr);
    const [shown] = values(saved!.expr!);
    if (edited) {
      const row = texts().find((node) => node.closest(".zorvquib-cond")!.id === idOf(shown!));
      click(row);
      type("777");
      confirm();
      edited.cs![0]!.v = "777";
    }
    const result = save().expr;
    expect(result).toEqual(expr);
    expect(FilterUtils.getExprText(saved!.expr)).toBe(FilterUtils.getExprText(expr));
    expect(xml(saved!.expr!)).toBe(xml(expr));
    editor.destroy();
  }

  /** Members become attributes in their order. */
  function xml(node: ExprNode): string {
    const sorted = JSON.stringify(node, (_, value) =>
      value && typeof value === "object" && !Array.isArray(value)
        ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
        : value,
    );
    return FilterUtils.getExprXml(JSON.parse(sorted));
  }

  function idOf(data: ExprNode): string {
    const find = (list: any): any =>
      list
        .madeWidgets()
        .map((node: any) => (node.data === data ? node : node.madeWidgets && find(node)))
        .find(Boolean);
    return find(editor.mainExpr).id;
  }
});
