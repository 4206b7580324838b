/** Writes a report in the style that the time series reads: its rows are points, each value column is a line. */
import { BFTP } from "../../src/core/locale/exprCodes";
import type { GridData, GridTitle } from "../../src/models/gridData";
import { formatNumber } from "./language";
import { pivot, type Shape } from "./pivot";
import { formsOf, formText, type Table } from "./table";
import { layOut } from "./titles";

const level = ({ n, id, es = [], sc, lm, at }: GridTitle) => ({
  n,
  id,
  es: es.map((element) => element.n),
  eid: es.map((element) => element.id),
  sc,
  lm,
  at,
});

export function seriesData(table: Table, shape: Shape) {
  const { rows, columns, metrics, value } = pivot(table, { ...shape, totals: [] });
  const titlesOf = (axis: typeof rows) =>
    layOut(axis, table, { ...shape, totals: [] }, metrics).titles.filter(({ fix = 1 }) => fix === 1);
  const columnLevels = titlesOf(columns);
  const metricLevel = columnLevels.pop()!;
  const pointsPer = (depth: number) => rows.lines.length / new Set(rows.lines.map(({ path }) => path[depth])).size;

  const innermost = rows.units.at(-1)!;
  const [form] = formsOf(innermost.attribute!);
  const points = innermost.elements.map(({ row }) => formText(form!, row));
  return {
    /** One value for each point: its text, or the serial day of a date (`tp` "8"). */
    categories: {
      items: rows.lines
        .map(({ path }) => points[path.at(-1)!]!)
        .map(({ n, rv }) => (form!.type === BFTP.DATE ? rv! : n)),
      tn: innermost.attribute!.name,
      tp: form!.type === undefined ? undefined : String(form!.type),
    },
    mtrcs: { items: metrics.map(({ name }) => name) },
    /** The lines: formatted and raw values, and the line's element in each level of the column headers. */
    series: columns.lines.map((column) => {
      const found = rows.lines.map((row) => value(row, column));
      const { format } = metrics[column.metric!]!;
      return {
        v: found.map((one) => (one === undefined ? "" : formatNumber(one, format))),
        rv: found.map((one) => (one === undefined ? "" : String(one))),
        hi: column.path,
      };
    }),
    /** Attributes, then the metrics. */
    colHeaders: [
      ...columnLevels.map(level),
      {
        ...level(metricLevel),
        items: metrics.map(({ id, name, format }) => ({ n: name, id, f: format, cs: 1, ds: "." })),
      },
    ],
    /** `l` is the number of points that an element spans. */
    rowHeaders: titlesOf(rows).map((title, depth) => ({
      ...level(title),
      l: depth === rows.units.length - 1 ? 1 : Math.round(pointsPer(depth)),
    })),
    /** For each point its element in each level of the row headers. */
    ri: rows.lines.map(({ path }) => path),
  } satisfies GridData & Record<string, unknown>;
}
