/** Places the items of a mapped list whose items are widgets. */
import { publish } from "../../core/root";
import { RENDERED } from "./ListBuilder";
import { fillWrappers, ListMapper } from "./ListMapper";
import { ListMapperHoriz } from "./ListMapperHoriz";
import type { Mapper } from "./Mapper";
import { Wrappers } from "./Wrappers";

/** Laid over a mapper of markup items. */
const _hasWidgetListMapper = publish("zorvquib._hasWidgetListMapper", {
  /** Every item begins without its widget, which needs the page to render. */
  buildItemWrappers(items, _builder, list, context, atStart, atEnd) {
    context.first = atStart;
    context.last = atEnd;
    return ListMapper.buildItemWrappers.call(this, items, null, list, context, 0, 0);
  },

  postBuildRendering(container, items, builder, list, context) {
    const { first, last } = context;
    Wrappers.of(this, container).adopt(context);
    if (first) this.fillItemWrappers(container, items, builder!, list, context, 0, first);
    if (last) {
      const from = Math.max(items.length - last, first ?? 0, 0);
      this.fillItemWrappers(container, items, builder!, list, context, from, items.length - 1);
    }
    ListMapper.postBuildRendering.call(this, container, items, builder, list, context);
  },

  /** An item without a widget does not count, or the list would wait for it for ever. */
  fillItemWrappers(container, items, builder, list, context, start, end, most = items.length) {
    const range: [number, number, number] = [start, Math.min(end, items.length - 1), most];
    return fillWrappers(Wrappers.of(this, container), list, context, range, (wrapper, index) => {
      const away = context.itemWidgets?.[index];
      if (away?.domNode && !away.destroyed) {
        context.itemStatus[index] = RENDERED;
        wrapper.replaceChildren(away.domNode);
        return true;
      }
      const widget = builder.build(list, context, items[index], index);
      if (!widget) return false;
      widget.placeholder = wrapper.firstChild;
      widget.render?.();
      return true;
    });
  },

  /**
   * Widgets hold what the user has done with them, so they stay, and only their elements leave the page for a while. One
   * in which the user types keeps all where they are.
   */
  clearFarItems(list, container, context, view) {
    if (!container.contains(document.activeElement))
      ListMapper.clearFarItems!.call(this, list, container, context, view);
  },
  /** The builder tells the widgets. */
  onchange: undefined,
} satisfies Partial<Mapper> & ThisType<Mapper> as Partial<Mapper>);

export const WidgetListMapper = publish("zorvquib.WidgetListMapper", {
  ...ListMapper,
  ..._hasWidgetListMapper,
  RENDERED,
} as Mapper & { RENDERED: number });

publish("zorvquib.WidgetListMapperHoriz", {
  ...ListMapperHoriz,
  ..._hasWidgetListMapper,
} as Mapper);
