import { beforeEach, expect, it, vi } from "vitest";
import { gridData } from "../../../simulator/reports/gridData";
import type { Sort } from "../../../simulator/reports/pivot";
import type { Table } from "../../../simulator/reports/table";
import { DynamicClassFactory } from "../../core/classes";
import { locales } from "../../core/locale/locales";
import { useLocale } from "../../core/locale/locales.fixture";
import { seeded } from "../../core/random.fixture";
import { zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import "../../host/nativeDialogs";
import { DocModel } from "../../models/DocModel";
import { DocXtabModel } from "../../models/xtab/DocXtabModel";
import { NativeAndroidInteractiveGridXtab } from "../NativeAndroidInteractiveGridXtab";
import "../zone/cleanMarkup";
import { _CanSupportTransaction } from "./_CanSupportTransaction";
import { _IsAndroidEditableXtab } from "./_IsAndroidEditableXtab";
import { _IsEditableXtab } from "./_IsEditableXtab";
import { statesOf } from "./_MarksRows";
import { AndroidDICPopup } from "./controls/AndroidDICPopup";
import type { ControlConfig } from "./controls/DICConfig";
import { DICDialogFactory } from "./controls/DICDialogFactory";
import { AndroidDICFactory } from "./controls/DICFactory";
import "./controls/allControls";

const EDITABLE = { bits: 32 };
const NAMES = ["Nails", "Paint", "Rope", "Tape"];
const dic = {
  att: { item: { note: { t: 1, dt: 9, ikn: true }, place: { t: 3, ipt: 2, k: "places", dt: 9 } } },
  mtx: { count: { t: 12, dt: 1, min: 0, max: 99 }, done: { t: 2, dt: 1, vls: [{ v: "0" }, { v: "1" }] } },
};

const table = (texts: Record<string, string> = {}): Table => ({
  rows: NAMES.map((name, id) => {
    const [note, place] = [texts[`note ${id}`] ?? "", texts[`place ${id}`] ?? "Left"];
    return { id, name, note, place, count: texts[`count ${id}`] ?? id, done: 0 };
  }),
  attributes: [
    {
      id: "item",
      name: "Item",
      key: "id",
      forms: ["name", "note", "place"].map((id) => ({ id, name: id, source: id })),
    },
    { id: "kind", name: "Kind", key: "name" },
  ],
  metrics: ["count", "done"].map((id) => ({ id, name: id, source: id, format: "0" })),
});

/** The grid as the loader makes it, and what it tells the phone app. */
function show(
  txi: object,
  mixin: any = _IsAndroidEditableXtab,
  shape = { rows: ["item"], columns: [] as string[] },
  places = ["Left", "Right"].map((v) => ({ v, n: v, eid: `h${v};places` })),
) {
  const actions = { item: EDITABLE, count: EDITABLE, done: EDITABLE };
  const newData = (texts?: Record<string, string>, sort?: Sort[]): any => ({
    ...gridData(table(texts), { ...shape, metrics: ["count", "done"], actions, sort }),
    ...{ k: "W1", sid: 7, lhv: 2, dcv: { places } },
  });
  const Grid = DynamicClassFactory.newComponent(NativeAndroidInteractiveGridXtab, [_CanSupportTransaction, mixin]);
  const docModel = new DocModel({ defn: {}, data: {} });
  const told: any[] = [];
  const controller = { onTransactionUpdates: (_grid: unknown, update: object) => told.push(update) };
  const defn = { txi: { sci: true, tca: 0, txar: false, dic, ...txi } };
  const grid = new Grid({ width: "600px", height: "400px", k: "W1", defn, controller });
  grid.model = new DocXtabModel({ xtab: grid, docModel, controller } as any);
  grid.update({ data: newData(), defn });
  const render = () => {
    if (grid.hasRendered) grid.refresh();
    else {
      grid.render();
      document.body.append(grid.domNode);
    }
    vi.advanceTimersByTime(200);
  };
  render();
  /** Index of the cell in that row and column; attributes' forms come first. */
  const cellAt = (row: number, name: string): number => {
    const cells: any[] = grid.interactiveCellsArray;
    const isMeant = (cell: any, index: number) => {
      const context = grid.kc[index];
      return cell?._ei === index && context?.o === row && (context.form_id === name || context.metric_id === name);
    };
    return cells.findIndex(isMeant);
  };
  const enter = (row: number, name: string, v: any) => {
    const key = cellAt(row, name);
    grid.dataChanged(key, grid.interactiveCellsArray[key].rv, { v, dv: `${v}` });
  };
  /** The grid as the server has it, with what has reached it. */
  const newAnswer = (server: Record<string, string>) => {
    const marked = NAMES.flatMap((_, o) => (server[`mark ${o}`] === "1" ? { o } : []));
    return { data: { ...newData(server), marked }, defn };
  };
  const renew = (server: Record<string, string>) => {
    grid.update(newAnswer(server));
    render();
  };
  return { grid, docModel, told, newData, newAnswer, render, renew, cellAt, enter };
}

const read = (xml: string) => new DOMParser().parseFromString(xml || "<none/>", "text/xml");
const attributes = (node: Element) =>
  Object.fromEntries(Array.from(node.attributes, ({ name, value }) => [name, value]));
const updatesIn = (xml: string) => [...read(xml).querySelectorAll("updt, mark")].map(attributes);

beforeEach(() => {
  vi.useFakeTimers();
  page.zorvApp = {
    isTouchApp: () => true,
    isMobile: true,
    useBinaryFormat: true,
    isNativeAndroid: true,
    showPopup: () => ({ close() {} }),
  } as any;
});

it("each change is told as it is, and all of them ride on the next request", () => {
  const { grid, told, enter, cellAt } = show({});
  enter(1, "count", 0);
  enter(0, "place", "Right");
  enter(2, "note", 'a & "b" <c>');
  expect(told.map(({ cells: [cell] }) => cell)).toEqual([
    { rowOrdinal: 1, colOrdinal: 0, newValue: "0", dataType: 1, transactionType: 12 },
    {
      ...{ rowOrdinal: 0, attId: "item", formId: "place", unitIndex: 2, newValue: "Right", dataType: 9 },
      ...{ transactionType: 3, controlKey: "places", elementId: "hRight;places" },
    },
    {
      ...{ rowOrdinal: 2, attId: "item", formId: "note", unitIndex: 1, newValue: "a &amp; &quot;b&quot; &lt;c&gt;" },
      ...{ dataType: 9, transactionType: 1 },
    },
  ]);
  expect(updatesIn(grid.getUpdates())).toEqual([
    { types: "2", rordinal: "1", value: "0", dt: "1" },
    { types: "1", ordinal: "0", rw_control_key: "places", element_id: "hRight;places", value: "Right", dt: "9" },
    { types: "1", ordinal: "2", value: 'a & "b" <c>', dt: "9" },
  ]);
  expect(read(grid.getUpdates()).documentElement.getAttribute("rw_node_key")).toBe("W1");

  // A document that is built anew ends the grid, while its edits still wait to be sent.
  const updates = grid.getUpdates();
  grid.destroy();
  expect(grid.getUpdates()).toBe(updates);

  // Whoever keeps the values himself may leave out their places.
  grid.updatedCellsMap = { [cellAt(1, "count")]: { r: 1, v: { v: 0, dv: "0" } } };
  expect(updatesIn(grid.getUpdates())).toEqual([{ types: "2", rordinal: "1", value: "0", dt: "1" }]);
});

it("a column's new name belongs to the column, whatever its rows do", () => {
  const { grid, docModel, newData, enter } = show({ tca: 2 }, undefined, { rows: ["kind"], columns: ["item"] });
  enter(0, "note", "New");
  docModel.checkRows(grid, newData({}, [{ by: "kind", descending: true }]));
  vi.advanceTimersByTime(200);
  expect(updatesIn(grid.getUpdates())).toEqual([{ types: "1", ordinal: "0", value: "New", dt: "9" }]);
});

it("a changed value marks its row, and the phone app hears of mark and value once each", () => {
  const { grid, docModel, told, enter } = show({ tca: 2 });
  enter(1, "count", 5);
  enter(1, "count", 6);
  expect(told.map(({ manipulation, rowOrdinal, cells }) => [manipulation, rowOrdinal ?? cells[0].newValue])).toEqual([
    [1, 1],
    [2, "5"],
    [2, "6"],
  ]);
  const box = grid.dicGroupMap.m_x.widgetsMap[grid.ko[1]];
  expect([box.checked, statesOf(grid.findMarks())]).toEqual([true, { 1: 1 }]);
  // Once the mark has gone to the server, taking it back is news.
  expect(updatesIn(docModel.getTransactionUpdates(1)).at(-1)).toEqual({ rordinal: "1", types: "4" });
  box.set("checked", false);
  expect(updatesIn(grid.getUpdates()).at(-1)).toEqual({ rordinal: "1", types: "5" });
  const all = Object.values<any>(grid.dicGroupMap.m_x.widgetsMap).find(({ markAll }) => markAll);
  all.set("checked", true);
  expect(statesOf(grid.findMarks())).toEqual({ 0: 1, 1: 1, 2: 1, 3: 1 });
});

/** What people do, and after each "ask" what that request tells: values, marks (+) and marks taken back (-), by row. */
it.each([
  ["tick 1, untick 1, ask", ""],
  ["tick 1, ask, untick 1, ask", "+1 | -1"],
  ["tick 1, read, untick 1, ask", ""],
  ["tick 1, lose, untick 1, ask", "+1 | -1"],
  ["tick 1, ask, count 2, ask", "+1 | 2 +1 +2"],
  ["tick 1, ask, renew 1, count 2, ask", "+1 | 2 +2"],
  ["count 1, untick 1, ask", "1"],
  ["renew 1, count 1, ask", "1 +1"],
  ["renew 1, untick 1, tick 1, ask", ""],
  ["all, untick 1, ask, tick 1, ask", "+0 +2 +3 | +0 +1 +2 +3"],
  ["tick 1, ask, renew 1, submit", "+1 | "],
  // Row 9 is in another block: nobody knows its goods.
  ["renew 9, count 1, submit", "1 +1"],
  ["renew 1, count 3, leave 3, count 2, ask", "2 +2"],
])("a request tells the last mark of each row: %s", (story, expected) => {
  const { grid, docModel, enter, newData, render } = show({ tca: 2 });
  const told: string[] = [];
  const ask = (isLost = false) => {
    const updates = updatesIn(docModel.getTransactionUpdates(1));
    told.push(updates.map(({ types, rordinal }) => `${{ 4: "+", 5: "-" }[types!] ?? ""}${rordinal}`).join(" "));
    if (isLost) docModel.resetTransactionUpdates(1);
    else docModel.clearTransactionUpdates(1);
  };
  const boxes = () => Object.values<any>(grid.dicGroupMap.m_x.widgetsMap);
  const tick = (row: number, isOn: boolean) =>
    boxes()
      .find(({ k }) => k === grid.ko[row])
      .set("checked", isOn);
  const steps: Record<string, (row: number) => void> = {
    ask: () => ask(),
    /** Whoever only reads what has changed tells the server nothing. */
    read: () => grid.getUpdates(),
    lose: () => ask(true),
    submit() {
      docModel.beginSubmit();
      ask();
    },
    tick: (row) => tick(row, true),
    untick: (row) => tick(row, false),
    all: () => tick(-1, true),
    count: (row) => enter(row, "count", 7),
    /** The row isn't among those that the server has, and its edits wait. */
    leave(row) {
      for (const edit of Object.values<any>(grid.updatedCellsMap)) edit.isAway = edit.context.o === row;
    },
    /** All rows come anew, one of them marked. */
    renew(o) {
      const data = { ...newData(), marked: [{ o }] };
      docModel.checkRows(grid, data, false);
      grid.update({ data, defn: grid.defn });
      render();
    },
  };
  for (const [name, row] of story.split(", ").map((step) => step.split(" "))) steps[name!]!(Number(row));
  expect(told.join(" | ")).toBe(expected);
});

it("edits go on while the server calculates, and when it fails to", () => {
  const { grid, told, cellAt, newData } = show({ txar: true });
  const download = (grid.controller.onDownloadGridData = vi.fn());
  const counter = (row: number) => grid.dicGroupMap.m_0.widgetsMap[cellAt(row, "count")];
  const values = () => told.map(({ cells: [cell] }) => cell.newValue);
  const calculate = () => {
    grid.autoRefresh();
    vi.advanceTimersByTime(50);
  };
  calculate();
  counter(2).set("value", 50);
  counter(1).stepBy(1);
  // The page has taken a finger that moved the caret.
  counter(1).gestures = { 1: { isOver: true } };
  grid.showPopupDIC(grid.nm[cellAt(0, "note")]);
  grid.dicGroupMap.h_1_1_1.widgetsMap[cellAt(0, "note")].set("value", "begun");
  grid.dataDownloaded({ data: newData() }, download.mock.lastCall![1].memo);
  vi.advanceTimersByTime(200);
  expect([grid.recalculating, values(), counter(2).value, counter(1).numericValue]).toEqual([false, ["50"], 50, 2]);
  const open = grid.dicGroupMap.h_1_1_1.widgetsMap[cellAt(0, "note")];
  expect([open.value, open.popup.destroyed]).toEqual(["begun", undefined]);
  open.applyChanges();

  calculate();
  counter(3).stepBy(1);
  grid.dataDownloadErr();
  vi.advanceTimersByTime(2000);
  expect([grid.recalculating, values()]).toEqual([false, ["50", "begun", "2", "4"]]);
});

it("a number that is being typed waits for its list's own rows, and is an edit when those for another unit lack its row", () => {
  const { grid, docModel, told, cellAt, newData } = show({ txar: true });
  grid.controller.onDownloadGridData = () => {};
  grid.autoRefresh();
  const { inputNode } = grid.dicGroupMap.m_0.widgetsMap[cellAt(3, "count")];
  inputNode.focus();
  inputNode.value = "5";
  inputNode.dispatchEvent(new InputEvent("input", { bubbles: true }));
  const data = newData();
  data.gvs.items.length = data.ghs.rhs.items.length = 3;
  docModel.checkRows(grid, data, false);
  expect(told).toEqual([]);
  grid.update({ data });
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["5"]);
});

