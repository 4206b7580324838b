/** Small operations on records, lists, texts and numbers. They answer something sensible for whatever is missing. */
import type { AnyMap } from "../../core/root";

type Maybe<T> = T | null | undefined;

/** Follows the dotted path; `byDefault` when it ends too early. */
export function getPropertyByPath(record: any, path: unknown, byDefault?: any): any {
  if (typeof path !== "string") return byDefault;
  let at = record;
  for (const name of path.split(".")) {
    at = at?.[name];
    if (at === undefined) return byDefault;
  }
  return at;
}

/** A new record with the own members of all; where several have one, the last counts. Nothing is merged any deeper. */
export const mergeHashes = (...records: Maybe<AnyMap>[]): AnyMap => Object.assign({}, ...records);

export const pick = (record: Maybe<AnyMap>, names: readonly string[]): AnyMap =>
  Object.fromEntries(names.map((name) => [name, record?.[name]]));

/** That member of each item. An empty item stands for itself, and so does what is no list. */
export const pluck = (list: any, name: string): any =>
  Array.isArray(list) ? list.map((item) => item && item[name]) : list;

export function findInArray<T>(list: Maybe<readonly T[]>, test: (item: T) => unknown, start = 0): number {
  if (Array.isArray(list)) for (let n = start; n < list.length; n++) if (test(list[n])) return n;
  return -1;
}

/** Of equal items the last stays. What is no list comes back as it is. */
export function arrayUnique<L>(list: L, areEqual: (a: any, b: any) => unknown): L {
  if (!Array.isArray(list)) return list;
  const isLast = (item: unknown, index: number) => findInArray(list, (other) => areEqual(item, other), index + 1) < 0;
  return list.filter(isLast) as L;
}

/** The numbers from the start on, without the end. */
export function range(start: number, end: number, step?: number): number[] {
  const by = step || 1;
  const numbers: number[] = [];
  for (let n = start; by > 0 ? n < end : n > end; n += by) numbers.push(n);
  return numbers;
}

export const repeat = <T>(value: T, count: number): T[] => Array.from({ length: Math.max(0, count) }, () => value);

export const strStartsWith = (text: Maybe<string>, prefix: string, position?: number): boolean =>
  text?.startsWith(prefix, position) ?? false;

/** Below a one at that place behind the decimal point. */
export const isNearZero = (value: number, digits?: number): boolean => Math.abs(value) < 10 ** -(digits || 5);
