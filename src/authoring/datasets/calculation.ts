/** Two operands, each a metric or a number, with the operator between them. */
import { configure, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { TP } from "../../core/locale/exprCodes";
import { num } from "../../core/locale/num";
import { EnumFunction } from "../../filtering/server/enumerations";
import type { DatasetUnit } from "../../models/gridData";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { ButtonListHoriz } from "../../ui/lists/ButtonList";
import { SearchablePulldown } from "../../ui/pulldowns/SearchablePulldown";
import { css } from "../../widgets/css";
import { findData } from "./valuePulldown";

/** A metric, or a number as it was typed. */
export type Operand = { id: string; type: number } | { cst: string };

const isConstant = (operand?: Operand): operand is { cst: string } => !!operand && "cst" in operand;
/**
 * `Number("")` is 0, so the empty text has to be ruled out first. `num.isNumeric` lets through
 * numbers that `Number` can't read.
 */
const isNumber = ({ cst }: { cst: string }): boolean =>
  cst !== "" && (Number.isFinite(Number(cst)) || num.isNumeric(cst));

/** Two numbers make no metric. */
function isCalculation(u1?: Operand, u2?: Operand, operator?: number): boolean {
  // A metric and "1.5" with an operator pass; a metric and "abc" don't, nor do "2" and "3".
  if (!u1 || !u2 || !operator || (isConstant(u1) && isConstant(u2))) return false;
  return [u1, u2].every((operand) => !isConstant(operand) || isNumber(operand));
}

/**
 * Has to follow each change of an operand or operator, as `isValid` is stored and not derived when
 * it is read.
 */
function check(data: any): void {
  data.set("isValid", isCalculation(data.u1, data.u2, data.operator));
}

/** Marks a text that makes no calculation. */
function mark(pulldown: SearchablePulldown, isValid: boolean): void {
  const node = pulldown.domNode;
  if (!node) return;
  // An empty pulldown or a chosen metric isn't marked. The verdict is on the whole calculation, so
  // with "2" and "3" both are marked until one of them becomes a metric.
  const isWrong = !isValid && !pulldown.getSelectedItem() && !!pulldown.text;
  css.toggleClass(node, "invalid", isWrong);
  pulldown.richTooltip = isWrong
    ? {
        cssClass: "qx-warning qx-tooltip-C qx-calculation-warning",
        content: desc(13819, "Invalid input"),
        refNode: node,
        posType: "BL",
        left: node.offsetWidth + 12,
        top: node.offsetHeight + 5,
      }
    : null;
}

/**
 * Makes the pulldown for one side. Choosing an item and ending a text edit both go through `take`,
 * which stores the operand, checks the calculation and marks both pulldowns.
 */
function newOperand(metrics: readonly DatasetUnit[], member: "u1" | "u2", selectedIndex: number): Props {
  const take = (pulldown: any) => {
    const data = findData(pulldown, member, true);
    if (!data) return;
    const item = pulldown.getSelectedItem();
    const text = pulldown.text ?? "";
    // A chosen item wins over the text, and an emptied pulldown clears the operand, which makes
    // the calculation invalid.
    data.set(member, item ? { id: item.did, type: TP.METRIC } : text ? { cst: text } : undefined);
    check(data);
    // One operand can put the other one right.
    for (const one of pulldown.parent.children) if (one instanceof SearchablePulldown) mark(one, data.isValid);
  };
  return configure(SearchablePulldown, {
    cssClass: "Calculation-PullDown",
    items: metrics.map((metric) => ({ ...metric })),
    selectedIndex,
    isHostedWithin: false,
    useRichTooltip: true,
    allowCustomText: true,
    allowEmptyText: true,
    onitemSelected() {
      take(this);
    },
    onTextEditComplete() {
      take(this);
    },
    onkeyup() {
      // OK counts as soon as there is something: its press ends the edit, which checks it.
      const data = findData(this, member, true);
      // Provisional: "abc" counts as valid while it is typed, until `take` checks it at the end of
      // the edit.
      data?.set("isValid", !!this.selectedNode?.textContent);
    },
  });
}

export function newCalculationContents(
  metrics: readonly DatasetUnit[],
  metric: DatasetUnit,
  usesSigns: boolean,
): Props[] {
  // The percent difference needs two functions, so it alone has `f2`. Its sign is left out of `n`
  // when `usesSigns` is set.
  const operators = [
    { n: "", css: "operator-plus", f: "Plus" },
    { n: "", css: "operator-minus", f: "Minus" },
    { n: "", css: "operator-multiply", f: "Times" },
    { n: "", css: "operator-divide", f: "Divide" },
    { n: usesSigns ? "" : "%", css: "operator-percent-diff", f: "Minus", f2: "Divide" },
  ];
  // A metric that isn't in the list gives -1, the same start as the second operand has.
  const chosen = metrics.findIndex(({ did }) => did === metric.did);
  return [
    newOperand(metrics, "u1", chosen),
    configure(ButtonListHoriz, {
      items: operators,
      selectedIndex: 0,
      selectionPolicy: undefined,
      onselectionChange({ added }: SelectionEvent) {
        const data = findData(this, "operator", true);
        // A change that only deselects adds nothing, so the last operator stays.
        const operator = added?.length ? operators[indexOf(added[0]!)] : undefined;
        if (!data || !operator) return;
        data.set("operator", EnumFunction[`Function${operator.f}`]);
        // Without `f2` this stores undefined, so going from percent difference to plus clears the
        // second function.
        data.set("operator2", operator.f2 && EnumFunction[`Function${operator.f2}`]);
        check(data);
      },
    }),
    newOperand(metrics, "u2", -1),
  ];
}
