/** Each supplier opens a window with its articles to count in; another window explains it, and leads on and back. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredLayout, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import { METRICS, type Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, field, newLayout, TITLE } from "./forms";
import { grids, layout } from "./grids";
import { articles, counting } from "./suppliers";

const LOOK = { ...TITLE, "background-color": "#ffffff" };
const LINK = { color: "#2768a2", "text-decoration": "underline" };
const SEPARATOR = "\u001E";

const newWindow = (k: string, ttl: string, [width, height]: [number, number], units: AuthoredUnit[]): AuthoredUnit => ({
  ...{ k, t: T.PANELSTACK, at: [0, 0, width, height], look: LOOK },
  defn: { ifw: true, ttl },
  units: [{ k: `${k}-panel`, t: T.PANEL, defn: { l: true }, units }],
});

/** Says whose articles the grid has. */
function describe({ choices = {}, only = choices["search"]?.elements }: Shape): object {
  const supplier = only?.find((id) => id.endsWith(";supplier"));
  return { v: `Counted at ${supplier?.slice(1).split(";")[0] ?? "all"}` };
}

/** The articles of the supplier that was chosen last, in a grid or with a selector of its own. */
function newArticles(prefix: string, selector?: SampleSelector): AuthoredUnit {
  const k = `${prefix}-articles`;
  const elements = ["hBright;supplier"];
  const shape: Shape = {
    ...{ rows: ["article"], metrics: ["count"], merged: true },
    ...(selector ? { choices: { search: { attribute: "supplier", include: true, elements } } } : { only: elements }),
    actions: { count: { bits: EDITABLE } },
  };
  const selectors = selector && [selector];
  const report: SampleReport = {
    k,
    title: "Articles",
    visName: "",
    table: articles,
    grid: { lhv: 1 },
    shape,
    selectors,
  };
  return newWindow(
    `${prefix}-window`,
    "Articles",
    [300, 440],
    [
      {
        ...field(`${prefix}-whose`, [8, 8, 160, 20], "", {}, { font: "bold 13px Arial" }),
        follows: [report, describe],
      },
      field(`${prefix}-help`, [180, 8, 112, 20], "How to count", { ifw: `${prefix}-counting` }, LINK),
      { k, t: T.GRID, at: [0, 36, 300, 374], defn: counting, report },
    ],
  );
}

/** Three windows of help: each leads on to the next one, and the last ones back to the first. */
function newHelp(prefix: string): AuthoredUnit[] {
  const page = (name: string, ttl: string, text: string, links: Record<string, string>) =>
    newWindow(
      `${prefix}-${name}`,
      ttl,
      [240, 180],
      [
        field(`${prefix}-${name}-text`, [12, 12, 216, 60], text, {}, { "white-space": "normal" }),
        ...Object.entries(links).map(([to, caption], at) =>
          field(`${prefix}-${name}-${to}`, [12, 84 + at * 32, 216, 20], caption, { ifw: `${prefix}-${to}` }, LINK),
        ),
      ],
    );
  return [
    page("about", "Help", "Tap a supplier to see its articles.", { counting: "More about counting" }),
    page("counting", "Counting", "Tap + and − beside an article, or type the number.", {
      packs: "More about packs",
      about: "Back to help",
    }),
    page("packs", "Packs", "An open pack counts as one.", { about: "Back to help" }),
  ];
}

/** Chooses for the window beside it. */
const newChooser = (
  prefix: string,
  t: number,
  title: string,
  visName: string,
  at: Place,
  rows = ["supplier"],
): AuthoredUnit => {
  const k = `${prefix}-suppliers`;
  const tks = [`${prefix}-window`, `${prefix}-articles`].join(SEPARATOR);
  const selector = { ck: [prefix, k, `${k}-choice`].join(SEPARATOR), ckey: `${k}-choice`, tks, all: true };
  const report: SampleReport = {
    ...{ k, title, visName, table: articles },
    shape: { rows, metrics: ["count"], actions: { supplier: { selector } } },
  };
  if (rows.length > 1) report.vp = { lh: "By article" };
  Object.assign(report.shape, visName ? { formCells: true } : { merged: true });
  return { k, t, at, look: LOOK, defn: { ttl: title }, report };
};

