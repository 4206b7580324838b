import "./touchScreen.fixture";
import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { ref } from "../../core/registry";
import { Box } from "../boxes";
import { _TouchGestures } from "./_TouchGestures";
import { Button } from "./controls";
import { finger, wait } from "./fingers.fixture";

@scriptClass("test.Swiped")
class Swiped extends mix(Box, _TouchGestures) {
  override touchSwipeBegin(): void {}
}

test("a still press of any length clicks once, and not where the finger has left it; a swipe goes to the widget around and leaves no glow", async () => {
  vi.useFakeTimers();
  document.body.innerHTML = `<i id="here"></i>`;
  const onclick = vi.fn();
  const button = ref(Button.newButton("OK", onclick));
  new Swiped({ placeholder: "here", children: [button] }).render();
  const { left, top, bottom } = button.domNode.getBoundingClientRect();
  const [x, y] = [left + 20, top + 5];
  const glows = () => button.domNode.classList.contains("glow");

  await finger.press(x, y);
  expect(glows()).toBe(true);
  await finger.lift();
  expect([glows(), onclick.mock.calls.length]).toEqual([false, 1]);
  expect(onclick.mock.calls[0]![0].e.type).toBe("touchend");

  await finger.press(x, y);
  await wait(500);
  await finger.lift();
  expect(onclick).toHaveBeenCalledTimes(2);

  await finger.press(x, y);
  await wait(500);
  // Another one may stand right below it.
  await finger.move(x, bottom + 3);
  await finger.lift();
  expect([glows(), onclick.mock.calls.length]).toEqual([false, 2]);

  await finger.press(x, y);
  await finger.move(x + 30, y);
  await finger.lift();
  expect([glows(), onclick.mock.calls.length]).toEqual([false, 2]);

  // A host's touch without a place.
  button.touchSelectEnd({ evt: {} });
  expect(onclick).toHaveBeenCalledTimes(3);

  button.set("enabled", false);
  await finger.press(x, y);
  expect(glows()).toBe(false);
  await finger.lift();
  expect(onclick).toHaveBeenCalledTimes(3);
});

test("an editor that opens under the finger hears no click of that tap, and people leave the text that they were in", async () => {
  document.body.innerHTML = `<textarea style="position:absolute;top:200px"></textarea><i id="here"></i>`;
  const before = document.querySelector("textarea")!;
  const editor = document.createElement("input");
  editor.style.cssText = "position:fixed;inset:0;width:300px;height:150px";
  const onclick = vi.fn();
  editor.addEventListener("click", onclick);
  class Cell extends Swiped {
    override touchTap(): void {
      document.body.append(editor);
    }
  }
  const cell = new Cell({ placeholder: "here", cssText: "position:absolute;inset:0;width:100px;height:100px" });
  cell.render();
  before.focus();
  await finger.tap(50, 50);
  await vi.waitFor(() => expect(editor.isConnected).toBe(true));
  expect(document.activeElement).toBe(document.body);
  // The next tap's click would come after that of this one.
  await finger.tap(60, 90);
  await vi.waitFor(() => expect(onclick).toHaveBeenCalled());
  expect(onclick).toHaveBeenCalledOnce();
});

test("what lies below a button that goes with its tap hears no click", async () => {
  document.body.innerHTML = `<div style="height:200px"></div><i id="here"></i>`;
  const below = vi.fn();
  document.body.firstElementChild!.addEventListener("click", below);
  const onclick = vi.fn((): void => button.set("visible", false));
  const button = ref(Button.newButton("×", onclick, { placeholder: "here" }));
  button.render();
  Object.assign(button.domNode.style, { position: "absolute", left: "20px", top: "20px" });
  await finger.tap(25, 30);
  expect(onclick).toHaveBeenCalledOnce();
  // The next tap's click would come after that of this one.
  await finger.tap(25, 80);
  await vi.waitFor(() => expect(below).toHaveBeenCalled());
  expect(below).toHaveBeenCalledOnce();
});
