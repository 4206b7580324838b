/** Turns the unit nodes of a document into widgets. What each unit type becomes stands in `unitClasses.ts`. */
import { type Class, type Props, scriptClass } from "../core/classes";
import { loader, requiresBundle, requiresCls } from "../core/loader";
import { desc } from "../core/locale/descriptors";
import { Obj } from "../core/Obj";
import { all } from "../core/registry";
import { walk, zorvquib } from "../core/root";
import { page } from "../host/page";
import { typeOf } from "../models/doc/tree";
import { EnumRWUnitType, SELECTOR_STYLES, type UnitDefinition, type UnitNode } from "../models/document";
import type { AnyDocModel } from "../models/ViewerDocModel";
import type { VisEntry } from "../vis/AndroidVisList";
import type { BuildConfig } from "../widgets/_HasBuilder";
import { BUTTON, type ClassMap, type ClassMapEntry, DATA_UNITS, findUnitClass } from "./unitClasses";

const { SELECTOR, TEXTFIELD, PANEL, QUIBVISUALIZATION, GRID, GRAPH, GRIDGRAPH } = EnumRWUnitType;

/** What a builder needs of the list of visualization styles. */
interface VisList {
  getVis(name: string): VisEntry | null;
  getVisClass(WidgetClass: any, defn: UnitDefinition): any;
  findVisName(className: string): string;
}

/** The visualization of the page that draws a unit of the server's, or the empty text. */
function getServerVisName({ data }: UnitNode, list?: VisList): string {
  const { vis, dz } = data as Props;
  if (!vis) return "";
  if (vis.vn && vis.ve && Number(vis.vm) === 51) return dz?.visProp?.fmt?.visStyle || vis.vn;
  return vis.we && vis.wcn ? (list?.findVisName(vis.wcn) ?? "") : "";
}

/** Abstract. */
@scriptClass("zorvquib.DocBuilder")
export class DocBuilder extends Obj {
  /** The document's view: its controller is that of every unit. */
  declare parent?: any;
  declare classMap: ClassMap;
  visList?: VisList;
  /** The units whose visualization the page doesn't have. */
  declare widgetNotFound: { key: string; name: string }[];
  private _selectorFactory?: any;

  newSection(_model: any, _node: UnitNode): any {
    this.throwAbstractMethodError("newSection");
  }
  getDefaultQuibVisModel(): Class {
    this.throwAbstractMethodError("getDefaultQuibVisModel");
  }
  getEditableXtab(): Class {
    this.throwAbstractMethodError("getEditableXtab");
  }
  getDefaultXtab(): Class {
    this.throwAbstractMethodError("getDefaultXtab");
  }
  newXtabModel(_props: Props): any {
    this.throwAbstractMethodError("newXtabModel");
  }
  createSelectorFactory(): any {
    this.throwAbstractMethodError("getSelectorFactory");
  }

  override init(props?: Props): void {
    this.widgetNotFound = [];
    super.init(props);
    this.classMap = this.createClassMap();
  }

  createClassMap(): ClassMap {
    return { ...DATA_UNITS };
  }

  /** The widgets of the nodes, in their order. A node whose type has no entry yields none. */
  build(nodes: UnitNode[], model: AnyDocModel, config: BuildConfig = {}): any[] {
    const built: any[] = [];
    for (const node of nodes) {
      // The map draws its layers.
      if (model.isMapLayerNode?.(node.k)) continue;
      const unit = this.buildUnit(node, model, config);
      if (!this.extractWidget(unit, node)) built.push(unit);
    }
    return built;
  }

  newRWUnitInstance(model: AnyDocModel, node: UnitNode, Unit: Class, extra?: Props): any {
    return new Unit({
      id: node.id,
      node,
      controller: this.parent?.controller,
      model,
      ...this.getSession(node),
      ...extra,
    });
  }

  /** A unit that is fetched anew goes on with what people have begun in the one before. */
  protected getSession({ id }: UnitNode): Props | undefined {
    const session = this.parent?.takeSession?.(id);
    return session && { session };
  }

  newSelector(model: AnyDocModel, node: UnitNode, entry: ClassMapEntry, config: BuildConfig): any {
    this._selectorFactory ??= this.addDisposable(this.createSelectorFactory());
    const selector = this._selectorFactory?.newDocSelector(model, node, entry, config);
    return selector && Object.assign(selector, { controller: this.parent?.controller }, this.getSession(node));
  }

  isPortlet(defn?: UnitDefinition): boolean {
    return (typeOf(defn) !== PANEL && defn?.["ttl"] !== undefined) || !!defn?.["qsm"];
  }

  /** Wraps a unit with a title or with buttons. */
  createPortlet(_type: number, _node: UnitNode, widget: any, _config?: BuildConfig): any {
    return widget;
  }

  /** Whether the widget is left out. */
  extractWidget(widget: any, _node: UnitNode): boolean {
    return !widget;
  }

  /** The visualization that draws a grid or a graph, or the empty text. */
  getQuibVisName(node: UnitNode): string {
    const type = typeOf(node.defn);
    return type === GRID || type === GRAPH || type === GRIDGRAPH ? getServerVisName(node, this.visList) : "";
  }

  getModelClassByVisName(name: string): any {
    const entry = this.visList?.getVis(name);
    return entry ? this.modelClassOf(entry) : undefined;
  }

