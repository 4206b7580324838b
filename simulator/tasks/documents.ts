/** Documents that are open: the page changes them, writes into their grids and takes its changes back. */
import { string } from "../../src/core/util/string";
import type { ManipulationAction } from "../../src/models/doc/service";
import { pathFrom } from "../../src/models/doc/tree";
import type { DataNode } from "../../src/models/document";
import { elementHelper, splitKeys } from "../../src/models/elementIds";
import type { Settings } from "../phone/settings";
import {
  type AuthoredDocument,
  type AuthoredUnit,
  allUnits,
  changedByTexts,
  followersOf,
  groupOnShow,
  sentUnits,
  unitsOf,
  type WindowFormat,
  writeDocument,
} from "../reports/authored";
import { drillDown, move, sort } from "../reports/changes";
import { documentOf, LAYOUT } from "../reports/document";
import { edited, editsOnPhone, noteEdits } from "../reports/editedTables";
import { type Contents, copyOf, type Edit, Edits, type Entry } from "../reports/edits";
import { densityOf } from "../reports/enlarge";
import { readEdited } from "../reports/fieldValues";
import { areasAt, drawBars, keepAreas, withTexts } from "../reports/graph";
import { type Shape, slice } from "../reports/pivot";
import { days } from "../reports/prompts";
import { modelOf, type SampleReport } from "../reports/SampleReport";
import { SORTED_TREE } from "../reports/sortRows";
import { attributeOf, datasetOf, elementId, formsOf, read } from "../reports/table";
import { reports } from "../samples";
import { changeGroups, groupFor, settle, tellPages } from "./groups";
import { type OpenDocument, stateOf, type Units } from "./openDocument";
import {
  choosePage,
  delayResults,
  elementsOf,
  isOldCopy,
  openedDocument,
  openedObject,
  openedUnits,
  pageOf,
  toPromptId,
} from "./reports";
import { choose, findInGraph, markChosen, readFilter } from "./selectors";
import { type Server, type Task, TaskError } from "./task";

/** By message id. */
const documents = new Map<string, OpenDocument>();
/** By project and object, which is opened again: what was submitted. */
const submissions = new Map<string, Contents>();
function submittedIn(messageID: string): Contents {
  const { project, id } = openedObject(messageID);
  const place = `${project} ${id}`;
  if (!submissions.has(place)) submissions.set(place, { tables: new Map(), texts: new Map() });
  return submissions.get(place)!;
}
/** The document of the pages that show a single widget: it holds all samples, and its pages know no message. */
const SAMPLES = "M1";

/** Requests name their document by its message, or by the state that the last answer told. */
function find({ messageID, msgID, rwb }: Record<string, any>): OpenDocument {
  const id: string = messageID ?? msgID ?? rwb?.split(" ")[0] ?? SAMPLES;
  let found = documents.get(id);
  if (!found) {
    const authored = id === SAMPLES ? undefined : openedDocument(id);
    const units: Units = id === SAMPLES ? Object.values(reports) : openedUnits(id);
    const layout = authored?.layouts[0]?.k ?? LAYOUT;
    // The server learns of all that the phone holds of a sample, also of what the phone couldn't send at once.
    const edits = id === SAMPLES ? new Edits(copyOf(edited), edited) : new Edits(copyOf(submittedIn(id)));
    found = {
      id,
      states: [units],
      stid: 0,
      edits,
      authored,
      layout,
      panels: new Map(),
      windows: new Map(),
      automatic: new Map(),
      chosen: new Map(),
    };
    // Numbers of rows are those of the order in which it begins, whoever has heard of that.
    if (id !== SAMPLES) edits.calculate(units);
    documents.set(id, found);
    for (const one of authored?.layouts ?? []) settle(found, one);
  }
  return found;
}

/** Does what the phone does itself, at the state that the page names: the server may have gone on without anybody's hearing. */
export function onPhone<T>({ messageID, rwb, actions }: Record<string, any>, work: () => T): T {
  const document = find({ messageID });
  const isSubmit = Number(actions) === SUBMIT;
  const { stid, edits } = document;
  document.stid = Number(rwb?.match(/\d+$/) ?? stid);
  if (isSubmit) document.edits = document.onPhone ??= edits.copy();
  try {
    return work();
  } finally {
    document.stid = stid;
    document.edits = edits;
    // What waits takes the place of what the server holds of it.
    const left = document.onPhone?.entries;
    if (isSubmit && left) edits.discard(edits.entries.filter((entry) => !left.includes(entry)));
  }
}

