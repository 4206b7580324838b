/** Shows the chosen option of a touch page. A tap opens a dialog with all options. */
import { configure, mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { array } from "../../core/util/array";
import { page } from "../../host/page";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { Widget } from "../../widgets/Widget";
import { indexOf, type SelectionEvent } from "../lists/_ListSelections";
import { MobileCheckList } from "../lists/MobileCheckList";

interface Option {
  /** Value and name. A first option of the value "-1" stands for no choice; it goes with the first choice. */
  v: unknown;
  n: string;
  [member: string]: any;
}
const UNSET = "-1";

@scriptClass("zorvquib.android.DropDownList")
export class MobileDropDownList extends mix(Widget, _TouchGestures) {
  options: Option[] = null!;
  idx = 0;
  value: any = "";
  /** The dialog's title. */
  name = "";
  override markupString =
    `<div id="{@id}" class="zorvquib-AndroidDropDownList {@cssClass}" style="{@cssText}"><div></div></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onvalueChange(this: MobileDropDownList) {
      this.domNode!.firstChild!.textContent = this.optionOf(this.value)?.n ?? "";
    },
  };

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.options ??= [];
  }

  override preBuildRendering(): boolean | void {
    const option = this.options[this.idx];
    if (option) this.value = option.v;
    return super.preBuildRendering();
  }

  singleSelectByField(value: unknown): void {
    this.set("value", value);
  }

  override touchTap(): void {
    if (this.enabled === false) return;
    const { idx, name: title, options } = this;
    const choose = (index: number) => this.set("idx", index);
    const list = {
      title,
      children: [
        configure(
          MobileCheckList,
          {
            items: options,
            multiSelect: false,
            // The current option too is a choice, which closes the dialog.
            selectionPolicy: "reselect",
            selectedIndex: idx,
            postselectionChange({ added }: SelectionEvent) {
              if (!added?.length) return;
              page.zorvApp.closeDialog();
              choose(indexOf(added[0]!));
            },
          },
          { isElastic: true },
        ),
      ],
      buttons: [{ scriptClass: "zorvquib.android.ui.Button", text: desc(221, "Cancel") }],
      autoClose: true,
      fadeOnClose: false,
      cssClass: "dropDownList",
      onClose: () => css.removeClass(this.domNode, "down"),
    };
    const native = {
      isNative: true,
      scriptClass: "zorvquib.android.nativedialog.ListDialog",
      onSelectionChange(this: { close(): void }, index: number) {
        choose(index);
        this.close();
      },
    };
    css.addClass(this.domNode, "down");
    page.zorvApp.showDialog(page.zorvApp.useBinaryFormat ? { ...list, ...native } : list);
  }

  _onidxChange(): void {
    const option = this.options[this.idx];
    if (option) this.set("value", option.v);
  }

  _onvalueChange(): void {
    const { options, value } = this;
    const index = array.find(options, "v", value);
    if (index < 0) return;
    this.idx = index;
    if (String(value) === UNSET || String(options[0]!.v) !== UNSET) return;
    this.options = options.slice(1);
    this.idx--;
  }

  private optionOf(value: unknown): Option | undefined {
    return this.options[array.find(this.options, "v", value)];
  }
}
