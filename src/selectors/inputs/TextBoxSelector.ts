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
        this.addText(text);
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

  private addText(text: string): void {
    if (!text) return;
    const isNew = !this.items.some(({ v }) => v === text);
    this.setDefaultState();
    if (!isNew) return;
    this.set("items", [...this.items, { n: text, v: text }]);
    this.goOn();
  }
}
