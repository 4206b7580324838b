/*
 * Drives a small tree in a real page and checks which nodes open, which list holds the selection,
 * what the tree tells about it, and that certain drops leave its items alone. Before each test a
 * new tree is rendered and the record of events emptied. Presses go by page coordinates, so an
 * element must be laid out to be hit; that is why nodes are opened before their children are
 * pressed.
 */
import "../../../css/mapped.css";
import { beforeEach, expect, test } from "vitest";
import { scriptClass } from "../../core/classes";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { Label } from "../../widgets/Label";
import { NodeState, type TreeNode } from "./TreeNode";
import { WidgetTree } from "./WidgetTree";

/** A tree of nodes "A" and "B" whose children are plain labels, but for the node "A3". */
@scriptClass("test.Tree")
class Tree extends WidgetTree {
  /**
   * Nodes pass this function on to their own lists, so it decides for nested items too. An empty
   * `items` still counts: "C" becomes a node, not a label.
   */
  override itemFunction(item: any, index: number, list: any): any {
    return item.items ? super.itemFunction(item, index, list) : new Label({ text: item.n, parent: list });
  }
}

const items = () => [
  { n: "A", tp: "folder", items: [{ n: "A0" }, { n: "A1" }, { n: "A2" }, { n: "A3", items: [{ n: "A30" }] }] },
  { n: "B <i>&</i>", items: [{ n: "B0" }, { n: "B1" }] },
  { n: "C", items: [] },
];

let tree: WidgetTree;
let events: unknown[];
beforeEach(() => {
  events = [];
  tree = new Tree({
    id: "tree",
    items: items(),
    placeholder: document.body.appendChild(document.createElement("div")),
    onselectionChange({ parentNode, parentNodeWas, added, removed }: any) {
      events.push([nameOf(parentNode), nameOf(parentNodeWas), added, removed]);
    },
  });
  tree.render();
  events = [];
});

/**
 * "B <i>&</i>" is cut to "B " and trimmed to "B".
 */
const nameOf = (list: any) => (list === tree ? "tree" : list.text?.slice(0, 2).trim());
const nodes = (list: any = tree): TreeNode[] => list.ctxtBuilder!.itemWidgets!;
const press = async (node: Element) => {
  const { left, top, height } = node.getBoundingClientRect();
  await mouse.click(left + 8, top + height / 2);
};

test("a press on a node's image opens and closes this node only", async () => {
  const [a, b, c] = nodes() as [TreeNode, TreeNode, TreeNode];
  expect([b.textNode!.textContent, a.textNode!.className]).toEqual(["B <i>&</i>", "zorvquib-TreeNode-text folder"]);
  // `offsetParent` is null when the container or an element around it has display none, so an
  // inner node counts as open only while its ancestors are open.
  const isOpen = (node: TreeNode) => !!node.itemsContainerNode!.offsetParent;
  expect([isOpen(a), isOpen(b)]).toEqual([false, false]);
  await press(a.stateNode!);
  const inner = nodes(a)[3]!;
  await press(inner.stateNode!);
  expect([isOpen(a), isOpen(b), isOpen(inner), a.state, events]).toEqual([true, false, true, NodeState.OPENED, []]);
  await press(inner.stateNode!);
  await press(inner.textNode!);
  expect([isOpen(a), isOpen(inner)]).toEqual([true, false]);

  await press(c.stateNode!);
  expect(c.state).toBe(NodeState.OPENED);
  b.set("state", NodeState.LEAF);
  // A hidden image would not receive the press, and the check on the leaf would then prove
  // nothing.
  b.stateNode!.style.visibility = "visible";
  await press(b.stateNode!);
  expect([b.state, isOpen(b)]).toEqual([NodeState.LEAF, false]);
});

test("only one list of the tree holds a selection, and the tree tells where it goes", async () => {
  const [a, b] = nodes() as [TreeNode, TreeNode];
  a.set("state", NodeState.OPENED);
  b.set("state", NodeState.OPENED);
  // Empties the record as it reads it, so each check sees just the events since the one before.
  const told = () => events.splice(0);
  await press(nodes(a)[2]!.domNode!);
  expect([told(), tree.selectionParentNode]).toEqual([[["A", "tree", [2], []]], a]);
  await press(nodes(a)[1]!.domNode!);
  expect(told()).toEqual([["A", "A", [1], [2]]]);
  // Moving from A1 to B0 tells two events. Clearing A's list hands the selection back to the tree,
  // which gives the first; then B takes over with [0] added and A's former [1] as removed.
  await press(nodes(b)[0]!.domNode!);
  expect(told()).toEqual([
    ["tree", "A", null, [1]],
    ["B", "A", [0], [1]],
  ]);
  expect([tree.selectionParentNode, nodes(a)[1]!.selected, nodes(b)[0]!.selected]).toEqual([b, false, true]);
  tree.clearTreeSelect();
  expect(told()).toEqual([["tree", "B", null, [0]]]);
  tree.clearTreeSelect();
  expect([told(), tree.selectionParentNode]).toEqual([[], tree]);

  tree.singleSelect(1);
  expect([told(), b.domNode!.querySelectorAll(".selected").length]).toEqual([[["tree", "tree", [1], []]], 1]);

  // The node that holds the selection goes.
  a.singleSelect(0);
  told();
  // Removing the item destroys its node, which clears its own selection first; the tree hears of
  // that and becomes the holder again.
  tree.remove(0);
  expect([told(), tree.selectionParentNode]).toEqual([[["tree", "A", null, [0]]], tree]);
});

test("a node can't be dropped into itself", () => {
  const [a] = nodes() as [TreeNode];
  const inner = nodes(a)[3]!;
  tree.singleSelect(0);
  const before = JSON.stringify(tree.items);
  const place = (widget: any, node: any) => ({ hWin: window, e: {}, node, pos: { x: 0, y: 0 }, widget });
  // A3 lies inside the dragged A, so both the node itself and a descendant are tried as targets.
  for (const target of [a, inner]) {
    const ctxt: any = { id: 1, src: place(tree, a.textNode), tgt: place(target, target.textNode) };
    ctxt.src.data = tree.getDragData(ctxt);
    expect(ctxt.src.data).toMatchObject({ html: "A", index: 0 });
    target.ondrop(ctxt);
    tree.ondragend(ctxt);
    expect(JSON.stringify(tree.items)).toBe(before);
  }
});

test("widgets that come from a configuration know their tree", () => {
  const itemConfig = { scriptClass: "zorvquib.Label", text: "x" };
  // Without an item function the builder falls back on `itemConfig`. The "outer" passed here is
  // replaced in `init`, where a tree becomes its own `tree`.
  const list = new WidgetTree({ items: [{}], itemConfig, itemFunction: undefined, tree: "outer" });
  list.render();
  expect(nodes(list)[0]!.tree).toBe(list);
  list.destroy();
});
