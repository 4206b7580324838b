/** What is selected, touched and linked on the maps of an image layout, and what a touch on a shape does. */
import { scriptClass } from "../core/classes";
import { publisher, type Subscription } from "../core/publisher";
import { all } from "../core/registry";
import type { DocModel } from "../models/DocModel";
import { splitKeys } from "../models/elementIds";
import type { GridTitle } from "../models/gridData";
import { ALL_ELEMENTS, allowsAll, loadedUnits } from "../models/targets";
import type { Touch } from "../widgets/touch/_TouchGestures";
import { touchManager } from "../widgets/touch/touchManager";
import { CONSTANTS } from "./constants";
import type { Hit } from "./hit";
import { ImageLayoutParams } from "./ImageLayoutParams";
import type { AndroidBaseImageLayoutPrototype as ImageMap } from "./map/AndroidBaseImageLayoutPrototype";
import type { AndroidWidgetMatrix } from "./matrix/AndroidWidgetMatrix";

const { ACTION_TYPE, AXIS } = CONSTANTS;
const SELECTED_BY_DEFAULT = "cet";
/** Milliseconds after an information window has closed. */
const CLEAR_DELAY = 10;
const NAME_COLOR = "#545462";
const VALUE_COLOR = "#000000";

/** What people have selected. It belongs to the data, which another widget may show later. */
interface Selection {
  hit: Hit | null;
  /** The number of its map. */
  map?: number | undefined;
}

/** Links by element, and those of all. */
const hasLinks = (links: any): boolean => !!links?.[0]?.links;

@scriptClass("zorvquib.ImageLayoutSelections")
export class ImageLayoutSelections extends ImageLayoutParams {
  currSelectedObj: Hit | null = null;
  currSelectedObjMiniChart: ImageMap | null = null;
  /** What was selected when the finger went down. */
  currSelectedObjBackup: Hit | null = null;
  /** The shape whose tooltip shows. */
  currHoverObj: Hit | null = null;
  currHoverObjMiniChart: ImageMap | null = null;
  /** While its link is followed. */
  currLinkObj: Hit | null = null;
  currLinkObjMiniChart: ImageMap | null = null;
  declare touchedMiniChart: ImageMap | null;
  tooltipOn = false;
  realtimeInfowindowOn = false;
  savedInfowindowOn = false;
  infowindow?: any;
  /** Row → the element that the report has selected. */
  declare defaultSelectedObjs: Record<number, { nodeName: string; headerIndex: number }>;
  shouldHighlightDefaultSelectedNodes = false;
  hasIfwTarget = false;
  hasNonifwTarget = false;
  areaBubbleAttrIndex = -1;
  /** Row → column → map. */
  declare miniCharts: Record<string, Record<string, ImageMap>>;
  imageLayoutTable?: AndroidWidgetMatrix;
  /** The last selection was refused: what was selected before it is selected again. */
  takeBackChoice?(): void;
  private listeners: Subscription[] = [];

  get shapeTitle(): GridTitle | undefined {
    return this.modelData?.gts?.row?.at(-1);
  }

  private get metrics(): any[] {
    return this.modelData?.gts?.col?.[0]?.es ?? [];
  }

  private get docModel(): DocModel | undefined {
    return this.xtabModel?.docModel;
  }

  hasSelectedObj(): boolean {
    return !!this.currSelectedObj?.touchVal;
  }

  hasHoverObj(): boolean {
    return !!this.currHoverObj?.touchVal;
  }

  hasLinkObj(): boolean {
    return !!this.currLinkObj?.touchVal;
  }

  // What is selected

  /** New data say what is selected in them, until people select something else. */
  takeSelection(): void {
    const { hit = null, map }: Partial<Selection> = this.modelData?.selection ?? {};
    this.currSelectedObj = hit;
    this.currSelectedObjMiniChart = (hit && this.maps().find(({ mapFileIndex }) => mapFileIndex === map)) ?? null;
    this.getDefaultSelectedObjs();
    this.shouldHighlightDefaultSelectedNodes = this.getShouldHighlightDefaultSelectedNodes();
  }

