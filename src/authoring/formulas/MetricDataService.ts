/** What the formula editors ask the server: whether a formula is right, which objects there are, and its functions. */
import { Arr, type ObservableList } from "../../core/Arr";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, publish, zorvquib } from "../../core/root";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";
import { ServerProxy } from "../../host/ServerProxy";
import { XHRServerTransport } from "../../host/web/XHRServerTransport";
import { type FunctionGroup, isAggregation, isInGroup, MARKERS } from "./functionIds";

export interface SystemFunction {
  did: string;
  n: string;
  /** 3 for a scalar function. */
  sqt?: number;
  /** Its parameters. */
  pars?: { n?: string }[];
  [member: string]: any;
}

export interface FunctionCategory {
  n: string;
  fns: SystemFunction[];
}

export interface Search {
  pattern?: string;
  /** From 1. */
  blockBegin?: number;
  blockCount?: number;
  rootFolderType?: number;
  objectType?: number | string;
  /** Metrics only: the name has to be this one. */
  isVerify?: boolean;
}

export interface Formula {
  /** Empty for a new one. */
  metricId?: string;
  tokenStreamXML: string;
  metricXML?: string;
  msgID?: string;
  formID?: string;
  isIDForm?: boolean;
  objectType?: number;
}

/** The keys of the session's store. */
const STORED_FUNCTIONS = "functions";
const STORED_LOCALE = "zorvLocaleId";

const rootFolderTypes = {
  ALL: 39,
  FILTERS: 4,
  METRICS: 5,
  FACTS: 29,
  SCHEMA: 24,
  ATTRIBUTES: 26,
  TRANSFORMATIONS: 38,
};

const { stringSorter } = array;
const byName = (a: { n: string }, b: { n: string }) => stringSorter(a.n, b.n);

/** The parsed catalogue, which is large, and the locale of the one in memory. */
let categories: FunctionCategory[] | undefined;
let locale: string | undefined;
let observable: ObservableList<FunctionCategory> | undefined;

function sortCategories(list: FunctionCategory[]): FunctionCategory[] {
  for (const { fns } of list) fns?.sort(byName);
  return list.sort(byName);
}

