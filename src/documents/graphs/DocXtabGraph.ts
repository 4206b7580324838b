/** A graph of a document, as a picture whose areas select data, follow links and drill. */

import { mix, scriptClass } from "../../core/classes";
import { toInteger } from "../../core/util/number";
import { page } from "../../host/page";
import { toQuery } from "../../host/query";
import { takesBack } from "../../models/doc/takesBack";
import { EnumRWUnitType } from "../../models/document";
import { splitKeys, unionKeys } from "../../models/elementIds";
import type { Numeric } from "../../models/gridData";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import { _HasMenuPopup } from "../../ui/menus/_HasMenuPopup";
import { dom, type Point } from "../../widgets/dom";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../../widgets/mixins/_IsSelectorTarget";
import type { GraphArea } from "./areas";
import { GraphBase, graphMarkup } from "./GraphBase";
import { graphMenu } from "./graphMenu";
import { multiTooltip } from "./multiTooltip";

const PNG = 4;

/** What information windows point at. */
export interface GraphAnchor {
  x: number;
  y: number;
  w: number;
  h: number;
  widget: unknown;
}

@scriptClass("zorvquib.DocXtabGraph")
export class DocXtabGraph extends mix(GraphBase, _Formattable, _IsSelectorTarget, _HasMenuPopup) {
  static multiTooltip = multiTooltip;

