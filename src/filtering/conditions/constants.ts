/** What a condition is compared with: which constants it needs, of which type, and the objects that may stand for them. */
import { expr, type Target } from "../../core/locale/expr";
import { DTP, DTP2PROMPT_STP, ET, ET2TP, FN, FN_MRP, FNT, METRIC_DTP, TP } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import type { AnyMap } from "../../core/root";
import type { Constant, ExprNode, ObjectItem } from "../filters/ExprNode";
import type { AllowedTypes } from "./TargetList";

/** Which of the operands: the lower bound, or the only one, and the upper bound. */
export type CstIndex = 0 | 1;

const NUMBERS: readonly number[] = [DTP.INTEGER, DTP.UNSIGNED, DTP.DECIMAL, DTP.REAL, DTP.DOUBLE, DTP.FLOAT];
/** Conditions that are not on elements, nor on an object as a whole. */
const QUALIFICATIONS: readonly number[] = [ET.AQ, ET.AL, ET.AC, ET.MQ, ET.MC];

export const isDATE = (dtp?: number): boolean => dtp === DTP.DATE || dtp === DTP.TIME || dtp === DTP.TIMESTAMP;

export const isOnMetric = ({ et }: ExprNode): boolean => ET2TP[et!] === TP.METRIC;

export const isComparison = ({ et }: ExprNode): boolean => et === ET.AC || et === ET.MC;

/** How many constants the condition's function takes. */
export const countConstants = ({ fn, fnt }: ExprNode): number =>
  fn == null ? 0 : expr.fnCstCount(fn, fnt ?? undefined);

export const shouldShowCst = (model: ExprNode, index: CstIndex): boolean =>
  QUALIFICATIONS.includes(model.et!) && countConstants(model) > index;

/** In a comparison of metrics a constant may stand in the place of one. */
export const getConstant = (model: ExprNode, index: CstIndex): Constant | null | undefined =>
  (model.et === ET.MC ? (index ? model.c3 : model.c2) : undefined) ?? model.cs?.[index];

export function getConstantDataType(model: ExprNode, constant?: Constant | null): number {
  if (!isOnMetric(model)) return model.fm?.dtp ?? DTP.CHAR;
  if (constant?.dtp) return constant.dtp;
  const dtp: number | undefined = model.m?.["dt"];
  return !dtp || NUMBERS.includes(dtp) ? METRIC_DTP : dtp;
}

export function getConstantValue(model: ExprNode, index: CstIndex): string {
  const constants = model.et === ET.AL ? (model.cs ?? []) : [getConstant(model, index)];
  return constants.map((constant) => constant?.v ?? "").join(listSeparator(getConstantDataType(model)));
}

/** The object that the condition is compared with. */
export const getComparedObject = (model: ExprNode, index: CstIndex): ObjectItem | null | undefined =>
  (model as AnyMap)[`${isOnMetric(model) ? "m" : "a"}${index + 2}`];

/** Whether another attribute or metric, or a prompt, may take the place of a constant. */
export function isComparisonAllowed(model: ExprNode, ets?: AllowedTypes | null): boolean {
  const kind = ET2TP[model.et!] === TP.ATTR ? ET.AC : isOnMetric(model) ? ET.MC : undefined;
  if (ets && !(kind && ets[kind])) return false;
  return model.fn != null && expr.fn_AC_MC(model.fn);
}

/** The subtype of the prompts that ask for such a constant. */
export const promptTypeFor = ({ fm, m }: ExprNode): number | undefined =>
  DTP2PROMPT_STP[fm?.dtp ?? (m ? DTP.DECIMAL : DTP.UNKNOWN)];

/** The objects that the condition may be compared with. */
export function getCstListCompareTgts(model: ExprNode, targets?: readonly Target[] | null): Target[] {
  const type = ET2TP[model.et!];
  const prompt = promptTypeFor(model);
  const fits = ({ did, t, st }: Target) => (t === type || (!!st && st === prompt)) && !(did && did === model.m?.did);
  return expr.getSortedObjectsByTypeGroup(targets?.filter(fits));
}

/** Whether the function lies between two bounds. */
export function isRange({ fn, fnt }: ExprNode): boolean {
  if ((fnt ?? FNT.DEF) === FNT.DEF) return fn === FN.BETWEEN || fn === FN.NOT_BETWEEN;
  return fn === FN_MRP.BETWEEN || fn === FN_MRP.BETWEEN_DESCENDING;
}

/** Tests that take no constant. */
export const isNullTest = ({ fn }: ExprNode): boolean => fn === FN.IS_NULL || fn === FN.IS_NOT_NULL;
