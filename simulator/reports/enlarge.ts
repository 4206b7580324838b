import { PLAIN_DENSITY } from "../../src/core/density";
import type { GridData } from "../../src/models/gridData";
import type { Settings } from "../phone/settings";

/** Pixels of the grid's page in a plain one. */
export const densityOf = ({ dpi, viewport }: Settings): number =>
  viewport === "wide" ? Number(dpi) / PLAIN_DENSITY : 1;

/** The grid is laid out in device pixels, and its server knows the device. Its columns may also be fitted to their place. */
export function enlarge(model: GridData, factor: number, rowFactor = factor): GridData {
  const { gts, ghs, gvs, rh } = model;
  for (const block of [gts, ghs?.rhs, ghs?.chs, gvs]) {
    if (block?.cws) block.cws = block.cws.map(({ w }) => ({ w: w && `${Number.parseInt(w, 10) * factor}px` }));
  }
  const cols: any = model.vp?.cols;
  if (cols) {
    const cws = cols.cws.map((column: any) => (column.xc ? { ...column, w: String(column.w * factor) } : column));
    model = { ...model, vp: { ...model.vp, cols: { ...cols, cws } } };
  }
  return rh ? { ...model, rh: Number(rh) * rowFactor } : model;
}
