/**
 * The elements in the container of a mapped list: a wrapper for each item. In a long list, a run of items that nobody
 * looks at shares one element, a gap, which keeps about the room that they would take.
 */
import type { ListBase2 } from "./ListBase2";
import type { BuildContext } from "./ListBuilder";
import type { ItemRange, Mapper } from "./Mapper";

/** The longest run of items without content whose wrappers are all there. */
export const MOST_EMPTY = 200;
/** With more, those far from the view go. */
const MOST_WRAPPERS = 300;
/** Elements around the last view among which the next one is looked for first. */
const NEARBY = 8;

interface Gap {
  node: HTMLElement;
  /** Its first item. */
  index: number;
  count: number;
  /** Pixels for each of its items; 0 until there is something to go by. */
  room: number;
}

/** Makes the elements for a range of items; the end does not belong to it. */
type MakeNodes = (from: number, end: number) => HTMLElement[];

const known = new WeakMap<Element, Wrappers>();

export class Wrappers {
  /** In the order of the items. */
  gaps: Gap[] = [];
  /** Where the last search for the view ended. */
  private found = 0;

  constructor(
    readonly mapper: Mapper,
    readonly container: HTMLElement,
  ) {}

  /** The ones of a container live as long as it does. */
  static of(mapper: Mapper, container: HTMLElement): Wrappers {
    let wrappers = known.get(container);
    if (!wrappers) known.set(container, (wrappers = new Wrappers(mapper, container)));
    return wrappers;
  }

  get nodes(): HTMLCollectionOf<HTMLElement> {
    return this.mapper.wrapperNodes(this.container);
  }

  /** An item's wrapper; nothing for one in a gap. */
  nodeOf(index: number): HTMLElement | undefined {
    return this.gapAt(index) ? undefined : this.nodes[this.positionOf(index)];
  }

  /** The item of a wrapper, -1 for any other element. */
  indexOf(node: Element): number {
    if (this.gaps.some((gap) => gap.node === node)) return -1;
    return this.indexAt(Array.prototype.indexOf.call(this.nodes, node));
  }

  /** How far the item lies from the start of the container's positioned ancestor. */
  offsetOf(index: number): number {
    const { start } = this.mapper.axis;
    const gap = this.gapAt(index);
    if (!gap) return this.nodes[this.positionOf(index)]?.[start] ?? 0;
    return gap.node[start] + (index - gap.index) * gap.room;
  }

  /**
   * The items that a view shows, whose first item lies `start` from the start of what the scroll box scrolls. Asked at
   * every frame of a scroll, so it measures few elements. A hidden list counts as one that shows its first item.
   */
  inView(from: number, size: number, start: number): ItemRange {
    // The list may have been hidden until now.
    this.measure();
    const { nodes } = this;
    const axis = this.mapper.axis.start;
    const base = start - (nodes[0]?.[axis] ?? 0);
    /** The first item that begins at the place or behind it. The search starts near the element that was found last. */
    const firstAt = (place: number): number => {
      let low = 0;
      let high = nodes.length;
      let at = this.found;
      for (let reach = NEARBY; low < high; reach *= 2) {
        const isBracketed = low > 0 && high < nodes.length;
        at = isBracketed ? (low + high) >>> 1 : Math.min(Math.max(at, low), high - 1);
        if (nodes[at]![axis] + base < place) {
          low = at + 1;
          at += reach;
        } else {
          high = at;
          at -= reach;
        }
      }
      this.found = low;
      const before = this.gaps.find((gap) => gap.node === nodes[low - 1]);
      if (!before?.room) return this.indexAt(low);
      const inside = Math.ceil((place - base - before.node[axis]) / before.room);
      return before.index + Math.min(inside, before.count);
    };
    const first = firstAt(from);
    const behind = firstAt(from + size);
    const count = this.indexAt(nodes.length);
    // The one before reaches into the view.
    const isCut = first && (first === count || this.offsetOf(first) + base > from);
    const shown = isCut ? first - 1 : first;
    return { start: shown, end: Math.max(behind - 1, shown) };
  }

  /** Makes room for new items. */
  insert(list: ListBase2, index: number, count: number): void {
    const inside = this.gaps.find((gap) => gap.index < index && index < gap.index + gap.count);
    const before = this.nodes[this.positionOf(index)] ?? null;
    for (const gap of this.gaps) if (gap.index >= index) gap.index += count;
    if (inside) this.resize(inside, inside.count + count);
    else if (count > MOST_EMPTY) this.addGap(list, { index, count }, 0, before);
    else this.insertNodes(this.makeNodes(list, count), before);
  }

  remove(index: number, count: number): void {
    const end = index + count;
    for (let at = end - 1; at >= index; at--) this.nodeOf(at)?.remove();
    for (const gap of this.gaps) {
      const inside = Math.max(Math.min(end, gap.index + gap.count) - Math.max(index, gap.index), 0);
      const ahead = Math.min(Math.max(gap.index - index, 0), count);
      gap.index -= ahead;
      if (inside) this.resize(gap, gap.count - inside);
    }
    this.gaps = this.gaps.filter((gap) => gap.count);
  }

