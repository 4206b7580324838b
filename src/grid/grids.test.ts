import { beforeEach, expect, it, vi } from "vitest";
import "../../css/xtab.css";
import { gridData } from "../../simulator/reports/gridData";
import { METRICS, type Shape } from "../../simulator/reports/pivot";
import { all } from "../core/registry";
import type { GridData } from "../models/gridData";
import { ResSetLink } from "../models/ResultSetLink";
import { AndroidXtabBase } from "./AndroidXtabBase";
import { cities, crossed, dataOf, plain, showGrid } from "./grid.fixture";
import { NativeAndroidInteractiveGridXtab } from "./NativeAndroidInteractiveGridXtab";
import { NativeAndroidXtab } from "./NativeAndroidXtab";
import { XtabBase2 } from "./XtabBase2";

const page = globalThis as any;

beforeEach(() => {
  vi.useFakeTimers();
  page.zorvApp = { isTouchApp: () => true, useBinaryFormat: true };
});

const zonesOf = ({ zones }: AndroidXtabBase) =>
  Object.entries(zones!).map(([name, zone]) => `${name} ${zone.cp.type} ${zone.domNode!.style.zIndex}`);

it("locked headers get zones of their own, and lose them with the next data", () => {
  const cases: [lhv: GridData["lhv"], zones: string[]][] = [
    [undefined, ["_BR 15 1"]],
    [0, ["_BR 15 1"]],
    [1, ["_BR 10 1", "_BL 5 3"]],
    ["2", ["_BR 12 1", "_TR 3 3"]],
    [3, ["_BR 8 1", "_BL 4 3", "_TR 2 3", "_TL 1 4"]],
  ];
  const grid = showGrid(AndroidXtabBase, dataOf(crossed, { lhv: 3 }));
  const alive = Object.keys(all).length;
  for (const [lhv, zones] of cases) {
    grid.update({ data: dataOf(crossed, { lhv }) });
    grid.refresh();
    expect(zonesOf(grid), `lhv ${lhv}`).toEqual(zones);
    expect(grid.children).toHaveLength(zones.length);
  }
  expect(Object.keys(all)).toHaveLength(alive);
});

it("values stand beside their names where all metrics are on the rows, and columns have no headers", () => {
  const data = dataOf({ rows: ["C", METRICS], metrics: ["S", "K"] }, { lhv: 1 });
  const { _BL, _BR } = showGrid(AndroidXtabBase, data).zones!;
  const [names, values] = [_BL!, _BR!].map(({ tableNode }) =>
    Array.from(tableNode!.rows, (row) => row.textContent.trim()),
  );
  expect([names![4], values![4], values!.length]).toEqual(["City 1Cost", "-1", names!.length]);
});

it.each([0, 1, 2, 3])(
  "values stand beside names and below headers, whatever is hidden, lock-headers case %i",
  (lhv) => {
    const shape: Shape = { rows: ["C"], columns: ["R", METRICS], metrics: ["S"] };
    const hidden = [[], ["titles"], ["columns"], ["titles", "columns"], ["rows"], ["titles", "rows"]] as const;
    for (const hides of hidden) {
      const grid = showGrid(AndroidXtabBase, dataOf({ ...shape, hides }, { lhv }));
      const cells = [...grid.domNode!.querySelectorAll("td[r]")];
      const placeOf = (text: string) => cells.find((td) => td.textContent === text)?.getBoundingClientRect();
      const [name, header, value] = [placeOf("City 5"), placeOf("South"), placeOf("5")!];
      expect([!name, !header]).toEqual((["rows", "columns"] as const).map((part) => hides.some((one) => one === part)));
      expect([name?.top ?? value.top, header?.left ?? value.left], hides.join()).toEqual([value.top, value.left]);
    }
  },
);

it("a page that is written in one zone is written beside it, too: placeholders may have other heights", () => {
  const rows = Array.from({ length: 300 }, (_, city) => ({ region: "North", city, sales: city, cost: -city }));
  const data = { ...dataOf(), ...gridData({ ...cities, rows }, plain), lhv: 3 };
  const { _BL, _BR } = showGrid(AndroidXtabBase, data).zones!;
  _BR!.writeAhead(3000, 3000);
  const written = [_BL!, _BR!].map(({ pageStatus }) => pageStatus!.map(({ filled }) => !!filled).lastIndexOf(true));
  expect(written[0]).toBeGreaterThan(0);
  expect(written[0]).toBe(written[1]);
});

