/** An animated sign that something is under way. */
import { scriptClass } from "../core/classes";
import type { MarkupMethods } from "./_HasMarkup";
import { Widget } from "./Widget";

@scriptClass("zorvquib.WaitIcon")
export class WaitIcon extends Widget {
  cssFloat = "left";
  override visible = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-WaitIcon {@cssClass}" style="float:{@cssFloat};{@cssText}"></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange(this: WaitIcon) {
      this.domNode!.style.display = this.visible ? "block" : "none";
    },
  };
}
