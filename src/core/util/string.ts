/** Templates, escaping for markup, XML and patterns, and the writer of XML elements. */
import { publish, walk } from "../root";
import { array } from "./array";

/** Texts to look for and what takes their place. */
export type Replacements = Readonly<Record<string, string>>;
type Replacer = (text: string) => string;
/** Texts give texts, everything else comes back as it is. */
type Textual<T> = T extends string ? string : T;

const ESCAPED_IN_PATTERNS = /[$^=!:/.*+?|()[\]{}\\]/g;
const regEscape = (text: string): string => text.replace(ESCAPED_IN_PATTERNS, "\\$&");

/** One pass over the text; where several keys fit, the first of the table wins. */
function replacer(table: Replacements, keys = Object.keys(table)): Replacer {
  if (!keys.length) return (text) => text;
  const pattern = new RegExp(keys.map(regEscape).join("|"), "g");
  return (text) => text.replace(pattern, (key) => table[key]!);
}

const MARKS = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };
const QUOTES = { "'": "&#39;", '"': "&#34;" };
const HTML_BREAKS = { "\n": "<br/>", "\r": "&nbsp;&nbsp;&nbsp;&nbsp;" };
const LIGHT_HTML = { ...MARKS, ...QUOTES, "€": "&#8364;" };

const encodeHtml = replacer({ ...MARKS, " ": "&nbsp;", ...HTML_BREAKS, ...QUOTES });
const encodeHtmlKeepingSpaces = replacer({ ...MARKS, ...HTML_BREAKS, ...QUOTES });
const encodeLightHtml = replacer(LIGHT_HTML);
const decodeHtml = replacer({
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&nbsp;": " ",
  "<br/>": "\n",
  "&#39;": "'",
  "&#34;": '"',
});
const decodeLightHtml = replacer(Object.fromEntries(Object.entries(LIGHT_HTML).map(([char, code]) => [code, char])));
const encodeXml = replacer({ ...MARKS, "\t": "&#x09;", "\n": "&#x0A;", "\r": "&#x0D;", '"': "&quot;" });
const escapeMarkup = replacer({ ...MARKS, '"': "&quot;" });

/** `texts` stand around the places, one more than there are. */
interface Template {
  texts: string[];
  places: { path: string; encoded: boolean }[];
}

const PLACEHOLDER = /\{@(en@)?([^}]+)\}/;
/** Templates that differ by data only would fill the memory: the table is emptied when it gets this large. */
const MOST_TEMPLATES = 2000;
const templates = new Map<string, Template>();

function takeApart(template: string): Template {
  const texts: string[] = [];
  const places: Template["places"] = [];
  const pieces = template.split(PLACEHOLDER);
  for (let n = 0; n < pieces.length; n += 3) {
    texts.push(pieces[n]!);
    if (n + 2 < pieces.length) places.push({ encoded: !!pieces[n + 1], path: pieces[n + 2]! });
  }
  if (templates.size >= MOST_TEMPLATES) templates.clear();
  templates.set(template, { texts, places });
  return { texts, places };
}

function lookUp(path: string, data: unknown): unknown {
  try {
    return walk(path, data);
  } catch {
    return undefined;
  }
}

export interface XMLOptions {
  /** False leaves the member out; a record holds ready XML to write in its place. */
  isSerializable?(name: string, data: readonly any[], index: number): boolean | { att?: string; child?: string };
  /** Exactly false writes booleans as "true" and "false" instead of "-1" and "0". */
  convertBoolean?: boolean;
  skipFunctions?: boolean;
  skipNull?: boolean;
  /** The text written for null. */
  nullValue?: unknown;
  /** The element name of a list's item. */
  getArrItemName?(name: string, list: readonly any[], index: number): string | undefined;
}

function attributeText(value: unknown, options: XMLOptions): string {
  if (value === null) return String(options.nullValue);
  if (typeof value === "string") return string.encodeXMLAttribute(value);
  if (typeof value === "boolean" && options.convertBoolean !== false) return value ? "-1" : "0";
  return value === undefined || typeof value === "function" ? "" : String(value);
}

