/** A document with graphs that the server draws, alone and beside their grids, and with maps. */
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { imageLayouts } from "./imageLayouts";
import { pictures } from "./pictures";
import { capitals, population } from "./tables";

/**
 * Builds two documents of graphs and maps from a few base reports that are copied and varied.
 * `unit` and `unframed` set a report in its place, `facts` makes a small grid about capitals, and
 * `layout` wraps units into a page. Selectors, links and windows find each other by keys written
 * as text, so the key of a layout, report or window has to be changed wherever it is named. Most
 * places are fixed numbers, and each layout states a height that has to hold its units.
 */
const WIDTH = 360;
const BLUE = "#2768a2";
const TITLE = {
  ttl: {
    height: "28px",
    font: "bold 13px Roboto, Arial, sans-serif",
    color: "#ffffff",
    "background-color": BLUE,
    padding: "0px 8px",
    "vertical-align": "middle",
  },
  border: `1px solid ${BLUE}`,
  "background-color": "#ffffff",
};

/**
 * The unit takes its key from the report, so a report that is shown twice needs a copy with
 * another key. Look and definition are spread over the defaults, and `ttl: undefined` in both
 * removes the title.
 */
const unit = (t: number, at: Place, report: SampleReport, defn: UnitDefinition = {}, look = {}): AuthoredUnit => ({
  k: report.k,
  t,
  at,
  report,
  look: { ...TITLE, ...look },
  defn: { ttl: report.title, ...defn },
});

/** A visualization that stands in the layout by itself. */
const unframed = (at: Place, report: SampleReport): AuthoredUnit => ({
  k: report.k,
  t: T.QUIBVISUALIZATION,
  at,
  report,
});

const heading = (k: string, at: Place, v: string): AuthoredUnit => ({
  k,
  t: T.TEXTFIELD,
  at,
  look: { font: "bold 16px Roboto, Arial, sans-serif", color: BLUE },
  data: { v },
});

/**
 * The fixed `only` is spread after the shape, so each of these reports is held to the year 2005
 * whatever the caller passes.
 */
const world = (k: string, title: string, shape: Shape): SampleReport => {
  return { k, title, visName: "", table: population, shape: { ...shape, only: ["h2005;year"], merged: true } };
};

/**
 * The base of all the maps here; the others spread it and change the key. `flong` and `flat` name
 * two of the row attributes, so these must stay in `rows`.
 */
export const cityMap: SampleReport = {
  k: "capitals",
  title: "Capitals by the people of their state",
  visName: "AndroidMapStyle",
  table: capitals,
  shape: { rows: ["city", "longitude", "latitude"], metrics: ["people"], totals: ["city"], formCells: true },
  vp: { flong: "longitude", flat: "latitude", mtp: "2", mbs: "32" },
};

/** Each marker fills a window that it opens. */
const selectingMap: SampleReport = {
  ...cityMap,
  k: "places",
  shape: {
    ...cityMap.shape,
    actions: {
      city: { selector: { ck: "L3\u001Eplaces\u001Echoose", ckey: "choose", tks: "city-facts\u001Ecity" } },
    },
  },
};

/** Of what tells about a capital: the longest name has room beside its number. */
const FACTS = 300;

/**
 * Makes a new report with each call, under the same key as the unit. Callers that want another
 * place or title take just the report out of it.
 */
const facts = (k: string, top: number): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [0, top, FACTS, 60],
  report: {
    k,
    title: "City",
    visName: "",
    table: capitals,
    shape: { rows: ["city"], metrics: ["people"], merged: true },
  },
});

/**
 * Its key and that of the grid inside are the two targets that `selectingMap` names, "city" and
 * "city-facts". The height of 88 is 28 for the title and 60 for the grid.
 */
const cityWindow: AuthoredUnit = {
  k: "city",
  t: T.PANELSTACK,
  at: [0, 0, FACTS, 88],
  look: { ttl: TITLE.ttl },
  defn: { ifw: true, ttl: "Capital" },
  units: [{ k: "city-panel", t: T.PANEL, defn: { l: true }, units: [facts("city-facts", 0)] }],
};

/** Each pin opens a layout of its own. */
const leadingMap: SampleReport = {
  ...cityMap,
  k: "leading",
  title: "Capitals and their states",
  vp: { ...cityMap.vp, mtp: "1", mstyl: "pictures/pin.svg", dl: "1", lyt: "L5" },
};

