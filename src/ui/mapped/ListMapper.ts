/** Places the items of a mapped list in its container, one below the other, each in a wrapper of its own. */
import { publish, zorvquib } from "../../core/root";
import { css } from "../../widgets/css";
import type { ListBase2 } from "./ListBase2";
import { type BuildContext, RENDERED } from "./ListBuilder";
import type { Mapper } from "./Mapper";
import { offsetsIn, probeRange } from "./ranges";
import { MOST_EMPTY, Wrappers } from "./Wrappers";

/** Items on each side of the view that stay in the page when those farther away are taken out. */
const KEPT = 100;
/** Items that are rendered on each side of one that is scrolled to, since it moves when they get their real height. */
const AROUND = 25;

/** An element's first tag, which may hold ">" in its attributes. */
const FIRST_TAG = /<\w(?:"[^"]*"|'[^']*'|[^'">])*/;
const CLASSES = /(\sclass=(["']))(.*?)\2/s;

/** Marks the first element, as a change of the selection does. */
const markSelected = (markup: string): string =>
  markup.replace(FIRST_TAG, (tag) =>
    CLASSES.test(tag) ? tag.replace(CLASSES, "$1$3 selected$2") : `${tag} class="selected"`,
  );

/** Renders the items of a range that are not in the page yet, and answers for how many `renderItem` answered true. */
export function fillWrappers(
  wrappers: Wrappers,
  list: ListBase2,
  { itemStatus }: BuildContext,
  [start, end, most]: [start: number, end: number, most: number],
  renderItem: (wrapper: HTMLElement, index: number) => boolean,
): number {
  let count = 0;
  for (let index = Math.max(start, 0); index <= end && count < most; index++) {
    if (itemStatus[index] === RENDERED) continue;
    wrappers.open(list, index, Math.min(end, index + most - count - 1));
    const wrapper = wrappers.nodeOf(index);
    if (wrapper && renderItem(wrapper, index)) count++;
  }
  return count;
}

/** Pages are as high as the view unless the list says otherwise. Below the last one is room to scroll to its top. */
function updatePaging(list: ListBase2, container: HTMLElement): void {
  if (!list.usePaging) return;
  list.totalPages = 1;
  list.pageSize ||= list.scrollboxNode?.clientHeight ?? 0;
  if (!list.pageSize) return;
  const spare = Number.parseInt(container.style.paddingBottom, 10) || 0;
  list.totalPages = Math.ceil((container.clientHeight - spare) / list.pageSize);
  container.style.paddingBottom = `${list.pageSize}px`;
}

export const ListMapper = publish("zorvquib.ListMapper", {
  axis: { start: "offsetTop", size: "offsetHeight", style: "height" },
  markupPrefix: "",
  markupSuffix: "",
  itemWrapperSuffix: "</div>",
  itemWrapperPrefill: "&nbsp",

  itemWrapperPrefix(list) {
    return `<div class="${this.getWrapperCss(list)}">`;
  },
  getWrapperCss: () => "zorvquib-itemwrap",
  wrapperNodes: (container) => container.children as HTMLCollectionOf<HTMLElement>,
  wrapperParentNode: (container) => container,
  createWrapperNode: (container) => container.ownerDocument.createElement("div"),

  buildItemWrappers(items, builder, list, context, atStart, atEnd) {
    const first = builder ? Math.min(atStart, items.length) : 0;
    const last = items.length - (builder ? Math.min(atEnd, items.length - first) : 0);
    const prefix = this.itemWrapperPrefix(list);
    const suffix = this.itemWrapperSuffix;
    const pieces = [this.markupPrefix];
    const build = (from: number, to: number) => {
      for (let index = from; index < to; index++) {
        const markup = builder!.build(list, context, items[index], index);
        pieces.push(prefix, index in list.selectedIndices ? markSelected(`${markup}`) : markup, suffix);
      }
    };
    build(0, first);
    if (last - first > MOST_EMPTY) {
      context.gap = { index: first, count: last - first };
      pieces.push(prefix, suffix);
    } else pieces.push(`${prefix}${this.itemWrapperPrefill}${suffix}`.repeat(last - first));
    build(last, items.length);
    pieces.push(this.markupSuffix);
    return pieces;
  },

  postBuildRendering(container, _items, _builder, list, context) {
    Wrappers.of(this, container).adopt(context);
    updatePaging(list, container);
  },

  /** Items that have no wrappers yet come into the page together with them, a run at a time. */
  fillItemWrappers(container, items, builder, list, context, start, end, most = items.length) {
    const wrappers = Wrappers.of(this, container);
    const last = Math.min(end, items.length - 1);
    const failures: unknown[] = [];
    let count = 0;
    const build = (index: number): string => {
      count++;
      try {
        const markup = `${builder.build(list, context, items[index], index)}`;
        return index in list.selectedIndices ? markSelected(markup) : markup;
      } catch (error) {
        failures.push(error);
        return "";
      }
    };
    const make = (from: number, until: number): HTMLElement[] => {
      const holder = container.ownerDocument.createElement(this.wrapperParentNode(container)!.localName);
      const contents = Array.from({ length: until - from }, (_, n) => build(from + n));
      const open = this.itemWrapperPrefix(list);
      holder.innerHTML = contents.map((content) => open + content + this.itemWrapperSuffix).join("");
      const nodes = [...holder.children] as HTMLElement[];
      if (nodes.length === contents.length) return nodes;
      // A content that closes more or fewer elements than it opens must stay within its own wrapper.
      return contents.map((content) => {
        const node = this.createWrapperNode(container);
        node.className = this.getWrapperCss(list);
        node.innerHTML = content;
        return node;
      });
    };
    for (let index = Math.max(start, 0); index <= last && count < most; index++) {
      if (context.itemStatus[index] === RENDERED) continue;
      wrappers.open(list, index, Math.min(last, index + most - count - 1), make);
      if (context.itemStatus[index] === RENDERED) continue;
      const wrapper = wrappers.nodeOf(index);
      if (wrapper) wrapper.innerHTML = build(index);
    }
    if (failures.length) throw failures[0];
    return count;
  },

  clearFarItems(list, container, { itemStatus }, view) {
    const kept = Wrappers.of(this, container).closeFar(list, view, KEPT, list.items!.length);
    if (!kept) return;
    itemStatus.length = Math.min(itemStatus.length, kept.end + 1);
    itemStatus.fill(undefined, 0, kept.start);
  },

  findWrapper(container, index) {
    return Wrappers.of(this, container).nodeOf(index);
  },
  findIndex(list, container, node) {
    const wrapper = this._nd2iw(list, container, node);
    return wrapper ? this._iw2idx(list, container, wrapper) : -1;
  },
  _nd2iw(list, container, node) {
    const parent = this.wrapperParentNode(container);
    for (let at = node; at && at !== parent && at !== list.domNode; at = at.parentNode) {
      if (at.parentNode === parent) return at as HTMLElement;
    }
    return null;
  },
  _iw2idx(_list, container, wrapper) {
    return Wrappers.of(this, container).indexOf(wrapper);
  },

  findScrollRange(container, count, y, height, _x, _width, _left, top) {
    return probeRange(count, y, height, offsetsIn(this, container, top));
  },
  findInView(container, _count, y, height, _x, _width, _left, top) {
    return Wrappers.of(this, container).inView(y, height, top);
  },

  itemOffsetTop(_list, container, index, given) {
    const first = this.wrapperNodes(container)[0];
    const wrapper = given ?? this.findWrapper(container, index);
    return wrapper && first ? wrapper.offsetTop - first.offsetTop : 0;
  },

  whereDrop(list, container, node, pointer, box) {
    const wrapper = this._nd2iw(list, container, node);
    const index = wrapper ? this._iw2idx(list, container, wrapper) : -1;
    if (!wrapper || index < 0) return list.dropCuePos;
    const top = this.itemOffsetTop(list, container, index, wrapper);
    const height = wrapper.offsetHeight;
    const isBehind = pointer.y > box.top + top + height / 2;
    return { left: 0, top: isBehind ? top + height : top, idx: isBehind ? index + 1 : index, idxActual: index };
  },

  onadd(list, container, _context, { index, value }) {
    Wrappers.of(this, container).insert(list, index, value.length);
    updatePaging(list, container);
  },
  onremove(list, container, _context, { index, value }) {
    Wrappers.of(this, container).remove(index, value.length);
    updatePaging(list, container);
  },

  /** An item that was told as removed may be another one by now, or selected again. */
  onchange(list, container, { itemStatus }, { added, removed }) {
    for (const index of [...(removed ?? []), ...(added ?? [])]) {
      if (itemStatus[index] !== RENDERED) continue;
      css.toggleClass(this.findWrapper(container, index)?.firstElementChild, "selected", index in list.selectedIndices);
    }
  },

  toPage(list, page) {
    if (list.usePaging && list.scrollboxNode) list.scrollboxNode.scrollTop = page * (list.pageSize ?? 0);
    else zorvquib.alert("paging is not setup, can not perform paging.");
  },
  whichPage(list) {
    return list.pageSize ? Math.round((list.scrollboxNode?.scrollTop ?? 0) / list.pageSize) : 0;
  },

  toItem(list, index) {
    const box = list.scrollboxNode;
    const container = list.itemsContainerNode;
    if (!box || !container) return;
    list.fillAt(index - AROUND, index + AROUND);
    const wrapper = this.findWrapper(container, index);
    if (!wrapper) return;
    const top = this.itemOffsetTop(list, container, index, wrapper);
    const spare = box.clientHeight - wrapper.clientHeight;
    if (top < box.scrollTop) box.scrollTop = top;
    else if (box.scrollTop + spare < top) box.scrollTop = Math.min(top, top - spare);
  },
} satisfies Mapper as Mapper);
