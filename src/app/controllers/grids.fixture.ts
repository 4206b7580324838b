/** For tests that count in the grids of the document on show. */
import { all } from "../../core/registry";

export const findGrid = (k: string) =>
  Object.values<any>(all).find((one) => one.k === k && one.hasRendered && one.zones);

/** In the row with that number; answers its goods. */
export function count(grid: any, row: number, value: string): string {
  const key = Object.keys(grid.kc).find((one) => grid.kc[one].isMv && grid.kc[one].o === row)!;
  grid.dataChanged(Number(key), grid.interactiveCellsArray[key].rv, { v: value, dv: value });
  return grid.kc[key].row.text;
}
