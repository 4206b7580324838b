import "../../../../css/mapped.css";
import "../../../../css/filters.css";
import { afterEach, beforeEach, describe, expect, it, test } from "vitest";
import { page } from "../../../host/page";
import type { ExprNode } from "../ExprNode";
import { CreateSetEditor } from "./CreateSetEditor";
import { nameFactory } from "./nameFactory";
import { RelationFilterExprTree } from "./RelationFilterExprTree";

let tree: RelationFilterExprTree;
let clicks: unknown[];
const show = (...items: ExprNode[]): void => {
  tree?.destroy();
  const placeholder = document.body.appendChild(document.createElement("div"));
  tree = new RelationFilterExprTree({
    items,
    placeholder,
    onnodeclick(this: any, { part }: any) {
      clicks.push([this.data.n ?? this.data.et, part]);
    },
  });
  tree.render();
};
beforeEach(() => {
  clicks = [];
  nameFactory.clear();
});
afterEach(() => tree.destroy());

const group = (fn: number, ...nds: ExprNode[]): ExprNode => ({ et: 14, fn, nds });
const named = (n: string): ExprNode => ({ et: 2, n });
const metric = (n: string): ExprNode => ({ et: 10, n, m: { n, did: n, t: 4 } });
const setOf = (node: ExprNode, ...attributes: string[]): ExprNode => ({
  et: 15,
  dmt: 4,
  dmy: { uts: attributes.map((did) => ({ utp: -1, utgt: { did, n: did }, n: did })) },
  relation: {},
  useSchema: true,
  applySubExpr: false,
  nds: [node],
});
/** The filter, with "s" and brackets for a set. */
const write = (node?: ExprNode): string => {
  if (!node) return "";
  const text = (node.nds ?? []).map(write).join(node.fn === 20 ? "|" : "&");
  const shown = node.et === 14 ? `(${text})` : node.et === 15 ? `s[${text}]` : (node.ph?.n ?? node.n);
  return (node.not ? "!" : "") + shown + (node.et === 10 && node.dmt ? "*" : "");
};
const now = () => tree.items!.map(write).join(" ");
const nodes = (list: any = tree): any[] =>
  list.madeWidgets().flatMap((node: any) => {
    const inner = node.childTree ?? node;
    return [node, ...(inner.madeWidgets ? nodes(inner) : [])];
  });
const find = (text: string): any => nodes().find(({ data }) => write(data) === text || data.n === text);
const click = (name: string, selector: string): void => {
  const found: HTMLElement | null = find(name).domNode.querySelector(selector);
  found!.click();
};

