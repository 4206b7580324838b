import { mobileApp } from "../core/bridges";
import { mix, scriptClass } from "../core/classes";
import { PLAIN_DENSITY } from "../core/density";
import { localeText } from "../core/locale/descriptors";
import type { GridData } from "../models/gridData";
import { AndroidVis } from "../vis/AndroidVis";
import { ZOOM_SCROLLING } from "../vis/pinch";
import type { Point } from "../widgets/dom";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import type { ScrollRange, TouchScroller } from "../widgets/touch/TouchScroller";
import { _HasHeatMapData, type HeatMapController } from "./data/_HasHeatMapData";
import { applyColorRange } from "./data/aggregation";
import { applyConfiguration } from "./data/configurations";
import { buildValueLabel } from "./data/details";
import { buildEntityTree } from "./data/entityTree";
import type { HeatMapEntity } from "./data/HeatMapEntity";
import { carryOverStates, restoreKeptState, saveKeptState } from "./data/keptState";
import { readVisualizationProperties } from "./data/properties";
import { _HasHeatMapLegend } from "./drawing/_HasHeatMapLegend";
import { _HasHeatMapMarkup } from "./drawing/_HasHeatMapMarkup";
import { placeParts } from "./drawing/dimensions";
import { VisHeatMapCanvas } from "./drawing/VisHeatMapCanvas";

/** Milliseconds for the veil to show before the work begins. */
const REFRESH_DELAY = 10;

/** Controller → the maps on show that it tells when the phone is turned. */
const watchers = new WeakMap<object, Set<VisHeatMapBase>>();

