import { expect, test } from "vitest";
import {
  arrayUnique,
  findInArray,
  getPropertyByPath,
  isNearZero,
  mergeHashes,
  pick,
  pluck,
  range,
  repeat,
  strStartsWith,
} from "./records";

test("members reached by a path", () => {
  const record = { a: null, b: { c: [{ d: 1 }] } };
  const reach = (path: unknown) => getPropertyByPath(record, path, "default");
  expect(["a", "b.c.0.d", "a.x", "b.x", "b.c.1.d", 5].map(reach)).toEqual([
    null,
    1,
    "default",
    "default",
    "default",
    "default",
  ]);
  expect(getPropertyByPath(null, "a", 0)).toBe(0);
});

test("records and lists", () => {
  expect(mergeHashes({ a: { x: 1 }, b: 1 }, null, { a: { y: 2 } })).toEqual({ a: { y: 2 }, b: 1 });
  expect(pick({ a: 1, b: 2 }, ["a", "c"])).toStrictEqual({ a: 1, c: undefined });
  expect([pluck([{ a: 1 }, null, { a: 2 }], "a"), pluck("text", "a")]).toEqual([[1, null, 2], "text"]);
  expect(findInArray([1, 2, 1], (n) => n === 1, 1)).toBe(2);
  expect([findInArray([1], (n) => n === 2), findInArray(null, () => true)]).toEqual([-1, -1]);
  const [a, b, c] = [{ k: 1 }, { k: 2 }, { k: 1 }];
  expect(arrayUnique([a, b, c], (one, other) => one.k === other.k)).toEqual([b, c]);
  expect(repeat("x", 2)).toEqual(["x", "x"]);
  expect(repeat("x", -1)).toEqual([]);
});

test.each([
  [0, 5, 2, [0, 2, 4]],
  [5, 0, -1, [5, 4, 3, 2, 1]],
  [3, 1, 1, []],
  [0, 2, 0, [0, 1]],
])("numbers from %s to %s by %s", (start, end, step, numbers) => {
  expect(range(start, end, step)).toEqual(numbers);
});

test("texts and numbers", () => {
  expect([strStartsWith("abc", "b", 1), strStartsWith("abc", "b"), strStartsWith("abc", "", 2)]).toEqual([
    true,
    false,
    true,
  ]);
  expect([isNearZero(0.000001), isNearZero(-0.000001, 7), isNearZero(-1)]).toEqual([true, false, false]);
});
