/** The pulldown of the authoring editors: shows the name of the item that its value is the id of. */

import { configure, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { Popup } from "../../widgets/popup/Popup";
import { List } from "../mapped/List";
import { DropDownButton } from "./DropDownButton";

/** Pixels of the popup's two borders. */
const BORDERS = 2 * plainPixel();

const FOLLOWED = ["itemIdField", "itemField", "items", "selectionPolicy", "selectedIndex"];

const newPopup = () =>
  configure(Popup, {
    cssClass: "zorvquib-Pulldown-Popup",
    slot: "popupNode",
    locksHover: true,
    children: [
      configure(
        List,
        {
          alias: "list",
          renderOnScroll: false,
          itemMarkupFunction(item, index) {
            return this.parent.opener.itemMarkup(item, index, this);
          },
          onmousedown({ e, hWin }) {
            if (dom.isPrimaryMouseBtn(e, hWin)) this.parent.opener.choose(this.selectedIndex);
          },
        },
        { bindings: Object.fromEntries(FOLLOWED.map((name) => [name, `this.parent.opener.${name}`])) },
      ),
    ],
  });

@scriptClass("zorvquib.Pulldown")
export class WebPulldown extends DropDownButton {
  override cssClass = "zorvquib-Pulldown";
  items: any[] = null!;
  itemIdField = "tzlid";
  itemField = "n";
  /** The items' members with a style class and a tooltip. */
  itemCSS = "css";
  itemTitleField = "";
  selectionPolicy: string | null = null;
  /** The item that shows for a value that no item has, and the text where there is none. */
  defaultSelection = 0;
  defaultText = "";
  /** The chosen item's id. */
  value: any = null;
  selectedIndex?: number | null;
  selectedItem: any = null;
  /** The popup hangs on the page's body. */
  popupToBody = false;
  popupCssClass = "";
  popupZIndex: number | string = "";
  /** The popup is as wide as the button, and no wider. */
  fixWidth = false;
  fixHeight = false;
  /** An item's style classes, in place of its member. */
  item2textCss?(item: any): string;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.items ??= [];
    this.popupRef ??= newPopup();
  }

  override preBuildRendering(): boolean | void {
    this.synchronize();
    return super.preBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    const popup = this.popupRef;
    if (popup?.hasRendered) {
      if (popup.visible) popup.close();
      if (this.popupToBody) popup.unrender();
    }
    super.unrender(keepDom);
  }

  /** The item's name as markup. */
  itemName(item: any, _index?: number, _list?: List): string {
    return string.toMarkup(item?.[this.itemField]);
  }

  itemMarkup(item: any, index: number, list: List): string {
    const classes = this.item2textCss ? this.item2textCss(item) : (item[this.itemCSS] ?? "");
    const title = string.encodeXMLAttribute(`${item[this.itemTitleField || this.itemField] ?? ""}`);
    const name = this.itemName(item, index, list) || "&nbsp;";
    return `<div class="zorvquib-Pulldown-listItem"><div class="zorvquib-text ${classes}" title="${title}">${name}</div></div>`;
  }

  override togglePopup(): void {
    const popup = this.popupRef;
    if (this.popupToBody && !popup.visible) this.placeOnBody();
    super.togglePopup();
    const { domNode, visible } = this.popupRef;
    if (!domNode || !visible) return;
    css.addClass(domNode, this.popupCssClass);
    css.toggleClass(domNode, "fix-width", this.fixWidth);
    css.toggleClass(domNode, "fix-height", this.fixHeight);
    domNode.style.zIndex = this.popupZIndex;
    domNode.style[this.fixWidth ? "width" : "minWidth"] = `${this.domNode!.offsetWidth - BORDERS}px`;
  }

  /** An item of the list was picked. */
  choose(index: number): void {
    const item = this.items[index];
    if (item) {
      // First: another item may have the same id.
      this.selectedIndex = index;
      this.set("value", item[this.itemIdField]);
    }
    this.closePopup();
  }

  _set_items(_name: string, items: any[] | null): boolean {
    if (items === this.items) return false;
    this.items = items ?? [];
    return true;
  }

  _onitemsChange(): void {
    this.synchronize();
  }

  _onvalueChange(): void {
    if (this.value == null) this.selectedIndex = null;
    this.synchronize();
  }

  /** Finds the item of the value and shows its name. */
  synchronize(): void {
    this.showItem(this.indexOfValue() ?? this.defaultSelection);
  }

  /** The chosen item when it has the value: several may. */
  indexOfValue(): number | undefined {
    const { itemIdField, items, selectedIndex, value } = this;
    const chosen = items[selectedIndex ?? -1];
    if (chosen && (value == null || chosen[itemIdField] === value)) return selectedIndex!;
    const index = value == null ? -1 : array.find(items, itemIdField, value);
    return index < 0 ? undefined : index;
  }

  showItem(index: number): void {
    this.selectedItem = this.items[index] ?? null;
    this.set("selectedIndex", index);
    this.set("text", this.selectedItem?.[this.itemField] ?? this.defaultText ?? "");
  }

  private placeOnBody(): void {
    const { x, y } = dom.position(this.popupNode, true);
    const place = { left: `${Math.round(x)}px`, top: `${Math.round(y)}px` };
    this.popupOpenConfig = { ...this.popupOpenConfig, ...place };
    const popup = this.popupRef;
    if (popup.hasRendered) return;
    popup.slot = "";
    popup.placeholder = document.body.appendChild(document.createElement("div"));
  }
}
