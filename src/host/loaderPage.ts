/**
 * The loader page's script: finds the bundle that serves the host's visualization style, loads it and sets the page
 * up. It runs before the framework is there and reaches the bundle's classes by name.
 */
import { mobileApp, mobileTransport } from "../core/bridges";
import { nearestDensity, PLAIN_DENSITY, plainPixel, remFor } from "../core/density";
import { page } from "./page";

const pageStart = Date.now();

/** The folder beside the page's own that holds the bundles and the framework's style sheets. */
const SCRIPTS = "../js/";
const STYLES = `${SCRIPTS}quib/css/android/`;
/** Stands for the current project when the host names none. */
const NO_PROJECT = "73FA45104F5EED0B9AA717F19698067A";
const GRID_STYLE = "InteractiveGridAjaxVisualizationStyle";

page.isDebugging = page.isUsingMockupData || page.isUsingDebugBundle;

const app = mobileApp();
if (app) page.getLocaleString = (key, defaultText) => String(app.getLocaleString(key, defaultText) ?? defaultText);
else console.log("warning: zorvMobileApp is not defined.");

page.zorvConfig = {
  taskURL: "taskProc",
  thousandsSep: ",",
  decimalSep: ".",
  listSep: ",",
  jsLibs: SCRIPTS,
  onMobileDevice: true,
  zorvDescs: { descriptors: {} },
};

page.VIS_LIST = Object.assign(Object.create(null), {
  AndroidImageMapStyle: { s: "ImageMapVisualizationDataStyle", c: "AndroidVisMap", bn: "imagelayout" },
  MicroChartsVisualizationStyle: { s: "MicroChartVisualizationDataStyle", c: "VisMicroChart", bn: "microchart" },
  TimeSeriesAjaxVisualizationStyle: {
    s: "TimeSeriesVisualizationDataStyle",
    c: "AndroidVisTimeSeries",
    dc: "DocVisTimeSeries",
    bn: "timeseries",
  },
  HeatMapVisualizationStyle: { s: "HeatMapVisualizationDataStyle", c: "VisHeatMap", bn: "heatmap" },
  [GRID_STYLE]: {
    s: "InteractiveGridDataStyle",
    c: "AndroidInteractiveGridXtab",
    dc: "DocInteractiveGridXtab",
    m: "DocXtabModel",
    bn: "interactivegrid",
  },
});

function getVisName(): string {
  return mobileApp()?.getVisualizationStyle?.() || page.widgetConfiguration?.model?.visName || "";
}

function getBundleName(): string {
  return page.VIS_LIST[getVisName()]?.bn ?? "";
}

/** Adds a classic script element: the page's load event waits for it, and so does the host. */
function loadScriptFile(source: string, callback?: (this: any, event: Event) => void, scope: unknown = page): void {
  const script = document.createElement("script");
  script.src = source;
  if (callback) script.onload = (event) => callback.call(scope, event);
  document.head.append(script);
}

/**
 * Asks for a page in the dots of the screen; answers false when it stays one in plain pixels. The page's head asks in a way
 * that only old web views know; those of today heed the scale, if the phone app allows a wide viewport.
 */
function getDots(): boolean {
  const viewport = document.querySelector<HTMLMetaElement>("meta[name=viewport]");
  if (innerWidth > screen.width || devicePixelRatio === 1 || !viewport) return true;
  const { content } = viewport;
  viewport.content = content.replace(/initial-scale=[\d.]+/, `initial-scale=${1 / devicePixelRatio}`);
  // The width first: asking for it gives the page its scale. A web view without a size has none yet.
  if (!innerWidth || visualViewport!.scale !== 1) return true;
  // The page has become as wide, but people see a part of it only.
  viewport.content = content;
  return false;
}

/** The grid's page is laid out in the dots of the screen, where it can be. */
function layOutInDots(): void {
  // Rules for small screens ask for the size of this container: those for media don't know the page's rem.
  document.body.style.container = "page / size";
  const dpi = (getDots() && mobileApp()?.getDeviceDPI?.()) || PLAIN_DENSITY;
  document.documentElement.style.cssText = `font-size: ${remFor(dpi)}px; --zoom: ${dpi / PLAIN_DENSITY}`;
}

