/** Documents with layouts, panels, selectors and links, as the app opens them. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { accident } from "./accident";
import { deliveries } from "./deliveries";
import { everyField } from "./everyField";
import { everyYear } from "./everyYear";
import { filmDocuments } from "./films";
import { filteredCharts } from "./filteredCharts";
import { floorByFloor } from "./floorByFloor";
import { chosenHalls, filteredDeliveries, growingFilters, hallsOnOnePage } from "./goodsFilters";
import { grids, layout } from "./grids";
import { heatMaps } from "./heatMaps";
import { imageLayouts } from "./imageLayouts";
import { letters } from "./letters";
import { listKinds } from "./listKinds";
import { longUnits } from "./longUnits";
import { machineCheck } from "./machineCheck";
import { mapsAndGraphs, mapsInPanels } from "./maps";
import { markets } from "./markets";
import { microCharts } from "./microCharts";
import { afterSubmit, bothSides, movingRows } from "./movingRows";
import { nightShift } from "./nightShift";
import { photoDocument } from "./photos";
import { recyclingYard } from "./recyclingYard";
import { schoolClass } from "./schoolClass";
import { shifts } from "./shifts";
import { shopOrders } from "./shopOrders";
import { inspection, scanning, stockDocument, stockForms, stockPanels } from "./stocktaking";
import { supplierDelays, supplierGroups, supplierOrders, suppliers, supplierTasks } from "./suppliers";
import { supplierVisits } from "./supplierVisits";
import { supplierWindows } from "./supplierWindows";
import { population } from "./tables";
import { timeSeries } from "./timeSeries";
import { twoCountries } from "./twoCountries";
import { warehouse } from "./warehouse";
import { yardChoices } from "./yardChoices";

const WIDTH = 360;
const BLUE = "#2768a2";
const FONT = "Roboto, Arial, sans-serif";

const text = (k: string, at: Place, v: string, look: object = {}, defn: object = {}): AuthoredUnit => ({
  k,
  t: T.TEXTFIELD,
  at,
  look: { font: `14px ${FONT}`, color: "#25303b", ...look },
  defn,
  data: { v },
});

const box = (k: string, at: Place, look: object): AuthoredUnit => ({ k, t: T.RECTANGLE, at, look });

/** A part of a layout with its units; `height` is that of the whole part. */
const part = (k: string, t: number, height: number, units: AuthoredUnit[], look = {}, defn = {}): AuthoredUnit => ({
  k,
  t,
  defn,
  units: [{ k: `${k}-1`, t: T.SUBSECTION, look: { width: `${WIDTH}px`, height: `${height}px`, ...look }, units }],
});

const grid = (k: string, at: Place, shape: Shape, defn: object = {}, look: object = {}): AuthoredUnit => ({
  k,
  t: T.GRID,
  at,
  look,
  defn,
  report: { k, title: k, visName: "", table: population, shape: { ...shape, merged: true } } satisfies SampleReport,
});

const titled = (ttl: string) => ({ ttl });
const WRAPPED = { "white-space": "normal" };
const LINK = { color: BLUE, "text-decoration": "underline" };
const TITLE = {
  ttl: {
    height: "28px",
    font: `bold 13px ${FONT}`,
    color: "#ffffff",
    "background-color": BLUE,
    padding: "0px 8px",
    "vertical-align": "middle",
  },
  border: `1px solid ${BLUE}`,
  "background-color": "#ffffff",
};

const LATEST = ["h2005;year"];
const latest = population.rows.filter(({ year }) => year === 2005);
const sum = (name: string) => latest.reduce((total, row) => total + row[name], 0);
const average = (name: string, digits: number) => (sum(name) / latest.length).toFixed(digits);

const figure = (k: string, left: number, value: string, name: string): AuthoredUnit[] => [
  box(`${k}-box`, [left, 84, 104, 72], { "background-color": "#ffffff", border: "1px solid #cfd7de", fx: { ds: 2 } }),
  text(`${k}-value`, [left, 92, 104, 32], value, { font: `bold 22px ${FONT}`, color: BLUE, "text-align": "center" }),
  text(`${k}-name`, [left, 126, 104, 20], name, { font: `12px ${FONT}`, color: "#66737f", "text-align": "center" }),
];

const figures = (k: string): AuthoredUnit[] => [
  ...figure(`${k}-people`, 12, `${(sum("pop") / 1e9).toFixed(1)} bn`, "people"),
  ...figure(`${k}-age`, 128, average("life_expect", 0), "years to live"),
  ...figure(`${k}-children`, 244, average("fertility", 1), "children a woman"),
];

