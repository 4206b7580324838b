/**
 * Stands for the outside map service of pages that draw their own maps: the land of the earth, which a finger moves, with
 * markers and one window of information. It has what the system asks of the service.
 */
import world from "../../node_modules/vega-datasets/data/world-110m.json";
import { pointsOf } from "../reports/topology";

/** Pixels of a degree at zoom 0. */
const DEGREE = 256 / 360;
/**
 * Whatever the buttons or fitBounds ask for, setZoom keeps the zoom within these two.
 */
const [LEAST, MOST] = [0, 18];
/** Pixels around what is moved into sight. */
const GAP = 8;
const CONTROL = "position:absolute;z-index:3;width:2.5rem;height:2.5rem;border:0;background:#fff;font-size:1.25rem";

type Handler = (event?: unknown) => void;
/**
 * Handlers by the object that they belong to. The weak keys let a marker that is no longer used go
 * together with its handlers.
 */
const handlers = new WeakMap<object, Record<string, Handler>>();

/**
 * Keeps the numbers as given, without wrapping or limiting them: a map dragged past longitude 180
 * goes on to 181.
 */
class LatLng {
  constructor(
    private latitude: number,
    private longitude: number,
  ) {}
  lat = () => this.latitude;
  lng = () => this.longitude;
}

/**
 * southWest has to hold the smaller numbers, because fitBounds subtracts them from those of
 * northEast.
 */
class LatLngBounds {
  constructor(
    readonly southWest: LatLng,
    readonly northEast: LatLng,
  ) {}
  getCenter(): LatLng {
    const { southWest: a, northEast: b } = this;
    return new LatLng((a.lat() + b.lat()) / 2, (a.lng() + b.lng()) / 2);
  }
}

class Size {
  constructor(
    readonly width: number,
    readonly height: number,
  ) {}
}

/**
 * Filled by the first map and used again by later ones, as the path doesn't depend on centre or
 * zoom.
 */
let land = "";
/** The land in degrees, north up. */
const landPath = () =>
  (land ||= (world.objects.land.arcs as number[][][])
    .flat()
    .map((ring) => `M${pointsOf(world as any, ring).map(([lon, lat]) => `${lon.toFixed(1)} ${(-lat).toFixed(1)}`)}z`)
    .join(""));

/**
 * Centre and zoom decide where everything is seen. Each change of them ends in draw, which moves
 * the land and lets the things in shown place themselves anew through pointOf. A degree has as
 * many pixels upwards as sideways.
 */
class ServiceMap {
  private center = new LatLng(0, 0);
  private zoom = 2;
  private readonly shown = new Set<{ draw(): void }>();
  /** Holds what stands on the map. */
  readonly pane: HTMLElement;

  constructor(private readonly node: HTMLElement) {
    // With touch-action none the browser leaves dragging to the pointer handlers below.
    node.style.cssText += ";position:relative;overflow:hidden;background:#cfe3ef;touch-action:none";
    node.innerHTML =
      `<svg style="position:absolute;overflow:visible"><path d="${landPath()}" fill="#f4f2ec" stroke="#b9b4a6" vector-effect="non-scaling-stroke"/></svg>` +
      `<div style="position:absolute;inset:0"></div><button type="button" aria-label="Zoom in" style="${CONTROL};right:0.5rem;bottom:3.125rem">+</button>` +
      `<button type="button" aria-label="Zoom out" style="${CONTROL};right:0.5rem;bottom:0.5rem">−</button>`;
    this.pane = node.children[1] as HTMLElement;
    // Relies on the order of the markup above: land, pane, then the two buttons as children 2 and
    // 3.
    [1, -1].forEach((step, at) => {
      (node.children[at + 2] as HTMLElement).onclick = () => this.setZoom(this.zoom + step);
    });
    this.pane.onpointerdown = ({ target, pointerId }) => {
      // What stands on the map hears clicks.
      if (target === this.pane) this.pane.setPointerCapture(pointerId);
    };
    // The centre moves against the finger, so that the land goes with it. At zoom 2, 28.4 pixels
    // to the right take about 10 degrees off the longitude.
    this.pane.onpointermove = ({ buttons, movementX, movementY }) => {
      if (!buttons) return;
      const { center, degree } = this;
      this.setCenter(new LatLng(center.lat() + movementY / degree, center.lng() - movementX / degree));
    };
  }

