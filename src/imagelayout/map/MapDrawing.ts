/** Draws a map: the picture behind it, its areas, and the bubbles or pictures of its rows. */
import { clearCanvas } from "../../charts/canvas";
import { plainPixel } from "../../core/density";
import { shapeNames } from "../geometry";
import { getFullPath, notFoundText } from "../mapFiles";
import { colorWithOpacity, drawCircle, drawSelectionCorners, fillPolygonRings } from "./drawing";
import { MapDisplay } from "./MapDisplay";

const PICTURE = 4;
const NOT_FOUND = "images/image_not_found.jpg";
const DEFAULT_MARKER = "images/roundedpp.png";

interface Marker {
  image: HTMLImageElement;
  /** The picture is there. */
  isReady: boolean;
  /** The one for missing pictures stands in its place. */
  isMissing: boolean;
}

export abstract class MapDrawing extends MapDisplay {
  bgImg?: HTMLImageElement;
  /** Unknown until the picture was asked for. */
  isBgImgDownloaded?: boolean;
  /** The picture lies under the shapes. */
  drawBgImageFlag = false;
  /** The opacity with which the areas are drawn now. */
  curPolygonOpacity = 0.8;
  /** Shape → the picture of its row. */
  private markers?: Map<string, Marker>;

  get theme(): "_DARK_THEME" | "_LIGHT_THEME" {
    return this.totalWidget.themeMode === this.CONSTANTS.THEME.LIGHT ? "_LIGHT_THEME" : "_DARK_THEME";
  }

  protected polygonColor(name: string): string {
    return this.CONSTANTS.POLYGON_COLOR[name + this.theme]!;
  }

  protected bubbleColor(name: string): string {
    return this.CONSTANTS.BUBBLE_COLOR[name + this.theme]!;
  }

  protected get offsets(): readonly [number, number] {
    return [this.leftOffset, this.topOffset];
  }

  get showsPictures(): boolean {
    return this.markerType === this.CONSTANTS.MARKER_TYPE.IMAGE;
  }

  drawMap(): void {
    if (!this.animationCanvas || !this.oriCoords) return;
    this.sizeCanvases();
    this.chooseDisplay();
    if (!this.isArea && !this.isBubble) return;
    if (this.isBubble) {
      this.totalWidget.getAllBubblesColor(this.colorByIndex);
      this.getOriBubbleSize();
    }
    if (this.picturePath) this.drawOverPicture();
    else if (this.isPolygonFile) {
      this.drawBgImageFlag = false;
      this.scalePolygonCoords();
      const { NORMAL, UNDER_BUBBLE } = this.CONSTANTS.POLYGON_OPACITY;
      this.drawPolygonInMap(this.isArea ? NORMAL : UNDER_BUBBLE);
      this.finishDrawing();
    }
  }

  private finishDrawing(): void {
    if (this.isBubble && this.showsPictures) this.drawBubblesInMap();
    this.highlightPoint();
  }

  // The picture behind the shapes

  private drawOverPicture(): void {
    const { bgImg, isBgImgDownloaded } = this;
    if (isBgImgDownloaded === false) this.renderErrorMessage(notFoundText(true));
    else if (!bgImg) this.loadPicture();
    else if (isBgImgDownloaded) this.drawWithPicture(bgImg);
  }

  private loadPicture(): void {
    const image = (this.bgImg = new Image());
    image.onload = () => {
      this.isBgImgDownloaded = true;
      // Without a rendering the next one draws it.
      if (!this.animationCanvas) return;
      this.drawWithPicture(image);
      if (this.isTablet) this.localTakeScreenshot(this.CONSTANTS.RENDERING_TIME);
    };
    image.onerror = () => {
      this.isBgImgDownloaded = false;
      if (this.hasRendered) this.renderErrorMessage(notFoundText(true));
    };
    image.src = getFullPath(this.picturePath!);
  }

