/** Suppliers of the same articles: what a row of the grid stands for depends on the supplier that is chosen above it. */
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Row, Table } from "../reports/table";
import { buttons, field, fieldControl, newLayout, TITLE } from "./forms";
import { uploader } from "./photos";

const ARTICLES = "Bolts,Clamps,Dowels,Hinges,Labels,Nails,Screws,Washers".split(",");
const FIRST_COUNTS = { Bright: 1, Calder: 21, Dunmore: 41 };
const SUPPLIERS = Object.keys(FIRST_COUNTS);

export const articles: Table = {
  rows: Object.entries(FIRST_COUNTS).flatMap(([supplier, first]) =>
    ARTICLES.map((article, id) => ({ supplier, article, id, count: id === 1 ? 14 : first + id * 2 })),
  ),
  attributes: [
    { id: "supplier", name: "Supplier", key: "supplier" },
    { id: "article", name: "Article", key: "id", forms: [{ id: "name", name: "Article", source: "article" }] },
  ],
  metrics: [{ id: "count", name: "Counted", source: "count", format: "0" }],
};

/** The control that counts them. */
export const counting: UnitDefinition = {
  txi: { sci: true, tca: 0, dic: { mtx: { count: { t: 12, dt: 1, min: 0, max: 999, itv: 1, ikn: true } } } },
};

const supplier: SampleSelector = {
  k: "supplier",
  ckey: "supplier",
  title: "Supplier",
  style: SELECTOR_STYLES.BUTTON,
  attribute: "supplier",
  more: { horiz: true, iwm: 1 },
};

/** The articles of one supplier at a time. */
export const sheet = (k: string, top: number, shape: Partial<Shape>, selectors?: SampleSelector[]): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [8, top, 344, 572 - top],
  look: TITLE,
  // People can close it to make room.
  defn: { ttl: "Articles", eo: 2, ...counting },
  report: {
    k,
    title: "Articles",
    visName: "",
    table: articles,
    grid: { lhv: 1 },
    selectors,
    shape: { rows: ["article"], metrics: ["count"], merged: true, actions: { count: { bits: EDITABLE } }, ...shape },
  },
});

const BRIGHT = ["hBright;supplier"];
const choices = { supplier: { attribute: "supplier", include: true, elements: BRIGHT } };
const counts = sheet("articles", 132, { choices }, [supplier]);
/** To read only. */
const titled = { ttl: "Articles" };
const counted = { ...sheet("counted-articles", 80, { choices, actions: {} }, [supplier]), defn: titled };

const chooserOf = (list: AuthoredUnit, top: number): AuthoredUnit => ({
  k: supplier.k,
  t: T.SELECTOR,
  at: [8, top, 344, 60],
  look: { font: "14px Arial" },
  selector: [list.report!, { ...supplier, targets: [list.k] }],
});

/** The same list takes turns with its graph. */
const part = { left: "0px", top: "0px", width: "344px", height: "464px" };
const switched: AuthoredUnit = {
  ...{ ...counts, t: T.GRIDGRAPH, at: [8, 80, 344, 492], look: { ...TITLE, gd: part, gp: part } },
  defn: { ttl: "Articles", eo: 2, qsm: 1, ...counting },
};

const newDocument = (title: string, afterSubmit?: UnitDefinition): AuthoredDocument => ({
  title,
  layouts: [
    newLayout("L1", "Articles", [...buttons("articles", [counts.k], afterSubmit), chooserOf(counts, 60), counts]),
    // The same selector once more.
    newLayout("L2", "What was counted", [chooserOf(counted, 8), counted]),
    newLayout("L3", "With a graph", [chooserOf(switched, 8), switched]),
  ],
});

/** Suppliers by their whole names, which have marks that come encoded. */
const [bySupplier, byArticle] = articles.attributes;
const wholeName = { id: "name", name: "Supplier", source: ({ supplier }: Row) => `${supplier} <Tools & more>` };
const companies: Table = { ...articles, attributes: [{ ...bySupplier!, forms: [wholeName] }, byArticle!] };

const search: SampleSelector = {
  ...{ k: "search", ckey: "search", title: "Supplier", attribute: "supplier" },
  style: SELECTOR_STYLES.SEARCH_BOX,
  targets: ["found-articles"],
};
const found = sheet("found-articles", 132, { choices: { search: choices.supplier } }, [search]);
found.report!.table = companies;

const chosenByButtons = newDocument("Articles of a supplier");
export const suppliers: AuthoredDocument = {
  ...chosenByButtons,
  layouts: [
    ...chosenByButtons.layouts,
    newLayout("L4", "Search", [
      ...buttons("found", [found.k]),
      { ...chooserOf(found, 60), k: search.k, selector: [found.report!, search] },
      found,
    ]),
  ],
};
/** It begins anew when people have submitted. */
export const supplierTasks = newDocument("One supplier at a time", { sac: 8 });

const grouped = sheet("grouped-articles", 60, { only: BRIGHT });

