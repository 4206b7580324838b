import { describe, expect, it } from "vitest";
import { applyColorRange } from "../data/aggregation";
import { gridOf, heatMapOf } from "../data/data.fixture";
import { intToHexColor } from "./colors";
import { type ColorTheme, VisHeatMapColorTheme } from "./VisHeatMapColorTheme";

function themeOf(min: number, max: number, change?: (theme: ColorTheme) => void): ColorTheme {
  const theme = VisHeatMapColorTheme.newInstance();
  theme.initialize();
  change?.(theme);
  theme.min = min;
  theme.max = max;
  theme.checkMinMax();
  return theme;
}
const colorOf = (theme: ColorTheme, value: number) => intToHexColor(theme.getColor(value));
const useBands = (theme: ColorTheme) => {
  theme.isBlend = false;
};
const withStops = (text: string) => (theme: ColorTheme) => theme.createBlendDataProviderFromString(text);
const withBands = (text: string) => (theme: ColorTheme) => {
  theme.isBlend = false;
  theme.createBandDataProviderFromString(text);
};

it.each([
  ["the default blend", undefined, { 0: "#F23225", 25: "#BB5328", 50: "#84752B", 100: "#16B932", NaN: "#000000" }],
  ["the default bands", useBands, { 25: "#C1281D", 50: "#911E16", 75: "#119428" }],
  ["one stop", withStops("0,16711680"), { 0: "#FF0000", 70: "#FF0000" }],
  [
    "three stops",
    withStops("0.2,255,0.5,65280,1,16711680"),
    { 0: "#0000FF", 35: "#007F7F", 50: "#00FF00", 75: "#7F7F00" },
  ],
  ["malformed stops", withStops("0,16711680,1"), { 0: "#F23225" }],
  ["malformed bands", withBands("0,1,255"), { 0: "#F23225" }],
  [
    "bands with a hole and narrower than the range",
    withBands("0.2,0.4,255,none,0.6,0.8,65280,rightToLeft"),
    { 0: "#0000FF", 30: "#0000FF", 45: "#0000FF", 55: "#009900", 80: "#00FF00", 99: "#00FF00" },
  ],
  ["a band around its middle", withBands("0,1,10,center"), { 0: "#000006", 50: "#00000A", 100: "#000006" }],
] as [string, undefined | ((theme: ColorTheme) => void), Record<number, string>][])("%s", (_, change, expected) => {
  const theme = themeOf(0, 100, change);
  expect(Object.fromEntries(Object.keys(expected).map((value) => [value, colorOf(theme, Number(value))]))).toEqual(
    expected,
  );
});

