/** A pulldown whose text can be typed: the list then offers the items whose names hold it. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Enum_Keys } from "../../widgets/keys";
import { hear } from "../../widgets/template";
import { _HasEditableText } from "../inputs/_HasEditableText";
import type { ItemProps } from "../lists/_IsList";
import { PopupList } from "../menus/PopupList";
import { Pulldown } from "./Pulldown";

/** Pixels at the right end of the text where a press closes the list instead of placing the caret. */
const ARROW_WIDTH = 19 * plainPixel();

/** An item of a search result: a copy that knows its place among all items. */
interface Found {
  n: string;
  _place?: number;
}

const MARKUP = PopupList.prototype.getItemMarkup({}, 0).replace("{@en@n}", "{@markup}");

@scriptClass("zorvquib.ui.SearchablePulldown")
export class SearchablePulldown extends mix(Pulldown, _HasEditableText) {
  override allowHTML = false;
  override editOnClick = false;
  override editableSlot = "selectedNode";
  /** A text that names no item is a choice too: the selected index is -1 then. */
  allowCustomText = false;
  renderOnScroll?: boolean;
  renderBlockSize?: number;
  /** The user has typed, and what that means is settled when the list closes. */
  isSearching = false;
  /** What the list is filtered by. */
  _searched: RegExp | null = null;
  _typed = "";
  /** The first item that the search has found. */
  _firstFound = 0;
  _isFiltered = false;
  /** May change the items that a search has found, before they show. */
  customizeSearchResult?(items: any[]): void;

  override markupString = Pulldown.prototype.markupString.replace(
    "zorvquib-ui-Pulldown ",
    "zorvquib-ui-Pulldown zorvquib-ui-SearchablePulldown ",
  );

  override getPopupListConfig(): Props {
    const { renderBlockSize, renderOnScroll } = this;
    const config = super.getPopupListConfig();
    if (renderOnScroll != null) config.renderOnScroll = renderOnScroll;
    if (renderBlockSize != null) config.renderBlockSize = renderBlockSize;
    const { getItemProps } = config;
    config.getItemMarkup = () => MARKUP;
    config.getItemProps = function (this: PopupList, item: any, index: number): ItemProps {
      const props: ItemProps = getItemProps.call(this, item, index);
      props.markup = string.highlight(`${props.n}`, this.parent._searched, `<span class="sp-highlight">`);
      return props;
    };
    return config;
  }

  override _set_items(name: string, items: any[] | null): boolean {
    if (!this.isEditing || items === this.items) {
      if (items !== this.items) this.text = "";
      return super._set_items(name, items);
    }
    // What is being typed stays, and searches the new items.
    this.items = items ?? [];
    this.selectedIndex = undefined;
    this.selectedIndices = {};
    this.search(true);
    return true;
  }

  override _set_selectedIndex(name: string, index: any): boolean {
    if (index !== -1 || !this.allowCustomText) {
      this.isSearching = false;
      return super._set_selectedIndex(name, index);
    }
    this.selectedIndex = -1;
    this.selectedIndices = {};
    this.selectInList(-1);
    this.onitemSelected(null, -1);
    return true;
  }

  /** A text that was typed stays. */
  override showChoice(): void {
    const item = this.getSelectedItem();
    if (!item && this.text) {
      this.selectInList(-1);
      return;
    }
    super.showChoice();
    if (this.selectedNode) this.text = this.selectedNode.textContent;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.selectedNode?.addEventListener("input", hear);
    return result;
  }

  /** Keyboards that suggest words release no keys. */
  _oninput(): void {
    if (this.isEditing) this.search();
  }

  /** In an open list, a press on the text places the caret; only its end closes the list. */
  override togglePopup(event?: DomEvent): void {
    const x = event?.e.changedTouches?.[0].clientX ?? event?.e.clientX;
    const { right } = this.selectedNode!.getBoundingClientRect();
    if (this.isPopupOpen() && x < right - ARROW_WIDTH) return;
    // No second press from the browser, which makes one of a touch on a text that can be changed.
    event?.preventDefault();
    super.togglePopup(event);
    if (!this.items.length && this.allowCustomText) this.set("isEditing", true);
  }

  override _onPopupWidgetOpened(): void {
    super._onPopupWidgetOpened();
    this._typed = this.text ?? "";
    this.set("isEditing", true);
  }

  override _onPopupWidgetClosed(): void {
    super._onPopupWidgetClosed();
    this.set("isEditing", false);
    if (this._isFiltered) {
      this._isFiltered = false;
      this._searched = null;
      this.list.follow((list) => list.set("items", this.items));
      this.selectInList(this.selectedIndex ?? -1);
    }
    this.settle();
  }

  /** An edit without a list ends by itself. */
  override _onisEditingChange(event?: ObjEvent): void {
    super._onisEditingChange(event);
    if (!this.isEditing && !this.list.opener) this.settle();
  }

  override _onkeydown(event: DomEvent): boolean | void {
    const result = super._onkeydown(event);
    if ([Enum_Keys.ENTER, Enum_Keys.TAB].includes(event.e.keyCode)) this.list.closePopup();
    return result;
  }

  override _onkeyup(event: DomEvent): boolean | void {
    const { keyCode } = event.e;
    // The text is going to be what it was, and so is the choice.
    if (keyCode === Enum_Keys.ESCAPE) this.isSearching = false;
    const result = super._onkeyup(event);
    if (keyCode === Enum_Keys.ENTER || keyCode === Enum_Keys.ESCAPE) this.list.closePopup();
    else this.search();
    return result;
  }

  /** Offers the items whose names hold what is typed. */
  search(isAnew = false): void {
    const typed = this.selectedNode!.textContent!.replaceAll("\u00A0", " ").trimEnd();
    // Keys that move the caret change nothing.
    if (typed === this._typed && !isAnew) return;
    this._typed = typed;
    this.isSearching = true;
    this.hideTooltip();
    const searched = typed ? string.searchPattern(typed) : null;
    const found: Found[] = [];
    this.items.forEach((item, _place) => {
      if (!searched || searched.test(item.n)) found.push({ ...item, _place });
    });
    this._firstFound = found[0]?._place ?? 0;
    this.customizeSearchResult?.(found);
    this._searched = searched;
    this._isFiltered = true;
    this.list.follow((list) => list.set("items", found));
    if (this.list.opener) this.list.set("visible", found.length > 0);
    else if (found.length) this.openPopup(this.list);
  }

  /** The picked item may be one of a search result, or one that was added to it. */
  override choose(index: number): void {
    const item: Found = this.list.items[index];
    const place = this._isFiltered ? (item._place ?? array.find(this.items, "n", item.n)) : index;
    if (place < 0) {
      this.set("text", item.n);
      this.isSearching = true;
      this.list.closePopup();
    } else super.choose(place);
  }

  /** Makes a choice of the typed text: the item of that name, else the text itself or the first item that was found. */
  private settle(): void {
    if (!this.isSearching) return;
    this.isSearching = false;
    const { items, selectedIndex } = this;
    // Keyboards put a blank behind each word that they suggest.
    const text = this.text?.trimEnd();
    let index = this.getSelectedItem()?.n === text ? selectedIndex! : array.find(items, "n", text);
    if (index < 0 && !this.allowCustomText) index = this._firstFound;
    this.set("selectedIndex", index);
  }
}
