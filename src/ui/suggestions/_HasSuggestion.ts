/**
 * Offers what matches the text that is being typed: from the candidates that the widget holds, or from the server. The
 * widget says how to ask the server, what is being typed and where the list opens.
 */
import { type Class, configure, defineMixin, type Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { failureText } from "../../host/request";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { Popup } from "../../widgets/popup/Popup";
import type { Widget } from "../../widgets/Widget";
import { Editor } from "../dialogs/Editor";

/** An object or an element that can be chosen. */
export interface Suggestion {
  n?: string;
  did?: string;
  /** Object type, or `BROWSE`. */
  t?: number;
  [member: string]: any;
}

export interface SuggestionRequest {
  pattern: string;
  blockBegin: number;
  /** -1 for all. */
  blockCount: number;
  isSuggest: true;
  [param: string]: any;
}

export interface SuggestionCallbacks {
  success(answer?: { items?: Suggestion[]; sz?: number } | null): void;
  failure(response?: any): void;
}

/** The type of the entry that opens the object browser. */
const BROWSE = -99;
/** Every widget that asks has the same counter: a later answer goes before an earlier one. */
let requests = 0;

/** What people type stands at the beginning of a word. */
const atWordStart = (pattern: string, flags: string) => new RegExp(`(?<=^|\\s)${string.regEscape(pattern)}`, flags);

const newSuggestionPopup = (list: Props): Props =>
  configure(Popup, {
    cssClass: "zorvquib-ObjectInputBox-suggest",
    locksHover: true,
    children: [list],
    onOpen() {
      const { list, opener } = this as AnyMap;
      css.addClass(this.domNode, opener.suggestionPopupCssClss);
      if (opener.autoSelect) list.singleSelect(0);
    },
    onClose() {
      const { list, opener } = this as AnyMap;
      list.clearSelect();
      if (!opener) return;
      css.removeClass(this.domNode, opener.suggestionPopupCssClss);
      opener.suggestionShown = false;
      opener.suggestionsClosed();
    },
    nudge() {
      const { domNode, opener } = this;
      // The field may have moved since the list opened.
      const { left, top, target } = opener.getSuggestionPos();
      // The list lies on the page, and has letters as large as the field's all the same.
      const { fontSize } = getComputedStyle(opener.domNode);
      Object.assign(domNode!.style, { left, top, fontSize });
      if (opener.nudge) opener.nudge(this);
      else keepInWindow(domNode!, target);
    },
  });

/** A list without room below its field opens above it. Without room for all of it, it is as high as the larger side. */
export function keepInWindow(node: HTMLElement, field?: HTMLElement): void {
  const { style } = node;
  style.removeProperty("--room");
  const { x, y, w, h } = dom.position(node);
  if (x + w > window.innerWidth) style.left = `${Math.max(window.innerWidth - w, 0) + window.scrollX}px`;
  const [above, below] = [dom.position(field).y, window.innerHeight - y];
  if (!field || h <= below) return;
  style.setProperty("--room", `${Math.max(above, below)}px`);
  if (above > below) style.top = `${Math.max(above - h, 0) + window.scrollY}px`;
}

const newBrowserDialog = (): Props =>
  configure(Editor, {
    title: desc(5298, "Select an Object"),
    help: "Select_Objects_dialog_box_.htm",
    children: [{ scriptClass: "zorvquib.ObjectBrowser", alias: "browser", closeable: false, closeOnSelect: false }],
    onOpen() {
      this.opener?.onBrowserOpen?.();
    },
    onClose() {
      this.opener?.onBrowserClose();
    },
  });

export const _HasSuggestion = defineMixin(
  "zorvquib._HasSuggestion",
  <S extends Class<Widget>>(Super: S) =>
    class extends _HasPopup(Super) {
      /** The most that are shown. */
      suggestCount = 15;
      /** The most that are taken from what is known; with fewer, the server may know more. */
      REQUEST_THRESHOLD = 20;
      blockBegin = 1;
      blockCount = -1;
      /** The first suggestion is marked: Enter takes it. */
      autoSelect = true;
      /** The member that is searched and shown. */
      itemField = "n";
      /** What is known; `isComplete` when that is all there is. */
      candidates: { items: Suggestion[]; isComplete?: boolean } | null = null;
      /** The last answer, and what was asked for. */
      _last_hit: { items: Suggestion[]; pattern: string } | null = null;
      _lastShownRequest = 0;
      /** The text that has found what the list shows. */
      _found = "";
      /** How many the server has. */
      sz?: number;
      /** Each search goes to the server. */
      noCache = false;
      suggestionItems: Suggestion[] | null = null;
      suggestionShown = false;
      /** The list ends with an entry that opens the object browser. */
      browseItemVisible = false;
      browserShown = false;
      folderLinksContextId = 25;
      browsableTypes = "1,8";
      highlightPattern = true;
      /** Wildcards of the search: unless 2 or 32, each typed word may stand anywhere. */
      nameWildcards?: number;
      disableClick = false;
      suggestionPopupCssClss = "";
      suggestionListClass = "zorvquib.SuggestionList";
      /** The popups, or their configurations until they open first. */
      suggestionPopup: any = null;
      ob: any = null;
      zIndex?: number | string;
      /** Puts the open list in its place. */
      nudge?(popup: any): void;
      onBrowserOpen?(): void;

      override postApplyProperties(): void {
        super.postApplyProperties?.();
        this.suggestionPopup ??= newSuggestionPopup({
          scriptClass: this.suggestionListClass,
          alias: "list",
          // The second class lets a finger scroll it.
          cssClass: "zorvquib-suggest-list zorvquib-sb-show-default",
        });
      }

      // What the widget brings

      /** Asks the server. */
      getCandidatesThroughTaskCall(_params: SuggestionRequest, _callbacks: SuggestionCallbacks): void {}

      getSearchPattern(): string {
        return "";
      }

      getSuggestionPos(): AnyMap {
        return { left: "100px", top: "100px" };
      }

      /** An answer for another target comes too late. */
      getSuggestionTarget(): unknown {
        return this;
      }

      onSuggestionItemSelect(_chosen: Suggestion | Suggestion[]): void {
        this.hideSuggestion();
      }

      /** The list has closed, by a choice or by a press elsewhere. */
      suggestionsClosed(): void {}

      /** Whether several suggestions may be chosen at once. */
      allowsSeveral(): boolean {
        const { parent } = this;
        return !!(parent?.multi ?? parent?.defn?.multi);
      }

      onBrowserClose(): void {
        this.browserShown = false;
      }

      // The list

      showSuggestion(pattern: string): void {
        const found = this.getSuggestion(pattern);
        if (found === -1 || this.noCache) return;
        this._found = pattern;
        this.updateSuggestion(found);
      }

      hideSuggestion(): void {
        this.suggestionShown = false;
        const popup = this.suggestionPopup;
        if (popup?.hasRendered && popup.visible) popup.close();
      }

      getSelected(): Suggestion | null {
        return this.suggestionShown ? (this.suggestionPopup.list.selectedItem ?? null) : null;
      }

      nextHighlight(): void {
        this.moveHighlight(1);
      }

      preHighlight(): void {
        this.moveHighlight(-1);
      }

      /** What is known for the text, or -1 when the server has been asked. */
      getSuggestion(pattern: string): Suggestion[] | -1 {
        const { candidates, REQUEST_THRESHOLD: most, suggestCount, _last_hit: last } = this;
        if (!this.noCache && (candidates || last)) {
          const found = this.filterCandidates(candidates?.items ?? [], pattern, most);
          if (candidates?.isComplete) return found.slice(0, suggestCount);
          if (found.length < suggestCount && last && pattern.includes(last.pattern)) {
            const known = new Set(found.map((item) => item[this.itemField]));
            const more = this.filterCandidates(last.items, pattern, most);
            found.push(...more.filter((item) => !known.has(item[this.itemField])));
          }
          const isEnough = found.length >= (pattern.length > 2 ? Math.max(most, suggestCount) : suggestCount);
          if (isEnough) return found.slice(0, suggestCount);
        }
        this.requestCandidates(pattern);
        return -1;
      }

      requestCandidates(pattern: string): void {
        const target = this.getSuggestionTarget();
        const number = ++requests;
        const { blockBegin, blockCount } = this;
        this.getCandidatesThroughTaskCall(
          { pattern, blockBegin, blockCount, isSuggest: true },
          {
            success: (answer) => {
              if (!answer?.items || this.destroyed || this.getSuggestionTarget() !== target) return;
              this.sz = answer.sz;
              this.addCandidates(answer.items);
              // What was asked for later has been shown already.
              if (number < this._lastShownRequest) return;
              this._last_hit = { items: answer.items, pattern };
              const current = this.getSearchPattern();
              if (!current.includes(pattern)) return;
              this._lastShownRequest = number;
              // What is known is searched here once more.
              this._found = this.noCache ? pattern : current;
              this.updateSuggestion(this.filterCandidates(answer.items, current));
            },
            failure(response) {
              if (!response) return;
              zorvquib.alert(failureText(response));
              // The application would show it once more.
              response.handledError = true;
            },
          },
        );
      }

      filterCandidates(items: Suggestion[], pattern: string, most = this.suggestCount): Suggestion[] {
        const searched = atWordStart(pattern, "i");
        const found: Suggestion[] = [];
        for (const item of items) {
          if (found.length >= most) break;
          if (searched.test(`${item[this.itemField] ?? ""}`)) found.push(item);
        }
        return found;
      }

      updateSuggestion(items: Suggestion[]): void {
        const shown = this.browseItemVisible
          ? [...items, { n: desc(7926, "Browse..."), t: BROWSE, cssClass: items.length ? "br" : "bro" }]
          : items;
        if (!shown.length) {
          this.hideSuggestion();
          return;
        }
        this.set("suggestionItems", shown);
        const popup = this.suggestionPopup;
        if (this.suggestionShown && popup.visible) {
          popup.nudge?.();
          if (this.autoSelect) popup.list.singleSelect(0);
          return;
        }
        this.openPopup("suggestionPopup", this.getSuggestionPos());
        this.suggestionShown = true;
      }

      /** The text, which is markup, with what was searched for in bold. */
      getHighlightedText(pattern: string, text: string): string {
        if (!this.highlightPattern || !pattern) return text;
        const plain = string.decodeHtmlString(text);
        const { nameWildcards } = this;
        if (nameWildcards == null || nameWildcards === 2 || nameWildcards === 32) {
          return string.highlight(plain, atWordStart(pattern, "gi"));
        }
        const words = pattern.split(" ").filter(Boolean).map(string.regEscape);
        return string.highlight(plain, words.length ? new RegExp(words.join("|"), "gi") : null);
      }

      /** One suggestion or several were chosen. */
      handleSuggestionItemSelect(chosen: Suggestion | Suggestion[], browseConfig?: AnyMap): void {
        if (!this.browseItemVisible || Array.isArray(chosen) || chosen?.t !== BROWSE) {
          this.onSuggestionItemSelect(chosen);
          return;
        }
        this.hideSuggestion();
        this.ob ??= newBrowserDialog();
        this.openPopup("ob", { zIndex: this.zIndex ? Number(this.zIndex) + 10 : 110 });
        this.browserShown = true;
        const { browsableTypes, folderLinksContextId } = this;
        const onSelectCB = [this, "onSuggestionItemSelect"];
        this.ob.browser?.browse({ ...browseConfig, folderLinksContextId, browsableTypes, onSelectCB });
      }

      /** The server's objects are new ones in every answer. */
      private addCandidates(items: Suggestion[]): void {
        const { candidates, itemField } = this;
        if (this.noCache || !candidates) return;
        const keyOf = (item: Suggestion) => item.did ?? item[itemField];
        const known = new Set(candidates.items.map(keyOf));
        candidates.items = [...candidates.items, ...items.filter((item) => !known.has(keyOf(item)))];
      }

      /** Beyond either end nothing is marked, and the next step comes in at the other. */
      private moveHighlight(by: 1 | -1): void {
        if (!this.suggestionShown) return;
        const { list } = this.suggestionPopup;
        const places = list.items.length + 1;
        const index = (list.selectedIndex + 1 + by + places) % places;
        if (index) list.singleSelect(index - 1);
        else list.clearSelect();
      }
    },
);
