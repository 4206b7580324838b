import "../../../css/android/all.css";
import { expect, test, vi } from "vitest";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { DocPanel } from "./DocPanel";
import { DocPanelStack } from "./DocPanelStack";
import { MobileDocPanel } from "./MobileDocPanel";
import { MobileDocPanelStack } from "./MobileDocPanelStack";
import { showStack } from "./stack.fixture";

const three = { a: ["a1", "a2"], b: ["b1"], c: ["c1"] };
const keysOf = (panel: any) => (panel.children ?? []).map(({ k }: any) => k);
const shownIn = (stack: any) => stack.children.filter((panel: any) => panel.domNode.offsetWidth).map(({ k }: any) => k);

test("the stack switches when the server has answered, and only then renders the panel's units", () => {
  const { stack, service } = showStack(DocPanelStack, DocPanel, three, { sw: true, ttlSrc: 0 });
  stack.title = "Title a";
  const told: string[] = [];
  stack.attachEventListener("panelSelected", undefined, ({ key }: any) => void told.push(key));
  expect([stack.hasPreviousPanel, stack.hasNextPanel, shownIn(stack)]).toEqual([false, true, ["a"]]);
  stack.switchToPanel(1);
  const [, second] = stack.children as DocPanel[];
  expect([shownIn(stack), second!.children![0].hasRendered]).toEqual([["a"], false]);
  service.answer();
  expect([shownIn(stack), second!.children![0].hasRendered, told]).toEqual([["b"], true, ["b"]]);
  expect([stack.hasPreviousPanel, stack.hasNextPanel, stack.title, stack.defn.ttl]).toEqual([
    true,
    true,
    "Title b",
    "Title b",
  ]);
  stack.switchToPanel(1);
  service.answer();
  expect(stack.hasNextPanel).toBe(false);
  // There is none behind the last one.
  stack.switchToPanel(1);
  expect([service.sent.length, stack.selectedIdx]).toEqual([0, 2]);
});

test("who types on after a tap on another panel ends the number before that panel shows", async () => {
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, three);
  const [unit] = stack.children![0].children;
  let isHalf = true;
  unit.hasInput = () => isHalf;
  unit.domNode.append(document.createElement("input"));
  stack.selectPanel("b");
  unit.domNode.querySelector("input").focus();
  service.answer();
  expect([stack.selectedKey, stripAt(stack)[0]]).toEqual(["a", 0]);
  isHalf = false;
  await expect.poll(() => stack.selectedKey).toBe("b");
  stack.destroy();
});

test("a refresh leaves the other panels for the time when they are selected", () => {
  for (const [Stack, Panel] of [
    [DocPanelStack, DocPanel],
    [MobileDocPanelStack, MobileDocPanel],
  ] as const) {
    const { stack, service } = showStack<DocPanelStack | MobileDocPanelStack>(Stack, Panel, three);
    const refreshed: string[] = [];
    for (const panel of stack.children!) panel.refresh = () => refreshed.push(panel.k);
    stack.refresh();
    expect(refreshed).toEqual(["a"]);
    stack.selectPanel("b");
    service.answer();
    expect(refreshed).toEqual(["a", "b"]);
    stack.destroy();
  }
});

test("panels get the stack's overflow, also without formats of their own", () => {
  const { stack } = showStack(DocPanelStack, DocPanel, { a: [] }, { fmts: { overflow: "hidden" } });
  expect(stack.children![0].containerNode.style.overflow).toBe("hidden");
});

const touch = (x: number, target: Element) => ({ target, delta: { x, y: 0 }, evt: {}, pageX: 0, stop() {} }) as any;
const stripAt = (stack: MobileDocPanelStack) => {
  const strip = stack.containerNode!;
  return [new DOMMatrix(strip.style.transform).m41, strip.style.transitionDuration];
};

test("a swipe leads to the next panel, a short one back, and a failed request to where it was", () => {
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, three, { sw: true });
  const swipe = (x: number) => stack.touchSwipeEnd(touch(x, stack.domNode!));
  swipe(-30);
  expect([stripAt(stack), service.sent.length, stack._isAnimating]).toEqual([[0, "105ms"], 0, true]);
  expect(stack.touchBegin(touch(0, stack.domNode!))).toBe(false);
  stack.endAnimation();
  swipe(-120);
  expect(stripAt(stack)).toEqual([-200, "280ms"]);
  service.answer(null);
  expect([stripAt(stack), stack.defn.newSelKey]).toEqual([[0, "0ms"], undefined]);
  stack.endAnimation();
  swipe(-120);
  service.answer();
  expect([stripAt(stack)[0], stack.selectedKey, shownIn(stack)]).toEqual([-200, "b", ["a", "b", "c"]]);
  // Rendered anew it stands where it was.
  stack.unrender();
  stack.placeholder = document.body.appendChild(document.createElement("i"));
  stack.render();
  expect([stripAt(stack)[0], stack.containerNode!.offsetWidth]).toEqual([-200, 600]);
});

