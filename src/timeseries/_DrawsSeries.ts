/** Draws the lines of a time series, in its detail chart and in its overview. */

import type { Points } from "../charts/chart";
import { masterBase, plotBase } from "../charts/geometry";
import { thinnedPoints } from "../charts/thinning";
import { valuesOf } from "../charts/values";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { dotsInPixel, plainPixel } from "../core/density";
import { color } from "../core/util/color";
import { dom } from "../widgets/dom";
import { type _HasSliderEdges, OVERVIEW_MARGINS } from "./_HasSliderEdges";
import type { VisTimeSeriesBase } from "./VisTimeSeriesBase";

/** A window of more points has thin lines. */
const MOST_THICK = 180;
/** Points that some engines can draw at once. */
const PIECE = 80;
const FADED = 0.3;

export const _DrawsSeries = defineMixin(
  "zorvquib._DrawsSeries",
  <S extends Class<VisTimeSeriesBase & Mixed<typeof _HasSliderEdges>>>(Super: S) =>
    class extends Super {
      /** The first point of the detail chart's band, and the one behind its last. */
      ACrns = 0;
      ACrne = 0;
      /** Pixels of the overview for a unit of value. */
      MRTY = 0;

      /** Draws the points from one to the one before another, the first line on top. */
      drawSeries(from: number, to: number, context: CanvasRenderingContext2D, isOverview?: boolean): void {
        const { model, margin, slaveChartHeight } = this;
        const { series, mvalues, rns = 0, rne = 0 } = model!;
        const step = isOverview ? this.MRTX : this.RTX;
        const placement = {
          x: isOverview ? OVERVIEW_MARGINS.l + 1 + from * step : (from - this.ACrns) * step,
          step,
          y: isOverview ? masterBase(this, OVERVIEW_MARGINS) : plotBase(this),
          low: mvalues[0]!,
          ratio: isOverview ? this.MRTY : this.RTY,
          density: dotsInPixel(),
        };
        context.save();
        if (this.formatProp.useCustomAxisScale) {
          const { t, b } = isOverview ? OVERVIEW_MARGINS : margin;
          const height = isOverview ? this.masterChartHeight : slaveChartHeight;
          context.beginPath();
          context.rect(placement.x - 1, t, (to - from) * step + 2, height - t - b);
          context.clip();
        }
        const lineWidth = isOverview || rne - rns > MOST_THICK ? 1 : 2;
        for (let n = series.length - 1; n >= 0; n--) {
          this.drawChartLine(
            thinnedPoints(valuesOf(series[n]!), from, to, placement),
            n,
            context,
            isOverview,
            lineWidth,
          );
        }
        context.restore();
      }

      /** An emphasised line has an area below it, and the others fade. */
      override drawChartLine(
        points: Points,
        index: number,
        context: CanvasRenderingContext2D,
        isOverview?: boolean,
        lineWidth = 2,
      ): void {
        const { utils, chartStatus } = this;
        const strokeStyle = this.getSerieColor(index);
        const hasEmphasis = !isOverview && chartStatus.isLegendSelected;
        const isEmphasised = hasEmphasis && chartStatus.legendSelectedIndex === index;
        if (hasEmphasis) lineWidth = isEmphasised ? 2 : 1;
        const globalAlpha = hasEmphasis && !isEmphasised ? FADED : 1;
        // Nobody sees the corners of a thin line, and long ones have thousands of them.
        const lineJoin = lineWidth > 1 ? "round" : "bevel";
        Object.assign(context, { lineCap: "round", lineJoin, strokeStyle, globalAlpha });
        context.lineWidth = lineWidth * plainPixel();
        const size = dom.isIE10 ? PIECE : Math.max(points.length, 1);
        if (isEmphasised) {
          const bottom = this.slaveChartHeight - this.margin.b;
          utils.drawLineAreaWithSplit(
            this,
            points,
            0,
            points.length - 1,
            bottom,
            color.hex2rgb(strokeStyle),
            context,
            size,
          );
        }
        utils.drawLineSetWithSplit(this, points, false, context, size);
      }
    },
);
