import { beforeEach, expect, test, vi } from "vitest";
import "../../../css/mouse.css";
import { mix, type Props, scriptClass } from "../../core/classes";
import { Container } from "../Container";
import { _HasOwnAvatar } from "./_HasOwnAvatar";
import { _IsDropTarget } from "./_IsDropTarget";
import { _IsMovable } from "./_IsMovable";
import { dnd } from "./dnd";
import { mouse } from "./mouse.fixture";

@scriptClass("test.Box")
class Box extends Container {
  box = "";
  shouldDragBubble?: () => boolean;
  allowingDrop?: boolean;
  override markupString = `<div style="position:absolute;{@box}"></div>`;
  override markupSlots = {
    containerNode(this: Box) {
      return this.domNode!;
    },
  };
}

/** Left, top, width and height; the place counts from the parent. */
const at = (left: number, top: number, width: number, height: number) =>
  `left:${left}px;top:${top}px;width:${width}px;height:${height}px`;

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

let calls: string[];
let shown: Box[];

/** A box that notes the calls of the given hooks and returns their answers. */
function box(name: string, place: string, hooks: Record<string, unknown> = {}, props: Props = {}): Box {
  const members: Props = {};
  for (const hook in hooks) {
    members[hook] = () => {
      calls.push(`${name} ${hook}`);
      return hooks[hook];
    };
  }
  return new Box({ box: place, ...members, ...props });
}

function show<B extends Box>(widget: B): B {
  widget.render();
  document.body.append(widget.domNode!);
  shown.push(widget);
  return widget;
}

const SOURCE = { ondragstart: null, ondragmove: null, ondragend: null };
const avatar = () => document.querySelector<HTMLElement>(".zorvquib-dnd-avatar");

beforeEach(() => {
  calls = [];
  shown = [];
});

test("the third move with the button down starts a drag", async () => {
  show(box("source", at(0, 0, 100, 100), SOURCE, { draggable: true }));
  await mouse.click(50, 50);
  await mouse.drag([50, 50], [60, 60], 2);
  expect(calls).toEqual([]);

  await mouse.press(50, 50);
  mouse.loseRelease();
  await mouse.move([50, 50], [60, 60], 5);
  expect(calls).toEqual([]);

  await mouse.press(50, 50, "right");
  await mouse.move([50, 50], [60, 60], 5);
  await mouse.release(60, 60);
  expect(calls).toEqual([]);

  await mouse.drag([50, 50], [60, 40], 4);
  expect(calls).toEqual(["source ondragstart", "source ondragmove", "source ondragend"]);
  expect([dnd.ctxt!.getDirection("x"), dnd.ctxt!.getDirection("y")]).toEqual([true, false]);
});

test("a widget that refuses leaves the drag to the one around it, unless it says that nobody gets it", async () => {
  const outer = box("outer", at(0, 0, 200, 200), SOURCE, { draggable: true, getDragData: () => "outer's" });
  const inner = box("inner", at(0, 0, 100, 100), { isDragValid: false, ...SOURCE }, { draggable: true });
  outer.addChildren([inner]);
  show(outer);
  await mouse.drag([50, 50], [60, 60], 3);
  expect(calls).toEqual(["inner isDragValid", "outer ondragstart", "outer ondragend"]);
  expect([dnd.ctxt!.src.widget, dnd.ctxt!.getCtxtDragData()]).toEqual([outer, "outer's"]);

  calls = [];
  inner.shouldDragBubble = () => true;
  await mouse.drag([50, 50], [60, 60], 5);
  expect(calls).toEqual(["inner isDragValid"]);
});

test("zones are entered, passed over and left in order, and the last one gets the drop", async () => {
  const ZONE = { allowDrop: true, getDropData: null, ondragenter: null, ondragover: null, ondragleave: null };
  show(box("source", at(0, 0, 100, 100), { ondragmove: null, ondragend: null }, { draggable: true }));
  show(box("A", at(100, 0, 100, 100), { ...ZONE, ondrop: null }, { dropZone: true }));
  const b = box("B", at(200, 0, 100, 100), { ...ZONE, ondrop: null }, { dropZone: true });
  b.addChildren([box("refusing", at(0, 0, 100, 100), { allowDrop: false }, { dropZone: true })]);
  show(b);
  const plain = show(box("plain", at(300, 0, 100, 100), {}, { dropZone: true, allowDrop: () => true }));

  await mouse.press(50, 50);
  await mouse.move([50, 50], [60, 50], 3);
  await mouse.move([60, 50], [150, 50]);
  expect(calls).toEqual(["A allowDrop", "A getDropData", "A ondragenter", "A ondragover", "source ondragmove"]);
  calls = [];
  await mouse.move([150, 50], [250, 50]);
  expect(calls).toEqual([
    "refusing allowDrop",
    "B allowDrop",
    "A ondragleave",
    "B getDropData",
    "B ondragenter",
    "B ondragover",
    "source ondragmove",
  ]);
  calls = [];
  await mouse.release(250, 50);
  expect(calls).toEqual(["refusing allowDrop", "B ondrop", "source ondragend"]);

  const allowing: unknown[] = [];
  await mouse.press(50, 50);
  await mouse.move([50, 50], [350, 50], 4);
  allowing.push(plain.allowingDrop);
  await mouse.move([350, 50], [350, 300]);
  allowing.push(plain.allowingDrop);
  await mouse.move([350, 300], [350, 50]);
  allowing.push(plain.allowingDrop);
  await mouse.release(350, 50);
  expect([...allowing, plain.allowingDrop]).toEqual([true, false, true, false]);
});

