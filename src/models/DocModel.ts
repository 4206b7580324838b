import { scriptClass } from "../core/classes";
import { DocUnits } from "./doc/DocUnits";

@scriptClass("zorvquib.nativeandroid.DocModel")
export class DocModel extends DocUnits {}
