import { scriptClass } from "../../core/classes";
import { dotsInPixel } from "../../core/density";
import type { Point } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import type { ColorTheme } from "../colors/VisHeatMapColorTheme";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { type Rect, touches } from "../layout/rectangles";
import { BLACK, chooseLabels, type Label, LabelSize, labelClassForLevel, labelColor, settleLabels } from "./labels";
import type { LabelFont } from "./labelText";
import { collectShapes, type Shapes, shapeMarkup } from "./leafShapes";

/** The largest piece of the map, in pixels of the page. */
const TILE = { w: 1200, h: 800 };
const LEVELS_WITH_LABELS = 3;

/** Draws the leaves as shapes, in pieces, and the labels as elements over them. Only what can be seen has labels. */
@scriptClass("zorvquib.VisHeatMapCanvas")
export class VisHeatMapCanvas extends Widget {
  root!: HeatMapEntity;
  colorTheme!: ColorTheme;
  /** One for each level of the tree. */
  attributes: object[] = [];
  /** Pixels of the map without zoom, which is the size of its visible part. */
  // biome-ignore lint/suspicious/noExplicitAny: the size of other widgets is a text
  declare width?: any;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  declare height?: any;
  scale = 1;
  labelSetting: number = LabelSize.ON;
  showMetric = false;
  bgColor = "#333333";
  numImages = 0;
  /** The corner of the visible part, in pixels of the zoomed map. */
  offsetX = 0;
  offsetY = 0;
  /** Style class → its font. */
  labelFontTable: Record<string, LabelFont> = {};
  /** The first level that has labels. */
  _ext = 0;

  /** For measuring. */
  domSpan!: HTMLElement;
  override markupString = `<div id="{@id}" class="heatmap-canvas" style="width:{@width}px;height:{@height}px"
><span></span></div>`;
  override markupSlots = {
    domSpan: slot(0),
  };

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
    this.drawLabels();
  }

  removeImageAndLabels(): void {
    this.domNode!.replaceChildren(this.domSpan);
    this.numImages = 0;
  }

  removeLabels(): void {
    for (const label of [...this.domNode!.children].slice(1 + this.numImages)) label.remove();
  }

  drawRects(): void {
    const width = Math.ceil(this.width * this.scale);
    const height = Math.ceil(this.height * this.scale);
    const [columns, rows] = [Math.ceil(width / TILE.w), Math.ceil(height / TILE.h)];
    const pieces: Shapes[] = Array.from({ length: columns * rows }, () => new Map());
    // Of thousands of leaves the last ones may lie a pixel behind the edge.
    const pieceAt = (x: number, y: number) => {
      const row = Math.min(Math.floor(y / TILE.h), rows - 1);
      return pieces[row * columns + Math.min(Math.floor(x / TILE.w), columns - 1)]!;
    };
    collectShapes(this.root, pieceAt, dotsInPixel());
    const markup = pieces.map((shapes, n) => {
      const x = (n % columns) * TILE.w;
      const y = Math.floor(n / columns) * TILE.h;
      const [w, h] = [Math.min(TILE.w, width - x), Math.min(TILE.h, height - y)];
      const place = `style="left:${x}px;top:${y}px" width="${w}" height="${h}" viewBox="${x} ${y} ${w} ${h}"`;
      return `<svg orgx="${x}" orgy="${y}" ${place}>${shapeMarkup(shapes)}</svg>`;
    });
    const { domNode } = this;
    Object.assign(domNode!.style, { width: `${width}px`, height: `${height}px`, backgroundColor: this.bgColor });
    domNode!.insertAdjacentHTML("beforeend", markup.join(""));
    this.numImages = pieces.length;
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

  private labelMarkup({ e, s, css, markup, lh, fs }: Label): string {
    const color = this.getLabelColor(s, e);
    const edge = color === BLACK ? "" : " heatmap-light-text";
    const styles = [`left:${s.x}px;top:${s.y}px;width:${s.w}px;height:${s.h}px;line-height:${lh}px;color:${color}`];
    if (fs) styles.push(`font-size:${fs}px !important`);
    return `<div class="${css}${edge}" idx="${e.idx}" style="${styles.join(";")}">${markup}</div>`;
  }
}
