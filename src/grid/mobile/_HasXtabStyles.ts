import { type Class, defineMixin } from "../../core/classes";
import { _HasDataStyles } from "../../vis/_HasDataStyles";
import type { Xtab } from "../base/Xtab";

/** What the grids of the phone app have in common: the styles of their data, and a picture of themselves. */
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

      /** A picture of the grid, for what lies behind a dialog. */
      getMaskNode(): HTMLElement {
        const node = document.createElement("div");
        for (const shown of [this.xtabStyleSheet, this.domNode]) if (shown) node.append(shown.cloneNode(true));
        return node;
      }

      override setModel(model: any): void {
        super.setModel(model);
        this.controller?.getPageByTree?.(false);
      }
    },
);
