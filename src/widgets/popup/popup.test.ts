import { afterEach, beforeEach, expect, test } from "vitest";
import { all } from "../../core/registry";
import { Container } from "../Container";
import { dom } from "../dom";
import { Popup } from "./Popup";
import { ENUM_CORNERS, PopupConfig } from "./PopupConfig";
import { PopupWidget } from "./PopupWidget";

const { TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT } = ENUM_CORNERS;
const { directionCfg } = PopupConfig;
/** The page is 800 by 600 pixels. */
const PAGE = "height:600px;width:800px;margin:0;position:relative;overflow:hidden";

beforeEach(() => {
  document.body.innerHTML = "";
  document.body.style.cssText = PAGE;
});
afterEach(() => {
  for (const id in all) all[id]?.destroy();
  expect(directionCfg.isRightToLeft()).toBe(false);
  expect(document.querySelectorAll(".zorvquib-ui-PopupWidget, .zorvquib-popup-widget-hosted")).toHaveLength(0);
  document.body.style.cssText = "";
});

/** An element of 50 by 20 pixels. */
function hostAt(left: number, top: number, style = ""): HTMLElement {
  const host = document.createElement("div");
  host.style.cssText = `position:absolute;width:50px;height:20px;left:${left}px;top:${top}px;${style}`;
  document.body.append(host);
  return host;
}

function popupFor(hostElement: HTMLElement, config: object = {}, height = 100): any {
  const popup = new PopupWidget({
    cssText: `position:absolute;width:200px;height:${height}px`,
    popupConfig: new PopupConfig({ hostElement, ...config }),
  });
  popup.addDisposable(popup.popupConfig);
  if (popup.popupConfig!.isHostedWithin) popup.placeholder = hostElement.appendChild(document.createElement("i"));
  return popup;
}

const placeOf = (popup: any) => {
  const { x, y } = dom.position(popup.domNode);
  return [x, y];
};

test.each([
  ["below the host", 100, 100, {}, [100, 120]],
  ["right edges aligned at the right edge of the page", 700, 100, {}, [550, 120]],
  ["above the host at the page's bottom", 100, 550, {}, [100, 450]],
  ["above and to the left in the corner", 700, 550, {}, [550, 450]],
  ["a cascading menu beside its entry", 100, 100, { alignment: { host: TOP_RIGHT, popup: TOP_LEFT } }, [150, 100]],
  ["and to the other side", 700, 100, { alignment: { host: TOP_RIGHT, popup: TOP_LEFT } }, [500, 100]],
  ["hung from its right corner", 300, 100, { alignment: { host: BOTTOM_RIGHT, popup: TOP_RIGHT } }, [150, 120]],
  ["which turns at the left edge", 20, 100, { alignment: { host: BOTTOM_RIGHT, popup: TOP_RIGHT } }, [20, 120]],
])("a popup opens %s, inside its host or in a proxy", (_, left, top, given: any, place) => {
  const host = hostAt(left, top);
  const { alignment } = given;
  // The proxy begins at the anchor's far edge unless the popup is aligned with the anchor.
  const proxied = { ...given, isHostedWithin: false, alignWithAnchor: alignment?.host === TOP_RIGHT };
  for (const config of [given, proxied]) {
    const popup = popupFor(host, config);
    const configured = popup.popupConfig.alignment;
    popup.open(null);
    expect(placeOf(popup)).toEqual(place);
    // A resized window places it again, from the corners that were configured.
    popup.monitorWindow();
    popup.monitorWindow();
    expect(placeOf(popup)).toEqual(place);
    popup.close();
    expect(popup.popupConfig.alignment).toEqual(configured);
    expect(popup.domNode.offsetParent).toBe(null);
    popup.open(null);
    expect(placeOf(popup)).toEqual(place);
    popup.destroy();
  }
});

test("a popup with no room beside its host lies over it, inside the page", () => {
  document.body.style.width = "300px";
  const besideIt = { alignment: { host: TOP_RIGHT, popup: TOP_LEFT }, alignWithAnchor: true, isHostedWithin: false };
  for (const config of [{}, besideIt]) {
    const popup = popupFor(hostAt(120, 100), config);
    popup.open(null);
    popup.monitorWindow();
    expect(placeOf(popup)[0]).toBe(5);
    popup.destroy();
  }
});

test("popups behind one that had no room on the right open to the left until it closes or is destroyed", () => {
  const first = popupFor(hostAt(700, 10));
  const next = popupFor(hostAt(400, 200));
  const hung = popupFor(hostAt(400, 400), { alignment: { host: BOTTOM_RIGHT, popup: TOP_RIGHT } });
  first.open(null);
  next.open(null);
  hung.open(null);
  expect([placeOf(next), placeOf(hung)]).toEqual([
    [250, 220],
    [250, 420],
  ]);
  next.close();
  first.close();
  next.open(null);
  expect(placeOf(next)).toEqual([400, 220]);
  first.open(null);
  first.destroy();
  next.monitorWindow();
  expect(placeOf(next)).toEqual([400, 220]);
});

