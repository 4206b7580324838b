/** Puts records of styles, as the server and the editors write them, on elements. */
import { color } from "../../core/util/color";
import { css } from "../../widgets/css";

/** From `c1` to `c2`: from top to bottom for 0, else from left to right. */
export interface Gradient {
  c1: string;
  c2: string;
  or?: number | string;
}

/** Members of an element's style. */
export interface StyleRecord {
  /** "#rrggbb", "#rgb" or "transparent". */
  backgroundColor?: string | Gradient | null;
  /** Of the background, from 0 to 1. */
  opacity?: number | string | null;
  [name: string]: unknown;
}

const PLACES = ["width", "height", "top", "left", "right", "bottom"] as const;
/** Numbers are pixels. */
export type Place = Partial<Record<(typeof PLACES)[number], number | string>>;

const TRANSPARENT = "transparent";
const TEXT_STYLE = /font|color|textDecoration/;

/** The colour as one number: red in the high byte, or blue, as the server writes it. */
export function parseCSSColor(text: string, isBlueFirst?: unknown): number {
  const [high, middle, low] = isBlueFirst ? color.hex2bgr(text) : color.hex2rgb(text);
  return high * 0x10000 + middle * 0x100 + low;
}

function withOpacity(text: string, opacity: unknown): string {
  if (text === TRANSPARENT) return "rgba(0,0,0,0)";
  const rgb = parseCSSColor(text);
  return `rgba(${(rgb >> 16) & 255},${(rgb >> 8) & 255},${rgb & 255},${opacity})`;
}

function backgroundOf({ backgroundColor, opacity }: StyleRecord): string | undefined {
  const alpha = opacity === "" ? 1 : (opacity ?? 1);
  if (typeof backgroundColor === "string") return withOpacity(backgroundColor, alpha);
  const { c1, c2, or } = backgroundColor!;
  return css.buildGradient(Number(or), withOpacity(c1, alpha), withOpacity(c2, alpha))?.v;
}

/** A record without a background makes the element's own transparent. */
export function applyStyles2DomNode(node: HTMLElement, styles: StyleRecord): void {
  const style = node.style as any;
  if (styles.backgroundColor && styles.backgroundColor !== TRANSPARENT) {
    const background = backgroundOf(styles);
    if (background) style.background = background;
  } else style.backgroundColor = TRANSPARENT;
  for (const [name, value] of Object.entries(styles)) {
    if (value && name !== "backgroundColor" && name !== "opacity") style[name] = value;
  }
}

export function positionDomNode(node: HTMLElement, place: Place): void {
  for (const name of PLACES) {
    const length = place[name];
    if (length != null) node.style[name] = typeof length === "number" ? `${length}px` : length;
  }
}

/** The styles of letters go to the text, all others to its box. */
export function applyStyle2Legend(styles: StyleRecord, box?: HTMLElement | null, text?: HTMLElement | null): void {
  const [ofText, ofBox]: [StyleRecord, StyleRecord] = [{}, {}];
  for (const [name, value] of Object.entries(styles)) (TEXT_STYLE.test(name) ? ofText : ofBox)[name] = value;
  if (box) {
    box.style.background = "";
    applyStyles2DomNode(box, ofBox);
  }
  if (text) applyStyles2DomNode(text, ofText);
}

/** By the server's code. */
const LINES = [
  ["1px", "none"],
  ["1px", "solid"],
  ["2px", "solid"],
  ["1px", "dashed"],
  ["1px", "dotted"],
] as const;

export function translateLineStyle(code: number | string): { width: string; style: string } {
  const [width, style] = LINES[Number.parseInt(String(code), 10)] ?? ["0px", "none"];
  return { width, style };
}