it("what stands in an editor over the page is an edit when its row leaves the list, and waits for a row that may still come", () => {
  const open: AndroidDICPopup[] = [];
  const showPopup = (config: object) => (open[0] = new AndroidDICPopup(config));
  Object.assign(page.zorvApp!, { showPopup, openDialogs: open });
  const { grid, docModel, told, cellAt, newData } = show({ dic: { mtx: { count: { t: 1, dt: 1 } } } });
  const key = cellAt(3, "count");
  grid.showPopupDIC(grid.nm[key]);
  grid.controlOf(key).set("value", "5");
  const data = newData();
  data.gvs.items.length = data.ghs.rhs.items.length = 3;
  docModel.checkRows(grid, { ...data, rw: { row: { bb: 1, bc: 3, tc: 4 } } }, false);
  expect(told).toEqual([]);
  docModel.checkRows(grid, { ...data, rw: undefined }, false);
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["5"]);
});

it("a mark that is still to be told follows its goods when the server sorts anew", () => {
  const { grid, docModel, newData } = show({ txar: true, tca: 2 });
  const download = (grid.controller.onDownloadGridData = vi.fn());
  grid.autoRefresh();
  vi.advanceTimersByTime(50);
  grid.dicGroupMap.m_x.widgetsMap[grid.ko[3]].set("checked", true);
  const data = newData({}, [{ by: "count", descending: true }]);
  docModel.checkRows(grid, data);
  grid.dataDownloaded({ data }, download.mock.lastCall![1].memo);
  vi.advanceTimersByTime(200);
  expect(updatesIn(grid.getUpdates())).toEqual([{ rordinal: "0", types: "4" }]);
  expect(Array.from({ length: 4 }, (_, row) => grid.dicGroupMap.m_x.widgetsMap[grid.ko[row]].checked)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

it("a number that people were still in when they discarded it doesn't come back", () => {
  const { grid, docModel, told, cellAt, renew } = show({});
  const counter = () => grid.dicGroupMap.m_0.widgetsMap[cellAt(2, "count")];
  counter().focus();
  counter().stepBy(1);
  vi.advanceTimersByTime(2000);
  docModel.dropEdits();
  renew({});
  vi.advanceTimersByTime(2000);
  expect([counter().numericValue, told.length, document.activeElement]).toEqual([2, 1, counter().inputNode]);
});

it("a number is told when people pause in it, and goes on with all that they have typed", () => {
  const { told, grid, cellAt, renew } = show({ txar: true });
  const counter = () => grid.dicGroupMap.m_0.widgetsMap[cellAt(2, "count")];
  counter().focus();
  counter().inputNode.value = "1.0";
  counter().inputNode.dispatchEvent(new InputEvent("input", { bubbles: true }));
  vi.advanceTimersByTime(2000);
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["1"]);
  // The phone app draws the report anew.
  renew({ "count 2": "1" });
  expect(counter().inputNode.value).toBe("1.0");
});

it("who has tapped the next number too late types nothing into the former one", () => {
  const { grid, cellAt } = show({});
  const [former, next] = [0, 1].map((row) => grid.dicGroupMap.m_0.widgetsMap[cellAt(row, "count")].inputNode);
  former.focus();
  grid.refuseTouches(new Map());
  expect([grid.catchTouch(next), document.activeElement === former]).toEqual([true, false]);
});

it("a submit that waits on the phone tells again what the server has, as long as the same rows show", () => {
  vi.stubGlobal("zorvMobileApp", { isOnline: () => false });
  const { grid, docModel, enter, newData } = show({ tca: 2 });
  const submitted = () => {
    docModel.beginSubmit();
    const updates = updatesIn(docModel.getTransactionUpdates(9));
    docModel.clearTransactionUpdates(9);
    return updates;
  };
  enter(1, "note", "new");
  docModel.getTransactionUpdates(1);
  docModel.clearTransactionUpdates(1);
  grid.update({ data: { ...newData(), marked: [{ o: 1 }] } });
  expect(submitted()).toEqual([
    { types: "1", ordinal: "1", value: "new", dt: "9" },
    { rordinal: "1", types: "4" },
  ]);
  docModel.choices.takeUnknown();
  docModel["takeRows"]({}, false);
  grid.update({ data: { ...newData(), k: "other rows" } });
  expect(submitted()).toEqual([]);
});

it("rows that were under way when the server began to calculate don't take edits back", () => {
  page.zorvApp!.showPopup = (config) => new AndroidDICPopup(config);
  const { grid, cellAt, newData } = show({ txar: true });
  const download = (grid.controller.onDownloadGridData = vi.fn());
  grid.download(0);
  for (const [row, note] of [
    [1, "new"],
    [2, "newer"],
  ] as const) {
    grid.showPopupDIC(grid.nm[cellAt(row, "note")]);
    const control = grid.controlOf(cellAt(row, "note"));
    control.set("value", note);
    control.applyChanges();
  }
  grid.autoRefresh();
  vi.advanceTimersByTime(50);
  const [before, calculated] = download.mock.calls.map(([, { memo }]) => memo);
  grid.dataDownloaded({ data: newData() }, before);
  expect(grid.recalculating).toBe(true);
  // The server has got one edit so far; the request with the other one may still fail.
  grid.dataDownloaded({ data: newData({ "note 1": "new" }) }, calculated);
  vi.advanceTimersByTime(200);
  expect(grid.recalculating).toBe(false);
  const texts = [1, 2].map((row) => grid.nm[cellAt(row, "note")].textContent.trim());
  expect(texts).toEqual(["new", "newer"]);
  expect(updatesIn(grid.getUpdates()).map(({ value }) => value)).toEqual(["new", "newer"]);
});

it("grids of documents tell of values that the list lacks, and leave locked cells alone", () => {
  const { grid, enter, cellAt } = show({}, _IsEditableXtab);
  enter(0, "place", "Nowhere");
  expect(updatesIn(grid.getUpdates())).toEqual([{ types: "6", ordinal: "0", rw_control_key: "places", flags: "1" }]);
  const key = cellAt(1, "note");
  const cell = grid.interactiveCellsArray[key];
  const td = grid.nm[key];
  expect(grid.showPopupDIC(td)).toBe(true);
  cell.tav = 1;
  expect(grid.showPopupDIC(td)).toBe(false);
});

it("what the server has locked is neither counted nor slid", () => {
  const mtx = { count: dic.mtx.count, done: { t: 4, dm: 1, ipt: 0, dt: 1, min: 0, max: 9, itv: 1 } };
  const { grid, told, cellAt, newData, render } = show({ dic: { mtx } }, _IsEditableXtab);
  const data = newData();
  for (const cell of data.gvs.items[1].items) cell.tav = 1;
  grid.update({ data });
  render();
  const outcomes = [1, 2].map((row) => {
    const [counter, slider] = ["count", "done"].map((name, at) => {
      return grid.dicGroupMap[`m_${at}`].widgetsMap[cellAt(row, name)];
    });
    const touch = { target: counter.hBox.plus.domNode };
    counter.touchBegin(touch);
    counter.touchTap(touch);
    counter.touchEnd(touch);
    vi.advanceTimersByTime(2000);
    return [counter.value, counter.inputNode.disabled, slider.sliderBar.enabled];
  });
  expect(outcomes).toEqual([
    ["1", true, false],
    [3, false, true],
  ]);
  expect(told).toHaveLength(1);
});

it.each([
  ["a list over the page", { st: 0 }, false],
  ["a list of the phone app", { st: 0 }, true],
  ["radio buttons", { st: 1 }, false],
])(
  "of two entries with one name the one that was tapped is told, and marked from then on: %s",
  (_what, more, isNative) => {
    page.zorvApp!.showPopup = (config) => new AndroidDICPopup(config);
    page.zorvApp!["isNativeAndroid"] = !isNative;
    let dialog: any;
    vi.spyOn(DICDialogFactory, "showDialog").mockImplementation((config) => {
      dialog = DICDialogFactory.createDICDialog(config);
    });
    const places = ["1", "2", "3"].map((id) => ({
      v: id === "1" ? "Left" : "Right",
      n: "Right",
      eid: `h${id};places`,
    }));
    const place = { t: 3, ipt: 2, k: "places", dt: 9, ...more };
    const { grid, told, cellAt, render } = show({ dic: { att: { item: { place } } } }, undefined, undefined, places);
    const choose = (index: number) => {
      const control = grid.controlOf(cellAt(1, "place"));
      if (isNative) dialog.onSelectionChange(index);
      else control.select(index);
      if (!control.popup) return;
      control.popup.onApply();
      control.popup.close();
    };
    const open = () => {
      const key = cellAt(1, "place");
      if (!more.st) grid.showPopupDIC(grid.nm[key]);
      const control = grid.controlOf(key);
      if (control.popup) control.render();
      return (isNative ? control.items[control.selectedIndex] : control.getSelectedItems()[0]).eid;
    };
    expect(open()).toBe("h1;places");
    for (const [index, isDrawnAnew] of [
      [2, false],
      [1, false],
      [2, true],
      [1, true],
    ] as const) {
      choose(index);
      const [update] = read(grid.getUpdates()).querySelectorAll("updt");
      const ids = [told.at(-1).cells[0].elementId, update!.getAttribute("element_id")];
      if (isDrawnAnew) render();
      expect([...ids, open()]).toEqual(Array(3).fill(`h${index + 1};places`));
    }
  },
);

it("what was given up in an editor is gone when it opens again", () => {
  page.zorvApp!.showPopup = (config) => new AndroidDICPopup(config);
  const { grid, told, cellAt } = show({ dic: { att: { item: { note: { t: 5, dt: 14 } } } } });
  const key = cellAt(1, "note");
  const open = () => {
    grid.showPopupDIC(grid.nm[key]);
    return grid.dicGroupMap.h_1_1_1.widgetsMap[key];
  };
  const control = open();
  const before = control.getCurValue();
  control.dateCP.monthCP.next();
  expect(control.getCurValue()).not.toBe(before);
  // As the phone's back key does.
  control.popup.close();
  expect([open().getCurValue(), told]).toEqual([before, []]);
});

it("an editor whose row comes back while people type elsewhere waits until they tap its cell", () => {
  page.zorvApp!.showPopup = (config) => new AndroidDICPopup(config);
  const { grid, cellAt, render } = show({ dic: { att: { item: { note: { t: 1, dt: 9 } } } } });
  const elsewhere = document.body.appendChild(document.createElement("input"));
  const control = () => grid.dicGroupMap.h_1_1_1.widgetsMap[cellAt(1, "note")];
  const open = () => grid.showPopupDIC(grid.nm[cellAt(1, "note")]);
  open();
  control().set("value", "begun");
  for (const times of ["once", "twice"]) {
    elsewhere.focus();
    render();
    expect([times, !!control().popup, document.activeElement]).toEqual([times, false, elsewhere]);
    elsewhere.blur();
  }
  open();
  expect([!!control().popup, control().value, control().lv]).toEqual([true, "begun", ""]);
});

it.each<[what: string, dic: object, values: unknown[], texts: string[]]>([
  [
    "steps without the noise of floating numbers",
    { ipt: 0, max: 0.4, itv: 0.1 },
    [0, 0.1, 0.2, 0.3, 0.4],
    ["0.0", "0.1"],
  ],
  ["the decimals of where they begin", { ipt: 0, min: 0.25, max: 2, itv: 1 }, [0.25, 1.25], ["0.25", "1.25"]],
  ["a list that says nothing of its kind", { vls: [{ v: 5 }, { v: 7, n: "Seven" }] }, [5, 7], ["5", "Seven"]],
  ["the lower end alone without a step", { ipt: 0, min: 3, max: 9 }, [3], ["3"]],
])("values to choose from: %s", (_what, dic, values, texts) => {
  const items = AndroidDICFactory.createDIC({ dic: { t: 3, dt: 1, ...dic }, value: 1 }).getItems();
  expect(items.map(({ v }: any) => v)).toEqual(values);
  expect(items.slice(0, texts.length).map(({ n }: any) => n)).toEqual(texts);
});

it("a slider reaches the end of a long scale, from a raw number with a point in any language", () => {
  const dic = { t: 4, ipt: 0, dt: 6, min: 0, max: 5000, itv: 0.1 };
  const slider = AndroidDICFactory.createDIC({ dic, value: "1.750" });
  useLocale("German");
  expect(slider.getDisplayValue()).toBe("1,75");
  useLocale("English");
  slider.selectedIdxChanged(49_999);
  expect([slider.value, slider.valueText]).toEqual([4999.9, "4999.9"]);
});

it("a slider that is dragged tells where the finger has left it", () => {
  const count = { t: 4, dm: 1, ipt: 0, dt: 1, min: 0, max: 99, itv: 1 };
  const { grid, told, cellAt } = show({ dic: { mtx: { count } } });
  const bar = grid.dicGroupMap.m_0.widgetsMap[cellAt(1, "count")].sliderBar;
  bar.isDragging = true;
  for (const slidingValue of [20, 40]) bar.set("slidingValue", slidingValue);
  expect(told).toEqual([]);
  bar.isDragging = false;
  bar.set("value", 40);
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["40"]);
});

it("a slider that goes back to its value says what its cell said, also between two steps", () => {
  const { grid, cellAt } = show({ dic: { mtx: { count: { t: 4, dm: 1, ipt: 0, dt: 1, min: 0, max: 99, itv: 8 } } } });
  const slider = grid.dicGroupMap.m_0.widgetsMap[cellAt(1, "count")];
  const bar = slider.sliderBar;
  const shown = () => slider.valuePart.lastElementChild.textContent;
  bar.isDragging = true;
  const texts = [shown()];
  for (const slidingValue of ["48", bar.value]) {
    bar.set("slidingValue", slidingValue);
    texts.push(shown());
  }
  expect([bar.value, texts]).toEqual([0, ["1", "48", "1"]]);
});

it("Tab leads to where people can type, and what they have typed counts", () => {
  const { grid, told, cellAt } = show({
    dic: {
      att: { item: { note: { t: 3, st: 1, ipt: 1, dt: 9, ikn: true, vls: [{ v: "a" }] } } },
      mtx: { count: { ...dic.mtx.count, ikn: true } },
    },
  });
  const stepper = (row: number) => grid.dicGroupMap.m_0.widgetsMap[cellAt(row, "count")];
  stepper(0).focus();
  stepper(0).inputNode.value = "12";
  stepper(0).onTabDown(new KeyboardEvent("keydown"));
  // The first key replaces what stands there.
  document.execCommand("insertText", false, "6");
  expect(stepper(1).inputNode.value).toBe("6");
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["12"]);
});

