/** What the magnifier tells of a cell: its value, and the headers that lead to it. */
import { ACTION, type GridTitle } from "../../models/gridData";
import type { XtabCell } from "../../models/xtab/cell";
import type { Xtab } from "../base/Xtab";
import { LOCKED } from "../base/XtabLayout";
import type { OwnCell } from "../edit/_IsEditableGridCP";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";

export interface InfoRow {
  /** A cell or a title; nothing for a value without a header. */
  title?: any;
  value: any;
}

/** A drill or a link, with the argument of the controller's handler. */
export interface Path {
  n?: string;
  act: any;
}

export interface CellInfo {
  rows: InfoRow[];
  selected: any;
}

const isMetric = ({ mix }: XtabCell) => mix !== undefined;

export function collectCellInfo(xtab: Xtab, td: HTMLTableCellElement, zone: AndroidXtabZone): CellInfo | null {
  const { lockHeadersCase: locked, titlesCP, chsCP, rhsCP, valuesCP, model } = xtab;
  const titleOf = (cell: any): GridTitle | undefined => model.getCellTitleInfo(cell).title;
  let row = Number(td.getAttribute("r"));
  if (!(locked & LOCKED.columns)) row -= Math.max(titlesCP!.rc, chsCP!.rc);
  else if (zone.slot.startsWith("_T")) row = -1;
  if (row < 0) {
    const cell = xtab.getCellForNode(td);
    return cell?.o === undefined ? null : { rows: [{ title: titleOf(cell), value: cell }], selected: cell };
  }

  // Hidden headers have their cells all the same.
  const names = rhsCP!.rc ? rhsCP : undefined;
  const spanning = names?.getUnmergedCells(row) ?? [];
  const headers = [...spanning, ...(names?.getRowCells(row) ?? [])];
  const values = valuesCP!.getRowCells(row) ?? [];
  const isFirstOfBody = !td.parentElement!.previousElementSibling;
  let position = td.cellIndex;
  // The first row of a body repeats the headers that reach into it.
  if (zone.slot === "_BL" || !(locked & LOCKED.rows)) position += isFirstOfBody ? 0 : spanning.length;
  else position += headers.length;

  const rows: InfoRow[] = [];
  let selected: InfoRow | undefined;
  const value = values[position - headers.length];
  if (value) {
    for (let at = 0; at < chsCP!.rc; at++) {
      const top = coveringCell(chsCP!.getRowCells(at) ?? [], position - headers.length);
      if (!top) continue;
      if (isMetric(top)) selected = { title: top, value };
      else if (top.ui !== undefined || top.tui !== undefined) rows.push({ title: titleOf(top), value: top });
    }
    selected ??= { value };
  }
  for (const [at, cell] of headers.entries()) {
    // The box that marks the row tells nothing.
    if ((cell as OwnCell | undefined)?.mark) continue;
    const info = { title: titleOf(cell), value: cell };
    if (!value && at === position) {
      selected = info;
      break;
    }
    rows.push(info);
  }
  return selected ? { rows: [selected, ...rows], selected: selected.value } : null;
}

/** The header over a value column. */
function coveringCell(cells: readonly any[], column: number): any {
  let end = 0;
  return cells.find(({ cs = 1 }) => (end += cs) > column);
}

export function drillPaths({ model }: Xtab, cell: any): Path[] {
  if (!(cell.at & ACTION.drill)) return [];
  return [{ n: model.getCellDrillsInfo(cell)?.n, act: model.getDrillAction([cell]) }];
}

export function linkPaths({ model }: Xtab, cell: any): Path[] {
  if (!(cell.at & ACTION.link)) return [];
  const links: { n?: string }[] = model.getCellLinksInfo(cell)?.links ?? [];
  return links.map(({ n }, index) => ({ n, act: model.getLinkAction(cell, index) }));
}
