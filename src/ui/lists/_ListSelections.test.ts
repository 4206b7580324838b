import { expect, test, vi } from "vitest";
import { mix, type Props, scriptClass } from "../../core/classes";
import { Obj, type ObjEvent } from "../../core/Obj";
import { _ListSelections } from "./_ListSelections";

@scriptClass("test.Selections")
class Selections extends mix(Obj, _ListSelections) {
  heard: object[] = [];
  override postHandleEvent = function (this: any, { name, added, removed }: ObjEvent) {
    if (name === "clearSelection") this.heard.push({ clear: true });
    else if (name === "selectionChange") this.heard.push({ ...(added && { added }), ...(removed && { removed }) });
  };
}

/** A list of ten items, selected as given. What happens from here on is heard. */
function list(selected: number[] = [], props: Props = {}): Selections {
  const items = Array.from({ length: 10 }, (_, v) => ({ v, n: `Item ${v}` }));
  const it = new Selections({ items, heard: [], ...props });
  it.select(selected, true);
  return it;
}
const indices = (it: Selections) => Object.keys(it.selectedIndices).map(Number);

const multi = { multiSelect: true };
const all = { ...multi, allIdx: 0, items: [..."abcde"] };
const none = { ...multi, noneIdx: 1 };
const reselect = { selectionPolicy: "reselect" };

test.each<[string, Props, number[], (it: Selections) => void, object[], number[], number]>([
  // what, members, selected before, operation, events, selected after, anchor after
  ["select", multi, [1, 2], (it) => it.select([2, 5, 4]), [{ added: [5, 4], removed: [1] }], [2, 4, 5], 4],
  ["select nothing", multi, [1, 2], (it) => it.select([]), [{ added: [], removed: [1, 2] }], [], -1],
  ["select silently", multi, [1], (it) => it.select(3, true), [], [3], 3],
  ["select again", {}, [2], (it) => it.singleSelect(2), [], [2], 2],
  ["reselect", reselect, [2], (it) => it.singleSelect(2), [{ added: [2], removed: [2] }], [2], 2],
  ["singleSelect -1", {}, [2], (it) => it.singleSelect(-1), [], [2], 2],
  ["by field", {}, [], (it) => it.singleSelectByField("7", "v"), [{ added: [7], removed: [] }], [7], 7],
  ["by field, missing", {}, [1], (it) => it.singleSelectByField("x", "v"), [], [1], 1],
  [
    "with a position",
    {},
    [2],
    (it) => it.singleSelect(2, false, 4),
    [{ added: [{ idx: 2, positions: 4 }], removed: [{ idx: 2, positions: 4 }] }],
    [2],
    2,
  ],
  ["toggle on", multi, [1], (it) => it.toggleSelect(4), [{ added: [4] }], [1, 4], 4],
  ["toggle off", multi, [1, 4], (it) => it.toggleSelect(4), [{ removed: [4] }], [1], -1],
  ["add", multi, [1], (it) => it.addSelect([1, 3]), [{ added: [3] }], [1, 3], 3],
  ["remove", multi, [1, 3], (it) => it.removeSelect([1, 2]), [{ removed: [1] }], [3], 3],
  ["clear", multi, [3, 1], (it) => it.clearSelect(), [{ removed: [1, 3] }, { clear: true }], [], -1],
  ["clear nothing", {}, [], (it) => it.clearSelect(), [{ clear: true }], [], -1],
  ["clear silently", {}, [3], (it) => it.clearSelect(true), [], [], -1],
  ["null", multi, [3], (it) => it.select(null!), [], [3], 3],

  ["the all item", all, [2], (it) => it.addSelect(0), [{ added: [0, 1, 3, 4] }], [0, 1, 2, 3, 4], 4],
  ["one less than all", all, [0], (it) => it.removeSelect(3), [{ removed: [3, 0] }], [1, 2, 4], 4],
  ["the all item off", all, [0], (it) => it.removeSelect(0), [{ removed: [0, 1, 2, 3, 4] }], [], -1],
  ["all, single", { ...all, multiSelect: false }, [], (it) => it.addSelect(0), [{ added: [0] }], [0], 0],
  ["the none item", none, [2, 4], (it) => it.addSelect(1), [{ added: [], removed: [2, 4] }], [], -1],

  ["range", multi, [5], (it) => it.rangeSelect(2), [{ added: [2, 3, 4], removed: [] }], [2, 3, 4, 5], 5],
  ["range, no anchor", multi, [7, 9], noAnchor, [{ added: [3, 4, 5, 6], removed: [9] }], [3, 4, 5, 6, 7], -1],
  [
    "range from nothing",
    multi,
    [],
    (it) => it.rangeSelect(3),
    [{ added: [0, 1, 2, 3], removed: [] }],
    [0, 1, 2, 3],
    -1,
  ],
  ["range to all", all, [2], (it) => it.rangeSelect(0), [{ added: [0, 1, 3, 4], removed: [] }], [0, 1, 2, 3, 4], 2],

  [
    "set indices",
    multi,
    [1, 2],
    (it) => it.set("selectedIndices", { 2: 1, 6: 1 }),
    [{ added: [6], removed: [1] }],
    [2, 6],
    6,
  ],
  ["set index", multi, [1, 2], (it) => it.set("selectedIndex", 1), [{ added: [], removed: [2] }], [1], 1],
  ["set no index", multi, [1], (it) => it.set("selectedIndex", -1), [{ added: [], removed: [1] }], [], -1],
  ["the silent setter", {}, [1], (it) => it._set_selectedIndex("selectedIndex", 3, true), [], [3], 3],
  [
    "set item",
    { itemIdField: "v" },
    [],
    (it) => it.set("selectedItem", { v: "4" }),
    [{ added: [4], removed: [] }],
    [4],
    4,
  ],
])("%s", (_what, props, before, operate, events, after, anchor) => {
  const it = list(before, props);
  operate(it);
  expect([it.heard, indices(it), it.selectedIndex]).toEqual([events, after, anchor]);
});

