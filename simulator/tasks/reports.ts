/** Reports that run on the server: executions with a message id, which the page polls, asks for results and changes. */
import { string } from "../../src/core/util/string";
import { OBJECT_TYPE } from "../../src/models/gridData";
import { subscriptions } from "../app/project";
import type { Settings } from "../phone/settings";
import { ALL_GROUPS, type AuthoredDocument, allUnits, groupsOf, levelsOf, unitsOf } from "../reports/authored";
import { drillDown, move, sort } from "../reports/changes";
import type { Room } from "../reports/document";
import { densityOf } from "../reports/enlarge";
import { drawBars, keepAreas } from "../reports/graph";
import { pivot, type Shape, slice } from "../reports/pivot";
import { heedAnswers, otherQuestions } from "../reports/prompts";
import { modelOf, type SampleReport } from "../reports/SampleReport";
import { attributeOf, formsOf, formText, type Table } from "../reports/table";
import { reports } from "../samples";
import { drawChart } from "../samples/anyChart";
import { drawGrid } from "../samples/anyGrid";
import { documents } from "../samples/documents";
import { grids } from "../samples/grids";
import { cityMap } from "../samples/maps";
import { pictures } from "../samples/pictures";
import { stockForms } from "../samples/stocktaking";
import { halls, supplierHalls } from "../samples/supplierHalls";
import { lateArticles } from "../samples/suppliers";
import { type Server, type Task, TaskError } from "./task";

interface ServedReport extends SampleReport {
  /** Attribute whose elements the report asks for before it runs. */
  asks?: string;
  /** It also asks a question of each kind. */
  asksEverything?: boolean;
  /** Attribute of which the report shows one element at a time. */
  pageBy?: string;
  /** It opens without the bars around it. */
  fillsScreen?: boolean;
  /** What else a document shows that is opened with the report's id. */
  beside?: SampleReport[];
  /** Documents that authors have laid out have more than the report. */
  document?: AuthoredDocument;
  /** The server has its results already. */
  isReady?: boolean;
}

/** A link answers with the element that people have tapped. */
const CURRENT_UNIT = 6;
const { chosenGoods } = stockForms;
const chosenGlance = { ...documents["glance"]!, title: "Chosen regions at a glance" };
const plain = { ...grids.grid, visName: "" };

