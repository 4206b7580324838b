/** Names of the whole world, short and too long, in all that a document has for them. */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { buttons, field, fieldControl, named, newLayout, TITLE } from "./forms";
import { grids } from "./grids";
import { heatMaps } from "./heatMaps";
import { microCharts } from "./microCharts";
import { timeSeries } from "./timeSeries";
import { NAMES, worldGoods } from "./worldGoods";

/**
 * Fills a document with names in several scripts and shows them in grids, selectors, charts,
 * fields and buttons. One flat list of names supplies many of the titles by position, and also the
 * choices of the fields. The report of counts is shared: the selectors are pushed into it, and
 * each selector unit points back to it. Places are reckoned from the position in a list, so the
 * heights of the layouts depend on the lengths of these lists.
 */
const FONT = "14px Arial";
const GREY = { "background-color": "#f0f3f6" };
const BLUE = { "background-color": "#2768a2", color: "#ffffff" };
/**
 * The order matters: titles below are taken by fixed positions up to `names[17]`, and `!` hides a
 * gap from the compiler, so at least eighteen names are needed.
 */
const names = Object.values(NAMES).flat();

const counts: SampleReport = {
  k: "letters-counts",
  title: "",
  visName: "",
  table: worldGoods,
  shape: { rows: ["language", "goods"], metrics: ["count", "usual"], merged: true },
  grid: { lhv: 3 },
  selectors: [],
};

/**
 * Heights come in equal pairs, because two selectors share a line and `topOf` adds up the heights
 * of its own column alone. Unequal neighbours would make the two columns drift apart.
 */
const kinds: [style: number, height: number, more?: object][] = [
  [STYLE.PULLDOWN, 68, { showall: true }],
  [STYLE.SEARCH_BOX, 68, { multi: true }],
  [STYLE.LIST, 170, { multi: true }],
  [STYLE.CHECKBOX, 170, { multi: true }],
  [STYLE.RADIO, 170],
  [STYLE.LINK, 170],
  [STYLE.SCROLLER, 110, { multi: true }],
  [STYLE.BUTTON, 110],
];
/**
 * Takes names at odd positions, from `names[1]` for the first selector to `names[15]` for the
 * eighth. The key is made from the style, so a style may stand in `kinds` just once.
 */
const selectors = kinds.map(([style, , more], at): SampleSelector => {
  const k = `letters-${style}`;
  return { k, ckey: k, title: names[at * 2 + 1]!, style, attribute: "goods", ...(more && { more }) };
});
// Fills the array that `counts` already holds, so the grid and the selector units work with the
// same selector objects.
counts.selectors!.push(...selectors);

/** Two in each line. */
const topOf = (at: number): number => (at < 2 ? 8 : topOf(at - 2) + kinds[at - 2]![1] + 8);
/**
 * The third selector, at 2, gets the top 8 + 68 + 8 = 84, and the fourth stands beside it at the
 * left edge 8 + 176 = 184. One past the last, `topOf(8)` gives 558, the height of the layout.
 */
const choosers = selectors.map(
  (selector, at): AuthoredUnit => ({
    k: selector.k,
    t: T.SELECTOR,
    at: [8 + (at % 2) * 176, topOf(at), 168, kinds[at]![1]],
    look: { font: FONT, ttl: { height: "28px", font: FONT } },
    selector: [counts, selector],
  }),
);

/**
 * The report is copied under the key of the unit, so the sample it comes from keeps its own key.
 */
const chart = (k: string, report: SampleReport, top: number, ttl: string): AuthoredUnit => ({
  k,
  t: T.QUIBVISUALIZATION,
  at: [8, top, 344, 280],
  look: TITLE,
  defn: { ttl, eo: 2 },
  report: { ...report, k },
});

/** For each name a field to type it, and one to choose it. */
const fields = names.flatMap((name, at) =>
  [
    { t: 1, dt: 9, ikn: true },
    { t: 3, st: 0, ipt: 1, dt: 9, vls: named(names) },
  ].map((control, column) =>
    field(`letters-field-${at}-${column}`, [8 + column * 176, 56 + at * 48, 168, 40], name, {
      n: name,
      ...fieldControl(control),
    }),
  ),
);

const half = (column: number, top: number, height: number): Place => [8 + column * 176, top, 168, height];
/** Names that run either way, where the author has them stand, and on buttons. */
const texts = ["العربية", "English"].flatMap((language, column) => {
  const name = NAMES[language]![0]!;
  const sides = [{}, ...["left", "center", "right"].map((side) => ({ "text-align": side }))].map((side, line) =>
    field(
      `letters-text-${line}-${column}`,
      half(column, 8 + line * 32, 16),
      `${name}: -5 kg`,
      {},
      { ...GREY, ...side },
    ),
  );
  return [...sides, field(`letters-button-${column}`, half(column, 136, 40), name, { dpst: 1 }, BLUE)];
});
/** What people can change, and beside it the same locked by the server. */
const locked = [
  { value: "1/2/2027", dic: { t: 5, dt: 14 } },
  { value: "2/3/2027 2:30:00 PM", dic: { t: 5, dt: 16 } },
  { value: "-1204.5", dic: { t: 1, dt: 6 } },
  { value: NAMES["العربية"]![0]!, dic: { t: 1, dt: 9 } },
].flatMap(({ value, dic }, line) =>
  [{}, { tta: 1 }].map((lock, column) => {
    const shown = field(`letters-lock-${line}-${column}`, half(column, 184 + line * 48, 40), value, fieldControl(dic));
    // Merges the lock into a copy of the data, beside the value that `field` put there. The empty
    // lock of column 0 leaves the data as it was.
    return { ...shown, data: { ...shown.data, ...lock } };
  }),
);

/**
 * Heights follow from the units: four charts, each 280 high with gaps of 8, end at 1160, and the
 * fields begin at 56 and take 48 for each name. The graph in L5 copies `counts` but empties its
 * selectors, so the choosers of L2 are not attached to it.
 */
export const letters: AuthoredDocument = {
  title: "น้ำยาทำความสะอาด: براغي, HUẾ",
  layouts: [
    newLayout("L1", "براغي طويلة من الفولاذ المقاوم للصدأ", [
      { k: counts.k, t: T.GRID, at: [8, 8, 344, 584], look: TITLE, defn: { ttl: names[5]!, eo: 2 }, report: counts },
    ]),
    newLayout("L2", "น้ำยาทำความสะอาด", choosers, topOf(kinds.length)),
    newLayout(
      "L3",
      "ẤM ĐIỆN HUẾ",
      [
        chart("letters-map", heatMaps.lettersOnMap, 8, names[9]!),
        chart("letters-grid", grids.lettersInGroups, 296, names[7]!),
        chart("letters-micro", microCharts.lettersInCharts, 584, names[17]!),
        chart("letters-series", timeSeries.lettersByMonth, 872, names[3]!),
      ],
      1160,
    ),
    newLayout(
      "L4",
      "Pens & jugs",
      [
        ...buttons(
          "letters",
          fields.map(({ k }) => k),
        ),
        ...fields,
      ],
      56 + names.length * 48,
    ),
    newLayout(
      "L5",
      "براغي M8 (x20)",
      [
        ...texts,
        ...locked,
        {
          k: "letters-graph",
          t: T.GRAPH,
          at: [8, 376, 344, 360],
          look: TITLE,
          defn: { ttl: names[4]!, eo: 2 },
          report: { ...counts, k: "letters-graph", shape: { rows: ["goods"], metrics: ["count"] }, selectors: [] },
        },
      ],
      744,
    ),
  ],
};
