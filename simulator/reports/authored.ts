/** Documents as authors make them: layouts with units at their places. The server fills in what the data says by now. */

import {
  type DataNode,
  type LayoutDefinition,
  EnumRWUnitType as T,
  type UnitDefinition,
} from "../../src/models/document";
import { elementHelper } from "../../src/models/elementIds";
import { type GridData, OBJECT_TYPE } from "../../src/models/gridData";
import { enlarge } from "./enlarge";
import { writeField } from "./fieldValues";
import { type Shape, slice } from "./pivot";
import { modelOf, type SampleReport } from "./SampleReport";
import { elementsOf, type SampleSelector, selectorData, selectorDefinition } from "./selectorUnits";
import { attributeOf } from "./table";

/** Left, top, width and height in pixels of the smallest phone. */
export type Place = readonly [left: number, top: number, width: number, height: number];

export interface AuthoredUnit {
  k: string;
  t: number;
  at?: Place;
  /** Formats besides the place. */
  look?: Record<string, any>;
  defn?: UnitDefinition;
  data?: object;
  /** Text fields with the same value here show and set one and the same. */
  value?: string;
  /** What a grid or a visualization shows. */
  report?: SampleReport;
  /** A selector that stands beside a report, perhaps in another part of the layout. */
  selector?: readonly [SampleReport, SampleSelector];
  /** Each group has a value of its own: the attributes of these groups, with the first values by the last one's element. */
  ownBy?: { by: string[]; first?: Record<string, string> };
  /** A part that stands there once for each of these elements. */
  repeats?: string[];
  /** What it says of a report, such as its text and address, follows what is chosen there. */
  follows?: readonly [SampleReport, (shape: Shape) => object];
  /** What the server makes of the texts in other fields, such as a list. */
  followsTexts?: ((texts: ReadonlyMap<string, string>) => object) | undefined;
  units?: AuthoredUnit[];
}

export interface AuthoredLayout {
  k: string;
  n: string;
  defn?: Partial<LayoutDefinition>;
  width: number;
  /** Of one that opens in a window. */
  height?: number;
  /** Formats besides the size. */
  look?: Record<string, string>;
  sections: AuthoredUnit[];
  /** The attribute of which the layout shows one element at a time. */
  groupBy?: string;
  /** What each of its groups has groups of. */
  thenBy?: string;
  /** People can see all of them at once: the first entry stands for that. */
  hasAll?: boolean;
}

export interface AuthoredDocument {
  title: string;
  layouts: AuthoredLayout[];
  /** It opens without the bars around it. */
  fillsScreen?: boolean;
  /** It keeps its size, whatever the page has. */
  keepsSize?: boolean;
  /** It is fitted to the page as a whole, not to its width alone: the height of all of it. */
  height?: number;
  /** The address of a picture behind all layouts. */
  watermark?: string;
}

/** What users have done with the document, and what its units show after that. */
export interface DocumentState {
  layout: string;
  /** Keys of the units that an answer must bring. */
  asked?: ReadonlySet<string> | undefined;
  /** Panel stack → selected panel. */
  panels: ReadonlyMap<string, string>;
  reports: ReadonlyMap<string, SampleReport>;
  /** Text field → the value that users gave it, and those of the last submit. */
  texts: ReadonlyMap<string, string>;
  submittedTexts: ReadonlyMap<string, string>;
  /** What is grouped by → the group on show. */
  groups?: Record<string, string>;
  /** The part that is written: its number among those of its kind, and its element. */
  part?: { wid: number; element: string };
  /** Unit → the window that users made of its frame, unless that was restored. */
  windows: ReadonlyMap<string, WindowFormat>;
  /** Filter panel → whether its filters apply at once, where users have changed that. */
  automatic: ReadonlyMap<string, boolean>;
}

/** What the page tells of a frame that fills its section, or shows its title alone. Sizes are inches. */
export interface WindowFormat {
  FormattingView: { WindowState: number };
  /** Filters that are closed have none. */
  FormattingSize?: { Height: string; Width: string };
  FormattingOrder?: { ZIndex?: number };
}