/** By object id: the samples, reports in other styles, and plain grids that ask a prompt or have pages. */
const served = new Map<string, ServedReport>(
  Object.entries({
    ...reports,
    ...Object.fromEntries(
      Object.entries(documents).map(([id, document]) => [
        id,
        {
          ...plain,
          title: document.title,
          document,
          pageBy: document.layouts[0]!.groupBy,
          // Newer versions of this one come within a moment.
          isReady: id === "warehouse",
          // Its groups are those of what it shows.
          table: unitsOf(document).find(({ report }) => report)?.report?.table ?? plain.table,
        },
      ]),
    ),
    plain,
    [cityMap.k]: cityMap,
    pictures,
    lateArticles,
    /** Each region leads on. */
    start: {
      ...plain,
      title: "The world's regions",
      shape: {
        rows: ["region"],
        metrics: ["population", "life"],
        only: ["h2005;year"],
        actions: {
          region: {
            links: {
              links: [
                {
                  n: "Regions and their countries",
                  target: { did: "regions", t: 55, st: 14081, dvm: 2048 },
                  ans: [{ pid: "chosen-region", m: CURRENT_UNIT, pt: 2, dunits: [{ id: "region" }] }],
                },
                { n: "Countries by year", target: { did: "paged", t: 3, st: 768 } },
                { n: "Countries of chosen regions", target: { did: "prompted", t: 3, st: 768 } },
                { n: "A report that was deleted", target: { did: "deleted", t: 3, st: 768 } },
              ],
            },
          },
        },
      },
    },
    cars: { ...grids.gridPictures, visName: "", vp: undefined, title: "Cars and where they come from" },
    prompted: { ...plain, title: "Countries of chosen regions", asks: "region" },
    chosenGoods: { ...reports["stock"]!, title: chosenGoods.title, document: chosenGoods, asks: "goods" },
    chosenGlance: { ...plain, title: chosenGlance.title, document: chosenGlance, asks: "region" },
    supplierHalls: {
      ...plain,
      ...{ title: supplierHalls.title, document: supplierHalls, table: halls },
      asks: "article",
      pageBy: "supplier",
    },
    wall: { ...plain, title: "Countries on the wall", fillsScreen: true },
    questions: {
      ...plain,
      title: "Countries after many questions",
      asks: "country",
      asksEverything: true,
      shape: { ...plain.shape, rows: ["year", "region", "country"] },
    },
    paged: {
      ...plain,
      title: "Countries by year",
      pageBy: "year",
      shape: { ...plain.shape, rows: ["region", "country"] },
    },
    /** More countries than the server sends at once. */
    heatmapPages: {
      ...reports["heatmap"]!,
      title: "Countries by year, as a map",
      pageBy: "year",
      shape: { rows: ["region", "country"], metrics: ["population", "life"], formCells: true },
    },
    regions: {
      ...plain,
      k: "W11",
      title: "Regions and their countries",
      shape: {
        rows: ["region"],
        metrics: ["population"],
        only: ["h2005;year"],
        actions: { region: { selector: { ck: "L1\u001EW11\u001EC1", ckey: "C1", tks: "W12" } } },
      },
      beside: [
        {
          ...plain,
          k: "W12",
          title: "Countries in 2005",
          shape: { rows: ["country"], metrics: ["population", "life"], only: ["h2005;year"] },
        },
      ],
    },
  }),
);

/** Grids of any shape are drawn when somebody opens them. */
function findObject(id: string): ServedReport | undefined {
  const drawn = served.has(id) ? undefined : (drawGrid(id) ?? drawChart(id));
  if (drawn) served.set(id, { ...drawn, isReady: true });
  return served.get(id);
}

interface Execution {
  id: string;
  report: ServedReport;
  shape: Shape;
  /** The chosen page. */
  page?: string;
  /** Of a document: attribute → the group that shows. */
  pages?: Record<string, string>;
  /** The layout on show. */
  layout?: string;
  /** What the layout on show is grouped by, once people have chosen one. */
  pageBy?: string;
  /** The room for a graph, in pixels: pages of a graph get pictures. */
  room?: Room;
  /** So many polls hear that it still runs. */
  polls: number;
  waitsForAnswers: boolean;
  /** The results will need a moment more, although the execution is ready. */
  isLate: boolean;
  /** The elements that a link has brought. */
  brought: string[];
  /**
   * The project in which it was opened, and when. Drills and sorted reports have none. The phone app may have removed its
   * copy.
   */
  origin?: { project: string; time: number; isRemoved?: boolean };
  /** It shows what the phone app holds. */
  isCopy?: boolean;
  /** The server has thrown it away. */
  isForgotten?: boolean;
}

/** Every change of a report makes a new one, as going back needs the ones before. */
const executions = new Map<string, Execution>();

const READY = 1;
const PROMPTS = 2;
const RUNNING = 4;
const DEFAULT_ROWS = 50;

function start(report: ServedReport, shape: Shape, more: Partial<Execution> = {}): Execution {
  const id = `MSG${executions.size + 1}`;
  // Every third one, so that pages get used to both.
  const isLate = executions.size % 3 === 1;
  const execution = { id, report, shape, polls: 0, waitsForAnswers: false, isLate, brought: [], ...more };
  executions.set(id, execution);
  return execution;
}

function find(id?: string): Execution {
  const found = executions.get(String(id));
  if (!found) throw new TaskError(`The server knows no message "${id}".`, 0);
  return found;
}

const tell = ({ id, polls, waitsForAnswers, report: { visName } }: Execution) => ({
  id,
  status: waitsForAnswers ? PROMPTS : polls > 0 ? RUNNING : READY,
  visName,
});

