/** Goods that people count in lists of many kinds. The server calculates each of them, so their rows come anew. */
import { FN, FNT } from "../../src/core/locale/exprCodes";
import type { TransactionInfo } from "../../src/grid/edit/_HasCellControls";
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredLayout } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { Row, Table } from "../reports/table";
import { buttons, newLayout, numbered, TITLE } from "./forms";
import { grids, layout } from "./grids";

/**
 * Generates tables of goods by arithmetic and shows them in many lists, each in a layout of its
 * own. `newTable` makes the rows, attributes and metrics; some tables are then changed by hand,
 * with pictures, remarks or a further metric; `list` wraps a table, a shape and the options of a
 * kind into a layout with its buttons. The numbers come from the ids, so the same call gives the
 * same table. Changes to a table have to be made on one of its own, because `few`, `many`,
 * `remarked` and `rated` each serve several lists.
 */
const GOODS = "Adhesive,Bolts,Clamps,Dowels,Earplugs,Fuses,Gloves,Hinges,Inks,Jacks,Keys,Labels".split(",");
const MONTHS = "Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec".split(",");
const BANDS = ["Many", "Some", "Few"];
/**
 * Finds the first limit that the count reaches: 85 gives 0, 40 gives 1 and 39 gives 2. A negative
 * count reaches none and gives -1, for which `BANDS` has no name.
 */
const bandOf = ({ count }: Row): number => [80, 40, 0].findIndex((least) => Number(count) >= least);

/**
 * Makes one row for each pair of good and month, so 12 goods and 12 months give 144 rows. Of
 * `months` just the length counts here, as the shown name is looked up in `MONTHS` by index.
 */
function newTable(size: number, months: readonly string[]): Table {
  // For id 13 in month 0 this gives "Bolts 2" on shelf D, with a count of 10 + 91 % 90 = 11 and a
  // price of 3. Counts stay within 10 to 99 and prices within 2 to 4.
  const newRow = (id: number, month: number) => ({
    id,
    month,
    name: `${GOODS[id % GOODS.length]} ${1 + Math.floor(id / GOODS.length)}`,
    shelf: "ABCDE"[Math.floor(id / 4) % 5],
    count: 10 + ((id * 7 + month * 3) % 90),
    price: 2 + (id % 3),
  });
  // All objects in here are new with each call, so a caller may add forms, metrics or thresholds
  // without touching other tables. The goods must stay the third attribute, since the remarks are
  // added at that index.
  return {
    rows: Array.from({ length: size }, (_, id) => months.map((_name, month) => newRow(id, month))).flat(),
    attributes: [
      { id: "shelf", name: "Shelf", key: "shelf" },
      {
        id: "band",
        name: "Left",
        key: bandOf,
        forms: [{ id: "n", name: "Left", source: (row) => BANDS[bandOf(row)] }],
      },
      { id: "goods", name: "Goods", key: "id", forms: [{ id: "name", name: "Goods", source: "name" }] },
      {
        id: "month",
        name: "Month",
        key: "month",
        forms: [{ id: "name", name: "Month", source: ({ month }) => MONTHS[Number(month)] }],
      },
    ],
    metrics: [
      { id: "count", name: "Counted", source: "count", format: "#,##0" },
      { id: "worth", name: "Worth", source: ({ count, price }) => count * price, format: "#,##0" },
    ],
  };
}

/**
 * What is left out takes the defaults in the parameters of `list`. A `dic` that is given replaces
 * the default editor as a whole, so it has to name the count again if that should keep one.
 */
interface Kind {
  /** The columns of an interactive grid. */
  vp?: SampleReport["vp"];
  /** Locks the headers. */
  lhv?: number;
  /** 2: rows can be marked. */
  tca?: number;
  /** What edits its columns. */
  dic?: TransactionInfo["dic"];
  /** The server calculates. */
  txar?: boolean;
}

