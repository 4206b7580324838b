/** Grids that show what the interactive grid can do, and others that try its limits. */
import cars from "../../node_modules/vega-datasets/data/cars.json";
import flights from "../../node_modules/vega-datasets/data/flights-10k.json";
import movies from "../../node_modules/vega-datasets/data/movies.json";
import { METRICS } from "../reports/pivot";
import { reportsOf } from "../reports/SampleReport";
import type { Row, Table } from "../reports/table";
import { carName, population, unemployment } from "./tables";
import { cities } from "./timeSeries";
import { worldGoods } from "./worldGoods";

/**
 * The text joins `h`, the key of the element, `;` and the id of its attribute, so `2005` has to be
 * what the `year` attribute of `population` yields as its key. The samples that use this list have
 * no `year` among their rows. The filter is what keeps a country from taking in the figures of
 * other years.
 */
const IN_2005 = ["h2005;year"];

/** A column of the grid: its share of the width, and the places of its attribute forms or metrics. */
interface Column {
  /** In percent, or in pixels with `isFixed`. */
  w: number;
  /**
   * Written as `xc: 1` beside the width, and left out otherwise. In `gridStacked` the shares 55
   * and 45 already make 100, and the column of 80 pixels comes on top of them.
   */
  isFixed?: boolean;
  /**
   * Places count the forms of all the row attributes in the order of `shape.rows`, not the
   * attributes. In `gridPictures` the origin has two forms, at 0 and 1, so the model is at 2. A
   * form that no column names, such as the region at 0 in `grid`, gets no place in the layout.
   */
  forms?: number[];
  /**
   * Places in `shape.metrics`, from 0. A column has either these or `forms`: with both, `cl` would
   * count the forms alone.
   */
  metrics?: number[];
  /** One is shown at a time; otherwise they stand one below the other. */
  toggles?: boolean;
}

/** Visualization properties as the server sends them. */
export function layout(columns: Column[], more: Record<string, string> = {}) {
  // The groups are keyed by the place of their column, not held in a list. The third column of
  // `gridGroups`, with `metrics: [1, 2]` and `toggles`, becomes `"2": { tg: true, cl: 2, cc: 0,
  // sh: true, mix0: 1, mix1: 2 }`. A column of forms has `attForms` in place of the `mix` entries,
  // since spreading an undefined `forms` adds nothing.
  const cg = Object.fromEntries(
    columns.map(({ forms, metrics = [], toggles = false }, index) => [
      index,
      {
        tg: toggles,
        cl: (forms ?? metrics).length,
        cc: 0,
        sh: true,
        ...(forms && { attForms: forms.map((idx) => ({ idx, n: "" })) }),
        ...Object.fromEntries(metrics.map((metric, at) => [`mix${at}`, metric])),
      },
    ]),
  );
  // The widths are a list in the same order as the keys of `cg`. Entry 2 here and key `"2"` there
  // describe one column, so both must come from the same unsorted `columns`.
  const cws = columns.map(({ w, isFixed }) => ({ w: String(w), ...(isFixed && { xc: 1 }) }));
  // `more` comes after the four defaults and before `cols`: a sample can replace `gr` or add
  // `daf`, but it can't replace the columns. The keys of `cg` are numbers, so they never collide
  // with `cgc`.
  return { bn: "0", gr: "0", ar: "0", ct: "0", ...more, cols: { cws, cg: { cgc: columns.length, ...cg } } };
}

/** A layout may hold its numbers as texts. */
const inTexts = (saved: object) =>
  JSON.parse(JSON.stringify(saved, (_, value) => (typeof value === "number" ? String(value) : value)));

/**
 * Films without a title or a director are dropped, as both serve as keys; a missing genre becomes
 * "Other" instead. `String` gives a title a text as its key even where the data has a number. A
 * gross of 0 turns into null and so counts as unknown, not as an amount. Ratings are averaged
 * because their sum would mean nothing, and one of 6 meets neither threshold.
 */
