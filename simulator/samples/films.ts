/** A document of films with a selector of each style. */
import movies from "../../node_modules/vega-datasets/data/movies.json";
import { SELECTOR_STYLES as STYLE, type UnitDefinition } from "../../src/models/document";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";

const films: Table = {
  rows: movies.filter((film) => film["Production Budget"] && film["IMDB Rating"] && film["Creative Type"]),
  attributes: [
    { id: "title", name: "Title", key: ({ Title }) => String(Title) },
    { id: "kind", name: "Kind", key: "Creative Type" },
    { id: "source", name: "Source", key: ({ Source }) => Source ?? "Unknown" },
    { id: "audience", name: "For", key: (film) => film["MPAA Rating"] ?? "Not Rated" },
    { id: "genre", name: "Genre", key: (film) => film["Major Genre"] ?? "Other" },
    {
      id: "decade",
      name: "Decade",
      key: (film) => `${new Date(film["Release Date"]).getFullYear().toString().slice(0, 3)}0s`,
    },
    { id: "length", name: "Length", key: (film) => lengthOf(film["Running Time min"]) },
    { id: "studio", name: "Studio", key: ({ Distributor }) => Distributor ?? "Unknown" },
    { id: "director", name: "Director", key: ({ Director }) => Director ?? "Unknown" },
    {
      id: "release",
      name: "Released",
      key: (film) => new Date(film["Release Date"]).getTime(),
      forms: [{ id: "release-day", name: "Day", source: "Release Date", type: 8 }],
    },
  ],
  metrics: [
    { id: "budget", name: "Budget", source: "Production Budget", format: "$#,##0" },
    { id: "gross", name: "Worldwide gross", source: "Worldwide Gross", format: "$#,##0" },
    { id: "rating", name: "Rating", source: "IMDB Rating", total: "avg", format: "0.0" },
  ],
};

function lengthOf(minutes: number | null): string {
  if (!minutes) return "Unknown";
  return minutes < 90 ? "Short" : minutes < 120 ? "Medium" : "Long";
}

const WIDTH = 168;
const several: UnitDefinition = { multi: true, showall: true };

/** Two columns; each selector has a title above it. */
const rows: [height: number, ...Omit<SampleSelector, "k" | "ckey" | "top" | "width" | "height">[]][] = [
  [
    70,
    { title: "Kind", style: STYLE.PULLDOWN, attribute: "kind", more: { showall: true } },
    { title: "Studio", style: STYLE.PULLDOWN, attribute: "studio", more: several },
  ],
  [
    170,
    { title: "Source", style: STYLE.LIST, attribute: "source", more: several },
    { title: "Genre", style: STYLE.CHECKBOX, attribute: "genre", more: { ...several, sec: true } },
  ],
  [
    190,
    { title: "Audience", style: STYLE.RADIO, attribute: "audience", more: { showall: true } },
    { title: "Length", style: STYLE.LINK, attribute: "length", more: { showall: true } },
  ],
  [
    110,
    { title: "Decade", style: STYLE.SCROLLER, attribute: "decade", more: several },
    { title: "Rating", style: STYLE.METRIC_SLIDER, metric: "rating" },
  ],
  [
    75,
    { title: "Director", style: STYLE.SEARCH_BOX, attribute: "director", more: { multi: true } },
    { title: "Title", style: STYLE.TEXT_BOX, attribute: "title", more: { multi: true } },
  ],
];
const wide: typeof rows = [
  [60, { title: "For", style: STYLE.BUTTON, attribute: "audience", more: { ...several, horiz: true, iwm: 1 } }],
  [75, { title: "Budget", style: STYLE.METRIC_QUAL, metric: "budget" }],
  [170, { title: "Released", style: STYLE.ATTR_QUAL, attribute: "release" }],
];

const GAP = 8;
let top = GAP;
const selectors = [...rows, ...wide].flatMap(([height, ...line], row) => {
  const width = line.length > 1 ? WIDTH : 2 * WIDTH + GAP;
  const placed = line.map((one, column): SampleSelector => {
    const key = `F${row}${column}`;
    return { ...one, k: key, ckey: key, top, left: GAP + column * (WIDTH + GAP), width, height };
  });
  top += height + GAP;
  return placed;
});

export const filmDocument: SampleReport = {
  k: "W1",
  title: "Films",
  visName: "",
  table: films,
  shape: { rows: ["title"], metrics: ["gross", "rating"], block: { first: 1, count: 50 } },
  fmts: { top: `${top}px`, left: `${GAP}px`, width: `${2 * WIDTH + GAP}px`, height: "400px" },
  selectors,
};

/** The same films beside a panel whose filters wait for "Apply". */
export const filteredFilms: SampleReport = {
  ...filmDocument,
  k: "W2",
  title: "Films with filters",
  fmts: { top: "420px", left: `${GAP}px`, width: `${2 * WIDTH + GAP}px`, height: "400px" },
  filterPanel: { fmts: { top: `${GAP}px`, left: `${GAP}px`, width: `${2 * WIDTH + GAP}px`, height: "400px" } },
  selectors: selectors
    .filter(({ title }) => ["Kind", "Genre", "Decade", "Rating"].includes(title))
    .map((selector) => ({ ...selector, k: `P${selector.k}`, ckey: `P${selector.k}`, top: 0 })),
};
