/** What grids and charts have chosen for information windows that have closed since. */
import { all } from "../../core/registry";
import { EnumRWUnitType, type SelectionEvent } from "../document";
import { unionKeys } from "../elementIds";
import { DataInterface } from "../grid/DataInterface";
import type { GridData, SelectorControl } from "../gridData";
import { ALL_ELEMENTS, showsInWindowOnly, surelyAllowsAll } from "../targets";
import type { DocUnits } from "./DocUnits";
import { nodeKeyOf, pathFrom } from "./tree";

/**
 * What was chosen for a window that has closed since, nothing shows any more: it mustn't limit the next choice that opens
 * this window. Answers the choices that go out before that one. They take the others back, or follow it where one element is
 * always chosen.
 */
export function replaceClosed(model: DocUnits, chosen: SelectionEvent[]): SelectionEvent[] {
  const windowsOf = (choice: SelectorControl | SelectionEvent) =>
    model.getTargetInfoWin(unionKeys(`${choice.ifw ?? ""}`, choice.tks));
  const opened = new Set(chosen.flatMap(windowsOf));
  if (!opened.size) return [];
  // In the window that shows it people go on from it.
  const layout = model.getLayoutDataNode(model.currlaykey);
  const around = chosen.flatMap(({ ck, src }) => pathFrom(nodeKeyOf(ck) ?? src ?? "", layout));
  const isClosed = (control: SelectorControl) => {
    const windows = windowsOf(control);
    return (
      chosen.every(({ ctlKey }) => ctlKey !== control.ckey) &&
      windows.some((key) => opened.has(key)) &&
      !windows.some((key) => around.includes(key)) &&
      showsInWindowOnly(model.defn, control)
    );
  };

  const replaced = new Map<string, SelectionEvent>();
  for (const { id, data } of Object.values(model.getLayoutDataCache(model.currlaykey) ?? {})) {
    const { row = [], col = [] } = (data as GridData).gts ?? {};
    for (const { sc } of [...row, ...col]) {
      const held = sc?.ckey && model.choices.elementsOf(sc.ckey);
      if (!held || held === ALL_ELEMENTS || !isClosed(sc)) continue;
      const { ck, ckey: ctlKey, tks, isUConDS } = sc;
      const eid = surelyAllowsAll(sc) ? ALL_ELEMENTS : findBeside(all[id]?.dataBlocks ?? [data], ctlKey!, held, chosen);
      if (eid && eid !== held) replaced.set(ctlKey!, { type: EnumRWUnitType.GRID, ck, ctlKey, tks, isUConDS, eid });
    }
  }
  return [...replaced.values()];
}

/** What the control has chosen, if that has a row with what is chosen now, or else its element in the first such row. */
function findBeside(blocks: GridData[], control: string, held: string, chosen: SelectionEvent[]): string | undefined {
  const ids = new Set(chosen.map(({ eid }) => eid));
  let first: string | undefined;
  for (const block of blocks.filter(Boolean)) {
    const reader = new DataInterface(block);
    for (let row = 0; row < reader.getTotalRows(); row++) {
      const headers = reader.getRowHeaders(row);
      const cells = Array.from({ length: headers.size() }, (_, at) => headers.getHeader(at)!);
      if (!cells.some((cell) => ids.has(cell.getElementId()))) continue;
      const found = cells.find(({ t }) => t?.sc?.ckey === control)?.getElementId();
      if (found === held) return held;
      first ||= found;
    }
  }
  return first;
}
