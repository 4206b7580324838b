import { mix, scriptClass } from "../../core/classes";
import { pageDPI } from "../../core/density";
import { Obj } from "../../core/Obj";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import type { OwnedConfig, RequestCallbacks, RequestConfig, TaskParams } from "../../host/request";
import { waitConfig } from "../doc/service";
import { _ImageHelper } from "../service/_ImageHelper";
import { _ReportDataService, type PageByUnit } from "./_ReportDataService";
import { _ResultSetXt, type ExecutionParams, type ResultCallbacks, type ResultOptions } from "./_ResultSetXt";

/** Device modes of the server. */
const PHONE = 72;
const TABLET = 73;
/** Object type of an attribute form. */
const FORM = 21;

/** A change that makes a new execution, as the crosstab model describes it. */
type Change = Record<string, any>;

const isTablet = (): boolean => !!page.zorvApp.isTablet?.();

/** Shows the progress and leaves it to the request for the results, which takes it down. */
const executionConfig = (): RequestConfig => ({ showProgress: true, hideWait: false, delay: true });

/** The server draws texts and pictures in one of three sizes. */
function getZoomFactor(): number {
  const dpi = pageDPI();
  if (dpi < 160) return 80;
  return dpi <= 240 ? 160 : 230;
}

/** Executes a report that is shown as a grid, and changes it. */
@scriptClass("zorvquib.XtabDataService")
export class XtabDataService extends mix(Obj, _ResultSetXt, _ReportDataService, _ImageHelper) {
  /** The report's controller: `ab` names the report's visualization for each kind of device. */
  controller?: { ab?: string };

  override execute(params: ExecutionParams, callbacks?: ResultCallbacks, options?: ResultOptions): void {
    const mark = `${isTablet() ? TABLET : PHONE}^`;
    const named = this.controller?.ab?.split("|").find((piece) => piece.includes(mark));
    if (named) this.visName = named.slice(named.indexOf(mark) + mark.length);
    this.tzlId = params.tzlId || params.reportID || this.tzlId;
    const styleName = isTablet() ? "AndroidTabletMessageResultStyle" : "AndroidMessageResultStyle";
    super.execute({ taskId: "reportExecute", ...params, reportID: this.tzlId, styleName }, callbacks, options);
  }

  override getResults(options: ResultOptions = {}, callbacks?: RequestCallbacks): void {
    const { msgId, pbUnits, yPos, colsPerPage, rowsPerPage } = options;
    super.getResults(
      {
        taskId: "iPhoneGetReportResults",
        styleName: this.getDataStyle(),
        zoomFactor: getZoomFactor(),
        deviceMode: isTablet() ? TABLET : PHONE,
        msgId,
        ...(pbUnits && { pageByKeys: this.pageByUnitsToKeys(pbUnits) }),
        ...(yPos && { yPos }),
        ...(colsPerPage && { colsPerPage }),
        ...(rowsPerPage && { rowsPerPage }),
      },
      callbacks,
    );
  }

  sort({ sortKey, isAsc, subTotalsPos }: Change, callbacks?: RequestCallbacks): void {
    this.changeReport(
      {
        taskId: "gridSort",
        msgID: this.msgId,
        sortKey,
        sortOrder: isAsc ? 1 : 0,
        subtotalPos: subTotalsPos,
        clearSorts: 1,
      },
      callbacks,
      waitConfig(),
    );
  }

  /** A record with a form's id moves that form among the forms of its unit. */
  pivot({ unitId, unitType, attFormId, unitPos, axis }: Change, callbacks?: RequestCallbacks): void {
    this.changeReport(
      {
        taskId: "gridPivot",
        msgID: this.msgId,
        objectId: attFormId ?? unitId,
        pos: unitPos,
        objectType: attFormId ? FORM : unitType,
        ...(axis && { axis }),
      },
      callbacks,
      waitConfig(),
    );
  }

  drillGrid(drill: Change, callbacks?: RequestCallbacks): void {
    const { srcMsgId: msgID, drillPathKey, drillPathIndex, drillElements: elementList } = drill;
    const params = { taskId: "gridDrill", msgID, drillPathKey, drillPathIndex, elementList };
    this.changeReport(params, callbacks, executionConfig());
  }

  /** Drills from a grid of a document to a report of its own. */
  drill2Grid(drill: Change, callbacks?: RequestCallbacks): void {
    const { srcMsgId: msgID, drillPathKey, drillPathIndex, drillElements: elementList } = drill;
    const { nodeKey, rwGroupByElements, sliceId } = drill;
    this.changeReport(
      {
        taskId: "RWGridDrillToReport",
        msgID,
        displayMode: -1,
        retainParent: 3,
        retainThreshold: 3,
        drillPathKey,
        drillPathIndex,
        elementList,
        nodeKey,
        rwGroupByElements,
        ...(sliceId && { sliceId }),
      },
      callbacks,
      executionConfig(),
    );
  }

  pageBy(units: PageByUnit[], callbacks?: RequestCallbacks): void {
    const pageByKeys = this.pageByUnitsToKeys(units);
    const params = { taskId: "changePageBy", messageID: this.msgId, pageByKeys, ...this.describeExtent() };
    const wholeGrid = { taskId: "iPhoneGetReportResults", styleName: this.getDataStyle(), zoomFactor: 200 };
    const task = page.zorvApp.useBinaryFormat ? params : { ...params, ...wholeGrid };
    page.zorvApp.serverRequest(task, { ...callbacks, needsAnswer: true }, this.own(waitConfig()));
  }

  /** Fetches further rows, with all their columns. The grid itself says when they don't come. */
  downloadGridData({ rowPosition, maxRows }: Change, callbacks?: RequestCallbacks): void {
    const rows = { nodeKey: "", rowPosition, maxRows, colPosition: -1, maxColumns: -1 };
    const task = { taskId: "DocXtabIncrementalFetch", messageID: this.msgId, ...rows };
    page.zorvApp.serverRequest(task, { ...callbacks, needsAnswer: true }, this.own({ silent: true }));
  }

  /** The style in which the server writes the grid for its visualization. */
  getDataStyle(): string {
    return zorvquib.AndroidVisList?.getVis(this.visName)?.s ?? "QuibXtabStyle";
  }

  /** The server answers a change with a new execution, whose results follow. `complete` runs after these. */
  changeReport(params: TaskParams, callbacks: RequestCallbacks = {}, config: RequestConfig): void {
    const { failure, canceled } = callbacks;
    const success = (answer: any) => {
      this.visName = answer?.visName;
      this.getResults({ msgId: answer?.id }, callbacks);
    };
    page.zorvApp.serverRequest(params, { success, failure, canceled, needsAnswer: true }, this.own(config));
  }

  private own(config: RequestConfig): OwnedConfig {
    return { ...config, projectId: projectOf(this) };
  }
}
