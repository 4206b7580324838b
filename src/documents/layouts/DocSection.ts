/** A section of a document's layout: a header, a footer or the details, cut into subsections that stack or stand side by side. */

import { type Class, defineMixin, type Mixed, mix, scriptClass } from "../../core/classes";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { HBox } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { _CanMeasureChildren } from "../../widgets/mixins/_CanMeasureChildren";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** Sections and subsections, which the layout may fill one child at a time as it scrolls. */
export const _IsFilledOnScroll = defineMixin(
  "zorvquib.rw._IsFilledOnScroll",
  <S extends Class<Container & Mixed<typeof _HasBuilder>>>(Super: S) =>
    class extends Super {
      declare model: AnyDocModel;
      declare node: UnitNode;
      /** In "scroll" mode the layout builds and renders the children. */
      renderMode?: "scroll";

      override postBuildRendering(): boolean | void {
        return this.renderMode === "scroll" ? true : super.postBuildRendering();
      }

      override childRenderOnAddCheck(children: any[]): void {
        if (this.renderMode !== "scroll") super.childRenderOnAddCheck(children);
      }

      /** Refreshes the children; the element itself has nothing that could be out of date. */
      override refresh(): void {
        if (!this.hasRendered) return;
        const children = this.children ?? [];
        for (let n = children.length - 1; n >= 0; n--) children[n].refresh?.();
      }
    },
);

@scriptClass("zorvquib.DocSection")
export class DocSection extends mix(Container, _HasBuilder, _CanMeasureChildren, _IsFilledOnScroll) {
  override k = "";
  override markupString = `<div id="{@id}" k="{@k}" class="zorvquib-DocSection" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  /** Subsections below each other are equally wide. */
  override getWidth(position = 1): number {
    return this.children?.length ? super.getWidth(position) : 0;
  }
}

@scriptClass("zorvquib.DocSectionHoriz")
export class DocSectionHoriz extends mix(HBox, _HasBuilder, _CanMeasureChildren, _IsFilledOnScroll) {
  override k = "";

  /** Subsections beside each other are equally high. */
  override getHeight(position = 1): number {
    return this.children?.length ? super.getHeight(position) : 0;
  }
}
