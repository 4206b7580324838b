/** Every kind of unit on dark grounds, which most of them leave to what they stand on: a dark layout, and a dark panel. */
import { SELECTOR_STYLES, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Metric, Table } from "../reports/table";
import { buttons, field, fieldControl, newLayout } from "./forms";
import { grids, layout } from "./grids";
import { imageLayouts } from "./imageLayouts";
import { microCharts } from "./microCharts";
import { capitals } from "./tables";

/**
 * Serves a layout, a panel, a subsection and a card alike, so one change darkens or lightens them
 * all.
 */
const NIGHT = { "background-color": "#202830" };
/**
 * Has no weight, because titles put "bold" in front, and in a CSS font the weight must come before
 * the size.
 */
const FONT = "14px Roboto, Arial, sans-serif";

/** Boxes that leave each gate of a warehouse, hour by hour. */
const gates: Table = {
  rows: ["North gate", "East gate", "South gate"].flatMap((gate, at) =>
    ["22:00", "23:00", "00:00", "01:00", "02:00", "03:00", "04:00", "05:00"].map((hour, order) => ({
      ...{ gate, hour, order },
      boxes: 140 + 30 * at + ((order * (5 + at) * 17) % 90),
    })),
  ),
  attributes: [
    { id: "gate", name: "Gate", key: "gate" },
    { id: "hour", name: "Hour", key: "order", forms: [{ id: "name", name: "Hour", source: "hour" }] },
  ],
  metrics: [
    { id: "boxes", name: "Boxes", source: "boxes", format: "#,##0" },
    { id: "planned", name: "Planned", source: () => 180, format: "#,##0" },
  ],
};

/**
 * Taken by position, and the cast hides a mismatch: whoever reorders the metrics of `gates` must
 * reorder these names too.
 */
const [boxes, planned] = gates.metrics as [Metric, Metric];
/** Grids mark the gates that are quick, and those that are slow. */
const marked = (slow: number, quick: number): Table => ({
  ...gates,
  metrics: [
    {
      ...boxes,
      thresholds: [
        { from: quick, color: "#bfe3c6", isFillOnly: true },
        { below: slow, color: "#f3c1b6", isFillOnly: true },
      ],
    },
    planned,
  ],
});

/**
 * Keeps the rows of `capitals` and replaces its attributes and metrics. The colours run from the
 * highest limit down, and the last one has no limit, so it takes whatever is left.
 */
const states: Table = {
  ...capitals,
  attributes: [{ id: "state", name: "State", key: "state" }],
  metrics: [
    {
      id: "parcels",
      name: "Parcels",
      // Ten thousand people make one parcel: a state of ten million gets 1000 and reaches the
      // first colour, one of five million gets 500 and the second.
      source: ({ people }) => people / 1e4,
      format: "#,##0",
      thresholds: [{ from: 1000, color: "#f2b134" }, { from: 500, color: "#c98a3a" }, { color: "#7d6a55" }],
    },
  ],
};

/**
 * An empty `visName` makes a plain grid, any other a visualization. The unit and its report share
 * one key, so each call needs a key of its own.
 */
const unit = (
  k: string,
  at: Place,
  report: Omit<SampleReport, "k" | "title">,
  defn: UnitDefinition = {},
  look = {},
): AuthoredUnit => ({
  ...{ k, at, look, defn },
  t: report.visName ? T.QUIBVISUALIZATION : T.GRID,
  report: { k, title: "The night shift", ...report },
});

/**
 * The eight hours add up to 1610 boxes at the north gate, 1696 at the east and 1962 at the south.
 * Only the south gate reaches 1800, and none lies below 1500. The prefix keeps the keys apart when
 * the same grid stands in several panels.
 */
const gateGrid = (prefix: string, top: number) =>
  unit(`${prefix}-gates`, [8, top, 328, 212], {
    visName: grids.grid.visName,
    table: marked(1500, 1800),
    shape: { rows: ["gate"], metrics: ["boxes", "planned"] },
    grid: { lhv: 2 },
    vp: layout(
      [
        { w: 50, forms: [0], toggles: true },
        { w: 25, metrics: [0], toggles: true },
        { w: 25, metrics: [1], toggles: true },
      ],
      { ct: "2" },
    ),
  });

