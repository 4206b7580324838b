import { mobileTransport } from "../core/bridges";
import { mix, scriptClass } from "../core/classes";
import { _TellsOfRenderings } from "../host/_TellsOfRenderings";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import type { ColumnInfo } from "./model/columns";
import { VisMicroChart } from "./VisMicroChart";

/** The micro chart in the phone app, which hears of renderings, taps and the chart's tooltip. */
@scriptClass("zorvquib.NativeVisMicroChart")
export class NativeVisMicroChart extends mix(VisMicroChart, _VisSelectionAndLinkDrillHelper, _TellsOfRenderings) {
  override canSort(): boolean {
    return !!mobileTransport() || super.canSort();
  }

  /** The app renders the chart anew when it has the sorted data. */
  override doSort(column: ColumnInfo, callbacks: object): void {
    const transport = mobileTransport();
    if (!transport) {
      super.doSort(column, callbacks);
      return;
    }
    const { type, id, fid, asc } = this.getSortRequest(column);
    const { x, y } = this.enableSmoothScroll ? this.getScrollPos() : { x: 0, y: 0 };
    transport.applySorts(this.getModelK(), type, id, fid, asc, column.colIdx, column.sortOrder ?? 0, x, y);
  }

  /** The app knows where people tap beside the chart, and calls the page's `hideChartTooltip`. */
  override listenForOthers(): void {
    mobileTransport()?.registerForBlankSpaceTaps();
  }

  override hideChartTooltip(): void {
    super.hideChartTooltip();
    mobileTransport()?.unregisterForBlankSpaceTaps();
  }
}
