/** All elements of an attribute to choose from, with a search. They come block by block as the list is scrolled. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { TextBox } from "../../ui/inputs/TextBox";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { WebCheckList } from "../../ui/lists/WebCheckList";
import { Box } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";
import type { ElementItem } from "../filters/ExprNode";
import { WebElements } from "../server/WebElements";
import { placeholder } from "./placeholders";
import { quietly } from "./walkLists";

/** Elements that are fetched at once, and pixels before the end of the list at which the next ones are. */
const BLOCK = 50;
const NEAR_END = 200 * plainPixel();
/** Milliseconds of rest after which what is typed is searched for. */
const REST = 400;

@scriptClass("zorvquib.ElementsBrowser")
export class ElementsBrowser extends Box {
  override cssClass = "zorvquib-ElementsBrowser";
  attributeID = "";
  /** What the user has chosen, whatever the list shows. */
  selectedItems: ElementItem[] = null!;
  updating = false;
  search!: TextBox;
  list!: WebCheckList;
  status!: Label;
  _elements?: WebElements;
  _isFetching = false;
  /** May add to the parameters of a request. */
  onUpdateBrowseElementsParams?(params: Props): void;

  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.selectedItems ??= [];
    this.children = [
      configure(TextBox, {
        alias: "search",
        hint: desc(2407, "Search"),
        valueChangeDelay: REST,
        onvalueChange: () => this.browse(),
        // After a failure the same text can be searched for again.
        onEnter: () => {
          if (!this._isFetching && !this._elements?.items) this.browse();
        },
      }),
      configure(WebCheckList, {
        alias: "list",
        itemIdField: "v",
        onselectionChange: (event) => this.follow(event),
        onScrollEnd: () => this.fetchMore(),
      }),
      configure(Label, { alias: "status", autoHide: true, visible: false }),
    ];
  }

  /** Shows the attribute's elements from the first one on. */
  initBrowser(): void {
    this.search.set("value", "");
    this.browse();
  }

  private browse(): void {
    const browser = this;
    this._elements?.destroy();
    this._elements = new WebElements({
      source: { did: this.attributeID },
      browseConfig: { searchPattern: this.search.value ?? "", blockCount: BLOCK },
      concat: true,
      getBrowseConfig(this: WebElements, begin?: number) {
        const params = WebElements.prototype.getBrowseConfig.call(this, begin);
        browser.onUpdateBrowseElementsParams?.(params);
        return params;
      },
    });
    quietly(this, () => this.list.set("items", []));
    this.fetch(1);
  }

  private fetchMore(): void {
    const node = this.list.scrollNode;
    if (this._isFetching || !node || !this._elements?.hasNext()) return;
    if (node.scrollHeight - node.scrollTop - node.clientHeight > NEAR_END) return;
    this.fetch(this._elements.size() + 1);
  }

  private fetch(begin: number): void {
    const elements = this._elements!;
    const isLate = () => this.destroyed || this._elements !== elements;
    const end = (text = "") => {
      this._isFetching = false;
      this.status.set("text", text);
    };
    this._isFetching = true;
    this.status.set("text", placeholder("idWait").n);
    elements.getItems(begin, {
      success: ({ items }) => {
        if (isLate()) return;
        end(items.length || begin > 1 ? "" : desc(13779, "No elements match your search"));
        this.add(items);
      },
      failure: () => {
        if (!isLate()) end(placeholder("idErr").n);
      },
      // People may have stopped it.
      complete: () => {
        if (!isLate() && this._isFetching) end();
      },
    });
  }

  private add(items: readonly ElementItem[]): void {
    const chosen = new Set(this.selectedItems.map(({ v }) => v));
    const from = this.list.items.length;
    quietly(this, () => {
      this.list.addItems(items);
      this.list.addSelect(items.flatMap(({ v }, index) => (chosen.has(v) ? from + index : [])));
    });
    this.list.updateScrollbars();
  }

  /** The user's choice outlives the list's items. */
  private follow({ added = [], removed = [] }: SelectionEvent): void {
    if (this.updating) return;
    const { items } = this.list;
    const gone = new Set(removed.map((entry) => items[indexOf(entry)].v));
    const taken = added.map((entry) => items[indexOf(entry)]).map(({ v, n }) => ({ v, n }));
    this.selectedItems = [...this.selectedItems.filter(({ v }) => !gone.has(v)), ...taken];
  }

  override destroy(keepDom?: boolean): void {
    this._elements?.destroy();
    super.destroy(keepDom);
  }
}
