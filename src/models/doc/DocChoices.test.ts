import { expect, it, vi } from "vitest";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import { DocModel } from "../DocModel";
import { DocDataService } from "../service/DocDataService";
import { joined, sampleDefinition, sampleLayout, showWidget } from "./document.fixture";
import type { Edit, TransactionWidget } from "./edits";

it.each([
  ["refused", { message: "No", code: -5 }],
  ["lost", { message: "No" }],
])("a calculation for a field that was %s waits for the next edit", (_what, error) => {
  vi.stubGlobal("zorvMobileApp", {
    isOnline: () => true,
    showProgress() {},
    hideProgress() {},
    getOrientation: () => 1,
  });
  const { app, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const model = new DocModel({
    defn: sampleDefinition(),
    data: { layouts: [sampleLayout()] },
    currlaykey: "L1",
    stid: 0,
    isHeldByPhone: false,
  });
  const edit: Edit = { r: "", v: { v: "new", dv: "new" }, context: {} };
  const field: TransactionWidget = showWidget("field", {
    k: "text",
    txar: true,
    updatedCellsMap: { 0: edit },
    clear() {},
    getUpdates: () => "<rwf/>",
    autoRefresh: () => model.sendTransactionUpdates(),
  });
  const calculate = () => {
    let requests = 0;
    model.deltaUpdate(field);
    model.noteEdit(field, "0", edit);
    model.calculate();
    for (; underWay.length && requests < 9; requests++) {
      app.serverProxy!.response(underWay.shift()!.id, false, error);
    }
    return requests;
  };
  expect([calculate(), calculate()]).toEqual([1, 1]);
});

it("a choice counts in the layout where people made it, though they have gone on", () => {
  const { app, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const layouts = [sampleLayout(), { k: "L2", sections: [{ k: "other" }] }];
  const model = new DocModel({ defn: sampleDefinition(), data: { layouts }, currlaykey: "L1" });
  model.getDataService()!.submitUpdates({ act: "graphSelector", nodeKey: "both" });
  model.currlaykey = "L2";
  app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect([model.choiceFor("grid", "L1"), model.choiceFor("other", "L2")]).toEqual([1, 0]);
});

it("a touch in a graph counts for the units that follow it alone", () => {
  const { underWay, app, model } = openCovered();
  model.slice({ type: 522, src: "both", tks: "grid" });
  app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect([model.choiceFor("grid"), model.choiceFor("inner")]).toEqual([1, 0]);
});

it("a bar of a graph is the same choice wherever it is touched, and nothing is chosen without it", () => {
  const { underWay, app, model } = openCovered();
  const touch = (x: number, chosen: string) => {
    model.slice({ type: 522, src: "both", tks: "grid", x, touched: { chosen, isFromNone: !!chosen } });
    const { id, params } = underWay.shift()!;
    app.serverProxy!.response(id, true, {});
    expect(JSON.parse(params["params"]).actions.at(-1)).toEqual({ act: "graphSelector", nodeKey: "both", x, y: 0 });
    return model.choiceFor("grid");
  };
  expect([touch(5, "Bright"), touch(9, "Calder"), touch(7, "Bright"), touch(7, ""), touch(6, "Bright")]).toEqual([
    1, 2, 1, 0, 1,
  ]);
});

it("a choice has its name before anybody has looked at the selector", () => {
  const nameWith = (bin: string) => {
    const defn = sampleDefinition();
    Object.assign(defn.layouts![0]!.units!["selector"]!, { ckey: "bin", tks: "grid" });
    const layout = { k: "L1", sections: [{ k: "grid" }, { k: "selector", ces: [{ v: bin }] }] };
    return new DocModel({ defn, data: { layouts: [layout] }, currlaykey: "L1" }).nameChoice("grid");
  };
  expect(["hGlass;bin", "hPaper;bin"].map(nameWith)).toEqual(["bin hGlass;bin", "bin hPaper;bin"]);
});

it("a choice counts in the other layouts with its selector, which come anew", () => {
  const { app, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const defn = sampleDefinition();
  defn.layouts!.push({ k: "L3", units: { selector: { t: 111, tks: "third" } } });
  const layouts = [sampleLayout(), { k: "L3", sections: [{ k: "third" }] }];
  const model = new DocModel({ defn, data: { layouts }, currlaykey: "L1" });
  const keyContext = joined("L1", "selector", "control");
  model.getDataService()!.submitUpdates({ act: "setSelectorElements", keyContext, elemList: "a", tks: "grid" });
  app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect(model.defn!.layouts!.map(({ isOutdated }) => !!isOutdated)).toEqual([false, false, true]);
  expect(model.choiceFor("third", "L3")).toBe(1);
});

it.each(["selector", "grid"])("what people choose in a %s for a dataset counts in all layouts", (unit) => {
  const { underWay, app, model } = openCovered();
  model.data!.layouts!.push({ k: "L2", sections: [{ k: "other" }] });
  if (unit === "selector") model.getLayoutUnitDefn(unit)!["dsTks"] = "sales";
  Object.assign(model.findUnitNode("grid")!.data, { gts: { row: [{ sc: { ckey: "c", isUConDS: true } }], col: [] } });
  const keyContext = joined("L1", unit, "c");
  model.getDataService()!.submitUpdates({ act: "setSelectorElements", keyContext, elemList: "a", tks: "both" });
  app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect([model.choiceFor("inner"), model.choiceFor("other", "L2")]).toEqual([1, 1]);
});

it("what the server has chosen is sent as people read it", () => {
  const { underWay, app, model } = openCovered();
  const ckey = "supplier";
  Object.assign(model.getLayoutUnitDefn("selector")!, { ckey });
  model.findUnitNode("selector");
  model.getDataService()!.submitUpdates({ act: "setCurrentPanel", unitKey: "p1" });
  const selector = { k: "selector", ces: [{ v: "hAsh &amp; Elm;supplier" }] };
  const data = { layouts: [{ k: "L1", loaded: true, sections: [selector] }] };
  app.serverProxy!.response(underWay.shift()!.id, true, { data });
  expect(model.choices.getSelections()).toMatchObject([{ ctlKey: ckey, elemList: "hAsh & Elm;supplier" }]);
});

/** A document on a phone that takes note of its progress, which covers the page. */
function openCovered() {
  const phone = { isCovered: false };
  vi.stubGlobal("zorvMobileApp", {
    isOnline: () => true,
    showProgress: () => (phone.isCovered = true),
    hideProgress: () => (phone.isCovered = false),
    getOrientation: () => 1,
  });
  const { app, underWay } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  });
  const model = new DocModel({ defn: sampleDefinition(), data: { layouts: [sampleLayout()] }, currlaykey: "L1" });
  const choose = (nodeKey: string, silent: boolean) =>
    model.getDataService()!.submitUpdates({ act: "graphSelector", nodeKey }, {}, silent ? { config: { silent } } : {});
  return { phone, app, underWay, model, choose };
}

it.each([
  ["has been answered", true],
  ["was stopped", false],
])("the page is covered while a choice waits for another request, until it %s", (_what, isAnswered) => {
  const { phone, app, underWay, choose } = openCovered();
  choose("both", true);
  const seen = [phone.isCovered];
  choose("grid", false);
  seen.push(phone.isCovered);
  if (!isAnswered) app.serverProxy!.cancelRequests();
  while (isAnswered && underWay.length) app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect([...seen, phone.isCovered]).toEqual([false, true, false]);
});

it("the page stays covered by who submits, also when the submit has waited for another request", () => {
  const { phone, app, underWay, model, choose } = openCovered();
  choose("both", true);
  phone.isCovered = true;
  model.sendTransactionActions("", 8, { success() {} });
  app.serverProxy!.response(underWay.shift()!.id, true, {});
  expect([underWay.length, phone.isCovered]).toEqual([1, true]);
});

it.each([
  ["stays as it is where people stay", false],
  ["is asked for once more where people are leaving it", true],
])("a panel that the answer to a choice lacks %s", (_what, isLeft) => {
  const { app, underWay, model, choose } = openCovered();
  if (isLeft) model.slice({ type: 3, tks: "stack", eid: "p2" });
  choose("both", true);
  app.serverProxy!.response(underWay.pop()!.id, true, {});
  expect(!!model.getLayoutUnitDefn("p1")!.dirtyKeys).toBe(isLeft);
});

it("a choice whose turn has come goes before later ones, but after what the page asks for when people leave a field", () => {
  const { app, underWay, model, choose } = openCovered();
  const typing = new Set<string>();
  const show = (id: string, ask: () => unknown): TransactionWidget =>
    showWidget(id, {
      ...{ clear() {}, getUpdates: () => "", txModel: model },
      finishInput: () => void (typing.delete(id) && ask()),
    });
  show("choosing", () => choose("own", false));
  const grid = show("grid", () => {
    model.deltaUpdate(grid);
    model.getDataService()!.submitUpdates({ act: "gridIncrementalFetch", nodeKey: "rows" });
  });
  for (const key of ["first", "second", "third", "fourth"]) choose(key, false);
  for (const id of ["choosing", "grid"]) typing.add(id);
  const sent: string[] = [];
  while (underWay.length) {
    const { id, params } = underWay.shift()!;
    sent.push(JSON.parse(params["params"]).actions.at(-1).nodeKey);
    app.serverProxy!.response(id, true, {});
  }
  expect(sent).toEqual(["first", "rows", "own", "second", "third", "fourth"]);
});
