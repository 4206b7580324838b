import { mobileTransport } from "../core/bridges";
import { mix, scriptClass } from "../core/classes";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { VisMicroChart } from "./VisMicroChart";

/** The micro chart in the phone app, which hears of renderings, taps and the chart's tooltip. */
@scriptClass("zorvquib.NativeVisMicroChart")
export class NativeVisMicroChart extends mix(VisMicroChart, _VisSelectionAndLinkDrillHelper) {
  override render(): boolean {
    mobileTransport()?.beforeRenderStart();
    const isWhole = super.render();
    mobileTransport()?.onRenderComplete();
    return isWhole;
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
