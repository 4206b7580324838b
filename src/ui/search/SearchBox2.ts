/**
 * Searches a folder or the elements of an attribute and hands the outcome to a list, page by page. What it has found once
 * it finds again without the server, and so it does with longer texts, when it has all that a shorter one found.
 */
import { mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import { failureText, type TaskParams } from "../../host/request";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { SERVER_TOKENS, type SearchSettings, searchParams } from "./searchTasks";

/** What was found, how much there is in all, and the position of the first of these. */
type Result = [items: any[], total: number, begin: number];
/** The results of one root: all that it holds under its own id, a search under its text; and what was searched for last. */
type RootCache = AnyMap;
const LAST_PATTERN = "##searchPattern";

interface Callbacks {
  success(answer?: AnyMap | null): void;
  failure(response?: any): void;
  complete(): void;
}

@scriptClass("zorvquib.SearchBox2")
export class SearchBox2 extends mix(Widget, _TapsClick) implements SearchSettings {
  taskId = "searchMetadata";
  rootID: string | null = null;
  searchStyleName = "QuibFolderStyle";
  objectTypes = "3,14,256,257,1024,1027,2048,3072,10";
  token = SERVER_TOKENS;
  /** Results of a page, and the position of the first one. */
  blockCount = 50;
  blockBegin = 1;
  minSearchLength = 2;
  matchCase = false;
  /** The user may choose to match the case. */
  enableMatchCase = true;
  /** The list is told its page and how many there are. */
  supportIncFetch = true;
  /** Searches while the user types, where the application allows it. */
  quickSearch = false;
  searchAfterSearchPatternRestored = false;
  includeObjectDesc = true;
  /** What the list shows is all that the new root holds. */
  forceResetCache = false;
  /** Gets the results; the box itself without one. */
  contentWidget: any = null;
  /** Root → its results. May be shared. */
  searchCache: Record<string, any> = null!;
  /** For pages whose application sends no requests. */
  path = "";
  method = "POST";
  /** What the root holds, where the list doesn't show it. */
  rootCacheItems?: any[];
  totalSize?: number;
  searchPattern = "";
  rootChanged = false;
  matchCaseChanged = false;
  /** The next search goes to the server in any case. */
  click2Search = false;
  /** A failure is told to the user. */
  showTaskError = false;
  qse = 0;
  autoSubmit = false;
  /** Milliseconds of rest before a search. */
  searchDelay = 0;
  /** An answer to an earlier request comes too late. */
  _requests = 0;
  inputNode!: HTMLInputElement;
  searchNode!: HTMLElement;
  optionNode!: HTMLInputElement;
  spinnerNode?: HTMLElement;
  /** May change what the server is told. */
  onUpdateSearchParams(_params: AnyMap): void {}
  preFetch?(): void;
  postFetch?(): void;
  getRootID(): void {}

  override markupString =
    `<table id="{@id}" cellspacing="0" cellpadding="0" class="zorvquib-SearchBox-Wrapper {@cssClass}" style="{@cssText}"><tr>` +
    `<td><div class="zorvquib-SearchBox" zorvAttach:click><input class="zorvquib-SearchBox-input" zorvAttach:keyup,input,blur></div></td>` +
    `<td><div class="zorvquib-SearchBox-bg"><div class="zorvquib-SearchBox-search" id="{@id}sbSearch" zorvAttach:click></div></div></td>` +
    `<td><div class="zorvquib-SearchBox-options"><label><input type="checkbox" id="{@id}sbMatchCase" zorvAttach:change>` +
    `<span></span></label></div></td></tr></table>`;
  override markupSlots = {
    inputNode: slot(".zorvquib-SearchBox-input"),
    searchNode: slot(".zorvquib-SearchBox-search"),
    optionNode: slot("[type=checkbox]"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenableMatchCaseChange(this: SearchBox2) {
      const options = this.optionNode.closest<HTMLElement>(".zorvquib-SearchBox-options")!;
      options.style.display = this.enableMatchCase ? "" : "none";
      this.optionNode.nextElementSibling!.textContent = desc(4326, "Case Sensitive");
    },
    onmatchCaseChange(this: SearchBox2) {
      this.optionNode.checked = this.matchCase;
    },
  };
  override cssDisplay = "table";

  override init(props?: Props): void {
    super.init(props);
    const app = page.zorvApp;
    this.qse = app?.useQuickSearch?.() ?? 0;
    this.autoSubmit = this.quickSearch && !!app?.searchAutoComplete?.();
    this.searchDelay = app?.searchAutoCompleteDelay?.() ?? 0;
    this.searchCache ??= Object.create(null) as Record<string, RootCache>;
    this.path ||= zorvquib.global.zorvConfig?.taskURL ?? "";
  }

  // The user

  _onkeyup({ e }: DomEvent): void {
    const isEnter = e.keyCode === Enum_Keys.ENTER;
    this.later(() => this.onkeyupDelayed(isEnter), { after: isEnter ? 0 : this.searchDelay, name: "typing" });
  }

  /** Keyboards that suggest words release no keys. */
  _oninput(): void {
    if (!this.isLater("typing")) this.later(() => this.onkeyupDelayed(), { after: this.searchDelay, name: "typing" });
  }

  onkeyupDelayed(isEnter = false): void {
    const text = this.typed();
    css.toggleClass(this.searchNode, "clear", text);
    this.showTaskError = this.click2Search = false;
    if (!text || this.autoSubmit || isEnter) this.search();
  }

  _onclick(event: DomEvent): void {
    const part = (event.getTarget() as HTMLElement).id.slice(this.id.length);
    if (part === "sbSearch" && this.inputNode.value) this.clearSearch();
    else if (part === "sbDown" && this.enableMatchCase) {
      const { style } = this.optionNode.closest<HTMLElement>(".zorvquib-SearchBox-options")!;
      style.display = style.display === "none" ? "" : "none";
    }
  }

  _onchange(): void {
    this.set("matchCase", this.optionNode.checked);
  }

  /** Shows again all that the root holds. */
  clearSearch(): void {
    this.clear();
    delete this.rootCache()[LAST_PATTERN];
    this.search(true);
  }

  clear(): void {
    this.inputNode.value = "";
    css.removeClass(this.searchNode, "clear");
  }

  // The search

  _onmatchCaseChange(): void {
    this.matchCaseChanged = true;
    if (this.hasRendered) this.search();
  }

  /** Each root has its own search, which comes back with it. */
  _onrootIDChange(): void {
    this.rootChanged = true;
    const root = this.rootCache(this.forceResetCache);
    const pattern: string = root[LAST_PATTERN] ?? "";
    if (!this.hasRendered) return;
    this.inputNode.value = pattern;
    css.toggleClass(this.searchNode, "clear", pattern);
    if (this.searchAfterSearchPatternRestored && pattern.length >= this.minSearchLength) this.search();
  }

  search(isClearing = false): void {
    this.getRootID();
    const root = this.rootCache();
    const pattern = this.typed();
    const before = this.searchPattern;
    const isSame = pattern === before && !this.rootChanged && !this.matchCaseChanged;
    if (isSame && !this.click2Search && !isClearing) return;
    const showsAll = isClearing || !pattern;
    this.searchPattern = pattern;
    root[LAST_PATTERN] = pattern;
    if (pattern.length < this.minSearchLength && !this.click2Search && !showsAll) {
      if (before.length >= this.minSearchLength) this.show(root[`${this.rootID}`]);
      return;
    }
    const known = this.filterCache(pattern, root, showsAll);
    if (known && (showsAll || !this.click2Search)) {
      this.rootChanged = this.matchCaseChanged = false;
      this.show(known);
    } else {
      this.blockBegin = 1;
      this.fetch();
    }
  }

  /** The result for the text, from an earlier search or out of one for less. */
  filterCache(pattern: string, root: RootCache, isClearing?: boolean): Result | undefined {
    const index = this.buildIndex(pattern);
    const known: Result | undefined = root[isClearing ? `${this.rootID}` : index];
    if (known || isClearing) return known;
    if (this.token[this.taskId]?.test(pattern) || (this.totalSize ?? 0) > this.blockCount) return undefined;
    let shorter: Result | undefined;
    for (let length = pattern.length - 1; length > 0 && !shorter; length--) {
      shorter = root[this.buildIndex(pattern.slice(0, length))];
    }
    // It may hold the first page only.
    if (!shorter || shorter[1] > this.blockCount) return undefined;
    const searched = string.searchPattern(pattern, this.matchCase ? "" : "i");
    const items = shorter[0].filter(({ n }) => searched.test(n));
    this.totalSize = items.length;
    const result: Result = [items, items.length, this.blockBegin];
    root[index] = result;
    return result;
  }

  buildIndex(pattern: string): string {
    if (!pattern.trim()) return "";
    return this.matchCase ? `${pattern}::0` : pattern.toUpperCase();
  }

  /** Pages count from 0. */
  fetchPage(number: number): void {
    this.blockBegin = number * this.blockCount + 1;
    this.fetch();
  }

  fetch(): void {
    this.rootChanged = this.matchCaseChanged = false;
    if (this.spinnerNode) this.spinnerNode.style.display = "block";
    this.preFetch?.();
    const params = searchParams(this);
    this.onUpdateSearchParams(params);
    // The answer belongs to what is searched for now, whatever that is when it comes.
    const { rootID, searchPattern } = this;
    const [root, index] = [this.rootCache(), this.buildIndex(searchPattern)];
    const number = ++this._requests;
    this.serverRequest(params, {
      success: (answer) => {
        const { items, es, totalSize, sz, blockBegin, bb } = answer ?? {};
        const result: Result = [items ?? es ?? [], totalSize ?? sz ?? 0, blockBegin ?? bb ?? 1];
        root[index || `${rootID}`] = result;
        const isWanted = rootID === this.rootID && index === this.buildIndex(this.searchPattern);
        if (isWanted && number === this._requests) this.show(result);
      },
      failure: (response) => {
        // What is on show belongs to another text: this one can be searched for again.
        if (number === this._requests) this.rootChanged = true;
        if (!this.showTaskError) return;
        zorvquib.alert(`${desc(8117, "Data request failed:")} \n${failureText(response)}`);
      },
      complete: () => {
        if (this.spinnerNode) this.spinnerNode.style.display = "none";
        this.postFetch?.();
      },
    });
  }

  serverRequest(params: AnyMap, callbacks: Callbacks): void {
    const app = page.zorvApp;
    if (app?.serverRequest) app.serverRequest(params as TaskParams, callbacks, { projectId: projectOf(this) });
    else zorvquib.xhr.request(this.method, this.path, callbacks, params);
  }

  private typed(): string {
    return this.inputNode.value.trim();
  }

  private show([items, total, begin]: Result): void {
    const content = this.contentWidget ?? this;
    content.set("items", items);
    const pages = (count: number) => Math.ceil(count / this.blockCount);
    if (this.supportIncFetch) content.set("ifs", { np: pages(total), cp: pages(begin) });
  }

  /** The results of the root; at first only what it holds. */
  private rootCache(isAnew = false): RootCache {
    const id = `${this.rootID}`;
    const cache: RootCache = (this.searchCache[id] ??= Object.create(null));
    if (isAnew || !cache[id]) {
      const items = (this.contentWidget ?? this).items ?? this.rootCacheItems ?? [];
      cache[id] = [items, this.totalSize ?? 0, this.blockBegin || 1];
    }
    return cache;
  }
}