const explained = [
  ["Population", "Everybody who lives in the country in the middle of the year."],
  ["Life expectancy", "The years that a child born then would live if nothing changed."],
  ["Children per woman", "As many as a woman would have if she lived through that year at every age."],
] as const;

/** Says what the figures mean and where they come from. */
const about: AuthoredUnit = {
  k: "about",
  t: T.PANELSTACK,
  at: [0, 0, 280, 372],
  look: TITLE,
  defn: { ifw: true, ttl: "About the figures" },
  units: [
    {
      k: "about-panel",
      t: T.PANEL,
      defn: { l: true },
      units: [
        text(
          "about-text",
          [12, 12, 250, 54],
          `All figures are those of ${latest.length} countries between 1955 and 2005.`,
          WRAPPED,
        ),
        ...explained.flatMap(([name, meaning], index) => [
          text(`about-name-${index}`, [12, 66 + index * 80, 250, 20], name, { font: `bold 14px ${FONT}`, color: BLUE }),
          text(`about-meaning-${index}`, [12, 86 + index * 80, 250, 56], meaning, WRAPPED),
        ]),
        text("about-all", [12, 308, 250, 24], "See all figures", LINK, { url: "zorvWeb?evt=4001&reportID=plain" }),
        text("about-glance", [12, 336, 250, 24], "See them at a glance", LINK, {
          url: "zorvWeb?evt=3140&documentID=glance",
        }),
      ],
    },
  ],
};

const overview: AuthoredUnit[] = [
  part(
    "head",
    T.PAGEHEADER,
    44,
    [text("title", [12, 10, 300, 24], "The world in figures", { font: `bold 18px ${FONT}`, color: "#ffffff" })],
    { "background-color": BLUE },
    { dk: -1 },
  ),
  part(
    "body",
    T.DETAILS,
    764,
    [
      text("intro", [12, 12, 336, 56], "Where people live, how old they grow and how many children they have.", {
        font: `16px ${FONT}`,
        "white-space": "normal",
      }),
      ...figures("overview"),
      {
        k: "choose-view",
        t: T.SELECTOR,
        at: [12, 172, 336, 36],
        look: { font: `14px ${FONT}` },
        defn: { ct: 3, style: SELECTOR_STYLES.BUTTON, horiz: true, ckey: "choose-view", tks: "views" },
        data: {
          elms: [
            { v: "view-people", n: "How many" },
            { v: "view-age", n: "How old" },
          ],
        },
      },
      {
        k: "views",
        t: T.PANELSTACK,
        at: [12, 220, 336, 214],
        look: TITLE,
        defn: { sw: true, dk: 1, ttlSrc: 0 },
        units: [
          {
            k: "view-people",
            t: T.PANEL,
            defn: { ttl: "Population", l: true },
            units: [grid("grid-people", [0, 0, 336, 186], { rows: ["region"], metrics: ["population"], only: LATEST })],
          },
          {
            k: "view-age",
            t: T.PANEL,
            defn: { ttl: "Life expectancy" },
            units: [grid("grid-age", [0, 0, 336, 186], { rows: ["region"], metrics: ["life"], only: LATEST })],
          },
        ],
      },
      grid(
        "grid-both",
        [12, 450, 336, 190],
        {
          rows: ["region"],
          metrics: ["life", "fertility"],
          only: LATEST,
          actions: { region: { links: { links: [{ n: "Countries", url: "zorvWeb?evt=4001&reportID=plain" }] } } },
        },
        titled("Life and children"),
        TITLE,
      ),
      text("about-link", [12, 660, 160, 32], "About the figures", LINK, { ifw: "about" }),
      text(
        "report-link",
        [188, 660, 160, 32],
        "All countries",
        { ...LINK, "text-align": "right" },
        { url: "zorvWeb?evt=4001&reportID=plain" },
      ),
      { k: "line", t: T.LINE, at: [12, 704, 336, 1], look: { "border-top": "1px solid #cfd7de" } },
      text("source", [12, 714, 336, 40], "Source: Gapminder", { font: `12px ${FONT}`, color: "#66737f" }),
      about,
    ],
    { "background-color": "#f0f3f6" },
  ),
];

const regionChoice: SampleSelector = {
  k: "choose-region",
  ckey: "choose-region",
  title: "Region",
  style: SELECTOR_STYLES.PULLDOWN,
  attribute: "region",
  more: { showall: true, iifp: true },
};

const countryGrid = grid(
  "grid-countries",
  [8, 8, 344, 500],
  { rows: ["country"], metrics: ["population", "life"], only: LATEST },
  titled("Countries in 2005"),
  TITLE,
);
countryGrid.report!.selectors = [regionChoice];