/** Pixels of the texts in grids. */
const TEXT_SIZE = 13;

const childrenName = ({ t }: AuthoredUnit) => {
  if (t === T.SUBSECTION || t === T.PANEL) return "objects";
  return t === T.PANELSTACK ? "panels" : "subsections";
};

export function* allUnits(units: readonly AuthoredUnit[]): Generator<AuthoredUnit> {
  for (const unit of units) {
    yield unit;
    yield* allUnits(unit.units ?? []);
  }
}

/** The key of each unit's parent, by its own. */
const parentsOf = (units: readonly AuthoredUnit[]) =>
  new Map(units.flatMap(({ k: pnk, units: inside = [] }) => inside.map(({ k }) => [k, pnk])));

export const unitsOf = ({ layouts }: AuthoredDocument) => layouts.flatMap(({ sections }) => [...allUnits(sections)]);

/** Whether it follows a selector that others narrow, and not these: they change it where that one loses its choice. */
const isChangedByLoss = ({ selectors = [] }: SampleReport) =>
  selectors.some(({ narrowedBy }) => narrowedBy && !narrowedBy.some((one) => selectors.includes(one)));

/** The units that follow what is chosen in these reports: texts, selectors that others narrow, and what these have changed. */
export function followersOf(document: AuthoredDocument, keys: readonly string[]): string[] {
  const followed = ({ follows, selector, report }: AuthoredUnit) =>
    selector?.[1].narrowedBy ? selector[0] : report && isChangedByLoss(report) ? report : follows?.[0];
  return unitsOf(document).flatMap((unit) => (keys.includes(followed(unit)?.k ?? "") ? unit.k : []));
}

type Texts = DocumentState["texts"];
/** The units of which the server makes something else since these were the texts of the fields. */
export const changedByTexts = (document: AuthoredDocument | undefined, before: Texts, texts: Texts): string[] =>
  (document ? unitsOf(document) : []).flatMap(({ k, followsTexts: write }) =>
    write && JSON.stringify(write(before)) !== JSON.stringify(write(texts)) ? k : [],
  );

/** Sizes that are plain numbers: the depth of a shadow, the radius of corners. */
const SIZES = ["ds", "r"];
const PLACE = ["left", "top", "width", "height"] as const;
/** The page counts these in whole pixels, also those that come back when a window is restored. */
const WHOLE = /^(norm)?(left|top|width|height)$/i;
const MAXIMIZED = 2;
const CONTROL_OF_PANELS = 3;
/** Dots of an inch in documents. */
const DOCUMENT_DENSITY = 96;

/** The formats of a window, with those that come back when it is restored. */
function formatsOf({ FormattingView, FormattingSize, FormattingOrder }: WindowFormat, formats: Record<string, any>) {
  if (!FormattingSize) return formats;
  const pixels = (inches: string) => `${Number(inches) * DOCUMENT_DENSITY}px`;
  const { left: normLeft, top: normTop, width: normWidth, height: normHeight } = formats;
  return {
    ...formats,
    ...{ normLeft, normTop, normWidth, normHeight, "z-index": FormattingOrder?.ZIndex },
    ...(FormattingView.WindowState === MAXIMIZED && { left: "0px", top: "0px" }),
    width: pixels(FormattingSize.Width),
    height: pixels(FormattingSize.Height),
  };
}

/** Where a panel stack's title comes from: the panel on show. */
const FROM_PANEL = 0;
type Panels = Pick<DocumentState, "panels" | "asked">;
const shownPanel = ({ k, units }: AuthoredUnit, { panels }: Panels): AuthoredUnit =>
  units!.find((panel) => panel.k === panels.get(k)) ?? units![0]!;

