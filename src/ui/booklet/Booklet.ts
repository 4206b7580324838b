/** Shows one widget at a time. The next one comes on the other of two pages, which slide sideways. */

import { type Props, scriptClass } from "../../core/classes";
import { ref } from "../../core/registry";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { AnimateProp, ease } from "../../widgets/fx";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** Milliseconds of a slide and of its steps. */
const SLIDE_TIME = 500;
const SLIDE_STEP = 50;

/** Widget → where its page was scrolled to when the booklet left it. */
const scrolledTo = new WeakMap<object, number>();

@scriptClass("zorvquib.Booklet")
export class Booklet extends Widget {
  /** Covers the pages until the next widget is there. */
  waiting = false;
  /** The widget on show, or the one to be shown, which may be a configuration. It stays its owner's. */
  next?: any;
  /** The page that shows it. */
  currentPage?: HTMLElement;
  turnDirFwd = true;
  hasAnimation = true;
  /** The page lets its content stick out, for content that fetches more of itself while it is scrolled. */
  scrollableIncFetch = false;
  FORWARD = true;
  REVERSE = false;
  containerNode?: HTMLElement;
  p1Node?: HTMLElement;
  p2Node?: HTMLElement;
  loaderNode?: HTMLElement;
  /** What the current page holds. */
  _shown?: Widget;
  _slides?: AnimateProp[];

  // The page is allowed to scroll under a finger.
  override markupString =
    `<div id="{@id}" class="zorvquib-Booklet {@cssClass}" style="{@cssText}">` +
    `<div id="{@id}_p1" class="zorvquib-BookletPage zorvquib-sb-show-default"></div>` +
    `<div id="{@id}_p2" class="zorvquib-BookletPage zorvquib-sb-show-default" style="left:-100%"></div>` +
    `<div id="{@id}_ldr" class="zorvquib-BookletLoader"></div></div>`;
  override markupSlots = {
    containerNode: slot(),
    p1Node: slot(0),
    p2Node: slot(1),
    loaderNode: slot(2),
  };
  override markupMethods: MarkupMethods = {
    /** A widget must be in the page to measure itself, so the first one has to wait for that. */
    onnextChange(this: Booklet, isFirstPaint?: boolean) {
      if (!isFirstPaint) this.showNext();
    },
    onwaitingChange(this: Booklet) {
      this.loaderNode!.style.left = this.waiting ? "0" : "-100%";
    },
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };

  override postBuildRendering(): boolean | void {
    this.showNext();
    return super.postBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    this.stopSlides();
    this.leavePage();
    this.currentPage = this._shown = undefined;
    super.unrender(keepDom);
  }

  turnFwd(widget: any): void {
    this.turn(widget, this.FORWARD);
  }

  turnBack(widget: any): void {
    this.turn(widget, this.REVERSE);
  }

  turn(widget: any, isForward: boolean): void {
    this.turnDirFwd = isForward;
    this.set("next", widget);
  }

  private showNext(): void {
    const widget = (this.next = ref(this.next));
    if (!widget) return;
    this.stopSlides();
    this.leavePage();
    const before = this.currentPage;
    const page = (before === this.p1Node ? this.p2Node : this.p1Node)!;
    this.currentPage = page;
    // It may be hidden since the last turn, and what it held stays its owner's.
    page.style.display = "block";
    if (widget.hasRendered) page.replaceChildren(widget.domNode);
    else {
      widget.placeholder = document.createElement("div");
      page.replaceChildren(widget.placeholder);
      widget.render();
    }
    this._shown = widget;
    // The page is still where its last widget was scrolled to.
    page.scrollTop = scrolledTo.get(widget) ?? 0;
    this.set("waiting", false);
    const overflow = this.scrollableIncFetch ? "visible" : "auto";
    if (before) this.slide(before, page, overflow);
    else if (this.scrollableIncFetch) page.style.overflowY = overflow;
  }

  private leavePage(): void {
    if (this._shown) scrolledTo.set(this._shown, this.currentPage!.scrollTop);
  }

  private slide(from: HTMLElement, to: HTMLElement, overflow: string): void {
    const way = this.domNode!.offsetWidth * (this.turnDirFwd ? 1 : -1);
    from.style.overflowY = "hidden";
    to.style.overflowY = overflow;
    const move = (target: HTMLElement, start: number, stop: number, more?: Props) =>
      new AnimateProp({
        target,
        duration: this.hasAnimation ? SLIDE_TIME : 0,
        interval: SLIDE_STEP,
        props: { left: { start, stop, suffix: "px", ease: ease.linear } },
        ...more,
      });
    const hide = () => (from.style.display = "none");
    this._slides = [move(from, 0, -way, { onEnd: hide }), move(to, way, 0)];
    for (const one of this._slides) one.play();
  }

  /** The end of an earlier slide would hide a page that is on show again. */
  private stopSlides(): void {
    for (const slide of this._slides ?? []) slide.pause();
    this._slides = undefined;
  }
}
