import { beforeEach, expect, it, vi } from "vitest";
import { Obj } from "../core/Obj";
import { page } from "../host/page";
import { whenFree } from "./whenFree";

let isDialogOpen = false;
let isRequesting = false;
const input = document.createElement("input");
beforeEach(() => {
  vi.useFakeTimers();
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