function definitionOf(unit: AuthoredUnit, layoutKey: string, zoom: number, state: DocumentState): UnitDefinition {
  const { k, t, at, look, defn, selector } = unit;
  const changed = state.windows.get(k);
  const enlarge = (text: string, parts: number) =>
    text.replace(
      /(\d*\.?\d+)(px|pt)\b/g,
      (_, size, unit) => `${Math.round(Number(size) * zoom * parts) / parts}${unit}`,
    );
  const scaled = (formats: Record<string, any> = {}): Record<string, any> =>
    Object.fromEntries(
      Object.entries(formats).map(([name, value]) => {
        if (typeof value === "string") return [name, enlarge(value, WHOLE.test(name) ? 1 : 100)];
        if (SIZES.includes(name)) return [name, value * zoom];
        return [name, value && typeof value === "object" ? scaled(value) : value];
      }),
    );
  const place = Object.fromEntries((at ?? []).map((size, index) => [PLACE[index], `${size}px`]));
  const formats = { ...place, ...look };
  return {
    t,
    n: k,
    ck: [layoutKey, k, k].join(elementHelper.ELEM_SEPARATOR),
    ...(selector && selectorDefinition(layoutKey, ...selector, [...state.reports.values()])),
    ...defn,
    ...(defn?.ttlSrc === FROM_PANEL && { ttl: shownPanel(unit, state).defn?.ttl }),
    ...(changed && { ds: changed.FormattingView.WindowState }),
    ...(state.automatic.has(k) && { cas: state.automatic.get(k) }),
    ...(defn?.["r"] && scaled({ r: defn["r"] })),
    fmts: scaled(changed ? formatsOf(changed, formats) : formats),
  };
}

/** As long as columns keep this share of their widths, they are all in view. */
const LEAST_SHARE = 0.8;

/** The columns share the width of the unit; where that is too narrow for them, a finger swipes them. */
function fitColumns(model: GridData, width: number, zoom: number): GridData {
  // Visualizations have widths of their own.
  if (model["visName"]) return model;
  const widths = [...(model.ghs?.rhs?.cws ?? []), ...(model.gvs?.cws ?? model.ghs?.chs?.cws ?? [])];
  const total = widths.reduce((sum, { w }) => sum + Number.parseInt(String(w), 10), 0);
  return enlarge(model, total && width / total >= LEAST_SHARE * zoom ? width / total : zoom, zoom);
}

/** A selector of panels marks the one on show. */
function chosenPanel({ defn, data }: AuthoredUnit, { panels }: DocumentState): object | undefined {
  const { elms } = (data ?? {}) as { elms?: { v: string }[] };
  if (defn?.ct !== CONTROL_OF_PANELS || !elms) return undefined;
  const shown = panels.get(defn.tks);
  return { ces: [elms.find(({ v }) => v === shown) ?? elms[0]] };
}

type Wanted = Pick<ReadonlySet<string>, "has">;
const ALL: Wanted = { has: () => true };

/**
 * A panel out of sight is empty, unless it was loaded with the whole document: an answer to a change doesn't bring it. What
 * the page asks for by its key comes all the same.
 */
function unitsIn(unit: AuthoredUnit, state: Panels, isAnswer: boolean): AuthoredUnit[] | undefined {
  if (unit.t !== T.PANELSTACK) return unit.units;
  const shown = shownPanel(unit, state);
  const isAsked = (panel: AuthoredUnit) => [...allUnits([panel])].some(({ k }) => state.asked?.has(k));
  const isHere = (panel: AuthoredUnit) => panel === shown || (isAnswer ? isAsked(panel) : panel.defn?.["l"]);
  return unit.units!.map((panel) => (isHere(panel) ? panel : { ...panel, units: [] }));
}

/** All that comes with these units. */
export function* sentUnits(units: readonly AuthoredUnit[], state: Panels, isAnswer: boolean): Generator<AuthoredUnit> {
  for (const unit of units) {
    yield unit;
    yield* sentUnits(unitsIn(unit, state, isAnswer) ?? [], state, isAnswer);
  }
}