it.each([
  ["at once", 0, [], ["21", "22"]],
  ["slowly", 2000, ["12", "1"], ["21", "22", "2", "22"]],
])(
  "a number that is typed beyond the limits %s leaves the count as it was, not at its first digits",
  (_how, pause, first, next) => {
    const { grid, told, cellAt, renew } = show({ dic });
    const counterOf = (row: number) => grid.dicGroupMap.m_0.widgetsMap[cellAt(row, "count")];
    let counter = counterOf(1);
    const alert = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
    const type = (...texts: string[]) => {
      const { textInput } = counter.hBox;
      textInput.focus();
      for (const typed of texts) {
        textInput.set("value", typed);
        textInput.validate();
        vi.advanceTimersByTime(pause);
      }
      vi.advanceTimersByTime(2000);
      textInput.blur();
    };
    type("12", "120");
    expect(told.splice(0).map(({ cells: [cell] }) => cell.newValue)).toEqual(first);
    expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("between 0 and 99"));
    type("21");
    // Counted a moment before.
    counter.stepBy(1);
    type("2", "220");
    expect(told.splice(0).map(({ cells: [cell] }) => cell.newValue)).toEqual(next);
    renew({ "count 2": "" });
    counter = counterOf(2);
    type("12", "120");
    expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(pause ? ["12", ""] : []);
  },
);