/** A layout with one list. */
function list(
  k: string,
  ttl: string,
  table: Table,
  shape: Partial<Shape>,
  { vp, lhv = 3, tca = 0, txar = true, dic = { mtx: { count: { t: 1, dt: 1, ikn: true } } } }: Kind = {},
): AuthoredLayout {
  // This key ties the buttons, the unit and the report together. The list that has a chosen row
  // repeats it as "goods-chosen".
  const goods = `goods-${k}`;
  // The same object goes to the report and to the definition of the unit, so both agree on what
  // can be edited.
  const txi = { sci: true, tca, txar, dic };
  // The given shape is spread last and replaces whole properties. A list with `actions` of its own
  // therefore loses the default one and must name `count` again to keep it editable.
  const report: SampleReport = {
    k: goods,
    title: ttl,
    table,
    shape: {
      rows: ["shelf", "goods"],
      metrics: ["count", "worth"],
      merged: !vp,
      actions: { count: { bits: EDITABLE } },
      ...shape,
    },
    txi,
    visName: vp ? grids.grid.visName : "",
    grid: { lhv },
    ...(vp && { vp }),
  };
  // A list with `vp` is drawn as a visualization, with the style name borrowed from another grid
  // sample; without it, it is a plain grid with merged cells.
  const t = vp ? T.QUIBVISUALIZATION : T.GRID;
  return newLayout(k, ttl, [
    ...buttons(k, [goods]),
    { k: goods, t, at: [8, 60, 344, 520], look: TITLE, defn: { ttl, txi }, report },
  ]);
}

const few = newTable(12, ["Jan"]);
/**
 * New row objects carry the long names, so `few` keeps its short ones; attributes and metrics are
 * still shared with it.
 */
const longNames = {
  ...few,
  rows: few.rows.map((row) => ({ ...row, name: `${row["name"]} for whoever works in the halls beside the river` })),
};
const pictures = newTable(12, ["Jan"]);
// The limits leave a gap: a count of 10 is below 30 and one of 66 lies above 60, but 45 meets
// neither condition.
pictures.metrics[0]!.thresholds = [
  { below: 30, image: "/pictures/down.svg" },
  { from: 60, image: "/pictures/up.svg" },
];
/**
 * More than 60 goods are needed, because one list begins with the element `h60;goods` chosen,
 * which is "Adhesive 6".
 */
const many = newTable(70, ["Jan"]);
const counter = { t: 12, dt: 1, min: 0, max: 999, itv: 1 };
/**
 * The comparison is strict: id 9 with a count of 73 meets it, id 10 with exactly 80 does not. The
 * limit is written as text.
 */
const belowEighty = {
  few: { metric: "count", include: true, condition: { f: FN.LESS, ft: FNT.DEF, constants: ["80"] } },
};
const editable = { bits: EDITABLE };
const remarked = newTable(40, ["Jan"]);
// Rows have no `remark` until one is assigned, so at first a single good, "Dowels 1" with id 3,
// shows one.
remarked.attributes[2]!.forms!.push({ id: "remark", name: "Remark", source: "remark" });
Object.assign(remarked.rows[3]!, { remark: "Two boxes have to go back" });
/**
 * Metrics are keyed by their id, attributes by their id and then by that of the form. `goods` and
 * `remark` must match the ids in the table, or the editor belongs to nothing.
 */
const remarks = {
  mtx: { count: { ...counter, ikn: true } },
  att: { goods: { remark: { t: 8, dt: 9, ikn: true } } },
};
/**
 * The numbers in `forms` count through the row attributes in order: with shelf and goods, 0 is the
 * shelf and 1 the name. Where goods stand alone, 0 is the name and 1 the remark.
 */
const sharing = [
  { w: 50, forms: [0, 1], toggles: true },
  { w: 50, metrics: [0, 1], toggles: true },
];
/**
 * Copies the columns with the toggles off, so the lists that use `sharing` keep theirs.
 */
const stacked = sharing.map((column) => ({ ...column, toggles: false }));
const rated = newTable(12, ["Jan"]);
// Reads the price, so the stars begin as 2, 3 or 4.
rated.metrics.push({ id: "stars", name: "Stars", source: "price", format: "0" });
const stars = numbered(["Bad", "Poor", "Fair", "Good", "Best"]);
/**
 * The first part joins the key of the layout, the key of the report and the `ckey`, with U+001E
 * between them. It must change along with the name "chosen" that is passed to `list`.
 */
