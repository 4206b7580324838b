/** A button that looks like a menu entry. */
import { scriptClass } from "../../core/classes";
import { Button } from "../../widgets/Button";

@scriptClass("zorvquib.MenuItem")
export class MenuItem extends Button {
  override markupString =
    `<div id="{@id}" class="zorvquib-MenuItem {@cssClass} {@iconClass}" title="{@title}" style="{@cssText}" zorvAttach:click>` +
    `<div class="zorvquib-MenuItem-text"></div></div>`;
}
