import { expect, test } from "vitest";
import type { Props } from "../../core/classes";
import { List } from "./List";

/** A list of items "0" to "4" that notes its changes as [added, removed]. */
function newList(props: Props = {}) {
  const changes: unknown[] = [];
  const items = Array.from({ length: props.count ?? 5 }, (_, tzlid) => ({ tzlid, n: `${tzlid}` }));
  const list = new List({
    items,
    ...props,
    onchange: ({ added, removed }: any) => void changes.push([added, removed]),
  });
  changes.length = 0;
  return { list, changes, selected: () => list.sortSelectedIndices() };
}
type Given = ReturnType<typeof newList>["list"];

const ALL = { multiSelect: true, allIdx: 0 };
const EVERYTHING = [0, 1, 2, 3, 4];

test.each<[string, Props, (list: Given) => unknown, selected: number[], changes: unknown[], last?: number]>([
  ["a selected item stays", { selectedIndex: 2 }, (l) => l.singleSelect(2), [2], []],
  [
    "unless the policy is to select it again",
    { selectedIndex: 2, selectionPolicy: "reselect" },
    (l) => l.singleSelect(2),
    [2],
    [[[2], [2]]],
  ],
  ["another item takes its place", { selectedIndex: 2 }, (l) => l.rangeSelect(4), [4], [[[4], [2]]], 4],
  ["toggling adds", { selectedIndex: 2 }, (l) => l.toggleSelect(1), [1, 2], [[[1], null]], 1],
  ["and takes away", { selectedIndex: 2 }, (l) => l.toggleSelect(2), [], [[null, [2]]], -1],
  ["a list of indices", { selectedIndicesList: [1, 2] }, (l) => l.select([2, 3]), [2, 3], [[[3], [1]]], 3],
  ["a map", { selectedIndices: { 1: true } }, (l) => l.set("selectedIndices", { 0: true }), [0], [[[0], [1]]], 0],
  [
    "one of several, by its index",
    { selectedIndicesList: [1, 2] },
    (l) => l.set("selectedIndex", 1),
    [1],
    [[[], [2]]],
    1,
  ],
  ["no index", { selectedIndex: 1 }, (l) => l.set("selectedIndex", -1), [], [[null, [1]]], -1],
  ["silently", { selectedIndex: 1 }, (l) => l.clearSelect(true), [], [], -1],
  ["the item for all selects all", ALL, (l) => l.addSelect("0" as any), EVERYTHING, [[EVERYTHING, null]], 4],
  [
    "and goes with any other",
    { ...ALL, selectedIndicesList: EVERYTHING },
    (l) => l.removeSelect(3),
    [1, 2, 4],
    [[null, [3, 0]]],
    4,
  ],
  [
    "taking it away takes all",
    { ...ALL, selectedIndicesList: EVERYTHING },
    (l) => l.removeSelect([0]),
    [],
    [[null, EVERYTHING]],
  ],
  [
    "one of all is selected alone",
    { ...ALL, selectedIndicesList: EVERYTHING },
    (l) => l.singleSelect(2),
    [2],
    [[[2], EVERYTHING]],
    2,
  ],
  [
    "so are given items",
    { ...ALL, selectedIndicesList: EVERYTHING },
    (l) => l.setSelectedItems([{ tzlid: 2 }]),
    [2],
    [[[], [0, 1, 3, 4]]],
  ],
])("%s", (_, props, act, expected, expectedChanges, last) => {
  const { list, changes, selected } = newList(props);
  act(list);
  expect([selected(), changes]).toEqual([expected, expectedChanges]);
  if (last === undefined) return;
  expect([list.selectedIndex, list.selectedItem?.tzlid]).toEqual([last, last < 0 ? undefined : last]);
});

test("items that the list doesn't hold come into it, or are not selected", () => {
  const { list, selected } = newList({ selectedIndex: 1 });
  list.set("selectedItem", { tzlid: "x" });
  expect([list.items!.length, selected()]).toEqual([6, [5]]);
  list.insertUnlistedValuesAt = 0;
  list.set("selectedItem", { n: "an item without id" });
  expect([list.items![0].n, selected()]).toEqual(["an item without id", [0]]);

  list.insertUnlistedValuesAt = 2;
  const [a, b] = [{ tzlid: "a" }, { tzlid: "b" }];
  list.setSelectedItems([a, list.items![4], b, a]);
  expect([list.items!.slice(2, 4), selected()]).toEqual([
    [a, b],
    [2, 3, 6],
  ]);
  expect(list.getSelectedItems()).toEqual([a, b, { tzlid: 3, n: "3" }]);
  list.setSelectedItems([list.items![0]], true);
  expect(selected()).toEqual([0, 2, 3, 6]);

  list.allowUnlistedValues = false;
  list.setSelectedItems([{ tzlid: "unknown" }, b]);
  expect(selected()).toEqual([3]);
  list.set("selectedItem", { tzlid: "unknown" });
  expect([selected(), list.items!.length]).toEqual([[], 9]);
});

test.each([
  [[2, 3, 4], 2],
  [[8, 9], 7],
  [[0, 1, 2, 3, 4, 5, 6, 7, 8, 9], undefined],
])("when the selected items %j go, the one after them is selected", (indices, next) => {
  for (const makeObservable of [false, true]) {
    const { list, selected } = newList({ count: 10, selectedIndicesList: indices, makeObservable });
    expect(list.removeSelectedItems()).toBe(indices[0]);
    expect([list.items!.length, selected()]).toEqual([10 - indices.length, next === undefined ? [] : [next]]);
  }
});
