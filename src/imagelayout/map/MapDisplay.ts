/** How a map shows its rows, as areas, bubbles or pictures, and where on the screen its shapes are. */
import { rawValue } from "../../charts/values";
import { dotsInPixel, plainPixel } from "../../core/density";
import { type Box, boxOf, getPolygonCentroid, isPointInPolygon, PlaceIndex, type Ring, shapeNames } from "../geometry";
import { MapFrame } from "./MapFrame";

const PIXEL = plainPixel();
/** Free around the shapes. */
const MARGIN = 10 * PIXEL;
/** Of bubbles that no metric sizes. */
const [LEAST, MOST, SHARE] = [2 * PIXEL, 12 * PIXEL, 0.15];

export abstract class MapDisplay extends MapFrame {
  displayMode = "0";
  markerType = 0;
  shapeFileType = 0;
  /** Places of the metrics that colour and size the shapes; -1 without one. */
  colorByIndex = -1;
  sizeByIndex = -1;
  thresholdType = 0;
  private setDisplayParasFlag = false;
  /** Where the shapes' own corner lies in the map. */
  leftOffset = 0;
  topOffset = 0;
  /** Shape → its middle. */
  polygonCenters?: Record<string, Ring[]>;
  /** Row → radius. */
  oriBubbleSize?: Record<number, number>;
  private places?: PlaceIndex;

  get isArea(): boolean {
    return this.displayMode === this.CONSTANTS.DISPLAY_MODE.AREA;
  }

  get isBubble(): boolean {
    return this.displayMode === this.CONSTANTS.DISPLAY_MODE.BUBBLE;
  }

  get isPolygonFile(): boolean {
    return this.shapeFileType === this.CONSTANTS.SHAPE_FILE_TYPE.POLYGON;
  }

  // The choice, made once for the life of the map

  protected chooseDisplay(): void {
    if (this.setDisplayParasFlag) return;
    this.setDisplayParasFlag = true;
    this.shapeFileType = this.getShapeFileType();
    this.displayMode = this.totalWidget.vp.mt || this.CONSTANTS.DISPLAY_MODE.AUTOMATIC;
    if (this.totalWidget.isQX) this.setDisplayParasForQX();
    else this.setDisplayParas();
  }

  setDisplayParas(): void {
    const { DISPLAY_MODE, MARKER_TYPE, SHAPE_FILE_TYPE } = this.CONSTANTS;
    const { totalWidget, shapeFileType } = this;
    const count = totalWidget.getColCount();
    if (this.displayMode === DISPLAY_MODE.AUTOMATIC) {
      if (count || shapeFileType === SHAPE_FILE_TYPE.POINT) this.displayMode = DISPLAY_MODE.BUBBLE;
      else if (this.isPolygonFile) this.displayMode = DISPLAY_MODE.AREA;
    }
    if (this.isArea && shapeFileType === SHAPE_FILE_TYPE.POINT) this.displayMode = DISPLAY_MODE.BUBBLE;
    if (this.isArea && this.isPolygonFile && count) {
      this.colorByIndex = totalWidget.getAreaColorByIndex();
      this.thresholdType = totalWidget.getThresholdType(this.colorByIndex);
    }
    if (!this.isBubble) return;
    if (count) this.setBubbleModeParasWithData(count);
    else this.markerType = MARKER_TYPE.BUBBLE;
  }

  setBubbleModeParasWithData(count: number): void {
    const { totalWidget } = this;
    const { IMAGE } = this.CONSTANTS.THRESHOLD_TYPE;
    const { ColorBy } = totalWidget.vp;
    this.sizeByIndex = totalWidget.getSizeByIndex();
    if (ColorBy !== undefined) this.colorByIndex = Math.max(this.getIndexById(ColorBy), 0);
    else this.colorByIndex = count === 1 || totalWidget.getThresholdType(0) === IMAGE ? 0 : 1;
    this.thresholdType = totalWidget.getThresholdType(this.colorByIndex);
    const { MARKER_TYPE } = this.CONSTANTS;
    this.markerType = this.thresholdType === IMAGE ? MARKER_TYPE.IMAGE : MARKER_TYPE.BUBBLE;
  }

  setDisplayParasForQX(): void {
    const { DISPLAY_MODE, SHAPE_FILE_TYPE } = this.CONSTANTS;
    const isPoints = this.shapeFileType === SHAPE_FILE_TYPE.POINT;
    if (this.displayMode === DISPLAY_MODE.AUTOMATIC && this.isPolygonFile) this.displayMode = DISPLAY_MODE.AREA;
    if (isPoints && (this.isArea || this.displayMode === DISPLAY_MODE.AUTOMATIC))
      this.displayMode = DISPLAY_MODE.BUBBLE;
    if (!this.isArea && !this.isBubble) return;
    this.colorByIndex = this.totalWidget.getAreaColorByIndexForQX();
    this.thresholdType = this.totalWidget.getThresholdType(this.colorByIndex);
    if (this.isBubble) this.setBubbleModeParasWithDataForQX();
  }

  setBubbleModeParasWithDataForQX(): void {
    const { MARKER_TYPE, THRESHOLD_TYPE } = this.CONSTANTS;
    this.sizeByIndex = this.totalWidget.getSizeByIndexForQX();
    const showsPictures = this.sizeByIndex < 0 && this.thresholdType === THRESHOLD_TYPE.IMAGE;
    this.markerType = showsPictures ? MARKER_TYPE.IMAGE : MARKER_TYPE.BUBBLE;
  }

  // Places