  /** Selects the shape on the map that was touched, or nothing. */
  select(hit: Hit | null): void {
    const { id } = this;
    const data = this.modelData!;
    const before = data.selection;
    const mark = (selection?: Selection) => {
      data.selection = selection;
      // The layout may have been left and shown again.
      const widget: this | undefined = all[id];
      if (widget?.modelData !== data) return;
      widget!.takeSelection();
      widget!.highlightMiniCharts();
    };
    this.takeBackChoice = () => mark(before);
    mark({ hit, map: hit ? this.touchedMiniChart?.mapFileIndex : undefined });
  }

  getDefaultSelectedObjs(): void {
    this.defaultSelectedObjs = {};
    if (this.modelData?.selection) return;
    const form = this.attrFormIndices[this.areaBubbleAttrIndex]?.[0];
    const elements = this.modelData?.gts?.row?.[this.areaBubbleAttrIndex]?.es;
    if (form === undefined || !elements) return;
    this.headerRows.forEach((cells, line) => {
      const cell = cells[form];
      if (cell?.[SELECTED_BY_DEFAULT] === undefined) return;
      this.defaultSelectedObjs[line] = { nodeName: String(elements[cell.idx]?.n), headerIndex: cell.idx };
    });
  }

  getShouldHighlightDefaultSelectedNodes(): boolean {
    return this.hasNonifwTarget && Object.keys(this.defaultSelectedObjs).length > 0;
  }

  /** Whether the touched shape, or any, was selected when the finger went down: by people, or in the data as they came. */
  wasSelected(hit?: Hit): boolean {
    const { currSelectedObjBackup: selected, currSelectedObjMiniChart, touchedMiniChart } = this;
    if (!hit) return !!selected || this.shouldHighlightDefaultSelectedNodes;
    if (selected) return selected.touchVal === hit.touchVal && currSelectedObjMiniChart === touchedMiniChart;
    return this.shouldHighlightDefaultSelectedNodes && !!this.defaultSelectedObjs[hit.lineIndex];
  }

  private targetUnits(title?: GridTitle): any[] {
    const units = this.docModel ? loadedUnits(this.docModel.defn) : {};
    return splitKeys(title?.sc?.tks ?? "").flatMap((key) => (Object.hasOwn(units, key) ? [units[key]] : []));
  }

  hasInfowindowTarget(): boolean {
    return this.targetUnits(this.modelData?.gts?.row?.[this.areaBubbleAttrIndex]).some(({ ifw }) => ifw);
  }

  override hasNoninfowindowTarget(): boolean {
    return this.targetUnits(this.shapeTitle).some(({ ifw }) => !ifw);
  }

  // What a touch does

  pointCanBeSelected(_hit?: Hit): boolean {
    const titles = this.modelData?.gts?.row ?? [];
    return titles.some(({ sc, lm }: any) => sc?.tks || hasLinks(lm)) || this.linkedMetric >= 0;
  }

  /** The place of the first metric with links, which its title has; -1 without one. */
  private get linkedMetric(): number {
    return this.modelData?.gts?.col?.[0]?.lm?.findIndex((map) => map?.links) ?? -1;
  }

  /** The selection or link that the shape stands for; `clears` takes the selection back. */
  getActionObj(hit?: Hit | null, clears?: boolean, noAnchor?: boolean): any {
    const { shapeTitle } = this;
    const hasData = !!hit && hit.hdrIndex >= 0;
    const sc: any = shapeTitle?.sc;
    if (sc?.tks && (!hit || hasData)) {
      if (clears && !allowsAll(sc)) return null;
      const eid = clears ? ALL_ELEMENTS : shapeTitle!.es![hit!.hdrIndex]?.id;
      const action = {
        at: ((shapeTitle as any).at ?? 0) | ACTION_TYPE.SELECTOR,
        k: this.getModelK(),
        scObjList: [{ sc, eid }],
      };
      if (!hasData || noAnchor || !this.hasIfwTarget) return action;
      this.getAnchorStyle(hit);
      this.realtimeInfowindowOn = true;
      return { ...action, anchor: this.touchedMiniChart?.infowinAnchor };
    }
    const node = hasData ? this.findLink(hit) : undefined;
    return node ? { at: ACTION_TYPE.HYPERLINK, k: this.getModelK(), node } : null;
  }

