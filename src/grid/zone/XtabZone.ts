/** The zones of grids for a browser. They write when the scrolling has come to rest. */
import { mix, scriptClass } from "../../core/classes";
import { _IsXtabZone } from "./_IsXtabZone";
import { _RendersPages } from "./_RendersPages";
import { GridBase } from "./GridBase";

/** Milliseconds without scrolling. */
const REST = 150;

@scriptClass("zorvquib.Grid")
export class Grid extends mix(GridBase, _RendersPages) {
  override rhMin = 20;

  protected override startSteps(): void {
    this.later(() => super.startSteps(), { after: REST, name: "renderAtRest" });
  }

  /** The page behind the view is written too. */
  protected override findWindow(top: number, bottom: number): [first: number, last: number] {
    const [first, last] = super.findWindow(top, bottom);
    return [first, first === last ? Math.min(last + 1, this.pages!.totalPages - 1) : last];
  }

  override postRenderPage(page: number, fill: boolean): void {
    super.postRenderPage(page, fill);
    if (fill) this.markPages(this.pages!.firstRow(page), this.pages!.lastRow(page));
  }

  override unrender(keepDom?: boolean): void {
    this.unMarkAllPages();
    super.unrender(keepDom);
  }
}

@scriptClass("zorvquib.XtabZone")
export class XtabZone extends mix(Grid, _IsXtabZone) {}
