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
  const path = chosen.flatMap(({ ck, src }) => pathFrom(nodeKeyOf(ck) ?? src ?? "", layout));
  const isClosed = (control: SelectorControl) => {
    const windows = windowsOf(control);
    return (
      chosen.every(({ ctlKey }) => ctlKey !== control.ckey) &&
      windows.some((key) => opened.has(key)) &&
      !windows.some((key) => path.includes(key)) &&
      showsInWindowOnly(model.defn, control)
    );
  };

  const touched = new Set(chosen.flatMap(({ eid, around = [] }) => [eid, ...around]));
  const replaced = new Map<string, SelectionEvent>();
  for (const { id, data } of Object.values(model.getLayoutDataCache(model.currlaykey) ?? {})) {
    const { row = [], col = [] } = (data as GridData).gts ?? {};
    for (const { sc, es } of [...row, ...col]) {
      const held = sc?.ckey && model.choices.elementsOf(sc.ckey);
      if (!sc?.ckey || held === ALL_ELEMENTS || !isClosed(sc)) continue;
      const { ck, ckey: ctlKey, tks, isUConDS } = sc;
      const eid = surelyAllowsAll(sc)
        ? held && ALL_ELEMENTS
        : (findBeside(all[id]?.dataBlocks ?? [data], ctlKey, held, touched) ??
          es?.find((element) => touched.has(element.id))?.id);
      // The server may have chosen an element that the page hasn't seen. What was touched is certain.
      if (!eid || eid === held || !(held || touched.has(eid))) continue;
      replaced.set(ctlKey, { type: EnumRWUnitType.GRID, ck, ctlKey, tks, isUConDS, eid });
    }
  }
  return [...replaced.values()];
}

/** The control's element in the row that has most of what was touched: the one that it has chosen, if there are several. */
function findBeside(
  blocks: GridData[],
  control: string,
  held: string | undefined,
  touched: ReadonlySet<string | undefined>,
): string | undefined {
  let found: string | undefined;
  let most = 0;
  for (const block of blocks.filter(Boolean)) {
    const reader = new DataInterface(block);
    for (let row = 0; row < reader.getTotalRows(); row++) {
      const headers = reader.getRowHeaders(row);
      const cells = Array.from({ length: headers.size() }, (_, at) => headers.getHeader(at)!);
      const shared = cells.filter((cell) => touched.has(cell.getElementId())).length;
      if (!shared || shared < most) continue;
      const element = cells.find(({ t }) => t?.sc?.ckey === control)?.getElementId();
      if (!element || (shared === most && element !== held)) continue;
      found = element;
      most = shared;
    }
  }
  return found;
}
