/** The stepper of editors: its value can be typed too. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { DTP } from "../../core/locale/exprCodes";
import { num } from "../../core/locale/num";
import { page } from "../../host/page";
import { _HasLayout } from "../../widgets/_HasLayout";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { EditorTextBox } from "../validation/EditorTextBox";
import type { NumStepperContentProvider } from "./NumStepperContentProvider";
import { Stepper } from "./Stepper";

@scriptClass("zorvquib.ui.editors.controls.Stepper")
export class EditorStepper extends mix(Stepper, _HasLayout, _TapsClick) {
  /** Destroyed together with the stepper. */
  declare provider: NumStepperContentProvider;
  textInput!: EditorTextBox;
  override defaultChildSlot = "textNode";
  override layoutConfig = { w: { textNode: "100%" } };
  override markupString = Stepper.prototype.markupString
    .replace("zorvquib-Stepper", "zorvquib-Stepper zorvquib-ui-ctrl-Stepper")
    .replace("{@en@text}", "");

  override init(props?: Props): void {
    super.init(props);
    const { provider } = this;
    this.addDisposable(provider);
    if (page.zorvApp?.isQuendle) this.layoutConfig = undefined!;
    const stepper = this;
    this.addChildren([
      configure(EditorTextBox, {
        alias: "textInput",
        dtp: provider.dtp ?? DTP.INTEGER,
        maxLength: provider.maxLength ?? "",
        constraints: { validator: provider.validator as any, max: provider.max, min: provider.min },
        onValid() {
          stepper.takeTyped();
        },
      }),
    ]);
  }

  override afterRender(): void {
    super.afterRender();
    this.updateDisplayText();
  }

  /** What was typed counts before a step does, and the next tap on the number replaces it. */
  override processEvent(target: Node): void {
    if (!this.textNode.contains(target)) this.textInput.blur();
    super.processEvent(target);
  }

  /** What the provider refuses gives way to the value that stands. */
  private takeTyped(): void {
    if (!this.hasRendered) return;
    const { value } = this.textInput;
    const number = num.parseNumeric(`${value ?? ""}`.trim());
    this.provider.setVal(Math.trunc(Number.isNaN(number) ? Number.parseInt(`${value}`, 10) : number) || 0);
    this.updateDisplayText();
  }

  override updateDisplayText(): void {
    this.textInput.set("value", `${this.provider.getVal()}`);
  }
}
