/** Units that are higher than a phone on its side: lists, a text to write in, panels that people swipe, and what stays around. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import { buttons, field, fieldControl, newLayout, TITLE } from "./forms";
import { microCharts } from "./microCharts";
import { timeSeries } from "./timeSeries";

/**
 * Builds four layouts whose content is longer than a low screen: two lists, a long text, a stack
 * of panels and a page between header and footer. Small helpers make the units, and the layouts
 * put them below each other at fixed places. In each layout a grey line marks the end of the
 * content, or a last panel does so for the swiping. Keys are made from a prefix and the key of the
 * report, which lets one report stand in several layouts.
 */
const LOOK = { ...TITLE, "background-color": "#ffffff" };
const FOOT = { color: "#66737f" };

/**
 * The given definition is spread after the title, so `ttl: undefined` takes the title away; the
 * panels use this because they carry a title themselves. The report is copied, and the shared
 * sample keeps its key.
 */
const chart = (prefix: string, at: Place, report: SampleReport, defn = {}): AuthoredUnit => {
  const k = `${prefix}-${report.k}`;
  return { k, t: T.QUIBVISUALIZATION, at, look: LOOK, defn: { ttl: report.title, ...defn }, report: { ...report, k } };
};

/**
 * The cast has no effect when the code runs: both names must really be in `microCharts`, or
 * `chart` fails as it reads the key.
 */
const { people, industries } = microCharts as Record<"people" | "industries", SampleReport>;

/** What happened hour by hour, longer than its field. */
const diary = Array.from({ length: 60 }, (_, at) => `${at + 1}. A truck came, was unloaded and left again.`).join("\n");

/**
 * Whatever is in `more` is spread last and can override the title or `l`.
 */
const panel = (k: string, ttl: string, units: AuthoredUnit[], more = {}): AuthoredUnit => ({
  ...{ k, t: T.PANEL, units, look: { overflow: "auto" } },
  defn: { ttl, l: true, ...more },
});

/** What a truck has brought, in more fields than their panel has room for. */
const goods = ["Boxes", "Pallets", "Barrels", "Sacks", "Crates", "Rolls", "Pipes", "Tyres"];
/**
 * One control is made once and spread into all eight fields, so a change of its range from 0 to 99
 * reaches each of them.
 */
const count = fieldControl({ t: 12, dt: 1, min: 0, max: 99, itv: 1, ikn: true });
/**
 * Each good gives a label and then its field, 48 apart from the next. The eighth field begins at
 * 56 + 7 * 48 = 392 and ends at 432, beyond the 400 of the whole stack, so its panel has to
 * scroll.
 */
const cargo = goods.flatMap((n, at) => [
  field(`cargo-${n}-name`, [12, 68 + 48 * at, 92, 20], n, {}, FOOT),
  field(`cargo-${n}`, [108, 56 + 48 * at, 224, 40], "0", { n, ...count }),
]);
/**
 * Gets the keys of the fields and not those of the labels, which end in "-name" and hold nothing
 * to edit.
 */
const cargoButtons = buttons(
  "cargo",
  goods.map((n) => `cargo-${n}`),
);

/** Page header and footer stay on the page. */
const staying = (k: string, t: number, height: number, text: string): AuthoredUnit => ({
  ...{ k, t, defn: { dk: -1 } },
  units: [
    {
      ...{ k: `${k}-1`, t: T.SUBSECTION },
      look: { width: "360px", height: `${height}px`, "background-color": "#d5e3f0" },
      units: [field(`${k}-text`, [12, 12, 336, 24], text, {}, { font: "bold 16px Arial" })],
    },
  ],
});

/**
 * Made ahead of the document, because its sections are taken out again and set between those of
 * the header and the footer.
 */
const between = newLayout("L4", "Head and foot", [
  chart("between", [8, 8, 344, 240], timeSeries["stocks"]!, { eo: 2 }),
  chart("between", [8, 256, 344, 240], people, { eo: 2 }),
  field("between-end", [12, 508, 336, 24], "The end of the page", {}, FOOT),
]);

/**
 * The cargo panel names the last field through `cargo.at(-1)`, which works because each pair in
 * `cargo` ends with the field: here it is "cargo-Tyres". In L1 the second list begins at 40 + 420
 * + 8 = 468, so a new height for the first one moves everything after it.
 */
export const longUnits: AuthoredDocument = {
  title: "Longer than the screen",
  layouts: [
    newLayout(
      "L1",
      "Lists",
      [
        field("lists-start", [12, 8, 336, 24], "The world's people, and work in America", {}, FOOT),
        chart("lists", [8, 40, 344, 420], people),
        chart("lists", [8, 468, 344, 420], industries),
        field("lists-end", [12, 900, 336, 24], "The end of the lists", {}, FOOT),
      ],
      940,
    ),
    newLayout(
      "L2",
      "Diary",
      [
        ...buttons("diary", ["diary"]),
        field("diary-start", [260, 18, 92, 24], "Today", {}, FOOT),
        field("diary", [8, 56, 344, 480], diary, { n: "Diary", ...fieldControl({ t: 8, dm: 1, dt: 9 }) }, LOOK),
        field("diary-end", [12, 548, 336, 24], "The end of the diary", {}, FOOT),
      ],
      580,
    ),
    newLayout("L3", "Panels", [
      {
        ...{ k: "panels", t: T.PANELSTACK, at: [8, 8, 344, 400], look: LOOK, defn: { sw: true, dk: 1, ttlSrc: 0 } },
        units: [
          panel("work", "Work", [chart("panel", [0, 0, 344, 372], industries, { ttl: undefined })]),
          panel("nations", "Nations", [chart("panel", [0, 0, 344, 372], people, { ttl: undefined })]),
          panel("cargo", "Cargo", [...cargoButtons, ...cargo], { vc: true, ck: { [cargo.at(-1)!.k]: 1 } }),
          panel("last", "The last one", [field("last-text", [12, 12, 300, 24], "Swipe back", {}, FOOT)]),
        ],
      },
      field("panels-end", [12, 420, 336, 24], "The end of the panels", {}, FOOT),
    ]),
    {
      ...between,
      sections: [
        staying("head", T.PAGEHEADER, 120, "What came today"),
        ...between.sections,
        staying("foot", T.PAGEFOOTER, 110, "Call the office before you leave"),
      ],
    },
  ],
};
