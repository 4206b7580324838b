/** The title of the bar, which opens a list: of what was open last, or of choices whose current one is the title. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { _SupportsEllipsisText } from "../../widgets/mixins/_SupportsEllipsisText";
import { slot } from "../../widgets/slot";
import { Label } from "../../widgets/touch/controls";
import { Menu } from "./Menu";

/** Small letters, and two lines of them. */
const OVERSIZE = "oversize";
const MULTILINE = "multiline";

@scriptClass("zorvquib.android.ui.TitleLabel")
export class TitleLabel extends mix(Container, _SupportsEllipsisText) {
  declare lbl: Label;
  declare list: Menu;
  override markupString = `<div id="{@id}" class="zorvquib-AndroidTitleLabel {@cssClass}" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods = {
    onvisibleChange: Container.visibleMarkupMethod,
    onwidthChange: Container.widthMarkupMethod,
  };
  override children: any[] | undefined = [
    configure(Label, {
      alias: "lbl",
      touchTap() {
        this.parent.toggleList();
      },
    }),
    configure(Menu, { alias: "list", selectionPolicy: "reselect", visible: false, setMaxWidth: true }),
  ];
  /** The list holds choices, and the title is the current one. */
  _isDropDown = false;
  /** In which a text is measured before it shows. */
  _probe?: HTMLElement;
  /** Pixels left and right of the label's text. */
  _spacing?: number;

  override init(props?: Props): void {
    super.init(props);
    this.list.attachEventListener("selectionChange", this.id, "choose");
  }

  override afterRender(): void {
    super.afterRender();
    const probe = this.lbl.domNode!.cloneNode(false) as HTMLElement;
    for (const name of ["id", "onclick"]) probe.removeAttribute(name);
    css.addClass(probe, "test");
    this.list.domNode!.before(probe);
    this._probe = probe;
    css.toggleClass(this.domNode, "has-items", this.list.items.length);
  }

  setText(text: string): void {
    this.checkTextFit(text);
  }

  /** Shows the text in the largest letters that fit, in one line or two, and cuts off what is still too much. */
  checkTextFit(text: string = this.lbl.text): void {
    const { lbl, _probe: probe } = this;
    const node = lbl.domNode;
    lbl.set("text", text);
    if (!node || !probe) return;
    if (this._spacing === undefined) {
      const { paddingLeft, paddingRight } = getComputedStyle(node);
      this._spacing = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
    }
    const width = (node.parentNode as HTMLElement).clientWidth - this._spacing;
    // Nothing to measure: it is hidden.
    if (width <= 0) return;
    probe.style.width = `${width}px`;
    probe.innerHTML = node.innerHTML;
    css.removeClass(node, [OVERSIZE, MULTILINE]);
    if (probe.offsetHeight <= node.offsetHeight) return;
    css.addClass(node, [OVERSIZE, MULTILINE]);
    if (this.ellipsize("ttl", node, true)) return;
    css.addClass(probe, OVERSIZE);
    if (probe.offsetHeight === node.offsetHeight) css.removeClass(node, MULTILINE);
    css.removeClass(probe, OVERSIZE);
  }

  /** With an index the items are choices. */
  setListItems(items: any[] = [], index?: number): void {
    const { list } = this;
    this._isDropDown = index !== undefined;
    css.toggleClass(this.domNode, "has-items", items.length);
    // The list writes into its items.
    const rows = items.map((item) => ({ ...item }));
    if (index === undefined) {
      const title = { n: desc(9850, "RECENTLY OPENED"), isTitle: true, cls: "title" };
      list.set("items", rows.length ? [title, ...rows] : []);
      return;
    }
    list.set("items", rows);
    list.singleSelect(index, true);
    list.refresh();
    this.setText(items[index]?.n ?? "");
  }

  /** Answers what was there, to be set again. */
  clearListItems(): { items: any[]; selectedIndex: number } | undefined {
    const { items, selectedIndex } = this.list;
    this.list.set("items", []);
    css.removeClass(this.domNode, "has-items");
    return selectedIndex > -1 ? { items, selectedIndex } : undefined;
  }

  reset(): void {
    if (this.list.visible) this.list.set("visible", false);
    this.checkTextFit();
  }

  toggleList(): void {
    const { list } = this;
    page.zorvApp.closeAllDialogs();
    if (list.visible || !list.items.length) return;
    if (this._isDropDown && list.items.length === 2) {
      list.singleSelect(list.selectedIndex === 0 ? 1 : 0);
      return;
    }
    list.set("visible", true);
  }

  choose({ added }: SelectionEvent): void {
    if (!added?.length) return;
    const { list } = this;
    const index = indexOf(added[0]!);
    const item = list.items[index];
    list.set("visible", false);
    if (!item || item.isTitle) return;
    if (this._isDropDown) {
      // The current choice stays known although a closed menu has no selection.
      list.singleSelect(index, true);
      this.setText(item.n);
    }
    this.raiseEvent({ name: "listSelectionMade", item });
  }
}