  private findLink(hit: Hit): object | undefined {
    const { shapeTitle, linkedMetric: mix } = this;
    const own = { titleInfo: shapeTitle, _e: shapeTitle!.es![hit.hdrIndex] };
    if (hasLinks((shapeTitle as any).lm)) return own;
    return mix < 0 ? undefined : { titleInfo: this.modelData!.gts!.col![0], mix, _lp: own, axis: AXIS.ROW_AXIS };
  }

  /** Lays the anchor of an information window over the touched shape. */
  getAnchorStyle(hit?: Hit): void {
    const map = this.touchedMiniChart;
    if (!hit || !map?.infowinAnchor) return;
    const box = map.getShapeBox(hit.touchVal) ?? { left: hit.point.x - 9, top: hit.point.y - 9 };
    for (const [name, value] of Object.entries(box)) map.infowinAnchor.style.setProperty(name, `${value}px`);
  }

  // Information windows

  showInfowindow(hit: Hit): void {
    if (!this.pointCanBeSelected(hit)) return;
    this.hideTooltip();
    const action = this.getActionObj(hit);
    if (!action) return;
    this.highlightMiniCharts();
    this.performAction([action]);
  }

  getFirstInfowindow(): void {
    const { docModel } = this;
    const title = this.modelData?.gts?.row?.[this.areaBubbleAttrIndex];
    const [key] = docModel?.getTargetInfoWin?.(title?.sc?.tks) ?? [];
    const definition = key && docModel?.findInfoWindow?.(key, this);
    if (definition) this.infowindow ??= all[`${definition.id}_ifw`];
  }

  closeInfowindow(): void {
    this.getFirstInfowindow();
    const wasOpen = this.realtimeInfowindowOn;
    this.realtimeInfowindowOn = false;
    const { infowindow } = this;
    if (!wasOpen || !infowindow) return;
    infowindow.close();
    if (infowindow._tchHandler) touchManager.detachEventListener?.(infowindow._tchHandler);
    infowindow._tchHandler = undefined;
  }

  attachListeners(): void {
    const { docModel, manager } = this;
    const heard = [
      manager?.attachEventListener("MiniChartResized", this.id, "miniChartResizedCallback"),
      docModel?.attachEventListener?.("infoWindowClosed", this.id, "onInfoWindowClosed"),
    ];
    this.listeners = heard.filter((one) => !!one);
  }

  detachListeners(): void {
    for (const one of this.listeners) publisher.unsubscribe(one);
    this.listeners = [];
  }

  onInfoWindowClosed(): void {
    this.realtimeInfowindowOn = false;
    if (this.hasNonifwTarget || !this.hasSelectedObj()) return;
    this.later(() => this.select(null), { after: CLEAR_DELAY });
  }

  // Highlights and tooltip

  maps(): ImageMap[] {
    return Object.values(this.miniCharts).flatMap((row) => Object.values(row));
  }

  highlightMiniCharts(except?: ImageMap): void {
    for (const map of this.maps()) if (map !== except) map.highlightPoint();
  }

  override hideTooltip(): void {
    const tooltip = this.imageLayoutTable?.tooltip;
    if (!tooltip || !this.tooltipOn) return;
    this.tooltipOn = false;
    this.currHoverObj = this.currHoverObjMiniChart = null;
    tooltip.style.visibility = "hidden";
    this.highlightMiniCharts();
  }

  /** A row for each attribute and metric; the maps fill them. */
  createTooltipTable(): void {
    const table = this.imageLayoutTable?.tooltip?.querySelector("table");
    const titles = this.modelData?.gts?.row?.length ?? 0;
    if (!table || table.rows.length || !titles) return;
    for (let count = titles + this.metrics.length; count > 0; count--) {
      const row = table.insertRow();
      row.insertCell().style.cssText = `text-align:right;color:${NAME_COLOR}`;
      row.insertCell().style.cssText = `text-align:left;color:${VALUE_COLOR}`;
    }
  }

  isTouchedOnWidget({ pageX, pageY }: Pick<Touch, "pageX" | "pageY">): boolean {
    const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
    return touchX > 0 && touchX < this.getWidth() && touchY > 0 && touchY < this.getHeight();
  }
}
