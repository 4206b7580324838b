/** Maps that the phone app draws, and places. */
import type { MobileApp } from "../../../src/core/bridges";
import { el } from "../el";
import { mapService } from "../mapService";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

const [UNIT, ROW, CELL, PART] = ["\u001f", "\u001e", "\u001d", "\u001c"] as const;
const split = (text: string, ...marks: string[]): any => {
  const [mark, ...rest] = marks;
  return mark ? text.split(mark).map((part) => split(part, ...rest)) : text;
};

/** Name, longitude and latitude of each row, from the texts that the page sends. */
function readPlaces({ vp, gts }: any, es: string, data: string): [name: string, lon: number, lat: number][] {
  const [names] = split(es, UNIT, ROW, PART) as string[][][];
  const [headers] = split(data, UNIT, ROW, CELL) as string[][][];
  const forms = (gts?.row ?? []).flatMap(({ id, fs = [{}] }: any, title: number) =>
    fs.map((form: any) => ({ title, ids: [id, form.id] })),
  );
  const columnOf = (wanted: string) => forms.findIndex(({ ids }: any) => ids.includes(wanted));
  const columns = [0, columnOf(vp?.flong), columnOf(vp?.flat)];
  return headers!.flatMap((cells) => {
    const [name = "", ...place] = columns.map((at) => names![forms[at]?.title]?.[Number(cells[at])]);
    const [lon, lat] = place.map(Number) as [number, number];
    return Number.isFinite(lon) && Number.isFinite(lat) ? [[name, lon, lat]] : [];
  });
}

export function places(phone: Phone) {
  let view: HTMLElement | undefined;
  const hide = () => {
    view?.remove();
    view = undefined;
  };

  /** The map stays on its place while the page moves below it. */
  const follow = (shown: HTMLElement, id: string) => {
    if (view !== shown) return;
    Object.assign(shown.style, phone.placeOf(id));
    requestAnimationFrame(() => follow(shown, id));
  };

  return {
    useNativeMap: () => phone.settings.maps === "app",
    loadMap(model, es, data) {
      hide();
      const { mapId, gdProp, sessions } = JSON.parse(model);
      if (!sessions) throw new Error("The map can't ask the server for its pictures.");
      // The page goes on with its layout first.
      phone.later(() => {
        const place = phone.placeOf(mapId);
        if (!place) return;
        const { Map: ServiceMap, LatLng, LatLngBounds, Marker } = mapService.maps;
        view = el("div");
        Object.assign(view.style, { position: "absolute", pointerEvents: "auto", ...place });
        phone.screen.cover(view);
        const map = new ServiceMap(view);
        const found = readPlaces(gdProp, es, data);
        if (!found.length) return;
        const [lons, lats] = [found.map(([, lon]) => lon), found.map(([, , lat]) => lat)];
        const corner = (pick: typeof Math.min) => new LatLng(pick(...lats), pick(...lons));
        map.fitBounds(new LatLngBounds(corner(Math.min), corner(Math.max)));
        for (const [title, lon, lat] of found) new Marker({ title, position: new LatLng(lat, lon) }).setMap(map);
        follow(view, mapId);
      });
    },
    hideMapView: (code) => void (String(code) === "1" && hide()),
    showMapView: nothing,
    genMapPreview: nothing,
    scrollerUpdated: nothing,
    obscureNonMapView: nothing,
    navigateAway: hide,
    nudgeWidget: nothing,
    getGeoLocation: (answerTo) =>
      phone.later(() => phone.call(answerTo, { coords: { latitude: 52.5186, longitude: 13.4083 } })),
    findAddress: (_latitude, _longitude, answerTo, lookupId) =>
      phone.later(() => phone.call(answerTo, { status: "ZERO_RESULTS", results: [] }, null, lookupId)),
  } satisfies Partial<MobileApp>;
}
