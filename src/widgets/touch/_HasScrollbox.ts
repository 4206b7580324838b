/** Tells other widgets which part of a scrolling element is in view, whenever that changes. */
import { type Class, defineMixin } from "../../core/classes";
import { dom, type Point } from "../dom";
import type { Widget } from "../Widget";

/** Reads the owner's window members when it is called. */
interface ScrollListener {
  id?: string;
  onscroll?(owner: any): void;
  /** That of a widget's class. */
  _onscroll?(owner: any): void;
}

export const _HasScrollbox = defineMixin(
  "zorvquib._HasScrollbox",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** Listener id → listener. */
      scrollListeners?: Record<string, ScrollListener>;
      scrollListenerCount = 0;
      /** Milliseconds from the first scroll event of a burst to the call of the listeners. */
      scrollInterval = 50;
      /** The scrolling element; a slot of the widget. */
      scrollboxNode?: HTMLElement;
      /** A touch scroller moves the content: the element's own scroll events are of no interest. */
      usesTouches?: boolean;
      /** The part in view. A widget that knows its size sets it. */
      scrollboxTop?: number;
      scrollboxLeft?: number;
      scrollboxHeight?: number;
      scrollboxWidth?: number;
      scrollboxBottom?: number;
      scrollboxRight?: number;
      /** The element watched, its listener, and the size that was measured and not set by the widget. */
      _watched?: { node: HTMLElement; listener?: () => void };
      _measured?: { h?: number; w?: number };

      override buildRendering(): boolean {
        this.unwatchScrollbox();
        const result = super.buildRendering();
        if (this.scrollListenerCount) this.watchScrollbox();
        return result;
      }

      /** The listeners stay and hear again after the next rendering. */
      override unrender(keepDom?: boolean): void {
        this.unwatchScrollbox();
        super.unrender(keepDom);
      }

      connectScrollbox(listener: ScrollListener): void {
        if (!listener?.id) return;
        const listeners = (this.scrollListeners ??= Object.create(null) as Record<string, ScrollListener>);
        const isNew = !(listener.id in listeners);
        listeners[listener.id] = listener;
        if (isNew && ++this.scrollListenerCount === 1) this.watchScrollbox();
      }

      disconnectScrollbox(listener: ScrollListener): void {
        if (!listener?.id || !this.scrollListeners || !(listener.id in this.scrollListeners)) return;
        delete this.scrollListeners[listener.id];
        if (--this.scrollListenerCount === 0) this.unwatchScrollbox();
      }

      getScrollPos(): Point {
        return { x: this.scrollboxNode?.scrollLeft ?? 0, y: this.scrollboxNode?.scrollTop ?? 0 };
      }

      scrollTo(position: Point, notify?: boolean): void {
        const node = this.scrollboxNode;
        if (node) {
          node.scrollLeft = position.x;
          node.scrollTop = position.y;
        }
        if (notify) this.notifyScrollListeners(position);
      }

      notifyScrollListeners(position: Point = this.getScrollPos()): void {
        this.scrollboxTop = position.y;
        this.scrollboxLeft = position.x;
        this.updateWindow();
        for (const listener of Object.values(this.scrollListeners ?? {})) {
          listener._onscroll?.(this);
          listener.onscroll?.(this);
        }
      }

      watchScrollbox(): void {
        const node = this.scrollboxNode;
        if (!node) return;
        this._watched = { node };
        if (!this.usesTouches) {
          const listener = () => this.notifyScrollListeners();
          this._watched.listener = listener;
          dom.attachBufferedEvent(node, "scroll", listener, this.scrollInterval);
        }
        this.scrollboxTop ??= this.usesTouches ? 0 : node.scrollTop;
        this.scrollboxLeft ??= this.usesTouches ? 0 : node.scrollLeft;
        const { h, w } = this._measured ?? {};
        this._measured = {};
        if (this.scrollboxHeight == null || this.scrollboxHeight === h) {
          this.scrollboxHeight = this._measured.h = pixels(node.style.height) ?? node.clientHeight;
        }
        if (this.scrollboxWidth == null || this.scrollboxWidth === w) {
          this.scrollboxWidth = this._measured.w = pixels(node.style.width) ?? node.clientWidth;
        }
        this.updateWindow();
      }

      unwatchScrollbox(): void {
        const { node, listener } = this._watched ?? {};
        if (listener) dom.detachBufferedEvent(node, "scroll", listener);
        this._watched = undefined;
      }

      private updateWindow(): void {
        this.scrollboxBottom = this.scrollboxTop! + this.scrollboxHeight!;
        this.scrollboxRight = this.scrollboxLeft! + this.scrollboxWidth!;
      }
    },
);

const pixels = (size: string): number | undefined => (/^[\d.]+(px)?$/.test(size) ? Number.parseFloat(size) : undefined);