function childElement(name: string, value: any, options: XMLOptions): string {
  if (value.length === undefined) return string.json2xml(name, value, options);
  const items = Array.from(value as ArrayLike<unknown>, (item, index) =>
    string.json2xml(options.getArrItemName?.(name, value, index) || String(index), item, options),
  );
  return `<${name}>${items.join("")}</${name}>`;
}

export interface URIOptions {
  /**
   * Splits by the letter of the standard. Otherwise a leading name without "//" counts as the server, and a last name
   * without extension as a directory.
   */
  strictMode?: boolean;
  /** The names of the fourteen parts. */
  key?: readonly string[];
  /** The member for the query's values, and the pattern of one name and value. */
  q?: { name: string; parser: RegExp };
}

const URI_PARTS =
  "source protocol authority userInfo user password host port relative path directory file query anchor".split(" ");
const URI_QUERY = { name: "queryKey", parser: /(?:^|&)([^&=]*)=?([^&]*)/g };
const SERVER = "((?:(([^:@/?#]*)(?::([^:@/?#]*))?)?@)?([^:/?#]*)(?::(\\d*))?)";
const RESOURCE = "((((?:[^?#/]*/)*)([^?#]*))(?:\\?([^#]*))?(?:#([^]*))?)";
const STRICT_URI = new RegExp(`^(?:([^:/?#]+):)?(?://${SERVER})?${RESOURCE}`);
const LOOSE_URI = new RegExp(`^(?:(?![^:@]+:[^:@/]*@)([^:/?#.]+):)?(?://)?${SERVER}${RESOURCE}`);

let letters: Intl.Segmenter | undefined;

/** At most `length`, and less where that would cut an emoji, or a letter from its marks: they are several characters. */
export function wholeLength(text: string, length: number): number {
  // What goes on with the character before it comes late in Unicode.
  if (!(text.charCodeAt(length) >= 0x300)) return length;
  letters ??= new Intl.Segmenter();
  return letters.segment(text).containing(length)!.index;
}

/** So many characters of the text, the last of them whole. */
export const beginningOf = (text: string, length: number): string => text.slice(0, wholeLength(text, length));

