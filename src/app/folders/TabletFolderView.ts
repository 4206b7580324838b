/** A list of items below the way that led there. */

import { configure, mix, scriptClass } from "../../core/classes";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import { PathView } from "./PathView";

@scriptClass("zorvquib.android.large.ui.FolderView")
export class TabletFolderView extends mix(Container, _HasLayout) {
  override layoutConfig: LayoutConfig | undefined = {
    h: { pathNode: "auto", folderNode: "100%" },
    w: { pathNode: "100%", folderNode: "100%" },
  };
  declare path: PathView;
  override children: any[] | undefined = [
    configure(PathView, { alias: "path", slot: "pathNode", cssClass: "zorvquib-Path" }),
  ];
  folderNode?: HTMLElement;
  /** It belongs to its controller. */
  _listView?: any;
  override markupString =
    `<div id="{@id}" class="zorvquib-TabletFolderView {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-TabletFolderView-path"></div><div class="zorvquib-TabletFolderView-folder"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    pathNode: slot(0),
    folderNode: slot(-1),
  };
  override markupMethods = Box.prototype.markupMethods;

  /**
   * The folder's part holds one list at a time. The old one is taken out and unrendered but not
   * destroyed, because its controller may show it again.
   */
  updateFolder(listView: any): void {
    const old = this._listView;
    // Being remembered is not enough: a list that is no longer among the children has to be added
    // again.
    if (old === listView && this.children!.includes(listView)) return;
    if (old) {
      this.removeChildren(old);
      old.unrender();
    }
    this._listView = listView;
    listView.slot = "folderNode";
    // Before the first rendering there is no node to measure, and the list is added without a
    // size. Later it gets the node's inner size before it is added; a node 600 pixels high gives
    // `600px`.
    if (this.folderNode) {
      const { clientHeight, clientWidth } = this.folderNode;
      listView.set("height", `${clientHeight}px`);
      listView.set("width", `${clientWidth}px`);
    }
    this.addChildren([listView]);
  }

  updatePath(entries: any[]): void {
    this.path.set("items", entries);
  }
}
