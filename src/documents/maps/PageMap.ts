/** A map in the page, drawn by an outside map service, whose script the page has when it is configured. */
import { rawValue } from "../../charts/values";
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { _ImageHelper } from "../../models/service/_ImageHelper";
import { MobileDropDownList } from "../../ui/pulldowns/MobileDropDownList";
import { Vis } from "../../vis/Vis";
import { Label } from "../../widgets/Label";
import { namedSlots } from "../../widgets/namedSlots";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { _IsMap } from "./_IsMap";
import { thresholdOf } from "./flatten";
import { boundsOf, findPlaces, findTotals, hasPlaces, type Place } from "./places";

/** The map service; its objects are its own. */
const service = (): any => (globalThis as any).google?.maps;

const TYPES = ["ROADMAP", "SATELLITE", "HYBRID", "TERRAIN"] as const;
/** What the choice of a metric takes from the map. */
const SELECTOR_HEIGHT = "2.5rem";
/** Pixels of the smallest and, by default, the largest bubble. */
const [LEAST, MOST] = [20, 50];
/** Where a map without places looks. */
const NOWHERE = { latitude: 38.893444, longitude: 77.221648 };
/** Milliseconds between two looks at the zoom, and until one gives up; the bounds of a useful zoom. */
const [POLL, GIVE_UP] = [30, 300];
const [FAR, NEAR, CLOSE] = [2, 20, 15];
/** A threshold's picture, and its colour. */
const [PICTURE, COLOR] = [4, 2];

/** Address → the picture, once it is there. */
const pictures = new Map<string, Promise<HTMLImageElement>>();

function load(address: string): Promise<HTMLImageElement> {
  let loaded = pictures.get(address);
  if (!loaded) {
    const picture = new Image();
    picture.src = address;
    pictures.set(address, (loaded = picture.decode().then(() => picture)));
    // There may be no network at this time.
    loaded.catch(() => pictures.delete(address));
  }
  return loaded;
}

/** A round element on the map. The class can only be made once the service is there. */
function newBubbleClass(): any {
  const { OverlayView, event } = service();
  return class Bubble extends OverlayView {
    [member: string]: any;
    constructor(options: object) {
      super();
      Object.assign(this, options);
    }

    getPosition(): unknown {
      return this.position;
    }

    draw(): void {
      if (!this.node) {
        const { size, color, title } = this;
        this.node = document.createElement("div");
        this.node.className = "androidMap-bubble";
        this.node.title = title;
        this.node.style.cssText = `--size:${size}px;background:${color}`;
        event.addDomListener(this.node, "click", () => event.trigger(this, "click"));
        this.getPanes().overlayMouseTarget.append(this.node);
      }
      const point = this.getProjection().fromLatLngToDivPixel(this.position);
      if (!point) return;
      this.node.style.left = `${point.x}px`;
      this.node.style.top = `${point.y}px`;
    }

    onRemove(): void {
      this.remove();
    }

    remove(): void {
      this.node?.remove();
      this.node = undefined;
    }
  };
}

const markupString =
  `<div id="{@id}" class="zorvquib-Box {@cssClass}" style="{@cssText}"><div data-slot="msg"></div>` +
  `<div data-slot="metricSelector" class="androidMap-metricSelector"><div class="androidMap-toggleHeader"></div></div>` +
  `<div data-slot="map" class="zorv-googleMap quib-theme-light" id="map_canvas_{@id}"></div></div>`;