const MONTHS = 24;
const byMonth: Table = {
  rows: articles.rows
    .filter(({ id }) => !id)
    .flatMap(({ supplier, count }, line) =>
      Array.from({ length: MONTHS }, (_, month) => ({
        supplier,
        day: new Date(2025, month, 1).getTime(),
        count: count + 20 + ((month * (5 + line)) % 17),
      })),
    ),
  attributes: [
    articles.attributes[0]!,
    { id: "month", name: "Month", key: "day", forms: [{ id: "first", name: "Month", source: "day", type: 8 }] },
  ],
  metrics: [{ ...articles.metrics[0]!, name: "" }],
};

/** A line for each supplier. What is chosen shows below it as well. */
function newLines(prefix: string): AuthoredUnit[] {
  const chooser = newChooser(
    prefix,
    T.QUIBVISUALIZATION,
    "Counted",
    "TimeSeriesAjaxVisualizationStyle",
    [8, 56, 344, 370],
  );
  const report = chooser.report!;
  const { selector } = report.shape.actions!["supplier"]!;
  const k = `${prefix}-sum`;
  const sum: SampleReport = {
    ...{ k, title: "In all", visName: "", table: articles },
    shape: { rows: ["supplier"], metrics: ["count"], merged: true },
  };
  const shape: Shape = {
    ...{ rows: ["month"], columns: ["supplier", METRICS], metrics: ["count"] },
    actions: { supplier: { selector: { ...selector!, tks: [selector!.tks, k].join(SEPARATOR) } } },
  };
  const rl = [
    { n: "1 year", rs: "12", sr: "month" },
    { n: "All", rs: String(MONTHS), sr: "month" },
  ];
  return [
    { ...chooser, report: { ...report, table: byMonth, shape, vp: { rl } } },
    { k, t: T.GRID, at: [8, 436, 344, 110], look: LOOK, defn: { ttl: sum.title }, report: sum },
  ];
}

const newPage = (prefix: string, name: string, choosers: AuthoredUnit[], window = newArticles(prefix)) =>
  newLayout(prefix, name, [
    ...buttons(prefix, [`${prefix}-window`]),
    field(`${prefix}-link`, [260, 18, 92, 24], "Help", { ifw: `${prefix}-about` }, LINK),
    ...choosers,
    window,
    ...newHelp(prefix),
  ]);

const search: SampleSelector = {
  k: "search",
  ckey: "search",
  title: "Supplier",
  style: SELECTOR_STYLES.SEARCH_BOX,
  attribute: "supplier",
  targets: ["L5-window", "L5-articles"],
};
const found = newArticles("L5", search);
const searchBox: AuthoredUnit = {
  k: search.k,
  t: T.SELECTOR,
  at: [8, 60, 344, 60],
  look: { font: "14px Arial" },
  selector: [found.units![0]!.units!.at(-1)!.report!, search],
};

const names = { "hBright;supplier": "Bright", "hCalder;supplier": "Calder", "hDunmore;supplier": "Dunmore" };
const namePart = (k: string, at: Place): AuthoredUnit => ({
  ...field(k, at, "", {}, { font: "bold 15px Arial" }),
  ownBy: { by: ["supplier"], first: names },
});

const ordersLink = (k: string, at: Place): AuthoredUnit =>
  field(k, at, "Orders", { url: "zorvWeb?evt=2048001&documentID=supplierOrders" }, LINK);

