import { type Class, defineMixin } from "../../core/classes";
import { _HasDataStyles } from "../../vis/_HasDataStyles";
import type { Xtab } from "../base/Xtab";

/** What the grids of the phone app have in common, above all the styles of their data. */
export const _HasXtabStyles = defineMixin(
  "zorvquib._HasXtabStyles",
  <S extends Class<Xtab & { postwidthChange(): void }>>(Super: S) =>
    class extends _HasDataStyles(Super) {
      /** Share of the speed that a fling loses every millisecond. */
      scrollerFriction = 0.0015;

      /** A grid that fits its window gets the window's new width. */
      override postwidthChange(): void {
        const { gridData, scrollboxNode, width } = this;
        if (gridData?.afw) {
          if (scrollboxNode) scrollboxNode.style.width = width ?? "";
          else this.scrollboxNodeCssText = `width: ${width}`;
        }
        super.postwidthChange();
      }

      override setModel(model: any): void {
        super.setModel(model);
        this.controller?.getPageByTree?.(false);
      }
    },
);