describe("a relationship set", () => {
  const link = ".zorvquib-create-set-text";

  it("is offered for conditions and groups, but not beside a set or in one", () => {
    show(group(19, group(20, named("a"), named("b")), setOf(named("c"), "Store")));
    click("b", `.zorvquib-connector ${link}`);
    click("b", `.zorvquib-cond-contents ${link}`);
    click("c", `.zorvquib-cond-contents ${link}`);
    expect(clicks.splice(0)).toEqual([
      ["b", "createSetOpt"],
      ["b", "createSet"],
    ]);
    tree.addCondition([setOf(named("d"), "Year")]);
    const isOff = () => ["(a|b)", "a", "b"].map((name) => find(name).noRelationOperator);
    expect(isOff()).toEqual([true, false, false]);
    find("s[c]").del();
    expect(isOff()).toEqual([true, false, false]);
    click("s[d]", ".zorvquib-convert-text");
    expect([now(), ...isOff()]).toEqual(["((a|b)&d)", false, false, false]);
  });

  it("takes new conditions when it is selected, and goes with its last one", () => {
    show(group(19, named("a"), setOf(named("b"), "Store")));
    const added: unknown[] = [];
    tree.onNew = ({ data }) => added.push(data!.n);
    find("s[b]").parent.singleSelect(1);
    tree.newCondition(named("c"));
    expect([now(), added]).toEqual(["(a&s[(b&c)])", ["c"]]);
    click("c", ".zorvquib-del");
    expect(now()).toBe("(a&s[b])");
    click("b", ".zorvquib-del");
    expect(now()).toBe("a");
  });

  it("is a metric condition itself, which takes no others and stays a set when it is edited", () => {
    const data: ExprNode = { ...setOf({}, "Store"), ...metric("m"), not: true };
    delete data.nds;
    show(group(19, named("a"), data));
    const [, , set, row] = nodes();
    expect([set.isMetricSet, row.data === data, row.textNode.querySelector(".zorvquib-not").offsetParent]).toEqual([
      true,
      true,
      null,
    ]);
    set.parent.singleSelect(1);
    tree.newCondition(named("b"));
    expect(now()).toBe("(a&!m*&b)");
    row.tree.modifyConditionNode(row, { et: 12, n: "n", m: { n: "n" }, not: true });
    const { nds: _none, ...asSet } = setOf({}, "Store");
    expect(data).toMatchObject({ ...asSet, et: 12, n: "n" });
    row.tree.modifyConditionNode(row, named("c"));
    expect([{ ...data }, find("c").childTree]).toEqual([named("c"), undefined]);
    show(group(19, named("a"), { ...setOf({}, "Store"), ...metric("m"), nds: null }));
    nodes()[3].del();
    expect(now()).toBe("a");
  });
});

test("a condition that is edited stays the same object and loses its mark as a new one", () => {
  const data = { ...named("a"), isNew: true, other: 1 };
  const heard: unknown[] = [];
  show(group(19, data, named("b")));
  tree.onConditionEdit = (node, wasNew) => heard.push([node.data === data, wasNew]);
  const content = metric("m");
  tree.modifyConditionNode(find("a"), content);
  expect([{ ...data }, (data as ExprNode).m === content.m, find("m").noCreateSet, heard]).toEqual([
    metric("m"),
    false,
    true,
    [[true, true]],
  ]);
});

test("a metric condition keeps how its level counts when it is edited, until it is on something else", () => {
  const data = { ...metric("m"), dmt: 7 };
  show(group(19, data, named("b")));
  tree.modifyConditionNode(find("m"), metric("n"));
  expect({ ...data }).toEqual({ ...metric("n"), dmt: 7 });
  tree.modifyConditionNode(find("n"), named("a"));
  expect({ ...data }).toEqual(named("a"));
});

test("a click passes when the node allows it", () => {
  show(group(19, named("a"), { et: 13, f: { n: "Saved" }, n: "f" }, { et: 1, xml: "<x/>", n: "x" }));
  for (const name of ["a", "f", "x"]) find(name).textNode.click();
  click("x", ".zorvquib-connector-word");
  click("a", ".zorvquib-add-cond");
  expect([clicks, tree.items![0].nds.length, tree.items![0].nds[1]]).toEqual([
    [
      ["a", "condition"],
      ["x", "andor"],
    ],
    4,
    { et: 2 },
  ]);
});

describe("dynamic conditions", () => {
  const add = () => tree.newCondition({ et: 1, idc: 1, ph: {} });
  const rename = (node: any, text: string) => {
    node.domNode.querySelector(".zorvquib-rename-text").click();
    expect(node.isEditing).toBe(true);
    node.textNode.textContent = text;
    node.textNode.blur();
  };

  it("get the lowest free number", () => {
    show();
    for (let n = 0; n < 3; n++) add();
    const name = (n: number) => `[Dynamic Condition] ${n}`;
    const names = () => tree.items![0].nds.map(({ ph }: ExprNode) => ph!.n);
    expect(names()).toEqual([1, 2, 3].map(name));
    nodes()[2].del();
    add();
    expect(names()).toEqual([1, 3, 2].map(name));
    // Those that go with a group free their names too.
    tree.remove(0);
    add();
    expect(tree.items![0].ph).toEqual({ n: name(3), idx: 0 });
  });

  it("are renamed, unless another one has the name", () => {
    show(group(19, { et: 1, ph: { n: "A" } }, { et: 1, ph: { n: "B" } }));
    const [, a, b] = nodes();
    rename(a, " <i>C</i> ");
    expect([a.data.ph.n, a.textNode.textContent, a.isEditing]).toEqual(["<i>C</i>", "<i>C</i>", false]);
    rename(a, "   ");
    expect([a.data.ph.n, a.text]).toEqual(["<i>C</i>", "<i>C</i>"]);
    rename(a, "B");
    expect([a.data.ph.n, a.text, a.isEditing, b.glow]).toEqual(["<i>C</i>", "<i>C</i>", true, true]);
    a.textNode.blur();
    expect([a.isEditing, nameFactory.names["B"]]).toEqual([false, b]);
  });
});

