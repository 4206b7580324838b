/** Maps that the phone app draws, and places. */
import type { MobileApp } from "../../../src/core/bridges";
import { el } from "../el";
import { mapService } from "../mapService";
import type { Phone } from "../Phone";
import { nothing } from "./nothing";

/**
 * Lays a map over the page and reports to the page's widget what happens on it. loadMap removes
 * the earlier view, then makes a new one in a delayed call, sets a marker for each place that it
 * reads from the page's texts, and starts a loop that keeps the view on the widget's place. The
 * methods share the current view and the widget's id; emptying view also ends the loop.
 */
const [UNIT, ROW, CELL, PART] = ["\u001f", "\u001e", "\u001d", "\u001c"] as const;
/** Pixels of the page, more than any has. */
const MOST = 10_000;
/**
 * Cuts by the first mark, then each part by the next, so the result is as deep as there are marks:
 * "a,b;c" cut by ";" and "," gives [["a","b"],["c"]].
 */
const split = (text: string, ...marks: string[]): any => {
  const [mark, ...rest] = marks;
  return mark ? text.split(mark).map((part) => split(part, ...rest)) : text;
};

/** Name, longitude, latitude and number of each row, from the texts that the page sends. */
function readPlaces({ vp, gts }: any, es: string, data: string): [string, number, number, number][] {
  const [names] = split(es, UNIT, ROW, PART) as string[][][];
  // A cell is an index into the texts of its form's title: a form of title 0 with the cell "3"
  // means names[0][3].
  const [headers] = split(data, UNIT, ROW, CELL) as string[][][];
  // Lists one entry for each form, in the order of the cells; a title without fs counts as one
  // form. A column can be wanted by the title's id or by the form's.
  const forms = (gts?.row ?? []).flatMap(({ id, fs = [{}] }: any, title: number) =>
    fs.map((form: any) => ({ title, ids: [id, form.id] })),
  );
  const columnOf = (wanted: string) => forms.findIndex(({ ids }: any) => ids.includes(wanted));
  const columns = [0, columnOf(vp?.flong), columnOf(vp?.flat)];
  return headers!.flatMap((cells, row) => {
    // A column that isn't found is -1 and has no text, which Number then turns into NaN.
    const [name = "", ...place] = columns.map((at) => names![forms[at]?.title]?.[Number(cells[at])]);
    const [lon, lat] = place.map(Number) as [number, number];
    // Rows without two finite numbers are left out, but row still counts them, because the page
    // gets this index back when a marker is clicked.
    return Number.isFinite(lon) && Number.isFinite(lat) ? [[name, lon, lat, row]] : [];
  });
}

/** What a map shows by now: the land, and a dot for each marker. */
function drawPicture(view: HTMLElement): string {
  const { left, top, width, height } = view.getBoundingClientRect();
  // Turns measures on the screen into the view's own pixels: a clientWidth of 400 that appears 200
  // wide gives 2.
  const scale = view.clientWidth / width;
  const dots = [...view.querySelectorAll("img")].map((marker) => {
    const box = marker.getBoundingClientRect();
    const [x, y] = [(box.left + box.width / 2 - left) * scale, (box.top + box.height / 2 - top) * scale];
    return `<circle cx="${x}" cy="${y}" r="5" fill="#c0392b"/>`;
  });
  const size = `width="${width * scale}" height="${height * scale}"`;
  // The path brings its transform along, so the land lies in the picture as it does on the map.
  const land = view.querySelector("path")!.outerHTML;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><rect ${size} fill="#cfe3ef"/>${land}${dots.join("")}</svg>`;
  // Without the encoding, the # of a colour would cut the address off.
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}

export function places(phone: Phone) {
  let view: HTMLElement | undefined;
  /** The widget's id. */
  let shownId = "";
  const hide = () => {
    view?.remove();
    view = undefined;
  };

  /** The map stays on its place while the page moves below it. */
  const follow = (shown: HTMLElement, id: string) => {
    // Ends the loop once the view has been removed or replaced.
    if (view !== shown) return;
    Object.assign(shown.style, phone.placeOf(id));
    requestAnimationFrame(() => follow(shown, id));
  };

  /** The page shows what belongs to a marker in the lower half of the map's place, until the map is touched. */
  const open = ({ style }: HTMLElement, id: string, row: number) => {
    const inPage = (method: string) => `zorvquib.all[${JSON.stringify(id)}]?.${method}?.`;
    // The part that is cut away takes no touches either, so they reach the page below it.
    style.clipPath = "inset(0 0 50%)";
    phone.call(inPage("handleMarkerSelection"), row, "v", MOST, MOST, 0);
    const close = () => {
      style.clipPath = "";
      phone.call(inPage("removeMarkerAnchor"));
    };
    // A press on another marker closes first and opens afterwards, since pointerdown comes before
    // click.
    view!.addEventListener("pointerdown", close, { once: true });
  };

  return {
    useNativeMap: () => phone.settings.maps === "app",
    loadMap(model, es, data) {
      hide();
      const { mapId, gdProp, sessions, infoWindow } = JSON.parse(model);
      if (!sessions) throw new Error("The map can't ask the server for its pictures.");
      // The page goes on with its layout first.
      phone.later(() => {
        const place = phone.placeOf(mapId);
        if (!place) return;
        const { Map: ServiceMap, LatLng, LatLngBounds, Marker, event } = mapService.maps;
        view = el("div");
        shownId = mapId;
        Object.assign(view.style, { position: "absolute", pointerEvents: "auto", ...place });
        phone.screen.cover(view);
        const map = new ServiceMap(view);
        const found = readPlaces(gdProp, es, data);
        if (!found.length) return;
        const [lons, lats] = [found.map(([, lon]) => lon), found.map(([, , lat]) => lat)];
        // Places at latitude 10, longitude 20 and latitude 30, longitude 5 give the corners 10, 5
        // and 30, 20.
        const corner = (pick: typeof Math.min) => new LatLng(pick(...lats), pick(...lons));
        map.fitBounds(new LatLngBounds(corner(Math.min), corner(Math.max)));
        for (const [title, lon, lat, row] of found) {
          const marker = new Marker({ title, position: new LatLng(lat, lon) });
          marker.setMap(map);
          if (!infoWindow.dft) event.addListener(marker, "click", () => open(view!, mapId, row));
        }
        follow(view, mapId);
      });
    },
    hideMapView(code) {
      // Code 1, as a number or a text, removes the map for good; with another code showMapView can
      // bring it back.
      if (String(code) === "1") hide();
      else if (view) view.style.visibility = "hidden";
    },
    showMapView() {
      if (view) view.style.visibility = "";
    },
    genMapPreview: () =>
      phone.later(() => {
        if (!view) return;
        // The page gets the size with its zoom: 300 pixels at a zoom of 1.5 become 450.
        const sides = [view.clientWidth, view.clientHeight].map((side) => Math.round(side * phone.size.zoom));
        phone.call(`zorvquib.all[${JSON.stringify(shownId)}]?.switchToImage?.`, drawPicture(view), ...sides);
      }),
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
