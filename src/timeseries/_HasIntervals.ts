/** The named intervals over the detail chart: each shows a length of time, and may bring data of its own. */
import type { Interval } from "../charts/chart";
import { intervalLength } from "../charts/VisChartData";
import { type Class, defineMixin } from "../core/classes";
import type { VisTimeSeriesCharts } from "./VisTimeSeriesCharts";
import { VisTimeSeriesTimeSelector } from "./VisTimeSeriesTimeSelector";

/** Milliseconds for the message to show before the work begins. */
const DELAY = 10;

export const _HasIntervals = defineMixin(
  "zorvquib._HasIntervals",
  <S extends Class<VisTimeSeriesCharts>>(Super: S) =>
    class extends Super {
      _timeSelector?: VisTimeSeriesTimeSelector;
      /** The label of the chosen interval. */
      currSelection?: HTMLElement;
      /** An interval has been tapped and is still to be shown. */
      selectorBusy = false;
      /** The interval tapped last has other data. */
      datasetSwitched = false;

      /** The lines are others, and so are their points. */
      takeNewLines(): void {}

      renderTimeSelector(): void {
        if (this.isLow) return;
        const placeholder = document.createElement("div");
        this.timeSelectorDiv.replaceChildren(placeholder);
        this._timeSelector = new VisTimeSeriesTimeSelector({
          placeholder,
          widget: this,
          owner: this,
          chartStatus: this.chartStatus,
          offsetx: this.margin.l,
          isAndroidTab: this.isAndroidTab,
        });
        this._timeSelector.render();
      }

      hideTimeSelectorLabels(): void {
        this.timeSelectorDiv.style.visibility = "hidden";
      }

      showTimeSelectorLabels(): void {
        this.timeSelectorDiv.style.visibility = "";
      }

      override unselectInterval(): void {
        const { currSelection } = this;
        if (!currSelection) return;
        this._timeSelector?.toggleSelected(currSelection, false);
        this._timeSelector?.toggleGlowEffect(currSelection, false);
        this.currSelection = undefined;
        this.chartStatus.currSelectionIdx = -1;
      }

      /** An interval's label was tapped. */
      timeSelectorOnClick({ node }: { node: HTMLElement }): void {
        const { chartStatus, currSelection } = this;
        if (this.selectorBusy || (node === currSelection && !chartStatus.usingCustomInterval)) return;
        const value = node.getAttribute("value")!;
        const entry = this.baseModel!.vp!.rl![Number(value)]!;
        const switches = !!entry.ds && this.baseModel!.k !== entry.ds && !!this.layoutModel;
        if (switches && !this.switchIntervalDataset(entry)) return;
        this.datasetSwitched = switches;
        this.selectorBusy = true;
        chartStatus.usingCustomInterval = false;
        this.unselectInterval();
        this._timeSelector!.toggleSelected(node, true);
        this._timeSelector!.toggleGlowEffect(node, true);
        this.currSelection = node;
        chartStatus.currSelectionIdx = value;
        this.showMessage();
        const work = () => this.drawSelector(node, entry, node !== currSelection);
        this.later(work, { after: DELAY, name: "drawSelector" });
      }

      /** Shows the interval; with `recompute` the window gets its length and keeps its end. */
      drawSelector(_label: HTMLElement, entry: Interval, recompute: boolean): void {
        if (recompute) {
          const { windowSize, baseModel } = this;
          const length = Math.max(intervalLength(entry, baseModel!.rowHeaders) ?? windowSize, 2);
          const { rne = windowSize } = this.model!;
          if (rne >= length) this.updateRnsRne(rne - length, rne);
          else this.updateRnsRne(0, Math.min(length, windowSize));
        }
        this.refreshChart(true, this.datasetSwitched);
        this.selectorBusy = false;
        this.hideMessage();
      }

      /** Takes over the data of the interval's own grid. Answers false when they make no chart. */
      switchIntervalDataset({ ds }: Interval): boolean {
        const base = this.baseModel!;
        const found = this.getModel(ds) ?? base;
        this.checkData(found);
        const message = found.err || found.eg;
        if (message) {
          this.renderErrorMessage(message);
          return false;
        }
        if (!(found.vp?.rl?.length >= (base.vp?.rl?.length ?? 0))) found.vp = base.vp;
        this.baseModel = found;
        const { series, categories, colHeaders, rowHeaders, ri, mtrcs } = found;
        this.model = { ...this.model!, series, categories, colHeaders, rowHeaders, ri, mtrcs };
        const count = series[0]!.rv.length;
        if (count !== this.windowSize) this.updateRnsRne(0, count);
        this.windowSize = count;
        this.takeNewLines();
        return true;
      }
    },
);
