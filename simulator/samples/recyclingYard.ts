/**
 * A recycling yard, in which each material has its colour: units that say nothing of theirs stand on green, teal and grey
 * panels, on a dark card that only lies below them, and in a dark panel. Its second layout has long numbers.
 */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, field, fieldControl, newLayout } from "./forms";
import { grids, layout } from "./grids";

/**
 * One dark colour for the card, the panel with the hours and the card of the third layout.
 */
const NIGHT = "#202830";

/**
 * The order in each short list must be that of the names taken apart below it. The id is the
 * position in the whole table, 0 to 6, so it is unique across bins: Newspapers is 3 and Pans is 6.
 */
export const materials: Table = {
  rows: [
    ["Glass", "Green glass", 14, 320600, 320000],
    ["Glass", "Brown glass", 9, 172830, 170000],
    ["Glass", "Clear glass", 22, 486415, 480000],
    ["Paper", "Newspapers", 31, 94120, 90000],
    ["Paper", "Boxes", 27, 61075, 60000],
    ["Metal", "Cans", 6, 251900, 250000],
    ["Metal", "Pans", 3, 1280, 0],
  ].map(([bin, name, tonnes, pieces, planned], id) => ({ id, bin, name, tonnes, pieces, planned })),
  attributes: [
    { id: "bin", name: "Bin", key: "bin" },
    { id: "material", name: "Material", key: "id", forms: [{ id: "name", name: "Material", source: "name" }] },
  ],
  metrics: [
    { id: "tonnes", name: "Tonnes", source: "tonnes", format: "0" },
    { id: "pieces", name: "Pieces", source: "pieces", format: "0" },
    { id: "planned", name: "Planned", source: "planned", format: "0" },
  ],
};

/**
 * A filter may name an attribute that has no column: hGlass;bin picks the three kinds of glass in
 * a list that shows materials alone. Without a filter, a list by bin adds up to 45 tonnes of
 * glass, 58 of paper and 9 of metal.
 */
const list = (k: string, at: Place, rows: string[], only: string[] = []): AuthoredUnit => ({
  ...{ k, at, t: T.GRID },
  report: { k, title: k, visName: "", table: materials, shape: { rows, metrics: ["tonnes"], only, merged: true } },
});

/**
 * The colour belongs to the single panel within the stack, and the units take their places from
 * the panel's corner, not from the layout's.
 */
const panel = (k: string, at: Place, colour: string, units: AuthoredUnit[]): AuthoredUnit => ({
  ...{ k, at, t: T.PANELSTACK },
  units: [{ k: `${k}-panel`, t: T.PANEL, look: { "background-color": colour }, defn: { l: true }, units }],
});

/**
 * Name and hint keep 12 free on either side, so a bin 344 wide gives them 320 and one of 168 gives
 * them 144. The hint ends at 52, and further units have to start below that, as the list of glass
 * does at 60.
 */
const bin = (k: string, at: Place, colour: string, name: string, hint: string, ...more: AuthoredUnit[]) =>
  panel(k, at, colour, [
    field(`${k}-name`, [12, 8, at[2] - 24, 22], name, {}, { font: "bold 16px Arial" }),
    field(`${k}-hint`, [12, 32, at[2] - 24, 20], hint, {}),
    ...more,
  ]);

/** It leaves its ground to the document, as the pages do that are made for a dark one. */
const hours = `<body style="margin:0;font:13px/1.6 Arial;color:#fff">Today from eight to six.<br>Bring your card.`;

/**
 * Order matters where units overlap: the card comes before its title and its list, which are its
 * neighbours and not its children, so their places count from the layout. The frame is smaller
 * than its panel, since a border of 2 on each side brings 340 by 84 to 344 by 88. The page is
 * encoded because the # of its colour would otherwise end the data address there.
 */
const yard = [
  bin(
    ...(["glass", [8, 8, 344, 156], "#4caf50", "Glass", "Bottles and jars, without their lids"] as const),
    list("glass-today", [12, 60, 320, 88], ["material"], ["hGlass;bin"]),
  ),
  bin("paper", [8, 172, 168, 64], "#26a69a", "Paper", "Flat boxes, no wax"),
  bin("metal", [184, 172, 168, 64], "#8a8a8a", "Metal", "Cans, foil and pans"),
  { k: "card", t: T.RECTANGLE, at: [8, 244, 344, 136], look: { "background-color": NIGHT } },
  field("card-title", [20, 252, 320, 22], "All bins today", {}, { font: "bold 16px Arial", color: "#ffffff" }),
  list("all-today", [20, 280, 320, 92], ["bin"]),
  panel("hours", [8, 388, 344, 88], NIGHT, [
    field("hours-title", [12, 8, 220, 22], "Opening hours", {}, { font: "bold 16px Arial" }),
    field("hours-call", [260, 8, 72, 22], "Call us", { url: "tel:+49301234567" }, { "text-decoration": "underline" }),
    {
      ...{ k: "hours-page", t: T.HTMLCONTAINER, at: [12, 36, 320, 44], defn: { ht: 0 } },
      data: { v: `data:text/html,${encodeURIComponent(hours)}` },
    },
  ]),
  // It lies over the panel that it frames.
  { k: "hours-frame", t: T.RECTANGLE, at: [8, 388, 340, 84], look: { border: "2px solid #ffc107" } },
] satisfies AuthoredUnit[];

