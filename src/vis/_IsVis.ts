/** What draws its grid data itself, and has a crosstab model tell what a touch means. */
import { type Class, defineMixin } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { zorvquib } from "../core/root";
import type { Action } from "../host/_VisSelectionAndLinkDrillHelper";
import { page } from "../host/page";
import type { DocModel } from "../models/DocModel";
import type { AnyNode } from "../models/doc/tree";
import type { UnitDefinition, UnitNode } from "../models/document";
import { splitKeys, unionKeys } from "../models/elementIds";
import { GridReader, Header, Headers, MetricValue, Title, Titles } from "../models/grid/GridReader";
import type { GridData } from "../models/gridData";
import { loadedUnits, opensAgain } from "../models/targets";
import type { TappedCell } from "../models/xtab/cell";
import type { XtabModel } from "../models/xtab/XtabModel";
import { boxmodel } from "../widgets/boxmodel";
import { dom } from "../widgets/dom";
import { _HasDataStyles } from "./_HasDataStyles";
import type { VisNode } from "./_IsVisBase";
import type { AndroidVisBase } from "./AndroidVisBase";

const maker = <A extends any[], T>(View: new (...args: A) => T) =>
  function make(...args: A): T {
    return new View(...args);
  };

/** The views of the grid data, made without `new`. */
const views = {
  DataParser: maker(GridReader),
  Titles: maker(Titles),
  Title: maker(Title),
  Headers: maker(Headers),
  Header: maker(Header),
  MetricValue: maker(MetricValue),
};

/** The first unit below the node, depth first, that has the key. */
function getVisGrid(
  layoutModel: Pick<DocModel, "getChildren"> | undefined,
  node: AnyNode | undefined,
  key: string | number,
): UnitNode | undefined {
  for (const child of layoutModel?.getChildren(node, false) ?? []) {
    const found = String(child.k) === String(key) ? child : getVisGrid(layoutModel, child, key);
    if (found) return found;
  }
  return undefined;
}

