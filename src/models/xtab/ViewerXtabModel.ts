import { scriptClass } from "../../core/classes";
import { resolveFeature } from "../../core/loader";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { isMetricsTitle } from "../grid/cells";
import type { DrillPath, GridLink, GridTitle } from "../gridData";
import type { AnswerElement } from "../ResultSetLink";
import { COLUMNS, ROWS, type XtabCell } from "./cell";
import type { CurrentElement } from "./linkAnswers";
import { DASHBOARD, DOCUMENT, type DownloadAction, type TargetEvent, XtabModel } from "./XtabModel";

/** View modes of a document: interactive, and the one that needs a plug-in of the browser. */
const INTERACTIVE = 8192;
const PLUG_IN = 2048;
/** The first browser generation that shows interactive documents, as older ones name it. */
const BROWSER_VERSION = 9;

/** An element that was selected on a graph, with its attribute. */
interface GraphElement extends AnswerElement {
  /** Id and display forms of the attribute. */
  id?: string;
  dfi?: any;
  v?: string;
}

/** Cells, or what was hit on a graph: the selected elements take the place of headers. */
interface GraphCell extends XtabCell {
  els?: GraphElement[];
}

const currentElement = ({ id, disp_n, dfi, v, ei, emt }: GraphElement): CurrentElement => ({
  attribute: { id, n: disp_n, dispForms: dfi },
  element: { ei, disp_n, emt },
  v,
});

/** The model of report grids and of grids in the document viewer, which talk to the server themselves. */
@scriptClass("zorvquib.XtabModel")
export class ViewerXtabModel extends XtabModel {
  /** Paths of other metrics than the cell's are left out. */
  override getAllDrillPathsForCell(cell: XtabCell, title = this.getCellTitleInfo(cell).title): DrillPath[] {
    const metric = cell._e?.oid;
    return (title?.dp ?? []).filter(({ oid }) => !metric || !oid || oid === metric);
  }

  override getCellDrillsInfo(cell: XtabCell, title?: GridTitle): DrillPath | undefined {
    const paths = this.getAllDrillPathsForCell(cell, title);
    // Where paths of other metrics are left out, the cell's own stands before its metric index.
    return paths[Number(cell.mix ?? 0)] ?? paths.find(({ oid }) => oid && oid === cell._e?.oid);
  }

  override getDrillAction(cells: XtabCell[], path?: DrillPath): Record<string, any> | undefined {
    const action = super.getDrillAction(cells, path);
    return action && { ...action, sliceId: this.xtab?.sid };
  }

  override getTargetEvent(target: NonNullable<GridLink["target"]>): TargetEvent | undefined {
    if (Number(target.t) !== DOCUMENT || Number(target.st) !== DASHBOARD) return super.getTargetEvent(target);
    const modes = target.dvm ?? 0;
    const usesPlugIn = modes & PLUG_IN && resolveFeature("run-qx-flash");
    if (!(modes & (INTERACTIVE | PLUG_IN)) || usesPlugIn) return { evt: 2048001, idMember: "documentID" };
    if ((document as any).documentMode < BROWSER_VERSION) {
      const text =
        "To work with HTML5 dashboards, please turn off your browser Compatibility View or update your browser to one of the following browser versions: Chrome, Firefox, Safari, Internet Explorer 9 or above.";
      zorvquib.alert(desc(12187, text));
      return undefined;
    }
    return { evt: 3140, idMember: "objectID" };
  }

  override getLinkSourceType({ target }: GridLink): number {
    return Number(target?.t ?? 2);
  }

  override getCurrentElements(cell: GraphCell): Iterable<CurrentElement> {
    return cell.els?.map(currentElement) ?? super.getCurrentElements(cell);
  }

  override getElementId(cell: GraphCell): string {
    return cell.els?.[0]?.ei ?? super.getElementId(cell);
  }

  override getHeaderSortAxis(): number {
    return this.getTitles(COLUMNS).some(isMetricsTitle) ? ROWS : COLUMNS;
  }

  override getSubTotalsPos(): [rows: number | undefined, columns: number | undefined] {
    return this.data?.gts ? super.getSubTotalsPos() : [0, 0];
  }

  /** A grid may hide some of its metrics: the place is then the one of the next metric on show, among all. */
  override getMetricPosition(cell: XtabCell, step: number): number {
    const shown = this.getCellTitleInfo(cell).title?.es ?? [];
    const all = this.data?.gsi?.mx ?? [];
    const next = shown[(cell.idx ?? 0) + step];
    const place = shown.length < all.length ? all.findIndex(({ did }) => next && did === next.oid) : -1;
    return place < 0 ? (cell.idx ?? 0) + 1 + step : place + 1;
  }

  override getDownloadAction(
    rowPosition: number,
    maxRows: number,
    colPosition: number | undefined,
    maxColumns: number | undefined,
    xtabId: string,
    memo?: any,
    rowMode?: any,
  ): DownloadAction {
    return {
      ...super.getDownloadAction(rowPosition, maxRows, colPosition, maxColumns, xtabId, memo),
      ...(rowMode !== undefined && { rowMode }),
    };
  }
}
