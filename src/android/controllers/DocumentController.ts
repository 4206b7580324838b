import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { hash } from "../../core/util/hash";
import { string } from "../../core/util/string";
import { decodeQueryValue } from "../../core/util/url";
import { page } from "../../host/page";
import type { DocModel } from "../../models/DocModel";
import type { GridFetch } from "../../models/document";
import { buildLinkParams } from "./linkParams";

/** A widget of the document, as far as the controller asks it. */
interface DocumentWidget extends Obj {
  k?: string;
  getKey?(): string | undefined;
  /** Forgets the edits that wait. */
  clear?(): void;
  /** These edits. */
  updatedCellsMap?: object | null;
  autoRefresh?(): void;
  /** Its data may name the elements that it is grouped by, or their places in the document's element table. */
  node?: { data?: { pbes?: unknown[] } };
}

const SEPARATOR = "\u001F";
/** Events of links to a report and to a document. */
const REPORT = 4001;
const DOCUMENT = 2048001;
const DOCUMENT_TYPE = 55;
const MARK = 1;
/** Milliseconds that the server gets to calculate with an edit. */
const REFRESH_DELAY = 250;

/** An address that opens an object of the app itself. */
function isInApp({ protocol, authority, path }: AnyMap): boolean {
  return protocol !== "zorv" && (/^(zorvWeb|Main\.aspx)$/.test(authority) || /(zorvWeb|Main\.aspx)$/.test(path));
}

/** Answers what the units of a document ask for. A page that shows a single widget gives it one that is never started. */
@scriptClass("zorvquib.android.controllers.DocumentController")
export class DocumentController extends Obj {
  /** The document's view, or the only widget of the page. */
  view?: any;
  model?: DocModel;
  /** The user has edited something since the document was opened or submitted. */
  hasTxChanges = false;
  /** Key of a unit that the document is grouped by → the element that a link asked for. */
  desiredUnits?: Record<string, string>;

  /** A tap that meant nothing to the widget under it. */
  viewTap(): void {}

  /** A grid needs rows that it doesn't hold. */
  onDownloadGridData(widget: DocumentWidget, action: GridFetch): void {
    action.nodeKey = (widget.getKey?.() ?? widget.k)!;
    this.model!.downloadGridData(action);
  }

  /** Sends an edit of a grid or a field. */
  onTransactionUpdates(widget: DocumentWidget, update: AnyMap, autoRefresh?: boolean): void {
    const model = this.model!;
    if (page.zorvApp.useBinaryFormat) {
      const success = () => {
        // What has arrived is forgotten already: an edit that is still there was made meanwhile.
        if (hash.isEmpty(widget.updatedCellsMap)) widget.clear?.();
        model.clearTxDeltaUpdate();
        if (autoRefresh) widget.later("autoRefresh", { after: REFRESH_DELAY, survivesUnrender: true });
      };
      const service = model.getDataService()!;
      const send = update.manipulation === MARK ? "txMarkRows" : "txChangeData";
      service[send](update, model.newCallback({ success }));
    } else if (autoRefresh) widget.autoRefresh?.();
    this.hasTxChanges = true;
  }

  /** The request that following a link would send; nothing for one that leaves the app. */
  getLinkRequest(action: AnyMap): AnyMap | undefined {
    const request = action.url ? this.getAddressRequest(action) : buildLinkParams(action);
    if (!request?.link) return request;
    const { link, ...others } = request;
    return { ...others, linkAnswers: link.toXml() };
  }

  /** The elements by which the widget, or what is around it, is grouped. */
  getGroupByElements(widget?: DocumentWidget): string[] {
    for (let at = widget; at; at = at.parent) {
      const found = at.node?.data?.pbes;
      if (!found) continue;
      const elements = (this.model as AnyMap | undefined)?.data?.elems;
      return found.map((one) => (Number.isNaN(Number(one)) ? one : elements?.[Number(one)]));
    }
    return [];
  }

  private getAddressRequest({ url, src }: AnyMap): AnyMap | undefined {
    const uri = string.parseUri(url);
    if (!isInApp(uri)) return undefined;
    const request = buildLinkParams(this.getInAppParams(uri, src));
    const event = Number.parseInt(uri.queryKey.evt, 10);
    if (event === REPORT) return { ...request, taskID: "reportExecute", styleName: "AndroidMessageResultStyle" };
    if (event !== DOCUMENT) return request;
    const { desiredUnits, ...others } = request;
    const desiredElements = Object.entries(desiredUnits ?? {})
      .flat()
      .join(SEPARATOR);
    return { ...others, ...(desiredElements && { desiredElements }), taskID: "RWExecute", objType: DOCUMENT_TYPE };
  }

  /** What the address says goes before what the document adds. */
  private getInAppParams({ queryKey }: AnyMap, source?: DocumentWidget): AnyMap {
    const params: AnyMap = {
      srcMsgId: this.model?.mid,
      desiredUnits: this.getDesiredUnits(source && this.getGroupByElements(source)),
    };
    for (const name in queryKey) params[name] = decodeQueryValue(queryKey[name]);
    return params;
  }

  /** For each unit that the layout is grouped by the given element, or the one on show. */
  private getDesiredUnits(elements?: string[]): Record<string, string> {
    const units = (this.desiredUnits ??= {});
    const { groupbys = [] } = this.model?.getLayoutDataNode(this.model.currlaykey)?.gbys ?? {};
    const given = elements ? groupbys.slice(0, elements.length) : groupbys;
    given.forEach(({ unit }, index) => {
      const element = elements ? elements[index] : unit?.elms?.[unit.idx ?? -1]?.v;
      if (unit?.target && element !== undefined) units[unit.target.did] = element;
    });
    return units;
  }
}
