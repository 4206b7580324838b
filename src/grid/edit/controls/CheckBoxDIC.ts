/** Edits one of two values: with a check box, or with a switch that can be slid. Also marks rows. */

import { mix, type Props, scriptClass } from "../../../core/classes";
import { pageDPI } from "../../../core/density";
import { TristateCheckBox } from "../../../ui/inputs/TristateCheckBox";
import type { DomEvent, MarkupMethods } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import { type SizesByDPI, sizeFor } from "../../../widgets/DPIManager";
import { Enum_Keys } from "../../../widgets/keys";
import { slot } from "../../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../../widgets/touch/mouseEvents";
import type { TouchScroller } from "../../../widgets/touch/TouchScroller";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsInputControl, isSame } from "./_IsInputControl";
import type { DICGroup, Member } from "./DICFactory";

/** In pixels, by density: the least height of a switch, and the way of its button. */
const HEIGHTS: SizesByDPI = { 160: 24, 213: 24, 240: 36, 320: 48 };
const WAYS: SizesByDPI = { 160: 48, 213: 48, 240: 73, 320: 98 };
/** The way of a button beside a text as high as 1. */
const WAY_BY_TEXT = 3.4;
/** The width of a switch whose button has a way of 1, as the style sheet has it. */
const WIDTH_BY_WAY = 1.5;
/** Milliseconds that the button takes for its whole way. */
const SLIDE_TIME = 300;
const MARK_HEIGHT = "1.875rem";

@scriptClass("zorvquib.CheckBoxDIC")
export class CheckBoxDIC extends mix(TristateCheckBox, _IsInputControl) {
  declare value: any;
  offValue: any;
  onValue: any;
  override markupString =
    `<label id="{@id}" class="zorvquib-Label {@cssClass}" style="{@cssText};width:0;margin:0 auto;max-height:1.125rem;cursor:pointer" tabindex="1" zorvAttach:click,keydown></label>`;

  override init(props?: Props): void {
    super.init(props);
    const [off, on] = this.dic.vls ?? [];
    this.offValue = off?.v;
    this.onValue = on?.v;
  }

  override preBuildRendering(): boolean | void {
    const { value, offValue, onValue } = this;
    this.checked = isSame(value, onValue);
    this.grayed = !this.checked && !isSame(value, offValue);
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    if (this.showByDefault && this.openerStyle) this.placeInCell(this.openerStyle);
  }

  protected placeInCell({ iw, ih }: { iw: number; ih: number }): void {
    const { style, offsetWidth } = this.domNode!;
    const margin = Math.trunc((iw - offsetWidth) / 2);
    style.height = `${ih}px`;
    style.marginLeft = style.marginRight = margin > 0 ? `${margin}px` : "auto";
  }

  override focus(): void {
    this.domNode?.focus();
  }

  /** A box between the states gets checked, since people want to choose something with their tap. */
  override _onclick(_event?: DomEvent): void {
    const wasGrayed = this.grayed;
    if (wasGrayed) this.set("grayed", false);
    this.set("checked", wasGrayed || !this.checked);
  }

  _onkeydown(event: DomEvent): void {
    if (event.e.keyCode !== Enum_Keys.SPACE) return;
    event.preventDefault();
    CheckBoxDIC.prototype._onclick.call(this);
  }

  _oncheckedChange(): void {
    this.set("value", this.checked ? this.onValue : this.offValue);
  }
}

@scriptClass("zorvquib.android.inputControls.CheckBoxDIC")
export class MobileCheckBoxDIC extends mix(CheckBoxDIC, _TouchGestures, _HasTouchScroller, _HasPreviewButton) {
  onText = "ON";
  offText = "OFF";
  isSwitchStyle = false;
  maxOffsetX = 0;
  minHeight = 0;
  override allowTouchBubble = true;
  override cssDisplay = "inline-block";
  /** The part that slides, and its button. */
  declare slideNode?: HTMLElement;
  declare buttonNode?: HTMLElement;
  override markupString =
    `<label id="{@id}" class="zorvquib-Label zorvquib-CheckBoxDIC {@cssClass}" style="{@cssText};cursor:pointer;display:inline-block" tabindex="1" zorvAttach:click,keydown>` +
    `<div class="checkBox-android-wrapper"><div class="checkBox-android-scrollable">` +
    `<div class="off checkBox-androidMobile-button"></div><div class="checkBox-label-text"></div></div></div></label>`;
  override markupSlots = {
    slideNode: slot(".checkBox-android-scrollable"),
    buttonNode: slot(".checkBox-androidMobile-button"),
  };
  override markupMethods: MarkupMethods = {
    ...CheckBoxDIC.prototype.markupMethods,
    ontextChange(this: MobileCheckBoxDIC) {
      this.domNode!.querySelector(".checkBox-label-text")!.textContent = `${this.text ?? ""}`;
    },
  };

  override init(props?: Props): void {
    super.init(props);
    const dpi = pageDPI();
    this.isSwitchStyle = this.hasSwitchStyle();
    if (this.isSwitchStyle) this.leastWidth = "7em";
    this.minHeight = sizeFor(dpi, HEIGHTS)!;
    this.maxOffsetX = sizeFor(dpi, WAYS)!;
    css.addWidgetCssClass(this, this.isSwitchStyle ? "Android-tristate-mobile" : "Android-tristate");
  }

