/** A label whose text the user can change in its place. */
import { mix, scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import { Label } from "../../widgets/Label";
import { _CanHandleTwoClicks } from "../../widgets/mixins/_CanHandleTwoClicks";
import { _CanTruncateInMid } from "../../widgets/mixins/_CanTruncateInMid";
import { Widget } from "../../widgets/Widget";
import { _HasEditableText } from "./_HasEditableText";

const { ontextChange, onvisibleChange } = Label.prototype.markupMethods;

@scriptClass("zorvquib.EditableLabel")
export class EditableLabel extends mix(Label, _CanHandleTwoClicks, _HasEditableText, _CanTruncateInMid) {
  /** Milliseconds after the last key at which the edit ends by itself; -1 is never. */
  autoApplyDelay = -1;
  /** The text can be marked. */
  selectable = true;
  override markupString =
    `<div id="{@id}" class="zorvquib-EditableLabel {@cssClass} {@midTruncateCssClass}" title="{@title}"` +
    ` contenteditable="{@isEditing}" style="{@cssText}" zorvAttach:click,mousedown,blur,keydown,keyup></div>`;
  override markupMethods: MarkupMethods = {
    onwidthChange: Widget.widthMarkupMethod,
    ontextChange(this: EditableLabel, isFirstPaint) {
      ontextChange!.call(this, isFirstPaint);
      this.widgetResized();
    },
    onvisibleChange(this: EditableLabel, isFirstPaint) {
      onvisibleChange!.call(this, isFirstPaint);
      if (this.visible) this.widgetResized();
    },
    onselectableChange(this: EditableLabel) {
      dom.toggleSelection(this.editableNode()!, this.selectable);
    },
  };

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.widgetResized();
    return result;
  }

  override _onkeyup(event: DomEvent): boolean | void {
    const result = super._onkeyup(event);
    this.stopLater("applyText");
    if (this.autoApplyDelay !== -1) {
      this.later(() => this.set("isEditing", false), { after: this.autoApplyDelay, name: "applyText" });
    }
    return result;
  }
}
