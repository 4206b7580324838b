import { mix, scriptClass } from "../core/classes";
import { _DrawsSeries } from "./_DrawsSeries";
import { _HasDetailChart } from "./_HasDetailChart";
import { _HasOverview } from "./_HasOverview";
import { _HasSliderDrag } from "./_HasSliderDrag";
import { _HasSliderEdges } from "./_HasSliderEdges";
import { VisTimeSeriesBase } from "./VisTimeSeriesBase";

/** The two charts of a time series, and the slider that ties them. */
@scriptClass("zorvquib.VisTimeSeriesCharts")
export class VisTimeSeriesCharts extends mix(
  VisTimeSeriesBase,
  _HasSliderEdges,
  _DrawsSeries,
  _HasOverview,
  _HasDetailChart,
  _HasSliderDrag,
) {}
