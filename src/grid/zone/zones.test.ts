import { beforeEach, expect, test, vi } from "vitest";
import { scriptClass } from "../../core/classes";
import { Container } from "../../widgets/Container";
import type { Cell } from "../rows/cell";
import { XtabCP } from "../rows/XtabCP";
import { XtabOnDemandCP } from "../rows/XtabOnDemandCP";
import { XtabVACP } from "../rows/XtabVACP";
import { _RowRendTracker } from "./_RowRendTracker";
import { AndroidXtabZone } from "./AndroidXtabZone";
import { safeMarkup } from "./cellText";
import "./cleanMarkup";
import { formatCell } from "./GridBase";
import { XtabZone } from "./XtabZone";

/** Stands for the crosstab around the zone. */
@scriptClass("test.Grid")
class Grid extends Container {
  k = "G1";
  gridData: any = {};
  declare interactiveCellsArray: Cell[];
  scrollboxHeightFixed = true;
  scrollboxHeight = 400;
  scrollboxTop = 0;
  scrollboxBottom = 400;
  declare downloads: number[];
  zone?: any;
  declare maskNode: HTMLElement;
  override markupString = `<div style="height:400px;overflow:hidden"></div>`;
  override markupSlots = {
    containerNode(this: Grid) {
      return this.domNode;
    },
  };
  connectScrollbox(zone: any) {
    this.zone = zone;
  }
  disconnectScrollbox() {
    this.zone = undefined;
  }
  download(block: number) {
    this.downloads.push(block);
  }
  getCellForNode(td: Element) {
    return this.interactiveCellsArray[Number(td.getAttribute("ei"))];
  }
  scroll(top: number) {
    Object.assign(this, { scrollboxTop: top, scrollboxBottom: top + 400 });
    this.zone?.onscroll(true);
  }
}

let grid: Grid;
const rowsOf = (count: number, more?: (row: number) => object) =>
  Array.from({ length: count }, (_, row) => ({ items: [{ v: `v${row}`, cni: 0, ...more?.(row) }] as Cell[] }));

function show(items: any[], props: any = {}, Zone: any = AndroidXtabZone) {
  const shared = { gridData: { rh: 20, css: [{ n: "st" }] }, interactiveCellsArray: grid.interactiveCellsArray };
  const missing = props.missing ? [new XtabOnDemandCP({ dataSource: grid, blockNum: 1, rc: props.missing })] : [];
  const first = new XtabCP({ ...shared, base: { show: true, items, cws: [{ w: "100px" }] } });
  const cp = new XtabVACP({ ...shared, cps: [first, ...missing] });
  const zone = new Zone({ renderMode: "vscroll", rh: 20, ...props, cp });
  grid.addChildren([zone]);
  grid.render();
  document.body.append(grid.domNode!);
  return zone as AndroidXtabZone;
}
const filled = ({ pageStatus }: AndroidXtabZone) => pageStatus!.flatMap(({ filled }, page) => (filled ? [page] : []));
const textAt = ({ tableNode }: AndroidXtabZone, page: number, row = 0) =>
  tableNode!.tBodies[page]?.rows[row]?.textContent;

beforeEach(() => {
  vi.useFakeTimers();
  grid = new Grid({ interactiveCellsArray: [], downloads: [], maskNode: document.createElement("i") });
  const style = document.createElement("style");
  style.textContent = "td { padding: 0; height: 20px; box-sizing: border-box; font-size: 10px }";
  document.head.replaceChildren(...document.head.children, style);
});

test("only the pages in view are written; those above are held by an empty row", () => {
  const zone = show(rowsOf(10_000));
  expect([zone.pages!.rowsPerPage, zone.pages!.totalPages, filled(zone)]).toEqual([50, 200, [0]]);
  expect(zone.domNode!.style.minHeight).toBe("200000px");
  grid.scroll(100_000);
  expect(grid.maskNode.className).toBe("wait");
  vi.advanceTimersByTime(100);
  expect([filled(zone), textAt(zone, 100), textAt(zone, 50), grid.maskNode.className]).toEqual([
    [100],
    "v5000",
    "\u00a0",
    "",
  ]);
  expect(zone.tableNode!.tBodies[50]!.offsetHeight).toBe(1000);
  const cell = grid.interactiveCellsArray.find(({ v }) => v === "v5007")!;
  expect([zone.getRowIdxByCell(cell), zone.getNodeByPosition(zone.posMap[cell._ei as number]!)!.textContent]).toEqual([
    5007,
    "v5007",
  ]);
  expect(zone.getTargetCell(5, 100_000 + 45)!.textContent).toBe("v5002");
  // Far away, the rows seen before make room; they come back with the view.
  expect(textAt(zone, 0)).toBe("\u00a0");
  grid.scroll(0);
  vi.advanceTimersByTime(100);
  expect([filled(zone), textAt(zone, 0)]).toEqual([[0], "v0"]);
  grid.scroll(1e9);
  vi.advanceTimersByTime(100);
  expect([textAt(zone, 199, 49), zone.domNode!.style.minHeight]).toEqual(["v9999", ""]);
});

