/**
 * A list whose items are rendered when they come into view. A mapper places them in the page, a builder makes their
 * content and a selector turns presses and taps into selections; the list holds the items and runs the rendering.
 */

import { Arr, type ObservableList } from "../../core/Arr";
import { mix, type Props, scriptClass } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { all, ref } from "../../core/registry";
import { array } from "../../core/util/array";
import { clone } from "../../core/util/clone";
import { _HasLayout } from "../../widgets/_HasLayout";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { boxmodel } from "../../widgets/boxmodel";
import type { DragContext } from "../../widgets/dnd/dnd";
import { dom } from "../../widgets/dom";
import type { _Effect } from "../../widgets/fx";
import { slot } from "../../widgets/slot";
import { isTouchApp } from "../../widgets/template";
import { _TouchScrolling } from "../../widgets/touch/_TouchScrolling";
import { ScrollPace } from "../../widgets/touch/ScrollPace";
import { followTaps, takeTap } from "../../widgets/touch/taps";
import { Widget } from "../../widgets/Widget";
import { findItem } from "../findItem";
import { _ListBase2Selections, type ChangeEvent } from "./_ListBase2Selections";
import { _PagingList } from "./_PagingList";
import { type DropCue, dragDataOf, dropItems, endDrag, showDropCue } from "./itemDrags";
import { hearKeys } from "./itemKeys";
import { type BuildContext, type Builder, RENDERED } from "./ListBuilder";
import { type ItemsEvent, ListSelector, type Selector } from "./ListSelector";
import type { AnyMapper, View } from "./Mapper";

export type { DropCue };

/** The items in view. Where the mapper doesn't know them, a range that reaches further. */
const findShown = (mapper: AnyMapper, view: View) => (mapper.findInView ?? mapper.findScrollRange).apply(mapper, view);

/** Milliseconds from the end of a scroll to the rendering of what lies around the view, and from block to block. */
const SCROLL_DELAY = 50;
const BLOCK_DELAY = 100;
/**
 * What a moving list will pass in so many frames is rendered too: the screen shows it before the page hears of it. In each
 * frame come so many items more than the list passes, until they are all there.
 */
const FRAMES_AHEAD = 3;
const MORE_A_FRAME = 8;
const FILL = "fill";
const FILL_REST = "fillRest";

const isObservable = (list?: any[] | null): list is ObservableList => !!(list as ObservableList)?.attachEventListener;

/** Writes a size that begins with a number. */
function sizeMethod(name: "width" | "height") {
  return function (this: ListBase2) {
    if (!Number.isNaN(Number.parseFloat(this[name] ?? ""))) this.domNode!.style[name] = this[name]!;
  };
}

/**
 * A choice may move the input that was tapped. The browser's mouse events would hit what has taken its place, which is
 * right only for a list that was rendered anew.
 */
function keepFocus(event: TouchEvent): void {
  const input = (event.target as Element).closest<HTMLElement>("input, textarea");
  const { clientX, clientY } = event.changedTouches[0]!;
  if (!input?.isConnected || document.elementFromPoint(clientX, clientY) === input) return;
  event.preventDefault();
  input.focus();
}

@scriptClass("zorvquib.ListBase2")
export class ListBase2 extends mix(Widget, _ListBase2Selections, _TouchScrolling, _PagingList, _HasLayout) {
  override items: any[] | null = null;
  /** Visible only while there are items. */
  autoHide = false;
  /** Renders the items as they scroll into view; otherwise all at once. */
  renderOnScroll = false;
  /** How many items at each end are rendered before any scrolling. */
  firstRenderBlockSize = 50;
  /** The most that are rendered without a pause for the page. */
  renderBlockSize = 50;
  listMapper: AnyMapper | null = null;
  listBuilder: Builder | null = null;
  listSelector: Selector | null = ListSelector;
  animate = false;
  /** Effects or their configurations: played after each rendering, and by classes that scroll smoothly. */
  itemsEffect: any = null;
  scrollEffect?: any;
  /** The items are at least as wide as what the list scrolls. */
  containerResizable = true;
  /** The tab key reaches the list, and arrows its items. */
  takesKeys = false;
  /** Items that are added to the list of items itself, or taken out of it, show without a new rendering. */
  makeObservable = false;
  /** The class of the observable list. */
  itemsScriptClass?: string;
  draggable = false;
  dropZone = false;
  /** With the control key held, a drag to another list of the tree leaves the items here too. */
  allowCopy = false;
  /** What is shown of a dragged item. */
  itemDisplayField?: string;
  /** The tree that the list is part of. */
  tree?: any;