  override cssClassPrefix = "zorvquib-DocXtabGraph";
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "B", "background-color", "fx"] };
  override markupString = graphMarkup(" zorvAttach:click,contextmenu,mousemove");
  override k = "";
  node?: any;
  /** Sizes of the grid that belongs to the graph. */
  gridInfo?: any;
  /** The last selection was refused: what was selected before it is selected again. */
  takeBackChoice?(): void;

  /** The document's model; the graph's own may be that of a unit. */
  get docModel(): AnyDocModel {
    return this.model?.docModel ?? this.model;
  }
  get sliceId(): Numeric | undefined {
    return this.node?.data?.sid;
  }

  override update(node?: any): boolean {
    const { data = {}, defn = this.defn } = node ?? {};
    this.node = node;
    this.as = data.as;
    const groupBy = this.docModel?.getCGBMap?.() ?? {};
    for (const area of this.as ?? []) {
      if (area.tgbs) area.tks = unionKeys(...splitKeys(area.tgbs).map((key) => groupBy[key] ?? key));
    }
    this.eg = data.eg;
    this.gridInfo = data.gsi;
    if (defn?.tooltip) this.defaultTooltip = defn.tooltip;
    if (this.model?.docModel) this.model.set("data", data);
    return super.update(node);
  }

  override retrieveGraphSrc(height: any, width: any): void {
    const task = {
      taskId: "getRWGraphImage",
      taskEnv: "xhr",
      __ts__: Date.now(),
      messageID: this.docModel.mid,
      nodeKey: this.k,
      sliceID: toInteger(this.sliceId),
      imgType: PNG,
      width: toInteger(width),
      height: toInteger(height),
    };
    this.showPicture(`${page.zorvConfig?.["taskURL"] ?? ""}?${toQuery(task)}`);
  }

  protected showPicture(address: string): void {
    if (this.imgNode.getAttribute("src") !== address) this.imgNode.src = address;
  }

  resize(): void {
    const formats = this.getFormats() ?? {};
    const { height, width } = formats["width"] ? formats : (formats["gp"] ?? formats);
    this.resizeForDisplayState(toInteger(height), toInteger(width));
  }

  /** `place` also moves the unit to where its formats say. */
  resizeForDisplayState(height: number, width: number, place?: boolean): void {
    if (!this.domNode) return;
    if (place) {
      const { top, left, height: h, width: w } = this.getFormats() ?? {};
      Object.assign(this.domNode.style, { top, left, height: h, width: w });
    }
    this.imgNode.style.height = `${height}px`;
    if (this.eg != null || !height) return;
    this.retrieveGraphSrc(height, width);
    this.refreshMap();
  }

  // Clicks

  _onclick(event: { e: MouseEvent; getTarget(): Element }): void {
    const area = this.findArea(event.getTarget());
    if (!area) return;
    event.e.preventDefault();
    this.onClickArea(area, event.e);
  }

  _oncontextmenu(event: { e: MouseEvent; getTarget(): Element }): boolean | void {
    const area = this.findArea(event.getTarget());
    return area ? this.onContextMenu(area, event.e) : undefined;
  }

  _onmousemove(event: { e: MouseEvent; hWin: Window; getTarget(): Element }): void {
    if (this.findArea(event.getTarget())) this._updateTooltip(event.e, event.hWin);
  }

  /** Opens the area's information windows and selects its data. */
  onClickArea(element: Element, event: MouseEvent): void {
    const area = this.as![Number(element.getAttribute("aid"))]!;
    const point = this.pointOf(event);
    const graph = dom.position(this.domNode!, true);
    const anchor = this.anchorAt(graph.x + point.x, graph.y + point.y);
    this.showInfoWin(area.ifw, area.tks, anchor);
    this.select(area, point, anchor);
  }

  onContextMenu(element: Element, event: MouseEvent): false {
    event.preventDefault();
    const area = this.as![Number(element.getAttribute("aid"))]!;
    const menu = graphMenu(this, area, event, this.pointOf(event));
    if (menu.hasMenuItems()) this.openPopup(menu.newInstance());
    else menu.destroy();
    return false;
  }

  showInfoWin(windowKeys: string | undefined, targetKeys: string | undefined, anchor: GraphAnchor): void {
    for (const key of this.docModel.getTargetInfoWin(unionKeys(windowKeys, targetKeys))) {
      // An anchor that is a place and no element is told apart.
      this.docModel.showInfoWin(key, anchor, "h", undefined, anchor);
    }
  }

  /** Sends what is selected there; `more` are further members of the selection. */
  protected select({ tks, cks, tty }: Partial<GraphArea>, point: Point, anchor: GraphAnchor, more?: object): void {
    const type = toInteger(this.defn?.t) || EnumRWUnitType.GRAPH;
    const { k, sliceId: sid } = this;
    const { ck } = this.defn ?? {};
    this.docModel.slice({ type, src: k, gk: k, ck, tks, cks, tty, sid, ...point, anchor, ...more }, takesBack(this));
  }

  protected anchorAt(x: number, y: number): GraphAnchor {
    return { x, y, w: 1, h: 1, widget: this };
  }

  // Tooltips

  override showTooltip(event: any, win: Window): void {
    this._updateTooltip(event, win);
    const same = this.findSameAreas(event.target);
    if (same.length > 1) multiTooltip.open(this, event, win, same);
    else super.showTooltip(event, win);
  }

  _updateTooltip(event: any, _win: Window): void {
    const area = this.findArea(event.target);
    if (area) this.updatingTooltipHelper(area, this.pointOf(event));
  }

  override hideTooltip(event?: any): void {
    const area = event && this.findArea(event.target);
    if (event && Number(area?.getAttribute("aid") ?? -2) !== this.cAreaIdx) return;
    this.cAreaIdx = -1;
    if (area && this.findSameAreas(area).length > 1) multiTooltip.close();
    else super.hideTooltip();
  }

  private findArea(target: any): Element | null {
    return target?.closest?.("area") ?? null;
  }

  /** Elements that lie exactly upon each other. */
  private findSameAreas(target: any): Element[] {
    const coords = this.findArea(target)?.getAttribute("coords");
    return [...(this.mapNode?.children ?? [])].filter((area) => area.getAttribute("coords") === coords);
  }

  /** Pixels of the graph. */
  private pointOf({ pageX, pageY }: MouseEvent): Point {
    const { x, y } = dom.position(this.domNode!, true);
    return { x: Math.trunc(pageX - Math.floor(x)), y: Math.trunc(pageY - Math.floor(y)) };
  }
}
