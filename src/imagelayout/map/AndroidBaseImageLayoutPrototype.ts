/** A map under a finger: which shape is meant, how it shows, and what the tooltip says of it. */
import { clearCanvas } from "../../charts/canvas";
import { scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { GridTitle } from "../../models/gridData";
import { dom } from "../../widgets/dom";
import { shapeNames } from "../geometry";
import type { Hit } from "../hit";
import { clipToRings, colorWithOpacity, drawCircle, fillPolygonRings, getNewColorForOpacityChange } from "./drawing";
import { MapDrawing } from "./MapDrawing";

/** Names are markup. */
const textOf = (name: unknown): string => string.decodeHtmlString(`${name ?? ""}`);

@scriptClass("zorvquib.AndroidBaseImageLayoutPrototype")
export class AndroidBaseImageLayoutPrototype extends MapDrawing {
  /** Of the class that draws it on a device. */
  utils?: any;

  // Which shape is touched; places are pixels of the map

  getAreaOrNearestBubble(keepsHover: boolean, x: number, y: number): Hit | null {
    const { totalWidget } = this;
    const [px, py] = [x - this.leftOffset, y - this.topOffset];
    const hovered = keepsHover && totalWidget.tooltipOn ? totalWidget.currHoverObj?.touchVal : undefined;
    const [hx, hy] = (hovered && this.positionOf(hovered)) || [];
    const isNear = hx !== undefined && hy !== undefined && Math.hypot(hx - px, hy - py) < totalWidget.bias;
    const touchVal = isNear ? hovered : this.getTouchValue(px, py);
    if (!touchVal) return null;
    const hdrIndex = this.getHeaderIndexFromTouchValue(touchVal);
    return { touchVal, hdrIndex, lineIndex: this.getLineIndexFromTouchValue(touchVal), point: { x, y } };
  }

  /** A second tap on a bubble only takes its tooltip away. */
  getTouchedObj(keepsHover: boolean, x: number, y: number): Hit | null {
    const { totalWidget } = this;
    if (!this.isArea && !this.isBubble) return null;
    const { currHoverObj: hover, currHoverObjMiniChart, tooltipOn, bias } = totalWidget;
    const isSecond = this.isBubble && hover && tooltipOn && currHoverObjMiniChart === this;
    if (isSecond && Math.hypot(hover.point.x - x, hover.point.y - y) <= bias) {
      totalWidget.hideTooltip();
      return null;
    }
    return this.getAreaOrNearestBubble(keepsHover, x, y);
  }

  getLastHighlightPoint(): Hit | null {
    return this.totalWidget.currHoverObj;
  }

  // Highlights

  /** Whether the selection shows here. */
  shouldHighlightSelector(): boolean {
    const { currSelectedObj: selected, currSelectedObjMiniChart: map, ...more } = this.totalWidget;
    if (!selected?.touchVal) return false;
    if (map !== this && (map || this.getLineIndexFromTouchValue(selected.touchVal) < 0)) return false;
    const { currHoverObj: hover, currHoverObjMiniChart: hoverMap } = more;
    return !hover?.touchVal || hover.touchVal !== selected.touchVal || hoverMap !== map;
  }

  /** The shapes of the rows that the report has selected. */
  private selectedByDefault(): string[] {
    const { defaultSelectedObjs: selected } = this.totalWidget;
    return shapeNames(this.oriCoords!).filter((name) => selected[this.getLineIndexFromTouchValue(name)]);
  }

  highlightPoint(): void {
    // Without a size it has been forgotten.
    if (!this.highlightCanvas?.width || !this.coords) return;
    if (this.isBubble && !this.showsPictures) this.drawBubblesInMap();
    else clearCanvas(this.highlightCanvas);
    const { totalWidget } = this;
    const isDefault = totalWidget.shouldHighlightDefaultSelectedNodes;
    if (this.isArea) this.setRestingOpacity(isDefault || totalWidget.hasSelectedObj());
    const hover =
      totalWidget.currHoverObjMiniChart === this && totalWidget.hasHoverObj() ? totalWidget.currHoverObj : null;
    const link = totalWidget.currLinkObjMiniChart === this && totalWidget.hasLinkObj() ? totalWidget.currLinkObj : null;
    if (isDefault) {
      // An area is filled once, a picture keeps its frame.
      for (const name of this.selectedByDefault())
        if (!this.isArea || name !== hover?.touchVal) this.showSelected(name);
    } else if (this.shouldHighlightSelector()) this.showSelected(totalWidget.currSelectedObj!.touchVal);
    else if (link && !totalWidget.hasSelectedObj()) this.showLink(link.touchVal);
    if (!hover) return;
    this.showHover(hover.touchVal, isDefault);
    this.placeTooltip(hover);
  }

  /** While something is selected the areas step back. */
  private setRestingOpacity(isBehind: boolean): void {
    const { UNSELECTED, ABOVE_BG, NORMAL } = this.CONSTANTS.POLYGON_OPACITY;
    const opacity = isBehind ? UNSELECTED : this.drawBgImageFlag ? ABOVE_BG : NORMAL;
    if (this.curPolygonOpacity !== opacity) this.drawPolygonInMap(opacity);
  }

  private overlay(name: string, from: number, to: number, stroke: string, takesAnyThreshold = false): void {
    const color = this.getAreaColor(name, takesAnyThreshold);
    const fill = getNewColorForOpacityChange(this.totalWidget.bgColor, this.drawBgImageFlag, color, from, to);
    const look = { fill, stroke: this.polygonColor(stroke), line: this.totalWidget.highlightPolygonStrokeWidth };
    fillPolygonRings(this.highlightContext!, this.coords![name], this.offsets, look);
  }

  private ring(name: string, opacity: number, stroke: string, isOutlined = false): void {
    const [x, y] = this.positionOf(name) ?? [];
    if (x === undefined || y === undefined) return;
    const { bubbleStrokeWidth: line, hoverBubbleRadiusLarger } = this.totalWidget;
    const color = this.getBubbleColorFromName(name) ?? this.bubbleColor("NO_COLORBY");
    const radius = this.getRadiusFromName(name);
    const place = [x + this.leftOffset, y + this.topOffset] as const;
    const look = { fill: colorWithOpacity(color, opacity), stroke: this.bubbleColor(stroke), line };
    drawCircle(this.highlightContext!, ...place, radius, look);
    if (!isOutlined) return;
    const outline = { stroke: this.bubbleColor("HIGHLIGHT_STROKE_COLOR"), line };
    drawCircle(this.highlightContext!, ...place, radius + hoverBubbleRadiusLarger, outline);
  }

  private showSelected(name: string): void {
    const { POLYGON_OPACITY, BUBBLE_OPACITY } = this.CONSTANTS;
    if (this.isArea) {
      const to = this.drawBgImageFlag ? POLYGON_OPACITY.SELECTED_WITH_BG : POLYGON_OPACITY.SELECTED_WITHOUT_BG;
      this.overlay(name, POLYGON_OPACITY.UNSELECTED, to, "STROKE_COLOR_SELECTED", true);
    } else if (this.showsPictures) this.highlightImageIcon(name, 0);
    else this.ring(name, BUBBLE_OPACITY.SELECTED, "STROKE_COLOR_SELECTED");
  }

  private showLink(name: string): void {
    const { POLYGON_OPACITY, BUBBLE_OPACITY } = this.CONSTANTS;
    if (this.isArea) {
      this.overlay(name, this.curPolygonOpacity, POLYGON_OPACITY.LINKDRILL, "STROKE_COLOR_HOVER");
    } else if (this.showsPictures) this.highlightImageIcon(name, this.totalWidget.hoverBubbleRadiusLarger);
    else this.ring(name, BUBBLE_OPACITY.LINKDRILL, "STROKE_COLOR_LINKDRILL", true);
  }

  private showHover(name: string, isDefault: boolean): void {
    const { totalWidget } = this;
    const { POLYGON_OPACITY, BUBBLE_OPACITY } = this.CONSTANTS;
    const { currSelectedObj: selected, currSelectedObjMiniChart } = totalWidget;
    const isSelected = selected?.touchVal === name && currSelectedObjMiniChart === this;
    const isChosen = isSelected || (isDefault && this.isSelectedByDefault(name));
    if (this.showsPictures && !this.isArea) {
      this.highlightImageIcon(name, totalWidget.hoverBubbleRadiusLarger, !isChosen);
      return;
    }
    if (!this.isArea) {
      const opacity = isChosen ? BUBBLE_OPACITY.SELECTED : BUBBLE_OPACITY.HOVER;
      this.ring(name, opacity, isChosen ? "STROKE_COLOR_SELECTED" : "STROKE_COLOR_HOVER", true);
    } else if (isDefault || totalWidget.hasSelectedObj()) {
      const { SELECTED_HOVER_WITH_BG, SELECTED_HOVER_WITHOUT_BG, UNSELECTED } = POLYGON_OPACITY;
      const to = this.drawBgImageFlag ? SELECTED_HOVER_WITH_BG : SELECTED_HOVER_WITHOUT_BG;
      this.overlay(name, UNSELECTED, to, "STROKE_COLOR_SELECTED_HOVER");
    } else if (this.drawBgImageFlag) this.showPictureThrough(name);
    else this.overlay(name, POLYGON_OPACITY.NORMAL, POLYGON_OPACITY.HOVER, "STROKE_COLOR_HOVER");
  }

  /** The picture under the shape comes forward. */
  private showPictureThrough(name: string): void {
    const { ABOVE_BG, HOVER } = this.CONSTANTS.POLYGON_OPACITY;
    const context = this.highlightContext!;
    const rings = this.coords![name] ?? [];
    context.save();
    clipToRings(context, rings, ...this.offsets);
    context.globalAlpha = (ABOVE_BG - HOVER) / ABOVE_BG;
    this.paintPicture(context);
    context.restore();
    const look = {
      stroke: this.polygonColor("STROKE_COLOR_HOVER"),
      line: this.totalWidget.highlightPolygonStrokeWidth,
    };
    fillPolygonRings(context, rings, this.offsets, look);
  }

  // Tooltip

  private placeTooltip({ touchVal, point, hdrIndex }: Hit): void {
    if (!this.newRenderFlag) {
      this.renderTooltip(touchVal, point.x, point.y, hdrIndex);
      return;
    }
    // The finger's place is that of another size.
    this.newRenderFlag = false;
    const [x, y] = this.positionOf(touchVal) ?? [];
    if (x !== undefined && y !== undefined) {
      this.renderTooltip(touchVal, x + this.leftOffset, y + this.topOffset, hdrIndex);
    }
  }

  renderTooltip(name: string, x: number, y: number, headerIndex: number): void {
    const { totalWidget } = this;
    const tooltip = totalWidget.imageLayoutTable?.tooltip;
    const table = tooltip?.querySelector("table");
    if (!tooltip || !table || totalWidget.currHoverObjMiniChart !== this) return;
    totalWidget.tooltipOn = true;
    const texts = headerIndex < 0 ? [["", textOf(name)]] : this.describe(this.getLineIndexFromTouchValue(name));
    [...table.rows].forEach((row, at) => {
      const text = texts[at];
      row.style.display = text ? "" : "none";
      const [label, value] = row.cells as unknown as [HTMLElement, HTMLElement];
      label.textContent = text?.[0] ? `${text[0]}:` : "";
      label.style.display = text?.[0] ? "" : "none";
      label.style.paddingRight = "0.3125rem";
      value.textContent = text?.[1] ?? "";
      value.style.textAlign = text?.[0] ? "left" : "center";
    });
    tooltip.style.visibility = "visible";
    const [own, all] = [dom.position(this.domNode!), dom.position(totalWidget.domNode!)];
    const point = { x: x + own.x - all.x, y: y + own.y - all.y };
    totalWidget.utils.positionTooltip(tooltip, point, totalWidget.domNode);
  }

  /** Name and text of every attribute and metric of the row; none for what doesn't show. */
  private describe(line: number): (string[] | undefined)[] {
    const { totalWidget, model } = this;
    const { row = [], col = [] } = model.gts ?? {};
    const cells = totalWidget.lines[line]?.items ?? [];
    const attributes = row.map((title, at) => {
      const isLayout = at === totalWidget.layoutAttrIndex;
      if (isLayout && totalWidget.layoutAttrFormCount === 1) return undefined;
      return [textOf(title.n), this.formsOf(title, at, line, isLayout)];
    });
    const metrics = (col[0]?.es ?? []).map(({ n }, at) => [textOf(n), textOf(cells[at]?.v)]);
    return [...attributes, ...metrics];
  }

  private formsOf(title: GridTitle, at: number, line: number, isLayout: boolean): string {
    const { attrFormIndices, headerRows, shapeFileFormIndex, hasMultiAttr } = this.totalWidget;
    return (attrFormIndices[at] ?? [])
      .filter((_, form) => !(isLayout && hasMultiAttr && form === shapeFileFormIndex))
      .map((place) => textOf(title.es?.[headerRows[line]?.[place]?.idx ?? -1]?.n))
      .join(" ");
  }
}
