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
const MOST_WRAPPERS = 800;

interface Gap {
  node: HTMLElement;
  /** Its first item. */
  index: number;
  count: number;
}

const known = new WeakMap<Element, Wrappers>();

export class Wrappers {
  /** In the order of the items. */
  gaps: Gap[] = [];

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
    let index = Array.prototype.indexOf.call(this.nodes, node);
    for (const gap of this.gaps) {
      if (gap.node === node) return -1;
      if (gap.index < index) index += gap.count - 1;
    }
    return index;
  }

  /** How far the item lies from the start of the container's positioned ancestor. */
  offsetOf(index: number): number {
    const { start, size } = this.mapper.axis;
    const gap = this.gapAt(index);
    if (!gap) return this.nodes[this.positionOf(index)]?.[start] ?? 0;
    return gap.node[start] + ((index - gap.index) * gap.node[size]) / gap.count;
  }

  /** Makes room for new items. */
  insert(list: ListBase2, index: number, count: number): void {
    const inside = this.gaps.find((gap) => gap.index < index && index < gap.index + gap.count);
    const before = this.nodes[this.positionOf(index)] ?? null;
    for (const gap of this.gaps) if (gap.index >= index) gap.index += count;
    if (inside) this.resize(inside, inside.count + count, this.roomIn(inside));
    else if (count > MOST_EMPTY) this.addGap(list, { index, count }, 0, before);
    else this.insertNodes(list, count, before);
  }

  remove(index: number, count: number): void {
    const end = index + count;
    for (let at = end - 1; at >= index; at--) this.nodeOf(at)?.remove();
    for (const gap of this.gaps) {
      const inside = Math.max(Math.min(end, gap.index + gap.count) - Math.max(index, gap.index), 0);
      const ahead = Math.min(Math.max(gap.index - index, 0), count);
      gap.index -= ahead;
      if (inside) this.resize(gap, gap.count - inside, this.roomIn(gap));
    }
    this.gaps = this.gaps.filter((gap) => gap.count);
  }

  /** Gives wrappers to the items of a range that lie in gaps. */
  open(list: ListBase2, from: number, to: number): void {
    for (const gap of this.gaps) {
      const first = Math.max(from, gap.index);
      const end = Math.min(to + 1, gap.index + gap.count);
      if (first >= end) continue;
      const room = this.roomIn(gap);
      const next = gap.node.nextElementSibling;
      this.insertNodes(list, end - first, next);
      const left = gap.index + gap.count - end;
      if (left) this.addGap(list, { index: end, count: left }, room, next);
      this.resize(gap, first - gap.index, room);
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
    for (const node of [...nodes.slice(0, first), ...nodes.slice(behind)]) node.remove();
    this.gaps = [];
    if (from) this.addGap(list, { index: 0, count: from }, roomAhead / from, nodes[first]);
    if (end < count) this.addGap(list, { index: end, count: count - end }, roomBehind / (count - end));
    return { start: from, end: end - 1 };
  }

  /** The element for a run of items that have none. `room` is that of one item. */
  addGap(list: ListBase2, run: { index: number; count: number }, room = 0, before: Element | null = null): void {
    this.adoptGap(this.insertNodes(list, 1, before)[0]!, run, room);
  }

  /** An empty wrapper becomes the gap for a run of items. */
  adoptGap(node: HTMLElement, { index, count }: { index: number; count: number }, room = 0): void {
    const gap = { node, index, count };
    node.className = "zorvquib-itemgap";
    node.textContent = "";
    this.resize(gap, count, room);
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
    if (!wrappers || gaps.every((gap) => this.roomIn(gap))) return;
    const { start, size } = this.mapper.axis;
    const last = nodes[nodes.length - 1]!;
    let room = last[start] + last[size] - nodes[0]![start];
    for (const { node } of gaps) room -= node[size];
    room /= wrappers;
    for (const gap of gaps) if (!this.roomIn(gap)) this.resize(gap, gap.count, room);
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

  /** Pixels for each item of a gap. */
  private roomIn({ node, count }: Gap): number {
    return node[this.mapper.axis.size] / count;
  }

  private resize(gap: Gap, count: number, room: number): void {
    gap.count = count;
    if (count) gap.node.style[this.mapper.axis.style] = `${count * room}px`;
    else gap.node.remove();
  }

  private insertNodes(list: ListBase2, count: number, before: Element | null): HTMLElement[] {
    const { mapper, container } = this;
    const cssClass = mapper.getWrapperCss(list);
    const made = Array.from({ length: count }, () => {
      const node = mapper.createWrapperNode(container);
      node.className = cssClass;
      node.textContent = "\u00a0";
      return node;
    });
    const holder = document.createDocumentFragment();
    holder.append(...made);
    mapper.wrapperParentNode(container)?.insertBefore(holder, before);
    return made;
  }
}
