import { beforeEach, expect, test, vi } from "vitest";
import { Vis } from "../Vis";
import { doDrill, findDisabledUnits, getDrillCandidates } from "./drill";

const attribute = (did: string, n: string, hide?: boolean) => ({ did, n, hide });

function makeVis() {
  const row = [
    { id: "Y", n: "Year", dp: [{ id: "R" }] },
    { id: "Y", n: "Year", dp: [{ id: "7" }, { id: "C" }, { id: "S" }, { id: "H" }, { id: "unknown" }] },
  ];
  const data = { datasetId: "D2", gts: { row, col: [{ id: "C", n: "City" }] }, tpl: "limit" };
  const datasets = {
    D1: { att: [attribute("S", "Store", true), attribute("7", "Region")] },
    D2: {
      att: [attribute("C", "City"), attribute("S", "Store"), attribute("8", "Region"), attribute("H", "Shelf", true)],
    },
  };
  return { data, model: { data, docModel: { datasets } as any } as any };
}

test("a visualization drills to what it does not show and a drill path of the unit names", () => {
  const vis = makeVis();
  const names = (list: { n?: string }[]) => list.map(({ n }) => n);
  expect(names(findDisabledUnits(vis.data, vis.model))).toEqual(["Store", "Region", "Shelf"]);
  // The last title of a unit counts; a hidden attribute may be visible in another dataset; names decide, not ids.
  expect(names(getDrillCandidates(vis, "Y"))).toEqual(["Store", "Region"]);
  expect(vis.data.gts.row[1]!.dp[0]).toEqual({ id: "7", n: "Region" });
  const { data, model } = vis;
  expect(names(getDrillCandidates(new Vis({ model: data, xtabModel: model }), "Y"))).toEqual(["Store", "Region"]);
  expect([getDrillCandidates(vis, "C"), getDrillCandidates(vis), getDrillCandidates({}, "Y")]).toEqual([[], [], []]);
});

let told: unknown[];
beforeEach(() => {
  told = [];
});

/** A visualization whose host offers drilling. */
function makeHost(prefs?: object, tkp?: string) {
  const vis = makeVis() as any;
  const added: [action: unknown, callback: any][] = [];
  const update = { callback: "all callbacks", added, submit: vi.fn(), add: (...args: any) => void added.push(args) };
  const tell = (name: string) => () => void told.push(name);
  Object.assign(vis.model, {
    xtab: { defn: { tkp } },
    controller: { _getXtabCallback: () => ({ success: tell("grid"), failure: tell("failure") }) },
    getSelectorDataFromTemplateLimit: (limit: string) => [limit],
  });
  Object.assign(vis.model.docModel, {
    prefs,
    getDataService: () => ({ newUpdate: () => update }),
    getKeepOnlyOrExcludeAction: (key: string, data: unknown) => ({ key, data }),
  });
  Object.assign(vis, {
    k: "W1",
    zonesModel: { getUpdateCallback: () => ({ success: tell("zones") }) },
    getContextMenuSelections: () => "selected",
    raiseEvent: ({ name }: { name: string }) => void told.push(name),
  });
  return { vis, update, added };
}

test("a drill and what it keeps go out as one command", () => {
  const { vis, update, added } = makeHost();
  const execute = vi.fn();
  vis.model.controller.cmdMgr = { execute };
  const build = vi.fn(function (this: unknown, _data: unknown, _options: object) {
    return this === vis && "drill";
  });
  const options = { more: 1 };
  doDrill(vis, "drill data", build, options);
  expect(build).toHaveBeenCalledWith("drill data", { more: 1, keepParent: true });
  expect(added.map(([action]) => action)).toEqual([
    "drill",
    { key: "W1", data: ["limit", { keepOnly: true, data: "selected" }] },
  ]);
  for (const [, { success }] of added) success();
  expect(told).toEqual(["zones", "grid", "regenerateToolbar"]);
  const [command] = execute.mock.calls[0]!;
  expect(command.urInfo).toEqual({ callback: "all callbacks" });
  const submitUpdate = vi.fn();
  command.execute.call({ submitUpdate });
  expect(submitUpdate).toHaveBeenCalledWith(update);
});

test.each([
  ["1", "0", true],
  ["0", "-1", false],
  [undefined, "-1", true],
  ["", "0", false],
  [undefined, undefined, true],
])("with the preference %s and %s on the grid the parent stays: %s", (rtprnt, tkp, stays) => {
  const { vis, update } = makeHost({ rtprnt }, tkp);
  const options: { keepParent?: boolean } = {};
  doDrill(vis, null, () => "drill", options);
  expect(options.keepParent).toBe(stays);
  // Without undo the change goes out at once.
  expect(update.submit).toHaveBeenCalledOnce();
});
