import { beforeEach, expect, test } from "vitest";
import { range } from "./range";

const byId = (id: string) => document.getElementById(id)!;
const caret = () => {
  const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
  return [(anchorNode as Text).data ?? anchorNode, anchorOffset, isCollapsed];
};

beforeEach(() => {
  document.body.innerHTML =
    `<div id="editor" contenteditable><span id="a"><i>one</i></span><span id="b">` +
    `<i></i>two</span><span id="hidden" style="display:none">x</span></div>`;
  getSelection()!.removeAllRanges();
});

test("which edge of a text an offset is", () => {
  const { EDGE_BEGIN, EDGE_END, EDGE_MIDDLE } = range.EDGE;
  const edges = [0, 2, 3].map((offset) => range.getEdgeInfo(byId("a"), offset));
  expect(edges).toEqual([EDGE_BEGIN, EDGE_MIDDLE, EDGE_END]);
  expect(range.getEdgeInfo(document.createTextNode(""), 0)).toBe(EDGE_END);
});

test("the caret goes to an end of an element, into its text, and across texts", () => {
  range.collapseOnNode(byId("a"), false);
  expect(caret()).toEqual([byId("a"), 1, true]);
  range.collapseOnNode(byId("hidden"), true);
  expect(caret()).toEqual([byId("a"), 1, true]);
  range.collapseOnTextNode(byId("b"), 2);
  expect(caret()).toEqual(["two", 2, true]);
  range.collapseOnTextNodeIE(byId("a"), 3);
  expect(caret()).toEqual(["one", 3, true]);
  range.collapseOnTextNodeIE(byId("a"), 5);
  expect(caret()).toEqual(["two", 2, true]);
  range.collapseOnTextNodeIE(byId("a"), 500);
  expect(caret()).toEqual(["two", 2, true]);
});

test("the selection's place counts characters, whatever holds its ends", () => {
  const editor = byId("editor");
  range.selectMultipleNodes(editor, 1, byId("b").lastChild!, 2);
  expect(range.getRangeInfo()).toMatchObject({
    collapsed: false,
    startContainer: editor,
    startOffset: 3,
    endContainer: byId("b").lastChild,
    endOffset: 2,
  });
  expect(range.getRangeInfo(null, { startOffset: 7 }).startOffset).toBe(7);
  range.collapse(true);
  const info = range.getRangeInfo();
  expect([info.collapsed, info.startOffset, "endOffset" in info]).toEqual([true, 3, false]);
});

test("a selection held by the editor itself moves into its first text", () => {
  range.selectSingleNode(byId("editor"));
  const { startContainer, startOffset, endOffset } = range.getRangeInfo(byId("editor"));
  expect([(startContainer as Text).data, startOffset, endOffset]).toEqual(["one", 0, 3]);
});

test("without a selection there is an empty range and nothing to collapse", () => {
  range.collapse(true);
  expect(range.getRange().collapsed).toBe(true);
});
