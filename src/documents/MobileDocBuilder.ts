/** The document builder of the app: its units are made for a finger. */
import { type Class, DynamicClassFactory, mix, type Props, scriptClass } from "../core/classes";
import { publish, walk, zorvquib } from "../core/root";
import { page } from "../host/page";
import { EnumRWUnitType, type LayoutDefinition, type UnitNode } from "../models/document";
import type { AnyDocModel } from "../models/ViewerDocModel";
import { ViewerDocVisModel } from "../models/xtab/ViewerDocVisModel";
import { AndroidVisList, type VisEntry } from "../vis/AndroidVisList";
import { Vis } from "../vis/Vis";
import { _IsTouchLink } from "../widgets/mixins/_IsTouchLink";
import { _IsCorvantDocBuilder } from "./_IsCorvantDocBuilder";
import { DocBuilder } from "./DocBuilder";
import { DocInfoWindow } from "./DocInfoWindow";
import { DocXtab } from "./DocXtab";
import type { DocLayoutViewer } from "./layouts/DocLayoutViewer";
import { MobileDocLayoutViewer } from "./layouts/MobileDocLayoutViewer";
import "./panels/mobilePanels";
import { CANVAS_GRAPH, type ClassMap, MOBILE_UNITS } from "./unitClasses";
import { _HasDrillLinks } from "./units/links/_HasDrillLinks";
import "./units/mobileUnits";

const EDITABLE_XTAB = "zorvquib.EditableXtab";

@scriptClass("zorvquib.MobileDocBuilder")
export class MobileDocBuilder extends mix(DocBuilder, _IsCorvantDocBuilder) {
  override visList = AndroidVisList;

  override createClassMap(): ClassMap {
    const map = { ...super.createClassMap(), ...MOBILE_UNITS };
    const app = page.zorvApp;
    if (app?.onMobileDevice?.() && app.useBinaryFormat) map[EnumRWUnitType.GRAPH] = CANVAS_GRAPH;
    return map;
  }

  override createSelectorFactory(): any {
    const Factory = walk("zorvquib.android.DocSelectorViewFactory");
    return Factory && new Factory();
  }

  override getDefaultQuibVisModel(): Class {
    return ViewerDocVisModel;
  }

  override getDefaultXtab(): Class {
    return DocXtab;
  }

  override getEditableXtab(): Class {
    const held = walk(EDITABLE_XTAB);
    if (held) return held;
    const mixins = ["_CanSupportTransaction", "_IsEditableXtab"].map((name) => walk(name, zorvquib));
    return publish(EDITABLE_XTAB, DynamicClassFactory.newComponent(DocXtab, mixins));
  }

  override getLinkDrillMixins(): any[] {
    return [_IsTouchLink, _HasDrillLinks];
  }

  /** A layout that a map shows at one of its markers has a viewer of the maps. */
  override getLayoutViewerClass({ defn }: UnitNode): Class<DocLayoutViewer> {
    if (!defn?.["iw"]) return MobileDocLayoutViewer;
    const prefix = page.zorvApp?.onMobileDevice?.() ? "Mobile" : "";
    return walk(`zorvquib.maps.${prefix}MapInfoWindowLayoutViewer`) ?? MobileDocLayoutViewer;
  }

  newInfoWindow(props: Props): DocInfoWindow {
    return new DocInfoWindow(props);
  }

  newHTMLContainer(model: AnyDocModel, node: UnitNode): any {
    const isPage = Number(node.defn?.["ht"]) === 0;
    const Unit = walk(isPage ? "zorvquib.MobileDocHTMLContainer" : "zorvquib.android.HTMLContainer");
    return Unit && new Unit({ id: node.id, node, model });
  }

  /** A layout may be one visualization that fills the screen. */
  override newLayout(model: AnyDocModel, node: UnitNode): any {
    const { visName } = node.defn as LayoutDefinition;
    const entry = visName && AndroidVisList.getVis(visName);
    const shown = entry && nodeToShow(model, node);
    if (!shown || !(shown.data["gts"] || shown.data["series"])) return super.newLayout(model, node);
    return this.newFullScreenVis(model, shown, entry);
  }

  private newFullScreenVis(model: AnyDocModel, node: UnitNode, entry: VisEntry): any {
    const controller = this.parent?.controller;
    const { data, defn, id } = node;
    // A map that fills the screen is a class of its own.
    const name = (entry.dc || entry.c).replace(/^.*AndroidDocMap$/, "maps.AndroidDocLayoutMap");
    const Widget = this.requireVisClass({ ...entry, dc: name });
    const VisModel = this.modelClassOf(entry);
    if (!Widget || !VisModel) throw new Error("Missing visualization class.");
    let widget: any;
    let visModel: any;
    try {
      widget = new Widget({
        id,
        node,
        n: defn?.["title"] ?? defn?.n,
        controller,
        gb: data["gbys"],
        isFullScreenWidget: true,
        ...this.getSession(node),
      });
      visModel = new VisModel({ xtab: widget, controller, docModel: model });
      widget.setModel(visModel);
      return widget;
    } catch (error) {
      widget?.destroy();
      visModel?.destroy();
      throw error;
    }
  }
}

/**
 * The layout's node with the data of the grid that the visualization shows. It is a copy: the model's own node must go on
 * leading to the grid. The widget has the grid's id, by which updates of the grid find it.
 */
function nodeToShow(model: AnyDocModel, node: UnitNode): UnitNode {
  const { visGK, vp } = node.defn as LayoutDefinition;
  const grid: UnitNode | undefined = visGK && Vis.getVisGrid(model, node, visGK);
  if (!grid) return { ...node, data: { ...node.data } };
  const data: UnitNode["data"] = { ...grid.data, layoutModel: model, layoutNode: node, gbys: node.data["gbys"] };
  if (vp && Object.keys(vp).length) data["vp"] = { ...data["vp"], ...vp };
  return { ...node, id: grid.id, data };
}
