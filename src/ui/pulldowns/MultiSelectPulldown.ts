/** Shows the names of the chosen items, and opens a list with check marks to change them. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import { css } from "../../widgets/css";
import type { Indices } from "../lists/_ListSelections";
import type { WebCheckList } from "../lists/WebCheckList";
import { _IsPulldown } from "./_IsPulldown";
import { PopupButton } from "./PopupButton";
import { PulldownCheckList } from "./PulldownCheckList";

@scriptClass("zorvquib.ui.MultiSelectPulldown")
export class MultiSelectPulldown extends mix(PopupButton, _IsPulldown) {
  override isHostedWithin = false;
  override hostedCSSClass = "multi";
  selectedIndices: Indices = null!;
  /** The items that stand for all and for none; -1 without. */
  allIdx = -1;
  noneIdx = -1;
  popupWidget!: PulldownCheckList;
  /** The user has made a choice. */
  onchange(): void {}

  override postApplyProperties(): void {
    super.postApplyProperties();
    this.children = [configure(PulldownCheckList, { alias: "popupWidget" })];
  }

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "multi");
  }

  /** Whoever renders the pulldown anew may have changed the choice before. */
  override preBuildRendering(): boolean | void {
    if (this.selectedIndices) this.set("selectedIndices", this.selectedIndices);
    return super.preBuildRendering();
  }

  override getPopupWidget(): PulldownCheckList {
    return this.popupWidget;
  }

  override getPopupList(): WebCheckList {
    return this.popupWidget.list;
  }

  /** The names are data. */
  override getValueMarkup(): string {
    return string.toMarkup(this.value);
  }

  select(indices: number | readonly number[]): void {
    this.getPopupList().select(indices);
  }

  /** Takes the ticks of the list as the choice. */
  submitSelections(): void {
    this.set("selectedIndices", this.getPopupList().selectedIndices);
    this.onchange();
  }

  override _set_items(name: string, items: any[] | null): boolean {
    if (!super._set_items(name, items)) return false;
    if (this.selectedIndices) this.set("selectedIndices", {});
    return true;
  }

  _set_selectedIndices(_name: string, indices?: Indices | null): boolean {
    this.selectedIndices = { ...(indices ?? this.selectedIndices ?? { 0: true }) };
    const list = this.getPopupList();
    list.allIdx = this.allIdx;
    list.set("selectedIndices", { ...this.selectedIndices });
    this.set("value", this.namesOf(this.selectedIndices));
    return true;
  }

  private namesOf(indices: Indices): string {
    const { items, allIdx, noneIdx } = this;
    const chosen = indices[allIdx] ? [items[allIdx]] : items.filter((_, index) => indices[index] && index !== noneIdx);
    return (chosen.length ? chosen : items.slice(noneIdx, noneIdx + 1)).map(({ n }) => n).join(", ");
  }
}
