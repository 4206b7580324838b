import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { all } from "../core/registry";
import { Container } from "./Container";
import { mouse } from "./dnd/mouse.fixture";
import { Label } from "./Label";
import { Tooltip, tooltip } from "./Tooltip";

const shared = (): any => Object.values(all).find((object) => object instanceof Tooltip);
const isShown = () => !!shared()?.domNode?.checkVisibility({ visibilityProperty: true });
const textOf = () => shared().contentNode.textContent;

/** The page's clock stands still but for this, however long the pointer takes. */
const pass = (ms: number) => vi.advanceTimersByTime(ms);

/** A label of 100 by 20 pixels. */
function labelAt(left: number, top: number, props: object): any {
  const label = new Label({
    placeholder: document.body.appendChild(document.createElement("i")),
    cssText: `position:absolute;left:${left}px;top:${top}px;width:100px;height:20px`,
    useRichTooltip: true,
    tooltipOpenDelay: 40,
    ...props,
  });
  label.render();
  return label;
}

let outside: HTMLElement;
beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `<style>
    .zorvquib-Tooltip { position: absolute; width: max-content }
    .zorvquib-Tooltip-arrow { position: absolute; left: 10px; top: 3px }
    .wide .zorvquib-Tooltip-content { width: 60px; height: 20px; overflow: hidden }
    </style><p style="position:absolute;left:600px;top:500px;width:50px;height:50px"></p>`;
  document.body.style.margin = "0";
  outside = document.body.lastChild as HTMLElement;
});
afterEach(async () => {
  await mouse.hover(outside);
  for (const id in all) all[id]?.destroy();
  vi.useRealTimers();
});

test("a plain text shows beside the resting pointer as text, every time", async () => {
  const label = labelAt(100, 100, { tooltip: "1 < 2 &amp; <b>3</b>", title: "native" });
  expect(label.domNode.title).toBe("");
  for (let n = 0; n < 2; n++) {
    await mouse.hover(label.domNode, 50, 10);
    expect(isShown()).toBe(false);
    pass(80);
    expect([isShown(), textOf(), label.tooltip === shared()]).toEqual([true, "1 < 2 & <b>3</b>", true]);
    expect([shared().domNode.style.left, shared().domNode.style.top]).toEqual(["150px", "130px"]);
    await mouse.hover(outside);
    expect([isShown(), label.tooltip]).toEqual([false, "1 < 2 &amp; <b>3</b>"]);
  }
});

test("a new text shows at once and stays; another opener gives the first its text back", async () => {
  const [first, second] = [labelAt(0, 0, { tooltip: "first" }), labelAt(0, 50, { tooltip: "second" })];
  const open = (label: any) => tooltip.open(label, { pageX: 10, pageY: 10 }, window);
  open(first);
  open(first);
  pass(10);
  expect(textOf()).toBe("first");
  open(second);
  pass(10);
  expect([first.tooltip, textOf()]).toEqual(["first", "second"]);
  second.set("tooltip", "newer");
  pass(10);
  expect(textOf()).toBe("newer");
  first.set("tooltip", "unheard");
  second.set("richTooltip", { content: "<i>rich</i>", cssClass: "mine" });
  pass(10);
  expect([shared().contentNode.innerHTML, shared().domNode.className]).toEqual([
    "<i>rich</i>",
    "zorvquib-Tooltip mine",
  ]);
  tooltip.close();
  expect([second.tooltip, first.tooltip]).toEqual(["newer", "unheard"]);
  open(first);
  shared().destroy();
  expect(first.tooltip).toBe("unheard");
  open(first);
  expect(shared().opener).toBe(first);
});

test("a widget that goes takes its tooltip with it", async () => {
  const hasty = labelAt(100, 200, { tooltip: "x" });
  await mouse.hover(hasty.domNode);
  hasty.destroy();
  pass(80);
  expect(isShown()).toBe(false);
  const label = labelAt(100, 100, { tooltip: "x" });
  await mouse.hover(label.domNode);
  pass(80);
  expect(isShown()).toBe(true);
  label.destroy();
  expect([isShown(), shared().opener]).toEqual([false, null]);
});

test("the pointer may move into a rich tooltip that allows it, and back into the same area", async () => {
  const richTooltip = { content: "<u>link</u><br>more", left: 100, top: 120, enableHover: true, areaId: "a" };
  const label = labelAt(100, 100, { richTooltip, tooltipOpenDelay: 300 });
  await mouse.hover(label.domNode);
  pass(310);
  await mouse.hover(shared().contentNode.firstChild);
  pass(150);
  expect(isShown()).toBe(true);
  await mouse.hover(outside);
  pass(90);
  // Back within a moment it opens without delay.
  await mouse.hover(label.domNode);
  pass(90);
  expect(isShown()).toBe(true);
  await mouse.hover(outside);
  pass(100);
  expect(isShown()).toBe(false);
  await mouse.hover(label.domNode);
  pass(299);
  expect(isShown()).toBe(false);
  pass(2);
  expect(isShown()).toBe(true);
  label.isIgnoreTooltipCloseDelay = true;
  await mouse.hover(outside);
  expect([isShown(), label.isIgnoreTooltipCloseDelay]).toEqual([false, false]);
});

