import { expect, it } from "vitest";
import { gridData } from "../../../simulator/reports/gridData";
import type { Table } from "../../../simulator/reports/table";
import { articles } from "../../../simulator/samples/suppliers";
import { population } from "../../../simulator/samples/tables";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import { DocModel } from "../DocModel";
import { EnumRWUnitType } from "../document";
import type { Flag } from "../gridData";
import { DocDataService } from "../service/DocDataService";
import { joined } from "./document.fixture";

const { GRID, PANELSTACK, PANEL } = EnumRWUnitType;
const ALL = "OA:(All)";

interface Places {
  table: Table;
  rows: string[];
  columns?: string[];
  metrics: string[];
}
const REGIONS: Places = { table: population, rows: ["region", "country"], metrics: ["population"] };
const SUPPLIERS: Places = { table: articles, rows: ["supplier", "article"], metrics: ["count"] };

/** Groups and what they have choose for a list in a window, and for further units. `choose` answers what is sent for a tap. */
function openDocument(all: Flag, further = "", selected: string[] = [], { table, ...shape } = REGIONS) {
  const { answer, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const tks = joined("window", "list", further);
  const selectorOf = (ckey: string) => ({ ck: joined("L1", "places", ckey), ckey, tks, all });
  const actions = Object.fromEntries(
    table.attributes.map(({ id }) => [
      id,
      { selector: selectorOf(id), selected: selected.filter((one) => one.endsWith(id)) },
    ]),
  );
  const places = gridData(table, { ...shape, merged: true, actions });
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
  const choose = (ckey: string, name: string, { unit = "places", targets = tks, around = [] as string[] } = {}) => {
    const { ck, ckey: ctlKey } = selectorOf(ckey);
    model.slice({ type: GRID, ck: ck.replace("places", unit), ctlKey, tks: targets, eid: name, around });
    const { actions } = JSON.parse(underWay[0]!.params["params"] as string);
    answer();
    return actions.map(({ ctlKey, elemList }: any) => `${ctlKey} ${elemList.split(";")[0]}`);
  };
  return { choose, choiceFor: () => model.choiceFor("list") };
}

it("what was chosen for a window that has closed doesn't limit the next choice", () => {
  const { choose, choiceFor } = openDocument(true);
  expect(choose("country", "hArgentina;country")).toEqual(["country hArgentina"]);
  const argentina = choiceFor();
  expect(choose("region", "hEurope;region")).toEqual([`country ${ALL}`, "region hEurope"]);
  expect(choiceFor()).not.toBe(argentina);
  expect(choose("country", "hArgentina;country")).toEqual([`region ${ALL}`, "country hArgentina"]);
  // What people have counted there before belongs to these rows.
  expect(choiceFor()).toBe(argentina);
  expect(choose("country", "hBrazil;country")).toEqual(["country hBrazil"]);
});

it("where one element is always chosen, the other choice follows", () => {
  const { choose } = openDocument("false", "", ["hEurope;region"]);
  expect(choose("country", "hArgentina;country")).toEqual(["region hAmerica", "country hArgentina"]);
  expect(choose("region", "hAmerica;region")).toEqual(["region hAmerica"]);
  expect(choose("region", "hEurope;region")).toEqual(["country hAustria", "region hEurope"]);
  // Nobody knows what the server has chosen.
  expect(openDocument("false").choose("region", "hEurope;region")).toEqual(["region hEurope"]);
});

it.each<[string, Places]>([
  ["row", SUPPLIERS],
  ["column", { ...SUPPLIERS, rows: [], columns: SUPPLIERS.rows }],
])("it follows the touched %s where several groups have that element", (_what, shape) => {
  const { choose } = openDocument("false", "", [], shape);
  const clampsOf = (supplier: string) => choose("article", "h1;article", { around: ["h1;article", supplier] });
  // The server has chosen one that the page hasn't seen.
  expect(clampsOf("hCalder;supplier")).toEqual(["supplier hCalder", "article h1"]);
  expect(clampsOf("hBright;supplier")).toEqual(["supplier hBright", "article h1"]);
  expect(clampsOf("hBright;supplier")).toEqual(["article h1"]);
});

it.each<[string, further: string, unit?: string, targets?: string]>([
  ["shows on the page as well", "beside"],
  ["is what people go on from, in its window", "", "list"],
  ["others narrow without opening its window", "", "beside", "list"],
])("a choice stays that %s", (_what, further, unit, targets) => {
  const { choose } = openDocument(true, further);
  choose("region", "hEurope;region");
  expect(choose("country", "hArgentina;country", { unit, targets })).toEqual(["country hArgentina"]);
});
