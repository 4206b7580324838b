import { beforeEach, expect, test } from "vitest";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { EditorConfig } from "../../ui/menus/EditorConfig";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import "../../ui/menus/MenuConfig";
import "../../ui/menus/VisMenuList";
import "../../ui/pulldowns/Pulldown";
import { EnumDerivedElementType } from "./calculations";
import { getGroupAndCalculationContextMenu } from "./cellMenus";
import { mergeMenuConfigs } from "./menuConfigs";
import { getGroupAndCalculationContextMenuForDataPoints } from "./pointMenus";

const { LIST, CALCULATION, RESIDUE } = EnumDerivedElementType;
const MAY_ALL = 64 | 128;

/** A cell is its own node. */
interface TestCell {
  tid: string;
  n: string;
  at?: number;
  dei?: number;
  de?: object;
  eid?: string;
}
const cell = (tid: string, n: string, more?: Partial<TestCell>): TestCell => ({ tid, n, at: MAY_ALL, ...more });
const north = cell("Region", "North");
const south = cell("Region", "South");
const tea = cell("Item", "Tea");
const group = (tid: string) => cell(tid, "Group", { dei: 0, de: { t: LIST } });
const operands = [
  { v: 1, n: "North" },
  { v: 2, n: "South" },
];
const difference = (tid: string) => cell(tid, "N-S", { dei: 0, de: { t: CALCULATION, func: 2, es: operands } });

/** What the visualization was asked to do: the member, the cell, a function, and the cells selected meanwhile. */
let done: string[];
beforeEach(() => {
  done = [];
});

function makeVis(more: object = {}) {
  const names = (cells: TestCell[] = []) => cells.map(({ n }) => n).join("+");
  const vis: any = {
    id: "vis",
    isSingleAttrSelection: () => true,
    isSingleContextMenuSelection: () => vis.cmSelCells.length === 1,
    getCellForNode: (node: TestCell) => node,
    getDEInfo: ({ de }: TestCell) => ({ de }),
    model: {
      data: {},
      supportsViewFilterActions: (id: string) => id !== "Hidden",
      isRecursiveAttribute: (id: string) => id === "Tree",
      getObjectInfo: (id: string) => ({ n: `${id}s` }),
    },
    ...more,
  };
  for (const name of [
    "derivedElementGroup",
    "derivedElementsEdit",
    "removeQuickDE",
    "renameDEList",
    "derivedElementCalculation",
    "editDECalculation",
  ]) {
    vis[name] = (at: TestCell, func?: unknown) => {
      const value = func === undefined || typeof func === "object" ? "" : ` ${func}`;
      done.push(`${name} ${at.n}${value} [${names(vis.cmSelCells)}]`);
      return false;
    };
  }
  return vis;
}

const plain = (text: string) => text.replace(/[[\]]/g, "");
const texts = (menu: MenuConfig) => menu.menus.map(({ n }) => plain(n));
const textsOf = (menus: object) => Object.values(menus).map(texts);

/** Chooses entries by their texts, each from the menu that the one before opens. */
function choose(menu: MenuConfig, ...path: string[]): unknown {
  const item = menu.menus.find(({ n }) => plain(n) === path[0])!;
  if (!item.pop) return item.fn!.call(item, item, menu);
  const below = item.fn!.call(all[item.scope!], item.ctxt);
  return path.length > 1 ? choose(below, ...path.slice(1)) : below;
}

const COMMON = ["Add", "Average", "Least", "Greatest"];
const pointOptions = (selection: TestCell[]) => ({
  selection,
  fnUnique: (items: TestCell[]) => [...new Set(items)],
  fnMakeNode: (item: TestCell) => item,
  fnCellName: ({ n }: TestCell) => n,
});

test.each<[string, TestCell[], string[][], object?]>([
  ["plain", [north, south], [["Group", "Calculation"], [], [], []]],
  ["a group among others", [north, group("Region")], [["Calculation"], [], [], []]],
  ["one group", [group("Region")], [["Calculation"], ["Edit Group...", "Ungroup"], [], ["Rename Group..."]]],
  [
    "one calculation",
    [difference("Region")],
    [["Calculation"], [], ["Edit Calculation", "Delete Calculation"], ["Rename Calculation..."]],
  ],
  ["the rest of the elements", [cell("Region", "Others", { dei: 0, de: { t: RESIDUE } })], [[], [], [], []]],
  ["no group allowed", [north, cell("Region", "X", { at: 128 })], [["Calculation"], [], [], []]],
  ["an empty element", [north, cell("Region", "", { eid: `n${"0".repeat(32)}:` })], [[], [], [], []]],
  ["a recursive attribute", [cell("Tree", "Root")], [[], [], [], []]],
  ["an attribute without actions", [cell("Hidden", "X")], [[], [], [], []]],
  ["a heat map", [north, south], [["Group"], [], [], []], { data: { visName: "QXHeatMapVisualizationStyle" } }],
])("entries for a cell: %s", (_name, selection, expected, model) => {
  const vis = makeVis();
  Object.assign(vis.model, model);
  expect(textsOf(getGroupAndCalculationContextMenu(vis, selection[0] as any, { selection }))).toEqual(expected);
});

test("the entries of a cell act on the selection that they were made for", () => {
  const vis = makeVis();
  const options = { selection: [north, south], fnCellName: ({ n }: TestCell) => n };
  const { createDe } = getGroupAndCalculationContextMenu(vis, north as any, options);
  vis.cmSelCells = [];
  expect(texts(choose(createDe, "Calculation") as MenuConfig)).toEqual([
    ...COMMON,
    "North - South",
    "South - North",
    "North / South",
    "South / North",
  ]);
  choose(createDe, "Calculation", "South / North");
  vis.cmSelCells = [];
  expect(choose(createDe, "Group")).not.toBe(false);
  expect(done).toEqual([
    "derivedElementCalculation North 4;1 [North+South]",
    "derivedElementGroup North [North+South]",
  ]);
});

