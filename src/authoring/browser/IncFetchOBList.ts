/** The objects of a large folder or of a search: the next ones come when the list is scrolled to its end. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { zorvquib } from "../../core/root";
import { _IsIncFetchList, type ItemSource } from "../../ui/mapped/_IsIncFetchList";
import type { DragContext } from "../../widgets/dnd/dnd";
import { onWindowResize } from "../../widgets/popup/pageListener";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { OBList } from "./OBList";
import { type BrowseConfig, nextBlockParams } from "./ObjectBrowserDataProvider";
import { type ObjectItem, visibleItems } from "./objects";

export interface BlockSource extends ItemSource {
  browseConfig?: BrowseConfig;
}

/** Fetches what follows the last block of a folder or a search. */
function blocksAfter(list: IncFetchOBList, browseConfig?: BrowseConfig): BlockSource {
  return {
    browseConfig,
    hasNext() {
      const { blockBegin, blockCount, totalSize } = browseConfig ?? { blockBegin: 0, blockCount: 0, totalSize: 0 };
      return blockBegin + blockCount - 1 < totalSize;
    },
    next(callbacks) {
      if (!browseConfig) return;
      const params = nextBlockParams(browseConfig);
      list.set("waiting", true);
      const { dataProvider } = browseConfig;
      if (dataProvider) dataProvider.serverRequest(params, callbacks);
      else zorvquib.xhr.request("POST", zorvquib.global.zorvConfig?.taskURL, callbacks, params);
    },
  };
}

@scriptClass("zorvquib.zorv.ui.IncFetchOBList")
export class IncFetchOBList extends mix(OBList, _IsIncFetchList, _HasScroller) {
  override cssClass = "zorvquib-OBList zorvquib-IF-OBList";
  override makeObservable = true;
  override renderOnScroll = false;
  /** The next block is on its way. */
  waiting = false;
  browseConfig?: BrowseConfig;
  override ifDataHelper: BlockSource | null = null;
  _stopResizeWatch?: () => void;
  /** For owners. */
  onwaitingChange?(event: any): void;
  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase2 {@cssClass}" style="position:relative;{@cssText}" zorvAttach:keyup,keypress,mousedown,mouseup,dblclick>` +
    `<div class="scroll-box"><div class="zorvquib-ListBase2-itemsContainer" style="position:relative"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    scrollboxNode: slot(0),
    itemsContainerNode: slot(0, 0),
  };

  override init(props?: Props): void {
    super.init(props);
    this.ifDataHelper = blocksAfter(this, this.browseConfig && { ...this.browseConfig });
  }

  override afterRender(): void {
    super.afterRender();
    this.initScroll();
    this.later("fetchIfShort");
    // The phone may be turned.
    this._stopResizeWatch = onWindowResize(this, () => {
      this.updateScrollbars();
      this.fetchIfShort();
    });
  }

  override unrender(keepDom?: boolean): void {
    this._stopResizeWatch?.();
    super.unrender(keepDom);
  }

  override setupScrollNodes(): void {
    this.scrollNode = this.scrollboxNode;
  }

  /** A list that has nothing to scroll can't be scrolled to its end. */
  fetchIfShort(): void {
    const node = this.scrollNode;
    if (node?.clientHeight && node.scrollHeight <= node.clientHeight) this.fetchNext();
  }

  override addItems(items: ObjectItem[]): void {
    const config = this.ifDataHelper?.browseConfig;
    // Not before: a block that could not be fetched is asked for again.
    if (config) config.blockBegin += config.blockCount;
    super.addItems(visibleItems(items, config?.browsableViewMedias));
    this.set("waiting", false);
    if (this.scrollNode) this.updateScrollbars();
  }

  /** The request has ended, and may have failed. */
  override postNext(): void {
    this.set("waiting", false);
    this.later("fetchIfShort");
  }

  /** Shows other items, which may be followed by more of their own. Answers where these come from. */
  showItems(items: ObjectItem[], more: BrowseConfig | BlockSource): void {
    this.ifDataHelper = "hasNext" in more ? more : blocksAfter(this, more);
    this.set("items", items);
  }

  /** Only the bars are dragged. */
  override getDragData(ctxt: DragContext): any {
    return this.isDraggingScrollBar(ctxt) ? super.getDragData(ctxt) : undefined;
  }
}
