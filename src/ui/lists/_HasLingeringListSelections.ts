/** A selection that shows for a moment what was chosen, and then clears itself. */
import { type Class, defineMixin } from "../../core/classes";
import type { SelectionEvent } from "./_ListSelections";
import type { ListBase } from "./ListBase";

/** Milliseconds that a selection stays after the list is rendered. */
const AFTER_RENDERING = 800;
/** Milliseconds that a touched row glows before the glow fades. */
const GLOW = 200;
const FADE = "300ms";

export const _HasLingeringListSelections = defineMixin(
  "zorvquib.android._HasLingeringListSelections",
  <S extends Class<ListBase>>(Super: S) =>
    class extends Super {
      /** A tap on what is still selected counts again. */
      override selectionPolicy: string | null = "reselect";
      /** The selection stays. */
      noLinger = false;
      /** Stops the pending clearing. */
      _clearHandler?: () => void;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.setClearHandler(AFTER_RENDERING);
        return result;
      }

      /** Lets a class keep the selection of an item. */
      canItemLinger(_item: any): boolean {
        return true;
      }

      /** Clears the selection in that many milliseconds, unless it changes before. */
      setClearHandler(ms: number): void {
        const { selectedIndex: index } = this;
        if (this.noLinger || index < 0 || !this.canItemLinger(this.items[index])) return;
        const clear = () => {
          this._clearHandler = undefined;
          if (this.selectedIndex === index) this.clearSelect();
        };
        // The list may have left the page because of the choice.
        this._clearHandler = this.later(clear, { after: ms, name: "clearSelection", survivesUnrender: true });
      }

      /** A touched row lights up at once, for a moment unless it stays chosen. */
      glow(node: HTMLElement, staysChosen?: boolean): void {
        node.style.transitionDuration = "0s";
        if (!staysChosen) this.setClearHandler(GLOW);
      }

      fade(node: HTMLElement): void {
        node.style.transitionDuration = FADE;
      }

      override _onselectionChange(event: SelectionEvent): void {
        this._clearHandler?.();
        this._clearHandler = undefined;
        super._onselectionChange(event);
      }
    },
);
