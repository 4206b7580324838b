import { describe, expect, it } from "vitest";
import type { HeatMapData } from "./_HasHeatMapData";
import { type FixtureRow, gridOf, heatMapOf } from "./data.fixture";
import { deleteEntity, parseDeletedList, resetDeletedList, restoreEntity } from "./deletedItems";
import { carryOverStates, restoreKeptState, saveKeptState } from "./keptState";

const escaped = (text: string) => text.replaceAll("<", "&lt;").replaceAll(">", "&gt;").replaceAll('"', "&quot;");

describe("a saved list", () => {
  it.each([
    ["as it stands", '<d><i a="A" b="x"/><i a="A" b="y"/><i a="B"/></d>', { A: { x: 1, y: 1 }, B: 1 }],
    ["with escaped markup", escaped('<d><i a="A" b="x"/></d>'), { A: { x: 1 } }],
    [
      "with signs of markup in its names",
      '<d><i a="a&lt;b" b="&quot;c&quot; &amp; d"/></d>',
      { "a<b": { '"c" & d': 1 } },
    ],
    ["without items", "<d/>", {}],
    ["that is malformed", "<d><i a=></d>", {}],
    ["that is empty", "", {}],
    ["with names of object members", '<d><i a="__proto__" b="x"/></d>', JSON.parse('{"__proto__":{"x":1}}')],
  ])("%s", (_, text, expected) => {
    expect(JSON.stringify(parseDeletedList(text))).toBe(JSON.stringify(expected));
    expect(({} as any).x).toBeUndefined();
  });
});

const ROWS: FixtureRow[] = [
  ["A", "constructor", 3],
  ["A", "a&lt;b", 2],
  ["A", "z", 0],
  ["B", "x", 1],
];
const SAVED = '<d><i a="A" b="a&lt;b"/></d>';

function mapWith(saved: string, more?: Partial<HeatMapData>): HeatMapData {
  const map = heatMapOf(gridOf(2, ROWS), { deletedList: parseDeletedList(saved) }, more);
  map.layoutEntities();
  return map;
}

/** The names of the leaves that are left, and the list. */
function state(map: HeatMapData): [string, unknown] {
  map.calculateValuesInTree();
  map.layoutEntities();
  const names: string[] = [];
  map.dfs(map.root!, ({ label, entityChildren }) => {
    if (!entityChildren) names.push(label);
  });
  return [names.join(" "), JSON.parse(JSON.stringify(map.props.deletedList))];
}

const reset = (map: HeatMapData, toSaved: boolean) => {
  const hasChanged = resetDeletedList(map.props.deletedList, toSaved);
  map.loadDeleteStatus(map.root!, map.props.deletedList);
  return hasChanged;
};

describe("deletions", () => {
  it("start as saved, whether names are escaped or not, and end with a reset", () => {
    const map = mapWith(SAVED);
    expect(map.colorTheme.useDefault).toBe(false);
    expect(state(map)).toEqual(["constructor z x", { A: { "a<b": 1 } }]);
    expect(reset(map, false)).toBe(true);
    expect(state(map)).toEqual(["constructor a&lt;b z x", { A: { "a<b": 0 } }]);
    expect(reset(map, false)).toBe(false);
    expect(reset(map, true)).toBe(true);
    expect(state(map)).toEqual(["constructor z x", { A: { "a<b": 1 } }]);
  });

  it("by the user last until a reset, and can be taken back", () => {
    const map = mapWith("");
    const [a, b] = map.root!.entityChildren!;
    // What isn't drawn stays.
    deleteEntity(map.props.deletedList, a!);
    expect(state(map)).toEqual(["z x", { A: { constructor: 2, "a&lt;b": 2 } }]);
    restoreEntity(map.props.deletedList, a!.entityChildren![0]!);
    deleteEntity(map.props.deletedList, b!.entityChildren![0]!);
    expect(state(map)).toEqual(["constructor z", { A: { "a&lt;b": 2 }, B: { x: 2 } }]);
    expect([b!.deleted, map.root!.deleted]).toEqual([true, false]);
    expect(reset(map, true)).toBe(true);
    expect(state(map)).toEqual(["constructor a&lt;b z x", { A: {}, B: {} }]);
  });

  it("of saved leaves that were restored are saved ones again", () => {
    const map = mapWith('<d><i a="B" b="x"/></d>');
    const leaf = map.getObjectByIdx("1:0")!;
    restoreEntity(map.props.deletedList, leaf);
    expect(state(map)[1]).toEqual({ B: { x: 0 } });
    deleteEntity(map.props.deletedList, leaf);
    expect(state(map)).toEqual(["constructor a&lt;b z", { B: { x: 1 } }]);
  });
});

describe("a new rendering", () => {
  it("knows the user's state, and the editor's for the entities of the new tree", () => {
    const controller = { view: { model: {} } };
    const before = mapWith(SAVED, { controller });
    deleteEntity(before.props.deletedList, before.getObjectByIdx("1:0")!);
    Object.assign(before.props, { delButtonEnabled: true, navigatingIndex: 1 });
    const group = Object.assign(before.getObjectByIdx("0")!, { isExpanded: true });
    before.entitiesWithStates = { expendedEntities: [group] };
    before.dialogScrollerPosition = 12;
    saveKeptState(before);

    const map = mapWith(SAVED, { controller });
    restoreKeptState(map);
    carryOverStates(map);
    expect(map.props).toMatchObject({ delButtonEnabled: true, navigatingIndex: 1 });
    expect(map.props.deletedList).toEqual({ A: { "a<b": 1 }, B: { x: 2 } });
    expect(map.dialogScrollerPosition).toBe(12);
    expect(map.entitiesWithStates!.expendedEntities![0]).toBe(map.getObjectByIdx("0"));
    expect(map.getObjectByIdx("0")!.isExpanded).toBe(true);

    // Another map of the same document.
    const other = mapWith(SAVED, { controller });
    other.model!.k = "W2";
    restoreKeptState(other);
    expect([other.props.delButtonEnabled, other.props.deletedList]).toEqual([false, mapWith(SAVED).props.deletedList]);
  });

  it("without kept state has that of the properties", () => {
    const map = mapWith(SAVED);
    saveKeptState(map);
    restoreKeptState(map);
    carryOverStates(map);
    expect([map.props.delButtonEnabled, map.entitiesWithStates]).toEqual([false, undefined]);
  });
});