test("the calculation that a cell shows is checked; choosing it again changes nothing", () => {
  const shown = difference("Region");
  const { editCalculation, renameDe } = getGroupAndCalculationContextMenu(makeVis(), shown as any, {
    selection: [shown],
  });
  const menu = choose(editCalculation, "Edit Calculation") as MenuConfig;
  expect(menu.menus.filter(({ cls }) => cls?.endsWith(" on")).map(({ n }) => n)).toEqual(["North - South"]);
  choose(menu, "North - South");
  choose(menu, "Add");
  choose(renameDe, "Rename Calculation...");
  expect(done).toEqual(["editDECalculation N-S 134 [N-S]", "editDECalculation N-S [N-S]"]);
});

test("data points of several attributes: an entry asks which one it is based on", () => {
  const vis = makeVis();
  const selection = [north, tea, south, tea, group("Shop"), difference("Year"), difference("Month")];
  const menus = getGroupAndCalculationContextMenuForDataPoints(vis, pointOptions(selection));
  expect(textsOf(menus)).toEqual([
    ["Group", "Calculation"],
    ["Edit Group...", "Ungroup"],
    ["Edit Calculation", "Delete Calculation"],
    ["Rename Group...", "Rename Calculation..."],
  ]);
  expect(texts(choose(menus.createDe, "Group") as MenuConfig)).toEqual(["Based on", "Regions", "Items"]);
  choose(menus.createDe, "Group", "Regions");
  choose(menus.editGroup, "Ungroup");
  choose(menus.editCalculation, "Delete Calculation", "Months");
  expect(done).toEqual([
    "derivedElementGroup North [North+South]",
    "removeQuickDE Group [Group]",
    "removeQuickDE N-S [Group]",
  ]);
});

test.each([
  ["Calculation", "createDe", [north, south, tea], "derivedElementCalculation Tea 24 [Tea]"],
  ["Edit Calculation", "editCalculation", [difference("Year"), difference("Month")], "editDECalculation N-S 2;1 [N-S]"],
] as const)("the editor of several attributes: %s", (entry, section, selection, expected) => {
  const vis = makeVis();
  vis.model.getObjectInfo = (id: string) => ({ n: `<b>${id}</b>` });
  const menus = getGroupAndCalculationContextMenuForDataPoints(vis, pointOptions([...selection]));
  const config = choose(menus[section], entry) as unknown as EditorConfig;
  expect(config).toBeInstanceOf(EditorConfig);
  const editor: any = config.newInstance();
  editor.placeholder = document.body.appendChild(document.createElement("div"));
  editor.render();
  const shown = () => editor.checkList.items.map(({ n }: Props) => plain(n));
  expect(shown()).toEqual([...COMMON, "North - South", "South - North", "North / South", "South / North"]);
  expect(config.okEnabled).toBe(false);
  expect(editor.domNode.textContent).toContain(`<b>${selection[0].tid}</b>`);
  editor.checkList.set("selectedIndex", 0);
  expect(config.okEnabled).toBe(true);
  // Another attribute has calculations of its own, and nothing is chosen yet.
  editor.attrList.set("selectedIndex", 1);
  expect(config.okEnabled).toBe(false);
  const isEdit = section === "editCalculation";
  expect(plain(editor.checkList.selectedItem?.n ?? "")).toBe(isEdit ? "North - South" : "");
  editor.checkList.set("selectedIndex", isEdit ? 5 : 0);
  config.fnOk(config.data, editor);
  expect(done).toEqual([expected]);
  editor.destroy();
});

test("data points of one attribute, where the checked calculation can be chosen again", () => {
  const vis = makeVis();
  const { createDe } = getGroupAndCalculationContextMenuForDataPoints(vis, pointOptions([north]));
  choose(createDe, "Calculation", "Absolute");
  const { editCalculation } = getGroupAndCalculationContextMenuForDataPoints(vis, pointOptions([difference("Year")]));
  choose(editCalculation, "Edit Calculation", "North - South");
  expect(done).toEqual(["derivedElementCalculation North 24 [North]", "editDECalculation N-S 2;0 [N-S]"]);
  vis.model.data.visName = "QXHeatMapVisualizationStyle";
  const ofHeatMap = getGroupAndCalculationContextMenuForDataPoints(vis, pointOptions([north, difference("Year")]));
  expect(textsOf(ofHeatMap)).toEqual([["Group"], [], [], []]);
});

test("menus are merged in order, with separators between those that have entries", () => {
  const menus = getGroupAndCalculationContextMenuForDataPoints(makeVis(), pointOptions([north, group("Shop")]));
  const order = [{ name: "createDe" }, { name: "unknown" }, { name: "editCalculation" }, { name: "editGroup" }];
  const merged = mergeMenuConfigs({ ...menus }, [...order, { name: "renameDe", noSeparator: true }]);
  expect(texts(merged)).toEqual(["Group", "Calculation", "", "Edit Group...", "Ungroup", "Rename Group..."]);
  expect(merged).toMatchObject({ supportsScroll: true, alignWithAnchor: true, isHostedWithin: false });
  const { id } = menus.createDe;
  merged.destroy();
  expect(all[id]).toBeUndefined();
  expect(mergeMenuConfigs({ ...menus }, []).supportsScroll).toBe(false);
});
