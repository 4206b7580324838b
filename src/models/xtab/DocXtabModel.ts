import { mix, scriptClass } from "../../core/classes";
import { _IsDocXtabModel } from "./_IsDocXtabModel";
import { XtabModel } from "./XtabModel";

/** The model of the grid that the phone app shows. */
@scriptClass("zorvquib.nativeandroid.DocXtabModel")
export class DocXtabModel extends mix(XtabModel, _IsDocXtabModel) {}