it("a count that is not told yet is an edit when its grid goes", () => {
  const { grid, told, cellAt } = show({});
  grid.dicGroupMap.m_0.widgetsMap[cellAt(1, "count")].stepBy(1);
  grid.finishInput();
  grid.finishInput();
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["2"]);
});

it("a count that is not told yet goes on in new data of the same rows", () => {
  const { grid, told, cellAt, newData } = show({});
  grid.dicGroupMap.m_0.widgetsMap[cellAt(1, "count")].stepBy(1);
  grid.update({ data: newData() });
  grid.refresh();
  vi.advanceTimersByTime(2000);
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["2"]);
});

it("a number shows as people of the phone's language write it, is no edit for that, and stays the same when they correct it", () => {
  useLocale("German");
  page.zorvApp!.showPopup = () => ({ destroyed: true }) as any;
  const { grid, told, newAnswer, render, cellAt } = show({ dic: { mtx: { count: { t: 1, dt: 6 } } } });
  const answer = newAnswer({ "count 1": "2.125" });
  // The server says so of what it has from people.
  answer.data.gvs.items[1].items[0].mdf = 1;
  grid.update(answer);
  render();
  for (const [shown, typed] of [
    ["2,125", "2,125"],
    ["2,125", "1.755"],
    ["1755", "1.759,5"],
    ["1759,5", "1759,5"],
  ]) {
    const key = cellAt(1, "count");
    grid.showPopupDIC(grid.nm[key]);
    const control = grid.dicGroupMap.m_0.widgetsMap[key];
    expect(control.value).toBe(shown);
    control.set("value", typed);
    expect(control.applyChanges()).toBe(true);
    // As when the phone is turned.
    render();
  }
  useLocale("English");
  expect(told.map(({ cells: [cell] }) => cell.newValue)).toEqual(["1755", "1759,5"]);
});

