/**
 * Filters above lists to count in. Some change others: each supplier has halls of its own. Some work on the dataset, so that the
 * lists of all layouts follow, also those that stand beside no filter.
 */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, field, newLayout, TITLE } from "./forms";
import { halls } from "./supplierHalls";
import { sheet } from "./suppliers";

const FONT = "14px Arial";
const LINK = { color: "#2768a2", "text-decoration": "underline" };
type Sketch = Omit<SampleSelector, "k" | "ckey" | "title">;
/**
 * One name serves as both keys. The first choices of a list are looked up by ckey.
 */
const newSelector = (k: string, title: string, sketch: Sketch): SampleSelector => ({ k, ckey: k, title, ...sketch });
/**
 * For "supplier" and "Bright" the element is "hBright;supplier".
 */
const choose = (attribute: string, name: string) => ({ attribute, include: true, elements: [`h${name};${attribute}`] });

/** It stands beside that list, and may filter others as well. */
const control = (selector: SampleSelector, { report }: AuthoredUnit, at: Place): AuthoredUnit => ({
  ...{ k: selector.k, t: T.SELECTOR, at, look: { font: FONT, ttl: { height: "20px", font: FONT } } },
  selector: [report!, selector],
});

/** The control that counts them, also where a row has all that is there. */
const counting = (metric: string): UnitDefinition => ({
  txi: { sci: true, tca: 0, dic: { mtx: { [metric]: { t: 12, dt: 1, min: 0, max: 9999, itv: 1, ikn: true } } } },
});

// Each supplier has halls of its own

const oneOf = (attribute: string): Sketch => ({ attribute, style: STYLE.BUTTON, more: { horiz: true, iwm: 1 } });
/**
 * The hall refers to this very object in narrowedBy, so it has to be made first.
 */
const owner = newSelector("hall-supplier", "Supplier", oneOf("supplier"));
const hall = newSelector("hall", "Hall", { ...oneOf("hall"), narrowedBy: [owner] });

function newHallList(k: string, title: string, top: number, rows: string[], selectors: SampleSelector[]): AuthoredUnit {
  // A list starts with choices just for the selectors it has: Bright and North with both, North
  // with the hall alone. The ! relies on that, since a selector other than these two has no entry
  // in first.
  const first = { [owner.ckey]: choose("supplier", "Bright"), [hall.ckey]: choose("hall", "North") };
  const choices = Object.fromEntries(selectors.map(({ ckey }) => [ckey, first[ckey]!]));
  const unit = sheet(k, top, { rows, choices }, selectors);
  unit.report!.table = halls;
  // The new defn replaces that of the sheet as a whole, so the title and the counting control are
  // both given here.
  return { ...unit, at: [8, top, 344, 200], defn: { ttl: title, ...counting("count") } };
}
const ofSupplier = newHallList("hall-of-supplier", "What the supplier has there", 184, ["article"], [owner, hall]);
const ofAll = newHallList("hall-of-all", "What all suppliers have there", 392, ["supplier", "article"], [hall]);

/** The same two lists elsewhere, with these names. */
const listsIn = (place: string, top: number): [ofSupplier: AuthoredUnit, ofAll: AuthoredUnit] => [
  newHallList(`${place}-of-supplier`, "What the supplier has there", top, ["article"], [owner, hall]),
  newHallList(`${place}-of-all`, "What all suppliers have there", top + 208, ["supplier", "article"], [hall]),
];
/**
 * The second list comes 208 below the first, for its height of 200 and a gap of 8. The place of
 * far is replaced when the page is put together.
 */
const [near, far] = listsIn("far", 184);
const [first, second] = listsIn("panel", 0);
const [, inWindow] = listsIn("window", 0);
const [lower, lowest] = listsIn("low", 0);
/**
 * Just the second list is used. It starts at -84 + 208 = 124, a gap below the control that ends at
 * 116.
 */
const [, alone] = listsIn("alone", -84);
/**
 * No selectors are passed, so the two filters above aren't part of its report. It ends at 392 +
 * 660 = 1052, and the next list on the page starts at 1060.
 */
const overview: AuthoredUnit = {
  ...sheet("halls-overview", 392, { rows: ["supplier", "hall", "article"], actions: {} }),
  ...{ at: [8, 392, 344, 660], defn: { ttl: "All that is there" } },
};
overview.report!.table = halls;

