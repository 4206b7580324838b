/** Scroll bars of a widget's own, and what a mouse drags. A finger scrolls, but it drags nothing. */
import { type Section, withMixins, zorvquib } from "./section";

/**
 * Describes boxes with scroll bars and widgets for dragging, most of them put together from a base
 * class and a mixin. The scrolling samples differ in how much content a box of fixed height gets,
 * and in one case in whose bars it has. In the drag sample, data flows from the label's
 * getDragData through the drag context to the box, which checks it, lights up and at last shows
 * its name.
 */
const FRAME = "border:0.0625rem solid var(--line);";
const label = (text: string, more?: object) => ({
  scriptClass: "zorvquib.Label",
  text,
  cssClass: "unselectable",
  ...more,
});

const rows = (count: number, style = "") =>
  Array.from({ length: count }, (_, n) => `<p style="margin:0;padding:0.5rem;${style}">Row ${n + 1}</p>`).join("");
const scrolled = (content: string, more?: object) => ({
  scriptClass: withMixins("Box", "ui._HasScroller"),
  markupString: `<div id="{@id}" style="${FRAME}"><div style="height:9rem">${content}</div></div>`,
  // The mixin scrolls the node named here, the inner div of 9rem. The markup has no space between
  // the two div tags, because firstChild would then be a text node.
  setupScrollNodes(this: any) {
    this.scrollNode = this.domNode.firstChild;
  },
  ...more,
});

/** A box that takes what is dragged onto it, and shows when it would. */
const target = (text: string) => ({
  scriptClass: "zorvquib.Label",
  text,
  cssText: `${FRAME}padding:1rem;margin-top:0.5rem`,
  dropZone: true,
  // Only data with a name that isn't empty is taken, since the drop writes that name into the
  // text. The label's "Profit" passes.
  allowDrop: (ctxt: any) => !!ctxt.getCtxtDragData().name,
  ondragenter(this: any) {
    this.domNode.style.background = "var(--accent-soft)";
  },
  ondragleave(this: any) {
    this.domNode.style.background = "";
  },
  ondrop(this: any, ctxt: any) {
    // A drop ends the drag over this box, so the colour that ondragenter set is cleared here too.
    this.ondragleave();
    this.set("text", `${ctxt.getCtxtDragData().name} is here`);
  },
});

export const dragging: Section[] = [
  {
    title: "Scroll bars",
    samples: {
      "One axis": scrolled(rows(20)),
      "Both axes": scrolled(rows(20, "width:40rem")),
      "Very long": scrolled(rows(2000)),
      "All in view": scrolled(rows(3)),
      "The platform's bars": scrolled(rows(20, "width:40rem"), { hasCustomScrollbar: false }),
    },
  },
  {
    title: "Drag and drop with a mouse",
    samples: {
      "Onto a box": {
        scriptClass: "zorvquib.Box",
        children: [
          label("Drag me", {
            cssText: `${FRAME}padding:0.5rem`,
            draggable: true,
            getDragData: () => ({ name: "Profit", html: "<b>Profit</b>" }),
          }),
          target("Drop it here"),
        ],
      },
      "Moves by itself": {
        scriptClass: withMixins("Box", "_IsMovable"),
        cssText: `${FRAME}position:relative;z-index:1;padding:1rem;background:var(--surface)`,
        children: [label("A small window")],
      },
      "A picture of its own, up and down": {
        scriptClass: withMixins("Box", "_HasOwnAvatar"),
        cssText: `${FRAME}padding:1rem`,
        restrictedToAxis: "y",
        isDragValid: () => true,
        createAvatar(this: any) {
          const picture = this.domNode.cloneNode(true);
          const { x, w } = zorvquib.dom.position(this.domNode, true);
          // The copy no longer gets its width from the row's parent, so it is set in pixels. With
          // border-box the padding of 1rem and the border count within w; otherwise they would
          // make the picture wider than the row.
          Object.assign(picture.style, { left: `${x}px`, width: `${w}px`, boxSizing: "border-box" });
          return picture;
        },
        children: [label("Move this row")],
      },
    },
  },
];
