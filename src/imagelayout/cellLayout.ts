/** How many maps stand beside and below each other, and how large they are. */

export interface CellLayout {
  columns: number;
  rows: number;
  width: number;
  height: number;
  /** They don't fit into the widget. */
  scrolls: boolean;
}

export interface Room {
  width: number;
  height: number;
  /** Height of a map divided by its width. */
  ratio: number;
  /** Height of the title above each map. */
  title: number;
  /** The longest side of a square map before maps are left to scroll. */
  side: number;
}

/** Pixels that no map covers. */
export function getEmptySpace(
  { width, height, ratio, title }: Room,
  columns: number,
  rows: number,
  count: number,
): number {
  const [w, h] = [width / columns, height / rows];
  const room = h - title;
  const unused = room / w > ratio ? w * (room - w * ratio) : room * (w - room / ratio);
  return width * height - count * (w * h - unused);
}

export function findCellLayout(room: Room, count: number): CellLayout {
  const { width, height, ratio, title } = room;
  const side = Math.min(width, height - title, room.side);
  const cell = ratio >= 1 ? { w: side, h: side * ratio } : { w: side / ratio, h: side };
  const most = { columns: Math.floor(width / cell.w), rows: Math.floor(height / (cell.h + title)) };
  if (count > most.columns * most.rows) {
    const columns = most.columns || 1;
    const w = Math.floor(width / columns);
    const rows = Math.ceil(count / columns);
    return { columns, rows, width: w, height: Math.round(w * ratio + title), scrolls: true };
  }
  let best: CellLayout = { columns: 1, rows: 1, width: 150, height: 150, scrolls: false };
  let least = Infinity;
  for (let rows = 1; rows <= Math.min(most.rows, count); rows++) {
    const columns = Math.ceil(count / rows);
    if (columns > most.columns) continue;
    const empty = getEmptySpace(room, columns, rows, count);
    if (empty >= least) continue;
    least = empty;
    best = { columns, rows, width: Math.floor(width / columns), height: Math.floor(height / rows), scrolls: false };
  }
  return best;
}
