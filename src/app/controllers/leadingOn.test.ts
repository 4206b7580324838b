import "../../../css/android/all.css";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../grid/zone/cleanMarkup";
import { expect, it } from "vitest";
import { all } from "../../core/registry";
import { PROJECT, startApp } from "../app.fixture";
import { findGrid } from "./grids.fixture";

const open = (did: string) => startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });

/** Into whatever has the focus. */
function typeAndTab(text: string): void {
  document.execCommand("insertText", false, text);
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { keyCode: 9, bubbles: true, cancelable: true }));
}

it.each([
  ["when they are here", "listKinds", "editors", 400],
  ["while they are still to come", "listKinds", "editors", 0],
  ["while the server calculates", "warehouse", "L1", 30],
])("Tab leads to all rows, and from the last one to the first: people type %s", async (_when, did, layout, pause) => {
  const phone = await open(did);
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: layout });
  await phone.settle();
  const grid = findGrid(did === "warehouse" ? "warehouse-counts" : `goods-${layout}`);
  const entered: string[] = [];
  const { dataChanged } = grid;
  grid.dataChanged = (key: number, before: unknown, change: any, ...more: unknown[]) => {
    entered[grid.kc[key].o] = `${change.v}`;
    dataChanged.call(grid, key, before, change, ...more);
  };
  const first = Math.min(...Object.keys(grid.dicGroupMap.m_0.groupMembers).map(Number));
  grid.dicGroupMap.m_0.showPopupDIC(first);
  grid.controlOf(first).inputNode.focus();
  grid.controlOf(first).inputNode.select();
  const rows = grid.rw.row.tc;
  for (let row = 0; row <= rows; row++) {
    typeAndTab(`${200 + row}`);
    await phone.settle(pause);
  }
  await phone.settle();
  expect(entered).toEqual([`${200 + rows}`, ...Array.from({ length: rows - 1 }, (_, row) => `${201 + row}`)]);
});

it("the keyboard's Next waits for the rows that are still to come, and not in another list", async () => {
  const phone = await open("warehouse");
  const grid = findGrid("warehouse-counts");
  const fields = (): HTMLInputElement[] => [...grid.domNode.querySelectorAll("input:not([tabindex='-1'])")];
  const last = fields().length - 1;
  fields()[last]!.focus();
  // It comes into view, and the next rows are asked for.
  await phone.settle(60);
  fields()[last + 1]!.focus();
  document.execCommand("insertText", false, "77");
  await phone.settle();
  const here = document.activeElement!.closest("[ei]")!.getAttribute("ei")!;
  expect([(document.activeElement as HTMLInputElement).value, grid.kc[here].o]).toEqual(["77", last + 1]);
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
