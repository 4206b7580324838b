/** Makes a wheel of a mapped list: it keeps the selected item in the middle of its box, between two arrows that scroll. */

import { type Class, configure, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { all } from "../../core/registry";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _Effect, AnimateProp } from "../../widgets/fx";
import { slot } from "../../widgets/slot";
import type { ChangeEvent } from "../mapped/_ListBase2Selections";
import type { ListBase2 } from "../mapped/ListBase2";

/** Pixels that an arrow scrolls at once, and milliseconds until it does so again while it is held. */
const ARROW_STEP = 10 * plainPixel();
const ARROW_DELAY = 50;
/** Pixels by which an item may miss the middle. */
const TOLERANCE = 2;
/** Items get their real height as they come into view, so the middle may be missed several times. */
const MOST_PASSES = 6;

const ARROW_EVENTS = ["mouseover", "mouseout", "click", "mousedown", "mouseup"];

export const _IsDial = defineMixin(
  "zorvquib._IsDial",
  <S extends Class<ListBase2>>(Super: S) =>
    class extends Super {
      override animate = true;
      override multiSelect = false;
      /** An arrow goes on scrolling while it is pressed; otherwise while the pointer rests on it. */
      holdJumpOnly = true;
      /** Whether an item was selected when the dial was last centred. */
      hasSelection = false;
      override audibles: Record<string, boolean> = { "*": true, hasSelection: false };
      /** The items come in from the left. */
      override itemsEffect: any = configure(AnimateProp, {
        slot: "itemsContainerNode",
        duration: 500,
        interval: 25,
        revertOnCancel: false,
        preStart() {
          const width = this.target?.offsetWidth;
          this.props = width > 0 ? { left: { start: -width, stop: 0, suffix: "px" } } : {};
        },
      });
      override scrollEffect: any = configure(AnimateProp, {
        slot: "scrollboxNode",
        duration: 250,
        interval: 25,
        revertOnCancel: false,
      });
      /** Pixels above the first item and below the last one, which let these two reach the middle. */
      spacerMargin = 0;
      spacerCssText?: string;
      itemsContainerCssText?: string;
      spacerNode?: HTMLElement;
      upArrowNode?: HTMLElement;
      downArrowNode?: HTMLElement;
      /** Stops the arrow that is held. */
      _scrollInter?: () => void;

      // A finger scrolls the box by the browser's own means, which the page allows for "zorvquib-scrollNode" only.
      override markupString =
        `<div id="{@id}" class="zorvquib-Dial {@cssClass}"><div class="zorvquib-Dial-uparrow"></div>` +
        `<div class="zorvquib-Dial-scrollbox zorvquib-scrollNode {@cssClass}" style="{@cssText}" zorvAttach:mousedown,mouseup>` +
        `<div class="zorvquib-Dial-spacer" style="{@spacerCssText}">` +
        `<div class="zorvquib-Dial-itemsContainer" style="{@itemsContainerCssText}"></div></div></div>` +
        `<div class="zorvquib-Dial-dnarrow"></div></div>`;
      override markupSlots: Record<string, (this: any) => any> = {
        scrollboxNode: slot(1),
        spacerNode: slot(1, 0),
        itemsContainerNode: slot(1, 0, 0),
        upArrowNode: slot(0),
        downArrowNode: slot(-1),
      };
      override markupMethods: MarkupMethods = {
        onvisibleChange(isFirstPaint?: boolean) {
          Super.prototype.markupMethods.onvisibleChange!.call(this, isFirstPaint);
          // While it was hidden it had no size, and so no middle.
          if (this.visible && !isFirstPaint) this.refreshScroll();
        },
        onhasSelectionChange() {
          css.toggleClass(this.domNode, "hasSelection", this.hasSelection);
        },
      };

      /** The arrows hear the mouse in a touch app too, where a tap arrives as a click. */
      override postBuildDom(): void {
        super.postBuildDom?.();
        const { id } = this;
        for (const [arrow, isUp] of [
          [this.domNode!.firstElementChild!, true],
          [this.domNode!.lastElementChild!, false],
        ] as const) {
          for (const name of ARROW_EVENTS) {
            arrow.addEventListener(name, (event) => all[id]?.[`on${name}arrow`](window, event, isUp));
          }
        }
      }

      override preBuildRendering(): boolean | void {
        this.initSpacer();
        // The list's own scroller would take the items out of the spacer, and the browser scrolls the box anyway.
        this.usesTouches = false;
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.refreshScroll();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        // An arrow that leaves the page is never released.
        this.stopArrowRepeat();
        super.unrender(keepDom);
      }

      /** Half the height that the style text gives the box. */
      initSpacer(): void {
        const height = /(?<!line-)height:\s*(\d+)px/.exec(this.cssText ?? "")?.[1];
        this.spacerMargin = Math.trunc(Number(height ?? 0) / 2);
        this.spacerCssText = height && `padding-top:${this.spacerMargin}px;padding-bottom:${this.spacerMargin}px`;
      }

      /** Brings the selected item to the middle, or all items when none is selected. */
      center(): void {
        this.set("hasSelection", this.selectedIndex > -1);
        if (!this.scrollboxNode) return;
        if (this.hasSelection) this.centerOnItem(this.selectedIndex);
        else this.centerBlock();
      }

      /** To be called when the size or the items of the dial have changed. */
      refreshScroll(): void {
        this.center();
        this.updateArrows();
      }

      override prechange(event: ChangeEvent): boolean | void {
        super.prechange(event);
        if (this.hasRendered && (!this.multiSelect || event.added?.length)) this.center();
      }

      // The arrows

      onclickarrow(_win: Window, _event: Event, isUp: boolean): void {
        this.stepScroll(isUp);
      }
      onmouseoverarrow(_win: Window, _event: Event, isUp: boolean): void {
        if (!this.holdJumpOnly) this.startArrowRepeat(isUp);
      }
      onmouseoutarrow(_win: Window, _event: Event, _isUp: boolean): void {
        this.stopArrowRepeat();
      }
      onmousedownarrow(_win: Window, _event: Event, isUp: boolean): void {
        if (this.holdJumpOnly) this.startArrowRepeat(isUp);
      }
      onmouseuparrow(_win: Window, _event: Event, _isUp: boolean): void {
        this.stopArrowRepeat();
      }

      private startArrowRepeat(isUp: boolean): void {
        this._scrollInter ??= this.later(() => this.stepScroll(isUp), { after: ARROW_DELAY, repeats: true });
      }

      private stopArrowRepeat(): void {
        this._scrollInter?.();
        this._scrollInter = undefined;
      }

      private stepScroll(isUp: boolean): void {
        const box = this.scrollboxNode;
        if (!box) return;
        const wanted = box.scrollTop + (isUp ? -ARROW_STEP : ARROW_STEP);
        box.scrollTop = Math.max(0, Math.min(wanted, box.scrollHeight - box.offsetHeight));
      }

      private updateArrows(): void {
        const { scrollboxNode: box, upArrowNode, downArrowNode } = this;
        if (!box) return;
        const isOn = this.itemsHeight() > box.clientHeight / 2;
        for (const arrow of [upArrowNode, downArrowNode]) css.toggleClass(arrow, "enabled", isOn);
      }

      // Scrolling

      private itemsHeight(): number {
        const nodes = this.listMapper!.wrapperNodes(this.itemsContainerNode!);
        const last = nodes[nodes.length - 1];
        return last ? last.offsetTop + last.offsetHeight - nodes[0]!.offsetTop : 0;
      }

      private centerBlock(): void {
        const free = Math.trunc((this.scrollboxNode!.clientHeight - this.itemsHeight()) / 2);
        this.scrollBoxTo(Math.max(0, this.spacerMargin - Math.max(0, free)));
      }

      private centerOnItem(index: number, pass = 1): void {
        const { scrollboxNode: box, itemsContainerNode: container, listMapper: mapper, scrollEffect } = this;
        const around = Math.round(this.renderBlockSize / 2);
        this.fillAt(Math.max(0, index - around), index + around);
        const wrapper = mapper!.findWrapper(container!, index);
        if (!wrapper) return;
        const top = this.spacerMargin + mapper!.itemOffsetTop(this, container!, index, wrapper);
        const target = Math.max(0, top - Math.trunc(box!.clientHeight / 2) + wrapper.offsetHeight / 2);
        if (Math.abs(box!.scrollTop - target) > TOLERANCE) {
          const goesOn = this.renderOnScroll && pass < MOST_PASSES;
          this.scrollBoxTo(target, goesOn ? () => this.centerOnItem(index, pass + 1) : undefined);
        } else if (scrollEffect?.isPlaying) {
          scrollEffect.cancel();
          this.pauseScrollRendering(false);
        }
      }

      /** What the box only passes is not rendered. `onDone` runs when all that is in view then is there. */
      private scrollBoxTo(target: number, onDone?: () => void): void {
        const { scrollboxNode: box, scrollEffect: effect } = this;
        const goOn = () => this.pauseScrollRendering(false, undefined, onDone);
        this.pauseScrollRendering(true);
        if (this.animate && effect instanceof _Effect) {
          if (effect.isPlaying) effect.cancel();
          const props = { scrollTop: { start: box!.scrollTop, stop: target, isStyle: false } };
          Object.assign(effect, { props, onEnd: goOn });
          effect.play();
        } else {
          box!.scrollTop = target;
          goOn();
        }
      }
    },
);
