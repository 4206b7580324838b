/** A map that the phone app draws above the page. The page keeps its place, with a picture of it while something moves. */

import { mobileApp } from "../../core/bridges";
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import { Vis } from "../../vis/Vis";
import { Image } from "../../widgets/Image";
import { slot } from "../../widgets/slot";
import { _IsMap } from "./_IsMap";
import { type FlatData, flatten } from "./flatten";

/** What the phone app does with its map. */
const HIDE = 0;
const SHOW = 0;
const REMOVE = "1";
/** Milliseconds until the picture of the map has settled, and until the map behind it may go. */
const SETTLE = 300;
const HIDE_DELAY = 100;
const INFO_WINDOW = "zorvMapInfoWindow";

/** The phone app's picture of the map. */
@scriptClass("zorvquib.maps.androidmap.Preview")
class Preview extends Image {
  firstLoad = false;
  override cssClass = "prv";
  override cssText = "position:absolute;left:0;top:0;";

  setOpacity(opacity: 0 | 1): void {
    if (this.imgNode) this.imgNode.style.opacity = `${opacity}`;
  }

  _onload(): void {
    if (!this.src) return;
    this.setOpacity(1);
    const settle = () => {
      this.parent.postImageProcessing(this.firstLoad);
      this.firstLoad = false;
    };
    this.later(settle, { after: SETTLE, name: "settle" });
  }
}

@scriptClass("zorvquib.maps.androidmap.AndroidMap")
export class NativeMap extends mix(Vis, _IsMap) {
  /** The phone app has the data. */
  mapRendered = false;
  firstScreen = true;
  dataMap?: FlatData;
  vp?: Record<string, any>;
  declare imgPreview: Preview;
  override markupString =
    `<div id="{@id}" class="zorvquib-Box {@cssClass}" style="{@cssText}" zorvAttach:touchstart></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override init(props?: Props): void {
    super.init(props);
    this.addChildren([configure(Preview, { alias: "imgPreview" })]);
  }

  override initFromVisProps(properties?: Record<string, any>): void {
    this.vp = properties;
  }

  _ongridDataChange(): void {
    this.dataMap = undefined;
  }

  override getModel(): any {
    return this.gridData;
  }

  // Rendering

  override postBuildRendering(): boolean | void {
    this.dispatchMapData();
    return super.postBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    if (this.imgPreview) this.imgPreview.src = "";
    if (this.mapRendered) this.removeMap();
    this.mapRendered = false;
    super.unrender(keepDom);
  }

  simplifyGridData(): FlatData {
    return (this.dataMap ??= flatten(this.gridData!));
  }

  getMapModel(): Record<string, any> {
    const { zorvApp } = page;
    const pid = projectOf(this);
    return {
      pid,
      sessions: zorvApp.serverProxy?.getSessions(),
      mapId: this.id,
      hasTarget: false,
      hostUrl: zorvApp.getConfiguration().getHostUrlByProject(pid),
    };
  }

  dispatchMapData(): void {
    const { prop: gdProp, es, data } = this.simplifyGridData();
    const model = { gdProp, infoWindow: { dft: true }, ...this.getMapModel() };
    mobileApp()?.loadMap(JSON.stringify(model), es, data, "");
    this.mapRendered = true;
  }

  removeMap(): void {
    mobileApp()?.hideMapView?.(REMOVE);
  }

  _ontouchstart(): void {
    if (this.mapRendered) mobileApp()?.showMapView?.(SHOW);
  }

  // Called by the phone app

  switchToImage(address: string, width: number, height: number): void {
    const { imgPreview: preview } = this;
    preview.firstLoad = this.firstScreen;
    this.firstScreen = false;
    if (!address || !preview.hasRendered) {
      mobileApp()?.hideMapView?.(HIDE);
      return;
    }
    if (address === preview.src) {
      preview.setOpacity(1);
      this.postImageProcessing(false);
      return;
    }
    preview.setOpacity(0);
    preview.set("cssClass", "zorvquib-Image-prv");
    Object.assign(preview.imgNode!, { width, height });
    preview.set("src", address);
  }

  hidePreview(): void {
    this.imgPreview.setOpacity(0);
  }

  showPreview(): void {
    this.imgPreview.setOpacity(1);
  }

  closeInfoWindow(): void {
    while (page.zorvApp.closeDialog() && all[INFO_WINDOW]);
  }

  handleMarkerSelection(): void {}

  postImageProcessing(isFirst: boolean): void {
    if (isFirst) this.controller?.takeScreenShot?.();
    // Of the last rendering it would hide the new map.
    const hide = () => mobileApp()?.hideMapView?.(HIDE);
    if (this.imgPreview.src) this.later(hide, { after: HIDE_DELAY, name: "hideMap" });
  }
}

@scriptClass("zorvquib.maps.androidmap.AndroidRptMap")
export class NativeReportMap extends NativeMap {
  override setModel(model: any): void {
    super.setModel(model);
    this.controller?.getPageByTree?.(false);
  }
}