/** What a request for results hears when these aren't ready. */
export function delayResults(messageID: string): object | undefined {
  const execution = find(messageID);
  if (!execution.isLate) return undefined;
  Object.assign(execution, { isLate: false, polls: 2 });
  return tell(execution);
}

/** In prompts and their lists of elements a colon parts the pieces of an element's id. */
export const toPromptId = (id: string): string => id.replace(";", ":");

/** So many checks of copies find a newer version once. */
const RETURNS = 4;
let checks = 0;

/** The phone app answers with the copy that it holds: without a network, or while the server has a newer version. */
export const isOldCopy = ({ network, version }: Settings): boolean => network === "offline" || version === "newer";

const parse = (xml: unknown) => new DOMParser().parseFromString(String(xml || "<none/>"), "text/xml");

/** The ids of the elements in an answer, whatever kind of XML it stands in. */
function readAnswers(xml: unknown): string[] {
  return [...parse(xml).querySelectorAll("e[ei]")].map((element) => element.getAttribute("ei")!.replace(":", ";"));
}

/** The other answers, by the numbers of their questions. */
const readValues = (xml: unknown) =>
  new Map(
    Array.from(parse(xml).querySelectorAll("pa"), (answer) => [
      Number(answer.getAttribute("pin")),
      answer.textContent!,
    ]),
  );

export function elementsOf(table: Table, attribute: string, choices?: Shape["choices"]) {
  const [unit] = pivot(table, { rows: [attribute], metrics: [], choices }).rows.units;
  const [form] = formsOf(unit!.attribute!);
  return { ...unit!.attribute!, list: unit!.elements.map(({ id, row }) => ({ id, n: formText(form!, row).n })) };
}

/** The shape of the page on show. */
function shownShape(execution: Execution): Shape {
  const { report, shape } = execution;
  if (!report.pageBy) return shape;
  execution.page ??= elementsOf(report.table, report.pageBy).list[0]!.id;
  return slice(shape, report.pageBy, [execution.page]);
}

function results(execution: Execution, { settings }: Server, first = 1, count = DEFAULT_ROWS) {
  const { id, report } = execution;
  const block = count > 0 ? { first, count } : undefined;
  const phs = report.pageBy && { phs: { show: true } };
  const { ghs, ...data } = modelOf(report, { ...shownShape(execution), block }, densityOf(settings));
  return {
    ...data,
    ghs: { ...ghs, ...phs },
    ...phs,
    mid: id,
    n: report.title,
    cssString: data.xtabStyles,
    fs: report.fillsScreen,
    ifc: isOldCopy(settings),
  };
}

/** The report's page as a graph. */
function picture(execution: Execution, { width, height }: Room, { settings }: Server) {
  const { table, pageBy } = execution.report;
  const graph = drawBars(table, shownShape(execution), width, height, densityOf(settings));
  keepAreas(execution.id, "", graph.areas);
  const as = graph.areas.map(({ Shape: shape, Coords, Text: tooltip }) => ({ shape, coords: Coords.join(), tooltip }));
  // Pages that take binary data draw by the instructions, others show the picture.
  const gd = { g: { as }, ...(pageBy && { pb: {} }) };
  return { ...graph.instructions, ib: { eb: graph.picture }, gd, mid: execution.id, ifc: isOldCopy(settings) };
}

/** The grids of a document of which the first selects in the others. */
function choose(first: SampleReport, others: SampleReport[], selected: string[]): SampleReport[] {
  const [attribute] = selected.map(attributeOf);
  if (!attribute) return [first, ...others];
  const { actions } = first.shape;
  const shape = { ...first.shape, actions: { ...actions, [attribute]: { ...actions?.[attribute], selected } } };
  return [{ ...first, shape }, ...others.map((one) => ({ ...one, shape: slice(one.shape, attribute, selected) }))];
}

