import { mix, scriptClass } from "../core/classes";
import { localeText } from "../core/locale/descriptors";
import type { ObjEvent } from "../core/Obj";
import { walk } from "../core/root";
import { string } from "../core/util/string";
import { page } from "../host/page";
import type { GridData } from "../models/gridData";
import type { BeforeRender } from "../widgets/_HasMarkup";
import { _DocksHeaders } from "./_DocksHeaders";
import { _ExpandsTree } from "./_ExpandsTree";
import { _HasMicroRows } from "./_HasMicroRows";
import { _KeepsStatus } from "./_KeepsStatus";
import { _LaysOutRows } from "./_LaysOutRows";
import { _RendersWindow } from "./_RendersWindow";
import { applyTheme } from "./theme";
import { _HasMicroChartTouch } from "./touch/_HasMicroChartTouch";
import { _PerformsActions } from "./touch/_PerformsActions";
import { _SelectsElements } from "./touch/_SelectsElements";
import { _SortsColumns, SORT_ORDER } from "./touch/_SortsColumns";
import { VisMicroChartBase } from "./VisMicroChartBase";

/** Narrow, middle and wide columns. */
const SPACINGS = 3;
const MIDDLE = 1;

/** The controller of a report that fills the screen of the app. */
const REPORT_CONTROLLER = "zorvquib.android.controllers.XtabController";

/** A table with a line, bars or a bullet graph in each row: a list, a tree of attributes, or a list of key figures. */
@scriptClass("zorvquib.VisMicroChart")
export class VisMicroChart extends mix(
  mix(VisMicroChartBase, _HasMicroRows, _RendersWindow, _DocksHeaders, _SelectsElements, _KeepsStatus),
  _LaysOutRows,
  _ExpandsTree,
  _PerformsActions,
  _SortsColumns,
  _HasMicroChartTouch,
) {
  /** The document's builder sets it on what fills the screen. */
  isFullScreenWidget = false;
  _subscription?: { clear(): void };

  _ongridDataChange({ value }: ObjEvent): void {
    this.model = value as GridData;
  }

  override preBuildRendering(): boolean | void {
    if (!this.updated) this.update();
    const result = super.preBuildRendering();
    if (!this.model) return result;
    const { zorvApp } = page;
    this.isTablet = !!zorvApp?.isTablet?.();
    const { ss, mcs } = this.model.vp ?? {};
    const ReportController = walk(REPORT_CONTROLLER);
    const fillsScreen = this.isFullScreenWidget || (ReportController && this.controller instanceof ReportController);
    this.enableSmoothScroll = (!this.isTablet && fillsScreen) || String(ss) === "true";
    const own = this.isTablet || zorvApp?.isLandscape?.() ? MIDDLE : 0;
    const spacing = Number.parseInt(mcs ?? own, 10);
    this.metricColumnsSpacing = spacing >= 0 && spacing < SPACINGS ? spacing : MIDDLE;
    this.leftWidth = this.getWidth();
    this.rightWidth = 0;
    return result;
  }

  override postBuildRendering(): boolean | void {
    const { model } = this;
    if (!model) {
      this.renderErrorMessage(localeText("NO_MODEL_PROVIDED", 8426, "No model provided"));
      return;
    }
    const told = model.err ?? model.eg;
    if (told != null) {
      if (told) this.renderErrorMessage(told);
      return;
    }
    this.findMCStatus();
    applyTheme(this, model.vp, this.otherProps.mfBkgOpacity);
    const fault = this.processModel();
    if (fault) {
      this.renderErrorMessage(fault);
      return;
    }
    this.selectedClass = this.otherProps.mbInheritFromGridGraph ? `sc_${this.getModelK()}` : "";
    super.postBuildRendering();
    this.initPages();
    this.renderMicroChart();
    this.showSortedColumn();
    this.removeMCStatus();
    this.renderTooltips();
    this._subscription = this.xtabModel?.docModel?.attachEventListener("infoWindowClosed", this.id, "closeInfoWindow");
  }

  /** The rows arrive sorted. */
  private showSortedColumn(): void {
    const { mpSortKey, mbSortDescend } = this.otherProps;
    const kept = this.mcStatus?.sortedColumn;
    const column = kept
      ? this.colInfos.find(({ order, type }) => order === kept.order && type === kept.type)
      : this.colInfos.find(({ title }) => mpSortKey && title === string.decodeHtmlString(mpSortKey));
    const order = kept?.sortOrder ?? (mbSortDescend ? SORT_ORDER.DESCENDING : SORT_ORDER.ASCENDING);
    if (column) this.toggleSortOrderAndArrow(column, order);
  }

  // Renderings

  /** `isPartial` forgets the place in the list. */
  override unrender(keepDom?: boolean, isPartial = false): void {
    if (!this.mcStatus) this.storeMCStatus(isPartial);
    this._subscription?.clear();
    this._subscription = undefined;
    for (const table of this.tables) table.destroy();
    this.rows = this.dockedHeaderRows = this.dockedHeaderReplaceRows = [];
    this.rowsReusePool = [];
    this._leftChart = this._rightChart = this.sortedColumn = undefined;
    this.startCnt = this.endCnt = -1;
    super.unrender(keepDom);
  }

  override refresh(beforeRender?: BeforeRender): void {
    if (this.hasRendered) this.renderInPlace(() => this.unrender(true, true), beforeRender);
  }

  /** Renders anew with what the properties say now. */
  override reRender(): void {
    const readAgain = () => {
      if (this.model) this.initFromVisProps(this.model.vp);
    };
    if (this.domNode) this.renderInPlace(() => this.unrender(true), readAgain);
    else {
      readAgain();
      this.render();
    }
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    // While everything that it ends is still there.
    if (this.domNode) this.unrender(keepDom);
    super.destroy(keepDom);
  }
}
