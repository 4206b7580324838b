import { expect, it } from "vitest";
import { gridData } from "../../../simulator/reports/gridData";
import { population } from "../../../simulator/samples/tables";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import { DocModel } from "../DocModel";
import { EnumRWUnitType } from "../document";
import type { Flag } from "../gridData";
import { DocDataService } from "../service/DocDataService";
import { joined } from "./document.fixture";

const { GRID, PANELSTACK, PANEL } = EnumRWUnitType;
const ALL = "OA:(All)";

/** Regions and their countries choose for a list in a window, and for further units. `choose` answers what is sent for a tap. */
function openDocument(all: Flag, further = "", selected: string[] = []) {
  const { answer, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const tks = joined("window", "list", further);
  const selectorOf = (ckey: string) => ({ ck: joined("L1", "places", ckey), ckey, tks, all });
  const actions = {
    region: { selector: selectorOf("regions"), selected },
    country: { selector: selectorOf("countries") },
  };
  const places = gridData(population, { rows: ["region", "country"], metrics: ["population"], merged: true, actions });
  const units = {
    places: { t: GRID },
    beside: { t: GRID },
    window: { t: PANELSTACK, ifw: true },
    panel: { t: PANEL, pnk: "window" },
    list: { t: GRID, pnk: "panel" },
  };
  const window = { k: "window", wid: 1, panels: [{ k: "panel", objects: [{ k: "list", wid: 1 }] }] };
  const layout = { k: "L1", loaded: true, objects: [{ ...places, k: "places", wid: 1 }, window] };
  const model = new DocModel({
    defn: { layouts: [{ k: "L1", loaded: true, units }] },
    data: { layouts: [layout] },
    currlaykey: "L1",
  });
  model.getChildren(model.getChildren()[0]);
  const choose = (ckey: string, name: string, unit = "places", targets = tks) => {
    const { ck, ckey: ctlKey } = selectorOf(ckey);
    model.slice({ type: GRID, ck: ck.replace("places", unit), ctlKey, tks: targets, eid: name });
    const { actions } = JSON.parse(underWay[0]!.params["params"] as string);
    answer();
    return actions.map(({ ctlKey, elemList }: any) => `${ctlKey} ${elemList.split(";")[0]}`);
  };
  return { choose, choiceFor: () => model.choiceFor("list") };
}

it("what was chosen for a window that has closed doesn't limit the next choice", () => {
  const { choose, choiceFor } = openDocument(true);
  expect(choose("countries", "hArgentina;country")).toEqual(["countries hArgentina"]);
  const argentina = choiceFor();
  expect(choose("regions", "hEurope;region")).toEqual([`countries ${ALL}`, "regions hEurope"]);
  expect(choiceFor()).not.toBe(argentina);
  expect(choose("countries", "hArgentina;country")).toEqual([`regions ${ALL}`, "countries hArgentina"]);
  // What people have counted there before belongs to these rows.
  expect(choiceFor()).toBe(argentina);
  expect(choose("countries", "hBrazil;country")).toEqual(["countries hBrazil"]);
});

it("where one element is always chosen, the other choice follows", () => {
  const { choose } = openDocument("false", "", ["hEurope;region"]);
  expect(choose("countries", "hArgentina;country")).toEqual(["regions hAmerica", "countries hArgentina"]);
  expect(choose("regions", "hAmerica;region")).toEqual(["regions hAmerica"]);
  expect(choose("regions", "hEurope;region")).toEqual(["countries hAustria", "regions hEurope"]);
});

it.each<[string, further: string, unit?: string, targets?: string]>([
  ["shows on the page as well", "beside"],
  ["is what people go on from, in its window", "", "list"],
  ["others narrow without opening its window", "", "beside", "list"],
])("a choice stays that %s", (_what, further, unit, targets) => {
  const { choose } = openDocument(true, further);
  choose("regions", "hEurope;region");
  expect(choose("countries", "hArgentina;country", unit, targets)).toEqual(["countries hArgentina"]);
});
