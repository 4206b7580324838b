import { expect, test } from "vitest";
import { array } from "./array";

const rows = [{ k: 1 }, null, { k: "2" }, { k: 2 }, { k: 3 }];

test("searching takes the text 2 for the number 2", () => {
  expect([array.indexOf([1, 2], "2"), array.indexOf([null], undefined), array.indexOf(null, 1)]).toEqual([1, 0, -1]);
  expect([array.find(rows, "k", 2), array.find(rows, "k", 9), array.find(undefined, "k", 1)]).toEqual([2, -1, -1]);
});

test("iteration stops as asked and doesn't visit items appended meanwhile", () => {
  const list = [1, 2, 3];
  const seen: unknown[] = [];
  const receiver = {};
  array.forEach(
    list,
    function (item, index, all, isLast) {
      seen.push([item, index, isLast, this === receiver]);
      (all as number[]).push(9);
      return item === 1 ? 0 : null;
    },
    receiver,
  );
  expect(seen).toEqual([1, 2, 3].map((item, index) => [item, index, index === 2, true]));
  let visits = 0;
  array.forEach(list, () => ++visits < 2);
  expect(visits).toBe(2);
  expect(array.filter([1, 2, 3, 4], (item) => item % 2 === 0)).toEqual([2, 4]);
  expect(array.filter([1, 2, 3, 4], (item) => item > 1, { max: 2 })).toEqual([2, 3]);
  expect([array.filterOne([0, 5], (item) => item > 1), array.filterOne([0], (item) => item)]).toEqual([5, null]);
  expect(array.map([3, 4], (item, index) => item * index)).toEqual([0, 4]);
  expect([array.some([0, 1], (item) => item), array.some(null, () => true)]).toEqual([true, false]);
});

test("ensureArray copies lists and wraps the rest", () => {
  const list = [0];
  expect(array.ensureArray(list)).toEqual([0]);
  expect(array.ensureArray(list)).not.toBe(list);
  expect([array.ensureArray("x"), array.ensureArray(0)]).toEqual([["x"], []]);
});

test("distinct keeps the first of each value", () => {
  expect(array.distinct([1, "1", 1, undefined, undefined])).toEqual([1, "1", undefined]);
  expect(array.distinct(rows, "k")).toEqual([{ k: 1 }, { k: "2" }, { k: 3 }]);
});

test("insert changes the list in place", () => {
  const list: any[] = [1, 2];
  expect(array.insert(list, null, [3, 4])).toBe(list);
  array.insert(list, 0, 0);
  array.insert(list, -1, [["inner"]]);
  array.insert(list, 99, "end");
  expect(list).toEqual([0, 1, 2, 3, ["inner"], 4, "end"]);
  expect(array.insert(undefined, 5, [1])).toEqual([1]);
  const doubled = [1, 2];
  expect(array.insert(doubled, 1, doubled)).toEqual([1, 1, 2, 2]);
  const long = Array.from({ length: 300_000 }, (_, n) => n);
  expect(array.insert([-1, -2], 1, long)).toHaveLength(300_002);
});

test("removing", () => {
  const list = [1, 2, 2, 3];
  expect([array.removeItem(list, "2"), array.removeItem(list, 9)]).toEqual([1, -1]);
  array.removeIndices(list, 1, 1);
  expect(list).toEqual([1, 3]);
  const records = [{ k: 1 }, { k: 2 }, { k: 3 }, { k: 4 }];
  array.removeItems(records, "k", [{ k: 3 }, { k: 1 }, { k: "4" }]);
  expect(records).toEqual([{ k: 2 }, { k: 4 }]);
});

test("several values are looked up at once", () => {
  expect(array.indexOfMulti(["a", "b", "a"], ["x", "a"])).toEqual({ indices: [undefined, 2], map: { 1: 2 }, count: 2 });
  expect(array.indexOfMulti([1], ["1"])).toEqual({ indices: null, map: {}, count: 0 });
  expect(array.findMulti(rows, "k", [{ k: 3 }, { k: 2 }])).toEqual({ indices: [4, 3], map: { 0: 4, 1: 3 }, count: 2 });
  expect(array.findMulti(rows, "k", [{ k: 9 }])).toEqual({ indices: [], map: {}, count: 0 });
  expect(array.findMulti(rows, "k", null)).toEqual({ indices: null, map: {}, count: 0 });
});

test("sorted lists are searched by halves", () => {
  const sorted = [1, 3, 3, 3, 7].map((k) => ({ k }));
  expect([1, 3, 7, 4, 9].map((k) => array.findBin(sorted, { k }, "k"))).toEqual([0, 1, 4, -1, -1]);
  expect([array.findBin(sorted, { k: 7 }, "k", 4), array.findBin([], { k: 1 }, "k")]).toEqual([-1, -1]);
  const names = ["Ale", "beer", "Bread", "cod"].map((n) => ({ n }));
  expect(["b", "BR", "c", "zoo", ""].map((prefix) => array.search(names, prefix, "n"))).toEqual([1, 2, 3, 4, 0]);
});

test("set operations", () => {
  expect(array.difference([1, 1, 2, 3], [2], [3, 4])).toEqual([1, 1]);
  expect(array.intersection([3, 1, 1, 2], [1, 2, 3], [3, 1])).toEqual([3, 1, 1]);
  const [a, b] = [[{ k: 1 }, { k: 2 }], [{ k: 2 }]];
  expect([array.difference(a, b, "k"), array.intersection(a, b, "k")]).toEqual([[{ k: 1 }], [{ k: 2 }]]);
  const isHalf = (one: number, other: number) => one * 2 === other;
  expect([array.difference([1, 2], [2], isHalf), array.intersection([1, 2], [2], isHalf)]).toEqual([[2], [1]]);
  expect(array.difference(a, "k")).toEqual(a);
  expect(array.difference([1], null)).toEqual([1]);
  expect(() => array.difference([1])).toThrow("difference should get at least 2 parameters");
  expect(() => array.intersection([1])).toThrow("intersection should get at least 2 parameters");
});

test("sorting, picking and sets of texts", () => {
  expect(["10", 9, "1"].sort(array.numSorter)).toEqual(["1", 9, "10"]);
  expect(["b", "C", "a"].sort(array.stringSorter)).toEqual(["a", "b", "C"]);
  const deep = [2, 3, 1].map((n) => ({ in: { n } }));
  expect(array.deepSortArr(deep, "n", "in", true).map((item) => item.in.n)).toEqual([3, 2, 1]);
  expect([array.get(["a", "b"], [1, 5]), array.get(["a"], []), array.get(["a"], null)]).toEqual([
    ["b", undefined],
    [],
    null,
  ]);
  const set = array.hash(["a", 1]);
  expect([set["a"], set[1], set["constructor"]]).toEqual([true, true, undefined]);
});