@scriptClass("zorvquib.maps.jsmap.AndroidMap")
export class PageMap extends mix(Vis, _IsMap, _TouchGestures, _ImageHelper) {
  noMapsMsg = "";
  selMetricIx = 0;
  /** Metric → its markers, and its largest value. */
  declare markerArr: Record<number, any[]>;
  declare bubblesMaxInfo: Record<number, number>;
  googleMap: any = null;
  minBubbleSize = LEAST;
  maxBubbleSize = MOST;
  mapBounds: any = null;
  openedInfoWindow: any = null;
  mapType = 0;
  usePt = false;
  markerType?: string;
  attrThresholds = false;
  flong?: string;
  flat?: string;
  fpt?: string;
  mstyl?: string;
  private Bubble?: any;
  declare msg: HTMLElement;
  declare metricSelector: HTMLElement;
  declare map: HTMLElement;
  declare metricSel: MobileDropDownList;
  declare errorMsg: Label;
  override markupString = markupString;
  override markupSlots = namedSlots(markupString);
  override init(props?: Props): void {
    this.markerArr = {};
    this.bubblesMaxInfo = {};
    super.init(props);
    this.noMapsMsg ||= desc(
      8954,
      "Google Maps have not been configured for this device. Please check with your mobile administrator to enable Google Maps in the mobile configuration.",
    );
    const map = this;
    this.addChildren([
      configure(MobileDropDownList, {
        alias: "metricSel",
        slot: "metricSelector",
        options: [],
        visible: false,
        postidxChange(event: any) {
          map._onselMetricIxChange(event);
          this.set("value", this.options[this.idx]?.v);
        },
      }),
      configure(Label, { alias: "errorMsg", slot: "msg", cssClass: "androidMap-errorMsg" }),
    ]);
  }

  override initFromVisProps(properties?: Record<string, any>): void {
    if (!properties) return;
    const { dv, gr, mtp, at, flong, flat, fpt, mstyl, mbs } = properties;
    if (dv !== undefined) this.mapType = Number.parseInt(dv, 10);
    this.maxBubbleSize = Number.parseInt(mbs, 10) || MOST;
    Object.assign(this, { usePt: gr === "1", markerType: mtp, attrThresholds: at === "1", flong, flat, fpt, mstyl });
  }