const films: Table = {
  rows: movies.filter(({ Title, Director }) => Title && Director),
  attributes: [
    { id: "genre", name: "Genre", key: (row) => row["Major Genre"] ?? "Other" },
    { id: "title", name: "Title", key: (row) => String(row.Title) },
    { id: "director", name: "Director", key: "Director" },
  ],
  metrics: [
    { id: "worldwide", name: "Worldwide gross", source: (film) => film["Worldwide Gross"] || null, format: "$#,##0" },
    { id: "budget", name: "Budget", source: "Production Budget", format: "$#,##0" },
    {
      id: "rating",
      name: "Rating",
      source: "IMDB Rating",
      total: "avg",
      format: "0.0",
      thresholds: [
        { from: 7.5, color: "#bfe3c6" },
        { below: 5, color: "#f3c1b6" },
      ],
    },
  ],
};

/**
 * The flag comes before the name in the forms of the origin, and the layout of `gridPictures`
 * relies on it: form 0 is the flag, form 2 the model. Adding or moving a form shifts these places,
 * and the layout must follow.
 */
const models: Table = {
  rows: cars,
  attributes: [
    {
      id: "origin",
      name: "Origin",
      key: "Origin",
      forms: [
        {
          id: "flag",
          name: "Flag",
          // `Japan` gives `/pictures/japan.svg` on the page's own host, so each origin in the data
          // needs a picture under its name in small letters. `location` is read when the form is,
          // not when the table is defined.
          source: ({ Origin }) => `${location.origin}/pictures/${Origin.toLowerCase()}.svg`,
          type: 4,
        },
        { id: "name", name: "Name", source: "Origin" },
      ],
    },
    { id: "model", name: "Model", key: carName },
  ],
  metrics: [
    {
      id: "distance",
      name: "Miles per gallon",
      source: "Miles_per_Gallon",
      total: "avg",
      format: "0.0",
      thresholds: [
        { from: 30, image: "/pictures/up.svg" },
        { below: 15, image: "/pictures/down.svg" },
      ],
    },
    { id: "power", name: "Horsepower", source: "Horsepower", total: "avg", format: "0" },
  ],
};

/** Ten weeks in which every flight took place again: a hundred thousand rows. */
const departures: Table = {
  // The rows are built when something first reads them, not when the table is defined. Copying the
  // table with a spread reads them too, and so builds them all.
  get rows(): Row[] {
    // Each of the ten weeks gives a list as long as `flights`, and `flat` joins the ten lists into
    // one. With 10,000 flights that makes 100,000 rows.
    const all = Array.from({ length: 10 }, (_, week) =>
      flights.map(({ origin, destination, distance, delay }, index) => {
        // The number is the key of the flight, so it must differ between the weeks. With 10,000
        // flights, the first of week 0 gets 1, the first of week 1 gets 10,001 and the last of
        // week 9 gets 100,000.
        return { number: week * flights.length + index + 1, origin, destination, distance, delay };
      }),
    ).flat();
    // This puts the finished list in the getter's place, so that later reads return the same rows
    // instead of building them again. A plain assignment would throw, because the property has a
    // getter but no setter. The property remains enumerable, so a spread still copies it.
    Object.defineProperty(this, "rows", { value: all });
    return all;
  },
  attributes: [
    { id: "number", name: "Flight", key: "number" },
    { id: "origin", name: "From", key: "origin" },
    { id: "destination", name: "To", key: "destination" },
  ],
  metrics: [
    { id: "distance", name: "Distance", source: "distance", format: "#,##0" },
    {
      id: "delay",
      name: "Delay",
      source: "delay",
      format: "#,##0",
      thresholds: [{ from: 60, color: "#f3c1b6" }],
    },
  ],
};

/** Life in every country through the years, with locked headers as given. */
const crosstab = (lhv: number, title: string) => ({
  title,
  isReport: true,
  table: population,
  shape: {
    rows: ["region", "country"],
    columns: ["year", METRICS],
    metrics: ["life", "population"],
    merged: true,
  },
  grid: { lhv, rh: 30 },
});

/**
 * The name of an entry becomes its id in the list of samples, and `index.ts` takes the style of
 * its drawn grids from the entry `grid`, which therefore has to stay. The layouts point into
 * `shape.rows` and `shape.metrics` by place: whoever reorders those has to change `vp` as well.
 * The selector of `gridGroups` repeats the entry's own name in `ck` and the `k` of the first grid,
 * `W5`, in `tks`, so these have to be renamed together.
 */