it("a range of one value, none at all, and one upside down have colours too", () => {
  for (const change of [undefined, useBands]) {
    const single = themeOf(7, 7, change);
    expect([colorOf(single, 7), colorOf(single, 3), colorOf(single, Number.NaN)]).toEqual([
      "#16B932",
      "#16B932",
      "#000000",
    ]);
    expect(single.getGradientFillInfo(7, 7).r).toEqual([0, 1]);
    // Saved colours that all stand at one value.
    Object.assign(single, { isFixedColorBanding: true, initMin: 7, initMax: 7, max: 9 });
    expect(colorOf(single, Number.NaN)).toBe("#000000");
  }
  expect(themeOf(Number.NaN, Number.NaN).getGradientFillInfo(Number.NaN, Number.NaN).c).toEqual([0, 0]);
  expect(colorOf(themeOf(9, 1), 100)).toMatch(/^#(F23225|16B932)$/);
});

it("labels are black on bright colours", () => {
  const theme = themeOf(0, 1);
  expect([0xaaaaaa, 0x16b932, 0xf23225].map((color) => theme.getContrastColor(color))).toEqual([0, 0xffffff, 0xffffff]);
});

describe("the legend", () => {
  const gradient = (theme: ColorTheme, low = theme.min, high = theme.max) => {
    const { c, r } = theme.getGradientFillInfo(low, high);
    return c.map((color, at) => `${intToHexColor(color)} ${r[at]!.toFixed(2)}`);
  };
  it("has the theme's gradient", () => {
    expect(gradient(themeOf(0, 100, withStops("0,255,0.5,65280,1,16711680")))).toEqual([
      "#0000FF 0.00",
      "#0000FF 0.00",
      "#00FF00 0.50",
      "#FF0000 1.00",
      "#FF0000 1.00",
    ]);
    expect(gradient(themeOf(0, 100, useBands), 0, 75)).toEqual([
      "#F23225 0.00",
      "#911E16 0.67",
      "#16B932 0.67",
      "#119428 1.00",
    ]);
  });

  const sections = (theme: ColorTheme, ticks = 5) => {
    theme.createTooltipInfo(ticks, 100, { legendTickCount: ticks });
    return theme.tooltipInfo!.map(({ r, sv, ev }) => `${r.x}+${r.w}: ${sv}-${ev}`);
  };
  it.each([
    [
      "even parts of a plain blend",
      undefined,
      ["0+20: 0-10", "20+20: 10-20", "40+20: 20-30", "60+20: 30-40", "80+20: 40-50"],
    ],
    ["a part around each stop", withStops("0,1,0.5,2,1,3"), ["0+25: 0-12.5", "25+50: 12.5-37.5", "75+25: 37.5-50"]],
    ["a part for each band", withBands("0,0.1,1,,0.1,0.5,2,,0.5,1,3,"), ["0+10: 0-5", "10+40: 5-25", "50+50: 25-50"]],
    ["halves of few bands", useBands, ["0+25: 0-12.5", "25+25: 12.5-25", "50+25: 25-37.5", "75+25: 37.5-50"]],
  ])("has %s", (_, change, expected) => {
    const theme = themeOf(0, 50, change);
    expect(sections(theme)).toEqual(expected);
    expect([theme.getTooltipInfo(0), theme.getTooltipInfo(1000)]).toEqual([0, expected.length - 1]);
  });

  it("has one part without a range", () => {
    expect(sections(themeOf(Number.NaN, Number.NaN), 1)).toEqual(["0+100: Null-Null"]);
    expect(sections(themeOf(7, 7), 1)).toEqual(["0+100: 7-7"]);
  });
});

describe("colours at fixed values", () => {
  const theme = themeOf(0, 1);
  it.each([
    ["10,255,50,65280,90,16711680", 0, 100, "0,255,0.5,65280,1,16711680"],
    ["10,255,25,65280,200,123,90,16711680", 0, 80, "0,255,0.3125,65280,1,16711680"],
    ["10,255,25", 0, 80, ""],
  ])("the pairs %s from %i to %i", (text, min, max, expected) => {
    expect(theme.convertFixedValueToBlendString(text.split(","), { min, max })).toBe(expected);
  });
  it.each([
    [0, 100, "0,0.5,16711680,leftToRight,0.5,1,65280,rightToLeft"],
    [40, 40, "0,1,16711680,leftToRight,0,1,16711680,rightToLeft"],
  ])("bands from %i to %i", (min, max, expected) => {
    const text = "min,50,16711680,leftToRight,50,max,65280,rightToLeft";
    expect(theme.convertFixedValueToBandString(text, { min, max })).toBe(expected);
  });

  const abs =
    "&lt;a&gt;&lt;m id=&quot;m1&quot; bl=&quot;0,255,50,65280,90,16711680&quot; ba=&quot;min,max,255,&quot;/&gt;&lt;/a&gt;";
  const rows = [
    ["a", 1, ""],
    ["b", 1, 0],
    ["c", 1, 100],
  ];
  it("keep their values when the range grows narrower, and are not taken for saved colours later", () => {
    const vp: Record<string, string> = { abs };
    const map = heatMapOf({ ...gridOf(1, rows), vp });
    expect(map.hasUserThreshold(true)).toBe(false);
    map.colorTheme.convertAbsoluteToBlend(map, vp);
    expect([vp.gradientColors, vp.bandColors]).toEqual(["0,255,0.5,65280,1,16711680", "0,1,255,"]);
    expect(map.hasUserThreshold(true)).toBe(false);
    map.colorTheme.createBlendDataProviderFromString(vp.gradientColors!);
    map.root!.entityChildren![1]!.deleted = true;
    map.calculateValuesInTree();
    map.cmin = 50;
    applyColorRange(map);
    expect(colorOf(map.colorTheme, 50)).toBe("#00FF00");
  });

  it("of a metric without numbers change nothing", () => {
    for (const id of ["m7", "m1"]) {
      const vp: Record<string, string> = { abs: abs.replace("m1", id) };
      const map = heatMapOf({ ...gridOf(1, rows.slice(0, 1)), vp });
      map.colorTheme.min = map.colorTheme.max = Number.NaN;
      map.colorTheme.convertAbsoluteToBlend(map, vp);
      expect([map.colorTheme.isFixedColorBanding, vp.gradientColors]).toEqual([false, undefined]);
    }
  });
});

describe("the colour of a leaf", () => {
  const leafColors = (
    more: object,
    data = gridOf(1, [
      ["a", 1, 0],
      ["b", 1, 10],
      ["c", 1, ""],
    ]),
  ) => {
    const map = heatMapOf(data, undefined, more);
    applyColorRange(map);
    map.refreshColorInTree();
    return map.root!.entityChildren!.map(({ color }) => color);
  };
  it("comes from the theme", () => {
    expect(leafColors({})).toEqual(["#F23225", "#16B932", "#000000"]);
    const data = gridOf(1, [["a", 1]]);
    const map = heatMapOf(data, { colorMetricID: "--" });
    map.refreshColorInTree();
    expect(map.root!.entityChildren![0]!.color).toBe("#F5F5F7");
  });

  it("comes from the grid's thresholds where there are some, each style asked for once", () => {
    const data = gridOf(
      1,
      ["a", "b", "c", "d"].map((name) => [name, 1, 1]),
    );
    data.css = [{ n: "plain" }, { n: "red" }];
    data.th = {
      1: [
        { cni: 1, udbg: 1 },
        { cni: 1, udbg: 0 },
      ],
    };
    [
      { ty: 2, ti: "0" },
      { ty: "2", ti: 0 },
      { ty: 2, ti: 1 },
      { ty: 4, ti: 0 },
    ].forEach((threshold, row) => {
      Object.assign(data.gvs!.items![row]!.items![1]!, threshold);
    });
    const asked: string[] = [];
    const getStyleColor = (name: string) => {
      asked.push(name);
      return "rgb(9, 9, 9)";
    };
    expect(heatMapOf(data).hasUserThreshold(false)).toBe(true);
    const colorTheme = VisHeatMapColorTheme.newInstance();
    const colors = leafColors({ getStyleColor, colorTheme }, data);
    // The default colours are the user's wish.
    colorTheme.initialize();
    expect(leafColors({ getStyleColor, colorTheme }, data)).toEqual(Array(4).fill("#16B932"));
    expect(colors).toEqual(["rgb(9, 9, 9)", "rgb(9, 9, 9)", "#AAAAAA", "#AAAAAA"]);
    expect(asked).toEqual(["red"]);
  });
});
