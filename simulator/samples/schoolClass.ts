/** The tests of a school's class, of which one is on show, beside what the server calculates. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredLayout } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleReport } from "../reports/SampleReport";
import type { Metric, Table } from "../reports/table";
import { buttons, newLayout, TITLE } from "./forms";
import { grids, layout } from "./grids";

/**
 * The position of a name is the pupil's id, from which the marks are worked out.
 */
const PUPILS = "Ada,Ben,Clara,David,Emil,Fanny,Greta,Hugo,Ida,Jonas,Karla,Leo,Mia,Noah,Olga,Paul,Rosa,Simon".split(",");
/**
 * Each entry is at once a field of the rows, the id of a metric and the key of a control. Another
 * test needs a mark in newClass and moves the average's index in the layout below.
 */
const TESTS = ["first", "second", "third"];

/**
 * Marks between the two limits get no colour. The first test runs from 6 for Ada to 17 for Leo, so
 * it shows all three cases.
 */
const MARKED = [
  { below: 8, color: "#f3c1b6" },
  { from: 16, color: "#bfe3c6" },
];
const average: Metric = {
  id: "average",
  name: "Average",
  // Ada has 6, 7 and 10, which gives 7.67. A field that is missing would turn the average into
  // NaN.
  source: (row) => TESTS.reduce((sum, id) => sum + Number(row[id]), 0) / TESTS.length,
  total: "avg",
  format: "0.00",
  thresholds: MARKED,
};

/** Those with a width below 0 are hidden. */
const newClass = (widths: number[] = []): Table => ({
  rows: PUPILS.map((name, id) => ({ id, name, first: 6 + (id % 12), second: 7 + ((id * 5) % 11), third: 10 })),
  attributes: [{ id: "pupil", name: "Pupil", key: "id", forms: [{ id: "name", name: "Pupil", source: "name" }] }],
  metrics: [
    ...TESTS.map((id, at) => ({
      id,
      name: `Test ${at + 1}`,
      source: id,
      total: "avg" as const,
      format: "0.0",
      width: widths[at],
      thresholds: MARKED,
    })),
    average,
  ],
});

/** Of twenty points, in halves. */
const points = { t: 12, dt: 6, min: 0, max: 20, itv: 0.5, ikn: true };
/**
 * The average has no control, as it follows from the tests.
 */
const txi = { sci: true, tca: 0, txar: true, dic: { mtx: Object.fromEntries(TESTS.map((id) => [id, points])) } };

/**
 * Whether vp is given decides everything else: with it the report is a visualization whose columns
 * take turns, without it a plain grid with merged cells and totals.
 */
function list(k: string, ttl: string, table: Table, vp?: SampleReport["vp"]): AuthoredLayout {
  // Spreading false adds nothing, so totals and vp are absent altogether where they don't apply.
  const report: SampleReport = {
    k: `class-${k}`,
    title: ttl,
    visName: vp ? grids.grid.visName : "",
    table,
    shape: {
      rows: ["pupil"],
      metrics: [...TESTS, average.id],
      merged: !vp,
      actions: Object.fromEntries(TESTS.map((id) => [id, { bits: EDITABLE }])),
      ...(!vp && { totals: ["pupil"], hasPlainTotals: true }),
    },
    txi,
    grid: { lhv: 2 },
    ...(vp && { vp }),
  };
  // This must follow the same test as visName above, or unit and report would disagree on their
  // kind.
  const t = vp ? T.QUIBVISUALIZATION : T.GRID;
  return newLayout(k, ttl, [
    ...buttons(k, [report.k]),
    { k: report.k, t, at: [8, 60, 344, 520], look: TITLE, defn: { ttl, txi }, report },
  ]);
}

/**
 * Metrics 0 to 2 are the tests and 3 is the average, and the widths add up to 100. In the second
 * layout the negative widths hide the first two tests. Each call of newClass makes rows of its
 * own.
 */
export const schoolClass: AuthoredDocument = {
  title: "Tests of a class",
  layouts: [
    list(
      "turns",
      "One test at a time",
      newClass(),
      layout([
        { w: 30, forms: [0], toggles: true },
        { w: 42, metrics: [0, 1, 2], toggles: true },
        { w: 28, metrics: [3], toggles: true },
      ]),
    ),
    list("last", "The last test", newClass([-1, -1, 130])),
  ],
};
