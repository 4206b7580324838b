/** List boxes whose items are radio buttons or check boxes with labels. */
import { type Class, defineMixin, mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { type BoxItemRenderer, InputItemRenderer } from "./itemRenderers";
import type { ListBase } from "./ListBase";
import { ListBox } from "./ListBox";
import { ListBoxHoriz } from "./ListBoxHoriz";

const _RendersInputItems = defineMixin(
  "zorvquib._RendersInputItems",
  <S extends Class<ListBase & { preclick?(event: DomEvent): boolean | void }>>(Super: S) =>
    class extends Super {
      /** "radio" or "checkbox". */
      inputType: string | null = null;
      /** The name that the inputs share, and the start of their ids; the widget's id by default. */
      htmlName: string | null = null;
      /** The item's member with the tooltip of its label. */
      itemTitleField?: string;
      labelCssText?: string;
      override itemRenderer: BoxItemRenderer | null = InputItemRenderer;

      override init(props?: Props): void {
        super.init(props);
        this.htmlName ??= this.id;
      }

      /** The input has changed already. A click on a label comes again as a click on its input. */
      override preclick(event: DomEvent): boolean | void {
        const input = event.getTarget();
        if (input.tagName !== "INPUT") return;
        const index = Number.parseInt(input.value, 10);
        if (this.inputType?.toLowerCase() === "radio") this.singleSelect(index);
        else if (input.checked) this.addSelect(index);
        else this.removeSelect(index);
      }
    },
);

@scriptClass("zorvquib._InputList")
export class _InputList extends mix(ListBox, _RendersInputItems) {}

@scriptClass("zorvquib._InputListHoriz")
export class _InputListHoriz extends mix(ListBoxHoriz, _RendersInputItems) {}

@scriptClass("zorvquib.RadioList")
export class RadioList extends _InputList {
  override inputType = "radio";
  override cssClass = "zorvquib-RadioList";
  override itemCssClass = "zorvquib-RadioList-item";
  /** Also those of the rows that are still to be rendered. */
  disablesInputs = true;

  _onenabledChange({ value }: ObjEvent): boolean | void {
    for (const input of this.domNode?.querySelectorAll("input") ?? []) input.disabled = !value;
  }
}

@scriptClass("zorvquib.RadioListHoriz")
export class RadioListHoriz extends _InputListHoriz {
  override inputType = "radio";
  override cssClass = "zorvquib-RadioListHoriz";
  override itemCssClass = "zorvquib-RadioListHoriz-item";
}

@scriptClass("zorvquib.CheckList")
export class CheckList extends _InputList {
  override inputType = "checkbox";
  override cssClass = "zorvquib-CheckList";
  override itemCssClass = "zorvquib-CheckList-item";
}

@scriptClass("zorvquib.CheckListHoriz")
export class CheckListHoriz extends _InputListHoriz {
  override inputType = "checkbox";
  override cssClass = "zorvquib-CheckListHoriz";
  override itemCssClass = "zorvquib-CheckListHoriz-item";
}
