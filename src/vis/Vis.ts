import { mix, scriptClass } from "../core/classes";
import { _IsVis } from "./_IsVis";
import { VisBase } from "./VisBase";

/** The base of the visualizations that are made to stand in a document. */
@scriptClass("zorvquib.Vis")
export class Vis extends mix(VisBase, _IsVis) {}