test("missing rows are fetched once, and nothing runs while they are on their way", () => {
  const zone = show(rowsOf(60), { missing: 90 });
  grid.scroll(1200);
  vi.advanceTimersByTime(500);
  expect([grid.downloads, zone.pages!.isDownloading, vi.getTimerCount()]).toEqual([[1], true, 0]);
  expect(grid.maskNode.className).toBe("wait");
  grid.scroll(2000);
  vi.advanceTimersByTime(500);
  expect(grid.downloads).toEqual([1]);
  const block = (zone.cp as XtabVACP).cps[1]!;
  Object.assign(block, { gridData: { css: [] }, base: { show: true, items: rowsOf(90) } });
  block.initContent();
  zone.dataDownloaded();
  vi.advanceTimersByTime(100);
  // A page ends with the rows that came first.
  expect([zone.pages!.rowsPerPage, textAt(zone, 1), grid.maskNode.className]).toEqual([60, "v0", ""]);
});

test("rows are fetched, too, when the range that others have left moves the grid to them", () => {
  const zone = show(rowsOf(120), { missing: 120 });
  (grid as any).gridPagesRendered = () => Object.assign(grid, { scrollboxTop: 2500, scrollboxBottom: 2900 });
  grid.scroll(1300);
  vi.advanceTimersByTime(500);
  expect([filled(zone), grid.downloads, vi.getTimerCount()]).toEqual([[0, 1], [1], 0]);
});

test("a header that spans pages is cut at each, goes on below, and is marked as one", () => {
  const items = rowsOf(120, (row) => (row ? {} : { rs: 120 })).map(({ items }, row) => {
    return { items: row ? [{ v: `x${row}`, pi: { ri: 0, ci: 0 } } as Cell] : [...items, { v: "x0" } as Cell] };
  });
  const zone = show(items);
  zone.cws = [{ w: "50px" }, { w: "50px" }];
  zone.cc = 2;
  grid.scroll(1000);
  vi.advanceTimersByTime(100);
  const [first] = zone.tableNode!.tBodies[0]!.rows[0]!.cells;
  const goesOn = zone.tableNode!.tBodies[1]!.rows[0]!.cells[0]!;
  expect([first!.rowSpan, first!.className.split(" ")[0], goesOn.rowSpan, goesOn.className.split(" ")[0]]).toEqual([
    50,
    "fsbp_1",
    50,
    "fsbp_2",
  ]);
  zone.setHilites("T", first!);
  expect([first, goesOn].map((td) => td!.classList.contains("sc_G1"))).toEqual([true, true]);
  expect(grid.interactiveCellsArray[0]!.cet).toBe("T");
  zone.clearHilites("T");
  expect([goesOn.classList.contains("sc_G1"), "cet" in grid.interactiveCellsArray[0]!]).toEqual([false, false]);
});

test("after a refresh the view is written anew and changed cells flash", () => {
  const zone = show(rowsOf(500));
  const provider = (zone.cp as XtabVACP).cps[0]!;
  for (let row = 0; row < 50; row++) provider.getRowCells(row);
  provider.invalid();
  zone.invalidAllPages();
  const items = rowsOf(500);
  items[2]!.items[0]!.v = "new";
  provider.base = { show: true, items };
  provider.initContent();
  zone.dataDownloaded();
  vi.advanceTimersByTime(40);
  const td = zone.tableNode!.tBodies[0]!.rows[2]!.cells[0]!;
  expect([td.textContent, getComputedStyle(td).boxShadow]).toEqual([
    "new",
    expect.stringMatching(/^rgb\(239, 230, 216\)/),
  ]);
  // Rows that come while something else covers the grid are written when it comes back.
  zone.unrender();
  zone.invalidAllPages();
  zone.dataDownloaded();
  expect(vi.getTimerCount()).toBe(0);
});

