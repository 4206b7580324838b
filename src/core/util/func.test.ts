import { beforeEach, expect, test, vi } from "vitest";
import { emptyFn } from "../root";
import { func } from "./func";

test("composite runs every callback with its receiver, also those added later", () => {
  const list: unknown[] = [null, vi.fn(() => 1)];
  const both = func.composite(list);
  list.push(vi.fn());
  const receiver = { both };
  expect(receiver.both("a", 2)).toBe(undefined);
  for (const callback of list.slice(1) as any[]) {
    expect(callback.mock.calls).toEqual([["a", 2]]);
    expect(callback.mock.contexts).toEqual([receiver]);
  }
  expect(func.composite([])).toBe(emptyFn);
});

test("wrapped methods run in the order of the arguments, the target's last", () => {
  const ran: string[] = [];
  const member = (name: string) => ({ go: () => ran.push(name), [name]: 1 });
  const target = member("target");
  expect(func.wrapMethods(member("a"), member("b"), target)).toBe(target);
  target.go();
  expect(ran).toEqual(["a", "b", "target"]);
  expect(target).toMatchObject({ a: 1, b: 1, target: 1 });
  expect(func.wrapMethods({ a: 1 }, undefined)).toEqual({ a: 1 });
});

test("an overriding member reaches the one before it, and only while it runs", () => {
  const target: any = { _super: "mine", add: (n: number) => n + 1 };
  func.override(
    {
      add(n) {
        return this._super(n) * 10;
      },
      fail() {
        this._super();
        throw new Error("failed");
      },
    },
    target,
  );
  expect(target.add(1)).toBe(20);
  expect(() => target.fail()).toThrow("failed");
  expect(target._super).toBe("mine");
  const go = () => 1;
  expect(func.addMethods({ go, add: go, text: "x" }, { add: 0 })).toEqual({ go, add: 0 });
});

// Each case calls at the given times, with the time as the argument, and tells what ran: [when, argument].
beforeEach(() => {
  vi.useFakeTimers();
});

function runs(limit: (callback: (given: number) => void) => (given: number) => unknown, times: number[]) {
  const start = performance.now();
  const ran: [number, number][] = [];
  const limited = limit((given) => ran.push([Math.round(performance.now() - start), given]));
  for (const time of times) setTimeout(limited, time, time);
  vi.advanceTimersByTime(1000);
  return ran;
}

test.each<[object | undefined, number[], [number, number][]]>([
  [
    undefined,
    [0, 30, 60],
    [
      [0, 0],
      [100, 60],
    ],
  ],
  [
    undefined,
    [0, 30, 120, 250],
    [
      [0, 0],
      [100, 30],
      [200, 120],
      [300, 250],
    ],
  ],
  [{ leading: false }, [5], [[105, 5]]],
  [
    { leading: false },
    [0, 50, 300],
    [
      [100, 50],
      [400, 300],
    ],
  ],
  [
    { trailing: false },
    [0, 50, 120],
    [
      [0, 0],
      [120, 120],
    ],
  ],
])("throttle with %o, called at %o", (options, times, expected) => {
  expect(runs((callback) => func.throttle(callback, 100, options), times)).toEqual(expected);
});

test.each<[boolean, number[], [number, number][]]>([
  [false, [0, 50, 120], [[220, 120]]],
  [
    true,
    [0, 50, 200],
    [
      [0, 0],
      [200, 200],
    ],
  ],
])("debounce, immediate %s, called at %o", (immediate, times, expected) => {
  expect(runs((callback) => func.debounce(callback, 100, immediate), times)).toEqual(expected);
});

test("a throttled callback that calls itself again gets its arguments", () => {
  const given: number[] = [];
  const again = func.throttle((n: number) => {
    given.push(n);
    if (n < 3) again(n + 1);
    return n;
  }, 100);
  expect(again(1)).toBe(1);
  vi.advanceTimersByTime(1000);
  expect(given).toEqual([1, 2, 3]);
});

test("setting the device's clock back delays nothing", () => {
  const callback = vi.fn();
  const limited = func.throttle(callback, 100);
  limited();
  vi.setSystemTime(Date.now() - 3_600_000);
  limited();
  vi.advanceTimersByTime(100);
  expect(callback).toHaveBeenCalledTimes(2);
});
