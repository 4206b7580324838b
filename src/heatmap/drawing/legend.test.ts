import "../../../css/android/all.css";
import { expect, test, vi } from "vitest";
import type { GridData } from "../../models/gridData";
import { dom } from "../../widgets/dom";
import { gridOf } from "../data/data.fixture";
import { VisHeatMap } from "../VisHeatMap";
import { divideLegend, layoutProperties, placeParts } from "./dimensions";

let map: VisHeatMap | undefined;

const ROWS = [
  ["a", 5, 0],
  ["b", -20, 100],
];

function render(vp: object = {}, data: GridData = gridOf(1, ROWS)): VisHeatMap {
  const placeholder = document.body.appendChild(document.createElement("div"));
  map = new VisHeatMap({ node: { data: { ...data, vp } }, placeholder, width: "800px", height: "600px" });
  map.update();
  map.render();
  return map;
}
const ticks = ({ colorLegendLabel }: VisHeatMap) =>
  [...colorLegendLabel.rows[0]!.cells].map(({ textContent }) => textContent);
const isShown = (element: HTMLElement) => element.offsetWidth > 0;

test("map and legend share the page, the legend's parts its width", () => {
  const constants = layoutProperties(600);
  expect(placeParts(800, 600, true, constants)).toMatchObject({
    heatMapSize: { w: 790, h: 530 },
    legendSize: { y: 535, w: 800, h: 55 },
  });
  expect(placeParts(800, 600, false, constants).heatMapSize.h).toBe(590);
  expect(divideLegend(436, 55, 120, () => ({ l: 15, r: 15 }), constants)).toEqual({
    gap: 13,
    sizeWidth: 120,
    bandWidth: 277,
    bandHeight: 16,
  });
  // The editor shrinks with the page.
  expect(layoutProperties(500)).toMatchObject({ EditorDialogHeight: 450, DeletedListHeight: 391 });
});

test("it names the metrics and their ranges", () => {
  render();
  expect(map!.sizeLegendLabel.textContent).toBe("5.0 < Absolute value of Metric m0 < 20.0");
  expect(map!.colorLegendTitle.textContent).toContain("Metric m1");
  expect(ticks(map!)).toEqual(["0.0", "20.0", "40.0", "60.0", "80.0", "100.0"]);
  expect(map!.editorButton.textContent).toContain("EDIT");
  // The mask has too few decimals.
  const fine = [7.01, 7.05].map((value, at) => [`${at}`, 1, value]);
  map!.destroy();
  expect(ticks(render({}, gridOf(1, fine)))).toEqual(["7.01", "7.018", "7.026", "7.034", "7.042", "7.05"]);
});

test("it reads names that came encoded as the info box does", () => {
  const data = gridOf(1, ROWS);
  data.gts!.col![0]!.es!.forEach((metric, at) => void (metric.n = `R&amp;D ${at}`));
  render({}, data);
  map!.showLegendTooltip({ target: map!.colorLegendBand, pageX: 200 } as any);
  const { sizeLegendLabel, colorLegendTitle, legendTooltip } = map!;
  const texts = [sizeLegendLabel, colorLegendTitle, legendTooltip].map(({ textContent }) => textContent);
  expect(texts).toEqual(["R&D 0", "R&D 1", "R&D 1"].map((name) => expect.stringContaining(name)));
});

test.each([
  ["one value", [["a", 1, 7]], ["7.0", "7.0"]],
  ["no value", [["a", 1, "x"]], ["Null", "Null"]],
])("a colour range of %s has two ticks", (_, rows, labels) => {
  expect(ticks(render({}, gridOf(1, rows)))).toEqual(labels);
});

test("only what tells about the map is shown", () => {
  const shown = () => [map!.sizeLegend, map!.colorLegend, map!.editorButton].map(isShown);
  render({ lg: "false" });
  expect(shown()).toEqual([false, false, true]);
  const { right, bottom } = map!.editorButton.getBoundingClientRect();
  expect([right, bottom]).toEqual([800, map!.domNode!.getBoundingClientRect().bottom]);
  map!.destroy();
  render({ ml: "--,m1" });
  expect(shown()).toEqual([false, true, true]);
  map!.destroy();
  // The grid colours its cells by its own rules.
  render({}, { ...gridOf(1, ROWS), th: { 1: [] } });
  expect(shown()).toEqual([true, false, true]);
});

test.each([
  ["300px", "344px", [true, true]],
  ["300px", "240px", [true, true]],
  ["160px", "344px", [true, true]],
  ["200px", "110px", [false, false]],
])("on a map of %s by %s it shows what has room", (height, width, expected) => {
  render();
  map!.setDimensions(height, width);
  const { sizeLegend, colorLegend, editorButton } = map!;
  expect([sizeLegend, colorLegend].map(isShown)).toEqual(expected);
  for (const legend of [sizeLegend, colorLegend].filter(isShown)) {
    const { left, right } = legend.getBoundingClientRect();
    expect([left >= 0, right <= editorButton.getBoundingClientRect().left + 1]).toEqual([true, true]);
  }
});

test("a long word for the button leaves the titles out, and then gives way to the colours", () => {
  const texts: Record<string, string> = { EDIT_ALL_CAPITAL: "BEARBEITEN", HEATMAP_RECT_SIZE: "Größe der Rechtecke:" };
  vi.stubGlobal("getLocaleString", (id: string, _code: number, text: string) => texts[id] ?? text);
  render();
  const shown = (width: string) => {
    map!.setDimensions("300px", width);
    const { sizeLegendTitle, sizeLegendLabel, colorLegend, editorButton } = map!;
    return [...[sizeLegendTitle, sizeLegendLabel, colorLegend].map(isShown), editorButton.textContent];
  };
  expect([shown("800px"), shown("280px"), shown("170px")]).toEqual([
    [true, true, true, "BEARBEITEN"],
    [false, true, true, "BEARBEITEN"],
    [false, false, true, "•••"],
  ]);
});

test("a touch on the colour band tells which values have the colour", () => {
  render();
  const { x } = dom.position(map!.colorLegendBand, true);
  const { legendBand } = map!;
  const touch = (at: number) => ({ target: map!.colorLegendBand, pageX: x + legendBand.x + at }) as any;
  const valid = [-1, 0, legendBand.w - 2, legendBand.w - 1].map((at) => map!.touchLegendTooltipValid(touch(at)));
  expect(valid).toEqual([false, true, true, false]);
  map!.showLegendTooltip(touch(legendBand.w / 2));
  expect(map!.legendTooltip.textContent).toBe("40.0 < Metric m1 < 60.0");
  expect(map!.selectedBandIndex).toBe(2);
  for (const at of [0, legendBand.w - 2]) {
    map!.showLegendTooltip(touch(at));
    const { left, right, bottom } = map!.legendTooltip.getBoundingClientRect();
    // Within the map, and the tick labels can be read.
    expect([left >= 0, right <= 800]).toEqual([true, true]);
    expect(bottom).toBeLessThanOrEqual(map!.colorLegendLabel.getBoundingClientRect().top);
  }
  map!.hideLegendTooltip();
  expect(map!.legendTooltip.getBoundingClientRect().right).toBeLessThan(0);
});
