/** A widget that is moved by dragging its handle. Part of the handle always stays within the window. */

import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { clamp } from "../../core/util/number";
import { css } from "../css";
import { dom } from "../dom";
import type { Widget } from "../Widget";
import type { DragContext, DragSource } from "./dnd";
import "./dnd";

/** Pixels of the handle that stay in the window. */
const KEPT_WIDTH = 40 * plainPixel();
const KEPT_HEIGHT = 20 * plainPixel();

export const _IsMovable = defineMixin(
  "zorvquib._IsMovable",
  <S extends Class<Widget & DragSource>>(Super: S) =>
    class extends Super {
      draggable: unknown = true;
      ownAvatar: unknown = true;
      // During a drag: where the target was, and the handle's inner size.
      _leftPos?: number;
      _topPos?: number;
      _hWidth?: number;
      _hHeight?: number;

      /** Where a drag has to begin. */
      getMovingHandle(): HTMLElement | undefined {
        return this.domNode;
      }

      /** The element that moves. */
      getMovingTarget(): HTMLElement | undefined {
        return this.domNode;
      }

      override isDragValid(ctxt: DragContext): any {
        return this.isInHandle(ctxt) || super.isDragValid?.(ctxt) || false;
      }

      override _ondragstart(ctxt: DragContext): void {
        if (this.isInHandle(ctxt)) {
          const target = this.getMovingTarget()!;
          const handle = this.getMovingHandle()!;
          // The computed place is in pixels, also where the style sheet gave it.
          this._leftPos = Number.parseInt(css.getStyleValue(target, "left")!, 10) || 0;
          this._topPos = Number.parseInt(css.getStyleValue(target, "top")!, 10) || 0;
          this._hWidth = handle.clientWidth;
          this._hHeight = handle.clientHeight;
        }
        super._ondragstart?.(ctxt);
      }

      override _ondragmove(ctxt: DragContext): void {
        if (this.isInHandle(ctxt)) {
          const { src, tgt } = ctxt;
          const page = dom.windowDim();
          const x = this._leftPos! + tgt!.pos.x - src.pos.x;
          const y = this._topPos! + tgt!.pos.y - src.pos.y;
          this.left = `${clamp(x, KEPT_WIDTH - this._hWidth!, page.w - KEPT_WIDTH)}px`;
          this.top = `${clamp(y, KEPT_HEIGHT - this._hHeight!, page.h - KEPT_HEIGHT)}px`;
          const { style } = this.getMovingTarget()!;
          style.left = this.left;
          style.top = this.top;
        }
        super._ondragmove?.(ctxt);
      }

      override _ondragend(ctxt: DragContext): void {
        if (this.isInHandle(ctxt)) this._leftPos = this._topPos = this._hWidth = this._hHeight = undefined;
        super._ondragend?.(ctxt);
      }

      private isInHandle({ src }: DragContext): boolean {
        return dom.contains(this.getMovingHandle(), src.node, true, document.body);
      }
    },
);
