import { beforeEach, expect, it, vi } from "vitest";
import "../../../css/xtab.css";
import { gridData } from "../../../simulator/reports/gridData";
import type { Shape } from "../../../simulator/reports/pivot";
import { mix, scriptClass } from "../../core/classes";
import type { GridData } from "../../models/gridData";
import { cities, crossed, dataOf, plain, showGrid } from "../grid.fixture";
import { NativeAndroidXtab } from "../NativeAndroidXtab";
import { _XtabSeamlessIncrementalFetch } from "./_XtabSeamlessIncrementalFetch";

const page = globalThis as any;
beforeEach(() => {
  vi.useFakeTimers();
  page.zorvApp = { isTouchApp: () => true, useBinaryFormat: true };
});

function show(data: GridData = dataOf(crossed, { lhv: 3, rh: 60 }), width = "400px") {
  const grid = showGrid(NativeAndroidXtab, data, { height: "120px", width });
  vi.advanceTimersByTime(20);
  return grid;
}
type Grid = ReturnType<typeof show>;

/** One step of a finger. `accel` tells how far it went in the last two moves. */
function touch(x: number, y: number, accel = { x: Math.abs(x), y: Math.abs(y) }): any {
  const gesture: any = {};
  return Object.assign(gesture, {
    gesture,
    evt: {},
    delta: { x, y },
    accelDelta: accel,
    velocity: { x: accel.x / 16, y: accel.y / 16 },
    isVertical: accel.y > accel.x,
    direction: { x: x < 0 || undefined, y: y < 0 || undefined },
    stop() {},
  });
}

/** Where the elements stand that move along an axis. */
const placesOf = (grid: Grid, axis: "x" | "y") =>
  grid._TSN![axis].map(({ style }) => new DOMMatrix(style.transform)[axis === "x" ? "e" : "f"]);

function swipe(grid: Grid, begin: any, end: any): unknown {
  const answer = grid.touchSwipeBegin(begin);
  grid.touchSwipeMove(end);
  grid.touchSwipeEnd(end);
  return answer;
}

it("a swipe moves everything that belongs together, along its main direction", () => {
  const grid = show();
  expect(placesOf(grid, "x")).toEqual([0, 0]);
  grid.touchSwipeBegin(touch(-20, -5));
  grid.touchSwipeMove(touch(-30, -25));
  expect([placesOf(grid, "x"), placesOf(grid, "y")]).toEqual([[-30, -30], [0]]);
  grid.touchSwipeBegin(touch(-5, -20));
  grid.touchSwipeMove(touch(-5, -25));
  expect(placesOf(grid, "y")).toEqual([-25]);
});

it("people stay where they are, also when the grid is refreshed twice in a frame", () => {
  const grid = show();
  for (const scroller of grid._scroller!.y) scroller.scrollTo(0, 60);
  for (let times = 0; times < 2; times++) grid.refresh();
  vi.advanceTimersByTime(20);
  expect([grid.tPos.y, placesOf(grid, "y")]).toEqual([60, [-60]]);
});

it.each([0, 3])(
  "other rows begin at the top, and the same columns stay where they are, lock-headers case %i",
  (lhv) => {
    const shape: Shape = { rows: ["C"], metrics: ["S", "K", "S", "K"] };
    const others = ["h4;C", "h5;C", "h6;C", "h7;C"];
    const cases: [what: string, shape: Shape, isAtEnd: boolean, y: number][] = [
      ["other rows", { ...shape, only: others }, true, 0],
      ["a drill", { ...shape, rows: ["R"] }, false, 0],
      ["fewer columns", { ...shape, metrics: ["S", "K", "S"] }, false, 60],
      ["both", { ...shape, metrics: ["S", "K", "S"], only: others }, false, 0],
    ];
    for (const [what, next, isAtEnd, y] of cases) {
      const grid = show(dataOf(shape, { lhv, rh: 60 }), "100px");
      for (const scroller of [...grid._scroller!.x, ...grid._scroller!.y]) scroller.scrollTo(999, 60);
      for (const data of [{ k: "G1", eg: "No data" }, dataOf(next, { lhv, rh: 60 })]) {
        grid.update({ data });
        grid.refresh();
        vi.advanceTimersByTime(20);
      }
      const end = -grid._TMAX.x;
      expect(end, what).toBeGreaterThan(0);
      expect(grid.tPos, what).toEqual({ x: isAtEnd ? end : 0, y });
    }
  },
);

it("the last column stays in view when other names have room beside the values or none, and when later rows need wider columns", () => {
  const shape: Shape = { rows: ["C"], metrics: ["S", "K", "S", "K"] };
  const grid = show(dataOf(shape, { lhv: 2 }), "250px");
  for (const scroller of grid._scroller!.x) scroller.scrollTo(999, 0);
  const found = [3, 2].map((lhv) => {
    grid.update({ data: dataOf({ ...shape, only: [`h${lhv};C`, "h5;C"] }, { lhv }) });
    grid.refresh();
    vi.advanceTimersByTime(20);
    grid.zones!._BR!.tableNode!.querySelector("col")!.style.width = "300px";
    grid.gridPagesRendered();
    return [grid.lockHeadersCase, grid._TMAX.x < 0, grid.tPos.x + grid._TMAX.x];
  });
  expect(found).toEqual([
    [3, true, 0],
    [2, true, 0],
  ]);
});

