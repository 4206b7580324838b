import "../../widgets/touch/touchScreen.fixture";
import "../../../css/mapped.css";
import { beforeEach, expect, test, vi } from "vitest";
import { Label } from "../../widgets/Label";
import { finger } from "../../widgets/touch/fingers.fixture";
import { List } from "./List";
import type { ListBase2 } from "./ListBase2";
import { NodeState } from "./TreeNode";
import { WidgetTree } from "./WidgetTree";

beforeEach(() => void vi.stubGlobal("zorvApp", { isTouchApp: () => true }));

let list: ListBase2;
function show<L extends ListBase2>(made: L): L {
  list = made;
  made.placeholder = document.body.appendChild(document.createElement("div"));
  made.render();
  return made;
}
/** Within the innermost element with that text. */
function placeOf(text: string): [x: number, y: number] {
  const found = [...list.domNode!.querySelectorAll("*")].filter((node) => node.textContent === text);
  const { left, top } = found.at(-1)!.getBoundingClientRect();
  return [left + 3, top + 5];
}

test.each([false, true])("a tap selects an item, two quick ones click it twice; scrolls: %s", async (usesTouches) => {
  const items = ["a", "b", "c"].map((n) => ({ n }));
  const ondblclick = vi.fn();
  const made = show(new List({ items, usesTouches, ondblclick, height: "200px" }));
  const [x, y] = placeOf("c");
  await finger.press(x, y);
  await finger.move(x + 40, y);
  await finger.lift();
  expect(made.selectedIndex).toBe(-1);
  for (let n = 0; n < 2; n++) await finger.tap(...placeOf("b"));
  expect(made.selectedItem).toBe(items[1]);
  await expect.poll(() => ondblclick.mock.calls.length).toBe(1);
});

test("a tap opens a tree's node, and selects in the list that it hits", async () => {
  const made = WidgetTree.prototype.itemFunction;
  const itemFunction = (item: any, index: number, parent: any) =>
    item.items ? made.call(parent, item, index, parent) : new Label({ text: item.n, parent });
  const tree = show(new WidgetTree({ items: [{ n: "a", items: [{ n: "b" }] }], itemFunction }));
  const node = tree.madeWidgets()[0];
  const { left, top } = node.stateNode.getBoundingClientRect();
  await finger.tap(left + 3, top + 3);
  expect(node.state).toBe(NodeState.OPENED);
  await finger.tap(...placeOf("b"));
  expect([tree.selectedIndex, node.selectedIndex, tree.selectionParentNode]).toEqual([-1, 0, node]);
});

test.each<[string, (list: ListBase2) => void]>([
  ["moves", (list) => void (list.domNode!.style.marginTop = "200px")],
  ["is rendered anew", (list) => list.renderItems()],
])("an input that is tapped has the focus, also when its list %s at that", async (_case, change) => {
  const itemMarkupFunction = () => `<div><input></div>`;
  const made = show(new List({ items: [{}], itemMarkupFunction, onchange: () => change(list) }));
  const input = () => made.domNode!.querySelector("input")!;
  const { left, top } = input().getBoundingClientRect();
  await finger.tap(left + 5, top + 5);
  expect([made.selectedIndex, document.activeElement]).toEqual([0, input()]);
});
