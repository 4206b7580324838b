import { mix, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { RequestCallbacks } from "../../host/request";
import { _IsGraphDataService } from "../service/_IsGraphDataService";
import { _ReportDataService, type PageByUnit } from "./_ReportDataService";
import { _ResultSetXt, type ExecutionParams, type ResultCallbacks, type ResultOptions } from "./_ResultSetXt";

/** A picture as large as the page's content. */
function describePicture() {
  const { w: availWidth, h: availHeight } = page.zorvApp.getContentDimensions(true);
  return {
    taskId: "getReportGraphImage",
    height: 0,
    width: 0,
    availHeight,
    availWidth,
    imgType: 4,
    showTooltips: true,
  };
}

/** Executes a report that is shown as a graph, which the server draws. */
@scriptClass("zorvquib.GraphDataService")
export class GraphDataService extends mix(Obj, _ResultSetXt, _ReportDataService, _IsGraphDataService) {
  override execute(params: ExecutionParams, callbacks?: ResultCallbacks, options?: ResultOptions): void {
    this.tzlId = params.reportID || params.tzlId || this.tzlId;
    super.execute({ taskId: "reportExecute", ...params, reportID: this.tzlId }, callbacks, options);
  }

  override getResults({ msgId }: ResultOptions = {}, callbacks?: RequestCallbacks): void {
    super.getResults({ ...describePicture(), msgId }, callbacks);
  }

  pageBy(units: PageByUnit[], callbacks?: RequestCallbacks): void {
    const params = { taskId: "changePageBy", messageID: this.msgId, pageByKeys: this.pageByUnitsToKeys(units) };
    const task = page.zorvApp.useBinaryFormat ? params : { ...params, ...describePicture() };
    page.zorvApp.serverRequest(
      task,
      { ...callbacks, needsAnswer: true },
      {
        showWait: true,
        hideWait: true,
        projectId: projectOf(this),
      },
    );
  }
}