it("who comes back to a number that was refused replaces it, and mends a digit once there", () => {
  const alert = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
  page.zorvApp!.showPopup = (config) => new AndroidDICPopup(config);
  const { grid, cellAt } = show({ dic: { mtx: { count: { t: 1, dt: 6, emax: true, max: 24 } } } });
  const key = cellAt(1, "count");
  grid.showPopupDIC(grid.nm[key]);
  const control = grid.dicGroupMap.m_0.widgetsMap[key];
  control.set("value", "25");
  control.render();
  document.body.append(control.domNode);
  expect([control.applyChanges(), alert.mock.calls.length]).toEqual([false, 1]);
  const type = (text: string) => {
    control.inputNode.focus();
    document.execCommand("insertText", false, text);
    return control.inputNode.value;
  };
  expect(type("2.5")).toBe("2.5");
  control.inputNode.setSelectionRange(1, 1);
  expect(type("0")).toBe("20.5");
  // As after a look at another app.
  control.inputNode.blur();
  expect(type("1")).toBe("201.5");
});

it.each<[what: string, dic: ControlConfig, value: unknown, shown: string, expected: unknown]>([
  ["a date", { t: 5, dt: 14 }, "46455", "Mar 9", "3/9/2027"],
  ["a date with its time", { t: 5, dt: 16, ict: true }, "46421,6041666667", "Feb 3", "2/3/2027 2:30:00 PM"],
  ["a time", { t: 6, dt: 15 }, 0.2604166667, "6:15", "6:15:00 AM"],
  ["a day before the count begins", { t: 5, dt: 14 }, "-29", "Dec 1", "12/1/1899"],
  ["a time that is a tiny share of a day", { t: 6, dt: 15 }, "6.94E-4", "0:01", "12:01:00 AM"],
  ["a year that its cell shows", { t: 1, dt: 14 }, "2027", "2027", "2027"],
  ["an entry of a list", { t: 3, ipt: 1, dt: 14, vls: [{ v: 46455, n: "Mar 9" }] }, "46455", "Mar 9", "46455"],
])("where the server counts days, an editor begins with %s", (_what, dic, value, dv, expected) => {
  const control = AndroidDICFactory.createDIC({ dic, value, dv });
  expect([control.value, control.hasInput()]).toEqual([expected, false]);
});

