import "../../css/android/all.css";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { all } from "../core/registry";
import { gridOf } from "./data/data.fixture";
import type { HeatMapEntity } from "./data/HeatMapEntity";
import { shapeAt } from "./drawing/shapes.fixture";
import { VisHeatMapCanvas } from "./drawing/VisHeatMapCanvas";
import { VisHeatMap } from "./VisHeatMap";

const ROWS = [
  ["Fruit", "Apple", 60, 1],
  ["Fruit", "<Pear> & co", 30, 5],
  ["Nuts", "Almond", 20, 9],
];

function make(more?: object, data: any = gridOf(2, ROWS)): VisHeatMap {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const size = { width: "800px", height: "600px", left: "0", top: "0" };
  const map = new VisHeatMap({ node: { data }, placeholder, ...size, ...more });
  map.update();
  map.render();
  return map;
}

const leavesOf = (map: VisHeatMap) => map.root!.entityChildren!.flatMap(({ entityChildren }) => entityChildren!);
const labels = (map: VisHeatMap) =>
  [...map.domNode!.querySelectorAll("[idx]")].map(({ textContent }) => textContent).sort();
const message = () => document.querySelector(".zorvquib-message")?.textContent;

/** The colour that the page shows in the middle of a leaf. */
function colorOf({ canvasObject }: VisHeatMap, { size }: HeatMapEntity): string {
  const { x, y, w, h } = size!;
  return getComputedStyle(shapeAt(canvasObject!, x + w / 2, y + h / 2)!).fill;
}

let before: { alive: string[]; styles: number };
beforeEach(() => {
  document.body.innerHTML = "";
  before = { alive: Object.keys(all), styles: document.querySelectorAll("head style").length };
});
afterEach(() => {
  vi.restoreAllMocks();
  // Whatever became of the map, it leaves nothing behind.
  for (const id in all) if (!before.alive.includes(id)) all[id]?.destroy();
  expect(Object.keys(all)).toEqual(before.alive);
  expect(document.querySelectorAll("head style").length).toBe(before.styles);
  expect(document.querySelector("[id]:not(#vis-measure-canvas), img")).toBeNull();
});

