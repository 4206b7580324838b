import "../widgets/touch/touchScreen.fixture";
import "../../css/android/all.css";
import { beforeEach, describe, expect, test } from "vitest";
import { seeded } from "../core/random.fixture";
import { all } from "../core/registry";
import { finger, wait } from "../widgets/touch/fingers.fixture";
import { chart, headers, placeOf, rowTexts, show } from "./chart.fixture";
import { microData } from "./gridData.fixture";

beforeEach(() => {
  document.body.style.cssText = "margin:0;height:600px";
});

const message = () => chart.errorMsg.checkVisibility() && chart.errorMsg.textContent;
const ROW = 36;

/** Whether the row has something in its first column of charts. */
function isDrawn(row: number): boolean {
  const table = chart._leftChart!;
  const cell = table.chartTable.querySelector(`[mrow="${row}"]`)!.children[1]!.getBoundingClientRect();
  const [x, y] = [cell.left + cell.width / 2, cell.top + ROW / 2];
  const canvas = [...table.rowsNode.querySelectorAll("canvas")].find((one) => {
    const { top, bottom, left, right } = one.getBoundingClientRect();
    return top <= y && bottom > y && left <= x && right > x;
  });
  const { top } = canvas!.getBoundingClientRect();
  const { data } = canvas!.getContext("2d")!.getImageData(0, cell.top - top, 40, ROW);
  return data.some((part) => part > 0);
}

async function tap(...place: [string, number?]): Promise<void> {
  await finger.tap(...placeOf(...place));
  await wait(300);
}

describe("a micro chart", () => {
  test("shows a list, with a row for each outer element", () => {
    show(microData({ counts: [3, 4], metrics: 4 }));
    expect(headers()).toEqual(["Title 0", "[Sparkline]", "Metric 0", "Metric 2", "Metric 3"]);
    expect(rowTexts()).toEqual(["A 13 u 33 u 43 u", "B 13 u 33 u 43 u", "C 13 u 33 u 43 u"]);
    expect(isDrawn(1)).toBe(true);
  });

  test("shows key figures when there is one attribute only", () => {
    const data = microData({ counts: [4], metrics: 5, vp: { metkpi: "2" } });
    show(data);
    expect([headers(), rowTexts()]).toEqual([
      ["[Metrics]", "[Sparkline]", ""],
      ["Metric 0 13 u", "Metric 2 33 u"],
    ]);
    // A total is no point of the line.
    data.gts!.row![0]!.es![3]!.id = "D1";
    chart.reRender();
    expect([rowTexts()[0], chart.rowModels.at(0)!.model.categories.items]).toEqual(["Metric 0 13 u", ["A", "B", "C"]]);
  });

  test("has rows of one height, whatever they hold", () => {
    show(
      microData({ counts: [2, 2, 3], subtotals: "last", vp: { itd: "true", exps: { tree: { allExpanded: "true" } } } }),
    );
    const rows = [...chart._leftChart!.chartTable.rows];
    expect(rows.map((row) => row.getBoundingClientRect().height)).toEqual(rows.map(() => ROW));
    expect(rows).toHaveLength(6);
  });

  test.each([
    [{ gts: { row: [], col: [] } }, "requires at least two attributes"],
    [{ eg: "No <b>data</b>" }, "No <b>data</b>"],
    [{ eg: "" }, false],
    [microData({ counts: [0, 0] }), "No data returned"],
    [microData({ counts: [0] }), "No data returned"],
    [microData({ counts: [4], vp: { metkpi: "0" } }), "Metric per KPI should be"],
    [microData({ counts: [4], vp: { metkpi: "3" } }), "Metric per KPI should be"],
  ])("says why it can't show %o", (more, text) => {
    const data = { ...microData(), ...more };
    show(data as any);
    expect(message()).toEqual(text ? expect.stringContaining(text as string) : false);
    // What was wrong may be put right.
    Object.assign(data, { eg: undefined }, microData());
    chart.reRender();
    expect([message(), rowTexts().length]).toEqual([false, 3]);
  });

  test("leaves nothing behind", () => {
    const before = Object.keys(all);
    show(microData({ counts: [2, 2, 3], metrics: 7, vp: { itd: "true", bsg: "true", ss: "true", mcs: "2" } }));
    expect(chart.tables).toHaveLength(2);
    chart.refresh();
    chart.destroy();
    expect(Object.keys(all)).toEqual(before);
  });

  test("shows what the data say as text", () => {
    const evil = `<img src=x onerror="document.title='evil'">`;
    const data = microData({ valueAt: () => evil });
    data.gts!.row![0]!.es![0]!.n = evil.replaceAll("<", "&lt;").replaceAll(">", "&gt;");
    show(data);
    expect(chart.domNode!.querySelector("img")).toBeNull();
    expect(rowTexts()[0]).toContain("<img");
  });
});

