/** Takes the scrollers of other widgets along with the widget's own, so that several panes scroll as one. */
import { type Class, defineMixin, type Mixed, type Props } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { Subscription } from "../../core/publisher";
import type { Point } from "../dom";
import type { Widget } from "../Widget";
import type { _HasTouchScroller } from "./_HasTouchScroller";
import type { TouchScroller } from "./TouchScroller";
import type { Touch } from "./touchRecord";

type Scrolls = Widget & Mixed<typeof _HasTouchScroller>;
interface Below {
  onScrollMoved?(event: ObjEvent): void;
  onScrollDone?(event: ObjEvent): void;
}

export const _NeedSyncScroller = defineMixin(
  "zorvquib._NeedSyncScroller",
  <S extends Class<Scrolls & Below>>(Super: S) =>
    class extends Super {
      /** The widgets whose scrollers follow. */
      declare lisenters: { _scroller?: TouchScroller }[];
      declare _syncSubscriptions: Subscription[];

      override init(props?: Props): void {
        this.lisenters = [];
        this._syncSubscriptions = [];
        super.init(props);
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this.lisenters = [];
        for (const subscription of this._syncSubscriptions) subscription.clear();
        super.destroy(keepDom);
      }

      override initScroller(scroller: TouchScroller): void {
        super.initScroller(scroller);
        this._syncSubscriptions = [
          scroller.attachEventListener("scrollMoved", this.id, "onScrollMoved"),
          scroller.attachEventListener("scrollDone", this.id, "onScrollDone"),
        ];
      }

      /** A finger on one pane stops all. */
      override catchTouch(target: Element): boolean {
        const gliding = this.lisenters.filter(({ _scroller: scroller }) => scroller?.isToStop);
        for (const { _scroller: scroller } of gliding) scroller!.haltScroller();
        return super.catchTouch(target) || gliding.length > 0;
      }

      /** A touch that stops this widget stops the panes that move with it. */
      override touchBegin(touch: Touch): boolean | void {
        for (const { _scroller: scroller } of this.lisenters) scroller?.haltScroller();
        return super.touchBegin(touch);
      }

      addSyncScroller(widget: { _scroller?: TouchScroller }): void {
        this.lisenters.push(widget);
      }

      override onScrollMoved(event: ObjEvent): void {
        super.onScrollMoved?.(event);
        this.syncScroller(event, true);
      }

      override onScrollDone(event: ObjEvent): void {
        super.onScrollDone?.(event);
        this.syncScroller(event, false);
      }

      /** Followers go where this widget is, also beyond their own range, and raise no events. */
      syncScroller(position: Partial<Point> | ObjEvent | undefined, showsBars: boolean): void {
        const { x, y } = position ?? {};
        if (x == null || y == null) return;
        for (const { _scroller: scroller } of this.lisenters) {
          // It may have been unrendered or destroyed meanwhile.
          if (!scroller?.scrollEl) continue;
          const origin = (scroller.origin ??= { x: 0, y: 0 });
          origin.x = scroller.hScroll ? x : 0;
          origin.y = scroller.vScroll ? y : 0;
          scroller.toggleScrollBars(showsBars);
          scroller.show(origin);
        }
      }
    },
);