/** The page may be refused the store. */
function readStore(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

/** The locale comes last, since it says that the text is there. */
function writeStore(functions: string, localeId: string): void {
  try {
    sessionStorage.removeItem(STORED_LOCALE);
    sessionStorage.setItem(STORED_FUNCTIONS, functions);
    sessionStorage.setItem(STORED_LOCALE, localeId);
  } catch {
    // A full store goes without them.
  }
}

function send(taskId: string, params: AnyMap, callbacks: RequestCallbacks): void {
  const task = { taskId, ...params };
  if (page.zorvApp?.serverRequest) {
    page.zorvApp.serverRequest(task, callbacks, { projectId: projectOf(null) });
    return;
  }
  // There is no host to take the time for.
  zorvquib.global.$MAPF = () => false;
  MetricDataService.getServerProxy().request(callbacks, task, false, {});
}

function search(params: AnyMap, callbacks: RequestCallbacks): void {
  const quickSearch = page.zorvApp?.useQuickSearch?.();
  const common = {
    recursive: true,
    styleName: "QuibFolderStyle",
    includeObjectDesc: true,
    includeAncestorInfo: false,
    ...(quickSearch ? { quickSearch, nameWildcards: 16, sortKey: -1 } : {}),
  };
  send("searchMetadata", { ...common, ...params }, callbacks);
}

/** A search in one of the server's root folders, for objects of some types. */
const searchIn =
  (folder: number, types: number | string) =>
  (given: Search, callbacks: RequestCallbacks): void => {
    const { blockBegin, blockCount, pattern, rootFolderType = folder, objectType = types, isVerify } = given;
    const params = { blockBegin, blockCount, searchPattern: pattern, rootFolderType, objectType };
    search(isVerify ? { ...params, nameWildcards: 2 } : params, callbacks);
  };

const indexOfMarker = (id: string) => (list?: FunctionCategory[]) => MetricDataService.getCategoryIndex(id, list);
const inGroup = (group: FunctionGroup) => (id?: string) => isInGroup(group, id);

export const MetricDataService = publish("zorvquib.ME.MetricDataService", {
  rootFolderTypes,
  /** Objects in a block of a search, and the most suggestions while there may be more. */
  blockCount: 10,
  suggestCount: 10,
  /** Milliseconds from a key to the search. */
  suggestDelay: 200,
  noCache: true,
  /** The server's functions, as it has written them. */
  functions: null as string | null,
  serverProxy: null as ServerProxy | null,

  getServerProxy(): ServerProxy {
    this.serverProxy ??= new ServerProxy({ transport: XHRServerTransport });
    return this.serverProxy;
  },

  validateMetric(formula: Formula, callbacks: RequestCallbacks): void {
    const { metricId, tokenStreamXML, metricXML, msgID, formID, isIDForm, objectType } = formula;
    const params: AnyMap = { metricId, tokenStreamXML, metricXML, outputFlags: 327695 };
    if (string.isEmpty(metricId)) params["isNew"] = true;
    if (msgID) params["msgID"] = msgID;
    if (formID) params["frmid"] = formID;
    if (isIDForm) params["isIDForm"] = true;
    if (objectType) params["objectType"] = objectType;
    send("validateMetric", params, callbacks);
  },

  getMetricDefintion({ id, msgID }: { id: string; msgID?: string }, callbacks: RequestCallbacks): void {
    const params = { metricId: id, outputFlags: 65599, ...(msgID ? { msgID } : {}) };
    send("getMetricDefinition", params, callbacks);
  },

  getMetricComponents: searchIn(rootFolderTypes.SCHEMA, "12,13,43"),
  getAttributes: searchIn(rootFolderTypes.ATTRIBUTES, 12),
  getFacts: searchIn(rootFolderTypes.FACTS, 13),
  getMetrics: searchIn(rootFolderTypes.METRICS, 4),
  getTransformations: searchIn(rootFolderTypes.TRANSFORMATIONS, 43),
  getFilters: searchIn(rootFolderTypes.FILTERS, 1),

  getSubtotalFunctions(_params: unknown, callbacks: RequestCallbacks): void {
    search({ objectType: "1025,1026", searchPattern: "" }, callbacks);
  },

  getAttributeForms(
    { attributeID, displayedForms }: { attributeID: string; displayedForms?: string },
    callbacks: RequestCallbacks,
  ): void {
    send("getAttributeForms", { attributeID, displayedForms, styleName: "WidgetElementListStyle" }, callbacks);
  },

  getFunctionDetails({ did }: { did: string }, callbacks: RequestCallbacks): void {
    const params = { functionId: did, includeFunctionDetails: true, includeFunctionHelpTopic: true };
    send("getSystemFunctions", params, callbacks);
  },

  /** Hands over the categories, from the session's store if they are there in the application's language. */
  getFunctions(_params: unknown, callbacks: RequestCallbacks): void {
    const current = `${page.zorvApp?.localeId}`;
    const isKnown = (this.functions ? locale : readStore(STORED_LOCALE)) === current;
    const known = isKnown ? this.parseFuncStr() : undefined;
    if (known) {
      callbacks.success?.(known);
      return;
    }
    const success = (answer: string | { fncs: FunctionCategory[] }) => {
      const isText = typeof answer === "string";
      const text = isText ? answer.replaceAll("\\'", "'") : JSON.stringify(answer);
      const parsed = sortCategories(isText ? JSON.parse(text).fncs : answer.fncs);
      if (isText) writeStore(text, current);
      this.functions = text;
      categories = parsed;
      locale = current;
      callbacks.success?.(parsed);
    };
    const params = { includeFunctionDetails: true, functionFlags: -2147483646, includeFunctionHelpTopic: true };
    send("getSystemFunctions", params, { ...callbacks, success, textResponse: true });
  },

  // What follows needs the functions to be there.

  parseFuncStr(): FunctionCategory[] | undefined {
    if (this.functions) return categories;
    const text = readStore(STORED_FUNCTIONS);
    if (!text) return undefined;
    categories = sortCategories(JSON.parse(text).fncs);
    this.functions = text;
    locale = readStore(STORED_LOCALE) ?? undefined;
    return categories;
  },

  getFunctionCatList(): ObservableList<FunctionCategory> | undefined {
    observable ??= Arr.makeObservable(this.parseFuncStr()?.slice());
    return observable;
  },

  getCategoryIndex(id: string, given?: FunctionCategory[]): number {
    const list = given ?? this.parseFuncStr();
    return list?.findIndex(({ fns }) => fns?.some(({ did }) => did === id)) ?? -1;
  },
  getBasicCategoryIndex: indexOfMarker(MARKERS.basic),
  getDataMiningCatIndex: indexOfMarker(MARKERS.dataMining),
  getDateTimeCategoryIndex: indexOfMarker(MARKERS.dateTime),
  getStringCategoryIndex: indexOfMarker(MARKERS.string),
  getOLAPCategoryIndex: indexOfMarker(MARKERS.olap),
  getInternalCategoryIndex: indexOfMarker(MARKERS.internal),

  getAggFunctions(): SystemFunction[] {
    const basic = this.parseFuncStr()?.[this.getBasicCategoryIndex()];
    return basic?.fns.filter(({ did }) => isAggregation(did)) ?? [];
  },

  /** Any other kind stands for "olap". */
  getOLAPAggFunctions(kind?: string): SystemFunction[] {
    const group = kind === "moving" || kind === "running" ? kind : "olap";
    const olap = this.parseFuncStr()?.[this.getOLAPCategoryIndex()];
    return olap?.fns.filter(({ did }) => isInGroup(group, did)) ?? [];
  },

  isBasicAggMap: isAggregation,
  isOLAPAgg: inGroup("olap"),
  isMovingAgg: inGroup("moving"),
  isRunningAgg: inGroup("running"),
  isBanding: inGroup("banding"),
  isRank: inGroup("rank"),

  isOLAP(id: string): boolean {
    return !!this.parseFuncStr()?.[this.getOLAPCategoryIndex()]?.fns.some(({ did }) => did === id);
  },

  isScalar: (given?: { sqt?: number } | null): boolean => given?.sqt === 3,

  /** The functions of all categories, each once. */
  sortFunctions(list: FunctionCategory[]): SystemFunction[] {
    const byId = new Map<string, SystemFunction>();
    for (const { fns } of list) for (const one of fns ?? []) if (one.did) byId.set(one.did, one);
    return [...byId.values()].sort(byName);
  },

  /** A link to the function reference, as markup. */
  getFunctionHelpTopic(topic: string): string {
    const { helpUrl = "../help/", isSingleTier } = page.zorvApp ?? {};
    const start = isSingleTier ? "index.htm#cshid=" : "index.html?context=functionsref&topic=";
    const address = string.encodeXMLAttribute(`${helpUrl}FunctionsRef/${start}${topic}`);
    return `<a href="${address}" target="_new">${desc(5811, "Details ...")}</a>`;
  },
});
