import { expect, test } from "vitest";
import { gridOf, heatMapOf } from "./data.fixture";
import { readVisualizationProperties } from "./properties";

const ROWS = [
  ["a", 1, 0],
  ["b", 2, 10],
];

function read(vp: object | undefined, more?: object) {
  const map = heatMapOf({ ...gridOf(1, ROWS), ...more, vp } as any);
  readVisualizationProperties(map);
  return map;
}

test.each([
  [undefined, { delButtonEnabled: false, showMetricValues: false, labelSize: 0, showLegend: true, layout: 0 }],
  [
    { ed: "true", mv: "true", lb: "Proportional", la: "2" },
    { delButtonEnabled: true, labelSize: 2, layout: 2 },
  ],
  [
    { ed: "TRUE", lb: "off", la: "1x", lg: "yes" },
    { delButtonEnabled: false, labelSize: 0, layout: 1, showLegend: false },
  ],
  [
    { lb: "Off", lg: "false", showLegend: "true" },
    { labelSize: 1, showLegend: true },
  ],
  [{ ml: "m1,--" }, { sizeMetricID: "m1", colorMetricID: "--" }],
])("the texts %o", (vp, props) => {
  expect(read(vp).props).toMatchObject(props);
});

test("colours are the user's when they come as stops or as thresholds of the grid", () => {
  const stops = "0,255,1,65280";
  const kinds = (map: ReturnType<typeof read>) => [
    map.userDefinedThresholdForFlashMode,
    map.userDefinedThresholdForNonFlashMode,
    map.colorTheme.useDefault,
  ];
  expect(kinds(read({}))).toEqual([false, false, true]);
  const saved = read({ gradientColors: stops, blc: "false" });
  expect(kinds(saved)).toEqual([true, false, false]);
  expect(saved.colorTheme.isBlend).toBe(false);
  expect(saved.colorTheme.blend.dp.map(({ c }) => c)).toEqual([255, 65280]);
  expect(kinds(read({}, { th: { 1: [] } }))).toEqual([false, true, false]);
});
