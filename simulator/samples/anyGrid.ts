/** Grids that nobody has thought of: every number stands for a report of another shape, and for the place that shows it. */
import { seeded } from "../../src/core/random.fixture";
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import { METRICS, type Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import {
  type Attribute,
  type Form,
  formsOf,
  type Metric,
  type Row,
  read,
  type Source,
  type Table,
  type Threshold,
} from "../reports/table";
import { TITLE } from "./forms";
import { grids, layout } from "./grids";
import { population, unemployment } from "./tables";

export interface AnyGrid extends SampleReport {
  /** The grid stands in a document, between two lines of text. */
  document?: AuthoredDocument;
}

/** Draws from a seed. */
export class Dice {
  private readonly next: () => number;
  constructor(seed: number) {
    this.next = seeded(seed);
  }
  private below(limit: number): number {
    return Math.floor(this.next() * limit);
  }
  one<V>(...list: readonly V[]): V {
    return list[this.below(list.length)]!;
  }
  chance(percent: number): boolean {
    return this.below(100) < percent;
  }
  /** Some of them, in any order. */
  some<V>(list: readonly V[], count: number): V[] {
    const left = [...list];
    return Array.from({ length: Math.min(count, left.length) }, () => left.splice(this.below(left.length), 1)[0]!);
  }
}

const PICTURES = ["up", "down", "globe", "photo"].map((name) => `/pictures/${name}.svg`);
const PICTURE = 4;
const LONG = " with all that has belonged to it since the beginning of the records";

/** Tests draw outside of the simulator's page, too. */
const signOf = (key: Source) => (row: Row) =>
  `${globalThis.location?.origin}${PICTURES[String(read(row, key)).length % PICTURES.length]}`;

/** Other looks of an attribute: long names, pictures, further forms, columns of any width. */
function drawAttribute(dice: Dice, attribute: Attribute): Attribute {
  const { id, name, key } = attribute;
  const width = dice.one(undefined, undefined, undefined, 0, 60, 240);
  const [first] = formsOf(attribute);
  const forms: Form[] = [{ ...first!, width }];
  const newForm = (kind: string, source: Source, type?: number): Form => ({
    id: `${id}-${kind}`,
    name,
    source,
    type,
    width,
  });
  if (!first!.type && dice.chance(15)) {
    forms[0]!.source = (row) => `${read(row, key)}${String(read(row, key)).length % 3 === 1 ? LONG : ""}`;
  }
  if (dice.chance(20)) forms.push(newForm("code", (row) => `#${read(row, key)}`.slice(0, 9)));
  if (dice.chance(10)) forms.unshift(newForm("sign", signOf(key), PICTURE));
  return { ...attribute, forms };
}

/** Other looks of a metric: marked values, some that are missing, columns of any width. */
function drawMetric(dice: Dice, metric: Metric): Metric {
  const [low, high] = PICTURES;
  const marks: (Threshold[] | undefined)[] = [
    undefined,
    undefined,
    [{ from: 50, color: "#8fc48a" }],
    [{ below: 20, text: "low" }],
    [
      { below: 50, image: low },
      { from: 70, image: high },
    ],
  ];
  const isSparse = dice.chance(20);
  return {
    ...metric,
    width: dice.one(undefined, undefined, undefined, 0, 60, 240),
    thresholds: dice.one(...marks),
    ...(isSparse && { source: (row) => (Object.values(row).join("").length % 3 ? read(row, metric.source) : null) }),
  };
}

function drawTable(dice: Dice): Table {
  const table = dice.one(population, population, unemployment);
  return {
    rows: table.rows.slice(0, dice.one(1, 5, 30, 150, 700)),
    attributes: table.attributes.map((one) => drawAttribute(dice, one)),
    metrics: dice.some(table.metrics, 3).map((one) => drawMetric(dice, one)),
  };
}

function drawShape(dice: Dice, { attributes, metrics }: Table, isPlain: boolean): Shape {
  const used = dice.some(
    attributes.map(({ id }) => id),
    dice.one(1, 2, 3),
  );
  const columns = isPlain ? used.splice(0, dice.one(0, 0, 1, 1, 2)) : [];
  const shape: Shape = {
    rows: used,
    columns,
    metrics: dice.some(metrics, dice.one(0, 1, 1, 2, 3)).map(({ id }) => id),
    totals: [...used, ...columns].filter(() => dice.chance(25)),
    merged: isPlain && dice.chance(60),
  };
  // Without columns there is nothing but rows to show.
  if (!shape.metrics.length && !used.length) shape.metrics = [metrics[0]!.id];
  if (isPlain && shape.metrics.length && dice.chance(25)) {
    const axis = dice.one(shape.rows, columns);
    axis.splice(dice.one(0, axis.length), 0, METRICS);
  }
  if (dice.chance(40)) shape.block = { first: 1, count: dice.one(10, 31, 50) };
  if (dice.chance(5)) shape.hasNoWidths = true;
  return shape;
}

/** Columns of an interactive grid: some share a place, others are stacked. */
function drawLayout(dice: Dice, { rows, metrics }: Shape, { attributes }: Table) {
  const forms = rows.flatMap((id) => attributes.find((one) => one.id === id)!.forms!).map((_, at) => at);
  const cut = dice.one(1, forms.length);
  const parts = [
    ...[forms.slice(0, cut), forms.slice(cut)].map((part) => ({ forms: part })),
    { metrics: metrics.map((_, at) => at) },
  ].filter((part) => Object.values(part)[0]!.length);
  const isStacked = dice.chance(30);
  return layout(
    parts.map((part) => ({ w: 100 / parts.length, toggles: !isStacked, ...part })),
    { gr: dice.one("0", "1"), bn: dice.one("0", "1") },
  );
}

/** What stands above the grid in its document, and below it. */
export const LINES = ["Above", "Below"] as const;
const line = (k: (typeof LINES)[number], top: number): AuthoredUnit => ({
  k,
  t: T.TEXTFIELD,
  at: [8, top, 344, 20],
  look: { font: "13px Arial" },
  data: { v: k },
});

/** The grid between two lines of text. It has a height, or it is as high as its rows and moves the line below it. */
function drawDocument(dice: Dice, report: SampleReport): AuthoredDocument {
  const { k, title, visName, txi } = report;
  const ttl = dice.chance(50) ? title : undefined;
  const height = dice.one(220, 300, 500);
  const isGrowing = !visName && dice.chance(30);
  const border = !ttl && dice.chance(50) ? { border: "4pt solid #4a6fa5" } : {};
  const unit: AuthoredUnit = {
    k,
    t: visName ? T.QUIBVISUALIZATION : T.GRID,
    at: [8, 36, 344, height],
    look: { ...(ttl && TITLE), ...border, ...(isGrowing && { height: undefined }) },
    defn: { ttl, txi },
    report,
  };
  const part = (name: string, t: number, size: number, units: AuthoredUnit[], defn = {}): AuthoredUnit => ({
    k: name,
    t,
    units: [{ k: `${name}-1`, t: T.SUBSECTION, look: { width: "360px", height: `${size}px` }, defn, units }],
  });
  const sections = isGrowing
    ? [part("growing", T.DETAILS, 60, [line("Above", 8), unit], { vc: true, ck: { [k]: 1 } })]
    : [part("grid", T.DETAILS, height + 44, [line("Above", 8), unit])];
  sections.push(part("end", T.FOOTER, 36, [line("Below", 8)]));
  return { title, layouts: [{ k: "L1", n: "Grid", width: 360, sections }] };
}

/** People count in some of its columns, and may mark rows. */
function addEdits(dice: Dice, report: SampleReport): SampleReport {
  const { table, shape } = report;
  const isCounted = ({ total = "sum" }: Metric) => total === "sum";
  const counted = table.metrics.filter(isCounted).map(({ id }) => id);
  const control = { t: dice.one(1, 12), dt: 1, min: 0, itv: 1, ikn: true };
  const dic = { mtx: Object.fromEntries(counted.map((id) => [id, control])) };
  const actions = Object.fromEntries(counted.map((id) => [id, { bits: EDITABLE }]));
  const metrics = table.metrics.map((one) => (isCounted(one) ? { ...one, thresholds: undefined } : one));
  return {
    ...report,
    table: { ...table, metrics },
    shape: { ...shape, actions },
    txi: { sci: true, tca: dice.one(0, 2), txar: dice.chance(50), dic },
  };
}

export function anyGrid(seed: number): AnyGrid {
  const dice = new Dice(seed);
  const place = dice.one("report", "document", "document", "grid", "gridInDocument");
  const isPlain = place === "report" || place === "document";
  const table = drawTable(dice);
  const shape = drawShape(dice, table, isPlain);
  const plain: SampleReport = {
    k: `any-${seed}`,
    title: `Grid ${seed}`,
    visName: isPlain ? "" : grids.grid.visName,
    table,
    shape,
    grid: {
      lhv: dice.one(0, 1, 2, 3, 3),
      rh: dice.one(undefined, undefined, 24, 60),
      afc: dice.one(undefined, true, false),
      afw: dice.chance(10),
    },
    ...(!isPlain && { vp: drawLayout(dice, shape, table) }),
  };
  const report = place !== "report" && dice.chance(25) ? addEdits(dice, plain) : plain;
  const grid = { ...report, ...(/ocument/.test(place) && { document: drawDocument(dice, report) }) };
  // Drawn last, so that the number stands for the same grid with and without it.
  if (dice.chance(30)) report.shape.hides = ["titles"];
  return grid;
}

/** The same by its key. */
export function drawGrid(key: string): AnyGrid | undefined {
  const [, seed] = /^any-(\d+)$/.exec(key) ?? [];
  return seed ? anyGrid(Number(seed)) : undefined;
}

/** What the app opens to show it. */
export const openingOf = ({ k, visName, document }: AnyGrid) => ({ did: k, st: visName || document ? 14081 : 768 });
