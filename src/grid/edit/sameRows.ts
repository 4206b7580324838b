/** What is the same in two answers for a grid, and which values the server has calculated anew. */
import { withPoint } from "../../charts/values";
import { string } from "../../core/util/string";
import { nameRows } from "../../models/grid/rowNames";
import { ACTION, type GridData, titleIndex } from "../../models/gridData";
import { type Cell, isPicture, styleOf } from "../rows/cell";

export interface NewValue {
  /** As the page holds it, and as it has come. */
  cell: Cell;
  next: Cell;
}

/** What the server calculates of a cell: its text, and the threshold that it has reached. */
export const VALUE = ["v", "rv", "ts", "cni", "ti", "ty", "ci"] as const;
/** The widths of columns. Other values may ask for others, but those on the page stay. */
const COLUMNS = ["cws", "vp"];
/** What people edit of a header. */
const NAME = ["n", "v", "rv", "mdf"];

/** The goods of the rows, one after the other. */
export const orderOf = (data?: GridData): string =>
  data ? Array.from(nameRows(data).values(), ({ id }) => id).join() : "";

const known = new WeakMap<GridData, string>();

const writeWithout = (ignored: readonly string[], data: unknown, names?: ReadonlySet<unknown>): string =>
  JSON.stringify(data, function (this: unknown, key, value) {
    return ignored.includes(key) || (names?.has(this) && NAME.includes(key)) ? undefined : value;
  });

/**
 * The headers that people can edit, and what they say. An element without an id is known by its name alone. One that also stands
 * where nobody can edit it, or in a header that spans rows, has its name written anew with all rows.
 */
function namesIn({ ghs, gts }: GridData) {
  const cells = (ghs?.rhs?.items ?? []).flatMap(({ items = [] }) => items as (Cell | undefined)[]);
  const elementOf = (cell?: Cell) => gts?.row?.[titleIndex(cell) ?? -1]?.es?.[cell!.idx!];
  const isAlone = (cell?: Cell) => !!(Number(cell?.at) & ACTION.input) && !(Number(cell!.rs) > 1);
  const others = new Set(cells.filter((cell) => !isAlone(cell)).map(elementOf));
  return cells.flatMap((cell) => {
    const element = elementOf(cell);
    if (!element?.id || others.has(element)) return [];
    const { n, rv = n } = element;
    return { cell: cell!, element, value: { v: cell!.v ?? n, rv: cell!.rv ?? rv } };
  });
}

/** All but the values and such names, with their limits, styles and widths, as it came: grids write into their data. */
export function describe(data: GridData): string {
  let text = known.get(data);
  if (text === undefined) {
    const { gvs, gsi, marked, marks, state, rw, xtabStyles, ...rest } = data;
    const names = new Set<unknown>(namesIn(data).flatMap(({ cell, element }) => [cell, element]));
    const others = writeWithout(COLUMNS, [rest, rw?.row?.tc ?? gvs?.items?.length], names);
    known.set(data, (text = others + writeWithout([...COLUMNS, ...VALUE, "mdf"], gvs)));
  }
  return text;
}

const valuesIn = ({ gvs }: GridData) => (gvs?.items ?? []).flatMap(({ items = [] }) => items as (Cell | undefined)[]);

const isSameText = (a: Cell, b: Cell): boolean => `${a.v ?? ""}` === `${b.v ?? ""}`;

/** Its number, where it is nothing but one: days and texts may begin with the same digits. */
const numberIn = ({ rv }: Cell): number => (rv == null || rv === "" ? Number.NaN : Number(withPoint(`${rv}`)));

/** Whether both hold one value. The server may write a number in another form than people do. */
export const holdsSame = ({ cell, next }: NewValue): boolean =>
  !isPicture(cell) && !isPicture(next) && (isSameText(cell, next) || numberIn(cell) === numberIn(next));

/** Names are markup, but not what people have typed. */
const isSameName = ({ cell, next }: NewValue): boolean =>
  isSameText(cell, next) || `${cell.rv}` === string.decodeHtmlString(next.rv);

/** The names and values that differ, or look otherwise; nothing when anything else isn't the same. */
export function findNewValues(held: GridData, data: GridData): NewValue[] | undefined {
  if (describe(held) !== describe(data)) return undefined;
  const nextNames = namesIn(data);
  const names = namesIn(held).map(({ cell, value }, at) => ({
    cell: Object.assign(cell, value),
    next: { ...cell, ...nextNames[at]!.value },
  }));
  const next = valuesIn(data);
  const pairs = valuesIn(held).map((cell, at) => ({ cell: cell!, next: next[at]! }));
  const isSame = ({ cell, next }: NewValue) => isSameText(cell, next) && styleOf(held, cell) === styleOf(data, next);
  return [...names.filter((name) => !isSameName(name)), ...pairs.filter((pair) => pair.next && !isSame(pair))];
}
