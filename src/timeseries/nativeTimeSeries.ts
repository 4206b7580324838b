/** The time series in the phone app: it tells of its renderings, and hands selections and links over. */

import { mix, scriptClass } from "../core/classes";
import { _TellsOfRenderings } from "../host/_TellsOfRenderings";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { AndroidVisTimeSeries, DocVisTimeSeries } from "./documentTimeSeries";

@scriptClass("zorvquib.NativeAndroidVisTimeSeries")
export class NativeAndroidVisTimeSeries extends mix(
  AndroidVisTimeSeries,
  _VisSelectionAndLinkDrillHelper,
  _TellsOfRenderings,
) {}

@scriptClass("zorvquib.NativeDocVisTimeSeries")
export class NativeDocVisTimeSeries extends mix(
  DocVisTimeSeries,
  _VisSelectionAndLinkDrillHelper,
  _TellsOfRenderings,
) {}
