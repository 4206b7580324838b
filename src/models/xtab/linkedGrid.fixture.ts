import { cellAt } from "../grid/cells";
import { type GridData, type GridTitle, type HeaderBlock, titleIndex } from "../gridData";
import { COLUMNS, ROWS } from "./cell";

function linkHeaders(block: HeaderBlock | undefined, titles: GridTitle[], axis: number): void {
  titles.forEach((title, ui) => {
    Object.assign(title, { axis, ui });
  });
  for (const { items = [] } of block?.items ?? []) {
    for (const cell of items) {
      cell.axis = axis;
      cell._e = titles[titleIndex(cell) ?? 0]?.es?.[cell.idx];
      cell._p = cellAt(block, cell.pi);
    }
  }
}

/** Test fixture: the cells know their elements and the cells around them, as the grid's widget leaves them. */
export function linkGrid(data: GridData): GridData {
  const { rhs, chs } = data.ghs ?? {};
  linkHeaders(rhs, data.gts?.row ?? [], ROWS);
  linkHeaders(chs, data.gts?.col ?? [], COLUMNS);
  for (const { items = [] } of data.gvs?.items ?? []) {
    for (const cell of items) {
      cell._lp = cellAt(rhs, cell.pi?.left);
      cell._tp = cellAt(chs, cell.pi?.top);
    }
  }
  return data;
}
