import { expect, test } from "vitest";
import { opensAgain } from "./targets";

const units = { window: { ifw: true }, panel: { pnk: "window" }, inside: { pnk: "panel" }, list: {} };
const document = { layouts: [{ k: "L1", loaded: true, units }] } as any;

test.each([
  ["of a list on the page", ["list"], [false, false]],
  ["of a window", ["window", "inside"], [true, true]],
  ["of both", ["window", "inside", "list"], [false, true]],
  // The chart stands in the window, too.
  ["of a list in the window around the chart", ["inside"], [false, false]],
])("a tap on what is chosen opens the window %s, with and without a way back", (_, keys, expected) => {
  expect([true, false].map((isAllowed) => opensAgain(document, keys.join("\u001E"), isAllowed))).toEqual(expected);
});