  // Rendering

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    const { gridData } = this;
    const hasNowhere = gridData && !hasPlaces(gridData, this);
    const obstacle =
      gridData?.eg ||
      (service() ? "" : this.noMapsMsg) ||
      (hasNowhere ? desc(8395, "Not enough data to display map.") : "");
    this.showErrorMsg(!!obstacle, obstacle);
    if (obstacle) return result;
    this.metricSel.idx = 0;
    this.metricSel.options = [{ v: "-1", n: "" }];
    this.selMetricIx = 0;
    if (!page.zorvApp?.isInfoWindow) {
      this.markerArr = {};
      this.bubblesMaxInfo = {};
    }
    this.Bubble = newBubbleClass();
    if (!gridData) return result;
    const hasChoice = this.buildMetricSelector();
    this.metricSel.set("visible", hasChoice);
    this.metricSelector.style.height = SELECTOR_HEIGHT;
    this.metricSelector.style.display = hasChoice ? "" : "none";
    this.map.style.height = hasChoice ? `calc(${this.getHeight()}px - ${SELECTOR_HEIGHT})` : `${this.getHeight()}px`;
    this.map.style.width = `${this.getWidth() - 1}px`;
    this.initMap();
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.closeInfoWindow();
    this.googleMap = null;
    super.unrender(keepDom);
  }

  showErrorMsg(isShown: boolean, text = ""): void {
    this.errorMsg.set("text", text);
    this.msg.style.display = isShown ? "" : "none";
    this.metricSelector.style.display = this.map.style.display = isShown ? "none" : "";
  }

  private get metrics(): any[] {
    return this.gridData?.gts?.col?.[0]?.es ?? [];
  }

  buildMetricSelector(): boolean {
    const { metrics } = this;
    if (metrics.length < 2) return false;
    this.metricSel.set(
      "options",
      metrics.map(({ n, id }, v) => ({ n: string.decodeHtmlString(n), v, id })),
    );
    this.metricSel.set("value", 0);
    return true;
  }

  initMap(): void {
    const { Map: ServiceMap, MapTypeId, ControlPosition, MapTypeControlStyle, ...styles } = service();
    const { NavigationControlStyle, ZoomControlStyle } = styles;
    this.googleMap = new ServiceMap(this.map, {
      mapTypeControl: true,
      mapTypeControlOptions: { position: ControlPosition.TOP_LEFT, style: MapTypeControlStyle.HORIZONTAL_BAR },
      streetViewControl: false,
      mapTypeId: MapTypeId[TYPES[this.mapType] ?? TYPES[0]],
      navigationControl: true,
      navigationControlOptions: {
        position: ControlPosition.RIGHT_BOTTOM,
        style: NavigationControlStyle?.ANDROID,
      },
      zoomControlOptions: { style: ZoomControlStyle?.LARGE },
      tilt: 0,
    });
    const markers = this.getMarkers(this.selMetricIx);
    if (markers.length) {
      this.googleMap.fitBounds(this.mapBounds);
      this.googleMap.setCenter(this.mapBounds.getCenter());
    } else this.googleMap.setCenter(this.positionOf(NOWHERE));
    this.correctZoom(0);
  }

  /** A single place is shown from too near, and many from too far. The map knows its zoom a little later. */
  private correctZoom(waited: number): void {
    const check = () => {
      const map = this.googleMap;
      const zoom: number | undefined = map?.getZoom();
      if (!map) return;
      if (zoom === undefined && waited + POLL <= GIVE_UP) this.correctZoom(waited + POLL);
      else if (zoom === undefined || zoom < FAR) map.setZoom(FAR);
      else if (zoom > NEAR) map.setZoom(CLOSE);
    };
    this.later(check, { after: POLL, name: "correctZoom" });
  }

  private positionOf({ latitude, longitude }: Pick<Place, "latitude" | "longitude">): unknown {
    return new (service().LatLng)(latitude, longitude);
  }

  // Markers

  getMarkers(metric: number): any[] {
    return (this.markerArr[metric] ??= this.makeMarkers(metric));
  }

  private makeMarkers(metric: number): any[] {
    const { LatLngBounds, event } = service();
    const { places, attribute } = findPlaces(this.gridData!, this);
    const { south, west, north, east } = boundsOf(places);
    const corner = (latitude: number, longitude: number) => this.positionOf({ latitude, longitude });
    this.mapBounds = new LatLngBounds(corner(south, west), corner(north, east));
    return places.map((place) => {
      const marker = this.markerType === "2" ? this.getMetricBubble(place, metric) : this.newIcon(place, metric);
      marker.eid = place.elementId;
      marker.attrid = attribute;
      marker.setMap(this.googleMap);
      event.addListener(marker, "click", () => this.handleMarkerClick(this.googleMap, marker));
      return marker;
    });
  }

  private cellOf(row: number, metric: number): any {
    return this.gridData?.gvs?.items?.[row]?.items?.[metric];
  }

  private newIcon(place: Place, metric: number): any {
    const cell = this.cellOf(place.row, metric);
    const isPicture = this.attrThresholds && Number(cell?.ts) === PICTURE;
    const icon = isPicture ? this.getImage(cell.v) : `../${this.mstyl}`;
    const marker = new (service().Marker)({
      position: this.positionOf(place),
      title: place.name,
      _ix: place.row,
      icon,
      zIndex: place.row,
    });
    load(icon).then(
      (picture) => this.enlarge(marker, picture),
      () => undefined,
    );
    return marker;
  }

  /** The service shows a picture dot by dot, on a dense screen too small for a finger. */
  private enlarge(marker: any, { src: url, naturalWidth, naturalHeight }: HTMLImageElement): void {
    if (!this.hasRendered) return;
    const zoom = Number.parseFloat(getComputedStyle(this.map).getPropertyValue("--zoom")) || plainPixel();
    if (zoom !== 1)
      marker.setIcon({ url, scaledSize: new (service().Size)(naturalWidth * zoom, naturalHeight * zoom) });
  }

  getMetricBubble(place: Place, metric: number): any {
    const cell = this.cellOf(place.row, metric);
    // The scale may be 0, and values less than it.
    const ratio = (rawValue(cell) || 0) / this.scaleOf(metric);
    const share = Number.isFinite(ratio) ? Math.min(Math.max(ratio, 0), 1) : 0;
    return new this.Bubble({
      title: place.name,
      position: this.positionOf(place),
      size: this.minBubbleSize + Math.round(share * Math.abs(this.maxBubbleSize - this.minBubbleSize)),
      _ix: place.row,
      color: (this.attrThresholds && this.thresholdColor(cell, metric)) || "red",
    });
  }

  private scaleOf(metric: number): number {
    const known = this.bubblesMaxInfo[metric];
    if (known) return known;
    const isTotal = findTotals(this.gridData!, this);
    const rows: any[] = (this.gridData?.gvs?.items ?? []).filter((_: unknown, row: number) => !isTotal(row));
    const values: number[] = rows.map(({ items }) => rawValue(items?.[metric]) || 0);
    return (this.bubblesMaxInfo[metric] = values.reduce((most, value) => (most ? Math.max(most, value) : value), 0));
  }

  private thresholdColor(cell: any, metric: number): string | undefined {
    if (!cell?.ty) return undefined;
    return Number(cell.ty) === COLOR ? thresholdOf(this.gridData?.th, metric, cell)?.n : "#FFF";
  }

  _onselMetricIxChange({ value, valueWas }: { value: number; valueWas: number }): void {
    if (!this.googleMap) return;
    this.closeInfoWindow();
    const [shown, hidden] = [this.getMarkers(value), this.getMarkers(valueWas)];
    this.selMetricIx = value;
    for (const marker of hidden) marker.setMap(null);
    for (const marker of shown) marker.setMap(this.googleMap);
  }

  // Information windows

  closeInfoWindow(): void {
    this.openedInfoWindow?.close();
    this.openedInfoWindow = null;
  }

  handleMarkerClick(map: any, marker: any): void {
    this.closeInfoWindow();
    this.openInfoWindow(map, marker);
    this.postHandleMarkerClick(map, marker);
  }

  postHandleMarkerClick(_map: any, _marker: any): void {}

  openInfoWindow(map: any, marker: any): void {
    this.openedInfoWindow = this.getInfoWindow(map, marker) ?? null;
    this.openedInfoWindow?.open(map, marker);
  }

  getInfoWindow(_map: any, marker: any): any {
    return this.getDefaultInfoWindow(marker);
  }

  /** The row's values below its name. */
  getDefaultInfoWindow(marker: any): any {
    const content = document.createElement("div");
    content.className = "androidMap-infoWindow";
    const table = content.appendChild(document.createElement("table"));
    const title = table.insertRow().insertCell();
    title.colSpan = 2;
    title.className = "androidMap-infoWindowTitle";
    title.textContent = marker.title;
    this.metrics.forEach(({ n }, metric) => {
      const cell = this.cellOf(marker._ix, metric) ?? {};
      const row = table.insertRow();
      const name = row.insertCell();
      name.className = "androidMap-infoWindowText";
      name.textContent = string.decodeHtmlString(n);
      const value = row.insertCell();
      const text = string.decodeHtmlString(`${cell.v ?? ""}`);
      if (Number(cell.ts) === PICTURE) {
        const picture = document.createElement("img");
        picture.src = text.startsWith("http") ? text : `../${text}`;
        value.append(picture);
        return;
      }
      value.textContent = text;
      value.style.background = "#fff";
      value.style.color = (this.attrThresholds && thresholdOf(this.gridData?.th, metric, cell)?.n) || "#000";
    });
    return this.newServiceWindow(content);
  }

  newServiceWindow(content: HTMLElement): any {
    const { InfoWindow, event } = service();
    const infoWindow = new InfoWindow({ content });
    // People have closed it by the cross that the service gives it.
    event.addListener(infoWindow, "closeclick", () => this.closeInfoWindow());
    return infoWindow;
  }

  /** The map service follows the fingers itself. */
  override touchBegin(touch: Touch): boolean {
    touch.stop?.();
    return false;
  }
}

@scriptClass("zorvquib.maps.jsmap.AndroidRptMap")
export class PageReportMap extends PageMap {
  override setModel(model: any): void {
    super.setModel(model);
    this.controller?.getPageByTree?.(false);
  }
}
