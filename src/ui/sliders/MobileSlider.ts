/** A thumb on a line of numbers. It follows the finger, and the value is taken when the finger leaves. */

import { mix, scriptClass } from "../../core/classes";
import { num } from "../../core/locale/num";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { Widget } from "../../widgets/Widget";

/** The room that borders, paddings and margins take along the line. */
function sidesOf(node: HTMLElement): number {
  const style = getComputedStyle(node);
  let sum = 0;
  for (const side of ["Left", "Right"] as const) {
    for (const size of [style[`border${side}Width`], style[`padding${side}`], style[`margin${side}`]]) {
      sum += Number.parseFloat(size) || 0;
    }
  }
  return sum;
}

/** An interval without a point counts all its digits: a slider in steps of 1 writes "4.0". */
function decimalsOf(interval: number | string): number {
  const text = String(interval);
  return text.length - text.indexOf(".") - 1;
}

@scriptClass("zorvquib.ui.MobileSlider")
export class MobileSlider extends mix(Widget, _TouchGestures) {
  /** After a move, a text with as many decimals as the interval has. */
  value: number | string = 0;
  /** What shows while the thumb is dragged. */
  slidingValue: number | string = 0;
  min = 0;
  max = 10;
  interval = 1;
  filledNode!: HTMLElement;
  restNode!: HTMLElement;
  thumbNode!: HTMLElement;
  minNode!: HTMLElement;
  maxNode!: HTMLElement;
  /** Pixels. */
  thumbLength = 0;
  effectiveLength = 0;
  /** The pixels of 1; 0 while the slider has no width. */
  unitLength = 0;
  filledSides = 0;
  restSides = 0;
  isDragging = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-MobileSlider {@cssClass}" style="{@cssText};visibility:hidden">` +
    `<div class="v"></div><div class="bk"></div><div class="th"><div></div></div>` +
    `<div class="min"></div><div class="max"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    filledNode: slot(0),
    restNode: slot(1),
    thumbNode: slot(2),
    minNode: slot(3),
    maxNode: slot(4),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onminChange(this: MobileSlider, isFirstPaint) {
      this.minNode.textContent = num.toLocaleString(this.min);
      if (!isFirstPaint) this.resize();
    },
    onmaxChange(this: MobileSlider, isFirstPaint) {
      this.maxNode.textContent = num.toLocaleString(this.max);
      if (!isFirstPaint) this.resize();
    },
    onvalueChange(this: MobileSlider, isFirstPaint) {
      if (!isFirstPaint && !this.isDragging) this.showAt(this.value);
    },
    onslidingValueChange(this: MobileSlider, isFirstPaint) {
      if (!isFirstPaint) this.showAt(this.slidingValue);
    },
  };

  override afterRender(): void {
    super.afterRender();
    this.slidingValue = this.value;
    this.resize();
  }

  /** To be called when the room for the slider has changed. */
  resize(): void {
    if (!this.domNode) return;
    this.thumbLength ||= this.thumbNode.offsetWidth;
    this.effectiveLength = Math.round(this.domNode.clientWidth - this.thumbLength);
    const unit = this.effectiveLength / (this.max - this.min);
    this.unitLength = unit > 0 && Number.isFinite(unit) ? unit : 0;
    this.filledSides = sidesOf(this.filledNode);
    this.restSides = sidesOf(this.restNode);
    this.showAt(this.isDragging ? this.slidingValue : this.value);
  }

  postvalueChange(): void {
    if (this.slidingValue !== this.value) this.set("slidingValue", this.value);
  }

  override touchBegin(touch: Touch): void {
    // Nobody around takes it for a touch of its own.
    touch.stop();
  }

  override touchSelectBegin(touch: Touch): any {
    return this.beginDrag(touch);
  }

  /** Up and down, the finger scrolls. */
  override touchSwipeBegin(touch: Touch): any {
    return touch.isVertical ? this.bubbleTouchEvent(touch) : this.beginDrag(touch);
  }

  override touchSelectMove(touch: Touch): void {
    this.drag(touch);
  }

  override touchSwipeMove(touch: Touch): void {
    this.drag(touch);
  }

  override touchSelectEnd(touch: Touch): void {
    this.endDrag(touch);
  }

  override touchSwipeEnd(touch: Touch): void {
    this.endDrag(touch);
  }

  /** The thumb's middle comes under the finger. */
  override touchTap({ clientX }: Touch): void {
    if (!this.enabled || !this.unitLength) return;
    const { left } = this.domNode!.getBoundingClientRect();
    this.set("value", this.snap(this.min, clientX - left - this.thumbLength / 2));
  }

  override unrender(keepDom?: boolean): void {
    this.isDragging = false;
    super.unrender(keepDom);
  }

  /** Only the thumb is dragged: elsewhere a finger scrolls what is around. */
  private beginDrag(touch: Touch): any {
    if (!this.enabled || !this.thumbNode.contains(touch.gesture.s.target)) return this.bubbleTouchEvent(touch);
    this.isDragging = true;
    css.addClass(this.domNode, "active");
    this.slidingValue = this.value;
    return true;
  }

  private drag({ delta }: Touch): void {
    if (this.isDragging && this.unitLength) this.set("slidingValue", this.snap(this.value, delta.x));
  }

  private endDrag(touch: Touch): void {
    if (!this.isDragging) return;
    if (touch.isTakenAway) this.set("slidingValue", this.value);
    else this.drag(touch);
    this.isDragging = false;
    css.removeClass(this.domNode, "active");
    this.set("value", this.slidingValue);
  }

  /** The value on a step that lies so many pixels from the given one. */
  private snap(from: number | string, distance: number): string {
    const { interval, min, max } = this;
    const value = Number(from) + Math.round(distance / this.unitLength / interval) * interval;
    return Math.max(min, Math.min(max, value)).toFixed(decimalsOf(interval));
  }

  private showAt(value: number | string): void {
    const { min, max, thumbLength, unitLength, effectiveLength } = this;
    const offset = Math.round((Number(value) - min) * unitLength) || 0;
    const at = Math.max(Math.min(offset, (max - min) * unitLength), 0);
    this.filledNode.style.width = `${Math.max(at + thumbLength / 2 - this.filledSides, 0)}px`;
    this.restNode.style.width = `${Math.max(effectiveLength - at + thumbLength / 2 - this.restSides, 0)}px`;
    this.thumbNode.style.transform = `translateX(${at}px)`;
    this.domNode!.style.visibility = "";
  }
}
