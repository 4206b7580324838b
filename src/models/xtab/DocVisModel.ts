import { mix, scriptClass } from "../../core/classes";
import { _IsDocVisModel } from "./_IsDocVisModel";
import { DocXtabModel } from "./DocXtabModel";

/** The model of the chart that the phone app shows. */
@scriptClass("zorvquib.nativeandroid.DocVisModel")
export class DocVisModel extends mix(DocXtabModel, _IsDocVisModel) {}
