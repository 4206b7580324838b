import "../../../css/android/all.css";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../grid/NativeDocInteractiveGridXtab";
import "../../grid/zone/cleanMarkup";
import { expect, it } from "vitest";
import { all } from "../../core/registry";
import { AndroidDICPopup } from "../../grid/edit/controls/AndroidDICPopup";
import { PROJECT, startApp } from "../app.fixture";
import { findGrid } from "./grids.fixture";

const open = (did: string) => startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });

/** Into whatever has the focus. */
function typeAndTab(text: string): void {
  document.execCommand("insertText", false, text);
  pressTab();
}

const pressTab = () =>
  document.activeElement!.dispatchEvent(
    new KeyboardEvent("keydown", { key: "Tab", keyCode: 9, bubbles: true, cancelable: true }),
  );

const isTyping = () => !!document.activeElement?.matches("input");

/** People are in its first number. */
async function openList(did: string, layout: string, k: string, metric = 0) {
  const phone = await open(did);
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: layout });
  await phone.settle();
  const grid = findGrid(k);
  const group = grid.dicGroupMap[`m_${metric}`];
  const first = Math.min(...Object.keys(group.groupMembers).map(Number));
  group.showPopupDIC(first);
  grid.controlOf(first).inputNode.focus();
  grid.controlOf(first).inputNode.select();
  const waitForRows = async () => {
    for (let step = 0; !isTyping() && step < 100; step++) await phone.settle(100);
  };
  return { phone, grid, rows: grid.rw.row.tc as number, waitForRows };
}

it.each([
  ["a list in blocks", "listKinds", "editors", "goods-editors"],
  ["a list that the server calculates", "warehouse", "L1", "warehouse-counts"],
])("Tab leads to all rows of %s, and from the last one to the first", async (_which, did, layout, k) => {
  const { phone, grid, rows, waitForRows } = await openList(did, layout, k);
  const entered: string[] = [];
  const { dataChanged } = grid;
  grid.dataChanged = (key: number, before: unknown, change: any, ...more: unknown[]) => {
    entered[grid.kc[key].o] = `${change.v}`;
    dataChanged.call(grid, key, before, change, ...more);
  };
  let waits = 0;
  for (let row = 0; row <= rows; row++) {
    typeAndTab(`${200 + row}`);
    if (isTyping()) continue;
    waits++;
    // Meant for a row that is still on the server.
    typeAndTab("999");
    await waitForRows();
  }
  await phone.settle();
  expect(waits).toBeGreaterThan(0);
  expect(entered).toEqual([`${200 + rows}`, ...Array.from({ length: rows - 1 }, (_, row) => `${201 + row}`)]);
});

it.each([
  ["to the end", "blocks", 0],
  ["among those that are still to come", "blocks", 12],
  ["out of the list", "fewBlocks", 900],
])("Tab leads to each of the goods once when the first number moves its row %s", async (_where, layout, number) => {
  const { phone, grid, rows, waitForRows } = await openList("movingRows", layout, `goods-${layout}`);
  const goods = new Set<string>();
  const readRow = () => grid.kc[document.activeElement!.closest("[ei]")!.getAttribute("ei")!];
  for (let row = 0; row < rows; row++) {
    goods.add(readRow().row.text);
    typeAndTab(`${number + row}`);
    await phone.settle(400);
    await waitForRows();
  }
  expect(goods.size).toBe(rows);
  // Then to the first row, or to the second one when the last number has come first.
  expect(readRow().o).toBeLessThan(2);
});

