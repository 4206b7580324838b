/** The sample reports that the simulator offers. */
import type { Report } from "./phone/Phone";
import { modelOf, reports } from "./reports/samples";

function sample(id: keyof typeof reports, title: string): Report {
  const report = reports[id];
  return {
    id,
    title,
    style: report.visName,
    getConfiguration() {
      const defn = { t: 115, n: report.title, fmts: {} };
      return {
        model: modelOf(report),
        defn,
        docDef: { layouts: [{ k: "L1", t: 0, loaded: true, units: { [report.k]: defn } }] },
        isReport: false,
        controller: { view: { model: {} } },
      };
    },
  };
}

export const samples: readonly Report[] = [
  sample("heatmap", "Heat map"),
  sample("microchart", "Micro charts"),
  sample("timeseries", "Time series"),
  sample("imagelayout", "Image layout"),
  sample("grid", "Grid"),
];
