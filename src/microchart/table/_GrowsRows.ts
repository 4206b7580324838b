/**
 * The rows in sight get their elements at once, the other rendered ones one in each frame: a phone makes
 * and lays out so much beside its other work. What moves into sight before its turn doesn't wait for it.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { _RendersCells } from "./_RendersCells";

const GROWING = "growRows";

export const _GrowsRows = defineMixin(
  "zorvquib._GrowsRows",
  <S extends Class<Mixed<typeof _RendersCells>>>(Super: S) =>
    class extends Super {
      declare chartTable: HTMLTableElement;
      /** The rows with elements: the first, and the one behind the last. They always lie side by side. */
      shownStart = 0;
      shownEnd = 0;

      /** Takes the elements of all rows out of the table but those of a range. */
      keepRows(start: number, end: number): void {
        const [body] = this.chartTable.tBodies;
        const first = Math.max(this.shownStart, start);
        const last = Math.min(this.shownEnd, end);
        if (last <= first) {
          body!.replaceChildren();
          this.shownStart = this.shownEnd = this.widget.firstRowIdxOnScrn;
          return;
        }
        for (; this.shownStart < first; this.shownStart++) body!.firstChild!.remove();
        for (; this.shownEnd > last; this.shownEnd--) body!.lastChild!.remove();
        this.placeRows();
      }

      /** Places are counted from the first rendered row, which changes with every move of the window. */
      private placeRows(): void {
        const { startCnt, rowOffsetHeight } = this.widget;
        this.chartTable.style.top = `${(this.shownStart - startCnt) * rowOffsetHeight}px`;
      }

      private addRows(start: number, end: number): void {
        const { widget } = this;
        const [body] = this.chartTable.tBodies;
        const render = (from: number, to: number) =>
          Array.from({ length: to - from }, (_, n) => this.renderRow(widget.rowOf(from + n)));
        if (start < this.shownStart) body!.prepend(...render(start, this.shownStart));
        if (end > this.shownEnd) body!.append(...render(this.shownEnd, end));
        this.shownStart = Math.min(start, this.shownStart);
        this.shownEnd = Math.max(end, this.shownEnd);
        this.placeRows();
      }

      /** Shows what is in sight now. */
      showRowsInSight(): void {
        const { firstRowIdxOnScrn: first, rowsOnScreen, startCnt, endCnt } = this.widget;
        const [start, end] = [Math.max(first, startCnt), Math.min(first + rowsOnScreen, endCnt)];
        if (start < this.shownStart || end > this.shownEnd) this.addRows(start, end);
        this.growLater();
      }

      private growLater(): void {
        const { startCnt, endCnt } = this.widget;
        const isWhole = this.shownStart <= startCnt && this.shownEnd >= endCnt;
        if (!isWhole && !this.isLater(GROWING)) this.later(GROWING, { after: "frame", name: GROWING });
      }

      growRows(): void {
        const { startCnt, endCnt } = this.widget;
        // Most people scroll on.
        if (this.shownEnd < endCnt) this.addRows(this.shownStart, this.shownEnd + 1);
        else if (this.shownStart > startCnt) this.addRows(this.shownStart - 1, this.shownEnd);
        this.growLater();
      }
    },
);
