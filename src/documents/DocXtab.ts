/** A grid inside a document. */
import { mix, scriptClass } from "../core/classes";
import { _IsDocXtab } from "../grid/document/_IsDocXtab";
import { MobileXtab } from "../grid/MobileXtab";
import { _Formattable } from "../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../widgets/mixins/_IsSelectorTarget";

@scriptClass("zorvquib.DocXtab")
export class DocXtab extends mix(MobileXtab, _Formattable, _IsSelectorTarget, _IsDocXtab) {}
