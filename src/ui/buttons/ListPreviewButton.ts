/** A preview of a value that is chosen from a list. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { ChoiceList } from "../pulldowns/ChoiceList";
import { PreviewButton } from "./PreviewButton";

@scriptClass("zorvquib.ui.editors.controls.ListPreviewButton")
export class ListPreviewButton extends PreviewButton {
  items: any[] | null = null;
  /** The items' member that holds their value. */
  itemValueField = "n";
  selectedValue: any = "";
  list!: ChoiceList;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.children = [...(this.children ?? []), { ...this.getListCfg(), alias: "list", slot: "widgetHostNode" }];
  }

  getListCfg(): Props {
    return configure(
      ChoiceList,
      {
        cssClass: "ctrl-popup-list",
        onpick(index) {
          this.parent.set("selectedValue", this.items[index][this.parent.itemValueField]);
          this.closePopup();
        },
      },
      // The list is as large as its items need.
      { setDimensions: () => false },
    );
  }

  override getPopupWidget(): ChoiceList {
    return this.list;
  }

  override afterRender(): void {
    super.afterRender();
    this._onitemsChange();
    this._onselectedValueChange();
  }

  _onitemsChange(): void {
    const { items } = this;
    if (items) this.list.follow((list) => list.set("items", items));
  }

  /** A value that no item has leaves the selection of the list as it is. */
  _onselectedValueChange(): void {
    const chosen = this.list.items.filter((item) => item[this.itemValueField] === this.selectedValue);
    if (chosen.length) this.list.follow((list) => list.selectItems(chosen, true));
    if (this.hasRendered) this.updatePreview();
  }
}
