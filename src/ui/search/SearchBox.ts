/** The search field of mobile views: Enter searches, and the sign at its end empties it. */
import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { TextBox } from "../inputs/TextBox";

const { onvalueChange } = TextBox.prototype.markupMethods;

/** Milliseconds of rest before a search while the user types. */
const TYPING_DELAY = 500;

/** How keys lead to searches. */
export interface SearchStrategy {
  enter(box: SearchBox, text: any): void;
  type(box: SearchBox, text: any): void;
}

const strategy: SearchStrategy = {
  enter: (box, text) => box.searchFunc(text),
  type: (box, text) => void box.later(() => box.searchFunc(text), { after: TYPING_DELAY, name: "search" }),
};

@scriptClass("zorvquib.android.ui.SearchBox")
export class SearchBox extends mix(TextBox, _TouchGestures) {
  searchStrategy = strategy;
  /** For owners: what their search has found. */
  searchResult: any = null;
  /** Searched for in place of the typed text, once. */
  searchValue?: string | null;
  override monitorInputs = true;
  override markupMethods: MarkupMethods = {
    ...TextBox.prototype.markupMethods,
    onvalueChange(this: SearchBox) {
      onvalueChange!.call(this);
      css.toggleClass(this.inputNode, "clear", this.value);
    },
  };
  searchFunc(_text: any): void {}
  clearFunc(): void {}

  _onEnter(): void {
    const text = this.searchValue ?? this.value;
    this.searchValue = null;
    this.searchStrategy.enter(this, text);
  }

  clearSearch(): void {
    this.clearFunc();
  }

  override touchTap({ pageX }: Touch): void {
    const input = this.inputNode!;
    const { left, width } = input.getBoundingClientRect();
    const padding = Number.parseFloat(getComputedStyle(input).paddingRight) || 0;
    if (!this.value || pageX - window.scrollX - left < width - padding) return;
    this.set("value", "");
    this.clearSearch();
  }
}
