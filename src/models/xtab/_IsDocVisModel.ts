import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { Action } from "../../host/_VisSelectionAndLinkDrillHelper";
import { unionKeys } from "../elementIds";
import { ACTION } from "../gridData";
import { type _IsDocXtabModel, GRID_UNIT } from "./_IsDocXtabModel";
import type { SelectedElement, TappedCell } from "./cell";

const selectorOf = ({ sc, eid, around }: SelectedElement) => ({
  ck: sc.ck,
  ctlKey: sc.ckey,
  tks: sc.tks,
  infowindowTarget: sc.infowindowTarget,
  eid,
  around,
});

/** A chart selects what the touched point stands for, in one selector or in several. */
export const _IsDocVisModel = defineMixin(
  "zorvquib._IsDocVisModel",
  <S extends Class<Mixed<typeof _IsDocXtabModel>>>(Super: S) =>
    class extends Super {
      override getAction(cells: TappedCell[], anchor?: Element | null, isSelected?: boolean): Action | undefined {
        const [cell] = cells;
        if (!((cell?.at ?? 0) & ACTION.selector)) return super.getAction(cells, anchor, isSelected);
        const a = this.getSelectAction(cell!);
        return a && { h: "onVisSelector", a };
      }

      getSelectAction({ k: src, anchor, scObjList = [] }: TappedCell): Record<string, any> | undefined {
        if (!scObjList?.length) return undefined;
        const action = { type: GRID_UNIT, src, sliceId: 1, sid: 1, anchor };
        const selectors = scObjList.map(selectorOf);
        if (selectors.length === 1) return { ...action, ...selectors[0] };
        const tks = unionKeys(...selectors.map((selector) => selector.tks));
        return { ...action, multiSelect: true, selectorObjects: selectors, tks };
      }
    },
);
