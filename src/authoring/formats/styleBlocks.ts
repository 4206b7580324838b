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
const COMPLETE: Record<string, string> = { border: "0 none transparent", font: "10pt Arial" };
const SIDES: Record<string, string> = { t: "Top", r: "Right", b: "Bottom", l: "Left" };
/** Part of a border → what it is on a side of which nothing is said. */
const BORDER_PARTS: Record<string, string> = { Width: "0", Style: "none", Color: "currentcolor" };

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

const partEntry = (part: string) => `border-${part.toLowerCase()}`;

/** A border whose sides are all the same is one entry, any other one has an entry for each part. */
function openBorder(formats: AnyMap): any {
  const style = open("border", {});
  for (const part in BORDER_PARTS) if (formats[partEntry(part)]) style[`border${part}`] = formats[partEntry(part)];
  // "none" alone would leave a width to the sides.
  if (formats["border"] && formats["border"] !== "none") style.border = formats["border"];
  return style;
}

const joinSides = (style: any, part: string): string =>
  toHex(
    Object.values(SIDES)
      .map((side) => style[`border${side}${part}`].replace(/^(initial)?$/, BORDER_PARTS[part]))
      .join(" "),
  );

/** The colour of one side of the border or of all, or their line: width and style. */
function borderOperations(sides: string[], isColor: boolean): Operations {
  const names = sides.map((side) => `border${side}`);
  const change = (formats: AnyMap, value: string) => {
    const style = openBorder(formats);
    for (const name of names) {
      if (isColor) style[`${name}Color`] = value;
      else {
        const [width, line] = value.split(" ");
        // Units take the room of a border from its width alone.
        style[`${name}Width`] = line ? width : "0pt";
        style[`${name}Style`] = line ?? "none";
        if (/^(initial|currentcolor)?$/i.test(style[`${name}Color`])) style[`${name}Color`] = "transparent";
      }
    }
    return style;
  };
  return {
    extract(formats) {
      const style = openBorder(formats);
      if (isColor) return toHex(style[`${names[0]}Color`]);
      const line = style[`${names[0]}Style`];
      return !line || line === "none" ? "none" : `${style[`${names[0]}Width`]} ${line}`;
    },
    resolve: (formats, value) => toHex(change(formats, value).border),
    update(formats, value) {
      const style = change(formats, value);
      delete formats["border"];
      for (const part in BORDER_PARTS) delete formats[partEntry(part)];
      if (style.border) formats["border"] = toHex(style.border);
      else for (const part in BORDER_PARTS) formats[partEntry(part)] = joinSides(style, part);
      return formats;
    },
  };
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
  [KEYS.BACKGROUND_COLOR]: fill,
};

export function blockOperations(key: string, { fn, cn, pn, pt }: FormatProperty): Operations {
  const isColor = pt === COLOR;
  if (fn === "border") {
    const side = SIDES[/^b([trbl])[cs]$/.exec(key)?.[1] ?? ""];
    return borderOperations(side ? [side] : Object.values(SIDES), isColor);
  }
  const first = [pn].flat()[0]!;
  const entry = fn ?? first[0]!.toLowerCase() + first.slice(1);
  const name = cn ?? toCamel(entry);
  const resolve: Operations["resolve"] = (formats, value) => {
    if (isColor && isGradient(value)) return value;
    const style = open(entry, formats);
    style[name] = key === KEYS.FONT_SIZE ? `${Number.parseFloat(value)}pt` : value;
    // What the browser doesn't take changes nothing.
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
  };
  return { ...operations, ...OWN[key] };
}