  protected hasSwitchStyle(): boolean {
    return this.dic.stl === 0;
  }

  override preBuildRendering(): boolean | void {
    const align = this.owner?.getFormats?.()?.["text-align"];
    const place = align === "center" ? "50% 50%" : align === "right" ? "100% 50%" : "";
    if (place && !this.cssText.includes("background-position")) this.cssText += `;background-position:${place}`;
    const result = super.preBuildRendering();
    if (this.isSwitchStyle) {
      const { fs, iw } = this.openerStyle ?? { fs: 0, iw: 0 };
      // In documents that are enlarged the switch is as large as the text around it.
      const way = Math.max(this.maxOffsetX, Math.round(fs * WAY_BY_TEXT));
      this.maxOffsetX = iw ? Math.min(way, Math.floor(iw / WIDTH_BY_WAY)) : way;
      this.minHeight = Math.max(this.minHeight, Math.round(this.maxOffsetX / 2));
      this.cssText = `--way:${this.maxOffsetX}px;${this.cssText}`;
    }
    return result;
  }

  protected override placeInCell({ ih }: { ih: number }): void {
    if (!this.isSwitchStyle) return;
    this.domNode!.style.height = `${Math.max(ih, this.minHeight)}px`;
    this.showState(this.checked);
  }

  private showState(isOn: boolean): void {
    const button = this.buttonNode;
    if (!button) return;
    button.textContent = isOn ? this.onText : this.offText;
    css.toggleClass(button, "on", isOn);
    css.toggleClass(button, "off", !isOn);
  }

  // Sliding

  private get canSlide(): boolean {
    return this.isSwitchStyle && this.enabled;
  }

  /** Where the sliding part rests. */
  private get restingPlace(): number {
    return this.checked ? 0 : this.maxOffsetX;
  }

  override initScroller(scroller: TouchScroller): void {
    if (!this.canSlide) return;
    scroller.attachEventListener("scrollMoved", this.id, ({ x }: any) => this.showState(x < this.maxOffsetX / 2));
  }

  override updateScrollerConfig(): ScrollerConfig {
    if (!this.canSlide) return this.scrollerConfig;
    return Object.assign(this.scrollerConfig, {
      scrollEl: this.slideNode,
      hScroll: true,
      vScroll: false,
      showIndicators: false,
      showScrollbars: false,
      bounces: false,
      offset: { x: { start: 0, end: this.maxOffsetX }, scrollPast: false },
      origin: { x: this.restingPlace, y: 0 },
    });
  }

  override touchSwipeEnd(touch: Touch): void {
    const { _scroller: scroller, maxOffsetX } = this;
    if (!this.canSlide || !scroller || !touch.gesture) {
      super.touchSwipeEnd(touch);
      return;
    }
    touch.evt.handled = true;
    const from = Math.min(Math.max(this.restingPlace - touch.delta.x, 0), maxOffsetX);
    const isOn = touch.isTakenAway ? this.checked : from < maxOffsetX / 2;
    const way = isOn ? from : maxOffsetX - from;
    scroller.scrollEnd({ ...touch, velocity: { x: 0, y: 0 } } as Touch);
    scroller.scrollTo(isOn ? 0 : maxOffsetX, 0, (way * SLIDE_TIME) / maxOffsetX);
    if (touch.isTakenAway) return;
    if (this.grayed) this.set("grayed", false);
    this.set("checked", isOn);
  }

  override _onclick(event?: DomEvent): void {
    // Fingers come as taps.
    if (event && isForMouse(event)) super._onclick(event);
  }

  override touchTap(_touch?: Touch): void {
    if (this.enabled) CheckBoxDIC.prototype._onclick.call(this);
  }

  override _oncheckedChange(): void {
    const { _scroller: scroller, restingPlace } = this;
    if (this.isSwitchStyle && scroller?.scrollEl && scroller.origin?.x !== restingPlace) {
      scroller.scrollTo(restingPlace, 0, SLIDE_TIME);
    }
    this.showState(this.checked);
    super._oncheckedChange();
  }

  override setDirtyFlag(node: Element, fallback?: Element): void {
    if (this.isSwitchStyle) css.addClass(this.domNode?.firstElementChild ?? fallback, "tx-active");
    else super.setDirtyFlag(node, fallback);
  }
}

/** Marks the row that it stands in, or all rows. */
@scriptClass("zorvquib.android.inputControls.MarkRowDIC")
export class MarkRowDIC extends MobileCheckBoxDIC {
  declare group?: DICGroup;
  markAll = false;

  protected override hasSwitchStyle(): boolean {
    return false;
  }

  override afterRender(): void {
    super.afterRender();
    this.domNode!.style.height = MARK_HEIGHT;
  }

  /** The box for all sets those of the rows, and each of them tells its own mark. */
  override _oncheckedChange(): void {
    if (!this.markAll) {
      super._oncheckedChange();
      return;
    }
    this.owner.markUnseen?.(this.checked ? this.onValue : this.offValue);
    const members: Record<number, Member> = this.group?.groupMembers ?? {};
    for (const key in members) {
      const box = this.group!.widgetsMap[key];
      if (!box || box === this) continue;
      box.set("grayed", false);
      box.set("checked", this.checked);
    }
  }
}
