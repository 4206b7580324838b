/** A stocktaking whose columns are edited, each with a control of its own. The server keeps the changes. */
import { DTP } from "../../src/core/locale/exprCodes";
import { EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import { reportsOf, type SampleReport } from "../reports/SampleReport";
import type { Attribute, Metric, Row, Table } from "../reports/table";
import { buttons, field, fieldControl, named, newLayout, numbered, offAndOn, TITLE } from "./forms";
import { layout } from "./grids";

/**
 * There are twenty names, and other parts count on it: the titles that speak of 160 goods on eight
 * shelves, the blocks of 20 and the two shelves of ten.
 */
const GOODS =
  "Bandages,Candles,Clamps,Dowels,Earplugs,Fuses,Gloves,Hinges,Labels,Lamps,Masks,Nails,Paint,Pallets,Rope,Sandpaper,Screws,Solder,Tape,Washers";
const SUPPLIERS = ["Arden & Sons", "Brightwater", "Calder Works", "Dunmore", "Eastfield"];
/**
 * The rows and the controls both take their values from here, so a quality in a row is also one
 * that can be chosen.
 */
const QUALITIES = ["Good", "Fair", "Poor"];
/**
 * Five marks, as many as the values 1 to 5 that stars and opinion take in the rows.
 */
const MARKS = ["Bad", "Poor", "Fair", "Good", "Best"];

/**
 * Every value follows from the id, so the data are the same at each start. Pallets, with id 13,
 * are due on 2/14/2027 at 3:30:00 AM, have no note, a count of 49 and a discount of 5. The
 * remainders keep values within the limits of their controls: filled stays from 0 to 1 and the
 * discount from 0 to 15. An opinion is text, while stars are a number.
 */
const rows: Row[] = GOODS.split(",").map((name, id) => ({
  id,
  name,
  note: id % 3 ? "" : `Shelf ${id + 1}`,
  due: `${(id % 12) + 1}/${(id % 27) + 1}/2027`,
  at: `${(id % 11) + 1}:${id % 2 ? "30" : "00"}:00 AM`,
  supplier: SUPPLIERS[id % SUPPLIERS.length],
  quality: QUALITIES[id % QUALITIES.length],
  trend: id % 2 ? "down" : "up",
  code: `40063813${1000 + id}`,
  signed: "",
  opinion: `${(id % 5) + 1}`,
  count: 10 + id * 3,
  price: 1.5 + id,
  discount: (id % 4) * 5,
  filled: (id % 11) / 10,
  checked: id % 2,
  urgent: Number(id % 5 === 0),
  stars: (id % 5) + 1,
}));

/**
 * The id is also the field of the row that the form reads, and the key of its control further
 * down.
 */
const editable = (name: string, id: string, dt?: number) => ({ id, name, source: id, dt });

/**
 * The layouts name forms by position: 0 is the name, 1 the note and 4 the supplier. A new form
 * belongs at the end, or those numbers shift. The key is the id, so a row stays the same one when
 * its name is edited.
 */
const goods: Attribute = {
  id: "goods",
  name: "Goods",
  key: "id",
  forms: [
    editable("Goods", "name"),
    editable("Note", "note"),
    editable("Due", "due", DTP.DATE),
    editable("At", "at", DTP.TIME),
    editable("Supplier", "supplier"),
    editable("Quality", "quality"),
    editable("Trend", "trend"),
    editable("Code", "code"),
    editable("Signed", "signed"),
    editable("Opinion", "opinion"),
  ],
};

/**
 * Layouts count these from 0 as well: 3 is checked, 5 stars, 6 filled and 7 worth. The order
 * differs from that of the controls, which are found by id. Worth is calculated, 10 times 1.50 or
 * 15.00 for Bandages, and has no control.
 */
const metrics: Metric[] = [
  { id: "count", name: "Counted", source: "count", format: "0" },
  { id: "price", name: "Price", source: "price", format: "0.00" },
  { id: "discount", name: "Discount", source: "discount", format: "0" },
  { id: "checked", name: "Checked", source: "checked", format: "0" },
  { id: "urgent", name: "Urgent", source: "urgent", format: "0" },
  { id: "stars", name: "Stars", source: "stars", format: "0" },
  { id: "filled", name: "Filled", source: "filled", format: "0.0" },
  { id: "worth", name: "Worth", source: ({ count, price }) => count * price, format: "0.00" },
];

/**
 * Tables made by stockWith share these rows, while the shelves copy them with new ids and names:
 * Candles, 1 here, become Candles B with 21.
 */
const stock: Table = { rows, attributes: [goods], metrics };

/** The same goods on eight shelves. */
const shelves: Table = {
  ...stock,
  rows: [..."ABCDEFGH"].flatMap((shelf, at) =>
    rows.map((row) => ({ ...row, id: at * rows.length + Number(row.id), name: `${row.name} ${shelf}` })),
  ),
};

/** How the server says which control edits which column. */
const controls = {
  att: {
    goods: {
      name: { t: 1, dt: 9, req: true, ml: 40, ikn: true },
      note: { t: 8, dt: 9, sp: true, pl: 24 },
      due: { t: 5, dt: 14 },
      at: { t: 6, dt: 15, itv: 5 },
      supplier: { t: 3, st: 0, ipt: 2, k: "suppliers", dt: 9 },
      quality: { t: 3, st: 1, ipt: 1, dt: 9, vls: named(QUALITIES) },
      trend: {
        t: 7,
        ipt: 1,
        dt: 9,
        vls: ["up", "down"].map((v) => ({ v, n: `${location.origin}/pictures/${v}.svg` })),
      },
      code: { t: 13, dt: 9 },
      signed: { t: 9, dt: 9 },
      opinion: { t: 14, ipt: 1, dt: 9, vls: numbered(MARKS), mint: "worst", maxt: "best" },
    },
  },
  mtx: {
    count: { t: 12, dt: 1, min: 0, max: 999, itv: 1, ikn: true },
    price: { t: 1, dt: 6, emin: true, min: 0, ikn: true },
    discount: { t: 4, ipt: 0, dt: 1, min: 0, max: 50, itv: 5 },
    checked: { t: 2, dt: 1, stl: 0, vls: offAndOn },
    urgent: { t: 2, dt: 1, stl: 1, vls: [{ v: 0 }, { v: 1 }] },
    filled: { t: 4, dm: 1, ipt: 0, dt: 6, min: 0, max: 1, itv: 0.1 },
    stars: { ikn: true, t: 10, ipt: 1, dt: 1, vls: numbered(MARKS), stl: 0 },
  },
};

/** Of all that is known of the goods, only this. */
const stockWith = (form: string): Table => ({
  ...stock,
  attributes: goods.forms!.filter(({ id }) => id === form).map((one) => ({ ...goods, name: one.name, forms: [one] })),
});

/**
 * The ids of the metrics come from the controls, so worth is left out and can't be edited, and a
 * metric that gets a control is editable at once.
 */
const ids = ["goods", ...Object.keys(controls.mtx)];
/**
 * The action of goods stands for all its forms together, as they belong to one attribute.
 */
const shape = {
  rows: ["goods"],
  formTitles: true,
  metrics: metrics.map(({ id }) => id),
  actions: Object.fromEntries(ids.map((id) => [id, { bits: EDITABLE }])),
};
/**
 * Reports spread this and then replace whole entries, not parts of them. One that sets its own
 * grid therefore loses the list of suppliers, which the supplier's control finds under the key
 * suppliers. The report without titles does so, but it shows no suppliers.
 */
const common = {
  isReport: true,
  table: stock,
  shape,
  // Two of them have one name.
  grid: { lhv: 2, dcv: { suppliers: named([...SUPPLIERS, "Brightwater"]) } },
};
/** More rows than a phone draws at once, each with a remark that is typed in its cell. */
const long = {
  ...common,
  table: shelves,
  txi: {
    sci: true,
    tca: 2,
    txar: false,
    dic: { att: { goods: { note: { t: 8, dm: 1, dt: 9 } } }, mtx: { count: controls.mtx.count } },
  },
  vp: layout([
    { w: 30, forms: [0], toggles: true },
    { w: 40, metrics: [0], toggles: true },
    { w: 30, forms: [1], toggles: true },
  ]),
};
/**
 * With 160 goods this makes eight blocks, and counting starts at 1.
 */
const inBlocks = { ...shape, block: { first: 1, count: 20 } };
/**
 * The inner txi is copied as well, so that the reports made from long keep txar false.
 */
const calculated = { ...long, txi: { ...long.txi, txar: true } };

/**
 * Widths without isFixed are shares that add up to 100. In stockTexts the ten widths stand in the
 * order of the forms, so the position is the form's index. In stockNumbers each pair is a width
 * and the index of a metric, which puts worth, 7, right after the count from which it is
 * calculated. The report without titles gives goods an empty action, so its names stay as they are
 * while count and stars are edited.
 */
export const stocktaking = reportsOf("InteractiveGridAjaxVisualizationStyle", {
  stock: {
    ...common,
    title: "Editable: stocktaking",
    txi: { sci: true, tca: 0, txar: false, dic: controls },
    vp: layout([
      { w: 40, forms: [0, 4], toggles: true },
      { w: 35, metrics: [0], toggles: true },
      { w: 25, metrics: [4], toggles: true },
    ]),
  },
  stockStacked: {
    ...common,
    title: "Editable: two lines beside columns that take turns",
    txi: { sci: true, tca: 0, txar: false, dic: controls },
    vp: layout([
      { w: 34, forms: [0, 4] },
      { w: 33, metrics: [0, 7] },
      { w: 33, metrics: [1, 3, 5, 6], toggles: true },
    ]),
  },
  stockUntitled: {
    ...common,
    title: "Editable: without titles, beside names that stay",
    table: stockWith("name"),
    shape: { ...shape, metrics: ["count", "stars"], actions: { ...shape.actions, goods: {} }, hides: ["titles"] },
    grid: { lhv: 1 },
    txi: { sci: true, tca: 2, txar: false, dic: controls },
  },
  stockTexts: {
    ...common,
    title: "Editable: controls for texts, dates and choices",
    shape: { ...shape, metrics: [] },
    txi: { sci: true, tca: 2, txar: false, dic: controls },
    vp: layout(
      [98, 88, 114, 115, 135, 212, 70, 136, 78, 200].map((w, form) => ({
        w,
        isFixed: true,
        forms: [form],
        toggles: true,
      })),
    ),
  },
  stockNumbers: {
    ...common,
    title: "Editable: controls for numbers, calculated anew",
    txi: { sci: true, tca: 2, txar: true, dic: controls },
    vp: layout([
      { w: 98, isFixed: true, forms: [0], toggles: true },
      ...[
        [130, 0],
        [72, 7],
        [80, 1],
        [100, 2],
        [150, 6],
        [100, 3],
        [85, 4],
        [130, 5],
      ].map(([w, metric]) => ({ w: w!, isFixed: true, metrics: [metric!], toggles: true })),
    ]),
  },
  stockLong: { ...long, title: "Editable: 160 goods at once" },
  stockBlocks: { ...long, title: "Editable: 160 goods in blocks of 20", shape: inBlocks },
  sumsLong: { ...calculated, title: "Editable: 160 goods, calculated anew" },
  sumsBlocks: { ...calculated, title: "Editable: 160 goods in blocks, calculated anew", shape: inBlocks },
});

/** Opens over the document, with fields of its own. */
const remarks: AuthoredUnit = {
  k: "remarks",
  t: T.PANELSTACK,
  at: [0, 0, 280, 200],
  look: { ...TITLE, "background-color": "#ffffff" },
  defn: { ifw: true, ttl: "Remarks" },
  units: [
    {
      k: "remarks-panel",
      t: T.PANEL,
      defn: { l: true },
      units: [
        field("remark", [12, 12, 250, 40], "None", { n: "Remark", ...fieldControl({ t: 1, ipt: 0, dt: 8 }) }),
        field("found", [12, 64, 250, 40], "Good", {
          n: "Found",
          ...fieldControl({ t: 3, st: 0, ipt: 1, dt: 9, vls: named(QUALITIES) }),
        }),
        // They ask first.
        ...buttons("remarks", ["remarks"], { dpCfm: true }).map((button) => {
          // A place is left, top, width and height. The old top is skipped, and the rest keeps the
          // size. Each button must come with a place, as taking apart an undefined one would
          // throw.
          const [left, , ...size] = button.at!;
          // The field above ends at 104, so 116 leaves 12 between it and the buttons. Left and
          // width are kept, so they stay side by side.
          return { ...button, at: [left, 116, ...size] as Place };
        }),
      ],
    },
  ],
};

/** A plain grid of the document with that form and these metrics. */
const sheet = (
  k: string,
  at: Place,
  form: string,
  shown: string[] = [],
  ttl?: string,
  block?: Shape["block"],
): AuthoredUnit => ({
  k,
  t: T.GRID,
  at,
  look: ttl ? TITLE : undefined,
  defn: { txi: stocktaking.stock.txi, ttl },
  report: {
    ...stocktaking.stock,
    k,
    visName: "",
    table: stockWith(form),
    shape: { ...shape, metrics: shown, merged: true, block },
  },
});

/** Every control that stands in its cell, enlarged with the document. */
export const inspection: AuthoredDocument = {
  title: "Goods and their state",
  layouts: [
    newLayout(
      "L1",
      "State",
      [
        ...buttons("state", ["quality", "marks", "opinions"]),
        sheet("quality", [8, 56, 344, 184], "quality", [], "Quality"),
        sheet("marks", [8, 252, 344, 184], "trend", ["stars", "filled", "urgent"], "Stars"),
        sheet("opinions", [8, 448, 344, 184], "opinion", ["checked"], "Opinions"),
      ],
      640,
    ),
  ],
};

/** One list comes in blocks, and is below the end of the page when the phone lies on its side. */
export const scanning: AuthoredDocument = {
  title: "Goods and their codes",
  layouts: [
    newLayout(
      "L1",
      "Codes",
      [
        ...buttons("scanned", ["counted-goods", "codes"]),
        sheet("counted-goods", [8, 56, 344, 280], "name", ["count"], "Counted"),
        sheet("codes", [8, 348, 344, 280], "code", ["count"], "Codes", { first: 1, count: 8 }),
      ],
      640,
    ),
  ],
};

/** One of the editable grids with buttons above it. */
const form = (report: SampleReport, title: string, more?: UnitDefinition): AuthoredDocument => ({
  title,
  layouts: [
    newLayout(
      "L1",
      "Goods",
      [
        ...buttons(report.k, [report.k], more),
        { k: report.k, t: T.QUIBVISUALIZATION, at: [0, 56, 360, 560], defn: { txi: report.txi }, report },
      ],
      616,
    ),
  ],
});

/**
 * The first two share one report object, and with it the key of the grid, and differ in their
 * title and in what their buttons are given.
 */
export const stockForms = {
  stock: form(stocktaking.stock, "Stocktaking"),
  chosenGoods: form(stocktaking.stock, "Stocktaking of chosen goods", { sac: 8 }),
  /** Asks before it submits, and thanks afterwards. */
  stockNumbers: form(stocktaking.stockNumbers, "What the stock is worth", {
    dpCfm: true,
    sac: 1,
    msg: "The stock is up to date. Thank you!",
  }),
};

/**
 * Pairs of a name and a value, parted by semicolons. The names must be those that the fields in
 * the remarks carry as n, Remark and Found, and Fair has to be one of the qualities. A space is
 * written as %20.
 */
const LAST_WEEK = "zorv://document?evt=2048258&txData=Remark,Two%20are%20missing;Found,Fair";

/** The edits of its grid wait until the user submits or discards them. */
export const stockDocument: AuthoredDocument = {
  title: "Stocktaking with its buttons",
  layouts: [
    newLayout("L1", "Goods", [
      ...buttons("counted", ["goods", "place", "remarks"]),
      field("place", [244, 8, 108, 40], "Shelf 12", { n: "Shelf", ...fieldControl({ t: 1, ipt: 0, dt: 8 }) }),
      field("remarks-link", [8, 56, 100, 28], "Remarks", { ifw: "remarks" }, { color: "#2768a2" }),
      // Fills in the fields there.
      field("last-week", [120, 56, 100, 28], "As last week", { url: LAST_WEEK }, { color: "#2768a2" }),
      remarks,
      sheet("goods", [8, 88, 344, 492], "name", ["count"]),
    ]),
  ],
};

/**
 * Starting at 0 it holds Bandages to Lamps, and at 10 Masks to Washers.
 */
const shelf = (k: string, name: string, first: number): AuthoredUnit => {
  // The report is taken out so that it can be put back with fewer rows. The place starts at 0, 0
  // because it counts from the panel.
  const { report, ...list } = sheet(k, [0, 0, 342, 480], "name", ["count"]);
  const { table } = report!;
  // A new table with a part of the rows, so the stock itself keeps all twenty. The ids are not
  // renumbered: the lower shelf has 10 to 19, and no row is on both.
  const goodsThere = { ...table, rows: table.rows.slice(first, first + 10) };
  // The panel gets a key of its own, since the grid inside keeps k, and that is the key by which
  // the buttons of the document name it.
  return {
    k: `${k}-panel`,
    t: T.PANEL,
    defn: { ttl: name },
    units: [{ ...list, report: { ...report!, table: goodsThere } }],
  };
};

/** Both lists have numbers to type, and people swipe from one to the other. */
export const stockPanels: AuthoredDocument = {
  title: "Goods on two shelves",
  layouts: [
    newLayout("L1", "Shelves", [
      ...buttons("shelves", ["upper-shelf", "lower-shelf"]),
      {
        k: "shelves",
        t: T.PANELSTACK,
        at: [8, 60, 344, 512],
        look: TITLE,
        defn: { sw: true, dk: 1, ttlSrc: 0 },
        units: [shelf("upper-shelf", "Upper shelf", 0), shelf("lower-shelf", "Lower shelf", 10)],
      },
    ]),
  ],
};
