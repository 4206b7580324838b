/** Tells that the device knows no project. */

import { scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** Pixels by which the message lies above the middle. */
const ABOVE = 25 * plainPixel();

@scriptClass("zorvquib.android.ui.NoProjectsView")
export class NoProjectsView extends Container {
  wrapperNode?: HTMLElement;
  messages: Record<string, string> = {};
  override markupString =
    `<div id="{@id}" class="zorvquib-NoProjectsView {@cssClass}" style="{@cssText}"><div>` +
    `<div class="zorvquib-NoProjectsViewImage"></div>` +
    `<div class="zorvquib-NoProjectsViewMsg1">{@en@messages.none}</div>` +
    `<div class="zorvquib-NoProjectsViewMsg2">{@en@messages.contact}</div></div></div>`;
  override markupSlots = {
    wrapperNode: slot(0),
  };
  override markupMethods = { onheightChange: Widget.heightMarkupMethod };

  override preBuildRendering(): boolean | void {
    this.messages = {
      none: desc(9936, "No projects have been configured."),
      contact: desc(9937, "Contact your administrator"),
    };
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    const node = this.wrapperNode!;
    node.style.marginTop = `${-node.offsetHeight / 2 - ABOVE}px`;
  }
}
