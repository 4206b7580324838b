/** Knows which rows were written, as runs without gaps. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import type { Widget } from "../../widgets/Widget";

export interface Run {
  start: number;
  end: number;
}

export const _RowRendTracker = defineMixin(
  "zorvquib._RowRendTracker",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** In order; at least one row lies between two of them. */
      declare renderedRowsArr: Run[];

      override init(props?: Props): void {
        this.renderedRowsArr = [];
        super.init(props);
      }

      /** Adds rows, and joins the runs that they touch. */
      markPages(first: number, last: number): void {
        if (last < first) return;
        const runs = this.renderedRowsArr;
        let from = 0;
        while (from < runs.length && runs[from]!.end < first - 1) from++;
        let to = from;
        while (to < runs.length && runs[to]!.start <= last + 1) to++;
        const joined = runs.slice(from, to);
        const run = {
          start: Math.min(first, joined[0]?.start ?? first),
          end: Math.max(last, joined.at(-1)?.end ?? last),
        };
        runs.splice(from, to - from, run);
      }

      /** The run that the row is in. */
      searchRow(row: number): { rendered: true; min: number; max: number } | undefined {
        const run = this.renderedRowsArr.find(({ end }) => row <= end);
        return run && row >= run.start ? { rendered: true, min: run.start, max: run.end } : undefined;
      }

      unMarkAllPages(): void {
        this.renderedRowsArr = [];
      }
    },
);