  /** Gives wrappers to the items of a range that lie in gaps, empty ones by default. It reads no layout. */
  open(list: ListBase2, from: number, to: number, make: MakeNodes = (at, end) => this.makeNodes(list, end - at)): void {
    if (!this.gaps.some((gap) => gap.index <= to && from < gap.index + gap.count)) return;
    for (const gap of this.gaps) {
      const first = Math.max(from, gap.index);
      const end = Math.min(to + 1, gap.index + gap.count);
      if (first >= end) continue;
      const left = gap.index + gap.count - end;
      if (first === gap.index) {
        this.insertNodes(make(first, end), gap.node);
        gap.index = end;
        this.resize(gap, left);
        continue;
      }
      const next = gap.node.nextElementSibling;
      this.insertNodes(make(first, end), next);
      if (left) this.addGap(list, { index: end, count: left }, gap.room, next);
      this.resize(gap, first - gap.index);
    }
    this.gaps = this.gaps.filter((gap) => gap.count);
  }

  /** Keeps only the wrappers near the view when there are many, and makes gaps of the others. Nothing moves by it. */
  closeFar(list: ListBase2, view: ItemRange, kept: number, count: number): ItemRange | undefined {
    if (this.nodes.length <= MOST_WRAPPERS) return undefined;
    let from = Math.max(view.start - kept, 0);
    let end = Math.min(view.end + kept + 1, count);
    for (const gap of this.gaps) {
      if (gap.index <= view.start) from = Math.max(from, gap.index + gap.count);
      else end = Math.min(end, gap.index);
    }
    if (from > view.start) return undefined;
    const { start, size } = this.mapper.axis;
    const nodes = [...this.nodes];
    const last = nodes.at(-1)!;
    const [first, behind] = [this.positionOf(from), this.positionOf(end)];
    const roomAhead = nodes[first]![start] - nodes[0]![start];
    const roomBehind = nodes[behind] ? last[start] + last[size] - nodes[behind][start] : 0;
    removeAll(nodes.slice(0, first));
    removeAll(nodes.slice(behind));
    this.gaps = [];
    if (from) this.addGap(list, { index: 0, count: from }, roomAhead / from, nodes[first]);
    if (end < count) this.addGap(list, { index: end, count: count - end }, roomBehind / (count - end));
    return { start: from, end: end - 1 };
  }

  /** The element for a run of items that have none. `room` is that of one item. */
  addGap(list: ListBase2, run: { index: number; count: number }, room = 0, before: Element | null = null): void {
    const nodes = this.makeNodes(list, 1);
    this.insertNodes(nodes, before);
    this.adoptGap(nodes[0]!, run, room);
  }

  /** An empty wrapper becomes the gap for a run of items. */
  adoptGap(node: HTMLElement, { index, count }: { index: number; count: number }, room = 0): void {
    const gap = { node, index, count, room };
    node.className = "zorvquib-itemgap";
    node.textContent = "";
    this.resize(gap, count);
    this.gaps = [...this.gaps, gap].sort((a, b) => a.index - b.index);
  }

  /** Takes over the gap that a rendering began with, and sizes it. */
  adopt(context: BuildContext): void {
    const { gap } = context;
    context.gap = undefined;
    if (gap) this.adoptGap(this.nodes[gap.index]!, gap);
    this.measure();
  }

  /** Sizes the gaps that have no room yet by the wrappers that are there. Hidden ones have no size to go by. */
  measure(): void {
    const { gaps, nodes } = this;
    const wrappers = nodes.length - gaps.length;
    if (!wrappers || gaps.every((gap) => gap.room)) return;
    const { start, size } = this.mapper.axis;
    const last = nodes[nodes.length - 1]!;
    let room = last[start] + last[size] - nodes[0]![start];
    for (const { node } of gaps) room -= node[size];
    room /= wrappers;
    for (const gap of gaps) {
      if (gap.room) continue;
      gap.room = room;
      this.resize(gap, gap.count);
    }
  }

  /** The item whose element stands there; for a gap its first one. */
  private indexAt(position: number): number {
    let index = position;
    for (const gap of this.gaps) if (gap.index < index) index += gap.count - 1;
    return index;
  }

  private gapAt(index: number): Gap | undefined {
    return this.gaps.find((gap) => gap.index <= index && index < gap.index + gap.count);
  }

  /** Where the item's element stands among the nodes. */
  private positionOf(index: number): number {
    let position = index;
    for (const gap of this.gaps) if (gap.index <= index) position -= Math.min(index - gap.index, gap.count - 1);
    return position;
  }

  private resize(gap: Gap, count: number): void {
    gap.count = count;
    if (count) gap.node.style[this.mapper.axis.style] = `${count * gap.room}px`;
    else gap.node.remove();
  }

  private makeNodes(list: ListBase2, count: number): HTMLElement[] {
    const { mapper, container } = this;
    const cssClass = mapper.getWrapperCss(list);
    return Array.from({ length: count }, () => {
      const node = mapper.createWrapperNode(container);
      node.className = cssClass;
      node.textContent = "\u00a0";
      return node;
    });
  }

  private insertNodes(nodes: HTMLElement[], before: Element | null): void {
    const holder = document.createDocumentFragment();
    holder.append(...nodes);
    this.mapper.wrapperParentNode(this.container)?.insertBefore(holder, before);
  }
}

/** Takes elements that follow one another out of the page. */
function removeAll(nodes: HTMLElement[]): void {
  if (!nodes.length) return;
  const range = document.createRange();
  range.setStartBefore(nodes[0]!);
  range.setEndAfter(nodes.at(-1)!);
  range.deleteContents();
}
