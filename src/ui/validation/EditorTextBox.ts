/** The text box of editors: an entry that turns out wrong gives way to the last good text, or shows a warning. */
import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Enum_Keys } from "../../widgets/keys";
import { tooltip } from "../../widgets/Tooltip";
import { ValidationTextBox } from "./ValidationTextBox";
import { validation } from "./validation";

const { STATUSCODE, TRIGGER } = validation;

@scriptClass("zorvquib.ui.editors.controls.ValidationTextBox")
export class EditorTextBox extends ValidationTextBox {
  override dtp: number | null = null;
  override validationDelay = 3000;
  /** Takes the place of the one among the constraints. */
  trigger: number = TRIGGER.ONKEYUP;
  /** A wrong entry is thrown away. */
  errRevert = true;
  /** The last good text. */
  orignText: ValidationTextBox["value"] = null;

  override init(props?: Props): void {
    super.init(props);
    this.constraints.trigger = this.trigger;
  }

  override prefocus(event?: DomEvent): void {
    this.orignText = this.value;
    super.prefocus(event);
  }

  override prekeyup(event: DomEvent): void {
    if (event.e.keyCode === Enum_Keys.ENTER) this.blur();
    else super.prekeyup(event);
  }

  /** The value waits for the key's release. */
  override preinput(_event?: DomEvent): void {}

  /** A text that is right again is not marked any longer. */
  postinput(_event?: DomEvent): void {
    if (this.doValidation(this.inputNode!.value).code > STATUSCODE.VALID) return;
    this.clearValidation();
    if (!this.errRevert) this.hideTooltip();
  }

  override preblur(event?: DomEvent): void {
    super.preblur(event);
    if (this.value !== this.orignText) this.validate();
  }

  override validate(): void {
    // The input may hold more than the last key has brought.
    this.readInput(-1);
    super.validate();
    this.clearValDelayTimer();
    if (this.validationStatus!.code > STATUSCODE.VALID) {
      if (this.errRevert) {
        this.clearValidation();
        this.set("value", this.orignText);
      } else this.warn();
    }
    this.orignText = this.value;
  }

  override updateTooltipConfig(): void {
    const { domNode } = this;
    const isWrong = !this.errRevert && (this.validationStatus?.code ?? 0) > STATUSCODE.VALID;
    this.richTooltip = !isWrong
      ? null
      : {
          refNode: domNode,
          posType: tooltip.POS_BOTTOMLEFT,
          left: domNode!.offsetWidth + 12,
          top: domNode!.offsetHeight + 5,
          cssClass: "qx-warning qx-tooltip-C qx-calculation-warning",
          content: desc(13819, "Invalid input"),
        };
  }

  private warn(): void {
    if (!this.domNode) return;
    this.hideTooltip();
    this.updateTooltipConfig();
    tooltip.open(this);
  }
}
