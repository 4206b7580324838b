/** A report as its table says it, to be compared with what a person sees of it on the phone. */
import type { ColumnGroup } from "../../src/grid/interactive/columns";
import { formatNumber } from "../reports/language";
import { type Axis, type Line, pivot, type Shape, TOTAL } from "../reports/pivot";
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

/** Where people type a number, its thousands may stand together. */
const toPlain = (text: string): string => text.replace(/(?<=\d),(?=\d{3})/g, "");
const toSet = (texts: string[]) => new Set(texts.map(toPlain));
const PICTURE = 4;
const fileOf = (address: string): string => address.split("/").at(-1)!;

const titlesOf = ({ units }: Axis): string[] =>
  units.flatMap(({ attribute }) => (attribute ? formsOf(attribute).map(() => attribute.name) : "Metrics"));

function namesOf({ units }: Axis, { path }: Line, metrics: Metric[]): string[] {
  const total = path.indexOf(TOTAL);
  return units.flatMap(({ attribute, elements }, at) => {
    if (!attribute) return metrics[path[at]!]!.name;
    // The name of a total reaches over the places after it.
    const isTotal = total >= 0 && total <= at;
    return formsOf(attribute).map((form) => {
      const text = isTotal ? "Total" : formText(form, elements[path[at]!]!.row).n;
      return form.type === PICTURE ? fileOf(text) : text;
    });
  });
}

function valueText({ id, format, thresholds = [] }: Metric, { actions }: Shape, value?: number): string {
  // Whoever counts begins with 0.
  if (actions?.[id]) return String(value ?? 0);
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
      return metric ? valueText(metric, report.shape, value(row, column)) : "";
    }),
  );
  const rowTitles = titlesOf(rows);
  const columnTitles = titlesOf(columns);
  const left = rowTitles.map((title, at) => [title, ...names.map((line) => line[at]!)]);
  // The titles of the columns stand over the last names.
  if (!left.length && columns.units.some(({ attribute }) => attribute)) left.push([]);
  const last = rows.units.at(-1)?.attribute;
  for (const column of left.slice(last ? -formsOf(last).length : -1)) column.push(...columnTitles);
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
    ].map(toSet),
    columns: (isLaidOut ? shownColumns(all, report, rowTitles.length) : all).map(toSet),
  };
}

/** What stands in one line across the screen belongs to one row, and what stands in one line down to one column. */
export function compare(
  cells: readonly SeenCell[],
  { rows, columns }: Sheet,
  faults: Set<string>,
  whole: { rows: Set<number>; columns: Set<number> },
): void {
  const find = (lines: Set<string>[], seen: SeenCell[], kind: string): number => {
    const texts = [...toSet(seen.map(({ text }) => text))];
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

/**
 * Runs in the page: moves all that scrolls to a share of its way, waits until it rests, and answers what is seen of the grid,
 * and which units of the document with these keys.
 */
export async function lookAt([x, y, ...keys]: readonly [x: number, y: number, ...keys: string[]]): Promise<{
  cells: SeenCell[];
  beside: string[];
}> {
  const page = window as any;
  const range = document.createRange();
  let isWaiting = false;
  const readCell = (td: HTMLElement): SeenCell | undefined => {
    const { left, top, right, bottom } = td.getBoundingClientRect();
    if (right <= 0 || bottom <= 0 || left >= innerWidth || top >= innerHeight) return undefined;
    const isSeen = (...point: [number, number]) => td.contains(document.elementFromPoint(...point));
    const seenMiddle = (start: number, end: number, size: number) => (Math.max(start, 0) + Math.min(end, size)) / 2;
    // It stands for many rows.
    isWaiting ||=
      td.className === "xtab-to-come" &&
      isSeen(seenMiddle(left, right, innerWidth), seenMiddle(top, bottom, innerHeight));
    const inside = td.querySelector<HTMLImageElement | HTMLInputElement>("img, input[type=text]");
    const text = inside instanceof HTMLImageElement ? inside.src.split("/").at(-1) : inside?.value;
    const shown = text ?? (td.textContent ?? "").trim();
    if (!shown) return undefined;
    range.selectNodeContents(td);
    const box = (inside ?? range).getBoundingClientRect();
    if (box.left >= right || box.right <= left) return undefined;
    const middle = (Math.max(box.left, left) + Math.min(box.right, right)) / 2;
    const center = (Math.max(box.top, top) + Math.min(box.bottom, bottom)) / 2;
    if (!isSeen(middle, center)) return undefined;
    const isWholeRow = isSeen(middle, top + 2) && isSeen(middle, bottom - 2);
    // One that is wider than the room beside the row headers can only be brought to its end.
    const start = td.closest(".xtab-br, .xtab-tr")?.getBoundingClientRect().left ?? 0;
    const room = td.closest(".zorvquib-Xtab-content")!.getBoundingClientRect().right - Math.max(start, 0);
    const isWholeColumn = (isSeen(left + 2, center) || right - left > 0.9 * room) && isSeen(right - 2, center);
    return { text: shown, left: Math.max(left, start), top, right, bottom, isWholeRow, isWholeColumn };
  };
  /** Rows that arrive may move the end further away. */
  const move = () => {
    for (const one of Object.values<any>(page.zorvquib.all)) {
      if (!one.scrollEl?.isConnected || !one.offset) continue;
      const to = { x: Math.round(x * (one.offset.x?.end ?? 0)), y: Math.round(y * (one.offset.y?.end ?? 0)) };
      const { x: left = 0, y: top = 0 } = one.origin ?? {};
      // The ends may lie between two pixels.
      if (Math.hypot(left - to.x, top - to.y) < 2) continue;
      one.scrollTo(to.x, to.y);
      // As a finger that leaves there.
      one.scrollEnd({ delta: { x: 0, y: 0 } });
    }
  };
  let cells: SeenCell[] = [];
  const end = Date.now() + 5000;
  // Some things begin only after a few frames.
  for (let calm = 0, before = ""; calm < 6 && Date.now() < end; ) {
    move();
    await new Promise(requestAnimationFrame);
    isWaiting = page.parent.phone.server.waiting.size > 0;
    const tds = document.querySelectorAll<HTMLElement>(".zorvquib-XtabZone :is(td[r], .xtab-to-come)");
    cells = Array.from(tds, readCell).filter((one) => !!one);
    const now = JSON.stringify(cells);
    calm = now === before && !isWaiting ? calm + 1 : 0;
    before = now;
  }
  const beside = keys.filter((key) => {
    const node = document.querySelector(`[k="${key}"]`);
    if (!node) return false;
    const { left, top, bottom } = node.getBoundingClientRect();
    return [top + 2, bottom - 2].every((edge) => node.contains(document.elementFromPoint(left + 2, edge)));
  });
  return { cells, beside };
}