  /**
   * Doubles with each step of the zoom: about 0.71 pixels at 0 and 2.84 at 2.
   */
  private get degree(): number {
    return DEGREE * 2 ** this.zoom;
  }

  /** Moves until the whole element on the map can be seen. */
  reveal(element: HTMLElement): void {
    const [inner, outer] = [element.getBoundingClientRect(), this.node.getBoundingClientRect()];
    // Gives 0 when there is room at both ends. An element that begins 20 pixels before the edge
    // gives -28, and one that sticks out at both ends gets the sum.
    const beyond = (start: number, end: number) => Math.min(start - GAP, 0) + Math.max(end + GAP, 0);
    const x = beyond(inner.left - outer.left, inner.right - outer.right);
    const y = beyond(inner.top - outer.top, inner.bottom - outer.bottom);
    const { center, degree } = this;
    if (x || y) this.setCenter(new LatLng(center.lat() - y / degree, center.lng() + x / degree));
  }

  add(thing: { draw(): void }): void {
    this.shown.add(thing);
    thing.draw();
  }

  /**
   * Only ends the redrawing; taking the element away is left to onRemove.
   */
  remove(thing: { draw(): void }): void {
    this.shown.delete(thing);
  }

  /**
   * Counts from the top left corner of the node. Latitude is subtracted because it grows upwards
   * and pixels grow downwards. In a node 400 wide at zoom 2, a place 10 degrees east of the centre
   * gets x 228.4.
   */
  pointOf(place: LatLng): { x: number; y: number } {
    const { center, degree, node } = this;
    return {
      x: node.clientWidth / 2 + (place.lng() - center.lng()) * degree,
      y: node.clientHeight / 2 - (place.lat() - center.lat()) * degree,
    };
  }

  getCenter = () => this.center;
  getZoom = () => this.zoom;

  setCenter(center: LatLng): void {
    this.center = center;
    this.draw();
  }

  setZoom(zoom: number): void {
    this.zoom = Math.min(Math.max(zoom, LEAST), MOST);
    this.draw();
  }

  fitBounds(bounds: LatLngBounds): void {
    const { southWest: a, northEast: b } = bounds;
    // Tells how many times larger than at zoom 0 the degrees may be drawn, with 60 pixels left
    // free. The 1e-4 avoids a division by zero when there is a single place.
    const share = (room: number, degrees: number) => (room - 60) / Math.max(degrees, 1e-4) / DEGREE;
    const fits = Math.min(
      share(this.node.clientWidth, b.lng() - a.lng()),
      share(this.node.clientHeight, b.lat() - a.lat()),
    );
    // Set without drawing, as setZoom draws right afterwards.
    this.center = bounds.getCenter();
    // Rounding down keeps the bounds in sight: 380 pixels for 45 degrees fit 10 times, log2 gives
    // 3.32, and the zoom becomes 3. The 1 keeps the logarithm from going below 0.
    this.setZoom(Math.floor(Math.log2(Math.max(fits, 1))));
  }

  private draw(): void {
    const { x, y } = this.pointOf(new LatLng(0, 0));
    const path = this.node.querySelector("path")!;
    // The path is in degrees around 0, 0, so it is scaled first and then moved to where that point
    // lies.
    path.setAttribute("transform", `translate(${x},${y}) scale(${this.degree})`);
    for (const thing of this.shown) thing.draw();
  }
}

/** What stands on the map; subclasses bring their elements. */
class OverlayView {
  [member: string]: any;
  private onMap: ServiceMap | null = null;

  /**
   * Leaves the old map first, so that a thing is redrawn by one map at most. onMap must be set
   * before add, which draws at once and needs it. onRemove runs only when no new map follows.
   */
  setMap(map: ServiceMap | null): void {
    this.onMap?.remove(this as any);
    if (this.onMap && !map) this.onRemove?.();
    this.onMap = map;
    map?.add(this as any);
  }
  getPanes = () => ({ overlayMouseTarget: this.onMap!.pane });
  getProjection = () => ({ fromLatLngToDivPixel: (place: LatLng) => this.onMap!.pointOf(place) });
}