const countries: AuthoredUnit[] = [
  part("filters", T.HEADER, 130, [
    {
      k: "filter",
      t: T.PANELSTACK,
      at: [8, 8, 344, 118],
      look: TITLE,
      defn: { ifp: true, cas: true, ttl: "Filter" },
      units: [
        {
          k: "filter-panel",
          t: T.PANEL,
          defn: { l: true },
          units: [
            {
              k: regionChoice.k,
              t: T.SELECTOR,
              at: [0, 0, 330, 60],
              look: { font: `13px ${FONT}` },
              selector: [countryGrid.report!, regionChoice],
            },
          ],
        },
      ],
    },
  ]),
  part("list", T.DETAILS, 520, [countryGrid]),
];

/** A list that is as long as its region has countries, with more below it. */
const growingGrid = grid(
  "grid-region",
  [8, 8, 344, 0],
  { rows: ["country"], metrics: ["population", "lives"], only: LATEST },
  { ttl: "Countries in 2005", eo: 2 },
  { ...TITLE, height: undefined },
);
const oneRegion: SampleSelector = { ...regionChoice, k: "one-region", ckey: "one-region", more: { showall: true } };
/** The server searches for it. */
const searchCountry: SampleSelector = {
  k: "search-country",
  ckey: "search-country",
  title: "Country",
  style: SELECTOR_STYLES.SEARCH_BOX,
  attribute: "country",
  more: { multi: true, sos: true },
};
Object.assign(growingGrid.report!, { selectors: [oneRegion, searchCountry], grid: { lhv: 3 } });

const countriesOfRegion: AuthoredUnit[] = [
  part(
    "region",
    T.HEADER,
    72,
    [oneRegion, searchCountry].map((selector, at) => ({
      k: selector.k,
      t: T.SELECTOR,
      at: [8 + at * 176, 8, 168, 60],
      look: { font: `14px ${FONT}` },
      selector: [growingGrid.report!, selector],
    })),
  ),
  {
    k: "growing",
    t: T.DETAILS,
    units: [
      {
        k: "growing-1",
        t: T.SUBSECTION,
        look: { width: `${WIDTH}px`, height: "60px" },
        defn: { vc: true, ck: { [growingGrid.k]: 1 } },
        units: [growingGrid],
      },
    ],
  },
  part("below", T.FOOTER, 60, [
    text("below-text", [12, 12, 336, 24], "Source: Gapminder", { font: `12px ${FONT}`, color: "#66737f" }),
  ]),
];

const newChosen = (k: string) =>
  grid(
    k,
    [8, 416, 344, 184],
    { rows: ["country"], metrics: ["population", "life"], only: LATEST },
    titled("Their countries"),
    TITLE,
  );
const chosenCountries = newChosen("grid-chosen");
/** Each row chooses the countries below. */
const regionRows: SampleReport = {
  k: "region-rows",
  title: "Regions",
  visName: grids.grid.visName,
  table: population,
  shape: {
    rows: ["region"],
    metrics: ["population"],
    only: LATEST,
    actions: {
      region: {
        selector: { ck: "L1\u001Eregion-rows\u001Erow", ckey: "row", tks: chosenCountries.k, all: true },
      },
    },
  },
  grid: { lhv: 2 },
  vp: layout([
    { w: 50, forms: [0], toggles: true },
    { w: 50, metrics: [0], toggles: true },
  ]),
};

const chosenInRows = newChosen("grid-chosen-rows");
const choosesInRows = (name: string) => ({
  selector: { ck: ["L2", "country-rows", name].join("\u001E"), ckey: name, tks: chosenInRows.k, all: true },
});
/** A row chooses its region or its country. */
const countryRows: SampleReport = {
  ...regionRows,
  k: "country-rows",
  title: "Regions and countries",
  shape: {
    ...regionRows.shape,
    rows: ["region", "country"],
    actions: { region: choosesInRows("regions"), country: choosesInRows("countries") },
  },
  vp: layout([
    { w: 35, forms: [0], toggles: true },
    { w: 35, forms: [1], toggles: true },
    { w: 30, metrics: [0], toggles: true },
  ]),
};