/** How much larger than its author drew it the document is on the page. */
function zoomOf({ authored, layout, room }: OpenDocument, settings: Settings): number | undefined {
  const shown = authored?.layouts.find(({ k }) => k === layout);
  if (!shown || !room) return undefined;
  if (authored!.keepsSize) return densityOf(settings);
  // A window is as large as the layout around it makes it.
  const { width } = shown.height ? authored!.layouts[0]! : shown;
  return Math.min(room.width / width, authored!.height ? room.height / authored!.height : Infinity);
}

/** The units with all that users wrote into their tables by now. */
const heldBy = ({ edits: { contents }, ...document }: OpenDocument): Units =>
  stateOf(document as OpenDocument).map((unit) => ({ ...unit, table: contents.tables.get(unit.table) ?? unit.table }));

/** The same as they are shown: the rows are those of the last calculation. */
const shownBy = (document: OpenDocument): Units => stateOf(document).map((unit) => document.edits.show(unit));

function findUnit(units: Units, key: string): SampleReport {
  const unit = units.find(({ k }) => k === key);
  if (!unit) throw new TaskError(`The document has no unit "${key}".`, 0);
  return unit;
}

// Edits

/** The text of an attribute's value. */
const decode = (value: string): string =>
  new DOMParser().parseFromString(`<edit value="${value}"/>`, "text/xml").documentElement.getAttribute("value")!;

/** An edit of a cell, as the page tells it. */
const toEdit = ({ rowOrdinal: row, colOrdinal: column, attId: attribute, formId: form, newValue }: any): Edit => {
  const value = decode(newValue);
  return attribute ? { row, attribute, form, value } : { row, column, value };
};

/** The phone shows an edit of a report at once, whatever time the server takes. */
export function enterOnPhone(key: string, cells: object[]): void {
  const unit = findUnit(Object.values(reports), key);
  // The server hears of it later: it knows the row by its place before the edit.
  find({ messageID: SAMPLES }).edits.calculate([unit]);
  for (const cell of cells) editsOnPhone.enterValue(unit, toEdit(cell));
}

export const markOnPhone = (key: string, row: number, isMarked: boolean): void =>
  editsOnPhone.markRow(findUnit(Object.values(reports), key), row, isMarked);

function fillIn(document: OpenDocument, field: string, text: string, key = keyNow(document, field)): void {
  const { authored, edits } = document;
  const units = unitsOf(authored!);
  if (key !== undefined) {
    edits.fillIn([`${field} ${key}`], readEdited(units.find(({ k }) => k === field)?.defn?.txi?.dic, text));
    return;
  }
  const { value, defn } = units.find(({ k }) => k === field) ?? {};
  const others = units.filter((one) => value && one.value === value && one.k !== field).map(({ k }) => k);
  edits.fillIn([field, ...others], readEdited(defn?.txi?.dic, text));
}

function partElement({ authored }: OpenDocument, key: string, wid: number): string | undefined {
  const around =
    authored &&
    unitsOf(authored).find(
      ({ repeats, units = [] }) => repeats && Array.from(allUnits(units)).some(({ k }) => k === key),
    );
  return around?.repeats?.[wid - 1];
}

/** A unit that stands there several times has rows of its own in each part. */
function partOf(document: OpenDocument, key: string, wid: number): SampleReport {
  const unit = findUnit(stateOf(document), key);
  const element = partElement(document, key, wid);
  return element ? { ...unit, shape: slice(unit.shape, attributeOf(element), [element]) } : unit;
}

/** The group to which the field's value belongs. */
function keyNow(document: OpenDocument, field: string, wid = 1): string | undefined {
  const around = unitsOf(document.authored!).find(
    ({ repeats, units = [] }) => repeats && Array.from(allUnits(units)).some(({ k }) => k === field),
  );
  if (around) return around.repeats?.[wid - 1];
  const { ownBy } = unitsOf(document.authored!).find(({ k }) => k === field) ?? {};
  const layout = document.authored!.layouts.find(({ k }) => k === document.layout)!;
  const reports = new Map(stateOf(document).map((unit) => [unit.k, unit]));
  return ownBy?.by
    .map((groupBy) => groupOnShow({ ...layout, groupBy }, reports) ?? elementHelper.ELEM_ALL_ID)
    .join(", ");
}

