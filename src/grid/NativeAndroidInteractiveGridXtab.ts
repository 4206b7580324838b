import { mix, scriptClass } from "../core/classes";
import { publish } from "../core/root";
import { _TellsOfRenderings } from "../host/_TellsOfRenderings";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { _TellsHost } from "./_TellsHost";
import { AndroidInteractiveGridXtab } from "./AndroidInteractiveGridXtab";

/** The interactive grid of a report in the phone app. */
@scriptClass("NativeAndroidInteractiveGridXtab")
export class NativeAndroidInteractiveGridXtab extends mix(
  AndroidInteractiveGridXtab,
  _VisSelectionAndLinkDrillHelper,
  _TellsHost,
  _TellsOfRenderings,
) {}

publish("zorvquib.NativeAndroidInteractiveGridXtab", NativeAndroidInteractiveGridXtab);
