import { expect, test, vi } from "vitest";
import { Obj } from "../../core/Obj";
import { VisHeatMapAnimation, workLit } from "./VisHeatMapAnimation";

const LIGHT = "rgba(51, 181, 229, 0.6)";
const node = document.createElement("div");

test("a style goes from one value to the other; a second change of it ends the first", () => {
  vi.useFakeTimers();
  const ended: string[] = [];
  const animate = (name: string, from: object, to: object, duration?: number) =>
    VisHeatMapAnimation.animate(node, name, from as never, to as never, duration, () => ended.push(name));
  animate("height", { px: 10 }, { px: 20 }, 100);
  vi.advanceTimersByTime(60);
  expect(node.style.height).toBe("16px");
  animate("background", { r: 0, g: 0, b: 0, a: 0 }, { r: 101, g: 0, b: 0, a: 1 });
  animate("height", { px: 30 }, { px: 40 }, 200);
  expect([node.style.height, ...ended]).toEqual(["20px", "height"]);
  vi.advanceTimersByTime(240);
  expect([node.style.height, ...ended]).toEqual(["40px", "height", "height"]);
  expect(node.style.background).toBe("rgba(48, 0, 0, 0.48)");
  vi.advanceTimersByTime(260);
  expect([node.style.background, ...ended]).toEqual(["", "height", "height", "background"]);
});

test("what was tapped is lit until the work is done, which ends with its owner", () => {
  vi.useFakeTimers();
  const work = vi.fn((done: () => void) => done());
  const owner = new Obj();
  workLit(owner, node, work);
  expect([node.style.background, work.mock.calls.length]).toEqual([LIGHT, 0]);
  vi.advanceTimersByTime(600);
  expect([node.style.background, work.mock.calls.length]).toEqual(["", 1]);
  workLit(owner, node, work);
  owner.destroy();
  vi.advanceTimersByTime(600);
  expect(work).toHaveBeenCalledTimes(1);
});
