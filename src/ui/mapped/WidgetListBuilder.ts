/** Makes a widget for each item of a mapped list. */
import { ref } from "../../core/registry";
import { publish } from "../../core/root";
import { array } from "../../core/util/array";
import { clone } from "../../core/util/clone";
import { type Builder, type ItemFunction, ListBuilder, RENDERED } from "./ListBuilder";

/** What the builder reads from its list. */
export interface WidgetSource {
  itemFunction?: ItemFunction | null;
  /** The configuration of an item's widget, which gets the item as `data`. */
  itemConfig?: object | null;
}

function widgetFunction({ itemFunction, itemConfig }: WidgetSource): ItemFunction | null {
  if (itemFunction) return itemFunction;
  if (!itemConfig) return null;
  return (data, _index, parent) => ref({ ...clone(itemConfig), data, parent });
}

export const WidgetListBuilder = publish("zorvquib.WidgetListBuilder", {
  ...ListBuilder,

  newContext: (list) => ({ itemStatus: [], itemFunc: widgetFunction(list as WidgetSource), itemWidgets: [] }),

  /** Answers nothing when there is no widget for the item; it is asked for again then. */
  build(list, context, item, index) {
    const widget = context.itemFunc!.call(list, item, index, list);
    if (!widget) return widget;
    context.itemStatus[index] = RENDERED;
    context.itemWidgets![index] = widget;
    if (index in list.selectedIndices) widget.set?.("selected", true);
    return widget;
  },

  onadd(list, context, event) {
    array.insert(context.itemWidgets, event.index, new Array(event.value.length).fill(undefined));
    ListBuilder.onadd(list, context, event);
  },

  onremove(list, context, event) {
    for (const widget of context.itemWidgets!.splice(event.index, event.value.length)) {
      if (!widget) continue;
      widget.parent = undefined;
      widget.destroy?.();
    }
    ListBuilder.onremove(list, context, event);
  },

  /** An item that was told as removed may be another one by now, or selected again. */
  onchange(list, _container, { itemWidgets }, { added, removed }) {
    for (const index of removed ?? []) {
      if (!(index in list.selectedIndices)) itemWidgets![index]?.set?.("selected", false);
    }
    for (const index of added ?? []) itemWidgets![index]?.set?.("selected", true);
  },
} satisfies Builder as Builder);
