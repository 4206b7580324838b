/*
 * Drives a rendered filter tree through its widgets and checks what becomes of the records behind
 * them. A filter is given in a short notation that is parsed into nodes and shown in the page,
 * then a widget found by its text is acted on. As the tree changes its records in place, they are
 * written back in the same notation and compared. The variable for the tree is shared: a test that
 * shows a filter of its own replaces the empty one set up before it.
 */
import "../../../css/mapped.css";
import "../../../css/mouse.css";
import "../../../css/filters.css";
import { afterEach, beforeEach, expect, it, test } from "vitest";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import type { ExprNode } from "./ExprNode";
import { FilterExpr } from "./FilterExpr";

let tree: FilterExpr;
/**
 * Answers the widget of the top node. The extra settings are spread last, so they can override the
 * ones given here.
 */
const show = (node: ExprNode | null, more?: object): any => {
  const placeholder = document.body.appendChild(document.createElement("div"));
  tree = new FilterExpr({ items: node ? [node] : [], editable: true, placeholder, ...more });
  tree.render();
  return tree.madeWidgets()[0];
};
beforeEach(() => void show(null));
afterEach(() => tree.destroy());

/** "(a & !b) | c": letters are conditions, "!" negates what follows. */
function parse(text: string): ExprNode {
  let at = 0;
  const readNode = (): ExprNode => {
    // The increment steps over the "!" and is truthy even from position 0, as it yields the new
    // position.
    const not = text[at] === "!" && ++at ? { not: true } : {};
    const [first] = text[at++]!;
    if (first !== "(") return { et: 1, n: first!, ...not };
    const nds = [readNode()];
    // A group has one joining code, 19 for "&" and 20 for "|". A single "|" turns the whole group,
    // so "(a&b|c)" would read as three nodes joined by 20.
    let fn = 19;
    while (text[at] !== ")") {
      if (text[at++] === "|") fn = 20;
      nds.push(readNode());
    }
    at++;
    return { et: 14, fn, nds, ...not };
  };
  text = text.replaceAll(" ", "");
  // Reads one node and stops there, so a group at the top needs brackets: "a|b" would give just a.
  return readNode();
}
const write = (node?: ExprNode): string => {
  if (!node) return "";
  const text = node.nds ? `(${node.nds.map(write).join(node.fn === 20 ? "|" : "&")})` : node.n!;
  return (node.not ? "!" : "") + text;
};
/**
 * Nodes at the top are parted by a blank, so a second one left there by mistake would show in the
 * comparison.
 */
const now = () => (tree.items as ExprNode[]).map(write).join(" ");
/** The node widget of the condition or, by its text, of the group. */
const find = (name: string, list: any = tree): any => {
  // Goes depth first and tries a group before its children. A negated condition is found by its
  // bare letter, a negated group by its text with the "!".
  for (const node of list.madeWidgets()) {
    if (write(node.data) === name || node.data.n === name) return node;
    const inner = node.madeWidgets && find(name, node);
    if (inner) return inner;
  }
};

// A group left with one child dissolves, and its negation passes to that child: "(x&!(a|b))"
// without b is "(x&!a)". A condition that moves up to first place loses its own "!". Grouping and
// ungrouping take a node with the one before it, so for a first node both change nothing.
test.each([
  ["(a&b)", "a", "del", "b"],
  ["(a&!b&c)", "a", "del", "(b&c)"],
  ["(!a&b&c)", "b", "del", "(!a&c)"],
  ["(x&!(a|b))", "b", "del", "(x&!a)"],
  ["(!(a|!b)&x)", "b", "del", "(!a&x)"],
  ["((a|b)&(c|d))", "a", "del", "(b&(c|d))"],
  ["(a&b&c)", "c", "ind", "(a&(b&c))"],
  ["(a&b&!c)", "b", "ind", "((a&b)&!c)"],
  ["(!a&b&c)", "b", "ind", "((b&!a)&c)"],
  ["(x&!a&!b)", "b", "ind", "(x&!(a|b))"],
  ["(a&b)", "a", "ind", "(a&b)"],
  ["(x|(a&b))", "a", "out", "(x|(a&b))"],
  ["(x|(a&b))", "b", "out", "(x|a|b)"],
  ["(x|!(a&b))", "b", "out", "(x|!a|b)"],
  ["(x|!(a&b&c))", "c", "out", "(x|!b|c|a)"],
])("%s, then %s %s: %s", (before, name, action, after) => {
  show(parse(before));
  find(name)[action]();
  expect(now()).toBe(after);
});

// In a group of two the new code goes to the group itself; among three, the node and the one
// before it get a group of their own. For a first node just the negation counts, as nothing joins
// it.
test.each([
  ["(a&b)", "b", 20, true, "(a|!b)"],
  ["(a&b&c)", "c", 20, false, "(a&(b|c))"],
  ["(a&b&!c)", "c", 19, false, "(a&b&c)"],
  ["(!a&b&c)", "a", 20, false, "(a&b&c)"],
])("%s, then %s is joined by %d (%s): %s", (before, name, fn, not, after) => {
  show(parse(before));
  const node = find(name);
  node.parent.edit(node, fn, not);
  expect(now()).toBe(after);
});