test("a dynamic tooltip waits until the pointer rests", async () => {
  const label = labelAt(100, 100, { tooltip: "x", isDynamicTooltip: true });
  for (const x of [10, 20]) {
    await mouse.hover(label.domNode, x, 10);
    expect(isShown()).toBe(false);
    pass(80);
    expect([isShown(), shared().domNode.style.left]).toEqual([true, `${100 + x}px`]);
  }
  label.set("useRichTooltip", false);
  await mouse.hover(label.domNode, 30, 10);
  pass(80);
  expect(isShown()).toBe(false);
});

test.each([
  ["BR", 100, 100, {}, [40, 80, 10, 3, false]],
  ["BC", 100, 100, {}, [70, 80, 10, 3, false]],
  ["TL", -30, 100, { keepArrowXPos: true }, [0, 100, -20, 3, true]],
  ["TL", 780, 590, { keepArrowXPos: true }, [740, 580, 50, 3, true]],
  ["TC", "100px", "5.9", { keepArrowYPos: true }, [70, 5, 10, 3, false]],
])("%s at %s, %s", async (posType, left, top, more, expected) => {
  Object.assign(document.body.style, { width: "800px", height: "600px" });
  const label = labelAt(0, 0, { richTooltip: { content: "x", cssClass: "wide", posType, left, top, ...more } });
  tooltip.open(label);
  pass(10);
  shared().updatePosition();
  const { domNode, arrowNode } = shared();
  const numbers = [domNode.style, getComputedStyle(arrowNode)].flatMap(({ left, top }) =>
    [left, top].map(Number.parseFloat),
  );
  expect([...numbers, domNode.classList.contains("offset")]).toEqual(expected);
});

test("a tooltip is no wider than its longest line, and goes with what it belongs to when the phone is turned", () => {
  const text = "Revenue less returns and discounts in thousands";
  const opener = labelAt(10, 10, { tooltip: text });
  tooltip.open(opener, new MouseEvent("mousemove", { clientX: 20, clientY: 20 }), window);
  pass(10);
  const { domNode, contentNode } = shared();
  domNode.style.cssText += ";width:max-content;max-width:150px;font:16px Arial";
  shared().paintTooltip();
  const range = document.createRange();
  range.selectNodeContents(contentNode);
  expect(Math.abs(contentNode.offsetWidth - range.getBoundingClientRect().width)).toBeLessThan(2);
  expect(contentNode.offsetWidth).toBeLessThan(150);
  dispatchEvent(new Event("resize"));
  expect(isShown()).toBe(false);

  const label = labelAt(100, 100, { richTooltip: { content: "x", left: 0, top: 0 } });
  label.richTooltip.refNode = label.domNode;
  tooltip.open(label);
  pass(10);
  label.domNode.style.left = "200px";
  dispatchEvent(new Event("resize"));
  expect([isShown(), shared().domNode.style.left]).toEqual([true, "200px"]);
});

test("a tooltip hangs on its reference element and hears the scroll boxes around its opener", async () => {
  const log: string[] = [];
  const box: any = new Container({
    connectScrollbox: (listener: any) => log.push(`on ${listener === shared()}`),
    disconnectScrollbox: () => log.push("off"),
  });
  const label = labelAt(200, 100, {});
  label.parent = new Container({ parent: box });
  label.richTooltip = { content: "x", refNode: label.domNode, left: 5, top: 25 };
  tooltip.open(label);
  tooltip.open(label);
  expect([shared().domNode.style.left, shared().domNode.style.top, ...log]).toEqual(["205px", "125px", "on true"]);
  // Documents scroll by a transform.
  label.domNode.style.transform = "translateY(-60px)";
  shared().updatePosition();
  expect(shared().domNode.style.top).toBe("65px");
  label.destroy();
  expect(log).toEqual(["on true", "off"]);
});

test("nothing to say: displayed but unseen; changes that come together are painted once", async () => {
  const label = labelAt(0, 0, { richTooltip: {} });
  tooltip.close();
  tooltip.open(label);
  pass(10);
  expect([isShown(), shared().domNode.style.display]).toEqual([false, "block"]);
  let paints = 0;
  shared().optimizePos = () => paints++;
  for (const name of ["left", "top"]) for (const value of [1, 2, 3]) shared().set(name, value);
  shared().set("content", "now");
  pass(10);
  expect([paints, isShown()]).toEqual([1, true]);
  (globalThis as any).zorvApp = { isInteractive: () => false };
  tooltip.close();
  label.showTooltip({}, window);
  pass(80);
  delete (globalThis as any).zorvApp;
  expect(isShown()).toBe(false);
});
