import { type Class, defineMixin } from "../core/classes";
import type { Action } from "../host/_VisSelectionAndLinkDrillHelper";
import type { TappedCell } from "../models/xtab/cell";
import type { Xtab } from "./base/Xtab";

/** The grid that the loader page builds: it acts through the phone app. */
export const _TellsHost = defineMixin(
  "zorvquib._TellsHost",
  <S extends Class<Xtab>>(Super: S) =>
    class extends Super {
      /** The document's controller is never asked. */
      override handleAction(action: Action | undefined, cell: TappedCell): boolean {
        const handler = action && (this as any)[action.h];
        if (!handler) return false;
        handler.call(this, action.a, cell);
        return true;
      }

      getModelK(): string {
        return this.k!;
      }
    },
);
