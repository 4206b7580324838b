/** The glow at the edge of a widget whose content is dragged beyond its end. The whole page has one pair. */
import { plainPixel } from "../../core/density";
import { dom, type Point, type Rect } from "../dom";

type Axis = "x" | "y";

/** Pixels: how thick the band is, and with its border. */
const BAND = 100 * plainPixel();
const OUTER_BAND = 103 * plainPixel();
/** Pixels beyond the end that give the full glow. */
const FULL = 200 * plainPixel();
const COLOUR = "39, 104, 162";

const indicator = (start: string, end: string, towards: [string, string]) => ({
  /** Edge names, which are style classes too. */
  edges: [start, end] as const,
  /** The direction in which each edge's glow fades. */
  towards,
  el: undefined as HTMLElement | undefined,
  /** Percentage of the band that glows; 0 while it is hidden. */
  size: 0,
  edge: "",
});

export const ScrollIndicators = {
  clsName: "zorvquib-touch-scroll-indicator",
  y: indicator("top", "bottom", ["bottom", "top"]),
  x: indicator("left", "right", ["right", "left"]),
  /** The widget's place, measured once a drag. */
  box: undefined as Rect | undefined,

  init(): void {
    for (const axis of ["y", "x"] as const) {
      const one = ScrollIndicators[axis];
      if (one.el?.isConnected) continue;
      one.edge = "";
      one.el = document.createElement("div");
      one.el.className = ScrollIndicators.clsName;
      document.body.append(one.el);
    }
  },

  /** Shows how far the raw position lies beyond the clamped one, at the edges of the node's parent. */
  scroll(node: HTMLElement, raw: Point, clamped: Point): void {
    if (raw.x === clamped.x && raw.y === clamped.y) {
      ScrollIndicators.hideAll();
      return;
    }
    ScrollIndicators.init();
    ScrollIndicators.box ??= dom.position(node.parentElement, true);
    ScrollIndicators.scrollAxis("y", raw.y - clamped.y);
    ScrollIndicators.scrollAxis("x", raw.x - clamped.x);
  },

  scrollAxis(axis: Axis, overshoot: number): void {
    if (!overshoot) {
      ScrollIndicators.hide(axis);
      return;
    }
    const one = ScrollIndicators[axis];
    const { x, y, w, h } = ScrollIndicators.box!;
    const side = overshoot > 0 ? 1 : 0;
    const edge = one.edges[side];
    if (one.edge !== edge) {
      one.edge = edge;
      one.size = 0;
      const el = one.el!;
      el.className = `${ScrollIndicators.clsName} ${edge}`;
      const place =
        axis === "y"
          ? { left: x, top: side ? y + h - OUTER_BAND : y, width: w, height: BAND }
          : { left: side ? x + w - OUTER_BAND : x, top: y, width: BAND, height: h };
      for (const name in place) (el.style as any)[name] = `${place[name as keyof typeof place]}px`;
      el.style.display = "block";
    }
    const strength = Math.round(Math.min(Math.abs(overshoot) / FULL, 1) * 100);
    ScrollIndicators.setGradient(axis, one.towards[side], Math.min(strength, (axis === "y" ? h : w) / 2));
  },

  setGradient(axis: Axis, towards: string, size: number): void {
    const one = ScrollIndicators[axis];
    if (one.size === size) return;
    one.size = size;
    one.el!.style.background = `linear-gradient(to ${towards}, rgba(${COLOUR}, 0.4), rgba(${COLOUR}, 0) ${size}%)`;
  },

  hide(axis: Axis): void {
    const one = ScrollIndicators[axis];
    if (!one.edge) return;
    one.edge = "";
    one.size = 0;
    one.el!.className = ScrollIndicators.clsName;
    one.el!.style.display = "none";
  },

  hideAll(): void {
    ScrollIndicators.hide("y");
    ScrollIndicators.hide("x");
    ScrollIndicators.box = undefined;
  },
};
