import { afterEach, expect, test, vi } from "vitest";
import { publish, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import {
  addLegendBackgroundChangeListeners,
  changeWidgetBackground,
  getCharGroupValueChangeCb,
  getMetricsInDropZone,
  hasCGorCon,
  isCGorCon,
  isValidDropZone,
  selectPropertyPanel,
} from "./authoring";

afterEach(() => {
  delete zorvquib.qx.ui.DatasetUnitMenuUtils;
});

test("drop zones", () => {
  const items = [
    { id: "sales", t: "4" },
    { id: "region", t: 12 },
    { id: "0".repeat(32), t: 4 },
  ];
  const data = { dropZones: [{ id: 1 }, { id: 2, items }] };
  expect(getMetricsInDropZone(data, "2")).toEqual([items[0]]);
  expect([getMetricsInDropZone(data, 1), getMetricsInDropZone(undefined, 3)]).toEqual([[], []]);
  expect([null, {}, { visProp: 1 }, { visProp: 1, id: 0 }].map(isValidDropZone)).toEqual([false, false, false, true]);
});

test("a change of letters reaches the font editor, also one that is made later", () => {
  const setting = (value: unknown) => ({ getValue: () => value, setValue: (given: unknown) => void (value = given) });
  const color = setting("#000000");
  const editor = {
    fontColor: { fill: { value: color } },
    fontSize: setting(9),
    fontFamily: setting("Arial"),
    fontStyle: setting(2),
  };
  let made: typeof editor | undefined;
  const give = vi.fn(() => made);
  const change = getCharGroupValueChangeCb(give);
  change("fc", "#ffffff");
  made = editor;
  for (const [name, value] of [
    ["fc", "#ff0000"],
    ["fsz", 12],
    ["fw", true],
    ["fit", true],
    ["fst", true],
    ["constructor", 1],
  ] as const) {
    change(name, value);
  }
  expect([color.getValue(), editor.fontSize.getValue(), editor.fontStyle.getValue()]).toEqual(["#ff0000", 12, 1 | 8]);
  expect(give).toHaveBeenCalledTimes(2);
});

test("panels, backgrounds and legends tell the host", () => {
  const told: unknown[] = [];
  const tell =
    (name: string) =>
    (...args: unknown[]) =>
      void told.push([name, ...args]);
  page.zorvApp = { rootCtrl: { docCtrl: { selectQxPanel: tell("panel") } } };
  const parent = { id: "box", changeUnitFormats: tell("formats"), raiseEvent: tell("event") };
  const vis = {
    parent,
    model: { docModel: { selectQXUnit: tell("unit") } },
    edtModel: { selectTargetByValue: tell("target") },
    getFormats: () => "its formats",
  };
  selectPropertyPanel(vis, 7);
  changeWidgetBackground(vis, "#fff", "#fff");
  changeWidgetBackground(vis, "#fff", "#000");
  const property = { attachEventListener: tell("listen") };
  const handler = () => {};
  addLegendBackgroundChangeListeners(
    { id: "editor", getHost: () => ({ observableModel: { lgdBgFillClr: property } }) },
    handler,
  );
  expect(told).toEqual([
    ["panel", "propertiesPanel"],
    ["unit", "box", true],
    ["target", 7],
    ["formats", false, 1, "its formats", "bc", "#fff", "#000"],
    ["event", { name: "BEMFormatChange", propertyName: "bc", value: "#fff", isTitle: false }],
    ["listen", "valueChanged", "editor", handler],
  ]);
});

test("custom groups and consolidations are looked for in the unit's dataset", () => {
  const dataset = { did: "D1" };
  const vis = { model: { data: { datasetId: "D1" }, docModel: { datasets: { D1: dataset } } } };
  expect(hasCGorCon(vis, {})).toBe(false);
  publish("zorvquib.qx.ui.DatasetUnitMenuUtils", {
    getDatasetFromAttributeId: () => undefined,
    getDatasetFromId: (datasets: { did: string }[], id: string) => datasets.find(({ did }) => did === id),
    hasCGorCon: (given: unknown) => given === dataset,
    isCGorCon: (unit: { t?: number }, given: unknown) => unit.t === 1 && given === dataset,
  });
  expect([hasCGorCon(vis, {}), isCGorCon(vis, { t: 1 } as object), isCGorCon(vis, {})]).toEqual([true, true, false]);
  expect(hasCGorCon(vis, { did: "unknown" })).toBe(false);
});
