/** A value that is typed or chosen from a list. */
import { configure, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Widget } from "../../widgets/Widget";
import { EditorTextBox } from "../validation/EditorTextBox";
import { validation } from "../validation/validation";
import { ListPreviewButton } from "./ListPreviewButton";

@scriptClass("zorvquib.ui.editors.controls.ComboBox")
export class ComboBox extends ListPreviewButton {
  txtLabel!: EditorTextBox;
  override markupString = ListPreviewButton.prototype.markupString.replace(
    "zorvquib-ui-PreviewButton ",
    "zorvquib-ui-PreviewButton zorvquib-ui-ComboBox ",
  );
  override markupMethods: MarkupMethods = {
    ...ListPreviewButton.prototype.markupMethods,
    onenabledChange(this: ComboBox, isFirstPaint) {
      Widget.enabledMarkupMethod.call(this, isFirstPaint);
      this.txtLabel.set("enabled", this.enabled);
    },
  };

  override postApplyProperties(): void {
    super.postApplyProperties();
    const box = configure(EditorTextBox, {
      alias: "txtLabel",
      slot: "previewNode",
      constraints: {
        validator(text) {
          return this.parent.validateTextInput(text) ? null : { code: validation.STATUSCODE.INVALID, msg: "" };
        },
      },
      onValid() {
        this.parent.updateSelection();
      },
    });
    this.children!.unshift(box);
  }

  /** Whether a typed text may be the value. */
  validateTextInput(_text: string): boolean {
    return true;
  }

  override updatePreview(): void {
    this.txtLabel.set("value", this.selectedValue ?? "");
  }

  updateSelection(): void {
    this.set("selectedValue", this.txtLabel.value);
  }

  /** A press on the text is there to type. */
  override isOnAnchor(target: any): boolean {
    return super.isOnAnchor(target) && !this.txtLabel.domNode?.contains(target);
  }
}
