/** The elements that a search has found. The end of the list asks for more of them. */
import { scriptClass } from "../../core/classes";
import { locales } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import type { ItemProps } from "../../ui/lists/_IsList";
import { SuggestionList } from "../../ui/suggestions/SuggestionList";

/** The type of the entry that stands for all that was found. */
export const ALL_FOUND = -100;

@scriptClass("zorvquib.SearchBoxSelectorList")
export class SearchBoxSelectorList extends SuggestionList {
  /** How many people like an element, where the server tells. */
  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    const { wt } = item;
    if (wt)
      props.markup += ` <em>(${num.addSeparators(Number(wt), locales.number.THOUSANDSEPARATOR || ",")} likes)</em>`;
    return props;
  }

  override preBuildRendering(): boolean | void {
    this.allIdx = this.items[0]?.t === ALL_FOUND ? 0 : -1;
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    const node = this.domNode!;
    const isAtEnd = () => Math.ceil(node.clientHeight + node.scrollTop) >= node.scrollHeight;
    node.addEventListener("scroll", () => isAtEnd() && this.getOpener()?.fetchMore(), { passive: true });
  }
}
