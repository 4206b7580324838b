import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import type { RptXtabModel } from "../../models/reports/RptXtabModel";
import type { DownloadAction } from "../../models/xtab/XtabModel";
import { AndroidVisList } from "../../vis/AndroidVisList";
import { type PageByTree, pageOf } from "./_HasPageBy";
import { _IsReportController } from "./_IsReportController";
import { ResultSetController, type ResultView } from "./ResultSetController";

/** A grid, or a visualization. */
interface ReportView extends ResultView {
  /** Where people are in the rows of a grid. */
  session?: { listing: string } | undefined;
  isTimeSeries?: boolean;
  update(node: { data: unknown }): unknown;
  setModel(model: RptXtabModel): void;
}

/** Shows a report as a grid or in its visualization style. */
@scriptClass("zorvquib.android.controllers.XtabController")
export class XtabController extends mix(ResultSetController, _IsReportController) {
  declare model: RptXtabModel;
  declare view?: ReportView;

  override initModel(): RptXtabModel {
    return page.zorvApp.modelFactory.newModel("Xtab", { controller: this });
  }

  override createView(_result: any, params: AnyMap): ReportView {
    const { visName } = this.model.data;
    const viz = visName && AndroidVisList.getVis(visName);
    const { h, w } = page.zorvApp.getContentDimensions();
    const size = { height: `${h}px`, width: `${w}px` };
    const view: ReportView = this.newView("Xtab", { ...params, ...size, ...(viz && { viz }) });
    view.setModel(this.model);
    return view;
  }

  override afterReprompt(data: any): void {
    this.setData(data);
    super.afterReprompt(data);
  }

  /** What people have sorted, filtered or turned to another page begins at the top. A newer version leaves them their place. */
  override setData(data: any, reload?: boolean): void {
    const { view } = this;
    if (!view) return;
    const { h, w } = page.zorvApp.getContentDimensions();
    // One that is not on the screen is rendered when it comes back.
    const isShown = view.hasRendered;
    if (isShown) view.unrender();
    if (!reload && view.session) view.session.listing = "";
    if (view.isVis?.()) view.update({ data });
    else view.set("gridData", data);
    Object.assign(view, { width: `${w}px`, height: `${h}px` });
    if (isShown) view.render();
  }

  override hasPageBy(): boolean {
    const { phs, ghs } = this.model?.data ?? {};
    return this.view?.isTimeSeries ? !!phs?.show : !!ghs?.phs;
  }

  override getCachedResult(): AnyMap {
    return { ifc: true, ci: this.getCacheInfo() };
  }

  /** The drill begins from the newest data. */
  override onDrill(widget: unknown, action: AnyMap): void {
    const { did, ctrlType: st } = this;
    const { t } = this as AnyMap;
    const options = { silent: false, showWait: true, hideWait: true };
    this.checkCache(this.model.data, { did, t, st }, () => this.openDrill(action, widget), false, options);
  }

  onSort(action: object): void {
    this.model.sort(action, { success: (data: any) => this.showChange(data) });
  }

  onPivot(action: object): void {
    this.model.pivot(action, { success: (data: any) => this.showChange(data) });
  }

  protected override keepPage(answer: unknown, show: (data: unknown) => void): void {
    const { model } = this;
    const showFirst = () => show(answer);
    if (!this.pageByData || !this.hasPageBy()) {
      showFirst();
      return;
    }
    const find = (tree: PageByTree) => {
      const first = pageOf(tree);
      const page = this.destroyed ? undefined : this.findPageIn(tree);
      const stay = () => {
        model.pageOnShow = first;
        showFirst();
      };
      if (page) model.pageBy(page, { success: show, failure: stay, canceled: stay });
      else showFirst();
    };
    model.getPageByTree({ success: find, failure: showFirst, canceled: showFirst });
  }

  onDownloadGridData(_widget: unknown, action: DownloadAction): void {
    this.model.downloadGridData(action);
  }
}
