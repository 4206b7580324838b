import { mix, type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import type { RequestCallbacks, ServerError } from "../../host/request";
import { ViewerXtabModel } from "../xtab/ViewerXtabModel";
import type { DownloadAction } from "../xtab/XtabModel";
import { _IsRptModel } from "./_IsRptModel";

/** The model of a report that is shown as a grid. */
@scriptClass("zorvquib.RptXtabModel")
export class RptXtabModel extends mix(ViewerXtabModel, _IsRptModel) {
  override init(props?: Props): void {
    super.init(props);
    const { modelFactory, viewFactory } = page.zorvApp;
    this.dataService ??= modelFactory
      ? modelFactory.newDataService("Xtab", props)
      : viewFactory.newXtabDataService(props);
  }

  /** Nothing comes for a report without page-by. */
  override getPageByTree(callbacks?: RequestCallbacks): void {
    if (this.data?.ghs?.phs || this.data?.phs) super.getPageByTree(callbacks);
  }

  /** Fetches the rows for the widget that the record names, which hears of them or of the failure. */
  downloadGridData({ xtabId, memo, ...rows }: DownloadAction): void {
    const { data: shown } = this;
    const fail = (error: ServerError) => all[xtabId]?.dataDownloadErr?.(error, memo);
    const callbacks: RequestCallbacks = {
      success: (data: any) => {
        // These rows are no longer those of the grid.
        if (this.data !== shown) {
          fail({ noErrorMessage: true });
          return;
        }
        const xtab = all[xtabId];
        xtab?.dataDownloaded({ data }, memo);
        xtab?.updateXtabStyles(data.cssString);
      },
      failure: fail,
      canceled: () => fail({ noErrorMessage: true }),
    };
    this.askAtPage(callbacks, () => this.dataService.downloadGridData(rows, callbacks));
  }
}
