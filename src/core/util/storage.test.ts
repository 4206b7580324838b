import { beforeEach, expect, it, vi } from "vitest";
import { DOMLocalStorage, DOMStorage, localStore } from "./storage";

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: 1_000_000 });
});
const written = (key: string) => JSON.parse(localStorage.getItem(key)!);

it("keeps a value for its time to live", () => {
  localStore.setItem("short", { a: 1 }, 10).setItem("day", 0).setItem("ever", false, -1);
  expect([written("short"), written("day").ts, written("ever")]).toEqual([
    { ts: 1_010_000, data: { a: 1 } },
    1_000_000 + 86_400_000,
    { ts: -1, data: false },
  ]);
  vi.setSystemTime(1_010_000);
  expect([localStore.getItem("short"), localStore.getItemAsString("short")]).toEqual([{ a: 1 }, '{"a":1}']);
  vi.setSystemTime(1_010_001);
  expect([localStore.getItem("short"), localStore.length(), localStore.getItem("ever")]).toEqual([null, 2, false]);
  localStore.setItem("five", 5);
  expect(["five", "day", "none"].map((key) => localStore.getItemAsString(key))).toEqual(["5", 0, null]);
});

it("leaves items that other code wrote, and gives no value for them", () => {
  for (const text of ["plain", "5", "[1]", "null", "{}"]) {
    localStorage.setItem("other", text);
    expect([localStore.getItem("other"), localStorage.getItem("other")]).toEqual([undefined, text]);
  }
});

it("empties the store of an older version only", () => {
  for (const [version, stays] of [
    [3, false],
    [4, true],
    [5, true],
    [undefined, true],
  ] as const) {
    localStorage.clear();
    localStorage.setItem("kept", "x");
    if (version) localStore.setItem("__version__", version, -1);
    const store = new DOMLocalStorage();
    expect([localStorage.getItem("kept") !== null, store.getItem("__version__"), written("__version__").ts]).toEqual([
      stays,
      4,
      -1,
    ]);
  }
});

it("goes without the item when the store is full, and reports other failures", () => {
  localStore.setItem("big", "old").setItem("big", "x".repeat(6_000_000));
  expect(localStore.getItem("big")).toBeNull();
  const ring: any = {};
  ring.ring = ring;
  expect(() => localStore.setItem("ring", ring)).toThrow(TypeError);
});

it("does nothing without a store", () => {
  const none = new DOMStorage();
  expect([none.setItem("a", 1), none.getItem("a"), none.length(), none.key(0), none.clear().isSupported()]).toEqual([
    none,
    null,
    0,
    null,
    false,
  ]);
  vi.spyOn(globalThis, "localStorage", "get").mockImplementation(() => {
    throw new DOMException("refused", "SecurityError");
  });
  expect(new DOMLocalStorage().isSupported()).toBe(false);
});
