/** Filter conditions and objects of the server: their codes, and the functions that condition editors offer. */
import { publish } from "../root";
import * as codes from "./exprCodes";
import { locales, type Operator } from "./locales";

const { DMY_TP, DTP, DTP2FN_DTP, ET, FN, FN_MRP, FN_SEP, FNT, STP, TP } = codes;

/** What a condition refers to: a metric, attribute, filter, report or prompt. */
export interface Target {
  did?: string;
  n?: string;
  /** Object type, a `TP`. */
  t?: number;
  /** Subtype, an `STP`. */
  st?: number;
  [member: string]: any;
}

/** A node of a filter expression, or a constant, which may refer to objects too. */
export interface Condition {
  /** Condition type, an `ET`. */
  et?: number;
  /** Constants. */
  cs?: Condition[] | null;
  /** The conditions of a branch. */
  nds?: Condition[] | null;
  /** The level at which a metric is calculated. */
  dmy?: { uts?: { utp?: number; utgt?: Target | null; n?: string }[] | null } | null;
  [member: string]: any;
}

/** Member of a condition → the type of its target, in the order in which targets are gathered. */
const TARGETS: [member: string, type: number][] = [
  ["a", TP.ATTR],
  ["a2", TP.ATTR],
  ["m", TP.METRIC],
  ["m2", TP.METRIC],
  ["r", TP.REPORT],
  ["f", TP.FILTER],
  ["p", TP.PROMPT],
];

/** In, Not In: metrics have no elements. */
const LIST_FNS = ["1,22", "1,57"];
/** Contains, begins with, ends with, like, and their opposites. */
const TEXT_FNS = ["1,76", "1,79", "1,77", "1,80", "1,78", "1,81", "1,18", "1,43"];
/** Highest, lowest, highest %, lowest %. */
const RANK_FNS = ["2,1", "2,2", "3,1", "3,2"];

const without = (items: Operator[], dids: string[]) => items.filter(({ did }) => did && !dids.includes(did));

/** Replaces the content of a list that others may hold. */
function refill(list: Operator[], items: Operator[] = []): Operator[] {
  list.splice(0, list.length, ...items);
  return list;
}

/** Operators in the lists of functions hold their function type as `tp` alone. */
function dropType(items: Operator[]): Operator[] {
  for (const item of items) if (item.tp) delete item.t;
  return items;
}

/** The functions offered for a condition type and data type. */
function functionsOf(et: number, dtp?: number): Operator[] {
  switch (et) {
    case ET.MQ:
      return [...expr.METRIC_FNS["*"], ...(locales.expression.MetricRP ?? [])];
    case ET.MC:
      return expr.METRIC_FNS["*"];
    case ET.AQ:
    case ET.AL:
    case ET.AC:
      return expr.FORM_FNS[DTP2FN_DTP[dtp!]!] ?? [];
    case ET.AE:
      return expr.ELEM_FNS;
    default:
      return [];
  }
}

/** Metrics stand between attributes and the rest. */
function groupOf({ t, st }: Target): number {
  if (t === TP.METRIC) return 1;
  return t === TP.ATTR || t === TP.DIM || t === TP.CONS || (t === TP.FILTER && st === STP.CUSTOMGROUP) ? 0 : 2;
}

let collator: Intl.Collator | undefined;
/** Making a collator takes a phone long, and few pages sort objects. */
const compare = (a: string, b: string): number => (collator ??= new Intl.Collator()).compare(a, b);