/** An element with its foot at a place. */
class Standing extends OverlayView {
  node?: HTMLElement;

  draw(): void {
    // The first draw makes the element, and later ones only move it.
    if (!this.node) this.getPanes().overlayMouseTarget.append((this.node = this.makeNode()));
    const { x, y } = this.getProjection().fromLatLngToDivPixel(this.position);
    // The second translate counts in the element's own size, so the middle of its lower edge meets
    // the point however large it is.
    this.node!.style.transform = `translate(${x}px,${y}px) translate(-50%,-100%)`;
  }

  onRemove(): void {
    this.node?.remove();
    // Emptied so that the next draw makes a new element.
    this.node = undefined;
  }
}

class Marker extends Standing {
  icon: string | { url: string; scaledSize?: Size } = "/pictures/pin.svg";

  constructor(options: object) {
    super();
    // Runs after the default of icon is set, so an icon among the options wins.
    Object.assign(this, options);
  }

  getPosition = () => this.position;

  /** A picture is as large as its file says, unless a size is given. */
  setIcon(icon: Marker["icon"]): void {
    this.icon = icon;
    // Before the first draw there is no element yet; makeNode then shows the stored icon.
    if (this.node) this.showIcon(this.node as HTMLImageElement);
  }

  private showIcon(pin: HTMLImageElement): void {
    const { url, scaledSize } = typeof this.icon === "string" ? { url: this.icon, scaledSize: undefined } : this.icon;
    pin.src = url;
    Object.assign(pin.style, { width: `${scaledSize?.width}px`, height: `${scaledSize?.height}px` });
  }

  makeNode(): HTMLElement {
    const pin = document.createElement("img");
    pin.title = this.title;
    pin.style.cssText = "position:absolute;max-width:none;cursor:pointer";
    this.showIcon(pin);
    pin.onclick = () => event.trigger(this, "click");
    return pin;
  }
}

class InfoWindow extends Standing {
  constructor(private readonly options: { content: HTMLElement }) {
    super();
  }

  makeNode(): HTMLElement {
    const window = document.createElement("div");
    window.style.cssText =
      "position:absolute;z-index:2;padding:0.5rem;border-radius:0.375rem;background:#fff;color:#222;box-shadow:0 0.0625rem 0.375rem #0006";
    const cross = document.createElement("button");
    Object.assign(cross, { textContent: "×", title: "Close" });
    cross.style.cssText = `${CONTROL};top:0;right:0;background:none`;
    cross.onclick = () => {
      // The window is gone before the handler hears of it, so a handler that opens it again isn't
      // undone.
      this.setMap(null);
      event.trigger(this, "closeclick");
    };
    window.append(this.options.content, cross);
    return window;
  }

  open(map: ServiceMap, marker: { getPosition(): LatLng }): void {
    // The position has to be there before setMap draws, and reveal needs the element that this
    // drawing makes.
    this.position = marker.getPosition();
    this.setMap(map);
    map.reveal(this.node!);
  }

  /**
   * Triggers no closeclick, unlike the cross.
   */
  close(): void {
    this.setMap(null);
  }
}

const event = {
  addListener(thing: object, name: string, handler: Handler): void {
    // Keeps one handler for each name: a second "click" replaces the first, while other names
    // stay.
    handlers.set(thing, { ...handlers.get(thing), [name]: handler });
  },
  addDomListener: (node: HTMLElement, name: string, handler: Handler) => node.addEventListener(name, handler),
  trigger: (thing: object, name: string) => handlers.get(thing)?.[name]?.(),
};

const MapTypeId = { ROADMAP: "roadmap", SATELLITE: "satellite", HYBRID: "hybrid", TERRAIN: "terrain" };

/**
 * Offers the classes under the names that callers use, so ServiceMap appears as Map. The empty
 * objects can be read from, but each constant in them is undefined.
 */
export const mapService = {
  maps: {
    ...{ Map: ServiceMap, LatLng, LatLngBounds, Size, Marker, OverlayView, InfoWindow, event },
    ...{ MapTypeId, ControlPosition: {}, MapTypeControlStyle: {}, NavigationControlStyle: {}, ZoomControlStyle: {} },
  },
};
