/** Writes selected cells as a table of texts, which the platform's copy command takes from a hidden field. */
import { isMetricsTitle } from "../../models/grid/cells";
import type { GridTitle } from "../../models/gridData";
import { COLUMNS, type XtabCell } from "../../models/xtab/cell";

const FIELD_ID = "_xtabSelectionsHiddenField";

export interface CopiedCell {
  td: HTMLElement;
  cell: XtabCell;
  title?: GridTitle;
}

const isMetric = ({ mix }: XtabCell) => mix !== undefined;

/** A unit or metric names the row or the column in which its cells stand. */
function labelsRow({ cell, title }: CopiedCell, rowTitles: readonly GridTitle[]): boolean {
  if (isMetric(cell)) return rowTitles.some(isMetricsTitle);
  return Number(cell.axis) === COLUMNS && !!title && !isMetricsTitle(title);
}

const labelOf = ({ cell, title }: CopiedCell): string =>
  (isMetric(cell) ? title?.es?.[Number(cell.mix)]?.n : title?.n) ?? "";

const sorted = (places: Iterable<number>): number[] => [...new Set(places)].sort((a, b) => a - b);

/** Tabs end the fields and line feeds the rows. A single cell is its text alone. */
export function buildCopyText(cells: readonly CopiedCell[], rowTitles: readonly GridTitle[]): string {
  if (cells.length === 1) return cells[0]!.td.textContent;
  const texts = new Map<string, string>();
  const rowLabels = new Map<number, string>();
  const columnLabels = new Map<number, string>();
  for (const copied of cells) {
    const { offsetLeft: x, offsetTop: y, textContent } = copied.td;
    texts.set(`${x},${y}`, textContent);
    if (labelsRow(copied, rowTitles)) rowLabels.set(y, labelOf(copied));
    else columnLabels.set(x, labelOf(copied));
  }
  const columns = sorted(cells.map(({ td }) => td.offsetLeft));
  const rows = sorted(cells.map(({ td }) => td.offsetTop));
  const line = (label: string, fields: string[]) =>
    `${rowLabels.size ? `${label}\t` : ""}${fields.map((field) => `${field}\t`).join("")}\n`;
  const head = columnLabels.size
    ? line(
        "",
        columns.map((x) => columnLabels.get(x) ?? ""),
      )
    : rowLabels.size
      ? "\t"
      : "";
  return (
    head +
    rows
      .map((y) =>
        line(
          rowLabels.get(y) ?? "",
          columns.map((x) => texts.get(`${x},${y}`) ?? ""),
        ),
      )
      .join("")
  );
}

/** Selects the text in the page's hidden field. */
export function offerForCopy(text: string): void {
  let field = document.getElementById(FIELD_ID) as HTMLTextAreaElement | null;
  if (!field) {
    field = document.createElement("textarea");
    field.id = FIELD_ID;
    field.style.cssText = "position:absolute;top:0;width:0;height:0;opacity:0";
    document.body.append(field);
  }
  field.value = text;
  field.focus({ preventScroll: true });
  field.select();
}
