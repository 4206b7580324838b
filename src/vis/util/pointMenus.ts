/**
 * The context menu of data points: groups and calculations over their elements. The points may belong to several
 * attributes; an entry that fits more than one of them asks first which it is based on.
 */

import { reads } from "../../core/bindings";
import { configure } from "../../core/classes";
import { ref } from "../../core/registry";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { Label } from "../../widgets/Label";
import { type DerivedElement, EnumDerivedElementType } from "./calculations";
import {
  calculate,
  calculationMenu,
  canCalculate,
  canGroup,
  type DerivedMenus,
  type DerivingVis,
  type ElementCell,
  listCalculations,
  type NameOf,
  newMenus,
  offersCalculations,
  offersEntries,
  TEXT,
} from "./derivedElements";
import { xtabModelOf } from "./gridFacts";
import { addChoices, type Choice, ENTRY, newMenuConfig } from "./menuConfigs";

const { LIST, CALCULATION, RESIDUE } = EnumDerivedElementType;

export interface PointMenuOptions<T = any> {
  fnCellName?: NameOf;
  /** The distinct items of the selection. */
  fnUnique(selection: any): T[];
  fnMakeNode(item: T): any;
  selection: any;
}

/** An attribute and the nodes of its selected elements. */
interface Attribute extends Choice<string> {
  n: string;
  v: string;
  nodes: any[];
}
type Attributes = Map<string, Attribute>;

/** Does something about the first cell of an attribute. */
type Act = (cell: ElementCell) => void;

const select = (vis: DerivingVis, { nodes }: Attribute): void => {
  vis.cmSelCells = nodes;
};
const cellOf = (vis: DerivingVis, { nodes }: Attribute): ElementCell => vis.getCellForNode(nodes[0]);
const derivedOf = (vis: DerivingVis, attribute: Attribute): DerivedElement | undefined =>
  vis.getDEInfo(cellOf(vis, attribute))?.de;

function join(attributes: Attributes, vis: DerivingVis, id: string, node: any): void {
  const known = attributes.get(id);
  if (known) known.nodes.push(node);
  else {
    const n: string = xtabModelOf(vis).getObjectInfo(id)?.n ?? "";
    attributes.set(id, { n, text: n, v: id, value: id, nodes: [node] });
  }
}

/** The attributes for which the test holds while their elements are selected. */
const pick = (vis: DerivingVis, attributes: Attributes, test: (attribute: Attribute) => boolean): Attribute[] =>
  [...attributes.values()].filter((attribute) => {
    select(vis, attribute);
    return test(attribute);
  });

/**
 * An entry that acts on the attribute, whose elements are selected for it. With several attributes it is a sub-menu of
 * them, which may leave the selection alone.
 */
function addEntry(
  menu: MenuConfig,
  text: string,
  vis: DerivingVis,
  attributes: Attribute[],
  act: Act,
  keepsSelection?: boolean,
): void {
  const isOnly = attributes.length === 1;
  const run = (attribute: Attribute) => {
    if (isOnly || !keepsSelection) select(vis, attribute);
    act(cellOf(vis, attribute));
  };
  const build = () => {
    const choices = newMenuConfig();
    choices.addNonInteractiveMenuItem(TEXT.basedOn(), ENTRY, true);
    return addChoices(choices, attributes, run);
  };
  if (isOnly) menu.addMenuItem(text, ENTRY, () => run(attributes[0]!));
  else menu.addPopupMenuItem(text, vis.id, build, ENTRY);
}

