import { afterEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import { Container } from "../Container";
import { PopupWidget } from "../popup/PopupWidget";
import { Widget } from "../Widget";
import { _HasPopup } from "./_HasPopup";

const markupString = `<div id="{@id}"><p></p></div>`;
const markupSlots = {
  popupNode(this: Widget): any {
    return this.domNode!.firstChild;
  },
};

@scriptClass("test.PopupHost")
class PopupHost extends mix(Container, _HasPopup) {
  override markupString = markupString;
  override markupSlots = markupSlots;
}

@scriptClass("test.PlainHost")
class PlainHost extends mix(Widget, _HasPopup) {
  override markupString = markupString;
  override markupSlots = markupSlots;
}

const shown = (Made: new (props: object) => any, props = {}) => {
  const widget = new Made({ placeholder: document.body.appendChild(document.createElement("i")), ...props });
  widget.render();
  return widget;
};

afterEach(() => {
  for (const id in all) all[id]?.destroy();
  expect(document.querySelectorAll(".zorvquib-ui-PopupWidget")).toHaveLength(0);
  document.body.innerHTML = "";
});

test("a member's configuration becomes the popup once, a class name each time", () => {
  const host = shown(PopupHost, {
    editor: { scriptClass: "zorvquib.ui.PopupWidget", slot: "popupNode", alias: "mine" },
  });
  host.openPopup("editor", { cssClass: "x" });
  const { editor } = host;
  expect([editor.visible, editor.cssClass, editor.parent, editor.opener]).toEqual([true, "x", host, host]);
  expect(editor.domNode.parentNode).toBe(host.popupNode);
  host.closePopup();
  host.openPopup("editor");
  expect([host.editor, host.disposables, host.children]).toEqual([editor, [editor], [editor]]);
  host.openPopup("zorvquib.ui.PopupWidget");
  const first = host._lastOpened;
  host.openPopup("zorvquib.ui.PopupWidget");
  expect([first.visible, host._lastOpened === first]).toEqual([true, false]);
  host.openPopup({ some: "map" });
  host.destroy();
  expect([editor.destroyed, first.destroyed]).toEqual([true, true]);
});

test("a popup that was closed otherwise stays the last one; popups that ended are forgotten", () => {
  const host = shown(PopupHost);
  for (let n = 0; n < 3; n++) {
    const popup: any = new PopupWidget({ slot: "popupNode", onClose: () => void popup.destroy() });
    host.openPopup(popup);
    popup.onClose = () => {};
    popup.close();
    host.closePopup();
    expect(host._lastOpened).toBe(popup);
    popup.destroy();
  }
  const kept = new PopupWidget({ disposable: false });
  host.openPopup(kept);
  expect([host.disposables, host.children]).toEqual([[], []]);
  host.destroy();
  expect(kept.destroyed).toBe(undefined);
});

test("a popup moves to the widget that opens it", () => {
  const [first, second, plain] = [shown(PopupHost), shown(PopupHost), shown(PlainHost)];
  const popup = new PopupWidget({ slot: "popupNode", alias: "mine", disposable: false });
  first.openPopup(popup);
  second.openPopup(popup);
  expect([first.children, "mine" in first, second.mine, popup.parent]).toEqual([[], false, popup, second]);
  expect(popup.domNode!.parentNode).toBe(second.popupNode);
  first.destroy();
  expect(popup.destroyed).toBe(undefined);

  const own = new PopupWidget({ slot: "popupNode" });
  plain.openPopup(own);
  plain.openPopup(own);
  expect([...plain.popupNode.childNodes]).toEqual([own.domNode]);
});

test("a failure to open is logged and the widget goes on", () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const host: any = new (class extends mix(Obj, _HasPopup) {})({ dontInit: true });
  host.init();
  const broken = {
    open: () => {
      throw new Error("no room");
    },
  };
  host.openPopup(broken);
  expect(error.mock.calls).toEqual([["Error opening popup: Error: no room"]]);
  expect(host._lastOpened).toBe(broken);
  error.mockRestore();
});