it("a time with points is no date", () => {
  useLocale("Danish");
  const control = AndroidDICFactory.createDIC({ dic: { t: 6, dt: 15, itv: 15 }, value: "06.15.00", dv: "06.15.00" });
  expect([control.getCurValue(), control.hasInput()]).toEqual(["06.15.00", false]);
  useLocale("English");
});

it("a time in the halves of a Korean day is told in English ones, once, and read again", () => {
  const { datetime } = locales;
  locales.datetime = { ...datetime, TIMEOUTPUTFORMAT: "a h:mm:ss", AM_NAME: "오전", PM_NAME: "오후" };
  const { grid, told, cellAt } = show({ dic: { att: { item: { note: { t: 6, dt: 15 } } } } });
  const key = cellAt(1, "note");
  grid.showPopupDIC(grid.nm[key]);
  const control = grid.dicGroupMap.h_1_1_1.widgetsMap[key];
  control.set("value", "오후 1:30:00");
  control.applyChanges();
  control.cancelChanges();
  control.applyChanges();
  expect([control.getCurValue(), told.map(({ cells: [cell] }) => cell.newValue)]).toEqual([
    "오후 1:30:00",
    ["PM 1:30:00"],
  ]);
  locales.datetime = datetime;
});

/** Takes edits over as the server does, each row's mark after that of all. */
function take(server: Record<string, string>, xml: string): void {
  for (const update of read(xml).querySelectorAll("updt, mark")) {
    const { types, ordinal, rordinal, value } = attributes(update);
    const cell = update.parentElement!;
    const name = cell.getAttribute("form_id") ?? cell.getAttribute("metric_id");
    if (update.tagName === "mark") server[`mark ${rordinal}`] = types === "4" ? "1" : "-1";
    else server[`${name} ${ordinal ?? rordinal}`] = value ?? "";
  }
}

