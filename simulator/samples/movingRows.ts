/** Goods whose rows move, come and go with what people enter: the server sorts or filters them by the edited counts. */
import { FN, FNT } from "../../src/core/locale/exprCodes";
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredLayout, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Row, Table } from "../reports/table";
import { buttons, field, fieldControl, newLayout, TITLE } from "./forms";
import { uploader } from "./photos";

/**
 * The position in this list becomes the id, from 0 to 19. The counts below differ from each other
 * only as long as there are no more than twenty names.
 */
const GOODS =
  "Adhesive,Bolts,Clamps,Dowels,Earplugs,Fuses,Gloves,Hinges,Inks,Jacks,Keys,Labels,Masks,Nails,Oil,Paint,Rope,Screws,Tape,Washers".split(
    ",",
  );

/** They come one by one, and each makes its row higher. */
const pictureOf = ({ id }: Row) => `${location.origin}/pictures/box.svg?after=${(id + 1) * 500}`;

/**
 * Since 7 and 20 share no factor, `(id * 7) % 20` meets each number from 0 to 19 once: the counts
 * are 5, 10 and so on to 100, without ties, and add up to 1050. Bolts have id 1, so 5 + 7 * 5 = 40
 * pieces at a price of 3, worth 120. Each shelf gets four goods. The picture has the same key as
 * the goods, so it adds no rows when both stand side by side.
 */
const table: Table = {
  rows: GOODS.map((name, id) => ({
    id,
    name,
    shelf: "ABCDE"[id % 5],
    count: 5 + ((id * 7) % 20) * 5,
    price: 2 + (id % 3),
  })),
  attributes: [
    { id: "goods", name: "Goods", key: "id", forms: [{ id: "name", name: "Goods", source: "name" }] },
    { id: "shelf", name: "Shelf", key: "shelf" },
    { id: "picture", name: "Picture", key: "id", forms: [{ id: "box", name: "Picture", source: pictureOf, type: 4 }] },
  ],
  metrics: [
    { id: "count", name: "Counted", source: "count", format: "0" },
    { id: "running", name: "So far", source: "count", format: "#,##0", over: "running" },
    { id: "share", name: "Per mille", source: "count", format: "0", over: "share" },
    { id: "worth", name: "Worth", source: ({ count, price }) => count * price, format: "#,##0" },
  ],
};

/**
 * The maximum of 999 leaves room above the highest single count, 100, but not for the sum of all
 * goods, 1050. The list with one sum therefore brings its own maximum.
 */
const counter = { t: 12, dt: 1, min: 0, max: 999, itv: 5, ikn: true };
/**
 * The key `count` must be the id of the metric that `actions` makes editable.
 */
const dic = { mtx: { count: counter } };

/**
 * The key names the unit and its report alike, and buttons aim at it. `shape` and `txi` are spread
 * last and only one level deep: a caller's `actions` or `dic` replaces the default as a whole, so
 * it has to repeat what it wants to keep. With the default place a list ends at 60 + 520 = 580.
 */
const newList = (k: string, ttl: string, shape: Partial<Shape>, txi: object, top = 60, height = 520): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [8, top, 344, height],
  look: TITLE,
  defn: { ttl, txi: { sci: true, tca: 0, dic, ...txi } },
  report: {
    k,
    title: ttl,
    visName: "",
    table,
    grid: { lhv: 3 },
    shape: {
      rows: ["goods"],
      metrics: ["count", "worth"],
      merged: true,
      actions: { count: { bits: EDITABLE } },
      ...shape,
    },
  },
});

/** A layout with one list of the goods. */
const list = (
  k: string,
  ttl: string,
  shape: Partial<Shape>,
  txi: object = {},
  targets = [`goods-${k}`],
): AuthoredLayout => newLayout(k, ttl, [...buttons(k, targets), newList(`goods-${k}`, ttl, shape, txi)]);

const most = [{ by: "count", descending: true }];
/**
 * Eight rows are fewer than the twenty goods, and fewer than the seventeen below ninety, so an
 * edit can carry a row from one block into another.
 */
const block = { first: 1, count: 8 };

