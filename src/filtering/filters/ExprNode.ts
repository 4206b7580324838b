/**
 * The record of a filter: a tree of plain nodes, one for each condition and each group. Editors change it in place. Members
 * that nobody here knows stay on their node. A flag that is false, null or absent is not set.
 */
import type { Condition, Target } from "../../core/locale/expr";
import { DMY_TP, ET, ET2TGT, TP } from "../../core/locale/exprCodes";

/** An object of the server: `did`, `n`, `t` and `st` as in `Target`, and whatever the browser of objects delivers. */
export interface ObjectItem extends Target {
  /** Derived: made in the document. */
  da?: boolean | number;
  um?: boolean | number;
  /** An attribute's forms. */
  fs?: FormItem[];
  css?: string;
}

export interface FormItem {
  did?: string;
  n?: string;
  t?: number | string;
  /** Data type, a `DTP`. */
  dtp?: number;
  /** Above 0 for a form with places on a map. */
  fgr?: number;
  [member: string]: any;
}

/** A value with its data type, or the prompt whose answer is the value. */
export interface Constant {
  v?: string | number | null;
  dtp?: number;
  p?: ObjectItem | null;
  [member: string]: any;
}

/** An attribute's element: `v` is its id. */
export interface ElementItem {
  v?: string;
  n?: string;
  [member: string]: any;
}

/** A member of a level. The server's may lack `utgt`, and go by their own name then. */
export interface LevelUnit {
  utgt?: ObjectItem | null;
  /** A `DMY_TP`. */
  utp?: number;
  agg?: number;
  flt?: number;
  gb?: boolean;
  rps?: number;
  n?: string;
  [member: string]: any;
}

/** Where a metric is calculated, or the attributes of a relationship set. */
export interface Level {
  cc?: boolean;
  fres?: boolean;
  uts?: LevelUnit[] | null;
}

/** How a relationship set relates its elements: by a metric, or with none of the members by the schema. */
export interface Relation {
  guide?: ObjectItem;
  rsTp?: number;
  joTp?: number;
  paTp?: number;
  erTp?: number;
}

export interface ExprNode extends Condition {
  /** Kind, an `ET`. */
  et?: number;
  /** The children of a group, or the one condition of a relationship set. */
  nds?: ExprNode[] | null;
  /** Negated. The first child of a group that was edited is not, as the connector before it would say so. */
  not?: boolean | null;
  /** Function of a condition, or 19 (and) or 20 (or) in a group. */
  fn?: number | null;
  /** Function type, an `FNT`; absent is the plain one. */
  fnt?: number | null;
  /** Attribute and form, and those that they are compared with; the third is the upper bound. */
  a?: ObjectItem | null;
  fm?: FormItem | null;
  a2?: ObjectItem | null;
  fm2?: FormItem | null;
  a3?: ObjectItem | null;
  fm3?: FormItem | null;
  /** Metric, and those that it is compared with, or the constants in their place. */
  m?: ObjectItem | null;
  m2?: ObjectItem | null;
  m3?: ObjectItem | null;
  c2?: Constant | null;
  c3?: Constant | null;
  cs?: Constant[] | null;
  es?: ElementItem[] | null;
  /** Report, filter and prompt. */
  r?: ObjectItem | null;
  f?: ObjectItem | null;
  p?: ObjectItem | null;
  /** The name of a node without a target. */
  n?: string | null;
  /** A condition that only the server understands. */
  xml?: string;
  /** How the level counts, an `EnumNodeDimty`: 4 output level, 7 unspecified. */
  dmt?: number | null;
  dmy?: Level | null;
  /** The metric is judged independently of the other conditions of the dataset. */
  idcsi?: boolean | null;
  relation?: Relation | null;
  /** A relationship set without a guiding metric. */
  useSchema?: boolean;
  /** The condition of a relationship set also counts on its own. */
  applySubExpr?: boolean;
  /** A condition without content, which a selector fills: its name, and its index. */
  ph?: { n?: string; idx?: number } | null;
  /** 1 on a condition with `ph`. */
  idc?: number;
  /** Just added, and not edited yet. Only editors read it. */
  isNew?: boolean;
}

export const isGroup = (node?: ExprNode | null): boolean => node?.et === ET.ANDOR;

/** The main object of a condition. One without is empty. */
export function targetOf(node: ExprNode): ObjectItem | null | undefined {
  const member = ET2TGT[node.et!];
  return member ? node[member] : undefined;
}

/** The one node left of a group, which takes the group's place and its negation. */
export function takeOver(group: ExprNode): ExprNode {
  const [left] = group.nds!;
  if (group.not && left!.not) delete left!.not;
  else if (group.not) left!.not = true;
  return left!;
}

/** The member of a level for an attribute or a dimension; `utgt` is what it keeps of the object. */
export const newLevelUnit = (object: ObjectItem, utgt: ObjectItem = object): LevelUnit => ({
  utgt,
  utp: object.t === TP.DIM ? DMY_TP.DIM : DMY_TP.ATTR,
  agg: 1,
  flt: 2,
  gb: true,
  rps: 0,
  n: object.n!,
});

/** The classes that give an object its icon: type, "d" when derived, "g" when it has places on a map, and subtype. */
export function iconClassOf({ t, st, da, um, fs, ndetype }: ObjectItem): string {
  let css = t ? `t${t}` : "";
  if (t && (da || um)) css += "d";
  if (t === TP.ATTR && fs?.some(({ fgr }) => fgr! > 0)) css += "g";
  if (st) css += ` st${st}${ndetype === 2 ? " nde4ra" : ""}`;
  return css;
}