/** The heat map as far as it is drawn: from the grid data to the page, and again whenever something has changed. */
@scriptClass("zorvquib.VisHeatMapBase")
export class VisHeatMapBase extends mix(
  AndroidVis,
  _HasHeatMapData,
  _TouchGestures,
  _HasTouchScroller,
  _HasHeatMapMarkup,
  _HasHeatMapLegend,
) {
  declare model?: GridData;
  declare controller?: HeatMapController;
  /** For a new size one rendering is enough. */
  override skipReRender = true;
  override scrollerConfig = ZOOM_SCROLLING;

  /** The colours and deletions in force are the saved ones; otherwise the default ones. */
  isUsingSavedColorTheme = false;
  /** How many times larger than its place the map is. */
  override scaleFactor = 1;
  maxScale = 10;

  canvasObject?: VisHeatMapCanvas;

  // The touches and the editor build on these

  /** Runs after each drawing: the selected rectangle has moved. */
  frameSelection(): void {}
  hideInfoBox(): void {}
  /** The phone was turned. */
  onorientationChange(): void {}

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    if (this.controller) watchers.get(this.controller)?.delete(this);
    super.destroy(keepDom);
  }

  override unrender(keepDom?: boolean): void {
    saveKeptState(this);
    this.canvasObject?.destroy();
    this.canvasObject = undefined;
    super.unrender(keepDom);
  }

  /** A message stays, whatever size its place gets. */
  override reRender(): void {
    if (!this.getGridError()) super.reRender();
  }

  // Rendering

  override preBuildRendering(): boolean | void {
    super.preBuildRendering();
    this.error = this.prepare();
  }

  /** Works out everything that the markup and the drawing need. Answers why the map can't be shown. */
  prepare(): string {
    if (!document.createElement("canvas").getContext("2d")) {
      return localeText("YOUR_BROWSER_NOT_SUPPORT_HTML5", 8126, "Your browser does not support HTML5");
    }
    this.DPI = mobileApp()?.getDeviceDPI?.() ?? PLAIN_DENSITY;
    this.adjustLocalDPI();
    this.addCSSToHead();
    this.loadDefinedFormat();
    if (!this.model) return localeText("NO_MODEL_PROVIDED", 8426, "No model provided");
    readVisualizationProperties(this);
    restoreKeptState(this);
    if (!this.getGridError()) buildEntityTree(this);
    const error = this.getGridError();
    if (error) return error;
    carryOverStates(this);
    this.isUsingSavedColorTheme = this.userDefinedThreshold || !!this.model.th?.[this.colorMetricIndex];
    this.isUsingDefaultColorTheme = !this.isUsingSavedColorTheme;
    applyConfiguration(this, this.isUsingSavedColorTheme);
    this.sizeMapAndLegend();
    this.layOut();
    return "";
  }

  /** Takes the unit's size and place. Later renderings have the size that the widget was given since. */
  loadDefinedFormat(): void {
    if (!this.updated) this.copyFormats(this.defn?.fmts);
  }

  /** The text that stands for the data: the server's, or that of a check that found them unfit. */
  getGridError(): string {
    const { err, eg } = this.model ?? {};
    return err || eg || "";
  }

  sizeMapAndLegend(): void {
    const { props, model, LayoutProperties } = this;
    if (!model!.gvs?.items?.length) props.showLegend = false;
    Object.assign(this, placeParts(this.getWidth(), this.getHeight(), props.showLegend, LayoutProperties));
  }

  layOut(): void {
    this.calculateValuesInTree();
    applyColorRange(this);
    this.layoutEntities();
  }

  /** The map asks for no offsets, whose reading would lay out the page. */
  override adjustWidgetOffsets(): void {}

  override postBuildRendering(): boolean | void {
    if (this.error) return;
    this.watchController();
    super.postBuildRendering();
    this.initCanvas();
    if (this.error) return;
    this.renderLegend();
    this.frameSelection();
  }

  /** Hears of turns behind the controller's own handler, which all its maps share. */
  watchController(): void {
    const { controller } = this;
    if (!controller) return;
    let maps = watchers.get(controller);
    if (!maps) {
      const living = (maps = new Set());
      watchers.set(controller, living);
      const { onorientationChange } = controller;
      controller.onorientationChange = (event) => {
        onorientationChange?.call(controller, event);
        for (const map of living) map.onorientationChange();
      };
    }
    maps.add(this);
  }

  initCanvas(): void {
    this.refreshColorInTree();
    this.refreshLabelInTree();
    const { colorTheme, root, heatMapSize, levelAttributes, props } = this;
    this.canvasObject = new VisHeatMapCanvas({
      colorTheme,
      root,
      placeholder: this.canvas,
      width: heatMapSize.w,
      height: heatMapSize.h,
      scale: this.scaleFactor,
      attributes: levelAttributes,
      showMetric: props.showMetricValues,
      labelSetting: props.labelSize,
    });
    this.tryToDraw((canvas) => canvas.render());
    this.canvas = this.canvasObject!.domNode!;
  }

  /** Shows the message of a drawing that failed in place of the map. */
  tryToDraw(draw: (canvas: VisHeatMapCanvas) => void): void {
    try {
      draw(this.canvasObject!);
    } catch (error) {
      console.error((error as Error).stack);
      this.renderErrorMessage(error);
    }
  }

  // Drawing again

  /** Works values, places and colours out anew and draws them, behind a veil. */
  refreshWidget(): void {
    if (this.error) return;
    this.showWaitIcon();
    this.later("finishRefresh", { after: REFRESH_DELAY, name: "finishRefresh" });
  }

  finishRefresh(): void {
    try {
      this.layOut();
      this.renderRectangles();
      if (this.error) return;
      this.renderLegend();
      this.frameSelection();
    } finally {
      this.hideWaitIcon();
    }
  }

  renderRectangles(): void {
    this.refreshColorInTree();
    this.refreshLabelInTree();
    const { x, y } = this.getScrollPos();
    this.tryToDraw((canvas) => {
      canvas.scale = this.scaleFactor;
      canvas.draw(x, y);
    });
  }

  // Scrolling

  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig, scrollNode, heatMapSize } = this;
    const x = this.getScrollRange(heatMapSize.w);
    const y = this.getScrollRange(heatMapSize.h);
    const { origin } = scrollerConfig;
    if (origin) Object.assign(origin, { x: Math.min(origin.x, x.end), y: Math.min(origin.y, y.end) });
    return Object.assign(scrollerConfig, { scrollEl: scrollNode, offset: { x, y } });
  }

  /** The zoomed map scrolls within its place, of which this is the width or the height. */
  getScrollRange(length: number): ScrollRange {
    return { start: 0, end: Math.ceil(length * this.scaleFactor) - length };
  }

  override initScroller(scroller: TouchScroller): void {
    scroller.attachEventListener("scrollMoved", this.id, "hideInfoBox");
    scroller.attachEventListener("scrollDone", this.id, "showScrolled");
  }

  showScrolled({ x, y }: Point): void {
    const { canvasObject } = this;
    if (!canvasObject?.hasRendered || this.error) return;
    // Swipes over a map that can't scroll end here too.
    const hasMoved = x !== canvasObject.offsetX || y !== canvasObject.offsetY;
    if (hasMoved) this.tryToDraw((canvas) => canvas.updateOffsets(x, y));
  }

  // What the data side asks for

  override getLabelForEntity(entity: HeatMapEntity): string {
    return entity.entityChildren ? entity.label : buildValueLabel(this, entity);
  }

  override getStyleColor(className: string): string {
    this.cssDiv.className = className;
    return getComputedStyle(this.cssDiv).backgroundColor;
  }
}