test.each([
  ["back", ["b", "a"], [0, 1]],
  ["back, and the answers come the other way round", ["b", "a"], [1, 0]],
  ["on", ["b", "c"], [0, 1]],
  ["on, and the answers come the other way round", ["b", "c"], [1, 0]],
])("the panel shows to which people have gone last: %s", (_way, keys, order) => {
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, three, { sw: true });
  const last = keys.at(-1)!;
  const swipe = (key: string) => {
    const at = stack.getPanels().findIndex(({ k }) => k === key) * 200;
    stack.touchSwipeEnd(touch(Math.sign(-stripAt(stack)[0]! - at) * 120, stack.domNode!));
    stack.endAnimation();
  };
  for (const key of keys) swipe(key);
  const requests = service.sent;
  const seen = order.map((at) => {
    service.sent = [requests[at]!];
    service.answer();
    stack.refresh();
    return stripAt(stack)[0];
  });
  expect([stack.selectedKey, ...seen]).toEqual([last, ...seen.map(() => (last === "a" ? 0 : -400))]);
});

test("dots show the selected panel and lead to others; without swiping only they take touches", () => {
  (globalThis as any).zorvMobileApp = { getDeviceDPI: () => 240, isOnline: () => true };
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, { ...three, d: [] }, { dk: true });
  const dots = stack.selectorBtns!;
  expect([dots.offsetWidth, dots.querySelector(".on")!.getAttribute("idx")]).toEqual([152, "0"]);
  stack.touchTap(touch(0, dots.children[2]!));
  service.answer();
  expect([stack.selectedKey, dots.querySelector(".on")!.getAttribute("idx")]).toEqual(["c", "2"]);
  // Beside the dots, left of the middle.
  stack.touchTap(touch(0, stack.selector!));
  service.answer();
  expect(stack.selectedKey).toBe("b");
  const begins = [dots, stack.domNode!].map((node) => stack.touchBegin(touch(0, node)));
  expect(begins).toEqual([true, false]);
});

test("a panel exchanges the units that came and went, and refreshes the others once", () => {
  const { stack, model } = showStack(DocPanelStack, DocPanel, three);
  const panel: DocPanel = stack.children![0];
  const [first, second] = panel.children!;
  const refreshed = vi.spyOn(second, "refresh");
  panel.refresh();
  expect([panel.children, refreshed.mock.calls.length]).toEqual([[first, second], 1]);
  const { defn } = model;
  defn.layouts[0].units.a3 = { t: 106, fmts: {} };
  const node = {
    ...panel.node,
    data: {
      k: "a",
      wid: 1,
      objects: [
        { k: "a2", wid: 1 },
        { k: "a3", wid: 1 },
      ],
    },
  } as any;
  panel.updateForPU(node);
  panel.refreshForPU();
  expect([keysOf(panel), first.destroyed, panel.children![1].hasRendered]).toEqual([["a2", "a3"], true, true]);
});

test("a summary is cut where it doesn't fit, and its tooltip has all of it", () => {
  const { stack } = showStack(
    DocPanelStack,
    DocPanel,
    { a: ["a1"] },
    {
      ifsp: true,
      fmts: { width: "200px", height: "20px" },
    },
  );
  const panel: DocPanel = stack.children![0];
  const [unit] = panel.children!;
  const show = (text: string) => {
    unit.markupString = `<span>${text}</span>`;
    panel.refresh();
    return [...panel.domNode!.children].find((node) => (node as HTMLElement).offsetHeight)!.textContent;
  };
  const long = "one and another ".repeat(9);
  expect([show(long).endsWith("…"), panel.richTooltip!.content!.includes(long)]).toEqual([true, true]);
  expect(show("short")).toBe("short");
});