/** One card for each country. */
const cards = latest.map((row, index): AuthoredUnit => {
  const key = (name: string) => `card-${index}-${name}`;
  const small = { font: `13px ${FONT}`, color: "#66737f" };
  return {
    k: key("part"),
    t: T.SUBSECTION,
    look: { width: `${WIDTH}px`, height: "76px", "background-color": "#f0f3f6" },
    units: [
      box(key("box"), [8, 8, 342, 66], { "background-color": "#ffffff", border: "1px solid #cfd7de" }),
      text(key("name"), [20, 16, 320, 24], row.country, { font: `bold 16px ${FONT}`, color: BLUE }),
      text(key("people"), [20, 44, 160, 20], `${(row.pop / 1e6).toFixed(1)} million people`, small),
      text(key("age"), [180, 44, 160, 20], `${row.life_expect.toFixed(0)} years to live`, {
        ...small,
        "text-align": "right",
      }),
    ],
  };
});

/** A layout that is grouped shows its first group at first. */
const AMERICA = { metrics: ["population", "life"], only: ["h2005;year", "hAmerica;region"] };
const regionAtATime: AuthoredUnit[] = [
  part("region", T.DETAILS, 560, [
    grid("region-total", [8, 8, 344, 56], { rows: ["region"], ...AMERICA }),
    grid("region-countries", [8, 72, 344, 480], { rows: ["country"], ...AMERICA }),
  ]),
];

const yearAtATime: AuthoredUnit[] = [
  part("year", T.DETAILS, 560, [
    grid("year-regions", [8, 8, 344, 484], { rows: ["region"], metrics: ["population", "life"], only: LATEST }),
  ]),
];

/** Wider than a phone: header and footer stay above and below, and go with the page to the side. */
const WIDE = 1432;
const docked = { dk: -1 };
const wideLook = { width: `${WIDE}px` };
const halfACentury: AuthoredUnit[] = [
  part(
    "wide-header",
    T.PAGEHEADER,
    40,
    [
      text("wide-title", [12, 8, 320, 24], "People of each region, 1955 to 2005", {
        font: `bold 16px ${FONT}`,
        color: BLUE,
      }),
      text(
        "wide-link",
        [WIDE - 172, 10, 160, 20],
        "The world in figures",
        { ...LINK, "text-align": "right" },
        { url: "zorvWeb?evt=3140&documentID=world" },
      ),
    ],
    { ...wideLook, "background-color": "#f0f3f6" },
    docked,
  ),
  part(
    "wide-body",
    T.DETAILS,
    1328,
    [
      grid("wide-grid", [8, 8, WIDE - 16, 1312], {
        rows: ["region", "country"],
        columns: ["year"],
        metrics: ["population"],
      }),
    ],
    wideLook,
  ),
  part(
    "wide-footer",
    T.PAGEFOOTER,
    32,
    [
      text("wide-source", [12, 8, 320, 18], "Source: United Nations", { font: `12px ${FONT}`, color: "#66737f" }),
      text("wide-end", [WIDE - 172, 8, 160, 18], "Every five years", {
        font: `12px ${FONT}`,
        color: "#66737f",
        "text-align": "right",
      }),
    ],
    { ...wideLook, "background-color": "#f0f3f6" },
    docked,
  ),
];

/** A visualization of the simulator's own samples. */
const visualization = (report: SampleReport, at: Place, defn: object = titled(report.title)): AuthoredUnit => ({
  k: report.k,
  t: T.QUIBVISUALIZATION,
  at,
  look: TITLE,
  defn,
  report,
});

/** All of it is on the page at once, in the middle, under a header that stays. */
const inShort: AuthoredUnit[] = [
  part(
    "short-header",
    T.PAGEHEADER,
    40,
    [text("short-title", [12, 8, 336, 24], "The world in 2005", { font: `bold 16px ${FONT}`, color: BLUE })],
    { "background-color": "#f0f3f6" },
    docked,
  ),
  part("short", T.DETAILS, 336, [
    text("short-intro", [12, 12, 336, 56], "Where people live, how old they grow and how many children they have.", {
      font: `16px ${FONT}`,
      "white-space": "normal",
    }),
    ...figures("short"),
    grid("short-grid", [12, 172, 336, 156], { rows: ["region"], metrics: ["population", "life"], only: LATEST }),
  ]),
];

