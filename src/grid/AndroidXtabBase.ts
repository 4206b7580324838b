import { scriptClass } from "../core/classes";
import type { TappedCell } from "../models/xtab/cell";
import { GRID_STYLE, Xtab } from "./base/Xtab";

/** The crosstab that the phone app shows. */
@scriptClass("zorvquib.AndroidXtabBase")
export class AndroidXtabBase extends Xtab {
  /** An interactive grid shows no selection: the cell of the last tap counts as selected. */
  protected override noteTap(td: HTMLElement, cell: TappedCell): boolean {
    if (this.model?.data?.visName !== GRID_STYLE) return super.noteTap(td, cell);
    const isReselected = this.IGCurrentSelectedCell === cell;
    this.IGCurrentSelectedCell = isReselected && this.hasSelectAll?.(cell) ? undefined : cell;
    return isReselected;
  }
}