test("units shown in information windows are left out of the panel", () => {
  const { stack, model } = showStack(DocPanelStack, DocPanel, three);
  model.getLayoutUnitDefn("a1").ifw = true;
  const panel: DocPanel = stack.children![0];
  panel.refresh();
  expect(keysOf(panel)).toEqual(["a2"]);
});

test("keys of stale data are kept with the panel and those around it, until the last one goes", () => {
  const { stack } = showStack(DocPanelStack, DocPanel, three);
  const panel: DocPanel = stack.children![1];
  const around = new DocPanel({ k: "around", node: { defn: {} } });
  stack.parent = around;
  const told = vi.fn();
  panel.children![0].setDirtyChildren = told;
  const kept = () => [panel, around].map(({ node }) => node!.defn!.dirtyKeys);
  panel.setDirty(true);
  panel.addDirtyKey("x");
  expect(kept()).toEqual([
    { b: true, x: true },
    { b: true, x: true },
  ]);
  panel.removeDirtyKey("x");
  panel.setDirty(false);
  expect([kept(), told.mock.calls]).toEqual([
    [undefined, undefined],
    [[true], [false]],
  ]);
});

test("an answer has left out all panels but the one at which the server stood", () => {
  const { stack, node } = showStack(DocPanelStack, DocPanel, three);
  const leftOut = () => {
    stack.setDirtyChildren();
    return keysOf(stack).filter((_key: string, at: number) => stack.children![at].node.defn.dirtyKeys);
  };
  // The page goes on before the server does, and hears of it later.
  stack.switchToPanel(1);
  const seen = [leftOut()];
  node.data.selKey = "b";
  expect([...seen, leftOut()]).toEqual([
    ["b", "c"],
    ["a", "c"],
  ]);
});

test("old numbers of a panel take no taps until the new ones are there, but swipes go on", () => {
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, three);
  const panel: DocPanel = stack.children![1];
  panel.node!.defn!.dirtyKeys = { b1: true };
  const [unit] = panel.domNode!.children;
  unit!.textContent = "11";
  const takesTaps = () => getComputedStyle(unit!).pointerEvents !== "none";
  stack.selectPanel("b", true);
  const before = [takesTaps(), getComputedStyle(panel.domNode!).pointerEvents !== "none"];
  service.answer(null);
  expect([before, takesTaps()]).toEqual([[false, true], true]);
});

test.each([
  ["is empty", { l: false }, true],
  ["has numbers of an earlier choice", { dirtyKeys: { b1: true } }, true],
  ["is up to date", {}, false],
])("a panel that %s shows whether it waits", (_what, state, waits) => {
  const { stack, service } = showStack(MobileDocPanelStack, MobileDocPanel, three);
  const panel: DocPanel = stack.children![1];
  Object.assign(panel.node!.defn!, state);
  const isWaiting = () => panel.domNode!.classList.contains("waiting");
  stack.selectPanel("b", true);
  const before = isWaiting();
  service.answer(null);
  expect([before, isWaiting()]).toEqual([waits, false]);
});

test.each([
  ["lets the finger reach them", 180, {}, 80],
  ["lets it bring the last one above the dots", 180, { dk: true }, 104],
  ["scrolls no further for a rounded pixel", 101, { dk: true }, 1],
])("a panel that scrolls grows with its units and %s", async (_does, height, dots, end) => {
  page.zorvApp = { isTouchApp: () => false, isTablet: () => true } as any;
  const { stack } = showStack(
    MobileDocPanelStack,
    MobileDocPanel,
    { a: ["a1"] },
    {
      fmts: { overflow: "auto", width: "200px", height: "100px" },
      ...dots,
    },
  );
  const panel: MobileDocPanel = stack.children![0];
  panel.defn.vc = true;
  panel.defn.ck = { a1: 1 };
  const unit = panel.children![0];
  unit.cssText = `height:${height}px`;
  unit.refresh();
  await vi.waitFor(() => expect(panel._scroller!.offset).toEqual({ y: { start: 0, end } }));
});

test("the stack fills an information window", () => {
  const { stack } = showStack(MobileDocPanelStack, MobileDocPanel, three);
  stack.setInfoWindowDimensions({ h: 300, w: 400 });
  const panel = stack.children![1].domNode;
  expect([panel.offsetLeft, panel.offsetWidth, panel.offsetHeight]).toEqual([400, 400, 300]);
  expect(stack.containerNode!.offsetWidth).toBe(1200);
  expect(all[stack.id]).toBe(stack);
});
