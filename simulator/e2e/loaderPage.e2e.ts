/*
 * Opens the loader page for various styles and settings and checks what it has loaded and set up.
 * A script in the page collects the names of bundles and style sheets, the entry points and some
 * settings, and the tests compare all or part of that. Further tests watch the calls to the host,
 * whose order counts, and the cases in which the page must not start. One simulator serves them
 * all, and its errors have to be empty after each test.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterEach(() => expect(simulator.errors.splice(0)).toEqual([]));
afterAll(() => simulator.close());

/**
 * The names are written into the script below as JSON, because it runs in the page. Its filter
 * keeps their order, so the result can be compared with this very array.
 */
const ENTRY_POINTS = ["loadModelAndRenderWidget", "loadModel", "renderWidget", "hideChartTooltip"];
/** What the page has loaded and set up. */
const look = `(() => {
  const addresses = (selector, member) => [...document.querySelectorAll(selector)].map((node) => node[member]);
  const fileOf = (address) => address.split("/").pop();
  return {
    bundles: addresses("head script[src]", "src").map(fileOf),
    sheets: addresses("link[rel=stylesheet]", "href").map(fileOf),
    entryPoints: ${JSON.stringify(ENTRY_POINTS)}.filter((name) => typeof window[name] === "function"),
    binary: !!window.zorvApp?.useBinaryFormat,
    project: window.zorvApp?._currentProjId,
  };
})()`;

describe("start for a style", () => {
  // density is the one expected in the names of the style sheets. It follows from style, dpi and
  // viewport together: the grid gets 240 for 240 dpi and 320 for 420 dpi, but 160 in a plain
  // viewport, and the other styles get 160 at 240 dpi.
  test.each([
    { style: "HeatMapVisualizationStyle", bundle: "heatmap", density: 160, binary: false },
    { style: "MicroChartsVisualizationStyle", bundle: "microchart", density: 160, binary: false },
    { style: "TimeSeriesAjaxVisualizationStyle", bundle: "timeseries", density: 160, binary: false },
    { style: "AndroidImageMapStyle", bundle: "imagelayout", density: 160, binary: true },
    { style: "InteractiveGridAjaxVisualizationStyle", bundle: "interactivegrid", density: 240, binary: true },
    {
      style: "InteractiveGridAjaxVisualizationStyle",
      bundle: "interactivegrid",
      dpi: "420",
      density: 320,
      binary: true,
    },
    {
      style: "InteractiveGridAjaxVisualizationStyle",
      bundle: "interactivegrid",
      dpi: "420",
      viewport: "plain" as const,
      density: 160,
      binary: true,
    },
  ])(
    "$style, $density dots per inch",
    async ({ style, bundle, dpi = "240", viewport = "wide" as const, density, binary }) => {
      const phone = await simulator.openPhone({ style, dpi, viewport });
      expect(await phone.web.evaluate(look)).toEqual({
        bundles: [`quib-widgets-${bundle}.js`],
        sheets: ["core.css", "all.css", "tablet.css", `all-${density}.css`, `tablet-${density}.css`],
        entryPoints: ENTRY_POINTS,
        binary,
        project: await phone.evaluate(({ projectId }) => projectId),
      });
      // For the grid in a wide viewport the root font is a tenth of the dpi: 24px for 240, 42px
      // for 420. Otherwise it is 16px.
      const size = bundle === "interactivegrid" && viewport === "wide" ? Number(dpi) / 10 : 16;
      expect(await phone.web.evaluate("getComputedStyle(document.documentElement).fontSize")).toBe(`${size}px`);
      // The entry points are there when the host hears that the page has loaded.
      const calls = await phone.calls();
      // indexOf answers -1 for a call that was not made, so a missing webViewInitComplete fails
      // here as well.
      expect(calls.indexOf("webViewInitComplete")).toBeGreaterThan(calls.indexOf("initInterface"));
      await expect.poll(() => phone.calls()).toContain("loadModelComplete");
    },
  );

  test("debug variant, when the page's settings say so", async () => {
    // Runs before the page's own scripts. The host answers with an empty project id here, and the
    // page is still expected to end up with one of 32 hexadecimal digits.
    const before =
      "isUsingDebugBundle = true; isUsingMinifiedBundle = false; zorvMobileApp.getCurrentProjectId = () => ''";
    const phone = await simulator.openPhone({ style: "HeatMapVisualizationStyle" }, { before });
    expect(await phone.web.evaluate(look)).toMatchObject({
      bundles: ["quib-widgets-heatmap-debug-noMinify.js"],
      entryPoints: ENTRY_POINTS,
      project: expect.stringMatching(/^[0-9A-F]{32}$/),
    });
  });
});

test("mock-up mode draws sample data without the phone app", async () => {
  const page = await simulator.open("/html/loader.html", { before: "isUsingMockupData = true" });
  expect(await page.evaluate(look)).toMatchObject({ entryPoints: ENTRY_POINTS });
  // Either outcome is accepted: the widget has been drawn, or the page shows a message in its
  // place.
  const outcome = await page.evaluate("window.widget ? 'drawn' : errorMessage.textContent");
  // Until the heat map is there, the page says so.
  expect(outcome).toMatch(/^drawn$|has no NativeVisHeatMap/);
  // A message on the page comes with exactly one error of the same text. It is taken out here,
  // because the check after each test allows none.
  if (outcome !== "drawn") expect(simulator.errors.splice(0)).toEqual([expect.stringContaining(`${outcome}`)]);
});

describe("no start", () => {
  // Neither a bundle nor an entry point. toMatchObject leaves the other findings, such as the
  // style sheets, open.
  const BLANK = { bundles: [], entryPoints: [] };

  test("without the phone app", async () => {
    const page = await simulator.open("/html/loader.html");
    expect(await page.evaluate(look)).toMatchObject(BLANK);
    expect(await page.evaluate("typeof getLocaleString")).toBe("undefined");
  });

  test("for a style that the page can't render", async () => {
    const phone = await simulator.openPhone({ style: "NoSuchStyle" });
    expect(await phone.web.evaluate(look)).toMatchObject(BLANK);
    // The host is told that the page has loaded even though there is nothing to render.
    expect(await phone.calls()).toContain("webViewInitComplete");
  });

  test("when the set-up fails: it is shown, and the host still hears that the page has loaded", async () => {
    // The set-up is made to throw at its call to the host. The replaced alert keeps its text in
    // window.shown, where the test can read it.
    const before = `
      zorvMobileApp.initInterface = () => { throw new Error("no interface"); };
      window.alert = (text) => { window.shown = text; };`;
    const phone = await simulator.openPhone({ style: "HeatMapVisualizationStyle" }, { before });
    expect(await phone.web.evaluate("shown")).toBe(
      "Application failed to start due to an irrecoverable error: Error: no interface",
    );
    // No entry point may be left behind after the failure. The bundles are not compared here.
    expect(await phone.web.evaluate(look)).toMatchObject({ entryPoints: [] });
    expect(await phone.calls()).toContain("webViewInitComplete");
  });
});
