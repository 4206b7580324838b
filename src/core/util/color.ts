/**
 * Colours in the forms that meet here: the server's integer (red in the low byte, -1 for transparent), "#rrggbb", the
 * "rgb(…)" that the page reports, triples of red, green and blue (0 to 255), HSV (degrees and percents) and HSL
 * (fractions).
 */
import { publish } from "../root";

export type Triple = [number, number, number];
/** Numbers, or the digits that `rgbStr2rgb` answers. */
export type Components = readonly [number | string, number | string, number | string];

const toInteger = (value: number | string) =>
  typeof value === "string" ? Number.parseInt(value, 10) : Math.trunc(value);
const toNumbers = (rgb: Components) => rgb.map(toInteger) as Triple;
const toBytes = (fractions: Triple) => fractions.map((part) => Math.round(part * 255)) as Triple;
/** Two hexadecimal digits. What is no number counts as 0. */
const pair = (component: number | string) => (toInteger(component) & 255).toString(16).padStart(2, "0");
const toText = (rgb: number[]) => `#${rgb.map((part) => pair(Math.round(part))).join("")}`;
const brightness = ([r, g, b]: Triple) => 0.3 * r + 0.59 * g + 0.11 * b;

const HIGHLIGHT: Triple = [255, 206, 127];
const ALTERNATE_HIGHLIGHT: Triple = [239, 230, 216];

