/** Edits a value on a scale, or one of a list, with a slider. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { num } from "../../../core/locale/num";
import { string } from "../../../core/util/string";
import { MobileSlider } from "../../../ui/sliders/MobileSlider";
import { SliderBox } from "../../../ui/sliders/SliderBox";
import { stepIndex } from "../../../ui/sliders/scale";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl, type ControlItem, isRange, isSame, rangeItem, textInRange } from "./_IsInputControl";

/** The share of the cell that the label takes, in percent. */
const LABEL_SHARE = 40;

@scriptClass("zorvquib.android.inputControls.SliderBarDIC")
class SliderBar extends MobileSlider {
  /** The item under the thumb. */
  selectedIdx = 0;

  _onslidingValueChange(): void {
    this.choose(this.slidingValue);
    // A finger that was taken away has left the value, which may be none or lie between two steps.
    if (this.isDragging && this.slidingValue === this.value) this.parent.set("valueText", this.parent.ownText);
  }

  /** The finger has left the thumb: from now on the value holds. */
  _onvalueChange(): void {
    this.choose(this.value);
  }

  private choose(value: number | string): void {
    if (!this.hasRendered) return;
    this.selectedIdx = stepIndex(Number(value), this.min, this.interval) || 0;
    this.parent.selectedIdxChanged(this.selectedIdx);
  }

  select(index: number): void {
    this.selectedIdx = index;
    this.value = this.slidingValue = this.min + index * this.interval;
  }
}

@scriptClass("zorvquib.android.inputControls.SliderDIC")
export class SliderDIC extends mix(SliderBox, _IsAndroidInputControl, _HasPreviewButton) {
  override shouldPropagateEnabled = true;
  override leastWidth = "12em";

  override init(props?: Props): void {
    const { dic } = props as { dic: SliderDIC["dic"] };
    const isSequential = isRange(dic);
    super.init({ ...props, sliderRef: { scriptClass: SliderBar.prototype.scriptClass }, isSequential });
    this.cssClass = this.showByDefault ? "zorvquib-SliderGroup" : "zorvquib-PopupSlider";
    // A scale may have any number of steps.
    this.items = isSequential ? [] : this.getItems();
    this.min = isSequential ? Number(dic.min ?? 0) : 1;
    this.max = isSequential ? Number(dic.max ?? 0) : Math.max(this.items.length, 1);
    this.interval = (isSequential && Number(dic.itv)) || 1;
    Object.assign(this.sliderBar, { min: this.min, max: this.max, interval: this.interval });
  }

  override preBuildRendering(): boolean | void {
    this.valueText = this.ownText;
    const result = super.preBuildRendering();
    if (this.showByDefault && this.openerStyle) {
      const { iw, ih } = this.openerStyle;
      const label = (iw * (this.dic.ldw ?? LABEL_SHARE)) / 100;
      this.valueCssText = `--label:${label}px;left:${-label}px;width:${label}px;`;
      this.cssText = `${this.cssText};width:${iw - label}px`;
      if (this.openerNode) this.alignSlider(this.openerNode, ih);
    }
    return result;
  }

  get ownText(): string {
    return string.decodeHtmlString(`${this.dv ?? ""}`);
  }

  /** Raw numbers have a point, whatever the locale's form is. */
  private get number(): number {
    const raw = Number.parseFloat(this.value);
    return Number(this.value) === raw ? raw : num.parseNumeric(this.value);
  }

  /** The step or item of the value; a value between two steps takes the one below. */
  protected override readValue(): number {
    const { number, value, isSequential, interval, items } = this;
    const [min, max] = [Number(this.min), Number(this.max)];
    const index = isSequential ? stepIndex(number, min, interval) : items!.findIndex(({ v }) => isSame(v, value));
    this.unset = isSequential ? !(number >= min && number <= max) : index < 0;
    return this.unset ? 0 : index;
  }

  private itemAt(index: number): ControlItem | undefined {
    return this.isSequential ? rangeItem({ ...this.dic, itv: this.interval }, index) : this.items![index];
  }

  onpopupResized(): void {
    this.sliderBar.resize();
  }

  selectedIdxChanged(index: number): void {
    const item = this.itemAt(index);
    if (!item) return;
    this.set("valueText", string.decodeHtmlString(`${item.n}`));
    // While the finger is on the thumb the value only shows.
    if (!this.sliderBar.isDragging) this.set("value", item.v);
  }

  override getDisplayValue(): any {
    const { isSequential, number, value, dic } = this;
    if (isSequential) return Number.isNaN(number) ? value : textInRange(dic, number);
    const item = this.items!.find(({ v }) => isSame(v, value));
    return item ? string.toMarkup(item.n) : value;
  }
}