function readEdit(update: Element): Edit {
  const cell = update.parentElement!;
  const value = update.getAttribute("value")!;
  const column = cell.getAttribute("cordinal");
  if (column !== null) return { row: Number(update.getAttribute("rordinal")), column: Number(column), value };
  const [attribute, form] = ["attribute_id", "form_id"].map((name) => cell.getAttribute(name)!);
  return { row: Number(update.getAttribute("ordinal")), attribute: attribute!, form: form!, value };
}

/** Any request may take edits along. */
function findEdited(parameters: Record<string, any>): OpenDocument {
  const document = find(parameters);
  const updates = new DOMParser().parseFromString(parameters.updateChanges ?? "<none/>", "text/xml");
  // In their order: one may set another.
  for (const update of updates.querySelectorAll("gr, rwf[value]")) {
    if (update.matches("rwf")) {
      const key = update.getAttribute("key") || undefined;
      fillIn(document, update.getAttribute("rw_field_key")!, update.getAttribute("value")!, key);
      continue;
    }
    const unit = partOf(document, update.getAttribute("rw_node_key")!, Number(update.getAttribute("slice_id")) || 1);
    for (const cell of update.querySelectorAll("cli > updt")) document.edits.enterValue(unit, readEdit(cell));
    for (const mark of update.querySelectorAll("mark")) {
      document.edits.markRow(unit, Number(mark.getAttribute("rordinal")), mark.getAttribute("types") === "4");
    }
  }
  return document;
}

function keep({ id, edits }: OpenDocument, entries: readonly Entry[]): void {
  if (id !== SAMPLES) for (const entry of entries) entry.writeTo?.(submittedIn(id));
  edits.submit(entries);
}

/** The units on which a button acts: its targets with all that lies in these, or the whole document. */
function unitsFor({ authored }: OpenDocument, control = ""): AuthoredUnit[] {
  const units = authored ? unitsOf(authored) : [];
  const targets = splitKeys(units.find(({ defn }) => control && defn?.ckey === control)?.defn?.tks);
  return targets.length ? [...allUnits(units.filter(({ k }) => targets.includes(k)))] : units;
}

/** What a button submits or discards. */
function entriesFor(document: OpenDocument, control?: string): readonly Entry[] {
  const { authored, edits } = document;
  const keys = new Set(unitsFor(document, control).map(({ k }) => k));
  return authored ? edits.entries.filter(({ unit }) => keys.has(unit.split(" ")[0]!)) : edits.entries;
}

/** Whether a field that must have a text has none. */
function isUnanswered({ edits }: OpenDocument, { k, defn, data }: AuthoredUnit): boolean {
  const isFilledIn = ([place, text]: [string, string]) => place.split(" ")[0] === k && !!text;
  return !!defn?.txi?.dic?.req && !(data as { v?: string }).v && ![...edits.contents.texts].some(isFilledIn);
}

/** Whether people have changed a row and left out a text there that must be given. */
function isIncomplete(document: OpenDocument, { unit: k, goods, edit }: Entry): boolean {
  const unit = edit && stateOf(document).find((one) => one.k === k);
  if (!unit) return false;
  const { table, txi } = document.edits.show(unit);
  return table.attributes.some((attribute) => {
    const required = formsOf(attribute).filter(({ id }) => txi?.dic?.att?.[attribute.id]?.[id]?.req);
    const row = table.rows.find((one) => goods?.includes(`"${elementId(attribute, read(one, attribute.key))}"`));
    return !!row && required.some(({ source }) => read(row, source) === "");
  });
}

type Choices = Pick<OpenDocument, "states" | "chosen"> & Pick<Edits, "calculated"> & { page?: string };

/** What is chosen in a document: its units as they show it, in which rows, and the marks on what has chosen. */
export function chosenIn(messageID: string): Choices {
  const document = find({ messageID });
  const { chosen, edits } = document;
  const states = [stateOf(document)];
  return { states, chosen: new Map(chosen), calculated: new Map(edits.calculated), page: pageOf(messageID) };
}

