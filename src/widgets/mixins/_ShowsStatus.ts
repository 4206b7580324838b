/** A box over a scroll box that tells how far a long piece of work is: a text and a bar. */
import { type Class, defineMixin } from "../../core/classes";
import type { Widget } from "../Widget";

export const _ShowsStatus = defineMixin(
  "zorvquib._ShowsStatus",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      showingStatus?: boolean;
      /** The box, its text and its bar: slots of the class. */
      _STATUS?: HTMLElement;
      _STATUS_TXT?: HTMLElement;
      _STATUS_BAR?: HTMLElement;
      scrollboxHeight?: number;

      /** `text` is markup, `percent` the share that is done. */
      showStatus(show?: boolean, text?: string, percent?: number): void {
        const box = this._STATUS;
        if (!this.hasRendered || !box) return;
        if (show) {
          if (this._STATUS_TXT) this._STATUS_TXT.innerHTML = text || "";
          if (this._STATUS_BAR) this._STATUS_BAR.style.width = `${percent || 0}%`;
          // Placed once: it stays where it is when the scroll box changes its size.
          if (!box.style.top) box.style.top = `${Math.max((this.scrollboxHeight || 0) - 50, 12)}px`;
        }
        if (show || this.showingStatus) box.style.display = show ? "block" : "none";
        this.showingStatus = !!show;
      }

      /** Changes text and bar while the box is shown. */
      updateStatus(text?: string, percent?: number): void {
        this.showStatus(this.showingStatus, text, percent);
      }
    },
);
