/** How the cells of a grid hang together. */
import { type CellPosition, type GridTitle, type HeaderBlock, type HeaderCell, OBJECT_TYPE } from "../gridData";

/** Whether the title stands for the metrics. */
export const isMetricsTitle = (title: GridTitle): boolean =>
  Number.parseInt(String(title.otp), 10) === OBJECT_TYPE.metricsTitle;

/** A cell that knows the cells around it. */
interface Linked<C> {
  _p?: C;
  _lp?: C;
  _tp?: C;
}

/**
 * The cell of the next outer level, as the grid linked it (charts link theirs through `_lp` and `_tp`). A cell may be its
 * own parent: it counts as the outermost, so that `for (let at = cell; at; at = parentOf(at))` ends.
 */
export function parentOf<C extends Linked<C>>(cell: C, link: keyof Linked<C> = "_p"): C | undefined {
  const parent = cell[link];
  return parent === cell ? undefined : parent;
}

export const cellAt = (block?: HeaderBlock, at?: CellPosition): HeaderCell | undefined =>
  at && block?.items?.[at.ri]?.items?.[at.ci];

/** The same as `parentOf`, for cells that no grid has linked yet. */
export function parentIn(block: HeaderBlock | undefined, cell: HeaderCell): HeaderCell | undefined {
  const parent = cellAt(block, cell.pi);
  return parent === cell ? undefined : parent;
}
