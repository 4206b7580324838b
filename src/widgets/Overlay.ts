/** A box whose children fill it. */
import { mix, scriptClass } from "../core/classes";
import { _HasLayout, type LayoutConfig } from "./_HasLayout";
import type { MarkupMethods } from "./_HasMarkup";
import { Box } from "./boxes";

@scriptClass("zorvquib.Overlay")
export class Overlay extends mix(Box, _HasLayout) {
  override layoutConfig: LayoutConfig | undefined = { h: { containerNode: "100%" }, w: { containerNode: "100%" } };
  override markupMethods: MarkupMethods = {
    onvisibleChange(this: Overlay) {
      this.domNode!.style.display = this.visible ? "block" : "none";
    },
    onheightChange(this: Overlay) {
      this.domNode!.style.height = this.height || "";
    },
    onwidthChange(this: Overlay) {
      this.domNode!.style.width = this.width || "";
    },
  };
}
