import "../widgets/touch/touchScreen.fixture";
import "../../css/android/all.css";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { finger, wait } from "../widgets/touch/fingers.fixture";
import { touchManager } from "../widgets/touch/touchManager";
import type { SavedTimeSeries } from "./properties";
import { VisTimeSeries } from "./VisTimeSeries";
import type { TimeSeriesModel } from "./VisTimeSeriesBase";

const DAY = 44927; // 1 January 2023

interface Options {
  /** The first day. */
  first?: number;
  points?: number;
  lines?: number;
  vp?: SavedTimeSeries;
  /** Of the attribute above the metric. */
  city?: object;
  mid?: string;
  valueAt?(point: number, line: number): number | string;
}

let charts = 0;

function dataOf({ first = DAY, points = 100, lines = 2, vp = {}, city, mid, valueAt }: Options = {}): TimeSeriesModel {
  const days = Array.from({ length: points }, (_, n) => String(first + n));
  const names = Array.from({ length: lines }, (_, n) => `City ${n}`);
  return {
    ...{ k: "W1", mid: mid ?? `M${charts++}`, mvalues: [], vp },
    categories: { items: days, tp: "8" },
    series: names.map((_, line) => {
      const rv = days.map((_, n) => String(valueAt?.(n, line) ?? 10 + 20 * line + (n % 10)));
      return { rv, v: rv.map((text) => text && `${text}°`), hi: [line, 0] };
    }),
    colHeaders: [
      { n: "City", es: names, eid: names.map((name) => `id of ${name}`), ...city },
      { items: [{ n: "", cs: 1, f: "0.0" }] },
    ],
    rowHeaders: [{ id: "day", n: "Day", l: 1, es: days, eid: days }],
    ri: days.map((_, n) => [n]),
  };
}

let chart: VisTimeSeries;

function show(data: TimeSeriesModel = dataOf(), more?: object): VisTimeSeries {
  const placeholder = document.body.appendChild(document.createElement("div"));
  chart = new VisTimeSeries({ node: { data }, placeholder, width: "400px", height: "500px", left: 0, top: 0, ...more });
  chart.render();
  return chart;
}

let alive: string[];
beforeEach(() => {
  alive = Object.keys(all);
  document.body.style.cssText = "margin:0;height:600px";
});
afterEach(() => {
  chart.destroy();
  // What it has made ends with it.
  expect(Object.keys(all)).toEqual(alive);
});

const windowOf = ({ chartStatus }: VisTimeSeries) => [chartStatus.rns, chartStatus.rne];
const rl = (...lengths: number[]) => lengths.map((length) => ({ n: `${length} days`, rs: String(length), sr: "day" }));
const textsOf = (selector: string) =>
  [...chart.domNode!.querySelectorAll<HTMLElement>(selector)].map((node) => node.textContent);
const message = () => chart.errorMsg.checkVisibility() && chart.errorMsg.textContent;
/** Where a point lies in the page. */
function placeOf(row: number, line: number): [x: number, y: number] {
  return [(row - chart.model!.rns!) * chart.RTX + chart.margin.l, chart.getSeriesY(line, row)];
}
async function tap(x: number, y: number): Promise<void> {
  await finger.tap(x, y);
  await wait(20);
}

