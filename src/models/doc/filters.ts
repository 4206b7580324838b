/**
 * An answer may bring only some members of a unit. A filter text lists them as paths joined by ";": "a.b;c" for these
 * parts alone, "!d" for all but that one. Without a filter, and with an empty one, everything is there.
 */

import type { AnswerFilters } from "../document";

/** Names, each with `true` for the whole below it or with the parts that are meant. */
export interface PathTree {
  [name: string]: true | PathTree;
}

export interface NodeFilter {
  include: PathTree;
  exclude: PathTree;
  serialized: string;
}

const newTree = (): PathTree => Object.create(null);

export const isEmptyTree = (tree: PathTree): boolean => !Object.keys(tree).length;

function addPath(tree: PathTree, path: string): void {
  const names = path.split(".");
  const last = names.pop()!;
  let at = tree;
  for (const name of names) {
    const below = (at[name] ??= newTree());
    if (below === true) return;
    at = below;
  }
  at[last] = true;
}

function parseFilter(serialized: string): NodeFilter {
  const filter = { serialized, include: newTree(), exclude: newTree() };
  for (const path of serialized.split(";")) {
    if (path.startsWith("!")) addPath(filter.exclude, path.slice(1));
    else if (path) addPath(filter.include, path);
  }
  return filter;
}

/** Unit key → filter, for the unit's data and for its definition. */
export type ParsedFilters = Record<"data" | "defn", Record<string, NodeFilter>>;

function parseEach(texts?: Record<string, string>): Record<string, NodeFilter> {
  const filters: Record<string, NodeFilter> = Object.create(null);
  for (const key in texts) filters[key] = parseFilter(texts[key]!);
  return filters;
}

export const parseResponseFilters = (filters?: AnswerFilters | null): ParsedFilters => ({
  data: parseEach(filters?.data),
  defn: parseEach(filters?.defn),
});

type Members = Record<string, any>;

function takeMember(held: Members, given: Members, name: string, parts: PathTree[string], take: typeof takeIncluded) {
  const [below, from] = [held[name], given[name]];
  if (parts !== true && below && from) take(below, from, parts);
  else held[name] = from;
}

function takeIncluded(held: Members, given: Members, include: PathTree): void {
  for (const name in include) takeMember(held, given, name, include[name]!, takeIncluded);
}

function takeAllBut(held: Members, given: Members, exclude: PathTree): void {
  for (const name of Object.keys(given)) takeMember(held, given, name, exclude[name] ?? true, takeAllBut);
}

/** Copies onto the held members those that the answer brings. Answers whether the filter leaves any out. */
export function takeFiltered(held: Members, given: Members, { include, exclude }: NodeFilter): boolean {
  if (!isEmptyTree(exclude)) takeAllBut(held, given, exclude);
  else if (!isEmptyTree(include)) takeIncluded(held, given, include);
  else return false;
  return true;
}
