/** A document to which people add photos, each kind in a place of its own. The server keeps ten rows for each of them. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, field, newLayout, TITLE } from "./forms";

/** Ten rows, or as many for each supplier, or whatever has photos of its own. */
const newRows = (suppliers: readonly string[], name: string): Table => ({
  rows: suppliers.flatMap((supplier) =>
    Array.from({ length: 10 }, (_, id) => ({ supplier, id, photo: "", note: "", taken: 0 })),
  ),
  attributes: [
    { id: "supplier", name, key: "supplier" },
    {
      id: "row",
      name: "Row",
      key: "id",
      forms: [
        { id: "photo", name: "Photo", source: "photo" },
        { id: "note", name: "Note", source: "note" },
      ],
    },
  ],
  metrics: [{ id: "taken", name: "Taken", source: "taken", format: "0" }],
});

/**
 * The key k names both the unit and its report. One supplier, as by default, makes ten rows, and
 * four make forty, of which the first supplier's ten are picked at the start: for the items below,
 * the filter reads hKettle;supplier. The list of suppliers must not be empty, because the filter
 * takes its first entry.
 */
export const uploader = (k: string, at: Place, title: string, suppliers = [""], name = "Supplier"): AuthoredUnit => ({
  k,
  t: T.QUIBVISUALIZATION,
  at,
  look: TITLE,
  defn: { ttl: title, tt: 2, eo: 2 },
  report: {
    k,
    title,
    visName: "AndroidPhotoUploaderStyle",
    table: newRows(suppliers, name),
    shape: { rows: ["row"], formTitles: true, metrics: ["taken"], only: [`h${suppliers[0]};supplier`] },
  },
});

/**
 * Row ids run from 0 to 9 again for each item, so a row is told apart by item and id together.
 */
const ITEMS = ["Kettle", "Lamp", "Mixer", "Radio"];
/**
 * An element is written as h, the key, a semicolon and the attribute's id. It has to name one of
 * the items above.
 */
const FIRST = ["hKettle;supplier"];
const item: SampleSelector = {
  ...{ k: "item", ckey: "item", title: "Item", attribute: "supplier" },
  style: SELECTOR_STYLES.BUTTON,
  more: { horiz: true, iwm: 1 },
};

/** One item at a time, chosen beside the photos. */
const chosen = uploader("chosen", [8, 132, 168, 150], "Photos of it", ITEMS, "Item");
// The report is changed in place, so the selector unit in layout L3, which is given this same
// object, sees the selector too.
Object.assign(chosen.report!, { selectors: [item] });
// The uploader has already fixed its filter on Kettle. It is cleared here so that the choice alone
// says which item is on show, and the key of the choice has to be the selector's own, item.
Object.assign(chosen.report!.shape, {
  only: undefined,
  choices: { item: { attribute: "supplier", include: true, elements: FIRST } },
});

/** Each item of the list opens a window with its photos. */
const listed = uploader("listed", [8, 8, 168, 150], "Photos of it", ITEMS, "Item");
/**
 * First the window, then the unit within it, joined by the record separator U+001E. Both keys must
 * stay those of the units below.
 */
const tks = ["items-window", listed.k].join("\u001E");
/**
 * The path repeats the layout's key L4 and the grid's key items, so renaming either means changing
 * it here as well.
 */
const selector = { ck: ["L4", "items", "items-choice"].join("\u001E"), ckey: "items-choice", tks, all: true };
/**
 * It shares the table of the photos in the window, hence an element picked here, such as
 * hLamp;supplier, also exists there.
 */
const list: AuthoredUnit = {
  ...{ k: "items", t: T.GRID, at: [8, 64, 344, 180], look: TITLE, defn: { ttl: "Items" } },
  report: {
    ...{ k: "items", title: "Items", visName: "", table: listed.report!.table },
    shape: { rows: ["supplier"], metrics: ["taken"], merged: true, actions: { supplier: { selector } } },
  },
};
const photoWindow: AuthoredUnit = {
  ...{ k: "items-window", t: T.PANELSTACK, at: [0, 0, 200, 200], look: { ...TITLE, "background-color": "#ffffff" } },
  defn: { ifw: true, ttl: "Photos" },
  units: [{ k: "items-panel", t: T.PANEL, defn: { l: true }, units: [listed] }],
};

/**
 * The buttons name units by key. Those of the second layout name goods and papers, which stand in
 * the first.
 */
export const photoDocument: AuthoredDocument = {
  title: "Photos of a delivery",
  layouts: [
    newLayout(
      "L1",
      "Delivery",
      [
        ...buttons("photos", ["goods", "papers"]),
        uploader("goods", [8, 64, 168, 150], "What is damaged"),
        uploader("papers", [184, 64, 168, 150], "The papers"),
      ],
      260,
    ),
    newLayout(
      "L2",
      "Handing in",
      [
        ...buttons("all", ["goods", "papers"]),
        field("thanks", [8, 64, 344, 40], "This submits the photos of what is damaged and of the papers.", {}),
      ],
      260,
    ),
    newLayout(
      "L3",
      "One item at a time",
      [
        ...buttons("chosen", [chosen.k]),
        {
          k: item.k,
          t: T.SELECTOR,
          at: [8, 60, 344, 60],
          look: { font: "14px Arial" },
          selector: [chosen.report!, item],
        },
        chosen,
      ],
      300,
    ),
    newLayout("L4", "A list of items", [...buttons("listed", ["items-window"]), list, photoWindow], 300),
  ],
};
