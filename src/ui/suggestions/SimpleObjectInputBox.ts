/** A field for several objects: the chosen ones stand in a row, and the text behind them searches for the next one. */

import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { Enum_Keys } from "../../widgets/keys";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { _IsList, type ItemProps } from "../lists/_IsList";
import { ListBase } from "../lists/ListBase";
import { _HasSuggestion, type Suggestion } from "./_HasSuggestion";

/** Milliseconds from the first key of several to the search. */
const KEY_DELAY = 200;
/** Pixels of a chip beside its name. */
const CHIP_REST = 24 * plainPixel();

const STATE = {
  /** Only the chips show. */
  DEFAULT: 1,
  /** The input waits behind the chips. */
  ADDING: 2,
  EMPTY: 3,
  /** No more objects may be added. */
  FULL: 4,
} as const;
type State = (typeof STATE)[keyof typeof STATE];

const CHIP =
  `<div class="item {@cls}" idx="{@idx}" style="{@style}"><div class="elem">{@markup}</div>` +
  `<div class="zorvquib-SimpleObjectInputBox-del"></div></div>`;

@scriptClass("zorvquib.SimpleObjectInputBox")
export class SimpleObjectInputBox extends mix(ListBase, _IsList, _HasSuggestion, _HasScroller, _TapsClick) {
  static STATE = STATE;
  override itemField = "n";
  /** Shown while there are no objects. */
  emptyText = "";
  /** One of `STATE`; 0 before the first rendering. */
  state: State | 0 = 0;
  /** Pixels, or a value of the style. */
  maxItemWidth: number | string = "none";
  /** Searches a moment after the first of several keys, not with each. */
  useKeyDelay = false;
  /** Searches when the user presses Enter. */
  hitEnterToTest = false;
  maxObjectCount: number | null = null;
  override useRichTooltip = true;
  inputBox!: HTMLInputElement;
  emptyTextNode!: HTMLElement;
  /** The text that was searched for last. */
  _searched = "";
  /** The text with which Enter came before its answer. */
  _entered = "";

  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase zorvquib-SimpleObjectInputBox {@cssClass}" style="{@cssText}" zorvAttach:click>` +
    `<div class="zorvquib-SimpleObjectInputBox-container"><input autocomplete="off" enterkeyhint="go" placeholder=" " zorvAttach:keydown,keyup,input,blur></div>` +
    `<div class="zorvquib-SimpleObjectInputBox-empty">{@en@emptyText}</div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(0),
    scrollboxNode: slot(0),
    inputBox: slot("input"),
    emptyTextNode: slot(-1),
  };

  override setupScrollNodes(): void {
    this.scrollNode = this.itemsContainerNode!;
  }

  /** The chips come in front of the input. */
  override paint(): void {
    const { inputBox, itemsContainerNode } = this;
    super.paint();
    itemsContainerNode!.append(inputBox);
  }

  override afterRender(): void {
    super.afterRender();
    this.setDefaultState();
  }

  /** What is being typed stays, whatever objects come. */
  override _set_items(_name: string, items: any[] | null): boolean {
    if (items === this.items) return false;
    this.items = items ?? [];
    this.clearSelect(true);
    if (!this.hasRendered) return true;
    for (const chip of this.itemsContainerNode!.querySelectorAll(":scope > .item")) chip.remove();
    this.inputBox.insertAdjacentHTML("beforebegin", this.itemsMarkup(0, this.items.length - 1));
    if (this.state !== STATE.ADDING || !this.getSearchPattern() || this.isFull()) this.setDefaultState();
    return true;
  }

  override getItemMarkup(): string {
    return CHIP;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.markup = string.toMarkup(item[this.itemField]);
    const width = Number.parseFloat(`${this.maxItemWidth}`);
    if (this.maxItemWidth) props.addStyle(`max-width:${width > 0 ? `${width - CHIP_REST}px` : this.maxItemWidth}`);
    return props;
  }

  override widgetResized(): void {
    super.widgetResized();
    const width = Number.parseInt(this.width ?? "", 10);
    if (!(width > 0) || !this.emptyTextNode) return;
    this.emptyTextNode.style.maxWidth = `${width}px`;
    const chips = this.itemsContainerNode!.querySelectorAll<HTMLElement>(":scope > .item");
    for (const chip of chips) chip.style.maxWidth = `${width - CHIP_REST}px`;
  }

  // States

  isFull(): boolean {
    return this.maxObjectCount != null && this.items.length >= this.maxObjectCount;
  }

  setDefaultState(): void {
    this.setState(!this.items.length ? STATE.EMPTY : this.isFull() ? STATE.FULL : STATE.DEFAULT);
  }

  setState(state: State): void {
    if (!this.hasRendered) return;
    const isAdding = state === STATE.ADDING;
    if (!isAdding) {
      this.stopLater("search");
      this._searched = this._entered = this.inputBox.value = "";
    }
    this.state = state;
    css.toggleClass(this.domNode, "empty", state === STATE.EMPTY);
    css.toggleClass(this.domNode, "adding", isAdding);
    if (isAdding) this.inputBox.focus();
    this.updateScrollbars();
  }

  /** The input waits for the next object, if there may be one. */
  goOn(): void {
    this.later(() => !this.isFull() && this.setState(STATE.ADDING), { name: "goOn" });
  }

  // Presses and keys

  override _onclick(event: DomEvent): void {
    const target: Element = event.getTarget();
    if (target.closest(".zorvquib-SimpleObjectInputBox-del")) {
      this.hideTooltip();
      const chip = this.getItemFromTarget(target);
      this.set(
        "items",
        this.items.filter((item) => item !== chip),
      );
    } else if (!this.isFull()) this.setState(STATE.ADDING);
  }

  prekeydown(event: DomEvent): boolean | void {
    const { ENTER, TAB, ESCAPE, BACKSPACE, UP_ARROW, DOWN_ARROW } = Enum_Keys;
    switch (event.e.keyCode) {
      case DOWN_ARROW:
        this.nextHighlight();
        break;
      case UP_ARROW:
        this.preHighlight();
        break;
      case TAB:
      case ENTER:
        if (this.suggestionShown || this.hitEnterToTest || event.e.keyCode === ENTER) this.confirm(event);
        break;
      case ESCAPE:
        this.leave();
        break;
      case BACKSPACE:
        if (!this.inputBox.value && !page.zorvApp?.serverProxy?.hasRequests?.()) this.removeLast(event);
        break;
      default:
    }
  }

  prekeyup(event: DomEvent): boolean | void {
    if (!this.getSearchPattern()) event.preventDefault();
  }

  /** Each change of the text. Keyboards that suggest words release no keys, and others also those that change nothing. */
  preinput(_event: DomEvent): boolean | void {
    this.startSearch();
  }

  /** Without open suggestions the user has left the field. */
  preblur(_event: DomEvent): boolean | void {
    if (!this.suggestionShown && this.state === STATE.ADDING) this.setDefaultState();
  }

  search(): void {
    const text = this.getSearchPattern();
    if (!text || text === this._searched) return;
    this._searched = text;
    this.showSuggestion(text);
  }

  // Suggestions

  /** Keyboards put a blank behind each word that they suggest, and copied names may have one in front. */
  override getSearchPattern(): string {
    return this.inputBox?.value.trim() ?? "";
  }

  override getSuggestionPos(): AnyMap {
    const { x, y, h } = dom.position(this.inputBox, true);
    return { target: this.inputBox, left: `${x}px`, top: `${y + h}px`, zIndex: 100 };
  }

  override onSuggestionItemSelect(chosen: Suggestion | Suggestion[]): void {
    this.setDefaultState();
    if ([chosen].flat().length) this.set("items", this.items.concat(chosen));
    this.hideSuggestion();
    this.goOn();
  }

  /** The press that closed the list may have come after the one that took the focus away. */
  override suggestionsClosed(): void {
    // The same text may be searched for once more.
    this._searched = this._entered = "";
    if (this.state === STATE.ADDING && document.activeElement !== this.inputBox) this.setDefaultState();
  }

  // Tooltips

  override showTooltip(event: any, win: Window): void {
    const chip = this.getItemNodeFromTarget(dom.eventTarget(win, event));
    const name = chip && this.items[Number(chip.getAttribute("idx"))]?.n;
    const refNode = chip?.querySelector<HTMLElement>(".elem");
    if (!name || !refNode) return;
    this.richTooltip = {
      refNode,
      posType: "TC",
      left: refNode.offsetWidth / 2,
      top: refNode.offsetHeight + 11,
      cssClass: "qx-regular qx-tooltip-A A-center",
      content: string.toMarkup(name),
    };
    super.showTooltip(event, win);
  }

  private startSearch(): void {
    this._entered = "";
    if (!this.getSearchPattern()) {
      this._searched = "";
      this.hideSuggestion();
      return;
    }
    if (this.hitEnterToTest) return;
    if (!this.useKeyDelay) this.search();
    else if (!this.isLater("search")) this.later("search", { after: KEY_DELAY, name: "search" });
  }

  /** Takes the marked suggestion, if the typed text has found it. Otherwise Enter searches, or waits for the answer. */
  private confirm(event: DomEvent): void {
    event.preventDefault();
    if (!this.suggestionShown || this._found !== this.getSearchPattern()) {
      this._entered = this.getSearchPattern();
      this.search();
      return;
    }
    const marked = this.getSelected();
    if (marked) this.handleSuggestionItemSelect(marked);
    else this.leave();
  }

  private leave(): void {
    this.hideSuggestion();
    this.setDefaultState();
  }

  protected removeLast(event: DomEvent): void {
    event.preventDefault();
    const { zorvApp } = page;
    if (zorvApp) {
      // The key means "back" elsewhere in the app.
      zorvApp.ignoreBackSpace = true;
      setTimeout(() => {
        zorvApp.ignoreBackSpace = false;
      });
    }
    this.set("items", this.items.slice(0, -1));
    this.goOn();
  }
}
