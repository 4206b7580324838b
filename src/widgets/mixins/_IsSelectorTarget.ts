/** Marks the units of a document that a selector can target: they may miss the data that belongs to a selection. */
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";

export const _IsSelectorTarget = defineMixin(
  "zorvquib._IsSelectorTarget",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Unit key. */
      k?: string;

      /** Tells the panel around whether the unit's data is out of date, so that it is fetched when the panel shows. */
      setDirty(flag?: boolean): void {
        if (flag) this.parent?.addDirtyKey?.(this.k);
        else this.parent?.removeDirtyKey?.(this.k);
      }
    },
);
