import { type Class, defineMixin } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import { type AnyMap, type Lacking, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import type { RequestCallbacks, ServerError } from "../../host/request";
import { type Chooser, takesBack } from "../../models/doc/takesBack";
import type { DocumentAnswer, SelectionEvent } from "../../models/document";
import { splitKeys } from "../../models/elementIds";
import type { ResultSetDocumentModel } from "../../models/ResultSetDocumentModel";
import type { DocumentView } from "../views/DocumentView";
import type { ResultSetController } from "./ResultSetController";

/** A widget of the document, as far as the controller asks it. */
export interface DocumentWidget {
  id: string;
  k?: string;
  defn?: any;
  model?: any;
  parent?: DocumentWidget;
  getKey?(): string | undefined;
  /** Forgets the edits that wait. */
  clear?(): void;
  /** These edits. */
  updatedCellsMap?: object | null;
  autoRefresh?(): void;
  /**
   * Its data may name the elements that it is grouped by, or their places in the document's element table. `p` are those of what
   * is around a window.
   */
  node?: { data?: { pbes?: unknown[] }; p?: { pbes?: unknown[] } };
  [member: string]: any;
}

/** What the model of another host lacks. */
export type DocumentModel = Lacking<
  ResultSetDocumentModel,
  "isHeldByPhone" | "calculate" | "findInfoWindow" | "hasEdits" | "dropEdits" | "choices" | "chooseAgain"
>;
export type DocumentPages = Lacking<
  DocumentView,
  "withUnit" | "finishInput" | "noteEdit" | "closeInfoWindows" | "closeTopInfoWindow"
>;

const FORBIDDEN = 403;

/** What selections and changes of single units have a document's controller do. */
export const _IsDocController = defineMixin(
  "zorvquib._IsDocController",
  <S extends Class<ResultSetController>>(Super: S) =>
    class extends Super {
      declare model: DocumentModel;
      declare view?: DocumentPages;
      /** A drill is on its way. */
      _inProcess = false;

      /** Whether a request is on its way; from now on one is. */
      isInRequest(): boolean {
        const isBusy = this._inProcess;
        this._inProcess = true;
        return isBusy;
      }

      override docRequestComplete(): void {
        this._inProcess = false;
      }

      /** For a request that changes a grid in its place. `keepsDefinition` takes over the definition of the answer. */
      _getXtabCallback(widget: DocumentWidget, keepsDefinition = false): RequestCallbacks {
        const { defn } = widget;
        const tell = (state: number) => defn?.set?.("readyState", state);
        let targets: ReturnType<ResultSetDocumentModel["getTargetDefn"]> = { [getKey(widget)]: defn };
        return this.model.newCallback({
          submission: () => tell(EnumReadystate.WAITING),
          success: ({ pukeys, data, defn: changed, puFilters }: DocumentAnswer) => {
            if (this.destroyed) return;
            if (pukeys) targets = this.model.getUnitDefinitions(pukeys);
            const keys = pukeys ? splitKeys(pukeys) : undefined;
            this.model.partialUpdate(data, targets, keepsDefinition ? changed : undefined, keys, puFilters);
          },
          failure: (error: ServerError) => {
            const { code, message } = error;
            if (Number(code) === FORBIDDEN && page.zorvApp.isSingleTier) return;
            // The request's own report would say it once more.
            error.handledError = true;
            // An answer that can't be read has no code, and one that never came has 0.
            zorvquib.alert(Number(code) ? `${code}: ${message}` : message);
          },
          complete: () => {
            tell(EnumReadystate.IDLE);
            this.docRequestComplete();
          },
        });
      }

      _addNodeKeyToAction<A extends AnyMap>(widget: DocumentWidget, action: A): A {
        return Object.assign(action, { nodeKey: getKey(widget) });
      }

      onGridSelector(selector: Chooser & { sid?: unknown }, event: SelectionEvent): void {
        const { model } = this;
        const targets = event.suppressIW ? [] : [event.ifw, event.tks];
        const windows: string[] = targets.flatMap((keys) => model.getTargetInfoWin(keys));
        Object.assign(event, { sid: selector.sid });
        model.slice(event, takesBack(selector));
        for (const key of windows) model.showInfoWin(key, event.anchor, "h", true);
      }

      onVisSelector(visualization: any, event: SelectionEvent): void {
        const [key] = event.anchor ? this.model.getTargetInfoWin(event.tks) : [];
        if (key) this.model.showInfoWin(key, event.anchor, "h", true);
        visualization.xtabModel?.docModel?.slice(event, takesBack(visualization));
      }

      /** The elements by which the widget, or what is around it, is grouped. */
      getGroupByElements(widget?: DocumentWidget): string[] {
        for (let at = widget; at; at = at.parent) {
          const found = at.node?.data?.pbes ?? at.node?.p?.pbes;
          if (!found) continue;
          const elements = this.model?.data?.elems;
          return found.map((one) => (Number.isNaN(Number(one)) ? one : elements?.[Number(one)])) as string[];
        }
        return [];
      }

      override setData(data: DocumentAnswer, reload?: boolean): void {
        const { view, model } = this;
        const unloads = !!reload && !!view?.unloadLayouts;
        if (unloads) view.unloadLayouts(undefined, false);
        model.loadLayout(data, !unloads && reload);
        if (this.hasPageBy()) this.getPageByTree(true);
      }

      /** Hook: a zoomed layout was centred. */
      nudgeWidget(_id: string, _offset: object): void {}
    },
);

const getKey = (widget: DocumentWidget): string => (widget.getKey?.() ?? widget.k)!;
