/** A small popup with the text or the rich content of its opener's tooltip, and the one that all widgets share. */

import { mix, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import type { ObjEvent } from "../core/Obj";
import type { Subscription } from "../core/publisher";
import { all } from "../core/registry";
import { type AnyMap, publish } from "../core/root";
import { string } from "../core/util/string";
import type { MarkupMethod, MarkupMethods } from "./_HasMarkup";
import { Container } from "./Container";
import { css } from "./css";
import { dom, type Point } from "./dom";
import type { RichTooltip } from "./mixins/_HasTooltip";
import { _IsPopup } from "./popup/_IsPopup";
import { slot } from "./slot";
import { _HasScroller } from "./touch/_HasScroller";

const BASE_CLASS = "zorvquib-Tooltip";
/** Pixels from the pointer down to a plain tooltip. */
const BELOW_POINTER = 20 * plainPixel();

const repaint: MarkupMethod = function (this: Tooltip) {
  this.schedulePaint();
};

@scriptClass("zorvquib.Tooltip")
export class Tooltip extends mix(Container, _IsPopup, _HasScroller) {
  /** Markup. */
  content: string | null = null;
  /** The place of the point that `posType` names, in pixels from `refNode` or from the page's scroll position. */
  override left: any = null;
  override top: any = null;
  refNode: HTMLElement | null = null;
  /** One of the codes of `tooltip`: which corner or edge of the tooltip lies on the point. */
  posType = "TL";
  /** A tooltip that is pushed into the window keeps its arrow on the point. */
  keepArrowXPos = false;
  keepArrowYPos = false;
  shadowNodeCssClass = "";
  contentNodeCssClass = "";
  contentNodeCssText = "";
  shadowNode?: HTMLElement;
  contentNode?: HTMLElement;
  arrowNode?: HTMLElement;
  _previousVisible = false;
  _hasPaint?: boolean;
  /** The opener's own text, while its `tooltip` member holds this tooltip. */
  _openerText?: any;
  _scrollBoxes: any[] = [];
  _richSubs?: Subscription;
  _ttpSubs?: Subscription;
  /** Arranges several tooltips after each paint. */
  optimizePos?(): void;
  // Replaced by the opener at each opening.
  onmouseover?(event: any): void;
  onmouseout?(event: any): void;

  override markupString =
    `<div id="{@id}" class="${BASE_CLASS} {@cssClass}" style="{@cssText}" zorvAttach:mouseover,mouseout>` +
    `<div class="${BASE_CLASS}-shadow {@shadowNodeCssClass}"></div>` +
    `<div class="${BASE_CLASS}-contentWrapper">` +
    `<div class="${BASE_CLASS}-content zorvquib-scrollNode {@contentNodeCssClass}" style="{@contentNodeCssText}"></div>` +
    `</div><div class="${BASE_CLASS}-arrow"></div></div>`;
  override markupSlots = {
    shadowNode: slot(0),
    containerNode: slot(1),
    contentNode: slot(1, 0),
    arrowNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onleftChange: repaint,
    ontopChange: repaint,
    onrefNodeChange: repaint,
    onposTypeChange: repaint,
    oncontentNodeCssClassChange: repaint,
    oncontentNodeCssTextChange: repaint,
    oncontentChange: repaint,
    oncssClassChange: repaint,
    /** An opened tooltip is placed unseen and shows with its next paint. */
    onvisibleChange(this: Tooltip) {
      const { style } = this.domNode!;
      if (this.visible !== this._previousVisible) style.visibility = "hidden";
      this._previousVisible = this.visible;
      style.display = this.visible ? "block" : "none";
      if (!this.visible) return;
      this.updatePosition();
      if (this.content) this.schedulePaint();
    },
  };

  override destroy(keepDom?: boolean): void {
    if (!this.destroyed) this.set("opener", null);
    super.destroy(keepDom);
  }

  override preBuildRendering(): boolean | void {
    if (!this.domNode && !this.slot && !this.placeholder) {
      this.placeholder = document.createElement("div");
      document.body.append(this.placeholder);
    }
    return super.preBuildRendering();
  }

  /** Reads the opener's tooltip. The settings hold the pointer's event and its window, as `e` and `win`. */
  override updatePopupConfig(settings: { e?: any; win?: Window } | null | undefined, opener: any): void {
    const source = opener.richTooltip ?? (opener.tooltip === this ? this._openerText : opener.tooltip);
    const pointer = settings?.e ? dom.getMousePosition(settings.e, settings.win) : undefined;
    const rich: RichTooltip | undefined = source && typeof source === "object" ? source : undefined;
    this.set("contentNodeCssClass", rich?.contentNodeCssClass ?? "");
    this.set("cssClass", rich?.cssClass ?? "");
    this.set("contentNodeCssText", rich?.contentNodeCssText ?? "");
    this.set("content", rich ? (rich.content ?? "") : source && string.toMarkup(`${source}`));
    this.set("refNode", rich?.refNode ?? null);
    this.set("posType", rich?.posType ?? "TL");
    this.set("left", rich ? (rich.left ?? 0) : source == null ? null : pointer?.x || this.left);
    this.set("top", rich ? (rich.top ?? 0) : pointer ? pointer.y + BELOW_POINTER : this.top);
    this.set("keepArrowXPos", rich?.keepArrowXPos ?? false);
    this.set("keepArrowYPos", rich?.keepArrowYPos ?? false);
    if (rich?.updatePosition) this.set("updatePosition", rich.updatePosition);
  }

  /** The opener's tooltip has changed while it is shown. */
  _on_tooltip_change(event: ObjEvent): void {
    this.updatePopupConfig(null, event.src);
  }

  /** The tooltip follows its opener's events and the scroll boxes around the opener. */
  _set_opener(_name: string, opener: any): boolean {
    const before = this.opener;
    if (opener === before) return false;
    if (before?.tooltip === this) before.tooltip = this._openerText;
    this._richSubs?.clear();
    this._ttpSubs?.clear();
    this._richSubs = opener?.attachEventListener?.("richTooltipChange", this.id, "_on_tooltip_change");
    this._ttpSubs = opener?.attachEventListener?.("tooltipChange", this.id, "_on_tooltip_change");

    const boxes: any[] = [];
    for (let at = opener?.parent; at; at = at.parent) if (at.connectScrollbox) boxes.push(at);
    for (const box of boxes) if (!this._scrollBoxes.includes(box)) box.connectScrollbox(this);
    for (const box of this._scrollBoxes) if (!boxes.includes(box)) box.disconnectScrollbox?.(this);
    this._scrollBoxes = boxes;
    this.opener = opener;
    return true;
  }

  /** Takes the place of the opener's text until the tooltip closes or opens for another widget. */
  replaceOpenerText(): void {
    const { opener } = this;
    if (opener.tooltip === this) return;
    this._openerText = opener.tooltip;
    // Not through `set`: the tooltip would read itself as the new text.
    opener.tooltip = this;
  }

  override setupScrollNodes(): void {
    this.scrollNode = this.contentNode;
    this.scrollbarHostNode = this.containerNode;
  }

  /** Also called by the scroll boxes around the opener. */
  override _onscroll(event?: any): void {
    if (this.visible) this.nudge?.();
    super._onscroll(event);
  }

  /** The first paint runs at once; later ones wait for the changes that come together. */
  schedulePaint(): void {
    if (!this._hasPaint) this.paintTooltip();
    else if (!this.isLater("paint")) this.later("paintTooltip", { name: "paint" });
  }

  paintTooltip(): void {
    const { domNode, contentNode, arrowNode, opener } = this;
    if (!domNode) return;
    const isFirst = !this._hasPaint;
    this._hasPaint = true;
    const app = (globalThis as AnyMap).zorvApp;
    const theme = opener?.getTooltipThemeClass ? opener.getTooltipThemeClass() : app?.getThemeClassName?.();
    domNode.className = [BASE_CLASS, this.cssClass, theme].filter(Boolean).join(" ");
    contentNode!.className = `${BASE_CLASS}-content zorvquib-scrollNode ${this.contentNodeCssClass}`.trim();
    contentNode!.style.cssText = this.contentNodeCssText;
    contentNode!.innerHTML = this.content ?? "";
    fitToLines(contentNode!);
    arrowNode!.style.cssText = "";
    domNode.style.visibility = this.content ? "visible" : "hidden";
    this.updatePosition();
    if (!isFirst) this.optimizePos?.();
    this.updateScrollbars();
  }

  /** It goes with the element it belongs to. One that was opened at the pointer has lost its place. */
  override monitorWindow(): void {
    if (!this.visible) return;
    if (this.refNode) this.updatePosition();
    else this.close();
  }

  /** Puts the tooltip on its point, pushed into the window where it would stick out. */
  updatePosition(force?: boolean): void {
    const { domNode, containerNode, refNode, posType } = this;
    if (!domNode || !(this.visible || force)) return;
    const scroll: Point = { x: dom.getHorizontalScroll(), y: dom.getVerticalScroll() };
    const base = refNode ? dom.position(refNode, true) : scroll;
    const [width, height] = [containerNode!.offsetWidth, containerNode!.offsetHeight];
    const page = dom.windowDim();

    let x = Number.parseInt(this.left, 10) + base.x;
    if (posType.includes("R")) x -= width;
    else if (posType.includes("C")) x -= Math.floor(width / 2);
    let y = Number.parseInt(this.top, 10) + base.y;
    if (posType.includes("B")) y -= height;

    const isMovedX = this.putInWindow("left", x, scroll.x + page.w - width, this.keepArrowXPos);
    const isMovedY = this.putInWindow("top", y, scroll.y + page.h - height, this.keepArrowYPos);
    css.toggleClass(domNode, "offset", isMovedX || isMovedY);
  }

  /** Answers whether the tooltip could not lie where it should. An axis without a value stays as it is. */
  putInWindow(side: "left" | "top", wanted: number, most: number, keepArrow: boolean): boolean {
    if (Number.isNaN(wanted)) return false;
    const at = Math.max(Math.min(wanted, most), 0);
    this.domNode!.style[side] = `${at}px`;
    if (keepArrow) {
      const arrow = this.arrowNode!;
      arrow.style[side] = "";
      if (at !== wanted) {
        const own = Number.parseFloat(css.getStyleValue(arrow, side) ?? "") || 0;
        arrow.style[side] = `${own + wanted - at}px`;
      }
    }
    return at !== wanted;
  }
}

/** A text of several lines is as wide as its widest one, not as it might become. */
function fitToLines(node: HTMLElement): void {
  const range = document.createRange();
  range.selectNodeContents(node);
  const lines = [...range.getClientRects()];
  if (lines.length < 2 || node.scrollWidth > node.clientWidth) return;
  const text = Math.max(...lines.map(({ right }) => right)) - Math.min(...lines.map(({ left }) => left));
  const { paddingLeft, paddingRight } = getComputedStyle(node);
  const width = Math.ceil(text + Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight));
  if (width < node.offsetWidth) Object.assign(node.style, { boxSizing: "border-box", width: `${width}px` });
}

let shared: Tooltip | undefined;

/** The one tooltip that widgets share, and the codes for the corner or edge of a tooltip that lies on its point. */
export const tooltip = publish("zorvquib.tooltip", {
  POS_TOPLEFT: "TL",
  POS_BOTTOMLEFT: "BL",
  POS_TOPRIGHT: "TR",
  POS_BOTTOMRIGHT: "BR",
  POS_BOTTOMCENTER: "BC",
  POS_TOPCENTER: "TC",

  /** Shows the opener's tooltip, a plain one at the event's place. Answers the tooltip. */
  open(opener: any, event?: any, win?: Window, config: AnyMap = {}): Tooltip {
    if (!shared || all[shared.id] !== shared) shared = new Tooltip();
    config.e = event;
    config.win = win;
    shared.open(opener, config);
    shared.replaceOpenerText();
    return shared;
  },

  /** Closes it, whoever it is open for. */
  close(): void {
    shared?.close();
  },

  /** Closes it if it is open for that widget. */
  closeFor(opener: any): void {
    if (shared?.opener === opener) shared!.close();
  },
});
