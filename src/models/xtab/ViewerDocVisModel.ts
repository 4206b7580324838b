import { mix, scriptClass } from "../../core/classes";
import { _IsDocVisModel } from "./_IsDocVisModel";
import { ViewerDocXtabModel } from "./ViewerDocXtabModel";

/** The model of a chart in the document viewer. */
@scriptClass("zorvquib.DocVisModel")
export class ViewerDocVisModel extends mix(ViewerDocXtabModel, _IsDocVisModel) {}
