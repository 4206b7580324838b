/** Offers the server's objects for the name at the caret. */
import { type Class, defineMixin } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import type {
  _HasSuggestion,
  Suggestion,
  SuggestionCallbacks,
  SuggestionRequest,
} from "../../ui/suggestions/_HasSuggestion";
import { keepInWindow } from "../../ui/suggestions/_HasSuggestion";
import { dom } from "../../widgets/dom";
import type { _HasTokenHistory } from "./_HasTokenHistory";
import { MetricDataService } from "./MetricDataService";
import type { MetricToken } from "./MetricToken";
import type { TokenLine } from "./TokenLine";
import { type FormulaObject, formText, newCharacter, OBJECT, type Token, textOf } from "./tokens";

type Line = TokenLine &
  InstanceType<ReturnType<typeof _HasTokenHistory>> &
  InstanceType<ReturnType<typeof _HasSuggestion>>;

/** Fewer matches than this among those that are known, and the server may know more. */
const THRESHOLD = 20;
/** Milliseconds until the choice of a function has settled. */
const PARENTHESES_DELAY = 50;
const BROWSE = -99;

/** Object type → the style class of its entry. */
const ENTRY_CLASSES: Record<number, string> = {
  4: "m",
  11: "fx",
  12: "a",
  13: "fc",
  43: "tr",
  21: "afm",
  [BROWSE]: "br",
};

