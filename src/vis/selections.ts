/** Selections in a visualization: their keys, their records, and what the page remembers of them. */
import { ET, FN } from "../core/locale/exprCodes";
import { publish } from "../core/root";
import { clone } from "../core/util/clone";
import { page } from "../host/page";

export const SelectionType = publish("zorvquib.qx.ui.rw.SelectionType", {
  EMPTY: "empty",
  /** Elements of attributes. */
  ATTS: "att",
  /** Points of the data, each given by the elements that meet in it. */
  METRICS: "metric",
  COL_HEADERS: "col-headers",
  ROW_HEADERS: "row-headers",
  METRIC_VALUES: "metric-values",
} as const);

export interface SelectedElement {
  id: string;
  n?: string;
  level?: number;
}

/** One selected graphic: attribute id → the elements that it stands for. */
export type Selection = Record<string, SelectedElement[]>;

/** Selection key → selection, in the order of selecting. */
export type SelectionMap = Record<string, Selection>;
export const newSelectionMap = (): SelectionMap => Object.create(null);

/** Selections of the same elements have the same key, whatever their order and the form of their ids. */
export function selectionKey(selection: Selection, normalize: (id: string) => string): string {
  return Object.keys(selection)
    .sort()
    .map(
      (attribute) =>
        `${attribute}-${selection[attribute]!.map(({ id }) => normalize(id))
          .sort()
          .join("@")}`,
    )
    .join("#");
}

export interface ElementRecord {
  tid: string;
  eid: string;
  v?: string;
  level?: number;
}

/** The elements of each selection, each with its attribute. */
export const listSelections = (selections: SelectionMap): ElementRecord[][] =>
  Object.values(selections).map((selection) =>
    Object.entries(selection).flatMap(([tid, elements]) =>
      elements.map(({ id, n, level }) => ({ tid, eid: id, v: n, level })),
    ),
  );

// Filters

/** A filter or a branch of it. */
export interface FilterNode {
  /** Condition type and function. */
  et?: number | string;
  fn?: number | string;
  nds?: FilterNode[];
  /** The attribute, and its elements. */
  a?: { did: string };
  es?: { v: string; n?: string }[];
}

const codeOf = (code?: number | string) => Number.parseInt(String(code), 10);
/** Whether the node stands for selections. A branch with a single condition joins nothing. */
const isSelecting = ({ et, fn, nds }: FilterNode) =>
  codeOf(et) === ET.AE || (codeOf(fn) === FN.AND && nds?.length !== 1);

const elementsOf = ({ a, es = [] }: FilterNode) =>
  es.map(({ v, n }): [string, SelectedElement[]] => [a!.did, [{ id: v, n }]]);

/** The selections that the filter comes from: of single elements, or of points with one element for each attribute. */
export function readFilter(nodes: FilterNode[], isByElement: boolean): Selection[] {
  return nodes.flatMap((node) => {
    if (!isSelecting(node)) return readFilter(node.nds ?? [], isByElement);
    if (isByElement) return elementsOf(node).map((element) => Object.fromEntries([element]));
    const elements = (node.nds?.length ? node.nds : [node]).flatMap(elementsOf);
    return elements.length ? Object.fromEntries(elements) : [];
  });
}

/** What the filter's selections are of: an element list right below an "and" belongs to a point. */
export function typeOfFilter(filter: FilterNode): string {
  const isPoint = (node: FilterNode): boolean =>
    !!node.nds?.some((child) => (codeOf(node.fn) === FN.AND && codeOf(child.fn) === FN.IN_LIST) || isPoint(child));
  return isPoint(filter) ? SelectionType.METRICS : SelectionType.ATTS;
}

// The page's memory

/** It becomes the widget's members when the widget is built again. */
export interface SelectionEntry {
  _selectionType: string;
  _qxSelections: SelectionMap;
}

/** A unit's widget, or the selector that selects in it. */
interface Keyed {
  k?: string;
  key?: string;
}

/** A unit in its document → its selections when they were last complete, and a copy of those before them. */
const entries = new Map<string, SelectionEntry>();
const previous = new Map<string, SelectionEntry>();

const keyOf = ({ k, key }: Keyed) => `${k || key}-${page.zorvApp?.docModelData?.mid ?? ""}`;

export const selectionCache = {
  get: (widget: Keyed): SelectionEntry | undefined => entries.get(keyOf(widget)),

  set(widget: Keyed, entry?: SelectionEntry): void {
    if (entry) entries.set(keyOf(widget), entry);
    else entries.delete(keyOf(widget));
  },

  clear: (): void => entries.clear(),

  getPrevious: (widget: Keyed): SelectionEntry | undefined => previous.get(keyOf(widget)),

  /** Keeps a copy of the widget's entry, which goes on changing. */
  keepPrevious(widget: Keyed): void {
    const entry = entries.get(keyOf(widget));
    if (entry) previous.set(keyOf(widget), clone(entry)!);
  },
};
