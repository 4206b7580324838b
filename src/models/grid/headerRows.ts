/** The row headers of grid data as charts and maps read them: each row has a cell in every place. */
import { type GridData, type HeaderCell, type TitleForm, titleIndex } from "../gridData";

/** Where the cells of a row title stand in a full row: one for each form that it shows, or one without forms. */
export interface TitlePlace {
  forms: readonly TitleForm[];
  first: number;
  cells: number;
}

/** Whether the cell stands for several elements. Charts and maps leave out such rows, or work them out themselves. */
export const isSubtotal = ({ etk }: HeaderCell): boolean => Number(etk) < 0;

const cellsOf = (forms: readonly unknown[] = []): number => Math.max(forms.length, 1);
const widthOf = (cells: readonly HeaderCell[]): number => cells.reduce((sum, { cs }) => sum + (Number(cs) || 1), 0);

/**
 * The places of all row titles. Charts mostly get one title for all forms of an attribute. Grid data for crosstabs has a
 * title for every form, and each lists all forms of its attribute.
 */
export function findTitlePlaces({ gts, ghs }: GridData): TitlePlace[] {
  const titles = gts?.row ?? [];
  const count = titles.reduce((sum, { fs }) => sum + cellsOf(fs), 0);
  // Nothing reaches into the first row from above.
  const [row] = ghs?.rhs?.items ?? [];
  const isByForm = count !== titles.length && widthOf(row?.items ?? []) === titles.length;
  let next = 0;
  return titles.map(({ fs = [], fid }) => {
    const forms = isByForm ? fs.filter(({ id }) => id === fid) : fs;
    const place = { forms, first: next, cells: cellsOf(forms) };
    next += place.cells;
    return place;
  });
}

/**
 * The cells of all rows. A cell that spans several places is named once: a row leaves out those that reach into it from
 * above, and what the label of a total covers.
 */
export function completeRows({ ghs }: GridData, places: readonly TitlePlace[]): readonly (readonly HeaderCell[])[] {
  const width = places.reduce((sum, { cells }) => sum + cells, 0);
  let above: readonly HeaderCell[] = [];
  return (ghs?.rhs?.items ?? []).map(({ items = [] }) => {
    above = items.length < width ? complete(items, above, places, width) : items;
    return above;
  });
}

function complete(
  items: readonly HeaderCell[],
  above: readonly HeaderCell[],
  places: readonly TitlePlace[],
  width: number,
): HeaderCell[] {
  const start = places[titleIndex(items[0]) ?? -1]?.first ?? width - widthOf(items);
  const cells = above.slice(0, Math.max(start, 0));
  for (const cell of items) {
    cells.push(cell);
    const { otr, etk } = cell;
    for (let covered = Number(cell.cs) || 1; covered > 1; covered--) cells.push({ idx: -1, otr, etk });
  }
  return cells;
}
