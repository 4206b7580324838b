/** Suppliers of the same articles: what a row of the grid stands for depends on the supplier that is chosen above it. */
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, newLayout, TITLE } from "./forms";

const ARTICLES = "Bolts,Clamps,Dowels,Hinges,Labels,Nails,Screws,Washers".split(",");
const FIRST_COUNTS = { Bright: 1, Calder: 21, Dunmore: 41 };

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

const counts: AuthoredUnit = {
  k: "articles",
  t: T.GRID,
  at: [8, 132, 344, 440],
  look: TITLE,
  defn: { ttl: "Articles", ...counting },
  report: {
    k: "articles",
    title: "Articles",
    visName: "",
    table: articles,
    grid: { lhv: 1 },
    selectors: [supplier],
    shape: {
      rows: ["article"],
      metrics: ["count"],
      merged: true,
      choices: { supplier: { attribute: "supplier", include: true, elements: ["hBright;supplier"] } },
      actions: { count: { bits: EDITABLE } },
    },
  },
};

export const suppliers: AuthoredDocument = {
  title: "Articles of a supplier",
  layouts: [
    newLayout("L1", "Articles", [
      ...buttons("articles", [counts.k]),
      {
        k: supplier.k,
        t: T.SELECTOR,
        at: [8, 60, 344, 60],
        look: { font: "14px Arial" },
        selector: [counts.report!, supplier],
      },
      counts,
    ]),
  ],
};
