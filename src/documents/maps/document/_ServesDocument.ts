/** What maps do in a document, whoever draws them: a marker selects its element and opens a part of the document. */
import { type Class, defineMixin, type Mixed } from "../../../core/classes";
import { progressConfig } from "../../../models/doc/service";
import type { UnitDefinition, UpdateIds } from "../../../models/document";
import { splitKeys } from "../../../models/elementIds";
import type { SelectorControl } from "../../../models/gridData";
import { targetKeysOf } from "../../../models/targets";
import type { AnyDocModel } from "../../../models/ViewerDocModel";
import type { Vis } from "../../../vis/Vis";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { pixelsOf } from "../../_ContainsDocObjects";
import type { _IsRwDocument, LayoutRequest } from "../../_IsRwDocument";

const SEPARATOR = "\u001F";
const ATTRIBUTE = "12";

/** The panel stack that a selection has brought. */
export interface WindowContent {
  /** Its key, and the id of its node. */
  psKey: string;
  psId: string;
  defn: UnitDefinition;
  /** Pixels. */
  width: number;
  height: number;
}

export const _ServesDocument = defineMixin(
  "zorvquib.maps._ServesDocument",
  <S extends Class<Vis & { gridData?: any; defn?: any; node?: any }>>(Super: S) =>
    class extends Super {
      override formatHandlers: Record<string, FormatHandler> = {
        domNode: [
          "left",
          "top",
          "z-index",
          "height",
          "width",
          "border",
          "border-color",
          "border-style",
          "border-width",
        ],
      };
      /** The selector control of the first row title. */
      sc?: SelectorControl;
      /** Markers open a layout of the document, which is shown for their element. */
      iwDocLayout = false;
      declare iwLayoutKey: string;
      /** The layout on show before a marker opened another. */
      preIWLayout?: any;

      get docModel(): AnyDocModel {
        return this.model?.docModel;
      }
      /** The document's view. */
      get doc(): Mixed<typeof _IsRwDocument> {
        return this.model?.controller?.view;
      }

      /** `dl` and `lyt` of the map's properties. */
      readWindowLayout(properties?: Record<string, any>): void {
        if (!properties) return;
        this.iwDocLayout = Number.parseInt(properties["dl"], 10) === 1;
        this.iwLayoutKey = properties["lyt"];
      }

      getInfoWindowSelectorControl(data = this.gridData): SelectorControl | undefined {
        if (data?.eg == null) this.sc ??= data?.gts?.row?.[0]?.sc;
        return this.sc;
      }

      /** The key of the first of its targets that is an information window. */
      findSelectorTarget(control = this.getInfoWindowSelectorControl()): string | undefined {
        return control?.tks ? this.docModel.getTargetInfoWin(splitKeys(control.tks))[0] : undefined;
      }

      /** How a layout is asked for that shows the one element. */
      getLayoutRequest(attributeId: string, elementId: string | number): LayoutRequest {
        return { layoutKey: this.iwLayoutKey, groupByIDs: [attributeId, ATTRIBUTE, elementId].join(SEPARATOR) };
      }

      rememberLayout(): void {
        this.preIWLayout ??= this.doc.getLayout(this.defn?.["_lkz"] ?? this.docModel.getCurrentLayoutKey());
      }

      /** The page goes on with the layout around the map, unless it has left it or ends. */
      resetLayout(): void {
        const layout = this.preIWLayout;
        this.preIWLayout = undefined;
        if (layout && this.docModel?.getCurrentLayoutKey() === this.iwLayoutKey) this.doc.selectLayout(layout, true);
      }

      /**
       * Selects an element. `open` gets the information window that it fills, if any, before the document shows what
       * has changed, and may answer the element that further windows point at.
       */
      selectElement(eid: string, open: (content: WindowContent) => HTMLElement | undefined): void {
        const control = this.getInfoWindowSelectorControl();
        const { docModel } = this;
        const tks = control && targetKeysOf(control, docModel.getCGBMap?.());
        if (!tks) return;
        const service = docModel.getDataService()!;
        const { ck, ckey: ctlKey, include } = control as SelectorControl & { include?: boolean };
        const success = (answer: any) => {
          if (this.destroyed) return;
          const targets = docModel.getTargetDefn(answer.pukeys ?? tks);
          const ids: UpdateIds = docModel.updateDataCache(answer.data, targets);
          const psKey = this.findSelectorTarget(control);
          const defn = psKey && docModel.getTargetDefn(psKey)?.[psKey];
          let anchor: HTMLElement | undefined;
          if (defn) {
            const first = `*l${answer.currlaykey}*k${psKey}*x1*t${docModel.buildTime}`;
            const psId = docModel.findInfoWindow?.(psKey, this)?.id ?? first;
            const formats = defn.fmts ?? {};
            const height = pixelsOf(formats.p_fmts?.height ?? formats.height) || 0;
            anchor = open({ psKey, psId, defn, width: pixelsOf(formats.width) || 0, height });
            // The map shows this one itself.
            if (ids.ifws) delete ids.ifws[psKey];
          }
          docModel.raiseEvent({ name: "partialUpdate", tree: answer.data, ids, anchor });
        };
        const action = service.getSelectorElementsAction({ ck, eid, ctlKey, include, tks });
        service.submitUpdates(action, { success }, { config: progressConfig(), params: { onAndroid: true } });
      }
    },
);