/** Chooses in a document that was just opened what was chosen in another copy of it. */
export function chooseAsIn({ states, chosen, calculated, page }: Choices, messageID: string): void {
  const document = find({ messageID });
  Object.assign(document, { states: [...states], chosen: new Map(chosen) });
  document.edits.calculated = new Map(calculated);
  if (page) choosePage(messageID, page);
}

/** Takes what was submitted without a network. */
export function takeSubmission(messageID: string, updateChanges: string): void {
  const document = findEdited({ messageID, updateChanges });
  keep(document, document.edits.entries);
}

/** Opens a document with what was submitted in it without a network: the next submit takes that along. */
export function enterSubmitted(messageID: string, updateChanges: string): void {
  for (const entry of findEdited({ messageID, updateChanges }).edits.entries) entry.wasSubmitted = true;
}

// Changes

const without = (ids: string[] = [], id: string) => ids.filter((one) => one !== id);

/** Changes on the template of one grid. */
const templateChanges: Record<string, (shape: Shape, action: ManipulationAction) => Shape> = {
  sort: (shape, { sortKey, isAsc }) => sort(shape, sortKey, !!isAsc),
  pivot: (shape, { unitId, unitPos, axis }) => move(shape, unitId, unitPos, axis),
  showTotals(shape, { unitId }) {
    const totals = shape.totals ?? [];
    return { ...shape, totals: totals.includes(unitId) ? without(totals, unitId) : [...totals, unitId] };
  },
  removeUnit: (shape, { unitId }) => ({
    ...shape,
    rows: without(shape.rows, unitId),
    columns: without(shape.columns, unitId),
    metrics: without(shape.metrics, unitId),
  }),
  changeXtabColumnWidth: (shape) => shape,
};

const changeShape = (units: Units, key: string, change: (shape: Shape, unit: SampleReport) => Shape): Units =>
  units.map((unit) => (unit.k === key ? { ...unit, shape: change(unit.shape, unit) } : unit));

/** The attribute of a grid that selects, and the units that show its choice. */
function findChoice(units: Units, { ctlKey, tks }: ManipulationAction): { attribute?: string; targets: string[] } {
  const controls = units.flatMap(({ shape }) => Object.entries(shape.actions ?? {}));
  const [attribute, control] = controls.find(([, { selector }]) => selector && selector.ckey === ctlKey) ?? [];
  return { attribute, targets: attribute ? splitKeys(tks ?? control!.selector!.tks) : [] };
}

/** Shows in the targets of a grid that selects the chosen elements alone, or all but these. */
function select(units: Units, action: ManipulationAction): Units {
  const { elemList = "", include } = action;
  const { attribute, targets } = findChoice(units, action);
  if (!attribute) return choose(units, action);
  const elements = splitKeys(elemList);
  return targets.reduce(
    (made, key) =>
      changeShape(made, key, (shape) => {
        const chosen = slice(shape, attribute, include === false ? [] : elements);
        return { ...chosen, without: include === false ? elements : [] };
      }),
    units,
  );
}

const changes: Record<string, (units: Units, action: ManipulationAction) => Units> = {
  setSelectorElements: select,
  unsetSelector: select,
  setSelectorExpression: choose,
  setSelectorInclude: choose,
  updateTemplate: (units, { keyContext, actions }) =>
    changeShape(units, keyContext, (shape) =>
      actions.reduce((made: Shape, action: ManipulationAction) => {
        const change = templateChanges[action.act];
        if (!change) throw new TaskError(`The simulator can't do "${action.act}" with a grid.`, 0);
        return change(made, action);
      }, shape),
    ),
  gridDrillWithin: (units, { nodeKey, drillPathKey, elementList }) =>
    changeShape(units, nodeKey, (shape, { table }) => drillDown(table, shape, drillPathKey, elementList)),
};

/** Actions that leave the units as they are; the answer shows what there is. */
const PLAIN = [
  "setSelectorShowAll",
  "setCurrentLayout",
  "setCurrentPanel",
  "updateTransaction",
  "gridIncrementalFetch",
  "format",
  "setGridDisplayMode",
];

const LANDSCAPE = 2;
/** The kind of a watermark. */
const PICTURE = 3;

/** The page is as wide by now as it was high. */
function turn({ room }: OpenDocument, orientation: number): void {
  if (!room || !orientation || (orientation === LANDSCAPE) === room.width > room.height) return;
  [room.width, room.height] = [room.height, room.width];
}

