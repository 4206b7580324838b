/** Tells where the device is, and the address there. The phone app knows both; without it the page's services do. */
import { mobileApp } from "../../core/bridges";
import { publish, zorvquib } from "../../core/root";
import { page } from "../../host/page";

export interface AddressResult {
  formatted_address?: string;
  address_components?: { types: string[]; short_name: string }[];
}
interface PositionCallbacks {
  success?(latitude: number, longitude: number): void;
  failure?(error?: string): void;
}
interface AddressCallbacks {
  success?(results: AddressResult[]): void;
  failure?(results?: AddressResult[] | string, status?: string): void;
}
/** From the phone app or the page's own service, whose errors have none of these. */
interface Position {
  coords?: { latitude: number; longitude: number };
  err?: string;
}
interface Place {
  lat: number;
  lng: number;
}

/** Milliseconds that a position counts, and that one waits for it. */
const AGE = 10_000;
const PATIENCE = 10_000;
export const NO_PLACE = "Error in updating geo location information.";
const ENTRY = "zorvquib.GeoLocation";
/** By the code of the page's error. */
const ERRORS = new Map([
  [1, "Retrieve Geo Position: Permission to use location service has been denied "],
  [2, "Retrieve Geo Position: Position unavaiable "],
  [3, "Retrieve Geo Position: Timeout, please try it again "],
]);

/** States of the map service's script. */
const [ABSENT, LOADING, LOADED] = [0, 1, 2];
const service = (): any => (globalThis as any).google?.maps;

/** Every waiting caller gets the answer, also when one of them fails over it. */
function tellAll(waiting: PositionCallbacks[], tell: (one: PositionCallbacks) => void): void {
  for (const one of waiting) {
    try {
      tell(one);
    } catch (error) {
      console.error(error);
    }
  }
}

let lookups = 0;
const handlers = new Map<string, (record: { status: string; results?: AddressResult[] }) => void>();
/** Lookups that wait for the script. */
let deferred: { place: Place; callbacks: AddressCallbacks }[] = [];

export const GeoLocation = publish(ENTRY, {
  _callbacks: [] as PositionCallbacks[],
  _pending: false,
  _loadingStatus: ABSENT,

  /** Those who ask while a request is under way share its answer. */
  getCurrentLocation(callbacks: PositionCallbacks): void {
    GeoLocation._callbacks.push(callbacks);
    if (GeoLocation._pending) return;
    GeoLocation._pending = true;
    GeoLocation._getPos();
  },

  /** Those who have asked don't hear of the place any more. */
  stopWaiting(): void {
    GeoLocation._callbacks = [];
  },

  _getPos(): void {
    const app = mobileApp();
    const { geolocation } = navigator;
    if (app?.getGeoLocation) app.getGeoLocation(`${ENTRY}.updateLocation`);
    else if (geolocation) {
      const fail = ({ code }: { code: number }) => {
        if (ERRORS.has(code)) zorvquib.alert(ERRORS.get(code));
        GeoLocation.updateLocation({});
      };
      geolocation.getCurrentPosition(GeoLocation.updateLocation, fail, { maximumAge: AGE, timeout: PATIENCE });
    } else {
      zorvquib.alert("no available Geo Location service");
      GeoLocation.updateLocation({});
    }
  },

  /** Called with the answer, also by the phone app. */
  updateLocation({ coords, err }: Position = {}): void {
    const waiting = GeoLocation._callbacks;
    // What a caller asks while it is told belongs to a new request.
    GeoLocation._callbacks = [];
    GeoLocation._pending = false;
    if (coords) tellAll(waiting, ({ success }) => success?.(coords.latitude, coords.longitude));
    else tellAll(waiting, ({ failure }) => failure?.(NO_PLACE + (err ?? "")));
  },

  getCurrentAddress(callbacks: AddressCallbacks = {}): void {
    GeoLocation.getCurrentLocation({
      success: (lat, lng) => GeoLocation.findAddress({ lat, lng }, callbacks),
      failure: (error) => callbacks.failure?.(error),
    });
  },

  findAddress(place: Place, callbacks: AddressCallbacks = {}): void {
    if (mobileApp()?.useNativeMap?.()) GeoLocation.findAddressUsingNativeAPI(place, callbacks);
    else GeoLocation.findAddressUsingJsAPI(place, callbacks);
  },

  getUniqId: (): string => `fa${++lookups}`,

  findAddressUsingNativeAPI({ lat, lng }: Place, { success, failure }: AddressCallbacks): void {
    const id = GeoLocation.getUniqId();
    handlers.set(id, ({ status, results }) => {
      if (status === "OK") success?.(results ?? []);
      else failure?.(results, status);
    });
    mobileApp()!.findAddress?.(lat, lng, `${ENTRY}.findAddressCallback`, id);
  },

  /** Called by the phone app. */
  findAddressCallback(record: { status: string; results?: AddressResult[] }, _more: unknown, id: string): void {
    const handler = handlers.get(id);
    handlers.delete(id);
    handler?.(record);
  },

  findAddressUsingJsAPI(place: Place, callbacks: AddressCallbacks): void {
    if (service()?.Geocoder) GeoLocation._loadingStatus = LOADED;
    if (GeoLocation._loadingStatus !== LOADED) {
      deferred.push({ place, callbacks });
      if (GeoLocation._loadingStatus === ABSENT) GeoLocation._loadScript();
      return;
    }
    const { Geocoder, GeocoderStatus, LatLng } = service();
    const location = LatLng ? new LatLng(place.lat, place.lng) : place;
    new Geocoder().geocode({ location }, (results: AddressResult[] | undefined, status: string) => {
      if (status === (GeocoderStatus?.OK ?? "OK") && results?.[0]) callbacks.success?.(results);
      else callbacks.failure?.(results, status);
    });
  },

  /** The address of the script is the page's setting `mapServiceURL`. */
  _loadScript(): void {
    GeoLocation._loadingStatus = LOADING;
    const address: string | undefined = page.zorvConfig?.["mapServiceURL"];
    const fail = () => {
      // The next lookup tries again: the device may be online by then.
      GeoLocation._loadingStatus = ABSENT;
      for (const { callbacks } of takeDeferred()) callbacks.failure?.();
    };
    if (!address?.startsWith("https://")) {
      fail();
      return;
    }
    const script = document.createElement("script");
    script.src = `${address}?sensor=false&callback=${ENTRY}._loadScriptCallBack`;
    script.onerror = () => {
      script.remove();
      fail();
    };
    document.body.append(script);
  },

  /** Called by the map service's script. */
  _loadScriptCallBack(): void {
    GeoLocation._loadingStatus = LOADED;
    for (const { place, callbacks } of takeDeferred()) GeoLocation.findAddress(place, callbacks);
  },
});

function takeDeferred(): typeof deferred {
  const waiting = deferred;
  deferred = [];
  return waiting;
}
