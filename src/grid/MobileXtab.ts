import { mix, scriptClass } from "../core/classes";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { _HasMagnifier } from "./magnifier/_HasMagnifier";
import { _ChecksOfflineLinks } from "./mobile/_ChecksOfflineLinks";
import { _IsMobileXtab } from "./mobile/_IsMobileXtab";
import { _XtabSelections } from "./selection/_XtabSelections";
import { _HasXtabTouchScroll } from "./touch/_HasXtabTouchScroll";
import { XtabBase2 } from "./XtabBase2";

/** The document viewer's crosstab under a finger. */
@scriptClass("zorvquib.MobileXtab")
export class MobileXtab extends mix(
  XtabBase2,
  _TouchGestures,
  _HasXtabTouchScroll,
  _XtabSelections,
  _HasMagnifier,
  _ChecksOfflineLinks,
  _IsMobileXtab,
) {
  protected override canFlash(): boolean {
    return true;
  }
}
