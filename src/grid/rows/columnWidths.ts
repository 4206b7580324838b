/** Shares the width of the grid among the columns of an interactive grid. */
import { toInteger } from "../../core/util/number";
import type { ColumnWidth } from "../../models/gridData";
import { type ColumnLayout, groupsOf } from "../interactive/columns";

/** One width for each column group. With `isEven` every group gets an equal share. */
export function groupWidths({ cws, cg }: ColumnLayout, width: number, isEven: boolean): ColumnWidth[] {
  let fixedTotal = 0;
  let fixedCount = 0;
  let shares = 0;
  let hasAutomatic = false;
  for (const { w = "", xc } of cws) {
    if (w === "") hasAutomatic = true;
    if (xc) {
      fixedTotal += toInteger(w) || 0;
      fixedCount++;
    } else shares += toInteger(w) || 0;
  }
  const left = width - fixedTotal;
  let equal = isEven ? width / cws.length : undefined;
  if (hasAutomatic || shares < 100) equal = left / (cws.length - fixedCount);
  return cws.map(({ w = "", xc }) => {
    const share = toInteger(w);
    if (xc) return { w: /\d$/.test(w) ? `${w}px` : w };
    if (equal !== undefined) return { w: `${share < 0 ? 0 : equal}px` };
    return { w: `${Number.isNaN(share) ? Math.trunc(left / Number(cg.cgc)) : (share * left) / 100}px` };
  });
}

/** One width for each table column: of the columns that share a place, all but the one on show have none. */
export function tableWidths(layout: ColumnLayout, widths: readonly ColumnWidth[]): ColumnWidth[] {
  const none = { w: "0px" };
  const columns = groupsOf(layout).flatMap(({ tg, cl, cc }, group) =>
    tg ? Array.from({ length: cl }, (_, column) => (column === cc ? widths[group]! : none)) : [widths[group]!],
  );
  return [...columns, none];
}
