/** A list that the browser draws: a selection element with the items as its options. */

import { scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { toAttribute } from "./_IsList";
import type { SelectionChange, SelectionEvent } from "./_ListSelections";
import { type ItemRenderer, ListBase } from "./ListBase";

const optionRenderer: ItemRenderer = {
  render(item, index, list) {
    const value = toAttribute(list.getItemValue ? list.getItemValue(item, index) : item[list.itemIdField]);
    const name = list.getItemName ? list.getItemName(item, index) : item[list.itemDisplayField];
    const state = list.selectedIndices[index] ? ` selected="true"` : "";
    const title = list.showItemTooltip ? ` title="${toAttribute(name)}"` : "";
    return `<option class="${list.itemCssClass}" value="${value}"${state}${title}>${toAttribute(name)}</option>`;
  },
  select(node) {
    (node as HTMLOptionElement).selected = true;
  },
  unselect(node) {
    (node as HTMLOptionElement).selected = false;
  },
};

@scriptClass("zorvquib.SelectBox")
export class SelectBox extends ListBase {
  /** Visible rows; with 1 the choices drop down. */
  size = 10;
  override cssDisplay = "inline";
  itemCssClass = "zorvquib-selectbox-item";
  itemDisplayField = "n";
  override itemIdField = "v";
  showItemTooltip = false;
  override itemRenderer: ItemRenderer | null = optionRenderer;
  declare domNode?: HTMLSelectElement;
  /** The selection is being brought in line with the element. */
  _isSyncing = false;
  /** Give an item another name or value than its members do. */
  getItemName?(item: any, index: number): string;
  getItemValue?(item: any, index: number): string;

  override markupString =
    `<select id="{@id}" class="zorvquib-SelectBox {@cssClass}" style="{@cssText}" size="{@size}" tstid="{@tstid}" zorvAttach:keyup,change></select>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(),
    scrollboxNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange(this: SelectBox) {
      this.domNode!.disabled = !this.enabled;
    },
  };

  override buildDom(): HTMLElement | undefined {
    const node = super.buildDom();
    if (this.multiSelect) node?.setAttribute("multiple", "true");
    return node;
  }

  override buildRendering(): boolean {
    const result = super.buildRendering();
    // A box of one row shows its first option by itself, which then could not be chosen.
    if (!this.multiSelect) this.domNode!.selectedIndex = this.selectedIndex;
    return result;
  }

  override _onselectionUndone(undoing: SelectionChange): void {
    super._onselectionUndone(undoing);
    if (!this.multiSelect && this.domNode) this.domNode.selectedIndex = this.selectedIndex;
  }

  override _getItemNode(index: number): HTMLElement | null {
    return this.domNode?.options[index] ?? null;
  }

  /** The user has chosen. */
  prechange(_event: DomEvent): boolean | void {
    if (this._isSyncing) return;
    const { options, selectedIndex } = this.domNode!;
    this._isSyncing = true;
    try {
      if (this.multiSelect) this.select([...options].filter(({ selected }) => selected).map(({ index }) => index));
      else this.singleSelect(selectedIndex);
    } finally {
      this._isSyncing = false;
    }
  }

  /** The arrow keys move the choice, and not every browser calls that a change. */
  prekeyup(event: DomEvent): boolean | void {
    const { options, selectedIndex } = this.domNode!;
    const isChanged = this.multiSelect
      ? [...options].some(({ selected, index }) => selected !== !!this.selectedIndices[index])
      : selectedIndex !== this.selectedIndex;
    if (isChanged) this.raiseEvent({ ...event, name: "change" });
  }

  override _onselectionChange(event: SelectionEvent): void {
    if (!this._isSyncing) super._onselectionChange(event);
  }
}