export const grids = reportsOf("InteractiveGridAjaxVisualizationStyle", {
  grid: {
    k: "W5",
    title: "Countries through the years",
    table: population,
    shape: {
      rows: ["region", "country", "year"],
      metrics: ["population", "life", "fertility"],
      block: { first: 1, count: 100 },
    },
    grid: { lhv: 2 },
    vp: layout([
      { w: 38, forms: [1], toggles: true },
      { w: 22, forms: [2], toggles: true },
      { w: 40, metrics: [0, 1, 2], toggles: true },
    ]),
  },
  gridGroups: {
    title: "Groups, thresholds and bands: countries in 2005",
    isReport: true,
    table: population,
    shape: {
      rows: ["region", "country"],
      metrics: ["population", "life", "fertility"],
      only: IN_2005,
      actions: {
        country: { selector: { ck: "L1\u001EgridGroups\u001EC1", ckey: "C1", tks: "W5", all: true } },
      },
    },
    grid: { lhv: 2 },
    vp: inTexts(
      layout(
        [
          { w: 30, forms: [1], toggles: true },
          { w: 28, metrics: [0], toggles: true },
          { w: 42, metrics: [1, 2], toggles: true },
        ],
        { gr: "1", bn: "1", daf: "country:country-key" },
      ),
    ),
  },
  gridStacked: {
    title: "Stacked columns: films",
    isReport: true,
    table: films,
    shape: {
      rows: ["title", "director", "genre"],
      metrics: ["worldwide", "budget", "rating"],
      block: { first: 1, count: 100 },
    },
    grid: { lhv: 2 },
    vp: layout(
      [
        { w: 55, forms: [0, 1] },
        { w: 45, metrics: [0, 1] },
        { w: 80, isFixed: true, metrics: [2] },
      ],
      { ct: "3" },
    ),
  },
  gridPictures: {
    title: "Pictures and links: cars",
    isReport: true,
    table: models,
    shape: {
      rows: ["origin", "model"],
      metrics: ["distance", "power"],
      actions: {
        origin: {
          links: { links: [{ n: "Search", url: "https://example.com/?q=&CurrentElement" }] },
        },
        model: { drillsTo: ["origin"] },
      },
    },
    grid: { lhv: 2 },
    vp: layout([
      { w: 18, forms: [0], toggles: true },
      { w: 42, forms: [2], toggles: true },
      { w: 40, metrics: [0, 1], toggles: true },
    ]),
  },
  lettersInGroups: {
    title: "Letters of the world: goods in groups",
    isReport: true,
    table: worldGoods,
    shape: { rows: ["language", "goods"], metrics: ["count", "usual"] },
    grid: { lhv: 2 },
    vp: layout(
      [
        { w: 40, forms: [1], toggles: true },
        { w: 30, metrics: [0], toggles: true },
        { w: 30, metrics: [1], toggles: true },
      ],
      { gr: "1" },
    ),
  },
  gridRows: crosstab(1, "Locked row headers: life through the years"),
  gridBoth: crosstab(3, "Locked row and column headers: life through the years"),
  gridWide: {
    title: "Load test: unemployment in 244 columns",
    isReport: true,
    table: unemployment,
    shape: { rows: ["industry"], columns: ["month", METRICS], metrics: ["latest", "people"], merged: true },
    grid: { lhv: 3, rh: 30 },
  },
  gridDays: {
    title: "Load test: the weather of 1,461 days",
    isReport: true,
    table: cities,
    shape: { rows: ["city", METRICS], columns: ["day"], metrics: ["warmest", "rain"], merged: true },
    grid: { lhv: 3, rh: 30 },
  },
  gridNone: {
    title: "Nothing locked: countries in 2005",
    isReport: true,
    table: population,
    shape: { rows: ["country", "region"], metrics: ["population", "life", "fertility"], only: IN_2005 },
    grid: { lhv: 0 },
  },
  gridLong: {
    title: "Load test: a hundred thousand flights",
    isReport: true,
    table: departures,
    shape: {
      rows: ["number", "origin", "destination"],
      metrics: ["distance", "delay"],
      block: { first: 1, count: 200 },
    },
    grid: { lhv: 2 },
    vp: layout(
      [
        { w: 22, forms: [0], toggles: true },
        { w: 19, forms: [1], toggles: true },
        { w: 19, forms: [2], toggles: true },
        { w: 20, metrics: [0], toggles: true },
        { w: 20, metrics: [1], toggles: true },
      ],
      { bn: "1" },
    ),
  },
});
