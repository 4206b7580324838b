/** Each supplier has halls of its own, with the same articles in each: the document asks for these, and shows one hall at a time. */
import type { AuthoredDocument } from "../reports/authored";
import type { Table } from "../reports/table";
import { buttons, newLayout } from "./forms";
import { sheet } from "./suppliers";

const HALLS = { Bright: ["North", "South"], Calder: ["North", "South"], Dunmore: ["East", "South", "West"] };
const ARTICLES = ["Bolts", "Clamps", "Dowels", "Hinges"];

export const halls: Table = {
  rows: Object.entries(HALLS).flatMap(([supplier, ofSupplier], first) =>
    ofSupplier.flatMap((hall, at) =>
      ARTICLES.map((article, id) => ({ supplier, hall, article, id, count: 100 * (first + 1) + 50 * at + id })),
    ),
  ),
  attributes: [
    { id: "supplier", name: "Supplier", key: "supplier" },
    { id: "hall", name: "Hall", key: "hall" },
    { id: "article", name: "Article", key: "id", forms: [{ id: "name", name: "Article", source: "article" }] },
  ],
  metrics: [{ id: "count", name: "Counted", source: "count", format: "0" }],
};

const list = sheet("hall-articles", 60, { only: ["hBright;supplier", "hNorth;hall"] });
list.report!.table = halls;

export const supplierHalls: AuthoredDocument = {
  title: "Halls of a supplier",
  layouts: [
    { ...newLayout("L1", "Articles", [...buttons("halls", [list.k]), list]), groupBy: "supplier", thenBy: "hall" },
  ],
};
