import { expect, it } from "vitest";
import type { RequestCallbacks } from "../../host/request";
import { takesBack } from "./takesBack";

/** Chooses "a", "b", … and answers the requests' callbacks. */
async function choose(...names: string[]) {
  const chooser = {
    marked: "none",
    takeBackChoice: undefined as (() => void) | undefined,
  };
  const requests: Required<Pick<RequestCallbacks, "failure" | "canceled" | "complete">>[] = [];
  for (const name of names) {
    requests.push(takesBack(chooser) as any);
    const before = chooser.marked;
    chooser.marked = name;
    chooser.takeBackChoice = () => {
      chooser.marked = before;
    };
    await Promise.resolve();
  }
  const end = (at: number, how?: "failure" | "canceled") => {
    if (how) requests[at]![how]({});
    requests[at]!.complete();
  };
  return { chooser, end };
}

it.each([
  ["a", []],
  ["none", ["failure"]],
  ["none", ["canceled"]],
  ["b", [undefined, undefined]],
  ["a", [undefined, "failure"]],
  // Another choice was made before the server refused this one.
  ["b", ["failure", undefined]],
  ["none", ["failure", "canceled"]],
  ["a", [undefined, "failure", "failure"]],
] as const)("what is marked at the end is what the server has taken: %s after %j", async (marked, outcomes) => {
  const { chooser, end } = await choose(...["a", "b", "c"].slice(0, Math.max(outcomes.length, 1)));
  for (const [at, how] of outcomes.entries()) end(at, how);
  expect(chooser.marked).toBe(marked);
});
