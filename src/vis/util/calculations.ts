/** Calculations over elements of an attribute, as menus offer them. */
import { desc } from "../../core/locale/descriptors";
import type { Choice } from "./menuConfigs";

/** What a derived element stands for; the `t` of a derived element. */
export const EnumDerivedElementType = {
  /** A group. */
  LIST: 1,
  CALCULATION: 2,
  /** The elements that are in no group. */
  RESIDUE: 3,
} as const;

/** A code of the server. With an order, "2;0" is A - B and "2;1" is B - A. */
export type CalculationFunction = number | string;

export interface DerivedElement {
  t?: number;
  func?: CalculationFunction;
  /** Its operands. */
  es?: { v: string | number; n: string }[];
}

/** Known by its text and value under two names: menus read the first, lists the second. */
export interface Calculation extends Choice<CalculationFunction> {
  n: string;
  v: CalculationFunction;
}

const ORDERED = [
  [2, "-"],
  [4, "/"],
] as const;

const newCalculation = (text: string, value: CalculationFunction): Calculation => ({ text, n: text, value, v: value });

/** Whether the calculation is what the function says. The bare code of an ordered one means its listed order. */
export const isCalculation = ({ value }: Calculation, func?: CalculationFunction | null): boolean =>
  func != null &&
  func !== "" &&
  (String(value) === String(func) ||
    (typeof value === "string" && value.startsWith(String(func)) && value.indexOf(";0") > 0));

/**
 * What can be calculated from the operands of a derived element, or else from elements with these names. Every difference
 * and ratio begins with the operand of the smaller `v`, whatever the order in which the operands are listed.
 */
export function calculationsOf(names: readonly string[], derived?: DerivedElement): Calculation[] {
  const operands = derived?.es;
  const listed = operands?.map(({ n }) => n) ?? names;
  if (listed.length === 1) return [newCalculation(desc(358, "Absolute"), 24)];
  const calculations = [
    newCalculation(desc(6017, "Add"), 134),
    newCalculation(desc(2122, "Average"), 135),
    newCalculation(desc(5868, "Least"), 116),
    newCalculation(desc(5869, "Greatest"), 115),
  ];
  if (listed.length !== 2) return calculations;
  const isReversed = !!operands && operands[0]!.v > operands[1]!.v;
  for (const [code, sign] of ORDERED) {
    for (const order of isReversed ? [1, 0] : [0, 1]) {
      const [a, b] = order ? [listed[1], listed[0]] : listed;
      calculations.push(newCalculation(`${a} ${sign} ${b}`, `${code};${order}`));
    }
  }
  return calculations;
}
