/** Shows a preview of a value, and opens the popup that edits it. */

import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { PopupButton } from "../pulldowns/PopupButton";

@scriptClass("zorvquib.ui.editors.controls.PreviewButton")
export class PreviewButton extends mix(PopupButton, _HasLayout) {
  override isHostedWithin = false;
  override anchorSlot = "clickableNode";
  override defaultChildSlot = "widgetHostNode";
  previewNode!: HTMLElement;
  clickableNode!: HTMLElement;
  widgetHostNode!: HTMLElement;
  override layoutConfig: LayoutConfig = {
    h: { previewNode: "100%", btnNode: "100%", widgetHostNode: "0px" },
    w: { previewNode: "100%", btnNode: `${20 * plainPixel()}px`, widgetHostNode: "all" },
  };
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-PreviewButton {@cssClass}" style="{@cssText}"><div class="cf" zorvAttach:click>` +
    `<div class="preview"></div><div class="btn">&nbsp;</div></div><div class="host"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    clickableNode: slot(".cf"),
    previewNode: slot(".preview"),
    btnNode: slot(".btn"),
    widgetHostNode: slot(".host"),
  };
  override markupMethods: MarkupMethods = { onvisibleChange: Widget.visibleMarkupMethod };

  override getPopupHostNode(): HTMLElement | undefined {
    return this.widgetHostNode;
  }

  override getLayoutOffsets(): { h: number; w: number } {
    return { h: 2, w: 2 };
  }

  /** Draws the preview. */
  updatePreview(): void {
    this.throwAbstractMethodError("updatePreview");
  }
}
