/** Which values the server has calculated anew, where its rows are those that the page shows. */
import { nameRows } from "../../models/grid/rowNames";
import { type GridData, titleIndex } from "../../models/gridData";
import { type Cell, styleOf } from "../rows/cell";

export interface NewValue {
  /** As the page holds it, and as it has come. */
  cell: Cell;
  next: Cell;
}

type Rows = { items?: (Cell | undefined)[] }[];

const headersIn = ({ ghs }: GridData): Rows => (ghs?.rhs?.items ?? []) as Rows;
const valuesIn = ({ gvs }: GridData): Rows => (gvs?.items ?? []) as Rows;

function textOf({ gts }: GridData, cell: Cell): string {
  const element = gts?.row?.[titleIndex(cell) ?? -1]?.es?.[cell.idx ?? -1];
  return `${cell.v ?? cell.n ?? element?.n ?? ""}`;
}

/** The cells of equal rows, side by side; nothing where the rows have others. */
function pair(held: Rows, rows: Rows): NewValue[] | undefined {
  if (held.length !== rows.length) return undefined;
  const pairs: NewValue[] = [];
  for (const [row, { items = [] }] of rows.entries()) {
    const before = held[row]!.items ?? [];
    if (before.length !== items.length) return undefined;
    for (const [at, next] of items.entries()) if (next && before[at]) pairs.push({ cell: before[at], next });
  }
  return pairs;
}

const hasOther = (...[one, other]: [unknown, unknown]) => JSON.stringify(one) !== JSON.stringify(other);

/** The values that differ; nothing when the rows aren't the same, or look otherwise. */
export function findNewValues(held: GridData, data: GridData): NewValue[] | undefined {
  const [before, names] = [nameRows(held), nameRows(data)];
  // Cells name their styles by their places in the list.
  if (!names.size || before.size !== names.size || hasOther(held.css, data.css)) return undefined;
  for (const [row, { id }] of names) if (before.get(row)?.id !== id) return undefined;
  const headers = pair(headersIn(held), headersIn(data));
  const values = pair(valuesIn(held), valuesIn(data));
  const isSame = ({ cell, next }: NewValue) =>
    textOf(held, cell) === textOf(data, next) && styleOf(held, cell) === styleOf(data, next);
  if (!headers?.every(isSame)) return undefined;
  return values?.filter((pair) => !isSame(pair));
}