describe("a time series", () => {
  test("shows its first interval, and all data in the overview", () => {
    show(dataOf({ vp: { rl: rl(20, 50) } }));
    expect(windowOf(chart)).toEqual([80, 100]);
    expect(textsOf(".timeseries-intervals")).toEqual(["20 days", "50 days"]);
    expect(textsOf(".zorvquib-chart-ylbl-div > *")).toEqual(["8", "12", "16", "20", "24", "28", "32", "36", "40"]);
    const [first, ...others] = textsOf(".zorvquib-timeseries-animation-canvas .zorvquib-Chart-lbl");
    expect([first, others.length > 2]).toEqual([expect.stringMatching(/^[A-Z]\w+ \d+ 23$/), true]);
    const line = chart.masterContext!.getImageData(0, 0, 400, 90).data;
    expect(line.some((part, n) => n % 4 === 2 && part > 200)).toBe(true);
    expect(chart.theme).toBe(1);
  });

  test("has its colours and the ends of its axis from its properties", () => {
    const look = { fbg: "#FFFFFF", fbt: "40", fs00: "FF0000", fs13: "00FF00", fcas: "1", fmiav: "10", fmaav: "25" };
    show(dataOf({ lines: 17, vp: look }));
    expect([0, 7, 16].map((n) => chart.getSerieColor(n))).toEqual(["#FF0000", "#00FF00", "#FF0000"]);
    expect(chart).toMatchObject({ theme: 0, formatProp: { backgroundAlpha: 0.6, condenseLabels: true } });
    expect([chart.model!.mvalues[0], chart.model!.mvalues.at(-1)]).toEqual([10, 25]);
  });

  test("keeps what the user has chosen for the next widget of the same chart", () => {
    show(dataOf({ mid: "kept" }));
    chart.updateRnsRne(10, 40);
    chart._legend!.switchLegendBar();
    chart._legend!.handleLegendItemTap(1);
    const before = windowOf(chart);
    chart.destroy();
    show(dataOf({ mid: "kept" }));
    expect(windowOf(chart)).toEqual(before);
    expect(chart._legend).toMatchObject({ isLegendBarOpen: true, legendSelectedIndex: 1 });
    chart.destroy();
    show(dataOf({ mid: "kept" }), { controller: { pid: "another project" } });
    expect(chart._legend).toMatchObject({ isLegendBarOpen: false, legendSelectedIndex: -1 });
    // The emphasis goes with the line.
    chart.destroy();
    const others = dataOf({ mid: "kept", lines: 3 });
    others.colHeaders![0]!.es = ["City 9", "City 0", "City 1"];
    show(others);
    expect(chart._legend!.legendSelectedIndex).toBe(2);
    chart.destroy();
    others.colHeaders![0]!.es = ["City 7", "City 8", "City 9"];
    show({ ...others, processed: false });
    expect(chart.chartStatus.isLegendSelected).toBe(false);
    // A line alone has it anyway.
    chart.destroy();
    show(dataOf({ mid: "kept", lines: 1 }));
    expect(chart.chartStatus).toMatchObject({ isLegendSelected: true, legendSelectedIndex: 0 });
    chart.destroy();
    show(dataOf({ mid: "kept" }));
    expect(chart.chartStatus.isLegendSelected).toBe(false);
  });

  test("ends the marked interval with the data, whatever filters leave of these, and leaves other windows alone", () => {
    const showPoints = (points: number) => {
      chart.destroy();
      return windowOf(show(dataOf({ mid: "filtered", vp: { rl: rl(20, 50) }, points })));
    };
    show(dataOf({ mid: "filtered" }));
    chart.chartStatus.currSelectionIdx = "1";
    const marked = [100, 14, 100, 120].map(showPoints);
    expect(marked).toEqual([
      [50, 100],
      [0, 14],
      [50, 100],
      [70, 120],
    ]);
    chart.updateRnsRne(10, 60);
    expect(showPoints(100)).toEqual([10, 60]);
    chart.updateRnsRne(30, 100);
    chart.chartStatus.usingCustomInterval = true;
    expect([120, 14, 100].map(showPoints)).toEqual([
      [30, 100],
      [0, 14],
      [50, 100],
    ]);
  });

  test.each([
    ["the same days", "that begin earlier", -20, [60, 80]],
    ["the same days", "that begin with them", 40, [0, 20]],
    ["the last days", "that end soon after the first of them", -50, [80, 100]],
    ["the same place", "of another year", 365, [40, 60]],
    ["the same place", "of the year before", -365, [40, 60]],
  ])("shows %s in data %s, and goes back to where it was", (_place, _data, later, shown) => {
    const showFrom = (first: number) => show(dataOf({ mid: `channel ${later}`, vp: { rl: rl(10) }, first }));
    showFrom(DAY).updateRnsRne(40, 60);
    const windows = [later, 0].map((days) => {
      chart.destroy();
      return windowOf(showFrom(DAY + days));
    });
    expect(windows).toEqual([shown, [40, 60]]);
  });

  test("takes a new size, new data, and its own data again", () => {
    show(dataOf({ vp: { rl: rl(20) } }));
    const render = vi.spyOn(chart, "render");
    chart.setDimensions("400px", "300px");
    expect([chart.canvas.offsetHeight, chart.baseModel!.vp!.rl!.length]).toEqual([310, 1]);
    expect(render).toHaveBeenCalledTimes(1);
    const next = dataOf({ points: 30 });
    chart.set("gridData", next);
    chart.refresh();
    expect([chart.baseModel, chart.windowSize, chart.domNode!.isConnected]).toEqual([next, 30, true]);
    chart.refresh();
    expect([chart.baseModel, document.querySelectorAll(".zorvquib-Chart").length]).toEqual([next, 1]);
  });

  test("that is low leaves out its overview, and then its intervals, for the lines", () => {
    show(dataOf({ vp: { rl: rl(20) } }));
    const parts = [400, 250, 130, 400].map((height) => {
      chart.setDimensions(`${height}px`, "300px");
      expect(chart.slaveChartHeight - chart.margin.t - chart.margin.b).toBeGreaterThan(60);
      return [chart.masterParentDiv.offsetHeight > 0, textsOf(".timeseries-intervals").length];
    });
    expect(parts).toEqual([
      [true, 1],
      [false, 1],
      [false, 0],
      [true, 1],
    ]);
  });

  test.each([
    [{ colHeaders: [] }, "requires at least one attribute on the row axis"],
    [{ colHeaders: [{ items: [{ n: "no metric" }] }] }, "requires at least one attribute on the row axis"],
    [dataOf({ points: 1 }), "There is not enough data"],
    [{ eg: "No <b>data</b>", colHeaders: undefined }, "No <b>data</b>"],
    [{ eg: "" }, false],
  ])("says why it can't show %j", (data, text) => {
    show({ ...dataOf(), ...data } as TimeSeriesModel);
    expect(message()).toEqual(text ? expect.stringContaining(text as string) : false);
    expect(chart.hasRendered).toBe(true);
    chart.refresh();
    chart.set("gridData", dataOf());
    chart.refresh();
    expect([message(), chart.windowSize]).toEqual([false, 100]);
  });

  test("hears no touch when it has no lines", async () => {
    show({ ...dataOf(), series: [] });
    for (const y of [200, 460]) await tap(200, y);
    expect(chart.sliderDragMode).toBeUndefined();
  });

  test("leaves other charts their events when it goes", () => {
    const other = show();
    const hear = vi.spyOn(other, "adjustWidgetOffsets");
    show().destroy();
    touchManager.raiseEvent({ name: "fullScreenStateChange" });
    expect(hear).toHaveBeenCalledOnce();
    other.destroy();
  });

  test("draws values that are all 0, missing or alone", () => {
    show(dataOf({ valueAt: (n, line) => (line ? 0 : n % 2 ? "" : 0) }));
    expect([chart.RTY, chart.getSeriesY(1, 5)]).toEqual([0, 500 - 90 - chart.margin.b - 4]);
    chart.destroy();
    show(dataOf({ points: 2 }));
    expect(windowOf(chart)).toEqual([0, 2]);
  });
});