/** All of a unit that stands there several times. */
function allOf(unit: AuthoredUnit, state: DocumentState, zoom: number, wanted?: Wanted): DataNode[] {
  if (!unit.repeats) return [dataOf(unit, state, zoom, wanted) ?? []].flat();
  return unit.repeats.flatMap((element, at) => {
    const { [attributeOf(element)]: group = ALL_GROUPS.v } = state.groups ?? {};
    if (group !== ALL_GROUPS.v && group !== element) return [];
    const part = dataOf(unit, { ...state, part: { wid: at + 1, element } }, zoom, wanted);
    return part ? { ...part, pbes: [element] } : [];
  });
}

/** The unit's data with that of the units inside it; nothing when none of them is wanted. */
function dataOf(unit: AuthoredUnit, state: DocumentState, zoom: number, wanted?: Wanted): DataNode | undefined {
  const { k, t, at, defn, data, report, selector, follows } = unit;
  const isWanted = !wanted || wanted.has(k);
  const children = unitsIn(unit, state, !!wanted)?.flatMap((one) =>
    allOf(one, state, zoom, wanted && isWanted ? ALL : wanted),
  );
  if (!isWanted && !children?.length) return undefined;
  const [beside, control] = selector ?? [];
  const { texts, submittedTexts } = state;
  const dic = t === T.TEXTFIELD && defn?.txi?.dic;
  const { by, first } = unit.ownBy ?? {};
  const { part } = state;
  const key = by
    ?.map((one) => (part && attributeOf(part.element) === one ? part.element : state.groups?.[one]))
    .join(", ");
  const own = key === undefined ? k : `${k} ${key}`;
  const begin = first?.[key?.split(", ").at(-1) ?? ""] ?? (data as { v: string } | undefined)?.v;
  const whole = report && (state.reports.get(report.k) ?? report);
  const shape = part && whole ? slice(whole.shape, attributeOf(part.element), [part.element]) : whole?.shape;
  const model = whole && {
    ...modelOf({ ...whole, shape: shape! }, undefined, report!.visName ? zoom : 1),
    sid: part?.wid ?? 1,
  };
  const shown = model && fitColumns(model, (at?.[2] ?? 0) * zoom, zoom);
  return {
    ...(t === T.GRIDGRAPH ? { children: [{ ...shown, k: undefined }, { sid: 1 }] } : shown),
    ...(t === T.PANELSTACK && { selKey: shownPanel(unit, state).k }),
    ...(beside && selectorData(state.reports.get(beside.k) ?? beside, control!)),
    ...data,
    ...follows?.[1]((state.reports.get(follows[0].k) ?? follows[0]).shape),
    ...chosenPanel(unit, state),
    ...(dic ? writeField(dic, texts.get(own) ?? begin!) : by && { v: begin }),
    ...(key !== undefined && { key }),
    ...unit.followsTexts?.(texts),
    ...(texts.get(own) !== submittedTexts.get(own) && { mdf: 1 }),
    ...(children && { [childrenName(unit)]: children }),
    k,
    wid: part?.wid ?? 1,
  } as DataNode;
}