/** Its rows with a graph of them below. */
function listWithGraph(k: string, ttl: string): AuthoredLayout {
  // Places are counted from the corner of the unit, not of the page. The two parts take 340 + 152
  // = 492 of its 520 pixels.
  const part = (top: string, height: string) => ({ left: "0px", top, width: "344px", height });
  const goods = newList(`goods-${k}`, ttl, { sort: most }, { txar: true });
  // The new type, look and definition must come after the spread, or the grid's own would win.
  // Title and `txi` survive only because `goods.defn` is spread again inside.
  return newLayout(k, ttl, [
    ...buttons(k, [goods.k]),
    {
      ...goods,
      t: T.GRIDGRAPH,
      look: { ...TITLE, gd: part("0px", "340px"), gp: part("340px", "152px") },
      defn: { ...goods.defn, gp: 0, ga: 70 },
    },
  ]);
}

/**
 * The limit is passed as text. The key `few` is only a name for the choice and stays the same for
 * any limit.
 */
const lessThan = (count: string) => ({
  few: { metric: "count", include: true, condition: { f: FN.LESS, ft: FNT.DEF, constants: [count] } },
});
/**
 * At first nine goods pass, those with 5 to 45. Bolts with 40 leave the list once someone enters
 * 60.
 */
const few = lessThan("50");

/**
 * Neighbours differ in few settings, so that their behaviour can be compared: those titled "once
 * submitted" go without `txar`, those with marks have `tca` 2. In the first list of blocks the
 * running sum depends on the order, so a moved row changes the sums of others as well.
 */
export const movingRows: AuthoredDocument = {
  title: "Goods by what is left of them",
  layouts: [
    list("most", "Most first", { sort: most }, { txar: true }),
    list("submitted", "Most first, once submitted", { sort: most }),
    list("few", "Less than fifty", { choices: few }, { txar: true }),
    list("blocks", "Most first, in blocks", { sort: most, metrics: ["count", "running"], block }, { txar: true }),
    list("blocksSubmitted", "Most first, in blocks, once submitted", { sort: most, block }),
    list("marked", "Most first, with marks, once submitted", { sort: most }, { tca: 2 }),
    list("markedBlocks", "Most first, with marks, in blocks", { sort: most, block }, { tca: 2, txar: true }),
    listWithGraph("graph", "Most first, with a graph"),
    list("shelves", "By shelf", { rows: ["shelf", "goods"], sort: most, totals: ["goods"] }, { txar: true }),
    list("fewBlocks", "Less than ninety, in blocks", { choices: lessThan("90"), block }, { txar: true }),
    list("pictures", "Pictures that come late", { rows: ["picture", "goods"], metrics: ["count"] }),
  ],
};

/** How people hold the phone chooses the list. */
const [UPRIGHT, LYING] = [1, 2];
/**
 * The `or` of each layout tells the two apart. Their lists have different keys but read the same
 * table.
 */
export const bothSides: AuthoredDocument = {
  title: "Goods on both sides",
  layouts: [
    { ...list("upright", "As they come", {}, {}, []), defn: { or: UPRIGHT } },
    { ...list("lying", "Most first", { sort: most }, { txar: true }, []), defn: { or: LYING } },
  ],
};

/** Two lists of the same goods. Without targets the buttons are for both. */
const two = (
  k: string,
  ttl: string,
  isCalculated: boolean,
  targets: string[] = [],
  more: Partial<Shape> = {},
): AuthoredLayout => {
  // `more` reaches the upper list alone, so with `block` only that one comes in blocks.
  const above = { sort: most, metrics: ["count", "running"], ...more };
  // No `descending` here: the order is the reverse of the list above. Shares depend on the sum of
  // all goods, so one edit can change every row.
  const below = { sort: [{ by: "count" }], metrics: ["count", "share"] };
  // The upper list ends at 316 and the lower one starts 8 pixels further on, at 324. Both together
  // end at 580, like a single list.
  const lists = [
    newList(`${k}-above`, "Most first", above, { txar: isCalculated }, 60, 256),
    newList(`${k}-below`, "Least first", below, { txar: isCalculated }, 324, 256),
  ];
  // Each can take the whole page.
  return newLayout(k, ttl, [...buttons(k, targets), ...lists.map((one) => ({ ...one, defn: { ...one.defn, eo: 2 } }))]);
};

