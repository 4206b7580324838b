/** A view switcher whose pages follow a finger sideways and settle when it lifts. */
import { scriptClass } from "../../core/classes";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { ViewSwitcher } from "./ViewSwitcher";

/** A swipe under way. Offsets are in pixels. */
export interface ScrollInfo {
  /** The slider's offset when the swipe began. */
  start: number;
  /** Minus the slider's offset that completes the swipe. */
  target: number;
  newView: any;
  oldView: any;
  /** The finger moves to the left, towards the next view. */
  isForward: boolean;
  /** The finger has let it go far enough for the next view to stay. */
  isCompleted?: boolean;
}

/** The share of the width that a finger has to drag for the next view to stay. */
const ENOUGH = 0.25;
/** Milliseconds that a view takes to settle from a whole width away. */
const SETTLE_TIME = 700;
/** Milliseconds that the engine gets to take in the finger's last position. */
const BEFORE_SETTLING = 20;
/** Milliseconds by which an animation may end late. */
const LATE = 100;
const INCOMING = "incomingView";
const SETTLING = "settling";

/** Moves an element sideways, in that many milliseconds. */
function moveTo(node: HTMLElement, x: number, duration = 0, easing = "ease"): void {
  node.style.transition = `transform ${duration}ms ${easing}`;
  node.style.transform = `translateX(${x}px)`;
}

@scriptClass("zorvquib.android.ui.ViewSlider")
export class ViewSlider extends ViewSwitcher {
  /** From the start of the settling until the swipe is completed or cancelled. */
  _animating = false;
  _scrollInfo?: ScrollInfo;
  /** The swipe that settles. */
  _settling?: ScrollInfo | undefined;

  // Hooks for subclasses
  scrollStarted(_info: ScrollInfo): void {}
  /** `dx` is the finger's way in pixels, negative to the left. */
  scrollProgress(_info: ScrollInfo, _dx: number): void {}
  scrollStopped(_info: ScrollInfo, _isCompleted: boolean): void {}

  override unrender(keepDom?: boolean): void {
    // Its timers end with the rendering.
    if (this.domNode) this.finishSwipe();
    super.unrender(keepDom);
  }

  override destroy(keepDom?: boolean): void {
    // A swipe that nobody sees the end of selects nothing.
    this._scrollInfo = this._settling = undefined;
    super.destroy(keepDom);
  }

  override switchView(view: any, arg?: unknown): void {
    this.finishSwipe();
    super.switchView(view, arg);
  }

  isAnimating(): boolean {
    return this._animating;
  }

  /** Places the pages so that the current one shows and the next waits where the finger comes from. */
  resetSliderNodes(isForward: boolean): { slider: number; current: number; next: number } {
    const width = this.sliderNode!.offsetWidth;
    const { current, next } = this.getSlots();
    const offsets = isForward ? { slider: 0, current: 0, next: width } : { slider: -width, current: width, next: 0 };
    moveTo(this.sliderNode!, offsets.slider);
    moveTo(current, offsets.current);
    moveTo(next, offsets.next);
    return offsets;
  }

  /** Answers false while the last swipe still settles. */
  beginScroll(touch: Touch, view?: any): boolean | void {
    if (this._animating) return false;
    if (!view) return;
    const isForward = touch.delta.x < 0;
    const { slider: start } = this.resetSliderNodes(isForward);
    const oldView = this.getCurrentView();
    this.prepareNextPage(view, isForward);
    const target = isForward ? this.sliderNode!.offsetWidth : 0;
    const info: ScrollInfo = { start, target, newView: view, oldView, isForward };
    this._scrollInfo = info;
    this.scrollStarted(info);
    this.scroll(touch);
  }

  scroll(touch: Touch): void {
    const info = this._scrollInfo;
    if (!info) return;
    // Two fingers are after something else: the page goes back.
    if (touch.gesture?.isPaired) {
      this.endScroll(touch);
      return;
    }
    const { x } = touch.delta;
    if (info.isForward ? x >= 0 : x < 0) {
      this.turnBack(info, touch);
      return;
    }
    moveTo(this.sliderNode!, info.start + x);
    this.scrollProgress(info, x);
  }

  endScroll(touch: Touch): void {
    const info = this._scrollInfo;
    if (!info) return;
    const way = Math.abs(touch.delta.x);
    const share = way / this.sliderNode!.offsetWidth;
    const isCompleted = share > ENOUGH && !touch.gesture?.isPaired && !touch.isTakenAway;
    const speed = isCompleted ? touch.velocity?.x : 0;
    let duration = Math.round(share * SETTLE_TIME);
    if (speed) duration = Math.min(duration, Math.round(way / speed));
    this._scrollInfo = undefined;
    this._animating = true;
    this._settling = info;
    info.isCompleted = isCompleted;
    this.scrollStopped(info, isCompleted);
    const start = () => {
      moveTo(this.sliderNode!, isCompleted ? -info.target : info.start, duration, speed ? "ease-out" : "ease");
      if (duration) this.later(() => this.settle(), { after: duration + LATE, name: SETTLING });
      else this.settle();
    };
    // The hook may have shown another view.
    if (this._settling === info) this.later(start, { after: BEFORE_SETTLING, name: SETTLING });
  }

  private settle(): void {
    const info = this._settling;
    if (!info) return;
    this.stopLater(SETTLING);
    this._settling = undefined;
    if (info.isCompleted) this.scrollComplete(info);
    else this.scrollCanceled(info);
  }

  scrollComplete({ oldView, newView }: ScrollInfo): void {
    this.endSwipe(oldView, newView);
  }

  scrollCanceled({ oldView, newView }: ScrollInfo): void {
    this.endSwipe(newView, oldView);
  }

  /** Brings a swipe to its end at once: one that the finger still holds goes back. */
  finishSwipe(): void {
    const info = this._scrollInfo;
    this.settle();
    if (info) this.cancelSwipe(info);
    if (this.sliderNode) for (const node of [this.sliderNode, this.node1!, this.node2!]) moveTo(node, 0);
  }

  private cancelSwipe(info: ScrollInfo): void {
    if (this._scrollInfo === info) this._scrollInfo = undefined;
    this.scrollStopped(info, false);
    this.scrollCanceled(info);
  }

  /** The finger is back where it came from: the swipe begins anew in the other direction, if there is a view. */
  private turnBack(info: ScrollInfo, touch: Touch): void {
    this.stopLater(INCOMING);
    this._scrollInfo = undefined;
    this.resetSliderNodes(true);
    this.beginScroll(touch);
    if (!this._scrollInfo) this.cancelSwipe(info);
  }

  /** The view is rendered a moment later, so that the finger isn't held up. */
  private prepareNextPage(view: any, isForward: boolean): void {
    const { nextSlot } = this.getSlots();
    for (const child of [...(this.children ?? [])]) if (child.slot === nextSlot) this.takeOut(child);
    try {
      this.prepareNewView(view, nextSlot);
    } catch (error) {
      view.destroy();
      throw error;
    }
    this.later(() => this.addChildren([view]), { name: INCOMING });
    if (isForward) this.stackViews(nextSlot);
  }

  private endSwipe(leaving: any, staying: any): void {
    const isAwaited = this.isLater(INCOMING);
    this.stopLater(INCOMING);
    if (leaving && leaving !== staying) this.takeOut(leaving);
    if (staying) {
      // Ended before the incoming view was in its page.
      if (isAwaited && !this.children?.includes(staying)) this.addChildren([staying]);
      this.afterSwitch(staying);
      this.stackViews(staying.slot);
    }
    this._animating = false;
  }
}
