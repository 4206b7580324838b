/** Shows what the finger touches on a graph: highlights, marks on data points, and their tooltips. */
import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { Subscription } from "../../core/publisher";
import { all } from "../../core/registry";
import { walk } from "../../core/root";
import { page } from "../../host/page";
import { type TouchesBeginEvent, touchManager } from "../../widgets/touch/touchManager";
import type { Widget } from "../../widgets/Widget";
import type { TouchArea } from "./areas";
import { clearCanvas, drawHighlight, drawMarker } from "./highlights";
import { type Placement, POINT_GAP, placeTooltips } from "./tooltipLayout";
import { tipSize } from "./zoomFactor";

const MOST_TOOLTIPS = 10;
const TOOLTIP_CLASS = "zorvquib-mobileGraph-Tooltip-content";
/** Kinds of areas that a graph can show as selected when it is drawn. */
const SELECTABLE = new Set([286, 259, 341]);
/** A touch on one of them leaves the tooltips open. */
const BARS = ["zorvquib.android.ui.ActionToolbarButtons", "zorvquib.android.ui.Menu"];

/** The graphs whose tooltips show. */
const showing = new Set<{ displayTooltips(areas: TouchArea[]): void }>();

/** Hides the tooltips of every graph. */
export function hideTooltips(): void {
  for (const graph of [...showing]) graph.displayTooltips([]);
}

const startsOnBar = ({ srcId }: TouchesBeginEvent): boolean =>
  BARS.some((name) => {
    const Bar = walk(name);
    return typeof Bar === "function" && all[srcId] instanceof Bar;
  });

export const _MobileGraphAreaHelper = defineMixin(
  "zorvquib.graph._MobileGraphAreaHelper",
  <S extends Class<Widget & { model?: any; graphData?: any }>>(Super: S) =>
    class extends Super {
      tooltipArr?: HTMLElement[];
      _touchListener?: Subscription;
      highlightNode?: HTMLCanvasElement;

      override destroy(keepDom?: boolean): void {
        this.displayTooltips([]);
        for (const box of this.tooltipArr ?? []) box.remove();
        this.tooltipArr = undefined;
        super.destroy(keepDom);
      }

      highlightArea(canvas: HTMLCanvasElement | undefined, areas: TouchArea[]): void {
        this.clearHighlightArea(canvas);
        const context = canvas?.getContext("2d");
        if (context) for (const area of areas) drawHighlight(context, area);
      }

      /** `selected` holds series and group in turns. */
      highlightAreaInInit(canvas: HTMLCanvasElement | undefined, selected: number[]): void {
        const areas: TouchArea[] = this.graphData?.Areas ?? [];
        const chosen: TouchArea[] = [];
        for (const area of areas) {
          if (!SELECTABLE.has(Number.parseInt(String(area.OID), 10)) || area.SID < 0 || area.GID < 0) continue;
          for (let at = 0; at < selected.length; at += 2) {
            if (selected[at] === area.SID && selected[at + 1] === area.GID) chosen.push(area);
          }
        }
        this.highlightArea(canvas, chosen);
      }

      clearHighlightArea(canvas?: HTMLCanvasElement): void {
        clearCanvas(canvas);
      }

      showAreaMarker(x: number, y: number, color?: string): void {
        const context = x >= 0 && y >= 0 && this.highlightNode?.getContext("2d");
        if (context) drawMarker(context, x, y, color);
      }

      /** `left` and `top` tell where the graph lies on the page. No areas hide the tooltips. */
      displayTooltips(areas: TouchArea[], left = 0, top = 0): void {
        const shown = [...areas].sort((a, b) => a.Point.X - b.Point.X).slice(0, MOST_TOOLTIPS);
        this.clearHighlightArea(this.highlightNode);
        for (const box of this.tooltipArr ?? []) box.style.display = "none";
        if (!shown.length) {
          this._touchListener?.clear();
          this._touchListener = undefined;
          showing.delete(this);
          return;
        }
        showing.add(this);
        this._touchListener ??= touchManager.attachEventListener("touchesBegin", this.id, "hideTooltipsForTouch");
        this.tooltipArr ??= Array.from({ length: MOST_TOOLTIPS }, () => {
          const box = Object.assign(document.createElement("div"), { className: TOOLTIP_CLASS });
          box.style.display = "none";
          return document.body.appendChild(box);
        });
        const pixel = plainPixel();
        const room = {
          width: page.zorvApp.getScreenDimensions().w,
          titleHeight: page.zorvApp.rootView?.getTitleHeight() ?? 0,
          margin: 8 * pixel,
        };
        const boxes = this.tooltipArr;
        shown.forEach(({ Text, SC }, at) => {
          const box = boxes[at]!;
          box.textContent = Text;
          Object.assign(box.style, {
            display: "block",
            fontSize: tipSize(this.model),
            padding: `${2 * pixel}px`,
            maxWidth: `${room.width - 2 * room.margin}px`,
            borderColor: SC ? `#${SC}` : "",
          });
        });
        const placements = shown.map(({ Point: { X, Y } }, at): Placement => {
          const { offsetWidth: width, offsetHeight: height } = boxes[at]!;
          return { left: X + left - width - POINT_GAP, top: Y + top - height - POINT_GAP, width, height };
        });
        placeTooltips(placements, room);
        placements.forEach(({ left, top, isHidden }, at) => {
          const { SC, Point } = shown[at]!;
          if (isHidden) boxes[at]!.style.display = "none";
          else {
            Object.assign(boxes[at]!.style, { left: `${left}px`, top: `${top}px` });
            this.showAreaMarker(Point.X, Point.Y, SC && `#${SC}`);
          }
        });
        this.later(() => mobileApp()?.forceRepaint());
      }

      hideTooltipsForTouch(event: TouchesBeginEvent): void {
        if (!startsOnBar(event)) this.displayTooltips([]);
      }
    },
);