// The first condition stands in the tree itself, index 0. The second finds a lone condition there,
// so both go into a new group and it gets index 1. With a selected, d lands right behind it
// instead of at the end.
it("adds conditions at the top, then to a group, and behind what is selected", () => {
  const added: unknown[] = [];
  tree.onNew = ({ widget, index, data }) => added.push([widget === tree, index, data!.n]);
  for (const n of ["a", "b", "c"]) tree.newCondition({ et: 99, n });
  find("a").parent.singleSelect(0);
  tree.newCondition({ et: 99, n: "d" });
  expect([now(), added]).toEqual([
    "(a&d&b&c)",
    [
      [true, 0, "a"],
      [false, 1, "b"],
      [false, 2, "c"],
      [false, 1, "d"],
    ],
  ]);
  expect(tree.addCondition([])).toBe(null);
  expect(tree.addSingleCondition({ et: 99, n: "e" }).data.n).toBe("e");
});

it("says how nodes are joined, and of the first one only that it is negated", () => {
  show(parse("(!(a|b)&!c&(d|!e))"));
  // Reads the joining words in document order, without the square brackets that mark untranslated
  // texts. Lines of first nodes that aren't negated are hidden and drop out.
  const words = () =>
    [...document.querySelectorAll<HTMLElement>(".zorvquib-connector:not([hidden])")].map((line) =>
      line.firstElementChild!.textContent!.replace(/[[\]]/g, ""),
    );
  expect(words()).toEqual(["NOT", "OR", "AND NOT", "AND", "OR NOT"]);
  find("!(a|b)").del();
  expect([now(), words()]).toEqual(["(c&(d|!e))", ["AND", "OR NOT"]]);
});

it("tells what was clicked, also by key, and shows names as texts", () => {
  const parts: unknown[] = [];
  // Holds markup and quotes, which must come out as plain characters in both the text and its
  // tooltip.
  const name = `<i>"Sales"</i>`;
  const data = { et: 14, fn: 19, nds: [{ et: 10, m: { n: name } }, { et: 2 }] };
  show(data, {
    onnodeclick(this: any, event: any) {
      parts.push([this.data.et, event.part]);
    },
  });
  const [first, second] = tree.madeWidgets()[0].madeWidgets();
  expect([first.textNode.textContent, first.textNode.title]).toEqual([name, name]);
  expect([first.isEmpty(), second.isEmpty()]).toEqual([false, true]);
  first.textNode.click();
  second.connectorNode.firstElementChild.click();
  // Enter on a text with the button role is passed on as a click, so it reports the same part as
  // the mouse would.
  second.textNode.dispatchEvent(new KeyboardEvent("keydown", { keyCode: 13, bubbles: true } as object));
  first.contentsNode.click();
  expect(parts).toEqual([
    [10, "condition"],
    [2, "andor"],
    [2, "condition"],
    [10, undefined],
  ]);
  // Deleting is done by the node itself and ends the click, so the handler isn't told and the
  // count stays 4. The group, down to one child, gives way to it.
  first.contentsNode.querySelector(".zorvquib-del").click();
  expect([parts.length, [...tree.items!]]).toEqual([4, [{ et: 2 }]]);
});

it("selects rows, and nothing for a press beside them", async () => {
  show(parse("(a&(b|c))"));
  const press = async (node: Element, x = 3) => {
    const { left, top, height } = node.getBoundingClientRect();
    await mouse.click(left + x, top + height / 2);
  };
  await press(find("b").textNode);
  expect([find("b").selected, tree.selectionParentNode === find("b").parent]).toEqual([true, true]);
  // Hits the joining word, which selects nothing and leaves b selected.
  await press(find("c").connectorNode.firstElementChild.firstElementChild);
  expect(find("b").selected).toBe(true);
  await press(find("a").textNode);
  expect([find("a").selected, find("b").selected]).toEqual([true, false]);
  // Far to the right the press meets the joining line itself, not a word or link in it, so it
  // counts as blank and clears the selection.
  await press(find("(b|c)").connectorNode, 400);
  expect([find("a").selected, tree.selectionParentNode === tree]).toEqual([false, true]);
});

/** Drags a condition to the upper or the lower end of another one. */
async function drag(name: string, onto: string, isBelow: boolean): Promise<void> {
  const place = (node: any, share: number): [number, number] => {
    const { left, top, height } = node.contentsNode.getBoundingClientRect();
    return [left + 8, top + height * share];
  };
  const node = find(name);
  // Selects the row first; the press after it starts the drag.
  await mouse.click(...place(node, 0.5));
  await mouse.press(...place(node, 0.5));
  await mouse.move(place(node, 0.5), place(find(onto), isBelow ? 0.9 : 0.1), 6);
  expect(document.querySelector(".hasOwnAvatar")!.textContent).toContain(name);
  await mouse.release(...place(find(onto), isBelow ? 0.9 : 0.1));
  expect(document.querySelector(".hasOwnAvatar")).toBe(null);
}

// The rules for deletion hold where the node came from: in the second case b is left alone, so its
// group and its "!" go. They hold at the target too: c dropped above d becomes first there and
// loses its "!".
test.each([
  ["((a&b&!c)|(d&e))", "c", "d", false, "((a&b)|(c&d&e))"],
  ["((a&!b)|(c&d))", "a", "d", true, "(b|(c&d&a))"],
  ["(a&!b&c)", "a", "c", true, "(b&c&a)"],
  ["(a&(b|c))", "b", "a", true, "(a&b&c)"],
])("%s: %s dragged onto %s", async (before, name, onto, isBelow, after) => {
  // The tree hands both settings on to its groups; conditions get false, as it is the list around
  // them that drags and takes drops.
  show(parse(before), { draggable: true, dropZone: true });
  await drag(name, onto, isBelow);
  expect(now()).toBe(after);
});
