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

      /** Puts the slider on a window of the data; without `both` it keeps its width. */
      calculateSXP(start: number, end: number, both?: boolean): void {
        const width = this.SRXP - this.SLXP;
        const xOf = (point: number) => Math.round(OVERVIEW_MARGINS.l + this.MRTX * point);
        this.SLXP = xOf(start);
        this.SRXP = both ? xOf(end - 1) : this.SLXP + width;
      }

      /** The window under the slider, or with `span` the one of so many points that ends with it. */
      windowOfSlider(span?: number): { rns: number; rne: number } {
        const pointAt = (x: number) => Math.round((x - OVERVIEW_MARGINS.l) / this.MRTX);
        const rne = Math.min(pointAt(this.SRXP) + 1, this.windowSize);
        if (span === undefined) return { rns: pointAt(this.SLXP), rne };
        // The edges lie between points: at the left end the window may be too wide for what is left.
        return rne < span ? { rns: 0, rne: span } : { rns: rne - span, rne };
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

      /** Makes room for both handles; `side` names the edge that stays. */
      makeSureMasterSliderNoOverlap(side: "L" | "R" = this.SRXP === this.lastEdge() ? "R" : "L"): void {
        if (this.SRXP - this.SLXP >= HANDLE) return;
        if (side === "L") this.SRXP = this.SLXP + HANDLE;
        else this.SLXP = this.SRXP - HANDLE;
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
