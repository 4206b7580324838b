/** The tablet's bar, which has the places of the app where the title would be. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { type AnyMap, publish } from "../../core/root";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { ActionBar } from "./ActionBar";
import { TabletNavTabs } from "./TabletNavTabs";

/** It goes by the name that it had on the first tablets. */
@scriptClass("zorvquib.android.medium.ui.ActionBar")
export class TabletActionBar extends ActionBar {
  declare tabs: TabletNavTabs;
  override children: any[] | undefined = [
    ...ActionBar.prototype.children!,
    configure(TabletNavTabs, {
      alias: "tabs",
      slot: "containerNode",
      cssClass: "zorvquib-ActionBar-Nav",
      visible: false,
    }),
  ];

  override init(props?: Props): void {
    super.init(props);
    this.tabs.attachEventListener("selectionChange", this.id, "chooseTab");
  }

  override updateTitle(text: string): void {
    this.showTabs(false);
    super.updateTitle(text);
  }

  override setNavigation(items: AnyMap[], index: number): void {
    this.showTabs(true);
    this.tabs.set("items", items);
    this.markTab(index);
  }

  override restoreNavigation(): void {
    this.showTabs(true);
  }

  /** Answers whether there is such a place. Whoever marks it goes there. */
  override selectNavigationItem(item: AnyMap): boolean {
    const index = this.tabs.items.findIndex(({ act }) => act === item.act);
    if (index >= 0) this.markTab(index);
    return index >= 0;
  }

  override hasNavigationItems(): boolean {
    return this.tabs.items.length > 0;
  }

  getNavList(): TabletNavTabs {
    return this.tabs;
  }

  chooseTab({ added }: SelectionEvent): void {
    if (added?.length) this.controller?.jumpTo(this.tabs.items[indexOf(added[0]!)]);
  }

  private markTab(index: number): void {
    this.tabs.singleSelect(index, true);
    this.tabs.refresh();
  }

  private showTabs(visible: boolean): void {
    this.tabs.set("visible", visible);
    this.title.set("visible", !visible);
  }
}

publish("zorvquib.android.large.ui.ActionBar", TabletActionBar);
// The application's start takes them over. The phone's class has them, too.
ActionBar.adjustLayoutConfig({ 160: 56, 213: 75, 240: 84, 320: 112 }, true);