  private drawWithPicture({ naturalWidth, naturalHeight }: HTMLImageElement): void {
    this.drawBgImageFlag = this.isBubble || this.isPolygonFile;
    if (!this.drawBgImageFlag) return;
    this.fitPicture(naturalWidth, naturalHeight);
    if (this.isArea) this.drawPolygonInMap(this.CONSTANTS.POLYGON_OPACITY.ABOVE_BG);
    else {
      clearCanvas(this.animationCanvas);
      this.paintPicture(this.animationContext!);
    }
    this.finishDrawing();
  }

  protected paintPicture(context: CanvasRenderingContext2D): void {
    const [left, top] = this.offsets;
    context.drawImage(this.bgImg!, left, top, this.getWidth() - 2 * left, this.getHeight() - 2 * top);
  }

  // Areas

  /** The colour of a shape's row, or that of shapes without data. */
  protected getAreaColor(name: string, takesAnyThreshold = true): string {
    const { npc } = this.totalWidget.vp;
    const line = this.getLineIndexFromTouchValue(name);
    if (line < 0 || !this.isArea) return npc ? `#${npc}` : this.polygonColor("NO_ALT");
    const isColored = this.thresholdType === this.CONSTANTS.THRESHOLD_TYPE.COLOR;
    const cell = this.totalWidget.lines[line]?.items?.[this.colorByIndex];
    const usesThreshold = cell && (takesAnyThreshold || isColored);
    const own = usesThreshold ? this.totalWidget.getBgColorFromCss(cell, this.colorByIndex) : null;
    return own ?? this.polygonColor("NO_COLORBY");
  }

  drawPolygonInMap(opacity: number): void {
    const context = this.animationContext;
    if (!context || !this.coords) return;
    clearCanvas(this.animationCanvas);
    if (this.drawBgImageFlag && this.bgImg) this.paintPicture(context);
    this.curPolygonOpacity = opacity;
    const look = { stroke: this.polygonColor("STROKE_COLOR"), line: this.totalWidget.polygonStrokeWidth };
    for (const name of shapeNames(this.oriCoords!)) {
      const fill = colorWithOpacity(this.getAreaColor(name), opacity);
      fillPolygonRings(context, this.coords[name], this.offsets, { ...look, fill });
    }
  }

  // Bubbles and pictures

  getBubbleColorFromName(name: string): string | undefined {
    return this.totalWidget.allBubblesColor?.[this.getLineIndexFromTouchValue(name)];
  }

  /** The highlights draw the others. */
  shouldDrawThisBubble(name: string): boolean {
    const { totalWidget } = this;
    const isOf = (hit: { touchVal: string } | null, map: unknown) => map === this && hit?.touchVal === name;
    if (isOf(totalWidget.currHoverObj, totalWidget.currHoverObjMiniChart)) return false;
    if (isOf(totalWidget.currSelectedObj, totalWidget.currSelectedObjMiniChart)) return false;
    if (isOf(totalWidget.currLinkObj, totalWidget.currLinkObjMiniChart)) return false;
    return !totalWidget.shouldHighlightDefaultSelectedNodes || !this.isSelectedByDefault(name);
  }

  protected isSelectedByDefault(name: string): boolean {
    return !!this.totalWidget.defaultSelectedObjs[this.getLineIndexFromTouchValue(name)];
  }

  drawBubblesInMap(): void {
    const context = this.highlightContext;
    if (!context) return;
    clearCanvas(this.highlightCanvas);
    if (this.showsPictures) {
      for (const name in this.coords) if (this.hasMarker(name)) this.drawMarker(name);
      return;
    }
    const isColored = this.colorByIndex >= 0 && this.thresholdType === this.CONSTANTS.THRESHOLD_TYPE.COLOR;
    const plain = this.bubbleColor("NO_COLORBY");
    const stroke = this.bubbleColor("STROKE_COLOR");
    const line = this.totalWidget.bubbleStrokeWidth;
    for (const name in this.coords) {
      const [x, y] = this.positionOf(name) ?? [];
      if (x === undefined || y === undefined || !this.hasMarker(name) || !this.shouldDrawThisBubble(name)) continue;
      const own = isColored ? this.getBubbleColorFromName(name) : undefined;
      const fill = own ? colorWithOpacity(own, this.CONSTANTS.BUBBLE_OPACITY.NORMAL) : plain;
      const radius = this.sizeByIndex >= 0 ? this.getRadiusFromName(name) : this.defaultRadius;
      drawCircle(context, x + this.leftOffset, y + this.topOffset, radius, { fill, stroke, line });
    }
  }