  newQuibVisualization(model: AnyDocModel, node: UnitNode): any {
    const { data, defn = {} } = node;
    const name = String(data["visName"] ?? "").replace("ESRIMapVisualizationStyle", "GoogleMapVisualizationStyle");
    const entry = this.visList?.getVis(name) ?? (data["className"] ? { s: "", c: "", dc: data["className"] } : null);
    if (!entry) return this.newGridInstead(model, node, name);
    const Found = this.requireVisClass(entry);
    const VisModel = this.modelClassOf(entry);
    if (!Found || !VisModel) throw new Error("Missing visualization class.");
    const Vis = this.visList!.getVisClass(Found, defn);
    const controller = this.parent?.controller;
    const widget = new Vis({
      id: node.id,
      node,
      n: defn["title"],
      controller,
      gb: data["gbys"],
      ...this.getSession(node),
      ...data["extProps"],
    });
    const visModel = new VisModel({ xtab: widget, controller, docModel: model });
    widget.setModel(visModel);
    // Not through the widget, whose model may be that of the document.
    visModel.set("data", data);
    return widget;
  }

  /** A grid that is there already goes on with the new node. */
  newXtab(model: AnyDocModel, node: UnitNode): any {
    const live = all[node.id];
    if (live) {
      live.node = node;
      if (live.model) live.model.docModel = model;
      return live;
    }
    const grid = this.newRWUnitInstance(model, node, node.defn?.txi ? this.getEditableXtab() : this.getDefaultXtab());
    grid.model = this.newXtabModel({ xtab: grid, docModel: model, controller: grid.controller });
    return grid;
  }

  protected modelClassOf({ m }: VisEntry): any {
    return m ? walk(m, zorvquib) : this.getDefaultQuibVisModel();
  }

  /** The class that draws it inside a document; plug-ins have a bundle of their own. */
  protected requireVisClass({ c, dc, b, qxb, oivmb }: VisEntry): any {
    const name = `zorvquib.${dc || c}`;
    const app = page.zorvApp ?? {};
    const bundle = (app.isQX && qxb) || (app.isSollern && oivmb) || b;
    if (bundle && !loader.isLoaded(name)) {
      requiresBundle(bundle);
      requiresCls(name);
    }
    return walk(name);
  }

  private buildUnit(node: UnitNode, model: AnyDocModel, config: BuildConfig): any {
    const { defn, data } = node;
    // The answer was incomplete: the other units show without it.
    if (!defn) return undefined;
    const type = typeOf(defn);
    let entry = this.classMap[type === TEXTFIELD && defn["dpst"] ? BUTTON : type];
    const visName = data["visName"] || (data["vis"] && this.getQuibVisName(node));
    if (visName && type !== EnumRWUnitType.LAYOUT) {
      data["visName"] = visName;
      entry = DATA_UNITS[QUIBVISUALIZATION];
    }
    if ((visName || type === GRID) && defn["iifp"]) {
      entry = DATA_UNITS[SELECTOR];
      defn["style"] = SELECTOR_STYLES.VISUALIZATION;
      defn["include"] = defn["include"] !== false;
    }
    const unit = entry && this.newUnit(node, model, entry, config);
    if (!unit) return undefined;
    unit.k = node.k;
    unit.builder = this;
    unit.tooltip = data["tooltip"] || defn["tooltip"] || "";
    if (defn["iifp"]) unit.style = SELECTOR_STYLES.VISUALIZATION;
    if (!unit.defn) own(unit, defn);
    // A layout that is one visualization has a node of its own.
    unit.update?.(unit.node ?? node);
    return this.isPortlet(defn) ? this.createPortlet(type, node, unit, config) : unit;
  }

  private newUnit(node: UnitNode, model: AnyDocModel, entry: ClassMapEntry, config: BuildConfig): any {
    const make = entry.n && (this as Props)[`new${entry.n}`];
    if (make) return make.call(this, model, node, entry, config);
    const Unit = findUnitClass(entry);
    return Unit && this.newRWUnitInstance(model, node, Unit);
  }

  /** The user sees the numbers, and learns what is missing. */
  private newGridInstead(model: AnyDocModel, node: UnitNode, name: string): any {
    const { data } = node;
    if (this.widgetNotFound.some(({ key }) => key === data.k)) this.widgetNotFound = [];
    this.widgetNotFound.push({ key: data.k, name });
    const text =
      this.widgetNotFound.length > 1
        ? desc(14642, "The following custom visualization plug-ins are missing and will be displayed as grids: ##.")
        : desc(14643, "The following custom visualization plug-in is missing and will be displayed as a grid: ##.");
    this.later(() => {
      const names = this.widgetNotFound.map((one) => one.name).join(", ");
      zorvquib["alert"]?.(text.replace("##", () => names));
    });
    const grid = this.newXtab(model, node);
    grid.cssDefault = `${grid.cssDefault ?? ""} noVis`.trim();
    return grid;
  }
}

/** The definition ends with its widget, and begins anew with the next one that is built from the same node. */
function own(unit: any, defn: UnitDefinition): void {
  unit.defn = defn;
  if (!defn["destroy"]) return;
  defn["destroyed"] = false;
  unit.addDisposable(defn);
}
