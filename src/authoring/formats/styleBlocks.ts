/**
 * Formats in the styles of a unit. An entry may hold several of them ("border": "1pt solid #000000"): the browser takes it
 * apart and puts it together again.
 */
import type { AnyMap } from "../../core/root";
import { color } from "../../core/util/color";
import type { FormatProperty } from "./FormatModel";
import { COLOR, ENUM_PROPERTY_NAMES as KEYS } from "./properties";

type Operations = Pick<FormatProperty, "extract" | "resolve" | "update">;

/** The browser only puts together what is complete. */
const COMPLETE: Record<string, string> = { border: "none", font: "10pt Arial" };
const SIDES: Record<string, string> = { t: "Top", r: "Right", b: "Bottom", l: "Left" };

const toCamel = (name: string) => name.replace(/-(.)/g, (_, letter: string) => letter.toUpperCase());
const isGradient = (value: any) => typeof value === "object" && value?.or !== undefined;

/** Any "rgb(…)" in the text as "#" and six digits. */
export const toHex = (text: string): string =>
  typeof text === "string" ? text.replace(/rgba?\([^)]*\)/g, (one) => color.rgbStr2hex(one)) : text;

function open(entry: string, formats: AnyMap): any {
  const style: any = document.createElement("i").style;
  style[toCamel(entry)] = COMPLETE[entry] ?? "";
  if (formats[entry]) style[toCamel(entry)] = formats[entry];
  return style;
}

/** The style property of a single side of the border, or of all. */
function getBorderName(key: string): string | undefined {
  const found = /^b([trbl])([cs])$/.exec(key);
  if (found) return `border${SIDES[found[1]!]}${found[2] === "c" ? "Color" : "Style"}`;
  return key === KEYS.BORDER_COLOR || key === KEYS.BORDER_STYLE ? key : undefined;
}

function borderLine(name: string): Operations["extract"] {
  const side = name === "borderStyle" ? "borderTop" : name.replace("Style", "");
  return (formats) => {
    const style = open("border", formats);
    const line = style[`${side}Style`];
    return !line || line === "none" ? "none" : `${style[`${side}Width`]} ${line}`;
  };
}

function resolveBorderStyle(formats: AnyMap, value: string): string {
  const [width = "", line = "none"] = value.split(" ");
  const style = open("border", formats);
  style.borderWidth = width;
  style.borderStyle = line;
  if (/^(initial|currentcolor)?$/i.test(style.borderTopColor)) style.borderColor = "transparent";
  return toHex(style.border);
}

/** "bold" and "italic" are values of their style properties, and on or off here. */
const flag = (entry: string, name: string, on: string): Partial<Operations> => ({
  extract: (formats) => open(entry, formats)[name] === on,
  resolve(formats, value) {
    const style = open(entry, formats);
    style[name] = value ? on : "normal";
    return style[toCamel(entry)];
  },
});

/** Lines under and through a text share an entry. */
const decoration = (token: string): Partial<Operations> => ({
  extract: (formats) => open("text-decoration", formats).textDecoration.includes(token),
  resolve(formats, value) {
    const given: string[] = (formats["text-decoration"] ?? "").split(/\s+/);
    const others = given.filter((one) => one && one !== "none" && one !== token);
    return [...others, ...(value ? [token] : [])].join(" ") || "none";
  },
});

const fill: Pick<Operations, "update"> = {
  update(this: Operations, formats, value) {
    if (isGradient(value)) {
      const { c1: sc, c2: ec, or: t } = value;
      formats["fx"] = { ...formats["fx"], gd: { sc, ec, t } };
      delete formats["background-color"];
    } else {
      delete formats["fx"]?.gd;
      formats["background-color"] = this.resolve(formats, value);
    }
    return formats;
  },
};

const OWN: Record<string, Partial<Operations>> = {
  [KEYS.FONT_FAMILY]: { extract: (formats) => open("font", formats).fontFamily.replace(/["']/g, "") },
  [KEYS.FONT_WEIGHT]: flag("font", "fontWeight", "bold"),
  [KEYS.FONT_STYLE]: flag("font", "fontStyle", "italic"),
  [KEYS.UNDERLINE]: decoration("underline"),
  [KEYS.LINE_THROUGH]: decoration("line-through"),
  [KEYS.BORDER_STYLE]: { resolve: resolveBorderStyle },
  [KEYS.BACKGROUND_COLOR]: fill,
};

export function blockOperations(key: string, { fn, cn, pn, pt }: FormatProperty): Operations {
  const first = [pn].flat()[0]!;
  const entry = fn ?? first[0]!.toLowerCase() + first.slice(1);
  const border = getBorderName(key);
  const name = cn ?? border ?? toCamel(entry);
  const isColor = pt === COLOR;
  const resolve: Operations["resolve"] = (formats, value) => {
    if (isColor && isGradient(value)) return value;
    const style = open(entry, formats);
    style[name] = key === KEYS.FONT_SIZE ? `${Number.parseFloat(value)}pt` : value;
    // Sides that differ have no common text; what was there stays then.
    const text = style[toCamel(entry)] || (value && (formats[entry] || value));
    return isColor ? toHex(text) : text;
  };
  const operations: Operations = {
    extract: (formats) => {
      const found = open(entry, formats)[name];
      return isColor ? toHex(found) : found;
    },
    resolve,
    update(formats, value) {
      formats[entry] = this.resolve(formats, value);
      return formats;
    },
    ...(border?.endsWith("Style") && { extract: borderLine(border) }),
  };
  return { ...operations, ...OWN[key] };
}