describe("a heat map", () => {
  test("shows its leaves in the colours of their values, labelled, with a legend below", () => {
    const map = make();
    const [apple, pear, almond] = leavesOf(map) as [HeatMapEntity, HeatMapEntity, HeatMapEntity];
    expect(map.heatMapSize).toMatchObject({ w: 790, h: 530 });
    expect([apple, pear, almond].map((leaf) => colorOf(map, leaf))).toEqual([
      "rgb(242, 50, 37)",
      "rgb(132, 117, 43)",
      "rgb(22, 185, 50)",
    ]);
    expect(labels(map)).toEqual(["<Pear> & co", "Almond", "Apple", "Fruit", "Nuts"]);
    expect(map.sizeLegendLabel.textContent).toBe("20.0 < Metric m0 < 60.0");
    expect([...map.colorLegendLabel.rows[0]!.cells].map(({ textContent }) => textContent)).toEqual([
      "1.0",
      "2.6",
      "4.2",
      "5.8",
      "7.4",
      "9.0",
    ]);
  });

  test("fills its place anew when that changes, and after that still follows its scroller", () => {
    const map = make();
    map.setDimensions("400px", "500px");
    map.setDimensions("300px", "500px");
    expect(map.domNode!.isConnected).toBe(true);
    expect(map.heatMapSize).toMatchObject({ w: 490, h: 300 - 10 - 5 - 58 + 3 });
    expect(document.querySelectorAll(".heatmap-infobox").length).toBe(1);
    expect(document.querySelectorAll(".zorvquib-VisHeatMap").length).toBe(1);
    const draw = vi.spyOn(map.canvasObject!, "updateOffsets");
    map._scroller!.raiseEvent({ name: "scrollDone", x: 3, y: 4 });
    expect(draw).toHaveBeenCalledExactlyOnceWith(3, 4);
  });

  test("shows again what the user had deleted when it is drawn for another size, once", async () => {
    const map = make({ controller: { view: { model: {} } } });
    const all = labels(map);
    const [fruit, nuts] = map.root!.entityChildren!;
    map.deleteNode(fruit!.entityChildren![0]);
    map.deleteNode(nuts);
    await expect.poll(() => labels(map)).toEqual(["<Pear> & co", "Fruit"]);
    const render = vi.spyOn(map, "render");
    map.setDimensions("500px", "700px");
    expect(labels(map)).toEqual(all);
    expect(render).toHaveBeenCalledTimes(1);
  });

  test("draws changes behind a veil, once for all that come together", async () => {
    const map = make();
    const draw = vi.spyOn(map.canvasObject!, "draw");
    leavesOf(map)[0]!.deleted = true;
    map.refreshWidget();
    map.refreshWidget();
    expect(map.waitIcon.style.left).toBe("0px");
    await expect.poll(() => map.waitIcon.style.left).toBe("-100000px");
    expect(draw).toHaveBeenCalledTimes(1);
    expect(labels(map)).not.toContain("Apple");
    expect(map.sizeLegendLabel.textContent).toBe("20.0 < Metric m0 < 30.0");
  });

  test("hears of a turn behind the controller's own handler, together with the other maps that live", () => {
    const onorientationChange = vi.fn();
    const controller: any = { onorientationChange };
    const map = make({ controller });
    map.reRender();
    const other = make({ controller });
    const otherTurned = vi.spyOn(other, "onorientationChange");
    const turned = vi.spyOn(map, "onorientationChange");
    controller.onorientationChange("event");
    expect(onorientationChange).toHaveBeenCalledExactlyOnceWith("event");
    expect(turned).toHaveBeenCalledTimes(1);
    map.destroy();
    controller.onorientationChange("event");
    expect([onorientationChange, turned, otherTurned].map(({ mock }) => mock.calls.length)).toEqual([2, 1, 2]);
  });

  test("takes the saved deletions with colours of the user's, else none", () => {
    const dl = `<dl><d a="Fruit" b="Apple"/></dl>`;
    const withVp = (vp: object) => labels(make({}, { ...gridOf(2, ROWS), vp }));
    expect(withVp({ dl })).toContain("Apple");
    expect(withVp({ dl, gradientColors: "0,255,1,65280" })).not.toContain("Apple");
  });
});

describe("in place of the map stands", () => {
  const cases: [string, unknown, string][] = [
    ["the server's message", { visName: "HeatMapVisualizationStyle", eg: "<b>No data</b>" }, "<b>No data</b>"],
    ["what is wrong with the data", { ...gridOf(2, ROWS), gts: { row: [] } }, "at least one attribute"],
    ["that there are no data", undefined, "No model provided"],
  ];
  test.each(cases)("%s", (_, data, text) => {
    const map = make({ node: { data } });
    expect(message()).toContain(text);
    expect([map.domNode!.offsetWidth, map.domNode!.offsetHeight]).toEqual([800, 600]);
    map.refreshWidget();
    map.setDimensions("300px", "300px");
    expect(message()).toContain(text);
    map.destroy();
    expect(message()).toBeUndefined();
  });

  test("that a drawing failed, at first or later", async () => {
    const fail = () =>
      vi.spyOn(VisHeatMapCanvas.prototype, "drawRects").mockImplementation(() => {
        throw new RangeError("Out of memory");
      });
    const drawRects = fail();
    const log = vi.spyOn(console, "error").mockReturnValue();
    const first = make();
    expect(message()).toContain("Out of memory");
    expect(log.mock.lastCall).toEqual([expect.stringContaining("tryToDraw")]);
    first.destroy();
    drawRects.mockRestore();
    const map = make();
    fail();
    map.refreshWidget();
    await expect.poll(message).toContain("Out of memory");
    map.renderErrorMessage("Something else");
    expect(document.querySelectorAll(".zorvquib-message").length).toBe(1);
    expect(message()).toBe("Something else");
    vi.restoreAllMocks();
    map.reRender();
    expect(message()).toBeUndefined();
    expect(labels(map)).toContain("Apple");
  });
});
