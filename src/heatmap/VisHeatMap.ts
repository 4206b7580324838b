import { mix, scriptClass } from "../core/classes";
import { _HasHeatMapEditor } from "./editor/_HasHeatMapEditor";
import { _HasHeatMapFrames } from "./touch/_HasHeatMapFrames";
import { _HasHeatMapInfoBox } from "./touch/_HasHeatMapInfoBox";
import { _HasHeatMapSelection } from "./touch/_HasHeatMapSelection";
import { _HasHeatMapTaps } from "./touch/_HasHeatMapTaps";
import { _HasHeatMapZoom } from "./touch/_HasHeatMapZoom";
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
