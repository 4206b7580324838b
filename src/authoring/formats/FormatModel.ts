/** Writes formats for the server and reads them back, and does the same with the styles of a unit in the page. */

import { num } from "../../core/locale/num";
import { type AnyMap, publish } from "../../core/root";
import { color } from "../../core/util/color";
import { toInteger } from "../../core/util/number";
import {
  BOOLEAN,
  COLOR,
  type Description,
  ENUM_NUMBER_FORMAT_KEYS_OBJ,
  ENUM_PROPERTY_NAMES,
  ENUM_PROPERTY_SETS,
  INTEGER,
  LINE,
  PROPERTIES,
  TEXT,
} from "./properties";
import { blockOperations, toHex } from "./styleBlocks";

/** Property set → property → value for the server. */
export type FormatUpdate = Record<string, AnyMap>;

/** A fill that goes from one colour to another. */
export interface Gradient {
  c1: string;
  c2: string;
  /** 0 from top to bottom. */
  or: number;
}

export interface FormatProperty {
  /** Property set, name or names, and value type. */
  ps: string;
  pn: string | string[];
  pt: number;
  /** The entry of a unit's formats, and the style property in it, where they don't follow from the name. */
  fn?: string;
  cn?: string;
  /** 1: the value may be a gradient. */
  x?: number;
  encode(value: any): any;
  decode(value: any): any;
  extract(formats: AnyMap): any;
  resolve(formats: AnyMap, value: any): any;
  update(formats: AnyMap, value: any): AnyMap;
}

const PATTERNS = "FormattingPatterns";
const SOLID = 0;
const TRANSPARENT = 1;
const GRADIENT = 2;
/** The server's numbers of border lines. Any line of two points has one number. */
const LINES: Record<string, number> = { solid: 1, dashed: 3, dotted: 4 };
const THICK = 5;

const isTransparent = (value: unknown) => color.encodeColor(value as string) === -1;

function encodeLine(text: string): number {
  if (text === "none") return 0;
  const width = /\d+[.,]?\d*pt/.exec(text)?.[0];
  const code = LINES[text.slice(text.indexOf("pt ") + 3)];
  if (width === "2pt") return THICK;
  if (!width || !code) throw new Error("Invalid border style value in FormatModel::encodeValue.");
  return code;
}

function decodeLine(value: unknown): string {
  const code = Number(value ?? 0);
  if (!code) return "none";
  const style = Object.keys(LINES).find((name) => LINES[name] === code) ?? "solid";
  return `${code === THICK ? "2pt" : "1pt"} ${style}`;
}

function decodeColor(value: unknown): string {
  const code = Number(value);
  if (code === -1) return "transparent";
  return Number.isInteger(code) ? color.decodeColor(code) : toHex(color.fixFullHexValue(String(value)));
}

type Conversion = Pick<FormatProperty, "encode" | "decode">;
const same = (value: any) => value;
const CONVERSIONS: Record<number, Conversion> = {
  [TEXT]: { encode: (value) => (typeof value === "number" ? num.toLocaleString(value) : value), decode: same },
  [COLOR]: { encode: (value) => color.encodeColor(toHex(color.fixFullHexValue(value))), decode: decodeColor },
  [BOOLEAN]: { encode: (value) => (value ? 1 : 0), decode: (value) => toInteger(value) === 1 },
  [INTEGER]: { encode: toInteger, decode: toInteger },
  [LINE]: { encode: encodeLine, decode: decodeLine },
};

const properties = new Map<string, FormatProperty>();

function makeProperty(key: string, [ps, pn, pt, fn, cn]: Description): FormatProperty {
  const described = { ps, pn, pt, fn, cn, ...(key === ENUM_PROPERTY_NAMES.BACKGROUND_COLOR && { x: 1 }) };
  const conversion = CONVERSIONS[pt] ?? { encode: same, decode: same };
  const property = { ...described, ...conversion } as FormatProperty;
  return Object.assign(property, blockOperations(key, property));
}

function getFormatPropertyInfo(key: string): FormatProperty | undefined {
  const known = properties.get(key);
  if (known || !Object.hasOwn(PROPERTIES, key)) return known;
  const made = makeProperty(key, PROPERTIES[key]!);
  properties.set(key, made);
  return made;
}

function demand(key: string, place: string): FormatProperty {
  const property = getFormatPropertyInfo(key);
  if (!property) throw new Error(`Invalid property ${key} in FormatModel::${place}.`);
  return property;
}

function writeFill(value: string | Gradient, encode: Conversion["encode"], patterns: AnyMap): void {
  const gradient = typeof value === "object" && value.c1 ? value : undefined;
  if (gradient) {
    const { c1, c2, or } = gradient;
    Object.assign(patterns, { FillColor: encode(c1), GradientColor: encode(c2), GradientAngle: or ? 0 : 90 });
    Object.assign(patterns, { GradientXOffset: 0, GradientYOffset: 0, FillStyle: GRADIENT });
  } else if (isTransparent(value)) patterns["FillStyle"] = TRANSPARENT;
  else Object.assign(patterns, { FillColor: encode(value), FillStyle: SOLID });
}

export const FormatModel = publish("zorvquib.models.FormatModel", {
  ENUM_PROPERTY_NAMES,
  ENUM_PROPERTY_SETS,
  ENUM_NUMBER_FORMAT_KEYS_OBJ,

  getFormatPropertyInfo,

  /** Adds a change to those for the server, or begins them. */
  getFormatUpdate(key: string, value: any, update: FormatUpdate = {}): FormatUpdate {
    const { ps, pn, x, encode } = demand(key, "getFormatUpdate");
    const properties = (update[x ? PATTERNS : ps] ??= {});
    if (x) writeFill(value, encode, properties);
    else {
      const encoded = encode(value);
      for (const name of [pn].flat()) properties[name] = encoded;
    }
    return update;
  },

  /** Null when nothing is known of the key or of its set. */
  getValueFromUpdate(key: string, update: FormatUpdate): any {
    const property = getFormatPropertyInfo(key);
    const found = property && update[property.ps];
    return found ? found[[property.pn].flat()[0]!] : null;
  },

  /** From the styles of a unit, or from a record of short keys. */
  getGradientValues({ fx, bgs, bc, gdc, gda }: AnyMap): Gradient | null {
    if (fx?.gd) return { c1: fx.gd.sc, c2: fx.gd.ec, or: fx.gd.t };
    if (Number(bgs) !== GRADIENT) return null;
    return { c1: bc, c2: gdc, or: Number(gda) === 90 ? 0 : 1 };
  },

  decodeValue: (key: string, value: unknown): any => demand(key, "decodeValue").decode(value),

  updateFormatBlock: (formats: AnyMap, key: string, value: unknown): AnyMap =>
    demand(key, "updateFormatBlock").update(formats, value),

  getFormatBlockValue: (formats: AnyMap, key: string): any => demand(key, "getFormatBlockValue").extract(formats),
});
