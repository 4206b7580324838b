import { expect, test } from "vitest";
import { Pages } from "./Pages";

/** Rows are taken to be 10 pixels high; `measured` holds pages that turned out to be otherwise. */
function make(rows: number, available = rows) {
  const measured: number[] = [];
  const pages = new Pages(10, {
    measure: (page) => measured[page] ?? 0,
    estimate: (first, last) => (last - first + 1) * 10,
    place: () => undefined,
  });
  pages.update(rows, (_, last) => Math.min(last, rows - 1) < available);
  const at = (...places: number[]) => places.map((place) => pages.find(place));
  return { pages, measured, at };
}

test("the pages at a place are found by what is known of their heights", () => {
  const { pages, measured, at } = make(35);
  expect([pages.totalPages, pages.firstRow(3), pages.lastRow(3)]).toEqual([4, 30, 34]);
  expect(at(0, 99, 100, 250, 1e9)).toEqual([0, 0, 1, 2, 3]);
  measured[1] = 150;
  pages.written(1);
  expect(at(100, 249, 250)).toEqual([1, 1, 2]);
  // A picture came late.
  measured[1] = 180;
  expect(at(250)).toEqual([2]);
  pages.remeasure(1);
  expect(at(250, 280)).toEqual([1, 2]);
});

test("a list without metrics has no values beside its names, but their table is written", () => {
  const { pages, at } = make(0);
  pages.written(0);
  expect([pages.totalPages, pages.lastRow(0), pages.isComplete, ...at(0, 100)]).toEqual([0, -1, true, 0, 0]);
});

test("what stands for a released page is as high as that was", () => {
  const { pages, measured, at } = make(35);
  measured[0] = 130;
  pages.written(0);
  expect([pages.released(0), pages.released(3), pages.pageStatus[0]!.filled]).toEqual([130, 50, false]);
  expect(at(129, 130)).toEqual([0, 1]);
});

test("pages whose rows are missing wait for them, and all do once the data is outdated", () => {
  const { pages } = make(35, 20);
  const missing = () => pages.pageStatus.map(({ onDemand }) => onDemand);
  expect(missing()).toEqual([false, false, true, true]);
  for (let page = 0; page < 2; page++) pages.written(page);
  pages.update(35, () => true);
  expect([missing(), pages.isComplete]).toEqual([[false, false, false, false], false]);
  for (let page = 2; page < 4; page++) pages.written(page);
  expect(pages.isComplete).toBe(true);
  pages.invalidate();
  expect([missing(), pages.isComplete]).toEqual([[true, true, true, true], false]);
  // The server may send fewer rows then.
  pages.update(15, () => true);
  expect([missing(), pages.lastRow(1)]).toEqual([[false, false], 14]);
});