const newPanels = (k: string, at: Place, panels: [title: string, unit: AuthoredUnit][], l?: boolean): AuthoredUnit => ({
  ...{ k, t: T.PANELSTACK, at, look: TITLE, defn: { sw: true, dk: 1, ttlSrc: 0 } },
  units: panels.map(([ttl, unit]) => ({ k: `${unit.k}-panel`, t: T.PANEL, defn: { ttl, l }, units: [unit] })),
});
/**
 * The panel has the title already, so the list drops its own. The counting control has to be given
 * again, because the new defn replaces the old one. A width of 342 leaves 1px on each side for the
 * border of a stack that is 344 wide.
 */
const inPanel = (list: AuthoredUnit): AuthoredUnit => ({
  ...list,
  at: [0, 0, 342, 200],
  look: {},
  defn: counting("count"),
});
/**
 * The same list also stands in a panel to count in, so the copy needs a key of its own, in the
 * unit and in the report. Empty actions and an empty defn take away the editing and its control,
 * and the spreads leave the original as it is.
 */
const toRead = ({ report, ...list }: AuthoredUnit): AuthoredUnit => {
  const k = `${list.k}-read`;
  return { ...list, k, defn: {}, report: { ...report!, k, shape: { ...report!.shape, actions: {} } } };
};

/** All that a supplier has: the filter names the group that its list belongs to, and not the list. */
const grouped = newSelector("hall-grouped", "Supplier", {
  ...{ attribute: "supplier", targets: [], more: { cgb: ["halls"], multi: true, nsb: 1, horiz: true, iwm: 1 } },
  style: STYLE.BUTTON,
});
/**
 * Its selector has no targets. What links them is the name "halls": cgb in the selector has it,
 * and cgbMap in the fourth layout maps it to the key of this list, so the two must agree.
 */
const inGroup = sheet("grouped-halls", 124, { choices: { [grouped.ckey]: choose("supplier", "Bright") } }, [grouped]);
inGroup.report!.table = halls;

/**
 * One owner and one hall selector serve the lists of four layouts, so those lists share control
 * keys. A control needn't stand beside the list whose report it has: in the third layout the hall
 * control has a report of the first, and in the fifth both controls have one of the second. The
 * fourth layout has a selector apart from these.
 */
export const chosenHalls: AuthoredDocument = {
  title: "Counts of a hall",
  layouts: [
    newLayout("L1", "Halls", [
      ...buttons("hall", [ofSupplier.k, ofAll.k]),
      control(owner, ofSupplier, [8, 56, 344, 60]),
      control(hall, ofSupplier, [8, 120, 344, 60]),
      ofSupplier,
      ofAll,
    ]),
    newLayout("L2", "In panels", [
      ...buttons("panel", [first.k, second.k]),
      newPanels(
        "hall-filters",
        [8, 56, 344, 110],
        [
          ["Supplier", control(owner, first, [8, 8, 326, 60])],
          ["Hall", control(hall, first, [8, 8, 326, 60])],
        ],
      ),
      newPanels(
        "hall-lists",
        [8, 174, 344, 250],
        [
          ["What the supplier has there", inPanel(first)],
          ["What all suppliers have there", inPanel(second)],
        ],
      ),
    ]),
    newLayout("L3", "All suppliers", [
      ...buttons("alone", [alone.k]),
      control(hall, ofSupplier, [8, 56, 344, 60]),
      alone,
    ]),
    {
      ...newLayout("L4", "All halls", [
        ...buttons("grouped", [inGroup.k]),
        control(grouped, inGroup, [8, 56, 344, 60]),
        inGroup,
      ]),
      defn: { cgbMap: { halls: inGroup.k } },
    },
    newLayout("L5", "In a window", [
      ...buttons("window", [inWindow.k]),
      control(owner, first, [8, 56, 344, 60]),
      control(hall, first, [8, 120, 344, 60]),
      field("halls-link", [8, 188, 344, 24], "What all suppliers have there", { ifw: "halls-window" }, LINK),
      {
        ...{ k: "halls-window", t: T.PANELSTACK, at: [0, 0, 344, 500], look: TITLE },
        defn: { ifw: true, ttl: "What all suppliers have there" },
        units: [
          {
            ...{ k: "halls-window-panel", t: T.PANEL, defn: { l: true } },
            units: [{ ...inPanel(inWindow), at: [0, 0, 342, 470] }],
          },
        ],
      },
    ]),
  ],
};

/**
 * The report has no selectors, so the choices of supplier and hall aren't part of it. The graph is
 * placed by hand at 1268, below a list that ends at 1260, and ends at 1448, above the panels at
 * 1456. A changed height moves what follows and the 1714 of the page.
 */