/** A list whose button leads on once people have submitted. The remark belongs to no button. */
const followed = (k: string, ttl: string, after: UnitDefinition): AuthoredLayout =>
  newLayout(k, ttl, [
    ...buttons(k, [`${k}-list`], after),
    field(`${k}-remark`, [244, 8, 108, 40], "Remark", { n: "Remark", ...fieldControl({ t: 1, ipt: 0, dt: 8 }) }),
    newList(`${k}-list`, "Most first", { sort: most }, {}),
  ]);

/**
 * `ckey` must equal the key under `choices` in the list below, since that ties the buttons to the
 * filter.
 */
const shelf: SampleSelector = {
  k: "shelf",
  ckey: "shelf",
  title: "Shelf",
  style: SELECTOR_STYLES.BUTTON,
  attribute: "shelf",
  more: { horiz: true, iwm: 1 },
};
/**
 * Starts with shelf A chosen; the element is written as "h", the value, a semicolon and the
 * attribute's id. Its goods are Fuses with 80, Keys with 55, Paint with 30 and Adhesive with 5, in
 * this order.
 */
const onShelf = newList(
  "shelf-list",
  "Most first",
  { sort: most, choices: { shelf: { attribute: "shelf", include: true, elements: ["hA;shelf"] } } },
  { txar: true },
  132,
  448,
);
// `newList` takes no selectors, so they are added afterwards. The unit of buttons below holds this
// same report object, not a copy.
onShelf.report!.selectors = [shelf];
const chosenShelf = newLayout("one", "One shelf", [
  ...buttons("one", [onShelf.k]),
  { k: shelf.k, t: T.SELECTOR, at: [8, 60, 344, 60], look: { font: "14px Arial" }, selector: [onShelf.report!, shelf] },
  onShelf,
]);

/**
 * Both fields carry the same `value` but different keys and names, which makes them two views of
 * one state.
 */
const state = (k: string, top: number): AuthoredUnit => ({
  ...field(k, [8, top, 228, 40], "Good", { n: k, ...fieldControl({ t: 1, ipt: 0, dt: 8 }) }),
  value: "state",
});

/** The server calculates with each of them. */
const pack = (k: string, top: number): AuthoredUnit => {
  // Takes `txi` out so that the flag can be added to it. Setting a new `txi` outright would lose
  // what the control had put there.
  const { txi, ...defn } = fieldControl(counter);
  return field(k, [8, top, 228, 40], "10", { n: k, ...defn, txi: { ...txi, txar: true } });
};

/** What follows a submit, and who else is at the same goods. */
export const afterSubmit: AuthoredDocument = {
  title: "Goods, and what comes after",
  layouts: [
    followed("again", "Begins anew", { sac: 8 }),
    followed("report", "Opens a report", { sac: 16, rsid: "plain", rst: 3 }),
    two("both", "For both lists", false),
    two("sums", "Both calculated", true),
    two("sumsBlocks", "Both calculated, one in blocks", true, [], { block }),
    newLayout("upper", "Begins anew above", [
      ...buttons("upper", ["upper-most"], { sac: 8 }),
      newList("upper-most", "Most first", { sort: most }, { txar: true }, 60, 256),
      newList("upper-least", "Least first", { sort: [{ by: "count" }] }, { txar: true }, 324, 256),
    ]),
    chosenShelf,
    list(
      "locked",
      "Locked from 120",
      { sort: most, actions: { count: { bits: EDITABLE, locksFrom: 120 } } },
      { txar: true },
    ),
    newLayout("whole", "All in all", [
      ...buttons("whole", ["whole-sum"]),
      newList(
        "whole-sum",
        "All goods",
        { rows: [] },
        { txar: true, dic: { mtx: { count: { ...counter, max: 9999 } } } },
      ),
    ]),
    newLayout("state", "One state in two fields", [...buttons("state", []), state("above", 60), state("below", 112)]),
    newLayout("packs", "Full and open packs", [
      ...buttons("packs", []),
      pack("packs-full", 60),
      pack("packs-open", 112),
    ]),
    newLayout("field", "Less than fifty, beside a field", [
      ...buttons("field", []),
      pack("field-packs", 60),
      newList("field-list", "Less than fifty", { choices: few }, { txar: true }, 112, 468),
    ]),
    newLayout("photos", "Photos beside a list", [
      ...buttons("photos", []),
      uploader("photos-taken", [8, 60, 168, 100], "What is damaged"),
      newList("photos-list", "Most first", { sort: most }, { txar: true }, 168, 412),
    ]),
  ],
};
