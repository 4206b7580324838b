/**
 * Element ids: how the server names an attribute's elements. The same element may arrive in several forms:
 *
 *     terse, terseLong   hBooks;ATTRIBUTE        a letter, the value, ";", the attribute's id; "\" escapes
 *     old                ATTRIBUTE:Books         a 32-character attribute id, ":", the value
 *     oldLong            BB:ATTRIBUTE:1:1:0:1:Books   fields joined by ":"; "*" escapes
 *
 * Lists of keys (and of ids) travel as one text, joined by U+001E.
 */
import { desc, fillPlaces } from "../core/locale/descriptors";
import { publish } from "../core/root";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import type { TaskParams } from "../host/request";
import type { HeaderCell } from "./gridData";

export type IdPresentation = "terse" | "terseLong" | "old" | "oldLong";

/** An element of a selector: its id and its name. */
export interface SelectorElement {
  v?: string;
  n?: string;
}

export interface NormalizeOptions {
  /** The id's form, when the caller knows it. */
  presentation?: IdPresentation;
  /** The form that the document viewer compares: terse ids keep their letter, old ones all parts of their value. */
  viewer?: boolean;
}

const SEPARATOR = "\u001E";

/** Splits at each separator that `mark` doesn't escape. The escapes stay in the parts. */
function splitEscaped(text: string, separator: string, mark: string): string[] {
  if (!text.includes(mark)) return text.split(separator);
  const parts: string[] = [];
  let start = 0;
  for (let at = 0; at < text.length; at++) {
    if (text[at] === mark) at++;
    else if (text[at] === separator) {
      parts.push(text.slice(start, at));
      start = at + 1;
    }
  }
  parts.push(text.slice(start));
  return parts;
}

const splitTerse = (id: string) => splitEscaped(id, ";", "\\");
/** Makes a value of the old forms safe within a terse id. */
const escapeTerse = (value: string) => value.replace(/[\\;]/g, "\\$&");

/** The keys of a joined list. */
export const splitKeys = (keys?: string | null): string[] => keys?.split(SEPARATOR).filter((key) => key) ?? [];

/** The keys of all lists, each once, joined again. */
export const unionKeys = (...lists: (string | null | undefined)[]): string =>
  [...new Set(lists.flatMap(splitKeys))].join(SEPARATOR);

/** Takes the old form with fields apart: a head, the attribute, a slot count, and the values with their slots. */
function normalizeOldLong(id: string, viewer: boolean): string | undefined {
  const fields = splitEscaped(id, ":", "*");
  const head = fields.shift();
  if (head !== "BB" && head !== "BF") return undefined;
  if (head === "BF") fields.shift();
  const attribute = fields.shift() ?? "";
  const [slotCount = 0, valueCount = 0] = fields.splice(0, 2).map((field) => Number.parseInt(field, 10) || 0);
  const slots: string[] = Array.from({ length: slotCount }, () => "");
  for (let n = 0; n < valueCount; n++) {
    const slot = Number.parseInt(fields[2 * n] ?? "", 10);
    if (!(slot >= 0 && slot < slotCount)) continue;
    const value = escapeTerse(fields[2 * valueCount + n] ?? "");
    slots[slot] = viewer ? value.replaceAll("*:", "\\:") : value;
  }
  return `h${slots.join(":")};${attribute}`;
}

function normalizeOld(id: string, viewer: boolean): string {
  const [attribute = "", ...values] = escapeTerse(id).replaceAll("*:", SEPARATOR).split(":");
  const end = values.indexOf("", 1);
  const kept = values.slice(0, end < 0 ? undefined : end).slice(0, viewer ? undefined : 2);
  return `h${kept.join(":")};${attribute}`.replaceAll(SEPARATOR, viewer ? "\\:" : "*:");
}

/**
 * One form for all ids of an element, so that they can be compared: "h", the value, ";" and the attribute's id, and the
 * form's id when one is given. Ids of one element from two datasets then differ in their attribute alone.
 */
export function normalizeElementId(id: string, formId?: string | null, options: NormalizeOptions = {}): string {
  const { presentation = elementHelper.getIdPresentation(id), viewer = false } = options;
  let made: string | undefined;
  if (presentation === "old") made = normalizeOld(id, viewer);
  else if (presentation === "oldLong") made = normalizeOldLong(id, viewer);
  else if (presentation) {
    const [value, attribute = ""] = splitTerse(id);
    made = `${viewer ? value : `h${value!.slice(1)}`};${attribute}`;
  }
  if (made === undefined) return id;
  return formId ? `${made};${formId}` : made;
}