function loadBundle(): void {
  const bundle = getBundleName();
  if (!bundle) return;
  if (getVisName() === GRID_STYLE) layOutInDots();
  const debug = page.isUsingDebugBundle ? "-debug" : "";
  const name = `quib-widgets-${bundle}${debug}${page.isUsingMinifiedBundle ? "" : "-noMinify"}`;
  loadScriptFile(`${SCRIPTS}bundles/${name}.js`, () => {
    console.log(`bundle name: ${name}`);
    setupWidgetLoader();
    if (page.isUsingMockupData) page.loadModelAndRenderWidget?.();
  });
}

/** A new object of a class below the framework's root. */
function create(name: string, properties?: object): any {
  const Found = page.zorvquib.walk(name, page.zorvquib);
  if (Found) return new Found(properties);
  throw new Error(`The bundle has no class ${name}`);
}

function createApplication(): void {
  const zorvApp = create("android.AndroidApp", {
    id: "mobileApp",
    deviceType: 4,
    placeholder: "mainApp",
    name: "zorvWeb",
    isNativeAndroid: true,
    pageName: "androidApp",
    localeId: "1033",
    displayLocaleId: "1033",
    jsRoot: SCRIPTS,
    jsQuibRoot: `${SCRIPTS}quib/js/source/`,
    _currentProjId: mobileApp()?.getCurrentProjectId?.() || NO_PROJECT,
  });
  page.zorvApp = zorvApp;
  const bundle = getBundleName();
  if (bundle === "imagelayout" || bundle === "interactivegrid") {
    zorvApp.serverProxy = create("MobileServerProxy", { transport: page.zorvquib.android.AndroidServerTransport });
    zorvApp.useBinaryFormat = true;
  }
  if (bundle === "interactivegrid") {
    zorvApp.viewFactory = create("android.large.factories.ViewFactory");
    zorvApp.controllerFactory = create("android.large.factories.ControllerFactory");
    zorvApp.modelFactory = create("android.factories.ModelFactory");
  }
}

function addStyleSheets(): void {
  const density = nearestDensity(PLAIN_DENSITY * plainPixel());
  for (const name of ["all", "tablet"]) {
    const sheet = document.createElement("link");
    sheet.rel = "stylesheet";
    sheet.href = `${STYLES}${name}-${density}.css`;
    document.head.append(sheet);
    console.log(`css file: ${STYLES}${name}-${density}.css`);
  }
}

function setupWidgetLoader(): void {
  try {
    createApplication();
    mobileApp()?.initInterface?.();
    addStyleSheets();
    Object.assign(page, page.zorvquib.widgetLoader);
  } catch (error) {
    const text = `Application failed to start due to an irrecoverable error: ${error}`;
    const stack = (error as Error)?.stack;
    console.error(text, stack);
    if (page.isDebugging) console.error(stack);
    alert(text);
  }
  console.log(`page load time: ${Date.now() - pageStart}`);
}

page.onPageload = () => mobileTransport()?.webViewInitComplete();

/** Renders the data of the script "heatmapMockup" without asking the host for any. */
function loadMockup(): void {
  const nothing = () => {};
  (page as any).zorvMobileTransport = {
    beforeRenderStart: nothing,
    onRenderComplete: nothing,
    webViewInitComplete: nothing,
    handleDrill: nothing,
  };
  loadScriptFile("heatmapMockup.js", () => {
    const { dataJSON, defnJSON } = page as any;
    page.widgetConfiguration = {
      model: dataJSON,
      defn: defnJSON.defn.layouts[0],
      docDef: defnJSON.defn,
      controller: { view: { model: {} } },
      isReport: false,
      layoutStyles: "body { background: #808080; }",
    };
    Object.assign(document.body.style, { width: "800px", height: "600px" });
    loadBundle();
  });
}

if (page.isUsingMockupData) loadMockup();
else loadBundle();
