/** A field for elements that the user searches: among those that the selector holds, or on the server. */
import { scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { TP } from "../../core/locale/exprCodes";
import { type AnyMap, zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import type { ServerError } from "../../host/request";
import { elementHelper } from "../../models/elementIds";
import { datasetReader } from "../../models/grid/datasets";
import type { Suggestion, SuggestionCallbacks, SuggestionRequest } from "../../ui/suggestions/_HasSuggestion";
import { SimpleObjectInputBox } from "../../ui/suggestions/SimpleObjectInputBox";
import { readMarkupNames } from "../markupNames";
import { ALL_FOUND, SearchBoxSelectorList } from "./SearchBoxSelectorList";

/** The type of the entry that says that there are none, and of a kind of elements that nobody chooses together. */
const NONE_FOUND = -101;
const NOT_FOR_ALL = 14;
/** Codes that the server sends for searches that it can't make any more. */
const IGNORED = [2147762227, 2147762262, 2147762269].map((code) => code - 2 ** 32);

/** Greek letters that lose their marks in capitals. */
const MARKED = /[ΐά-ΰϊ-ώ]/g;
/** Capitals made of small letters are the same for ß and ẞ, for σ and ς. İ counts as I. */
const asSearched = (text: string) => {
  const plain = text.toLowerCase().replace(MARKED, (letter) => letter.normalize("NFD")[0]!);
  return plain.toUpperCase().replaceAll("I\u0307", "I");
};
/** What stands beside words. Signs that codes have, such as "-", are none of it. */
const BESIDE_WORDS = '\\s,;:"()\\[\\]\uff08\uff09';
/** Whether the name has the text as a whole word, or as several: "Nigeria" has no "Niger". */
const hasWord = (name: string | undefined, text: string) =>
  new RegExp(`(?<![^${BESIDE_WORDS}])${string.regEscape(asSearched(text))}(?![^${BESIDE_WORDS}])`).test(
    asSearched(string.decodeHtmlString(name)),
  );

/** A block of elements as the server sends it. */
interface Block {
  es?: Suggestion[];
  /** The place of the first one, from 1, how many were asked for, and how many there are. */
  bb?: number;
  bc?: number;
  sz?: number;
}

@scriptClass("zorvquib.SearchBoxSelector")
export class SearchBoxSelector extends SimpleObjectInputBox {
  override cssClass = "zorvquib-SearchBoxSelector";
  override suggestionPopupCssClss = "zorvquib-SearchBoxSelector-suggest";
  override suggestionListClass: string = SearchBoxSelectorList.prototype.scriptClass;
  override maxItemWidth = "";
  override useRichTooltip = false;
  /** The attribute that is searched, and its data sources. */
  srcid = "";
  dsrc = "";
  /** What was searched for last, and where its next block begins. */
  _last?: { pattern: string; next: number };
  _isFetching = false;

  /** What is chosen already is not offered again. The server's blocks are longer by as many. */
  override filterCandidates(
    items: Suggestion[],
    pattern: string,
    most = this.noCache ? items.length : this.suggestCount,
  ): Suggestion[] {
    const chosen = new Set(this.items.map(({ v }) => v));
    const searched = asSearched(pattern);
    // The server may have found an element by another form than its name.
    const isFound = ({ n }: Suggestion) =>
      this.noCache || pattern === "*" || asSearched(string.decodeHtmlString(n)).includes(searched);
    const found: Suggestion[] = [];
    for (const item of items) {
      if (found.length >= most) break;
      if (!chosen.has(item.v) && isFound(item)) found.push(item);
    }
    return found;
  }

  override getCandidatesThroughTaskCall({ pattern }: SuggestionRequest, { success }: SuggestionCallbacks): void {
    this._last = undefined;
    this.browse(pattern, 1, ({ es = [], sz }) => {
      // A scanner presses Enter before the answer comes. Of several elements, or a part of a name, people choose.
      const isMeant = pattern === this._entered && !this.hitEnterToTest && sz === 1 && hasWord(es[0]?.n, pattern);
      if (isMeant) this.handleSuggestionItemSelect(this.filterCandidates(es, pattern));
      else success({ items: es, sz });
    });
  }

  override updateSuggestion(items: Suggestion[]): void {
    const { ELEM_ALL_ID } = elementHelper;
    const canTakeAll = this.allowsSeveral() && items.length > 1;
    this.set("disableClick", !items.length);
    this.autoSelect = !canTakeAll && items.length > 0;
    if (!items.length) {
      const none = { n: desc(13779, "No elements match your search"), t: NONE_FOUND, cssClass: "nomatch" };
      super.updateSuggestion([none]);
    } else if (canTakeAll) {
      const found = items.filter(({ v, t }) => v !== ELEM_ALL_ID && t !== NOT_FOR_ALL && t !== ALL_FOUND);
      super.updateSuggestion([{ n: desc(13976, "(All search results)"), t: ALL_FOUND }, ...found]);
    } else super.updateSuggestion(items);
  }

  override handleSuggestionItemSelect(chosen: Suggestion | Suggestion[]): void {
    const isElement = ({ t }: Suggestion) => t !== ALL_FOUND && t !== NONE_FOUND;
    const given = [chosen].flat();
    const takesAll = given.some(({ t }) => t === ALL_FOUND);
    super.handleSuggestionItemSelect((takesAll ? (this.suggestionItems ?? []) : given).filter(isElement));
  }

  /** The marked element stays in view. */
  override nextHighlight(): void {
    super.nextHighlight();
    this.showMarked();
  }

  override preHighlight(): void {
    super.preHighlight();
    this.showMarked();
  }

  override getSuggestionPos(): AnyMap {
    return { ...super.getSuggestionPos(), lockIW: this };
  }

  private showMarked(): void {
    const { list } = this.suggestionShown ? this.suggestionPopup : {};
    list?._getItemNode(list.selectedIndex)?.scrollIntoView({ block: "nearest" });
  }

  /** The end of the list is in view. */
  fetchMore(): void {
    const last = this._last;
    if (!last || this._isFetching) return;
    this._isFetching = true;
    this.browse(last.pattern, last.next, ({ es = [] }) => {
      const { list } = this.suggestionShown ? this.suggestionPopup : {};
      if (!list || last.pattern !== this._found) return;
      const { scrollTop } = list.domNode;
      this.updateSuggestion([...(this.suggestionItems ?? []), ...this.filterCandidates(es, last.pattern)]);
      list.domNode.scrollTop = scrollTop;
    });
  }

  private browse(pattern: string, blockBegin: number, take: (answer: Block) => void): void {
    const { srcid, dsrc, parent: selector } = this;
    if (!pattern || pattern.trim() === "%" || !srcid) return;
    const { defn = {}, model } = selector ?? {};
    const forms: { fid?: string; id?: string }[] = defn.fs ?? defn.sfs ?? [];
    const ids = forms.map((form) => (typeof form === "string" ? form : (form.fid ?? form.id)));
    const params: AnyMap = {
      taskId: "browseElements",
      styleName: "QuibAttributeStyle",
      attributeID: srcid,
      dataSourcesXML: dsrc,
      blockBegin,
      blockCount: this.items.length + this.suggestCount,
      searchPattern: pattern,
      rawInput: this.getSearchPattern(),
      browseFlags: 1,
    };
    if (ids.length) params.searchForms = ids.join(";");
    if (ids.length && model?.isnew) {
      const known = datasetReader.getUnitFromDataset(model.datasets, srcid, TP.ATTR)?.fs ?? [];
      params.clientFormPatterns = ids.map((id) => `${id}:${known.find(({ fid }) => fid === id)?.bftp ?? 0}`).join(";");
    }
    const extra = defn.dsid ? { datasetID: defn.dsid, messageID: model?.mid, ctlKey: selector.ckey } : null;
    const success = (answer: Block) => {
      if (this.destroyed) return;
      const { bb = 1, sz = 0 } = answer;
      const es = elementHelper.buildElemsTerseID(answer.es ?? [], srcid);
      readMarkupNames(es, srcid, model?.datasets);
      const next = bb + es.length;
      take({ ...answer, es });
      // A late answer to an earlier search is nothing to go on from.
      if (pattern === this._found) this._last = es.length && next <= sz ? { pattern, next } : undefined;
    };
    const failure = ({ code, message }: ServerError) => {
      // Enter searches for it once more.
      if (blockBegin === 1 && pattern === this._searched) this._searched = "";
      if (!IGNORED.includes(Number(code))) zorvquib.alert(message);
    };
    const complete = () => {
      this._isFetching = false;
    };
    elementHelper.browseElements({ success, failure, complete }, params, extra, selector);
  }
}
