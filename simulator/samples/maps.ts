/** A document with graphs that the server draws, alone and beside their grids, and with maps. */
import states from "../../node_modules/vega-datasets/data/population_engineers_hurricanes.csv?raw";
import capitals from "../../node_modules/vega-datasets/data/us-state-capitals.json";
import { EnumRWUnitType as T, type UnitDefinition } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { Table } from "../reports/table";
import { imageLayouts } from "./imageLayouts";
import { pictures } from "./pictures";
import { population } from "./tables";

const WIDTH = 360;
const BLUE = "#2768a2";
const TITLE = {
  ttl: {
    height: "28px",
    font: "bold 13px Roboto, Arial, sans-serif",
    color: "#ffffff",
    "background-color": BLUE,
    padding: "0px 8px",
    "vertical-align": "middle",
  },
  border: `1px solid ${BLUE}`,
  "background-color": "#ffffff",
};

const people = new Map(
  states
    .trim()
    .split(/\r?\n/)
    .slice(1)
    .map((line) => line.split(","))
    .map(([state, , count]) => [state!, Number(count)]),
);

/** The capitals of the American states. */
const cities: Table = {
  rows: capitals.map((row) => ({ ...row, people: people.get(row.state) ?? 0 })),
  attributes: [
    { id: "city", name: "Capital", key: ({ city, state }) => `${city}, ${state}` },
    { id: "longitude", name: "Longitude", key: "lon" },
    { id: "latitude", name: "Latitude", key: "lat" },
  ],
  metrics: [{ id: "people", name: "People of the state", source: "people", format: "#,##0" }],
};

const unit = (t: number, at: Place, report: SampleReport, defn: UnitDefinition = {}, look = {}): AuthoredUnit => ({
  k: report.k,
  t,
  at,
  report,
  look: { ...TITLE, ...look },
  defn: { ttl: report.title, ...defn },
});

const world = (k: string, title: string, shape: Shape): SampleReport => {
  return { k, title, visName: "", table: population, shape: { ...shape, only: ["h2005;year"], merged: true } };
};

export const cityMap: SampleReport = {
  k: "capitals",
  title: "Capitals by the people of their state",
  visName: "AndroidMapStyle",
  table: cities,
  shape: { rows: ["city", "longitude", "latitude"], metrics: ["people"], formCells: true },
  vp: { flong: "longitude", flat: "latitude", mtp: "2", mbs: "40" },
};

const { imagelayout } = imageLayouts;
/** Without the selector, which is that of a document of its own. */
const poor: SampleReport = {
  ...imagelayout,
  title: "Households with little income",
  shape: { ...imagelayout.shape, actions: undefined },
};

const layout = (k: string, n: string, height: number, units: AuthoredUnit[]) => ({
  k,
  n,
  width: WIDTH,
  sections: [
    {
      k: `${k}-body`,
      t: T.DETAILS,
      units: [{ k: `${k}-part`, t: T.SUBSECTION, look: { width: `${WIDTH}px`, height: `${height}px` }, units }],
    },
  ],
});

export const mapsAndGraphs: AuthoredDocument = {
  title: "Maps and graphs",
  layouts: [
    layout("L1", "Graphs", 700, [
      unit(
        T.GRAPH,
        [8, 8, 344, 200],
        world("graph-people", "People by region", { rows: ["region"], metrics: ["population"] }),
      ),
      unit(
        T.GRIDGRAPH,
        [8, 220, 344, 240],
        world("both-life", "Years to live", { rows: ["region"], metrics: ["life"] }),
        { gp: 0, ga: 50 },
        {
          gd: { left: "0px", top: "0px", width: "344px", height: "106px" },
          gp: { left: "0px", top: "106px", width: "344px", height: "106px" },
        },
      ),
      unit(
        T.GRIDGRAPH,
        [8, 472, 344, 200],
        world("either-children", "Children per woman", { rows: ["region"], metrics: ["fertility"] }),
        { qsm: 2 },
        {
          gd: { left: "0px", top: "0px", width: "344px", height: "172px" },
          gp: { left: "0px", top: "0px", width: "344px", height: "172px" },
        },
      ),
    ]),
    layout("L2", "Maps", 720, [
      unit(T.QUIBVISUALIZATION, [8, 8, 344, 300], poor),
      unit(T.QUIBVISUALIZATION, [8, 320, 344, 380], cityMap),
    ]),
    layout("L3", "Pictures", 280, [unit(T.QUIBVISUALIZATION, [8, 8, 344, 260], pictures)]),
  ],
};
