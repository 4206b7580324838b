/** A report as its table says it, to be compared with what a person sees of it on the phone. */
import type { ColumnGroup } from "../../src/grid/interactive/columns";
import { formatNumber } from "../reports/language";
import { type Axis, type Line, pivot, TOTAL } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import { formsOf, formText, type Metric } from "../reports/table";

/** The texts of each row and of each column, from the first title to the last value. */
export interface Sheet {
  rows: Set<string>[];
  columns: Set<string>[];
}

/** A cell on the screen, in pixels of the page. A picture counts as its file's name. */
export interface SeenCell {
  text: string;
  left: number;
  top: number;
  right: number;
  bottom: number;
  /** Nothing hides its upper and lower edge, or its left and right one. */
  isWholeRow: boolean;
  isWholeColumn: boolean;
}

const fileOf = (address: string): string => address.split("/").at(-1)!;

const titlesOf = ({ units }: Axis): string[] =>
  units.flatMap(({ attribute }) => (attribute ? formsOf(attribute).map(() => attribute.name) : "Metrics"));

function namesOf({ units }: Axis, { path }: Line, metrics: Metric[]): string[] {
  const total = path.indexOf(TOTAL);
  return units.flatMap(({ attribute, elements }, at) => {
    if (!attribute) return metrics[path[at]!]!.name;
    // The name of a total reaches over the places after it.
    const isTotal = total >= 0 && total <= at;
    return formsOf(attribute).map((form) => (isTotal ? "Total" : formText(form, elements[path[at]!]!.row).n));
  });
}

function valueText({ format, thresholds = [] }: Metric, value?: number): string {
  if (value === undefined) return "";
  const mark = thresholds.find(({ from = -Infinity, below = Infinity }) => value >= from && value < below);
  return mark?.image ? fileOf(mark.image) : (mark?.text ?? formatNumber(value, format));
}

/** The columns that an interactive grid shows: of those that share a place the first, and stacked ones together. */
function shownColumns(columns: string[][], { vp }: SampleReport, headers: number): string[][] {
  const { cgc, ...groups }: Record<string, ColumnGroup> & { cgc: number } = (vp as any).cols.cg;
  const shown = Object.values<ColumnGroup>(groups).map(({ tg, cl, attForms, ...group }) => {
    const places = Array.from({ length: cl }, (_, at) => attForms?.[at]?.idx ?? headers + group[`mix${at}`]);
    return (tg ? places.slice(0, 1) : places).flatMap((place) => columns[place]!);
  });
  // The name of a group of rows stands across all columns.
  return vp!["gr"] === "1" && headers > 1 ? shown.map((column) => [...column, ...columns[0]!]) : shown;
}

export function sheetOf(report: SampleReport): Sheet {
  const { rows, columns, metrics, value } = pivot(report.table, report.shape);
  const valueLines = metrics.length || columns.units.length ? columns.lines : [];
  const names = rows.lines.map((line) => namesOf(rows, line, metrics));
  const headers = valueLines.map((line) => namesOf(columns, line, metrics));
  const values = rows.lines.map((row) =>
    valueLines.map((column) => {
      const metric = metrics[row.metric ?? column.metric ?? 0];
      return metric ? valueText(metric, value(row, column)) : "";
    }),
  );
  const rowTitles = titlesOf(rows);
  const columnTitles = titlesOf(columns);
  const left = rowTitles.map((title, at) => [title, ...names.map((line) => line[at]!)]);
  // The titles of the columns stand over the last names.
  if (!left.length && columns.units.some(({ attribute }) => attribute)) left.push([]);
  left.at(-1)?.push(...columnTitles);
  const all = [...left, ...headers.map((line, at) => [...line, ...values.map((cells) => cells[at]!)])];
  // Beside locked row headers every column has a place of its own.
  const isLaidOut = report.vp && !(Number(report.grid?.lhv) & 1);
  const levels = Math.max(columnTitles.length, 1);
  return {
    rows: [
      ...Array.from({ length: levels }, (_, level) => [
        ...rowTitles,
        ...columnTitles.slice(level, level + 1),
        ...headers.map((line) => line[level] ?? ""),
      ]),
      ...names.map((line, at) => [...line, ...values[at]!]),
    ].map((texts) => new Set(texts)),
    columns: (isLaidOut ? shownColumns(all, report, rowTitles.length) : all).map((texts) => new Set(texts)),
  };
}

