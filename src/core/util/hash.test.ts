import { expect, test } from "vitest";
import { Obj } from "../Obj";
import { hash } from "./hash";

class Shape {
  constructor(public sides?: number) {}
}
Object.assign(Shape.prototype, { kind: "shape" });

test("copy takes inherited members, copyProps those that are there", () => {
  const target = { sides: 1, own: true };
  expect(hash.copy(new Shape(4), target)).toBe(target);
  expect(target).toEqual({ sides: 4, own: true, kind: "shape" });
  expect(hash.copy(null, target)).toBe(target);
  expect(hash.copy(undefined)).toBe(undefined);
  expect(hash.copyProps(["a", "b", "c"], { a: null, b: undefined, d: 1 })).toStrictEqual({ a: null });
});

test("walk stops at the first empty value", () => {
  expect(hash.walk("a.b.c", { a: { b: 0 } })).toBe(0);
  expect(hash.walk("a.b.c", { a: null })).toBe(null);
  expect(hash.walk("a", {})).toBe(undefined);
  expect(hash.walk("zorvquib.hash")).toBe(hash);
});

test("members are iterated in order, own ones and inherited ones as each operation says", () => {
  const map = { b: 10, a: 9, 2: 11, 10: 1 };
  expect(hash.keyarray(map)).toEqual(["2", "10", "b", "a"]);
  expect(hash.keyarray({ 7: 1, 3: 1 }, true)).toEqual([3, 7]);
  expect([hash.keyarray(new Shape(4)), hash.valarray(new Shape(4))]).toEqual([["sides"], [4, "shape"]]);
  expect([hash.any(map), hash.any(map, true), hash.any(Object.create(map)), hash.any(null)]).toEqual([
    11,
    "2",
    undefined,
    undefined,
  ]);
  const seen: string[] = [];
  hash.forEach(map, (value, name) => {
    seen.push(name);
    return value === 10 ? false : 0;
  });
  expect(seen).toEqual(["2", "10", "b"]);
  expect([{ a: null, b: undefined }, { a: 0 }, null].map(hash.isEmpty)).toEqual([true, false, true]);
  const shape = new Shape(4);
  expect(hash.clear(shape)).toBe(shape);
  expect(Object.keys(shape)).toEqual([]);
});

test("min and max compare names as texts unless they are taken as numbers", () => {
  const map = { 2: 30, 10: 4 };
  expect([hash.min(map), hash.min(map, false, true), hash.min(map, true)]).toEqual(["10", 2, 4]);
  expect([hash.max(map), hash.max(map, false, true), hash.max(map, true)]).toEqual(["2", 10, 30]);
  expect([hash.min({}), hash.max(null)]).toEqual([null, null]);
});

test("clone copies deeply and drops the class", () => {
  const source = { list: [{ a: 1 }, { a: 2 }], texts: ["x"], shape: new Shape(3), none: null };
  const copy = hash.clone(source)!;
  expect(copy).toStrictEqual({ ...source, shape: { sides: 3, kind: "shape" } });
  expect([copy.list[1] === source.list[1], copy.texts === source.texts]).toEqual([false, false]);
  expect([0, "", null].map(hash.clone)).toEqual([null, null, null]);
  expect(hash.cloneArray([{ a: 1 }, 0, "x"])).toEqual([{ a: 1 }, null, "x"]);
  expect(hash.cloneArray(null)).toEqual([]);
});

test.each<[unknown, unknown, boolean]>([
  [null, undefined, false],
  [0, 0, true],
  [0, "", false],
  [0, false, false],
  [1, "1", false],
  [[], [], true],
  [[], {}, false],
  [[1, [2]], [1, [2]], true],
  [[1, 2], [1], false],
  [{ a: 1, b: null }, { a: 1 }, false],
  [{ a: undefined }, { b: 1 }, false],
  [{ a: { b: [1] } }, { a: { b: [1] } }, true],
  [{ a: 1 }, Object.assign(Object.create(null), { a: 1 }), true],
  [new Shape(3), new Shape(3), true],
  [new Shape(3), { sides: 3 }, false],
])("%o equals %o: %s", (a, b, expected) => {
  expect(hash.equals(a, b)).toBe(expected);
  expect(hash.equals(b, a)).toBe(expected);
});

test("obj2array makes lists of marked maps at every depth", () => {
  const answer = {
    formats: { isArray: true, length: 2, 0: "a", 1: { isArray: true, length: 0 } },
    plain: { length: 1 },
  };
  expect(hash.obj2array(answer)).toBe(answer);
  expect(answer).toEqual({ formats: ["a", []], plain: { length: 1 } });
});

test.each<[any, any, any]>([
  [
    { a: 1, b: [1] },
    { a: 2, b: [2], c: 3 },
    { a: 2, b: [1, 2], c: 3 },
  ],
  [
    { a: 0, b: null, c: "" },
    { a: 5, b: 5, c: 5 },
    { a: 0, b: null, c: "" },
  ],
  [{ a: 1 }, { a: null }, { a: 1 }],
  [{ a: undefined }, { a: 5, toString: 7 }, { a: 5, toString: 7 }],
  [{ a: { b: 1, c: [1] } }, { a: { b: 2, c: 9 } }, { a: { b: 2, c: [1, 9] } }],
  [null, { a: 1 }, { a: 1 }],
  [{ a: 1 }, null, { a: 1 }],
])("%o merged with %o", (a, b, expected) => {
  const before = JSON.stringify([a, b]);
  expect(hash.mergeHashes(a, b)).toEqual(expected);
  expect(JSON.stringify([a, b])).toBe(before);
});

test("make turns plain data into an object of the class, once", () => {
  const data = { label: "x" };
  const made = hash.make(data, Obj, { extra: 1 });
  expect(made).toBe(data);
  expect(made).toMatchObject({ label: "x", extra: 1 });
  let value = 0;
  made.attachEventListener("valueChange", undefined, (event: any) => (value = event.value));
  made.set("value", 3);
  expect(value).toBe(3);
  expect(hash.make(made, Obj, { extra: 2 }).extra).toBe(1);
  made.destroy();
  expect([hash.make(null, Obj), hash.make({}, null)]).toEqual([null, null]);

  const Observing = Object.assign(class {}, { makeObservable: (given: any, props: any) => ({ given, props }) });
  expect(hash.make([1], Observing, { a: 1 })).toEqual({ given: [1], props: { a: 1 } });
});
