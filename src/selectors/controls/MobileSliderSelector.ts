/**
 * A track for the finger, with one handle or with two and the stretch between them. It knows places only: they count from
 * 0 to `span`, and while a finger moves a handle it lies between two of them. What the places stand for is the subclass's.
 */

import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { clamp } from "../../core/util/number";
import { string } from "../../core/util/string";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { takeTap } from "../../widgets/touch/taps";
import { Widget } from "../../widgets/Widget";

/** What a finger has hold of. */
export type Part = "from" | "to" | "range" | "track";

interface Drag {
  part: Part;
  /** The handles lie on each other: which of them comes along is the way that the finger goes. */
  isPair: boolean;
  /** Where the handles were when the finger took hold. */
  from: number;
  to: number;
  /** The place of the first handle before it came to the finger. */
  left: number;
  /** Pixels from one place to the next. */
  unit: number;
}

/** Pixels above the track that the tooltip needs. */
const TIP_ROOM = 90 * plainPixel();
/** Pixels from a handle to the tooltip. */
const TIP_GAP = 8 * plainPixel();

@scriptClass("zorvquib.android.selectors.MobileSliderSelector")
export class MobileSliderSelector extends mix(Widget, _TouchGestures) {
  /** The last place. */
  span = 1;
  /** Where the handles are. A single handle is the first one. */
  from = 0;
  to = 0;
  hasRange = false;
  /** The handles of a range keep so many places apart. */
  leastRange = 0;
  /** False: what lies between the handles is left out. */
  include = true;
  fromNode!: HTMLElement;
  toNode!: HTMLElement;
  rangeNode!: HTMLElement;
  trackNode!: HTMLElement;
  summaryNode!: HTMLElement;
  lowNode!: HTMLElement;
  highNode!: HTMLElement;
  _drag?: Drag;
  override tooltipOpenDelay = 0;

