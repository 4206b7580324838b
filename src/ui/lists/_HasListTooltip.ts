/** Shows a tooltip beside or below the list item under the pointer. */

import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { string } from "../../core/util/string";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { isCutOff } from "../../widgets/cutOff";
import { dom } from "../../widgets/dom";
import type { _IsList } from "./_IsList";
import type { ListBase } from "./ListBase";

interface TooltipCss {
  /** For a tooltip on that side of its item. */
  leftCssClass?: string;
  rightCssClass?: string;
  /** More classes for the tooltip of an item. */
  getItemCssClass?(item: any): string | undefined;
  /** The result of all. */
  cssClass?: string;
}

/** Pixels between a tooltip beside its item and the edge of the window. */
const MARGIN = 40 * plainPixel();

export const _HasListTooltip = defineMixin(
  "zorvquib.ui._HasListTooltip",
  <S extends Class<ListBase & Mixed<typeof _IsList>>>(Super: S) =>
    class extends Super {
      /** "horizontal": beside the item, on the side with more room. "vertical": below it. */
      tooltipOrientation = "horizontal";
      /** Pixels between the item and the tooltip. */
      tooltipOffset = 8;
      tooltipMarkup = `<div class="content" style="{@cssText}">{@text}</div>`;
      tooltipCss: TooltipCss = {};
      tooltipContrast = false;
      /** Only items whose text is cut have one. */
      showTooltipForLargeText?: boolean;
      keepArrowXPos?: boolean;
      keepArrowYPos?: boolean;
      /** Brought by `_HasPopup`. */
      _lastOpened?: any;

      /** Markup; without it no tooltip shows. */
      getTooltipText(item: any): string {
        return string.encodeHtmlString(item.ttp) || string.encodeHtmlString(item.n);
      }

      override showTooltip(event: any, win: Window): void {
        if (this.hasOpenTooltip || this._lastOpened?.visible) return;
        const target = dom.eventTarget(win, event);
        const item = this.getItemFromTarget(target);
        // A long text wraps at its blanks; of several in a row all but one stay as they are.
        const text = item && this.getTooltipText(item)?.replace(/&nbsp;(?!&nbsp;)/g, " ");
        if (!text) return;
        const node = this.getItemNodeFromTarget(target)!;
        if (this.showTooltipForLargeText && !isCutOff(node)) return;

        const { place, sideClass, cssText } = this.placeTooltip(node);
        const { tooltipCss, keepArrowXPos, keepArrowYPos } = this;
        const classes = [
          this.tooltipContrast ? `${sideClass} contrast` : sideClass,
          tooltipCss.getItemCssClass?.(item),
        ];
        this.tooltipCss = { ...tooltipCss, cssClass: classes.filter(Boolean).join(" ") };
        const content = string.apply(this.tooltipMarkup, { text, cssText });
        this.richTooltip = { ...this.tooltipCss, ...place, content, keepArrowXPos, keepArrowYPos };
        super.showTooltip(event, win);
      }

      /** A click is an answer to what the tooltip tells. */
      override _onclick(event: DomEvent): boolean | void {
        this.later("hideTooltip", { name: "hideListTooltip" });
        return super._onclick(event);
      }

      private placeTooltip(node: HTMLElement) {
        const { x, y, w, h } = dom.position(node);
        const gap = this.tooltipOffset;
        if (this.tooltipOrientation === "vertical") {
          const place = { left: x + w / 2, top: y + h + gap, posType: "TC" };
          return { place, sideClass: "qx-regular qx-tooltip-A A-center", cssText: "" };
        }
        const { leftCssClass = "", rightCssClass = "" } = this.tooltipCss;
        const right = x + w + gap;
        const left = x - gap;
        const roomRight = dom.windowDim().w - right - MARGIN;
        const roomLeft = left - MARGIN;
        const isRight = roomRight >= roomLeft;
        return {
          place: { left: isRight ? right : left, top: y, posType: isRight ? "TL" : "TR" },
          sideClass: `qx-regular qx-tooltip-${isRight ? `C  ${rightCssClass}` : `D  ${leftCssClass}`}`.trim(),
          cssText: `max-width: ${isRight ? roomRight : roomLeft}px;`,
        };
      }
    },
);
