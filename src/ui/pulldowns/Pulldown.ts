/** Shows the chosen item, and opens a list to choose another one. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { emptyFn } from "../../core/root";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { listenFor } from "../../widgets/popup/pageListener";
import type { Indices } from "../lists/_ListSelections";
import { _IsPulldown } from "./_IsPulldown";
import { ChoiceList } from "./ChoiceList";
import { PopupButton } from "./PopupButton";

type OnChange = (newItem: any, oldItem: any) => void;

@scriptClass("zorvquib.ui.Pulldown")
export class Pulldown extends mix(PopupButton, _IsPulldown) {
  selectedIndex?: number | null;
  /** The same as a map, which selectors count. */
  selectedIndices: Indices = {};
  /** The button shows the item's name as markup. */
  allowHTML = true;
  list!: ChoiceList;
  _stopWheel?: () => void;
  /** It has been rendered before. */
  _wasShown = false;
  /** Runs after each choice, also of the same item and by code, and when the first rendering shows the choice. */
  onitemSelected(_item: any, _index: number): void {}
  onSelectedItemChange(_newItem: any, _oldItem: any): void {}

  /** A pulldown, or with `asConfig` the configuration of one. */
  static newPulldown(
    items: any[],
    onChange?: OnChange | null,
    selectedIndex?: number | null,
    config: Props = {},
    asConfig = false,
  ): any {
    config.items = items;
    const onSelectedItemChange = onChange ?? emptyFn;
    if (asConfig) {
      const scriptClass = Pulldown.prototype.scriptClass;
      return Object.assign(config, { scriptClass, selectedIndex: selectedIndex ?? 0, onSelectedItemChange });
    }
    const pulldown = new Pulldown(config);
    if (selectedIndex != null) pulldown.set("selectedIndex", selectedIndex);
    pulldown.onSelectedItemChange = onSelectedItemChange;
    return pulldown;
  }

  override postApplyProperties(): void {
    super.postApplyProperties();
    this.children = [{ ...this.getPopupListConfig(), alias: "list", items: this.items }];
  }

  getPopupListConfig(): Props {
    return configure(ChoiceList, {
      cssClass: "ctrl-popup-list",
      renderOnScroll: true,
      getItemProps(item, index) {
        return this.parent.styleItem(ChoiceList.prototype.getItemProps.call(this, item, index));
      },
      onpick(index) {
        this.parent.choose(index);
      },
    });
  }

  override getPopupWidget(): ChoiceList {
    return this.list;
  }

  override getPopupList(): ChoiceList {
    return this.list;
  }

  getSelectedItem(): any {
    return this.items[this.selectedIndex ?? -1];
  }

  /** Nothing happens when no item has the value. */
  selectItemByField(field: string, value: unknown): void {
    const index = array.find(this.items, field, value);
    if (index >= 0) this.set("selectedIndex", index);
  }

  getPulldownTextInnerHTML({ n }: { n?: string }): string {
    return this.allowHTML ? (n ?? "") : string.toMarkup(n);
  }

  override afterRender(): void {
    super.afterRender();
    // Told once: who renders the pulldown anew knows what is chosen.
    const isFirst = !this._wasShown;
    this._wasShown = true;
    this.showChoice();
    const item = this.getSelectedItem();
    if (isFirst && item) this.onitemSelected(item, this.selectedIndex!);
  }

  override unrender(keepDom?: boolean): void {
    this._stopWheel?.();
    super.unrender(keepDom);
  }

  override _set_items(name: string, items: any[] | null): boolean {
    if (!super._set_items(name, items)) return false;
    this.selectedIndex = undefined;
    this.selectedIndices = {};
    this.showChoice();
    return true;
  }

  /** Refuses what can't be an index. */
  _set_selectedIndex(_name: string, index: any): boolean {
    if (typeof index !== "number" || !(index >= 0)) return false;
    this.selectedIndex = index;
    this.selectedIndices = { [index]: true };
    if (!this.hasRendered) return true;
    this.showChoice();
    const item = this.getSelectedItem();
    if (item) this.onitemSelected(item, index);
    return true;
  }

  _onselectedIndexChange({ value, valueWas }: ObjEvent): boolean | void {
    if (value !== valueWas) this.onSelectedItemChange(this.items[value], this.items[valueWas]);
  }

  /** An item of the list was picked. */
  choose(index: number): void {
    this.set("selectedIndex", index);
    this.list.closePopup();
  }

  /** A list without items doesn't open. */
  override togglePopup(event?: DomEvent): void {
    if (this.items.length || this.isPopupOpen()) super.togglePopup(event);
  }

  _onPopupWidgetOpened(): void {
    this.scrollToChoice();
    // The page would scroll away under the open list.
    this._stopWheel = listenFor(this, document, "wheel", ({ target }) => {
      if (!this.list.domNode?.contains(target)) this.list.closePopup();
    });
  }

  _onPopupWidgetClosed(): void {
    this._stopWheel?.();
  }

  /** Brings the button and the list in line with the choice. */
  showChoice(): void {
    this.selectInList(this.selectedIndex ?? -1);
    const { selectedNode } = this;
    if (!selectedNode) return;
    const item = this.getSelectedItem();
    selectedNode.innerHTML = item ? this.getPulldownTextInnerHTML(item) : this.getValueMarkup();
    selectedNode.title = item ? (item.title ?? "") : this.title;
  }

  selectInList(index: number): void {
    this.list.follow((list) => list.set("selectedIndex", list.items[index] ? index : -1));
  }

  private scrollToChoice(): void {
    const { scrollNode, selectedIndex } = this.list;
    if (this.list.renderTo(selectedIndex)) this.list.updateScrollbars();
    const item = this.list._getItemNode(selectedIndex);
    if (!item || !scrollNode) return;
    const isBelow = item.offsetTop + item.offsetHeight > scrollNode.clientHeight;
    scrollNode.scrollTop = isBelow ? item.offsetTop - (scrollNode.clientHeight - item.offsetHeight) / 2 : 0;
  }
}
