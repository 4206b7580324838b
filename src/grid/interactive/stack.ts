/** The rows of the page in which an interactive grid shows one row of its data. */

export const SELECTED = "ig-selected-row";

/** Whether the stack goes on above and below the row, as its first cell that knows tells. */
function findSides(row: HTMLTableRowElement): { up: boolean; down: boolean } {
  for (const { className } of row.cells) {
    if (!className.includes("stack") || className.includes("no-stack")) continue;
    if (className.includes("stack-top")) return { up: false, down: true };
    if (className.includes("stack-bottom-last")) return { up: true, down: false };
    return { up: true, down: true };
  }
  return { up: false, down: false };
}

const holds = (row: HTMLTableRowElement, name: string) =>
  [...row.cells].some(({ className }) => className.includes(name));

/** Pages of rows end anywhere: the next row may stand in the next body of the table. */
function neighbour(row: HTMLTableRowElement, side: "next" | "previous"): HTMLTableRowElement | null {
  const sibling = `${side}ElementSibling` as const;
  if (row[sibling]) return row[sibling] as HTMLTableRowElement;
  const body = row.parentElement?.[sibling];
  const beside = side === "next" ? body?.firstElementChild : body?.lastElementChild;
  return (beside as HTMLTableRowElement | null | undefined) ?? null;
}

export function rowsOfStack(row: HTMLTableRowElement): HTMLTableRowElement[] {
  const rows = [row];
  const { up, down } = findSides(row);
  const collect = (side: "next" | "previous", end: string) => {
    for (let at = neighbour(row, side); at; at = neighbour(at, side)) {
      rows.push(at);
      if (holds(at, end)) return;
    }
  };
  if (up) collect("previous", "stack-top");
  if (down) collect("next", "stack-bottom-last");
  return rows;
}

export function selectStack(grid: Element, row?: HTMLTableRowElement | null): void {
  for (const selected of grid.querySelectorAll(`.${SELECTED}`)) selected.classList.remove(SELECTED);
  if (row) for (const one of rowsOfStack(row)) one.classList.add(SELECTED);
}
