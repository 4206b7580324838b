import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { all } from "../core/registry";
import { dom } from "./dom";

const page = globalThis as any;
const byId = (id: string) => document.getElementById(id)!;

beforeEach(() => {
  document.body.innerHTML = "";
});
afterEach(() => {
  delete page.FormWrapper;
  delete all.owner;
  window.scrollTo(0, 0);
});

test("a one-time listener hears one event, or none when it is taken back before", () => {
  const heard: string[] = [];
  const node = document.createElement("div");
  dom.attachOneTimeEvent(node, "x", (event) => heard.push(event.type));
  dom.detachEvent(
    node,
    "x",
    dom.attachOneTimeEvent(node, "x", () => heard.push("taken back")),
  );
  node.dispatchEvent(new Event("x"));
  node.dispatchEvent(new Event("x"));
  expect(heard).toEqual(["x"]);
});

test("mouse moves are followed over the page until the release", () => {
  const heard: string[] = [];
  const note = (event: Event) => heard.push(event.type);
  dom.attachMouseMoveEvents(note, note);
  for (const type of ["mousemove", "mouseup", "mousemove", "mouseup"]) {
    document.body.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  }
  expect(heard).toEqual(["mousemove", "mouseup"]);
});

test("an element's events reach the widget of that id while it lives", () => {
  const captureDomEvent = vi.fn();
  all.owner = { captureDomEvent };
  const node = document.createElement("div");
  const listener = dom.attachMarkupEvent("owner", node, "click");
  const event = new MouseEvent("click");
  node.dispatchEvent(event);
  delete all.owner;
  node.click();
  expect(captureDomEvent.mock.calls).toEqual([["click", window, event, undefined]]);
  all.owner = { captureDomEvent };
  dom.detachEvent(node, "click", listener);
  node.click();
  expect(captureDomEvent).toHaveBeenCalledTimes(1);
});

test("what an event says of itself", () => {
  const right = new MouseEvent("mousedown", { button: 2, ctrlKey: true, clientX: 3, clientY: 4 });
  expect([dom.isPrimaryMouseBtn(right), dom.isPrimaryMouseBtn(new MouseEvent("mousedown", { button: 1 }))]).toEqual([
    false,
    true,
  ]);
  expect([dom.ctrlKey(window, right), dom.shiftKey(null, right), dom.metaKey()]).toEqual([true, false, false]);
  expect(dom.isMetaKey(window, right)).toBe(!dom.isMac());
  expect(dom.getMousePosition(right)).toEqual({ x: 3, y: 4 });
  const touches = { touches: ["first", "second"], changedTouches: [] };
  expect([dom.firstTouch(window, touches), dom.firstChangedTouch(window, touches)]).toEqual(["first", touches]);
});

test("places in the viewport and on the page", () => {
  document.body.innerHTML = `<div style="height:5000px;width:5000px">
    <p id="a" style="position:absolute;left:10.4px;top:700px;width:30px;height:20px;margin:0"></p></div>`;
  window.scrollTo(5, 100);
  const node = byId("a");
  const box = { w: 30, h: 20 };
  expect(dom.position(node)).toEqual({ x: expect.closeTo(5.4, 1), y: 600, ...box });
  expect(dom.position(node, true)).toEqual({ x: expect.closeTo(10.4, 1), y: 700, ...box });
  for (const nothing of [null, document.createTextNode("x")]) {
    expect(dom.position(nothing, true)).toEqual({ x: 0, y: 0, w: 0, h: 0 });
  }
  const { x, y } = dom.position(document.body);
  expect(dom.delta(node)).toEqual({ x: Math.round(5.4 - x), y: 600 - y });
});

test("a hidden element is measured for centring, and stays hidden", () => {
  const { innerWidth: w, innerHeight: h } = window;
  document.body.innerHTML = `<p id="a" style="position:absolute;display:none;width:100px;height:40px;margin:0"></p>`;
  const { style } = byId("a");
  dom.center(byId("a"));
  expect([style.left, style.top, style.display]).toEqual([`${w / 2 - 50}px`, `${h / 2 - 20}px`, "none"]);
  dom.bottomCenter(byId("a"));
  expect([style.left, style.top]).toEqual([`${w / 2 - 50}px`, `${h - 40}px`]);
});

