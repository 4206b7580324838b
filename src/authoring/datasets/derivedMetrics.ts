/** Menus and small editors in which an author makes a metric out of others. The caller gets functions and their operands. */
import { reads } from "../../core/bindings";
import { configure, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { TP } from "../../core/locale/exprCodes";
import type { ObjEvent } from "../../core/Obj";
import { EnumFunction } from "../../filtering/server/enumerations";
import { page } from "../../host/page";
import type { DatasetUnit } from "../../models/gridData";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import { MenuConfig } from "../../ui/menus/MenuConfig";
import { ValidationTextBox } from "../../ui/validation/ValidationTextBox";
import { validation } from "../../ui/validation/validation";
import { Box, HBox } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";
import { newCalculationContents, type Operand } from "./calculation";
import { newValuePulldown } from "./valuePulldown";

/** An entry for a function, by the name of its code. */
interface FunctionEntry {
  n: string;
  v: number;
}

/** An attribute at which a calculation begins anew. */
interface BreakByCandidate {
  did: string;
  t: number;
  dmy?: unknown;
  n: string;
}
/**
 * Undefined when there is no candidate to break by, so whoever receives it has to allow for that.
 */
type BreakBy = { id: string; type: number; dmy?: unknown } | undefined;

/** Metrics, and the function or two functions of them. */
export interface CalculationRequest {
  dsid: string;
  funcType: number;
  /**
   * Present only when one function isn't enough, as in (a-b)/b, where minus comes first and divide
   * second.
   */
  funcType2?: number;
  /**
   * The order matters: the first is what is divided or subtracted from.
   */
  items: DatasetUnit[];
}

/**
 * `name` completes a key of `EnumFunction`: "Avg" looks up `FunctionAvg`. A name without such a
 * key leaves `v` undefined, and the `!` hides that from the type checker, so a new name has to be
 * checked against the enumeration.
 */
const entry = (id: number, text: string, name: string): FunctionEntry => ({
  n: desc(id, text),
  v: EnumFunction[`Function${name}`]!,
});

/**
 * These are functions, not constants, so `desc` runs when a menu is built and not when the module
 * loads. The menus for attributes and metrics share them, which keeps text and code in step.
 */
const sum = () => entry(2131, "Sum", "Sum");
const average = () => entry(2122, "Average", "Avg");
const maximum = () => entry(2125, "Maximum", "Max");
const minimum = () => entry(2127, "Minimum", "Min");
const count = () => entry(2123, "Count", "Count");
const deviation = () => entry(2130, "Standard Deviation", "Stdev");
const variance = () => entry(2132, "Variance", "Var");

/**
 * The texts are those of the plain aggregates but the codes differ: "Sum" is `FunctionOLAPSum`
 * here, not `FunctionSum`. The order counts, because editors preselect by position: index 1, the
 * average, for moving totals and index 0, the sum, for running totals.
 */
const getTotals = (): FunctionEntry[] => [
  entry(2131, "Sum", "OLAPSum"),
  entry(2122, "Average", "OLAPAvg"),
  entry(2127, "Minimum", "OLAPMin"),
  entry(2125, "Maximum", "OLAPMax"),
  entry(2123, "Count", "OLAPCount"),
];
const getReferences = (): FunctionEntry[] => [
  entry(1058, "Previous", "Lag"),
  entry(1059, "Next", "Lead"),
  entry(4046, "First", "First"),
  entry(4049, "Last", "Last"),
];

const info = (text: string, more?: Props) => configure(Label, { cssClass: "menu-info-text", text, ...more });
const toBreakBy = ({ did: id, t: type, dmy }: BreakByCandidate): BreakBy => ({ id, type, dmy });

/**
 * An undefined list becomes an empty one, and the index -1 then selects nothing. Otherwise the
 * first candidate is preselected.
 */
const newBreakByBox = (candidates: readonly BreakByCandidate[] = [], cssClass: string): Props =>
  configure(Box, {
    cssClass: "breakByBox",
    children: [
      info(desc(13903, "Break by:")),
      newValuePulldown(candidates, candidates.length ? 0 : -1, "breakBy", cssClass, toBreakBy),
    ],
  });

/** Refuses what is no whole number from 1 on, and says why beside the box. */
const newWindowSizeBox = (): Props =>
  configure(ValidationTextBox, {
    required: true,
    dtp: 1,
    value: "1",
    useRichTooltip: true,
    tooltipOpenDelay: 0,
    constraints: { trigger: validation.TRIGGER.ALL, min: 1 },
    // A truthy `code` means that the text was refused. The tooltip then gives the reason and the
    // size becomes 0, which turns OK off through the `okEnabled` binding of the moving total
    // editor. A valid text removes the tooltip again.
    onvalidationStatusChange({ value }: ObjEvent) {
      const { left, top } = { left: 0, top: -5 };
      this.richTooltip = value.code
        ? {
            cssClass: "qx-warning qx-tooltip-V",
            content: value.msg,
            refNode: this.domNode,
            posType: "BL",
            left,
            top,
          }
        : null;
      // The box sits in a row and the row in the editor, so the editor's data is two parents up.
      // One more container around the box would break this silently, since the optional chaining
      // skips a missing `data`.
      const data = this.parent?.parent?.data;
      data?.set("windowSize", value.code ? 0 : Number.parseInt(this.value ?? "", 10) || 0);
    },
    // Going from 3 to 5 leaves the box valid all along, so the size is written on a change of
    // value too and not just on a change of status. Invalid text gives 0 here as well.
    onvalueChange({ value }: ObjEvent) {
      this.parent?.parent?.data?.set("windowSize", this.isValid() ? Number.parseInt(value, 10) || 0 : 0);
    },
  });

export const derivedMetrics = {
  /** What can be made of one object, in groups. */
  getAvailableShortcutMetricFunctionsGroup({ t }: DatasetUnit): FunctionEntry[][] | undefined {
    // An attribute gets a single group, alphabetical by the English texts. `Number` lets a type
    // that comes as a numeric string match too.
    if (Number(t) === TP.ATTR) return [[average(), count(), maximum(), minimum(), deviation(), sum(), variance()]];
    // Neither attribute nor metric: the result is undefined and not an empty list, so callers need
    // a fallback such as the one in `getAggregateByMenu`.
    if (Number(t) !== TP.METRIC) return undefined;
    const more = [
      entry(2124, "Geometric Mean", "Geomean"),
      entry(2126, "Median", "Median"),
      entry(2128, "Mode", "Mode"),
      entry(2129, "Product", "Product"),
    ];
    return [
      [sum(), average(), minimum(), maximum(), count()],
      [...more, deviation(), variance()],
    ];
  },

  isAmongFunctions: (code: number, groups: FunctionEntry[][]): boolean => groups.flat().some(({ v }) => v === code),

  // One unit that is no metric empties the whole list. No units at all count as metrics, since
  // `every` holds for an empty array.
  getMultiSelectionShortcutMetricFunctions: (units: readonly DatasetUnit[]): FunctionEntry[] =>
    units.every(({ t }) => Number(t) === TP.METRIC)
      ? [
          entry(6017, "Add", "Plus"),
          average(),
          entry(5869, "Greatest", "Greatest"),
          entry(5868, "Least", "Least"),
          entry(5418, "Multiply", "Times"),
        ]
      : [],

  getRelativeReferenceMenu(
    item: unknown,
    text: string,
    candidates: BreakByCandidate[],
    callback: (item: unknown, code: number, breakBy: BreakBy[]) => unknown,
  ): EditorConfig {
    // The entry at index 0 is both the pulldown's selection and the starting value in the data;
    // the two have to change together, or OK would report something other than what is on show.
    const references = getReferences();
    const cssClass = "RelativeReferencePullDown";
    return new EditorConfig({
      cssClass: "RelativeReference-MenuEditor",
      data: { item, relativeRef: references[0]!.v, breakBy: candidates?.[0] },
      contents: [
        configure(Box, {
          cssClass: "funcBox",
          children: [info(text, { visible: !!text }), newValuePulldown(references, 0, "relativeRef", cssClass)],
        }),
        newBreakByBox(candidates, cssClass),
      ],
      // The callback takes a list of breaks, though this editor offers one. Without candidates the
      // list holds a single undefined and isn't empty.
      fnOk: ({ relativeRef, breakBy }: any) => callback(item, relativeRef, [breakBy]),
    });
  },

  getMovingTotalMenu(
    item: unknown,
    candidates: BreakByCandidate[],
    callback?: (item: unknown, code: number, windowSize: number, breakBy: BreakBy[]) => unknown,
  ): EditorConfig {
    const totals = getTotals();
    // The text is split around the number box: "Starting previous" goes before it and "rows" after
    // it. A translation without "##" leaves `after` undefined, and the label then gets an empty
    // text.
    const [before, after] = desc(13289, "Starting previous##rows").split("##");
    return new EditorConfig({
      cssClass: "MovingTotal-MenuEditor",
      data: { item, funcType: totals[1]!.v, windowSize: 1, breakBy: candidates?.[0] },
      bindings: { okEnabled: "!!this.data.windowSize" },
      contents: [
        newValuePulldown(totals, 1, "funcType", "MovingTotalPullDown"),
        configure(HBox, {
          children: [
            info(before!, { cssClass: "WinSzPrefix menu-info-text" }),
            newWindowSizeBox(),
            info(after ?? "", { cssClass: "WinSzSuffix menu-info-text" }),
          ],
        }),
        newBreakByBox(candidates, "MovingTotalPullDown BreakByBox"),
      ],
      fnOk: ({ funcType, windowSize, breakBy }: any) => callback?.(item, funcType, windowSize, [breakBy]),
    });
  },

  getRunningTotalMenu(
    item: unknown,
    candidates: BreakByCandidate[],
    callback: (item: unknown, code: number, breakBy: BreakBy[]) => unknown,
  ): EditorConfig {
    const totals = getTotals();
    return new EditorConfig({
      cssClass: "RunningTotal-MenuEditor",
      data: { item, func: totals[0]!.v, breakBy: candidates?.[0] },
      contents: [
        newValuePulldown(totals, 0, "func", "RunningTotalPullDown"),
        newBreakByBox(candidates, "RunningTotalPullDown BreakByBox"),
      ],
      fnOk: ({ func, breakBy }: any) => callback(item, func, [breakBy]),
    });
  },

  getRankMetricEditor(
    item: unknown,
    candidates: BreakByCandidate[],
    callback: (item: unknown, order: string, breakBy: BreakBy[]) => unknown,
  ): EditorConfig {
    // The values are strings, and the callback gets them as such. Descending comes first to agree
    // with the "0" in the data.
    const orders = [
      { n: desc(1886, "Descending"), v: "0" },
      { n: desc(1885, "Ascending"), v: "-1" },
    ];
    const cssClass = "NewRankMetricPullDown";
    return new EditorConfig({
      cssClass: "NewRankMetric-MenuEditor",
      data: { item, order: "0", breakBy: candidates?.[0] },
      contents: [
        configure(Box, {
          children: [info(desc(14612, "Sort:")), newValuePulldown(orders, 0, "order", cssClass)],
        }),
        newBreakByBox(candidates, cssClass),
      ],
      fnOk: ({ order, breakBy }: any) => callback(item, order, [breakBy]),
    });
  },

  getMultipleMetricsCalculationMenus(
    units: DatasetUnit[],
    dsid: string,
    callback: (request: CalculationRequest) => unknown,
  ): MenuConfig {
    const menu = new MenuConfig({ useTooltip: true });
    // Each entry keeps its own operands for the moment of the click. Without a second function the
    // request has no `funcType2` key at all.
    const add = (text: string, items: DatasetUnit[], funcType: number, funcType2?: number) =>
      menu.addMenuItem(text, "", () => callback({ dsid, funcType, ...(funcType2 && { funcType2 }), items }));
    for (const { n, v } of derivedMetrics.getMultiSelectionShortcutMetricFunctions(units)) add(n, units, v);
    // Ratios and differences take two operands, so with three metrics the menu ends after the
    // common functions.
    if (units.length !== 2) return menu;
    const { FunctionDivide: divide, FunctionMinus: minus } = EnumFunction as Record<string, number>;
    // Adds a calculation in both directions: for Sales and Cost, "Sales/Cost" and then
    // "Cost/Sales". The array is copied before `reverse`, which works in place and would otherwise
    // also turn round the `units` that the entries above hand on.
    const both = (describe: (a: string, b: string) => string, first: number, second?: number) => {
      menu.addSeparator();
      for (const [a, b] of [units, [...units].reverse()])
        add(describe(a!.n ?? "", b!.n ?? ""), [a!, b!], first, second);
    };
    both((a, b) => `${a}/${b}`, divide!);
    both((a, b) => `${a}-${b}`, minus!);
    // The relative difference: for 120 and 100 it is (120-100)/100 = 0.2, and in the other
    // direction (100-120)/120, about -0.17.
    both((a, b) => `(${a}-${b})/${b}`, minus!, divide);
    return menu;
  },

  getCalculationMetricEditor(
    metrics: DatasetUnit[],
    metric: DatasetUnit,
    callback: (first: Operand, second: Operand, code: number, secondCode?: number) => unknown,
  ): EditorConfig {
    // `m1` and `m2` hold ids, `u1` and `u2` the operands that OK passes on. The given metric is
    // the first operand from the start; the second is still undefined, so `isValid` begins as
    // false and keeps OK off.
    const { did: id } = metric;
    return new EditorConfig({
      cssClass: "Calculation-MenuEditor",
      okEnabled: false,
      data: {
        ...{ m1: id, m2: metrics[0]?.did, operator: EnumFunction["FunctionPlus"], operator2: undefined },
        ...{ u1: { id, type: TP.METRIC }, u2: undefined, isValid: false },
      },
      bindings: {
        okEnabled: reads("this.data.isValid", function (this: EditorConfig) {
          return !!this.data.isValid;
        }),
      },
      contents: newCalculationContents(metrics, metric, !!page.zorvApp?.isQuendle),
      fnOk: ({ u1, u2, operator, operator2 }: any) => callback(u1, u2, operator, operator2),
    });
  },

  getAggregateByMenu(
    unit: DatasetUnit,
    callback: (target: { did: string; t?: number }, code: number) => unknown,
  ): MenuConfig {
    const groups = derivedMetrics.getAvailableShortcutMetricFunctionsGroup(unit) ?? [];
    const { mexp } = unit;
    // An aggregate is replaced, not aggregated once more.
    const inner = mexp && derivedMetrics.isAmongFunctions(mexp.ft, groups) ? mexp.args[0] : undefined;
    // If the unit is the average of Sales, picking Sum reports Sales with the code of Sum. A unit
    // without an expression, or with a function outside these groups, is the operand itself.
    const { did, t } = inner ?? unit;
    const menu = new MenuConfig();
    groups.forEach((group, index) => {
      // Index 0 is falsy, so separators stand between groups and not above the first.
      if (index) menu.addSeparator();
      for (const { n, v } of group) menu.addMenuItem(n, "", () => callback({ did, t }, v));
    });
    return menu;
  },
};
