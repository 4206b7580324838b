import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { VisTextTooltip } from "../../vis/VisTextTooltip";
import { isCutOff } from "../../widgets/cutOff";
import { dom } from "../../widgets/dom";
import type { Touch, TouchHandlers } from "../../widgets/touch/_TouchGestures";
import type { Xtab } from "../base/Xtab";

/** Pixels that the cell's paddings take of a text. */
const PADDING = 30 * plainPixel();

/** A finger held on a cell shows its whole text when the cell has no room for it. */
export const _ShowsCutText = defineMixin(
  "zorvquib._ShowsCutText",
  <S extends Class<Xtab & TouchHandlers>>(Super: S) =>
    class extends Super {
      visTextTooltip?: VisTextTooltip;

      override unrender(keepDom?: boolean): void {
        this.visTextTooltip?.destroy();
        this.visTextTooltip = undefined;
        super.unrender(keepDom);
      }

      override touchSelectBegin({ target }: Touch): any {
        const td: HTMLElement | null = dom.findAncestorByName(target, "td", true, this.domNode);
        const area = dom.findAncestorByAttr(target, "trType", true, this.domNode)?.value;
        if (!td || !area || this.hasImgTag(td)) return;
        const isCut = isCutOff(td) || (!!td.firstElementChild && isCutOff(td.firstElementChild));
        if (isCut || this.getTextWidth(td, td.className) > td.offsetWidth - PADDING) this.showWholeText(td, area);
      }

      override touchSelectEnd(_touch?: Touch): void {
        this.visTextTooltip?.toggle(false);
      }

      override touchSelectCancel(): void {
        this.touchSelectEnd();
      }

      private showWholeText(td: HTMLElement, touchAreaType: string): void {
        if (!this.visTextTooltip) {
          const placeholder = this.domNode!.appendChild(document.createElement("div"));
          this.visTextTooltip = new VisTextTooltip({ placeholder, boundary: this.domNode });
          this.visTextTooltip.render();
        }
        this.visTextTooltip.updateContent(td, touchAreaType, td.textContent.trim());
      }

      /** Whether the cell shows a picture within a stack. */
      hasImgTag(td: Element): boolean {
        return !!td.querySelector(":scope > div:first-child > div:first-child > img");
      }

      /** The pixels that the cell's text needs; -1 for other contents. */
      getTextWidth(
        td: HTMLElement,
        cssClass = "",
        fontFamily = "",
        fontSize?: number | string,
        unit = "pt",
        isBold?: boolean,
      ): number {
        const content = td.firstChild;
        const isSpan = content instanceof HTMLSpanElement;
        if (!(content instanceof Text) && !isSpan) return -1;
        const measured = document.createElement(isSpan ? "span" : "td");
        measured.className = cssClass;
        measured.textContent = td.textContent;
        Object.assign(measured.style, {
          fontFamily,
          fontSize: fontSize ? `${fontSize}${unit}` : "",
          fontWeight: isBold === undefined ? "" : isBold ? "bold" : "normal",
          whiteSpace: "nowrap",
          maxWidth: "none",
        });
        let node = measured;
        if (!isSpan) {
          node = document.createElement("table");
          node.appendChild(document.createElement("tr")).append(measured);
        }
        node.style.position = "absolute";
        node.style.visibility = "hidden";
        this.domNode!.append(node);
        const width = measured.offsetWidth - (isSpan ? 0 : PADDING);
        node.remove();
        return width;
      }
    },
);
