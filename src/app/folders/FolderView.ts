/** The list of a folder's contents. */
import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import { _HasLingeringListSelections } from "../../ui/lists/_HasLingeringListSelections";
import type { ItemProps } from "../../ui/lists/_IsList";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { SimpleList } from "../../ui/lists/SimpleList";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { FOLDER } from "../controllers/ViewController";
import { type FolderItem, isFolder, isItemAvailable, isItemCached } from "./folderItems";

/** What the list asks of the controller that made it. */
interface FolderListController {
  canItemLinger(item: FolderItem): boolean;
  /** Answers true when it has done something about the press. */
  itemLongPressed(item: FolderItem): boolean;
}

const markup = (description: string) =>
  `<div class="item {@cls}" idx="{@idx}" style="{@style}"><h3>{@n}</h3>${description}<i></i></div>`;
const PLAIN = markup("");
const DESCRIBED = markup("<h4>{@desc}</h4>");

@scriptClass("zorvquib.android.ui.FolderView")
export class FolderView extends mix(SimpleList, _HasLingeringListSelections) {
  override allowTouchBubble = false;
  override useSelectScroll = true;
  override highlightOnSelect = true;
  override hasEvenRows = true;
  override itemsFloat = true;
  controller?: FolderListController;
  /** Stands in place of the items once it is known that there are none. */
  emptyText = "";
  override listHooks = {
    select(this: FolderView, node: HTMLElement) {
      this.glow(node);
    },
    unselect(this: FolderView, node: HTMLElement) {
      this.fade(node);
    },
  };

  override postBuildRendering(): boolean | void {
    if (this.emptyText && !this.items.length) {
      const note = Object.assign(document.createElement("div"), { className: "txtEmpty", textContent: this.emptyText });
      this.itemsContainerNode!.before(note);
    }
    return super.postBuildRendering();
  }

  override getItemMarkup({ desc }: FolderItem): string {
    return desc ? DESCRIBED : PLAIN;
  }

  override getItemProps(item: FolderItem, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.n = string.toMarkup(props.n);
    props["desc"] = string.toMarkup(item.desc);
    const isCached = isItemCached(item);
    props.addCls(`ty${item.st ?? FOLDER}`);
    if (item.desc) props.addCls("desc");
    if (isCached && !isFolder(item)) props.addCls("cached");
    else if (item["isc"]) props.addCls("isc");
    if (item.unread) props.addCls("new");
    if (!isCached && !isItemAvailable(item, true)) props.addCls("disabled");
    return props;
  }

  override canItemLinger(item: FolderItem): boolean {
    return this.controller?.canItemLinger(item) !== false;
  }

  /** What can't be opened can't be chosen. */
  preselectionChange({ added }: SelectionEvent): boolean {
    const item = added?.length ? this.items[indexOf(added[0]!)] : undefined;
    return !item || isItemAvailable(item);
  }

  override touchSelectBegin(touch: Touch): any {
    const item = this.items[this.getItemIdxTouch(touch)];
    if (item && this.controller?.itemLongPressed(item)) return false;
    return super.touchSelectBegin(touch);
  }

  /** Shows other items, scrolled to where they were left: to a position, or to an item when its position is of no use. */
  showItems(items: FolderItem[], { idx = -1, origin, offsetIdx }: ListState = {}): void {
    this.items = items;
    this.restoreListState(idx, origin && { ...origin });
    this.scrollerConfig["offsetIdx"] = offsetIdx;
    // The height of the rows may be another one here.
    this.rowHeight = -1;
    this.refresh();
  }
}

export interface ListState {
  /** The selected item. */
  idx?: number;
  origin?: { x: number; y: number };
  /** The item at the top of the view. */
  offsetIdx?: number;
}
