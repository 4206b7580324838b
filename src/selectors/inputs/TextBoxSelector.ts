/** A field for values that the user types, one after the other. */
import { scriptClass } from "../../core/classes";
import { SimpleObjectInputBox } from "../../ui/suggestions/SimpleObjectInputBox";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Enum_Keys } from "../../widgets/keys";

@scriptClass("zorvquib.TextBoxSelector")
export class TextBoxSelector extends SimpleObjectInputBox {
  override cssClass = "zorvquib-TextBoxSelector";
  override maxItemWidth = "";

  override prekeydown(event: DomEvent): void {
    const text = this.getSearchPattern();
    switch (event.e.keyCode) {
      case Enum_Keys.TAB:
      case Enum_Keys.ENTER:
        event.preventDefault();
        if (this.addText(text)) this.goOn();
        break;
      case Enum_Keys.ESCAPE:
        this.setDefaultState();
        break;
      case Enum_Keys.BACKSPACE:
        if (!this.inputBox.value) this.removeLast(event);
        break;
      default:
    }
  }

  /** Nothing is suggested. */
  override prekeyup(): void {}
  override preinput(): void {}

  /** What people see when they press the button counts. */
  override preblur(event: DomEvent): void {
    if (this.parent?.waitsForButton?.()) this.addText(this.getSearchPattern());
    super.preblur(event);
  }

  /** Answers whether it is a new one. */
  private addText(text: string): boolean {
    if (!text) return false;
    const isNew = !this.items.some(({ v }) => v === text);
    this.setDefaultState();
    if (isNew) this.set("items", [...this.items, { n: text, v: text }]);
    return isNew;
  }
}