/** All tables name their styles alike: those of a unit hold inside it. They are those of all its rows. */
const stylesOf = (report: SampleReport): string =>
  String(modelOf(report, { ...report.shape, block: undefined })["xtabStyles"] ?? "").replace(
    /([^{},]+)(?=[^{}]*\{)/g,
    (selector) => `[id*="*k${report.k}*"] ${selector.trim()}`,
  );

/** The element that a layout shows of what it is grouped by. */
export function groupOnShow({ groupBy, sections }: AuthoredLayout, reports: DocumentState["reports"]) {
  const elements = Array.from(allUnits(sections), ({ k }) => reports.get(k)?.shape.only ?? []).flat();
  return elements.find((id) => attributeOf(id) === groupBy);
}

/** The key of the control that chooses the layout's group. */
export const groupKeyOf = ({ k, groupBy }: AuthoredLayout): string => `${k}-${groupBy}`;

export const ALL_GROUPS = { v: elementHelper.ELEM_ALL_ID, n: "(All)" };

/** What the layout is grouped by, with all its elements, or those that belong to the given ones. */
export function groupsOf({ groupBy: attribute, sections, hasAll }: AuthoredLayout, within: string[] = []) {
  for (const { report } of allUnits(sections)) {
    const { name: n } = report?.table.attributes.find(({ id }) => id === attribute) ?? {};
    const elms = n
      ? elementsOf({ ...report!, shape: { ...report!.shape, only: within, choices: {} } }, { attribute })
      : [];
    if (n) return { n, elms: hasAll ? [ALL_GROUPS, ...elms] : elms };
  }
  return { n: "", elms: [] };
}

/** The layout as one that is grouped by each of its levels. */
export const levelsOf = (layout: AuthoredLayout): AuthoredLayout[] =>
  [layout.groupBy, layout.thenBy].flatMap((groupBy) => (groupBy ? { ...layout, groupBy } : []));

function groupByOf(layout: AuthoredLayout, { reports }: DocumentState, at: number, levels: AuthoredLayout[]) {
  const { groupBy: did = "" } = layout;
  const above = at ? groupOnShow(levels[0]!, reports) : undefined;
  const { n, elms } = groupsOf(layout, above ? [above] : []);
  const chosen = groupOnShow(layout, reports) ?? ALL_GROUPS.v;
  const idx = elms.findIndex(({ v }) => v === chosen);
  return { k: groupKeyOf(layout), unit: { target: { did, t: OBJECT_TYPE.attribute, n }, elms, idx } };
}

/** The layout on show with the units that are wanted, or with all; the others are fetched when they show. */
export function writeDocument(
  { title, layouts }: AuthoredDocument,
  state: DocumentState,
  zoom = 1,
  wanted?: ReadonlySet<string>,
) {
  const isShown = ({ k }: AuthoredLayout) => k === state.layout;
  const reports = unitsOf({ title, layouts }).flatMap(({ report }) => report ?? []);
  const onShow = layouts.find(isShown);
  const groups = Object.fromEntries(
    (onShow ? levelsOf(onShow) : []).map((one) => [one.groupBy!, groupOnShow(one, state.reports) ?? ALL_GROUPS.v]),
  );
  state = { ...state, groups };
  return {
    n: title,
    defn: {
      layouts: layouts.map((layout): LayoutDefinition => {
        const { k, n, defn, height, look, sections } = layout;
        const pixels = (size: number) => `${Math.round(size * zoom)}px`;
        const all = [...allUnits(sections)];
        const parents = parentsOf(all);
        const onShow = new Set(all.map((unit) => unit.t === T.PANELSTACK && shownPanel(unit, state)));
        const units = all.map((unit) => [
          unit.k,
          { ...definitionOf(unit, k, zoom, state), pnk: parents.get(unit.k), ...(onShow.has(unit) && { l: true }) },
        ]);
        return {
          k,
          n,
          title: n,
          t: T.LAYOUT,
          or: 3,
          zf: zoom,
          fmts: { width: pixels(layout.width), ...(height && { height: pixels(height) }), ...look },
          ...(layout.groupBy && { dpb: true }),
          ...defn,
          loaded: isShown(layout),
          units: isShown(layout) ? Object.fromEntries(units) : {},
        };
      }),
    },
    data: {
      layouts: layouts.map((layout) => ({
        k: layout.k,
        loaded: isShown(layout),
        ...(layout.groupBy && {
          gbys: { groupbys: levelsOf(layout).map((one, at, all) => groupByOf(one, state, at, all)) },
        }),
        sections: isShown(layout) ? layout.sections.flatMap((one) => allOf(one, state, zoom, wanted)) : [],
        xtabStyles: [`.zorvquib-DocLayout .xtab-td{font-size:${TEXT_SIZE * zoom}px}`, ...reports.map(stylesOf)].join(
          "",
        ),
      })),
    },
  };
}
