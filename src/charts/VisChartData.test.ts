import { describe, expect, test } from "vitest";
import type { ChartModel } from "./chart";
import { calInterval, scaleValues } from "./scale";
import { type Prepared, VisChartData } from "./VisChartData";
import { readNumber } from "./values";

/** A chart over lines of raw texts, formatted as they are. */
function chartOf(lines: string[][], more: Partial<Prepared> = {}, metric = {}): Prepared & { model: ChartModel } {
  return {
    model: {
      categories: { items: lines[0]!.map((_, n) => String(n)) },
      series: lines.map((rv) => ({ v: [...rv], rv: [...rv], hi: [0] })),
      colHeaders: [{ items: [{ n: "Metric", cs: 1, ...metric }] }],
      mvalues: [],
    },
    isLinearChart: true,
    isDrawAxis: true,
    drawYAxisLabels: true,
    getMaxValue(this: Prepared) {
      return this.model!.mvalues.at(-1);
    },
    getMinValue(this: Prepared) {
      return this.model!.mvalues[0];
    },
    ...more,
  };
}

function scaleOf(values: (string | number)[], more?: Partial<Prepared>, metric?: object) {
  const chart = chartOf([values.map(String)], more, metric);
  VisChartData.processLinearData(chart);
  return { scale: chart.model.mvalues, labels: chart.model.ylbls };
}

test.each([
  [0, 100, [0, 20, 40, 60, 80, 100]],
  [3, 97, [0, 20, 40, 60, 80, 100]],
  [19.5, 50, [16, 20, 24, 28, 32, 36, 40, 44, 48, 52]],
  // The lowest interval would be almost empty.
  [19.9, 50, [20, 24, 28, 32, 36, 40, 44, 48, 52]],
  [-7, 12, [-8, -4, 0, 4, 8, 12]],
  [0, 1, [0, 0.2, 0.4, 0.6, 0.8, 1]],
  [2, 2.04, [2, 2.01, 2.02, 2.03, 2.04]],
  [5, 5, [0, 5]],
  [-5, -5, [-5, 0]],
  [0, 0, [0]],
  // What differs by noise only is the same; what differs by little is not.
  [0.3, 0.30000000000000004, [0, 0.3]],
  [100, 100.00000000000001, [0, 100]],
  [1234567890, 1234567891, [1234567890, 1234567890.2, 1234567890.4, 1234567890.6, 1234567890.8, 1234567891]],
  [1.0811, 1.0843, [1.081, 1.0815, 1.082, 1.0825, 1.083, 1.0835, 1.084, 1.0845]],
  [0.0001, 0.0004, [0.00008, 0.00012, 0.00016, 0.0002, 0.00024, 0.00028, 0.00032, 0.00036, 0.0004]],
])("a scale from %d to %d", (min, max, values) => {
  expect(scaleValues(max, min)).toEqual(values);
});

test("every range gets a short, rising scale around it", () => {
  for (let power = -300; power <= 300; power += 7) {
    for (const [min, max] of [
      [1.3, 1.9],
      [-8.6, 9.9],
      [0.001, 7],
      [9.99999, 10],
      [-5, -4.2],
    ] as const) {
      const [low, high] = [min * 10 ** power, max * 10 ** power];
      const scale = scaleValues(high, low);
      const interval = calInterval(high, low);
      expect(scale.length).toBeLessThan(34);
      expect(scale.every((value, n) => !n || value > scale[n - 1]!)).toBe(true);
      expect(scale[0]! <= low + interval && scale.at(-1)! >= high - interval).toBe(true);
    }
  }
  expect(calInterval(Number.MAX_VALUE, -Number.MAX_VALUE)).toBeGreaterThan(0);
  expect(calInterval(1, 0, true)).toBe(1);
});

