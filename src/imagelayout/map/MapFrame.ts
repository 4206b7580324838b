/** A map of an image layout: its elements, its file, and the rows that it shows. */

import { contextOf, sizeCanvas } from "../../charts/canvas";
import type { Props } from "../../core/classes";
import { localeText } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import type { RequestConfig } from "../../host/request";
import type { GridData } from "../../models/gridData";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import type { AndroidBaseMultipleImageLayoutPrototype } from "../AndroidBaseMultipleImageLayoutPrototype";
import type { CONSTANTS } from "../constants";
import { type MapFile, PICTURE, type Ring, shapeNames } from "../geometry";
import { canFetchMapFiles, fetchMapFile, notFoundText, prepareCoordsName, showError, withSlash } from "../mapFiles";
import type { Scope } from "../scopes";

const [WIDTH, HEIGHT] = [700, 500];

export abstract class MapFrame extends Widget {
  /** The image layout, which keeps what all maps share. */
  declare totalWidget: AndroidBaseMultipleImageLayoutPrototype;
  /** The map's place among the others. */
  mapFileIndex = -1;
  declare model: GridData;
  controller?: any;
  xtabModel?: any;
  declare width: any;
  declare height: any;
  declare left: any;
  declare top: any;
  declare CONSTANTS: typeof CONSTANTS;
  isTablet = false;

  /** Shape → rings in pixels of the map, beside those of the file. */
  coords?: Record<string, Ring[]>;
  oriCoords?: MapFile;
  mapFileName = "";
  startLine = -1;
  endLine = -1;
  areaBubbleAttrElems: Scope["areaBubbleAttrElems"] = {};
  /** False: rendered, but still to be drawn. */
  hasDrawnMap?: boolean;
  /** The first highlight after a rendering is still to come. */
  newRenderFlag = false;
  private mapDataScreenshotTaken = false;