function selectPanel(document: AuthoredDocument, panels: Map<string, string>, key: string): void {
  const stack = unitsOf(document).find(({ units }) => units?.some(({ k }) => k === key));
  if (stack) panels.set(stack.k, key);
}

function changeWindow(windows: Map<string, WindowFormat>, key: string, format: WindowFormat): void {
  if (format.FormattingView.WindowState) windows.set(key, format);
  else windows.delete(key);
}

function apply(document: OpenDocument, action: ManipulationAction): void {
  const { act, stid, unitKey } = action;
  if (act === "graphSelector") {
    const { nodeKey, x, y } = action;
    const areas = areasAt(document.id, nodeKey, x, y);
    const { selector, elemList } = findInGraph(findUnit(stateOf(document), nodeKey), document.chosen, areas);
    if (selector) apply(document, { act: "setSelectorElements", ctlKey: selector.ckey, elemList });
    return;
  }
  if (act === "setSelectorElements") document.chosen.set(action["ctlKey"], splitKeys(action["elemList"]));
  if (act === "setCurrentLayout") {
    if (document.authored) document.layout = unitKey;
    turn(document, Number(action["executionOrientation"]));
    groupFor(document, action);
    tellPages(document);
  }
  if (document.authored && act === "setCurrentPanel") selectPanel(document.authored, document.panels, unitKey);
  const { FormattingView, FormattingLayout } = action["format"] ?? {};
  if (FormattingView) changeWindow(document.windows, unitKey, action["format"]);
  if (FormattingLayout) document.automatic.set(unitKey, !!FormattingLayout.CtlAutoSubmit);
  if (PLAIN.includes(act)) return;
  if (act === "undo" || act === "redo") {
    if (!document.states[stid]) throw new TaskError(`The document had no state ${stid}.`, 0);
    document.stid = stid;
    return;
  }
  if (act === "changeDocGroupBy") {
    changeGroups(document, action);
    return;
  }
  const change = changes[act];
  if (!change) throw new TaskError(`The simulator doesn't know the change "${act}".`, 0);
  document.stid = document.states.push(change(stateOf(document), action)) - 1;
}

// Answers

const DEFINITION = 1;
const DATA = 2;

/** The grids below a node tell which of their cells and rows were edited. */
function noteAll(node: any, units: Units, entries: readonly Entry[]): void {
  const unit = node?.gvs && units.find(({ k }) => k === node.k);
  if (unit) noteEdits(unit, node, entries);
  else if (node && typeof node === "object") for (const part of Object.values(node)) noteAll(part, units, entries);
}

/** Sorts and filters what an answer brings by what it holds now. The next edits name the rows of that answer. */
function calculate(document: OpenDocument, wanted?: ReadonlySet<string>, asked?: ReadonlySet<string>): void {
  const { authored, layout, edits, panels } = document;
  const shown = authored?.layouts.find(({ k }) => k === layout);
  // The lists in panels that don't come with it stay as the page has them.
  const sent = (units: readonly AuthoredUnit[]) => [...sentUnits(units, { panels, asked }, !!wanted)];
  const units = shown ? sent(shown.sections) : stateOf(document);
  const named = units.filter(({ k }) => !wanted || wanted.has(k));
  const written = new Set(named.flatMap((unit) => ("t" in unit ? sent([unit]).map(({ k }) => k) : unit.k)));
  edits.calculate(stateOf(document).filter(({ k }) => written.has(k)));
}

/** Further rows are those of the last calculation, but for grids that calculate with every edit. */
function recalculates({ authored, states: [units] }: OpenDocument, key: string): boolean {
  const unit = authored && unitsOf(authored).find(({ k }) => k === key);
  return !!(unit?.defn?.txi ?? units!.find(({ k }) => k === key)?.txi)?.txar;
}

