import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { Action } from "../../host/_VisSelectionAndLinkDrillHelper";
import { page } from "../../host/page";
import { isMetricsTitle, parentOf } from "../grid/cells";
import {
  ACTION,
  type DrillPath,
  type GridData,
  type GridLink,
  type GridTitle,
  type LinkMap,
  titleIndex,
} from "../gridData";
import {
  COLUMNS,
  headersOf,
  isMetricCell,
  isValueCell,
  ROWS,
  type TappedCell,
  type XtabCell,
  type XtabWidget,
} from "./cell";
import { answerLink, type CurrentElement, chartParent, elementsAround } from "./linkAnswers";
import { canPivot, type Direction, type Movable, pivotAction, stepOf } from "./pivot";

export const DOCUMENT = 55;
const REPORT = 3;
/** Subtypes of documents and reports. */
export const DASHBOARD = 14081;
const GRAPH_REPORT = 769;
/** Sorts by a title's unit and form, by the values under a header, by a subtotal. */
const SORT = { title: 2, values: 4, subtotal: 5 } as const;
const METRIC = 4;
/** Object type of an attribute form. */
const FORM = 21;

/** What opening a link's target takes: the event for its kind, and the member that names it. */
export interface TargetEvent {
  evt: number;
  idMember: "documentID" | "objectID" | "reportID";
  reportViewMode?: number;
}

/** The record of a fetch of further rows, which comes back with the answer's `memo`. */
export interface DownloadAction {
  xtabId: string;
  rowPosition: number;
  maxRows: number;
  colPosition?: number;
  maxColumns?: number;
  memo?: any;
  [member: string]: any;
}