describe("a finger", () => {
  test("scrolls the chart, with the slider and the window", async () => {
    show(dataOf({ vp: { rl: rl(20) } }));
    const { SLXP } = chart;
    const step = chart.RTX;
    await finger.press(100, 200);
    await finger.move(150, 200);
    await finger.move(97 + 10 * step, 200);
    await expect.poll(() => chart.SLXP).toBeLessThan(SLXP - 20);
    // A slow finger throws nothing.
    for (const rest of [2, 1, 0]) await finger.move(100 + 10 * step - rest, 200);
    await finger.lift();
    await expect.poll(() => windowOf(chart)).toEqual([70, 90]);
    // At rest the content begins with the window, and every label on show is whole.
    expect(chart._scroller!.origin!.x).toBe(Math.trunc((70 - chart.ACrns) * step));
    const right = chart.margin.l + chart.chartWidth;
    for (const label of chart.xLabelsDiv.children) {
      const box = label.getBoundingClientRect();
      expect(box.left >= right || box.right <= right).toBe(true);
    }
  });

  test("stops the chart beyond its end, and the slider marks the whole window", () => {
    show(dataOf({ vp: { rl: rl(20) } }));
    const width = chart.SRXP - chart.SLXP;
    const beyond = { x: chart.acContentWidth - chart.chartWidth / 2, y: 0 };
    chart.followScroll(beyond);
    expect(chart.SRXP - chart.SLXP).toBeLessThan(width - 5);
    chart.endScroll(beyond);
    expect([chart.SRXP - chart.SLXP, windowOf(chart)]).toEqual([width, [80, 100]]);
  });

  test("drags the slider: its body moves the window, a handle makes it longer", async () => {
    show(dataOf({ vp: { rl: rl(20, 50) } }));
    await finger.press(chart.SLXP + 30, 460);
    await finger.move(chart.SLXP - 70, 460);
    // It may stray into the chart.
    await finger.move(100, 200);
    await expect.poll(() => chart.chartStatus.rne! - chart.chartStatus.rns!).toBe(20);
    const [start] = windowOf(chart) as [number];
    expect(start).toBeLessThan(50);
    expect(chart.ACrns <= start && chart.ACrne >= start + 20).toBe(true);
    await finger.lift();
    await finger.press(chart.SRXP + 2, 460);
    await finger.move(380, 460);
    await finger.move(chart.getWidth() - 11, 460);
    await expect.poll(() => textsOf(".timeseries-slider-tooltip")).toEqual(["April 10, 2023"]);
    await finger.lift();
    await expect.poll(() => windowOf(chart)).toEqual([start, 100]);
    expect(chart.chartStatus).toMatchObject({ usingCustomInterval: true, currSelectionIdx: -1 });
    expect(chart.sliderTooltip.checkVisibility()).toBe(false);
  });

  test("finds the interval as long as it is called, though the slider has to be wider", async () => {
    show(dataOf({ points: 5000, vp: { rl: rl(20) } }));
    expect(windowOf(chart)).toEqual([4980, 5000]);
    const drag = async (x: number, to: number, y: number) => {
      await finger.press(x, y);
      for (const at of [(x + to) / 2, to]) await finger.move(at, y);
      await finger.lift();
      await wait(50);
    };
    // Above the handles lies the body. It reaches both ends.
    await drag(chart.SLXP + 10, 20, 420);
    expect(windowOf(chart)).toEqual([0, 20]);
    await drag(chart.SLXP + 10, 200, 420);
    const [start, end] = windowOf(chart) as [number, number];
    expect([start > 2300 && start < 2700, end - start]).toEqual([true, 20]);
    // A handle says where its end is. One that can't give way changes nothing, nor does a line that is emphasised.
    await finger.press(chart.SLXP, 455);
    const day = new Date(2023, 0, 1 + start).toLocaleDateString("en-US", { dateStyle: "long" });
    expect(textsOf(".timeseries-slider-tooltip")).toEqual([day]);
    await finger.lift();
    await drag(chart.SLXP, chart.SLXP + 40, 455);
    chart._legend!.handleLegendItemTap(1);
    chart.setDimensions("500px", "300px");
    expect([windowOf(chart), chart.chartStatus.usingCustomInterval]).toEqual([[start, end], false]);
    await drag(chart.SRXP, chart.getWidth() - 5, 455);
    expect(windowOf(chart)).toEqual([start, 5000]);
  });

  test("chooses an interval", async () => {
    show(dataOf({ vp: { rl: rl(20, 50) } }));
    const [, label] = chart.domNode!.querySelectorAll(".timeseries-intervals");
    const { left, top } = label!.getBoundingClientRect();
    await tap(left + 5, top + 5);
    await expect.poll(() => windowOf(chart)).toEqual([50, 100]);
    expect([chart.currSelection, chart.chartStatus.currSelectionIdx]).toEqual([label, "1"]);
  });

  /** What the tooltip says to whoever looks. */
  const told = () =>
    chart.tooltip.firstElementChild?.checkVisibility() ? textsOf(".timeseries-tooltip td").join("") : "";

  test("shows what is under it, as often as it is held", async () => {
    show(dataOf({ points: 20 }));
    for (const line of [1, 0]) {
      await finger.press(...placeOf(10, line));
      await expect.poll(told).toBe(`City ${line}:${10 + 20 * line}°Day:January 11, 2023`);
      await finger.move(...placeOf(12, 1 - line));
      // It stays with its line.
      await expect.poll(told).toContain(`City ${line}:${12 + 20 * line}°`);
      await finger.lift();
      await expect.poll(told).toBe("");
    }
  });

  test("finds the line that passes, where others have no value yet", async () => {
    const starts = [10, 5];
    const valueAt = (point: number, line: number) => (point < starts[line]! ? "" : 30 - 20 * line);
    show(dataOf({ points: 20, valueAt }));
    const y = placeOf(10, 0)[1] + 10;
    const xOf = (point: number) => placeOf(point, 1)[0];
    // From where there is no line at all, too.
    for (const start of [7, 2]) {
      await finger.press(xOf(start), y);
      await expect.poll(() => chart.tooltipOn).toBe(true);
      await finger.move(xOf(7), y);
      await expect.poll(told).toContain("City 1:10°");
      await finger.lift();
      await expect.poll(told).toBe("");
    }
  });

  test("sees the point beside the tooltip of a low chart", async () => {
    show(dataOf({ points: 20 }));
    chart.setDimensions("130px", "300px");
    for (const row of [1, 10, 18]) {
      const [x, y] = placeOf(row, 1);
      await tap(x, y);
      expect(told()).toContain("City 1:");
      const { left, right } = chart._tooltip!.domNode!.getBoundingClientRect();
      expect(left > x || right < x).toBe(true);
    }
  });

  test("taps one point after the other, and reads each", async () => {
    show(dataOf({ points: 20 }));
    for (const line of [1, 0]) {
      await tap(...placeOf(5 + 10 * line, line));
      expect(told()).toContain(`City ${line}:`);
    }
  });

  test("selects a point, and takes the selection back", async () => {
    const onVisSelector = vi.fn();
    const getAction = (cells: any[]) => ({ h: "onVisSelector", a: cells[0] });
    const city = { sc: { ck: "C1", tks: "W5" }, at: 2 };
    show(dataOf({ points: 20, city }), { controller: { onVisSelector }, xtabModel: { getAction } });
    const [x, y] = placeOf(10, 1);
    await tap(x, y);
    const [[, action]] = onVisSelector.mock.calls as any;
    expect(action).toMatchObject({ at: 2, k: "W1", scObjList: [{ es: "City 1", eid: "id of City 1" }] });
    const anchor = action.anchor.getBoundingClientRect();
    expect([anchor.left + 9, anchor.top + 9].map(Math.round)).toEqual([x, y].map(Math.round));
    const selected = { rowIdx: 10, serieIdx: 1 };
    expect(chart.lastSelectedPoint).toMatchObject(selected);
    // The next widget of these data shows it.
    const { baseModel, controller, xtabModel } = chart;
    chart.destroy();
    show(baseModel!, { controller, xtabModel });
    expect(chart.lastSelectedPoint).toMatchObject(selected);
    await tap(x, y);
    expect(onVisSelector.mock.calls[1]![1].scObjList[0].eid).toBe("OA:(All)");
    expect(chart.lastSelectedPoint).toBeUndefined();
    // What nothing but a window shows opens it again.
    Object.assign(xtabModel!, { docModel: { defn: { layouts: [{ loaded: true, units: { W5: { ifw: true } } }] } } });
    for (const _ of [1, 2]) await tap(x, y);
    expect(onVisSelector.mock.calls.slice(2).map(([, { scObjList }]) => scObjList[0].eid)).toEqual(
      Array(2).fill("id of City 1"),
    );
  });

  test("opens the legend, and emphasises a line", async () => {
    show();
    const { left, top } = chart._legend!.domNode!.getBoundingClientRect();
    await finger.press(left + 15, top + 15);
    await finger.move(left + 15, top + 60);
    await finger.lift();
    expect(chart._legend!.isLegendBarOpen).toBe(false);
    const dots = chart._legend!.legendOutline.innerHTML;
    await tap(left + 15, top + 15);
    expect(chart.chartStatus.legendBarWidth).toBeGreaterThan(40);
    chart._legend!.switchLegendBar();
    expect(chart._legend!.legendOutline.innerHTML).toBe(dots);
    chart._legend!.switchLegendBar();
    const name = chart.domNode!.querySelectorAll(".timeseries-legendAttr")[1]!.getBoundingClientRect();
    await tap(name.left + 5, name.top + 5);
    expect(chart.chartStatus).toMatchObject({ isLegendSelected: true, legendSelectedIndex: 1 });
  });
});

