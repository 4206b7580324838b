/** Writes a report as grid data, the way the server does. */
import {
  type CellPosition,
  type GridData,
  type GridTitle,
  type HeaderCell,
  OBJECT_TYPE,
  type UnitInfo,
  type ValueCell,
} from "../../src/models/gridData";
import { formatNumber } from "./language";
import { type Axis, type Line, type Pivot, pivot, type Shape, TOTAL } from "./pivot";
import { formsOf, type Metric, type Table, type Threshold } from "./table";
import { actionBits, layOut, type Slot, STYLE } from "./titles";

const STYLE_NAMES = [
  "xtab-td report-header",
  "xtab-td report-value",
  "xtab-td report-total",
  "xtab-td report-header hl",
  "xtab-td report-value hl",
  "xtab-td report-header report-figure",
];
const PICTURE = 4;
/** The bit of actions on cells that can be edited. */
export const EDITABLE = 32;
const LOCKED = 1;
const COLOR = 2;

/** Pixels of a column of values. */
const LEAST_WIDTH = 100;
/** Pixels of a cell with so many letters. */
const widthOf = (letters: number) => 18 + 7 * letters;

/** The column is as wide as its content when it has no width. */
const toColumn = (width: number) => ({ w: width ? `${Math.max(width, 0)}px` : "" });

/** Pixels of the widest text, within reason. */
function widthFor({ n, es = [] }: GridTitle, most: number): number {
  const letters = es.reduce((longest, { n: text }) => Math.max(longest, text.length), n.length);
  return Math.min(Math.max(widthOf(letters), 70), most);
}

const fits = ({ from = Number.NEGATIVE_INFINITY, below = Number.POSITIVE_INFINITY }: Threshold, value: number) =>
  value >= from && value < below;

/** The range of each metric, worked out once for all blocks of a report. */
const rangesOf = new WeakMap<Pivot, { min: number; max: number }[]>();
/** The same for the widths of the row headers. */
const widthsOf = new WeakMap<Pivot, number[]>();

class GridWriter {
  private readonly pivot: Pivot;
  private readonly metrics: Metric[];
  /** The rows to deliver. */
  private readonly lines: Line[];
  /** For each unit of the rows: the elements of these rows, and where each of them stands among the title's. */
  private readonly used: Map<number, number>[];
  private readonly down: ReturnType<typeof layOut>;
  private readonly across: ReturnType<typeof layOut>;
  /** The thresholds of all metrics in one row: their place gives their style and their fill colour. */
  private readonly thresholds: Threshold[];
  /** Those that hold somewhere: a block of rows brings no other styles. */
  private readonly held = new Set<Threshold>();
  /** The rows have no attributes: an empty header lies under the columns' titles. */
  private readonly isUntitled: boolean;

  constructor(
    private readonly table: Table,
    private readonly shape: Shape,
  ) {
    this.pivot = pivot(table, shape);
    this.metrics = this.pivot.metrics;
    const { units, lines } = this.pivot.rows;
    const { first, count } = shape.block ?? { first: 1, count: lines.length };
    this.lines = lines.slice(first - 1, first - 1 + count);
    this.used = units.map(({ elements }, unit) => {
      const all = shape.block ? new Set(this.lines.map(({ path }) => path[unit]!)) : elements.keys();
      const own = [...all].filter((index) => index !== TOTAL).sort((a, b) => a - b);
      return new Map(own.map((index, at) => [index, at]));
    });
    const ownUnits = units.map((unit, at) => ({
      ...unit,
      elements: [...this.used[at]!.keys()].flatMap((index) => unit.elements[index] ?? []),
    }));
    this.down = layOut({ units: ownUnits, lines }, table, shape, this.metrics);
    this.across = layOut(this.pivot.columns, table, shape, this.metrics);
    this.thresholds = this.metrics.flatMap(({ thresholds = [] }) => thresholds);
    const hasTitles = this.across.titles.some(({ otp }) => otp !== OBJECT_TYPE.metricsTitle);
    this.isUntitled = !shape.formCells && !this.down.titles.length && hasTitles;
  }