/** The units of the document that an execution opened. */
export function openedUnits(messageID: string): SampleReport[] {
  const execution = find(messageID);
  const { report, shape, brought, page } = execution;
  const { asks, document, beside } = report;
  if (!document) {
    const first = { ...report, shape: shownShape(execution) };
    return beside ? choose(first, beside, brought) : [first];
  }
  // The page of a document is the group that it shows, in the layouts that are grouped by it.
  const pages = { ...(page && { [report.pageBy ?? attributeOf(page)]: page }), ...execution.pages };
  const units = document.layouts.flatMap((layout) =>
    Array.from(allUnits(layout.sections)).flatMap(({ report: unit }) => {
      if (!unit) return [];
      let made = unit;
      for (const { groupBy = "" } of levelsOf(layout)) {
        const chosen = pages[groupBy];
        if (chosen) made = { ...made, shape: slice(made.shape, groupBy, [chosen]) };
      }
      return made;
    }),
  );
  return asks ? units.map((unit) => ({ ...unit, shape: slice(unit.shape, asks, shape.only ?? []) })) : units;
}

/** The page on show, for the next one who asks for all pages. Each layout may have its own. */
export function choosePage(messageID: string, page?: string, pageBy?: string, layout?: string): void {
  const execution = find(messageID);
  if (pageBy && page) execution.pages = { ...execution.pages, [pageBy]: page };
  if (layout) execution.layout = layout;
  if (!execution.report.document) Object.assign(execution, { page, ...(pageBy && { pageBy }) });
  else if (page && (!pageBy || pageBy === execution.report.pageBy)) execution.page = page;
}

export const pageOf = (messageID: string): string | undefined => executions.get(messageID)?.page;

export const openedDocument = (messageID: string): AuthoredDocument | undefined => find(messageID).report.document;

/** The object that an execution opened, and the project that it is in. */
export function openedObject(messageID: string): { id: string; title: string; project?: string } {
  const { report, origin } = find(messageID);
  const [id] = [...served].find(([, one]) => one === report) ?? [messageID];
  return { id, title: report.title, project: origin?.project };
}

/**
 * What the phone app holds of an object or subscription: its last result, in any project when none is given. Links have one
 * for each of their answers.
 */
export function findCopy(id: string, project?: string, linkAnswers?: string): Execution | undefined {
  const wanted = served.get(subscriptions.find(({ sub_id }) => sub_id === id)?.did ?? id);
  const answers = readAnswers(linkAnswers).join();
  return [...executions.values()].findLast(({ report, origin, brought, polls, waitsForAnswers }) => {
    const isWanted = report === wanted && brought.join() === answers;
    const isKept = origin && !origin.isRemoved && (!project || origin.project === project);
    return isWanted && isKept && polls <= 0 && !waitsForAnswers;
  });
}

export function removeCopies(project: string): void {
  for (const { origin } of executions.values()) if (origin?.project === project) origin.isRemoved = true;
}

/** The phone still has what it holds of them. */
export function forgetOpened(): void {
  for (const execution of executions.values()) execution.isForgotten = true;
}

export const isForgotten = (messageID: string): boolean => !!executions.get(messageID)?.isForgotten;

export const isCopy = (messageID: string): boolean => !!executions.get(messageID)?.isCopy;

export const openCopy = ({ report, shape, page, pages, origin, brought }: Execution) =>
  tell(start(report, shape, { page, pages, origin, brought, isCopy: true, isLate: false }));

const change = ({ report, shape, page }: Execution, make: (shape: Shape) => Shape) =>
  tell(start(report, make(shape), { page }));

/** The last piece names the element, with or without its unit before it. */
const readPage = (keys: unknown) => String(keys).split("\u001F").at(-1);

/** The element that the page wants to see of what the report is grouped by, in a list of attributes and elements. */
export function readDesired(elements: unknown, attribute?: string): string | undefined {
  const list = String(elements ?? "").split("\u001F");
  const at = list.findIndex((text, index) => index % 2 === 0 && text === attribute);
  return at < 0 ? undefined : list[at + 1];
}

const FORM = 21;

