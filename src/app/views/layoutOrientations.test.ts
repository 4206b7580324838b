import { expect, it } from "vitest";
import type { LayoutDefinition } from "../../models/document";
import { type Coming, LayoutOrientations, type Situation } from "./layoutOrientations";

const UPRIGHT = 1;
const LYING = 2;
const NONE = { k: "", or: 0 };
const P1 = { k: "P1", or: UPRIGHT };
const P2 = { k: "P2", or: UPRIGHT };
const L1 = { k: "L1", or: LYING };
const both = { k: "both" };
const window = { k: "window", iw: true };
const on = (orientation: number) => ({ orientation, serverOrientation: orientation });

it.each<[what: string, defn: LayoutDefinition, situation: Partial<Situation>, coming: Coming]>([
  ["made for the device as it is held", both, on(UPRIGHT), "stay"],
  ["made for the other orientation", both, on(LYING), "make anew"],
  ["without a network", both, { ...on(LYING), isOnline: false }, "stay"],
  ["that follows by itself", both, { ...on(LYING), isFitted: false }, "stay"],
  ["while the server makes others for the other orientation", both, { serverOrientation: LYING }, "make anew"],
  ["that the server has to make anew in any case", both, { isFitted: false, isOutdated: true }, "make anew"],
  ["for one orientation alone", P1, on(UPRIGHT), "stay"],
  ["with one for the other orientation", P1, on(LYING), { swapFor: "L1" }],
  ["with one for the other orientation, without a network", P1, { ...on(LYING), isOnline: false }, { swapFor: "L1" }],
  ["without one of its own for the other orientation", P2, on(LYING), { swapFor: "both" }],
  ["in a window", window, on(LYING), "stay"],
  ["for no orientation", NONE, on(LYING), "stay"],
])("a layout %s", (_what, defn, situation, coming) => {
  const layouts = [both, P1, P2, L1, window, NONE];
  for (const one of layouts) Object.assign(one, { lastOrientation: UPRIGHT });
  const usual = { ...on(UPRIGHT), isOnline: true, isFitted: true };
  expect(new LayoutOrientations(() => layouts).judge(defn, { ...usual, ...situation })).toEqual(coming);
});

it("who turns back comes to the layout that they left", () => {
  const orientations = new LayoutOrientations(() => [both, L1, P1, P2]);
  const lie = { ...on(LYING), isOnline: true, isFitted: false };
  expect(orientations.judge(P2, lie)).toEqual({ swapFor: "both" });
  orientations.leave(L1);
  expect(orientations.judge(P2, lie)).toEqual({ swapFor: "L1" });
});

it("a document for one orientation alone stays as it is", () => {
  const lie = { ...on(LYING), isOnline: true, isFitted: true };
  expect(new LayoutOrientations(() => [P1, P2]).judge(P1, lie)).toBe("stay");
});
