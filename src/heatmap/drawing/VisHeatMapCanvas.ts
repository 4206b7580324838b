import { scriptClass } from "../../core/classes";
import { localeText } from "../../core/locale/descriptors";
import type { Point } from "../../widgets/dom";
import { Widget } from "../../widgets/Widget";
import type { ColorTheme } from "../colors/VisHeatMapColorTheme";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { overlaps, type Rect, touches } from "../layout/rectangles";
import { BLACK, chooseLabels, type Label, LabelSize, labelClassForLevel, labelColor, settleLabels } from "./labels";
import type { LabelFont } from "./labelText";
import { LeafPainter, pixelOf } from "./leafPainter";

/** The largest piece of the map, in pixels of the page. */
const TILE = { w: 1200, h: 800 };
/** Rows of a piece that are painted together: new memory costs more time than the painting. */
const STRIP = 96;
const LEVELS_WITH_LABELS = 3;
/** The name of the pending work that paints pieces just out of sight. */
const PAINT_AHEAD = "paintAhead";
/** Milliseconds between two of them. */
const PAUSE = 30;

/** A piece of the map. Its canvas is empty while the piece is not painted. */
interface Tile extends Rect {
  canvas: HTMLCanvasElement;
}

/** The views around the one on show whose pieces are painted ahead, and those whose pieces stay painted. */
const AHEAD = 1;
const KEPT = 2;

const isPainted = ({ canvas }: Tile): boolean => canvas.width > 0;

/** Gives the memory of a picture back at once. */
function clear(canvas: HTMLCanvasElement): void {
  canvas.width = canvas.height = 0;
}

/**
 * Draws the leaves on canvases, and the labels as elements over them. Only what can be seen is painted and has labels.
 */
@scriptClass("zorvquib.VisHeatMapCanvas")
export class VisHeatMapCanvas extends Widget {
  root!: HeatMapEntity;
  colorTheme!: ColorTheme;
  /** One for each level of the tree. */
  attributes: object[] = [];
  /** Pixels of the map without zoom, which is the size of its visible part. */
  declare width?: any;
  declare height?: any;
  scale = 1;
  labelSetting: number = LabelSize.ON;
  showMetric = false;
  bgColor = "#333333";
  numImages = 0;
  /** The corner of the visible part, in pixels of the zoomed map. */
  offsetX = 0;
  offsetY = 0;
  /** Whether the map is under way: then pictures out of sight have to wait. */
  isMoving?(): boolean;
  /** Style class → its font. */
  labelFontTable: Record<string, LabelFont> = {};
  /** The first level that has labels. */
  _ext = 0;

  /** The whole map in few pixels: seen wherever a pinch or a quick swipe gets ahead of the pieces. */
  domCanvas!: HTMLCanvasElement;
  domSpan!: HTMLElement;
  override markupString = `<div id="{@id}" class="heatmap-canvas" style="width:{@width}px;height:{@height}px"
><canvas width="0" height="0"></canvas><span></span></div>`;
  override markupSlots = {
    domCanvas(this: VisHeatMapCanvas) {
      return this.domNode!.firstChild;
    },
    domSpan(this: VisHeatMapCanvas) {
      return this.domNode!.children[1];
    },
  };

  private tiles: Tile[] = [];
  private painter?: LeafPainter;

  override postBuildRendering(): boolean | void {
    this.initCSSATTR();
    this.draw();
    return super.postBuildRendering();
  }

  /** The visible part. */
  get view(): Rect {
    return { x: this.offsetX, y: this.offsetY, w: this.width, h: this.height };
  }

  /** Draws everything anew, from another corner when one is given. */
  draw(x = this.offsetX, y = this.offsetY): void {
    this.offsetX = x;
    this.offsetY = y;
    this.removeImageAndLabels();
    this.drawRects();
    this.drawLabels();
  }

  /** The map has come to rest at another corner. */
  updateOffsets(x: number, y: number): void {
    this.offsetX = x;
    this.offsetY = y;
    this.removeLabels();
    this.paintTiles(this.view);
    this.drawLabels();
  }

  removeImageAndLabels(): void {
    this.stopLater(PAINT_AHEAD);
    this.clearTiles();
    this.domNode!.replaceChildren(this.domCanvas, this.domSpan);
    this.numImages = 0;
  }

  removeLabels(): void {
    for (const label of [...this.domNode!.children].slice(2 + this.numImages)) label.remove();
  }

  override destroy(): void {
    this.clearTiles();
    super.destroy();
  }

  /** Paints the pieces of the visible part. Throws when the page has no memory for them. */
  drawRects(): void {
    const width = Math.ceil(this.width * this.scale);
    const height = Math.ceil(this.height * this.scale);
    this.painter = new LeafPainter(this.root);
    for (let y = 0; y < height; y += TILE.h) {
      for (let x = 0; x < width; x += TILE.w) {
        const w = Math.min(TILE.w, width - x);
        const h = Math.min(TILE.h, height - y);
        const canvas = document.createElement("canvas");
        clear(canvas);
        canvas.setAttribute("orgx", String(x));
        canvas.setAttribute("orgy", String(y));
        canvas.style.cssText = `left:${x}px;top:${y}px;width:${w}px;height:${h}px`;
        this.tiles.push({ x, y, w, h, canvas });
      }
    }
    this.paintTiles(this.view);
    const { style } = this.domNode!;
    style.width = `${width}px`;
    style.height = `${height}px`;
    if (!this.tiles.every(isPainted)) this.show(this.domCanvas, { x: 0, y: 0, w: width, h: height }, 1 / this.scale);
    this.domNode!.append(...this.tiles.map(({ canvas }) => canvas));
    this.numImages = this.tiles.length;
  }

