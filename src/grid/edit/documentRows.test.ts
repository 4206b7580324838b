import { beforeEach, expect, it, vi } from "vitest";
import "../../../css/basics.css";
import "../../../css/xtab.css";
import "../../../css/edit.css";
import { DynamicClassFactory, mix, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { _Formattable } from "../../widgets/mixins/_Formattable";
import { _IsDocXtab } from "../document/_IsDocXtab";
import { dataOf, plain, showGrid } from "../grid.fixture";
import { MobileXtab } from "../MobileXtab";
import { _CanSupportTransaction } from "./_CanSupportTransaction";
import { _IsEditableXtab } from "./_IsEditableXtab";
import "./controls/allControls";

@scriptClass("test.DocumentGrid")
class DocumentGrid extends mix(MobileXtab, _Formattable, _IsDocXtab) {}
const EditableGrid = DynamicClassFactory.newComponent(DocumentGrid, [_CanSupportTransaction, _IsEditableXtab]);

const EDITABLE = { bits: 32 };
const ACTIONS = { S: EDITABLE };
const txi = { tca: 2, dic: { mtx: { S: { t: 12, dt: 1, min: 0, max: 99 } } } };

beforeEach(() => {
  document.body.innerHTML = "";
  page.zorvApp = { isTouchApp: () => true, isMobile: true, useBinaryFormat: true } as any;
});

const isLit = (td: HTMLElement) => getComputedStyle(td).boxShadow !== "none";

/** What stands beside each other on the page in the middle of each city: a box, the region, the city, its counter. */
function readRows(grid: any): string[] {
  const cells = Array.from<HTMLElement, { td: HTMLElement; box: DOMRect }>(
    grid.domNode.querySelectorAll("td[r]"),
    (td) => ({ td, box: td.getBoundingClientRect() }),
  );
  const cities = cells.filter(({ td }) => td.textContent!.startsWith("City "));
  // The titles stay, and lie over rows that have been scrolled away.
  const isTitle = (td: HTMLElement) => /Region|Sales/.test(td.parentElement!.textContent!);
  return cities.map(({ box }) => {
    const beside = cells.filter(
      ({ td, box: { top, bottom } }) => top === box.top && bottom === box.bottom && !isTitle(td),
    );
    beside.sort((a, b) => a.box.left - b.box.left);
    const texts = beside.map(({ td }) => td.querySelector("input")?.value ?? (td.textContent!.trim() || "box"));
    return texts.join();
  });
}

it.each([0, 1, 2, 3])(
  "each row has its own headers, box and counter, and the last one can be reached: locked headers %i",
  async (lhv) => {
    const shape = { ...plain, metrics: ["S"], merged: true, actions: ACTIONS };
    const block = (first: number) => dataOf({ ...shape, block: { first, count: 5 } }, { lhv, visName: "" });
    const onDownloadGridData = (grid: any, { rowPosition, memo }: any) =>
      setTimeout(() => grid.dataDownloaded({ data: block(rowPosition) }, memo));
    const grid = showGrid(EditableGrid, block(1), {
      width: "400px",
      height: undefined,
      defn: { txi },
      controller: { onDownloadGridData },
    });
    /** The rows so far, and how far the last one lies below the view when the grid has been scrolled to its end. */
    const scroll = () => {
      for (const scroller of grid._scroller?.y ?? []) scroller.scrollTo(0, 1e5);
      grid.restVertically();
      const last = grid.zones._BR.domNode.getBoundingClientRect().bottom;
      return [...readRows(grid), Math.round(last - grid.domNode.getBoundingClientRect().bottom)];
    };
    const regions = ["North", "South", "West"];
    const rows = Array.from({ length: 12 }, (_, at) => `box,${regions[Math.floor(at / 4)]},City ${at},${at}`);
    // Rows are written when the grid has been at rest for a while.
    await expect.poll(scroll, { interval: 200 }).toEqual([...rows, 0]);
  },
);

it.each([0, 1, 2, 3])("Tab leads on as people read, round after round: locked headers %i", async (lhv) => {
  const [text, number] = [
    { t: 8, dm: 1, dt: 9, ikn: true },
    { t: 12, dt: 1, ikn: true },
  ];
  const dic = { att: { C: { C1: text }, R: { "R-key": text } }, mtx: { S: number } };
  const shape = { rows: ["C"], columns: ["R"], metrics: ["S"], actions: { C: EDITABLE, R: EDITABLE, S: EDITABLE } };
  const grid = showGrid(EditableGrid, dataOf(shape, { lhv, visName: "" }), { height: "900px", defn: { txi: { dic } } });
  await expect.poll(() => Object.keys(grid.nm)).toHaveLength(3 + 12 * 4);
  const readKey = () => document.activeElement!.closest("[ei]")?.getAttribute("ei");
  const way = Array.from(
    { length: 2 * Object.keys(grid.nm).length },
    () => grid.editNext(Number(readKey() ?? -1)) && readKey(),
  );
  const readRound = () => {
    const places = Object.entries<HTMLElement>(grid.nm).map(([key, td]) => ({ key, box: td.getBoundingClientRect() }));
    places.sort(({ box: a }, { box: b }) => Math.round(a.top - b.top) || a.left - b.left);
    return places.map(({ key }) => key);
  };
  // Rows beside each other get the same height a little later.
  await expect.poll(() => [...readRound(), ...readRound()]).toEqual(way);
});

it("what the server has calculated anew lights up for a moment, also when it calculates again meanwhile", async () => {
  const shape = { ...plain, actions: ACTIONS };
  const onDownloadGridData = vi.fn();
  const grid = showGrid(EditableGrid, dataOf(shape, { visName: "" }), {
    defn: { txi: { ...txi, tca: 0, txar: true } },
    controller: { onDownloadGridData },
  });
  await expect.poll(() => Object.keys(grid.nm)).toHaveLength(12);
  const costs = () => Array.from<HTMLElement>(grid.domNode.querySelectorAll("td.calculated"));
  const findLit = () => costs().flatMap((td, row) => (isLit(td) ? row : []));
  for (const value of ["7", "8"]) {
    onDownloadGridData.mockClear();
    grid.autoRefresh();
    await expect.poll(() => onDownloadGridData.mock.calls).toHaveLength(1);
    const data = dataOf(shape, { visName: "" });
    data.gvs!.items![2]!.items![1]!.v = value;
    grid.dataDownloaded({ data }, onDownloadGridData.mock.lastCall![1].memo);
    expect([costs()[2]!.textContent, findLit()]).toEqual([value, [2]]);
  }
  await expect.poll(() => findLit()).toEqual([]);
});