  /** What the current rendering knows of its items. */
  ctxtBuilder?: BuildContext;
  /** Scrolling renders nothing. */
  paused = false;
  dropCuePos: DropCue | null = null;
  lastPagePos?: { left: number; top: number; dragId?: number };
  lastScrollPos?: { left: number; top: number; width: number; height: number };
  dropCueNode?: HTMLElement;
  /** `renderOnScroll`, where the markup allows it. */
  _rendersOnScroll = false;
  _itemsMarkup = "";
  _itemSubscriptions?: Subscription[];
  _scrollListener?: (event: Event) => void;
  declare _pace: ScrollPace;
  /** The list of items that this list has made observable. */
  _ownItems?: ObservableList;

  /** Runs at the end of the construction. */
  postInitItems?(): void;
  /** The selection has changed. */
  onchange?(event: ChangeEvent): boolean | void;
  /** Run after items have come or gone in the page. */
  onadd?(event: ItemsEvent): void;
  onremove?(event: ItemsEvent): void;
  _onadd?(event: ItemsEvent): void;

  // Without a touch scroller of its own the page scrolls it under a finger.
  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase2 zorvquib-sb-show-default {@cssClass}" style="position:relative;{@cssText}" zorvAttach:keyup,keypress,mousedown,mouseup,dblclick>` +
    `<div class="zorvquib-ListBase2-itemsContainer" style="position:relative"></div>` +
    `<div class="zorvquib-ListBase2-dropCue {@cssClass}"><div class="zorvquib-ListBase2-dropCue-inner"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    scrollboxNode: slot(),
    itemsContainerNode: slot(0),
    dropCueNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange(this: ListBase2, isFirstPaint?: boolean) {
      Widget.visibleMarkupMethod.call(this);
      // Nothing was in view while the list was hidden.
      if (this.visible && !isFirstPaint) this._onscroll();
    },
    ondropCuePosChange(this: ListBase2) {
      const { dropCueNode: node, dropCuePos: cue } = this;
      if (!node) return;
      if (cue) Object.assign(node.style, { left: `${cue.left}px`, top: `${cue.top}px` });
      node.style.display = cue ? "block" : "none";
    },
    onpageChange(this: ListBase2, isFirstPaint?: boolean) {
      // There is nothing to scroll yet.
      if (!isFirstPaint) this.showPage();
    },
    onwidthChange: sizeMethod("width"),
    onheightChange: sizeMethod("height"),
  };

  override init(props?: Props): void {
    super.init(props);
    this.items = this.initItems(this.items);
    const { selectedIndices, selectedIndex, selectedItem } = this;
    const { selectedIndicesList } = this as { selectedIndicesList?: number[] };
    this.selectedIndices = {};
    this.selectedIndex = -1;
    this.selectedItem = null;
    delete (this as { selectedIndicesList?: number[] }).selectedIndicesList;
    if (selectedIndices || selectedIndicesList || selectedItem != null || selectedIndex >= 0) {
      this.initSelections(selectedIndices, selectedIndicesList, selectedIndex, selectedItem);
    }
    this.postInitItems?.();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    super.destroy(keepDom);
    this.releaseItems();
  }

  initItems(items?: any[] | null): any[] | null {
    if (!this.makeObservable) return items ?? null;
    if (isObservable(items)) return items;
    const ListClass = this.itemsScriptClass ? ref(this.itemsScriptClass, { dontInst: true }) : Arr;
    this._ownItems = ListClass.makeObservable(items ?? []);
    return this._ownItems!;
  }

  /** The setter of `items`. The selected indices stay. */
  _set_items(_name: string, given: any[] | null): boolean {
    const before = this.items;
    if (given !== before) this.releaseItems();
    this.items = this.initItems(given);
    if (this.items === before) return false;
    const hide = () => {
      if (this.autoHide) this.set("visible", !!this.items?.length);
    };
    if (this.hasRendered) this.refresh(hide);
    else hide();
    return true;
  }

  // Rendering

  override preBuildRendering(): boolean | void {
    this.buildItems();
    return super.preBuildRendering();
  }

  /** Begins a rendering of the items. */
  buildItems(): void {
    const { listBuilder, listMapper } = this;
    const items = this.items ?? [];
    const context = (this.ctxtBuilder = listBuilder?.newContext(this) ?? { itemStatus: [] });
    this._rendersOnScroll = this.renderOnScroll && !!this.renderBlockSize && !!this.markupSlots?.scrollboxNode;
    const block = this.firstRenderBlockSize;
    const [atStart, atEnd] = this._rendersOnScroll ? [block, block] : [items.length, 0];
    this.paused = false;
    this._pace = new ScrollPace();
    const markup = listMapper?.buildItemWrappers(items, listBuilder, this, context, atStart, atEnd);
    this._itemsMarkup = markup?.join("") ?? "";
  }

  /** The items' markup is in the page: what it lacks comes now, and from now on the list follows its items. */
  placeItems(): void {
    const { items, itemsContainerNode: container } = this;
    if (container) {
      this.listMapper?.postBuildRendering(container, items ?? [], this.listBuilder, this, this.ctxtBuilder!);
    }
    if (!isObservable(items)) return;
    this._itemSubscriptions = [
      items.attachEventListener("add", this.id, "preadd"),
      items.attachEventListener("remove", this.id, "preremove"),
    ];
  }

  /** Renders the items anew while the list's own elements stay. */
  renderItems(): void {
    this.forgetItems();
    this.buildItems();
    this.itemsContainerNode!.innerHTML = this._itemsMarkup;
    this._itemsMarkup = "";
    this.placeItems();
  }

  /** The items are in place before the list is painted. They show when their rendering is complete. */
  override paint(isFirstPaint?: boolean): void {
    const container = this.itemsContainerNode;
    if (container && isFirstPaint) {
      container.innerHTML = this._itemsMarkup;
      container.style.visibility = "hidden";
    }
    this._itemsMarkup = "";
    super.paint(isFirstPaint);
  }

  override postBuildRendering(): boolean | void {
    const { itemsContainerNode: container, scrollboxNode: box } = this;
    this.placeItems();
    if (box && (this._rendersOnScroll || this.usePaging)) {
      const { id } = this;
      this._scrollListener = (event) => all[id]?.runHandlers("scroll", event);
      box.addEventListener("scroll", this._scrollListener);
      this.showPage();
      this._onscroll();
    }
    // The arrows of a dial, which lie outside, have clicks of their own.
    const pressed = box ?? this.domNode;
    if (pressed && isTouchApp()) this.hearTaps(pressed);
    if (this.takesKeys) hearKeys(this);
    if (this.animate) this.startEffects();
    if (container) {
      container.style.visibility = "inherit";
      if (this.containerResizable) this.widenContainer(container);
    }
    return super.postBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    this.forgetItems();
    if (this._scrollListener) this.scrollboxNode?.removeEventListener("scroll", this._scrollListener);
    this._scrollListener = undefined;
    for (const effect of [this.itemsEffect, this.scrollEffect] as (_Effect | null | undefined)[]) {
      if (effect?.isPlaying) effect.cancel();
    }
    super.unrender(keepDom);
  }

  /** Anything but false pauses. When scrolling renders again, the callbacks run after each block and at the end. */
  pauseScrollRendering(pause?: boolean, onBlock?: () => void, onDone?: () => void): void {
    const paused = pause !== false;
    if (paused === this.paused) return;
    this.paused = paused;
    if (paused) this.stopLater(FILL);
    else this.fill(onBlock, onDone);
  }

  /** With an event the list moves: what comes into view is there before anybody sees it. */
  override _onscroll(event?: Event): void {
    this.followScroll();
    if (this.paused) return;
    if (this._rendersOnScroll) {
      if (event) this.fillMoving();
      if (!this.isLater(FILL)) this.fillLater(SCROLL_DELAY);
    }
    super._onscroll();
  }

  /** Renders what is in view, block by block, until nothing is missing there. */
  fill(onBlock?: () => void, onDone?: () => void): void {
    this.stopLater(FILL);
    if (!this.items?.length || !this.fillView()) {
      onDone?.();
      return;
    }
    onBlock?.();
    this.fillLater(BLOCK_DELAY, onBlock, onDone);
  }

  /** A list that moves has no time for what lies around the view. */
  private fillLater(delay: number, onBlock?: () => void, onDone?: () => void): void {
    const goOn = () => {
      const { rest } = this._pace;
      if (rest) this.fillLater(rest, onBlock, onDone);
      else this.fill(onBlock, onDone);
    };
    this.later(goOn, { after: delay, name: FILL });
  }

  /** Renders what is missing in a range of items, one block at most. Answers how many, or false without a mapper. */
  fillAt(start: number, end: number): number | false {
    const { listMapper, listBuilder, items, itemsContainerNode: container, ctxtBuilder: context } = this;
    if (!listMapper || !listBuilder) return false;
    if (!container || !context || !items) return 0;
    return listMapper.fillItemWrappers(container, items, listBuilder, this, context, start, end, this.renderBlockSize);
  }

  /** Scrolls an item, or the one at an index, into view. */
  scrollTo(what: any): void {
    this.listMapper?.toItem(this, typeof what === "number" ? what : this.itemIndex(what));
  }

  // Items

  itemIndex(item: any): number {
    return findItem(this.items, this.itemIdField, item);
  }

  /** Inserts items, by default behind the first selected one or else at the end (also -1). Answers where, or -1. */
  override add(items?: any[] | null, index?: number | null): number {
    if (!items?.length) return -1;
    const count = this.items?.length ?? 0;
    let at = index ?? (this.sortSelectedIndices()[0] ?? count - 1) + 1;
    if (at < 0 || at > count) at = count;
    if (isObservable(this.items)) this.items.add(items, at);
    else this.replaceItems(array.insert([...(this.items ?? [])], at, items));
    return at;
  }

  /** Takes out an item, the one at an index, or those at a list of indices. Answers the (first) index, or -1. */
  override remove(what: any): number {
    if (!Array.isArray(what)) return this._remove(what);
    if (isObservable(this.items)) for (const index of [...what].sort((a, b) => b - a)) this._remove(index);
    else if (what.length) {
      const indices = new Set(what);
      this.replaceItems((this.items ?? []).filter((_, index) => !indices.has(index)));
    }
    return what[0] ?? -1;
  }

  _remove(what: any): number {
    const index = typeof what === "number" ? what : what == null ? -1 : this.itemIndex(what);
    if (!this.items || !(index in this.items)) return -1;
    if (isObservable(this.items)) this.items.remove(index);
    else this.replaceItems(this.items.filter((_, n) => n !== index));
    return index;
  }

  /** Inserts a copy of an item, or of the one at an index, behind it or at another place. */
  duplicate(what: any, index?: number | null, overrides?: object): number {
    const from = typeof what === "number" ? what : this.itemIndex(what);
    const item = this.items?.[from];
    return item ? this.add([{ ...clone(item), ...overrides }], index ?? from + 1) : -1;
  }

  /** Moves an item, the one at an index, or those at a list of indices. False when they would stay where they are. */
  move(what: any, target?: number | null): boolean {
    const given: any[] = Array.isArray(what) ? what : [what];
    const indices = given.map((one) => (typeof one === "number" ? one : this.itemIndex(one)));
    const { items } = this;
    const first = indices[0] ?? -1;
    if (!items || !(first in items)) return false;
    const isPlace = typeof target === "number" && target >= 0;
    const to = isPlace ? Math.min(target, items.length) : items.length;
    if (to >= first && to <= first + indices.length) return false;
    const moved = indices.map((index) => items[index]);
    this.remove(indices);
    this.add(moved, to - indices.filter((index) => index < to).length);
    return true;
  }

  /** Items have come into the observable list. */
  preadd(event: ItemsEvent): void {
    const { itemsContainerNode: container, ctxtBuilder: context } = this;
    if (container && context) {
      this.listMapper?.onadd(this, container, context, event);
      this.listBuilder?.onadd(this, context, event);
      this.listSelector?.onadd(this, event);
      if (this._rendersOnScroll) this._onscroll();
      else if (this.fillAt(event.index, event.index + event.value.length - 1)) {
        this.later(FILL_REST, { after: BLOCK_DELAY, name: FILL_REST });
      }
    }
    this._onadd?.(event);
    this.onadd?.(event);
  }

  /** Items have left the observable list. */
  preremove(event: ItemsEvent): void {
    const { itemsContainerNode: container, ctxtBuilder: context } = this;
    if (container && context) {
      this.listMapper?.onremove(this, container, context, event);
      this.listBuilder?.onremove(this, context, event);
      this.listSelector?.onremove(this, event);
      if (this._rendersOnScroll) this._onscroll();
    }
    this.onremove?.(event);
  }

  // Selection

  /** Marks the items before anyone else hears of the change. */
  prechange(event: ChangeEvent): boolean | void {
    const { itemsContainerNode: container, ctxtBuilder: context } = this;
    if (!container || !context) return;
    this.listBuilder?.onchange?.(this, container, context, event);
    this.listMapper?.onchange?.(this, container, context, event);
  }

  premousedown(event: DomEvent): boolean | void {
    this.listSelector?.premousedown(this, this.itemsContainerNode!, event);
  }

  premouseup(event: DomEvent): boolean | void {
    this.listSelector?.premouseup(this, this.itemsContainerNode!, event);
  }

  /** A touch app hears no mouse: there a tap presses and lets go. */
  private hearTaps(node: HTMLElement): void {
    const isTap = followTaps(node);
    node.addEventListener("touchend", (event) => {
      if (!isTap(event)) return;
      takeTap(event);
      for (const name of ["mousedown", "mouseup"]) this.captureDomEvent(name, window, event);
      keepFocus(event);
    });
  }

  // Drag and drop, unless the list is configured with another way.

  getDragData(ctxt: DragContext): any {
    return dragDataOf(this, ctxt);
  }
  isDragValid(ctxt: DragContext): boolean {
    return !!ctxt.src.data;
  }
  ondragstart(ctxt: DragContext): boolean | void {
    return !!ctxt.src.data;
  }
  ondragenter(ctxt: DragContext): void {
    showDropCue(this, ctxt);
  }
  ondragover(ctxt: DragContext): void {
    showDropCue(this, ctxt);
  }
  ondragleave(_ctxt: DragContext): void {
    this.set("dropCuePos", null);
  }
  ondrop(ctxt: DragContext): void {
    dropItems(this, ctxt);
  }
  ondragend(ctxt: DragContext): void {
    endDrag(this, ctxt);
  }

  /** Goes on with items that were added in a number that is too large for one block. */
  fillRest(): void {
    if (this.fillAt(0, (this.items?.length ?? 0) - 1)) this.later(FILL_REST, { after: BLOCK_DELAY, name: FILL_REST });
  }

  private forgetItems(): void {
    for (const subscription of this._itemSubscriptions ?? []) subscription.clear();
    this._itemSubscriptions = undefined;
  }

  private findView(): View | undefined {
    const { itemsContainerNode: container, scrollboxNode: box } = this;
    if (!container || !box) return undefined;
    const { left, top } = boxmodel.offset(container, box);
    const y = (this.usesTouches && this.pos?.y) || box.scrollTop;
    const x = (this.usesTouches && this.pos?.x) || box.scrollLeft;
    return [container, this.items!.length, y, box.clientHeight, x, box.clientWidth, left, top];
  }

  /** One frame of a scroll: all that is read of the layout is read first. */
  private fillMoving(): void {
    const { listMapper: mapper, listBuilder, ctxtBuilder: context, renderBlockSize: most } = this;
    const view = this.items?.length ? this.findView() : undefined;
    if (!mapper || !listBuilder || !context || !view) return;
    const [container, , y, height, x, width] = view;
    const [at, size] = mapper.axis?.start === "offsetLeft" ? [x, width] : [y, height];
    const way = this._pace.move(at);
    const shown = findShown(mapper, view);
    mapper.clearFarItems?.(this, container, context, shown);
    const passed = Math.ceil(((shown.end - shown.start + 1) * Math.abs(way)) / size);
    const step = way < 0 ? -1 : 1;
    const from = way < 0 ? shown.start : shown.end;
    const last = from + step * Math.min(passed * FRAMES_AHEAD, most);
    let to = from;
    while (to !== last && context.itemStatus[to + step] === RENDERED) to += step;
    const more = Math.round((passed + MORE_A_FRAME) * this._pace.share);
    to = step * Math.min(step * last, step * to + more);
    const [start, end] = [Math.min(shown.start, to), Math.max(shown.end, to)];
    mapper.fillItemWrappers(container, this.items!, listBuilder, this, context, start, end);
  }

  /** Answers how many items were rendered. */
  private fillView(): number | false {
    const { listMapper: mapper, ctxtBuilder: context } = this;
    const view = this.findView();
    if (!mapper || !context || !view) return false;
    const [container] = view;
    const shown = findShown(mapper, view);
    // This range is coarse. In a long list it may reach over thousands of items that nobody sees.
    const range = mapper.findScrollRange(...view);
    const start = Math.max(range.start, shown.start - this.renderBlockSize);
    const end = Math.min(range.end, shown.end + this.renderBlockSize);
    const filled = this.fillAt(shown.start, end) || this.fillAt(start, end);
    if (!filled) mapper.clearFarItems?.(this, container, context, shown);
    return filled;
  }

  /**
   * A finger goes on from where the list is. It may have been scrolled by others, such as the browser when items above
   * the view get their real height.
   */
  private followScroll(): void {
    const { pos, scrollboxNode: box, _anchor: anchor } = this;
    if (!this.usesTouches || dom.isSafari || !pos || !box) return;
    const x = box.scrollLeft - Math.trunc(pos.x);
    const y = box.scrollTop - Math.trunc(pos.y);
    if (!x && !y) return;
    this.pos = { x: pos.x + x, y: pos.y + y };
    if (anchor) anchor.pos = { x: anchor.pos.x + x, y: anchor.pos.y + y };
  }

  /** Another list of items renders everything anew, which must not scroll to the top. */
  private replaceItems(items: any[]): void {
    const { scrollTop = 0, scrollLeft = 0 } = this.scrollboxNode ?? {};
    this.set("items", items);
    this.scrollboxNode?.scrollTo(scrollLeft, scrollTop);
  }

  private widenContainer(container: HTMLElement): void {
    const width = this.domNode!.scrollWidth;
    // A hidden one has no width.
    if (container.scrollWidth && container.scrollWidth < width) container.style.width = `${width}px`;
  }

  private startEffects(): void {
    for (const name of ["itemsEffect", "scrollEffect"] as const) {
      if (!this[name] || Object.getPrototypeOf(this[name]) !== Object.prototype) continue;
      this[name] = ref(clone(this[name]));
      this[name].widget = this;
    }
    this.itemsEffect?.play();
  }

  /** Others may have the same list of items and listen to it. */
  private releaseItems(): void {
    this.forgetItems();
    const items = this._ownItems;
    if (items && !publisher.hasSubs(items.id, "add") && !publisher.hasSubs(items.id, "remove")) items.destroy();
    this._ownItems = undefined;
  }
}
