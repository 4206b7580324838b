/** The overview of all points, and the slider over it that marks the window of the detail chart. */
import { sizeCanvas } from "../charts/canvas";
import { pixelsPerUnit } from "../charts/geometry";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { dom } from "../widgets/dom";
import type { _DrawsSeries } from "./_DrawsSeries";
import { type _HasSliderEdges, HANDLE, OVERVIEW_MARGINS } from "./_HasSliderEdges";
import type { VisTimeSeriesBase } from "./VisTimeSeriesBase";

type Owner = VisTimeSeriesBase & Mixed<typeof _HasSliderEdges> & Mixed<typeof _DrawsSeries>;

/** The corners of the arrow on a handle, on the left one and on the right one. */
const ARROWS = {
  left: [11, 6, 7, 10, 11, 14],
  right: [9, 6, 13, 10, 9, 14],
} as const;

export const _HasOverview = defineMixin(
  "zorvquib._HasOverview",
  <S extends Class<Owner>>(Super: S) =>
    class extends Super {
      /** The width that the slider's frame was drawn for. */
      _frameWidth = 0;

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
        const context = (this.masterContext = masterCanvas.getContext("2d")!);
        utils.fillMasterChartBackground(this, 0, t, width, height, b, context);
        this.MRTY = pixelsPerUnit(this.model!.mvalues, height - 1 - 3);
        this.MRTX = (width - l - r - 1) / (windowSize - 1);
        this.drawSeries(0, windowSize, context, true);
      }

      /** Puts the slider over the window. */
      setMasterSlider(): void {
        const { masterParentDiv, masterSlider, leftHandle, rightHandle, leftCover, rightCover, formatProp } = this;
        const { rns = 0, rne = 0 } = this.model!;
        const height = this.getSliderHeight();
        Object.assign(masterParentDiv.style, {
          display: "block",
          width: `${this.getWidth()}px`,
          height: `${height}px`,
        });
        masterSlider.style.height = `${height}px`;
        for (const cover of [leftCover, rightCover]) {
          cover.style.height = `${height - 2}px`;
          const { backgroundClr, backgroundAlpha } = formatProp;
          cover.style.backgroundColor = this.utils.rgb2rgbStr(backgroundClr, backgroundAlpha / 2);
        }
        for (const handle of [leftHandle, rightHandle]) {
          this.drawMasterChartHandler(handle, HANDLE, HANDLE, handle === leftHandle);
          handle.style.top = `${Math.round((height - HANDLE) / 2)}px`;
        }
        this._frameWidth = 0;
        this.calculateSXP(rns, rne, true);
        this.makeSureMasterSliderNotBeyondTheMargin();
        this.makeSureMasterSliderNoOverlap();
        this.setMasterSliderLayout();
      }

      drawMasterChartHandler(canvas: HTMLCanvasElement, width: number, height: number, isLeft: boolean): void {
        const { utils, formatProp } = this;
        sizeCanvas(canvas, width, height);
        const context = canvas.getContext("2d")!;
        context.fillStyle = utils.rgb2rgbStr(formatProp.backgroundClr, 0.76);
        context.strokeStyle = utils.rgb2rgbStr(formatProp.textClr);
        utils.drawRoundRect(context, 0.5, 0.5, width - 1, height - 1, 1, true);
        utils.drawRoundRect(context, 0.5, 0.5, width - 1, height - 1, 1);
        const [x, y, ...rest] = isLeft ? ARROWS.left : ARROWS.right;
        context.lineWidth = 2;
        context.beginPath();
        context.moveTo(x, y);
        for (let n = 0; n < rest.length; n += 2) context.lineTo(rest[n]!, rest[n + 1]!);
        context.stroke();
      }

      /** The frame around the window; the handles stand in its gaps. */
      drawMasterChartDiv(): void {
        const width = this.SRXP - this.SLXP + HANDLE;
        if (width === this._frameWidth) return;
        this._frameWidth = width;
        const height = this.getSliderHeight();
        const gap = (height - HANDLE) / 2;
        const [left, right] = [HANDLE / 2 + 0.5, width - HANDLE / 2 - 0.5];
        sizeCanvas(this.sliderBody, width, height);
        const context = this.sliderBody.getContext("2d")!;
        context.strokeStyle = this.utils.rgb2rgbStr(this.formatProp.textClr);
        context.beginPath();
        for (const [edge, start] of [
          [0.5, gap],
          [height - 0.5, gap + HANDLE],
        ] as const) {
          context.moveTo(left, start);
          context.lineTo(left, edge);
          context.lineTo(right, edge);
          context.lineTo(right, start);
        }
        context.stroke();
      }

      setMasterSliderLayout(): void {
        const { SLXP, SRXP, masterSlider } = this;
        this.leftCover.style.width = `${SLXP}px`;
        this.rightCover.style.width = `${this.getWidth() - SRXP}px`;
        masterSlider.style.width = `${SRXP - SLXP + HANDLE}px`;
        dom.translate(masterSlider, SLXP - HANDLE / 2, 0, 0, "", true);
        this.drawMasterChartDiv();
      }

      /** Stores the window under the slider, with its old length when that is to be kept. */
      calculateRnsRneFromSXP(keepSpan?: boolean): void {
        const { rns = 0, rne = 0 } = this.model!;
        const window = this.windowOfSlider(keepSpan ? rne - rns : undefined);
        this.updateRnsRne(window.rns, window.rne);
      }
    },
);