it("rows that nobody has written take as much room beside the names as beside the values", () => {
  const rows = Array.from({ length: 300 }, (_, city) => ({ region: "North", city, sales: city, cost: -city }));
  const data = { ...dataOf(), ...gridData({ ...cities, rows }, { ...plain, block: { first: 1, count: 50 } }), lhv: 3 };
  const grid = showGrid(AndroidXtabBase, data);
  const zones = [grid.zones!._BL!, grid.zones!._BR!];
  // Controls make the rows of the values higher.
  for (const row of zones[1]!.tableNode!.rows) row.style.height = "53px";
  Object.assign(grid, { scrollboxTop: 3000, scrollboxBottom: 3300 });
  // At once, as when the server calculates.
  for (const zone of zones) zone.renderStep();
  for (const zone of zones) zone.onscroll();
  vi.advanceTimersByTime(500);
  const [names, values] = zones.map(({ tableNode }) => Array.from(tableNode!.tBodies, (body) => body.offsetHeight));
  expect(values!.length).toBeGreaterThan(1);
  expect(names).toEqual(values);
});

it("a header over more columns than a cell of a table can span ends with the last of them", () => {
  const rows = Array.from({ length: 2200 }, (_, at) => ({
    region: at < 1100 ? "North" : "South",
    city: at,
    sales: at,
  }));
  const data = gridData({ ...cities, rows }, { rows: [METRICS], columns: ["R", "C"], metrics: ["S"] });
  const headers = data.ghs!.chs!.items![0]!;
  headers.items = [0, 1100].map((first) => ({ ...headers.items![first]!, cs: 1100 }));
  const { _TR } = showGrid(AndroidXtabBase, dataOf(plain, { ...data, lhv: 3 })).zones!;
  const leftOf = (text: string) =>
    [..._TR!.tableNode!.querySelectorAll("td")].find(({ textContent }) => textContent === text)!.offsetLeft;
  expect([leftOf("North"), leftOf("South")]).toEqual([leftOf("City 0"), leftOf("City 1100")]);
});

it("a grid without data shows its message, or nothing when that is empty", () => {
  const seen = ({ msgNode, zones }: AndroidXtabBase) => [msgNode!.offsetHeight ? msgNode!.textContent : "", !!zones];
  expect(seen(showGrid(AndroidXtabBase, dataOf(plain, { eg: "No <b>data</b>" })))).toEqual(["No <b>data</b>", false]);
  expect(seen(showGrid(AndroidXtabBase, dataOf(plain, { eg: "" })))).toEqual(["", false]);
  const other = showGrid(XtabBase2, dataOf(plain, { eg: "" }));
  expect(other.viewport!.style.display).toBe("none");
});

it("rows are asked for by block, taken over in any order, and asked for again after a failure", () => {
  const block = (first: number, count: number) => dataOf({ ...plain, block: { first, count } }, { lhv: 2 });
  const grid = showGrid(AndroidXtabBase, block(1, 5));
  const [first, second] = [grid.rhsCPList!, grid.valuesCPList!].map((list) => list.map(({ rc }) => rc));
  expect([first, second, grid.numRowFixed]).toEqual([[5, 5, 2], [5, 5, 2], false]);
  const { onDownloadGridData } = grid.controller;
  grid.valuesCP!.download(10, 11);
  grid.rhsCP!.download(10, 11);
  expect(onDownloadGridData).toHaveBeenCalledTimes(1);
  const [, action] = onDownloadGridData.mock.lastCall!;
  expect(action).toMatchObject({ rowPosition: 11, maxRows: 5, xtabId: grid.id, memo: { blockNum: 2 }, sliceId: 7 });

  grid.dataDownloadErr({ message: "Offline" }, action.memo);
  grid.valuesCP!.download(10, 11);
  expect(onDownloadGridData).toHaveBeenCalledTimes(2);
  grid.dataDownloaded({ data: block(11, 2) }, action.memo);
  expect([grid.valuesCP!.isDataAvailable(10, 11), grid.valuesCP!.isDataAvailable(5, 11)]).toEqual([true, false]);
  expect(grid.valuesCP!.getRowCells(11)!.map((cell) => cell!.v)).toEqual(["11", "-11"]);
  expect(grid.dataBlocks![2]!._bidx).toBe(2);
});