/**
 * Used for the column of pieces and for the field of visitors alike, so a change of its limits
 * touches both. The largest number of pieces, 486415, is well within them.
 */
export const count = { t: 12, dt: 1, min: 0, max: 9_999_999, itv: 1, ikn: true };
/**
 * The planned numbers above all lie from 0 to 500,000 and are multiples of 10,000. New rows should
 * keep to that.
 */
const plan = { t: 4, dm: 1, ipt: 0, dt: 1, min: 0, max: 500_000, itv: 10_000 };
/**
 * The keys are ids of metrics. The grid's unit and its report get this same object, so that they
 * agree.
 */
const txi = { sci: true, dic: { mtx: { pieces: count, planned: plan } } };
/**
 * These ids choose the columns and also make them editable. One that is added here needs a control
 * in the dictionary above as well.
 */
const pieces = ["pieces", "planned"];

/**
 * The report names no chosen element for this selector, unlike a report that starts with one bin.
 */
const oneBin: SampleSelector = {
  ...{ k: "one-bin", ckey: "one-bin", title: "Bin", style: STYLE.PULLDOWN, attribute: "bin" },
  more: { showall: true, ttl: undefined },
};
/**
 * The selector unit below is given this very object together with oneBin, which ties the pulldown
 * to the grid.
 */
const piecesCounted: SampleReport = {
  ...{ k: "pieces", title: "Pieces", visName: "", table: materials, txi, selectors: [oneBin] },
  shape: {
    ...{ rows: ["material"], metrics: pieces, merged: true },
    actions: Object.fromEntries(pieces.map((id) => [id, { bits: EDITABLE }])),
  },
};

/** Numbers as long as people have them, in columns and a field as narrow as a phone's. */
const counted: AuthoredUnit[] = [
  ...buttons("counted", ["pieces", "visitors"]),
  field("counted-title", [8, 60, 200, 22], "Pieces in each bin", {}, { font: "bold 16px Arial" }),
  // As low as a line of text.
  {
    ...{ k: oneBin.k, at: [232, 58, 120, 24], t: T.SELECTOR, look: { font: "14px Arial" } },
    selector: [piecesCounted, oneBin],
  },
  { k: "pieces", at: [8, 88, 344, 420], t: T.GRID, defn: { txi }, report: piecesCounted },
  field("visitors-title", [8, 528, 200, 22], "Visitors this year", {}),
  field("visitors", [252, 516, 100, 40], "86415", { n: "Visitors", ...fieldControl(count) }),
];

/**
 * The panel called board takes its colour from here too, so that the papers look alike whether
 * they are fields or a panel.
 */
const PAPER = { "background-color": "#fff8d6" };

/** Each bin has its row in a colour of the author's. Below them, notes lie on light papers, on a panel and on a photo. */
const binByBin: AuthoredUnit[] = [
  { k: "bins-card", t: T.RECTANGLE, at: [8, 8, 344, 372], look: { "background-color": NIGHT } },
  {
    ...{ k: "bins", at: [20, 20, 320, 176], t: T.QUIBVISUALIZATION },
    report: {
      ...{ k: "bins", title: "Bin by bin", visName: grids.grid.visName, table: materials, grid: { lhv: 2 } },
      shape: { rows: ["bin", "material"], metrics: ["tonnes"] },
      vp: layout(
        [
          { w: 70, forms: [1], toggles: true },
          { w: 30, metrics: [0], toggles: true },
        ],
        { gr: "1", ct: "2", gb: "7a4d10" },
      ),
    },
  },
  field("paper", [20, 208, 210, 76], "", {}, PAPER),
  field("paper-note", [28, 236, 194, 20], "Lids go to the metal", {}),
  { k: "photo", t: T.IMAGE, at: [238, 208, 102, 76], data: { v: `${location.origin}/pictures/photo.svg` } },
  field("photo-note", [242, 212, 70, 20], "Our yard", {}),
  panel("board", [20, 292, 156, 76], PAPER["background-color"], []),
  field("board-note", [28, 320, 140, 20], "Closed on Sundays", {}),
  field("list-paper", [184, 292, 156, 76], "", {}, PAPER),
  list("metal-today", [188, 296, 148, 68], ["material"], ["hMetal;bin"]),
];

/**
 * The heights leave 8 below the lowest unit: the hours end at 476 of 484, and the card of the
 * third layout at 380 of 388. The second layout gives none and gets whatever newLayout sets.
 */
export const recyclingYard: AuthoredDocument = {
  title: "The recycling yard",
  layouts: [
    newLayout("L1", "Today", yard, 484),
    newLayout("L2", "Counted", counted),
    newLayout("L3", "Bin by bin", binByBin, 388),
  ],
};
