import { type Class, defineMixin } from "../../core/classes";
import type { Xtab } from "../base/Xtab";

/** Gives the grid's styles a sheet of their own, which lives as long as the rendering. */
export const _HasXtabStyles = defineMixin(
  "zorvquib._HasXtabStyles",
  <S extends Class<Xtab & { postwidthChange(): void }>>(Super: S) =>
    class extends Super {
      /** Share of the speed that a fling loses every millisecond. */
      scrollerFriction = 0.0015;
      xtabStyleSheet?: HTMLStyleElement;

      override preBuildRendering(): boolean | void {
        this.removeStyles();
        this.updateXtabStyles(this.model?.data?.cssString);
        return super.preBuildRendering();
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        this.removeStyles();
      }

      /** Adds rules until the next rendering. */
      updateXtabStyles(rules?: string): void {
        if (!rules) return;
        this.xtabStyleSheet ??= document.head.appendChild(document.createElement("style"));
        this.xtabStyleSheet.append(rules);
      }

      private removeStyles(): void {
        this.xtabStyleSheet?.remove();
        this.xtabStyleSheet = undefined;
      }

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
