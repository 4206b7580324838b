import { mobileApp, mobileTransport } from "../core/bridges";
import { type Class, defineMixin } from "../core/classes";
import { isInDots } from "../core/density";
import type { Obj } from "../core/Obj";
import { dom } from "../widgets/dom";

/** What the mixin needs of the widget. */
interface ActingWidget extends Obj {
  /** Tells what a touch on cells means. */
  xtabModel?: { getAction(cells: any[]): Action | undefined };
  /** The grid's holds the grid data in `data`, the other widgets' is the grid data. */
  model?: any;
  gridData?: any;
  dataBlocks?: any[];
  /** The key of the widget's unit. */
  getModelK(): string;
  getLinkAnswerValueForIG(attributeId?: string, formId?: string, elementId?: string): string | null;
  getLinkAnswerValueForHeatmapOrMicroChart(attributeId?: string, formId?: string, elementId?: string): string | null;
}

/** A handler's name and its argument. */
export interface Action {
  h: string;
  a?: any;
}

const GRID = "InteractiveGridAjaxVisualizationStyle";
const HEAT_MAP = "HeatMapVisualizationStyle";
const MICRO_CHART = "MicroChartsVisualizationStyle";

/** The box of the touched element in device pixels, as the phone app expects it; empty without one. */
function describeAnchor(anchor?: Element | null): string {
  if (!anchor) return "";
  // Where the page is laid out in them the phone app may name its density all the same.
  const density = isInDots() ? 1 : (mobileApp()?.getDeviceDensity?.() ?? 1);
  const { x, y, w, h } = dom.position(anchor);
  return JSON.stringify({ x: x * density, y: y * density, w: w * density, h: h * density });
}

function applySelection(action: any): void {
  const { ck, tks, infowindowTarget = null, ctlKey = null, eid, anchor } = action;
  mobileTransport()!.applyDocSelection(ck, tks, infowindowTarget, ctlKey, eid, describeAnchor(anchor));
}

/** Hands selections, links and drills to the phone app, which applies them and has the widget rendered again. */
export const _VisSelectionAndLinkDrillHelper = defineMixin(
  "zorvquib.nativeandroid._VisSelectionAndLinkDrillHelper",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The user touched cells. Answers whether that means anything. */
      performAction(this: ActingWidget, cells: any[]): boolean {
        const action = this.xtabModel?.getAction(cells);
        const handler = action && (this as any)[action.h];
        if (!handler) return false;
        handler.call(this, action.a, cells[0].node);
        return true;
      }

      onVisSelector(action: any): void {
        const { multiSelect, selectorObjects, anchor } = action;
        if (!multiSelect) applySelection(action);
        else {
          mobileTransport()!.applyMultiDocSelection(
            "setMultiDocSelectorElements",
            multiSelect,
            JSON.stringify(selectorObjects),
            describeAnchor(anchor),
          );
        }
      }

      onGridSelector(action: any): void {
        applySelection(action);
      }

      /** `node` is the touched node or cell; the link may ask for the element it stands for. */
      onLink(this: ActingWidget, { linkInfo }: any, node: any): void {
        // A value cell stands for the element of its row. The title of a column has none.
        const { id, n: name } = node._lp?._e ?? node._e ?? {};
        const { model } = this;
        const isGrid = model?.data?.visName === GRID;
        const isHeatMap = model?.visName === HEAT_MAP;
        if ((isGrid || isHeatMap) && !name) return;
        const prompt = linkInfo.ans?.[0];
        const asked = [prompt?.po?.did, prompt?.bfi, id] as const;
        let answer = name;
        if (isGrid) answer = this.getLinkAnswerValueForIG(...asked);
        else if (isHeatMap || model?.visName === MICRO_CHART) {
          answer = this.getLinkAnswerValueForHeatmapOrMicroChart(...asked);
        }
        mobileTransport()!.hanlderLinkDrilling(JSON.stringify(linkInfo), id ?? null, answer ?? null);
      }

      onDrill(this: ActingWidget, action: any, cell: any): void {
        const { drillPathIndex, drillPathKey, isWithin, drillElements } = action;
        const elements = JSON.stringify(drillElements);
        const key = this.getModelK();
        mobileTransport()!.handleDrill(drillPathIndex, drillPathKey, isWithin, elements, key, cell.idx ?? null);
      }

      /** The element's text in one form of an attribute. The grid has a title for each form. */
      getLinkAnswerValueForIG(
        this: ActingWidget,
        attributeId?: string,
        formId?: string,
        elementId?: string,
      ): string | null {
        // Each block of rows brings its own elements.
        const blocks = [this.gridData, ...(this.dataBlocks ?? [])];
        for (const title of blocks.flatMap((block) => block?.gts?.row ?? [])) {
          if (title.id !== attributeId || title.fid !== formId) continue;
          const element = title.es?.find(({ id }: any) => id === elementId);
          if (element) return element.n;
        }
        return null;
      }

      /** As above, for data whose titles list an element once for each of their forms. */
      getLinkAnswerValueForHeatmapOrMicroChart(
        this: ActingWidget,
        attributeId?: string,
        formId?: string,
        elementId?: string,
      ): string | null {
        for (const title of this.model?.gts?.row ?? []) {
          if (title.id !== attributeId) continue;
          const position = title.fs?.findIndex(({ id }: any) => id === formId) ?? -1;
          const element = title.es?.filter(({ id }: any) => id === elementId)[position];
          if (element) return element.n;
        }
        return null;
      }
    },
);
