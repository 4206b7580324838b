/** How wide and high a text is in a font, in whole pixels. Every size is kept for the next time. */
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";

/** A number counts as pixels. */
type Length = string | number;

export interface Font {
  fontFamily: string;
  /** A bare number counts as points on the canvas and as pixels in the span. */
  fontSize: Length;
  fontStyle?: string;
  fontWeight?: string;
}

export interface ComputedFont extends Font {
  fontVariant: string;
  /** Pixels of the left and right paddings. */
  bonus: number;
}

/** The width of a text in the font that the ruler was made for. */
export type Ruler = (text: string) => number;

const CANVAS_ID = "vis-measure-canvas";
const SPAN_ID = "vis-measure-span";
const NO_BREAK_SPACE = "\u00A0";
/** How `measureSuperTextWidth` marks a superscript. */
const SUPERSCRIPT = /^<sup>(.*)<\/sup>$/s;

interface Sizes {
  count: number;
  /** Font, and box where it counts → text → pixels. A size of 0 is measured again. */
  byFont: Map<string, Map<string, number>>;
}
const newSizes = (): Sizes => ({ count: 0, byFont: new Map() });
/** With fractions of pixels. */
const canvasWidths = newSizes();
const spanWidths = newSizes();
const heights = newSizes();

/** With more texts a cache starts afresh: nobody notices that one is measured again. */
const MOST_TEXTS = 10_000;
/** Between the parts of a key. */
const SEPARATOR = "\n";

function keep(sizes: Sizes, key: string, text: string, size: number): number {
  if (++sizes.count > MOST_TEXTS) {
    sizes.byFont.clear();
    sizes.count = 1;
  }
  const known = sizes.byFont.get(key);
  if (known) known.set(text, size);
  else sizes.byFont.set(key, new Map([[text, size]]));
  return size;
}

const lengthText = (length: Length, unit = "px"): string => (typeof length === "number" ? length + unit : length);
/** A single blank would collapse. */
const visible = (text: string): string => (text === " " ? NO_BREAK_SPACE : text);

let canvas: CanvasRenderingContext2D | undefined;
/** Setting a font takes time even when the canvas has it already. */
let canvasFont = "";

function openCanvas(): CanvasRenderingContext2D {
  let node = document.getElementById(CANVAS_ID) as HTMLCanvasElement | null;
  if (!node) {
    node = document.body.appendChild(document.createElement("canvas"));
    node.id = CANVAS_ID;
    node.width = node.height = 0;
    // What a font size such as "1em" refers to.
    node.style.cssText = "position:absolute;top:0;font-size:medium";
  }
  return node.getContext("2d")!;
}

/** Latin, Greek and Cyrillic letters, digits and signs, without blanks. */
const PLAIN_WORD = /^[!-\u052F]+$/;

/**
 * The text measured last, and the widths of its beginnings. Whoever cuts a long word measures it whole first and then
 * many of its parts: these are new texts too, but need no measurement of their own.
 */
let whole: { font: string; text: string; edges?: number[] | null } | undefined;

/** In the font used last: a letter and the one before it → what the letter adds to the width. */
let steps = new Map<number, number>();
let stepsFont = "";

/**
 * Sums up the letters and the kerning between neighbours, which are soon all known. Nothing when the word isn't exactly
 * as wide as that: then the font joins some of its letters, say.
 */
function edgesOf(font: string, word: string, widthOf: Ruler): number[] | null {
  if (!PLAIN_WORD.test(word)) return null;
  if (stepsFont !== font) [steps, stepsFont] = [new Map(), font];
  const edges = [0];
  let [width, before] = [0, 0];
  for (let n = 0; n < word.length; n++) {
    const letter = word.charCodeAt(n);
    const pair = before * 0x10000 + letter;
    let step = steps.get(pair);
    if (step === undefined) {
      step = before ? widthOf(word.slice(n - 1, n + 1)) - widthOf(word[n - 1]!) : widthOf(word[0]!);
      steps.set(pair, step);
    }
    edges.push((width += step));
    before = letter;
  }
  return width === widthOf(word) ? edges : null;
}

/** The width of a part of the text measured last, or 0 when it has to be measured. */
function partWidth(font: string, part: string, widthOf: Ruler): number {
  const start = whole?.font === font ? whole.text.indexOf(part) : -1;
  if (start < 0) return 0;
  const { edges = edgesOf(font, whole!.text, widthOf) } = whole!;
  whole!.edges = edges;
  return edges ? edges[start + part.length]! - edges[start + 1]! + widthOf(part[0]!) : 0;
}

function newCanvasRuler({ fontStyle, fontWeight, fontSize, fontFamily }: Font, skipCacheRead?: unknown): Ruler {
  const font = `${fontStyle || "normal"} ${fontWeight || "normal"} ${lengthText(fontSize, "pt")} ${fontFamily}`;
  const measure = (text: string): number => {
    canvas ??= openCanvas();
    if (canvasFont !== font) canvas.font = canvasFont = font;
    return keep(canvasWidths, font, text, canvas.measureText(visible(text)).width);
  };
  const known = (text: string) => canvasWidths.byFont.get(font)?.get(text);
  const widthOf = (text: string) => known(text) || measure(text);
  return (text) => {
    if (!text) return 0;
    if (skipCacheRead) return Math.ceil(measure(text));
    let width = known(text);
    if (!width) {
      width = partWidth(font, text, widthOf);
      if (width) keep(canvasWidths, font, text, width);
      else {
        width = measure(text);
        whole = { font, text };
      }
    }
    return Math.ceil(width);
  };
}

