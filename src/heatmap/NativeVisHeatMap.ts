import { mix, type Props, scriptClass } from "../core/classes";
import { _TellsOfRenderings } from "../host/_TellsOfRenderings";
import { _VisSelectionAndLinkDrillHelper } from "../host/_VisSelectionAndLinkDrillHelper";
import { VisHeatMapPopup } from "./editor/VisHeatMapPopup";
import { VisHeatMap } from "./VisHeatMap";

/** The heat map in the phone app: it tells of its renderings, and hands selections and links over. */
@scriptClass("zorvquib.NativeVisHeatMap")
export class NativeVisHeatMap extends mix(VisHeatMap, _VisSelectionAndLinkDrillHelper, _TellsOfRenderings) {
  /** The phone app needs not know of it. */
  override showEditor(config: Props): VisHeatMapPopup {
    const popup = new VisHeatMapPopup(config);
    popup.render();
    return popup;
  }
}
