/** The sample reports that the simulator offers. */
import type { Report } from "./phone/Phone";
import { grids } from "./reports/grids";
import { heatMaps } from "./reports/heatMaps";
import { modelOf, reports, type SampleReport } from "./reports/samples";
import { timeSeries } from "./reports/timeSeries";

function sample([id, report]: [id: string, report: SampleReport]): Report {
  return {
    id,
    title: report.title,
    style: report.visName,
    getConfiguration() {
      const defn = { t: 115, n: report.title, fmts: {} };
      return {
        model: modelOf(report),
        defn,
        docDef: { layouts: [{ k: "L1", t: 0, loaded: true, units: { [report.k]: defn } }] },
        isReport: !!report.isReport,
        controller: { view: { model: {} } },
      };
    },
  };
}

/** Not a report: every widget of the framework in its states. */
const gallery: Report = {
  id: "widgets",
  title: "All widgets",
  style: "InteractiveGridAjaxVisualizationStyle",
  script: "/gallery.js",
  getConfiguration: () => ({}),
};

const all = { ...reports, ...heatMaps, ...timeSeries, ...grids };

export const samples: readonly Report[] = [...Object.entries(all).map(sample), gallery];