it("a link from rows that come later knows its row and its column", () => {
  const ans = [{ pid: "P", m: ResSetLink.DYNAMIC, po: { did: "C", t: 12 }, bfi: "C1", dunits: [{ id: "R" }] }];
  const actions = { S: { links: { links: [{ target: { t: 3, did: "plain" }, ans }] } } };
  const shape: Shape = { rows: ["C"], columns: ["R", METRICS], metrics: ["S"], actions };
  const block = (first: number) => dataOf({ ...shape, block: { first, count: 5 } }, { lhv: 3 });
  const grid = showGrid(NativeAndroidInteractiveGridXtab, block(1));
  grid.dataDownloaded({ data: block(6) }, { blockNum: 1 });
  const [name] = grid.rhsCP!.getRowCells(6)!;
  const cell = grid.valuesCP!.getRowCells(6)![1];
  expect(grid.model.getAction([cell])!.a.link.prms[0].pa.es).toMatchObject([{ disp_n: "South" }]);
  expect(grid.getLinkAnswerValueForIG("C", "C1", name!._e!.id)).toBe("City 6");
});

it("locked headers follow values that the page scrolls, and the box fits the size that was given", () => {
  const grid = showGrid(AndroidXtabBase, dataOf(crossed, { lhv: 3, rh: 100 }), { height: "200px" });
  const title = grid._TR!.offsetHeight;
  expect([grid.scrollboxHeight, grid.scrollboxNode!.style.height]).toEqual([200 - title, `${200 - title}px`]);
  expect(grid.scrollboxNode!.offsetWidth).toBe(400 - grid._BL!.offsetWidth);
  grid.notifyScrollListeners({ x: 30, y: 20 });
  expect([grid.zones!._TR!.domNode!.style.left, grid.zones!._BL!.domNode!.style.top]).toEqual(["-30px", "-20px"]);
  grid.refresh();
  expect([grid.width, grid.height, grid.scrollboxHeight]).toEqual(["400px", "200px", 200 - title]);
});

it("without a height the grid is as high as the rows that came first", () => {
  const data = dataOf({ ...crossed, block: { first: 1, count: 2 } }, { lhv: 2, rh: 40 });
  const grid = showGrid(AndroidXtabBase, data, { height: undefined });
  expect(grid.numRowFixed).toBe(true);
  expect(grid.heightLimit).toBe(grid.zones!._BR!.getPageHeight(0) + grid._TR!.offsetHeight);
});

it("styles of the data last as long as their rendering", () => {
  const styles = () => document.head.querySelectorAll("style").length;
  const before = styles();
  const block = (first: number, cssString: string) =>
    dataOf({ ...plain, block: { first, count: 6 } }, { lhv: 3, cssString });
  const grid = showGrid(NativeAndroidXtab, block(1, ".a { color: red }"));
  grid.refresh();
  expect([styles() - before, grid.xtabStyleSheet!.textContent]).toEqual([1, ".a { color: red }"]);
  grid.updateXtabStyles(".b {}");
  grid.dataDownloaded({ data: block(7, ".b {}") }, { blockNum: 1 });
  grid.refresh();
  expect(grid.xtabStyleSheet!.textContent).toBe(".a { color: red }.b {}");
  grid.destroy();
  expect(styles()).toBe(before);
});

it("the phone app hears of every rendering's end, also of one that fails", () => {
  const heard: string[] = [];
  page.zorvMobileTransport = {
    beforeRenderStart: () => heard.push("start"),
    onRenderComplete: () => heard.push("end"),
  };
  const grid = showGrid(NativeAndroidInteractiveGridXtab, dataOf(plain, { lhv: 2 }));
  grid.set("width", "300px");
  expect(grid.zones!._BR!.tableNode!.offsetWidth).toBe(300);
  grid.gridData!.vp = { cols: {} };
  expect(() => grid.refresh()).toThrow();
  expect(heard).toEqual(["start", "end", "start", "end", "start", "end"]);
  delete page.zorvMobileTransport;
});

it("offline, links without a target on the device are grey until the connection is back", () => {
  let isOnline = false;
  page.zorvMobileApp = { isOnline: () => isOnline, getImage: (address: string) => address };
  page.zorvApp.isHosted = () => false;
  const links = { links: [{ n: "Open", url: "Main.aspx?evt=4001" }] };
  const controller = { getLinkRequest: vi.fn(() => ({ reportID: "R" })) };
  const grid = showGrid(NativeAndroidXtab, dataOf({ ...plain, actions: { C: { links } } }, { lhv: 3 }), { controller });
  vi.advanceTimersByTime(100);
  const [requests, { success }] = grid.getDataService().checkCachedLinkTargets.mock.lastCall!;
  expect(requests).toHaveLength(12);
  success([true, false, false]);
  const grey = () => grid.domNode!.querySelectorAll("td.hl_d[hl_d]").length;
  expect(grey()).toBe(11);
  isOnline = true;
  page.zorvquib.publisher.publish("NO_SRC", "CONNECTIVITY_CHANGED", true);
  expect(grey()).toBe(0);
  // An answer that was on its way.
  success([false, false, false]);
  expect(grey()).toBe(0);
});