const groupedPanels: AuthoredUnit = {
  k: "grouped-panels",
  t: T.PANELSTACK,
  at: [8, 60, 344, 512],
  look: TITLE,
  defn: { sw: true, dk: 1, ttlSrc: 0 },
  units: [
    {
      k: "grouped-list",
      t: T.PANEL,
      defn: { ttl: "Articles" },
      units: [{ ...grouped, at: [0, 0, 342, 480], look: {}, defn: counting }],
    },
    {
      k: "grouped-help",
      t: T.PANEL,
      defn: { ttl: "How to count" },
      units: [field("grouped-rules", [8, 8, 326, 40], "Count what stands on the shelf, also what is damaged.", {})],
    },
    {
      k: "grouped-damage",
      t: T.PANEL,
      defn: { ttl: "What is damaged", l: true },
      units: [uploader("grouped-photos", [8, 8, 168, 150], "Photos", SUPPLIERS)],
    },
  ],
};

/** One of the suppliers is never late. */
const delays: Table = {
  ...articles,
  rows: articles.rows.filter(({ supplier, id }) => supplier !== "Calder" && Number(id) % 3 === 0),
};
function late(k: string, top = 8): AuthoredUnit {
  const unit = { ...sheet(k, top, { only: BRIGHT, actions: {} }), defn: titled };
  unit.report!.table = delays;
  return unit;
}

const toCounts = { n: "Count", target: { did: "supplierGroups", t: 55, st: 14081, dvm: 2048 } };

/** A report that leads back to the counts from each article. */
export const lateArticles: SampleReport = {
  ...{ k: "late-everywhere", title: "Late articles of all suppliers", visName: "", table: delays },
  shape: {
    rows: ["supplier", "article"],
    metrics: ["count"],
    merged: true,
    actions: { article: { links: { links: [toCounts] } } },
  },
};

const LINK = { color: "#2768a2", "text-decoration": "underline" };
const linkTo = (k: string, at: Place, v: string, documentID: string): AuthoredUnit =>
  field(k, at, v, { url: `zorvWeb?evt=2048001&documentID=${documentID}` }, LINK);

/**
 * People turn to the next supplier by the document's groups or by links, and begin anew when they have submitted. What holds
 * for all suppliers has no groups.
 */
export const supplierGroups: AuthoredDocument = {
  title: "One supplier after the other",
  layouts: [
    {
      ...newLayout("L1", "Articles", [
        ...buttons("grouped", [grouped.k, "grouped-remark"], { sac: 8 }),
        field("grouped-remark", [244, 8, 108, 40], "Remark", {
          n: "Remark",
          ...fieldControl({ t: 1, ipt: 0, dt: 8 }),
        }),
        groupedPanels,
        ...SUPPLIERS.map((name, at) => {
          const url = `zorv://gb?a=supplier&e=${encodeURIComponent(`h${name};supplier`)}`;
          return field(`grouped-to-${name}`, [8 + at * 72, 576, 64, 20], name, { url }, LINK);
        }),
        linkTo("grouped-to-orders", [240, 576, 112, 20], "What was ordered", "supplierOrders"),
      ]),
      groupBy: "supplier",
    },
    newLayout("L2", "All suppliers", [
      field("all-rules", [8, 8, 344, 40], "Each supplier has the same articles.", {}),
      linkTo("all-to-orders", [8, 56, 344, 20], "What was ordered", "supplierOrders"),
    ]),
    {
      ...newLayout("L3", "To read", [{ ...sheet("read-articles", 8, { only: BRIGHT, actions: {} }), defn: titled }]),
      groupBy: "supplier",
    },
    {
      ...newLayout("L4", "What is late", [
        field(
          "late-everywhere",
          [8, 8, 344, 20],
          "All suppliers",
          { url: "zorvWeb?evt=4001&reportID=lateArticles" },
          LINK,
        ),
        late("late-articles", 36),
      ]),
      groupBy: "supplier",
    },
    {
      ...newLayout("L5", "On to the orders", [
        ...buttons("further", ["further-articles"], { sac: 16, rsid: "supplierOrders", rst: 55 }),
        sheet("further-articles", 60, { only: BRIGHT }),
      ]),
      groupBy: "supplier",
    },
  ],
};

/** Begins with a layout that lacks one of the suppliers. */
export const supplierDelays: AuthoredDocument = {
  title: "Delays of a supplier",
  layouts: [
    { ...newLayout("L1", "What is late", [late("delayed-articles")]), groupBy: "supplier" },
    {
      ...newLayout("L2", "Articles", [
        ...buttons("kept", ["kept-articles", "kept-remark"]),
        // Each supplier has one of its own.
        {
          ...field("kept-remark", [244, 8, 108, 40], "Remark", {
            n: "Remark",
            ...fieldControl({ t: 1, ipt: 0, dt: 8 }),
          }),
          ownBy: { by: ["supplier"] },
        },
        sheet("kept-articles", 60, { only: BRIGHT }),
      ]),
      groupBy: "supplier",
    },
  ],
};

/** Opens for the supplier from which people come, and leads back there, also from each article. */
export const supplierOrders: AuthoredDocument = {
  title: "Orders of a supplier",
  layouts: [
    {
      ...newLayout("L1", "Orders", [
        linkTo("ordered-to-counts", [8, 8, 168, 20], "Count the articles", "supplierGroups"),
        linkTo("ordered-to-delays", [184, 8, 168, 20], "What is late", "supplierDelays"),
        {
          ...sheet("ordered-articles", 40, { only: BRIGHT, actions: { article: { links: { links: [toCounts] } } } }),
          defn: titled,
        },
      ]),
      groupBy: "supplier",
    },
  ],
};
