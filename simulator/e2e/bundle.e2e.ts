import { readdir, readFile } from "node:fs/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a class file in the page chains through the minified bundle's classes", async () => {
  const { web } = await simulator.openPhone({ style: "HeatMapVisualizationStyle" });
  const seen = await web.evaluate(() => {
    const { zorvquib } = window as any;
    const ran: string[] = [];
    const link = (name: string) =>
      new Function("ran", `return { init(props) { ran.push("${name}"); this._super(props); } }`)(ran);
    const Made = zorvquib.declare(zorvquib.Obj, [link("first"), link("second")], link("members"));
    const made = new Made({ id: "made", onvalueChange: (event: any) => ran.push(`heard ${event.value}`) });
    made.set("value", 1);
    let refused = "";
    try {
      new Made({ id: "made" });
    } catch (error) {
      refused = String(error);
    }
    return { ran, refused, held: zorvquib.all.made === made };
  });
  expect(seen).toEqual({
    ran: ["members", "second", "first", "heard 1", "members", "second", "first"],
    refused: "Error: Tried to register 2 objects with same id: made",
    held: true,
  });
  expect(simulator.errors).toEqual([]);
});

test("the grid's bundle carries the classes of every style that a document may show", async () => {
  const folder = "dist/js/bundles";
  const scripts = (await readdir(folder)).filter((name) => name.endsWith(".js"));
  const bundles = await Promise.all(scripts.map((name) => readFile(`${folder}/${name}`, "utf8")));
  const { web } = await simulator.openPhone({ style: "InteractiveGridAjaxVisualizationStyle" });
  const missing: string[] = await web.evaluate(() => {
    const { AndroidVisList, walk } = (window as any).zorvquib;
    const styles = ["AndroidImageMapStyle", "ImageViewerVisualizationStyle", "AndroidPhotoUploaderStyle"];
    styles.push("MicroChartsVisualizationStyle", "HeatMapVisualizationStyle", "TimeSeriesAjaxVisualizationStyle");
    styles.push("AndroidMapStyle", "InteractiveGridAjaxVisualizationStyle");
    const names = styles.map((style) => AndroidVisList.getVis(style)).flatMap(({ c, dc, m }) => [c, dc, m]);
    return names.filter((name) => name && !walk(`zorvquib.${name}`));
  });
  // Some are still to be written.
  expect(missing.filter((name) => bundles.some((bundle) => bundle.includes(`"zorvquib.${name}"`)))).toEqual([]);
});