test("rows are appended, and a header goes on in them", () => {
  const items = [{ items: [{ v: "A" }] }, { items: [{ v: "A" }] }, { items: [{ v: "B" }] }] as any[];
  const zone = show(items, { renderMode: undefined, numColumnCanMerge: 1 });
  zone.renderGrid(false, 0, 0);
  for (const row of [1, 2]) zone.renderGrid(true, row, row);
  const cells = [...zone.tableNode!.querySelectorAll("td")];
  expect(cells.map((td) => [td.textContent, td.className.match(/fsbp_\d/)?.[0]])).toEqual([
    ["A", "fsbp_1"],
    ["", "fsbp_3"],
    ["B", undefined],
  ]);
});

test.each([
  [`<img src="a.png" onerror="alert(1)">`, `<img src="a.png">`],
  [`<a href="java\nscript:alert(1)">x</a>`, "<a>x</a>"],
  ["<b>1</b><script>alert(1)</script>", "<b>1</b>"],
  [`<noscript><p title="</noscript><img src=x onerror=alert(1)>">`, "<p></p>"],
  [`<i class="zorvquib-Dialog" style="position: fixed; color: red">x</i>`, `<i style="color: red;">x</i>`],
  [`<a href='maps:Rome' target=_blank>x</a> & y`, `<a href="maps:Rome" target="_blank">x</a> &amp; y`],
  ["5 > 3 &amp; 2", "5 > 3 &amp; 2"],
  // Names that only look like markup
  ["<Unknown>", "&lt;Unknown&gt;"],
  ["<b>", "&lt;b&gt;"],
  ["<b></b>", "<b></b>"],
])("markup keeps its look and runs nothing: %s", (given, expected) => {
  expect(safeMarkup(given)).toBe(expected);
});

test("names stay in their cells, whatever they make together", () => {
  const names = ["<img alt='", "' src=x onerror=alert(1) x='", "<!--", "<textarea>", "<plaintext>", "</td><td>", "end"];
  const zone = show([{ items: names.map((v) => ({ v })) }]);
  expect(Array.from(zone.tableNode!.rows[0]!.cells, (td) => td.textContent)).toEqual(names);
});

test("a picture's address can't leave its place", () => {
  const cell = { v: `O'Brien\n.png" onerror="alert(1)\n`, ts: 4 };
  const zone = show([{ items: [cell, { ...cell, rowType: 5, colIdx: 0 }] }]);
  const [background, stacked] = zone.tableNode!.querySelectorAll("td");
  expect(background!.style.backgroundImage).toContain("O%27Brien.png%22");
  expect(stacked!.querySelector("img")!.getAttributeNames()).toEqual(["style", "src"]);
});

test.each([
  [{ v: "a\nb", ts: 3 }, "a<br>b"],
  [{ v: "http://x.y", ts: 5 }, `<span><a href="http://x.y">http://x.y</a></span>`],
  [
    { v: "Q1", axis: 1, lv: 0, hcd: true, epd: true },
    `<span></span><span rabtn class="raBtn icon-collapse"></span>&nbsp;Q1`,
  ],
  [{ n: "only a name" }, "only a name"],
])("in a browser a cell reads %o", (cell, expected) => {
  expect(formatCell(cell as Cell, false)).toBe(expected);
});

test("zones for a browser write when scrolling has come to rest, and know which rows they wrote", () => {
  const zone = show(rowsOf(1000), {}, XtabZone) as unknown as XtabZone;
  grid.scroll(4000);
  vi.advanceTimersByTime(140);
  grid.scroll(4000);
  vi.advanceTimersByTime(140);
  expect(filled(zone as any)).toEqual([0]);
  vi.advanceTimersByTime(100);
  expect(filled(zone as any)).toEqual([0, 4, 5]);
  expect(zone.renderedRowsArr).toEqual([
    { start: 0, end: 49 },
    { start: 200, end: 299 },
  ]);
});

test("runs of rows are joined where they touch", () => {
  @scriptClass("test.Tracker")
  class Tracker extends _RowRendTracker(Container) {}
  const tracker = new Tracker();
  for (const [from, to] of [
    [10, 19],
    [30, 39],
    [0, 4],
    [20, 29],
    [6, 8],
  ] as const)
    tracker.markPages(from, to);
  expect(tracker.renderedRowsArr).toEqual([
    { start: 0, end: 4 },
    { start: 6, end: 8 },
    { start: 10, end: 39 },
  ]);
  expect([tracker.searchRow(35), tracker.searchRow(5)]).toEqual([{ rendered: true, min: 10, max: 39 }, undefined]);
  tracker.destroy();
});