  drawLabels(): void {
    if (this.labelSetting === LabelSize.OFF) return;
    const levels = this.attributes.length;
    this._ext = Math.max(0, Math.min(Math.floor(Math.log2(this.scale)), levels - LEVELS_WITH_LABELS));
    const labels = chooseLabels(this.root, {
      levels,
      firstLevel: this._ext,
      view: this.view,
      labelSize: this.labelSetting,
      showsValues: this.showMetric,
      fonts: this.labelFontTable,
    });
    this.layoutLabels(labels);
  }

  /** Shows what is left of the labels, which are given by level, when their overlaps are settled. */
  layoutLabels(labels: Label[][]): void {
    // One text for all of them is parsed much faster than elements are made one by one.
    this.domNode!.insertAdjacentHTML("beforeend", settleLabels(labels).map(this.labelMarkup, this).join(""));
  }

  /** What can be read on the leaves under the box. */
  getLabelColor(box: Rect, entity: HeatMapEntity): string {
    return labelColor(box, entity, entity.level - this._ext, this.colorTheme);
  }

  /** The leaf at a point of the zoomed map; of two that meet there, the first in the order of the tree. */
  getEntity({ x, y }: Point): HeatMapEntity | undefined {
    const point = { x, y, w: 0, h: 0 };
    const find = ({ entityChildren = [] }: HeatMapEntity): HeatMapEntity | undefined => {
      for (const child of entityChildren) {
        if (child.deleted) continue;
        const found = child.entityChildren ? find(child) : touches(child.size, point) ? child : undefined;
        if (found) return found;
      }
      return undefined;
    };
    return find(this.root);
  }

  /** Reads the fonts of the labels from the page's style rules. */
  initCSSATTR(): void {
    const { domSpan, attributes } = this;
    this.labelFontTable = {};
    for (let level = 0; level < LEVELS_WITH_LABELS; level++) {
      domSpan.className = labelClassForLevel(level, attributes.length);
      const { fontSize, fontFamily } = getComputedStyle(domSpan);
      this.labelFontTable[domSpan.className] = { size: Number.parseFloat(fontSize), family: fontFamily };
    }
    domSpan.className = "";
  }

  /** Paints what the visible part lacks, and afterwards what a short way would bring into sight. */
  private paintTiles(view: Rect): void {
    const kept = this.around(KEPT);
    for (const tile of this.tiles) {
      if (overlaps(tile, view)) this.paintTile(tile);
      else if (!touches(tile, kept)) clear(tile.canvas);
    }
    this.later("paintNextTile", { after: PAUSE, name: PAINT_AHEAD });
  }

  paintNextTile(): void {
    const ahead = this.around(AHEAD);
    const next = this.tiles.find((tile) => !isPainted(tile) && touches(tile, ahead));
    if (!next) return;
    try {
      // A piece takes longer than a frame.
      if (!this.isMoving?.()) this.paintTile(next);
    } catch {
      // There is no memory for what nobody sees yet: the picture of the whole map stands in for it.
      return;
    }
    this.later("paintNextTile", { after: PAUSE, name: PAINT_AHEAD });
  }

  /** The visible part with so many more of its size on each side. */
  private around(views: number): Rect {
    const { x, y, w, h } = this.view;
    return { x: x - views * w, y: y - views * h, w: (1 + 2 * views) * w, h: (1 + 2 * views) * h };
  }

  private paintTile(tile: Tile): void {
    // Whole pixels of the screen are as sharp when the page enlarges the picture, which takes far less time.
    const ratio = Number.isInteger(devicePixelRatio) ? 1 : devicePixelRatio;
    if (!isPainted(tile)) this.show(tile.canvas, tile, ratio);
  }

  /** Shows an area of the map on a canvas, with `ratio` pixels for each of its own. */
  private show(canvas: HTMLCanvasElement, area: Rect, ratio: number): void {
    try {
      canvas.width = Math.round(area.w * ratio);
      canvas.height = Math.round(area.h * ratio);
      const context = canvas.getContext("2d", { alpha: false, willReadFrequently: true })!;
      const strip = context.createImageData(canvas.width, Math.min(STRIP, canvas.height));
      for (let top = 0; top < canvas.height; top += STRIP) {
        this.painter!.paint(strip, area, ratio, pixelOf(this.bgColor), top);
        context.putImageData(strip, 0, top);
      }
    } catch (cause) {
      // An engine without memory has no context or no picture to give.
      clear(canvas);
      const message = localeText(
        "CANVAS_RENDERING_FAILED",
        111111,
        "Canvas rendering failed. Maybe the available memory is not enough, please clean the memory and retry",
      );
      throw new Error(message, { cause });
    }
  }

  private clearTiles(): void {
    for (const { canvas } of this.tiles) clear(canvas);
    if (this.domCanvas) clear(this.domCanvas);
    this.tiles = [];
  }

  private labelMarkup({ e, s, css, markup, lh, fs, lines }: Label): string {
    const color = this.getLabelColor(s, e);
    const edge = color === BLACK ? "" : " heatmap-light-text";
    const styles = [`left:${s.x}px;top:${s.y}px;width:${s.w}px;height:${s.h}px;line-height:${lh}px;color:${color}`];
    if (fs) styles.push(`font-size:${fs}px !important`);
    if (lines) styles.push(`-webkit-line-clamp:${lines}`);
    return `<div class="${css}${edge}" idx="${e.idx}" style="${styles.join(";")}">${markup}</div>`;
  }
}