const VALUES = ["", 0, "0", 7, "a & b", '"<i>"', "müde\nZeile", "Left", "Right"];

it.each([1, 2, 3, 4, 5, 6, 7, 8].flatMap((seed) => [false, true].map((txar) => ({ seed, txar }))))(
  "nothing that was entered is lost, doubled or changed on the way: %o",
  ({ seed, txar }) => {
    const random = seeded(seed);
    const { grid, docModel, told, newAnswer, render, renew, cellAt, enter } = show({ tca: 2, txar });
    /** The server calculates, or fails to. */
    grid.controller.onDownloadGridData = (_grid: unknown, { memo }: any) => {
      const number = ++request;
      const xml = docModel.getTransactionUpdates(number);
      const isLost = !random(3);
      if (!isLost) take(server, xml);
      const node = newAnswer(server);
      answers.push(() => {
        if (isLost) docModel.resetTransactionUpdates(number);
        else docModel.clearTransactionUpdates(number);
        if (isLost) grid.dataDownloadErr(null, memo);
        else {
          docModel.checkRows(grid, node.data);
          grid.dataDownloaded(node, memo);
        }
        vi.advanceTimersByTime(200);
      });
    };
    const entered: Record<string, string> = {};
    // No row is marked at first.
    const server: Record<string, string> = Object.fromEntries(NAMES.map((_, row) => [`mark ${row}`, "-1"]));
    let count = 0;
    let request = 0;
    const answers: (() => void)[] = [];
    const answer = () => answers.shift()?.();

    const steps = [
      () => {
        const [row, name] = [random(4), ["note", "place", "count"][random(3)]!];
        const value = VALUES[random(VALUES.length)];
        enter(row, name, value);
        entered[`${name} ${row}`] = `${value}`;
        entered[`mark ${row}`] = "1";
        count++;
      },
      () => {
        const row = random(4);
        const box = grid.dicGroupMap.m_x.widgetsMap[grid.ko[row]];
        const isOn = !box.checked;
        box.set("checked", isOn);
        entered[`mark ${row}`] = isOn ? "1" : "-1";
      },
      // The phone is turned.
      render,
      () => renew(server),
      () => {
        const number = ++request;
        const xml = docModel.getTransactionUpdates(number);
        const outcome = random(4);
        // The request, or its answer, may get lost.
        if (outcome !== 0) take(server, xml);
        const isLost = outcome < 2;
        answers.push(() => {
          if (isLost) docModel.resetTransactionUpdates(number);
          else docModel.clearTransactionUpdates(number);
          // An answer may come twice.
          if (outcome === 2) docModel.clearTransactionUpdates(number);
        });
        if (random(2)) answer();
      },
      answer,
      () => {
        if (txar) grid.autoRefresh();
        vi.advanceTimersByTime(50);
      },
    ];
    for (let step = 0; step < 60; step++) steps[random(steps.length)]!();
    const shown = Object.keys(entered).filter((key) => /^(note|place)/.test(key));
    for (const [name, row] of shown.map((key) => key.split(" ") as [string, string])) {
      const { rv } = grid.interactiveCellsArray[cellAt(Number(row), name)];
      expect(string.decodeHtmlString(`${rv}`)).toBe(entered[`${name} ${row}`]);
    }
    while (answers.length) answer();
    take(server, docModel.getTransactionUpdates(++request));

    expect(server).toMatchObject(entered);
    const values = told.filter(({ manipulation }) => manipulation === 2);
    expect(values).toHaveLength(count);
    const host: Record<string, string> = {};
    for (const { cells } of values) {
      const [{ rowOrdinal, formId, newValue }] = cells;
      host[`${formId ?? "count"} ${rowOrdinal}`] = read(`<a v="${newValue}"/>`).documentElement.getAttribute("v")!;
    }
    for (const { manipulation, rowOrdinal, actionType } of told) {
      if (manipulation === 1) host[`mark ${rowOrdinal}`] = actionType === 2 ? "1" : "-1";
    }
    expect(host).toEqual(entered);
  },
);