/**
 * The colour is written as a decimal number in text, 15905076 for 0xf2b134, as the bands of the
 * micro charts are.
 */
const hourCharts = (prefix: string, top: number) =>
  unit(`${prefix}-charts`, [8, top, 328, 146], {
    visName: microCharts.microchart.visName,
    table: gates,
    shape: { rows: ["gate", "hour"], metrics: ["boxes", "planned"], formCells: true },
    vp: { ct: "0", wa: "0", lh: "Boxes an hour", llsc: `${0xf2b134}`, cw: "36,20,44" },
  });

/**
 * Limits are for single hours here: the north gate is slow at 22:00 with 140 boxes and quick at
 * 23:00 with 225. Hours have their order as key, not their text, so 00:00 can follow 23:00. Each
 * call builds a new report, which lets selectors be attached to one grid without touching the
 * others.
 */
const hourGrid = (prefix: string, top: number) =>
  unit(
    `${prefix}-hours`,
    [8, top, 328, 134],
    {
      visName: "",
      table: marked(170, 220),
      shape: { rows: ["gate"], columns: ["hour"], metrics: ["boxes"], merged: true },
      grid: { lhv: 1 },
    },
    { ttl: "Hour by hour", eo: 2 },
    { ttl: { height: "28px", font: `bold ${FONT}` } },
  );

const stateMap = (prefix: string, top: number) =>
  unit(`${prefix}-states`, [8, top, 328, 200], {
    visName: imageLayouts.imagelayout.visName,
    table: states,
    shape: { rows: ["state"], metrics: ["parcels"], formCells: true },
    vp: { mf: "maps/states", mt: "1" },
  });

/** All that has no colour of its own; `prefix` tells the units of the layouts apart. */
const unitsOf = (prefix: string): AuthoredUnit[] => [
  gateGrid(prefix, 8),
  hourCharts(prefix, 228),
  hourGrid(prefix, 382),
  stateMap(prefix, 524),
  {
    ...unit(`${prefix}-returns`, [8, 732, 328, 40], {
      visName: "",
      table: gates,
      shape: { rows: ["gate"], metrics: ["boxes"], only: ["hWest gate;gate"], merged: true },
    }),
    t: T.GRAPH,
  },
];

/**
 * The units of `unitsOf` stand 8 pixels apart, and the last ends at 732 + 40 = 772, which leaves 8
 * below it. Whoever moves or adds a unit there must adjust this too.
 */
const HEIGHT = 780;
/**
 * A panel has no place of its own; the stack around it gives one.
 */
const newPanel = (k: string, look: object, units: AuthoredUnit[]): AuthoredUnit => ({
  ...{ k, look, units, t: T.PANEL, defn: { l: true } },
});
const newStack = (k: string, at: Place, units: AuthoredUnit[], defn: UnitDefinition = {}, look = {}): AuthoredUnit => ({
  ...{ k, at, units, defn, look, t: T.PANELSTACK },
});

/**
 * Held in a constant because the grid and the selector that filters it need the same report.
 */
const byGate = hourGrid("chosen", 232);
const gateChoice: SampleSelector = {
  ...{ k: "choose-gate", ckey: "choose-gate", title: "Gate", style: SELECTOR_STYLES.PULLDOWN, attribute: "gate" },
  more: { showall: true },
};
// Attached here, since `hourGrid` knows nothing of selectors. `controls` then passes this very
// report to the pulldown.
byGate.report!.selectors = [gateChoice];

/** What people read, choose and enter. */
const controls: AuthoredUnit[] = [
  field("night-text", [8, 8, 160, 20], "Who is there tonight", {}),
  field("night-name", [8, 36, 160, 36], "Ada", { n: "Name", ...fieldControl({ t: 1, dt: 9, ml: 40 }) }),
  field("night-help", [184, 8, 152, 36], "What to do", { ifw: "night-window", dpst: 3 }),
  {
    k: gateChoice.k,
    t: T.SELECTOR,
    at: [8, 84, 160, 60],
    look: { font: FONT },
    selector: [byGate.report!, gateChoice],
  },
  ...buttons("night", ["night-name"]).map((one) => ({ ...one, at: [one.at![0], 160, 110, 40] }) as AuthoredUnit),
  byGate,
  newStack(
    "night-window",
    [0, 0, 240, 120],
    [newPanel("night-window-panel", {}, [field("night-tip", [12, 12, 216, 20], "Close the gates at six.", {})])],
    { ifw: true, ttl: "What to do" },
    { ttl: { height: "28px", font: `bold ${FONT}` } },
  ),
];