  /** Fits the file's shapes into the map. */
  scalePolygonCoords(): void {
    const file = this.oriCoords!;
    const most = { right: 0, bottom: 0 };
    for (const name of shapeNames(file)) {
      const { right, bottom } = boxOf(file[name]!);
      most.right = Math.max(most.right, right);
      most.bottom = Math.max(most.bottom, bottom);
    }
    const [width, height] = [this.getWidth(), this.getHeight()];
    const ratio = Math.max(most.right / (width - MARGIN), most.bottom / (height - MARGIN));
    this.placeShapes(ratio, most.right, most.bottom);
  }

  /** Fits a picture with its shapes into the map. Answers how much smaller it is than it was made. */
  fitPicture(pictureWidth: number, pictureHeight: number): number {
    const border = 2 * this.totalWidget.borderSpace;
    const ratio = Math.max(pictureWidth / (this.getWidth() - border), pictureHeight / (this.getHeight() - border));
    this.placeShapes(ratio, pictureWidth, pictureHeight);
    return ratio;
  }

  private placeShapes(ratio: number, width: number, height: number): void {
    const file = this.oriCoords!;
    this.leftOffset = (this.getWidth() - width / ratio) / 2;
    this.topOffset = (this.getHeight() - height / ratio) / 2;
    this.coords = {};
    this.polygonCenters = this.isPolygonFile ? {} : undefined;
    this.places = undefined;
    // Borders follow the dots of the screen, which may be finer than the page's pixels.
    const dots = Math.max(dotsInPixel(), 1);
    for (const name of shapeNames(file)) {
      const rings = file[name]!.map((ring) => ring.map((value) => Math.trunc((value / ratio) * dots) / dots));
      this.coords[name] = rings;
      if (!this.polygonCenters) continue;
      const middle = getPolygonCentroid(file[name]![0])?.[0];
      if (middle) this.polygonCenters[name] = [middle.map((value) => value / ratio)];
    }
  }

  /** Where the shape's bubble stands. */
  positionOf(name: string): Ring | undefined {
    return (this.polygonCenters ?? this.coords)?.[name]?.[0];
  }

  /** The shape at a point of the shapes' own corner. */
  getTouchValue(x: number, y: number): string | undefined {
    const { coords } = this;
    if (!coords) return undefined;
    const names = (this.places ??= this.indexPlaces()).at(x, y);
    if (this.isArea) return names.find((name) => coords[name]!.some((ring) => isPointInPolygon(ring, x, y)));
    let nearest: string | undefined;
    let least = this.totalWidget.bias;
    for (const name of names) {
      const [px, py] = this.positionOf(name) as [number, number];
      const distance = Math.hypot(px - x, py - y);
      if (distance >= least) continue;
      least = distance;
      nearest = name;
    }
    return nearest;
  }

  private indexPlaces(): PlaceIndex {
    const { bias } = this.totalWidget;
    const index = new PlaceIndex(bias);
    for (const name in this.coords) {
      if (this.isArea) {
        if (this.isPolygonFile) index.add(name, boxOf(this.coords[name]!));
        continue;
      }
      const [x, y] = this.positionOf(name) ?? [];
      if (x === undefined || y === undefined || !this.hasMarker(name)) continue;
      index.add(name, { left: x - bias, top: y - bias, right: x + bias, bottom: y + bias });
    }
    return index;
  }

  /** Shapes without data have no bubble and no picture. */
  hasMarker(name: string): boolean {
    return this.getLineIndexFromTouchValue(name) >= 0;
  }

  // Bubbles

  get defaultRadius(): number {
    const ratio = this.CONSTANTS.MAX_SIZE_DEFAULT_RATIO.SCATTER;
    return Math.max(LEAST, Math.min(MOST, ratio * SHARE * Math.min(this.getWidth(), this.getHeight())));
  }

  getOriBubbleSize(): void {
    const { sizeByIndex, totalWidget, markerType } = this;
    this.oriBubbleSize = {};
    if (markerType !== this.CONSTANTS.MARKER_TYPE.BUBBLE) return;
    const { maxRadius, maxValue, minValue } = totalWidget.getBubbleSizeParas();
    if (sizeByIndex < 0 || maxValue <= minValue) return;
    const least = Math.max(LEAST, (maxRadius * minValue) / maxValue);
    const slope = (maxRadius - least) / (maxValue - minValue);
    for (let line = Math.max(this.startLine, 0); line <= this.endLine; line++) {
      const value = Math.abs(rawValue(totalWidget.lines[line]?.items?.[sizeByIndex]));
      this.oriBubbleSize[line] = Number.isNaN(value) ? least : (value - minValue) * slope + least;
    }
  }

  getRadiusFromName(name: string): number {
    if (!this.coords?.[name]) return -1;
    if (!this.oriBubbleSize) return LEAST;
    return this.oriBubbleSize[this.getLineIndexFromTouchValue(name)] ?? this.totalWidget.getBubbleSizeParas().maxRadius;
  }

  /** The shape's place in the map, for what opens beside it. */
  getShapeBox(name: string): { left: number; top: number; width: number; height: number } | undefined {
    const box = this.isArea ? this.areaBox(name) : this.markerBox(name);
    if (!box) return undefined;
    const { left, top, right, bottom } = box;
    return { left: left + this.leftOffset, top: top + this.topOffset, width: right - left, height: bottom - top };
  }

  private areaBox(name: string): Box | undefined {
    const rings = this.coords?.[name];
    return rings && boxOf(rings);
  }

  private markerBox(name: string): Box | undefined {
    const [x, y] = this.positionOf(name) ?? [];
    if (x === undefined || y === undefined) return undefined;
    const { w, h } = this.getMarkerSize(name);
    return { left: x - w / 2, top: y - h / 2, right: x + w / 2, bottom: y + h / 2 };
  }

  abstract getMarkerSize(name: string): { w: number; h: number };
}