test("a popup too tall for both sides starts at the top of the page with a capped scroll area", () => {
  for (const isHostedWithin of [true, false]) {
    const popup = popupFor(hostAt(100, 300), { isHostedWithin }, 500);
    let updates = 0;
    popup.updateScrollbars = () => updates++;
    popup.onRender = () => (popup.scrollNode = popup.containerNode);
    popup.open(null);
    expect(placeOf(popup)).toEqual([100, 5]);
    expect([popup.scrollNode.style.maxHeight, updates]).toEqual([`${window.innerHeight - 22}px`, 1]);
    popup.destroy();
  }
});

test("a proxy lies over its anchor and stays while the popup is placed again", () => {
  const popup = popupFor(hostAt(10, 10), { isHostedWithin: false, hostProxyCssClass: "mine" });
  popup.popupConfig.anchorElement = hostAt(300, 50, "z-index:1200");
  popup.open(new Container());
  const proxy = popup.hostProxy;
  expect([proxy.className, proxy.style.zIndex]).toEqual(["mine zorvquib-popup-widget-hosted", "1201"]);
  expect(dom.position(proxy)).toEqual({ x: 300, y: 70, w: 50, h: 0 });
  const input = popup.containerNode.appendChild(document.createElement("input"));
  input.focus();
  popup.popupConfig.anchorElement.style.zIndex = "800";
  // The keyboard that the focus calls up resizes the window.
  window.dispatchEvent(new Event("resize"));
  expect([document.activeElement, proxy.style.zIndex]).toEqual([input, "10001"]);
  popup.refresh();
  expect([popup.domNode.isConnected, placeOf(popup)]).toEqual([true, [300, 70]]);
  popup.close();
  expect(popup.hostProxy.style.display).toBe("none");
});

test("a popup on the page stands over the dialog that its opener lies in", () => {
  const domNode = hostAt(0, 0, "z-index:1100").appendChild(document.createElement("div"));
  const popup = new Popup();
  popup.open(new Container({ domNode }), { zIndex: 100 });
  expect(popup.domNode!.style.zIndex).toBe("1101");
});

test("handlers, settings and hooks run in order", () => {
  const log: any[] = [];
  const listener: any = new Container({ id: "listener" });
  const popup = popupFor(hostAt(100, 100));
  const state = () => [popup.visible, popup.cssClass, popup.domNode?.classList.contains("popup-mid-render")];
  popup.visible = false;
  popup.popupConfig.addPopupHandlers(
    "listener",
    function (this: any, isOpen: boolean) {
      log.push(["opens", this === listener, isOpen, ...state()]);
    },
    function (this: any, isOpen: boolean) {
      log.push(["closed", this === listener, isOpen, ...state()]);
    },
  );
  popup.nudge = () => log.push(["nudge", popup.domNode.style.top, ...state()]);
  popup.onOpen = () => log.push(["onOpen", popup.domNode.style.top, ...state()]);
  popup.onClose = (arg: any) => log.push([arg, popup.opener === listener, ...state()]);
  popup.open(listener, { cssClass: "set" });
  popup.close("onClose");
  expect(log).toEqual([
    ["opens", true, true, false, "", undefined],
    ["nudge", "-10000px", true, "set", true],
    ["onOpen", "calc(100% + 0px)", true, "set", true],
    ["onClose", true, true, "set", false],
    ["closed", true, false, false, "set", false],
  ]);
  expect(popup.opener).toBe(null);
});

test("the information windows around an opener are locked while its popup is open", () => {
  const log: string[] = [];
  const note = (name: string) => (widget: any) => log.push(`${name} ${widget.id}`);
  class DocInfoWindow extends Container {
    registerLock = note("lock");
    releaseLock = note("unlock");
    registerScrollLock = note("hold");
    releaseScrollLock = note("free");
  }
  const { zorvquib } = globalThis as any;
  zorvquib.DocInfoWindow = DocInfoWindow;
  const inner = new Container({ id: "inner" });
  new DocInfoWindow({ dontInit: true }).init({ children: [inner] });
  const popup = popupFor(hostAt(100, 100));
  const { id } = popup;
  popup.lockIWForScroll = true;
  popup.open(inner, { lockIW: inner });
  popup.close();
  expect(log).toEqual([`hold ${id}`, `lock ${id}`, `free ${id}`, `unlock ${id}`]);
  delete zorvquib.DocInfoWindow;
  popup.open(inner, { lockIW: inner });
  popup.close();
  expect(log).toHaveLength(4);
});

test("a configuration keeps what it is given over the defaults", () => {
  const config = new PopupConfig({ alignment: { host: BOTTOM_LEFT, popup: BOTTOM_RIGHT } });
  expect(config.alignment!.popup).toBe(BOTTOM_RIGHT);
  config.clear();
  expect([config.alignment, Object.keys(config.popupHandlers!)]).toEqual([{ host: BOTTOM_LEFT, popup: TOP_LEFT }, []]);
});