  write(): GridData {
    const { rows, columns } = this.pivot;
    const { lines } = this;
    const { first, count } = this.shape.block ?? { first: 1, count: rows.lines.length };
    const { headers, innermost } = this.rowHeaders(lines);
    const columnHeaders = this.columnHeaders(columns.lines);
    const values = this.metrics.length ? this.values(lines, innermost, columnHeaders) : [];
    lines.forEach((line, at) => {
      if (!this.isLocked(line)) return;
      for (const cell of [...headers[at]!.items, ...(values[at]?.items ?? [])]) Object.assign(cell, { tav: LOCKED });
    });
    const metricWidths = this.metrics.map(({ name, format, width }, at) => {
      if (width !== undefined) return width;
      const { min, max } = this.ranges()[at]!;
      const letters = Math.max(name.length, ...[min, max].map((value) => formatNumber(value, format).length));
      return Math.max(widthOf(letters), LEAST_WIDTH);
    });
    const widest = metricWidths.length ? Math.max(...metricWidths) : LEAST_WIDTH;
    const { hasNoWidths, hides = [] } = this.shape;
    const columnWidths = hasNoWidths
      ? undefined
      : columns.lines.map(({ metric }) => toColumn(metric === undefined ? widest : metricWidths[metric]!));
    const rowWidths = hasNoWidths ? undefined : this.rowWidths().map(toColumn);
    // The titles of the rows stand beside all column headers; those of the last attribute lie under the columns' titles.
    const { titles } = this.down;
    for (const title of titles.slice(0, -(titles.at(-1)?.fix ?? 1))) title.rs = this.across.titles.length || 1;
    return {
      gts: {
        row: this.down.titles,
        col: this.across.titles,
        show: !hides.includes("titles"),
        cws: rowWidths,
        rowSubPos: 1,
        colSubPos: 1,
        ...(!this.shape.formCells && { rec: true }),
      },
      ghs: {
        rhs: { items: headers, show: !hides.includes("rows"), cws: rowWidths },
        chs: columnHeaders.length
          ? { items: columnHeaders, show: !hides.includes("columns"), cws: columnWidths }
          : { show: false },
      },
      gvs: this.metrics.length ? { items: values, show: true, cws: columnWidths } : {},
      gsi: this.sizes(),
      ...this.styles(),
      ...(this.shape.block && {
        rw: {
          row: { bb: first, bc: count, tc: rows.lines.length },
          col: { bb: 1, bc: columns.lines.length, tc: columns.lines.length },
          wsr: first - 1,
          wmr: lines.length,
          tr: rows.lines.length,
        },
      }),
      ...(!rows.lines.length && { eg: "No data returned for this report." }),
    };
  }

  private isLocked({ path }: Line): boolean {
    return this.pivot.rows.units.some(({ attribute, elements }, unit) =>
      this.shape.actions?.[attribute?.id ?? ""]?.locked?.includes(elements[path[unit]!]?.id ?? ""),
    );
  }

  /** The header rows, and for each the position of its innermost cell that is not empty. */
  private rowHeaders(lines: Line[]) {
    const { slots } = this.down;
    const { merged, block, actions = {} } = this.shape;
    const isEdited = Object.values(actions).some(({ bits = 0 }) => bits & EDITABLE);
    const first = (block?.first ?? 1) - 1;
    /** What each slot shows at the moment, and where it stands. */
    const open: { cell: HeaderCell; at: CellPosition }[] = [];
    const innermost: CellPosition[] = [];
    const headers = lines.map((line, ri) => {
      const previous = merged ? lines[ri - 1]?.path : undefined;
      const changed = previous ? line.path.findIndex((index, level) => index !== previous[level]) : 0;
      const items: HeaderCell[] = [];
      slots.forEach((slot, position) => {
        if (slot.unit < changed) {
          const { cell } = open[position]!;
          cell.rs = (cell.rs ?? 1) + 1;
          return;
        }
        const cell = this.headerCell(slot, line, this.pivot.rows);
        // Edits name the row.
        if (isEdited) cell.o = first + ri;
        if (merged && cell.idx < 0) {
          // The total's label reaches over the places after it.
          const label = items.at(-1)!;
          label.cs = (label.cs ?? 1) + 1;
          open[position] = { cell, at: open[position - 1]!.at };
          return;
        }
        if (slot.parent !== undefined) cell.pi = open[slot.parent]!.at;
        const at = { ri, ci: items.length };
        open[position] = { cell, at };
        items.push(cell);
        if (cell.idx >= 0) innermost[ri] = at;
      });
      if (this.isUntitled) items.push({ idx: -1, cni: STYLE.header });
      return { items };
    });
    return { headers, innermost };
  }

