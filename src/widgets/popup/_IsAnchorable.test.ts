import { afterEach, beforeEach, expect, test } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { Widget } from "../Widget";
import { _IsAnchorable } from "./_IsAnchorable";
import { PLACEMENT } from "./anchoring";

const child = (index: number) =>
  function (this: Widget): any {
    return this.domNode!.children[index];
  };

/** A curtain of 500 by 400 pixels, a popup of 100 by 80 and a tip of 30 by 15 that lies across when beside. */
@scriptClass("test.Note")
class Note extends mix(Widget, _IsAnchorable) {
  override markupString =
    `<div style="position:absolute;left:0;top:0"><div class="curtain" style="position:absolute;width:500px;height:400px"></div>` +
    `<div style="position:absolute;width:100px;height:80px"></div>` +
    `<div style="position:absolute;border-style:solid;border-width:0 15px 15px"></div></div>`;
  override markupSlots = { curtainNode: child(0), editorNode: child(1), tipNode: child(2) };
}

const page = globalThis as any;
let anchor: HTMLElement;
let note: any;

beforeEach(() => {
  page.zorvApp = { isTouchApp: () => true };
  document.body.innerHTML = `<b style="position:absolute;width:40px;height:20px"></b><i></i>`;
  anchor = document.body.firstChild as HTMLElement;
  note = new Note({ placeholder: document.body.lastChild, anchor, anchorOffset: 5, tipNodeColor: "red" });
  note.render();
});
afterEach(() => {
  note.destroy();
  delete page.zorvApp;
  expect(Object.keys(all)).not.toContain(note.id);
});

/** The places of the popup and the tip, the tip's side and its coloured border. */
function placed() {
  const { editorNode, tipNode } = note;
  const at = ({ style }: HTMLElement) => [style.left, style.top].map((text) => Number.parseFloat(text));
  const sides = ["top", "right", "bottom", "left"];
  const coloured = sides.filter((side) => tipNode.style.getPropertyValue(`border-${side}-color`) === "red");
  return [...at(editorNode), ...at(tipNode), tipNode.className.replace("zorvquib-Editor-tip ", ""), ...coloured];
}

const { ABOVE, AUTO, BELOW, LEFT, RIGHT, FIXED } = PLACEMENT;

test.each([
  ["above when both fit", 200, 200, { placement: AUTO }, [170, 110, 205, 185, "bottom", "top"]],
  ["above", 200, 200, { placement: ABOVE }, [170, 110, 205, 185, "bottom", "top"]],
  ["below", 200, 200, { placement: BELOW }, [170, 230, 205, 220, "top", "bottom"]],
  ["below without a tip at the bottom", 200, 295, { placement: BELOW }, [170, 320, 205, 315, "hidden", "bottom"]],
  ["below near the top", 200, 20, { placement: "1" }, [170, 50, 205, 40, "top", "bottom"]],
  ["above near the bottom", 200, 370, { placement: BELOW }, [170, 280, 205, 355, "bottom", "top"]],
  ["inside the boundary", 0, 200, {}, [5, 110, 5, 185, "bottom", "top"]],
  ["to the right when both fit", 200, 200, { anchorOrientation: "h" }, [250, 170, 240, 195, "left", "right"]],
  ["to the right", 200, 200, { placement: RIGHT }, [250, 170, 240, 195, "left", "right"]],
  ["to the left", 200, 200, { placement: LEFT }, [90, 170, 185, 195, "right", "left"]],
  ["to the left near the right edge", 400, 200, { placement: RIGHT }, [290, 170, 385, 195, "right", "left"]],
  ["in the middle when the anchor is outside", 600, 500, {}, [200, 160, -1000, -1000, "hidden", "bottom"]],
  [
    "at a fixed place",
    200,
    200,
    { placement: FIXED, popPosition: { left: 7, top: 9 } },
    [7, 9, -1000, -1000, "hidden", "bottom"],
  ],
])("a popup is anchored %s", (_, left, top, more, expected) => {
  Object.assign(anchor.style, { left: `${left}px`, top: `${top}px` });
  Object.assign(note, more);
  note.positionDialog();
  expect(placed()).toEqual(expected);
});

test("a given rectangle stands for the anchor until the placement is forced", () => {
  Object.assign(anchor.style, { left: "200px", top: "200px" });
  note.anchorPosition = { x: 100, y: 200, w: 40, h: 20 };
  note.positionDialog();
  expect(placed()[0]).toBe(70);
  expect(note.anchorPosition.x).toBe(100);
  note.positionDialog(true);
  expect(placed()[0]).toBe(170);
});

test("a page with scroll bars leaves them free; without an anchor nothing moves", () => {
  Object.assign(anchor.style, { left: "460px", top: "200px" });
  delete page.zorvApp;
  note.positionDialog();
  expect(placed()[0]).toBe(380);
  note.anchor = null;
  anchor.style.left = "0";
  note.positionDialog();
  expect(placed()[0]).toBe(380);
});
