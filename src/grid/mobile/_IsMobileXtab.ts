import { type Class, defineMixin } from "../../core/classes";
import { ACTION, type GridData } from "../../models/gridData";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom, type Rect } from "../../widgets/dom";
import { flashLink } from "../../widgets/mixins/_IsTouchLink";
import type { Touch, TouchHandlers } from "../../widgets/touch/_TouchGestures";
import { Widget } from "../../widgets/Widget";
import type { Xtab } from "../base/Xtab";
import { LOCKED } from "../base/XtabLayout";
import type { Axis } from "../touch/_HasXtabTouchScroll";

/** What the other mixins of a touched crosstab bring. */
interface TouchedXtab extends Xtab, TouchHandlers {
  _TSN?: Record<Axis, HTMLElement[]>;
  _TMAX: Record<Axis, number>;
  setOffsets(): void;
  setupTNs(): void;
  magnifier?: Widget | null;
  displayMagnifier(touch: Touch, config?: object): void;
}

/** Milliseconds between the moves of the magnifier, which follows the finger. */
const MAGNIFIER_INTERVAL = 50;

/** Writes a size, or takes the last one back. */
const sizeMethod = (name: "height" | "width") =>
  function (this: Widget) {
    this.domNode!.style[name] = this[name] ?? "";
  };

/** A crosstab under a finger: what moves with it, what a tap does, and what it shows of a cell held down. */
export const _IsMobileXtab = defineMixin(
  "zorvquib._IsMobileXtab",
  <S extends Class<TouchedXtab>>(Super: S) =>
    class extends Super {
      /** A held cell opens the magnifier. */
      enableMagnifier = true;
      /** A tap on the selected element may select all again. */
      allowToggleSelections = true;
      override markupMethods: MarkupMethods = {
        onvisibleChange: Widget.visibleMarkupMethod,
        onheightChange: sizeMethod("height"),
        onwidthChange: sizeMethod("width"),
      };
      /** Where the finger is since the magnifier was last moved. */
      latestTouch?: Touch;

      getDataService(): any {
        return this.model?.getDataService?.();
      }

      setData(gridData: GridData): void {
        this.set("gridData", gridData);
      }

      /** Rows come while others are read: nothing needs to be told. */
      override showDownloadStatus(): void {}

      /** Taps come as gestures. */
      override preclick(): void {}

      // What moves

      /** Locked headers are moved along one axis only, together with the values. */
      override setupTNs(): void {
        const { zones, scrollboxNode, contentNode, _B_ROW, lockHeadersCase } = this;
        const values = zones!._BR!.domNode!;
        const { x, y } = this._TSN!;
        switch (lockHeadersCase) {
          case LOCKED.rows:
            scrollboxNode!.style.zIndex = "-1";
            x.push(scrollboxNode!);
            y.push(contentNode!);
            break;
          case LOCKED.columns:
            x.push(contentNode!);
            y.push(values);
            break;
          case LOCKED.rows | LOCKED.columns: {
            const headers = zones!._TR!.domNode!;
            headers.style.zIndex = "2";
            x.push(headers, values);
            y.push(_B_ROW!);
            break;
          }
          default:
            x.push(values.lastElementChild as HTMLElement);
            y.push(values);
        }
        this.setOffsets();
      }

      override setOffsets(): void {
        const { w, h } = this.measureContent();
        const room = (which: number, size: number) => {
          const missing = size - (this.getGridDimension(which) || size);
          // Sizes are cut to whole pixels: for one of them nothing scrolls.
          return missing > 1 ? -missing : 0;
        };
        this._TMAX = { x: room(0, w), y: room(1, h) };
        super.setOffsets();
      }

      private measureContent(): { w: number; h: number } {
        const { _TSN, _BL, _TR, lockHeadersCase: locked } = this;
        const [[x], [y]] = [_TSN!.x, _TSN!.y] as [HTMLElement[], HTMLElement[]];
        // Beside locked headers the moving part begins where they end.
        const left = locked & LOCKED.rows ? _BL!.offsetWidth : x!.offsetLeft;
        const top = locked & LOCKED.columns ? _TR!.offsetHeight : y!.offsetTop;
        return { w: left + x!.offsetWidth, h: top + y!.offsetHeight };
      }

      // What a tap does

      override touchTap(touch: Touch): void {
        if (!this.magnifier && this.performActionForXtab(touch) === false) this.controller?.viewTap?.();
      }

      /** Answers false when the tap hit no cell that does anything. */
      performActionForXtab({ target }: Touch): boolean | void {
        const td: HTMLElement | undefined = dom.findAncestorByAttr(target, "ei", true, this.domNode)?.node;
        const cell = this.getCellForNode(td);
        if (!td || !cell?.at) return false;
        if (cell.at & ACTION.link && !td.hasAttribute("hl_d") && this.canFlash(cell)) this.flashLink(td);
        this.defaultAction(td);
      }

      protected canFlash(cell: any): boolean {
        return !!cell._e?.n;
      }

      private flashLink(td: HTMLElement): void {
        const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = td;
        flashLink(this, td).style.cssText =
          `left:${offsetLeft}px;top:${offsetTop}px;width:${offsetWidth}px;height:${offsetHeight}px`;
      }

      /** Marks an edited cell. */
      flagDirtyUnit(td?: HTMLElement): void {
        css.addClass(td?.firstElementChild, "tx-active");
      }

      clearDirtyUnit(td?: HTMLElement): void {
        css.removeClass(td?.firstElementChild, "tx-active");
      }

      // What a held cell shows

      override touchSelectBegin(touch: Touch): any {
        if (this.enableMagnifier) this.displayMagnifier(touch, this.controller?.getMagnifierConfig?.());
      }

      override touchSelectMove(touch: Touch): void {
        if (!this.enableMagnifier) return;
        this.latestTouch = touch;
        if (this.isLater("moveMagnifier")) return;
        const move = () => this.displayMagnifier(this.latestTouch!);
        this.later(move, { after: MAGNIFIER_INTERVAL, name: "moveMagnifier" });
      }

      override touchSelectEnd(_touch?: Touch): void {
        if (this.magnifier?.domNode) this.magnifier.domNode.style.pointerEvents = "auto";
      }

      override touchSelectCancel(): void {
        this.touchSelectEnd();
      }

      /** The part of the page that a picture of the grid shows. */
      getCaptureDimensions(): Rect {
        const { x, y, w, h } = dom.position(this.domNode, true);
        const { offsetWidth, offsetHeight } = this.viewport!;
        return { x, y, w: Math.min(w, offsetWidth), h: Math.min(h, offsetHeight) };
      }
    },
);
