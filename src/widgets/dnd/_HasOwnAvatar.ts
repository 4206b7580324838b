/** A drag source that makes the picture which goes with the pointer. */
import { type Class, defineMixin } from "../../core/classes";
import { css } from "../css";
import type { Point } from "../dom";
import type { Widget } from "../Widget";
import type { DragContext, DragSource } from "./dnd";
import "./dnd";

export const _HasOwnAvatar = defineMixin(
  "zorvquib._HasOwnAvatar",
  <S extends Class<Widget & DragSource>>(Super: S) =>
    class extends Super {
      draggable: unknown = true;
      ownAvatar: unknown = true;
      avatarCssClass = "";
      /** The one axis on which the picture moves. */
      restrictedToAxis?: "x" | "y";
      /** The picture, during a drag. */
      avatar?: HTMLElement | null;

      /** Makes the picture for the element that is dragged. */
      createAvatar(_node: any, _ctxt: DragContext): HTMLElement | null | void {}

      /** The class says which drags are its own. */
      override isDragValid(ctxt: DragContext): any {
        return super.isDragValid?.(ctxt) ?? false;
      }

      override _ondragstart(ctxt: DragContext): void {
        const avatar = this.createAvatar(ctxt.src.node, ctxt);
        if (avatar) {
          css.addClass(avatar, [this.avatarCssClass, "hasOwnAvatar"]);
          document.body.append(avatar);
          this.avatar = ctxt.avatar = avatar;
        }
        this.positionAvatar(ctxt.src.pos, ctxt);
        super._ondragstart?.(ctxt);
      }

      override _ondragmove(ctxt: DragContext): void {
        this.positionAvatar(ctxt.tgt!.pos, ctxt);
        super._ondragmove?.(ctxt);
      }

      override _ondragend(ctxt: DragContext): void {
        const { avatar } = this;
        if (avatar) {
          avatar.remove();
          css.removeClass(avatar, [this.avatarCssClass, "hasOwnAvatar"]);
          this.avatar = ctxt.avatar = null;
        }
        super._ondragend?.(ctxt);
      }

      positionAvatar(pos: Point, { dragOffsets }: DragContext): void {
        const style = this.avatar?.style;
        if (!style) return;
        if (this.restrictedToAxis !== "y") style.left = `${pos.x + (dragOffsets?.x ?? 0)}px`;
        if (this.restrictedToAxis !== "x") style.top = `${pos.y + (dragOffsets?.y ?? 0)}px`;
      }
    },
);
