/** Gives a controller the list of a folder, of projects or of subscriptions, and says what a tap on an item does. */
import { type Class, defineMixin } from "../../core/classes";
import { publisher } from "../../core/publisher";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import type { ViewController } from "../controllers/ViewController";
import type { FolderView } from "./FolderView";
import { type FolderItem, isFolder, isItemAvailable, isItemCached } from "./folderItems";

/** A tablet that lies shows an item's properties beside the list. */
const isSpacious = (): boolean => page.zorvApp.isTablet() && page.zorvApp.isLandscape();

/** What the controller does with the items, in its class or below this mixin. */
interface OpensItems {
  openFolder?(item: FolderItem): void;
  openItem?(item: FolderItem): void;
}

export const _HasFolderView = defineMixin(
  "zorvquib.android.controllers._HasFolderView",
  <S extends Class<ViewController & OpensItems>>(Super: S) =>
    class extends Super {
      declare view?: FolderView;

      /** What to tell while no item is chosen. */
      getDefaultMessage(_items: FolderItem[]): string {
        return "";
      }

      initFolderView(): void {
        const hasEvenRows = !page.zorvApp.isTablet() || page.zorvApp.isLandscape();
        const view: FolderView = this.newView("Folder", {
          cssClass: "folder-browser",
          multiSelect: false,
          hasEvenRows,
        });
        view.attachEventListener("selectionChange", this.id, "itemChosen");
        this.view = view;
        const { NO_SRC, CONNECTIVITY_CHANGED_EVENT, RECONCILE_END_EVENT } = publisher;
        for (const event of [CONNECTIVITY_CHANGED_EVENT, RECONCILE_END_EVENT]) {
          publisher.subscribe(NO_SRC, event, "refreshAvailability", this.id);
        }
      }

      /** Other items can be opened now. */
      refreshAvailability(): void {
        this.view?.refresh();
      }

      // Items

      itemChosen({ added }: SelectionEvent): void {
        const item = added?.length ? this.view!.items[indexOf(added[0]!)] : undefined;
        if (item) this.applyTap(item);
      }

      private applyTap(item: FolderItem, isForced?: boolean): void {
        if (isFolder(item)) this.openFolder?.(item);
        else if (isForced || !isSpacious()) this.openItem?.(item);
        else this.showProperties(item);
      }

      /** Opens an item whose properties are on show. */
      executeItem(item: FolderItem): void {
        if (this.nextController) {
          this.nextController.destroy();
          this.getRoot().updateFolder(this.view);
        }
        if (isSpacious()) this.applyTap(item, true);
        else this.view!.singleSelect(item._renderIdx!);
      }

      itemLongPressed(item: FolderItem): boolean {
        if (isSpacious()) return false;
        this.showProperties(item);
        return true;
      }

      isItemAvail(item: FolderItem, ignoresCache?: boolean): boolean {
        return isItemAvailable(item, ignoresCache);
      }

      isItemCached(item: FolderItem): boolean {
        return isItemCached(item);
      }

      /** Whether an item is marked for a moment only. One whose properties are on show stays marked. */
      canItemLinger(item: FolderItem): boolean {
        return !isSpacious() || isFolder(item);
      }

      /** Somebody always knows the way up. */
      override goUp(): boolean {
        if (!super.goUp()) this.getRoot().goBack();
        return true;
      }

      // Properties

      private showProperties(item: FolderItem): void {
        this.getRoot().updateItemProperties("", item, this.id, isItemAvailable(item));
      }

      syncItemProperties(): void {
        const item = isSpacious() && this.view?.selectedItem;
        if (item) this.showProperties(item);
        else this.updatePropertiesMsg();
      }

      updatePropertiesMsg(): void {
        this.getRoot().updateItemProperties(this.getDefaultMessage(this.view?.items ?? []));
      }

      override _onorientationChange(): void {
        super._onorientationChange();
        const { view } = this;
        if (!view || !page.zorvApp.isTablet()) return;
        const offsetIdx = view.hasRendered ? view.getOffsetIndex() : 0;
        view.hasEvenRows = page.zorvApp.isLandscape();
        view.rowHeight = -1;
        view.scrollerConfig["offsetIdx"] = offsetIdx;
        // Lists that are covered, or still to come, hear of the turn as well.
        if (!view.hasRendered) return;
        view.updateScroller();
        this.syncItemProperties();
      }
    },
);
