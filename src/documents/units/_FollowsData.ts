/** A unit of a document that its data can hide, and for which the data names the threshold in force. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { UnitNode } from "../../models/document";
import type { ViewerDocModel } from "../../models/ViewerDocModel";
import type { _Formattable } from "../../widgets/mixins/_Formattable";
import type { Widget } from "../../widgets/Widget";

export const _FollowsData = defineMixin(
  "zorvquib._FollowsData",
  <S extends Class<Widget & Mixed<typeof _Formattable>>>(Super: S) =>
    class extends Super {
      /** Unit key. */
      k = "";
      node?: UnitNode;
      declare model: ViewerDocModel;

      override update(node?: any): boolean {
        this.takeThreshold(node);
        this.set("visible", !node?.data?.hidden);
        return super.update(node);
      }
    },
);
