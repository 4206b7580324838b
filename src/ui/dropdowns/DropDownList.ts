/** A choice that the browser draws, with a text before it. Its first option may stand for no choice yet. */
import { scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { toAttribute } from "../lists/_IsList";

const UNSET = "-1";

interface OptionProps {
  value: string;
  /** Encoded, as is the value. */
  name: string;
  cls: string;
  selected: string;
}
const OPTION = `<option value="{@value}" class="{@cls}"{@selected}>{@name}</option>`;

@scriptClass("zorvquib.DropDownList")
export class DropDownList extends Widget {
  options: any[] = null!;
  optionValueField = "v";
  optionNameField = "n";
  idx = -1;
  value: any = "";
  /** What the user has chosen. */
  selected: any = null;
  /** The first option is no choice and goes with the first one. */
  unset = false;
  title = "";
  selectCssClass = "";
  override cssDisplay = "inline";
  selectNode!: HTMLSelectElement;
  override markupString =
    `<span id="{@id}" class="zorvquib-DropDownList {@cssClass}">{@en@title}<select id="{@id}_select"` +
    ` class="zorvquib-DropDownList-select {@selectCssClass}" style="{@cssText}" title="{@tooltip}" zorvAttach:change>` +
    `</select><span class="strikeoutContainer"></span></span>`;
  override markupSlots = {
    selectNode: slot("select"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange(this: DropDownList) {
      this.selectNode.disabled = !this.enabled;
      css.toggleClass(this.domNode, "disabled", !this.enabled);
    },
    onidxChange(this: DropDownList) {
      this.selectNode.selectedIndex = this.idx;
    },
    onwidthChange(this: DropDownList) {
      const width = Number.parseInt(this.width ?? "", 10);
      if (width >= 0) this.selectNode.style.width = `${width}px`;
    },
  };

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.options ??= [];
  }

  override preBuildRendering(): boolean | void {
    if (this.unset) this.idx = 0;
    const option = this.options[this.idx];
    if (option) this.selected = this.value = `${option[this.optionValueField]}`;
    return super.preBuildRendering();
  }

  override paint(): void {
    this.selectNode.innerHTML = this.options.map((option, index) => this.optionRenderer(option, index)).join("");
    super.paint();
  }

  optionRenderer(option: any, index: number): string {
    return string.apply(OPTION, this.getOptionProps(option, index));
  }

  getOptionProps(option: any, index: number): OptionProps {
    const isSelected = index === this.idx;
    return {
      value: toAttribute(option[this.optionValueField]),
      name: string.toMarkup(option[this.optionNameField]),
      cls: isSelected ? "selected" : "",
      selected: isSelected ? " selected" : "",
    };
  }

  _onchange(_event: DomEvent): void {
    this.set("selected", this.selectNode.value);
  }

  _onselectedChange(): void {
    if (this.hasRendered) this.set("value", this.selected);
  }

  _onvalueChange(): void {
    if (!this.hasRendered) return;
    const { options } = this.selectNode;
    let index = [...options].findIndex((option) => option.value === `${this.value}`);
    if (this.value !== "") for (const option of options) css.toggleClass(option, "selected", option.index === index);
    if (this.unset && index > 0) {
      if (options[0]!.value === UNSET) {
        options[0]!.remove();
        index--;
      }
      this.unset = false;
    }
    this.set("idx", index);
  }
}
