/** A row of buttons that a builder makes for its target. */
import { mix, scriptClass } from "../../core/classes";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import { HBox } from "../../widgets/boxes";
import { slot } from "../../widgets/slot";

@scriptClass("zorvquib.ToolBar")
export class ToolBar extends mix(HBox, _HasBuilder) {
  /** What the buttons work on. */
  target?: any;
  override cellCssClass = "zorvquib-ToolBar-cell";
  override markupString =
    `<table id="{@id}" class="zorvquib-ToolBar {@cssClass}" style="{@cssText}" cellspacing="0" cellpadding="0">` +
    `<tbody><tr><td class="zorvquib-ToolBar-outercell">` +
    `<table class="zorvquib-ToolBar-innertable" cellspacing="0" cellpadding="0"><tbody><tr>{@tableHtml}</tr></tbody></table>` +
    `</td></tr></tbody></table>`;
  override markupSlots = {
    containerNode: slot("tr tr"),
  };

  override buildChildren(returnOnly?: boolean): any {
    this.buildConfig ??= {};
    this.buildConfig.target = this.target;
    return super.buildChildren(returnOnly);
  }
}
