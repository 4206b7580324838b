import { mix, scriptClass } from "../core/classes";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { AndroidXtabBase } from "./AndroidXtabBase";
import { _HasMagnifier } from "./magnifier/_HasMagnifier";
import { _ChecksOfflineLinks } from "./mobile/_ChecksOfflineLinks";
import { _IsMobileXtab } from "./mobile/_IsMobileXtab";
import { _XtabSelections } from "./selection/_XtabSelections";
import { _HasXtabTouchScroll } from "./touch/_HasXtabTouchScroll";

/** The phone app's crosstab under a finger. */
@scriptClass("zorvquib.NativeMobileXtab")
export class NativeMobileXtab extends mix(
  AndroidXtabBase,
  _TouchGestures,
  _HasXtabTouchScroll,
  _XtabSelections,
  _HasMagnifier,
  _ChecksOfflineLinks,
  _IsMobileXtab,
) {}
