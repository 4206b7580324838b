/** Places the widgets of a mapped list side by side in a line of text. */
import { publish } from "../../core/root";
import type { Mapper } from "../../ui/mapped/Mapper";
import { WidgetListMapper } from "../../ui/mapped/widgetListMappers";

/** How far the wrapper lies from the first one. */
function offsetIn(mapper: Mapper, container: HTMLElement, wrapper?: HTMLElement): { left: number; top: number } {
  const first = mapper.wrapperNodes(container)[0];
  if (!wrapper || !first) return { left: 0, top: 0 };
  return { left: wrapper.offsetLeft - first.offsetLeft, top: wrapper.offsetTop - first.offsetTop };
}

export const SpanListMapper = publish("zorvquib.SpanListMapper", {
  ...WidgetListMapper,
  itemWrapperSuffix: "</span>",

  itemWrapperPrefix(list) {
    return `<span class="${this.getWrapperCss(list)}">`;
  },
  createWrapperNode: (container) => container.ownerDocument.createElement("span"),

  itemOffsetLeft(container, index) {
    return offsetIn(this, container, this.findWrapper(container, index)).left;
  },

  /** Behind an item when the pointer is in its right half. */
  whereDrop(list, container, node, pointer, box) {
    const wrapper = this._nd2iw(list, container, node);
    const index = wrapper ? this._iw2idx(list, container, wrapper) : -1;
    if (!wrapper || index < 0) return list.dropCuePos;
    const { left, top } = offsetIn(this, container, wrapper);
    const width = wrapper.offsetWidth;
    const isBehind = pointer.x > box.left + left + width / 2;
    return { left: isBehind ? left + width : left, top, idx: isBehind ? index + 1 : index, idxActual: index };
  },
} satisfies Partial<SpanMapper> & ThisType<SpanMapper> as SpanMapper);

type SpanMapper = typeof WidgetListMapper & {
  itemOffsetLeft(container: HTMLElement, index: number): number;
};
