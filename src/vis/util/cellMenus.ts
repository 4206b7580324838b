/** The context menu of a header cell: groups and calculations over the selected elements of its attribute. */

import { ACTION } from "../../models/gridData";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { type Calculation, EnumDerivedElementType, isCalculation } from "./calculations";
import {
  calculate,
  calculationMenu,
  canCalculate,
  canGroup,
  type DerivedMenus,
  type DerivingVis,
  type ElementCell,
  type NameOf,
  newMenus,
  offersCalculations,
  offersEntries,
  TEXT,
} from "./derivedElements";
import { ENTRY } from "./menuConfigs";

const { LIST, CALCULATION, RESIDUE } = EnumDerivedElementType;

export interface CellMenuOptions {
  skipSingleAttrCheck?: boolean;
  fnCellName?: NameOf;
  /** Nodes of the selected cells. */
  selection?: any[];
}

/** For the context menu of a header cell. */
export function getGroupAndCalculationContextMenu(
  vis: DerivingVis,
  cell: ElementCell,
  { skipSingleAttrCheck, fnCellName, selection = vis.cmSelCells ?? [] }: CellMenuOptions = {},
): DerivedMenus {
  const menus = newMenus();
  const select = () => {
    vis.cmSelCells = selection;
  };
  select();
  if (!offersEntries(vis, cell)) return menus;
  const isOfOneAttribute = skipSingleAttrCheck || vis.isSingleAttrSelection();
  const isSingle = vis.isSingleContextMenuSelection();
  const info = vis.getDEInfo(cell);
  const derived = info?.de;
  const may = (action: number) => isOfOneAttribute && !!((cell.at ?? 0) & action);
  const add = (menu: MenuConfig, text: string, act: () => void) =>
    menu.addMenuItem(text, ENTRY, () => {
      select();
      act();
    });
  const addCalculations = (menu: MenuConfig, text: string, isEdit: boolean) => {
    const choose = (calculation: Calculation) => {
      if (!isCalculation(calculation, derived?.func)) calculate(vis, cell, calculation.value, isEdit);
    };
    const build = () => {
      select();
      return calculationMenu(vis, fnCellName, choose, isEdit ? derived : undefined);
    };
    menu.addPopupMenuItem(text, vis.id, build, ENTRY);
  };

  if (may(ACTION.group) && canGroup(vis)) add(menus.createDe, TEXT.group(), () => vis.derivedElementGroup(cell));
  if (isSingle && derived?.t === LIST) {
    add(menus.editGroup, TEXT.editGroup(), () => vis.derivedElementsEdit(cell, info));
    add(menus.editGroup, TEXT.ungroup(), () => vis.removeQuickDE(cell));
    add(menus.renameDe, TEXT.renameGroup(), () => vis.renameDEList(cell));
  }
  if (!offersCalculations(vis)) return menus;
  if (may(ACTION.calculate) && !(isSingle && derived?.t === RESIDUE) && canCalculate(vis)) {
    addCalculations(menus.createDe, TEXT.calculation(), false);
  }
  if (isSingle && derived?.t === CALCULATION) {
    addCalculations(menus.editCalculation, TEXT.editCalculation(), true);
    add(menus.editCalculation, TEXT.deleteCalculation(), () => vis.removeQuickDE(cell));
    add(menus.renameDe, TEXT.renameCalculation(), () => vis.editDECalculation(cell));
  }
  return menus;
}
