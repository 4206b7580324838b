import { mix, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { _IsRptModel } from "./_IsRptModel";

/** The model of a report that is shown as a graph. */
@scriptClass("zorvquib.GraphModel")
export class GraphModel extends mix(Obj, _IsRptModel) {}
