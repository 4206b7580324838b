/** The labelled text box of mobile views that says below the box what is wrong with the text. */
import { configure, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { TextInput } from "../inputs/TextInput";
import { ValidationTextBox } from "./ValidationTextBox";

@scriptClass("zorvquib.android.ui.ValidationTextInput")
export class ValidationTextInput extends TextInput {
  declare txt: ValidationTextBox;
  /** The properties of the text box, such as its data type and constraints. */
  valProps: Props | null = null;

  override getTextCfg(): Props {
    return configure(
      ValidationTextBox,
      {
        onEnter() {
          // The last check may have seen another text.
          this.validate();
          if (this.isValid()) this.parent.onEnter?.(this.value);
        },
        onvalidationStatusChange({ value }: ObjEvent) {
          const { lblErr } = this.parent;
          const text = value.code ? value.msg : "";
          lblErr.set("text", text);
          lblErr.set("visible", !!text);
        },
      },
      this.valProps ?? {},
    );
  }

  validate(): void {
    this.txt.validate();
  }

  isValid(): boolean {
    return this.txt.isValid();
  }
}
