/** The rows that stay below the header: those around the rows in sight, and the one that is being pushed out. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { MicroRow } from "../model/rows";
import type { _RendersCells } from "./_RendersCells";

export const _HasDockedRows = defineMixin(
  "zorvquib._HasDockedRows",
  <S extends Class<Mixed<typeof _RendersCells>>>(Super: S) =>
    class extends Super {
      declare dockedBlock: HTMLElement;
      declare dockedHeaderTable: HTMLTableElement;
      declare replacingTable: HTMLTableElement;

      dockRows(docked: readonly MicroRow[], replaced: readonly MicroRow[]): void {
        const elementOf = (row: MicroRow) => row.rowRef![this.domRefName]!;
        this.dockedHeaderTable.tBodies[0]!.replaceChildren(...docked.map(elementOf));
        this.replacingTable.tBodies[0]!.replaceChildren(...replaced.map(elementOf));
      }

      /** Moves the row that is pushed out up, behind the docked ones. */
      shiftReplaced(pixels: number): void {
        this.replacingTable.style.transform = pixels ? `translateY(${-pixels}px)` : "";
      }
    },
);
