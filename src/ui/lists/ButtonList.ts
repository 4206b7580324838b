/** List boxes whose items are push buttons that stay pressed. */
import { mix, scriptClass } from "../../core/classes";
import { _RendersItemButtons } from "./_RendersItemDivs";
import { ListBox } from "./ListBox";
import { ListBoxHoriz } from "./ListBoxHoriz";

@scriptClass("zorvquib.ButtonList")
export class ButtonList extends mix(ListBox, _RendersItemButtons) {
  override cssClass = "zorvquib-ButtonList";
  override itemCssClass = "zorvquib-ButtonItem";
  override selectionPolicy = "toggle";
}

@scriptClass("zorvquib.ButtonListHoriz")
export class ButtonListHoriz extends mix(ListBoxHoriz, _RendersItemButtons) {
  override cssClass = "zorvquib-ButtonListHoriz";
  override itemCssClass = "zorvquib-ButtonItem";
  override selectionPolicy = "toggle";
}
