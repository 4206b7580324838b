/** Undo and redo of a formula. */
import { type Class, defineMixin } from "../../core/classes";
import { clone } from "../../core/util/clone";
import type { Caret, TokenLine } from "./TokenLine";
import type { Token } from "./tokens";

interface Snapshot {
  items: Token[];
  rInfo: Caret | null;
}

export const _HasTokenHistory = defineMixin(
  "zorvquib.ME._HasTokenHistory",
  <S extends Class<TokenLine>>(Super: S) =>
    class extends Super {
      /** The formula after each change, the oldest first. */
      declare tokensCache: Snapshot[];
      /** How many there are up to the one on show. */
      tokensCachePointer = 0;
      /** The history has begun: with the first formula, or with what is written into an empty line. */
      tokensCacheInitilized = false;
      /** The formula has changed without the event "tokensModify". */
      onquietChange?(): void;

      override init(props?: object): void {
        this.tokensCache = [];
        super.init(props);
      }

      override afterRender(): void {
        super.afterRender();
        this.beginHistory();
      }

      override _set_items(name: string, items: Token[] | null): boolean {
        const isChanged = super._set_items(name, items);
        this.beginHistory();
        return isChanged;
      }

      /** Before anyone hears of a change, it is one that can be undone. */
      pretokensModify(): void {
        const { tokensCache, items, _saveRangeInfo: rInfo } = this;
        this.tokensCacheInitilized = true;
        tokensCache.length = Math.max(this.tokensCachePointer, 0);
        this.tokensCachePointer = tokensCache.push({ items: clone([...(items ?? [])])!, rInfo });
      }

      /** A change that raises no event can be undone as well. */
      noteQuietChange(): void {
        this.pretokensModify();
        this.onquietChange?.();
      }

      widgetHandleUndoRedo(action: "undo" | "redo"): void {
        const { tokensCache, tokensCachePointer: pointer } = this;
        const target = action === "undo" ? pointer - 1 : pointer + 1;
        const snapshot = tokensCache[target - 1];
        if (!snapshot) return;
        this.tokensCachePointer = target;
        this.set("items", clone(snapshot.items));
        this.putCaret(snapshot.rInfo);
        this.onquietChange?.();
      }

      /** What was done before can't be undone any more: the line is about to show another formula. */
      resetTokensCache(): void {
        this.tokensCache = [];
        this.tokensCachePointer = -1;
        this.tokensCacheInitilized = false;
      }

      private beginHistory(): void {
        if (this.tokensCacheInitilized) return;
        this.tokensCachePointer = 0;
        this.pretokensModify();
        // A formula may still come for the line, and undo must not take that away.
        this.tokensCacheInitilized = !!this.items?.length;
      }
    },
);
