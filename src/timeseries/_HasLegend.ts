/** The legend beside the detail chart, and the line that it emphasises. */
import type { ColumnLevel, Series } from "../charts/chart";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { VisTextTooltip } from "../vis/VisTextTooltip";
import type { _HasIntervals } from "./_HasIntervals";
import { legendName } from "./selections";
import { VisTimeSeriesLegend } from "./VisTimeSeriesLegend";

export const _HasLegend = defineMixin(
  "zorvquib._HasLegend",
  <S extends Class<Mixed<typeof _HasIntervals>>>(Super: S) =>
    class extends Super {
      _legend?: VisTimeSeriesLegend;
      _legendTooltip?: VisTextTooltip;

      renderLegend(): void {
        const { isLegendBarOpen, isLegendSelected, legendSelectedIndex } = this.chartStatus;
        const placeholder = document.createElement("div");
        this.legendBarDiv.replaceChildren(placeholder);
        this._legend = new VisTimeSeriesLegend({
          ...{ placeholder, widget: this, owner: this, isLegendBarOpen, isLegendSelected, legendSelectedIndex },
          isAndroidTab: this.isAndroidTab,
          top: this.margin.t,
        });
        this._legend.render();
      }

      override takeNewLines(): void {
        super.takeNewLines();
        this._legend?.showNewLines();
      }

      getLegendName(colHeaders: ColumnLevel[] | undefined, series: Pick<Series, "hi">, index: number): string {
        return legendName({ colHeaders }, series, index);
      }

      setlegendStatus(isLegendBarOpen: boolean, legendBarWidth: number): void {
        Object.assign(this.chartStatus, { isLegendBarOpen, legendBarWidth });
      }

      /** `isSelectedAlone`: it is the only line, and nobody has chosen it. */
      setLegendSelected(isLegendSelected: boolean, legendSelectedIndex: number, isSelectedAlone = false): void {
        const isThere = !!this.model!.series[legendSelectedIndex];
        const legendSelectedName = isThere ? this._legend!.nameOf(legendSelectedIndex) : undefined;
        const chosen = { isLegendSelected, legendSelectedIndex, legendSelectedName, isSelectedAlone };
        Object.assign(this.chartStatus, chosen);
      }

      /** Shows the whole name of a line beside the legend. */
      showLegendTooltip(name: HTMLElement): void {
        if (!this._legendTooltip) this.renderLegendTooltip();
        this._legendTooltip!.updateContent(name, "title");
      }

      renderLegendTooltip(): void {
        const placeholder = document.createElement("div");
        this.legendTooltip.replaceChildren(placeholder);
        this._legendTooltip = new VisTextTooltip({ placeholder, boundary: this.domNode });
        this._legendTooltip.render();
      }

      hiddenLegendTooltip(): void {
        this._legendTooltip?.toggle(false);
      }
    },
);
