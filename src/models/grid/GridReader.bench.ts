import { bench, describe } from "vitest";
import type { GridData } from "../gridData";
import { DataInterface } from "./DataInterface";

const ROWS = 5000;
const COLUMNS = 20;
const data: GridData = {
  gvs: {
    items: Array.from({ length: ROWS }, (_, row) => ({
      items: Array.from({ length: COLUMNS }, (_, column) => ({ v: `${row}`, rv: `${row * column}`, cni: 1 })),
    })),
  },
};
const reader = new DataInterface(data);

/** One pass is too short for the browser's clock. */
const PASSES = 20;
/** The browser compiles in the background: on a busy machine that takes its time. */
const TIMES = { warmupTime: 2000, time: 1000 };
/** Takes the results, so that the loops are not thrown out. */
const totals = new Float64Array(1);

// On a busy machine compare the columns "min" and "p75": the means tell of other programs.
describe("every value of 100,000 cells, 20 times", () => {
  bench(
    "plain loop over the JSON",
    () => {
      let total = 0;
      for (let pass = 0; pass < PASSES; pass++) {
        for (const row of data.gvs!.items!) for (const cell of row.items!) total += cell.rv!.length;
      }
      totals[0] = total;
    },
    TIMES,
  );

  // One view for the whole loop: no object for each cell.
  bench(
    "through the accessors",
    () => {
      let total = 0;
      const value = reader.getMetricValue(0, 0);
      for (let pass = 0; pass < PASSES; pass++) {
        for (let row = 0; row < ROWS; row++) {
          for (let column = 0; column < COLUMNS; column++) {
            total += reader.getMetricValue(row, column, value).getRawValue()!.length;
          }
        }
      }
      totals[0] = total;
    },
    TIMES,
  );
});
