/** Colours as integers with red in the high byte, unlike the server's colours elsewhere. */

/** Fill where the grid has no threshold colour for a cell. */
export const NO_THRESHOLD_COLOR = "#AAAAAA";

const texts = new Map<number, string>();

/** "#" and six upper-case digits. A map has few colours but many rectangles, so each text is made once. */
export function intToHexColor(color: number): string {
  let text = texts.get(color);
  if (!text) {
    text = `#${(color + 0x1000000).toString(16).slice(1).toUpperCase()}`;
    texts.set(color, text);
  }
  return text;
}

const red = (color: number) => (color >> 16) & 255;
const green = (color: number) => (color >> 8) & 255;
const blue = (color: number) => color & 255;

const between = (at: number, from: number, to: number) => from + Math.floor((at * 256 * (to - from)) / 256);

/** The colour between the two, `at` from 0 to 1; beyond that black. */
export function blendColors(at: number, start: number, end: number): number {
  if (at < 0 || at > 1) return 0;
  return (
    between(at, blue(start), blue(end)) +
    between(at, green(start), green(end)) * 256 +
    between(at, red(start), red(end)) * 65536
  );
}

/** Darker by the fraction. */
export const shadeColor = (color: number, fraction: number): number =>
  Math.floor((1 - fraction) * blue(color)) +
  Math.floor((1 - fraction) * green(color)) * 256 +
  Math.floor((1 - fraction) * red(color)) * 65536;

/** Whether black can be read on it. */
export const isBrightColor = (color: number): boolean =>
  (299 * red(color) + 587 * green(color) + 114 * blue(color)) / 1000 > 150;
