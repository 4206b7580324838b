import { beforeEach, expect, it, vi } from "vitest";
import { Obj } from "../core/Obj";
import { page } from "../host/page";
import { whenFree } from "./whenFree";

let isDialogOpen = false;
let isRequesting = false;
const input = document.createElement("input");
// Each test begins long after what people have done in the one before.
let now = Date.now();
beforeEach(() => {
  vi.useFakeTimers({ now: (now += 60_000) });
  page.zorvApp = { hasOpenDialog: () => isDialogOpen, serverProxy: { hasRequests: () => isRequesting } };
});

it.each<[what: string, begin: () => void, end: () => void]>([
  ["an open dialog", () => (isDialogOpen = true), () => (isDialogOpen = false)],
  ["a request on its way", () => (isRequesting = true), () => (isRequesting = false)],
  [
    "what is being typed",
    () => {
      document.body.append(input);
      input.focus();
      input.value = "1";
    },
    () => input.blur(),
  ],
])("work waits for %s, and is done once", (_what, begin, end) => {
  const work = vi.fn();
  const owner = new Obj();
  begin();
  whenFree(owner, "work", work);
  whenFree(owner, "work", work);
  vi.advanceTimersByTime(5000);
  expect(work).not.toHaveBeenCalled();
  end();
  vi.advanceTimersByTime(5000);
  expect(work).toHaveBeenCalledTimes(1);
  whenFree(owner, "work", work);
  expect(work).toHaveBeenCalledTimes(2);
});

const act = (name: string) => document.body.dispatchEvent(new Event(name, { bubbles: true }));
it.each<[isWaited: boolean, way: string, come: () => void]>([
  [true, "a button, which has kept its click", () => act("pointerup")],
  [true, "the first Tab", () => act("keydown")],
  [true, "another field", () => document.body.appendChild(document.createElement("input")).focus()],
  [false, "the page alone, which has drawn it anew", () => {}],
])("work waits for the first key (%s) in a field that has the focus from %s", (isWaited, _way, come) => {
  input.value = "";
  document.body.replaceChildren(input);
  come();
  input.focus();
  const work = vi.fn();
  whenFree(new Obj(), "work", work);
  expect(work).toHaveBeenCalledTimes(isWaited ? 0 : 1);
  vi.advanceTimersByTime(5000);
  expect(work).toHaveBeenCalledTimes(1);
});

it("what comes for the network alone waits until people have left off", () => {
  const work = vi.fn();
  act("pointerup");
  whenFree(new Obj(), "work", work, true);
  for (const name of ["pointerup", "keydown", "pointerup"]) {
    act(name);
    vi.advanceTimersByTime(4000);
  }
  expect(work).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1500);
  expect(work).toHaveBeenCalledTimes(1);
});
