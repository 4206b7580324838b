/** Moves of a unit on a grid's axes: which are offered, and what the server is told. */
import { isMetricsTitle } from "../grid/cells";
import type { GridTitle, Numeric } from "../gridData";
import { COLUMNS, isMetricCell, ROWS, type XtabCell } from "./cell";

/** Up, down, left, right, to the beginning, or the number of the axis to move to. */
export type Direction = "u" | "d" | "l" | "r" | "b" | Numeric;

/** What the model knows of the cell whose unit moves. */
export interface Movable {
  cell: XtabCell;
  title?: GridTitle;
  /** The titles of the cell's axis. */
  titles: GridTitle[];
}

const axisOf = (direction?: Direction): number => Number.parseInt(String(direction), 10);
const isAxis = (direction?: Direction): boolean => [ROWS, COLUMNS].includes(axisOf(direction));

/** 1 forwards, -1 backwards. */
export const stepOf = (direction?: Direction): number => (["u", "l", "b"].includes(String(direction)) ? -1 : 1);

/** Moves a title among the shown forms of its unit, as long as there is another form in the direction. */
function moveForm({ title, titles }: Movable, direction?: Direction) {
  if (!title?.fix || direction === undefined) return undefined;
  const forms = titles.filter(({ id }) => id === title.id).length;
  const position = title.fix + stepOf(direction);
  if (position < 1 || position > forms) return undefined;
  return { unitPos: direction === "b" ? 1 : position, attFormId: title.fid, unitId: title.id };
}

/** The move as the server reads it. `metricPosition` is the place, from 1, that a metric would get. */
export function pivotAction(movable: Movable, direction: Direction | undefined, metricPosition: number) {
  const { cell, title, titles } = movable;
  const act = "pivot";
  const unit = title && !isMetricsTitle(title) && !isMetricCell(cell) ? { unitId: title.id, unitType: title.otp } : {};
  if (isAxis(direction)) return { act, unitPos: 1, axis: axisOf(direction), ...unit };
  const toBeginning = direction === "b";
  if (isMetricCell(cell)) {
    return { act, unitPos: toBeginning ? 1 : metricPosition, unitId: cell._e?.oid, unitType: cell._e?.otp };
  }
  const formMove = moveForm(movable, direction);
  if (formMove) return { act, ...formMove };
  const units = [...new Set(titles.map(({ id }) => id))];
  const unitPos = toBeginning ? 1 : units.indexOf(title?.id) + 1 + stepOf(direction);
  return { act, unitPos, axis: Number(cell.axis), ...unit };
}

/** Whether a menu offers the move. */
export function canPivot({ cell, title, titles }: Movable, direction: Direction): boolean {
  const isMetric = isMetricCell(cell);
  const position = Number(isMetric ? cell.mix : cell.ui);
  if (direction === "b") return position !== 0;
  if (isAxis(direction)) return axisOf(direction) !== Number(cell.axis) && (!isMetric || !!title?._hid);
  const count = isMetric ? (title?.es?.length ?? 0) : titles.length;
  if (count <= 1) return false;
  const isSideBySide = Number(cell.axis) === (isMetric ? COLUMNS : ROWS);
  if ((isSideBySide ? ["u", "d"] : ["l", "r"]).includes(String(direction))) return false;
  return stepOf(direction) < 0 ? position > 0 : position < count - 1;
}
