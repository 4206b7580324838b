import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { all } from "../../core/registry";
import { ACTION } from "../../models/gridData";
import { allowsAll } from "../../models/targets";
import type { TappedCell } from "../../models/xtab/cell";
import { chosenBy } from "../data/entityTree";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import type { VisHeatMapBase } from "../VisHeatMapBase";
import type { HeatMapFrames } from "./_HasHeatMapFrames";
import { detectTouchModes, linkAction, selectionAction } from "./actions";

/** What people have selected. It belongs to the data, which another widget may show later. */
interface Selection {
  idx: string;
  /** It was taken back. */
  selectAll: boolean;
}

interface ActionRequest {
  entity?: HeatMapEntity;
  /** See `ACTION`. */
  type: number;
  needSelectAll?: boolean;
  /** Where what the selection opens is shown. */
  anchor?: Element;
}

/** Selects entities and follows their links. */
export const _HasHeatMapSelection = defineMixin(
  "zorvquib._HasHeatMapSelection",
  <S extends Class<VisHeatMapBase & HeatMapFrames>>(Super: S) =>
    class extends Super {
      // What a tap does, see `TouchModes`
      hasSelector = false;
      hasGridTarget = false;
      hasLinkDrill = false;
      firstRowLinkDrillIndex?: number;
      firstColLinkDrillIndex?: number;

      /** The user took the selection back, so that all elements are selected. */
      selectAll = false;

      /** The last selection was refused: what was selected before it is selected again. */
      takeBackChoice?(): void;

      override prepare(): string {
        const error = super.prepare();
        if (!error) Object.assign(this, detectTouchModes(this.model!, this.xtabModel?.docModel?.defn));
        this.takeSelection();
        return error;
      }

      /** New data say what is selected in them, until people select something else. */
      takeSelection(): void {
        const selection: Selection | undefined = this.model?.selection;
        this.selectAll = !!selection?.selectAll;
        if (selection) this.previousSelected = this.getObjectByIdx(selection.idx);
      }

      override frameSelection(): void {
        const { previousSelected, selectAll, selectionHighlightBox } = this;
        const isShown = !selectAll && !previousSelected?.deleted;
        if (!isShown || !this.highlightEntity(selectionHighlightBox, previousSelected)) {
          selectionHighlightBox.style.display = "none";
        }
      }

      /**
       * Selects what the touched entity stands for. Once more, and all are selected, where that is possible, or its window
       * opens again, unless the touch was beside the map.
       */
      doSelection(touched?: HeatMapEntity, isBeside?: boolean): void {
        const entity = chosenBy(this, touched);
        if (!entity) return;
        const { id, model: data, previousSelected, selectAll } = this;
        const before: Selection = { idx: previousSelected?.idx ?? "", selectAll };
        this.takeBackChoice = () => {
          data!.selection = before;
          // The layout may have been left and shown again.
          const map: this | undefined = all[id];
          if (map?.model !== data) return;
          map!.takeSelection();
          if (map!.hasRendered) map!.frameSelection();
        };
        if (entity !== previousSelected || (!isBeside && !selectAll && this.opensAgainFor(entity))) {
          this.selectAll = false;
          this.previousSelected = entity;
        } else if (!this.toggleSelectAll(entity)) return;
        data!.selection = { idx: entity.idx, selectAll: this.selectAll } satisfies Selection;
        this.frameSelection();
        const { selectAll: needSelectAll, selectionHighlightBox: anchor } = this;
        const action = this.getActionObj({ entity, type: ACTION.selector, needSelectAll, anchor });
        if (!action?.scObjList?.length) return;
        // The frame is hidden then.
        if (needSelectAll) delete action.anchor;
        this.performAction([action]);
      }

      private opensAgainFor(entity: HeatMapEntity): boolean {
        const cell = selectionAction(this, entity, this.selectionHighlightBox);
        return this.opensWindowAgain(cell, allowsAll(this.model!.gts!.row![entity.level]!.sc));
      }

      /** Answers whether the selection has changed. */
      toggleSelectAll({ level }: HeatMapEntity): boolean {
        if (this.hasGridTarget && !allowsAll(this.model!.gts!.row![level]!.sc)) return false;
        this.selectAll = !this.selectAll;
        return true;
      }

      doLinkDrill(entity?: HeatMapEntity): void {
        const action = this.getActionObj({ entity, type: ACTION.link });
        if (!action) return;
        this.highlightEntity(this.selectionHighlightBox, entity);
        this.performAction([action]);
      }

      getActionObj({ entity, type, needSelectAll, anchor }: ActionRequest): TappedCell | null {
        if (!entity) return null;
        if (type === ACTION.link) return linkAction(this, entity) ?? null;
        return anchor ? selectionAction(this, entity, anchor, needSelectAll) : null;
      }

      getModelKey(): string | undefined {
        return this.model?.k;
      }
    },
);

export type HeatMapSelection = Mixed<typeof _HasHeatMapSelection>;
