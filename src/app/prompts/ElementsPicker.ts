import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { WebElement, WebElements } from "../../filtering/server/WebElements";
import { _IsIncFetchTouchList } from "../../ui/lists/_IsIncFetchTouchList";
import { MobileCheckList } from "../../ui/lists/MobileCheckList";

interface Shown extends Pick<WebElements, "next"> {
  items?: WebElement[];
  totalSize?: number;
}
const NOTHING: Shown = { items: [], totalSize: 0, next() {} };

/**
 * Chooses elements from a list that is fetched as one scrolls. What is chosen stays so whatever the list shows: all
 * elements, the chosen ones, or what a search has found.
 */
@scriptClass("zorvquib.android.ui.ElementsPicker")
export class ElementsPicker extends mix(MobileCheckList, _IsIncFetchTouchList) {
  override beginsAtChoice = false;
  browseElements?: Shown | null;
  /** Otherwise only what is chosen shows. */
  viewAll = true;
  /** The height with all elements; the dialog keeps it when fewer show. */
  elasticHeight?: number;
  /** While a search is on: what was there before. */
  private beforeSearch?: { elements?: Shown | null; chosen: WebElement[] };
  /** In a list with one choice: the user has made it. */
  onpick?(): void;

  _onbrowseElementsChange(): void {
    const elements = this.browseElements ?? NOTHING;
    if (!this.viewAll && !this.beforeSearch) this.showElements({ ...NOTHING, items: this.getSelectedItems() });
    else this.showElements(elements);
  }

  _onviewAllChange(): void {
    if (!this.viewAll) this.keepHeight();
    this._onbrowseElementsChange();
  }

  /** Nothing shows until something is found. */
  enterSearchMode(): void {
    this.beforeSearch = { elements: this.browseElements, chosen: this.getSelectedItems() };
    this.keepHeight();
    this.set("browseElements", NOTHING);
  }

  search(found: Shown): void {
    this.set("browseElements", found);
    this.showItem(0);
    if (found.items?.length) return;
    const none = Object.assign(document.createElement("p"), {
      textContent: desc(13779, "No elements match your search"),
    });
    this.itemsContainerNode?.append(none);
  }

  /** What was chosen during the search is undone. */
  clearSearch(): void {
    if (this.beforeSearch) this.showElements(NOTHING, this.beforeSearch.chosen);
    this.browseElements = NOTHING;
  }

  exitSearchMode(showsAll: boolean): void {
    const elements = this.beforeSearch?.elements;
    this.beforeSearch = undefined;
    this.set("browseElements", showsAll ? elements : { ...NOTHING, items: this.getSelectedItems() });
  }

  override singleSelect(index: number, silent?: unknown, position?: number): void {
    const before = this.selectedIndices;
    super.singleSelect(index, silent, position);
    if (index > -1 && !silent && !this.multiSelect && this.selectedIndices !== before) this.onpick?.();
  }

  private keepHeight(): void {
    this.elasticHeight ??= Number.parseInt(this.height ?? "", 10) || undefined;
  }

  private showElements(elements: Shown, chosen = this.getSelectedItems()): void {
    const { items = [], totalSize = 0 } = elements;
    this.skipEvent = true;
    this.supportsIncFetch = false;
    // A copy: the elements collect their blocks themselves.
    this.set("items", [...items]);
    this.selectItems(chosen, true);
    this.supportsIncFetch = items.length < totalSize;
    this.ifDataHelper = this.supportsIncFetch ? (elements as any) : null;
    this.updateScroller();
    this.skipEvent = false;
  }
}