/** A card for each supplier, each with a window of its own. All show at once, or one of them. */
function newCards(prefix: string, name: string): AuthoredLayout {
  const list: SampleReport = {
    ...{ k: `${prefix}-articles`, title: "Articles", visName: "", table: articles, grid: { lhv: 1 } },
    shape: { rows: ["article"], metrics: ["count"], merged: true, actions: { count: { bits: EDITABLE } } },
  };
  const window = newWindow(
    `${prefix}-window`,
    "Articles",
    [300, 440],
    [
      namePart(`${prefix}-whose`, [8, 8, 200, 20]),
      ordersLink(`${prefix}-whose-orders`, [232, 8, 60, 20]),
      { k: list.k, t: T.GRID, at: [0, 36, 300, 374], defn: counting, report: list },
    ],
  );
  const head = newLayout(prefix, name, buttons(prefix, [`${prefix}-window`]), 60);
  const card: AuthoredUnit = {
    ...{ k: `${prefix}-card`, t: T.SUBSECTION, repeats: Object.keys(names) },
    look: { width: "360px", height: "72px" },
    units: [
      { k: `${prefix}-ground`, t: T.RECTANGLE, at: [8, 4, 344, 64], look: { "background-color": "#eef2f6" } },
      namePart(`${prefix}-name`, [20, 26, 140, 20]),
      ordersLink(`${prefix}-orders`, [220, 26, 60, 20]),
      field(`${prefix}-count`, [292, 26, 50, 20], "Count", { ifw: window.k }, LINK),
      window,
    ],
  };
  const sections = [...head.sections, { k: `${prefix}-cards`, t: T.DETAILS, units: [card] }];
  return { ...head, sections, groupBy: "supplier", hasAll: true };
}

/**
 * Each row chooses a supplier and one of its articles, and may repeat the supplier's name. The window has a second panel, and opens
 * at the first one.
 */
function newPairs(prefix: string, name: string, look: Partial<SampleReport> = {}): AuthoredLayout {
  const t = look.vp ? T.QUIBVISUALIZATION : T.GRID;
  const chooser = newChooser(prefix, t, "Articles", "", [8, 56, 344, 500], ["supplier", "article"]);
  const report = chooser.report!;
  const chosenBy = (ckey: string) => ({
    selector: {
      ...report.shape.actions!["supplier"]!.selector!,
      ckey,
      ck: [prefix, chooser.k, ckey].join(SEPARATOR),
      all: false,
    },
  });
  const actions = { supplier: chosenBy(`${prefix}-supplier`), article: chosenBy(`${prefix}-article`) };
  const window = newArticles(prefix);
  const rules = field(`${prefix}-rules`, [12, 12, 276, 40], "Count what stands on the shelf.", {});
  return newPage(
    prefix,
    name,
    [
      {
        ...chooser,
        report: { ...report, vp: undefined, shape: { ...report.shape, merged: !look.vp, actions }, ...look },
      },
    ],
    {
      ...window,
      defn: { ...window.defn, sfp: true, sw: true, dk: 1 },
      units: [...window.units!, { k: `${prefix}-more`, t: T.PANEL, units: [rules] }],
    },
  );
}

export const supplierWindows: AuthoredDocument = {
  title: "Goods in windows",
  layouts: [
    newPage("L1", "Suppliers", [newChooser("L1", T.GRID, "Suppliers", "", [8, 56, 344, 150])]),
    newPage("L2", "Map", [
      newChooser("L2", T.QUIBVISUALIZATION, "Suppliers", "HeatMapVisualizationStyle", [8, 56, 344, 300]),
    ]),
    newPage("L3", "Graph", [newChooser("L3", T.GRAPH, "Suppliers", "", [8, 56, 344, 260])]),
    newPage("L4", "Small charts", [
      newChooser(
        "L4",
        T.QUIBVISUALIZATION,
        "Suppliers",
        "MicroChartsVisualizationStyle",
        [8, 56, 344, 220],
        ["supplier", "article"],
      ),
    ]),
    newPage("L5", "Search", [searchBox], found),
    newPage("L6", "By month", newLines("L6")),
    newCards("L7", "Cards"),
    newPairs("L8", "Suppliers and articles"),
    newPairs("L9", "Suppliers in each row", {
      visName: grids.grid.visName,
      grid: { lhv: 2 },
      vp: layout([
        { w: 35, forms: [0], toggles: true },
        { w: 40, forms: [1], toggles: true },
        { w: 25, metrics: [0], toggles: true },
      ]),
    }),
  ],
};