/**
 * The copy below sets `actions` to undefined in a shape of its own, so the report in
 * `imageLayouts` keeps its selector.
 */
const { imagelayout } = imageLayouts;
/** Without the selector, which is that of a document of its own. */
const poor: SampleReport = {
  ...imagelayout,
  title: "Households with little income",
  shape: { ...imagelayout.shape, actions: undefined },
};

/** Of a map in each panel, one is on show; what opens above them lies over it. */
const chosenMap: SampleReport = { ...cityMap, k: "chosen", title: "One map", selectors: [] };
/**
 * Used three times: for the map in the panels, for the unit that shows it, and as the pattern of
 * `filterOfCities`, which takes a key of its own.
 */
const cityChoice: SampleSelector = {
  ...{ k: "choose-city", ckey: "choose-city", title: "Capital", style: SELECTOR_STYLES.PULLDOWN },
  attribute: "city",
  more: { showall: true },
};
// The array belongs to `chosenMap` alone, as it was made together with it. The other map in the
// panels is copied from `cityMap` and gets no selector.
chosenMap.selectors!.push(cityChoice);
/**
 * The help text opens the window by its key, "maps-window", which the last unit bears. The panels
 * take their keys from the reports, "chosen-panel" and "next-panel", so the two maps must differ
 * in theirs.
 */
const panelsWithMaps: AuthoredUnit[] = [
  {
    k: cityChoice.k,
    t: T.SELECTOR,
    at: [8, 8, 200, 60],
    look: { font: "14px Arial", ttl: { height: "20px", font: "14px Arial" } },
    selector: [chosenMap, cityChoice],
  },
  {
    ...heading("maps-help", [230, 32, 120, 24], "Help"),
    defn: { ifw: "maps-window" },
  },
  {
    k: "maps-panels",
    t: T.PANELSTACK,
    at: [8, 76, 344, 420],
    look: TITLE,
    defn: { sw: true, dk: 1, ttlSrc: 0 },
    units: [chosenMap, { ...cityMap, k: "next", title: "Another map" }].map((report) => ({
      k: `${report.k}-panel`,
      t: T.PANEL,
      defn: { ttl: report.title, l: true },
      units: [unframed([0, 0, 344, 370], report)],
    })),
  },
  {
    k: "maps-window",
    t: T.PANELSTACK,
    at: [0, 0, 240, 300],
    look: TITLE,
    defn: { ifw: true, ttl: "Help" },
    units: [
      {
        k: "maps-window-panel",
        t: T.PANEL,
        defn: { l: true },
        units: [heading("maps-text", [12, 12, 216, 24], "Swipe for another map.")],
      },
    ],
  },
];

/**
 * All units go into one part of one section, whose size is the given width and height. The other
 * keys are derived from `k`, such as "L1-body" and "L1-part", and so stay unique as long as the
 * layouts do.
 */
const layout = (k: string, n: string, height: number, units: AuthoredUnit[], width = WIDTH) => ({
  k,
  n,
  width,
  sections: [
    {
      k: `${k}-body`,
      t: T.DETAILS,
      units: [{ k: `${k}-part`, t: T.SUBSECTION, look: { width: `${width}px`, height: `${height}px` }, units }],
    },
  ],
});

/**
 * Where graph and grid share a unit, their heights must fill what the title of 28 leaves: 150 +
 * 122 = 272 of 300. Those that take turns each get the whole room, 172 of 200, or all 200 without
 * a title. "L5" is the layout that `leadingMap` names in `lyt`; it is as wide as `FACTS` and 40 +
 * 60 = 100 high.
 */