/** The whole document, or the units that are `wanted`, for that phone. */
function answer(
  document: OpenDocument,
  settings: Settings,
  trees: number,
  wanted?: ReadonlySet<string>,
  units = shownBy(document),
  asked?: ReadonlySet<string>,
) {
  const { id, stid, authored, layout, room, edits } = document;
  if (settings.network === "online") document.onPhone = undefined;
  const fillsPage = !authored && units.length === 1 && !!units[0]!.visName;
  const marked = units.map((unit) => markChosen(unit, document.chosen));
  const { defn, data } = authored
    ? writeDocument(
        authored,
        {
          ...document,
          asked,
          texts: edits.contents.texts,
          submittedTexts: edits.submitted.texts,
          reports: new Map(marked.map((unit) => [unit.k, unit])),
        },
        zoomOf(document, settings),
        wanted,
      )
    : documentOf(
        marked,
        marked.filter(({ k }) => !wanted || wanted.has(k)),
        fillsPage ? room : undefined,
        densityOf(settings),
      );
  noteAll(data, units, edits.entries);
  const brings = (key: string) => !!data.layouts?.some((one) => pathFrom(key, one as DataNode).length);
  return {
    mid: id,
    stid,
    bs: `${id} in state ${stid}`,
    currlaykey: layout,
    // Most are fitted to the page's width.
    ...((authored ? !authored.keepsSize : fillsPage) && { zt: authored?.height ? 2 : 1 }),
    fs: authored?.fillsScreen,
    ...(authored?.watermark && { wm: { tp: PICTURE, imgSrc: authored.watermark } }),
    ...(wanted ? { pukeys: [...wanted].filter(brings).join("\u001E") } : { n: authored?.title ?? units[0]?.title }),
    ...(!wanted && { datasets: Object.fromEntries(units.map(({ k, table }) => [k, datasetOf(table)])) }),
    ...(trees & DEFINITION && { defn }),
    ...(trees & DATA && { data }),
  };
}

/** The rows that an incremental fetch asks for. */
const showBlocks = (units: Units, actions: ManipulationAction[]): Units =>
  actions
    .filter(({ act }) => act === "gridIncrementalFetch")
    .reduce((made, { nodeKey, rowPosition: first, maxRows: count }) => {
      return changeShape(made, nodeKey, (shape) => ({ ...shape, block: { first, count } }));
    }, units);

const [REQUIRED_MISSING, NOTHING_TO_SUBMIT] = [-2147212061, -2147212060];
export const SUBMIT = 8;
export const DISCARD = 4;
/** What happens to a row; the other action takes its mark back. */
const MARK = 2;

/** The whole document, in the room that the page has for it. */
export function open(parameters: Record<string, any>, { settings }: Server): object {
  const document = find(parameters);
  document.room = { width: Number(parameters.availableWidth), height: Number(parameters.availableHeight) };
  calculate(document);
  const { id: oid } = openedObject(parameters.messageID);
  return { ...answer(document, settings, DEFINITION | DATA), oid, ifc: isOldCopy(settings) };
}

