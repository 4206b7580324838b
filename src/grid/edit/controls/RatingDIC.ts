/** Edits a value on a scale of stars, or with the steps of a scale of opinions. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { string } from "../../../core/util/string";
import { TableLayoutList } from "../../../ui/lists/TableLayoutList";
import type { DomEvent } from "../../../widgets/_HasMarkup";
import { css } from "../../../widgets/css";
import { _TapsClick } from "../../../widgets/mixins/_TapsClick";
import { _TouchGestures, type Touch } from "../../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../../widgets/touch/mouseEvents";
import { _IsInputControl, isSame } from "./_IsInputControl";
import { _IsTableLayoutListDIC } from "./_IsTableLayoutListDIC";

/** Pixels of the pictures that the style sheet takes the items from. */
const STARS = [42, 41] as const;
const STEPS = [100, 500] as const;

@scriptClass("zorvquib.RatingDIC")
export class RatingDIC extends mix(TableLayoutList, _IsInputControl, _IsTableLayoutListDIC) {
  override styleCssClass = "rate";
  starCount = 0;
  /** The item up to which the stars shine. */
  lastIdx = -1;
  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase {@cssClass}" style="{@cssText}" zorvAttach:click,mouseover,mouseout>` +
    `<div class="{@icnCss}" style="{@icnCssText}"></div></div>`;

  override init(props?: Props): void {
    super.init(props);
    this.items = this.getItems();
    this.starCount = this.items.length;
    this.leastWidth = `${2 * this.starCount}em`;
    css.addWidgetCssClass(this, this.dic.stl === 1 ? "stars_dots" : "default");
  }

  override afterRender(): void {
    super.afterRender();
    this.lastIdx = -1;
    this.showValue();
    this.zoomStyle(this.zoomFactor, this.itemNodes, ...STARS);
  }

  protected indexOfValue(): number {
    return this.items.findIndex(({ v }) => isSame(v, this.value));
  }

  protected showValue(): void {
    this.setRating(this.indexOfValue());
  }

  /** Lets the stars shine up to that one. */
  setRating(index: number): void {
    if (index === this.lastIdx) return;
    this.lastIdx = index;
    const nodes = this.itemNodes;
    for (const [at, node] of nodes.entries()) css.toggleClass(node, "less_equal", at <= index);
    this.zoomBackground(this.zoomFactor, nodes);
  }

  override _onvalueChange(event?: any): void {
    super._onvalueChange(event);
    if (this.hasRendered) this.showValue();
  }

  _onmouseover(event: DomEvent): void {
    const index = this.indexAt(event.getTarget());
    if (isForMouse(event) && index >= 0) this.setRating(index);
  }

  _onmouseout(event: DomEvent): void {
    if (isForMouse(event)) this.showValue();
  }

  protected indexAt(node: Element | null): number {
    return Number(node?.closest("[idx]")?.getAttribute("idx") ?? -1);
  }
}

@scriptClass("zorvquib.android.inputControls.RatingDIC")
export class MobileRatingDIC extends mix(RatingDIC, _TouchGestures) {
  /** The value under the finger. */
  ratingSelectedValue: any;

  override _onclick(event: DomEvent): boolean | void {
    // Fingers come as taps.
    return isForMouse(event) ? super._onclick(event) : undefined;
  }

  private rateAt(node: Element | null): void {
    const index = this.enabled && this.domNode!.contains(node) ? this.indexAt(node) : -1;
    if (index < 0) return;
    this.setRating(index);
    this.ratingSelectedValue = this.items[index]!.v;
  }

  private take(): void {
    const { ratingSelectedValue: value } = this;
    this.ratingSelectedValue = undefined;
    if (value === undefined) return;
    this.setSelectedItems([{ v: value }]);
    this.set("value", value);
  }

  override touchTap({ target }: Touch): void {
    this.rateAt(target as Element);
    this.take();
  }

  /** Up and down, the finger scrolls. */
  override touchSwipeBegin(touch: Touch): any {
    return touch.isVertical || !this.enabled ? this.bubbleTouchEvent(touch) : true;
  }

