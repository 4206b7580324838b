import { expect, test, vi } from "vitest";
import { ref } from "../core/registry";
import { Button } from "./Button";
import { Image } from "./Image";
import { Label } from "./Label";
import { StickySections } from "./StickySections";

const show = (widget: any): any => {
  widget.placeholder = document.body.appendChild(document.createElement("i"));
  widget.render();
  return widget;
};

test("a label shows its text as text, markup only on demand, and hides itself when asked to", () => {
  const label = show(new Label({ text: `a < b & "c" &amp; d`, autoHide: true }));
  expect(label.domNode.textContent).toBe(`a < b & "c" & d`);
  label.set("text", "");
  label.set("cssText", "color:red");
  expect(label.domNode.style.display).toBe("none");
  label.set("text", "  ");
  expect([label.domNode.style.display, label.domNode.textContent]).toEqual(["block", ""]);
  label.allowHTML = true;
  label.set("text", "<b>x</b>");
  expect(label.domNode.innerHTML).toBe("<b>x</b>");
  expect(show(new Label({ text: 1, visible: false, cssText: "color: red" })).domNode.style.cssText).toBe(
    "color: red; display: none;",
  );
});

test("members that were written without `set` show after a paint", () => {
  const label = show(new Label({ text: "a", enabled: false }));
  Object.assign(label, { text: "", title: "t", enabled: true });
  label.paint();
  const { textContent, title, classList } = label.domNode;
  expect([textContent, title, classList.contains("disabled")]).toEqual(["", "t", false]);
});

test("a button clicks unless disabled, and keeps whole class words when its icon changes", () => {
  const onclick = vi.fn();
  const button = show(ref(Button.newWebButton("OK", onclick, true, { cssClass: "btn-large", iconClass: "btn" })));
  expect(button.domNode.className).toBe("zorvquib-Button zorvquib-WebButton hot btn-large btn");
  button.set("iconClass", "save");
  expect(button.domNode.className).toBe("zorvquib-Button zorvquib-WebButton hot btn-large save");
  button.domNode.click();
  button.set("enabled", false);
  button.domNode.click();
  expect([onclick.mock.calls.length, button.domNode.classList.contains("disabled")]).toEqual([1, true]);
  const props = { cssClass: "x", alias: "ok" };
  expect(Button.newActionButton("Go", onclick, props)).toMatchObject({
    cssClass: "zorvquib-WebButton x action-button",
    alias: "ok",
  });
  expect(props).toEqual({ alias: "ok" });
});

test("an image without address shows the blank pixel; its own class replaces the base class", () => {
  const image = show(new Image({ cssClass: "thumb" }));
  expect([image.domNode.className, image.imgNode.src.endsWith("/1ptrans.gif")]).toEqual(["thumb", true]);
});

test("the next section's first row pushes the title out", () => {
  const title = show(new StickySections({ currentSectionTitle: "A", cssText: "height:20px" }));
  const y = () => new DOMMatrix(getComputedStyle(title.titleNode).transform).m42;
  title.onMove({ position: 100, rowStart: 110, isNextRowNewSection: true });
  expect(y()).toBe(-11);
  title.onMove({ position: 100, rowStart: 90, isNextRowNewSection: true, sectionName: "B" });
  expect([y(), title.titleNode.innerHTML]).toEqual([-10, "B"]);
});
