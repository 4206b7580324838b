/** A drop zone that marks the picture of what is dragged over it. The source offers `setAvatarClass` in its drag data. */
import { type Class, defineMixin } from "../../core/classes";
import type { Widget } from "../Widget";
import type { DragContext, DropZone } from "./dnd";

export const _IsDropTarget = defineMixin(
  "zorvquib.qx.ui._IsDropTarget",
  <S extends Class<Widget & DropZone>>(Super: S) =>
    class extends Super {
      dropZone: unknown = true;

      /** The mark: a style class of the picture. */
      getDropAvatarIcon(_ctxt: DragContext): string {
        return "add";
      }

      getContextDragData(ctxt: DragContext): any {
        return ctxt.getCtxtDragData();
      }

      /** Runs when the drag has left the zone or was dropped on it. */
      cleanUpAfterTarget(_ctxt: DragContext): void {}

      override _ondragenter(ctxt: DragContext): void {
        this.getContextDragData(ctxt).setAvatarClass?.(this.getDropAvatarIcon(ctxt));
        super._ondragenter?.(ctxt);
      }

      override _ondragleave(ctxt: DragContext): void {
        this.endTarget(ctxt);
        super._ondragleave?.(ctxt);
      }

      override _ondrop(ctxt: DragContext): void {
        this.endTarget(ctxt);
        super._ondrop?.(ctxt);
      }

      private endTarget(ctxt: DragContext): void {
        this.cleanUpAfterTarget(ctxt);
        delete ctxt.tgtData;
        this.getContextDragData(ctxt).setAvatarClass?.("");
      }
    },
);
