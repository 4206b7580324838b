/** Documents that show one supplier at a time: all suppliers have the same articles, and a count belongs to one of them. */
import { expect, it, vi } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../imagelayout/PhotoUploader";
import { all } from "../../core/registry";
import { groupsOf } from "../../models/doc/tree";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import type { DocumentController } from "./DocumentController";
import { count, findGrid } from "./grids.fixture";

let phone: StartedApp;
const current = (): any => (phone.app.rootController as any).getCurrent();
const groupOf = (supplier: string) => `h${supplier};supplier`;

async function open(did = "supplierGroups"): Promise<DocumentController> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  return current();
}

/** By the bar's "Grouping", or by a link. */
async function choose(supplier: string, isLink = false): Promise<void> {
  const document = current();
  if (isLink) document.onLink(document, { url: `zorv://gb?a=supplier&e=${encodeURIComponent(groupOf(supplier))}` });
  else document.onPageBy([{ id: "supplier", tp: 12, v: groupOf(supplier) }], () => {});
  await phone.settle();
}

async function follow(documentID: string): Promise<void> {
  const document = current();
  document.onLink(document, { url: `zorvWeb?evt=2048001&documentID=${documentID}` });
  await phone.settle();
}

async function submit(): Promise<void> {
  current().model.sendTransactionActions("", 8);
  await phone.settle();
}

const shown = (k = "grouped-articles") =>
  findGrid(k)
    .gridData.gvs.items.map(({ items }: any) => items[0].v)
    .join();

const CALDER = "21,14,25,27,29,31,33,35";
const DUNMORE = "41,14,45,47,49,51,53,55";

it("a count is stored for the supplier whose goods were on show, whoever has chosen it", async () => {
  await open();
  await choose("Calder", true);
  await choose("Dunmore");
  count(findGrid("grouped-articles"), 0, "7");
  await choose("Calder", true);
  count(findGrid("grouped-articles"), 1, "8");
  await submit();
  await choose("Dunmore");
  const dunmore = shown();
  await choose("Calder");
  expect([dunmore, shown()]).toEqual([DUNMORE.replace("41", "7"), CALDER.replace("14", "8")]);
});

it("what stands in an open editor holds when people go on to the next group, which waits for a value that can't", async () => {
  await open();
  const { model } = current();
  const group = () => Object.values(groupsOf(model.getLayoutDataNode("L1")));
  const control = model.getUnitInstance("grouped-remark", 1).dicWidget;
  control.showInPopup();
  control.constraints.maxLen = 6;
  control.inputNode.value = "Damaged";
  await choose("Calder");
  expect([group(), control.popup.visible, control.inputNode.value]).toEqual([[groupOf("Bright")], true, "Damaged"]);
  control.inputNode.value = "Broken";
  await choose("Calder");
  const told = phone.server.sent.map(({ updateChanges }) => updateChanges).join();
  expect([group(), told]).toEqual([[groupOf("Calder")], expect.stringContaining('value="Broken"')]);
});

it("the group on show goes along, whatever people do, until they choose another one", async () => {
  const document: any = await open();
  const group = (k = "L1") => Object.values(groupsOf(current().model.getLayoutDataNode(k)));
  const layout = async (k: string) => {
    current().view.showLayout({ k });
    await phone.settle();
  };
  // "All suppliers" has no groups, and is here by now.
  await layout("L2");
  await layout("L1");
  await choose("Calder");
  const counted = shown().replace("21", "7");
  count(findGrid("grouped-articles"), 0, "7");
  await layout("L2");
  await follow("supplierOrders");
  expect([current().did, group()]).toEqual(["supplierOrders", [groupOf("Calder")]]);

  // Back to what was counted there, and not to a copy without it.
  await follow("supplierGroups");
  expect([current() === document, document.view.getCurrentView().k]).toEqual([true, "L2"]);
  await layout("L3");
  expect(group("L3")).toEqual([groupOf("Calder")]);
  await layout("L1");
  expect([group(), shown()]).toEqual([[groupOf("Calder")], counted]);

  await submit();
  document.onReExecute();
  await phone.settle();
  expect([document.model.hasEdits(), group(), shown()]).toEqual([false, [groupOf("Calder")], counted]);
});

it("people count on for their supplier after a look at a layout that lacks it", async () => {
  await open();
  await choose("Calder");
  const counted = shown().replace("14", "8");
  for (const k of ["L4", "L1"]) {
    current().view.showLayout({ k });
    await phone.settle();
  }
  count(findGrid("grouped-articles"), 1, "8");
  await submit();
  expect([vi.mocked(window.alert).mock.calls, shown()]).toEqual([[], counted]);
});