export const expr = publish("zorvquib.expr", {
  ...codes,

  /** Operators that join conditions: id → name. */
  BRANCH_FNS: Object.create(null) as Record<string, string>,
  /** Functions over an attribute's elements. */
  ELEM_FNS: [] as Operator[],
  /** Functions over metrics, under "*" for every data type. */
  METRIC_FNS: { "*": [] } as Record<"*", Operator[]>,
  /** Functions over attribute forms by class of data type, an `FN_DTP`. */
  FORM_FNS: {} as Record<number, Operator[]>,
  /** The levels at which a metric may be calculated. */
  DIMTYLEVELS: [] as Operator[],

  /** Makes the lists of functions anew from the locale's table. They share its records. */
  onLocaleUpdated(): void {
    const { Attribute = [], BranchQual = [], DimtyLevels, Element, Metric = [], MetricRP = [] } = locales.expression;
    for (const { did, n } of BranchQual) expr.BRANCH_FNS[did] = n;
    for (const item of refill(expr.ELEM_FNS, Element)) if (item.tp) item.t = "fn";
    expr.METRIC_FNS = { "*": dropType(without([...Metric, ...MetricRP], LIST_FNS)) };
    expr.FORM_FNS = {
      [codes.FN_DTP.NUM]: dropType(without(Attribute, TEXT_FNS)),
      [codes.FN_DTP.CHAR]: dropType(without(Attribute, RANK_FNS)),
      [codes.FN_DTP.DATE]: without(Attribute, [...TEXT_FNS, ...RANK_FNS]),
    };
    dropType(refill(expr.DIMTYLEVELS, DimtyLevels));
  },

  /** How many constants a function takes. */
  fnCstCount(fn: number, fnt?: number): 0 | 1 | 2 {
    if (!fnt || fnt === FNT.DEF) {
      if (fn === FN.BETWEEN || fn === FN.NOT_BETWEEN) return 2;
      if (fn === FN.IS_NULL || fn === FN.IS_NOT_NULL) return 0;
    } else if (fnt === FNT.PER || fnt === FNT.RANK) {
      if (fn === FN_MRP.BETWEEN || fn === FN_MRP.BETWEEN_DESCENDING) return 2;
    }
    return 1;
  },

  /** Whether a function looks for a value in a list. */
  fn_List: (fn: number | string): boolean => Number(fn) === FN.IN_LIST || Number(fn) === FN.NOT_IN_LIST,

  /** Whether a function compares a form or metric with another one. */
  fn_AC_MC: (fn: number | string): boolean => Number(fn) >= FN.EQUAL && Number(fn) <= FN.LESS_EQUAL,

  /** The name of a condition's function, or an empty text. */
  fnName(et: number, fn: number | string, fnt?: number | string | null, dtp?: number): string {
    const did = `${fnt || FNT.DEF}${FN_SEP}${fn}`;
    return functionsOf(et, dtp).find((item) => item.did === did)?.n ?? "";
  },

  /**
   * Gathers the objects that a condition and those below it refer to, by their member `key`. Targets without a type are
   * given theirs.
   */
  findTargets(
    condition: Condition | null | undefined,
    key: string,
    map: Record<string, Target> = Object.create(null),
  ): Record<string, Target> {
    if (!condition) return map;
    for (const [member, type] of TARGETS) {
      const target: Target | undefined = condition[member];
      if (!target) continue;
      target.t ||= type;
      if (member === "f") target.st ||= STP.FILTER;
      map[target[key]] = target;
    }
    for (const { utp, utgt } of condition.dmy?.uts ?? []) {
      // The server names some units without telling their object.
      if (utp !== DMY_TP.ATTR || !utgt) continue;
      utgt.t ||= TP.ATTR;
      map[utgt[key]] = utgt;
    }
    for (const node of condition.nds ?? []) expr.findTargets(node, key, map);
    for (const constant of condition.cs ?? []) expr.findTargets(constant, key, map);
    return map;
  },

  /** A copy sorted by name: attributes and their like, then metrics, then the rest. */
  getSortedObjectsByTypeGroup<T extends Target>(objects?: readonly T[] | null): T[] {
    return (objects ?? [])
      .map((object) => ({ object, group: groupOf(object), name: object.n!, upper: object.n!.toUpperCase() }))
      .sort((a, b) => a.group - b.group || compare(a.upper, b.upper) || compare(a.name, b.name))
      .map(({ object }) => object);
  },

  /** The data type of an attribute form's base type. */
  mapBaseFormTypeToDataType(baseType: number | string | null | undefined): number {
    const type = Number.parseInt(String(baseType), 10);
    return Number.isNaN(type) ? DTP.UNKNOWN : (codes.BFTP2DTP[type] ?? DTP.CHAR);
  },
});

expr.onLocaleUpdated();
