import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dom } from "./dom";

let runs: string[];
const hear = (name: string) => () => void runs.push(name);
const scroll = (node: Element) => node.dispatchEvent(new Event("scroll"));

beforeEach(() => {
  vi.useFakeTimers();
  runs = [];
});
afterEach(() => {
  dom._bufferConnects.clear();
});

test("listeners run once, the delay after the first event of a burst, in order; the first delay holds", () => {
  const node = document.createElement("div");
  dom.attachBufferedEvent(node, "scroll", hear("a"), 50);
  dom.attachBufferedEvent(node, "scroll", hear("b"), 500);
  for (const wait of [5, 5, 39]) {
    scroll(node);
    vi.advanceTimersByTime(wait);
  }
  expect(runs).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(runs).toEqual(["a", "b"]);
  vi.advanceTimersByTime(200);
  scroll(node);
  vi.advanceTimersByTime(50);
  expect(runs).toEqual(["a", "b", "a", "b"]);
});

test("a delay of null is one of 200 ms; one of 0 runs at every event; elements without an id are kept apart", () => {
  const [usual, instant] = [document.createElement("div"), document.createElement("div")];
  dom.attachBufferedEvent(usual, "scroll", hear("usual"), null);
  dom.attachBufferedEvent(instant, "scroll", hear("instant"), 0);
  scroll(usual);
  scroll(instant);
  scroll(instant);
  vi.advanceTimersByTime(199);
  expect(runs).toEqual(["instant", "instant"]);
  vi.advanceTimersByTime(1);
  expect(runs).toEqual(["instant", "instant", "usual"]);
});

test("nothing runs after the last removal, and the page's listener is gone", () => {
  const node = document.createElement("div");
  const listener = hear("late");
  dom.attachBufferedEvent(node, "scroll", listener, 50);
  dom.attachBufferedEvent(node, "scroll", listener, 50);
  scroll(node);
  dom.detachBufferedEvent(node, "scroll", listener);
  scroll(node);
  vi.advanceTimersByTime(100);
  expect([runs, dom._bufferConnects.size, vi.getTimerCount()]).toEqual([[], 0, 0]);
  dom.detachBufferedEvent(null, "scroll", listener);
});

test("a listener that fails or removes others doesn't silence the element", () => {
  const node = document.createElement("div");
  const other = hear("removed");
  const first = vi.fn(() => {
    dom.detachBufferedEvent(node, "scroll", other);
    if (first.mock.calls.length === 2) throw new Error("broken");
  });
  dom.attachBufferedEvent(node, "scroll", first, 50);
  dom.attachBufferedEvent(node, "scroll", other, 50);
  dom.attachBufferedEvent(node, "scroll", hear("last"), 50);
  const burst = () => {
    scroll(node);
    vi.advanceTimersByTime(50);
  };
  burst();
  expect(burst).toThrow("broken");
  burst();
  expect([first.mock.calls.length, runs]).toEqual([3, ["last", "last"]]);
});
