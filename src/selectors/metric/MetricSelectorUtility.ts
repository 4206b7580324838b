/**
 * Conditions on a metric. People choose a kind (the value itself, or the rank or percentage from either end) and an
 * operator; the server takes a function, whose number depends on both, and the function's type.
 */

import { desc } from "../../core/locale/descriptors";
import { DTP, FNT } from "../../core/locale/exprCodes";
import { num } from "../../core/locale/num";
import { NumberKind } from "../../core/locale/numberMasks";
import { publish } from "../../core/root";
import { toInteger } from "../../core/util/number";

/** The kind of a condition: `qua` of the controls, `qt` of the unit's data. */
export const Q = { _G: 0, _RT: 1, _RB: 2, _PT: 3, _PB: 4 } as const;

export const OP = {
  _EQUALS: 0,
  _NOT_EQUALS: 1,
  _GREATER: 2,
  _GREATER_EQUAL: 3,
  _LESS: 4,
  _LESS_EQUAL: 5,
  _BETWEEN: 6,
  _NOT_BETWEEN: 7,
  _IN: 8,
  _NOT_IN: 9,
  _IS_NULL: 10,
  _IS_NOT_NULL: 11,
} as const;

/** Functions by operator: for values, for ranks and percentages from the top, and for those from the bottom. */
const F = [
  [6, 7, 8, 10, 9, 11, 17, 44, 22, 57, 54, 55],
  [15, 16, 4, 18, 20, 1, 13, 14, 22, 24],
  [7, 8, 5, 17, 19, 2, 3, 6, 21, 23],
] as const;

const INCLUDING: readonly number[] = [OP._EQUALS, OP._GREATER_EQUAL, OP._LESS_EQUAL, OP._BETWEEN, OP._IN];

/** A constant of a condition. */
export interface Constant {
  /** In the locale's form without signs for thousands; percentages have their sign. */
  v: string;
  /** Data type. */
  dtp?: number;
}

/** A condition as the unit's data and the selectors' events have it. */
export interface MetricCondition {
  cs?: Constant[] | null;
  f?: number | null;
  ft?: number | null;
  qua?: number;
}

export interface NumberFormat {
  /** Mask. */
  fm?: string;
  /** Category, see `NumberKind`. */
  cat?: number | string;
  /** Decimal places. */
  dp?: number | string;
  /** Currency symbol. */
  curr?: string;
}

export interface Outcome {
  invalid?: boolean;
  /** Names the warning's text. */
  errorCode?: string;
  args?: string[];
}

export const isRank = (kind: unknown): boolean => Number(kind) === Q._RT || Number(kind) === Q._RB;
export const isPercent = (kind: unknown): boolean => Number(kind) === Q._PT || Number(kind) === Q._PB;

/** In some languages it stands before the number, behind its minus. */
const SIGN = /(?<=^-?)%\s*|\s*%$/;

/** The number that a text stands for, in the locale's form. Only percentages may have their sign. */
export const readNumber = (text: string | undefined, kind: unknown): number =>
  num.parseNumeric(`${text ?? ""}`.trim().replace(isPercent(kind) ? SIGN : "", ""));

/** The text of a constant, which has a percent sign for percentages. */
export const toConstant = (text: string, kind: unknown, dtp: number = DTP.REAL): Constant => ({
  v: isPercent(kind) ? `${text.replace(SIGN, "")}%` : text,
  dtp,
});

/** Whether people read the metric's values in percent, as 12.5% for 0.125: what they read for 1 tells it. */
export const isShare = (kind: unknown, format?: NumberFormat): boolean =>
  Number(kind) === Q._G && /100.*%|%.*100/.test(MetricSelectorUtility.formatNumber(Q._G, 1, format ?? {}));

/** 0.07 times 100 is 7, without the digits that a computer finds behind it. What is no number stays. */
function multiply(text: string, factor: number): string {
  const value = readNumber(text, Q._PT) * factor;
  return Number.isNaN(value) ? text : num.toLocaleString(Number(value.toPrecision(15)));
}

/** A constant as people read and type it. */
export function toTyped(constant: string | number, kind: unknown, format?: NumberFormat): string {
  const text = num.toLocaleString(constant);
  if (Number.isNaN(readNumber(text, kind))) return text;
  if (isShare(kind, format)) return `${multiply(text, 100)}%`;
  return toConstant(text, kind).v;
}

