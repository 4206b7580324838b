import "../touch/touchScreen.fixture";
import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Button } from "../Button";
import { Label } from "../Label";
import { finger } from "../touch/fingers.fixture";
import { _TapsClick } from "./_TapsClick";

@scriptClass("test.TappedLabel")
class TappedLabel extends mix(Label, _TapsClick) {}

test("a tap clicks once, a finger that moves on doesn't, and no mouse events follow but on inputs", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  document.body.innerHTML = `<i id="here"></i>`;
  const onclick = vi.fn();
  const text = `<p style="height:50px">text</p><input style="height:50px">`;
  const label = new TappedLabel({ placeholder: "here", allowHTML: true, text, onclick });
  label.render();
  const mouse = vi.fn();
  label.domNode!.addEventListener("mousedown", mouse);
  const [p, input] = [...label.domNode!.children].map((child) => {
    const { left, top } = child.getBoundingClientRect();
    return { x: left + 10, y: top + 10 };
  });

  await finger.tap(p!.x, p!.y);
  await finger.press(p!.x, p!.y);
  await finger.move(p!.x + 30, p!.y);
  await finger.lift();
  expect([onclick.mock.calls.length, mouse.mock.calls.length]).toEqual([1, 0]);

  await finger.tap(input!.x, input!.y);
  await vi.waitFor(() => expect(document.activeElement).toBe(label.domNode!.lastChild));
  expect(onclick).toHaveBeenCalledTimes(2);
});

test("a finger beside a button made for the mouse presses it, as browsers say, and one that has slid off it doesn't", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  document.body.innerHTML = `<style>.zorvquib-Button:active { color: red }</style><i id="here"></i>`;
  const onclick = vi.fn();
  const button = new Button({
    placeholder: "here",
    text: "Cancel",
    onclick,
    cssText: "position:fixed;left:100px;top:100px;width:80px",
  });
  button.render();
  const { left, top } = button.domNode!.getBoundingClientRect();
  await finger.tap(left + 40, top - 8);
  expect(onclick).toHaveBeenCalledTimes(1);
  // To another button, too, which may stand close by.
  await finger.press(left + 40, top + 5);
  await finger.move(left + 40, top - 9);
  await finger.lift();
  expect(onclick).toHaveBeenCalledTimes(1);
});
