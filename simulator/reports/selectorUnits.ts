/** The selectors of a report: how the server defines them in a document, and the data that it sends for them. */
import { BFTP, DTP, FNT } from "../../src/core/locale/exprCodes";
import { getDecimalLength, NumberKind } from "../../src/core/locale/numberMasks";
import { EnumRWUnitType, SELECTOR_STYLES, type UnitDefinition } from "../../src/models/document";
import { elementHelper } from "../../src/models/elementIds";
import type { Choice } from "./choices";
import { writeWhen } from "./language";
import { filtered, pivot } from "./pivot";
import type { SampleReport } from "./SampleReport";
import { type Attribute, formsOf, formText, type Metric, read, serialDay, serialMoment } from "./table";

const { ELEM_ALL_ID, ELEM_SEPARATOR } = elementHelper;
/** Base form type → data type. The others are texts. */
const DATA_TYPES: Record<number, number> = { [BFTP.DATE]: DTP.DATE, [BFTP.DATETIME]: DTP.TIMESTAMP };

export interface SampleSelector {
  /** Key of the unit, and control key. */
  k: string;
  ckey: string;
  title: string;
  style: number;
  /** What it chooses from: the elements or a form of an attribute, or the values of a metric. */
  attribute?: string;
  metric?: string;
  /** What of the metric it compares, as `qt` of the unit's data: its values, or ranks or percentages. */
  kind?: number;
  /** Further members of the definition, such as `multi`, `showall` and `horiz`. */
  more?: UnitDefinition;
  /** Keys of what it changes, where that isn't each of the reports by itself. */
  targets?: readonly string[];
  /** Its list, or its range, has only what these let through. */
  narrowedBy?: readonly SampleSelector[];
}

const selectorsOf = (reports: readonly SampleReport[]) => [
  ...new Set(reports.flatMap(({ selectors = [] }) => selectors)),
];

/** The selectors that have fewer elements when this one has chosen. */
export const narrowed = (reports: readonly SampleReport[], selector: SampleSelector): SampleSelector[] =>
  selectorsOf(reports).filter(({ narrowedBy }) => narrowedBy?.includes(selector));

function kindOf(format: string): number {
  if (format.includes("%")) return NumberKind.PERCENT;
  return format.includes("$") ? NumberKind.CURR : NumberKind.FIXED;
}

/** Whether it compares days, whose ranks and percentages are numbers. */
export const hasDays = ({ more }: SampleSelector, functionType?: number): boolean =>
  more?.["numFmts"]?.cat === NumberKind.DATE && functionType === FNT.DEF;

const keyContext = (layout: string, { k, ckey }: SampleSelector) => [layout, k, ckey].join(ELEM_SEPARATOR);

/** Several reports may share a selector: those among `reports`. */
export function selectorDefinition(
  layout: string,
  report: SampleReport,
  selector: SampleSelector,
  reports: readonly SampleReport[],
): UnitDefinition {
  const { ckey, title, style, attribute, metric, more } = selector;
  const filtered = reports.filter(({ selectors }) => selectors?.includes(selector)).map(({ k }) => k);
  const { format = "" } = report.table.metrics.find(({ id }) => id === metric) ?? {};
  const { shape } = reports.find(({ k }) => k === report.k) ?? report;
  const choice = shape.choices?.[ckey];
  return {
    t: EnumRWUnitType.SELECTOR,
    n: title,
    ttl: title,
    ck: keyContext(layout, selector),
    ckey,
    tks: [...(selector.targets ?? filtered), ...narrowed(reports, selector).map(({ k }) => k)].join(ELEM_SEPARATOR),
    ct: 2,
    style,
    include: true,
    // This server lets all through where nothing is chosen.
    ...(more?.showall && { nsb: 2 }),
    srct: metric ? 4 : 12,
    srcid: metric ?? attribute,
    ...(metric && { numFmts: { fm: format, cat: kindOf(format), dp: getDecimalLength(format) } }),
    ...more,
    ...(choice && { include: choice.include }),
  };
}

/** The choice is the report's, whose rows it filters. */
export function selectorData(report: SampleReport, selector: SampleSelector): object {
  const { table, shape } = report;
  const { k, ckey, style } = selector;
  const choice = shape.choices?.[ckey];
  const attribute = table.attributes.find(({ id }) => id === selector.attribute);
  const metric = table.metrics.find(({ id }) => id === selector.metric);
  const common = { k, wid: 1, unset: !choice };
  if (metric) {
    const type = hasDays(selector, choice?.condition?.ft) ? DTP.DATE : undefined;
    return { ...common, ...metricRange(report, metric), ...conditionOf(choice, type), qt: selector.kind ?? 0 };
  }
  if (style === SELECTOR_STYLES.ATTR_QUAL) {
    const range = formRange(report, selector, attribute!);
    return { ...common, ...conditionOf(choice, range.dt), ...range };
  }
  if (style === SELECTOR_STYLES.TEXT_BOX) return { ...common, vs: choice?.texts?.map((v) => ({ v })) ?? [] };
  const elements = elementsOf(report, selector);
  const all = { v: ELEM_ALL_ID, n: "(All)" };
  const elms = selector.more?.showall ? [all, ...elements] : elements;
  const chosen = new Set(choice?.elements);
  const ces = choice ? elements.filter(({ v }) => chosen.has(v)) : selector.more?.showall ? [all] : [];
  // The others are searched on the server.
  return { ...common, elms: selector.more?.["sos"] ? ces : elms, ces };
}

/** What the selectors have chosen that narrow this one. */
const narrowing = ({ shape }: SampleReport, { narrowedBy = [] }: Pick<SampleSelector, "narrowedBy">) =>
  Object.fromEntries(
    Object.entries(shape.choices ?? {}).filter(([key]) => narrowedBy.some(({ ckey }) => ckey === key)),
  );

export function elementsOf(report: SampleReport, selector: Pick<SampleSelector, "attribute" | "narrowedBy">) {
  const { table, shape } = report;
  const choices = narrowing(report, selector);
  const list = { rows: [selector.attribute!], metrics: [], only: shape.only, choices };
  const [unit] = pivot(table, list).rows.units;
  const [form] = formsOf(unit!.attribute!);
  return unit!.elements.map((element) => ({ v: element.id, n: formText(form!, element.row).n }));
}

/** The page writes numbers in its language itself. */
const conditionOf = (choice?: Choice, type?: number) => {
  const { f, ft, constants = [] } = choice?.condition ?? {};
  return { f, ft, cs: constants.map((v) => ({ v: writeWhen(v, type), dtp: 5 })) };
};

function metricRange({ table, shape }: SampleReport, { source }: Metric) {
  const values = filtered(table, { ...shape, choices: undefined }).flatMap((row) => read(row, source) ?? []);
  return { min: Math.min(...values), max: Math.max(...values), cnt: values.length };
}

function formRange(report: SampleReport, selector: SampleSelector, attribute: Attribute) {
  const [form] = formsOf(attribute);
  const dt = DATA_TYPES[form!.type ?? BFTP.TEXT];
  if (!dt) return { fid: form!.id, dt: DTP.CHAR };
  const rows = filtered(report.table, { ...report.shape, choices: narrowing(report, selector) });
  const serialOf = dt === DTP.DATE ? serialDay : serialMoment;
  const days = rows.map((row) => serialOf(read(row, form!.source))).filter((day) => !Number.isNaN(day));
  return { fid: form!.id, dt, min: Math.min(...days), max: Math.max(...days) };
}