it("whoever comes to a layout that lacks the supplier finds it in the next one, also in a newer version", async () => {
  await open();
  await choose("Calder");
  await follow("supplierDelays");
  const document = current();
  const groups = async () => {
    const shown = [];
    for (const k of ["L1", "L2"]) {
      document.view.showLayout({ k });
      await phone.settle();
      shown.push(...Object.values(groupsOf(document.model.getLayoutDataNode(k))));
    }
    return shown;
  };
  const expected = ["Bright", "Calder"].map(groupOf);
  expect(await groups()).toEqual(expected);
  phone.server.server.settings.version = "newer";
  document.checkCache();
  await phone.settle();
  expect(await groups()).toEqual(expected);
});

it("what a submit or a cell opens shows the same supplier", async () => {
  await open();
  await choose("Calder");
  const group = () => [current().did, ...Object.values(groupsOf(current().model.getLayoutDataNode("L1")))];
  current().onExecuteNewObject({}, { did: "supplierOrders", objType: 55 });
  await phone.settle();
  expect(group()).toEqual(["supplierOrders", groupOf("Calder")]);
  const list = findGrid("ordered-articles");
  list.controller.onLink(list, list.model.getLinkAction(list.gridData.ghs.rhs.items[0].items[0]));
  await phone.settle();
  expect(group()).toEqual(["supplierGroups", groupOf("Calder")]);
});

it("a report leads back to what was counted, also from a layout that lacks the supplier", async () => {
  const document: any = await open();
  const wayBack = async (link: object) => {
    document.onLink(document, { url: "zorvWeb?evt=4001&reportID=plain" });
    await phone.settle();
    const report = current();
    report.onLink(report, { evt: "2048001", objectID: "supplierGroups", ...link });
    await phone.settle();
    const isBack = current() === document;
    if (!isBack) document.makeCurrent();
    return [report === document, isBack];
  };
  await choose("Calder");
  count(findGrid("grouped-articles"), 0, "777");
  document.view.showLayout({ k: "L4" });
  await phone.settle();
  expect(await wayBack({})).toEqual([false, true]);
  expect(await wayBack({ desiredElements: `supplier\u001F${groupOf("Dunmore")}` })).toEqual([false, false]);
  // Who comes from all suppliers wants none of them, but a link may mean all.
  document.getGroupsAt = () => ({ supplier: "u;" });
  expect(await wayBack({})).toEqual([false, true]);
  delete document.getGroupsAt;
  expect(await wayBack({ desiredElements: "supplier\u001Fu;" })).toEqual([false, false]);
});

it("a report in between hands on the supplier from which people come, however they go on", async () => {
  await open();
  await choose("Calder");
  const document = current();
  const report = "zorvWeb?evt=4001&reportID=plain";
  const drill = { srcMsgId: document.model.mid, drillPathKey: "supplier", drillElements: "h1;article" };
  const ways = {
    "a link": () => document.onLink(document, { url: report }),
    "a cell's link": () => document.onLink(document, { evt: "4001", reportID: "plain" }),
    "a drill": () => document.onDrill({ k: "grouped-articles" }, drill),
    "a submit": () => document.onExecuteNewObject({}, { did: "plain", objType: 3 }),
  };
  const groups: string[][] = [];
  for (const go of Object.values(ways)) {
    go();
    await phone.settle();
    const { type } = current();
    // Another report changes nothing of it.
    current().onLink({}, { url: report.replace("plain", "wall") });
    await phone.settle();
    await follow("supplierOrders");
    groups.push([type, current().did, ...Object.values(groupsOf(current().model.getLayoutDataNode("L1")))]);
    document.makeCurrent();
    await phone.settle();
  }
  expect(groups).toEqual(Object.keys(ways).map(() => ["Xtab", "supplierOrders", groupOf("Calder")]));
});

it("a card's links lead to its own supplier where all show at once, also from its window", async () => {
  const document: any = await open("supplierWindows");
  document.view.showLayout({ k: "L7" });
  await phone.settle();
  const units = (k: string) => Object.values<any>(all).filter((one) => one.k === k && one.hasRendered);
  const groups: string[] = [];
  const tap = async (link: any) => {
    document.onLink(link, { url: link.node.defn.url });
    await phone.settle();
    groups.push(...Object.values(groupsOf(current().model.getLayoutDataNode("L1"))));
    document.makeCurrent();
    await phone.settle();
  };
  await tap(units("L7-orders")[1]);
  document.model.showInfoWin("L7-window", units("L7-count")[1].domNode, "v");
  await phone.settle();
  count(findGrid("L7-articles"), 0, "7");
  await tap(units("L7-whose-orders")[0]);
  expect(groups).toEqual(["Calder", "Calder"].map(groupOf));
  // All suppliers show that one, too: a second copy would lack what was counted.
  document.onLink(units("L7-orders")[1], { url: "zorvWeb?evt=4001&reportID=plain" });
  await phone.settle();
  await follow("supplierWindows");
  expect(current()).toBe(document);
});

