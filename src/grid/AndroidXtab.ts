import { mix, scriptClass } from "../core/classes";
import { MobileXtab } from "./MobileXtab";
import { _HasXtabStyles } from "./mobile/_HasXtabStyles";

/** The document viewer's crosstab with its styles. */
@scriptClass("zorvquib.AndroidXtab")
export class AndroidXtab extends mix(MobileXtab, _HasXtabStyles) {}
