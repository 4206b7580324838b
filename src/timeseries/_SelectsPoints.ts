/** A tapped point selects or links in its document, and stays marked until its selection is taken back. */

import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import { all } from "../core/registry";
import type { TappedCell } from "../models/xtab/cell";
import type { Touch } from "../widgets/touch/touchRecord";
import type { _HasHighlight, ChartPoint } from "./_HasHighlight";
import { THEME } from "./properties";
import { lineActs, type PointAddress, rowsAct, tappedPoint } from "./selections";

const PIXEL = plainPixel();
/** How far from a point a tap still means it. */
const REACH = 45 * PIXEL;
/** Half the size of the element that information windows open at. */
const ANCHOR = 9 * PIXEL;
/** The colours of the rings around the selected point, the inner one first. */
const RINGS = { [THEME.light]: ["#ffffff", "#000000"], [THEME.dark]: ["#333333", "#ffffff"] } as const;
const RADIUS = { dot: 4 * PIXEL, inner: 5 * PIXEL, outer: 7 * PIXEL };

export const _SelectsPoints = defineMixin(
  "zorvquib._SelectsPoints",
  <S extends Class<Mixed<typeof _HasHighlight>>>(Super: S) =>
    class extends Super {
      /** The last selection was refused: what was selected before it is selected again. */
      takeBackChoice?(): void;
      /** Some row selects or links. */
      selectionOrLinkdrillOnRow = false;
      /** The last selection was for a unit that is always on show. */
      hasNonifwTarget = false;

      /** It belongs to the data, which another widget may show later. */
      get lastSelectedPoint(): PointAddress | undefined {
        return this.baseModel?.selection;
      }
      set lastSelectedPoint(point: PointAddress | undefined) {
        if (this.baseModel) this.baseModel.selection = point;
      }

      updateSelectionLinkdrillInfo(): void {
        this.selectionOrLinkdrillOnRow = rowsAct(this.model!);
      }

      pointCanBeSelected(rowIdx: number, serieIdx: number): boolean {
        return this.selectionOrLinkdrillOnRow || lineActs(this.model!, { rowIdx, serieIdx });
      }

      getLastHighlightPoint(): ChartPoint | undefined {
        return this.lastHighlightPoint;
      }

      /** What the point stands for, as the model takes it; with `toAll` what takes its selection back. */
      getActionObjList(point: ChartPoint, toAll = false): TappedCell[] | undefined {
        const action = tappedPoint(this.model!, point, toAll);
        if (!action) return undefined;
        const cell = { ...action, k: this.getModelK() };
        // What selects nothing opens no window.
        const opensWindow = !!action.scObjList && !toAll;
        return [opensWindow ? { ...cell, anchor: this.placeAnchor(point) } : cell];
      }

      placeAnchor({ point }: ChartPoint): HTMLElement {
        const { style } = this.infoWindowAnchor;
        style.left = `${point.x - ANCHOR}px`;
        style.top = `${point.y - ANCHOR}px`;
        return this.infoWindowAnchor;
      }

      override performAction(cells: TappedCell[]): boolean {
        this.hasNonifwTarget = this.hasNoninfowindowTarget(cells[0]!);
        return super.performAction(cells);
      }

      isWithinReach(touch: Touch, { point }: ChartPoint): boolean {
        const { touchX, touchY } = this.utils.getTouchXYOnWidget(touch.pageX, touch.pageY, this);
        return this.utils.getPointDistanceSquare({ x: touchX, y: touchY }, point) <= REACH ** 2;
      }

      override touchTap(touch: Touch): void {
        const highlighted = this.tooltipShown ? this.lastHighlightPoint : undefined;
        const isNear = !!highlighted && this.isWithinReach(touch, highlighted);
        if (isNear) this.hiddenTooltipAndShowTimeSelector();
        const point = isNear ? highlighted : this.getNearestPoint(touch.pageX, touch.pageY);
        if (!point || !this.isInPlotArea(touch)) return;
        const isHit = this.isWithinReach(touch, point);
        const { id, baseModel: data, lastSelectedPoint: selected } = this;
        this.takeBackChoice = () => {
          data!.selection = selected;
          // The layout may have been left and shown again.
          const chart: this | undefined = all[id];
          if (chart?.baseModel === data && chart!.hasRendered) chart!.incFetchChart(true);
        };
        const isSelected = selected?.rowIdx === point.rowIdx && selected.serieIdx === point.serieIdx;
        const canBeSelected = this.pointCanBeSelected(point.rowIdx, point.serieIdx);
        if (isHit && !canBeSelected) {
          if (!isNear) this.handleTouchBegin(touch.pageX, touch.pageY);
        } else if (isHit && !isSelected) this.selectPoint(point);
        else if (this.tooltipShown) this.hiddenTooltipAndShowTimeSelector();
        else if (selected && isHit && this.opensAgainAt(point)) this.selectPoint(point);
        else if (selected) this.deselect(point, isHit);
      }

      /** Whether a tap on the selected point opens its window again. */
      private opensAgainAt(point: ChartPoint): boolean {
        const [cell] = this.getActionObjList(point) ?? [];
        return !!cell && this.opensWindowAgain(cell, !!this.getActionObjList(point, true));
      }

      selectPoint(point: ChartPoint): void {
        this.hiddenTooltipAndShowTimeSelector();
        this.lastSelectedPoint = point;
        this.incFetchChart(true);
        const cells = this.getActionObjList(point);
        if (cells) this.performAction(cells);
      }

      /** Takes the selection back, unless it has to stay. Only a tap on a point follows its link. */
      deselect(point: ChartPoint, isHit: boolean): void {
        const cells = this.getActionObjList(point, true);
        if (!cells) return;
        if (cells[0]!.scObjList || isHit) this.performAction(cells);
        this.dropSelectedPoint();
      }

      dropSelectedPoint(): void {
        if (!this.lastSelectedPoint) return;
        this.lastSelectedPoint = undefined;
        this.incFetchChart(true);
      }

      override takeNewLines(): void {
        super.takeNewLines();
        this.lastSelectedPoint = this.lastHighlightPoint = undefined;
        this.updateSelectionLinkdrillInfo();
      }

      /** The information window that the selection opened is closed. */
      closeInfoWindow({ psKey }: { psKey?: string }): void {
        if (!this.hasNonifwTarget && psKey && this.selectorTargets?.[psKey]) this.dropSelectedPoint();
      }

      override highlightSelectedPoint(context: CanvasRenderingContext2D): void {
        const { utils, theme, RTX, ACrns, lastSelectedPoint } = this;
        if (!lastSelectedPoint) return;
        const { rowIdx, serieIdx } = lastSelectedPoint;
        const [x, y] = [(rowIdx - ACrns) * RTX, this.getSeriesY(serieIdx, rowIdx)];
        const emphasised = this.getEmphasisedSeries();
        const drawRing = (radius: number, fill?: unknown) =>
          utils.drawArc(this, x, y, radius, 0, 2 * Math.PI, false, fill, context);
        context.save();
        context.globalAlpha = emphasised === undefined || emphasised === serieIdx ? 1 : 0.3;
        context.lineWidth = 2 * PIXEL;
        context.fillStyle = this.getSerieColor(serieIdx);
        drawRing(RADIUS.dot, true);
        const [inner, outer] = RINGS[theme];
        context.strokeStyle = inner;
        drawRing(RADIUS.inner);
        context.strokeStyle = outer;
        drawRing(RADIUS.outer);
        context.restore();
      }
    },
);
