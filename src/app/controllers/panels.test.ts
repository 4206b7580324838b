/** Documents whose panels people go to and back, and turn the phone in between. */
import { expect, it } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../heatmap/VisHeatMap";
import "../../microchart/VisMicroChart";
import "../../timeseries/VisTimeSeries";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { findGrid } from "./grids.fixture";

let phone: StartedApp;

async function goTo(stack: string, panel: string): Promise<void> {
  (phone.app.rootController as any).getCurrent().model.slice({ type: 3, tks: stack, eid: panel });
  await phone.settle();
}

async function turn(screen: string, orientation: number): Promise<void> {
  Object.assign(phone.answers, { getScreenDimensions: screen, getOrientation: orientation });
  for (const name of ["orientationchange", "resize"]) window.dispatchEvent(new Event(name));
  await phone.settle();
}

it("a panel within a panel shows again what people have seen there, after turns", async () => {
  phone = await startApp({ tp: 3, rs: { did: "markets", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "L5" });
  await phone.settle();
  await goTo("places", "places-1");
  await goTo("figures-of-countries", "figures-of-countries-1");
  await turn("360|500", 2);
  await goTo("places", "places-0");
  await turn("500|360", 1);
  await goTo("places", "places-1");
  await goTo("figures-of-countries", "figures-of-countries-0");
  expect(findGrid("countries-population")).toBeDefined();
});
