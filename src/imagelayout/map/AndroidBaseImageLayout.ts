/** The maps of image layouts on devices. */
import { VisChartUtils } from "../../charts/VisChartUtils";
import { mix, scriptClass } from "../../core/classes";
import { publish } from "../../core/root";
import { _VisSelectionAndLinkDrillHelper } from "../../host/_VisSelectionAndLinkDrillHelper";
import type { RequestConfig } from "../../host/request";
import { AndroidBaseImageLayoutPrototype } from "./AndroidBaseImageLayoutPrototype";

@scriptClass("AndroidBaseImageLayout")
export class AndroidBaseImageLayout extends AndroidBaseImageLayoutPrototype {
  override isTablet = true;
  override utils = VisChartUtils;
}

publish("zorvquib.AndroidBaseImageLayout", AndroidBaseImageLayout);

/** In the phone app a map's file comes without a login of the page. */
@scriptClass("zorvquib.NativeAndroidBaseImageLayout")
export class NativeAndroidBaseImageLayout extends mix(AndroidBaseImageLayout, _VisSelectionAndLinkDrillHelper) {
  protected override get fileRequest(): RequestConfig {
    return { ...super.fileRequest, skipLogin: true };
  }
}
