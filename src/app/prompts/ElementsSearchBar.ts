/** Stands in the title of the element editor: what the list shows, and a search. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { type ElementBrowsing, WebElements } from "../../filtering/server/WebElements";
import type { WebOI } from "../../filtering/server/WebOI";
import { SearchBox } from "../../ui/search/SearchBox";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { afterTransition } from "../../widgets/afterTransition";
import { HBox } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Button, Label } from "../../widgets/touch/controls";
import { Menu } from "../views/Menu";
import type { ElementsPicker } from "./ElementsPicker";

/** What the list can show, and the place of the other view. */
const newViews = () => [
  { n: desc(9462, "View All"), idx: 1, v: true },
  { n: desc(9463, "View Selected"), idx: 0, v: false },
];

@scriptClass("zorvquib.android.ui.ElementsSearchBar")
export class ElementsSearchBar extends Container {
  target!: ElementsPicker;
  /** The elements that are offered. */
  browseElements?: WebElements;
  searchRequired = false;
  canSearch = true;
  searchForms?: string;
  title = "";
  /** Searched for at once. */
  initSearchValue?: string;
  /** Where the first search looks. */
  searchTarget?: WebOI;
  private isSearching = false;
  /** One mode gives way to the other. */
  private isChanging = false;
  /** The latest search. */
  private latest?: WebElements;
  switchNode!: HTMLElement;
  searchNode!: HTMLElement;
  menu!: Menu;
  lbl!: Label;
  declare search: HBox & { btn: Button; box: SearchBox };

  override markupString =
    `<div id="{@id}" class="zorvquib-ElementSearchBar {@cssClass}" style="{@cssText}"><div>` +
    `<div class="zorvquib-ElementSearchBar-switch"></div><div class="zorvquib-ElementSearchBar-search"></div></div></div>`;
  override markupSlots = {
    switchNode: slot(0, 0),
    searchNode: slot(0, -1),
  };
  override markupMethods: MarkupMethods = {
    oncanSearchChange(this: ElementsSearchBar) {
      this.search.btn.set("visible", this.canSearch);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    const bar = this;
    const views = newViews();
    this.addChildren([
      configure(Label, {
        alias: "lbl",
        slot: "switchNode",
        text: this.searchRequired ? this.title : views[0]!.n,
        cssClass: this.searchRequired ? "zorvquib-no-Image" : "",
        touchTap() {
          if (!bar.searchRequired) bar.menu.set("visible", !bar.menu.visible);
        },
      }),
      configure(Menu, {
        alias: "menu",
        slot: "switchNode",
        visible: false,
        items: [views[1]!],
        postselectionChange() {
          const view = this.selectedItem;
          if (!view) return;
          this.set("visible", false);
          this.set("items", [views[view.idx]!]);
          bar.lbl.set("text", view.n);
          bar.target.set("viewAll", view.v);
        },
      }),
      configure(HBox, {
        alias: "search",
        slot: "searchNode",
        children: [
          configure(SearchBox, {
            alias: "box",
            emptyText: desc(10, "Search"),
            cssDisplay: "block",
            visible: false,
            width: "0px",
            searchFunc: (text: string) => this.find(text),
            clearFunc: () => {
              this.latest = undefined;
              this.target.clearSearch();
            },
          }),
          configure(Button, {
            alias: "btn",
            cssClass: "search-btn",
            tooltip: desc(10, "Search"),
            onclick: () => this.toggle(),
          }),
        ],
      }),
    ]);
  }

  override afterRender(): void {
    super.afterRender();
    const value = this.initSearchValue;
    if (!value && !this.searchRequired) return;
    this.initSearchValue = undefined;
    this.later(() => {
      this.toggle();
      this.search.box.set("value", value ?? "");
      if (value) this.search.box._onEnter();
    });
  }

  /** Leaves the search. Answers whether there was one; without, the dialog goes back. */
  goBack(): boolean {
    if (this.isChanging) return true;
    return this.isSearching && this.canLeave() && this.toggle();
  }

  /** Where a search is required, its list shows nothing until something is chosen. */
  private canLeave(): boolean {
    return !this.searchRequired || this.target.getSelectedItems().length > 0;
  }

  /** Goes from the views to the search, or back. */
  private toggle(): boolean {
    if (this.isChanging || (this.isSearching && !this.canLeave())) return false;
    this.isSearching = !this.isSearching;
    this.isChanging = true;
    if (this.isSearching) this.enter();
    else this.leave();
    return true;
  }

  private enter(): void {
    const { box } = this.search;
    const label = this.lbl.domNode!;
    this.menu.set("visible", false);
    this.target.enterSearchMode();
    label.style.opacity = "0";
    afterTransition(this, label, () => {
      this.lbl.set("visible", false);
      css.addClass(this.domNode, "searching");
      box.set("emptyText", this.browseElements?.source?.n || desc(10, "Search"));
      box.set("visible", true);
      box.set("width", "100%");
      box.focus?.();
      this.isChanging = false;
    });
  }

  private leave(): void {
    const { box } = this.search;
    this.latest = undefined;
    this.target.exitSearchMode(!this.searchRequired);
    box.set("width", "0px");
    afterTransition(this, box.domNode!, () => {
      box.set("visible", false);
      box.set("value", "");
      css.removeClass(this.domNode, "searching");
      this.lbl.set("visible", true);
      this.lbl.domNode!.style.opacity = "1";
      this.isChanging = false;
    });
  }

  private find(text: string): void {
    if (!text) {
      this.search.box.clearSearch();
      return;
    }
    const found = this.addDisposable(this.browseElements?.duplicate() ?? new WebElements());
    const { searchForms, searchTarget } = this;
    const search: ElementBrowsing = { searchPattern: text, blockBegin: 1, searchForms };
    if (searchTarget) search.searchTarget = searchTarget;
    this.searchTarget = undefined;
    found.browseConfig = { ...found.browseConfig, ...search };
    found.concat = true;
    this.latest = found;
    found.getItems(1, {
      success: () => {
        // Of several searches the last one counts, and none after the search is over.
        if (!this.destroyed && this.isSearching && this.latest === found) this.target.search(found);
      },
    });
  }
}
