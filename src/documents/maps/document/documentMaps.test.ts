import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Obj } from "../../../core/Obj";
import { all } from "../../../core/registry";
import { page } from "../../../host/page";
import { Box } from "../../../widgets/boxes";
import type { Container } from "../../../widgets/Container";
import { touchManager } from "../../../widgets/touch/touchManager";
import { DocInfoWindow } from "../../DocInfoWindow";
import { AndroidMapModel } from "../AndroidMapModel";
import { NativeDocMap, zoomFor } from "./NativeDocMap";
import { PageDocMap } from "./PageDocMap";

const SEPARATOR = "\u001E";
const newData = (vp: object = {}): any => ({
  gts: {
    row: [
      {
        id: "C",
        n: "City",
        es: [
          { id: "hB", n: "Berlin" },
          { id: "hR", n: "Rome" },
        ],
        sc: newControl(),
      },
    ],
    col: [{ id: "M", n: "Metrics", es: [{ n: "Sales" }] }],
  },
  ghs: { rhs: { items: [{ items: [{ idx: 1 }] }, { items: [{ idx: 0 }] }] } },
  gvs: { items: [{ items: [{ v: "5", rv: "5" }] }, { items: [{ v: "7", rv: "7" }] }] },
  vp,
});
const newControl = () => ({ ck: "CK", ckey: "W9", tks: `W1${SEPARATOR}W2`, cgb: "G" });

const host = {
  loadMap: vi.fn(),
  hideMapView: vi.fn(),
  showMapView: vi.fn(),
  scrollerUpdated: vi.fn(),
  obscureNonMapView() {},
  forceRepaint() {},
};
let before: unknown;
beforeEach(() => {
  before = page.zorvApp;
  vi.clearAllMocks();
  vi.stubGlobal("zorvMobileApp", host);
  page.zorvApp = {
    getCurrentProjectId: () => "P",
    getConfiguration: () => ({ getHostUrlByProject: () => "https://host" }),
    getScreenDimensions: () => ({ w: 800, h: 600 }),
    closeDialog: vi.fn(),
  };
});
afterEach(() => {
  page.zorvApp = before;
  vi.unstubAllGlobals();
});

function newDocument() {
  const submit = vi.fn();
  const events = new Obj();
  const document_ = {
    ...{ id: "model", mid: "M1", currlaykey: "K1", buildTime: 5, submit },
    getTargetDefn: () => ({ W2: { fmts: { width: "200px", height: "100px" } } }),
    getTargetInfoWin: (keys: string[]) => keys.filter((key) => key === "W2"),
    findInfoWindow: () => undefined,
    getCurrentLayoutKey: () => "K1",
    getCGBMap: () => ({ G: "W3" }),
    getLayoutDataCache: () => ({}),
    updateDataCache: () => ({ upd: {}, ifws: { W2: "id" } }),
    getDataService: () => ({ getSelectorElementsAction: (event: object) => event, submitUpdates: submit }),
    awaitedWindows: new Set(),
    raiseEvent: vi.fn((event: any) => events.raiseEvent(event)),
    attachEventListener: (...args: [string, string, string]) => events.attachEventListener(...args),
    slice: vi.fn(),
  };
  return { document_, answer: (data: object) => submit.mock.lastCall![1].success(data) };
}

/** A map of 300 × 200 pixels in a container, whose other units are given by their formats. */
function show(
  DocMap: new (props: object) => NativeDocMap | PageDocMap,
  others: object[] = [],
  newContainer = (_document: object): Container => new Box({}),
) {
  const data = newData();
  const { document_, answer } = newDocument();
  const controller = { view: { did: "D", ttl: "Title", builder: { build: () => [] } } };
  const defn = { fmts: { left: "10px", top: "10px", width: "300px", height: "200px", "z-index": "2" } };
  const map = new DocMap({ defn, node: { data, defn } });
  map.setModel(new AndroidMapModel({ docModel: document_, controller, data }));
  map.update({ data, defn } as any);
  const around = newContainer(document_);
  around.placeholder = document.body.appendChild(document.createElement("div"));
  around.addChildren([map, ...others.map((fmts) => new Box({ defn: { fmts } }))]);
  around.render();
  return { map, around, document_, answer };
}