  override touchSwipeMove({ clientX, clientY }: Touch): void {
    this.rateAt(document.elementFromPoint(clientX, clientY));
  }

  /** Moves are told now and then only: a quick finger may have gone on since, also past the last star. */
  override touchSwipeEnd({ isTakenAway, clientX, clientY }: Touch): void {
    const { left, right } = this.itemsNode!.getBoundingClientRect();
    this.rateAt(document.elementFromPoint(Math.min(Math.max(clientX, left + 1), right - 1), clientY));
    if (isTakenAway) this.ratingSelectedValue = undefined;
    this.take();
    this.showValue();
  }

  override setDirtyFlag(_node: Element | null, fallback: Element): void {
    css.addClass(this.itemsNode ?? fallback, "tx-active");
  }
}

@scriptClass("zorvquib.LikertScaleDIC")
export class LikertScaleDIC extends mix(TableLayoutList, _IsInputControl, _IsTableLayoutListDIC) {
  override styleCssClass = "scale";

  override init(props?: Props): void {
    super.init(props);
    this.items = this.getItems();
    this.titleItems = this.items.map(({ n }) => n);
    this.leastWidth = `${3 * this.items.length}em`;
  }

  override afterRender(): void {
    super.afterRender();
    if (!this.owner?.model) return;
    const factor = this.zoomFactor;
    const titles = [...this.domNode!.querySelectorAll<HTMLElement>(".item_title")];
    const width = titles[0] && Number.parseFloat(getComputedStyle(titles[0]).width) * factor;
    if (width) for (const title of titles) title.style.width = `${width}px`;
    for (const wrapper of this.domNode!.querySelectorAll<HTMLElement>(".item_wrapper")) wrapper.style.margin = "0 auto";
    this.zoomStyle(factor, this.itemNodes, ...STEPS);
  }

  override getLeftEndTitle(index: number): string {
    return index < 0 ? "" : (this.dic.mint ?? "");
  }

  override getRightEndTitle(index: number): string {
    return index < 0 ? "" : (this.dic.maxt ?? "");
  }

  override _onvalueChange(event?: any): void {
    super._onvalueChange(event);
    if (this.hasRendered) this.zoomBackground(this.zoomFactor, this.itemNodes);
  }

  override getDisplayValue(): any {
    const [selected] = this.getSelectedItems();
    return selected ? string.toMarkup(selected.n) : this.dv;
  }
}

@scriptClass("zorvquib.android.inputControls.LikertScaleDIC")
export class MobileLikertScaleDIC extends mix(LikertScaleDIC, _TapsClick) {
  /** Texts below the scale, which has no room at its ends. */
  lowestLabel = "";
  hightestLabel = "";
  lowestLabelClass = "lowest";
  hightestLabelClass = "highest";
  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase {@cssClass}" style="{@cssText}" zorvAttach:click>` +
    `<div class="{@icnCss}" style="{@icnCssText}"></div>` +
    `<div class="label {@lowestLabelClass}"></div><div class="label {@hightestLabelClass}"></div></div>`;

  override init(props?: Props): void {
    super.init(props);
    const { mint, maxt } = this.dic;
    const label = (item: any, text?: string) => (text && item ? `${item.n}: ${text}` : "");
    this.lowestLabel = label(this.items[0], mint);
    this.hightestLabel = label(this.items.at(-1), maxt);
    if (!this.lowestLabel) this.lowestLabelClass += " hidden";
    if (!this.hightestLabel) this.hightestLabelClass += " hidden";
  }

  override afterRender(): void {
    const [lowest, highest] = this.domNode!.querySelectorAll(":scope > .label");
    lowest!.textContent = this.lowestLabel;
    highest!.textContent = this.hightestLabel;
    super.afterRender();
  }

  override getLeftEndTitle(): string {
    return "";
  }

  override getRightEndTitle(): string {
    return "";
  }

  override setDirtyFlag(_node: Element | null, fallback: Element): void {
    css.addClass(this.itemsNode ?? fallback, "tx-active");
  }
}