  declare highlightCanvas: HTMLCanvasElement;
  declare animationCanvas: HTMLCanvasElement;
  declare infowinAnchor: HTMLElement;
  declare errorMessage: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Chart {@cssClass}" style="position:absolute;overflow:hidden;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px">` +
    `<div id="{@id}-scroll-element" style="position:absolute;left:0;top:0">` +
    `<canvas id="{@id}-highlightCanvas" style="position:absolute;left:0;top:0;z-index:1"></canvas>` +
    `<canvas id="{@id}-animationCanvas" style="position:absolute;left:0;top:0"></canvas></div>` +
    `<div id="{@id}-tooltip" class="zorvquib-BaseImageLayout-tooltip" clk="clk" style="display:none;z-index:2"><table style="margin:0.3125rem 0.4375rem"></table></div>` +
    `<div id="{@id}-infowindow-anchor" style="position:absolute;width:1.125rem;height:1.125rem;z-index:-1"></div>` +
    `<div id="{@id}-css" style="display:none"></div>` +
    `<div id="{@id}-errMsg" style="display:none;position:absolute;top:35%;text-align:center;overflow-wrap:anywhere"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    highlightCanvas: slot(0, 0),
    animationCanvas: slot(0, -1),
    infowinAnchor: slot(2),
    errorMessage: slot(-1),
  };

  override init(props: Props = {}): void {
    this.areaBubbleAttrElems = {};
    super.init({ width: WIDTH, height: HEIGHT, left: 0, top: 0, ...props });
  }

  abstract drawMap(): void;
  abstract highlightPoint(): void;

  /** Only for drawing: a canvas takes memory from then on. */
  get highlightContext(): CanvasRenderingContext2D | undefined {
    return contextOf(this.highlightCanvas);
  }

  get animationContext(): CanvasRenderingContext2D | undefined {
    return contextOf(this.animationCanvas);
  }

  getWidth(): number {
    return Number.parseInt(this.width, 10);
  }

  getHeight(): number {
    return Number.parseInt(this.height, 10);
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (!this.highlightCanvas.getContext("2d")) {
      const text = localeText("YOUR_BROWSER_NOT_SUPPORT_HTML5", 8126, "Your browser does not support HTML5");
      this.renderErrorMessage(text);
      return result;
    }
    this.newRenderFlag = true;
    this.prepareAreaBubbleAttrElems();
    this.sizeCanvases();
    this.hasDrawnMap = false;
    return result;
  }

  /** Clears them, too. */
  protected sizeCanvases(): void {
    for (const canvas of [this.highlightCanvas, this.animationCanvas]) {
      sizeCanvas(canvas, this.getWidth(), this.getHeight());
    }
  }

  /** Gives back the memory of the picture, which is drawn again when the table asks for it. */
  forgetPicture(): void {
    if (!this.hasDrawnMap || !this.oriCoords) return;
    this.hasDrawnMap = false;
    this.highlightCanvas.width = this.animationCanvas.width = 0;
  }

  override unrender(keepDom?: boolean): void {
    this.hasDrawnMap = undefined;
    super.unrender(keepDom);
  }

  reRender(): void {
    this.unrender();
    this.render();
  }

  override hideTooltip(): void {
    this.totalWidget.hideTooltip();
  }

  // The rows

  prepareAreaBubbleAttrElems(): void {
    const { areaBubbleAttrIndex, layoutAttrIndex, mapLineScopes } = this.totalWidget;
    const scope = areaBubbleAttrIndex < 0 ? undefined : mapLineScopes[layoutAttrIndex < 0 ? 0 : this.mapFileIndex];
    if (scope) Object.assign(this, scope);
  }

  getLineIndexFromTouchValue(name?: string | null): number {
    return this.areaBubbleAttrElems[name?.toLowerCase() ?? ""]?.lineIndex ?? -1;
  }

  getHeaderIndexFromTouchValue(name?: string | null): number {
    return this.areaBubbleAttrElems[name?.toLowerCase() ?? ""]?.headerIndex ?? -1;
  }

  inThisWidget(line: number | string): boolean {
    return Number(line) >= this.startLine && Number(line) <= this.endLine;
  }

  /** The metric's place among the cells of a row. */
  getIndexById(id: string): number {
    return (this.model.gts?.col?.[0]?.es ?? []).findIndex(({ oid }) => oid === id);
  }

  // The file

  getShapeFileType(file: MapFile | undefined = this.oriCoords): number {
    const { UNDEFINED, POINT, POLYGON } = this.CONSTANTS.SHAPE_FILE_TYPE;
    let type: number = UNDEFINED;
    for (const name of file ? shapeNames(file) : []) {
      const length = file![name]![0]?.length ?? 0;
      if (length === 2) type = POINT;
      else if (length > 2) type = POLYGON;
    }
    return type;
  }

  /** Draws the map, once its file is there. */
  getMapAndDraw(): void {
    const { totalWidget } = this;
    this.hasDrawnMap = true;
    if (this.oriCoords) {
      this.drawMap();
      return;
    }
    if (!canFetchMapFiles()) return;
    const path = totalWidget.hasMultiAttr ? totalWidget.getMapFilePath(this.mapFileIndex) : totalWidget.vp.mf;
    this.mapFileName = withSlash(path ?? "");
    const pooled = totalWidget.mapFilePool[this.mapFileName];
    if (pooled) this.takeFile(pooled);
    else if (this.mapFileIndex < totalWidget.firstSuccessLoadedMapFileIndex) this.renderErrorMessage(notFoundText());
    else this.fetchFile();
  }

  /** What the classes add to the request. */
  protected get fileRequest(): RequestConfig {
    return {
      showProgress: true,
      hideProgress: true,
      progressStateText: ["Loading Map File for Sub-ImageLayout"],
    };
  }

  private fetchFile(): void {
    const { totalWidget, mapFileName } = this;
    const isThere = () => this.hasRendered && !totalWidget.destroyed;
    const callbacks = {
      submission: () => totalWidget.showLoadingIndicator(),
      success: (answer?: { coords?: MapFile }) => {
        if (!isThere()) return;
        if (!answer?.coords) {
          this.renderErrorMessage(notFoundText());
          return;
        }
        totalWidget.mapFilePool[mapFileName] = prepareCoordsName(answer.coords);
        this.takeFile(answer.coords);
      },
      failure: () => {
        if (isThere()) this.renderErrorMessage(notFoundText());
      },
      // Also of a request that was cancelled.
      complete: () => {
        if (!totalWidget.destroyed && totalWidget.hasRendered) totalWidget.hideLoadingIndicator();
      },
    };
    fetchMapFile(totalWidget, mapFileName, callbacks, this.fileRequest);
  }

  private takeFile(file: MapFile): void {
    // Shared with the other maps of the file: nobody changes it.
    this.oriCoords = file;
    this.initDrawMapWithCoords();
  }

  initDrawMapWithCoords(): void {
    this.totalWidget.adjustOffsets();
    const draw = () => {
      this.drawMap();
      if (!this.isTablet || this.mapDataScreenshotTaken) return;
      this.mapDataScreenshotTaken = true;
      this.localTakeScreenshot(this.CONSTANTS.RENDERING_TIME);
    };
    this.later(draw, { name: "drawMap" });
  }

  /** For the list of the reports that were opened last. */
  localTakeScreenshot(after: number): void {
    const take = () => {
      const controller = this.controller && all[this.controller.id];
      if (controller && controller.rootCtrl?.getCurrent?.() === controller) controller.takeScreenShot();
    };
    this.later(take, { after, name: "screenshot" });
  }

  get picturePath(): string | undefined {
    return this.oriCoords?.[PICTURE] || undefined;
  }

  renderErrorMessage(text: string): void {
    const { themeMode, errMsgFontSize } = this.totalWidget;
    const { THEME, ERROR_MSG_FONT_COLOR } = this.CONSTANTS;
    const color = themeMode === THEME.LIGHT ? ERROR_MSG_FONT_COLOR.LIGHT_THEME : ERROR_MSG_FONT_COLOR.DARK_THEME;
    showError(this.errorMessage, text, this.getWidth(), errMsgFontSize, color);
    css.addClass(this.domNode, "failed");
  }
}