export const documentTasks: Record<string, Task> = {
  /** The results of a document that was executed. */
  androidRWExecute: (parameters, server) => delayResults(parameters.messageID) ?? open(parameters, server),

  docRefresh(parameters, { settings }) {
    const document = findEdited(parameters);
    calculate(document);
    return answer(document, settings, DEFINITION | DATA);
  },

  quibRWManipulation(parameters, { settings }) {
    const { params, suppressData, disablePU } = parameters;
    const { actions, partialRetrieval, partialUpdate, style } = JSON.parse(params);
    const isCalculating = actions.some(({ act }: ManipulationAction) => act === "updateTransaction");
    const former = find(parameters);
    const held = heldBy(former);
    const texts = new Map(former.edits.contents.texts);
    const document = findEdited(parameters);
    // What the edits change comes when it is asked for.
    const before = isCalculating ? held : heldBy(document);
    const { stid } = document;
    try {
      for (const action of actions) apply(document, action);
    } catch (error) {
      // All of them, or none.
      document.stid = stid;
      throw error;
    }
    const changed = heldBy(document).filter(
      ({ table, shape }, at) => table !== before[at]?.table || shape !== before[at].shape,
    );
    const keys = changed.map(({ k }) => k);
    // The page names what a choice changes, which may be a panel stack with all that it holds.
    const isNamed = actions.every(({ tks, act }: ManipulationAction) => tks || act === "gridIncrementalFetch");
    const targets = isNamed ? actions.flatMap(({ tks }: ManipulationAction) => splitKeys(tks)) : keys;
    const followers = document.authored ? followersOf(document.authored, keys) : [];
    const wanted = new Set<string>([
      ...(partialRetrieval?.nodes ?? []),
      ...(partialUpdate?.nodes ?? []),
      ...targets,
      ...followers,
      ...changedByTexts(document.authored, texts, document.edits.contents.texts),
    ]);
    // Pages that calculate with edits can't tell what these change.
    const isPartial = !disablePU && (partialRetrieval || partialUpdate || isCalculating);
    const trees = suppressData ? 0 : Number(style.params.treesToRender);
    const isFetch = ({ act }: ManipulationAction) => act === "gridIncrementalFetch";
    const fetched: string[] = actions.filter(isFetch).map(({ nodeKey }: ManipulationAction) => nodeKey);
    const asked = new Set<string>(partialRetrieval?.nodes);
    if (fetched.length === actions.length)
      calculate(document, new Set(fetched.filter((k) => recalculates(document, k))), asked);
    else if (trees & DATA) calculate(document, isPartial ? wanted : undefined, asked);
    const shown = showBlocks(shownBy(document), actions);
    return answer(document, settings, trees, isPartial ? wanted : undefined, shown, asked);
  },

  setMultiDocSelectorElements(parameters, { settings }) {
    const document = findEdited(parameters);
    for (const { eid: elemList, ...selector } of JSON.parse(parameters.selectorObjects)) {
      apply(document, { act: "setSelectorElements", elemList, ...selector });
    }
    calculate(document);
    return answer(document, settings, DATA);
  },

  DocTransaction(parameters, { settings }) {
    const before = find(parameters).edits;
    const arrived = new Set(before.entries);
    const texts = new Map(before.contents.texts);
    const document = findEdited(parameters);
    const { edits } = document;
    const actions = Number(parameters.actions);
    const fields = [...edits.contents.texts.keys()].map((place) => place.split(" ")[0]!);
    const units = new Set([...stateOf(document).map(({ k }) => k), ...fields]);
    const keys = splitKeys(parameters.keyContext);
    const meant = entriesFor(document, keys.at(-1));
    // Without a network nobody has told which layout is on show: that of the button is.
    if (document.authored && keys.length) document.layout = keys[0]!;
    if (actions === DISCARD) edits.discard(meant);
    else if (actions === SUBMIT) {
      const isOnline = settings.network === "online";
      const entries = edits.entries.filter((entry) => {
        // What waits on the phone is what came with this request.
        const isTold = ({ unit, rows, goods }: Entry) =>
          unit === entry.unit && rows === entry.rows && goods === entry.goods;
        const isKnown = isOnline || edits.entries.some((one) => !arrived.has(one) && isTold(one));
        return entry.wasSubmitted || (isKnown && meant.includes(entry));
      });
      if (!entries.some(({ writeTo }) => writeTo)) {
        throw new TaskError("You haven't made any changes to submit.", NOTHING_TO_SUBMIT);
      }
      const isAnswered = !unitsFor(document, keys.at(-1)).some((unit) => isUnanswered(document, unit));
      if (!isAnswered || entries.some((entry) => isIncomplete(document, entry))) {
        throw new TaskError("A required value is missing.", REQUIRED_MISSING);
      }
      if (isOnline) keep(document, entries);
      else edits.submit(entries);
    }
    // The phone doesn't sort.
    if (settings.network === "online") calculate(document, units);
    for (const k of changedByTexts(document.authored, texts, edits.contents.texts)) units.add(k);
    return answer(document, settings, DATA, units);
  },

  /** There is nothing to say about an edit: what it changes is asked for later. */
  changeData(parameters) {
    const document = findEdited(parameters);
    const cells: any[] = JSON.parse(parameters.cells);
    const [{ fieldKey, newValue }] = cells;
    if (fieldKey) fillIn(document, fieldKey, decode(newValue), keyNow(document, fieldKey, Number(cells[0].wid) || 1));
    else {
      const unit = partOf(document, parameters.nodeKey, Number(parameters.sliceId) || 1);
      for (const cell of cells) document.edits.enterValue(unit, toEdit(cell));
      // The phone draws a report anew with each edit: the next one names its rows as they stand then.
      if (document.id === SAMPLES) document.edits.calculated.delete(unit.k);
    }
  },

  markRow(parameters) {
    const { nodeKey, rowOrdinal, actionType } = parameters;
    const document = findEdited(parameters);
    document.edits.markRow(findUnit(stateOf(document), nodeKey), Number(rowOrdinal), Number(actionType) === MARK);
  },

  getServerJSONResults(parameters, { settings }) {
    const { partialRetrieval } = JSON.parse(parameters.params);
    const document = findEdited(parameters);
    const wanted = new Set<string>(partialRetrieval);
    calculate(document, wanted, wanted);
    return answer(document, settings, Number(parameters.treesToRender), wanted, undefined, wanted);
  },

  /** Answers the picture itself; a request that comes from no picture element gets the drawing instructions. */
  getRWGraphImage(parameters, { settings }) {
    const { nodeKey, width, height, taskContentEncoding, __ts__: isForPicture } = parameters;
    const document = findEdited(parameters);
    const element = partElement(document, nodeKey, Number(parameters.sliceID) || 1);
    const { table, shape: whole } = markChosen(findUnit(shownBy(document), nodeKey), document.chosen);
    const shape = element ? slice(whole, attributeOf(element), [element]) : whole;
    const scale = zoomOf(document, settings) ?? densityOf(settings);
    const { picture, areas, instructions } = drawBars(table, shape, Number(width), Number(height), scale);
    keepAreas(document.id, nodeKey, areas);
    return taskContentEncoding || isForPicture ? picture : withTexts(instructions);
  },

  /** What is under the finger in the last picture of the graph, and what it chooses there. */
  handleUserSingleTap({ messageID = SAMPLES, nodekey, x, y, selectable }) {
    const areas = areasAt(messageID, nodekey, x, y);
    if (selectable !== "true") return { Areas: withTexts(areas) };
    const document = find({ messageID });
    const { selector, isTaken } = findInGraph(findUnit(stateOf(document), nodekey), document.chosen, areas);
    const Selectable = isTaken ? 1 : -1;
    return selector
      ? { Areas: withTexts(areas.map((area) => ({ ...area, Selectable }))), tks: selector.tks, Selectable }
      : { Areas: withTexts(areas) };
  },

  /** Answers the grid data of a micro chart. */
  applySorts(parameters) {
    const { key, sortType, sortList } = parameters;
    const [{ id, asc: isUp }] = JSON.parse(sortList);
    const document = findEdited(parameters);
    const sorted = id ? { id, isUp, isTree: Number(sortType) === SORTED_TREE } : undefined;
    document.states[document.stid] = stateOf(document).map((unit) => (unit.k === key ? { ...unit, sorted } : unit));
    return { ...modelOf(markChosen(findUnit(shownBy(document), key), document.chosen)), mid: document.id };
  },

  browseElements(parameters) {
    const { attributeID, blockBegin = 1, blockCount = -1, searchPattern = "" } = parameters;
    const { shortFilterXML, styleName, browseFlags } = parameters;
    // Only the lists of prompts can be filtered. Conditions on elements are written as the answers of prompts, and only the
    // selectors of documents set a flag.
    const isPlain = styleName !== "QuibAttributeStyle";
    const toId = browseFlags || (isPlain && shortFilterXML === undefined) ? (id: string) => id : toPromptId;
    const isWanted = ({ id }: { id: string }) => id === attributeID;
    const tables = [days, ...Object.values(reports).map(({ table }) => table)];
    const found = tables.find(({ attributes }) => attributes.some(isWanted));
    if (!found) throw new TaskError(`The server knows no attribute "${attributeID}".`, 0);
    const pattern = searchPattern.toLowerCase();
    const { list } = elementsOf(found, attributeID, readFilter(shortFilterXML, attributeID));
    // Selectors take names as markup, prompts as texts.
    const named = isPlain ? list.map(({ id, n }) => ({ id, n: string.decodeHtmlString(n) })) : list;
    const all = named.filter(({ n }) => n.toLowerCase().includes(pattern));
    const [first, count] = [Number(blockBegin) - 1, Number(blockCount)];
    const items = all.slice(first, count < 0 ? undefined : first + count);
    if (isPlain) return { items: items.map(({ id, n }) => ({ tzlid: toId(id), n, emt: 1 })), totalSize: all.length };
    const es = items.map(({ id, n }) => ({ v: toId(id), n }));
    return { did: attributeID, es, bb: first + 1, bc: es.length, sz: all.length };
  },

  saveRW: ({ objName }) => ({ n: objName }),

  setPreference: () => ({}),
};
