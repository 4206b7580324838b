/** What a mapped list asks of the object that places its items in the page. */
import type { Lacking } from "../../core/root";
import type { Point } from "../../widgets/dom";
import type { ChangeEvent } from "./_ListBase2Selections";
import type { DropCue, ListBase2 } from "./ListBase2";
import type { BuildContext, Builder } from "./ListBuilder";
import type { ItemsEvent } from "./ListSelector";

/** Item indices; both ends belong to the range. */
export interface ItemRange {
  start: number;
  end: number;
}

/** The container, the number of items, and what the scroll box shows of the place where the container lies. */
export type View = [
  container: HTMLElement,
  count: number,
  y: number,
  height: number,
  x: number,
  width: number,
  left: number,
  top: number,
];

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** One that was written for a list of its own may not know what is in view. */
export type AnyMapper = Lacking<Mapper, "axis" | "findInView">;

export interface Mapper {
  /** The direction in which the items follow one another. */
  axis: Axis;
  markupPrefix: string;
  markupSuffix: string;
  itemWrapperSuffix: string;
  /** What a wrapper shows before its item is rendered. */
  itemWrapperPrefill: string;
  itemWrapperPrefix(list: ListBase2): string;
  wrapperNodes(container: HTMLElement): HTMLCollectionOf<HTMLElement>;
  wrapperParentNode(container: HTMLElement): Element | null;
  createWrapperNode(container: HTMLElement): HTMLElement;
  getWrapperCss(list: ListBase2): string;
  /** Nothing for an item far from the view of a long list, which has no wrapper. */
  findWrapper(container: HTMLElement, index: number): HTMLElement | undefined;
  /** The item whose wrapper holds the node, or -1. */
  findIndex(list: ListBase2, container: HTMLElement, node: Node): number;
  /** Covers the view, and may reach far beyond it. */
  findScrollRange(...view: View): ItemRange;
  /** The items that can be seen. */
  findInView(...view: View): ItemRange;
  itemOffsetTop(list: ListBase2, container: HTMLElement, index: number, wrapper?: HTMLElement): number;
  whereDrop(list: ListBase2, container: HTMLElement, node: Node, pointer: Point, box: Box): DropCue | null;
  buildItemWrappers(
    items: any[],
    builder: Builder | null,
    list: ListBase2,
    context: BuildContext,
    atStart: number,
    atEnd: number,
  ): string[];
  postBuildRendering(
    container: HTMLElement,
    items: any[],
    builder: Builder | null,
    list: ListBase2,
    context: BuildContext,
  ): void;
  /** Renders the items of a range that are not in the page yet, up to `most`, and answers how many. */
  fillItemWrappers(
    container: HTMLElement,
    items: any[],
    builder: Builder,
    list: ListBase2,
    context: BuildContext,
    start: number,
    end: number,
    most?: number,
  ): number;
  /** Takes items far from the view out of the page when there are many. */
  clearFarItems?(list: ListBase2, container: HTMLElement, context: BuildContext, view: ItemRange): void;
  onadd(list: ListBase2, container: HTMLElement, context: BuildContext, event: ItemsEvent): void;
  onremove(list: ListBase2, container: HTMLElement, context: BuildContext, event: ItemsEvent): void;
  onchange?(list: ListBase2, container: HTMLElement, context: BuildContext, event: ChangeEvent): void;
  _nd2iw(list: ListBase2, container: HTMLElement, node?: Node | null): HTMLElement | null;
  _iw2idx(list: ListBase2, container: HTMLElement, wrapper: Element): number;
  toPage(list: ListBase2, page: number): void;
  whichPage(list: ListBase2): number;
  toItem(list: ListBase2, index: number): void;
}

export interface Axis {
  start: "offsetTop" | "offsetLeft";
  size: "offsetHeight" | "offsetWidth";
  style: "height" | "minWidth";
}
