/** Suggestions with the typed text in bold, and with the place and the description of the object under the pointer. */

import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { type AnyMap, zorvquib } from "../../core/root";
import { beginningOf, string } from "../../core/util/string";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import type { ItemProps } from "../lists/_IsList";
import type { Suggestion } from "./_HasSuggestion";
import { SuggestionList } from "./SuggestionList";

/** Object type of functions. */
const FUNCTION = 11;
const LONGEST_DESCRIPTION = 120;
/** Milliseconds that the pointer rests on an item before the server is asked for its place. */
const RESTING_TIME = 200;
/** Pixels between the list and the tooltip beside it. */
const GAP = 6 * plainPixel();

const encode = (text: unknown) => string.toMarkup(text);
const toTitle = (markup: string) => string.decodeHtmlString(markup.replace("<br>", ""));

/** The names of the folders that the server's answer describes. */
function readPath(answer: string): string {
  const path = new DOMParser().parseFromString(answer, "text/xml").querySelector("path");
  return [...(path?.children ?? [])].map((folder) => folder.textContent).join("> ");
}

/** A function as it is called. */
const callForm = ({ did, n, pars }: Suggestion): string =>
  Number(did) < 0 ? `${n}` : `${n}(${(pars ?? []).map((parameter: Suggestion) => parameter.n).join(", ")})`;

@scriptClass("zorvquib.LegacySuggestionList")
export class LegacySuggestionList extends SuggestionList {
  itemDescField = "desc";
  /** What the pointer rests on. */
  targetEl: HTMLElement | null = null;
  targetItem: Suggestion | null = null;

  override getItemProps(item: Suggestion, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    const opener = this.getOpener();
    props.addCls(`zorvquib-suggest-text ${opener?.item2textCss?.(item) ?? ""}`);
    const name = encode(props.n);
    props.markup = opener?.getHighlightedText?.(opener.getSearchPattern(), name) ?? name;
    props.title = this.useRichTooltip ? "" : toTitle(this.tooltipOf(item));
    return props;
  }

  /** The folders, the item's own name unless it is left out, and the beginning of the description; as markup. */
  tooltipOf(item: Suggestion, withoutItem = false): string {
    const { showDesc, showPath } = this.getOpener() ?? {};
    const parts: string[] = [];
    if (showPath) {
      const folders: Suggestion[] | undefined = item.anc?.items;
      const path = folders?.length ? folders.map(({ n }) => encode(n)).join(" > ") : encode(item.path);
      if (path) parts.push(path);
    }
    if (!withoutItem) parts.push(encode(item[this.itemField]));
    const description = `${item[this.itemDescField] ?? ""}`;
    const isLong = description.length > LONGEST_DESCRIPTION;
    const shown = isLong ? `${beginningOf(description, LONGEST_DESCRIPTION)}...` : description;
    return parts.join(" > ") + (showDesc && description ? `\r\n\r\n<br>${encode(shown)}` : "");
  }

  /** Finds out where the object under the pointer lies, unless it is known. */
  _onmouseover(event: { getTarget(): any }): void {
    const item: Suggestion | undefined = this.getItemFromTarget(event.getTarget());
    const opener = this.getOpener();
    this.stopLater("fetchPath");
    if (!item || !((item.t ?? -1) > -1) || !opener?.showPath) return;
    this.targetItem = item;
    this.targetEl = this.getItemNodeFromTarget(event.getTarget());
    if (item.t === FUNCTION && opener.showFunctionSyntaxAsPath) {
      item.path = callForm(item);
      this.showPath(item, true);
    } else if (item.path || item.anc) this.showPath(item);
    else this.later("fetchPath", { after: RESTING_TIME, name: "fetchPath" });
  }

  fetchPath(): void {
    const item = this.targetItem!;
    const callbacks = {
      textResponse: true,
      success: (answer: string) => {
        item.path = readPath(answer);
        this.showPath(item);
      },
    };
    const params = { taskId: "getObjectDetails", objectID: item.did, objectType: item.t };
    zorvquib.xhr?.request("POST", zorvquib.global.zorvConfig?.taskURL, callbacks, params);
  }

  /** The pointer may have moved on meanwhile. */
  showPath(item: Suggestion, withoutItem = false): void {
    const node = this.targetEl;
    if (!node?.isConnected || item !== this.targetItem) return;
    css.addClass(node, "has-path");
    const text = this.tooltipOf(item, withoutItem);
    if (this.useRichTooltip) this.showPathTooltip(node, text);
    else node.title = toTitle(text);
  }

  showPathTooltip(_node: HTMLElement, _content: string): void {}
}

@scriptClass("zorvquib.ui.ScrollableSuggestionList")
export class ScrollableSuggestionList extends mix(LegacySuggestionList, _HasScroller) {
  override useRichTooltip = true;
  override markupString =
    `<div id="{@id}" class="zorvquib-ListBase zorvquib-scrollable-suggestlist {@cssClass}" style="{@cssText}"` +
    ` zorvAttach:click,dblclick,mouseover,mouseout,contextmenu><div class="list-content"><div class="items-container"></div>` +
    `</div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(".items-container"),
    scrollboxNode: slot(0),
    scrollNode: slot(0),
  };

  _onitemsChange(): void {
    this.later(
      () => {
        this.hideTooltip();
        this.updateScrollbars();
      },
      { name: "itemsChange" },
    );
  }

  /** The items are as wide as the list, or wider. */
  override updateScrollbars(): void {
    const { itemsContainerNode: items, scrollNode } = this;
    if (items && scrollNode) items.style.minWidth = `${scrollNode.clientWidth}px`;
    super.updateScrollbars();
  }

  /** Only an item whose place is known has a tooltip. */
  override showTooltip(event: any, win: Window): void {
    if (this.richTooltip?.content) super.showTooltip(event, win);
  }

  override _onmouseover(event: { getTarget(): any; e?: any }): void {
    this.richTooltip = null;
    super._onmouseover(event);
  }

  override showPathTooltip(node: HTMLElement, content: string): void {
    const { x, y, w } = dom.position(node, true);
    this.richTooltip = {
      areaId: `${(this.targetItem as AnyMap)._renderIdx}text`,
      cssClass: "qx-regular qx-tooltip-C",
      contentNodeCssClass: "regular-unitlist-tooltips",
      posType: "",
      content,
      top: y,
      left: x + w + GAP,
      enableHover: false,
    };
    this.showTooltip(null, window);
  }
}
