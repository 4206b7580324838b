/**
 * Cuts texts to the room that they have. The callers bring what measures them: a hidden element, or a canvas. The texts
 * of tooltips and titles are cut by other rules, in `src/vis/util/`.
 */
import { css } from "../widgets/css";

type Ruler = (text: string) => number;

const DOTS = "...";
const NO_BREAK_SPACE = "\u00A0";
/** What a browser may round off a measured width. */
const EXTRA = 7;

/** The width of the text in the element, with what the caller adds and takes off. */
export function getLen(text: string, measurer: HTMLElement, extra = 0, offset = 0): number {
  measurer.textContent = text;
  return measurer.offsetWidth + extra - offset;
}

export function getLen2(text: string, font: string, canvas: HTMLCanvasElement): number {
  const context = canvas.getContext("2d")!;
  context.font = font;
  return context.measureText(text).width;
}

/** The font as a canvas takes it. */
export function getComputedFontStyle(style: CSSStyleDeclaration): string {
  const { fontStyle, fontWeight, fontSize, fontVariant, fontFamily } = style;
  return `${fontStyle} ${fontWeight} ${fontSize}/${fontVariant} ${fontFamily}`;
}

/** Cuts words that are too long for a line into pieces that fit. */
function splitWords(text: string, widthOf: Ruler, maxWidth: number): string {
  const pieces: string[] = [];
  for (let word of text.split(" ")) {
    for (let width = widthOf(word); width > maxWidth && word.length > 1; width = widthOf(word)) {
      let count = Math.min(Math.max(Math.round((word.length * maxWidth) / width), 1), word.length - 1);
      while (count > 1 && widthOf(word.slice(0, count)) > maxWidth) count--;
      pieces.push(word.slice(0, count));
      word = word.slice(count);
    }
    pieces.push(word);
  }
  return pieces.join(" ");
}

export const splitWordIfTooLong = (
  text: string,
  measurer: HTMLElement,
  maxWidth: number,
  offset?: number,
  extra?: number,
): string => splitWords(text, (word) => getLen(word, measurer, extra, offset), maxWidth);

export const splitWordIfTooLong2 = (text: string, maxWidth: number, font: string, canvas: HTMLCanvasElement): string =>
  splitWords(text, (word) => getLen2(word, font, canvas), maxWidth);

/** The longest beginning that fits, by halves; never less than a letter. */
function longestStart(text: string, fits: (start: string) => boolean): string {
  let [fitting, tooLong] = [1, text.length];
  while (tooLong - fitting > 1) {
    const middle = (fitting + tooLong) >> 1;
    if (fits(text.slice(0, middle))) fitting = middle;
    else tooLong = middle;
  }
  return text.slice(0, fitting);
}

/** Ends a text that was cut: a short rest of a word goes, and so do as many letters as the dots need. */
function endWithDots(start: string): string {
  const kept = start.replace(/ $/, "");
  const blank = kept.lastIndexOf(" ");
  const rest = kept.length - blank - 1;
  return kept.slice(0, rest >= 2 && rest <= 8 ? Math.max(blank, 0) : -3) + DOTS;
}

/** Cuts the element's text to one line that is as long as so many lines of the element. */
export function truncateTextToLine(element: HTMLElement, measurer: HTMLElement, lines: number): void {
  const text = element.textContent!;
  const width = Number.parseFloat(element.style.width);
  const limit = lines * width + element.offsetWidth - width;
  measurer.className = element.className;
  measurer.style.whiteSpace = "nowrap";
  const fits = (start: string) => getLen(start, measurer) <= limit;
  if (!fits(text)) element.textContent = endWithDots(longestStart(text, fits));
}

/** The longest beginning of the text that is not too high in the element, which holds the last one that was tried. */
export function truncateDivContent(text: string, element: HTMLElement, maxHeight: number): string {
  const fits = (start: string) => {
    element.textContent = start;
    return element.offsetHeight <= maxHeight;
  };
  return fits(text) ? text : endWithDots(longestStart(text, fits));
}

/** Fills lines of the width word by word, and ends the last one with dots when words are left. */
function wrapAndCut(text: string, lines: number, maxWidth: number, widthOf: Ruler, blank: number): string {
  const words = text.split(" ");
  const widths = words.map((word) => Math.min(widthOf(word), maxWidth));
  let at = 0;
  let width = 0;
  for (let line = 0; line < lines && at < words.length; line++) {
    width = widths[at++]!;
    while (at < words.length && width + blank + widths[at]! <= maxWidth) width += blank + widths[at++]!;
  }
  if (at === words.length && width < maxWidth) return text;
  const start = words.slice(0, at).join(" ");
  if (width + widthOf(DOTS) <= maxWidth) return start + DOTS;
  const kept = start.replace(/ $/, "");
  return kept.slice(0, -3) + (/ [^ ]{3}$/.test(kept) ? ` ${DOTS}` : DOTS);
}

/** Cuts the element's text to what it can hold in so many lines. */
export function truncateTextToLineWithWordWrap(element: HTMLElement, measurer: HTMLElement, lines: number): void {
  const width = Number.parseFloat(element.style.width) || Number.parseFloat(css.getComputedStyle(element).width);
  const offset = element.offsetWidth - width;
  const text = splitWordIfTooLong(element.textContent!, measurer, width, offset, EXTRA);
  const widthOf = (word: string) => getLen(word, measurer, EXTRA, offset);
  element.textContent = wrapAndCut(text, lines, width, widthOf, getLen(NO_BREAK_SPACE, measurer, 0, offset));
}

/**
 * Puts into the element what it can hold of the text in so many lines, and answers whether something is missing. Only an
 * element whose style tells its width can be filled.
 */
export function truncateTextToLineWithWordWrap2(
  element: HTMLElement,
  text: string,
  canvas: HTMLCanvasElement,
  lines: number,
): boolean | undefined {
  const styleWidth = Number.parseFloat(element.style.width);
  if (!styleWidth) {
    element.textContent = DOTS;
    return undefined;
  }
  const style = css.getComputedStyle(element);
  const paddings = (Number.parseFloat(style.paddingLeft) || 0) + (Number.parseFloat(style.paddingRight) || 0);
  const width = element.offsetWidth ? element.offsetWidth - paddings : styleWidth;
  const font = getComputedFontStyle(style);
  const widthOf = (word: string) => getLen2(word, font, canvas);
  const whole = splitWordIfTooLong2(text, width, font, canvas);
  const fitted = wrapAndCut(whole, lines, width, widthOf, widthOf(" "));
  element.textContent = fitted;
  return fitted.includes(DOTS);
}