const chooses = { ck: ["chosen", "goods-chosen", "row"].join("\u001E"), ckey: "row", tks: "", all: true };

/**
 * The first argument of each list becomes the key of its layout and part of the key of its grid,
 * so no two may be alike.
 */
export const listKinds: AuthoredDocument = {
  title: "Counts in lists of many kinds",
  layouts: [
    list("year", "A month to a column", newTable(12, MONTHS), {
      rows: ["goods"],
      columns: ["month"],
      metrics: ["count"],
    }),
    list("sharing", "Columns that share a place", few, {}, { vp: layout(sharing), lhv: 0 }),
    list(
      "wrapped",
      "Long names that share a place",
      longNames,
      { letters: "#25303b;white-space:normal" },
      { vp: layout(sharing), lhv: 0 },
    ),
    list("stacked", "Stacked, with marks", few, {}, { vp: layout(stacked), lhv: 2, tca: 2 }),
    list(
      "groups",
      "In groups by what is left",
      few,
      { rows: ["band", "goods"] },
      { vp: layout([{ w: 50, forms: [1], toggles: true }, sharing[1]!], { gr: "1" }), lhv: 2 },
    ),
    list("chosen", "One of them is chosen", many, {
      rows: ["goods"],
      actions: { goods: { selector: chooses, selected: ["h60;goods"] }, count: { bits: EDITABLE } },
    }),
    list(
      "missing",
      "Where less than eighty are left",
      many,
      { rows: ["goods"], choices: belowEighty, block: { first: 1, count: 16 } },
      { dic: { mtx: { count: counter } }, tca: 2 },
    ),
    list(
      "editors",
      "An editor for each number, in blocks",
      newTable(48, ["Jan"]),
      { rows: ["goods"], block: { first: 1, count: 20 } },
      { txar: false },
    ),
    list(
      "pictures",
      "Pictures to choose from",
      pictures,
      {},
      {
        dic: { mtx: { count: { t: 3, st: 0, ipt: 1, dt: 1, vls: [10, 20, 40, 80].map((v) => ({ v })) } } },
      },
    ),
    list(
      "remarks",
      "Remarks beside the names",
      remarked,
      { rows: ["goods"], metrics: ["count"], formTitles: true, actions: { goods: editable, count: editable } },
      { txar: false, dic: remarks },
    ),
    list(
      "besideStack",
      "Remarks beside two lines",
      remarked,
      { rows: ["goods"], formTitles: true, actions: { goods: editable, count: editable } },
      {
        vp: layout([
          { w: 30, forms: [0] },
          { w: 30, forms: [1] },
          { w: 40, metrics: [0, 1] },
        ]),
        lhv: 2,
        txar: false,
        dic: remarks,
      },
    ),
    list(
      "belowNames",
      "Remarks below the names",
      remarked,
      { rows: ["goods"], formTitles: true, actions: { goods: editable, count: editable } },
      {
        vp: layout([
          { w: 50, forms: [0, 1] },
          { w: 50, metrics: [0, 1] },
        ]),
        lhv: 2,
        txar: false,
        dic: remarks,
      },
    ),
    list(
      "unsized",
      "As wide as their controls",
      rated,
      {
        rows: ["goods"],
        metrics: ["stars", "count"],
        hasNoWidths: true,
        actions: { stars: editable, count: editable },
      },
      { txar: false, dic: { mtx: { count: counter, stars: { t: 10, ipt: 1, dt: 1, vls: stars, stl: 0 } } } },
    ),
    list(
      "unsizedNames",
      "As wide as their choices",
      rated,
      {
        rows: ["goods"],
        metrics: ["stars", "count"],
        hasNoWidths: true,
        actions: { stars: editable, count: editable },
      },
      {
        txar: false,
        dic: {
          mtx: { count: counter, stars: { t: 3, st: 1, ipt: 1, dt: 1, vls: numbered(["Poor", "Fair", "Good"]) } },
        },
      },
    ),
  ],
};