function noAnchor(it: Selections) {
  it.addSelect(8, true);
  it.removeSelect(8, true);
  it.rangeSelect(3);
}

test("a configured selection is there from the start, without events", () => {
  const items = [{ v: "a" }, { v: "b" }];
  const given = { 0: true };
  expect(indices(list([], {}))).toEqual([]);
  const cases: [Props, number[], unknown][] = [
    [{ selectedIndex: 1 }, [1], items[1]],
    [{ selectedItem: items[1] }, [1], items[1]],
    [{ selectedItem: { v: "b" }, itemIdField: "v" }, [1], items[1]],
    [{ selectedItem: "c", allowUnlistedValues: false }, [], null],
    [{ selectedItem: "c" }, [2], "c"],
    [{ selectedIndices: given, selectedIndex: 1 }, [0], null],
  ];
  for (const [props, selected, item] of cases) {
    const it = new Selections({ items, heard: [], ...props });
    expect([indices(it), props.selectedIndices ? null : it.selectedItem, it.heard]).toEqual([selected, item, []]);
  }
  expect(given).toEqual({ 0: true });
});

test("values that are not listed are appended, or dropped", () => {
  const it = list([1], { items: ["a", "b"] });
  it.setSelectedItems(["c", "a", "d"]);
  expect([it.items, it.getSelectedItems()]).toEqual([[..."abcd"], ["a", "c", "d"]]);
  it.allowUnlistedValues = false;
  it.heard.length = 0;
  it.setSelectedItems("x");
  it.unselectItems("a");
  expect([it.items.length, indices(it), it.heard]).toEqual([4, [0, 2, 3], []]);
});

test("a handler that fails leaves everything as it was", () => {
  const props = { ...multi, itemIdField: "v", supportsIncFetch: true };
  for (const operate of [
    (it: Selections) => it.addSelect(2),
    (it: Selections) => it.select([2, 4], false, 7),
    (it: Selections) => it.removeSelect(3),
    (it: Selections) => it.clearSelect(),
    (it: Selections) => it.rangeSelect(6),
    (it: Selections) => it.set("selectedIndex", 3),
    (it: Selections) => it.setSelectedItems([{ v: 2 }, { v: 99 }]),
  ]) {
    const it = list([4, 3], props);
    const items = it.getSelectedItems();
    const fails = vi.fn(() => {
      throw new Error("no");
    });
    Object.assign(it, { onselectionChange: fails });
    expect(() => operate(it)).toThrow("no");
    expect(fails).toHaveBeenCalledTimes(1);
    expect([indices(it), it.selectedIndex, it.selectedItem.v, it.getSelectedItems(), it.heard]).toEqual([
      [3, 4],
      3,
      3,
      items,
      [],
    ]);
  }
});

test("a list that fetches piece by piece remembers what is still to come", () => {
  const item = (v: any) => ({ v });
  const it = list([], { ...multi, itemIdField: "v", supportsIncFetch: true, items: [item("a"), item("b")] });
  const selected = () => it.getSelectedItems().map(({ v }) => v);
  it.setSelectedItems([item("b"), item("z"), item("constructor")]);
  expect([selected(), indices(it)]).toEqual([["b", "z", "constructor"], [1]]);
  it.heard.length = 0;
  it.addItems([item("y"), item("z")]);
  expect([indices(it), it.heard]).toEqual([[1, 3], []]);
  it.set("selectedIndices", { 1: true, 0: true });
  expect(selected()).toEqual(["a", "b"]);
  it.addSelectedItems(item("later"));
  it.unselectItems([item("later"), item("a")]);
  expect([selected(), indices(it)]).toEqual([["b"], [1]]);
  it.clearSelect();
  expect(selected()).toEqual([]);
});
