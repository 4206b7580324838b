import { mix, scriptClass } from "../core/classes";
import { _HasXtabStyles } from "./mobile/_HasXtabStyles";
import { NativeMobileXtab } from "./NativeMobileXtab";

/** The phone app's crosstab with its styles. */
@scriptClass("zorvquib.NativeAndroidXtab")
export class NativeAndroidXtab extends mix(NativeMobileXtab, _HasXtabStyles) {}
