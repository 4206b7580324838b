/** Fingers on the slider: its body moves the window, its handles change the window's ends. */

import { getFormattedDate } from "../charts/dates";
import { findTouched } from "../charts/touched";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import { css } from "../widgets/css";
import { dom } from "../widgets/dom";
import type { Touch } from "../widgets/touch/touchRecord";
import type { _HasDetailChart } from "./_HasDetailChart";
import { OVERVIEW_MARGINS, type SliderPart } from "./_HasSliderEdges";

export interface SliderHit {
  node: HTMLElement;
  value: SliderPart;
}

/** How far from a handle a finger still takes it. */
const REACH = 45 * plainPixel();
const SHADOW = "zorvquib-timeseries-span-shadow";
const POINTER = { width: 6 * plainPixel(), height: 5 * plainPixel() };
/** Milliseconds for the message to show before the work begins. */
const DELAY = 10;

export const _HasSliderDrag = defineMixin(
  "zorvquib._HasSliderDrag",
  <S extends Class<Mixed<typeof _HasDetailChart>>>(Super: S) =>
    class extends Super {
      /** Where the finger was at the last step. */
      lastDragPageX = 0;
      /** Where the dragged handle stood at first. */
      _handleWas = 0;
      /** A handle has changed the slider, and the detail chart is still to follow. */
      handleResized = false;

      /** No interval is chosen any more. */
      unselectInterval(): void {}

      // Touch

      /** The part of the slider under the touch, or close to it. */
      isMasterSliderTouched({ target, pageX, pageY }: Touch): SliderHit | undefined {
        const touched = findTouched(target, this.domNode);
        if (touched?.value === "L" || touched?.value === "R") return touched as SliderHit;
        const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
        const { SLXP, SRXP } = this;
        const height = this.getHeight();
        if (touchY < height - this.masterChartHeight || touchY > height) return undefined;
        if (touchX > SLXP && touchX < SRXP) return { node: this.sliderBody, value: "MS" };
        const [toLeft, toRight] = [Math.abs(touchX - SLXP), Math.abs(touchX - SRXP)];
        if (Math.min(toLeft, toRight) > REACH) return undefined;
        return toLeft <= toRight ? { node: this.leftHandle, value: "L" } : { node: this.rightHandle, value: "R" };
      }

      beginSliderDrag(hit: SliderHit, { pageX }: Touch): void {
        this.sliderDragMode = hit.value;
        this.lastDragPageX = Math.round(pageX);
        this._handleWas = hit.value === "L" ? this.SLXP : this.SRXP;
        if (hit.value !== "MS") this.showMasterSliderTooltip(hit);
      }

      dragSlider(pageX: number): void {
        // The slider moves by whole pixels: the parts of many small steps would get lost.
        const x = Math.round(pageX);
        if (x === this.lastDragPageX) return;
        if (this.sliderDragMode === "MS") this.moveMasterSlider(x);
        else this.resizeMasterSlider(x);
        this.lastDragPageX = x;
      }

      /** The detail chart moves along. */
      moveMasterSlider(pageX: number): void {
        const distance = Math.round(pageX - this.lastDragPageX);
        this.SLXP = Math.round(this.SLXP + distance);
        this.SRXP = Math.round(this.SRXP + distance);
        this.makeSureMasterSliderNotBeyondTheMargin(true);
        this.setMasterSliderLayout();
        this.calculateRnsRneFromSXP(true);
        this.followWindow();
      }

      resizeMasterSlider(pageX: number): void {
        const { touchX } = this.utils.getTouchXYOnWidget(pageX, 0, this);
        const isLeft = this.sliderDragMode === "L";
        if (isLeft) this.SLXP = Math.round(touchX);
        else this.SRXP = Math.round(touchX);
        this.makeSureMasterSliderNotBeyondTheMargin();
        this.makeSureMasterSliderNoOverlap(isLeft ? "R" : "L");
        this.setMasterSliderLayout();
        const x = isLeft ? this.SLXP : this.SRXP;
        this.renderSliderTooltip(x);
        this.handleResized = x !== this._handleWas;
      }

      /** The finger has left the slider. */
      endSliderDrag(): void {
        if (this.sliderDragMode === "MS") {
          this.setMasterSliderLayout();
          this.incFetchChart();
          this.sliderDragMode = undefined;
        } else this.endHandleDrag();
      }

      endHandleDrag(): void {
        if (this.handleResized) {
          this.chartStatus.usingCustomInterval = true;
          this.unselectInterval();
          this.showMessage();
          this.makeSureMasterSliderNotBeyondTheMargin();
          this.makeSureSelectedIntervalMoreThanTwo();
          this.makeSureMasterSliderNoOverlap();
          this.setMasterSliderLayout();
          this.later("reDrawSlaveChart", { after: DELAY, name: "reDrawSlaveChart" });
        } else this.sliderDragMode = undefined;
        this.hideSliderTooltip();
      }

      override reDrawSlaveChart(): void {
        this.handleResized = false;
        super.reDrawSlaveChart();
      }

      // The name of the point under a handle

      showMasterSliderTooltip({ node, value }: SliderHit): void {
        css.addClass(node, SHADOW);
        this.sliderTooltip.style.display = "block";
        this.renderSliderTooltip(value === "L" ? this.SLXP : this.SRXP);
      }

      renderSliderTooltip(x: number): void {
        const { sliderTooltip, sliderTooltipText, sliderTooltipPointer, model } = this;
        const { categories, rns = 0, rne = 0 } = model!;
        const { items, tp } = categories;
        // Until it moves, a handle may stand beside its end of the window.
        const end = this.sliderDragMode === "L" ? rns : rne - 1;
        const point = x === this._handleWas ? end : Math.round((x - OVERVIEW_MARGINS.l) / this.MRTX);
        const name = items[point] ?? "";
        const text = tp === this.TZL_XML_BASE_FORM_DATE ? getFormattedDate(name, true) : name;
        sliderTooltipText.textContent = text || "--";
        const { offsetWidth, offsetHeight } = sliderTooltipText;
        const left = Math.max(Math.min(x - offsetWidth / 2, this.getWidth() - offsetWidth), 0);
        // The tooltip stands above the overview, its pointer below it.
        const top = this.getHeight() - this.masterChartHeight - offsetHeight - POINTER.height + 3 * plainPixel();
        sliderTooltipPointer.style.left = `${x - left - POINTER.width / 2}px`;
        sliderTooltipPointer.style.top = `${offsetHeight}px`;
        dom.translate(sliderTooltip, left, top);
      }

      hideSliderTooltip(): void {
        for (const handle of [this.leftHandle, this.rightHandle]) css.removeClass(handle, SHADOW);
        this.sliderTooltipText.textContent = "";
        this.sliderTooltip.style.display = "none";
      }
    },
);
