/** Documents of films: one with a selector of each style, and one whose filters wait for "Apply". */
import movies from "../../node_modules/vega-datasets/data/movies.json";
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Row, Table } from "../reports/table";

/** The file keeps two digits of the year. Its last films are of 2011. */
function releaseOf(film: Row): Date {
  // A two-digit year can be read as one in the wrong century. Whatever lands after 2011 goes back
  // by a hundred years: 2046 becomes 1946, while 2011 itself stays. Films newer than that would
  // need another limit here.
  const date = new Date(film["Release Date"]);
  if (date.getFullYear() > 2011) date.setFullYear(date.getFullYear() - 100);
  return date;
}

/** "Based on Comic/Graphic Novel" is a comic. */
const shorten = (kind: string) => kind.replace(/^Based on |\/.*/g, "");

/** In millions. */
const budgetOf = (film: Row) => film["Production Budget"] && film["Production Budget"] / 1e6;

/** What a film has earned at home, as a share of all. */
const homeShareOf = (film: Row) => film["Worldwide Gross"] && film["US Gross"] / film["Worldwide Gross"];

/**
 * A null budget passes this filter and a budget of 0 doesn't, while a missing rating or creative
 * type drops the film. Attributes that may be null, such as the studio, name a fallback. A decade
 * is cut from the year: 1998 / 10 is floored to 199, which gives "1990s".
 */
const films: Table = {
  // One of them has an unknown budget.
  rows: movies.filter((film) => film["Production Budget"] !== 0 && film["IMDB Rating"] && film["Creative Type"]),
  attributes: [
    { id: "title", name: "Title", key: ({ Title }) => String(Title) },
    { id: "kind", name: "Kind", key: "Creative Type" },
    { id: "source", name: "Source", key: ({ Source }) => shorten(Source ?? "Unknown") },
    { id: "audience", name: "For", key: (film) => film["MPAA Rating"] ?? "Not Rated" },
    { id: "genre", name: "Genre", key: (film) => shorten(film["Major Genre"] ?? "Other") },
    { id: "decade", name: "Decade", key: (film) => `${Math.floor(releaseOf(film).getFullYear() / 10)}0s` },
    { id: "length", name: "Length", key: (film) => lengthOf(film["Running Time min"]) },
    { id: "studio", name: "Studio", key: ({ Distributor }) => Distributor ?? "Unknown" },
    { id: "director", name: "Director", key: ({ Director }) => Director ?? "Unknown" },
    {
      id: "release",
      name: "Released",
      // Two Date objects of the same day aren't equal, so the key is the time as a number. The
      // form below takes the Date itself.
      key: (film) => releaseOf(film).getTime(),
      forms: [{ id: "release-day", name: "Day", source: releaseOf, type: 8 }],
    },
  ],
  metrics: [
    { id: "budget", name: "Budget in millions", source: budgetOf, format: "$#,##0.0" },
    {
      id: "gross",
      name: "Gross",
      // The && hands on null as it is. Without it, null / 1e6 would be 0, and an unknown gross
      // would look like no earnings. In the share earned at home, the same test keeps 0 / 0 from
      // giving NaN.
      source: (film) => film["Worldwide Gross"] && film["Worldwide Gross"] / 1e6,
      format: "$#,##0.0 M",
    },
    { id: "rating", name: "Rating", source: "IMDB Rating", total: "avg", format: "0.0" },
    { id: "home", name: "Earned at home", source: homeShareOf, total: "avg", format: "0.0%" },
  ],
};

/**
 * A limit belongs to the longer group: 89 minutes are "Short", 90 are "Medium", 119 still are, and
 * 120 are "Long". Both null and 0 count as "Unknown".
 */
function lengthOf(minutes: number | null): string {
  if (!minutes) return "Unknown";
  return minutes < 90 ? "Short" : minutes < 120 ? "Medium" : "Long";
}

const WIDTH = 360;
const GAP = 8;
const FONT = "14px Arial";
const several: UnitDefinition = { multi: true, showall: true };
const all: UnitDefinition = { showall: true };
/**
 * The two keys are left out because newSelector makes them from the report and the title, so one
 * sketch can serve several documents.
 */
type Sketch = Omit<SampleSelector, "k" | "ckey">;

