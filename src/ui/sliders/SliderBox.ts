/** A slider between its two ends, beside a label with the value. The value decides which item the slider begins on. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { num } from "../../core/locale/num";
import type { ObjEvent } from "../../core/Obj";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { countLetters } from "../../widgets/cutOff";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { Slider } from "./Slider";
import { stepIndex } from "./scale";

type Alignment = "top" | "middle" | "bottom";

/** The slider of a box that brings none of its own: a choice of it becomes the box's value. */
const newSliderRef = (): Props =>
  configure(
    Slider,
    {
      isHoriz: true,
      onchange() {
        if (!this.hasRendered) return;
        const box: SliderBox = this.parent;
        const name = this.items[this.selectedIndex]?.n;
        if (box.unset) {
          box.unset = false;
          css.removeClass(this.domNode, "unset");
        }
        box.set("valueText", name);
        box.set("value", name);
      },
    },
    {
      ontitleChange(this: Slider, { value }: ObjEvent) {
        if (this.domNode) this.domNode.title = value ?? "";
      },
    },
  );

@scriptClass("zorvquib.SliderBox")
export class SliderBox extends Container {
  /** Numbers may be texts in the locale's form. */
  value: any;
  valueLabel?: string;
  valueText: any = "";
  /** The ends of the scale. */
  min: number | string = "";
  max: number | string = "";
  /** The size of a step on a sequential scale. */
  interval = 0;
  /** The value is a number on the scale; otherwise it is looked up among the items. */
  isSequential = false;
  declare items?: any[];
  /** The value doesn't fit the slider. */
  unset = false;
  /** The configuration of the slider. */
  sliderRef?: Props;
  sliderBar!: any;
  override cssClass = "zorvquib-SliderGroup";
  tabIndex = -1;
  valueCssText = "";
  sliderCssText = "";
  override defaultChildSlot = "sliderNode";
  valuePart!: HTMLElement;
  sliderPart!: HTMLElement;
  sliderNode!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="{@cssClass}" style="{@cssText}" tabindex="{@tabIndex}">` +
    `<div class="valuePart" style="{@valueCssText}"><span class="valueLabel">{@en@valueLabel}</span><span class="valueText"></span></div>` +
    `<div class="sliderPart" style="{@sliderCssText}"><table cellspacing="0" cellpadding="0"><tbody><tr>` +
    `<td class="minText"></td><td class="sliderWrapper"></td><td class="maxText"></td></tr></tbody></table></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    valuePart: slot(0),
    sliderPart: slot(-1),
    sliderNode: slot(".sliderWrapper"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Container.enabledMarkupMethod,
    onminChange(this: SliderBox) {
      this.domNode!.querySelector(".minText")!.textContent = num.toLocaleString(this.min);
    },
    onmaxChange(this: SliderBox) {
      this.domNode!.querySelector(".maxText")!.textContent = num.toLocaleString(this.max);
    },
    onvalueTextChange(this: SliderBox) {
      const [node, text] = [this.valuePart.lastElementChild as HTMLElement, `${this.valueText ?? ""}`];
      node.textContent = text;
      countLetters(node, text);
    },
    onunsetChange(this: SliderBox) {
      css.toggleClass(this.sliderBar?.domNode, "unset", this.unset);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    this.valueLabel ??= desc(4104, "Value:");
    this.addChildren([{ ...(this.sliderRef ?? newSliderRef()), alias: "sliderBar" }]);
  }

  override preBuildRendering(): boolean | void {
    const index = this.readValue();
    this.sliderBar.set("items", this.items ?? []);
    this.sliderBar.select?.(index || 0, true);
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    if (this.unset) css.addClass(this.sliderBar.domNode, "unset");
  }

  /** The item that the value stands for; notes whether it fits. */
  protected readValue(): number {
    const number = num.parseNumeric(this.value);
    if (this.isSequential) {
      const [min, max] = [Number(this.min), Number(this.max)];
      this.unset = !(number >= min && number <= max);
      return stepIndex(Math.max(min, Math.min(max, number)), min, this.interval);
    }
    const index = (this.items ?? []).findIndex(({ v }) => String(v) === String(number));
    this.unset = index < 0;
    return Math.max(index, 0);
  }

  /** Stands at the top, in the middle or at the bottom of a room of that height, as the node's own style has it. */
  alignSlider(node: HTMLElement, height: number): void {
    const given = getComputedStyle(node).verticalAlign as Alignment;
    const parts =
      given === "middle"
        ? [{ height: "100%", "line-height": `${height}px` }, { height: "100%" }]
        : Array(2).fill(given === "bottom" ? { bottom: "0" } : { top: "0" });
    const [valueStyle, sliderStyle] = parts as [object, object];
    if (this.hasRendered) {
      Object.assign(this.valuePart.style, valueStyle);
      Object.assign(this.sliderPart.style, sliderStyle);
    } else {
      this.valueCssText = css.getCssTextFromObj(valueStyle as any) + this.valueCssText;
      this.sliderCssText = css.getCssTextFromObj(sliderStyle as any) + this.sliderCssText;
    }
  }
}
