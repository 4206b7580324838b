import "../touch/touchScreen.fixture";
import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Label } from "../Label";
import { finger } from "../touch/fingers.fixture";
import { _IsTouchLink } from "./_IsTouchLink";

@scriptClass("test.LinkedLabel")
class LinkedLabel extends mix(Label, _IsTouchLink) {
  override linkEnabled = true;
}

test("a tap on a link lights it for a moment and clicks it, unless it is off, the finger moves, or the touch was used", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  document.body.innerHTML = `<i id="here"></i>`;
  const onclick = vi.fn();
  const label = new LinkedLabel({ placeholder: "here", text: "All orders", onclick });
  label.render();
  const node = label.domNode!;
  const at = () => node.getBoundingClientRect();
  const lights = () => node.querySelectorAll(".activeLink").length;
  const tap = () => finger.tap(at().left + 10, at().top + 5);

  await tap();
  expect([onclick.mock.calls.length, lights()]).toEqual([1, 1]);
  await vi.waitFor(() => expect(lights()).toBe(0));

  label.linkEnabled = false;
  await tap();
  label.linkEnabled = true;
  window.addEventListener("touchend", (event: any) => void (event.handled = true), { once: true, capture: true });
  await tap();
  await finger.press(at().left + 10, at().top + 5);
  await finger.move(at().left + 50, at().top + 5);
  await finger.lift();
  expect([onclick.mock.calls.length, lights()]).toEqual([1, 0]);

  // The page has turned under the finger.
  await finger.press(at().left + 10, at().top + 5);
  label.unrender();
  await finger.lift();
  expect(onclick).toHaveBeenCalledTimes(1);
});
