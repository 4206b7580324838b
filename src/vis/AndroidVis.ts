import { mix, scriptClass } from "../core/classes";
import { _IsVis } from "./_IsVis";
import { AndroidVisBase } from "./AndroidVisBase";

/** The base of the visualizations that show a report as it is or as a unit of a document. */
@scriptClass("zorvquib.AndroidVis")
export class AndroidVis extends mix(AndroidVisBase, _IsVis) {}
