/** A hundred goods of several suppliers, which come in blocks of rows: a grid to count them, and a list of their places. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { Table } from "../reports/table";
import { buttons, newLayout } from "./forms";

const SUPPLIERS = ["Arden", "Bright", "Calder", "Dunmore", "Eastfield"];
const GOODS = ["Bolts", "Clamps", "Hinges", "Nails", "Screws"];
const PACKS = ["one", "ten", "fifty", "case"];

/**
 * Five suppliers, five goods and four packs make 100 rows. The id follows from that order: at * 20
 * + kind * 4 + size. Row 26 is from Bright, "Clamps, fifty", on shelf B2, with a count of 182 % 40
 * = 22 and a price of 2 + 2 * 9 = 20, so it is worth 440.
 */
const rows = SUPPLIERS.flatMap((supplier, at) =>
  GOODS.flatMap((name, kind) => PACKS.map((pack, size) => ({ supplier, name: `${name}, ${pack}`, at, kind, size }))),
).map((row, id) => ({
  ...row,
  id,
  shelf: `${"ABCDE"[row.at]}${row.kind + 1}`,
  count: (id * 7) % 40,
  price: 2 + row.size * 9,
}));

/**
 * Goods and places both go by the row's id. Four packs share the name of a shelf, yet each has a
 * place of its own, so the cells stay apart when one is edited.
 */
const table: Table = {
  rows,
  attributes: [
    { id: "supplier", name: "From", key: "supplier" },
    { id: "goods", name: "Goods", key: "id", forms: [{ id: "name", name: "Goods", source: "name" }] },
    { id: "place", name: "Shelf", key: "id", forms: [{ id: "shelf", name: "Shelf", source: "shelf" }] },
  ],
  metrics: [
    { id: "count", name: "Counted", source: "count", format: "0" },
    { id: "worth", name: "Worth", source: ({ count, price }) => count * price, format: "#,##0" },
  ],
};

/**
 * One object for all the sheets made below. Its names are ids from the table, as are those in
 * `dic`, where an attribute also names its form.
 */
const actions = { count: { bits: EDITABLE }, place: { bits: EDITABLE } };
const dic = {
  att: { place: { shelf: { t: 1, dt: 9, ikn: true } } },
  mtx: { count: { t: 12, dt: 1, min: 0, max: 999, itv: 1, ikn: true } },
};

/**
 * What the caller gives in `txi` is spread last, so it can replace `tca` or take `dic` away.
 * `merged` and `actions` come after the shape and are the same for all sheets.
 */
const sheet = (
  k: string,
  look: object,
  width: number,
  lhv: number,
  shape: Pick<Shape, "rows" | "metrics" | "block" | "totals" | "hasPlainTotals">,
  txi: object,
): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [8, 56, width, 520],
  look,
  defn: { txi: { sci: true, tca: 0, dic, ...txi } },
  report: { k, title: k, visName: "", table, grid: { lhv }, shape: { ...shape, merged: true, actions } },
});

/**
 * The first block of 20 rows is exactly one supplier: five goods in four packs.
 */
const counts = sheet(
  "warehouse-counts",
  { width: "344px" },
  344,
  3,
  { rows: ["supplier", "goods"], metrics: ["count", "worth"], block: { first: 1, count: 20 } },
  { txar: true },
);
/** Its sums are the server's alone. */
const sums = sheet(
  "warehouse-sums",
  { width: "344px" },
  344,
  3,
  {
    rows: ["supplier", "goods"],
    metrics: ["count", "worth"],
    totals: ["supplier"],
    hasPlainTotals: true,
  },
  { txar: true },
);
/** As high as the rows that come first. */
const shelves = sheet(
  "warehouse-shelves",
  { width: "344px", height: "" },
  284,
  0,
  { rows: ["supplier", "goods", "place"], metrics: [], block: { first: 1, count: 12 } },
  { tca: 2 },
);

/** Its rows all come at once. */
const allShelves = sheet(
  "warehouse-all",
  { width: "344px" },
  344,
  3,
  { rows: ["supplier", "goods", "place"], metrics: [] },
  { tca: 2 },
);

/** The same goods as they have been counted, to read only. */
const worth = sheet(
  "warehouse-worth",
  { width: "344px" },
  344,
  3,
  { rows: ["supplier", "goods"], metrics: ["count", "worth"], block: { first: 1, count: 20 } },
  { dic: undefined },
);
// A new object is put in place of the shared one. Emptying `actions` itself would make the other
// sheets read-only as well. The `dic` was already set to undefined above, so neither is left here.
worth.report!.shape.actions = {};

/**
 * The key handed to `buttons` is that of the sheet in the same layout. The sheet of worth has no
 * buttons, as nothing in it can be edited.
 */
export const warehouse: AuthoredDocument = {
  title: "Stock of the warehouse",
  layouts: [
    newLayout("L1", "Counts", [...buttons("counts", [counts.k]), counts]),
    newLayout("L2", "Shelves", [...buttons("shelves", [shelves.k]), shelves]),
    newLayout("L3", "Worth", [worth]),
    newLayout("L4", "Sums", [...buttons("sums", [sums.k]), sums]),
    newLayout("L5", "All shelves", [...buttons("all", [allShelves.k]), allShelves]),
  ],
};
