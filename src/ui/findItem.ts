import { array } from "../core/util/array";

/**
 * The index of an item in a list, or -1: the first one with the same id, where the number 2 and the text "2" count as
 * the same. Items without an id are compared as they are.
 */
export function findItem(items: readonly any[] | null | undefined, idField: string | undefined, item: any): number {
  const id = idField && item !== null && typeof item === "object" ? item[idField] : undefined;
  return id == null ? array.indexOf(items, item) : array.find(items, idField!, id);
}
