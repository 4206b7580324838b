import { mix, scriptClass } from "../core/classes";
import type { Obj } from "../core/Obj";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import { touchManager } from "../widgets/touch/touchManager";
import { _HasHighlight } from "./_HasHighlight";
import { _HasIntervals } from "./_HasIntervals";
import { _HasLegend } from "./_HasLegend";
import { _HasTimeSeriesTouch } from "./_HasTimeSeriesTouch";
import { _SelectsPoints } from "./_SelectsPoints";
import { statusOf } from "./chartStatus";
import type { TimeSeriesModel } from "./VisTimeSeriesBase";
import { VisTimeSeriesCharts } from "./VisTimeSeriesCharts";

type Subscription = ReturnType<typeof touchManager.attachEventListener>;

/**
 * Lines over time: a part of the data in detail, an overview of all of it with a slider, named intervals above, and a
 * legend beside the lines. What the user has chosen outlives the widget, see `statusOf`.
 */
@scriptClass("zorvquib.VisTimeSeries")
export class VisTimeSeries extends mix(
  VisTimeSeriesCharts,
  _HasIntervals,
  _HasLegend,
  _HasHighlight,
  _SelectsPoints,
  _HasTimeSeriesTouch,
) {
  /** What this rendering listens to. */
  _subscriptions: [source: Obj, subscription: Subscription][] = [];

  /** New data take the place of the old ones with the next rendering. Without properties they keep the look. */
  _set_gridData(_name: string, data: TimeSeriesModel): boolean {
    const isNew = data !== this.model;
    this.model = data;
    if (data.vp) this.initFromVisProps(data.vp);
    return isNew;
  }

  // Life

  override postBuildRendering(): boolean | void {
    // After a turn of the phone it is still the same chart, whatever grid an interval has brought.
    const isNew = !this.model?.processed;
    this.takeModel();
    if (this.model && this.showObstacle(this.model)) return;
    this.resetInteraction();
    this.updateTheme();
    const docModel = this.xtabModel?.docModel;
    if (isNew) this.chartID = this.getChartID(docModel);
    // A copy of the project has the same documents.
    this.chartStatus = statusOf(`${projectOf(this)} ${this.chartID}`);
    if (isNew) this.forgetOtherData();
    this.isAndroidTab = !!page.zorvApp?.isTablet?.();
    this.scrollerConfig.scrollEl = this.animationCanvasDiv;
    this.setMarginTopByTooltipHeight();
    if (this.model) {
      this.updateSelectionLinkdrillInfo();
      // It takes its room from the charts.
      this.renderLegend();
    }
    super.postBuildRendering();
    if (!this.model) return;
    this.renderTimeSelector();
    this.setAnimationCanvasContainer();
    this.giveDocument();
    this.listen(docModel, "infoWindowClosed", "closeInfoWindow");
    this.listen(touchManager, "fullScreenStateChange", "adjustWidgetOffsets");
    this.model.processed = true;
  }

  /** Takes the data, when the model is the record that an earlier rendering has made from them. */
  takeModel(): void {
    if (this.model?.processed) this.model = this.baseModel;
    this.baseModel = undefined;
  }

  /**
   * New data are the chart's own again: what was chosen in the grid of an interval means nothing in them. A marked interval
   * that ended with the former data ends with the new ones.
   */
  private forgetOtherData(): void {
    const { chartStatus, model, layoutModel } = this;
    const chosen = model?.vp?.rl?.[Number(chartStatus.currSelectionIdx)];
    const isOther = !!layoutModel && !!chosen?.ds && chosen.ds !== model!.k;
    if (isOther) chartStatus.currSelectionIdx = -1;
    const followsEnd = chartStatus.isAtEnd && !chartStatus.usingCustomInterval;
    if (isOther || followsEnd) chartStatus.rns = chartStatus.rne = undefined;
    else this.findFirstDay();
  }

  /** The window begins with the same day in all data that have it. In another year it keeps its place. */
  private findFirstDay(): void {
    const { rns = 0, rne = 0, first } = this.chartStatus;
    const { items = [], tp } = this.model?.categories ?? {};
    const at = items.findIndex((day) => Number(day) >= Number(first));
    if (!rne || tp !== this.TZL_XML_BASE_FORM_DATE || at < 0 || Number(items[0]) > Number(first)) return;
    this.chartStatus.rns = Math.min(at, items.length - rne + rns);
    this.chartStatus.rne = this.chartStatus.rns + rne - rns;
  }

  /** Shows why there is no chart. An empty text of the server's shows nothing at all. */
  showObstacle(model: TimeSeriesModel): boolean {
    this.checkData(model);
    const message = model.err || model.eg;
    this.hideErrorMessage();
    if (message == null) return false;
    if (message) {
      this.giveDocument();
      this.renderErrorMessage(message);
    }
    return true;
  }

  /** A document with prompts is reached through the data. */
  giveDocument(): void {
    const docModel = this.xtabModel?.docModel;
    if (docModel?.prompts) this.model!.docModel = docModel;
  }

  resetInteraction(): void {
    this.tooltipShown = this.selectorBusy = this.datasetSwitched = false;
    this.handleResized = this.windowClipped = false;
    this.sliderDragMode = this.currSelection = this.lastHighlightPoint = undefined;
    this.seriesIndex = -1;
  }

  /** Until the end of this rendering. */
  listen(source: Obj | undefined, event: string, method: string): void {
    if (!source) return;
    const subscription = source.attachEventListener(event, this.id, method);
    this._subscriptions = [...this._subscriptions, [source, subscription]];
  }

  override unrender(keepDom?: boolean): void {
    this.hiddenTooltipAndShowTimeSelector();
    for (const [source, subscription] of this._subscriptions) source.detachEventListener(subscription);
    this._subscriptions = [];
    for (const child of [this._tooltip, this._legend, this._timeSelector, this._legendTooltip]) child?.destroy();
    this._tooltip = this._legend = this._timeSelector = this._legendTooltip = undefined;
    super.unrender(keepDom);
  }
}
