/** Operations on lists. An absent list behaves as an empty one; items appended meanwhile are not visited. */
import { publish } from "../root";

type List<T = any> = readonly T[] | null | undefined;
type Predicate<T> = (item: T, index: number, list: readonly T[]) => unknown;
/** Whether an item of the first set matches one of another set; or the member by which they are compared. */
type Comparison = ((a: any, b: any) => unknown) | string;

/** Where each wanted value stands in a list. */
export interface Found {
  /** Position among the wanted values → index in the list, with gaps for the values that were not found. */
  indices: number[] | null;
  /** The same as a map. */
  map: Record<number, number>;
  /** How many items of the list matched. */
  count: number;
}

const NOTHING: readonly never[] = [];

// biome-ignore lint/suspicious/noDoubleEquals: server data holds the same id as a text here and as a number there.
const isLike = (a: unknown, b: unknown) => a == b;

const compare = (a: any, b: any) => (a < b ? -1 : a > b ? 1 : 0);

/** The first of `count` sorted places that is no longer below. */
function bisect(count: number, isBelow: (index: number) => boolean): number {
  let low = 0;
  let high = count;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (isBelow(middle)) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** Finds whole items, or items with the same member `name` as a wanted one. */
function locate(list: List, wanted: List, name?: string): Found & { indices: number[] } {
  const positions = new Map<unknown, number>();
  (wanted ?? NOTHING).forEach((value, position) => {
    if (name !== undefined && value == null) return;
    const key = name === undefined ? value : value[name];
    if (!positions.has(key)) positions.set(key, position);
  });
  const indices: number[] = [];
  const map: Record<number, number> = {};
  let count = 0;
  (list ?? NOTHING).forEach((item, index) => {
    if (name !== undefined && item == null) return;
    const position = positions.get(name === undefined ? item : item[name]);
    if (position === undefined) return;
    indices[position] = map[position] = index;
    count++;
  });
  return { indices, map, count };
}

/** Splits the arguments of a set operation and makes a test whether an item matches one in a set. */
function readSets<T>(operation: string, given: (List<T> | Comparison)[]) {
  if (given.length < 2) throw new Error(`${operation} should get at least 2 parameters`);
  const last = given.at(-1);
  const comparison = typeof last === "function" || typeof last === "string" ? last : undefined;
  const [first, ...others] = (comparison ? given.slice(0, -1) : given).map((set) => (set ?? NOTHING) as readonly T[]);
  const matcher = (set: readonly T[]): ((item: T) => unknown) => {
    if (typeof comparison === "function") return (item) => set.some((other) => comparison(item, other));
    const keyOf = (item: any) => (comparison === undefined ? item : item?.[comparison]);
    const keys = new Set(set.map(keyOf));
    return (item) => keys.has(keyOf(item));
  };
  return { first: first ?? NOTHING, others, matcher };
}

export const array = publish("zorvquib.array", {
  /** The number 2 and the text "2" count as the same. */
  indexOf(list: List, value: unknown): number {
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) if (isLike(list![n], value)) return n;
    return -1;
  },

  /** The index of the first item with that member; the number 2 and the text "2" count as the same. */
  find(list: List, name: string, value: unknown): number {
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) if (list![n] && isLike(list![n][name], value)) return n;
    return -1;
  },

  /** `max` ends the search after that many. */
  filter<T>(list: List<T>, predicate: Predicate<T>, options?: { max?: number } | null): T[] {
    const kept: T[] = [];
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) {
      if (predicate(list![n]!, n, list!) && kept.push(list![n]!) === options?.max) break;
    }
    return kept;
  },

  filterOne<T>(list: List<T>, predicate: Predicate<T>): T | null {
    return array.filter(list, predicate, { max: 1 })[0] ?? null;
  },

  /** Stops when the callback answers exactly false. */
  forEach<T, L extends List<T>>(
    list: L & List<T>,
    callback: (this: any, item: T, index: number, list: readonly T[], isLast: boolean) => unknown,
    scope?: unknown,
  ): L {
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) {
      if (callback.call(scope, list![n]!, n, list!, n === count - 1) === false) break;
    }
    return list;
  },

  map<T, R>(list: List<T>, callback: (item: T, index: number) => R): R[] {
    const made: R[] = [];
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) made.push(callback(list![n]!, n));
    return made;
  },

  some<T>(list: List<T>, predicate: Predicate<T>): boolean {
    const count = list?.length ?? 0;
    for (let n = 0; n < count; n++) if (predicate(list![n]!, n, list!)) return true;
    return false;
  },

  /** A new list: the items of a list, the one value, or nothing for an empty value. */
  ensureArray<T>(value: T | readonly T[] | null | undefined): T[] {
    if (Array.isArray(value)) return value.slice();
    return value ? [value as T] : [];
  },

  isArray: (value: unknown): value is any[] => Array.isArray(value),

  /**
   * Each value once. With a name: the first item for each value of that member, where the number 2 and the text "2"
   * count as the same.
   */
  distinct<T>(list: readonly T[], name?: string): T[] {
    if (!name) return [...new Set(list)];
    const seen = new Set<unknown>();
    const kinds = new Set<string>();
    return list.filter((item: any) => {
      if (item == null) return false;
      const value = item[name];
      // Only values of several kinds need the slow comparison.
      if (seen.has(value) || (kinds.add(typeof value).size > 1 && [...seen].some((one) => isLike(one, value)))) {
        return false;
      }
      seen.add(value);
      return true;
    });
  },

  /** Inserts one value or the items of a list, at the end by default. Answers the same list. */
  insert<T>(list: T[] | null | undefined, index: number | null | undefined, items: T | readonly T[]): T[] {
    const into = list ?? [];
    const added = Array.isArray(items) ? items.slice() : [items as T];
    // Item by item: as arguments of one call, a long list would exceed the stack.
    const rest = into.splice(index ?? into.length);
    for (const item of added) into.push(item);
    for (const item of rest) into.push(item);
    return into;
  },

  removeIndices(list: any[] | null | undefined, start: number, count: number): void {
    list?.splice(start, count);
  },

  /** Removes the first item like the value. Answers where it was, or -1. */
  removeItem(list: any[] | null | undefined, value: unknown): number {
    const index = array.indexOf(list, value);
    if (index >= 0) list!.splice(index, 1);
    return index;
  },

  /** Removes the items that have the same member `name` as one of the given items. */
  removeItems(list: any[] | null | undefined, name: string, items: List): void {
    const indices = Object.values(array.findMulti(list, name, items).map);
    for (const index of indices.sort((a, b) => b - a)) list!.splice(index, 1);
  },

  indexOfMulti(list: List, wanted: List): Found {
    const found = locate(list, wanted);
    return found.count ? found : { ...found, indices: null };
  },

  /** Finds the items that have the same member `name` as a wanted one. */
  findMulti(list: List, name: string, wanted: List): Found {
    return wanted ? locate(list, wanted, name) : { indices: null, map: {}, count: 0 };
  },

  /** In a list sorted by the member: the first item (of `length`) whose member is that of the probe, or -1. */
  findBin(list: List, probe: any, name: string, length?: number): number {
    const count = length || (list?.length ?? 0);
    const value = probe[name];
    const index = bisect(count, (n) => list![n][name] < value);
    return index < count && list![index][name] === value ? index : -1;
  },

  /** In a list sorted by the member: where texts with the prefix begin, in any letter case, or would begin. */
  search(list: List, prefix: string, name: string): number {
    const wanted = prefix.toUpperCase();
    return bisect(list?.length ?? 0, (n) => list![n][name].slice(0, prefix.length).toUpperCase() < wanted);
  },

  /** A set of the items' texts, as a map to true. */
  hash(list: List, map: Record<string, boolean> = Object.create(null)): Record<string, boolean> {
    for (const item of list ?? NOTHING) map[item] = true;
    return map;
  },

  /** The items at the indices. */
  get<T>(list: List<T>, indices?: readonly number[] | null): T[] | null {
    return indices ? indices.map((index) => list?.[index] as T) : null;
  },

  numSorter: (a: any, b: any): number => Number(a) - Number(b),

  stringSorter: (a: string, b: string): number => compare(a.toLowerCase(), b.toLowerCase()),

  /** Sorts in place by `item[innerName][name]`. */
  deepSortArr<T extends any[]>(list: T, name: string, innerName: string, descending?: unknown): T {
    const sign = descending ? -1 : 1;
    return list.sort((a, b) => sign * compare(a[innerName][name], b[innerName][name]));
  },

  /** The items of the first set that match none of the other sets'. A comparison may follow the sets. */
  difference<T>(...sets: (List<T> | Comparison)[]): T[] {
    const { first, others, matcher } = readSets<T>("difference", sets);
    const isKnown = matcher(others.flat() as T[]);
    return first.filter((item) => !isKnown(item));
  },

  /** The items of the first set that match one in every other set. A comparison may follow the sets. */
  intersection<T>(...sets: (List<T> | Comparison)[]): T[] {
    const { first, others, matcher } = readSets<T>("intersection", sets);
    return others.map(matcher).reduce((kept, isKnown) => kept.filter(isKnown), first.slice());
  },

  fnReduceNumber: (a: number, b: number): number => a + b,
});
