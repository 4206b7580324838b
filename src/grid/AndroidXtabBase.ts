import { scriptClass } from "../core/classes";
import { GRID_STYLE, Xtab } from "./base/Xtab";
import type { Cell } from "./rows/cell";

/** The crosstab that the phone app shows. */
@scriptClass("zorvquib.AndroidXtabBase")
export class AndroidXtabBase extends Xtab {
  /** An interactive grid marks rows, not cells: its data say what is selected. */
  protected override noteTap(td: HTMLElement, cell: Cell): boolean {
    if (this.model?.data?.visName !== GRID_STYLE) return super.noteTap(td, cell);
    const isReselected = !!cell.cet;
    this.IGCurrentSelectedCell = isReselected && this.hasSelectAll?.(cell) ? undefined : cell;
    return isReselected;
  }
}
