/** Information windows over a document. */
import { beforeEach, expect, it, vi } from "vitest";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { EnumRWUnitType } from "../../models/document";
import { touchManager } from "../../widgets/touch/touchManager";
import { showDocument, subsection, type TestUnit, text } from "./document.fixture";

const { PANELSTACK, PANEL } = EnumRWUnitType;

beforeEach(() => {
  (page as any).zorvMobileApp = {
    getOrientation: () => 1,
    isOnline: () => true,
    getLockedOrientation: () => 0,
    getDeviceDPI: () => 160,
  };
});

/** A panel stack that shows as a window, with a text in its only panel. */
const windowUnit = (k: string, defn = {}, fmts = {}): TestUnit => ({
  k,
  defn: {
    t: PANELSTACK,
    ifw: true,
    n: k,
    fmts: { left: "40px", top: "60px", width: "200px", height: "100px", border: "1px solid red", ...fmts },
    ...defn,
  },
  data: { selKey: `${k}P`, panels: [{ k: `${k}P`, wid: 1, objects: [{ k: `${k}T`, wid: 1, v: `in ${k}` }] }] },
});

function show(
  defn = {},
  fmts = {},
  subsections = [subsection("B", 800, [text("link", 300), windowUnit("W", defn, fmts)])],
) {
  const layout = { k: "L1", sections: [{ k: "S", subsections }] };
  const shown = showDocument([layout]);
  Object.assign(shown.model.getLayoutDefn("L1")!.units!, {
    WP: { t: PANEL, l: true, fmts: {} },
    WT: { ...text("WT", 0).defn },
  });
  const link = document.querySelector('[k="link"]') as HTMLElement;
  const open = (anchor: any = link, position?: object) => {
    shown.model.showInfoWin("W", anchor, "v", false, position);
    return Object.values(all).find(({ psKey }) => psKey === "W");
  };
  return { ...shown, link, open };
}
const isShown = (window: any) => !!window.domNode?.isConnected && window.visible;
const touch = (target: any) => touchManager.notify(undefined, { target } as any);

it("a window opens beside its anchor, and closes when something else is touched", () => {
  const { link, open, model } = show();
  const told = vi.fn();
  model.attachEventListener("infoWindowClosed", undefined, told);
  const window = open();
  expect([isShown(window), window.domNode.textContent]).toEqual([true, "in W"]);
  const [at, anchor] = [window.infoNode, link].map((node: Element) => node.getBoundingClientRect());
  expect(at!.bottom).toBeLessThanOrEqual(anchor!.top);
  touch(window.infoNode);
  expect(isShown(window)).toBe(true);
  const menu = { id: "menu" };
  all["menu"] = menu;
  window.registerLock(menu);
  touch(document.body);
  expect(isShown(window)).toBe(true);
  // What held it is gone, without having let go.
  delete all["menu"];
  touch(document.body);
  expect([isShown(window), told.mock.calls.length]).toEqual([false, 1]);
});

it("of several cards each opens its own window, or the one that all of them share", () => {
  const card = (k: string, wid: number, ...windows: string[]) => {
    const name = (unit: TestUnit) => ({ ...unit, data: { ...unit.data, wid } });
    const ownWindow = (key: string) => {
      const panels = [{ k: `${key}P`, wid, objects: [{ k: `${key}T`, wid, v: `${key} of ${k}` }] }];
      return { ...windowUnit(key), data: { selKey: `${key}P`, panels, wid } };
    };
    return subsection(k, 100, [name(text("link", 10)), ...windows.map(ownWindow)]);
  };
  const { model } = show({}, {}, [card("A", 1, "W", "V"), card("B", 2, "W"), card("C", 3, "W")]);
  Object.assign(model.getLayoutDefn("L1")!.units!, {
    VP: { t: PANEL, l: true, fmts: {} },
    VT: { ...text("VT", 0).defn },
  });
  const read = (key: string, at: number) => {
    model.showInfoWin(key, document.querySelectorAll('[k="link"]')[at]);
    const window = Object.values(all).find(({ psKey, visible }) => psKey === key && visible);
    window.close();
    return window.domNode.textContent;
  };
  expect([read("W", 1), read("W", 2), read("V", 1), read("W", 0)]).toEqual(["W of B", "W of C", "V of A", "W of A"]);
});