const bars: SampleReport = {
  ...{ k: "halls-bars", title: "Counted of each article", visName: "", table: halls },
  shape: { rows: ["article"], metrics: ["count"], merged: true },
};
/** The last lists and the graph come when people swipe there, the panels with the document. */
export const hallsOnOnePage: AuthoredDocument = {
  title: "All halls on one page",
  layouts: [
    newLayout(
      "L1",
      "All halls",
      [
        ...buttons(
          "far",
          [near, far, lower, lowest].map(({ k }) => k),
        ),
        control(owner, near, [8, 56, 344, 60]),
        control(hall, near, [8, 120, 344, 60]),
        near,
        overview,
        { ...far, at: [8, 1060, 344, 200] },
        { k: bars.k, t: T.GRAPH, at: [8, 1268, 344, 180], look: TITLE, defn: { ttl: bars.title }, report: bars },
        newPanels(
          "low-lists",
          [8, 1456, 344, 250],
          [
            ["What the supplier has there", inPanel(lower)],
            ["What all suppliers have there", inPanel(lowest)],
            ["What all suppliers have there, to read", toRead(inPanel(lowest))],
          ],
          true,
        ),
      ],
      1714,
    ),
  ],
};

// The lists of all layouts follow these

/** What came in March: supplier, goods, day, pieces on the delivery note. */
const CAME = [
  ["Bright", "Bolts", 4, 480],
  ["Bright", "Clamps", 4, 60],
  ["Bright", "Hinges", 12, 150],
  ["Bright", "Nails", 21, 900],
  ["Calder", "Bolts", 6, 350],
  ["Calder", "Hinges", 14, 80],
  ["Calder", "Labels", 21, 1000],
  ["Dunmore", "Clamps", 8, 120],
  ["Dunmore", "Nails", 14, 600],
  ["Dunmore", "Screws", 25, 750],
] as const;
/**
 * Months count from 0, so 2 is March. Rows 1, 5 and 9 are two pieces short, so 60 clamps sent
 * become 58 counted; rows 2, 5 and 8 have three damaged. The key of a day is its time as a number,
 * since Date objects made for the same day, as for the 4th, aren't equal.
 */
const deliveries: Table = {
  rows: CAME.map(([supplier, goods, day, sent], id) => ({
    ...{ id, supplier, goods, day: new Date(2024, 2, day), sent },
    // Some were short of a few.
    counted: sent - (id % 4 === 1 ? 2 : 0),
    damaged: id % 3 === 2 ? 3 : 0,
  })),
  attributes: [
    { id: "supplier", name: "Supplier", key: "supplier" },
    { id: "goods", name: "Goods", key: "goods", forms: [{ id: "name", name: "Goods", source: "goods" }] },
    {
      ...{ id: "day", name: "Came", key: ({ day }) => day.getTime() },
      forms: [{ id: "came", name: "Came", source: "day", type: 8 }],
    },
  ],
  metrics: [
    { id: "sent", name: "Sent", source: "sent", format: "#,##0" },
    { id: "counted", name: "Counted", source: "counted", format: "0" },
    { id: "damaged", name: "Damaged", source: "damaged", format: "0" },
  ],
};
/**
 * The three selectors below carry the same name, and the lists take these same selectors, also the
 * damaged one, which has no filter beside it.
 */
const onDataset: UnitDefinition = { dsTks: "deliveries" };
const supplier = newSelector("came-supplier", "Supplier", {
  ...{ attribute: "supplier", style: STYLE.BUTTON, more: { ...onDataset, horiz: true, iwm: 1, showall: true } },
});
const day = newSelector("came-day", "Came", { attribute: "day", style: STYLE.ATTR_QUAL, more: onDataset });
const sent = newSelector("came-sent", "Sent", { metric: "sent", style: STYLE.METRIC_SLIDER, more: onDataset });

/**
 * The metric decides three things at once: the second column, what can be edited and which metric
 * the counting control is for. The sent pieces get no edit action.
 */
function newCameList(k: string, title: string, top: number, rows: string[], metric: string): AuthoredUnit {
  const shape = { rows, metrics: ["sent", metric], actions: { [metric]: { bits: EDITABLE } } };
  const unit = sheet(k, top, shape, [supplier, day, sent]);
  unit.report!.table = deliveries;
  return { ...unit, defn: { ttl: title, ...counting(metric) } };
}
const counted = newCameList("came-counted", "Counted", 268, ["supplier", "goods"], "counted");
const damaged = newCameList("came-damaged", "Damaged", 60, ["goods"], "damaged");
const checked = newCameList("came-checked", "Counted day by day", 360, ["day", "goods"], "counted");
/**
 * The copy gets targets of its own, because the same selector stands beside different lists in
 * different layouts. Its keys stay those of the selector that the lists hold.
 */
