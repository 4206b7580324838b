/** A pulldown of the authoring editors with a field to search its items, or to type a value of one's own. */
import { scriptClass } from "../../core/classes";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Enum_Keys } from "../../widgets/keys";
import { slot } from "../../widgets/slot";
import { DropDownButton } from "./DropDownButton";
import { WebPulldown } from "./WebPulldown";

const INPUT_CLASS = "zorvquib-SearchablePulldown-inputNode";

@scriptClass("zorvquib.SearchablePulldown")
export class WebSearchablePulldown extends WebPulldown {
  override popupCssClass = "zorvquib-SearchablePulldown-Popup";
  searchEnabled = false;
  /** A text that names no item becomes the value. */
  allowCustomInput = false;
  /** The field has the style class of the chosen item. */
  useItemCssOnInput = false;
  lastSearchPattern = "";
  isEditing = false;
  /** The items are being searched: no others have come. */
  _isFiltering = false;
  /** All items, while `items` holds those that a search has found. */
  allItems: any[] | null = null;
  inputNode!: HTMLInputElement;
  override markupString = DropDownButton.prototype.markupString
    .replace('class="zorvquib-DropDownButton ', 'class="zorvquib-DropDownButton zorvquib-SearchablePulldown ')
    .replace("-boxNode ", "-boxNode zorvquib-SearchablePulldown-boxNode ")
    .replace("click>", `click><input class="${INPUT_CLASS}" zorvAttach:keyup,input,blur>`);
  override markupSlots: Record<string, (this: any) => any> = {
    ...DropDownButton.prototype.markupSlots,
    inputNode: slot("input"),
  };
  override markupMethods: MarkupMethods = {
    ...DropDownButton.prototype.markupMethods,
    ontextChange(this: WebSearchablePulldown) {
      const { inputNode, text } = this;
      // What is being typed stays as it is, and so does the caret.
      if (inputNode.value.trim() !== text) inputNode.value = text ?? "";
    },
    onsearchEnabledChange(this: WebSearchablePulldown) {
      this.inputNode.readOnly = !this.searchEnabled;
    },
    onvalueChange(this: WebSearchablePulldown) {
      if (!this.useItemCssOnInput) return;
      this.inputNode.className = `${INPUT_CLASS} ${this.selectedItem?.[this.itemCSS] ?? ""}`.trim();
    },
  };

  override preBuildRendering(): boolean | void {
    this.allItems ??= this.items;
    if (this.allowCustomInput) this.searchEnabled = true;
    return super.preBuildRendering();
  }

  _onallowCustomInputChange(): void {
    if (this.allowCustomInput) this.set("searchEnabled", true);
  }

  _onsearchEnabledChange(): void {
    this.restoreItems();
  }

  /** Items that come from outside are all items. */
  override _onitemsChange(): void {
    if (this._isFiltering) return;
    this.allItems = this.items;
    // What is being typed is settled later.
    if (!this.isEditing) super._onitemsChange();
  }

  /** The value is always that of an item, unless users may have their own. */
  override synchronize(): void {
    const index = this.indexOfValue();
    if (index === undefined && this.allowCustomInput) {
      this.selectedItem = null;
      this.set("selectedIndex", -1);
      this.set("text", this.value ?? "");
      return;
    }
    this.showItem(index ?? this.defaultSelection);
    if (this.selectedItem) this.value = this.selectedItem[this.itemIdField];
  }

  override _onmousedown(event: DomEvent): boolean | void {
    if (this.searchEnabled && this.iconNode.contains(event.getTarget())) this.restoreItems();
    super._onmousedown(event);
  }

  _onkeyup({ e }: DomEvent): void {
    const text = this.inputNode.value.trim();
    this.isEditing = true;
    const { items } = this;
    const isOpen = !!this._lastOpened?.visible;
    if (e.keyCode === Enum_Keys.ENTER) {
      if (items.length && !this.allowCustomInput) this.pick(Math.max(this.selectedIndex ?? 0, 0));
      this.closePopup();
    } else if (e.keyCode === Enum_Keys.ESCAPE) {
      this.closePopup();
      this.restoreItems();
      this.synchronize();
    } else if (e.keyCode === Enum_Keys.UP_ARROW) {
      if (isOpen) this.move(-1);
    } else if (e.keyCode === Enum_Keys.DOWN_ARROW) {
      if (!isOpen && items.length) this.togglePopup();
      this.move(1);
    } else if (text === this.lastSearchPattern) return;
    else this.search(text);
    if (this.allowCustomInput && !this.selectedItem) this.set("value", text);
    this.lastSearchPattern = text;
  }

  /** A paste releases no key. */
  _oninput(event: DomEvent): void {
    this._onkeyup(event);
  }

  _onblur(): void {
    this.isEditing = false;
    if (!this.searchEnabled || this.allowCustomInput) return;
    this.restoreItems();
    this.synchronize();
  }

  /** Shows the items whose names hold the text, and chooses the one that has it as its name. */
  search(text: string): void {
    const pattern = string.searchPattern(text);
    const among = text.includes(this.lastSearchPattern) ? this.items : (this.allItems ?? []);
    const found = among.filter((item) => pattern.test(item[this.itemField]));
    this.selectedItem = null;
    this.set("selectedIndex", -1);
    this.offer(found);
    if (!!this._lastOpened?.visible !== found.length > 0) this.togglePopup();
    const index = array.find(found, this.itemField, text);
    if (index >= 0) this.pick(index);
  }

  private pick(index: number): void {
    this.selectedIndex = index;
    this.set("value", this.items[index][this.itemIdField]);
    this.synchronize();
  }

  /** On to the next item, and from the last one to the first. */
  private move(by: number): void {
    const { length } = this.items;
    const from = Math.max(this.selectedIndex ?? -1, by > 0 ? -1 : 0);
    if (length) this.pick((from + by + length) % length);
  }

  private restoreItems(): void {
    if (this.allItems) this.offer(this.allItems);
  }

  private offer(items: any[]): void {
    this._isFiltering = true;
    this.set("items", items);
    this._isFiltering = false;
  }
}