describe("a long list", () => {
  const long = () => show(microData({ counts: [400, 3] }));
  const at = (y: number) => {
    chart.scrollRowsTo(y);
    chart.onScrollDone({ x: 0, y: chart.lastScrollPosition.y });
  };
  const firstInSight = () => {
    const { top } = chart._leftChart!.itemsContainerNode.getBoundingClientRect();
    const row = [...chart._leftChart!.chartTable.rows].find((one) => one.getBoundingClientRect().bottom > top + 1);
    return Number(row!.getAttribute("mrow"));
  };

  test("can be scrolled to its last row and back, on screens of every size", () => {
    for (const height of ["200px", "500px", "1200px"]) {
      show(microData({ counts: [400, 3] }), { height });
      let before: number;
      do {
        before = firstInSight();
        at(1e6);
      } while (firstInSight() > before);
      const last = chart._leftChart!.chartTable.rows;
      expect(last[last.length - 1]!.getAttribute("mrow")).toBe("399");
      const { bottom } = last[last.length - 1]!.getBoundingClientRect();
      expect(bottom).toBeLessThanOrEqual(chart.domNode!.getBoundingClientRect().bottom + 1);
      do {
        before = firstInSight();
        at(0);
      } while (firstInSight() < before);
      expect(firstInSight()).toBe(0);
      chart.destroy();
    }
  });

  test("renders few rows, and keeps those that stay where they are", async () => {
    long();
    const { length } = chart._leftChart!.chartTable.rows;
    expect(length).toBeLessThan(100);
    const kept = chart.rows[length - 1]!.rowRef!.leftRow!;
    at(30 * ROW + 7);
    expect([firstInSight(), chart.lastScrollPosition.y % ROW]).toEqual([30, 7]);
    expect(kept.isConnected).toBe(true);
    const { startCnt, endCnt } = chart;
    await expect.poll(() => chart._leftChart!.chartTable.rows.length).toBe(endCnt - startCnt);
    for (const [n, row] of [...chart._leftChart!.chartTable.rows].entries()) {
      expect(row.firstChild!.textContent).toBe(chart.rows[startCnt + n]!.model!.elms["Att0"]!.n);
      expect(isDrawn(startCnt + n)).toBe(true);
    }
  });

  test("follows the finger", async () => {
    long();
    // Sent together: a finger that waits holds a row.
    await Promise.all([finger.press(200, 400), finger.move(200, 380)]);
    await finger.move(200, 200);
    await expect.poll(firstInSight).toBeGreaterThan(3);
    await finger.lift();
  });

  test("is found as it was left, by another widget too", () => {
    const controller = { view: { model: {} } };
    const data = microData({ counts: [400, 3] });
    show(data, { controller });
    at(30 * ROW + 5);
    chart.setDimensions("300px", "400px");
    expect([firstInSight(), chart.lastScrollPosition.y % ROW]).toEqual([30, 5]);
    chart.destroy();
    show(data, { controller });
    expect(firstInSight()).toBe(30);
    // Less data than before begin at the top.
    chart.destroy();
    show(microData({ counts: [5, 3] }), { controller });
    expect(rowTexts()).toHaveLength(5);
  });
});