/** Small charts, each of which can fill the page or shrink to its title. One follows a choice, open or closed. */
const enlargeable = (ttl: string) => ({ ttl, eo: 2 });
const livesOfRegion = { ...heatMaps.heatmap, selectors: [oneRegion] };
const glance: AuthoredUnit[] = [
  part("glance", T.DETAILS, 674, [
    {
      k: oneRegion.k,
      t: T.SELECTOR,
      at: [8, 8, 344, 60],
      look: { font: `14px ${FONT}` },
      selector: [livesOfRegion, oneRegion],
    },
    visualization(livesOfRegion, [8, 76, 168, 228], enlargeable("Lives")),
    visualization(imageLayouts.imagelayout, [184, 76, 168, 228], enlargeable("Incomes")),
    visualization(timeSeries.warming, [8, 312, 344, 158], enlargeable("Warming")),
    visualization(microCharts.figures, [8, 478, 344, 188], enlargeable("Years")),
  ]),
];
const regionsAtGlance: AuthoredUnit[] = [
  part("glance-regions", T.DETAILS, 200, [
    grid("glance-grid", [8, 8, 344, 184], { rows: ["region"], metrics: ["population", "life"], only: LATEST }),
  ]),
];

const charts: AuthoredUnit[] = [
  part("charts", T.DETAILS, 1130, [
    visualization(heatMaps.heatmap, [8, 8, 344, 340]),
    visualization(timeSeries.stocks, [8, 360, 344, 360]),
    visualization(microCharts.industries, [8, 732, 344, 380]),
  ]),
];

export const documents: Record<string, AuthoredDocument> = {
  ...filmDocuments,
  accident,
  counted: stockDocument,
  inspected: inspection,
  scanned: scanning,
  shelves: stockPanels,
  warehouse,
  ...stockForms,
  cards: {
    title: "Country by country",
    layouts: [{ k: "L1", n: "Countries", width: WIDTH, sections: [{ k: "cards", t: T.DETAILS, units: cards }] }],
  },
  countriesOfRegion: {
    title: "Countries of a region",
    layouts: [{ k: "L1", n: "Countries", width: WIDTH, sections: countriesOfRegion }],
  },
  regionByRegion: {
    title: "One region at a time",
    layouts: [
      { k: "L1", n: "Region", width: WIDTH, sections: regionAtATime, groupBy: "region" },
      { k: "L2", n: "Year", width: WIDTH, sections: yearAtATime, groupBy: "year" },
    ],
  },
  regionRows: {
    title: "Regions in rows",
    layouts: [
      {
        k: "L1",
        n: "Regions",
        width: WIDTH,
        sections: [part("rows", T.DETAILS, 608, [visualization(regionRows, [8, 8, 344, 400]), chosenCountries])],
      },
      {
        k: "L2",
        n: "Countries",
        width: WIDTH,
        sections: [part("both", T.DETAILS, 608, [visualization(countryRows, [8, 8, 344, 400]), chosenInRows])],
      },
    ],
  },
  chosenHalls,
  hallsOnOnePage,
  deliveries,
  delivery: photoDocument,
  everyField,
  everyYear,
  filteredCharts,
  filteredDeliveries,
  floorByFloor,
  growingFilters,
  glance: {
    title: "The world at a glance",
    layouts: [
      { k: "L1", n: "Charts", width: WIDTH, sections: glance },
      { k: "L2", n: "Regions", width: WIDTH, sections: regionsAtGlance },
    ],
  },
  heldBothWays: {
    title: "The world, held both ways",
    layouts: [
      { k: "L1", n: "Countries", width: WIDTH, sections: countries, defn: { or: 1 } },
      { k: "L2", n: "Overview", width: WIDTH, sections: overview, defn: { or: 2 } },
      { k: "L3", n: "Charts", width: WIDTH, sections: charts, defn: { or: 1 } },
    ],
  },
  inShort: {
    title: "The world in short",
    layouts: [{ k: "L1", n: "Figures", width: WIDTH, sections: inShort }],
    height: 376,
  },
  mapsAndGraphs,
  mapsInPanels,
  markets,
  movingRows,
  letters,
  listKinds,
  longUnits,
  machineCheck,
  afterSubmit,
  bothSides,
  nightShift,
  recyclingYard,
  schoolClass,
  shifts,
  shopOrders,
  suppliers,
  supplierDelays,
  supplierGroups,
  supplierOrders,
  supplierTasks,
  supplierVisits,
  supplierWindows,
  twoCountries,
  wallCharts: {
    title: "Charts on the wall",
    layouts: [{ k: "L1", n: "Charts", width: WIDTH, sections: charts }],
    fillsScreen: true,
  },
  wide: {
    title: "Half a century",
    layouts: [{ k: "L1", n: "Years", width: WIDE, sections: halfACentury }],
    keepsSize: true,
  },
  world: {
    title: "The world in figures",
    layouts: [
      { k: "L1", n: "Overview", width: WIDTH, sections: overview },
      { k: "L2", n: "Countries", width: WIDTH, sections: countries },
      { k: "L3", n: "Charts", width: WIDTH, sections: charts },
    ],
  },
  yardChoices,
};