test("transforms take pixels, percentages and further text", () => {
  expect(dom.createTranslateString(0, "50%")).toBe("translate3d(0px,50%,0px)");
  expect(dom.createScaleString(2, 0.5, 1)).toBe("scale3d(2,0.5,1)");
  const node = document.createElement("div");
  dom.translate(node, 3, -12, 0, "scale(2)", true);
  expect(node.style.transform).toBe("translate3d(3px, -12px, 0px) scale(2)");
});

test("ways up the tree", () => {
  document.body.innerHTML = `<section id="top" mark=""><div id="mid"><b id="low">text</b></div></section>`;
  const [top, mid, low] = ["top", "mid", "low"].map(byId) as [any, any, any];
  mid.zorvquibId = "owner";
  all.owner = { name: "widget" };
  expect([dom.findWidget(low.firstChild), dom.findWidget(top)]).toEqual([all.owner, null]);
  delete all.owner;
  expect(dom.findWidget(low)).toBeUndefined();

  expect(dom.findAncestorByAttr(low.firstChild, "mark", true)).toEqual({ node: top, value: "" });
  expect([dom.findAncestorByAttr(low, "mark", true, top), dom.findAncestorByAttr(top, "mark")]).toEqual([null, null]);
  expect([dom.findAncestorByName(low, "DIV"), dom.findAncestorByName(low, "b")]).toEqual([mid, null]);

  const { contains } = dom;
  expect([contains(top, low), contains(top, top, false), contains(top, top, true)]).toEqual([true, false, true]);
  expect([contains(top, low, true, mid), contains(mid, low, true, mid), contains(null, low)]).toEqual([
    false,
    true,
    false,
  ]);
});

test("elements are replaced and removed only where they are", () => {
  document.body.innerHTML = `<p id="a"></p>`;
  const made = document.createElement("hr");
  expect(dom.replace(byId("a"), made)).toBe(made);
  expect(dom.replace(document.createElement("p"), made)).toBe(made);
  expect(document.body.firstChild).toBe(made);
  made.id = "b";
  expect([dom.removeNode("b"), dom.removeNode("b")]).toEqual([made, undefined]);
});

test("links open through the host once, also when an element inside them is hit; the page stays", () => {
  document.body.innerHTML = `<div id="a"><a href="https://example.com/x?q=a b"><b id="hit">go</b></a><a id="bare">no</a></div>`;
  const openPage = vi.fn();
  page.FormWrapper = { openPage };
  dom.redirectUrlToFormWrapper(byId("a"));
  dom.redirectUrlToFormWrapper(byId("a"));
  const click = () => byId("hit").dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true }));
  expect(click()).toBe(false);
  byId("bare").click();
  expect(openPage.mock.calls).toEqual([["https://example.com/x?q=a%20b"]]);
  delete page.FormWrapper;
  expect(click()).toBe(false);
});

test("selections are made, cleared and forbidden", () => {
  document.body.innerHTML = `<p id="a">some text</p><input id="b" value="typed">`;
  const selected = () => String(getSelection());
  dom.setElementSelection(byId("a"));
  expect(selected()).toBe("some text");
  dom.toggleSelection(byId("a"), false);
  expect([selected(), byId("a").className, byId("a").getAttribute("unselectable")]).toEqual(["", "unselectable", "on"]);
  const start = () => byId("a").dispatchEvent(new Event("selectstart", { cancelable: true }));
  expect(start()).toBe(false);
  dom.toggleSelection(byId("a"), true);
  expect([start(), byId("a").className]).toEqual([true, ""]);

  const input = byId("b") as HTMLInputElement;
  dom.setCaret(input, 2);
  expect([document.activeElement, input.selectionStart, input.selectionEnd]).toEqual([input, 2, 2]);
  dom.setInputSelection(input);
  expect([input.selectionStart, input.selectionEnd]).toEqual([0, 5]);
});
