import { scriptClass } from "../core/classes";
import { VisHeatMapBase } from "./VisHeatMapBase";

/** A treemap: rectangles in groups, sized by one metric and coloured by another, with a legend below. */
@scriptClass("zorvquib.VisHeatMap")
export class VisHeatMap extends VisHeatMapBase {}