/** For many texts in one font. */
export const newRuler = (font: Font): Ruler =>
  dom.isIE || dom.isIEW3C ? (text) => measureTextWidthWithSpan(text, font) : newCanvasRuler(font);

/** Leaves the page's layout alone. */
export const measureTextWidthWithCanvas = (text: string, font: Font, extra = 0, skipCacheRead?: unknown): number =>
  text ? newCanvasRuler(font, skipCacheRead)(text) + extra : 0;

let span: HTMLElement | undefined;

function openSpan(): HTMLElement {
  let node = document.getElementById(SPAN_ID);
  if (!node) {
    node = document.body.appendChild(document.createElement("span"));
    node.id = SPAN_ID;
    node.style.cssText = "position:absolute;top:0;visibility:hidden";
  }
  return node;
}

/** Shows the text in the span. Sets everything that sizes depend on: the measurement before may have changed it. */
function showInSpan(
  text: string,
  { fontFamily, fontSize, fontStyle = "normal", fontWeight = "normal" }: Font,
  box: { width: string; height: string; wordBreak: string; nowrap: unknown },
): HTMLElement {
  if (!span?.isConnected) span = openSpan();
  const { width, height, wordBreak, nowrap } = box;
  const whiteSpace = nowrap ? "nowrap" : "normal";
  const font = { fontFamily, fontSize: lengthText(fontSize), fontStyle, fontWeight };
  Object.assign(span.style, font, { width, height, wordBreak, whiteSpace });
  const power = SUPERSCRIPT.exec(text);
  span.textContent = visible(power ? power[1]! : text);
  if (power) {
    const node = document.createElement("sup");
    node.append(...span.childNodes);
    span.append(node);
  }
  return span;
}

const spanKey = ({ fontFamily, fontSize, fontStyle = "normal", fontWeight = "normal" }: Font, length: string) =>
  [fontFamily, lengthText(fontSize), fontStyle, fontWeight, length].join(SEPARATOR);

export function measureTextWidthWithSpan(
  text: string,
  font: Font,
  extra = 0,
  height: Length = "auto",
  nowrap?: unknown,
  force?: unknown,
): number {
  if (!text) return 0;
  const box = { width: "auto", height: lengthText(height), wordBreak: "normal", nowrap };
  const key = spanKey(font, box.height);
  const known = force ? 0 : spanWidths.byFont.get(key)?.get(text);
  return (known || keep(spanWidths, key, text, showInSpan(text, font, box).clientWidth)) + extra;
}

/** The height that the text takes in a box of that width. */
export function measureTextHeight(
  text: string,
  font: Font,
  extra = 0,
  width: Length = "auto",
  wordBreak = "normal",
  skipCache?: unknown,
  nowrap?: unknown,
): number {
  if (!text) return 0;
  const box = { width: lengthText(width), height: "auto", wordBreak, nowrap };
  if (skipCache) return showInSpan(text, font, box).clientHeight + extra;
  const key = spanKey(font, box.width);
  const known = heights.byFont.get(key)?.get(text);
  return (known || keep(heights, key, text, showInSpan(text, font, box).clientHeight)) + extra;
}

/** By the road that suits the engine. */
export const measureTextWidth = (
  text: string,
  font: Font,
  extra?: number,
  height?: Length,
  nowrap?: unknown,
): number =>
  dom.isIE || dom.isIEW3C
    ? measureTextWidthWithSpan(text, font, extra, height, nowrap)
    : measureTextWidthWithCanvas(text, font, extra);

export const measureTextSize = (text: string, font: Font, extra?: number): { width: number; height: number } => ({
  width: measureTextWidth(text, font, extra),
  height: measureTextHeight(text, font, extra),
});

export const superscript = (isSuper: unknown, text: string): string => (isSuper ? `<sup>${text}</sup>` : text);

export const measureSuperTextWidth = (isSuper: unknown, text: string, font: Font, extra?: number): number =>
  measureTextWidth(superscript(isSuper, text), font, extra);

export function getComputedFontStyle(node: Element): ComputedFont {
  const { fontFamily, fontSize, fontStyle, fontWeight, fontVariant, paddingLeft, paddingRight } =
    css.getComputedStyle(node);
  const bonus = (Number.parseInt(paddingLeft, 10) || 0) + (Number.parseInt(paddingRight, 10) || 0);
  return { fontFamily, fontSize, fontStyle, fontWeight, fontVariant, bonus };
}

/** A size of 16 pixels is one of "12pt". */
export function psPt2CssPt(size: Length, round = (points: number) => points): string {
  return `${round(Number.parseInt(String(size), 10) * 0.75)}pt`;
}

/** The known heights as JSON text: a map in a map for each part of the font, the width and the text. */
export function getCache(): string {
  const cache = Object.create(null);
  for (const [key, sizes] of heights.byFont) {
    let level = cache;
    for (const part of key.split(SEPARATOR)) level = level[part] ??= Object.create(null);
    for (const [text, size] of sizes) level[text] = size;
  }
  return JSON.stringify(cache);
}