/** Colours in other forms, side by side: dots below tell which one is on show. */
const grounds = newStack(
  "night-grounds",
  [8, 8, 344, 440],
  [
    newPanel("night-evening", { fx: { gd: { t: 0, sc: "#101418", ec: "#3a3f63" } } }, controls),
    newPanel("night-morning", { "background-color": "#fec" }, [gateGrid("morning", 8), hourCharts("morning", 228)]),
    newPanel("night-glass", { "background-color": "rgba(0,20,40,0.8)" }, [
      gateGrid("glass", 8),
      hourGrid("glass", 228),
    ]),
  ],
  { sw: true, dk: 1 },
);

/**
 * Starts at 294 and ends at 428, so it lies wholly on the card, which reaches from 56 to 440.
 */
const signalled = hourGrid("signal", 294);
/**
 * The card looks up its choice by this `ckey`, so both change together.
 */
const signalChoice: SampleSelector = {
  ...{ k: "signal-gate", ckey: "signal-gate", title: "Gate", style: SELECTOR_STYLES.BUTTON, attribute: "gate" },
  more: { showall: true, horiz: true },
};
// The card follows this report's choices and looks at the first chosen element only. If that
// contains "South", the card takes the look named `quick`; with another gate, or none chosen, it
// gets an empty id. The south gate is the one that `gateGrid` marks as quick.
signalled.report!.selectors = [signalChoice];

/** A card below the other units is light while a quick gate is chosen. */
const signal: AuthoredUnit[] = [
  {
    k: signalChoice.k,
    t: T.SELECTOR,
    at: [8, 8, 344, 40],
    look: { font: FONT },
    selector: [signalled.report!, signalChoice],
  },
  {
    ...{ k: "signal-card", t: T.RECTANGLE, at: [8, 56, 344, 384], look: NIGHT },
    defn: { thresholds: { quick: { "background-color": "#bfe3c6" } } },
    follows: [
      signalled.report!,
      ({ choices }) => ({ tid: choices?.[signalChoice.ckey]?.elements?.[0]?.includes("South") ? "quick" : "" }),
    ],
  },
  gateGrid("signal", 64),
  signalled,
];

/**
 * Kept apart because the document below puts a header before its sections. The extra 16 pixels are
 * the margins of 8 above and below the stack.
 */
const inPanel = newLayout(
  "L2",
  "In a dark panel",
  [newStack("night-panels", [8, 8, 344, HEIGHT], [newPanel("night-panel", NIGHT, unitsOf("panel"))])],
  HEIGHT + 16,
);

/**
 * The same units appear in the first two layouts, once on a dark layout and once in a dark panel;
 * the prefixes "layout" and "panel" keep their keys distinct. In the second, the header must be
 * spread in before the existing sections, or setting `sections` would drop the panel. The last two
 * heights also leave 8 pixels at the end: 8 + 440 + 8 = 456 and 56 + 384 + 8 = 448.
 */
export const nightShift: AuthoredDocument = {
  title: "The night shift",
  layouts: [
    { ...newLayout("L1", "On a dark layout", unitsOf("layout"), HEIGHT), look: NIGHT },
    {
      ...inPanel,
      sections: [
        {
          k: "night-head",
          t: T.DETAILS,
          units: [
            {
              k: "night-head-part",
              t: T.SUBSECTION,
              look: { width: "360px", height: "36px", ...NIGHT },
              units: [field("night-title", [12, 8, 336, 20], "From ten to six", {})],
            },
          ],
        },
        ...inPanel.sections,
      ],
    },
    newLayout("L3", "From evening to morning", [grounds], 456),
    newLayout("L4", "Gate by gate", signal, 448),
  ],
};
