/** Which of a selector's elements are chosen, by its definition and its data. */
import { SELECTOR_STYLES, type UnitDefinition } from "../models/document";
import { elementHelper, type SelectorElement } from "../models/elementIds";
import type { Indices } from "../ui/lists/_ListSelections";

const { ELEM_ALL_ID } = elementHelper;

/** What a selector without a choice of its own begins with: `sus` of its definition. */
const DEFAULT = { FIRST: 2, LAST: 4 } as const;

/** The selector's part of the document's data. */
export interface SelectorData {
  /** The elements; those that are chosen; whether the user has made no choice. */
  elms?: SelectorElement[] | null;
  ces?: SelectorElement[] | null;
  unset?: boolean | null;
  /** The values of a text box. */
  vs?: SelectorElement[] | null;
  /** The element that stands for all, while it is out of the list, and its place there. */
  del?: { index: number; element: SelectorElement };
  [member: string]: any;
}

export const styleOf = (defn: UnitDefinition): number => Number(defn.style ?? SELECTOR_STYLES.PULLDOWN);
export const isAll = ({ v }: SelectorElement): boolean => v === ELEM_ALL_ID;
export const findAll = (elements?: readonly SelectorElement[] | null): number => elements?.findIndex(isAll) ?? -1;

const mapOf = (indices: Iterable<number>): Indices => {
  const map: Indices = {};
  for (const index of indices) map[index] = true;
  return map;
};

type Ids = readonly (string | undefined)[];

const find = (ids: Ids, elements: SelectorElement[]): Indices => {
  const wanted = new Set(ids);
  return mapOf([...elements.keys()].filter((index) => wanted.has(elements[index]!.v)));
};

/** Whether only one element can be chosen; the one that stands for all is one then. */
const isSingle = (defn: UnitDefinition): boolean => styleOf(defn) !== SELECTOR_STYLES.SCROLLER && !defn.multi;

/** The elements with these ids. The id for all stands for each of them, or for none where the choice is left out. */
export function indicesOf(ids: Ids, elements: SelectorElement[], defn: UnitDefinition): Indices {
  if (isSingle(defn) || !ids.includes(ELEM_ALL_ID)) return find(ids, elements);
  return defn.include === false ? {} : mapOf(elements.keys());
}

/** The elements that a selector chooses by itself. Those that stand for all and for the total are no elements. */
function defaultChoice(defn: UnitDefinition, elements: SelectorElement[]): Indices {
  const count = Number(defn.suc ?? 1);
  const end = elements.length - (defn.htot ? 1 : 0);
  const real = [...elements.keys()].slice(0, end).filter((index) => !isAll(elements[index]!));
  const isNamed = (place: number) =>
    Number(defn.sus) === DEFAULT.FIRST ? place < count : place >= real.length - count;
  return mapOf(real.filter((_, place) => isNamed(place) === (defn.include !== false)));
}

/**
 * What was chosen before people chose. When they have by now, the data don't say it any more: a list with an element that stands
 * for all begins with that, unless its definition has a rule of its own.
 */
export function firstChoice(defn: UnitDefinition, { unset, ces, elms, del }: SelectorData): SelectorElement[] {
  if (unset) return [...(ces ?? [])];
  return defn.sus ? [] : [...(elms ?? []), ...(del ? [del.element] : [])].filter(isAll);
}

/**
 * The chosen elements. `first` are those of the first data, if nobody had chosen them: they come back when the selector is
 * unset again and has no rule for that. The first data itself counts as it is.
 */
export function chosenIndices(
  defn: UnitDefinition,
  data: SelectorData,
  first: SelectorElement[] = [],
  isFirst = false,
): Indices {
  const elements = data.elms ?? [];
  const current = data.ces ?? [];
  const idsOf = (chosen: SelectorElement[]) => chosen.map(({ v }) => v);
  const beginsWithAll = Number(defn.dfm) === 1;
  const rule = Number(defn.sus);
  if (data.unset && !isSingle(defn)) {
    if (defn.showall && beginsWithAll) return indicesOf([ELEM_ALL_ID], elements, defn);
    const hasRule = rule === DEFAULT.FIRST || rule === DEFAULT.LAST;
    if (!current.length && !beginsWithAll && hasRule && !isFirst) return defaultChoice(defn, elements);
  }
  const chosen = idsOf(data.unset && !current.length && !beginsWithAll ? first : current);
  const canHoldAll = defn.showall || (data.unset && !beginsWithAll);
  return canHoldAll ? indicesOf(chosen, elements, defn) : find(chosen, elements);
}
