import { mix, scriptClass } from "../core/classes";
import { _HasHeatMapFrames } from "./_HasHeatMapFrames";
import { _HasHeatMapInfoBox } from "./_HasHeatMapInfoBox";
import { _HasHeatMapSelection } from "./_HasHeatMapSelection";
import { _HasHeatMapTaps } from "./_HasHeatMapTaps";
import { _HasHeatMapZoom } from "./_HasHeatMapZoom";
import { _HasHeatMapEditor } from "./editor/_HasHeatMapEditor";
import { VisHeatMapBase } from "./VisHeatMapBase";

/** A treemap: rectangles in groups, sized by one metric and coloured by another, with a legend below. */
@scriptClass("zorvquib.VisHeatMap")
export class VisHeatMap extends mix(
  VisHeatMapBase,
  _HasHeatMapFrames,
  _HasHeatMapSelection,
  _HasHeatMapInfoBox,
  _HasHeatMapZoom,
  _HasHeatMapTaps,
  _HasHeatMapEditor,
) {}
