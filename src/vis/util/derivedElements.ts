/** What the context menus for derived elements have in common. The work is done by members of the visualization. */

import { desc } from "../../core/locale/descriptors";
import { elementHelper } from "../../models/elementIds";
import { ACTION, type HeaderCell } from "../../models/gridData";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { EnumVizStyles } from "../styles";
import {
  type Calculation,
  type CalculationFunction,
  calculationsOf,
  type DerivedElement,
  isCalculation,
} from "./calculations";
import { getVisStyle, type StyledVis, xtabModelOf } from "./gridFacts";
import { addChoices, newMenuConfig } from "./menuConfigs";

/** A header cell with its attribute. */
export interface ElementCell extends HeaderCell {
  tid: string;
}

export interface DerivedInfo {
  de?: DerivedElement;
}

/** A node is what the visualization draws for a cell. */
export interface DerivingVis extends StyledVis {
  id: string;
  /** What the next action is about. */
  cmSelCells?: any[];
  getCellForNode(node: any): ElementCell;
  getDEInfo(cell: ElementCell): DerivedInfo | undefined;
  isSingleAttrSelection(): boolean;
  isSingleContextMenuSelection(): boolean;
  derivedElementGroup(cell: ElementCell): void;
  derivedElementsEdit(cell: ElementCell, info?: DerivedInfo): void;
  removeQuickDE(cell: ElementCell): void;
  renameDEList(cell: ElementCell): void;
  derivedElementCalculation(cell: ElementCell, func: CalculationFunction): void;
  /** Without a function it renames. */
  editDECalculation(cell: ElementCell, func?: CalculationFunction): void;
}

/** The sections that the caller merges into its menu. */
export interface DerivedMenus {
  createDe: MenuConfig;
  editGroup: MenuConfig;
  editCalculation: MenuConfig;
  renameDe: MenuConfig;
}

export type NameOf = (node: any) => string;

export const newMenus = (): DerivedMenus => ({
  createDe: newMenuConfig(),
  editGroup: newMenuConfig(),
  editCalculation: newMenuConfig(),
  renameDe: newMenuConfig(),
});

export const TEXT = {
  group: () => desc(1911, "Group"),
  editGroup: () => desc(13395, "Edit Group..."),
  ungroup: () => desc(12195, "Ungroup"),
  renameGroup: () => desc(13968, "Rename Group..."),
  calculation: () => desc(5188, "Calculation"),
  editCalculation: () => desc(12196, "Edit Calculation"),
  deleteCalculation: () => desc(12197, "Delete Calculation"),
  renameCalculation: () => desc(13967, "Rename Calculation..."),
  basedOn: () => desc(11859, "Based on"),
};

const isRecursive = (vis: DerivingVis, { tid }: ElementCell): boolean => !!xtabModelOf(vis).isRecursiveAttribute?.(tid);
export const offersEntries = (vis: DerivingVis, cell: ElementCell): boolean =>
  xtabModelOf(vis).supportsViewFilterActions(cell.tid) && !isRecursive(vis, cell);
export const offersCalculations = (vis: DerivingVis): boolean => getVisStyle.call(vis) !== EnumVizStyles.HEAT_MAP;

/** Whether that may be done to each of the selected cells. */
const allows = (vis: DerivingVis, action: number): boolean =>
  vis.cmSelCells!.every((node) => {
    const cell = vis.getCellForNode(node);
    return (cell.at ?? 0) & action && !elementHelper.isNonGroupNull(cell) && !isRecursive(vis, cell);
  });
export const canGroup = (vis: DerivingVis): boolean =>
  allows(vis, ACTION.group) && vis.cmSelCells!.every((node) => vis.getCellForNode(node).dei == null);
export const canCalculate = (vis: DerivingVis): boolean => allows(vis, ACTION.calculate);

/** The calculations over the selected cells, or over what the derived element is made of; and the one that it shows. */
export function listCalculations(vis: DerivingVis, nameOf?: NameOf, derived?: DerivedElement) {
  const names = vis.cmSelCells!.map((node) => nameOf?.(node) ?? "");
  const choices = calculationsOf(names, derived);
  return { choices, shown: choices.find((choice) => isCalculation(choice, derived?.func)) };
}

/** Changes the calculation that the cell shows, or makes one of the selected cells. */
export function calculate(vis: DerivingVis, cell: ElementCell, func: CalculationFunction, isEdit: boolean): void {
  if (isEdit) vis.editDECalculation(cell, func);
  else vis.derivedElementCalculation(cell, func);
}

/** The menu of calculations; the one that the derived element shows is checked. */
export function calculationMenu(
  vis: DerivingVis,
  nameOf: NameOf | undefined,
  choose: (calculation: Calculation) => void,
  derived?: DerivedElement,
): MenuConfig {
  const { choices, shown } = listCalculations(vis, nameOf, derived);
  return addChoices(newMenuConfig(), choices, choose, shown?.value);
}