it("a required header that spans rows is missing as soon as one of them counts", () => {
  const { grid, cellAt } = show({});
  const index = cellAt(1, "note");
  const cell = grid.interactiveCellsArray[index];
  Object.assign(grid, {
    isInteractiveGrid: () => false,
    requiredCellsMap: { 1: [cell], 2: [cell] },
    dirtyRows: { 1: 1 },
  });
  expect([grid.checkRequiredObjects(), grid.nm[index].className]).toEqual([false, expect.stringContaining("required")]);
});

it("rows that the server has calculated keep their controls, whichever of their blocks has other values", () => {
  const { grid, newData, cellAt } = show({ txar: true });
  const actions = { item: EDITABLE, count: EDITABLE, done: EDITABLE };
  const blockOf = (first: number, texts?: Record<string, string>) => ({
    ...newData(texts),
    ...gridData(table(texts), { rows: ["item"], metrics: ["count", "done"], actions, block: { first, count: 2 } }),
  });
  const download = (grid.controller.onDownloadGridData = vi.fn());
  const answer = (texts?: Record<string, string>) => {
    for (vi.advanceTimersByTime(200); download.mock.calls.length; vi.advanceTimersByTime(200)) {
      const [, { rowPosition, memo }] = download.mock.calls.shift()!;
      grid.dataDownloaded({ data: blockOf(rowPosition, texts) }, memo);
    }
  };
  const counters = () => [0, 1, 2, 3].map((row) => grid.dicGroupMap.m_0.widgetsMap[cellAt(row, "count")]);
  grid.update({ data: blockOf(1), defn: grid.defn });
  grid.refresh();
  answer();
  const before = counters();
  for (const [texts, isKept] of [[{}, true] as const, [{ "place 2": "Right" }, false] as const]) {
    grid.autoRefresh();
    answer(texts);
    expect(counters().map((counter) => counter.numericValue)).toEqual([0, 1, 2, 3]);
    expect(counters().every((counter, row) => counter === before[row])).toBe(isKept);
  }
  expect(grid.domNode.querySelectorAll(".zorvquib-StepperDIC").length).toBe(4);
});