test("an interval may bring the data of another grid", () => {
  const weeks = { ...dataOf({ points: 12, lines: 1 }), k: "W2" };
  const broken = { ...dataOf({ points: 1 }), k: "W3" };
  const units: Record<string, object> = { W2: weeks, W3: broken };
  const layoutModel = { getChildren: () => Object.keys(units).map((k) => ({ k, data: units[k] })) };
  vi.spyOn(layoutModel, "getChildren").mockImplementation(((node: any) =>
    node ? [] : Object.keys(units).map((k) => ({ k, data: units[k] }))) as any);
  const [days, more, none] = rl(20, 5, 5).map((entry, n) => ({ ...entry, ds: `W${n + 1}` }));
  const data = () => dataOf({ mid: "the document", vp: { rl: [days!, more!, none!] } });
  show({ ...data(), layoutModel } as any);
  const choose = (n: number) => {
    chart.timeSelectorOnClick({ node: chart.domNode!.querySelectorAll<HTMLElement>(".timeseries-intervals")[n]! });
    return vi.waitFor(() => expect(chart.selectorBusy).toBe(false));
  };
  zorvquib.alert = vi.fn();
  return choose(2)
    .then(() => {
      // What can't be shown changes nothing.
      expect([message(), chart.baseModel!.k]).toEqual([expect.stringContaining("not enough data"), "W1"]);
      chart.hideErrorMessage();
      return choose(1);
    })
    .then(() => {
      expect([chart.baseModel!.k, chart.windowSize, windowOf(chart)]).toEqual(["W2", 12, [7, 12]]);
      expect(chart.baseModel!.vp!.rl).toHaveLength(3);
      // The phone was turned.
      chart.refresh();
      expect([chart.baseModel!.k, windowOf(chart), chart.chartStatus.currSelectionIdx]).toEqual(["W2", [7, 12], "1"]);
      // The document has come anew.
      chart.destroy();
      show({ ...data(), layoutModel } as any);
      expect([chart.baseModel!.k, chart.chartStatus.currSelectionIdx]).toEqual(["W1", -1]);
      expect(windowOf(chart)[1]).toBe(100);
    });
});
