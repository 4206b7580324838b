import { expect, test } from "vitest";
import { VisEnum } from "../VisEnum";
import {
  type ColorThreshold,
  generateThresholdsInfo,
  getColorByFormatStr,
  getColorByItems,
  getColorByTitle,
  getMockUpThresholds,
  getNumberFormat,
  getRankMode,
  hasValidValueInMetric,
} from "./colorBands";

const { INVALID, VALUE, TOP, BOTTOM, TOP_PERCENT, BOTTOM_PERCENT } = VisEnum.EnumColorRankMode;

test.each([
  [[], TOP_PERCENT],
  [[3, 2], TOP_PERCENT],
  [["3", 1], BOTTOM_PERCENT],
  [[6, 4], BOTTOM],
  [[6, 5], TOP],
  [[7, undefined], VALUE],
  [[2, 5], INVALID],
])("thresholds of the kinds %o", (kinds, mode) => {
  expect(getRankMode(kinds.map((ttp) => ({ ttp })))).toBe(mode);
});

test("titles and masks of a legend", () => {
  expect(getRankMode(undefined)).toBe(INVALID);
  expect(getColorByTitle("$& Sales", TOP)).toContain("Rank of $& Sales");
  expect([getColorByTitle("Sales", VALUE), getColorByFormatStr("0.0", VALUE)]).toEqual(["Sales", "0.0"]);
  expect([getColorByFormatStr("0.0", TOP), getColorByFormatStr("0.0", TOP_PERCENT)]).toEqual(["", "0%;(0%)"]);
});

const from = (flr: number | string, ceil: number | string, bc?: string): ColorThreshold => ({ flr, ceil, fmt: { bc } });

test.each<[string, ColorThreshold[], number, [label: string, share: number][]]>([
  [
    "percentages",
    [from(0, 10), from(10, 100)],
    TOP_PERCENT,
    [
      ["0 - 0.1", 0.1],
      ["0.1 - 1", 0.9],
    ],
  ],
  [
    "ranks from the top",
    [from(5, 9), from(2, "5"), from(0, 2)],
    TOP,
    [
      ["6 - 8", 3 / 8],
      ["3 - 5", 3 / 8],
      ["0 - 2", 1 / 4],
    ],
  ],
  [
    "values, the ends open",
    [from(50, 60), from(20, 50), from(10, 20)],
    VALUE,
    [
      ["50 - 100", 0.5],
      ["20 - 50", 0.3],
      ["0 - 20", 0.2],
    ],
  ],
  [
    "values beyond the metric's",
    [from(0, 40), from(40, 120), from(120, 130), from(130, 140)],
    VALUE,
    [
      ["0 - 40", 1 / 3],
      ["40 - 120", 2 / 3],
    ],
  ],
  ["a single one", [from(5, 6)], VALUE, [["5 - 100", 1]]],
  ["none", [], VALUE, []],
])("bands of %s", (_name, thresholds, mode, expected) => {
  const bands = getColorByItems(thresholds, mode, 100, "0", 8);
  expect(bands.map(({ label, scopePercent }) => [label, scopePercent])).toEqual(
    expected.map(([label, share]) => [label, expect.closeTo(share, 10)]),
  );
});

test("a band has the threshold's colour, or the default, and a label in the mask", () => {
  const bands = getColorByItems([from(0, 50, "#ff0000"), from(50, 100)], TOP_PERCENT, 1, 0, 1, "0%", "#00ff00");
  expect(bands.map(({ label, color }) => [label, color])).toEqual([
    ["0% - 50%", "#ff0000"],
    ["50% - 100%", "#00ff00"],
  ]);
});

test("what the grid data says about a metric", () => {
  const data = { nf: [{ nfs: "0" }, {}, {}], gvs: { items: [{ items: [{}, { nfs: "0.0" }] }] } };
  expect([0, 1, 2, 3].map((metric) => getNumberFormat(data, metric))).toEqual(["0", "0.0", "", ""]);
  expect(data.nf[1]).toEqual({ nfs: "0.0" });
  const mx = [{ min: 0, max: "5" }, { min: "", max: 5 }, { min: 1 }].map((one) => ({ did: "M", n: "Sales", ...one }));
  const vis = { model: { data: { gsi: { mx } } } };
  expect([0, 1, 2, 3, -1].map((metric) => hasValidValueInMetric(vis, metric))).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});

test("thresholds for the server", () => {
  const { M1: samples } = getMockUpThresholds("M1", "Sales");
  expect(samples!.map(({ tid, flr, ceil, ttp }) => [tid, flr, ceil, ttp])).toEqual([
    [1, 0, 10, 1],
    [2, 10, 30, 3],
    [3, 30, 50, 3],
    [4, 50, 70, 3],
    [5, 70, 90, 3],
    [6, 90, 100, 1],
  ]);
  expect(samples![1]).toEqual({
    tid: 2,
    n: "threshold 1",
    scope: 1,
    rtp: 2,
    rtxt: "",
    fmt: { bc: "#e34b4b", bgs: 0 },
    expr: {
      et: 14,
      fn: 19,
      nds: [
        {
          et: 10,
          dmt: 7,
          m: { did: "M1", n: "Sales" },
          cs: [
            { v: "10%", dtp: 5 },
            { v: "30%", dtp: 5 },
          ],
          fn: 3,
          fnt: 3,
        },
      ],
    },
    ttp: 3,
    flr: 10,
    ceil: 30,
  });
  const made = generateThresholdsInfo("M1", "Sales", ["#111111", "#222222", "#333333"], [0.3, 1, 0]).M1!;
  expect(made.map(({ flr, ceil }) => [flr, ceil])).toEqual([
    [0, 30],
    [30, 100],
    [100, 100],
  ]);
  expect(made.map(({ expr }: any) => expr.nds[0].cs[0].v)).toEqual(["30%", "100%", "0%"]);
});
