import { beforeEach, expect, it, vi } from "vitest";
import { page } from "../../host/page";
import { AndroidMapModel } from "./AndroidMapModel";
import { flatten } from "./flatten";
import { NativeReportMap } from "./NativeMap";
import { PageReportMap } from "./PageMap";

const newData = (): any => ({
  gts: {
    row: [
      {
        id: "C",
        n: "City",
        fs: [{ id: "name" }],
        es: [{ n: "Berlin", id: "b" }, { n: "R&amp;D", id: "r" }, { n: "?" }],
      },
      { id: "P", n: "Place", fs: [{ id: "lon" }, { id: "lat" }], es: [{ n: "13.4" }, { n: "52.5" }, { n: "none" }] },
    ],
    col: [{ id: "M", n: "Metrics", es: [{ n: "Sales" }, { n: "Cost" }] }],
  },
  ghs: {
    rhs: {
      items: [
        [0, 0, 1],
        [1, 1, 0],
        [2, 2, 1],
      ].map((cells) => ({ items: cells.map((idx) => ({ idx })) })),
    },
  },
  gvs: {
    items: [{ items: [{ v: "$5", rv: "5", ti: 0, ty: 2 }, { v: "" }] }, { items: [{ v: "$10", rv: "10", ts: 4 }] }, {}],
  },
  th: [{ n: "#f00" }],
  vp: { flong: "lon", flat: "lat", mtp: "2", at: "1" },
});

/** Stands for the map service. */
function giveService() {
  const listeners = new Map<object, () => void>();
  class Shown {
    [member: string]: any;
    constructor(...args: any[]) {
      if (typeof args[0] === "object") Object.assign(this, args[0]);
      this.args = args;
    }
    setMap(map: unknown) {
      this.map = map;
    }
  }
  class ServiceMap extends Shown {
    zoom = 21;
    getZoom = () => this.zoom;
    setZoom = (zoom: number) => (this.zoom = zoom);
    fitBounds = vi.fn();
    setCenter = vi.fn();
  }
  class InfoWindow extends Shown {
    open = vi.fn();
    close = vi.fn();
  }
  const names = { MapTypeId: {}, ControlPosition: {}, MapTypeControlStyle: {} };
  const event = { addListener: (marker: object, _name: string, hear: () => void) => listeners.set(marker, hear) };
  const LatLngBounds = class extends Shown {
    getCenter = () => "center";
  };
  vi.stubGlobal("google", {
    maps: {
      ...names,
      Map: ServiceMap,
      LatLng: Shown,
      LatLngBounds,
      Marker: Shown,
      OverlayView: Shown,
      Size: Shown,
      InfoWindow,
      event,
    },
  });
  return (marker: object) => listeners.get(marker)!();
}

beforeEach(() => {
  vi.useFakeTimers();
  const getConfiguration = () => ({ getHostUrlByProject: () => "host" });
  page.zorvApp = { isTouchApp: () => true, getCurrentProjectId: () => "P1", getConfiguration } as any;
});

function show(MapClass: typeof NativeReportMap | typeof PageReportMap, data = newData()): any {
  const map: any = new MapClass({ width: 300, height: 200 });
  const model = new AndroidMapModel({ data });
  map.setModel(model);
  map.render();
  document.body.append(map.domNode);
  return map;
}

it("the phone app gets the rows as texts, and the thresholds with their types", () => {
  const data = newData();
  const { es, data: text, prop } = flatten(data);
  expect(es.split("\u001f").map((block) => block.split("\u001e").length)).toEqual([2, 1]);
  expect(text.split("\u001f")[1]!.split("\u001e")).toEqual([
    "$5\u001c5\u001c0\u001b\u001d\u001c0",
    "$10\u001c10\u001c\u001b4",
    "",
  ]);
  expect(prop.th[0].ty).toBe(2);
  const empty: any = { gts: { row: [] } };
  expect([flatten(empty), empty.eg]).toEqual([{ prop: {}, es: "", data: "" }, "no data returned"]);
});

it("the native map is shown while the page has it, and a picture takes its place", () => {
  const calls: unknown[][] = [];
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      calls.push([name, args.at(-1)]);
  (page as any).zorvMobileApp = { loadMap: note("load"), hideMapView: note("hide"), showMapView: note("show") };
  const map = show(NativeReportMap);
  map.switchToImage("", 0, 0);
  map.unrender();
  vi.advanceTimersByTime(1000);
  expect(calls).toEqual([
    ["load", ""],
    ["hide", 0],
    ["hide", "1"],
  ]);
});

it("the page's map shows a bubble for each place, and the values of the one that was tapped", () => {
  const click = giveService();
  const data = newData();
  // The second has twice as many.
  for (const [row, rv] of ["0,5", "1,0"].entries()) data.gvs.items[row].items[0].rv = rv;
  data.gts.row[1].es[0].n = "13,4";
  // A total is no place, and larger than any.
  data.ghs.rhs.items.push({ items: [{ idx: 3, cs: 3, etk: -1 }] });
  data.gvs.items.push({ items: [{ v: "$1000", rv: "1000" }] });
  const map = show(PageReportMap, data);
  const [first, second] = map.getMarkers(0);
  expect(map.getMarkers(0)).toHaveLength(2);
  expect([first.size, first.color, second.size, second.title]).toEqual([35, "#f00", 50, "R&D"]);
  expect(first.position.args).toEqual([52.5, 13.4]);
  vi.advanceTimersByTime(100);
  expect(map.googleMap.zoom).toBe(15);
  click(first);
  const opened = map.openedInfoWindow;
  expect([...opened.content.querySelectorAll("td")].map((td) => td.textContent)).toEqual([
    "Berlin",
    "Sales",
    "$5",
    "Cost",
    "",
  ]);
  click(second);
  expect(opened.close).toHaveBeenCalled();
  // Its own cross.
  click(map.openedInfoWindow);
  expect(map.openedInfoWindow).toBeNull();
  map._onselMetricIxChange({ value: 1, valueWas: 0 });
  expect([first.map, map.getMarkers(1)[0].map === map.googleMap]).toEqual([null, true]);
});

it("without the service, or without places, the map says so", () => {
  const map = show(PageReportMap);
  expect(map.errorMsg.text).toContain("Google Maps have not been configured");
  giveService();
  const data = newData();
  data.vp = {};
  expect(show(PageReportMap, data).errorMsg.domNode!.textContent).toContain("Not enough data to display map.");
});

it("pins are as large on a dense screen", async () => {
  giveService();
  const { documentElement } = document;
  documentElement.style.setProperty("--zoom", "3");
  const data = newData();
  const pin = `${location.origin}/simulator/pictures/pin.svg`;
  data.gvs.items[0].items[0] = { v: pin, ts: 4 };
  data.vp.mtp = "1";
  const [marker] = show(PageReportMap, data).getMarkers(0);
  marker.setIcon = vi.fn();
  expect(marker.icon).toBe(pin);
  await expect.poll(() => marker.setIcon.mock.calls).toEqual([[{ url: pin, scaledSize: { args: [72, 96] } }]]);
  documentElement.style.removeProperty("--zoom");
});
