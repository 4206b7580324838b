import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import type { MobileGraph } from "../../documents/graphs/MobileGraph";
import { page } from "../../host/page";
import type { GraphModel } from "../../models/reports/GraphModel";
import { _IsReportController } from "./_IsReportController";
import { hideGraphTooltips, isPicture } from "./graphTooltips";
import { ResultSetController } from "./ResultSetController";

/** Shows a report as a graph that the server has drawn. */
@scriptClass("zorvquib.android.controllers.GraphController")
export class GraphController extends mix(ResultSetController, _IsReportController) {
  declare model: GraphModel;
  declare view?: MobileGraph;
  /** How the phone was held when the prompts were opened anew. */
  _promptOrientation?: number;

  override initModel(): GraphModel {
    return page.zorvApp.modelFactory.newModel("Graph", { controller: this });
  }

  override createView(_result: any, params: AnyMap): MobileGraph {
    const view: MobileGraph = this.newView("Graph", params);
    view.setModel(this.model);
    return view;
  }

  override hasPageBy(): boolean {
    return !!this.model?.data?.gd?.pb;
  }

  override reprompt(): void {
    this._promptOrientation = mobileApp()?.getOrientation();
    super.reprompt();
  }

  override afterReprompt(data: any): void {
    this.view?.setGraphData(data);
    super.afterReprompt(data);
  }

  override setData(data: any): void {
    this.model.setData(data);
    this.view?.refresh();
  }

  /** The picture was drawn for the screen as it was. */
  override beforeViewVisible(isBack?: boolean): void {
    const orientation = this._promptOrientation;
    if (!isBack || orientation === undefined || orientation === mobileApp()?.getOrientation()) return;
    this._promptOrientation = undefined;
    this.refresh();
  }

  override beforeViewHidden(isBack?: boolean): void {
    hideGraphTooltips();
    super.beforeViewHidden(isBack);
  }

  override handleMenuItem(group: number | string, action?: number | string): boolean {
    if (!isPicture(group)) this.view?.syncTooltips(0, 0);
    return super.handleMenuItem(group, action);
  }
}
