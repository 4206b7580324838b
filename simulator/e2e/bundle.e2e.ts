/*
 * Looks into the bundles that the loader page runs: how classes are declared and chained, whether
 * the names that the styles refer to exist, and which classes wait for their first use. The tests
 * share one simulator and open a phone of their own each. They run code inside the page against
 * its global zorvquib, and only plain data comes back to be compared. The speed test loads two
 * reports in turn within one page and compares their least work.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
// The list of errors is shared as well and is not emptied between tests, so a later check also
// covers what the earlier phones have reported.
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a class file in the page chains through the minified bundle's classes", async () => {
  const { web } = await simulator.openPhone({ style: "HeatMapVisualizationStyle" });
  const seen = await web.evaluate(() => {
    const { zorvquib } = window as any;
    const ran: string[] = [];
    // The class file is made from text, so its names stay as written here whatever the bundle's
    // were shortened to. Such a function sees no local variables, which is why the list is handed
    // in.
    const link = (name: string) =>
      new Function("ran", `return { init(props) { ran.push("${name}"); this._super(props); } }`)(ran);
    // The members run first and each _super leads on through the list from its end: members,
    // second, first, and then the parent's own init.
    const Made = zorvquib.declare(zorvquib.Obj, [link("first"), link("second")], link("members"));
    const made = new Made({ id: "made", onvalueChange: (event: any) => ran.push(`heard ${event.value}`) });
    made.set("value", 1);
    let refused = "";
    try {
      // The same id is refused only after the whole chain of init has run, which is why the three
      // names stand in the list a second time. The first object keeps its place in the registry.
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
  const { web } = await simulator.openPhone({ style: "InteractiveGridAjaxVisualizationStyle" });
  const missing: string[] = await web.evaluate(() => {
    const { AndroidVisList, walk } = (window as any).zorvquib;
    const styles = ["AndroidImageMapStyle", "ImageViewerVisualizationStyle", "AndroidPhotoUploaderStyle"];
    styles.push("MicroChartsVisualizationStyle", "HeatMapVisualizationStyle", "TimeSeriesAjaxVisualizationStyle");
    styles.push("AndroidMapStyle", "InteractiveGridAjaxVisualizationStyle");
    const names = styles.map((style) => AndroidVisList.getVis(style)).flatMap(({ c, dc, m }) => [c, dc, m]);
    // A style may leave some of the three names empty, and those are skipped. Any other must lead
    // to something in the bundle.
    return names.filter((name) => name && !walk(`zorvquib.${name}`));
  });
  expect(missing).toEqual([]);
});

test("what the grid's first widget doesn't need is made at its first use, and all of it can be made", async () => {
  const { web, page } = await simulator.openPhone({ report: "gridNone" });
  // What the first widget needs has been made by then; what still waits afterwards was not needed
  // for it.
  await page.waitForFunction(`phone.calls.some(({ name }) => name === "onRenderComplete")`);
  const found = await web.evaluate(() => {
    const { zorvquib } = window as any;
    const read = (name: string) => name.split(".").reduce((at, step) => at?.[step], window as any);
    // A class waits as long as its place is held by a getter. For "zorvquib.a.B" the owner is
    // "zorvquib.a" and the property "B". Asking for the descriptor doesn't run that getter, while
    // reading the property would make the class.
    const waits = (name: string) => {
      const [last, ...steps] = name.split(".").reverse();
      return !!Object.getOwnPropertyDescriptor(read(steps.reverse().join(".")), last!)?.get;
    };
    const names = Object.keys(zorvquib.loader.loaded).filter((name) => /^zorvquib\.[\w.]+$/.test(name));
    // Has to be collected before the check for missing ones, which reads each name and thereby
    // makes it.
    const waiting = names.filter(waits);
    return {
      waiting: waiting.length,
      share: waiting.length / names.length,
      missing: waiting.filter((name) => !read(name)),
    };
  });
  expect(found.missing).toEqual([]);
  expect(found.waiting).toBeGreaterThan(300);
  expect(simulator.errors).toEqual([]);
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("the grid's page is ready within 1.3 times the heat map's time", async () => {
  const { page, evaluate } = await simulator.openPhone({ report: "heatmap" });
  const devtools = await page.context().newCDPSession(page);
  // The page's own time, which stands still while other programs have the processor.
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  // The metric is a sum in seconds since the start, so it is turned into milliseconds and the work
  // of one load is the difference of two readings.
  const getWork = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  // The keys are the reports to load, and their order decides which result is the grid's further
  // down.
  const works: Record<string, number[]> = { gridNone: [], heatmap: [] };
  await evaluate((phone) => (phone.render = () => {}));
  for (let round = 0; round < 9; round++) {
    for (const report in works) {
      // Gives leftovers of the previous load time to end before the first reading.
      await page.waitForTimeout(500);
      const before = await getWork();
      // The calls are emptied before the report changes; otherwise the completion of the previous
      // load would end the wait at once.
      await evaluate((phone, report) => {
        phone.calls.length = 0;
        phone.change({ report });
      }, report);
      await page.waitForFunction(`phone.calls.some(({ name }) => name === "webViewInitComplete")`);
      works[report]!.push((await getWork()) - before);
    }
  }
  // Disturbances only add work, so the least of nine rounds comes closest to the page's own.
  const [grid, heatMap] = Object.values(works).map((list) => Math.min(...list)) as [number, number];
  console.log(`The heat map's page takes ${Math.round(heatMap)} ms of work, the grid's ${Math.round(grid)} ms`);
  expect(grid / heatMap).toBeLessThan(1.3);
});
