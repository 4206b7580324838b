/** Areas and bubbles over pictures and maps. */
import { reportsOf } from "../reports/SampleReport";
import { obesity } from "./tables";

export const imageLayouts = reportsOf("AndroidImageMapStyle", {
  imagelayout: {
    title: "Obesity by state",
    table: obesity,
    shape: { rows: ["state"], metrics: ["rate"], formCells: true },
    vp: {},
  },
});
