/** What opens at the markers of a map in a document: a panel stack, or a layout of its own. */

import { mix, type Props, scriptClass } from "../../../core/classes";
import type { UnitNode } from "../../../models/document";
import type { AnyDocModel } from "../../../models/ViewerDocModel";
import { _HasBuilder } from "../../../widgets/_HasBuilder";
import { _HasLayout } from "../../../widgets/_HasLayout";
import { Container } from "../../../widgets/Container";
import { slot } from "../../../widgets/slot";
import { authoredPlace } from "../../DocInfoWindow";
import { MobileDocLayoutViewer } from "../../layouts/MobileDocLayoutViewer";

const markup = (name: string): string =>
  `<div class="zorvquib-${name}-wrapper"><div id="{@id}" class="zorvquib-${name} {@cssClass}"></div></div>`;

@scriptClass("zorvquib.maps.jsmap.AndroidDocMapInfoWindow")
export class PanelStackWindow extends mix(Container, _HasBuilder, _HasLayout) {
  declare model: AnyDocModel;
  /** Key and id of the panel stack. */
  psKey = "";
  psId = "";
  /** For the button that tablets show beside the title. */
  close?(): void;
  infoNode?: HTMLElement;
  override markupString = markup("DocInfoWindow");
  override markupSlots = {
    infoNode: slot(0),
    containerNode: slot(0),
  };

  override init(props?: Props): void {
    // It is small on phones too: the panel stack shows its title.
    this.buildConfig = { isAtMarker: true };
    super.init(props);
  }

  /** The panel stack alone, in the window's corner. The selection has brought it. */
  override getChildren(): UnitNode[] {
    const { model } = this;
    const node: UnitNode | undefined = model.getLayoutDataCache(model.getCurrentLayoutKey())?.[this.psId];
    if (!node?.defn) return [];
    authoredPlace(node.defn);
    Object.assign((node.defn.fmts ??= {}), { left: "1px", top: "1px" });
    return [node];
  }
}

@scriptClass("zorvquib.maps.androidmap.AndroidDocMapInfoWindow")
export class NativePanelStackWindow extends PanelStackWindow {
  override markupString = markup("androidmap-DocInfoWindow");
}

@scriptClass("zorvquib.maps.MapInfoWindowLayoutViewer")
export class MapInfoWindowLayoutViewer extends MobileDocLayoutViewer {
  override preBuildRendering(): boolean | void {
    this.visible = true;
    return super.preBuildRendering();
  }
}

@scriptClass("zorvquib.maps.MobileMapInfoWindowLayoutViewer")
export class MobileMapInfoWindowLayoutViewer extends MapInfoWindowLayoutViewer {
  override preBuildRendering(): boolean | void {
    this.setDimensions?.(this.height, this.width);
    return super.preBuildRendering();
  }
}