export const mapsAndGraphs: AuthoredDocument = {
  title: "Maps and graphs",
  layouts: [
    layout("L1", "Graphs", 952, [
      unit(
        T.GRAPH,
        [8, 8, 344, 200],
        world("graph-people", "People by region", { rows: ["region"], metrics: ["population"] }),
        { eo: 2 },
      ),
      unit(
        T.GRIDGRAPH,
        [8, 220, 344, 300],
        world("both-life", "Years to live", { rows: ["region"], metrics: ["life"] }),
        { gp: 0, ga: 55, eo: 2 },
        {
          gd: { left: "0px", top: "0px", width: "344px", height: "150px" },
          gp: { left: "0px", top: "150px", width: "344px", height: "122px" },
        },
      ),
      unit(
        T.GRIDGRAPH,
        [8, 532, 344, 200],
        world("either-children", "Children per woman", { rows: ["region"], metrics: ["fertility"] }),
        { qsm: 2 },
        {
          gd: { left: "0px", top: "0px", width: "344px", height: "172px" },
          gp: { left: "0px", top: "0px", width: "344px", height: "172px" },
        },
      ),
      unit(
        T.GRIDGRAPH,
        [8, 744, 344, 200],
        world("either-people", "People", { rows: ["region"], metrics: ["population"] }),
        { qsm: 1, ttl: undefined },
        {
          ttl: undefined,
          gd: { left: "0px", top: "0px", width: "344px", height: "200px" },
          gp: { left: "0px", top: "0px", width: "344px", height: "200px" },
        },
      ),
    ]),
    layout("L2", "Maps", 720, [
      unit(T.QUIBVISUALIZATION, [8, 8, 344, 300], poor),
      unit(T.QUIBVISUALIZATION, [8, 320, 344, 380], cityMap),
    ]),
    layout("L3", "Pictures", 604, [
      heading("pictures-title", [12, 8, 336, 24], "Without frames: pictures and places"),
      unframed([8, 40, 344, 240], pictures),
      unframed([8, 292, 344, 300], selectingMap),
      cityWindow,
    ]),
    layout("L4", "Capitals", 604, [unit(T.QUIBVISUALIZATION, [8, 8, 344, 588], leadingMap)]),
    {
      ...layout(
        "L5",
        "Capital",
        100,
        [heading("capital-title", [8, 8, 200, 24], "A capital"), facts("capital", 40)],
        FACTS,
      ),
      height: 100,
      defn: { iw: true },
    },
  ],
};

/** A marker chooses for one list, while the filters of the other one wait. */
const filterOfCities: SampleSelector = { ...cityChoice, k: "filter-city", ckey: "filter-city" };
/**
 * Just the report of the grid is used, and it is placed again below under another title. That copy
 * keeps the key and the selectors, so the filter, which targets the key, still finds it.
 */
const filteredCities = facts("filtered-cities", 0).report!;
filteredCities.selectors = [filterOfCities];
/**
 * The marker names layout "L2" and the grid "marked-city" in its selector, so both keys must stay
 * as they are here and in the document below. The targets are added to a copy of the filter, for
 * its unit alone.
 */
const besideFilters: AuthoredUnit[] = [
  {
    ...{ k: "city-filters", t: T.PANELSTACK, at: [8, 8, 344, 140], look: TITLE },
    defn: { ifp: true, cas: false, ttl: "Filters" },
    units: [
      {
        ...{ k: "city-filters-panel", t: T.PANEL, defn: { l: true } },
        units: [
          {
            ...{ k: filterOfCities.k, t: T.SELECTOR, at: [0, 0, 330, 60] },
            look: { font: "14px Arial", ttl: { height: "20px", font: "14px Arial" } },
            selector: [filteredCities, { ...filterOfCities, targets: [filteredCities.k] }],
          },
        ],
      },
    ],
  },
  unit(T.GRID, [8, 156, 344, 111], { ...filteredCities, title: "Filtered capitals" }),
  unit(T.QUIBVISUALIZATION, [8, 275, 344, 235], {
    ...cityMap,
    k: "marked",
    title: "Tap a capital",
    shape: {
      ...cityMap.shape,
      actions: { city: { selector: { ck: "L2\u001Emarked\u001Emark", ckey: "mark", tks: "marked-city" } } },
    },
  }),
  unit(T.GRID, [8, 518, 344, 78], { ...facts("marked-city", 0).report!, title: "What was tapped" }),
];

/**
 * The panels end at 76 + 420 = 496 and the last list at 518 + 78 = 596; with a margin of 8 this
 * gives the heights 504 and 604.
 */
export const mapsInPanels: AuthoredDocument = {
  title: "Maps in panels",
  layouts: [layout("L1", "Maps", 504, panelsWithMaps), layout("L2", "Beside filters", 604, besideFilters)],
};