/** Puts an element's id into an address. Only what would change the address is written as its code. */
const insertId = (url: string, id: string) =>
  url.replace("&CurrentElement", () => id.replace(/[&#%+ ]/g, encodeURIComponent));

/**
 * Tells what the cells of a grid are and what a touch on them means, and builds the records of sorts, drills, pivots,
 * links and row fetches. Charts ask it about nodes of their own.
 */
@scriptClass("zorvquib.nativeandroid.XtabModel")
export class XtabModel extends Obj {
  /** The widget gives it through `set`. */
  data?: GridData;
  /** The widget; a model may do without. */
  xtab?: XtabWidget;
  controller?: any;

  getMessageId(): string | undefined {
    return this.data?.mid;
  }

  /** Whether the widget is a chart and not the grid. */
  isVis(): boolean {
    return !!(this.xtab ?? this.controller?.view)?.isVis?.();
  }

  // What a cell is

  /** `isSrcTitle`: the cell is a title itself. `data` is the row block that the cell came with. */
  getCellTitleInfo(cell?: XtabCell | null, data = this.data): { isSrcTitle: boolean; title?: GridTitle } {
    const titles = data?.gts;
    if (!cell || !titles) return { isSrcTitle: false };
    const title = isMetricCell(cell)
      ? (titles.col?.findLast(isMetricsTitle) ?? titles.row?.findLast(isMetricsTitle))
      : this.getTitles(cell.axis, data)[titleIndex(cell)!];
    return { isSrcTitle: cell.o === undefined && !isValueCell(cell), title };
  }

  /** `isHeader` is for the headers of metrics. */
  getCellInfo(cell?: XtabCell | null): { isTitle: boolean; isHeader: boolean; isMetric: boolean } {
    const isMetric = !!cell && (isMetricCell(cell) || Number(cell.otp) === -1);
    return { isTitle: this.getCellTitleInfo(cell).isSrcTitle, isHeader: isMetric && !!cell._e, isMetric };
  }

  /** The cell's title when a walk over the headers comes to it. */
  getPTitle(cell: XtabCell, axis: number): GridTitle | undefined {
    return this.isVis() ? cell.titleInfo : this.getTitles(axis)[titleIndex(cell)!];
  }

  getPCellParentNode(cell: XtabCell, axis: number): XtabCell | undefined {
    return this.isVis() ? chartParent(cell, axis) : parentOf(cell);
  }

  // What a touch means

  /** The handler and its argument for touched cells, the tapped one first; nothing when a touch does nothing there. */
  getAction(cells: TappedCell[], ..._more: unknown[]): Action | undefined {
    return this.getActionObject(cells);
  }

  getActionObject(cells: TappedCell[]): Action | undefined {
    return this.getLinkDrillAction(cells);
  }

  getLinkDrillAction(cells: TappedCell[]): Action | undefined {
    const [cell] = cells;
    const bits = cell?.at ?? 0;
    if (bits & ACTION.link) {
      const a = this.getLinkAction(cell!);
      return a && { h: "onLink", a };
    }
    const a = bits & ACTION.drill ? this.getDrillAction(cells) : undefined;
    return a && { h: "onDrill", a };
  }

  // Drills

  getAllDrillPathsForCell(cell: XtabCell, title = this.getCellTitleInfo(cell).title): DrillPath[] {
    return title?.dpsArray?.[0] ?? [];
  }

  getCellDrillsInfo(cell: XtabCell, title?: GridTitle): DrillPath | undefined {
    return this.getAllDrillPathsForCell(cell, title)[Number(cell.mix ?? 0)];
  }

  /** Nothing when the first cell has no drill path. */
  getDrillAction(cells: XtabCell[], path = this.getCellDrillsInfo(cells[0]!)): Record<string, any> | undefined {
    return (
      path && {
        srcMsgId: this.getMessageId(),
        isWithin: path.within,
        drillPathKey: path.k,
        drillPathIndex: path.dpi,
        drillElements: this.getDrillElements(cells),
      }
    );
  }

  // Links

  getCellLinksInfo(cell: XtabCell, title = this.getCellTitleInfo(cell).title): LinkMap | undefined {
    return title?.lm?.[Number(cell.mix ?? 0)];
  }

  getLinkAction(cell: TappedCell, index?: number): Record<string, any> | undefined {
    if (!this.isVis()) return this.getLinkActionImpl(cell, this.getCellTitleInfo(cell).title, index);
    return cell.node && this.getLinkActionImpl(cell.node, cell.node.titleInfo, index);
  }

  /** `title` may be anything that holds link maps, such as an area of a graph. */
  getLinkActionImpl(
    cell: XtabCell | undefined,
    title: Pick<GridTitle, "lm"> | undefined,
    index?: number,
  ): Record<string, any> | undefined {
    const map = title?.lm?.[Number(cell?.mix ?? 0)];
    const link = map?.links?.[index ?? map.di ?? 0];
    if (!link) return undefined;
    const action = { linkInfo: link, linkTarget: map!.onw === true ? "_blank" : "" };
    if (link.url) {
      const url = cell && title ? insertId(link.url, this.getElementId(cell)) : link.url;
      return { ...action, url };
    }
    const event = link.target && this.getTargetEvent(link.target);
    if (!event) return undefined;
    const { idMember, ...more } = event;
    return {
      ...action,
      ...more,
      [idMember]: link.target!.did,
      srcMsgId: this.getMessageId(),
      link: answerLink(
        link,
        { mid: this.getMessageId(), srct: this.getLinkSourceType(link) },
        cell && (() => this.getCurrentElements(cell)),
      ),
    };
  }

  /** How the link's target opens; nothing when it can't. */
  getTargetEvent({ t, st }: NonNullable<GridLink["target"]>): TargetEvent | undefined {
    switch (Number(t)) {
      case DOCUMENT:
        return Number(st) === DASHBOARD
          ? { evt: 2048001, idMember: "objectID" }
          : { evt: 32001, idMember: "documentID" };
      case REPORT:
        return { evt: 4001, idMember: "reportID", reportViewMode: Number(st) === GRAPH_REPORT ? 2 : 1 };
      default:
        return undefined;
    }
  }

  /** What the server takes the source of a link for. */
  getLinkSourceType(_link: GridLink): number {
    return 2;
  }

  /** The elements that answer the prompts of a link from the cell. */
  getCurrentElements(cell: XtabCell): Iterable<CurrentElement> {
    return elementsAround(cell, this);
  }

  // Sorts

  /** Ascending unless the grid is already sorted that way by the cell. */
  getSortAction(cell: XtabCell, isAsc = !cell.so): Record<string, any> {
    const { isSrcTitle, title } = this.getCellTitleInfo(cell);
    const [rowSubPos, colSubPos] = this.getSubTotalsPos();
    if (isSrcTitle) {
      const axis = Number(cell.axis);
      const { id: unitID, otp: unitType, fid: formId } = title ?? {};
      const sortKey = [unitType, unitID, formId, FORM, "", axis].join("!");
      const subTotalsPos = axis === ROWS ? rowSubPos : colSubPos;
      return { sortType: SORT.title, axis, isAsc, unitID, unitType, elementList: "", subTotalsPos, formId, sortKey };
    }
    const elements: string[] = [];
    let unitID: string | undefined;
    for (let at: XtabCell | undefined = cell; at; at = parentOf(at)) {
      if (at._e?.oid) unitID = at._e.oid;
      else if (at._e?.id) elements.push(at._e.id.replaceAll(";", "\\;"));
    }
    const axis = this.getHeaderSortAxis();
    const elementList = elements.join(";");
    return {
      sortType: title?.stt ? SORT.subtotal : SORT.values,
      axis,
      isAsc,
      unitID,
      unitType: METRIC,
      elementList,
      subTotalsPos: rowSubPos,
      ...(title?.stt && { stt: title.stt }),
      sortKey: [METRIC, unitID, "", "", elementList, axis].join("!"),
    };
  }

  /** The axis that a sort by the values under a header puts in order. */
  getHeaderSortAxis(): number {
    return ROWS;
  }

  /** The subtotal positions of the rows and of the columns. */
  getSubTotalsPos(): [rows: number | undefined, columns: number | undefined] {
    return [this.data?.gts?.rowSubPos, this.data?.gts?.colSubPos];
  }

  // Pivots

  getPivotAction(cell: XtabCell, direction?: Direction): Record<string, any> {
    return pivotAction(this.getMovable(cell), direction, this.getMetricPosition(cell, stepOf(direction)));
  }

  /** Whether a menu offers to move the cell's unit in that direction. */
  isPvtButtonVisible(cell: XtabCell, direction: Direction): boolean {
    return canPivot(this.getMovable(cell), direction);
  }

  /** The place, from 1, of a metric that moves by one step. */
  getMetricPosition(cell: XtabCell, step: number): number {
    return Number(cell.mix) + 1 + step;
  }

  // Rows

  getDownloadAction(
    rowPosition: number,
    maxRows: number,
    colPosition: number | undefined,
    maxColumns: number | undefined,
    xtabId: string,
    memo?: any,
    ..._more: unknown[]
  ): DownloadAction {
    return { xtabId, rowPosition, maxRows, colPosition, maxColumns, memo };
  }

  // Helpers

  getTitles(axis: XtabCell["axis"], data = this.data): GridTitle[] {
    return (Number(axis) === ROWS ? data?.gts?.row : data?.gts?.col) ?? [];
  }

  /** The element that a cell stands for. A value stands for the one of its row. */
  getElementId(cell: XtabCell): string {
    return (cell._e ?? cell._lp?._e)?.id ?? "";
  }

  private getMovable(cell: XtabCell): Movable {
    return { cell, title: this.getCellTitleInfo(cell).title, titles: this.getTitles(cell.axis) };
  }

  /** The headers of the cells as the server names them; a list where the phone app reads them. */
  private getDrillElements(cells: XtabCell[]): string[] | string {
    const isBinary = !!page.zorvApp?.useBinaryFormat;
    const elements: string[] = [];
    if (!this.getCellTitleInfo(cells[0]).isSrcTitle) {
      for (const header of cells.flatMap(headersOf)) {
        if (!isBinary) elements.push(nameUnit(header) + header.o);
        else {
          for (let at: XtabCell | undefined = header; at; at = parentOf(at)) {
            if (at._e) elements.push(nameUnit(at) + at._e.id);
          }
        }
      }
    }
    return isBinary ? elements : elements.join();
  }
}

const nameUnit = ({ axis = COLUMNS, ui = 0 }: XtabCell) => `${axis}A${Number(ui) + 1}A`;
