/** Documents whose panels people go to and back, and turn the phone in between. */
import { beforeEach, describe, expect, it, vi } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../heatmap/VisHeatMap";
import "../../microchart/VisMicroChart";
import "../../timeseries/VisTimeSeries";
import "../../grid/edit/controls/allControls";
import "../../selectors/DocSelectorViewFactory";
import { publisher } from "../../core/publisher";
import { all } from "../../core/registry";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

let phone: StartedApp;

async function goTo(stack: string, panel: string): Promise<void> {
  (phone.app.rootController as any).getCurrent().model.slice({ type: 3, tks: stack, eid: panel });
  await phone.settle();
}

async function setNetwork(network: "online" | "offline"): Promise<void> {
  phone.answers["isOnline"] = network === "online";
  phone.server.server.settings.network = network;
  publisher.publish(publisher.NO_SRC, publisher.CONNECTIVITY_CHANGED_EVENT, network === "online");
  await phone.settle();
}

it("a panel within a panel shows again what people have seen there, after turns", async () => {
  phone = await startApp({ tp: 3, rs: { did: "markets", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "L6" });
  await phone.settle();
  await goTo("places", "places-1");
  await goTo("figures-of-countries", "figures-of-countries-1");
  await phone.turn("landscape");
  await goTo("places", "places-0");
  await phone.turn("portrait");
  await goTo("places", "places-1");
  await goTo("figures-of-countries", "figures-of-countries-0");
  expect(findGrid("countries-population")).toBeDefined();
});

it("a panel to which people have gone without a network follows their choices, also after a look at another layout", async () => {
  phone = await startApp({ tp: 3, rs: { did: "markets", st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  const showLayout = async (k: string) => {
    view.showLayout({ k });
    await phone.settle();
  };
  for (const k of ["L2", "L1"]) await showLayout(k);
  for (const panel of ["panel-grid-panel", "panel-map-panel"]) await goTo("panels", panel);
  await setNetwork("offline");
  await goTo("panels", "panel-grid-panel");
  await showLayout("L2");
  await setNetwork("online");
  await showLayout("L1");
  const rows = () => findGrid("panel-grid").gridData.gvs.items.length;
  const before = rows();
  const { ck, ckey: ctlKey } = model.getLayoutUnitDefn("region", "L1");
  model.slice({ type: 2, ck, ctlKey, tks: "panels", eid: "hAmerica;region" });
  await phone.settle();
  expect(rows()).toBeLessThan(before);
});

it("a panel to which people go while their choice is on its way follows it", async () => {
  phone = await startApp({ tp: 3, rs: { did: "markets", st: 14081, pid: PROJECT } });
  const { model } = (phone.app.rootController as any).getCurrent();
  for (const panel of ["panel-grid-panel", "panel-map-panel"]) await goTo("panels", panel);
  const rows = () => findGrid("panel-grid").gridData.gvs.items.length;
  const before = rows();
  const { ck, ckey: ctlKey } = model.getLayoutUnitDefn("region", "L1");
  model.slice({ type: 2, ck, ctlKey, tks: "panels", eid: "hAmerica;region" });
  await goTo("panels", "panel-grid-panel");
  expect([model.getLayoutUnitDefn("panels").selKey, rows() < before]).toEqual(["panel-grid-panel", true]);
});

it.each([
  ["submit", "later", ["panel-of-supplier"], "panel-of-all"],
  ["submit", "at once", ["panel-of-supplier"], "panel-of-all"],
  ["discard", "later", ["panel-of-supplier", "panel-of-all"], "panel-of-supplier"],
  ["discard", "at once", ["panel-of-supplier", "panel-of-all"], "panel-of-supplier"],
])("people who %s and go to another panel %s see there what is stored", async (what, when, way, back) => {
  phone = await startApp({ tp: 3, rs: { did: "chosenHalls", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "L2" });
  await phone.settle();
  const first = (list: string) => Number(findGrid(list).gridData.gvs.items[0].items[0].v);
  await goTo("hall-lists", "panel-of-all-panel");
  const before = first("panel-of-all");
  for (const list of way) {
    await goTo("hall-lists", `${list}-panel`);
    if (list === way[0]) count(findGrid(list), 0, `${before + 1}`);
  }
  const action = what === "submit" ? 8 : 4;
  const button = Object.values<any>(all).find(({ aa, hasRendered }) => aa === action && hasRendered);
  button.executeAction();
  if (when === "later") await phone.settle();
  await goTo("hall-lists", `${back}-panel`);
  expect(first(back)).toBe(what === "submit" ? before + 1 : before);
});

it.each([
  ["before their choice is answered", 0],
  ["later", 5000],
])("who chooses after a swipe that fails %s counts for no other goods", async (_when, late) => {
  phone = await startApp({ tp: 3, rs: { did: "chosenHalls", st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  view.showLayout({ k: "L2" });
  await phone.settle();
  for (const list of ["all", "supplier"]) await goTo("hall-lists", `panel-of-${list}-panel`);
  const { server } = phone.server;
  const request = server.request.bind(server);
  // The server goes there, and nobody hears of it.
  vi.spyOn(server, "request").mockImplementationOnce((payload, id, answer) =>
    request(payload, id, () => void setTimeout(() => answer(false, { message: "Lost" }), late)),
  );
  model.slice({ type: 3, tks: "hall-lists", eid: "panel-of-all-panel" });
  await phone.settle(50);
  const { ck, ckey: ctlKey, tks } = model.getLayoutUnitDefn("hall-supplier");
  model.slice({ type: 2, ck, ctlKey, tks, eid: "hCalder;supplier" });
  await phone.settle();
  const list = () => findGrid("panel-of-supplier");
  count(list(), 0, "777");
  Object.values<any>(all)
    .find(({ aa, hasRendered }) => aa === 8 && hasRendered)
    .executeAction();
  await phone.settle();
  // What Calder has.
  expect(list().gridData.gvs.items.map(({ items }: any) => items[0].v)).toEqual(["200", "201", "202", "203"]);
  expect(vi.mocked(window.alert)).toHaveBeenCalledWith(expect.stringContaining("Please check: Bolts: 777"));
});

describe("without a network", () => {
  const UPPER = "upper-shelf-panel";
  const LOWER = "lower-shelf-panel";
  const model = () => (phone.app.rootController as any).getCurrent().model;
  const shown = (k: string) => findGrid(k).gridData.gvs.items[0].items[0].v;
  const press = async (name: "Submit" | "Discard") => {
    const k = `shelves-${name.toLowerCase()}`;
    const button = Object.values<any>(all).find((one) => one.k === k && one.onCommit);
    if (name === "Submit") button.onCommit();
    else button.onDiscard();
    await phone.settle();
  };
  let before: string;
  const messages = () => vi.mocked(window.alert).mock.calls;

  beforeEach(async () => {
    phone = await startApp({ tp: 3, rs: { did: "shelves", st: 14081, pid: PROJECT } });
    for (const panel of [LOWER, UPPER]) await goTo("shelves", panel);
    before = shown("lower-shelf");
    await setNetwork("offline");
    count(findGrid("upper-shelf"), 0, "7");
    await goTo("shelves", LOWER);
    count(findGrid("lower-shelf"), 0, "8");
  });

  it("people count on in panels that they have seen, and submit all of it", async () => {
    await press("Submit");
    await goTo("shelves", UPPER);
    await goTo("shelves", LOWER);
    expect([
      model().getLayoutUnitDefn("shelves").selKey,
      shown("upper-shelf"),
      shown("lower-shelf"),
      messages(),
    ]).toEqual([LOWER, "7", "8", []]);
  });

  it("what they have discarded there doesn't stay on show", async () => {
    await press("Discard");
    expect([model().getLayoutUnitDefn("shelves").selKey, shown("upper-shelf")]).toEqual([UPPER, "10"]);
    await goTo("shelves", LOWER);
    expect(model().getLayoutUnitDefn("shelves").selKey).toBe(UPPER);
    await setNetwork("online");
    await goTo("shelves", LOWER);
    expect([model().getLayoutUnitDefn("shelves").selKey, shown("lower-shelf")]).toEqual([LOWER, before]);
  });
});
