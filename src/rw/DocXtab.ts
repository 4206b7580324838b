/** A grid inside a document. */
import { mix, scriptClass } from "../core/classes";
import { _Formattable } from "../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../widgets/mixins/_IsSelectorTarget";
import { _IsDocXtab } from "../xtab/document/_IsDocXtab";
import { MobileXtab } from "../xtab/MobileXtab";

@scriptClass("zorvquib.DocXtab")
export class DocXtab extends mix(MobileXtab, _Formattable, _IsSelectorTarget, _IsDocXtab) {}