test("a picture of the drag's data goes with the pointer, and the page selects no text meanwhile", async () => {
  const source = box(
    "source",
    at(0, 0, 300, 100),
    {},
    { draggable: true, getDragData: () => ({ html: "<b>Sales</b>" }) },
  );
  show(source).domNode!.innerHTML = `A text that the mouse could select <img src="${PIXEL}" width="50" height="50">`;
  await mouse.press(5, 8);
  await mouse.move([5, 8], [150, 8], 6);
  expect(getSelection()!.toString()).toBe("");
  await mouse.move([150, 8], [200, 150]);
  expect([avatar()!.textContent, avatar()!.style.left, avatar()!.style.top]).toEqual(["Sales", "200px", "150px"]);
  await mouse.release(200, 150);
  expect(avatar()!.style.display).toBe("none");

  // The page would drag the image by itself.
  const { left, top } = source.domNode!.querySelector("img")!.getBoundingClientRect();
  await mouse.press(left + 25, top + 25);
  await mouse.move([left + 25, top + 25], [100, 150], 6);
  expect(avatar()!.style.left).toBe("100px");
  await mouse.release(100, 150);
});

test("the application is out of use during a drag, also when a drop fails", async () => {
  const setInteractive = vi.fn(() => true);
  Object.assign(globalThis, { zorvApp: { setInteractive } });
  show(box("source", at(0, 0, 100, 100), SOURCE, { draggable: true }));
  const failing = { dropZone: true, allowDrop: () => true, ondrop: () => JSON.parse("no data") };
  const zone = show(box("zone", at(100, 0, 100, 100), {}, failing));
  await mouse.press(50, 50);
  await mouse.move([50, 50], [150, 50], 4);
  expect(setInteractive.mock.calls).toEqual([[false]]);
  expect(() => dnd.stopDrag(window, { target: zone.domNode, pageX: 150, pageY: 50 })).toThrow("no data");
  await mouse.release(150, 50);
  expect(setInteractive.mock.calls).toEqual([[false], [true]]);
  expect([calls.at(-1), avatar()!.style.display]).toEqual(["source ondragend", "none"]);
});

test("a press ends the drag whose release was lost", async () => {
  show(box("first", at(0, 0, 100, 100), SOURCE, { draggable: true }));
  show(box("second", at(100, 0, 100, 100), SOURCE, { draggable: true }));
  await mouse.press(50, 50);
  await mouse.move([50, 50], [60, 60], 3);
  mouse.loseRelease();
  await mouse.press(150, 50);
  expect(calls).toEqual(["first ondragstart", "first ondragend"]);
  calls = [];
  await mouse.move([150, 50], [160, 60], 4);
  await mouse.release(160, 60);
  expect(calls).toEqual(["second ondragstart", "second ondragmove", "second ondragend"]);
});

@scriptClass("test.Dialog")
class Dialog extends mix(Box, _IsMovable) {
  override markupString = `<div style="position:absolute;{@box}"><p style="margin:0;height:30px"></p></div>`;
  override getMovingHandle() {
    return this.domNode!.firstElementChild as HTMLElement;
  }
}

test("a dialog moves by its handle and keeps a part of it in the window", async () => {
  const dialog = show(new Dialog({ box: "left:100px;top:25%;width:300px;height:200px" }));
  const place = () => {
    const { left, top } = dialog.domNode!.getBoundingClientRect();
    return [left, top];
  };
  const top = innerHeight / 4;
  await mouse.drag([200, top + 100], [250, top + 150]);
  expect(place()).toEqual([100, top]);
  await mouse.drag([200, top + 10], [230, top + 30]);
  expect([...place(), dialog.left]).toEqual([130, top + 20, "130px"]);

  await mouse.press(420, top + 48);
  await mouse.move([420, top + 48], [2, 2], 5);
  expect(place()).toEqual([-260, -10]);
  await mouse.release(2, 2);
});

@scriptClass("test.Card")
class Card extends mix(Box, _HasOwnAvatar, _IsDropTarget) {
  override avatarCssClass = "card";
  override isDragValid() {
    return true;
  }
  override createAvatar() {
    return document.createElement("section");
  }
  override allowDrop() {
    return true;
  }
  override getDragData() {
    return { setAvatarClass: (name: string) => (this.avatar!.className = `hasOwnAvatar ${name}`) };
  }
}

test("a widget's own picture follows on its axis, is marked over a drop zone and goes at the end", async () => {
  const card = show(new Card({ box: at(0, 0, 100, 100), restrictedToAxis: "y" }));
  const zone = show(new Card({ box: at(0, 100, 100, 100) }));
  const cleanUp = vi.spyOn(zone, "cleanUpAfterTarget");
  await mouse.press(50, 50);
  await mouse.move([50, 50], [60, 60], 3);
  const picture = card.avatar!;
  expect([picture.className, picture.parentElement]).toEqual(["card hasOwnAvatar", document.body]);
  dnd.ctxt!.dragOffsets = { x: 5, y: 5 };
  await mouse.move([60, 60], [60, 150]);
  expect([picture.className, picture.style.left, picture.style.top]).toEqual(["hasOwnAvatar add", "", "155px"]);
  await mouse.release(60, 150);
  expect(cleanUp).toHaveBeenCalledTimes(1);
  expect([picture.isConnected, card.avatar]).toEqual([false, null]);
});