/** The plain number of a typed text, in which people may leave out the percent sign. */
export function fromTyped(text: string, kind: unknown, format?: NumberFormat): string {
  if (isShare(kind, format)) return multiply(text, 0.01);
  return isPercent(kind) ? text.replace(SIGN, "") : text;
}

const validate = (text: string, kind: number, low: number, high: number): [code: string, ...args: string[]] | [] => {
  if (!text) return ["emptyValueQXWarning"];
  const value = readNumber(text, kind);
  if (Number.isNaN(value)) return ["invalidValueQXWarning"];
  if (isPercent(kind) && !(value >= low && value <= high)) return ["outOfRangeQXWarning", "0", "100%"];
  return isRank(kind) && !(num.isInt(text) && value >= 0) ? ["notIntegerQXWarning"] : [];
};

export const MetricSelectorUtility = publish("zorvquib.MetricSelectorUtility", {
  _GENERIC: FNT.DEF,
  _RANK: FNT.RANK,
  _PERCENT: FNT.PER,
  Q,
  OP,
  F,

  /** The function and its type; nothing for an unknown kind. */
  getFuncInfo(operator: number, kind: number): { ft?: number; f?: number } {
    if (kind === Q._G) return { ft: FNT.DEF, f: F[0][operator] };
    if (!isRank(kind) && !isPercent(kind)) return {};
    const row = kind === Q._RT || kind === Q._PT ? F[1] : F[2];
    return { ft: isRank(kind) ? FNT.RANK : FNT.PER, f: row[operator] };
  },

  /** The operator of a function, -1 without one. */
  getOpIdxByfunc(f: unknown, ft: unknown): number {
    if (!f || !ft) return -1;
    const rows: (readonly number[])[] = toInteger(ft) === FNT.DEF ? [F[0]] : [F[1], F[2]];
    return rows.map((row) => row.indexOf(toInteger(f))).find((operator) => operator >= 0) ?? -1;
  },

  /** Whether the operator names what stays, rather than what goes. */
  getIncludeByOp: (operator: number): boolean => INCLUDING.includes(operator),

  /** The kind of a rank or a percentage. */
  getQuaByFunc(f: unknown, ft: unknown): number {
    const isTop = (F[1] as readonly number[]).includes(toInteger(f));
    if (toInteger(ft) === FNT.RANK) return isTop ? Q._RT : Q._RB;
    return isTop ? Q._PT : Q._PB;
  },

  formatNumber(kind: number, value: number, { fm, cat, dp, curr }: NumberFormat = {}): string {
    if (isRank(kind)) return String(Math.trunc(value));
    if (isPercent(kind)) return `${num.toLocaleString(value)}%`;
    if (kind !== Q._G) return "";
    if (!fm) return String(num.format(Number(cat ?? NumberKind.DEFAULT), Number(dp ?? 0), curr, value));
    // A share is read as one, whatever signs its mask has.
    const isKept = fm.includes("%") || num.validateFormat(fm);
    return String(num.formatByMask(isKept ? fm : "#,##0.00;(#,##0.00)", value));
  },

  /** Checks a typed value; the target tells the outcome. */
  doValidation<T extends object>(
    text: string,
    { qua, low = 0, high = 100 }: { qua: number; low?: number; high?: number },
    target: T,
  ): T & Outcome {
    const [errorCode = "", ...args] = validate(text, Number(qua), low, high);
    return Object.assign(target, { invalid: !!errorCode, errorCode, args });
  },

  /** What people read for an operator. */
  getOperatorNames: (): string[] => [
    desc(2795, "Equals"),
    desc(2796, "Does not equals"),
    desc(521, "Greater than"),
    desc(522, "Greater than or equal to"),
    desc(523, "Less than"),
    desc(524, "Less than or equal to"),
    desc(696, "Between"),
    desc(746, "Not between"),
    desc(898, "In (enter value1;value2; ...;valueN)"),
    desc(2394, "Not In (enter value1;value2; ...;valueN)"),
    desc(2202, "Is null"),
    desc(2203, "Is not null"),
  ],
});
