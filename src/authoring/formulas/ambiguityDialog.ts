/** Asks which of several objects a name in a formula means. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Editor } from "../../ui/dialogs/Editor";
import { ScrollableSuggestionList } from "../../ui/suggestions/LegacySuggestionList";
import { Button } from "../../widgets/Button";
import { Label } from "../../widgets/Label";
import type { FormulaObject } from "./tokens";

/** What the dialog is opened with. */
export interface Ambiguity {
  /** The name. */
  ambiguousName: string;
  objects: FormulaObject[];
  resolve(object: FormulaObject): void;
}

/** A press only marks an object: it is chosen by the dialog's button. */
@scriptClass("zorvquib.ME.AmbiguityList")
export class AmbiguityList extends ScrollableSuggestionList {
  override bindings = {};
  protected override hand(): void {}
}

export const newAmbiguityDialog = (): Props =>
  configure(Editor, {
    cssClass: "zorvquib-ME-ambiguityDialog",
    children: [
      configure(Label, { alias: "label" }),
      configure(AmbiguityList, { alias: "list", cssClass: "zorvquib-ME-ambiguityList" }),
    ],
    buttons: [
      Button.newWebButton(desc(547, "Select"), chooseMarked, true),
      Button.newWebButton(desc(221, "Cancel"), closeDialog),
    ],
    onOpen() {
      const { ambiguousName, objects, label, list } = this as unknown as Ambiguity & Record<"label" | "list", any>;
      // The name may hold what is special in a replacement.
      const fill = (text: string) => text.replace("##", () => ambiguousName);
      this.set("title", fill(desc(13542, "Object Ambiguity - ##")));
      label.set("text", fill(desc(13543, "More than one object with the name '##' were found.")));
      list.clearSelect();
      list.set("items", objects);
      if (objects.length) list.singleSelect(0);
      this.positionDialog();
    },
  });

/** The buttons lie in a row of the dialog. */
function dialogOf(button: any): any {
  return button.parent.parent;
}
function closeDialog(this: any): void {
  dialogOf(this).close();
}
function chooseMarked(this: any): void {
  const dialog = dialogOf(this);
  const marked = dialog.list.selectedItem;
  if (marked) dialog.opener.handleSuggestionItemSelect(marked);
}