export const elementHelper = publish("zorvquib.elementHelper", {
  /** The element that stands for all elements. */
  ELEM_ALL_ID: "u;",
  /** A placeholder among the elements. */
  ELEM_DUMMY_ID: "-1",
  /** Joins element ids in one text. */
  ELEM_SEPARATOR: SEPARATOR,
  /** Mark empty elements in the old and in the terse forms. */
  OLD_NULL: "~!@@~~!@@~",
  TERSE_NULL: "\\N",
  /** Id of the empty element that is not a group. */
  NON_GROUP_NULL: `n${"0".repeat(32)}`,

  getIdPresentation(id?: string | null): IdPresentation | undefined {
    if (!id) return undefined;
    if (/^[g-wV-Z]/.test(id)) return splitTerse(id).length > 1 ? "terseLong" : "terse";
    if (/^[B-Q][A-Q]:/.test(id)) return "oldLong";
    return id[32] === ":" ? "old" : undefined;
  },

  isNullElem(id?: string | null): boolean {
    if (!id) return true;
    const presentation = elementHelper.getIdPresentation(id);
    if (!presentation) return false;
    if (presentation.startsWith("old")) return id.includes(elementHelper.OLD_NULL);
    // An escaped backslash before an "N" belongs to the value.
    return /^(?:[^\\]|\\[^N])*\\N/.test(splitTerse(id)[0]!);
  },

  isNonGroupNull(cell: Pick<HeaderCell, "_e"> & { eid?: string }): boolean {
    return (cell.eid ?? cell._e?.id)?.split(":")[0] === elementHelper.NON_GROUP_NULL;
  },

  /** The attribute's id in a terse id. */
  getAttributeId: (id: string): string | undefined => splitTerse(id)[1],

  /** The value in a terse id, with the form's id when there is one. */
  getElementValue(id: string): string {
    const [value, , form] = splitTerse(id);
    return form === undefined ? value! : `${value} ${form}`;
  },

  /** Whether `links` (attribute id → the ids linked with it) links `a` with `b`, in this direction. */
  isAttributeIdsLinked: (a: string, b: string, links?: Record<string, string[]> | null): boolean =>
    !!links && Object.hasOwn(links, a) && !!links[a]?.includes(b),

  /** Gives the terse id in each record's `v` another attribute, and drops its last part with `dropForm`. */
  buildElemsTerseID<T extends Record<string, SelectorElement> | SelectorElement[]>(
    elements: T,
    attributeId: string,
    dropForm?: boolean,
  ): T {
    for (const element of Object.values(elements ?? {}) as SelectorElement[]) {
      const parts = element.v ? splitTerse(element.v) : [];
      if (parts.length < 2) continue;
      parts[1] = attributeId;
      if (dropForm && parts.length > 2) parts.pop();
      element.v = parts.join(";");
    }
    return elements;
  },

  /** How many of the elements are selected, as text; with `excluded` the selection names those that are not. */
  buildElemsCountStr(
    selected?: (SelectorElement | string)[] | null,
    all?: SelectorElement[] | null,
    excluded?: boolean,
  ): string {
    const { ELEM_ALL_ID, ELEM_DUMMY_ID } = elementHelper;
    const holds = (id: string) => (all?.some(({ v }) => v === id) ? 1 : 0);
    const total = (all?.length ?? 0) - holds(ELEM_ALL_ID) - holds(ELEM_DUMMY_ID);
    const isAll = selected?.some((one) => (typeof one === "string" ? one : one.v) === ELEM_ALL_ID);
    const count = selected?.length ?? 0;
    return elementHelper.buildElemsCountStrByNum(isAll ? total : excluded ? Math.max(0, total - count) : count, total);
  },

  buildElemsCountStrByNum(count: number, total: number): string {
    if (count === total) return total ? String(total) : "";
    if (!total) return `${count} ${desc(514, "selected")}`;
    if (count > total) return `(${total})`;
    return fillPlaces(desc(4891, "## of ###"), undefined, count, total);
  },

  /** Asks the server for elements, silently. `owner` is whose elements they are. */
  browseElements(callbacks: object, params: object, extra: object | null | undefined, owner: object): void {
    const app = page.zorvApp;
    const config = { silent: true, doNotHold: !(extra && app.serverProxy), projectId: projectOf(owner) };
    app.serverRequest({ ...params, ...extra } as TaskParams, { ...callbacks, needsAnswer: true }, config);
  },
});
