import { string } from "../../core/util/string";
import { type GridData, type HeaderCell, titleIndex } from "../gridData";

/** What a row stands for, whatever its number: the elements of its headers, outside in. */
export interface RowName {
  id: string;
  /** As people know it. */
  text: string;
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

function readNames({ ghs, gts }: GridData): Map<number, RowName> {
  const rows = ghs?.rhs?.items ?? [];
  const elementOf = (cell: HeaderCell) => {
    const element = gts?.row?.[titleIndex(cell) ?? -1]?.es?.[cell.idx];
    const text = element?.n ?? "";
    return { id: element?.id ?? element?.oid ?? text, text };
  };
  /** For each row the elements of its headers, and how many of them stand in rows above. */
  const paths: { elements: { id: string; text: string }[]; above: number }[] = [];
  const names = new Map<number, RowName>();
  const counts = new Map<string, number>();
  rows.forEach(({ items = [] }, row) => {
    const { ri = row, ci = -1 } = items[0]?.pi ?? {};
    const outer = ri < row ? paths[ri] : undefined;
    const around = outer?.elements.slice(0, outer.above + ci + 1) ?? [];
    const elements = [...around, ...items.map(elementOf)];
    paths.push({ elements, above: around.length });
    const ordinal = items.findLast(({ o }) => o !== undefined)?.o;
    if (ordinal === undefined) return;
    const id = JSON.stringify(elements.map((element) => element.id));
    // Rows may be alike.
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    const text = string.decodeHtmlString([...new Set(elements.map((element) => element.text))].join(" ").trim());
    names.set(ordinal, { id: count > 1 ? `${id} ${count}` : id, text });
  });
  return names;
}