it("who comes back to the last number begins anew: Tab leads to the next row, whatever was counted before", async () => {
  const { phone, grid } = await openList("movingRows", "most", "goods-most");
  const readRow = () => grid.kc[document.activeElement!.closest("[ei]")!.getAttribute("ei")!];
  for (const number of ["30", "31"]) typeAndTab(number);
  const { text } = readRow().row;
  document.execCommand("insertText", false, "32");
  (document.activeElement as HTMLElement).blur();
  await phone.settle();
  window.dispatchEvent(new PointerEvent("pointerdown"));
  const key = Object.keys(grid.kc).find((index) => grid.kc[index].isMv && grid.kc[index].row.text === text)!;
  const { o } = grid.kc[key];
  grid.dicGroupMap.m_0.showPopupDIC(Number(key));
  grid.controlOf(Number(key)).inputNode.focus();
  typeAndTab("33");
  expect(readRow().o).toBe(o + 1);
});

it("after OK, Tab goes on from the cell, unless people have pressed or typed something else since", async () => {
  const { grid } = await openList("listKinds", "editors", "goods-editors");
  const group = grid.dicGroupMap.m_0;
  const rows = Object.keys(group.groupMembers).map(Number);
  const findOpen = () => rows.findIndex((key) => group.widgetsMap[key]?.popup);
  const goOn = (event?: Event) => {
    const { popup } = group.widgetsMap[rows[findOpen()]!];
    popup.domNode.dispatchEvent(new PointerEvent("pointerdown"));
    popup.onApply();
    popup.close();
    if (event) window.dispatchEvent(event);
    pressTab();
    return findOpen();
  };
  expect([goOn(), goOn()]).toEqual([1, 2]);
  for (const event of [new KeyboardEvent("keydown", { key: "7" }), new PointerEvent("pointerdown")]) {
    group.showPopupDIC(rows[2]);
    expect(goOn(event)).toBe(-1);
  }
});

it("a number that people come back to shows below the titles", async () => {
  const { grid } = await openList("movingRows", "most", "goods-most");
  grid.moveTo({ x: 0, y: 300 });
  grid.showField();
  const { bottom } = grid._T_ROW.getBoundingClientRect();
  expect(document.activeElement!.getBoundingClientRect().top).toBeGreaterThanOrEqual(bottom);
});

it.each([
  ["takes turns with others", "turns", 0],
  ["stands beside hidden ones", "last", 2],
])("nothing leads out of a column that %s", async (_which, layout, test) => {
  const { grid } = await openList("schoolClass", layout, `class-${layout}`, test);
  const readColumn = () => grid.kc[document.activeElement!.closest("[ei]")!.getAttribute("ei")!].co;
  const columns = new Set([readColumn()]);
  for (const points of ["11", "12", "13"]) {
    typeAndTab(points);
    columns.add(readColumn());
  }
  // The keyboard's "Next" sends no key: it goes to whatever can have the focus.
  for (const field of grid.domNode.querySelectorAll("td[ei] input")) {
    field.focus();
    columns.add(readColumn());
  }
  expect([...columns]).toEqual([test]);
});

it("Tab leads to the fields of a form that nobody has scrolled to", async () => {
  await open("accident");
  const told = () =>
    Object.values<any>(all).flatMap(({ dicWidget, rv }) => (dicWidget?.dic.ikn ? [[dicWidget.popupTitle, rv]] : []));
  const [first] = Object.values<any>(all).filter(({ dicWidget }) => dicWidget?.dic.ikn);
  first.dicWidget.showInPopup();
  first.dicWidget.inputNode.focus();
  typeAndTab("Ada");
  typeAndTab("Ben");
  expect(told()).toEqual([
    ["Who tells it", "Ada"],
    ["Who was called", "Ben"],
  ]);
});

it("Tab leads to no field of the layout that people have left from its editor", async () => {
  const phone = await open("accident");
  Object.values<any>(all)
    .find(({ dicWidget }) => dicWidget?.dic.ikn)
    .dicWidget.showInPopup();
  AndroidDICPopup.accept();
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "L2" });
  await phone.settle();
  pressTab();
  expect(Object.values<any>(all).filter(({ dicWidget }) => dicWidget?.popup)).toEqual([]);
});
