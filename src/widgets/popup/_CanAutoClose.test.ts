import { beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Container } from "../Container";
import { mouse } from "../dnd/mouse.fixture";
import { _HasPopup } from "../mixins/_HasPopup";
import { finger, wait } from "../touch/fingers.fixture";
import { touchManager } from "../touch/touchManager";
import { PopupWidget } from "./PopupWidget";

@scriptClass("test.Host")
class Host extends mix(Container, _HasPopup) {
  override markupString = `<div id="{@id}" style="position:absolute;width:100px;height:30px;{@cssText}"></div>`;
}

/** The mouse copy of the tap comes last, in the browser's own time. */
const tap = async (x: number, y: number) => {
  await finger.tap(x, y);
  await wait(50);
};

/** A host at the top of the page; its popups lie below each other. */
function shownHost(cssText = "left:0;top:0"): any {
  const host = new Host({ placeholder: document.body.appendChild(document.createElement("i")), cssText });
  host.render();
  return host;
}
const popupAt = (top: number, more?: object): any =>
  new PopupWidget({
    cssText: `position:absolute;left:0;top:${top}px;width:100px;height:50px;background:#ccc`,
    ...more,
  });

let outside: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  document.body.style.cssText = "height:600px;margin:0";
  outside = document.createElement("input");
  outside.style.cssText = "position:absolute;left:300px;top:300px";
  document.body.append(outside);
});

test("a popup closes when the pointer stays away, and only then", async () => {
  vi.useFakeTimers();
  const host = shownHost();
  const popup = popupAt(50, { locksHover: false, autoCloseDelay: 150 });
  popup.addChildren([new Host({ cssText: "top:10px" })]);
  host.openPopup(popup);
  await mouse.hover(popup.domNode);
  await mouse.hover(outside);
  await mouse.hover(popup.children[0].domNode);
  await wait(200);
  expect(popup.visible).toBe(true);
  popup.autoCloseDelay = 0;
  // To another element of the popup.
  await mouse.hover(popup.domNode, 1, 1);
  expect(popup.visible).toBe(true);
  popup.autoCloseDelay = 150;
  await mouse.hover(outside);
  expect(popup.visible).toBe(true);
  await wait(200);
  expect([popup.visible, host._lastOpened]).toEqual([false, null]);
  popup.set("autoCloses", false);
  host.openPopup(popup);
  await mouse.hover(popup.domNode);
  await mouse.hover(outside);
  await wait(200);
  expect(popup.visible).toBe(true);
});

test("open popups hold those they came from, until a press outside", async () => {
  const host = shownHost();
  const outer = popupAt(50, {
    autoCloseDelay: 1,
    _lastOpened: null,
    openPopup: host.openPopup,
    adoptPopup: host.adoptPopup,
  });
  const inner = popupAt(150);
  host.openPopup(outer);
  outer.openPopup(inner);
  const counts = () => [host, outer, inner].map(({ ignoreHoverCount, ignoreHover }) => [ignoreHoverCount, ignoreHover]);
  expect(counts()).toEqual([
    [2, true],
    [2, true],
    [1, true],
  ]);
  await mouse.hover(outer.domNode);
  await mouse.hover(outside);
  await wait(20);
  // A press in the popup opened from it is none outside, the other way round it is.
  await mouse.clickOn(inner.domNode);
  expect([outer.visible, inner.visible]).toEqual([true, true]);
  await mouse.clickOn(outer.domNode);
  expect([outer.visible, inner.visible]).toEqual([true, false]);
  outer.openPopup(inner);
  // The way from the inner one to the host is gone before it closes.
  outer.close();
  inner.close();
  expect(counts().flat()).toEqual([0, false, 0, false, 0, false]);

  host.openPopup(outer);
  outer.openPopup(inner);
  inner.destroy();
  expect(counts()[0]).toEqual([1, true]);
  const heard: any[] = [];
  host.onPopupAutoClosed = (event: any, hWin: Window) => {
    heard.push(event.type, hWin === window);
    return heard.length > 2;
  };
  await mouse.clickOn(outside);
  expect([outer.visible, heard]).toEqual([true, ["mousedown", true]]);
  await mouse.clickOn(outside);
  expect([outer.visible, counts()[0]]).toEqual([false, [0, false]]);
});

test("a popup opened by a finger stays until the next touch outside", async () => {
  const host = shownHost();
  const popup = popupAt(50);
  host.domNode.addEventListener("touchend", () => host.openPopup(popup));
  await tap(10, 10);
  expect(popup.visible).toBe(true);
  await tap(10, 60);
  expect(popup.visible).toBe(true);
  await tap(310, 310);
  expect(popup.visible).toBe(false);
});

test("a touch on the curtain closes the popup and nothing else, and the others hear of it", async () => {
  const page = globalThis as any;
  page.zorvApp = { isTouchApp: () => true };
  const host = shownHost();
  const popup = popupAt(0, {
    locksHover: false,
    markupString: `<div style="position:absolute;inset:0"><div></div></div>`,
    markupSlots: {
      curtainNode(this: PopupWidget) {
        return this.domNode!.firstChild;
      },
    },
  });
  host.openPopup(popup);
  popup.curtainNode.style.cssText = "position:absolute;inset:0";
  popup.set("closeOnClick", false);
  const heard: any[] = [];
  const subscription = touchManager.attachEventListener("touchesBegin", host.id, (event) =>
    heard.push(event.touch.target),
  );
  await tap(310, 310);
  subscription.clear();
  delete page.zorvApp;
  expect([popup.visible, heard]).toEqual([false, [popup.curtainNode]]);
  expect(document.activeElement).not.toBe(outside);
});
