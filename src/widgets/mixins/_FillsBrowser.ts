/** A widget as large as the window, also when the window's size changes. */
import { type Class, defineMixin } from "../../core/classes";
import { dom } from "../dom";
import { onWindowResize } from "../popup/pageListener";
import type { Widget } from "../Widget";

/** Pixels as style texts. */
export interface BrowserSize {
  h: string;
  w: string;
}

/** A window of this many pixels is one that is being hidden or turned. */
const NO_WINDOW = 20;

export const _FillsBrowser = defineMixin(
  "zorvquib._FillsBrowser",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** Ends the listening to the window. */
      _listenerProc?: () => void;
      /** Answers true when it has sized the widget itself. */
      browserResized?(size: BrowserSize, isResize?: boolean): boolean | void;

      override preBuildRendering(): boolean | void {
        const result = super.preBuildRendering();
        const size = this.getBrowserDimensions();
        if (this.browserResized?.(size) !== true) {
          this.height = size.h;
          this.width = size.w;
        }
        this._listenerProc ??= onWindowResize(this, "monitorWindow");
        return result;
      }

      override destroy(keepDom?: boolean): void {
        this._listenerProc?.();
        super.destroy(keepDom);
      }

      /** Numbers for a given window; without one, the size that fills this page. */
      getBrowserDimensions(): BrowserSize;
      getBrowserDimensions(hWin: Window): { h: number; w: number };
      getBrowserDimensions(hWin?: Window) {
        if (hWin) return { h: hWin.innerHeight, w: hWin.innerWidth };
        const { h, w } = dom.windowDim();
        const frame = dom.isFF || dom.isWK ? 0 : 2;
        return { h: `${Math.max(h - frame, 0)}px`, w: `${Math.max(w, 0)}px` };
      }

      getResizeDimensions(event?: { currentTarget?: any } | null): BrowserSize {
        const hWin = event?.currentTarget;
        if (!hWin) return this.getBrowserDimensions();
        const { h, w } = this.getBrowserDimensions(hWin as Window);
        return { h: `${h}px`, w: `${w}px` };
      }

      monitorWindow(event?: { currentTarget?: any } | null): void {
        const size = this.getResizeDimensions(event);
        if (size.h === this.height && size.w === this.width) return;
        if (Number.parseInt(size.h, 10) <= NO_WINDOW || Number.parseInt(size.w, 10) <= NO_WINDOW) return;
        if (this.browserResized?.(size, true) === true) return;
        if (size.h !== this.height) this.set("height", size.h);
        if (size.w !== this.width) this.set("width", size.w);
      }
    },
);
