/** Makes the widgets of a tree's lists, and tells those that come from a configuration which tree is theirs. */
import { publish } from "../../core/root";
import type { Builder } from "./ListBuilder";
import { WidgetListBuilder, type WidgetSource } from "./WidgetListBuilder";

export const WidgetTreeBuilder = publish("zorvquib.WidgetTreeBuilder", {
  ...WidgetListBuilder,

  newContext(list) {
    const context = WidgetListBuilder.newContext(list);
    const { itemFunc } = context;
    if (itemFunc && !(list as WidgetSource).itemFunction) {
      context.itemFunc = (item, index, parent) => {
        const widget = itemFunc.call(parent, item, index, parent);
        if (widget) widget.tree = list.tree ?? list;
        return widget;
      };
    }
    return context;
  },
} satisfies Builder as Builder);
