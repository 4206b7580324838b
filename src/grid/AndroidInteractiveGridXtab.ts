import { mix, scriptClass } from "../core/classes";
import { _IsInteractiveGrid } from "./interactive/_IsInteractiveGrid";
import { _ShowsCutText } from "./interactive/_ShowsCutText";
import { NativeAndroidXtab } from "./NativeAndroidXtab";

/** The interactive grid of a report. */
@scriptClass("zorvquib.AndroidInteractiveGridXtab")
export class AndroidInteractiveGridXtab extends mix(NativeAndroidXtab, _IsInteractiveGrid, _ShowsCutText) {}