  /** One row for each title, one cell for each value column: column headers are not merged. */
  private columnHeaders(lines: Line[]) {
    return this.across.slots.map((slot) => ({
      items: lines.map((line, ci): HeaderCell => {
        const cell = this.headerCell(slot, line, this.pivot.columns);
        if (cell.cni === STYLE.header) cell.cni = STYLE.figureHeader;
        return slot.parent === undefined ? cell : { ...cell, pi: { ri: slot.parent, ci } };
      }),
    }));
  }

  private headerCell({ unit, title, tui, form, forms }: Slot, { path }: Line, { units, lines }: Axis): HeaderCell {
    const { actions = {}, formCells } = this.shape;
    const { attribute, elements } = units[unit]!;
    const index = path[unit]!;
    const cell: HeaderCell = { idx: index, ui: unit, cni: STYLE.header };
    // The unit tells the title, too, as long as no unit before it has several.
    if (tui !== unit) cell.tui = tui;
    if (!attribute)
      return { ...cell, o: index, mix: index, at: actionBits({ ...actions[this.metrics[index]!.id], bits: 0 }) };

    const totalAt = path.indexOf(TOTAL);
    if (index === TOTAL) {
      const isLabel = totalAt === unit && form === 0;
      return {
        ...cell,
        idx: isLabel ? title.es!.length - 1 : -1,
        otr: 1,
        etk: -1,
        stt: isLabel ? 1 : 2,
      };
    }
    const { selected, links } = actions[attribute.id] ?? {};
    const place = lines === this.pivot.rows.lines ? this.used[unit]!.get(index)! : index;
    return {
      ...cell,
      ...(links && { cni: STYLE.linkedHeader }),
      idx: formCells ? place * forms + form : place,
      o: index,
      at: actionBits(actions[attribute.id]),
      ...(forms > 1 && { fi: form }),
      ...(totalAt >= 0 && { stt: 2 }),
      ...(selected?.includes(elements[index]!.id) && { cet: attribute.id }),
    };
  }

  private values(lines: Line[], innermost: CellPosition[], headers: { items: HeaderCell[] }[]) {
    const columns = this.pivot.columns.lines;
    const tops = columns.map((_, ci): CellPosition | undefined => {
      const ri = headers.findLastIndex(({ items }) => items[ci]!.idx >= 0);
      return ri < 0 ? undefined : { ri, ci };
    });
    return lines.map((line, ri) => ({
      items: columns.map((column, ci) => {
        const mix = line.metric ?? column.metric ?? 0;
        const cell = this.valueCell(this.pivot.value(line, column), mix);
        cell.pi = { left: innermost[ri], top: tops[ci] };
        if (line.path.includes(TOTAL)) cell.cni = STYLE.total;
        if (this.shape.hasPlainTotals && [...line.path, ...column.path].includes(TOTAL)) delete cell.at;
        const { locksFrom = Number.POSITIVE_INFINITY } = this.shape.actions?.[this.metrics[mix]!.id] ?? {};
        if (Number(cell.rv || 0) >= locksFrom) Object.assign(cell, { tav: LOCKED });
        // Readers take the format from the first row.
        if (ri === 0) cell.nfs = cell.formatstring = this.metrics[mix]!.format;
        return cell;
      }),
    }));
  }

  private valueCell(value: number | undefined, mix: number): ValueCell {
    const { format, thresholds = [], id } = this.metrics[mix]!;
    const cell: ValueCell = { v: "", rv: "", cni: STYLE.value, mix };
    const at = actionBits(this.shape.actions?.[id]);
    if (at) cell.at = at;
    if (this.shape.actions?.[id]?.links) cell.cni = STYLE.linkedValue;
    if (value === undefined) return cell;
    cell.v = formatNumber(value, format);
    cell.rv = String(value);
    const ti = thresholds.findIndex((threshold) => fits(threshold, value));
    if (ti < 0) return cell;
    const { image: path, text } = thresholds[ti]!;
    // The app would look for it on the server of its project.
    const image = path && location.origin + path;
    const ci = this.thresholds.indexOf(thresholds[ti]!);
    this.held.add(thresholds[ti]!);
    const marked = { ...cell, ti, ty: image ? PICTURE : COLOR, ci };
    if (this.shape.formCells) return marked;
    // A grid shows what the threshold says; charts look it up.
    return { ...marked, cni: STYLE_NAMES.length + ci, v: image ?? text ?? cell.v, ...(image && { ts: PICTURE }) };
  }