/** The members that `AndroidVis` and `Vis` have in common. */
export const _IsVis = defineMixin(
  "zorvquib._IsVis",
  <S extends Class<AndroidVisBase>>(Super: S) =>
    class extends _HasDataStyles(Super) {
      static getVisGrid = getVisGrid;
      static DataParser = views.DataParser;
      static Titles = views.Titles;
      static Title = views.Title;
      static Headers = views.Headers;
      static Header = views.Header;
      static MetricValue = views.MetricValue;

      isAndroid = dom.isAndroid;
      /** The grid data. Before `update` it may be the record that holds them in `data`. */
      declare model?: any;
      /** The model over the grid data. In a document it knows that. */
      xtabModel?: XtabModel & { docModel?: DocModel; getDataService?: DocModel["getDataService"] };
      /** Where the element lies in the page, measured after every rendering. */
      offsetTop?: number = 0;
      offsetLeft?: number = 0;
      /** A new size renders the widget anew, besides the rendering that `skipReRender` prevents. */
      reRenderOnDimensionChg = true;
      /** A visualization that fills a layout finds the layout's other units here. */
      layoutModel?: DocModel;
      layoutNode?: AnyNode;
      /** Unit key → the unit that the last cell given to `hasNoninfowindowTarget` selects in. */
      selectorTargets?: Record<string, UnitDefinition>;

      override destroy(keepDom?: boolean): void {
        super.destroy(keepDom);
        if (this.xtabModel?.destroy) {
          this.xtabModel.destroy();
          this.xtabModel = undefined;
        }
      }

      isVis(): boolean {
        return true;
      }

      // Data

      override setModel(model: any): void {
        super.setModel(model);
        if (model?.data) this.set("model", model.data);
        this.xtabModel = model;
        this.controller?.getPageByTree?.(false);
      }

      override update(node: VisNode | undefined = this.node): boolean {
        if (node) {
          if (node.data) this.takeData(node.data);
          if (this.fillsInfoWindow()) {
            const { w, h } = page.zorvApp.rootView!.getContentDimensions();
            Object.assign(this, { height: `${h}px`, width: `${w}px` });
          } else {
            this.fmts = this.findFormats(node.defn);
            this.copyFormats(this.fmts);
          }
        }
        if (this.model) this.initFromVisProps(this.model.vp);
        this.updated = true;
        return true;
      }

      takeData(data: GridData): void {
        this.set("model", data);
        this.xtabModel?.set?.("data", data);
        if (data.layoutModel) this.layoutModel = data.layoutModel;
        if (data.layoutNode) this.layoutNode = data.layoutNode;
        Object.assign(this, data.extProps);
      }

      /** A phone shows an information window in full screen, and the visualization fills its layout. */
      fillsInfoWindow(): boolean {
        const view = this.controller?.view;
        return !!(view?.fullScreenInfoWindow && view.hasRendered && view.getCurrentLayout()?.defn?.visName);
      }

      /** The grid data of the widget, or of the unit of its layout that has the key. */
      override getModel(key?: string | number): any {
        if (key == null || key === "") return this.model;
        const unit = getVisGrid(this.layoutModel, this.layoutNode, key);
        if (unit) return unit.data;
        zorvquib.alert(
          desc(
            8427,
            "Incorrect visualization properties encountered.  Data may be inconsistent.  Please reset your properties.",
          ),
        );
        return {};
      }

      getDataParser(key?: string | number): GridReader {
        return new GridReader(this.getModel(key));
      }

      override getData(): GridData | undefined {
        return this.model?.data ?? this.model;
      }

      override getDocModel(): DocModel | undefined {
        return this.model?.docModel ?? this.xtabModel?.docModel;
      }

      override getMessageID(): string | undefined {
        return this.model?.mid ?? this.getDocModel()?.mid;
      }

      // Rendering

      override preBuildRendering(): boolean | void {
        const { DocPortlet } = zorvquib;
        if (DocPortlet && this.parent instanceof DocPortlet) {
          if (!this.updated) this.update();
          // The portlet has the unit's place, and its title takes a part of the height.
          delete this.left;
          delete this.top;
          this.height = this.getFormats()?.["height"];
        }
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        this.adjustWidgetOffsets();
        super.postBuildRendering();
      }

      /** Makes the browser lay out the page: widgets that use no offsets may do without. */
      adjustWidgetOffsets(): void {
        const { left, top } = boxmodel.offset(this.domNode!);
        this.offsetLeft = left;
        this.offsetTop = top;
      }

      override setDimensions(height?: string, width?: string): boolean {
        const isNew = super.setDimensions(height, width);
        if (isNew && this.hasRendered && this.reRenderOnDimensionChg) this.reRender();
        return isNew;
      }

      // Touch

      override findAction(cells: any[]): Action | undefined {
        return this.xtabModel?.getAction(cells);
      }

      /** Whether the cell selects in a unit that is always on show, outside information windows. */
      hasNoninfowindowTarget({ scObjList }: TappedCell): boolean {
        const docModel = this.xtabModel?.docModel;
        if (!docModel) return false;
        const units = loadedUnits(docModel.defn);
        const targets: Record<string, UnitDefinition> = Object.create(null);
        for (const key of (scObjList ?? []).flatMap(({ sc }) => splitKeys(sc.tks))) {
          if (Object.hasOwn(units, key)) targets[key] = units[key]!;
        }
        this.selectorTargets = targets;
        return Object.values(targets).some((unit) => !this.isChildOfIfw(units, unit));
      }

      /** Whether a tap on the cell, which is chosen, opens its window again. */
      opensWindowAgain({ scObjList = [] }: TappedCell, canTakeBack: boolean): boolean {
        const targets = unionKeys(...scObjList.map(({ sc }) => sc.tks));
        return opensAgain(this.xtabModel?.docModel?.defn, targets, canTakeBack);
      }

      isChildOfIfw(units: Record<string, UnitDefinition>, unit?: UnitDefinition): boolean {
        for (let at = unit; at; at = units[at.pnk]) if (at.ifw) return true;
        return false;
      }
    },
);