function execute(id: string, parameters: Record<string, any>, server: Server) {
  const report = findObject(id);
  if (!report) throw new TaskError("The report was deleted.", 0);
  const { asks, shape } = report;
  const answers = readAnswers(parameters["linkAnswers"] || parameters["promptsAnswerXML"]);
  const origin = { project: server.getProject(parameters), time: Date.now() };
  const execution = start(report, asks ? slice(shape, asks, answers) : shape, {
    ...(report.isReady ? { isLate: false } : { polls: 2 }),
    origin,
    brought: answers,
    page: readDesired(parameters["desiredElements"], report.pageBy),
    pages: Object.fromEntries(
      (report.document?.layouts ?? []).flatMap(levelsOf).flatMap(({ groupBy = "" }) => {
        const wanted = readDesired(parameters["desiredElements"], groupBy);
        return wanted ? [[groupBy, wanted]] : [];
      }),
    ),
  });
  execution.waitsForAnswers = !!asks && !answers.length;
  return tell(execution);
}

export const reportTasks: Record<string, Task> = {
  reportExecute: (parameters, server) => execute(parameters.reportID, parameters, server),

  /** Documents show one report each, under its id. */
  RWExecute: (parameters, server) => execute(parameters.objectID, parameters, server),

  pollStatus({ msgID }) {
    const execution = find(msgID);
    execution.polls--;
    return tell(execution);
  },

  getPrompts({ msgID }) {
    const execution = find(msgID);
    const { asks, title, table, asksEverything } = execution.report;
    if (!asks) return { lcl: 1033, prompts: [] };
    const { id, name, list } = elementsOf(table, asks);
    const choices = list.map((element) => ({ v: toPromptId(element.id), n: string.decodeHtmlString(element.n), t: 1 }));
    const chosen = choices.filter(({ v }) => execution.shape.only?.some((id) => toPromptId(id) === v));
    const origin = { did: id, n: name, t: OBJECT_TYPE.attribute };
    const prompt = { ptp: 2, dptp: 2, pin: 1, ttl: name, mn: title, reqd: true, min: "1", max: "", orgn: origin };
    const properties = [{ n: "DisplayStyle", v: "List" }];
    const loc = { pin: 1, did: id, t: 10 };
    const answer = { hasAns: chosen.length > 0, ans: { elms: chosen } };
    // Without suggestions the elements are browsed, and searched.
    const regions = { ...prompt, prs: properties, loc, ...(!asksEverything && { suggest: choices }), ...answer };
    return { lcl: 1033, prompts: [regions, ...(asksEverything ? otherQuestions() : [])] };
  },

  answerPrompts({ msgID, promptAnswerXML }) {
    const execution = find(msgID);
    const { report, shape, origin } = execution;
    const answers = readAnswers(promptAnswerXML);
    if (!report.asks || !answers.length) return tell(execution);
    const sliced = slice(shape, report.asks, answers);
    return tell(start(report, heedAnswers(sliced, readValues(promptAnswerXML)), { origin }));
  },

  iPhoneGetReportResults({ messageID, yPos, rowsPerPage, pageByKeys }, server) {
    const execution = find(messageID);
    if (pageByKeys) execution.page = readPage(pageByKeys);
    const late = delayResults(messageID);
    if (late) return late;
    return results(execution, server, Number(yPos) || 1, Number(rowsPerPage) || undefined);
  },

  /** People are back at what they had opened before. */
  setCurrentView: () => ({}),

  DocXtabIncrementalFetch({ messageID, rowPosition, maxRows }, server) {
    return results(find(messageID), server, Number(rowPosition), Number(maxRows));
  },

  gridSort: ({ msgID, sortKey, sortOrder }) =>
    change(find(msgID), (shape) => sort(shape, sortKey, Number(sortOrder) > 0)),

  gridPivot({ msgID, objectId, objectType, pos, axis }) {
    if (Number(objectType) === FORM) throw new TaskError("The simulator doesn't move the forms of an attribute.", 0);
    return change(find(msgID), (shape) => move(shape, objectId, Number(pos), Number(axis)));
  },

  gridDrill({ msgID, drillPathKey, elementList }) {
    const execution = find(msgID);
    return change(execution, (shape) => drillDown(execution.report.table, shape, drillPathKey, elementList));
  },

  /** The drill starts from a unit of a document and opens a report of its own. */
  RWGridDrillToReport({ msgID, nodeKey, drillPathKey, elementList }) {
    const own = executions.get(String(msgID))?.report.document ? openedUnits(msgID) : [];
    const report = own.find(({ k }) => k === nodeKey) ?? Object.values(reports).find(({ k }) => k === nodeKey);
    if (!report) throw new TaskError(`The document has no unit "${nodeKey}".`, 0);
    const { table, shape } = report;
    return tell(start({ ...plain, table }, drillDown(table, shape, drillPathKey, elementList)));
  },

  getPageByTree({ msgID }) {
    const execution = find(msgID);
    const { document } = execution.report;
    const onShow = document?.layouts.find(({ k }) => k === execution.layout) ?? document?.layouts[0];
    if (onShow?.groupBy) {
      const es: { en: string; ei: string }[] = [];
      const levels = levelsOf(onShow);
      const units = openedUnits(msgID);
      const levelAt = (at: number, within: string[]): object | undefined => {
        const level = levels[at];
        if (!level) return undefined;
        const { n, elms } = groupsOf(level, within);
        const keys = new Set(Array.from(allUnits(level.sections), ({ k }) => k));
        const shown = units.filter(({ k }) => keys.has(k)).flatMap(({ shape }) => shape.only ?? []);
        const current = shown.find((id) => attributeOf(id) === level.groupBy) ?? ALL_GROUPS.v;
        const h = elms.map((element) => {
          const known = es.findIndex(({ ei }) => ei === element.v);
          const ix = known < 0 ? es.push({ en: string.decodeHtmlString(element.n), ei: element.v }) - 1 : known;
          const ph = levelAt(at + 1, element.v === ALL_GROUPS.v ? [] : [element.v]);
          return { ix, ...(element.v === current && { cet: 1 }), ...(ph && { ph }) };
        });
        return { n, id: level.groupBy, tp: OBJECT_TYPE.attribute, h };
      };
      const ph = levelAt(0, []);
      return { es, ph };
    }
    const { table } = execution.report;
    const { pageBy = execution.report.pageBy } = execution;
    if (!pageBy) return {};
    const { id, name, list: groups } = elementsOf(table, pageBy);
    const hasAll = execution.report.document?.layouts.some((one) => one.groupBy === pageBy && one.hasAll);
    const list = hasAll ? [{ id: ALL_GROUPS.v, n: ALL_GROUPS.n }, ...groups] : groups;
    const { page = list[0]?.id } = execution;
    return {
      es: list.map((element) => ({ en: string.decodeHtmlString(element.n), ei: element.id })),
      ph: {
        n: name,
        id,
        tp: OBJECT_TYPE.attribute,
        h: list.map((element, ix) => ({ ix, ...(element.id === page && { cet: 1 }) })),
      },
    };
  },

  changePageBy({ messageID, pageByKeys, rowsPerPage }, server) {
    const execution = find(messageID);
    execution.page = readPage(pageByKeys);
    if (execution.room) return picture(execution, execution.room, server);
    return results(execution, server, 1, Number(rowsPerPage) || undefined);
  },

  getReportGraphImage({ messageID, availWidth, availHeight, pageByKeys }, server) {
    const execution = find(messageID);
    if (pageByKeys) execution.page = readPage(pageByKeys);
    execution.room = { width: Number(availWidth), height: Number(availHeight) };
    return picture(execution, execution.room, server);
  },

  checkCache(_copy, { settings }) {
    const isOld = settings.version === "varying" && ++checks % RETURNS === 0;
    return { needUpdate: isOld || isOldCopy(settings) };
  },
};