it.each([0, 1, 2, 3])("every row can be reached when the data has no row height, lock-headers case %i", (lhv) => {
  const grid = show(dataOf(plain, { lhv }));
  const bottom = (node: Element) => Math.round(node.getBoundingClientRect().bottom);
  for (const scroller of grid._scroller!.y) scroller.scrollTo(0, 9999);
  expect(bottom(grid.zones!._BR!.tableNode!)).toBe(bottom(grid.viewport!));
});

it("a swipe that the grid can't follow goes to the widgets around", () => {
  const grid = show();
  const bubbled = vi.spyOn(grid, "bubbleTouchEvent").mockReturnValue(false);
  expect(swipe(grid, touch(0, 20), touch(0, 30))).toBe(false);
  expect(bubbled).toHaveBeenCalledTimes(1);
  const small = show(dataOf({ ...plain, only: ["h0;C"] }, { lhv: 3, rh: 20 }), "500px");
  vi.spyOn(small, "bubbleTouchEvent").mockReturnValue(true);
  expect([small.noScrolling, small.touchSwipeBegin(touch(0, -20))]).toEqual([true, true]);
});

it("wherever the grid comes to rest, its rows are written", () => {
  const rests = (act: (grid: Grid) => void) => {
    const grid = show();
    const told: (number | undefined)[] = [];
    grid.connectScrollbox({ id: "listener", onscroll: ({ scrollboxTop }: Grid) => told.push(scrollboxTop) });
    act(grid);
    return told;
  };
  // The last moves went sideways, but only the rows are free.
  const slanted = touch(-10, -40, { x: 3, y: 1 });
  expect(rests((grid) => swipe(grid, touch(0, -20), { ...slanted, velocity: { x: 0, y: 0 } }))).toEqual([40]);
  // After a diagonal swipe the rows stay where they are, also when the range is measured anew.
  const diagonal = (grid: Grid) => {
    swipe(grid, touch(-20, -20), { ...touch(-40, -30, { x: 9, y: 8 }), velocity: { x: 0, y: 0 } });
    grid.setOffsets();
    expect([placesOf(grid, "x"), placesOf(grid, "y")]).toEqual([[-40, -40], [-30]]);
  };
  expect(rests(diagonal)).toEqual([30]);
  // A finger catches the moving grid and lifts without a swipe.
  const caught = (grid: Grid) => {
    swipe(grid, touch(0, -20), touch(0, -30));
    expect(grid._scroller!.y[0]!.decelerating).toBe(true);
    grid.touchBegin(touch(0, 0));
  };
  expect(rests(caught)).toEqual([30]);
});

it("a box that the page scrolls for an input goes back, so that headers and rows stay together", async () => {
  const grid = show();
  vi.useRealTimers();
  grid.viewport!.scrollTop = 40;
  await expect.poll(() => grid.viewport!.scrollTop).toBe(0);
});

// No cell of a table spans more than 1000 columns.
it.each([24, 1200])("%i columns are written as they come into view, as they would have been at once", (count) => {
  const cells = (grid: Grid) => {
    const { posMap, tableNode } = grid.zones!._BR!;
    const texts = [...tableNode!.rows].map((row) => [...row.cells].map(({ outerHTML }) => outerHTML));
    return { texts, posMap };
  };
  const written = (grid: Grid) => grid.zones!._BR!.tableNode!.rows[0]!.querySelectorAll("[ei]").length;
  const rows = Array.from({ length: count / 2 }, (_, at) => ({ ...cities.rows[at % 12], city: at }));
  const shape = { ...crossed, metrics: ["S", "K"] };
  const data = () => dataOf(shape, { ...gridData({ ...cities, rows }, shape), lhv: 3, rh: 60 });
  const whole = show(data(), "200000px");
  const grid = show(data(), "300px");
  expect([written(whole), written(grid) < 12]).toEqual([count, true]);
  const { height } = grid.zones!._BR!.tableNode!.getBoundingClientRect();
  const counts = [400, 1000, 100 * count].map((x) => {
    for (const scroller of grid._scroller!.x) scroller.scrollTo(x, 0);
    return written(grid);
  });
  expect([counts, grid.zones!._BR!.tableNode!.getBoundingClientRect().height]).toEqual([[13, 19, count], height]);
  expect(cells(grid)).toEqual(cells(whole));
});

@scriptClass("test.SeamlessGrid")
class SeamlessGrid extends mix(NativeAndroidXtab, _XtabSeamlessIncrementalFetch) {
  override isDocXtab = true;
}

it("the last row brings the next block, once, until there is none", () => {
  const block = (first: number) => dataOf({ ...plain, block: { first, count: 5 } }, { lhv: 3 });
  const grid = showGrid(SeamlessGrid, block(1), { height: "120px" });
  vi.advanceTimersByTime(20);
  const { onDownloadGridData } = grid.controller;
  grid.onScrolledToLastRow();
  grid.onScrolledToLastRow();
  expect(onDownloadGridData).toHaveBeenCalledTimes(1);
  const rows = () => [...grid.zones!._BR!.tableNode!.tBodies].map((body) => body.rows.length);
  for (const first of [6, 11]) {
    grid.dataDownloaded({ data: block(first) }, onDownloadGridData.mock.lastCall![1].memo);
    vi.advanceTimersByTime(20);
    grid.onScrolledToLastRow();
  }
  expect([rows(), grid.endFetching, onDownloadGridData.mock.calls.length]).toEqual([[5, 5, 2], true, 2]);
});
