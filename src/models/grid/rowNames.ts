import { string } from "../../core/util/string";
import { type GridData, type GridTitle, type HeaderCell, titleIndex } from "../gridData";

/** What a row stands for, whatever its number: the elements of its headers, outside in. */
export interface RowName {
  id: string;
  /** As people know it. */
  text: string;
  /** What its columns of values stand for, in their order. */
  columns: readonly string[];
}

const known = new WeakMap<GridData, ReadonlyMap<number, RowName>>();

/** Row ordinal → name, for the rows that the data hold. */
export function nameRows(data: GridData): ReadonlyMap<number, RowName> {
  let names = known.get(data);
  if (!names) known.set(data, (names = readNames(data)));
  return names;
}

/** The other way round: the id of a name → row ordinal. */
export const numberRows = (data: GridData): ReadonlyMap<string, number> =>
  new Map(Array.from(nameRows(data), ([row, { id }]) => [id, row]));

function elementOf(cell: HeaderCell, titles?: readonly GridTitle[]): { id: string; text: string } {
  const element = titles?.[titleIndex(cell) ?? -1]?.es?.[cell.idx];
  const text = element?.n ?? "";
  return { id: element?.id ?? element?.oid ?? text, text };
}

/** The elements of each column's headers. */
function nameColumns({ ghs, gts, gsi }: GridData): string[] {
  const rows = ghs?.chs?.items ?? [];
  const isMerged = gsi?.prop?.cols?.mg !== "-1";
  const nameOf = (cell: HeaderCell, column: number): string => {
    const { ri = -1, ci = column } = cell.pi ?? {};
    const at = isMerged ? column : ci;
    const around = rows[ri]?.items?.[at];
    return `${around && around !== cell ? nameOf(around, at) : ""} ${elementOf(cell, gts?.col).id}`;
  };
  return rows.at(-1)?.items?.map(nameOf) ?? [];
}

function readNames(data: GridData): Map<number, RowName> {
  const { ghs, gts } = data;
  const rows = ghs?.rhs?.items ?? [];
  const columns = nameColumns(data);
  /** For each row the elements of its headers, and how many of them stand in rows above. */
  const paths: { elements: { id: string; text: string }[]; above: number }[] = [];
  const names = new Map<number, RowName>();
  const counts = new Map<string, number>();
  rows.forEach(({ items = [] }, row) => {
    const { ri = row, ci = -1 } = items[0]?.pi ?? {};
    const outer = ri < row ? paths[ri] : undefined;
    const around = outer?.elements.slice(0, outer.above + ci + 1) ?? [];
    const elements = [...around, ...items.map((cell) => elementOf(cell, gts?.row))];
    paths.push({ elements, above: around.length });
    const ordinal = items.findLast(({ o }) => o !== undefined)?.o;
    if (ordinal === undefined) return;
    const id = JSON.stringify(elements.map((element) => element.id));
    // Rows may be alike.
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    const text = string.decodeHtmlString([...new Set(elements.map((element) => element.text))].join(" ").trim());
    names.set(ordinal, { id: count > 1 ? `${id} ${count}` : id, text, columns });
  });
  return names;
}
