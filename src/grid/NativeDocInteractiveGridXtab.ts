import { mix, scriptClass } from "../core/classes";
import { publish } from "../core/root";
import { _TellsOfRenderings } from "../host/_TellsOfRenderings";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { _TellsHost } from "./_TellsHost";
import { DocInteractiveGridXtab } from "./DocInteractiveGridXtab";

/** The interactive grid of a document in the phone app. */
@scriptClass("NativeDocInteractiveGridXtab")
export class NativeDocInteractiveGridXtab extends mix(
  DocInteractiveGridXtab,
  _VisSelectionAndLinkDrillHelper,
  _TellsHost,
  _TellsOfRenderings,
) {}

publish("zorvquib.NativeDocInteractiveGridXtab", NativeDocInteractiveGridXtab);