  override markupString =
    `<div id="{@id}" class="zorvquib-sliderSel {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-sliderSelSummary"></div><div class="zorvquib-sliderSelTrack"><div class="way">` +
    `<div class="zorvquib-sliderSelRange"></div><div class="zorvquib-sliderSelFrom"><i></i></div>` +
    `<div class="zorvquib-sliderSelTo"><i></i></div></div></div>` +
    `<div class="zorvquib-sliderSelLabels"><div class="zorvquib-sliderSelLL"></div>` +
    `<div class="zorvquib-sliderSelLR"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    summaryNode: slot(".zorvquib-sliderSelSummary"),
    trackNode: slot(".zorvquib-sliderSelTrack"),
    rangeNode: slot(".zorvquib-sliderSelRange"),
    fromNode: slot(".zorvquib-sliderSelFrom"),
    toNode: slot(".zorvquib-sliderSelTo"),
    lowNode: slot(".zorvquib-sliderSelLL"),
    highNode: slot(".zorvquib-sliderSelLR"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
  };

  /** What the places of the handles mean, as plain text. */
  getSummary(): string {
    return "";
  }

  /** Whether what lies between the handles is left out. Nobody wants to leave out all: the whole track leaves out nothing. */
  leavesOut(): boolean {
    const isWhole = this.hasRange && Math.round(this.from) <= 0 && Math.round(this.to) >= this.span;
    return !this.include && !isWhole;
  }

  /** For a host that moves the handles: the place of a single one, or those of both. */
  slideHosted(single?: number | null, left?: number | null, right?: number | null): void {
    this.from = (this.hasRange ? left : single) ?? this.from;
    this.to = right ?? this.to;
    this.showPlaces();
    this.placed();
  }

  /** The user has moved a handle to another place. */
  placed(): void {}

  /** Brings the handles in line with what is chosen. */
  readState(): void {}

  /** A tap beside the handles, at that place. */
  trackTapped(_place: number): void {}
  handleTapped(_handle: "from" | "to"): void {}
  /** Whether the finger can take hold of that part. */
  canDrag(part: Part): boolean {
    return part !== "track";
  }

  override afterRender(): void {
    super.afterRender();
    this.showPlaces();
  }

  override unrender(keepDom?: boolean): void {
    this._drag = undefined;
    super.unrender(keepDom);
  }

  /** Shares of the track, so that a track that is hidden or changes its size needs no measuring. */
  showPlaces(): void {
    const { domNode, from, hasRange, span } = this;
    if (!domNode) return;
    const to = hasRange ? this.to : from;
    css.toggleClass(domNode, "range", hasRange);
    css.toggleClass(domNode, "exclude", this.leavesOut());
    domNode.style.setProperty("--from", `${Math.min(from, to) / span}`);
    domNode.style.setProperty("--to", `${Math.max(from, to) / span}`);
    this.fromNode.style.setProperty("--at", `${from / span}`);
    this.toNode.style.setProperty("--at", `${to / span}`);
    this.summaryNode.textContent = this.getSummary() || "\u00A0";
  }

  // Fingers

  override touchTap(touch: Touch): void {
    const part = this.partAt(touch);
    if (!this.enabled || !part) return;
    // The browser's own click would take the focus from a box that opens.
    takeTap(touch.evt);
    if (part === "from" || part === "to") this.handleTapped(part);
    else if (part === "track") this.trackTapped(this.placeAt(touch));
  }

  /** Up and down, the finger scrolls. */
  override touchSwipeBegin(touch: Touch): any {
    return touch.isVertical ? this.bubbleTouchEvent(touch) : this.beginDrag(touch);
  }

  override touchSelectBegin(touch: Touch): any {
    return this.beginDrag(touch);
  }

  override touchSwipeMove(touch: Touch): void {
    this.drag(touch);
  }

  override touchSelectMove(touch: Touch): void {
    this.drag(touch);
  }

  override touchSwipeEnd(touch: Touch): void {
    this.endDrag(touch);
  }

  override touchSelectEnd(touch: Touch): void {
    this.endDrag(touch);
  }

  protected placeAt({ clientX }: Touch): number {
    const { left, width } = this.wayNode.getBoundingClientRect();
    return clamp(((clientX - left - this.fromNode.offsetWidth / 2) / (width || 1)) * this.span, 0, this.span);
  }

  /** As long as the track without a handle. */
  private get wayNode(): HTMLElement {
    return this.rangeNode.parentElement!;
  }

  private partAt({ gesture }: Touch): Part | undefined {
    const target: Node = gesture.s.target;
    if (this.fromNode.contains(target) || this.toNode.contains(target)) return this.nearerHandle(gesture.s);
    if (this.rangeNode.contains(target)) return this.canDrag("range") ? "range" : "track";
    return this.trackNode.contains(target) ? "track" : undefined;
  }

  /** They may lie over each other. Where both stand at the end of the track, only the first one is a limit. */
  private nearerHandle(touch: Touch): "from" | "to" {
    const { from, to, span } = this;
    return !this.hasRange || from >= span || this.placeAt(touch) < (from + to) / 2 ? "from" : "to";
  }

  /** A finger that takes hold of nothing scrolls what is around. */
  private beginDrag(touch: Touch): any {
    const part = this.partAt(touch);
    const unit = this.wayNode.clientWidth / this.span;
    if (!this.enabled || !part || !unit || !this.canDrag(part)) return this.bubbleTouchEvent(touch);
    const left = this.from;
    // A single handle comes to a finger on the bare track.
    if (part === "track") this.from = this.placeAt(gestureStart(touch));
    const distance = (this.to - this.from) * unit;
    const isPair = this.hasRange && part !== "range" && distance < this.fromNode.offsetWidth / 2;
    this._drag = { part, isPair, left, unit, from: this.from, to: this.to };
    css.addClass(this.domNode, `glow-${isPair ? "range" : part === "track" ? "from" : part}`);
    this.drag(touch);
    return true;
  }

  private drag({ delta }: Touch): void {
    const drag = this._drag;
    if (!drag) return;
    const { span, leastRange, hasRange } = this;
    const by = delta.x / drag.unit;
    if (drag.isPair) {
      drag.part = by < 0 ? "from" : "to";
      this.from = drag.from;
      this.to = drag.to;
    }
    if (drag.part === "range") {
      const moved = clamp(by, -drag.from, span - drag.to);
      this.from = drag.from + moved;
      this.to = drag.to + moved;
    } else if (drag.part === "to") this.to = clamp(drag.to + by, drag.from + leastRange, span);
    else this.from = clamp(drag.from + by, 0, hasRange ? drag.to - leastRange : span);
    this.showPlaces();
    this.showTip(drag.part);
  }

  private endDrag(touch: Touch): void {
    const drag = this._drag;
    if (!drag) return;
    this.drag(touch);
    this._drag = undefined;
    css.removeClass(this.domNode, ["glow-from", "glow-to", "glow-range"]);
    this.hideTooltip();
    this.from = Math.round(this.from);
    this.to = Math.round(this.to);
    const isMoved = this.from !== drag.left || this.to !== drag.to;
    if (isMoved && !touch.isTakenAway) this.placed();
    // Another selection may have come meanwhile.
    else this.readState();
  }

  /** The finger covers the summary, and sometimes what is above it. */
  private showTip(part: Part): void {
    const refNode = part === "to" ? this.toNode : part === "range" ? this.rangeNode : this.fromNode;
    const isBelow = dom.position(this.trackNode).y < TIP_ROOM;
    this.set("richTooltip", {
      refNode,
      cssClass: "zorvquib-sliderTip",
      posType: isBelow ? "TC" : "BC",
      left: refNode.offsetWidth / 2,
      top: isBelow ? refNode.offsetHeight + TIP_GAP : -TIP_GAP,
      content: string.toMarkup(this.getSummary()),
    });
    this.showTooltip(null, window);
  }
}

const gestureStart = ({ gesture }: Touch): Touch => gesture.s;