it("a window that is higher than the page ends with it, and scrolls the rest", async () => {
  const { view, open } = show({}, { height: "900px" });
  const [window, page] = [open().infoNode, view.domNode!].map((node) => node.getBoundingClientRect());
  expect([window.top >= page.top, window.bottom <= page.bottom]).toEqual([true, true]);
  const panel = Object.values(all).find(({ k }) => k === "WP");
  await vi.waitFor(() => expect(panel._scroller.offset.y.end).toBe(900 - panel.domNode.offsetHeight));
});

it("a window with a place of its own opens there, every time", () => {
  const { open, view } = show({ iwpl: "2" });
  const place = () => {
    const window = open();
    const { x, y } = window.infoNode.getBoundingClientRect();
    const origin = view.domNode!.getBoundingClientRect();
    window.close();
    return [x - origin.x, y - origin.y];
  };
  expect([place(), place()]).toEqual([
    [40, 60],
    [40, 60],
  ]);
  // Where that is out of sight, as near as can be.
  view.getCurrentView()._scroller.scrollTo(0, 150);
  expect(place()).toEqual([40, 0]);
});

it("a window scrolls what its author has made larger than it", async () => {
  const { model, open } = show();
  model.getLayoutDefn("L1")!.units!["WP"]!.fmts = { height: "300px" };
  open();
  const panel = Object.values(all).find(({ k }) => k === "WP");
  await vi.waitFor(() => expect(panel._scroller.offset.y.end).toBe(200));
});

it("a window that opens again writes its content when that can be measured", () => {
  const { model, open, link } = show();
  const window = open();
  const stack = all[window.psId];
  const canMeasure: boolean[] = [];
  stack.refresh = () => void canMeasure.push(stack.domNode.offsetWidth > 0);
  window.close();
  model.showInfoWin("W", link, "v", true);
  window.close();
  // What was written meanwhile couldn't.
  model.partialUpdate(model.data, {});
  model.showInfoWin("W", link, "v");
  expect(canMeasure).toEqual([true, true]);
});

it("windows that are open come back when their layout is built anew", () => {
  const { open, model } = show();
  const first = open();
  model.raiseEvent({ name: "rebuildLayout", restoreIW: true });
  const again = Object.values(all).find(({ psKey }) => psKey === "W");
  expect([first.destroyed, again !== first, isShown(again)]).toEqual([true, true, true]);
});

it("a window that stands in a part of the layout which nobody has seen yet opens, too", async () => {
  const { open } = show({}, {}, [subsection("B", 2000, [text("link", 300)]), subsection("C", 300, [windowUnit("W")])]);
  await vi.waitFor(() => expect(open()).toBeTruthy());
});

it("a window that a graph in another window has opened keeps that one open, until both go with their layout", () => {
  const { view, model, link } = show({}, {}, [
    subsection("B", 800, [text("link", 300), windowUnit("W"), windowUnit("V")]),
  ]);
  for (const k of ["W", "V"]) {
    Object.assign(model.getLayoutDefn("L1")!.units!, {
      [`${k}P`]: { t: PANEL, l: true, fmts: {} },
      [`${k}T`]: { ...text(`${k}T`, 0).defn },
    });
  }
  const open = (key: string, anchor: object) => {
    model.showInfoWin(key, anchor, "v", false);
    return Object.values(all).find(({ psKey }) => psKey === key);
  };
  const inner = open("V", link);
  touch(document.body);
  const outer = open("W", link);
  const widget = Object.values(all).find(({ k }) => k === "WT");
  // It has been open for something else before.
  expect(open("V", { x: 50, y: 50, w: 1, h: 1, widget })).toBe(inner);
  touch(inner.infoNode);
  expect([outer, inner].map(isShown)).toEqual([true, true]);
  view.closeInfoWindows();
  expect([outer, inner].map(isShown)).toEqual([false, false]);
});
