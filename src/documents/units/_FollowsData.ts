/** A unit of a document that its data can hide, and for which the data names the threshold in force. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import type { _Formattable } from "../../widgets/mixins/_Formattable";
import type { Widget } from "../../widgets/Widget";

export const _FollowsData = defineMixin(
  "zorvquib._FollowsData",
  <S extends Class<Widget & Mixed<typeof _Formattable>>>(Super: S) =>
    class extends Super {
      /** Unit key. */
      k = "";
      node?: UnitNode;
      declare model: AnyDocModel;

      override update(node?: any): boolean {
        const { thresholdId, visible, invisible } = this;
        this.takeThreshold(node);
        this.set("visible", !node?.data?.hidden);
        const result = super.update(node);
        const isSame = thresholdId === this.thresholdId && visible === this.visible && invisible === this.invisible;
        if (!isSame) this.parent?.followCard?.(this);
        return result;
      }
    },
);