/** The cells of a line that a finger draws across, or down, belong to one row, or column. Notes which of them are whole. */
export function compare(
  cells: readonly SeenCell[],
  { rows, columns }: Sheet,
  faults: Set<string>,
  whole: { rows: Set<number>; columns: Set<number> },
): void {
  const find = (lines: Set<string>[], seen: SeenCell[], kind: string): number => {
    const texts = [...new Set(seen.map(({ text }) => text))];
    const found = lines.findLastIndex((line) => texts.every((text) => line.has(text)));
    if (found < 0) faults.add(`in one ${kind}: ${texts.join(" | ")}`);
    return found;
  };
  // What is half hidden reaches below other cells.
  const wholeRows = cells.filter(({ isWholeRow }) => isWholeRow);
  const wholeColumns = cells.filter(({ isWholeColumn }) => isWholeColumn);
  for (const { top, bottom } of wholeRows) {
    const y = (top + bottom) / 2;
    const across = wholeRows.filter((one) => one.top <= y && one.bottom > y);
    whole.rows.add(find(rows, across, "row"));
  }
  for (const { left, right } of wholeColumns) {
    const x = (left + right) / 2;
    const down = wholeColumns.filter((one) => one.left <= x && one.right > x);
    whole.columns.add(find(columns, down, "column"));
  }
}

/** Runs in the page: moves all that scrolls to its start or its end, waits until it rests, and answers what is seen. */
export async function lookAt([x, y]: readonly [x: boolean, y: boolean]): Promise<SeenCell[]> {
  const page = window as any;
  const range = document.createRange();
  let isWaiting = false;
  const readCell = (td: HTMLElement): SeenCell | undefined => {
    const { left, top, right, bottom } = td.getBoundingClientRect();
    if (right <= 0 || bottom <= 0 || left >= innerWidth || top >= innerHeight) return undefined;
    const image = td.querySelector("img");
    const address = image?.src ?? /url\("([^"]+)/.exec(td.style.backgroundImage)?.[1];
    const text = (td.textContent ?? "").trim() || address?.split("/").at(-1);
    if (image) range.selectNode(image);
    else range.selectNodeContents(td);
    const box = text && (image || !address) ? range.getBoundingClientRect() : { left, top, right, bottom };
    const [middle, center] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2];
    const isSeen = (...point: [number, number]) => td.contains(document.elementFromPoint(...point));
    // It stands for many rows.
    isWaiting ||= td.className === "xtab-to-come" && isSeen(Math.max(left, 0) + 2, Math.min(bottom, innerHeight) - 2);
    if (!text || !isSeen(middle, center)) return undefined;
    const isWholeRow = isSeen(middle, top + 2) && isSeen(middle, bottom - 2);
    const isWholeColumn = isSeen(left + 2, center) && isSeen(right - 2, center);
    return { text, left, top, right, bottom, isWholeRow, isWholeColumn };
  };
  for (const one of Object.values<any>(page.zorvquib.all)) {
    if (!one.scrollEl?.isConnected || !one.offset) continue;
    one.scrollTo(x ? one.offset.x?.end : 0, y ? one.offset.y?.end : 0);
    // As a finger that leaves there.
    one.scrollEnd({ delta: { x: 0, y: 0 } });
  }
  let cells: SeenCell[] = [];
  const end = Date.now() + 5000;
  for (let calm = 0, before = ""; calm < 4 && Date.now() < end; ) {
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    isWaiting = page.parent.phone.server.waiting.size > 0;
    const tds = document.querySelectorAll<HTMLElement>(".zorvquib-XtabZone td");
    cells = Array.from(tds, readCell).filter((one) => !!one);
    const now = JSON.stringify(cells);
    calm = now === before && !isWaiting ? calm + 1 : 0;
    before = now;
  }
  return cells;
}
