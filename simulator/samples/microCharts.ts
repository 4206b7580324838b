/** Micro charts: lines of small charts and figures. */
import { reportsOf } from "../reports/SampleReport";
import { unemployment } from "./tables";

export const microCharts = reportsOf("MicroChartsVisualizationStyle", {
  microchart: {
    title: "Unemployment by industry",
    table: unemployment,
    shape: {
      rows: ["industry", "month"],
      metrics: ["rate", "average", "latest", "highest", "low", "medium", "target"],
      formCells: true,
    },
    vp: {},
  },
});