describe("the phone app's map", () => {
  const sent = () => JSON.parse(host.loadMap.mock.lastCall![0]);

  test("learns where it stands, what covers it, and what opens at its markers", () => {
    const other = { left: "100px", top: "50px", width: "10px", height: "10px" };
    const { map, around } = show(NativeDocMap as any, [{ ...other, "z-index": "1" }]);
    expect(sent()).toMatchObject({
      ...{ pid: "P", mapId: map.id, hasTarget: true, fullScreen: 0, active: false, docModelId: "model" },
      infoWindow: { dft: false, size: { w: 200, h: 100 } },
      viewTree: [{ id: around.id }, { left: "10px", width: "300px" }],
    });
    expect(JSON.parse(host.loadMap.mock.lastCall![3])).toEqual({ did: "D", ttl: "Title", mid: "M1", currlaykey: "K1" });
    around.destroy();
    expect(host.hideMapView).toHaveBeenLastCalledWith(1);
    show(NativeDocMap as any, [{ ...other, "z-index": "2" }]);
    expect(sent().active).toBe(true);
  });

  test("is one for the whole page, and goes to the next one when its holder has gone or is hidden", async () => {
    const first = show(NativeDocMap as any);
    const second = show(NativeDocMap as any);
    expect(host.loadMap).toHaveBeenCalledTimes(1);
    expect(second.map.domNode!.textContent).toContain("Only one map visualization is supported at a time");
    first.around.destroy();
    await expect.poll(() => host.loadMap.mock.calls.length).toBe(2);
    expect(second.map.domNode!.textContent).toBe("");
    second.map.set("visible", false);
    expect(page.zorvApp.renderingMap).toBeUndefined();
    second.map.set("visible", true);
    expect(host.loadMap).toHaveBeenCalledTimes(3);
    // A holder that failed half-way never left its place.
    page.zorvApp.renderingMap = "gone";
    second.map.refresh();
    expect(host.loadMap).toHaveBeenCalledTimes(4);
  });

  test("comes and goes with the information window around it, and leaves its place to the next one", () => {
    const showWindow = (psKey: string) =>
      show(NativeDocMap as any, [], (model) => new DocInfoWindow({ psKey, model, boundary: document.body }))
        .around as DocInfoWindow;
    const first = showWindow("P1");
    // It hears of its place when the window has one.
    expect(host.loadMap).toHaveBeenCalledTimes(1);
    expect(sent().viewTree[0]).toMatchObject({ id: first.id, top: `${first.infoNode!.offsetTop}px` });
    first.close();
    expect([host.hideMapView.mock.lastCall, page.zorvApp.renderingMap]).toEqual([[1], undefined]);
    const second = showWindow("P2");
    expect(host.loadMap).toHaveBeenCalledTimes(2);
    second.close();
    first.open(undefined);
    expect([host.loadMap.mock.calls.length, sent().mapId]).toEqual([3, first.children![0].id]);
  });

  test("leaves its place with its panel, and lets windows lie over it", async () => {
    const coverMap = vi.fn();
    Object.assign(page.zorvApp, { coverMap });
    const first = show(NativeDocMap as any);
    const second = show(NativeDocMap as any);
    const { ifwMap } = Object.assign(first.map.doc, { ifwMap: { W3: { id: "window", psKey: "W3" } } });
    first.document_.raiseEvent({ name: "infoWindowRendered", id: ifwMap.W3.id });
    first.document_.raiseEvent({ name: "infoWindowClosed", psKey: "W3" });
    expect(coverMap.mock.calls).toEqual([
      ["window", true],
      ["window", false],
    ]);
    first.document_.raiseEvent({ name: "panelSelected", panelId: first.around.id, panelVisible: false });
    await expect.poll(() => sent().mapId).toBe(second.map.id);
  });

  test("selects a marker's element, opens the panel stack that it fills, and closes no dialog of others", () => {
    const { map, document_, answer, around } = show(NativeDocMap as any);
    (map as NativeDocMap).handleMarkerSelection(0, "v", 150, 250, 20);
    const box = (map as NativeDocMap).anchor!.domNode!;
    expect([box.className.includes("bottomAnchor"), (map as NativeDocMap).anchor!.height]).toEqual([true, "55px"]);
    expect(document_.submit.mock.lastCall![0]).toMatchObject({
      ...{ ck: "CK", eid: "hR", ctlKey: "W9" },
      tks: ["W1", "W2", "W3"].join(SEPARATOR),
    });
    answer({ currlaykey: "K1", data: { layouts: [] } });
    expect(all["W2_ifw"].psId).toBe("*lK1*kW2*x1*t5");
    const event = document_.raiseEvent.mock.lastCall![0];
    expect([event.name, event.ids.ifws, event.anchor]).toEqual(["partialUpdate", {}, box]);
    around.destroy();
    expect(page.zorvApp.closeDialog).not.toHaveBeenCalled();
    expect(all["W2_ifw"]).toBeUndefined();
    expect(() => answer({ currlaykey: "K1", data: {} })).not.toThrow();
  });

  test("selects several elements at once", () => {
    const { map, document_ } = show(NativeDocMap as any);
    (map as NativeDocMap).slice(3, [0, 1]);
    expect(document_.slice.mock.lastCall![0]).toMatchObject({ ck: "CK", eid: `hB${SEPARATOR}hR`, type: 521 });
  });

  test.each([
    [{ w: 100, h: 100 }, { w: 200, h: 50 }, 0.5],
    [{ w: 100, h: 100 }, { w: 50, h: 400 }, 0.25],
    [{ w: 300, h: 100 }, { w: 50, h: 50 }, 1],
  ])("shrinks what doesn't fit: %o %o", (box, content, zoom) => expect(zoomFor(box, content)).toBe(zoom));
});

test("the page's map opens the panel stack, and closes it for a touch elsewhere", () => {
  const { map, answer, document_ } = show(PageDocMap as any);
  const own = map as PageDocMap;
  const serviceWindow = { open: vi.fn(), close: vi.fn() };
  const { close } = serviceWindow;
  own.googleMap = {};
  const newServiceWindow = vi.spyOn(own, "newServiceWindow").mockReturnValue(serviceWindow);
  expect(own.getInfoWindow({}, { eid: "hB" })).toBeUndefined();
  own.postHandleMarkerClick({}, { eid: "hB" });
  answer({ currlaykey: "K1", data: {} });
  const id = "*lK1*kW2*x1*t5_ifw";
  expect([serviceWindow.open.mock.calls.length, !!all[id], own.openedInfoWindow]).toEqual([1, true, serviceWindow]);
  const [content] = newServiceWindow.mock.lastCall!;
  expect(content.contains(all[id].domNode)).toBe(true);
  expect(document_.raiseEvent).toHaveBeenCalledTimes(1);
  touchManager.notify("x", { target: own.map } as any);
  expect(close).not.toHaveBeenCalled();
  touchManager.notify("x", { target: document.body } as any);
  expect([close.mock.calls.length, all[id], own.openedInfoWindow]).toEqual([1, undefined, null]);
});