/** A small dialog in the menu: the attribute above, its calculations below. */
function newCalculationEditor(vis: DerivingVis, attributes: Attribute[], nameOf: NameOf | undefined, isEdit: boolean) {
  const listFor = (attribute: Attribute) => {
    select(vis, attribute);
    const { choices, shown } = listCalculations(vis, nameOf, isEdit ? derivedOf(vis, attribute) : undefined);
    return { items: choices, selectedItem: shown ?? null };
  };
  const config = ref({
    scriptClass: "zorvquib.ui.menus.EditorConfig",
    cssClass: isEdit ? "" : "base-on-calculation-editor",
    data: {},
    hasToggleItem: true,
    // The list says that the data is valid when something is chosen in it.
    bindings: {
      okEnabled: reads("this.data.valid", function () {
        return !!this.data?.valid;
      }),
    },
    contents: [
      configure(Label, { text: TEXT.basedOn() }),
      {
        scriptClass: "zorvquib.ui.Pulldown",
        alias: "attrList",
        items: attributes,
        allowHTML: false,
        selectedIndex: 0,
        onitemSelected(this: any, attribute: Attribute) {
          const { items, selectedItem } = listFor(attribute);
          const list = this.parent?.checkList;
          list?.set("items", items);
          if (selectedItem) list?.set("selectedItem", selectedItem);
          config.data.set("valid", false);
        },
      },
      { scriptClass: "zorvquib.VisMenuList", alias: "checkList", ...listFor(attributes[0]!) },
    ],
    fnOk(_data: unknown, { checkList }: any) {
      const chosen = checkList.selectedItem;
      if (chosen) calculate(vis, vis.getCellForNode(vis.cmSelCells![0]), chosen.v, isEdit);
    },
  });
  return config;
}

function addCalculations(
  menu: MenuConfig,
  vis: DerivingVis,
  attributes: Attribute[],
  nameOf: NameOf | undefined,
  isEdit: boolean,
): void {
  const text = isEdit ? TEXT.editCalculation() : TEXT.calculation();
  if (attributes.length > 1) {
    menu.addPopupMenuItem(text, vis.id, () => newCalculationEditor(vis, attributes, nameOf, isEdit));
    return;
  }
  const attribute = attributes[0]!;
  const build = () => {
    select(vis, attribute);
    const derived = isEdit ? derivedOf(vis, attribute) : undefined;
    return calculationMenu(vis, nameOf, ({ value }) => calculate(vis, cellOf(vis, attribute), value, isEdit), derived);
  };
  menu.addPopupMenuItem(text, vis.id, build, ENTRY);
}

export function getGroupAndCalculationContextMenuForDataPoints(
  vis: DerivingVis,
  { fnCellName, fnUnique, fnMakeNode, selection }: PointMenuOptions,
): DerivedMenus {
  const menus = newMenus();
  const [plain, derived, all]: Attributes[] = [new Map(), new Map(), new Map()];
  for (const item of fnUnique(selection)) {
    const node = fnMakeNode(item);
    const cell = vis.getCellForNode(node);
    if (!offersEntries(vis, cell)) continue;
    join(cell.dei == null ? plain! : derived!, vis, cell.tid, node);
    join(all!, vis, cell.tid, node);
  }

  const toGroup = pick(vis, plain!, ({ v }) => !derived!.has(v) && canGroup(vis));
  if (toGroup.length) addEntry(menus.createDe, TEXT.group(), vis, toGroup, (cell) => vis.derivedElementGroup(cell));

  const groups = pick(vis, derived!, (attribute) => derivedOf(vis, attribute)?.t === LIST);
  if (groups.length) {
    const edit: Act = (cell) => vis.derivedElementsEdit(cell, vis.getDEInfo(cell));
    addEntry(menus.editGroup, TEXT.editGroup(), vis, groups, edit);
    addEntry(menus.editGroup, TEXT.ungroup(), vis, groups, (cell) => vis.removeQuickDE(cell));
    addEntry(menus.renameDe, TEXT.renameGroup(), vis, groups, (cell) => vis.renameDEList(cell));
  }
  if (!offersCalculations(vis)) return menus;

  const toCalculate = pick(vis, all!, (one) => derivedOf(vis, one)?.t !== RESIDUE && canCalculate(vis));
  if (toCalculate.length) addCalculations(menus.createDe, vis, toCalculate, fnCellName, false);

  const calculations = pick(vis, derived!, (attribute) => derivedOf(vis, attribute)?.t === CALCULATION);
  if (calculations.length) {
    addCalculations(menus.editCalculation, vis, calculations, fnCellName, true);
    const remove: Act = (cell) => vis.removeQuickDE(cell);
    const rename: Act = (cell) => vis.editDECalculation(cell);
    addEntry(menus.editCalculation, TEXT.deleteCalculation(), vis, calculations, remove, true);
    addEntry(menus.renameDe, TEXT.renameCalculation(), vis, calculations, rename, true);
  }
  return menus;
}
