/** The labelled text box of mobile views, with room for an error below it. */

import { configure, type Props, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { Label } from "../../widgets/Label";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { TextBox } from "./TextBox";

@scriptClass("zorvquib.android.ui.TextInput")
export class TextInput extends Container {
  labelTxt = "";
  textValue: string | null | undefined = "";
  textType = "text";
  isNumeric = false;
  lbl!: Label;
  txt!: TextBox;
  lblErr!: Label;
  onEnter?(value: TextBox["value"]): void;
  override markupString = `<div id="{@id}" class="zorvquib-AndroidTextInput {@cssClass}" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onlabelTxtChange(this: TextInput) {
      this.lbl.set("visible", !!this.labelTxt);
      this.lbl.set("text", this.labelTxt);
    },
    ontextValueChange(this: TextInput) {
      this.txt.set("value", this.textValue ?? "");
    },
    ontextTypeChange(this: TextInput) {
      const type = this.textType || "text";
      this.txt.type = type;
      if (this.txt.inputNode) (this.txt.inputNode as HTMLInputElement).type = type;
    },
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override postApplyProperties(): void {
    this.children = [
      configure(Label, { alias: "lbl" }),
      { ...this.getTextCfg(), alias: "txt", cssDisplay: "block", isNumeric: this.isNumeric },
      configure(Label, { alias: "lblErr", cssClass: "lblErr", visible: false }),
    ];
  }

  override init(props?: Props): void {
    super.init(props);
    this.parent?.attachEventListener?.("widthChange", this.id, ({ value }: { value: string }) => this.fit(value));
  }

  override afterRender(): void {
    super.afterRender();
    this.txt.focus();
  }

  /** The configuration of the text box. */
  getTextCfg(): Props {
    return configure(TextBox, {
      onEnter() {
        this.parent.onEnter?.(this.value);
      },
    });
  }

  getValue(): TextBox["value"] {
    return this.txt.value;
  }

  /** Fills the parent's width with the text box. */
  private fit(width: string): void {
    const node = this.txt.domNode;
    if (!node) return;
    const style = getComputedStyle(node) as any;
    let room = Number.parseInt(width, 10);
    for (const side of ["paddingLeft", "paddingRight", "marginLeft", "marginRight"]) {
      room -= Number.parseInt(style[side], 10) || 0;
    }
    if (room > 0) node.style.width = `${room}px`;
  }
}
