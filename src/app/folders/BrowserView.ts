/** Folders, and beside them, on a screen that lies, the properties of the chosen item. */

import { configure, mix, scriptClass } from "../../core/classes";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import { TabletFolderView } from "./TabletFolderView";

const UPRIGHT = { folderNode: "100%", previewNode: "0px" };
const LYING = { folderNode: "33%", previewNode: "67%" };

@scriptClass("zorvquib.android.large.ui.BrowserView")
export class BrowserView extends mix(Container, _HasLayout) {
  override layoutConfig: LayoutConfig | undefined = { h: { folderNode: "100%", previewNode: "100%" }, w: UPRIGHT };
  /** 1 when the screen is upright, 0 when it lies. */
  orientation?: number;
  declare folder: TabletFolderView;
  /** Stands in place of the folders. */
  displayMsg?: any;
  override children: any[] | undefined = [configure(TabletFolderView, { alias: "folder", slot: "folderNode" })];
  /** The folders, while a message has their place. */
  _folder?: TabletFolderView;
  override markupString =
    `<div id="{@id}" class="zorvquib-BrowserView {@cssClass}" style="{@cssText}"><div class="panes">` +
    `<div class="zorvquib-BrowserView-nav"></div><div class="zorvquib-BrowserView-preview"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    folderNode: slot(0, 0),
    previewNode: slot(0, -1),
  };
  override markupMethods = Box.prototype.markupMethods;

  _onorientationChange(): void {
    this.modifyLayoutConfig(undefined, this.orientation === 0 ? LYING : UPRIGHT);
  }

  updateFolder(listView?: any, path?: any[]): void {
    if (this._folder) {
      const message = this.displayMsg;
      this.removeChildren(message);
      message.unrender();
      this.addChildren([this._folder], 0);
      this._folder = undefined;
      this.doLayout();
    }
    const { folder } = this;
    if (listView) {
      folder.updateFolder(listView);
      listView.controller?.afterViewVisible();
    }
    folder.updatePath(path ?? []);
    folder.doLayout();
  }

  updateProperties(view: any): void {
    if (view.parent === this) return;
    Object.assign(view, { slot: "previewNode", ignoreLayout: true });
    this.addChildren([view]);
  }

  updateDisplayMessage(view: any): void {
    if (view === this.displayMsg) return;
    const old = this.displayMsg ?? this.folder;
    if (old === this.folder) this._folder = this.folder;
    this.removeChildren(old);
    old.unrender();
    Object.assign(view, { slot: "folderNode", alias: "displayMsg", height: "100%" });
    this.addChildren([view]);
  }
}