describe("the editor of sets", () => {
  const attrs = ["Store", "Year"].map((n) => ({ n, did: n, t: 12 }));
  const metrics = ["Sales", "Cost"].map((n) => ({ n, did: n, t: 4 }));
  let editor: CreateSetEditor;
  const open = (name: string, childIdx?: number) => {
    editor = new CreateSetEditor({ title: "Create a Set" });
    const node = find(name);
    editor.open(node, { condition: node, model: { attrs, metrics, childIdx } });
  };
  afterEach(() => editor.destroy());
  const unit = (did: string) => ({ utgt: { n: did, did }, utp: -1, agg: 1, flt: 2, gb: true, rps: 0, n: did });

  it("makes a set of a condition once an attribute is chosen", () => {
    show(group(19, named("a"), named("b")));
    open("b");
    const [ok] = editor.btnHbox!.children!;
    expect(ok.enabled).toBe(false);
    editor.attributeList.select([1]);
    editor.metricList.set("selectedIndex", 2);
    expect(ok.enabled).toBe(true);
    ok.domNode.click();
    expect([now(), editor.visible]).toEqual(["(a&s[b])", false]);
    expect(find("s[b]").data).toMatchObject({
      dmy: { uts: [unit("Year")] },
      relation: { guide: { n: "Cost", did: "Cost", t: 4, st: 1024 } },
      useSchema: false,
      applySubExpr: false,
    });
  });

  test.each([
    ["(a&b&c)", 2, "(a&s[(b&c)])"],
    ["(a&b)", 1, "s[(a&b)]"],
  ])("%s, joined to %d: %s", (name, childIdx, after) => {
    show(group(19, ...name.match(/\w/g)!.map(named)));
    open(name, childIdx);
    editor.attributeList.select([0]);
    editor.onOK();
    expect(now()).toBe(after);
  });

  it("keeps what a set has that is not on offer", () => {
    const data = setOf(named("a"), "Old", "Year");
    data.relation = { guide: { n: "Old metric", did: "Old metric" }, joTp: 1 };
    const before = JSON.parse(JSON.stringify(data));
    show(data);
    open("s[a]");
    editor.onOK();
    expect(JSON.parse(JSON.stringify(data))).toEqual({
      ...before,
      useSchema: false,
      dmy: { uts: before.dmy.uts.reverse() },
    });
    editor.metricList.set("selectedIndex", 0);
    editor.onOK();
    expect([data.relation, data.useSchema]).toEqual([{}, true]);
  });

  it("makes a metric condition a set, and back", () => {
    page.zorvApp = { supportAdvFilter: true };
    show(metric("m"));
    open("m");
    expect(editor.metricList.visible).toBe(false);
    editor.attributeList.select([0]);
    editor.onOK();
    expect(tree.items![0]).toEqual({
      ...metric("m"),
      ...setOf({}),
      dmy: { uts: [unit("Store")] },
      et: 10,
      nds: undefined,
    });
    click("m", ".zorvquib-convert-text");
    expect(tree.items![0]).toEqual(metric("m"));
    page.zorvApp = undefined;
  });
});
