import { mix, scriptClass } from "../core/classes";
import { _Formattable, type FormatHandler } from "../widgets/mixins/_Formattable";
import { _IsAndroidDocXtab } from "./document/_IsAndroidDocXtab";
import { _IsInteractiveGrid } from "./interactive/_IsInteractiveGrid";
import { _ShowsCutText } from "./interactive/_ShowsCutText";
import { NativeAndroidXtab } from "./NativeAndroidXtab";

/** The interactive grid as a unit of a document. */
@scriptClass("zorvquib.DocInteractiveGridXtab")
export class DocInteractiveGridXtab extends mix(
  NativeAndroidXtab,
  _IsInteractiveGrid,
  _ShowsCutText,
  _Formattable,
  _IsAndroidDocXtab,
) {
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["RW", "T", "font"],
    msgNode: ["D"],
    viewport: ["D", "B", "fx"],
  };
}
