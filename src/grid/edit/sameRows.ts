/** What is the same in two answers for a grid, and which values the server has calculated anew. */
import { withPoint } from "../../charts/values";
import { nameRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";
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

/** The goods of the rows, one after the other. */
export const orderOf = (data?: GridData): string =>
  data ? Array.from(nameRows(data).values(), ({ id }) => id).join() : "";

const known = new WeakMap<GridData, string>();

const writeWithout = (ignored: readonly string[], data: unknown): string =>
  JSON.stringify(data, (key, value) => (ignored.includes(key) ? undefined : value));

/** All but the values, with their limits, styles and widths, as it came: grids write into their data. */
export function describe(data: GridData): string {
  let text = known.get(data);
  if (text === undefined) {
    const { gvs, gsi, marked, marks, state, rw, xtabStyles, ...rest } = data;
    const others = writeWithout(COLUMNS, [rest, rw?.row?.tc ?? gvs?.items?.length]);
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

/** The values that differ, or look otherwise; nothing when anything else isn't the same. */
export function findNewValues(held: GridData, data: GridData): NewValue[] | undefined {
  if (describe(held) !== describe(data)) return undefined;
  const next = valuesIn(data);
  const pairs = valuesIn(held).map((cell, at) => ({ cell: cell!, next: next[at]! }));
  const isSame = ({ cell, next }: NewValue) => isSameText(cell, next) && styleOf(held, cell) === styleOf(data, next);
  return pairs.filter((pair) => pair.next && !isSame(pair));
}