  private styles(): Pick<GridData, "css" | "headercni" | "valuecni" | "th" | "fc" | "nf" | "xtabStyles"> {
    const styleName = (at: number) => `report-threshold-${at}`;
    const th = this.metrics.map(({ thresholds = [] }) =>
      thresholds.map((threshold) => ({
        n: threshold.text ?? threshold.image,
        cni: STYLE_NAMES.length + this.thresholds.indexOf(threshold),
        udbg: threshold.color ? 1 : 0,
        fillclr: threshold.color,
      })),
    );
    return {
      css: [...STYLE_NAMES, ...this.thresholds.map((_, at) => `xtab-td report-threshold ${styleName(at)}`)].map(
        (n) => ({ n }),
      ),
      headercni: STYLE.header,
      valuecni: STYLE.value,
      th: Object.fromEntries(Object.entries(th).filter(([, list]) => list.length)),
      fc: this.thresholds.map(({ color = "" }) => ({ n: color })),
      nf: this.metrics.map(({ format }) => ({ nfs: format })),
      xtabStyles: [
        ".report-value,.report-threshold,.report-total,.report-figure{text-align:right}",
        this.shape.letters ? `.report-header,.report-value{color:${this.shape.letters}}` : "",
        ...this.thresholds.map((threshold, at) => {
          const isNeeded = threshold.color && (!this.shape.block || this.held.has(threshold));
          const letters = threshold.isFillOnly ? "" : ";color:#1c2126";
          return isNeeded ? `.${styleName(at)}{background-color:${threshold.color}${letters}}` : "";
        }),
      ].join(""),
    };
  }

  private sizes(): GridData["gsi"] {
    const { rows, columns } = this.pivot;
    const ranges = this.ranges();
    const unitsOf = ({ units }: Axis): UnitInfo[] =>
      units.flatMap(({ attribute }) =>
        attribute ? [{ did: attribute.id, n: attribute.name, t: OBJECT_TYPE.attribute }] : [],
      );
    return {
      rows: unitsOf(rows),
      cols: unitsOf(columns),
      mx: this.metrics.map(({ id, name }, at) => ({ did: id, n: name, t: OBJECT_TYPE.metric, ...ranges[at] })),
      prop: { cols: { mg: "-1" } },
    };
  }

  /** The columns have room for the names of all blocks. */
  private rowWidths(): number[] {
    const { pivot, shape, table, metrics } = this;
    const known = widthsOf.get(pivot);
    if (known) return known;
    const { slots } = shape.block ? layOut(pivot.rows, table, shape, metrics) : this.down;
    const widths = slots.map(({ unit, title, form }) => {
      const { attribute } = pivot.rows.units[unit]!;
      const width = attribute && formsOf(attribute)[form]!.width;
      return width ?? widthFor(title, slots.length > 1 ? 116 : 200);
    });
    if (this.isUntitled) widths.push(Math.max(...this.across.titles.map(({ n }) => widthFor({ n }, 200))));
    widthsOf.set(pivot, widths);
    return widths;
  }

  private ranges() {
    let ranges = rangesOf.get(this.pivot);
    if (!ranges) rangesOf.set(this.pivot, (ranges = this.findRanges()));
    return ranges;
  }

  private findRanges() {
    const { rows, columns, value } = this.pivot;
    const ranges = this.metrics.map(() => ({ min: Number.POSITIVE_INFINITY, max: Number.NEGATIVE_INFINITY }));
    const parts = (lines: Line[]) => lines.filter(({ path }) => !path.includes(TOTAL));
    const columnParts = parts(columns.lines);
    for (const line of parts(rows.lines)) {
      for (const column of columnParts) {
        const range = ranges[line.metric ?? column.metric ?? 0];
        const found = value(line, column);
        if (!range || found === undefined) continue;
        range.min = Math.min(range.min, found);
        range.max = Math.max(range.max, found);
      }
    }
    return ranges;
  }
}

/**
 * The report as grid data. Add what belongs to the place where it is shown: `k`, `mid`, `visName`, `vp`. A block holds
 * its rows as a grid of its own: nothing spans into it from the rows before.
 */
export const gridData = (table: Table, shape: Shape): GridData => new GridWriter(table, shape).write();
