/** The time series in the phone app: it tells of its renderings, and hands selections and links over. */
import { mobileTransport } from "../core/bridges";
import { type Class, defineMixin, mix, scriptClass } from "../core/classes";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { AndroidVisTimeSeries, DocVisTimeSeries } from "./documentTimeSeries";
import type { VisTimeSeries } from "./VisTimeSeries";

const _TellsOfRenderings = defineMixin(
  "zorvquib._TellsOfRenderings",
  <S extends Class<VisTimeSeries>>(Super: S) =>
    class extends Super {
      override render(): boolean {
        mobileTransport()?.beforeRenderStart();
        const isWhole = super.render();
        mobileTransport()?.onRenderComplete();
        return isWhole;
      }
    },
);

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