export const string = publish("zorvquib.string", {
  /**
   * Fills the placeholders of a template: "{@path}" gives the member's value as it is, "{@en@path}" encoded for markup.
   * Null and absent give nothing.
   */
  apply(template: string | null | undefined, data?: unknown): string {
    if (!template) return "";
    const { texts, places } = templates.get(template) ?? takeApart(template);
    let filled = texts[0]!;
    for (let n = 0; n < places.length; n++) {
      const { path, encoded } = places[n]!;
      const value = lookUp(path, data);
      if (value != null) filled += encoded ? encodeHtmlKeepingSpaces(String(value)) : String(value);
      filled += texts[n + 1];
    }
    return filled;
  },

  /**
   * Replaces every key of the table by its value, in one pass from left to right; where several keys fit, the first of
   * the table wins.
   */
  multiReplace(text: string | null | undefined, table: Replacements, excluded?: readonly unknown[] | null): string {
    if (!text) return "";
    const keys = Object.keys(table);
    return replacer(table, excluded ? keys.filter((key) => array.indexOf(excluded, key) < 0) : keys)(text);
  },

  /** Encodes for markup, line feeds as breaks; `light` leaves all white space alone. */
  encodeHtmlString<T>(text: T, keepSpaces?: unknown, light?: unknown): Textual<T> {
    if (!text || typeof text !== "string") return text as Textual<T>;
    const encode = light ? encodeLightHtml : keepSpaces ? encodeHtmlKeepingSpaces : encodeHtml;
    return encode(text) as Textual<T>;
  },

  decodeHtmlString(text: string | null | undefined, light?: unknown): string {
    if (!text) return "";
    return light ? decodeLightHtml(text) : decodeHtml(text);
  },

  /** Markup that shows data of which nobody knows whether it came encoded. Spaces stay. */
  toMarkup(text: unknown): string {
    return text == null ? "" : encodeHtmlKeepingSpaces(decodeHtml(String(text)));
  },

  /** For values between quotation marks; encodes what is encoded already once more. */
  encodeXMLAttribute(text: string | null | undefined): string {
    return text ? encodeXml(text) : "";
  },

  escape4HTMLText<T>(text: T): Textual<T> {
    return (text && typeof text === "string" ? escapeMarkup(text) : text) as Textual<T>;
  },

  /** Encodes the angle brackets only. */
  htmlAngles(value: any): any {
    return string.isEmpty(value) ? value : String(value).replaceAll("<", "&lt;").replaceAll(">", "&gt;");
  },

  trim<T>(text: T): Textual<T> {
    return (typeof text === "string" ? text.trim() : text) as Textual<T>;
  },

  /** Whether the value's text shows nothing; 0 and false do show. */
  isEmpty: (value: unknown): boolean => value == null || !String(value).trim(),

  startsWith: (text: string, prefix: string): boolean => text.startsWith(prefix),

  /** Cuts to below `max` characters and adds an ellipsis, as markup, when that changed the text. */
  ellipsize(text: string, max?: number): string {
    const cut = beginningOf(text, Math.max(0, (max || 1) - 1)).trim();
    return cut === text ? text : `${cut}&hellip;`;
  },

  /** The text as a literal inside a pattern. In a character class, escape the hyphen yourself. */
  regEscape,

  /** Finds what people search for, in capital and small letters unless the flags say otherwise. */
  searchPattern: (text: string, flags = "i"): RegExp => new RegExp(regEscape(text), flags),

  /** The text as markup, with what the pattern finds in an element of its own, such as `<b>`. */
  highlight(text: string, pattern: RegExp | null, startTag = "<b>"): string {
    const encode = (part: string) => encodeHtmlKeepingSpaces(part);
    if (!pattern) return encode(text);
    const endTag = startTag.replace(/^<(\w+).*/, "</$1>");
    let markup = "";
    let end = 0;
    for (const found of pattern.global ? text.matchAll(pattern) : [pattern.exec(text)]) {
      if (!found?.[0]) continue;
      markup += encode(text.slice(end, found.index)) + startTag + encode(found[0]) + endTag;
      end = found.index + found[0].length;
    }
    return markup + encode(text.slice(end));
  },

  removeSpecialChars: (text: string): string => text.replace(/[^A-Za-z0-9]/g, ""),

  /**
   * Writes a map as an XML element: plain members as attributes, maps and lists as children. Of a list, the members of
   * all its maps go into the one element.
   */
  json2xml(element: string, data: any, options: XMLOptions): string {
    const list: readonly any[] = Array.isArray(data) ? data : [data];
    const attributes: string[] = [];
    let children = "";
    list.forEach((map, index) => {
      if (typeof map !== "object") return;
      for (const name in map) {
        const value = map[name];
        if (options.skipFunctions && typeof value === "function") continue;
        const answer = options.isSerializable ? options.isSerializable(name, list, index) : true;
        if (!answer) continue;
        if (answer !== true) {
          if (answer.att) attributes.push(answer.att);
          children += answer.child ?? "";
        } else if (value !== null && typeof value === "object") children += childElement(name, value, options);
        else if (value !== null || !options.skipNull) attributes.push(`${name}="${attributeText(value, options)}"`);
      }
    });
    return `<${element} ${attributes.join(" ")}>${children}</${element}>`;
  },

  /** The parts of an address, each a text, and the query's values, not decoded, in a map of their own. */
  parseUri(address: string, options: URIOptions = {}): Record<string, any> {
    const { strictMode, key = URI_PARTS, q = URI_QUERY } = options;
    const pieces = Array.from((strictMode ? STRICT_URI : LOOSE_URI).exec(address)!, (piece) => piece ?? "");
    const [directory, file] = [pieces[10]!, pieces[11]!];
    if (!strictMode && !/\.[^.]+$/.test(file)) pieces.splice(10, 2, directory + file, "");
    const values: Record<string, string> = Object.create(null);
    for (const [, name, value] of pieces[12]!.matchAll(q.parser)) if (name) values[name] = value!;
    return { ...Object.fromEntries(key.map((name, index) => [name, pieces[index]])), [q.name]: values };
  },
});