export const _SuggestsObjects = defineMixin(
  "zorvquib.ME._SuggestsObjects",
  <S extends Class<Line>>(Super: S) =>
    class extends Super {
      /** The token whose suggestions are open. */
      _saveActiveToken?: MetricToken;
      override suggestionListClass = "zorvquib.ui.ScrollableSuggestionList";
      override suggestionPopupCssClss = "zorvquib-ME-TokenInputBox-suggest";
      showDesc = true;
      showPath = true;
      showFunctionSyntaxAsPath = true;
      override blockCount = MetricDataService.blockCount;
      override suggestCount = MetricDataService.suggestCount;
      override REQUEST_THRESHOLD = THRESHOLD;
      override browseItemVisible = true;
      override folderLinksContextId = 25;
      override browsableTypes = "8,13,12,11,1,2566,12,14,4,43";

      override init(props?: object): void {
        super.init(props);
        this._oncandidatesChange();
      }

      /** When all candidates are known, all that match are shown. */
      _oncandidatesChange(): void {
        const { candidates, noCache } = this;
        const isKnown = !noCache && candidates?.isComplete;
        this.suggestCount = isKnown ? candidates.items.length : MetricDataService.suggestCount;
        this.REQUEST_THRESHOLD = isKnown ? candidates.items.length : THRESHOLD;
      }

      startTokenSuggestion(given?: MetricToken): void {
        this.endTokenSuggestion();
        const token = given ?? this.findObjectToken();
        if (token && !token.isDelimiter()) {
          this._saveActiveToken = token;
          token.set("active", true);
        }
        const pattern = this.getSearchPattern();
        if (pattern) this.showSuggestion(pattern);
        else this.hideSuggestion();
      }

      endTokenSuggestion(closesList?: boolean): void {
        const token = this._saveActiveToken;
        if (!token) return;
        if (closesList) this.hideSuggestion();
        if (!token.destroyed) token.set("active", false);
        this._saveActiveToken = undefined;
      }

      /** The name without its brackets; of an attribute with its form, the part from "@" on. */
      override getSearchPattern(): string {
        const token = this._saveActiveToken;
        if (!token || token.destroyed) return "";
        // Blanks around an operator belong to the text that follows.
        const text = textOf(token.data).trim();
        if (token.data.ift) return text.slice(Math.max(text.indexOf("@"), 0));
        return text.length > 2 ? text.replace(/^\[/, "").replace(/\]$/, "") : text;
      }

      override getCandidatesThroughTaskCall(request: SuggestionRequest, callbacks: SuggestionCallbacks): void {
        const { blockCount } = MetricDataService;
        const { ALL } = MetricDataService.rootFolderTypes;
        const params = { ...request, blockCount, rootFolderType: ALL, objectType: "11,12,13,43,4" };
        // A message would take the keys from whoever types on. The formula can be written without suggestions.
        const failure = (error?: AnyMap) => void (error && Object.assign(error, { handledError: true }));
        MetricDataService.getMetricComponents(params, { ...callbacks, failure });
      }

      override filterCandidates(items: Suggestion[], pattern: string, most = this.suggestCount): Suggestion[] {
        const { ift, oi, at } = this._saveActiveToken?.data ?? {};
        const attribute = ift && (oi ?? at);
        if (!attribute) {
          const objects = items.filter(({ t }) => t !== OBJECT.FORM);
          return super.filterCandidates(objects, pattern, most);
        }
        const typed = pattern.toLowerCase();
        const isMeant = ({ t, attid, n }: Suggestion) =>
          t === OBJECT.FORM && attid === attribute.did && `@${n}`.toLowerCase().startsWith(typed);
        return items.filter(isMeant).slice(0, most);
      }

      override getSuggestionPos(): AnyMap {
        const token = this._saveActiveToken;
        if (!token?.domNode) return {};
        const { x, y, w, h } = dom.position(token.domNode, true);
        const left = token.data.ift ? x + w : x;
        return { target: token.domNode, left: `${Math.round(left)}px`, top: `${Math.round(y + h)}px`, zIndex: 100 };
      }

      override nudge(popup: any): void {
        const { left, top, target } = this.getSuggestionPos();
        if (!target) return;
        Object.assign(popup.domNode.style, { left, top });
        keepInWindow(popup.domNode, target);
      }

      item2textCss({ t, da, dm, um, de, fs }: Suggestion): string {
        const isGrouped = fs?.some(({ fgr }: AnyMap) => fgr > 0);
        return [ENTRY_CLASSES[t ?? 0], da && "da", (dm || um) && "dm", de && "de", isGrouped && "g"]
          .filter(Boolean)
          .join(" ");
      }

      /** One of the list, or one from the object browser. */
      override onSuggestionItemSelect(chosen: Suggestion | Suggestion[]): void {
        const object = (Array.isArray(chosen) ? chosen[0] : chosen) as FormulaObject | undefined;
        const active = this._saveActiveToken;
        this.endTokenSuggestion();
        const token = active && !active.destroyed ? active : this.findObjectToken(this._saveRangeInfo);
        if (token && object) {
          let index = this.items!.indexOf(token.data);
          const before = this.items![index - 1]?.oi?.n;
          // The object in front was only the begin of its name: "Cost", and then " per".
          if (before && object.n?.toLowerCase().startsWith(`${before}${textOf(token.data)}`.toLowerCase()))
            this.exchange(--index, 1, []);
          if (object.t === OBJECT.FORM && token.data.ift) token.setFormInfo(object);
          else token.setItemInfo(object);
          this.putCaret(this.endOf(index));
          this.noteQuietChange();
          const next = this.items![index + 1];
          if (Number(object.t) === OBJECT.FUNCTION && !(next && textOf(next) === "(")) this.insertParenthesisTokens();
        }
        this.hideSuggestion();
        this.closePopup();
      }

      /** Calls the function at the caret, which goes between the two. */
      insertParenthesisTokens(delay = PARENTHESES_DELAY): void {
        const insert = () => {
          const last = this.insertTokens([newCharacter("("), newCharacter(")")]);
          this.putCaret(this.endOf(last - 1));
        };
        this.later(insert, { after: delay });
      }

      override onBrowserOpen(): void {
        this.editNode?.blur();
      }

      /** Puts the object in the place of the first name that the server didn't understand. Answers whether it did. */
      replaceErrorToken(object: FormulaObject): boolean {
        const index = (this.items ?? []).findIndex(({ sta }) => sta === -1);
        const wrong = this.items?.[index];
        // The server knows the object already and doesn't take it.
        if (!wrong || (wrong.oi?.did && wrong.oi.did === object.did)) return false;
        const token: Token = { v: object.n, oi: object, isNew: true };
        const formName = textOf(wrong)
          .split("@")[1]
          ?.replace(/^\[|\]$/g, "")
          .toLowerCase();
        const known = formName ? this.candidates?.items.find(({ did }) => did === object.did) : undefined;
        const form = known?.fs?.find(({ fnm }: AnyMap) => fnm?.toLowerCase() === formName);
        if (form) Object.assign(token, { exv: form.fmdid ?? form.fid, extp: 8, v: formText(object, form.fnm) });
        this.exchange(index, 1, [token]);
        this.noteQuietChange();
        return true;
      }
    },
);
