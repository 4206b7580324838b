/** What fingers do on a micro chart. Its tables hand their taps, held fingers and gestures of two fingers over. */

import { contextOf, sizeCanvas } from "../../charts/canvas";
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { getComputedFontStyle, measureTextWidthWithCanvas } from "../../vis/util/textSize";
import { VisTextTooltip } from "../../vis/VisTextTooltip";
import { dom, type Point } from "../../widgets/dom";
import { type TouchesBeginEvent, touchManager } from "../../widgets/touch/touchManager";
import type { Touch } from "../../widgets/touch/touchRecord";
import type { _ExpandsTree } from "../_ExpandsTree";
import type { TouchedPoint, VisMicroChartCell } from "../cells/VisMicroChartCell";
import { VisMicroChartTooltip } from "../cells/VisMicroChartTooltip";
import { TOKEN } from "../model/columnOrder";
import { COLUMN } from "../model/columns";
import type { MicroRow } from "../model/rows";
import { ancestorAt } from "../model/tree";
import type { _PerformsActions } from "./_PerformsActions";
import type { _SortsColumns } from "./_SortsColumns";
import type { CellPlace } from "./rowSelection";

/** A cell under a finger. The header has no row. */
interface TouchedCell extends CellPlace {
  node: HTMLElement;
  row?: MicroRow;
  /** What draws the chart in it. */
  chart?: VisMicroChartCell;
}

const HEADER = -1;
const PIXEL = plainPixel();
/** Pixels from the finger to the tooltip, and from a bullet to its own. */
const FINGER = 45 * PIXEL;
const BESIDE = 10 * PIXEL;
/** Radius of the ring around the touched point, in plain pixels. */
const RING = 5;
/** Where the second finger of somebody with a mouse and the control key is. */
const SECOND_FINGER = { pageX: 100, pageY: 100, target: null };

