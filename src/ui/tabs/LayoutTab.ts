/** The tab of a document's layout. A click counts for the selected tab of the layout that the document's view shows. */
import { scriptClass } from "../../core/classes";
import { Tab } from "./Tab";

@scriptClass("zorvquib.qx.ui.tabs.LayoutTab")
export class LayoutTab extends Tab {
  override postTabClicked(clicked: Tab, target: any): void {
    const view = (this.parent as any)?.model?.controller?.view;
    const tab: Tab = view?.getSelectedLayoutWidget?.()?.selector?.getSelectedTab() ?? clicked;
    const isMenu = target?.className === tab.menuBtnNode?.className;
    super.postTabClicked(tab, isMenu ? tab.menuBtnNode : tab.containerNode);
  }
}
