/** The overview of all points, and the slider over it that marks the window of the detail chart. */

import { sizeCanvas } from "../charts/canvas";
import { MASTER_INSET, pixelsPerUnit } from "../charts/geometry";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import { dom } from "../widgets/dom";
import type { _DrawsSeries } from "./_DrawsSeries";
import { HANDLE, OVERVIEW_MARGINS, type SliderPart } from "./_HasSliderEdges";

export const _HasOverview = defineMixin(
  "zorvquib._HasOverview",
  <S extends Class<Mixed<typeof _DrawsSeries>>>(Super: S) =>
    class extends Super {
      /** The height between the overview's margins. */
      getSliderHeight(): number {
        return this.masterChartHeight - OVERVIEW_MARGINS.t - OVERVIEW_MARGINS.b;
      }

      drawOverview(): void {
        const { utils, masterCanvas, masterChartHeight, windowSize } = this;
        const width = this.getWidth();
        const { t, r, b, l } = OVERVIEW_MARGINS;
        const height = this.getSliderHeight();
        sizeCanvas(masterCanvas, width, masterChartHeight);
        const context = this.masterContext;
        utils.fillMasterChartBackground(this, 0, t, width, height, b, context);
        this.MRTY = pixelsPerUnit(this.model!.mvalues, height - plainPixel() - MASTER_INSET);
        this.MRTX = (width - l - r - 1) / (windowSize - 1);
        this.drawSeries(0, windowSize, context, true);
      }

      /** Puts the slider over the window. */
      setMasterSlider(): void {
        const { masterParentDiv, masterSlider, leftCover, rightCover, utils } = this;
        const { backgroundClr, backgroundAlpha, textClr } = this.formatProp;
        const { rns = 0, rne = 0 } = this.model!;
        const height = this.getSliderHeight();
        Object.assign(masterParentDiv.style, {
          display: this.masterChartHeight ? "block" : "none",
          width: `${this.getWidth()}px`,
          height: `${height}px`,
        });
        for (const cover of [leftCover, rightCover]) {
          cover.style.backgroundColor = utils.rgb2rgbStr(backgroundClr, backgroundAlpha / 2);
        }
        masterSlider.style.color = utils.rgb2rgbStr(textClr);
        for (const handle of [this.leftHandle, this.rightHandle]) {
          handle.style.backgroundColor = utils.rgb2rgbStr(backgroundClr, 0.76);
        }
        this.calculateSXP(rns, rne, true);
        this.makeSureMasterSliderNotBeyondTheMargin();
        this.makeSureMasterSliderNoOverlap();
        this.setMasterSliderLayout();
      }

      setMasterSliderLayout(): void {
        const { SLXP, SRXP, masterSlider } = this;
        this.leftCover.style.width = `${SLXP}px`;
        this.rightCover.style.width = `${this.getWidth() - SRXP}px`;
        masterSlider.style.width = `${SRXP - SLXP + HANDLE}px`;
        dom.translate(masterSlider, SLXP - HANDLE / 2, 0, 0, "", true);
      }

      /** Stores what a finger has made of the window: its place when the length is to be kept, else the end that it drags. */
      calculateRnsRneFromSXP(keepSpan?: boolean): void {
        const { rns = 0, rne = 0 } = this.model!;
        const window = this.windowOfSlider(keepSpan ? rne - rns : undefined);
        const isMoved = (end: SliderPart) => keepSpan || this.sliderDragMode === end;
        this.updateRnsRne(isMoved("L") ? window.rns : rns, isMoved("R") ? window.rne : rne);
      }
    },
);