  getImageIconWidth(width: number): number {
    return Math.min(width, this.CONSTANTS.MAX_IMAGE_ICON_SIZE.WIDTH);
  }

  getImageIconHeight(height: number): number {
    return Math.min(height, this.CONSTANTS.MAX_IMAGE_ICON_SIZE.HEIGHT);
  }

  getMarkerSize(name: string): { w: number; h: number } {
    if (!this.showsPictures) {
      const size = 2 * this.getRadiusFromName(name);
      return { w: size, h: size };
    }
    const { width = 0, height = 0 } = this.markers?.get(name)?.image ?? {};
    return { w: this.getImageIconWidth(width * plainPixel()), h: this.getImageIconHeight(height * plainPixel()) };
  }

  /** The address of the row's picture; none for a threshold without one. */
  private markerPath(name: string): string | undefined {
    const { colorByIndex, totalWidget } = this;
    const cell: any = totalWidget.lines[this.getLineIndexFromTouchValue(name)]?.items?.[colorByIndex];
    if (Number(cell?.ty) !== PICTURE) return DEFAULT_MARKER;
    return totalWidget.modelData?.th?.[colorByIndex]?.[cell.ti]?.n;
  }

  private drawMarker(name: string): void {
    const markers = (this.markers ??= new Map());
    const known = markers.get(name);
    if (known) {
      if (known.isReady) this.paintMarker(name, known);
      return;
    }
    const path = this.markerPath(name);
    if (!path) return;
    const marker: Marker = { image: new Image(), isReady: false, isMissing: false };
    markers.set(name, marker);
    const { image } = marker;
    image.id = name;
    image.onload = () => {
      marker.isReady = true;
      if (!this.animationCanvas) return;
      this.paintMarker(name, marker);
      // Its frame may be there already: the browser knows the size of a picture that it has kept.
      if (!this.shouldDrawThisBubble(name)) this.highlightPoint();
    };
    image.onerror = () => {
      // Without a connection that picture fails too.
      if (marker.isMissing) return;
      marker.isMissing = true;
      image.src = getFullPath(NOT_FOUND);
    };
    image.src = getFullPath(path);
  }

  private paintMarker(name: string, { image }: Marker): void {
    const [x, y] = this.positionOf(name) ?? [];
    const { w, h } = this.getMarkerSize(name);
    if (x === undefined || y === undefined || !w || !h || w >= this.getWidth() || h >= this.getHeight()) return;
    this.animationContext!.drawImage(image, x + this.leftOffset - w / 2, y + this.topOffset - h / 2, w, h);
  }

  /** A light frame around the row's picture. */
  highlightImageIcon(name: string, margin: number, hasCorners = true): void {
    const context = this.highlightContext;
    const [x, y] = this.positionOf(name) ?? [];
    const marker = this.markers?.get(name);
    if (!context || !marker || x === undefined || y === undefined) return;
    const size = this.getMarkerSize(name);
    const [w, h] = [size.w + 2 * margin, size.h + 2 * margin];
    const [left, top] = [x + this.leftOffset - w / 2, y + this.topOffset - h / 2];
    context.fillStyle = "RGBA(255,255,255,0.5)";
    context.fillRect(left, top, w, h);
    if (hasCorners) drawSelectionCorners(context, left, top, w, h);
  }
}
