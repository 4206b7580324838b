/** Opens, moves and closes the shared framework tooltip for a widget that sets `useRichTooltip`. */

import type { Mixed } from "../../core/classes";
import { type Class, defineMixin } from "../../core/classes";
import { all, ref } from "../../core/registry";
import { type AnyMap, zorvquib } from "../../core/root";
import type { _HasMarkup } from "../_HasMarkup";
import { dom } from "../dom";

/** The rich tooltip of a widget; every member may be absent. */
export interface RichTooltip {
  /** Markup. */
  content?: string;
  cssClass?: string;
  contentNodeCssClass?: string;
  contentNodeCssText?: string;
  /** `left` and `top` count from this element, else from the page's scroll position. */
  refNode?: HTMLElement | null;
  /** Which corner or edge of the tooltip sits at `left` and `top`: one of the codes of `tooltip`. */
  posType?: string;
  left?: number | string;
  top?: number | string;
  /** Keep the arrow on the spot when the tooltip is pushed into the window. */
  keepArrowXPos?: boolean;
  keepArrowYPos?: boolean;
  updatePosition?(): void;
  /** Coming back to the same area soon opens the tooltip without delay. */
  areaId?: string;
  /** The pointer may move into the tooltip. */
  enableHover?: boolean;
}

/** The manager of the shared tooltip, found by name when it is needed first. */
interface TooltipManager {
  /** Answers the tooltip. */
  open(opener: any, event: any, win: Window): any;
  close(): void;
  closeFor(opener: any): void;
}
const manager = (): TooltipManager | undefined => ref("zorvquib.tooltip");

/** Milliseconds in which the pointer may come back, or move on into the tooltip. */
const GRACE = 100;

export const _HasTooltip = defineMixin(
  "zorvquib._HasTooltip",
  <S extends Class<Mixed<typeof _HasMarkup>>>(Super: S) =>
    class extends Super {
      /** A plain text; the shared `Tooltip` while it is open for this widget. */
      tooltip: any = "";
      richTooltip: RichTooltip | null = null;
      useRichTooltip = false;
      /** The tooltip waits until the pointer rests, and closes when it moves. */
      isDynamicTooltip = false;
      /** The element or elements that open it; the root element by default. */
      tooltipNode: HTMLElement | HTMLElement[] | null = null;
      tooltipOpenDelay = 700;
      /** The next `hideTooltip` closes at once. */
      isIgnoreTooltipCloseDelay = false;
      hasOpenTooltip = false;
      _hasActiveArea?: boolean;
      _tooltipAreaId?: string;
      /** Stops the opening that was scheduled last. */
      _tooltipTimeOut?: () => void;
      _ontooltipover?: (event: Event) => void;
      _ontooltipmove?: (event: Event) => void;
      _ontooltipout?: (event: Event) => void;
      /** Lets the class choose the tooltip for the spot under the pointer. */
      updateTooltipConfig?(event: any): void;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (result !== false && this.useRichTooltip) this.attachTooltip();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        if (this._ontooltipout) this.detachTooltip();
        if (this._tooltipTimeOut) {
          this._tooltipTimeOut();
          delete this._tooltipTimeOut;
          this.hasOpenTooltip = false;
        }
        // Others may have opened it for this widget. Where it was never loaded, it is not open.
        (zorvquib.tooltip as TooltipManager | undefined)?.closeFor(this);
        super.unrender(keepDom);
      }

      _onuseRichTooltipChange(): void {
        if (!this.hasRendered) return;
        if (this.useRichTooltip) this.attachTooltip();
        else {
          this.detachTooltip();
          this.hideTooltip();
        }
      }

      showTooltip(event: any, win: Window): void {
        const app = (globalThis as AnyMap).zorvApp;
        if (this.hasOpenTooltip || app?.isInteractive?.() === false) return;
        this.updateTooltipConfig?.(event);
        const areaId = this.richTooltip?.areaId;
        const isSameArea = this._hasActiveArea && areaId != null && areaId === this._tooltipAreaId;
        this.openTooltipAfter(isSameArea ? 0 : this.tooltipOpenDelay, () => {
          this.stopLater("closeTooltip");
          const shown = manager()?.open(this, event, win);
          if (shown) shown.onmouseover = () => this.keepTooltipOpen(shown);
          this.hasOpenTooltip = true;
          this._hasActiveArea = true;
          this._tooltipAreaId = areaId;
          this.stopLater("leaveTooltipArea");
        });
      }

      moveTooltip(event: any, win: Window): void {
        if (this._tooltipTimeOut) {
          this._tooltipTimeOut();
          manager()?.close();
        }
        this.openTooltipAfter(this.tooltipOpenDelay, () => manager()?.open(this, event, win));
      }

      hideTooltip(): void {
        this._tooltipTimeOut?.();
        this.stopLater("closeTooltip");
        if (this._hasActiveArea && !this.isLater("leaveTooltipArea")) {
          const leave = () => {
            delete this._hasActiveArea;
            delete this._tooltipAreaId;
          };
          this.later(leave, { after: GRACE, name: "leaveTooltipArea", survivesUnrender: true });
        }
        if (!this.isIgnoreTooltipCloseDelay && this.richTooltip?.enableHover) {
          this.later(() => manager()?.close(), { after: GRACE, name: "closeTooltip" });
        } else {
          this.isIgnoreTooltipCloseDelay = false;
          manager()?.close();
        }
        this.hasOpenTooltip = false;
      }

      openTooltipAfter(after: number, open: () => void): void {
        this._tooltipTimeOut = this.later(open, { after, name: "openTooltip" });
      }

      /** The pointer has moved into the shared tooltip: it stays open until the pointer leaves it. */
      keepTooltipOpen(shown: any): void {
        if (!this.richTooltip?.enableHover || shown.opener !== this) return;
        this.stopLater("closeTooltip");
        this.stopLater("leaveTooltipArea");
        shown.onmouseout = ({ e }: { e: MouseEvent }) => {
          const entered = e.relatedTarget as Node | null;
          if (!entered || !dom.contains(shown.domNode, entered, false)) this.hideTooltip();
        };
      }

      tooltipTriggers(): HTMLElement[] {
        const nodes = this.tooltipNode ?? this.domNode;
        return Array.isArray(nodes) ? nodes : nodes ? [nodes] : [];
      }

      attachTooltip(): void {
        const { id } = this;
        this._ontooltipout ??= () => all[id]?.hideTooltip();
        if (this.isDynamicTooltip) this._ontooltipmove ??= (event) => all[id]?.moveTooltip(event, window);
        else this._ontooltipover ??= (event) => all[id]?.showTooltip(event, window);
        for (const node of this.tooltipTriggers()) {
          // The page's own hint would show as well.
          node.removeAttribute("title");
          if (this.isDynamicTooltip) dom.attachEvent(node, "mousemove", this._ontooltipmove!);
          else dom.attachEvent(node, "mouseover", this._ontooltipover!);
          dom.attachEvent(node, "mouseout", this._ontooltipout);
        }
      }

      detachTooltip(): void {
        for (const node of this.tooltipTriggers()) {
          if (this._ontooltipover) dom.detachEvent(node, "mouseover", this._ontooltipover);
          if (this._ontooltipmove) dom.detachEvent(node, "mousemove", this._ontooltipmove);
          if (this._ontooltipout) dom.detachEvent(node, "mouseout", this._ontooltipout);
        }
      }
    },
  { TOOLTIP_OPEN_DELAY: 700 },
);