describe("a tree", () => {
  const tree = (more: object = {}) =>
    show(microData({ counts: [4, 12, 3], subtotals: "last", vp: { itd: "true", ...more } }));
  const names = () => rowTexts().map((text) => text.split(" ")[0]);
  const docked = () => [...chart.dockedHeaderRows, ...chart.dockedHeaderReplaceRows].map(({ treeNode }) => treeNode!.n);

  test("opens and closes its nodes", async () => {
    tree();
    expect(names()).toEqual(["A", "B", "C", "D"]);
    await tap("B");
    expect(names().slice(0, 5)).toEqual(["A", "B", "B1", "B2", "B3"]);
    await tap("B");
    expect(names()).toEqual(["A", "B", "C", "D"]);
    // There is room for its children, and the rows stay where they are.
    await tap("D");
    expect(chart.lastScrollPosition.y).toBe(0);
  });

  test("keeps the rows around those in sight below the header", () => {
    tree({ exps: { tree: { allExpanded: true } } });
    expect(docked()).toEqual(["A"]);
    chart.scrollRowsTo(5 * ROW);
    expect(docked()).toEqual(["A"]);
    // The next one pushes it out.
    chart.scrollRowsTo(12 * ROW + 10);
    expect([chart.dockedHeaderRows.length, docked()]).toEqual([0, ["A"]]);
    const bottom = chart._leftChart!.replacingTable.getBoundingClientRect().bottom;
    expect(bottom).toBe(placeOf("B")[1] - ROW / 2);
    chart.scrollRowsTo(13 * ROW + 1);
    expect(docked()).toEqual(["B"]);
    chart.scrollRowsTo(12 * ROW);
    expect(docked()).toEqual(["A"]);
  });

  test("closes a docked row where it is docked", async () => {
    tree({ exps: { tree: { allExpanded: true } } });
    chart.scrollRowsTo(17 * ROW + 5);
    await tap("B");
    expect(names()).toContain("C");
    expect(placeOf("C")[1] - placeOf("B")[1]).toBe(ROW);
    expect(chart._leftChart!.headerTableOffsetHeight + ROW / 2).toBe(placeOf("B")[1]);
  });

  test("has all rows in sight in their places, whatever people do", () => {
    const next = seeded(7);
    const random = (count: number) => Math.floor(next() * count);
    const data = microData({ counts: [9, 8, 7, 3], metrics: 4, vp: { itd: "true", ss: "true", mcs: "2" } });
    const actions: Record<string, () => void> = {
      scroll: () => chart.scrollRowsTo(random(3000)),
      rest: () => chart.onScrollDone(chart.lastScrollPosition),
      toggle: () => {
        const docked = [...chart.dockedHeaderRows, ...chart.dockedHeaderReplaceRows];
        const row = docked[random(3)] ?? chart.rows[chart.firstRowIdxOnScrn + random(3)];
        if (row) chart.toggleTreeRow(row);
      },
      open: () => chart.onPinchOpen(),
      close: () => chart.onPinchClose(),
      turn: () => chart.setDimensions(`${300 + random(600)}px`, "400px"),
    };
    const names = Object.keys(actions);
    show(data);
    for (let step = 0; step < 300; step++) {
      const name = names[random(names.length)]!;
      actions[name]!();
      for (const { chartTable, itemsContainerNode } of chart.tables) {
        const { top } = itemsContainerNode.getBoundingClientRect();
        const { y } = chart.lastScrollPosition;
        const wrong = Array.from(chartTable.rows).filter((row, n, { length }) => {
          const at = Number(row.getAttribute("mrow"));
          const place = (at - chart.startCnt) * ROW - y;
          const isFirst = !n && at > chart.firstRowIdxOnScrn;
          const isLast = n === length - 1 && at < chart.rows.length - 1 && place + ROW < chart.chartTableMaxHeight;
          return Math.round(row.getBoundingClientRect().top - top) !== place || isFirst || isLast;
        });
        expect([step, name, wrong]).toEqual([step, name, []]);
      }
    }
  });
});
