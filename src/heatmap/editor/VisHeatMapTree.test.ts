import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import "../../widgets/Button";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { type TreeOwner, VisHeatMapTree } from "./VisHeatMapTree";

interface Item {
  n: string;
  items?: Item[];
  [member: string]: any;
}
const fruit = (): Item => ({
  n: "All",
  items: [
    { n: "Fruit", items: [{ n: "Apple" }, { n: "Pear" }, { n: "<b>Fig</b>" }] },
    { n: "Nuts", items: [{ n: "Almond" }, { n: "Hazel" }] },
  ],
});

let tree: VisHeatMapTree;
function show(props: Props): void {
  const placeholder = document.body.appendChild(document.createElement("div"));
  tree = new VisHeatMapTree({ showRoot: true, rootText: "Everything", placeholder, ...props });
  tree.render();
}
beforeEach(() => {
  document.body.style.cssText = "margin:0;height:800px;font:16px/24px sans-serif";
});

const rows = () => [...tree.domNode!.querySelectorAll<HTMLElement>(".heatmap-tree-div")];
const textOf = (row: Element) => row.querySelector(".heatmap-tree-text")!.textContent!;
const rowOf = (text: string) => rows().find((row) => textOf(row) === text)!;
/** What is seen, with a sign for the tick. */
const look = () =>
  rows()
    .filter(({ offsetHeight }) => offsetHeight)
    .map((row) => {
      const { classList } = row;
      return (classList.contains("selected") ? "+" : classList.contains("partSelected") ? "~" : "") + textOf(row);
    })
    .join(" ");

const tap = (element: Element): Promise<void> => finger.tap(...middleOf(element));
const tick = (text: string) => tap(rowOf(text).querySelector(".heatmap-tree-text")!);
const open = (text: string) => tap(rowOf(text).querySelector(".heatmap-tree-state-text")!);

test("a tick reaches all rows below, seen or not, and tells the rows above", async () => {
  show({ dataProvider: fruit() });
  const heard: boolean[] = [];
  tree.register({ notify: (hasTicks) => heard.push(hasTicks) });
  expect([look(), heard]).toEqual(["Everything Fruit Nuts", [false]]);
  await tick("Fruit");
  await open("Fruit");
  expect(look()).toBe("~Everything +Fruit +Apple +Pear +<b>Fig</b> Nuts");
  expect(heard.at(-1)).toBe(true);
  await tick("Pear");
  expect(look()).toBe("~Everything ~Fruit +Apple Pear +<b>Fig</b> Nuts");
  await tick("Fruit");
  await tick("Nuts");
  expect(look()).toBe("+Everything +Fruit +Apple +Pear +<b>Fig</b> +Nuts");
  await tick("Everything");
  await open("Fruit");
  await open("Nuts");
  expect(look()).toBe("Everything Fruit Nuts Almond Hazel");
  expect(heard.at(-1)).toBe(false);
});

test("the owner keeps what was opened and ticked for the next tree of the same data", async () => {
  const owner: TreeOwner = {};
  const dataProvider = fruit();
  show({ dataProvider, owner });
  await open("Fruit");
  await open("Nuts");
  await tick("Fruit");
  await tick("Apple");
  await open("Nuts");
  const before = look();
  expect(before).toBe("~Everything ~Fruit Apple +Pear +<b>Fig</b> Nuts");
  tree.destroy();
  show({ dataProvider, owner });
  expect(look()).toBe(before);
});

test("rows made anew leave nothing of the old ones", async () => {
  const dataProvider = fruit();
  const buttonNodeWidget = { scriptClass: "zorvquib.Button", text: "Go" };
  dataProvider.items![1]!.buttonNodeWidget = buttonNodeWidget;
  const before = Object.keys(all).length;
  show({ dataProvider });
  await open("Fruit");
  const alive = Object.keys(all).length;
  dataProvider.items!.shift();
  tree.refresh();
  expect(look()).toContain("Fruit");
  tree.needRefresh = true;
  tree.refresh();
  expect(look()).toBe("Everything Nuts");
  expect(Object.keys(all).length).toBe(alive - 4);
  dataProvider.items = [];
  tree.needRefresh = true;
  tree.refresh();
  await tick("Everything");
  expect(look()).toBe("Everything");
  expect(rowOf("Everything").classList).toContain("disabled");
  tree.destroy();
  expect(Object.keys(all).length).toBe(before);
});

test("a row does its own work, a button in it too", async () => {
  const itemFunction = vi.fn();
  const onclick = vi.fn();
  const buttonNodeWidget = { scriptClass: "zorvquib.Button", text: "Go", onclick, ontouchend: onclick };
  show({
    isSelectable: false,
    buttonNodeCss: "",
    showRoot: false,
    items: [{ n: "Row", itemFunction, buttonNodeWidget }],
  });
  await tick("Row");
  expect([itemFunction.mock.calls.length, look()]).toEqual([1, "Row"]);
  await tap(tree.domNode!.querySelector(".zorvquib-Button")!);
  expect(itemFunction).toHaveBeenCalledTimes(1);
  await expect.poll(() => onclick.mock.calls.length).toBeGreaterThan(0);
});

test("a high tree follows the finger, and the next one begins where it was left", async () => {
  const owner: TreeOwner = {};
  const dataProvider: Item = {
    n: "",
    items: [
      { n: "Few", items: [{ n: "One" }] },
      { n: "Many", items: Array.from({ length: 30 }, (_, n) => ({ n: `Row ${n}` })) },
    ],
  };
  const top = () =>
    Math.round(rowOf("Few").getBoundingClientRect().top - tree.scrollboxNode.getBoundingClientRect().top);
  show({ dataProvider, owner, heightLimit: 445 });
  const rootHeight = rowOf("Everything").offsetHeight;
  await finger.press(100, 100);
  await finger.move(100, 60);
  await finger.lift();
  expect(top()).toBe(0);
  await open("Many");
  expect(tree.scrollboxNode.offsetHeight).toBe(443 - rootHeight);
  await finger.press(100, 300);
  await finger.move(100, 280);
  await finger.move(100, 200);
  await wait(150);
  await finger.move(100, 200);
  expect(top()).toBe(-100);
  await wait(50);
  await finger.lift();
  await wait(600);
  const left = top();
  expect(left).toBeLessThanOrEqual(-100);
  tree.destroy();
  show({ dataProvider, owner, heightLimit: 445 });
  expect(top()).toBe(left);
  // Less is left than was scrolled away.
  const many = rowOf("Many");
  all[many.parentElement!.id].clickHandler({ target: many.querySelector(".heatmap-tree-state-text") });
  expect(top()).toBe(0);
});