export const color = publish("zorvquib.color", {
  /** The server's integer for a "#" text; "transparent" gives -1. Integers, such as the special -2, stay. */
  encodeColor(given?: string | number | null, byDefault?: string): number {
    const text = byDefault && !given ? byDefault : (given ?? "");
    if (typeof text === "number") return text;
    if (text === "transparent") return -1;
    if (Number.parseInt(text, 10) === -2) return -2;
    const digits = text.replace("#", "");
    return Number.parseInt(digits.slice(4) + digits.slice(2, 4) + digits.slice(0, 2), 16);
  },

  /** Upper case, unlike all others. -1 gives white. */
  decodeColor(value: number | string): string {
    const bgr = toInteger(value);
    return `#${pair(bgr)}${pair(bgr >> 8)}${pair(bgr >> 16)}`.toUpperCase();
  },

  /** The components of "rgb(…)" or "rgba(…)" as digits. Transparent and unreadable texts count as black. */
  rgbStr2rgb(text: string): [string, string, string] {
    const found = /^rgba?[\s+]?\([\s+]?(\d+)[\s+]?,[\s+]?(\d+)[\s+]?,[\s+]?(\d+)/i.exec(text);
    return found ? [found[1]!, found[2]!, found[3]!] : ["0", "0", "0"];
  },

  /** The "#" text of an "rgb(…)" text; other texts are returned as they are. */
  rgbStr2hex: (text: string): string => (text.includes("rgb") ? `#${color.rgb2hex(...color.rgbStr2rgb(text))}` : text),

  /** Six digits without "#". */
  rgb2hex: (r: number | string, g: number | string, b: number | string): string => pair(r) + pair(g) + pair(b),

  /** Reads "#rgb" and "#rrggbb", also without the "#". */
  hex2rgb(text: string): Triple {
    const full = color.fixFullHexValue(`#${text.replace("#", "")}`);
    const at = (start: number) => Number.parseInt(full.slice(start, start + 2), 16);
    return [at(1), at(3), at(5)];
  },

  hex2bgr: (text: string): Triple => color.hex2rgb(text).reverse() as Triple,

  /** Makes "#rrggbb" of "#rgb". */
  fixFullHexValue: (text: string): string => (/^#...$/.test(text) ? text.replace(/[\da-f]/gi, "$&$&") : text),

  /** A grey has the hue 0. */
  rgb2hsv(r: number, g: number, b: number): Triple {
    const most = Math.max(r, g, b);
    const range = most - Math.min(r, g, b);
    let hue = 0;
    if (range) {
      const [red, green, blue] = [(most - r) / range, (most - g) / range, (most - b) / range];
      hue = (r === most ? blue - green : g === most ? 2 + red - blue : 4 + green - red) / 6;
      if (hue < 0) hue++;
    }
    const saturation = most && range / most;
    return [Math.round(hue * 360), Math.round(saturation * 100), Math.round((most / 255) * 100)];
  },

  hsv2rgb(h: number, s: number, v: number): Triple {
    const [saturation, most] = [s / 100, v / 100];
    const place = ((h / 360) * 6) % 6;
    const sector = Math.floor(place);
    const rest = place - sector;
    const least = most * (1 - saturation);
    const falling = most * (1 - saturation * rest);
    const rising = most * (1 - saturation * (1 - rest));
    const sectors: Triple[] = [
      [most, rising, least],
      [falling, most, least],
      [least, most, rising],
      [least, falling, most],
      [rising, least, most],
      [most, least, falling],
    ];
    return toBytes(sectors[sector] ?? sectors[5]!);
  },

  /** Six digits without "#". */
  hsv2hex: (h: number, s: number, v: number): string => color.rgb2hex(...color.hsv2rgb(h, s, v)),

  hex2hsv: (text: string): Triple => color.rgb2hsv(...color.hex2rgb(text)),

  rgb2hsl(r: number, g: number, b: number): Triple {
    const [red, green, blue] = [r / 255, g / 255, b / 255];
    const most = Math.max(red, green, blue);
    const least = Math.min(red, green, blue);
    const lightness = (most + least) / 2;
    const range = most - least;
    if (!range) return [0, 0, lightness];
    let hue = (red - green) / range + 4;
    if (red === most) hue = (green - blue) / range + (green < blue ? 6 : 0);
    else if (green === most) hue = (blue - red) / range + 2;
    return [hue / 6, range / (lightness > 0.5 ? 2 - most - least : most + least), lightness];
  },

  hsl2rgb(h: number, s: number, l: number): Triple {
    const high = l < 0.5 ? l * (1 + s) : l + s - l * s;
    const low = 2 * l - high;
    const channel = (hue: number) => {
      const at = hue < 0 ? hue + 1 : hue > 1 ? hue - 1 : hue;
      if (at < 1 / 6) return low + (high - low) * 6 * at;
      if (at < 1 / 2) return high;
      return at < 2 / 3 ? low + (high - low) * (2 / 3 - at) * 6 : low;
    };
    return toBytes(s ? [channel(h + 1 / 3), channel(h), channel(h - 1 / 3)] : [l, l, l]);
  },

  hsl2hex: (h: number, s: number, l: number): string => `#${color.rgb2hex(...color.hsl2rgb(h, s, l))}`,

  hex2hsl: (text: string): Triple => color.rgb2hsl(...color.hex2rgb(text)),

  /** One of two choices (colours, style classes), by whether the colour is dark or light. */
  getContrastingColor<T>(text: string, forDark: T, forLight: T): T {
    const [r, g, b] = color.hex2rgb(text);
    return (299 * r + 587 * g + 114 * b) / 1000 < 125 ? forDark : forLight;
  },

  /** From 0 to 255. */
  getLuminance(text: string): number {
    const [r, g, b] = color.hex2rgb(text);
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  },

  /** The colour under a highlighting tint; dark colours are raised, or they would not show it. */
  getHighlightColor(rgb: Components, alternate?: unknown): string {
    const given = toNumbers(rgb);
    const tint = alternate ? ALTERNATE_HIGHLIGHT : HIGHLIGHT;
    const raise = Math.max(0, (63 * (85 - brightness(given))) / 85);
    return toText(given.map((part, n) => Math.min(255, (part * tint[n]!) / 255 + raise)));
  },

  /** The light or dark side of a raised border on the colour. */
  get3DBorderColor(rgb: Components, kind?: "light" | "dark"): string {
    const given = toNumbers(rgb);
    const level = brightness(given);
    let [factor, plus] = [1, 0];
    if (kind === "light") [factor, plus] = level > 150 ? [0.9, 0] : [0.6, 102];
    else if (kind === "dark") [factor, plus] = level > 10 ? [0.4, 0] : [0.8, 30];
    return toText(given.map((part) => part * factor + plus));
  },

  findMidColorHex(a: string, b: string): string {
    const other = color.hex2rgb(b);
    return toText(color.hex2rgb(a).map((part, n) => Math.floor((part + other[n]!) / 2)));
  },
});
