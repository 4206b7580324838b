import { type Class, defineMixin, type Mixed } from "../../core/classes";
import type { Subscription } from "../../core/publisher";
import { all } from "../../core/registry";
import { dom } from "../../widgets/dom";
import { type TouchesBeginEvent, touchManager } from "../../widgets/touch/touchManager";
import type { Touch } from "../../widgets/touch/touchRecord";
import { deleteEntity } from "../data/deletedItems";
import { buildEntityDetails } from "../data/details";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import type { VisHeatMapBase } from "../VisHeatMapBase";
import type { HeatMapFrames } from "./_HasHeatMapFrames";
import type { HeatMapSelection } from "./_HasHeatMapSelection";
import { makeInfoBox, placeInfoBox } from "./infoBox";

/** Hidden it lies below the page, where it must not catch what touches the page's ground. */
const HIDDEN = { zIndex: "-50", opacity: "0", pointerEvents: "none" };
const SHOWN = { display: "block", zIndex: "75", opacity: "1", pointerEvents: "" };
/** From the middle of the triangle to its tip, as a share of its side. */
const TRIANGLE_REACH = 0.717;
/** The parts of a document around its units: a tap there takes the selection back. */
const DOCUMENT_GROUNDS = ["zorvquib-DocLayoutViewer-layout", "zorvquib-DocSubsection"];

const moveTo = (element: HTMLElement, { x, y }: { x: number; y: number }): void => {
  Object.assign(element.style, { left: `${x}px`, top: `${y}px` });
};

/** Tells about one entity in a box beside it, from which it can be deleted. */
export const _HasHeatMapInfoBox = defineMixin(
  "zorvquib._HasHeatMapInfoBox",
  <S extends Class<VisHeatMapBase & HeatMapFrames & HeatMapSelection>>(Super: S) =>
    class extends Super {
      /** See `InfoBoxParts`. */
      infoBox?: HTMLElement;
      declare highlightBox: HTMLElement;
      shadowBox!: HTMLElement;
      triBox!: HTMLElement;
      tooltipBox!: HTMLElement;
      deleteButton!: HTMLElement;
      shelter!: HTMLElement;
      /** The entity that the box tells about; none while it is hidden. */
      previousTooltip?: HeatMapEntity;
      _globalTouchListener?: Subscription;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (this.error) return result;
        this.createInfoBox();
        if (this.props.delButtonEnabled) this.deleteButton.style.display = "block";
        this.enableGlobalDismiss();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        this.disableGlobalDismiss();
        this.previousTooltip = this.previousHighlighted = undefined;
        this.infoBox?.parentElement?.remove();
        super.unrender(keepDom);
      }

      createInfoBox(): void {
        this.addSlots(makeInfoBox(this.id, this.highlightBoxWidth, this.infoBoxPuppet));
      }

      showInfoBox(entity?: HeatMapEntity): void {
        if (!entity) return;
        if (!this.infoBox) this.createInfoBox();
        if (entity === this.previousTooltip) return;
        this.previousTooltip = entity;
        Object.assign(this.infoBox!.style, SHOWN);
        const inside = this.highlightEntity(this.highlightBox, entity);
        if (!inside) return;

        const { tooltipBox, triBox, highlightBoxWidth: border } = this;
        tooltipBox.style.width = "";
        tooltipBox.innerHTML = buildEntityDetails(this, entity);
        triBox.style.display = "block";
        this.shortenCaptions();
        const { x, y, w, h } = inside;
        const text = { w: tooltipBox.offsetWidth, h: tooltipBox.offsetHeight };
        const page = dom.position(document.body);
        const { tooltip, triangle, deleteButton } = placeInfoBox({
          inside,
          frame: { x: x - border, y: y - border, w: w + 2 * border, h: h + 2 * border },
          text,
          reach: triBox.offsetWidth * TRIANGLE_REACH,
          page,
        });
        // Its middle lies where it is placed: at the edge of the page half of it would be cut off.
        const radius = this.deleteButton.offsetWidth / 2;
        moveTo(this.deleteButton, {
          x: Math.min(Math.max(deleteButton.x, radius), page.w - radius),
          y: Math.min(Math.max(deleteButton.y, radius), page.h - radius),
        });
        if (triangle) moveTo(triBox, triangle);
        else triBox.style.display = "none";
        for (const part of [tooltipBox, this.shadowBox, this.shelter]) moveTo(part, tooltip);
        for (const { style } of [this.shadowBox, this.shelter]) {
          style.width = `${text.w}px`;
          style.height = `${text.h}px`;
        }
      }

      /** In lines that are too long for the box the caption gives way to the value. */
      shortenCaptions(): void {
        const lines = [...this.tooltipBox.children].filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
        for (const line of lines) {
          line.className += " heatmap-long-line";
          line.firstElementChild!.className += " heatmap-half-width";
        }
      }

      override hideInfoBox(): void {
        if (!this.previousTooltip) return;
        this.previousTooltip = undefined;
        Object.assign(this.infoBox!.style, HIDDEN);
      }

      /** The user deletes an entity with all that is below it. */
      deleteNode(entity?: HeatMapEntity): void {
        if (!entity) return;
        deleteEntity(this.props.deletedList, entity);
        this.hideInfoBox();
        this.refreshWidget();
        // The editor's list of deleted items
        const tree = all[`${this.id}-deleteTree`];
        if (tree) tree.needRefresh = true;
      }

      /** What is around the map may scroll away below the box. */
      override touchSwipeBegin(touch: Touch): boolean | void {
        this.hideInfoBox();
        return super.touchSwipeBegin(touch);
      }

      // Touches anywhere on the page

      enableGlobalDismiss(): void {
        this._globalTouchListener ??= touchManager.attachEventListener("touchesBegin", this.id, "noteTouch");
      }

      disableGlobalDismiss(): void {
        this._globalTouchListener?.clear();
        this._globalTouchListener = undefined;
      }

      noteTouch({ srcId, touch }: TouchesBeginEvent): void {
        const target = touch?.target;
        if (target !== this.infoBoxPuppet && !this.infoBox?.contains(target)) this.hideInfoBox();
        const isGround = DOCUMENT_GROUNDS.some((name) => target && target === document.querySelector(`.${name}`));
        // Long documents are scrolled there.
        if (!isGround || all[srcId]?._scroller?.isMoving) return;
        const types = [dom.TOUCHEND, dom.TOUCHCANCEL];
        const end = ({ type }: Event) => {
          for (const name of types) dom.detachEvent(window, name, end);
          const isTap = type === dom.TOUCHEND && !touch!.gesture.action;
          if (isTap && !this.selectAll) this.doSelection(this.previousSelected, true);
        };
        for (const name of types) dom.attachEvent(window, name, end);
      }
    },
);

export type HeatMapInfoBox = Mixed<typeof _HasHeatMapInfoBox>;
