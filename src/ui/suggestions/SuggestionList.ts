/** The list of what matches the typed text. A click hands the item to the widget that the list is open for. */
import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { listenFor } from "../../widgets/popup/pageListener";
import { _IsList, type ItemProps } from "../lists/_IsList";
import { ListBase } from "../lists/ListBase";

const MARKUP = `<div class="item {@cls}" idx="{@idx}" style="{@style}" title="{@title}">{@markup}</div>`;

@scriptClass("zorvquib.SuggestionList")
export class SuggestionList extends mix(ListBase, _IsList, _TapsClick) {
  itemField = "n";
  disableClick = false;
  /** Stops waiting for the end of a choice of several items. */
  _stopKeyWatch?: () => void;
  override bindings: Record<string, string> = {
    itemField: "this.parent.opener.itemField",
    items: "this.parent.opener.suggestionItems",
    disableClick: "this.parent.opener.disableClick",
  };

  override unrender(keepDom?: boolean): void {
    this._stopKeyWatch?.();
    super.unrender(keepDom);
  }

  override getItemMarkup(_item: any, _index: number): string {
    return MARKUP;
  }

  override getItemDisplayName(item: any): any {
    return item[this.itemField] ?? "";
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.addCls(item.cssClass);
    props.title = props.n;
    props.markup = string.toMarkup(props.n);
    return props;
  }

  /** The widget that is being typed into. */
  getOpener(): any {
    return this.parent?.opener;
  }

  /** With the control key several items are marked, until a key is released. */
  override _onclick(event: DomEvent): boolean | void {
    const opener = this.getOpener();
    if (this.disableClick || !this.getItemFromTarget(event.getTarget())) return;
    if (event.metaKey && !this.multiSelect && opener?.allowsSeveral?.()) {
      this.multiSelect = true;
      this._stopKeyWatch = listenFor(this, document, "keyup", "finishSeveral", true);
      this.clearSelect();
    }
    super._onclick(event);
    if (!this.multiSelect) this.hand(this.selectedItem);
  }

  finishSeveral(): void {
    this._stopKeyWatch?.();
    const items = this.getSelectedItems();
    this.multiSelect = false;
    this.hand(items);
  }

  protected hand(chosen: any): void {
    const opener = this.getOpener();
    if (!opener) return;
    opener.suggestionShown = false;
    const popup = this.parent;
    opener.handleSuggestionItemSelect(chosen);
    if (popup.visible && popup.opener === opener) popup.close();
  }
}

/** Items that bring their markup. */
@scriptClass("zorvquib.RichSuggestionList")
export class RichSuggestionList extends SuggestionList {
  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.markup = item.html ?? "";
    return props;
  }
}
