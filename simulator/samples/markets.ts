/**
 * What a sales representative takes along: one region above charts of every kind, in panels and side by side; charts that
 * choose for others; and selectors that leave out what they name.
 */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { METRICS, type Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { newLayout, TITLE } from "./forms";
import { imageLayouts } from "./imageLayouts";
import { population } from "./tables";

/**
 * Builds seven layouts in which charts are filtered, stand in panels, choose for other lists or
 * open windows. `newReport` makes the reports and `unit` sets them in place; `newCharts` makes one
 * of each kind, for panels and for places side by side. Units keep a reference to their report,
 * and `selectorUnit` relies on it: it adds the selector to the report after the unit has been
 * made. Targets are named by keys, and the keys of the layouts are repeated in the selectors.
 */
const FONT = "14px Arial";
const LOOK = { ...TITLE, "background-color": "#ffffff" };
/** Pixels between the units, and those of all but the margins. */
const GAP = 8;
/**
 * The margins of 8 on both sides bring this to 360.
 */
const WIDTH = 344;
const LATEST = ["h2005;year"];
const byCountry: Shape = { rows: ["country"], metrics: ["population"], only: LATEST };
/**
 * Differs from `byCountry` in its rows alone, and shares the metrics and the limit to one year.
 */
const byRegion: Shape = { ...byCountry, rows: ["region"] };

/**
 * Without a style name the report is a plain grid or graph with merged cells; with one it gets
 * `formCells` and its properties. The given shape comes last and can override either. Spreading
 * the empty name adds nothing.
 */
const newReport = (k: string, title: string, shape: Shape, visName = "", vp = {}): SampleReport => ({
  ...{ k, title, visName, table: population },
  shape: visName ? { formCells: true, ...shape } : { merged: true, ...shape },
  ...(visName && { vp }),
});
const heatMap = (k: string, title: string, shape: Shape) => newReport(k, title, shape, "HeatMapVisualizationStyle");
/**
 * Each caller gives rows of places that end with the year, so that a place has a series to draw.
 */
const microChart = (k: string, title: string, shape: Shape) =>
  newReport(k, title, shape, "MicroChartsVisualizationStyle", { ct: "1", lh: "Since 1955", lsh: "false" });

/**
 * Holds the report itself, not a copy. What is added to the report later, such as a selector,
 * therefore reaches the unit too.
 */
const unit = (t: number, report: SampleReport, at: Place, defn: UnitDefinition = {}, look = {}): AuthoredUnit => ({
  ...{ k: report.k, t, at, report },
  look: { ...LOOK, ...look },
  defn: { ttl: report.title, ...defn },
});

/** A selector that filters these reports, and stands beside the first of them. */
function selectorUnit(selector: SampleSelector, reports: SampleReport[], at: Place): AuthoredUnit {
  // Each report gets a new array with the selector at its end, so those added before remain and no
  // two reports share an array through this.
  for (const report of reports) report.selectors = [...(report.selectors ?? []), selector];
  const look = { font: FONT, ttl: { height: "20px", font: FONT } };
  // The first report stands for all of them, so the list must not be empty.
  return { k: selector.k, t: T.SELECTOR, at, look, selector: [reports[0]!, selector] };
}
/**
 * `more` is spread after `showall`, so a caller can turn that off.
 */
const newSelector = (k: string, title: string, style: number, attribute: string, more = {}): SampleSelector => ({
  ...{ k, ckey: k, title, style, attribute },
  more: { showall: true, ...more },
});

/** A chart of each kind: their units, of that size. */
function newCharts(prefix: string, width: number, height: number): AuthoredUnit[] {
  // The prefix keeps the keys apart when the same kinds are made again: "panel-map", "inner-map"
  // and "beside-map".
  const key = (name: string) => `${prefix}-${name}`;
  const at: Place = [0, 0, width, height];
  // Grid and graph each take half of what the title leaves: with a height of 400, (400 - 28) / 2 =
  // 186, and the graph begins where the grid ends.
  const part = (top: string) => ({ left: "0px", top, width: `${width}px`, height: `${(height - 28) / 2}px` });
  const parts = { gd: part("0px"), gp: part(`${(height - 28) / 2}px`) };
  // The empty `only` lifts the limit to one year that `byCountry` has, since a line through time
  // needs all of them.
  const years = { metrics: ["population"], only: [] };
  const lines = { ...years, rows: ["year"], columns: ["country", METRICS] };
  return [
    unit(
      T.QUIBVISUALIZATION,
      heatMap(key("map"), "Large and small", { ...byCountry, metrics: ["population", "life"] }),
      at,
    ),
    unit(T.GRAPH, newReport(key("graph"), "The largest", byCountry), at),
    unit(
      T.GRIDGRAPH,
      newReport(key("both"), "Years to live", { ...byCountry, metrics: ["life"] }),
      at,
      { gp: 0, ga: 50 },
      parts,
    ),
    unit(T.GRID, newReport(key("grid"), "All countries", byCountry), at),
    unit(T.QUIBVISUALIZATION, microChart(key("rows"), "One by one", { ...years, rows: ["country", "year"] }), at),
    unit(T.QUIBVISUALIZATION, newReport(key("lines"), "Year by year", lines, "TimeSeriesAjaxVisualizationStyle"), at),
  ];
}
/**
 * Skips units without a report and returns the same report objects that the units hold, which
 * `selectorUnit` then changes.
 */
const reportsOf = (units: AuthoredUnit[]) => units.flatMap(({ report }) => report ?? []);

/** Names the region, and leads to its countries. */
function describeRegion({ choices }: Shape): object {
  // Looks at the first chosen element alone. With nothing chosen there is no id, and the link
  // leads to the report of all countries.
  const [id] = choices?.["region"]?.elements ?? [];
  if (!id) return { v: "See all countries", url: "zorvWeb?evt=4001&reportID=plain" };
  // An id such as "hEurope;region" becomes "hEurope:region" in the answer. The whole XML is
  // encoded, because its brackets, quotes and equals signs would break the address.
  const answer = encodeURIComponent(`<pa><e ei="${id.replace(";", ":")}"/></pa>`);
  // Cuts off the leading letter and all from the semicolon on, which leaves "Europe".
  const name = id.slice(1, id.indexOf(";"));
  return { v: `See the countries of ${name}`, url: `zorvWeb?evt=4001&reportID=prompted&promptsAnswerXML=${answer}` };
}

/** Each chart in a panel. Half of them come with the document, the others when they show. */
const panelStack = (k: string, at: Place, charts: AuthoredUnit[], more: AuthoredUnit[] = []): AuthoredUnit => ({
  ...{ k, t: T.PANELSTACK, at, look: LOOK },
  defn: { sw: true, dk: 1, ttlSrc: 0 },
  units: [...charts, ...more].map((chart, index) => {
    const { look, defn } = chart;
    // The title moves from the chart to its panel, so it is cleared in both look and definition;
    // otherwise it would stand there twice. The chart is copied, but its report stays the same
    // object.
    const inside = { ...chart, look: { ...look, ttl: undefined, border: "" }, defn: { ...defn, ttl: undefined } };
    return { k: `${chart.k}-panel`, t: T.PANEL, defn: { ttl: defn!["ttl"], l: index % 2 === 0 }, units: [inside] };
  }),
});

function inPanels(): AuthoredUnit[] {
  const charts = newCharts("panel", WIDTH, 400);
  // Two of the six kinds are enough inside. Their height of 340 is that of the inner stack, 368,
  // without the title of 28.
  const inner = newCharts("inner", WIDTH - 2 * GAP, 340).filter(({ t }) => t === T.GRID || t === T.GRIDGRAPH);
  const stack = panelStack("inner-panels", [GAP, GAP, WIDTH - 2 * GAP, 368], inner);
  // Includes the reports of the inner panels, so both selectors filter them as well.
  const reports = reportsOf([...charts, ...inner]);
  // One of them targets the panels as a whole, the other each chart.
  const region = { ...newSelector("region", "Region", STYLE.PULLDOWN, "region"), targets: ["panels"] };
  const country = newSelector("country", "Country", STYLE.PULLDOWN, "country", { multi: true });
  // Refers to the region selector itself, so the choice of a region can narrow the countries
  // offered.
  country.narrowedBy = [region];
  // The region selector targets "panels", the key of the stack that comes last. The inner stack
  // has no title, so it gets one here, from which `panelStack` names its panel.
  return [
    selectorUnit(region, reports, [GAP, GAP, 168, 60]),
    selectorUnit(country, reports, [184, GAP, 168, 60]),
    {
      k: "about-region",
      t: T.TEXTFIELD,
      at: [GAP, 76, WIDTH, 20],
      look: { font: FONT, color: "#2768a2", "text-decoration": "underline" },
      follows: [charts[0]!.report!, describeRegion],
    },
    panelStack("panels", [GAP, 104, WIDTH, 428], charts, [{ ...stack, defn: { ...stack.defn, ttl: "Panels" } }]),
  ];
}

function sideBySide(): AuthoredUnit[] {
  const [width, height] = [168, 200];
  const charts = newCharts("beside", width, height);
  const region = newSelector("region-beside", "Region", STYLE.BUTTON, "region", { horiz: true });
  // Two in each line: the sixth, at 5, has its left edge at 8 + 176 = 184 and its top at 76 + 2 *
  // 208 = 492, so it ends at 692.
  const place = (at: number): Place => [
    GAP + (at % 2) * (width + GAP),
    76 + Math.floor(at / 2) * (height + GAP),
    width,
    height,
  ];
  return [
    selectorUnit(region, reportsOf(charts), [GAP, GAP, WIDTH, 60]),
    ...charts.map((chart, at) => ({ ...chart, at: place(at) })),
  ];
}

/**
 * The attribute must be among those of the chart, while the shape is that of the grid which shows
 * the choice.
 */
type Chooser = [t: number, chart: SampleReport, attribute: string, shape: Shape];

/** The chart's attribute chooses for a grid beside it. */
function choosing([t, chart, attribute, shape]: Chooser, top: number, layout = "L3"): AuthoredUnit[] {
  const target = newReport(`${chart.k}-target`, "What it chose", shape);
  const ckey = `${chart.k}-choice`;
  // `ck` joins the keys of layout, chart and choice with U+001E, so `layout` must be the key of
  // the layout that will hold the chart.
  const selector = { ck: [layout, chart.k, ckey].join("\u001E"), ckey, tks: target.k, all: true };
  // The new `actions` replace any that the chart had, and the copy leaves the chart that was
  // passed in unchanged.
  const report: SampleReport = { ...chart, shape: { ...chart.shape, actions: { [attribute]: { selector } } } };
  // The grid takes over the table of the chart, as `newReport` gives it that of the population,
  // which has no states for the first chooser.
  return [
    unit(t, { ...report, table: chart.table }, [GAP, top, WIDTH, 220]),
    unit(T.GRID, { ...target, table: chart.table }, [GAP, top + 228, WIDTH, 110]),
  ];
}

/** What it chooses opens in a window as well, and one element is always chosen. */
function openingWindow([t, chart, attribute, shape]: Chooser, top: number): AuthoredUnit[] {
  // The same charts also stand in L3, so their keys get a prefix here.
  const k = `opening-${chart.k}`;
  const [opener, list] = choosing([t, { ...chart, k }, attribute, shape], top, "L5") as [AuthoredUnit, AuthoredUnit];
  // A copy of the list with its own key, because list and window stand in the same layout.
  const inside = { ...list.report!, k: `${k}-inside` };
  const window = `${k}-window`;
  const { selector } = opener.report!.shape.actions![attribute]!;
  // Changes the selector that the report of the opener already holds. Its target was the list
  // alone; now the window and the grid inside follow it.
  Object.assign(selector!, { tks: [list.k, window, inside.k].join("\u001E"), all: false });
  const panel = { k: `${k}-panel`, t: T.PANEL, defn: { l: true }, units: [unit(T.GRID, inside, [0, 0, 300, 300])] };
  return [
    opener,
    list,
    {
      k: window,
      t: T.PANELSTACK,
      at: [0, 0, 300, 330],
      look: LOOK,
      defn: { ifw: true, ttl: "Chosen" },
      units: [panel],
    },
  ];
}

const areas: SampleReport = { ...imageLayouts.imagelayout, k: "areas", title: "States" };
/**
 * A function, so that each layout gets reports of its own. `areas` is the one they share, and it
 * is copied in `choosing`.
 */
const choosers = (): Chooser[] => [
  [T.QUIBVISUALIZATION, areas, "state", { rows: ["state"], metrics: ["total"], only: ["h0;group"] }],
  [T.QUIBVISUALIZATION, heatMap("regions-map", "Regions", byRegion), "region", byCountry],
  [
    T.QUIBVISUALIZATION,
    microChart("regions-rows", "Regions", { rows: ["region", "year"], metrics: ["population"] }),
    "region",
    byCountry,
  ],
  [T.GRAPH, newReport("regions-graph", "Regions", byRegion), "region", byCountry],
  [
    T.QUIBVISUALIZATION,
    newReport(
      "regions-lines",
      "Regions",
      { rows: ["year"], columns: ["region", METRICS], metrics: ["population"] },
      "TimeSeriesAjaxVisualizationStyle",
    ),
    "region",
    byCountry,
  ],
];
/**
 * A chart, its list and the gaps take 220 + 8 + 110 + 16 = 354, so five of them end at 8 + 5 * 354
 * = 1778, the height of both layouts.
 */
const oneBelowTheOther = (write: (chooser: Chooser, top: number) => AuthoredUnit[]): AuthoredUnit[] =>
  choosers().flatMap((chooser, at) => write(chooser, GAP + at * 354));

/** Regions and countries, whatever draws them, open the same window. */
function sharingWindow(): AuthoredUnit[] {
  const inside = newReport("shared-list", "What was chosen", byCountry);
  const panel = { k: "shared-panel", t: T.PANEL, defn: { l: true }, units: [unit(T.GRID, inside, [0, 0, 300, 300])] };
  // Region and country get a choice of their own but the same targets: the window and the list in
  // it. The report's key is part of each `ckey`, which keeps the three reports apart.
  const newActions = (k: string) =>
    Object.fromEntries(
      ["region", "country"].map((attribute) => {
        const ckey = `${k}-${attribute}`;
        const ck = ["L7", k, ckey].join("\u001E");
        return [attribute, { selector: { ck, ckey, tks: ["shared-window", inside.k].join("\u001E"), all: true } }];
      }),
    );
  const both: Shape = { ...byCountry, rows: ["region", "country"] };
  const reports = [
    newReport("shared-grid", "Regions and countries", both),
    microChart("shared-rows", "One by one", { ...both, rows: ["region", "country", "year"], only: [] }),
    heatMap("shared-map", "Regions", byRegion),
  ];
  const units = reports.map((report, at) => {
    const shape = { ...report.shape, actions: newActions(report.k) };
    // Tells by the style name how to draw the report, as the grid is the one without any.
    return unit(report.visName ? T.QUIBVISUALIZATION : T.GRID, { ...report, shape }, [GAP, GAP + at * 228, WIDTH, 220]);
  });
  const look = { k: "shared-window", t: T.PANELSTACK, at: [0, 0, 300, 330] as Place, look: LOOK };
  return [...units, { ...look, defn: { ifw: true, ttl: "Chosen" }, units: [panel] }];
}

/** What is chosen here is left out below. */
function leavingOut(): AuthoredUnit[] {
  // Made first, because the selectors below are added to its report, though it comes last in the
  // layout.
  const list = unit(T.GRID, newReport("left", "What is left", { ...byCountry, rows: ["region", "country"] }), [
    GAP,
    620,
    WIDTH,
    300,
  ]);
  const several = { multi: true };
  const sketches: [title: string, style: number, at: Place, more?: UnitDefinition][] = [
    ["Without one", STYLE.PULLDOWN, [GAP, GAP, 168, 60]],
    ["Without some", STYLE.PULLDOWN, [184, GAP, 168, 60], several],
    ["List", STYLE.LIST, [GAP, 76, 168, 190], several],
    ["Boxes", STYLE.CHECKBOX, [184, 76, 168, 190], several],
    ["Links", STYLE.LINK, [GAP, 274, 168, 190]],
    ["Radio buttons", STYLE.RADIO, [184, 274, 168, 190]],
    ["Buttons", STYLE.BUTTON, [GAP, 472, WIDTH, 60], { ...several, horiz: true }],
    ["Range", STYLE.SCROLLER, [GAP, 540, WIDTH, 72], several],
  ];
  const selectors = sketches.map(([title, style, at, more]) => {
    // All eight filter the same attribute of one list. With `include: false` they name what to
    // leave out. The key comes from the title, so the titles must differ.
    const selector = newSelector(`no-${title}`, title, style, "region", { include: false, ...more });
    return selectorUnit(selector, [list.report!], at);
  });
  return [...selectors, list];
}

/** Buttons, and below them the panels that they choose. The first of these comes with the document. */
function chosenByButtons(
  k: string,
  [left, top, width, height]: Place,
  panels: [name: string, units: AuthoredUnit[]][],
) {
  // The value of each button is the key of the panel it shows, as in "places-0", so both are taken
  // from here.
  const elms = panels.map(([n], at) => ({ v: `${k}-${at}`, n }));
  const defn = { ct: 3, style: STYLE.BUTTON, horiz: true, ckey: `${k}-buttons`, tks: k };
  const below: Place = [left, top + 44, width, height - 44];
  // Buttons and gap take 44 from the height, which leaves 474 of 518 for the panels. `satisfies`
  // checks the units and keeps their exact type.
  return [
    { k: `${k}-buttons`, t: T.SELECTOR, at: [left, top, width, 36], look: { font: FONT }, defn, data: { elms } },
    {
      ...{ k, t: T.PANELSTACK, at: below, look: { "background-color": "#ffffff" } },
      units: panels.map(([ttl, units], at) => ({ k: elms[at]!.v, t: T.PANEL, defn: { ttl, l: !at }, units })),
    },
  ] satisfies AuthoredUnit[];
}

/** Who has chosen one kind of place chooses there what to know of it. */
function panelsInPanels(): AuthoredUnit[] {
  const kinds: [name: string, shape: Shape][] = [
    ["Regions", byRegion],
    ["Countries", byCountry],
  ];
  const figures: [name: string, metric: string][] = [
    ["People", "population"],
    ["Years to live", "life"],
  ];
  // The outer panels hold a set of buttons and panels each, made by the same function. The inner
  // keys, such as "figures-of-regions" and "regions-population", contain the name of the outer
  // panel, so the two sets do not clash.
  const panels = kinds.map(([name, shape]): [string, AuthoredUnit[]] => {
    const lists = figures.map(([title, metric]): [string, AuthoredUnit[]] => {
      const report = newReport(`${name}-${metric}`.toLowerCase(), title, { ...shape, metrics: [metric] });
      return [title, [unit(T.GRID, report, [0, 0, WIDTH - 2, 428])]];
    });
    return [name, chosenByButtons(`figures-of-${name}`.toLowerCase(), [0, 0, WIDTH, 474], lists)];
  });
  return chosenByButtons("places", [GAP, GAP, WIDTH, 518], panels);
}

/**
 * "L3", "L5" and "L7" are repeated in the selectors of their charts, so moving a layout to another
 * key means changing it there too.
 */
export const markets: AuthoredDocument = {
  title: "Markets",
  layouts: [
    newLayout("L1", "In panels", inPanels(), 540),
    newLayout("L2", "Side by side", sideBySide(), 708),
    newLayout("L3", "Charts that choose", oneBelowTheOther(choosing), 1778),
    newLayout("L4", "Left out", leavingOut(), 930),
    newLayout("L5", "Charts that open windows", oneBelowTheOther(openingWindow), 1778),
    newLayout("L6", "Panels in panels", panelsInPanels(), 540),
    newLayout("L7", "One window for all", sharingWindow(), 700),
  ],
};