it("who answers questions stays at the group, at each level, and who comes by a link at that one, too", async () => {
  await open();
  await choose("Calder");
  await follow("supplierHalls");
  const group = () => groupsOf(current().model.getLayoutDataNode("L1"));
  const answer = async () => {
    const prompt = current().prompts.get(0);
    prompt.setAnswerValue(prompt.suggestion.items.slice(0, 2));
    current().answerPrompts();
    await phone.settle();
  };
  await answer();
  expect(group()).toEqual({ supplier: "hCalder;supplier", hall: "hNorth;hall" });
  current().onPageBy(
    ["hDunmore;supplier", "hWest;hall"].map((v) => ({ id: v.split(";")[1], tp: 12, v })),
    () => {},
  );
  await phone.settle();
  expect(group()).toEqual({ supplier: "hDunmore;supplier", hall: "hWest;hall" });
  current().reprompt();
  await answer();
  expect(group()).toEqual({ supplier: "hDunmore;supplier", hall: "hWest;hall" });
});

it("a newer version shows the group that people were at, also where its first layout has another one", async () => {
  const document: any = await open("regionByRegion");
  document.view.showLayout({ k: "L2" });
  await phone.settle();
  document.onPageBy([{ id: "year", tp: 12, v: "h1965;year" }], () => {});
  await phone.settle();
  phone.server.server.settings.version = "newer";
  document.checkCache();
  await phone.settle();
  expect(groupsOf(document.model.getLayoutDataNode("L2"))).toEqual({ year: "h1965;year" });
});

it.each([
  ["after a link to a group", true],
  ["where the groups are asked for as people choose one", false],
])("%s, the bar marks that one, and people can choose the former", async (_what, isLink) => {
  const document: any = await open();
  if (!isLink) document.getPageByTree(true);
  await choose("Calder", isLink);
  document.showGroupByDialog();
  await phone.settle();
  expect(JSON.parse(phone.told["showDialog"]!.at(-1)![0])).toMatchObject({ selectedIndex: 1 });
});

it("who has come back to the first supplier can submit without a network", async () => {
  await open();
  count(findGrid("grouped-articles"), 0, "7");
  await choose("Calder");
  await choose("Bright");
  phone.answers.isOnline = false;
  expect(current().model.leavesEdits()).toBe(false);
});

it("a photo belongs to the supplier for whom it was taken", async () => {
  const document: any = await open();
  document.model.slice({ type: 3, tks: "grouped-panels", eid: "grouped-damage" });
  await phone.settle();
  const uploader = () => Object.values<any>(all).find((one) => one.k === "grouped-photos" && one.photoUploaded);
  const counts = [];
  uploader().photoUploaded("box.jpg", "");
  for (const supplier of ["Calder", "Bright"]) {
    await choose(supplier);
    counts.push(uploader().photoNum);
  }
  expect(counts).toEqual([0, 1]);
});

it("at all groups at once, panels that people have seen show what is chosen next", async () => {
  const document: any = await open("filmsOfAnyKind");
  const { model } = document;
  const goTo = async (eid: string) => {
    model.slice({ type: 3, tks: "any-panels", eid });
    await phone.settle();
  };
  await goTo("any-audience-panel");
  await goTo("any-studio-panel");
  const { ck, ckey: ctlKey, tks } = model.getLayoutUnitDefn("any-Genre", "L1");
  model.slice({ type: 2, ck, ctlKey, tks, eid: "hDrama;genre" });
  await phone.settle();
  await goTo("any-audience-panel");
  const shown = ["any-studio", "any-audience"].map((k) => !!findGrid(k));
  expect(shown).toEqual([true, true]);
});

it('filters that wait for "Apply" belong to the group in which they were chosen', async () => {
  const document: any = await open("filmsOfKinds");
  const panel = () => Object.values<any>(all).find((one) => one.k === "kinds-filters" && one.isPanelStack);
  const choice = { ctlKey: "kinds-Genre", eid: "hDrama;genre" };
  panel().bufferSlice(choice);
  document.view.reloadLayout();
  await phone.settle();
  expect(panel()._bufferedSlices).toEqual([choice]);
  document.onPageBy([{ id: "kind", tp: 12, v: "hFactual;kind" }], () => {});
  await phone.settle();
  expect(panel()._bufferedSlices).toBeUndefined();
  // In a newer version it is the same group.
  panel().bufferSlice(choice);
  phone.server.server.settings.version = "newer";
  document.checkCache();
  await phone.settle();
  expect(panel()._bufferedSlices).toEqual([choice]);
});

it("who is at the top of a page is so at the next supplier, and who has read on stays at what they read", async () => {
  await open("supplierVisits");
  const viewer = () => current().view.getCurrentView();
  const places = [];
  // Only the first supplier has the part at the top, which is 160 pixels high.
  for (const y of [0, 100, 260]) {
    viewer()._scroller.scrollTo(0, y);
    viewer().scrollDone(viewer().getScrollPos());
    await choose("Calder");
    places.push(viewer().getScrollPos().y);
    await choose("Bright");
  }
  expect(places).toEqual([0, 90, 100]);
});
