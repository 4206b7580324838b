/** What the list boxes know of their items: style classes, and the selection by clicks with control and shift. */
import { type Class, defineMixin } from "../../core/classes";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import { type BoxItemRenderer, ButtonItemRenderer, DivItemRenderer } from "./itemRenderers";
import type { ListBase } from "./ListBase";

export const _RendersItemDivs = defineMixin(
  "zorvquib._RendersItemDivs",
  <S extends Class<ListBase>>(Super: S) =>
    class extends Super {
      tableCssClass = "zorvquib-ListBox-table";
      tableCssText = "";
      rowCssClass = "";
      rowCssText = "";
      cellCssClass = "zorvquib-ListBox-cell";
      cellCssText = "";
      itemCssClass = "zorvquib-ListBox-item";
      itemCssText?: string;
      itemSelectedCssClass = "selected";
      /** The item's member that holds its shown name. */
      itemDisplayField = "n";
      override itemRenderer: BoxItemRenderer | null = DivItemRenderer;
      /** The last selection was a range. */
      rangeSelected = false;
      /** Gives an item another name than its member does. */
      getItemName?(item: any, index: number): string;

      /** The item's node that the event hit, with its index as a text. */
      _findMatch(win: Window, event: any): { node: any; value: string } | null {
        return dom.findAncestorByAttr(dom.eventTarget(win, event), "zorvidx", true, this.itemsNode);
      }

      /** A click with the shift key would select text of the page. */
      premousedown(event: DomEvent): boolean | void {
        if (event.shiftKey) event.preventDefault();
      }

      preclick({ hWin, e, ctrlKey, shiftKey }: DomEvent): boolean | void {
        let index = Number.parseInt(this._findMatch(hWin, e)?.value ?? "", 10);
        if (Number.isNaN(index)) return;
        if (ctrlKey || shiftKey) dom.clearBrowserHighlights(hWin);
        if (this.multiSelect && (this.selectionPolicy === "toggle" || ctrlKey)) {
          const hadNoAnchor = this.rangeSelected || this.selectedIndex === -1;
          const before = this.selectedIndices;
          this.toggleSelect(index);
          // Refused.
          if (this.selectedIndices === before) return;
          if (hadNoAnchor && this.selectedIndices[index + 1]) index++;
          this.selectedIndex = index;
          this.rangeSelected = false;
        } else if (this.multiSelect && shiftKey) {
          this.rangeSelected = true;
          this.rangeSelect(index);
        } else {
          this.singleSelect(index);
          this.rangeSelected = false;
        }
      }
    },
);

export const _RendersItemButtons = defineMixin(
  "zorvquib._RendersItemButtons",
  <S extends Class<ListBase>>(Super: S) =>
    class extends _RendersItemDivs(Super) {
      override itemRenderer: BoxItemRenderer | null = ButtonItemRenderer;
    },
);