describe("labels", () => {
  test("are condensed", () => {
    VisChartData.process(chartOf([["1"]]));
    const values = [0.25, 1.25, 999, 1234, 25_000, 999_800, 999_999, 1_500_000, -1500, 3e9, 2e12, 4e15, 7e18];
    expect(VisChartData.condenseLabels(values, 3)).toEqual({
      condensedLabels: [
        "0.25",
        "1.3",
        "999",
        "1.2K",
        "25K",
        "1000K",
        "1.0M",
        "1.5M",
        "-1.5K",
        "3B",
        "2T",
        "4Q",
        "7000Q",
      ],
      maxLabel: "1000K",
    });
    expect(VisChartData.formatNumber(1234, 4)).toBe("1.23K");
    expect(scaleOf([0, 1234]).labels).toEqual(["0", "200", "400", "600", "800", "1K", "1.2K", "1.4K"]);
  });

  test("show percentages when the values do", () => {
    const chart = chartOf([
      ["", "0"],
      ["0.5", "1"],
    ]);
    chart.model.series[0]!.v = ["", "0%"];
    chart.model.series[1]!.v = ["50%", "100%"];
    VisChartData.processLinearData(chart);
    expect(chart.model.ylbls).toEqual(["0", "20", "40", "60", "80", "100"]);
    chart.model.series[1]!.rv = ["", "0.08"];
    VisChartData.processLinearData(chart);
    expect(chart.model.ylbls).toEqual(["0", "1", "2", "3", "4", "5", "6", "7", "8"]);
    // Beside dollars they would make a hundred times as many of these.
    Object.assign(chart.model.series[1]!, { v: ["$0", "$500"], rv: ["0", "500"] });
    VisChartData.processLinearData(chart);
    expect(chart.model.ylbls!.at(-1)).toBe("500");
  });

  test("are written out where short ones would be equal or are not wanted", () => {
    expect(scaleOf([0.001, 0.004], {}, { f: "0.0000" }).labels?.slice(0, 2)).toEqual(["0.0008", "0.0012"]);
    expect(scaleOf([1.0811, 1.0843]).labels?.slice(0, 3)).toEqual(["1.081", "1.0815", "1.082"]);
    expect(scaleOf([0, 8.9e-7]).labels).toEqual(["0", "2e-7", "4e-7", "6e-7", "8e-7", "1e-6"]);
    // Masks with too few decimals.
    expect(scaleOf([1.0811, 1.0843], {}, { f: "0.00" }).labels?.slice(0, 3)).toEqual(["1.081", "1.0815", "1.082"]);
    expect(scaleOf([0.1012, 0.1048], {}, { f: "0%" }).labels?.slice(0, 3)).toEqual(["10.1%", "10.15%", "10.2%"]);
    // Those of millions stay in millions, whether the mask or only the metric's name says so.
    for (const [f, unit] of [
      ["#,##0.0,,", ""],
      ['0,,"M"', "M"],
      ['[>=1000000]0,,"M";0', "M"],
    ] as const) {
      const { labels } = scaleOf([22_411_000, 22_414_000], {}, { f });
      expect(labels!.slice(0, 3)).toEqual(["22.4108", "22.4112", "22.4116"].map((text) => text + unit));
    }
    const plain = { isTimeSeries: true, formatProp: { condenseLabels: false } };
    expect(scaleOf([0, 5000], plain, { f: "#,##0" }).labels).toEqual([
      "0",
      "1,000",
      "2,000",
      "3,000",
      "4,000",
      "5,000",
    ]);
    expect(scaleOf([0, 1], plain).labels).toEqual(["0", "0.2", "0.4", "0.6", "0.8", "1"]);
    // The axis of millions is no axis for the plain values of another line.
    const lastLabel = (...masks: string[]) => {
      const chart = chartOf([["0", "5000000"]], plain);
      chart.model.colHeaders = [{ items: masks.map((f) => ({ n: "Metric", cs: 1, f })) }];
      VisChartData.processLinearData(chart);
      return chart.model.ylbls!.at(-1);
    };
    expect([lastLabel("0.0,,"), lastLabel("0.0,,", "#,##0")]).toEqual(["5.0", "5000000"]);
  });
});

test("a time series may end its axis where it wants, but not the wrong way round", () => {
  const isExact = { isTimeSeries: true, formatProp: { useCustomAxisScale: true, condenseLabels: true } };
  expect(scaleOf([3, 97], isExact).scale).toEqual([3, 20, 40, 60, 80, 97]);
  expect(scaleOf([0, 500], { getMinValue: () => 1000 }).scale).toEqual([0, 100, 200, 300, 400, 500]);
});

test("raw values are read whatever their separator", () => {
  expect(scaleOf(["2", "47,5", "", "x"]).scale).toEqual([0, 5, 10, 15, 20, 25, 30, 35, 40, 45, 50]);
  expect(scaleOf(["1_5", "2"], {}, { ds: "_" }).scale[0]).toBe(1.5);
  const chart = chartOf(
    [
      ["3", "", "-1.5"],
      ["12", "0.25", "."],
    ],
    { isLinearChart: false },
  );
  VisChartData.process(chart);
  expect(chart.model).toMatchObject({ mvalues: [-1.5, 0.25, 3, 12], mls: "-1.5" });
  for (const text of [
    "0",
    "-0.1",
    "123456.789",
    "00012",
    ".5",
    "5.",
    ".",
    "-.",
    "1e3",
    "-",
    "",
    " ",
    "--1",
    "1.2.3",
    "1e999",
  ]) {
    const value = Number.parseFloat(text);
    expect(readNumber(text), text).toBe(Number.isFinite(value) ? value : Number.NaN);
  }
});

test("a time series begins with its first interval", () => {
  const points = Array.from({ length: 100 }, (_, n) => String(n));
  const windowFor = (interval: object, isTimeSeries = true) => {
    const chart = chartOf([points], { isTimeSeries });
    chart.model.vp = { rl: [{ n: "", ...interval }] };
    chart.model.rowHeaders = [
      { id: "month", l: 30 },
      { id: "day", l: 1 },
    ];
    const base = chart.model;
    VisChartData.process(chart);
    expect(chart.baseModel).toBe(base);
    return [chart.model.rns, chart.model.rne];
  };
  expect(windowFor({ rs: "2", sr: "month" })).toEqual([40, 100]);
  expect(windowFor({ rs: "5", sr: "month" })).toEqual([0, 100]);
  expect(windowFor({ rs: "5", sr: "week" })).toEqual([0, 100]);
  expect(windowFor({ rs: "2", sr: "month" }, false)).toEqual([0, 100]);
});
