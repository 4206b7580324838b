/** Where the slider over the overview begins and ends, and which points lie between. Nothing here touches the page. */

import type { Margins } from "../charts/chart";
import { type Class, defineMixin } from "../core/classes";
import { plainPixel } from "../core/density";

const PIXEL = plainPixel();
/** Pixels around the overview's lines. */
export const OVERVIEW_MARGINS: Margins = { t: 5 * PIXEL, r: 10 * PIXEL, b: 5 * PIXEL, l: 10 * PIXEL };
/** Width and height of the handles; the slider is never narrower. */
export const HANDLE = 20 * PIXEL;

/** The parts of the slider that a finger can take: its handles and its body. */
export type SliderPart = "L" | "R" | "MS";

export const _HasSliderEdges = defineMixin(
  "zorvquib._HasSliderEdges",
  <S extends Class<{ getWidth(): number; windowSize: number }>>(Super: S) =>
    class extends Super {
      /** The slider's edges, in pixels of the overview. They lie anywhere between points. */
      SLXP = 0;
      SRXP = 0;
      /** Pixels from one point of the overview to the next. */
      MRTX = 0;
      /** What a finger drags. */
      sliderDragMode?: SliderPart;

      /** The last place for an edge. */
      lastEdge(): number {
        return this.getWidth() - OVERVIEW_MARGINS.r - 1;
      }

      /** Puts the slider on a window of the data; without `both` it keeps its width, unless that is the least. */
      calculateSXP(start: number, end: number, both?: boolean): void {
        const width = this.SRXP - this.SLXP;
        const xOf = (point: number) => Math.round(OVERVIEW_MARGINS.l + this.MRTX * point);
        this.SLXP = xOf(start);
        this.SRXP = both || width <= HANDLE ? xOf(end - 1) : this.SLXP + width;
      }

      /** How far the slider has come on its way from the left end to the right one, from 0 to 1. */
      shareOfWay(): number {
        const start = OVERVIEW_MARGINS.l;
        const way = this.lastEdge() - start - (this.SRXP - this.SLXP);
        return way > 0 ? (this.SLXP - start) / way : 0;
      }

      /**
       * The window under the slider, or with `span` the one of so many points that has come as far: the slider may be wider
       * than its window, and both reach both ends.
       */
      windowOfSlider(span?: number): { rns: number; rne: number } {
        const pointAt = (x: number) => Math.round((x - OVERVIEW_MARGINS.l) / this.MRTX);
        if (span === undefined) {
          return { rns: pointAt(this.SLXP), rne: Math.min(pointAt(this.SRXP) + 1, this.windowSize) };
        }
        const rns = Math.round(this.shareOfWay() * (this.windowSize - span));
        return { rns, rne: rns + span };
      }

      makeSureMasterSliderNotBeyondTheMargin(keepWidth?: boolean): void {
        const width = this.SRXP - this.SLXP;
        if (this.SLXP < OVERVIEW_MARGINS.l) {
          this.SLXP = OVERVIEW_MARGINS.l;
          if (keepWidth) this.SRXP = this.SLXP + width;
        }
        const last = this.lastEdge();
        if (this.SRXP > last) {
          this.SRXP = last;
          if (keepWidth) this.SLXP = last - width;
        }
      }

      /** Makes room for both handles; `side` names the edge that stays, else the slider stays around its window. */
      makeSureMasterSliderNoOverlap(side?: "L" | "R"): void {
        const missing = HANDLE - (this.SRXP - this.SLXP);
        if (missing <= 0) return;
        const share = side ? Number(side === "R") : this.shareOfWay();
        this.SLXP = Math.round(this.SLXP - missing * share);
        this.SRXP = this.SLXP + HANDLE;
        this.makeSureMasterSliderNotBeyondTheMargin(true);
      }

      /** The slider spans two points at least. */
      makeSureSelectedIntervalMoreThanTwo(): void {
        if (this.SRXP - this.SLXP < this.MRTX) this.widenToStep(this.SLXP, this.SRXP);
      }

      makeSureSXPNotEqual(): void {
        if (this.SRXP === this.SLXP) this.widenToStep(this.SLXP, this.SRXP);
      }

      /** Moves the edge that is dragged, or else the right one when there is room. */
      widenToStep(left: number, right: number): void {
        const { MRTX, sliderDragMode } = this;
        const hasRoom = left + MRTX <= this.getWidth() - OVERVIEW_MARGINS.r;
        if (sliderDragMode === "L" || (!sliderDragMode && !hasRoom)) this.SLXP = right - MRTX;
        else this.SRXP = left + MRTX;
      }
    },
);