export const _HasMicroChartTouch = defineMixin(
  "zorvquib._HasMicroChartTouch",
  <S extends Class<Mixed<typeof _ExpandsTree> & Mixed<typeof _PerformsActions> & Mixed<typeof _SortsColumns>>>(
    Super: S,
  ) =>
    class extends Super {
      _tooltip?: VisMicroChartTooltip;
      /** Shows texts that their cells cut short. */
      _textTooltip?: VisTextTooltip;
      /** What the tooltip is about: row, column and position. */
      _shownPoint = "";
      _touchListener?: ReturnType<typeof touchManager.attachEventListener>;
      /** The cell whose chart a held finger follows. */
      currSelectedWidget?: CellPlace;
      /** The swipe began on the columns that stay. */
      _isOverNames = false;

      /** The squares of the fingers' distance, at the start and now, and the row between them. */
      initDiffDiff = 0;
      curDiffDiff = 0;
      centerRowIdx = 0;

      renderTooltips(): void {
        this._textTooltip = new VisTextTooltip({ placeholder: this.textTooltip, boundary: this.domNode });
        this._textTooltip.render();
        this._textTooltip.toggle(false);
        const cssClass = "timeseries-tooltip zorvquib-MicroChart-tooltip";
        this._tooltip = new VisMicroChartTooltip({ placeholder: this.tooltip, cssClass });
        this._tooltip.render();
        this._tooltip.toggle(false);
      }

      override unrender(keepDom?: boolean): void {
        this.stopListening();
        this._tooltip?.destroy();
        this._textTooltip?.destroy();
        this._tooltip = this._textTooltip = this.currSelectedWidget = undefined;
        this.tooltipShow = false;
        super.unrender(keepDom);
      }

      private findCell(target: Node | null): TouchedCell | undefined {
        const found = dom.findAncestorByAttr(target, "mcol", true, this.domNode);
        const element: HTMLTableRowElement | undefined = found?.node.parentElement;
        if (!element) return undefined;
        const [mcol, mrow] = [Number(found!.value), Number(element.getAttribute("mrow"))];
        const cell = { node: found!.node, mcol, mrow };
        if (mrow === HEADER) return cell;
        const isDocked = element.getAttribute("rowType") === "0";
        const row = (isDocked && this.dockedRows.find(({ rowIdx }) => rowIdx === mrow)) || this.rows[mrow];
        const table = this.tables.find(({ domNode }) => domNode!.contains(element));
        return { ...cell, row, chart: row && table?.getChart(mcol, row) };
      }

      override touchTap(touch: Touch): void {
        if (this.tooltipShow) {
          this.hideChartTooltip();
          return;
        }
        const cell = this.findCell(touch.target);
        if (!cell) return;
        const { mrow, mcol, node, row } = cell;
        if (mrow === HEADER) {
          if (this.enableSortOnMobile) this.sortOnTap(mcol);
          return;
        }
        const treeNode = row?.treeNode;
        if (treeNode && (touch.count === 2 || this.colInfos[mcol]?.type === COLUMN.treeArrow)) {
          this.toggleTreeRow(row);
          return;
        }
        const tapped = { mrow, mcol, node, treeNode };
        const action = this.getActionObj(tapped);
        if (action) this.performActionAndDoHighlight(action, tapped);
        else this.showChartTooltip(cell, touch);
      }

      // Tooltips

      /** Tells what the touched chart shows at that point. Answers whether there is anything to tell. */
      showChartTooltip(
        { node, chart, mrow, mcol }: TouchedCell,
        { pageX, pageY }: Pick<Touch, "pageX" | "pageY">,
      ): boolean {
        const cell = dom.position(node, true);
        const { left } = this.colInfos[mcol]!.padding;
        const corner = { x: cell.x + left, y: cell.y + PIXEL };
        // The charts count in plain pixels.
        const touched = chart?.touch({ x: (pageX - corner.x) / PIXEL, y: (pageY - corner.y) / PIXEL });
        if (!touched) return false;
        // A point that has gone below the names is out of sight.
        const { point } = touched;
        if (point && !this.isTouchInScrollingPart({ pageX: corner.x + point.x * PIXEL })) return false;
        const key = [mrow, mcol, touched.index].join();
        if (this.tooltipShow && key === this._shownPoint) return true;
        this._shownPoint = key;
        const tooltip = this._tooltip!;
        if (touched.message) tooltip.renderErrMsg(touched.message);
        else tooltip.displayInfo(touched.items, undefined, !touched.point);
        tooltip.toggle(true);
        tooltip.setBorderColor(touched.color);
        const root = dom.position(this.domNode, true);
        const place = { x: corner.x - root.x, y: corner.y - root.y };
        if (touched.point) {
          const finger = { x: pageX - root.x, y: pageY - root.y };
          this.utils.positionTooltip(tooltip.domNode, finger, this.domNode, FINGER);
        } else this.placeBeside(place, chart!.canvas);
        this.drawRing(touched, place, chart!.canvas);
        if (!this.tooltipShow) this.listenForOthers();
        this.tooltipShow = true;
        return true;
      }

      /** The tooltip of a bullet is about the whole graph. */
      private placeBeside({ x, y }: Point, { width, height }: Pick<HTMLCanvasElement, "width" | "height">): void {
        const { offsetWidth: w, offsetHeight: h } = this._tooltip!.domNode!;
        // Where charts scroll beside the names, the graph may go on beyond the right edge.
        const isRight = x + (width * PIXEL) / 2 > this.leftWidth / 2;
        const left = Math.min(isRight ? x - w - BESIDE : x + width * PIXEL + BESIDE, this.getWidth() - w);
        const top = Math.max(y + Math.floor((height * PIXEL - h) / 2), 0);
        this._tooltip!.posTo({ x: Math.max(left, 0), y: Math.min(top, this.getHeight() - h - BESIDE / 2) });
      }

      private drawRing(
        { point, color }: TouchedPoint,
        corner: Point,
        cell: Pick<HTMLCanvasElement, "width" | "height">,
      ) {
        const canvas = this.touchedPoint;
        canvas.style.display = point ? "block" : "none";
        if (!point) return;
        // It keeps to the cell.
        const within = (at: number, size: number) => Math.min(Math.max(at, RING), size - RING);
        canvas.style.left = `${corner.x + (within(point.x, cell.width) - RING - 1) * PIXEL}px`;
        canvas.style.top = `${corner.y + (within(point.y, cell.height) - RING - 1) * PIXEL}px`;
        sizeCanvas(canvas, (2 * RING + 2) * PIXEL, (2 * RING + 2) * PIXEL);
        const context = contextOf(canvas);
        context.scale(PIXEL, PIXEL);
        const drawDisk = (radius: number, fill: boolean) =>
          this.utils.drawArc({ context }, RING + 1, RING + 1, radius, 0, 2 * Math.PI, true, fill);
        Object.assign(context, { fillStyle: "#FFFFFF", strokeStyle: color, globalAlpha: 0.8 });
        drawDisk(RING, true);
        context.globalAlpha = 1;
        drawDisk(RING, false);
        context.fillStyle = color;
        drawDisk(RING / 2, true);
      }

      /** A touch anywhere else closes the tooltip. */
      listenForOthers(): void {
        this._touchListener = touchManager.attachEventListener("touchesBegin", this.id, "closeForOthers");
      }

      private stopListening(): void {
        this._touchListener?.clear();
        this._touchListener = undefined;
      }

      closeForOthers({ touch }: TouchesBeginEvent): void {
        const { x, y, w, h } = dom.position(this.domNode, true);
        const isInside = touch && touch.pageX > x && touch.pageX < x + w && touch.pageY > y && touch.pageY < y + h;
        if (!isInside) this.hideChartTooltip();
      }

      override hideChartTooltip(): void {
        if (!this.tooltipShow) return;
        this.touchedPoint.style.display = "none";
        this._tooltip?.toggle(false);
        this.tooltipShow = false;
        this.stopListening();
      }

      /** Shows the whole text of a cell that had to cut it short. */
      private showTextTooltip({ node, mcol, mrow }: TouchedCell): void {
        const { type, title, titleOverflow } = this.colInfos[mcol]!;
        if (mrow === HEADER) {
          if (titleOverflow) this._textTooltip?.updateContent(node, "title", title);
        } else if (type <= COLUMN.value) {
          const text = node.textContent!;
          const font = getComputedFontStyle(node);
          if (measureTextWidthWithCanvas(text, font, font.bonus) <= node.offsetWidth) return;
          this._textTooltip?.updateContent(node, "content", text);
        }
      }

      // A held finger

      override touchSelectBegin(touch: Touch): boolean | void {
        if (touch.evt.ctrlKey) return this.touchMultiBegin(touch);
        this.hideChartTooltip();
        const cell = this.findCell(touch.target);
        if (!cell) return;
        if (cell.chart) {
          this.showChartTooltip(cell, touch);
          this.currSelectedWidget = cell;
        } else this.showTextTooltip(cell);
      }

      /** The tooltip of a line or of bars stays with them; on bullets it goes from row to row. */
      override touchSelectMove(touch: Touch): void {
        if (touch.evt.ctrlKey) {
          this.touchMultiMove(touch);
          return;
        }
        const held = this.currSelectedWidget;
        const cell = held && this.findCell(document.elementFromPoint(touch.clientX, touch.clientY));
        if (!cell?.chart || cell.mcol !== held!.mcol) return;
        const isSame = cell.mrow === held!.mrow;
        if (this.colInfos[cell.mcol]!.order === TOKEN.bullet) {
          if (isSame) return;
          this.currSelectedWidget = cell;
        } else if (!isSame) return;
        this.showChartTooltip(cell, touch);
      }

      override touchSelectEnd(touch: Touch): void {
        if (touch.evt.ctrlKey) {
          this.touchMultiEnd(touch);
          return;
        }
        this.currSelectedWidget = undefined;
        this._textTooltip?.toggle(false);
      }

      // Swipes

      private isTouchInScrollingPart({ pageX }: Pick<Touch, "pageX">): boolean {
        return !this.enableSmoothScroll || pageX - dom.position(this.domNode, true).x >= this.leftWidth;
      }

      /** Upright swipes that the rows leave are for what is around the chart, whose own scroller only goes sideways. */
      override touchBegin(touch: Touch): boolean | void {
        if (!touch.isVertical) return super.touchBegin(touch);
        this.hideChartTooltip();
        return false;
      }

      /** The names never scroll sideways. */
      override shouldTouchBubble(touch: Touch): boolean {
        return this._isOverNames || super.shouldTouchBubble(touch);
      }

      override touchSwipeBegin(touch: Touch): boolean | void {
        this.hideChartTooltip();
        this._isOverNames = !this.isTouchInScrollingPart(touch);
        return super.touchSwipeBegin(touch);
      }
      override touchSwipeMove(touch: Touch): void {
        if (!this._isOverNames) super.touchSwipeMove(touch);
      }
      override touchSwipeEnd(touch: Touch): void {
        if (!this._isOverNames) super.touchSwipeEnd(touch);
      }

      // Two fingers open and close the tree

      private getFingers({ evt, pageX, pageY, target }: Touch): Pick<Touch, "pageX" | "pageY" | "target">[] {
        return evt.touches?.length === 2 ? [...evt.touches] : [{ pageX, pageY, target }, SECOND_FINGER];
      }

      private measureFingers(touch: Touch): number {
        const [a, b] = this.getFingers(touch).map(({ pageX: x, pageY: y }) => ({ x, y }));
        return this.utils.getPointDistanceSquare(a!, b!);
      }

      override touchMultiBegin(touch: Touch): boolean | void {
        this.hideChartTooltip();
        // The first finger scrolls no more, and nobody tells the scrollers.
        for (const { _scroller } of [this, ...this.tables]) _scroller?.toggleScrollBars(false);
        this.initDiffDiff = this.curDiffDiff = this.measureFingers(touch);
        const rows = this.getFingers(touch).map(({ target }) =>
          Number(dom.findAncestorByAttr(target, "mrow", true, this.domNode)?.value ?? Number.NaN),
        );
        const middle = Math.round((rows[0]! + rows[1]!) / 2);
        const center = Number.isNaN(middle) ? this.firstRowIdxOnScrn : middle;
        this.centerRowIdx = Math.min(Math.max(center, 0), this.rows.length - 1);
      }

      override touchMultiMove(touch: Touch): void {
        this.curDiffDiff = this.measureFingers(touch);
      }

      override touchMultiEnd(_touch: Touch): void {
        if (!this.isTreeMode) return;
        if (this.curDiffDiff > this.initDiffDiff) this.onPinchOpen();
        else if (this.curDiffDiff < this.initDiffDiff) this.onPinchClose();
      }

      onPinchOpen(): void {
        this.openTo(Math.min(this.getDeepestVisibleLevel(), this.maxTreeLevel - 1));
      }

      onPinchClose(): void {
        this.openTo(Math.max(this.getDeepestVisibleLevel() - 2, -1));
      }

      /** The row between the fingers, or the one around it that is left, stays in its place. */
      private openTo(level: number): void {
        const node = this.rows[this.centerRowIdx]?.treeNode;
        if (!node) return;
        const anchor = ancestorAt(node, Math.min(node.level, level + 1));
        this.applyExpandLevel(level, anchor, this.centerRowIdx - this.firstRowIdxOnScrn);
      }
    },
);