const besideList = (selector: SampleSelector, list: AuthoredUnit, at: Place) =>
  control({ ...selector, targets: [list.k] }, list, at);

/**
 * The filters need 60 + 140 + 110 = 310, more than the 296 of the stack, so the panel has to
 * scroll.
 */
const filters: AuthoredUnit = {
  ...{ k: "came-filters", t: T.PANELSTACK, at: [8, 56, 344, 296], look: { ttl: { height: "24px" } } },
  defn: { ifp: true, cas: false, ttl: "Filters" },
  units: [
    {
      ...{ k: "came-panel", t: T.PANEL, look: { overflow: "auto" }, defn: { l: true } },
      units: [
        besideList(supplier, checked, [0, 0, 330, 60]),
        besideList(day, checked, [0, 0, 330, 140]),
        besideList(sent, checked, [0, 0, 330, 110]),
      ],
    },
  ],
};

export const filteredDeliveries: AuthoredDocument = {
  title: "What came in March",
  layouts: [
    newLayout("L1", "Counted", [
      ...buttons("counted", [counted.k]),
      besideList(supplier, counted, [8, 56, 344, 60]),
      besideList(day, counted, [8, 120, 344, 140]),
      counted,
    ]),
    newLayout("L2", "Damaged", [...buttons("damaged", [damaged.k]), damaged]),
    newLayout("L3", "All filters", [...buttons("checked", [checked.k]), filters, checked]),
  ],
};

// Filters as high as what they have

const several: UnitDefinition = { multi: true };
/**
 * It has the same sketch as owner but a key of its own, and the first choice of the lists below is
 * stored under that key.
 */
const ofWhom = newSelector("sized-supplier", "Supplier", oneOf("supplier"));
/**
 * The order counts: the narrow column takes the first three and so leaves out the selector by
 * count.
 */
const sized = [
  ofWhom,
  newSelector("sized-hall", "Hall", {
    ...{ attribute: "hall", style: STYLE.CHECKBOX, narrowedBy: [ofWhom] },
    more: { ...several, showall: true },
  }),
  newSelector("sized-article", "Article", { attribute: "article", style: STYLE.SEARCH_BOX, more: several }),
  newSelector("sized-count", "Counted", { metric: "count", style: STYLE.METRIC_QUAL }),
];
const choices = { [ofWhom.ckey]: choose("supplier", "Bright") };
const newSizedList = (k: string, top: number): AuthoredUnit => {
  const unit = sheet(k, top, { rows: ["hall", "article"], choices }, sized);
  unit.report!.table = halls;
  return unit;
};
const belowSized = newSizedList("sized-halls", 364);
const besideSized = newSizedList("beside-sized", 8);

const growing = (k: string, list: AuthoredUnit, at: Place, selectors: SampleSelector[], look = {}): AuthoredUnit => ({
  ...{ k: `${k}-filters`, t: T.PANELSTACK, at, look: { ttl: { height: "24px" } } },
  defn: { ifp: true, cas: true, ttl: "Filters" },
  units: [
    {
      ...{ k: `${k}-panel`, t: T.PANEL, look: { overflow: "auto" }, defn: { l: true } },
      units: selectors.map((selector) => {
        const unit = control(selector, list, [0, 0, 330, 0]);
        // The undefined has to come last, so that no height from the looks before it stays. The
        // place has a height of 0 too, which leaves the height to the contents.
        return { ...unit, look: { ...unit.look, ...look, height: undefined } };
      }),
    },
  ],
});

/**
 * In the second layout the column ends at 8 + 120 = 128, so the list is moved to 136, where its
 * width of 216 leaves 8 of the 360 at the right.
 */
export const growingFilters: AuthoredDocument = {
  title: "Halls behind filters",
  layouts: [
    newLayout("L1", "Halls", [growing("sized", belowSized, [8, 8, 344, 348], sized), belowSized]),
    newLayout("L2", "At the side", [
      growing("narrow", besideSized, [8, 8, 120, 564], sized.slice(0, 3), { border: "4px solid #cfd7de" }),
      { ...besideSized, at: [136, 8, 216, 564] },
    ]),
  ],
};
