/** The sample reports that the simulator offers. */
import type { Report } from "./phone/Phone";

const sample = (id: string, title: string, style: string): Report => ({
  id,
  title,
  style,
  getConfiguration: () => ({
    model: { visName: style, k: "W1" },
    defn: { t: 115, fmts: {} },
    docDef: { layouts: [] },
    isReport: false,
    controller: { view: { model: {} } },
  }),
});

export const samples: readonly Report[] = [
  sample("heatmap", "Heat map", "HeatMapVisualizationStyle"),
  sample("microchart", "Micro charts", "MicroChartsVisualizationStyle"),
  sample("timeseries", "Time series", "TimeSeriesAjaxVisualizationStyle"),
  sample("imagelayout", "Image layout", "AndroidImageMapStyle"),
  sample("grid", "Grid", "InteractiveGridAjaxVisualizationStyle"),
];
