/**
 * What the simulator offers, in the order of its list. Each kind of widget has a file with its samples, which a line here
 * takes up.
 */
import type { Report } from "../phone/Phone";
import { asEdited, noteEdits } from "../reports/editedTables";
import { modelOf, type SampleReport } from "../reports/SampleReport";
import { drawChart } from "./anyChart";
import { drawGrid, openingOf } from "./anyGrid";
import { grids } from "./grids";
import { heatMaps } from "./heatMaps";
import { imageLayouts } from "./imageLayouts";
import { microCharts } from "./microCharts";
import { stocktaking } from "./stocktaking";
import { timeSeries } from "./timeSeries";

/** A report over a table, or anything else that the page can be told to draw. */
type Sample = SampleReport | Omit<Report, "id" | "kind">;

const kinds: Record<string, Record<string, Sample>> = {
  "Heat maps": heatMaps,
  "Time series": timeSeries,
  "Interactive grids": grids,
  "Editable grids": stocktaking,
  "Micro charts": microCharts,
  "Image layouts": imageLayouts,
  "The app": {
    app: {
      title: "Calvorn Mobile",
      style: "InteractiveGridAjaxVisualizationStyle",
      isApp: true,
      getConfiguration: () => ({}),
    },
  },
  Framework: {
    widgets: {
      title: "All widgets",
      style: "InteractiveGridAjaxVisualizationStyle",
      script: "/gallery.js",
      getConfiguration: () => ({}),
    },
  },
};

function configurationOf(sample: SampleReport, density?: number): object {
  const report = asEdited(sample);
  const { txi, title: n } = report;
  const defn = { t: 115, n, fmts: {}, ...(txi && { txi }) };
  return {
    model: noteEdits(report, modelOf(report, undefined, density)),
    defn,
    docDef: { layouts: [{ k: "L1", t: 0, loaded: true, units: { [report.k]: defn } }] },
    isReport: !!report.isReport,
    controller: { view: { model: {} } },
  };
}

/** Grids that are drawn from a number have no place on the list: an address names them, such as `?report=any-17`. */
export function drawnSample(id = ""): Report[] {
  const grid = drawGrid(id) ?? drawChart(id);
  if (!grid) return [];
  const { title, k } = grid;
  return [
    { id: k, title, style: grids.grid.visName, isApp: true, opens: openingOf(grid), getConfiguration: () => ({}) },
  ];
}

/** The reports over tables, by id: the server knows them as well. */
export const reports: Record<string, SampleReport> = {};
export const samples: readonly Report[] = Object.entries(kinds).flatMap(([kind, group]) =>
  Object.entries(group).map(([name, sample]): Report => {
    // Where two files have one name, the second sample can still be opened.
    const id = reports[name] ? `${name}-${kind}` : name;
    if (!("table" in sample)) return { id, kind, ...sample };
    reports[id] = sample;
    const { title, visName: style } = sample;
    return { id, kind, title, style, getConfiguration: (density) => configurationOf(sample, density) };
  }),
);