/** The selectors that stand side by side. */
const lines: [height: number, ...Sketch[]][] = [
  [
    70,
    { title: "Kind", style: STYLE.PULLDOWN, attribute: "kind", more: all },
    { title: "Studio", style: STYLE.PULLDOWN, attribute: "studio", more: several },
  ],
  [
    170,
    { title: "Source", style: STYLE.LIST, attribute: "source", more: several },
    { title: "Genre", style: STYLE.CHECKBOX, attribute: "genre", more: { ...several, sec: true } },
  ],
  [
    190,
    { title: "Audience", style: STYLE.RADIO, attribute: "audience", more: all },
    { title: "Length", style: STYLE.LINK, attribute: "length", more: all },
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
  [60, { title: "For", style: STYLE.BUTTON, attribute: "audience", more: { ...several, horiz: true, iwm: 1 } }],
  [75, { title: "Budget in millions", style: STYLE.METRIC_QUAL, metric: "budget" }],
  [170, { title: "Released", style: STYLE.ATTR_QUAL, attribute: "release" }],
];

/** A document with that grid under its filters. It may show one element of an attribute at a time. */
function newDocument(
  k: string,
  title: string,
  top: number,
  filters: (report: SampleReport) => AuthoredUnit[],
  { only, ...groups }: { groupBy?: string; hasAll?: boolean; only?: string[] } = {},
) {
  // The selectors start as an empty list that the filters callback fills through newSelector, so
  // the list has to exist before the callback runs. A groupBy or hasAll goes to the layout further
  // down, while only becomes part of the shape.
  const report: SampleReport = {
    k,
    title,
    visName: "",
    table: films,
    shape: { rows: ["title"], metrics: ["gross", "rating"], block: { first: 1, count: 50 }, only },
    selectors: [],
  };
  const at: Place = [GAP, top, WIDTH - 2 * GAP, 400];
  const look = { width: `${WIDTH}px`, height: `${top + 400 + GAP}px` };
  const units = [...filters(report), { k, t: T.GRID, at, report }];
  const sections = [{ k: `${k}-part`, t: T.DETAILS, units: [{ k: `${k}-body`, t: T.SUBSECTION, look, units }] }];
  return {
    title,
    layouts: [{ k: "L1", n: title, width: WIDTH, sections, ...groups }],
  } satisfies AuthoredDocument;
}

/** The selector's control key is that of its unit. */
function newSelector(report: SampleReport, sketch: Sketch, at: Place, colors?: object): AuthoredUnit {
  // The title tells the selectors of one report apart, as in "films-Audience" and "films-For",
  // which both filter by audience. Two sketches with the same title on one report would get the
  // same key.
  const k = `${report.k}-${sketch.title}`;
  const selector: SampleSelector = { ...sketch, k, ckey: k };
  // The control and the report share this object, so the grid has it without being told. The !
  // relies on a report made with a selectors list, as newDocument does; without one, the push
  // would throw.
  report.selectors!.push(selector);
  return {
    k,
    t: T.SELECTOR,
    at,
    look: { font: FONT, ttl: { height: "20px", font: FONT, ...colors }, ...colors },
    selector: [report, selector],
  };
}

/**
 * The first line starts at 8, the second at 8 + 70 + 8 = 86 and the third at 86 + 170 + 8 = 264.
 * For the number of all lines it gives the place below the last one, 992, where the overview puts
 * its grid.
 */
const topOf = (line: number) => lines.slice(0, line).reduce((top, [height]) => top + height + GAP, GAP);

/** A selector of each style. */
const newOverview = (k: string, title: string, colors?: object) =>
  newDocument(k, title, topOf(lines.length), (report) =>
    lines.flatMap(([height, ...line], index) => {
      // Each column takes its share of the width together with one gap. Two selectors are 352 / 2
      // - 8 = 168 wide and start at 8 and 184; a single one is 344 wide.
      const width = (WIDTH - GAP) / line.length - GAP;
      return line.map((sketch, column) =>
        newSelector(report, sketch, [GAP + column * (width + GAP), topOf(index), width, height], colors),
      );
    }),
  );

/**
 * The filters come in the order of the lines, whatever the order of the titles, and a title that
 * no line has is passed over without an error. All have the corner 0, 0, since the panel sets them
 * below each other.
 */
const newFilters = (report: SampleReport, titles: string[]) =>
  lines.flatMap(([height, ...line]) =>
    line
      .filter(({ title }) => titles.includes(title!))
      .map((sketch) => newSelector(report, sketch, [0, 0, 330, height])),
  );

/** The filters below each other, in a panel where they wait for "Apply". */
function newFilterPanel(units: AuthoredUnit[]): AuthoredUnit[] {
  const panel = { k: "filter-panel", t: T.PANEL, look: { overflow: "auto" }, defn: { l: true }, units };
  const at: Place = [GAP, GAP, WIDTH - 2 * GAP, 400];
  const defn = { ifp: true, cas: false, ttl: "Filters" };
  return [{ k: "filters", t: T.PANELSTACK, at, look: { ttl: { height: "24px" } }, defn, units: [panel] }];
}

/**
 * Each document is built as the module loads and gets a report of its own. That matters because
 * newSelector changes the report: a shared one would collect the filters of several documents.
 */
export const filmDocuments: Record<string, AuthoredDocument> = {
  films: newOverview("films", "Films"),
  filmsAtNight: newOverview("night", "Films at night", { color: "#ffffff", "background-color": "#202830" }),
  filteredFilms: newDocument("filtered", "Films with filters", 420, (report) => {
    // The server searches, and the title counts.
    const more = { multi: true, sos: true, sec: true };
    // This sketch takes the place of the one in the lines, which has neither sos nor sec.
    const director: Sketch = { title: "Director", style: STYLE.SEARCH_BOX, attribute: "director", more };
    const filters = newFilters(report, ["Kind", "Genre", "Decade", "Rating"]);
    return newFilterPanel([...filters, newSelector(report, director, [0, 0, 330, 75])]);
  }),
  filmsOnConditions: newDocument("conditions", "Films on conditions", 420, (report) => {
    const filters = newFilters(report, ["Kind", "Rating", "Title", "Budget in millions", "Released"]);
    // Nothing is chosen at first, and the title counts.
    const more = { multi: true, sec: true };
    const source: Sketch = { title: "Source", style: STYLE.CHECKBOX, attribute: "source", more };
    return newFilterPanel([...filters, newSelector(report, source, [0, 0, 330, 170])]);
  }),
  filmsOfKinds: newDocument(
    "kinds",
    "Films of a kind",
    210,
    (report) => {
      const genre: Sketch = { title: "Genre", style: STYLE.CHECKBOX, attribute: "genre", more: several };
      const filters = [newSelector(report, genre, [0, 0, 330, 150])];
      const panel = { k: "kinds-panel", t: T.PANEL, defn: { l: true }, units: filters };
      const at: Place = [GAP, GAP, WIDTH - 2 * GAP, 190];
      const defn = { ifp: true, cas: false, ttl: "Filters" };
      return [{ k: "kinds-filters", t: T.PANELSTACK, at, look: { ttl: { height: "24px" } }, defn, units: [panel] }];
    },
    { groupBy: "kind", only: ["hFantasy;kind"] },
  ),
  filmsOfAnyKind: newDocument(
    "any",
    "Films of any kind",
    330,
    (report) => {
      const list = (by: string): AuthoredUnit => {
        // A plain copy would share the selectors list with the first report. The fresh list keeps
        // out the selector that is pushed later, which names these lists in its targets instead.
        const one: SampleReport = {
          ...report,
          k: `any-${by}`,
          shape: { rows: [by], metrics: ["gross"] },
          selectors: [],
        };
        return { k: one.k, t: T.GRID, at: [0, 0, WIDTH - 2 * GAP, 170], report: one };
      };
      const [studios, audiences] = ["studio", "audience"].map(list);
      // The keys are "any", "any-studio" and "any-audience": the grid that newDocument adds and
      // the two lists in the panels.
      const targets = [report.k, studios!.k, audiences!.k];
      const genre: Sketch = { title: "Genre", style: STYLE.CHECKBOX, attribute: "genre", more: several, targets };
      return [
        newSelector(report, genre, [GAP, GAP, WIDTH - 2 * GAP, 100]),
        {
          ...{ k: "any-panels", t: T.PANELSTACK, at: [GAP, 116, WIDTH - 2 * GAP, 206], defn: { sw: true, dk: 1 } },
          units: [studios!, audiences!].map((unit) => ({ k: `${unit.k}-panel`, t: T.PANEL, units: [unit] })),
        },
      ];
    },
    { groupBy: "kind", hasAll: true },
  ),
  filmsBesideFilters: newDocument("beside", "Films below their filters", 260, (report) => {
    const titles = ["Kind", "Genre", "Rating"];
    // Flattening mixes the heights with the sketches, and the typeof test drops the numbers. The
    // index counts what is left, so the filters stand at 0, 170 and 340. Together they are 510
    // wide, more than the 344 of their stack.
    const filters = lines
      .flat()
      .filter((sketch): sketch is Sketch => typeof sketch === "object" && titles.includes(sketch.title!))
      .map((sketch, at) => newSelector(report, sketch, [at * 170, 0, 170, 170]));
    const panel = { k: "beside-panel", t: T.PANEL, look: { overflow: "auto" }, defn: { l: true }, units: filters };
    const at: Place = [GAP, GAP, WIDTH - 2 * GAP, 240];
    const defn = { ifp: true, cas: false, ttl: "Filters", fds: 2 };
    return [{ k: "beside-filters", t: T.PANELSTACK, at, look: { ttl: { height: "24px" } }, defn, units: [panel] }];
  }),
  filmsLeftOut: newDocument("left-out", "Films left out", 492, (report) => {
    const leavesOut: UnitDefinition = { include: false };
    const conditions: [height: number, sketch: Sketch][] = [
      [150, { title: "Released", style: STYLE.ATTR_QUAL, attribute: "release", more: leavesOut }],
      [110, { title: "Rank by rating", style: STYLE.METRIC_SLIDER, metric: "rating", kind: 1, more: leavesOut }],
      [110, { title: "Earned at home", style: STYLE.METRIC_SLIDER, metric: "home" }],
      [75, { title: "Earned at home, typed", style: STYLE.METRIC_QUAL, metric: "home" }],
    ];
    // Each top depends on the conditions before it, so it is counted up while mapping in order: 8,
    // 166, 284 and 402. The last condition ends at 477, above the grid at 492.
    let top = GAP;
    return conditions.map(([height, sketch]) => {
      const unit = newSelector(report, sketch, [GAP, top, WIDTH - 2 * GAP, height]);
      top += height + GAP;
      return unit;
    });
  }),
  filmsInMoments: newDocument("moments", "Films in a moment", 130, (report) => {
    // The title must be one of those in the lines. For another one this gives undefined, in spite
    // of the !, and newSelector would throw as it reads the title.
    const find = (wanted: string) =>
      lines.flat().find((sketch): sketch is Sketch => typeof sketch === "object" && sketch.title === wanted)!;
    const panelOf = (k: string, at: Place, defn: UnitDefinition, units: AuthoredUnit[]): AuthoredUnit => ({
      k,
      t: T.PANELSTACK,
      at,
      look: { ttl: { height: "24px", font: FONT } },
      defn: { ifp: true, cas: false, ...defn },
      units: [{ k: `${k}-panel`, t: T.PANEL, defn: { l: true }, units }],
    });
    const link = { font: FONT, color: "#2768a2", "text-decoration": "underline" };
    // The text field names the window by its key, "moments-window", so both strings must change
    // together. The filters inside the window and the one above the link go into the same report.
    return [
      panelOf("moments-kind", [GAP, GAP, WIDTH - 2 * GAP, 84], {}, [
        newSelector(report, find("Kind"), [0, 0, 330, 70]),
      ]),
      {
        k: "moments-more",
        t: T.TEXTFIELD,
        at: [GAP, 100, 160, 24],
        look: link,
        defn: { ifw: "moments-window" },
        data: { v: "More filters" },
      },
      panelOf("moments-window", [0, 0, 280, 420], { ifw: true, ttl: "More filters" }, [
        newSelector(report, find("Genre"), [0, 0, 270, 170]),
        newSelector(report, find("Audience"), [0, 0, 270, 170]),
      ]),
    ];
  }),
};
