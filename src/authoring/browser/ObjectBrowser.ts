/**
 * Walks the server's folders. Each folder that is opened becomes a page; the pages stay, so that the way back needs no
 * request. What is chosen goes to the opener's callbacks.
 */
import { scriptClass } from "../../core/classes";
import { ref } from "../../core/registry";
import { type AnyMap, zorvquib } from "../../core/root";
import { failureText, type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { Booklet } from "../../ui/booklet/Booklet";
import type { FishEyeContainer } from "../../ui/booklet/FishEyeContainer";
import { giveKeys } from "../../ui/buttonKeys";
import type { DropDownButton } from "../../ui/dropdowns/DropDownButton";
import type { ChangeEvent } from "../../ui/mapped/_ListBase2Selections";
import type { SearchBox2 } from "../../ui/search/SearchBox2";
import type { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { isTouchApp } from "../../widgets/template";
import { newBrowserParts } from "./browserParts";
import type { IncFetch } from "./IncFetch";
import { type BlockSource, IncFetchOBList } from "./IncFetchOBList";
import { chainOf, type FolderPath, type PathNode } from "./navigator";
import { OBList } from "./OBList";
import type { BrowseConfig, FolderRequest, ObjectBrowserDataProvider } from "./ObjectBrowserDataProvider";
import { isClosed, isFolder, isPlaceholder, type ObjectItem, toRows } from "./objects";
import { nameFolders } from "./systemFolders";

/** An object and the name of its method. */
export type Callback = [object: any, method: string];

/** The server's answer for a folder. */
export interface FolderResult extends FolderPath {
  did: string;
  n: string;
  items?: ObjectItem[];
  /** Position of the first object, from 1, size of the block, and number of all objects. */
  bb?: number;
  bc?: number;
  sz?: number;
  /** Id of the folder above. */
  pf?: string;
}

/** A folder that has been opened. */
export interface FolderPage extends FolderResult {
  items: ObjectItem[];
  _w: OBList;
  /** What it is found by. */
  _k: string;
  /** Where more of the folder comes from, while its list shows what was found. */
  _more?: BlockSource | null;
  /** Counts what the list was asked to show: a late answer must not replace it. */
  _version: number;
  /** Where the list was scrolled to. */
  _top?: number;
}

/** Milliseconds until a wait shows, and after a page has come in which no other folder opens. */
const PATIENCE = 300;
const REST = 300;
/** Objects in a block of what was found. */
const FOUND_COUNT = 50;

const call = (callback: Callback | undefined, ...args: unknown[]) => callback?.[0]?.[callback[1]]?.(...args);

@scriptClass("zorvquib.ObjectBrowser")
export class ObjectBrowser extends Box {
  /** Makes the pages' lists, rendered, in place of the browser. */
  static widgetHandler?: (browser: ObjectBrowser, folder: FolderResult, multiSelect: boolean) => any;

  /** Where browsing begins: a folder, or else the first one of that type, or else of the folder-links context. */
  rootFolderID?: string;
  rootFolderType?: number | string;
  folderLinksContextId?: number | string;
  /** Types and subtypes of objects, with commas between them. */
  browsableTypes?: string;
  /** What the documents must be made for, as numbers with commas between them. */
  browsableViewMedias?: string;
  includeObjectDesc = false;
  /** Session state. */
  sId?: string;
  enableQuickSearch?: unknown;
  quickSearch?: boolean;
  useOldSearch = false;
  blockCount = 50;
  minSearchLength = 2;
  multiSelect = false;
  closeOnSelect = true;
  closeable = true;
  fishEyeVisible = false;
  searchVisible = true;
  upButtonVisible = false;
  /** The way to a folder begins at the top. */
  showCompletePath = true;
  /** More of a folder comes when its list is scrolled to the end; otherwise there are pages to turn. */
  scrollableIncFetch = false;
  /** Only a double click selects. */
  useDblSelect?: boolean;
  /** A click selects, and a double click has a callback of its own. */
  useBothSglDblSelect = false;
  displaySaveLabel = false;
  onSelectCB?: Callback;
  onDblSelectCB?: Callback;
  onCloseCB?: Callback;
  onBrowseFolder?: Callback;
  /** Gets the error of a folder that could not be opened; otherwise the user is told. */
  onError?: (error: any) => void;
  /** Further entries of the navigator. */
  extraDDItems?: PathNode[];
  /** Runs with the navigator whenever it opens. */
  getRecents?: (popup: any) => void;
  /** What is closed in place of the browser. */
  ctx?: any;
  dataProvider?: ObjectBrowserDataProvider;

  pageCache: FolderPage[] = null!;
  /** The index of the page on show. */
  currentPage = -1;
  currentFolder?: FolderPage;
  canGoUp = true;
  obList?: OBList;
  /** A folder is being opened: no other row opens one. */
  onBrowsing = false;
  /** Counts the calls of `browse`: an answer for an earlier one comes too late. */
  _browsings = 0;

  titleBar!: Box & { title: DropDownButton; upButton: Button };
  fishEye!: FishEyeContainer;
  searchUpBar!: Box & { obSearchBox: SearchBox2 };
  booklet!: Booklet;
  obIncFetch!: IncFetch;
  override cssClass = "zorvquib-ObjectBrowser";
  override cssDisplay = "flex";

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.pageCache = [];
    this.children ??= newBrowserParts(this);
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    giveKeys(this.titleBar.domNode!);
    if (this.currentPage >= 0) this._oncurrentPageChange();
    return result;
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.dropPages(0);
    super.destroy(keepDom);
  }

  // Folders

  /** Begins anew with these settings. */
  browse(settings?: AnyMap | null, callbacks?: RequestCallbacks): void {
    for (const name in settings) this.set(name, settings[name]);
    this._browsings++;
    this.onBrowsing = false;
    this.endWait();
    this.dropPages(0);
    this.currentPage = -1;
    const { obSearchBox } = this.searchUpBar;
    if (obSearchBox.hasRendered) obSearchBox.clear();
    this.openFolder(undefined, callbacks);
  }

  browseFolder(did: string, n: string): void {
    this.openFolder({ did, n });
  }

  goUp(): void {
    const { pf } = this.currentFolder ?? {};
    if (this.canGoUp && pf) this.openFolder({ did: pf, n: "" });
  }

  /** Shows a page that has been opened before. */
  goToPage(index: number): void {
    if (index !== this.currentPage && this.pageCache[index]) this.showPage(index);
  }

  /** Without a folder, the first one opens. */
  openFolder(folder?: { did: string; n: string; acg?: unknown }, callbacks?: RequestCallbacks): void {
    call(this.onBrowseFolder, folder);
    if (isClosed(folder)) {
      this.onBrowsing = false;
      return;
    }
    const folderId = folder ? folder.did : this.rootFolderID;
    const request: FolderRequest = folderId ? { folderId } : { folderType: this.rootFolderType };
    const key = `${folderId || this.rootFolderType || this.folderLinksContextId}`;
    const known = this.findPage(key);
    if (known >= 0) {
      this.showPage(known);
      return;
    }
    this.waitSoon();
    const isAwaited = this.newTicket();
    const own: RequestCallbacks = {
      needsAnswer: true,
      success: (answer: FolderResult) => {
        if (!isAwaited()) return;
        this.endWait();
        this.addPage(answer, key);
      },
      failure: (error) => {
        if (!isAwaited()) return;
        this.endWait();
        this.onBrowsing = false;
        if (this.onError) this.onError(error);
        else zorvquib.alert(failureText(error));
      },
    };
    this.getDataProvider().fetchFolderContents(this, request, wrapCallbacks(callbacks, own));
  }

  getDataProvider(): ObjectBrowserDataProvider {
    this.dataProvider ??= this.addDisposable(ref("zorvquib.ObjectBrowserDataProvider"));
    return this.dataProvider!;
  }

  /** Answers whether the browser still waits for what is asked for now. */
  private newTicket(): () => boolean {
    const browsing = this._browsings;
    return () => !this.destroyed && browsing === this._browsings;
  }

  private waitSoon(): void {
    this.later(() => this.booklet.set("waiting", true), { after: PATIENCE, name: "wait" });
  }

  private endWait(): void {
    this.stopLater("wait");
    this.booklet.set("waiting", false);
  }

  // Pages

  /** The nearest page of that folder, first among those behind the current one. */
  private findPage(key: string): number {
    const { pageCache, currentPage } = this;
    const behind = pageCache.findIndex(({ _k }, index) => index > currentPage && _k === key);
    return behind >= 0 ? behind : pageCache.slice(0, Math.max(currentPage, 0)).findLastIndex(({ _k }) => _k === key);
  }

  /** The page comes behind the current one, in place of those that were there. */
  private addPage(answer: FolderResult, key: string): void {
    const folder = nameFolders(answer);
    const items = toRows(folder.items, this.browsableViewMedias);
    const page = { ...folder, items, _k: folder.did || key, _version: 0 } as FolderPage;
    page._w = this.newList(page);
    page._more = page._w instanceof IncFetchOBList ? page._w.ifDataHelper : null;
    const index = this.currentPage + 1;
    this.dropPages(index);
    this.pageCache.push(page);
    this.cacheChange();
    this.showPage(index);
  }

  private newList(page: FolderPage): OBList {
    const { multiSelect, useDblSelect, useBothSglDblSelect } = this;
    const made = ObjectBrowser.widgetHandler?.(this, page, multiSelect);
    const list: OBList =
      made ?? (this.scrollableIncFetch ? this.newScrollingList(page) : new OBList({ items: page.items, multiSelect }));
    // A finger has no key to hold.
    if (multiSelect && isTouchApp()) list.selectionPolicy = "toggle";
    list.attachEventListener("change", this.id, "navigate");
    if (useDblSelect || useBothSglDblSelect) list.attachEventListener("dblclick", this.id, "dblselect");
    return list;
  }

  private newScrollingList(page: FolderPage): OBList {
    const { items, bb = 1, bc = this.blockCount, sz = 0 } = page;
    const browseConfig = { ...this.configFor(page), blockBegin: bb, blockCount: bc, totalSize: sz };
    const list = new IncFetchOBList({ items, multiSelect: this.multiSelect, browseConfig });
    list.onwaitingChange = () => {
      if (list !== this.obList) return;
      // The rows that are there stay in view.
      css.toggleClass(this.booklet.domNode, "more", list.waiting);
      this.booklet.set("waiting", list.waiting);
    };
    return list;
  }

  private configFor({ did }: FolderPage): Omit<BrowseConfig, "blockBegin" | "blockCount" | "totalSize"> {
    const { folderLinksContextId, browsableTypes, browsableViewMedias } = this;
    const dataProvider = this.getDataProvider();
    return { folderLinksContextId, rootFolderID: did, browsableTypes, browsableViewMedias, dataProvider };
  }

  private showPage(index: number): void {
    const page = this.pageCache[index]!;
    const { booklet, currentFolder: before } = this;
    const hasFocus = !!booklet.domNode?.contains(document.activeElement);
    // An element that leaves the page forgets it.
    if (before?._w instanceof IncFetchOBList) before._top = before._w.scrollNode?.scrollTop;
    const list = (this.obList = page._w);
    css.removeClass(booklet.domNode, "more");
    booklet.turn(list, index > this.currentPage);
    this.later(() => (this.onBrowsing = false), { after: REST, name: "rest" });
    this.set("currentFolder", page);
    this.set("currentPage", index);
    this.updateUpButton(page);
    if (list instanceof IncFetchOBList && list.scrollNode) {
      list.initScroll();
      list.updateScrollbars();
      list.scrollNode.scrollTop = page._top ?? 0;
    }
    // The keyboard goes on in the new list.
    if (hasFocus) list.domNode?.focus({ preventScroll: true });
  }

  private dropPages(from: number): void {
    for (const { _w } of this.pageCache.splice(from)) _w.destroy();
    if (!this.pageCache.length) this.currentFolder = this.obList = undefined;
  }

  updateUpButton(folder: FolderResult): void {
    this.set("canGoUp", !!folder.pf && chainOf(folder).length > 1);
  }

  /** The strip gets a list of its own: it tells by that whether there is something new. */
  cacheChange(): void {
    if (this.fishEyeVisible) this.fishEye.setItems([...this.pageCache]);
  }

  onFishEyeChange({ value }: { value: number }): void {
    this.goToPage(value);
  }

  _oncurrentPageChange(): void {
    const page = this.pageCache[this.currentPage];
    if (!page) return;
    if (this.fishEyeVisible) this.fishEye.setSelectedIndex(this.currentPage);
    this.titleBar.title.set("text", page.n);
    this.resetSearch(page);
    this.showPageCount(page);
  }

  // What the user chooses

  /** Other rows are selected in the list of a page. */
  navigate({ src: list, added, removed }: ChangeEvent): void {
    const { multiSelect, onBrowsing } = this;
    const chosen: ObjectItem[] = list.getSelectedItems();
    // The folder that is being opened is no longer selected.
    if (multiSelect && onBrowsing && !added?.length) return;
    const isOne = !multiSelect || (chosen.length === 1 && (!removed?.length || !!added?.length));
    const item = isOne ? chosen[0] : undefined;
    if (item && isPlaceholder(item)) return;
    if (item && isFolder(item)) {
      if (onBrowsing) return;
      this.onBrowsing = true;
      if (multiSelect) list.clearSelect();
      this.openFolder(item);
    } else if (multiSelect) this.select(chosen);
    else if (item && (!this.useDblSelect || this.useBothSglDblSelect)) this.select(item);
  }

  dblselect({ src: list }: { src: OBList }): void {
    const item: ObjectItem | null = list.selectedItem;
    if (!item || isPlaceholder(item) || isFolder(item)) return;
    if (!this.useBothSglDblSelect) {
      this.select(item);
      return;
    }
    call(this.onDblSelectCB, item);
    if (this.closeOnSelect) this.close();
  }

  select(chosen: ObjectItem | ObjectItem[]): void {
    call(this.onSelectCB, chosen);
    if (this.closeOnSelect) this.close();
  }

  close(): void {
    const closed = this.ctx ?? this;
    call(closed.onCloseCB);
    closed.set("visible", false);
  }

  // Blocks of a folder, and what is found in it

  /** Fetches the current folder again, from that position on. */
  refreshContent(blockBegin: number): void {
    this.fetchBlock(blockBegin);
  }

  /** The bar asks for a page, which counts from 1. */
  fetchPage(number: number): void {
    const { cp } = this.obIncFetch;
    this.showPages(this.obIncFetch.np, number);
    // Not what is typed only: the pages are those of what is on show.
    const pattern = this.isSearching() ? this.searchUpBar.obSearchBox.searchPattern : "";
    this.fetchBlock((number - 1) * this.blockCount + 1, pattern, () => this.showPages(this.obIncFetch.np, cp));
  }

  private fetchBlock(blockBegin: number, searchPattern?: string, onFailure?: () => void): void {
    const page = this.pageCache[this.currentPage];
    if (!page) return;
    const version = ++page._version;
    const isPageAwaited = this.newTicket();
    const isAwaited = () => isPageAwaited() && !page._w.destroyed && version === page._version;
    const request: FolderRequest = { folderId: page.did, blockBegin };
    if (searchPattern) Object.assign(request, { searchPattern, recursive: 1 });
    this.waitSoon();
    this.getDataProvider().fetchFolderContents(this, request, {
      needsAnswer: true,
      success: (answer: FolderResult) => {
        if (!isAwaited()) return;
        const rows = toRows(answer.items, this.browsableViewMedias);
        if (!searchPattern) {
          page.items = rows;
          page.bb = answer.bb ?? blockBegin;
          if (page._more?.browseConfig) page._more.browseConfig.blockBegin = page.bb;
          if (page === this.currentFolder) this.resetSearch(page);
        }
        this.showRows(page, rows);
      },
      failure: (error) => {
        if (!isAwaited()) return;
        if (page === this.currentFolder) onFailure?.();
        zorvquib.alert(failureText(error));
      },
      complete: () => {
        if (isPageAwaited()) this.endWait();
      },
    });
  }

  /** The list keeps the numbers of its selected rows, which are other objects now. */
  private showRows({ _w: list }: FolderPage, rows: ObjectItem[], more?: BrowseConfig | BlockSource | null): void {
    if (list.items === rows) return;
    list.clearSelect(true);
    if (more && list instanceof IncFetchOBList) list.showItems(rows, more);
    else list.set("items", rows);
  }

  /** The search begins anew, with what the page's folder holds. */
  private resetSearch(page: FolderPage): void {
    const box = this.searchUpBar.obSearchBox;
    if (!this.searchVisible || !box.hasRendered) return;
    const { items, sz = 0, bb = 1, did } = page;
    Object.assign(box, { items: undefined, rootCacheItems: items, totalSize: sz, blockBegin: bb, rootID: null });
    box.set("rootID", did);
    box.clearSearch();
  }

  /** The search box has an outcome: what it has found, or that there is nothing to search for. */
  showFound(found: ObjectItem[]): void {
    const page = this.pageCache[this.currentPage];
    if (!page) return;
    page._version++;
    if (this.isSearching()) {
      const config = {
        ...this.configFor(page),
        searchPattern: this.searchUpBar.obSearchBox.searchPattern,
        recursive: 1,
      };
      const more = { ...config, blockBegin: 1, blockCount: FOUND_COUNT, totalSize: 0 };
      this.showRows(page, toRows(found, this.browsableViewMedias), more);
    } else if (page._w.items !== page.items) {
      // A list that fetches more has made the old one its own.
      page.items = [...page.items];
      this.showRows(page, page.items, page._more);
    }
  }

  /** The search box tells how many pages there are, and which one it has. */
  showFoundPages({ np, cp }: { np: number; cp: number }): void {
    const page = this.pageCache[this.currentPage];
    if (!page) return;
    if (!this.isSearching()) this.showPageCount(page);
    else if (page._w instanceof IncFetchOBList) {
      const { browseConfig } = page._w.ifDataHelper ?? {};
      if (browseConfig) browseConfig.totalSize = np * FOUND_COUNT;
      page._w.initScroll();
    } else this.showPages(np, cp);
  }

  private isSearching(): boolean {
    const { searchPattern, minSearchLength } = this.searchUpBar.obSearchBox;
    return !!searchPattern && searchPattern.length >= minSearchLength;
  }

  private showPageCount({ sz = 0, bb = 1, bc = this.blockCount }: FolderPage): void {
    if (!this.scrollableIncFetch) this.showPages(Math.ceil(sz / bc), Math.ceil(bb / bc));
  }

  private showPages(np: number, cp: number): void {
    const bar = this.obIncFetch;
    Object.assign(bar, { np, cp });
    if (np > 1) bar.refresh();
    bar.set("visible", np > 1);
    css.toggleClass(this.domNode, "show-inc-fetch", np > 1);
  }
}
