import { scriptClass } from "../../core/classes";
import { clone } from "../../core/util/clone";
import { isEmptyTree, type PathTree, parseResponseFilters } from "../doc/filters";
import { type Actions, walkActions } from "./actions";

/** Which parts of a tree to retrieve: only these, or all but these. Everything when neither names a part. */
export interface TreeFilter {
  include?: PathTree;
  exclude?: PathTree;
}

/** What to retrieve of a node's data and of its definition. */
export interface UnitFilter {
  data: TreeFilter;
  defn: TreeFilter;
}

/** How an action names what the answer must bring back. */
export interface RetrievalHint {
  nodes?: readonly string[];
  filters?: Record<string, Partial<UnitFilter>>;
}

/** The same for a whole request, with the filters as texts. */
export interface PartialRetrieval {
  nodes?: string[];
  filters?: Record<string, Record<keyof UnitFilter, string>>;
}

const TREES = ["data", "defn"] as const;

const isWhole = (part: PathTree[string]): part is true => part === true || isEmptyTree(part);
const holdsParts = (tree?: PathTree): tree is PathTree => !!tree && !isEmptyTree(tree);

/** The parts in either. */
function unite(a: PathTree = {}, b: PathTree = {}): PathTree {
  const united: PathTree = { ...a };
  for (const name in b) {
    const [held, given] = [a[name], b[name]!];
    if (held === undefined) united[name] = given;
    else united[name] = isWhole(held) || isWhole(given) || unite(held, given);
  }
  return united;
}

/** The parts in both. */
function intersect(a: PathTree, b: PathTree): PathTree {
  const common: PathTree = {};
  for (const name in a) {
    const [left, right] = [a[name]!, b[name]];
    if (right === undefined) continue;
    if (isWhole(left) || isWhole(right)) common[name] = isWhole(left) ? right : left;
    else {
      const below = intersect(left, right);
      if (!isEmptyTree(below)) common[name] = below;
    }
  }
  return common;
}

/** What two actions of one request need together. */
function uniteFilters(a: TreeFilter = {}, b: TreeFilter = {}): TreeFilter {
  if ([a, b].some(({ include, exclude }) => !holdsParts(include) && !holdsParts(exclude))) return {};
  const include = unite(a.include, b.include);
  if (!holdsParts(a.exclude) || !holdsParts(b.exclude)) return { include, exclude: { ...a.exclude, ...b.exclude } };
  const exclude = intersect(a.exclude, b.exclude);
  return isEmptyTree(exclude) ? {} : { include, exclude };
}

/** Drops what the excluding half retrieves anyway. Answers false when a part stands whole in both. */
function reduce(include: PathTree, exclude: PathTree): boolean {
  for (const name of Object.keys(include)) {
    const [wanted, left] = [include[name]!, exclude[name]];
    if (left === undefined) delete include[name];
    else if (isWhole(wanted) && isWhole(left)) return false;
    else if (isWhole(wanted) || isWhole(left)) {
      delete include[name];
      delete exclude[name];
    } else if (!reduce(wanted, left)) include[name] = exclude[name] = true;
    else {
      if (isEmptyTree(wanted)) delete include[name];
      if (isEmptyTree(left)) delete exclude[name];
    }
  }
  return true;
}

const pathsOf = (tree: PathTree, above = ""): string[] =>
  Object.entries(tree).flatMap(([name, below]) => (isWhole(below) ? above + name : pathsOf(below, `${above}${name}.`)));

/** The filter as text: "a.b;c" for these parts alone, "!d" for all but that one. */
function serialize({ include, exclude }: TreeFilter = {}): string {
  const wanted = clone(include) ?? {};
  const left = clone(exclude) ?? {};
  if (holdsParts(wanted) && holdsParts(left) && !reduce(wanted, left)) return "";
  return [...pathsOf(wanted), ...pathsOf(left).map((path) => `!${path}`)].join(";");
}

/** Names the nodes that an answer must bring back, whole or in parts. */
@scriptClass("zorvquib.rw.model.RetrievalKeysConfig")
export class RetrievalKeysConfig implements RetrievalHint {
  /** In the order in which they were added. */
  declare nodes: string[];
  declare filters: Record<string, UnitFilter>;

  /** What all actions of a request need together. It is taken out of the actions. */
  static getConsolidatedConfig(actions: Actions): PartialRetrieval {
    /** Node key → its filter; a node that no filter was named for has none. */
    const wanted = new Map<string, Partial<UnitFilter> | undefined>();
    walkActions(actions, (action) => {
      const { nodes = [], filters = {} }: RetrievalHint = action.partialRetrieval ?? {};
      for (const key of nodes) {
        const [held, given] = [wanted.get(key), filters[key]];
        const isFirst = !wanted.has(key);
        if (isFirst || !(held || given)) wanted.set(key, given);
        else {
          const [data, defn] = TREES.map((tree) => uniteFilters(held?.[tree], given?.[tree]));
          wanted.set(key, { data, defn });
        }
      }
      delete action.partialRetrieval;
    });
    const filters = [...wanted].flatMap(([key, filter]) =>
      filter ? [[key, { data: serialize(filter.data), defn: serialize(filter.defn) }] as const] : [],
    );
    return {
      ...(wanted.size && { nodes: [...wanted.keys()] }),
      ...(filters.length && { filters: Object.fromEntries(filters) }),
    };
  }

  static parseResponseFilters = parseResponseFilters;

  init(): void {
    this.nodes = [];
    this.filters = {};
  }

  /** Adds a node, or a filter to one that is there. */
  addNode(key: string | undefined, filter?: Partial<UnitFilter> | null): this {
    if (!key) return this;
    if (!this.nodes.includes(key)) this.nodes.push(key);
    const held = (this.filters[key] ??= { data: {}, defn: {} });
    if (!filter) return this;
    if (TREES.some((tree) => holdsParts(held[tree].exclude) && holdsParts(filter[tree]?.exclude))) {
      const text = "The new filters for node key ## cannot be merged with the filters currently defined";
      throw new Error(text.replace("##", () => key));
    }
    for (const tree of TREES) {
      const { include, exclude } = filter[tree] ?? {};
      if (include) held[tree].include = unite(held[tree].include, include);
      if (exclude) held[tree].exclude = { ...held[tree].exclude, ...exclude };
    }
    return this;
  }
}
