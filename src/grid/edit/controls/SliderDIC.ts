/** Edits a value on a scale, or one of a list, with a slider. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { num } from "../../../core/locale/num";
import { string } from "../../../core/util/string";
import { MobileSlider } from "../../../ui/sliders/MobileSlider";
import { SliderBox } from "../../../ui/sliders/SliderBox";
import { stepIndex } from "../../../ui/sliders/scale";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl } from "./_IsInputControl";

/** The share of the cell that the label takes, in percent. */
const LABEL_SHARE = 40;

@scriptClass("zorvquib.android.inputControls.SliderBarDIC")
class SliderBar extends MobileSlider {
  /** The item under the thumb. */
  selectedIdx = 0;

  _onslidingValueChange(): void {
    if (!this.hasRendered) return;
    this.selectedIdx = stepIndex(Number(this.slidingValue), this.min, this.interval) || 0;
    this.parent.selectedIdxChanged(this.selectedIdx);
  }

  select(index: number): void {
    this.selectedIdx = index;
    this.value = this.slidingValue = this.min + index * this.interval;
  }
}

@scriptClass("zorvquib.android.inputControls.SliderDIC")
export class SliderDIC extends mix(SliderBox, _IsAndroidInputControl, _HasPreviewButton) {
  /** Not every step of the finger is an edit. */
  _isSliding = false;

  override init(props?: Props): void {
    const { dic } = props as { dic: SliderDIC["dic"] };
    const kind = Number(dic.ipt ?? 0);
    super.init({ ...props, sliderRef: { scriptClass: SliderBar.prototype.scriptClass }, isSequential: kind !== 1 });
    this.cssClass = this.showByDefault ? "zorvquib-SliderGroup" : "zorvquib-PopupSlider";
    this.items = this.getItems();
    const isListed = kind !== 0;
    this.min = isListed ? 1 : Number(dic.min ?? 0);
    this.max = isListed ? Math.max(this.items.length, 1) : Number(dic.max ?? 0);
    this.interval = isListed ? 1 : Number(dic.itv) || 1;
    Object.assign(this.sliderBar, { min: this.min, max: this.max, interval: this.interval });
  }

  override preBuildRendering(): boolean | void {
    this.valueText = string.decodeHtmlString(`${this.dv ?? ""}`);
    const result = super.preBuildRendering();
    if (this.showByDefault && this.openerStyle) {
      const { iw, ih } = this.openerStyle;
      const label = (iw * (this.dic.ldw ?? LABEL_SHARE)) / 100;
      this.valueCssText = `left:${-label}px;width:${label}px;`;
      this.cssText = `${this.cssText};width:${iw - label}px`;
      if (this.openerNode) this.alignSlider(this.openerNode, ih);
    }
    return result;
  }

  /** The item that holds the value; a value between two steps takes the one below. */
  protected override readValue(): number {
    const index = this.items!.findIndex(({ v }) => String(v) === String(this.value));
    const number = num.parseNumeric(this.value);
    this.unset = index < 0 && !(number >= Number(this.min) && number <= Number(this.max));
    if (index >= 0 || this.dic.ipt) return Math.max(index, 0);
    return this.unset ? 0 : stepIndex(number, Number(this.min), this.interval);
  }

  onpopupResized(): void {
    this.sliderBar.resize();
  }

  selectedIdxChanged(index: number): void {
    const item = this.items![index];
    if (!item) return;
    this.set("valueText", string.decodeHtmlString(`${item.n}`));
    // While the finger is on the thumb the value only shows.
    if (!this.sliderBar.isDragging) this.set("value", item.v);
  }

  override getDisplayValue(): any {
    const item = this.items!.find(({ v }) => String(v) === String(this.value));
    return item ? string.toMarkup(item.n) : this.value;
  }
}
