import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import { describe, expect, it, vi } from "vitest";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { childrenOf, findParent } from "../../models/doc/tree";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { pageOf } from "./_HasPageBy";
import { SENT } from "./_KeepsUpToDate";
import type { DocumentController } from "./DocumentController";
import { count, findGrid } from "./grids.fixture";
import { lockFor, restoreLock, UNCHANGED } from "./orientationLock";

let phone: StartedApp;
const last = (name: string) => phone.told[name]?.at(-1);
const root = () => phone.app.rootController as any;
const current = () => root().getCurrent();
const messages = () => vi.mocked(window.alert).mock.calls.map(([text]) => text);

async function open(did = "regions"): Promise<DocumentController> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  return current();
}

const anyWay = { iw: false, or: 3 };
it.each([
  [
    "locks what all layouts but windows share",
    [{ or: 1 }, { or: "1" }, { or: 2, iw: true }],
    0,
    ["lock 1"],
    0,
    ["release"],
  ],
  ["turns another lock", [{ or: 2 }], 1, ["lock 2"], 1, ["lock 1"]],
  ["keeps a lock that fits", [{ or: 2 }], 2, [], UNCHANGED, []],
  ["frees the screen for layouts that differ", [{ or: 1 }, { or: 2 }], 2, ["release"], 2, ["lock 2"]],
  ["leaves a free screen to layouts that fit both ways", [anyWay], 0, [], UNCHANGED, []],
  ["leaves all to a document without layouts", [{ or: 1, iw: true }], 2, [], UNCHANGED, []],
])("a document %s, and gives it back", async (_, layouts, lock, atFirst, kept, atEnd) => {
  phone = await startApp({ tp: 1 });
  const done: string[] = [];
  let now = lock;
  const host = {
    getLockedOrientation: () => now,
    lockOrientation: (orientation: number) => void done.push(`lock ${(now = orientation)}`),
    releaseOrientation: () => void (now = done.push("release") && 0),
  };
  vi.stubGlobal("zorvMobileApp", host);
  const before = lockFor(layouts as any);
  await phone.settle(0);
  expect([before, done.splice(0)]).toEqual([kept, atFirst]);
  restoreLock(before);
  await phone.settle(0);
  expect([done, now]).toEqual([atEnd, lock]);
});

it("gives the screen free after another one that was opened from its window", async () => {
  const document = await open("world");
  let lock = 0;
  const host = {
    getLockedOrientation: () => lock,
    lockOrientation: (orientation: number) => void (lock = orientation),
    releaseOrientation: () => void (lock = 0),
  };
  vi.stubGlobal("zorvMobileApp", Object.assign(Object.create((globalThis as any).zorvMobileApp), host));
  const follow = async (url: string) => {
    document.onLink(document, { url });
    await phone.settle();
  };
  await follow("zorv://document?evt=2048500&panelName=about");
  expect(lock).toBe(1);
  await follow("zorvWeb?evt=3140&documentID=glance");
  phone.app.goBack();
  await phone.settle();
  expect([current(), lock]).toEqual([document, 0]);
});

it("drills one at a time, and again after one that failed", async () => {
  const document = await open();
  const widget: any = { k: "gridNone" };
  const drill = { drillPathKey: "year", drillPathIndex: 0, drillElements: "hAustria;country" };
  const settings = phone.server.server.settings;
  settings.server = "failing";
  document.onDrill(widget, { ...drill });
  document.onDrill(widget, { ...drill });
  await phone.settle();
  expect([phone.server.sent.filter(({ taskId }) => taskId === "RWGridDrillToReport").length, current()]).toEqual([
    1,
    document,
  ]);
  expect(messages().length).toBe(1);
  settings.server = "normal";
  document.onDrill(widget, { ...drill });
  await phone.settle();
  expect([current().type, current().prevController === document, messages().length]).toEqual(["Xtab", true, 1]);
});

it.each([
  ["a document", { did: "warehouse", st: 14081 }],
  ["a report", { did: "plain", st: 768 }],
])("who has followed a link from %s comes back to the same rows", async (_, object) => {
  phone = await startApp({ tp: 3, rs: { ...object, pid: PROJECT } });
  const start = current();
  const grid = Object.values<any>(all).find((one) => one.zones && one.hasRendered && one._TMAX?.y);
  for (const scroller of grid._scroller.y) scroller.scrollTo(0, 300);
  await phone.settle();
  const firstRow = () => grid.zones._BR.tableNode.getBoundingClientRect().top;
  const place = firstRow();
  start.onLink(grid, { url: "zorvWeb?evt=3140&documentID=glance" });
  await phone.settle();
  expect([current().prevController === start, grid.hasRendered]).toEqual([true, false]);
  phone.app.goBack();
  await phone.settle();
  expect([grid.hasRendered, grid.tPos.y, firstRow()]).toEqual([true, 300, place]);
});

it("a report that people turn to another page or sort begins at the top, at the same columns, and a newer version leaves them their place", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "paged", st: 768 });
  await phone.settle();
  const report = current();
  const { view } = report;
  const scroll = () => {
    for (const scroller of [...view._scroller.x, ...view._scroller.y]) scroller.scrollTo(999, 300);
  };
  const findPlace = async () => {
    await phone.settle();
    return [view.tPos.x > 0 && view.tPos.x === -view._TMAX.x, view.tPos.y];
  };
  scroll();
  phone.server.server.settings.version = "newer";
  report.checkCache();
  const places = [await findPlace()];
  report.onPageBy(pageOf(report.pageByData, [report.pageByData.es.length - 1]), () => {});
  places.push(await findPlace());
  scroll();
  report.onSort({ sortKey: "region", isAsc: true });
  places.push(await findPlace());
  expect(places).toEqual([
    [true, 300],
    [true, 0],
    [true, 0],
  ]);
});

it("is told from those of other projects that are called the same", async () => {
  const { ttl }: any = await open();
  const [server] = phone.app.getConfiguration().getWebServersList();
  server!.pl!.push({ pid: "P2", pn: "Copy", sn: "s" });
  phone.app.setCurrentProjectId("P2");
  root().updateLastOpened({ did: "regions", st: 14081, n: ttl });
  expect(last("setLastOpened")![2]).toEqual([`${ttl} (Sales)`]);
  root().updateLastOpened({ did: "other", st: 14081, n: "Other" });
  expect(last("setLastOpened")![2]).toEqual([`${ttl} (Copy)`, `${ttl} (Sales)`]);
});

it("does what special links ask, and no more", async () => {
  const document: any = await open();
  const follow = (url: string) => document.onLink(document, { url });
  document.view.getSelectedLayoutWidget = () => ({
    gb: {
      groupbys: [
        {
          k: "G1",
          unit: {
            target: { did: "U1", n: "Region" },
            elms: [
              { n: "North", v: "n" },
              { n: "South", v: "s" },
            ],
            idx: 0,
          },
        },
      ],
    },
  });
  const group = vi.spyOn(document, "onGroupBy").mockImplementation((...args: any[]) => args[1]?.failure?.());
  follow("zorv://gb?a=U2&e=s");
  expect(group).not.toHaveBeenCalled();
  // The element can't be had: the user chooses.
  follow("zorv://gb?a=U1&e=x%20+%20y");
  expect(group.mock.lastCall![0]).toEqual({ groupbyKey: "G1", elementId: "x + y" });
  const list = JSON.parse(last("showDialog")![0]);
  expect(list).toMatchObject({ title: "Region", selectedIndex: 0 });
  (globalThis as any).zorvquib.all[list.quibId].onSelectionChange(1);
  expect(group.mock.lastCall![0]).toEqual({ groupbyKey: "G1", elementId: "s" });

  const field = { v: "old", valueNode: {}, hasRendered: true, dataChanged: vi.fn() };
  document.model.getFirstUnitInstanceByName = (name: string) => (name === "Amount" ? field : undefined);
  follow("zorv://document?evt=2048258&txData=Amount,50%;Other,1;Amount,+49%2030");
  expect(field.dataChanged).toHaveBeenCalledWith(0, "old", { dv: "50%", v: "50%" }, field.valueNode);
  expect(field.dataChanged.mock.lastCall![2]).toEqual({ dv: "+49 30", v: "+49 30" });

  follow("https://example.com/a?b=1");
  expect(last("openLink")).toEqual(["https://example.com/a?b=1", ""]);
  phone.told.openLink = [];
  follow("javascript:alert(document.cookie)");
  follow("zorv://document?evt=constructor");
  expect([phone.told.openLink, messages()]).toEqual([[], ["Error: This link can't be opened."]]);
  // As in a copy of the project that it names.
  follow("zorvWeb?evt=2048001&documentID=stock&Project=Original");
  expect(current()).not.toBe(document);
});

it.each<[string, (document: any) => void]>([
  ["was sent for", (document) => document.checkCache(undefined, undefined, undefined, SENT)],
  ["begins anew after a submit", (document) => document.onReExecute(document)],
])(
  "asks the questions of a newer version that %s once: who leaves them gets it when they are back from elsewhere",
  async (_why, run) => {
    phone = await startApp({ tp: 1 });
    root().jumpTo({ did: "chosenGoods", st: 14081 });
    await phone.settle();
    const prompt = current().prompts.get(0);
    prompt.setAnswerValue(prompt.suggestion.items.slice(0, 1));
    current().answerPrompts();
    await phone.settle();
    const document = current();
    // As where it was opened with a waiting submission, it knows no answers.
    document.model.setPrompts();
    run(document);
    await phone.settle();
    const find = () => [current().type, messages().filter((text) => text.startsWith("New prompts")).length];
    const goBack = async () => {
      phone.app.goBack();
      await phone.settle();
      return find();
    };
    expect(find()).toEqual(["Prompts", 1]);
    expect([...(await goBack()), document.isBehind]).toEqual(["Document", 1, true]);
    document.jumpTo({ did: "plain", st: 768 });
    await phone.settle();
    await goBack();
    expect([current(), document.isBehind]).toEqual([document, false]);
  },
);

describe("edits that were neither submitted nor discarded", () => {
  const question = () => [...document.querySelectorAll<any>(".zorvquib-CredentialsDialog")].at(-1);
  async function answer(index: number): Promise<void> {
    const button = question().querySelectorAll(".zorvquib-Button")[index];
    zorvquib.all[button.id].onclick({});
    zorvquib.all[question()?.id]?.close();
    await phone.settle(500);
  }

  /** A document below a folder, and what people write on its shelf. */
  async function openStock(): Promise<{ stock: any; write(text: string): void }> {
    phone = await startApp({ tp: 4, fd: { oi: { did: "folder-work", pid: PROJECT, st: 2048, t: 8 } } });
    root().jumpTo({ did: "counted", st: 14081 });
    await phone.settle();
    const stock = current();
    const write = (text: string) => stock.onLink(stock, { url: `zorv://document?evt=2048258&txData=Shelf,${text}` });
    return { stock, write };
  }

  const goTo = (act: number) =>
    phone.app.nativeBridge.selectNavItem({ queryKey: { act: `${act}`, fromNav: "true", n: "" } });
  it.each<[string, (stock: any) => void]>([
    ["the back key", () => phone.app.goBack()],
    ["the way up", () => phone.app.nativeBridge.goUp()],
    ["the way home", () => goTo(-1)],
    ["the subscriptions", () => goTo(8)],
    ["a link home", (stock) => stock.onLink(stock, { url: "zorv://app?evt=3995" })],
    ["the way up from what was opened from it", () => phone.app.nativeBridge.goUp()],
  ])("aren't lost by %s unless people agree", async (name, go) => {
    const { stock, write } = await openStock();
    write("Shelf%201");
    await phone.settle();
    if (name.includes("opened")) {
      root().jumpTo({ did: "plain", st: 768 });
      await phone.settle();
    }
    const before = current();
    for (const index of [0, 1]) {
      expect(question()).toBeUndefined();
      go(stock);
      expect([question().textContent.includes("discard your changes"), current()]).toEqual([true, before]);
      await answer(index);
    }
    expect([stock.destroyed, question()]).toEqual([true, undefined]);
  });

  it("aren't submitted any more once people have agreed, though a submit waits for its turn", async () => {
    phone = await startApp({ tp: 4, fd: { oi: { did: "folder-work", pid: PROJECT, st: 2048, t: 8 } } });
    root().jumpTo({ did: "movingRows", st: 14081 });
    await phone.settle();
    phone.server.server.settings.server = "slow";
    count(findGrid("goods-most"), 3, "777");
    // The server calculates.
    await phone.settle(1000);
    const sent = phone.server.sent.length;
    current().model.sendTransactionActions("most-submit", 8);
    phone.app.nativeBridge.goUp();
    await answer(1);
    await phone.settle(60_000);
    expect(phone.server.sent.slice(sent).map(({ taskId }) => taskId)).not.toContain("DocTransaction");
  });

  it("go with other answers only when people agree", async () => {
    phone = await startApp({ tp: 1 });
    root().jumpTo({ did: "chosenGoods", st: 14081 });
    await phone.settle();
    const run = async () => {
      const prompt = current().prompts.get(0);
      prompt.setAnswerValue(prompt.suggestion.items.slice(0, 1));
      current().answerPrompts();
      await phone.settle();
    };
    const runs = () => phone.server.sent.filter(({ taskId }) => taskId === "answerPrompts").length;
    await run();
    const document = current();
    document.model.noteEdit({ id: "W" }, "count", { r: 1, v: { v: 2 } });
    // A newer version gives way to the edit.
    document.checkCache(undefined, undefined, undefined, SENT);
    await phone.settle();
    document.reprompt();
    await run();
    expect([runs(), document.model.hasEdits(), document.isBehind]).toEqual([1, true, true]);
    await answer(1);
    await phone.settle();
    expect([runs(), document.model.hasEdits(), current()]).toEqual([2, false, document]);
    // It came with the answers.
    expect(document.isBehind).toBe(false);
  });

  it("end only when people agree with a document that runs again after a submit of others", async () => {
    const { stock, write } = await openStock();
    write("Shelf%201");
    for (const index of [0, 1]) {
      stock.onReExecute(stock);
      await answer(index);
      await phone.settle();
      expect(stock.model.hasEdits()).toBe(!index);
    }
  });

  it("are there again when people choose their document out of those that were open", async () => {
    const { stock, write } = await openStock();
    write("Shelf%201");
    const choose = async (did: string) => {
      root().jumpTo({ did, st: 14081, projectID: PROJECT });
      await phone.settle();
    };
    await choose("world");
    await choose("counted");
    expect([current(), question()]).toEqual([stock, undefined]);
    // Those of a document on the way back would be lost.
    await choose("everyField");
    const last = current();
    last.onLink(last, { url: "zorv://document?evt=2048258&txData=Driver,Wet" });
    await choose("counted");
    expect([current(), question().textContent]).toEqual([last, expect.stringContaining("Every field")]);
    await answer(1);
    expect(current()).toBe(stock);
  });

  it("are there again when a link or a submit leads back to their document, unless it chooses something there", async () => {
    const { stock, write } = await openStock();
    write("Shelf%201");
    const openWorld = async () => {
      root().jumpTo({ did: "world", st: 14081, projectID: PROJECT });
      await phone.settle();
      return current();
    };
    const follow = async (more = "") => {
      const from = await openWorld();
      from.onLink(from, { url: `zorvWeb?evt=3140&documentID=counted${more}` });
      await phone.settle();
    };
    await follow();
    expect(current()).toBe(stock);
    (await openWorld()).onExecuteNewObject({}, { did: "counted", objType: 55 });
    expect([current(), question()]).toEqual([stock, undefined]);
    await follow("&layoutIndex=0");
    expect([current() === stock, current().did]).toEqual([false, "counted"]);
  });

  it("stay with a link to the document that it stands in, which leads to its beginning", async () => {
    const document: any = await open("movingRows");
    document.view.showLayout({ k: "submitted" });
    await phone.settle();
    count(findGrid("goods-submitted"), 3, "777");
    document.onLink(document, { url: "zorvWeb?evt=3140&documentID=movingRows" });
    await phone.settle();
    expect([current(), document.model.hasEdits()]).toEqual([document, true]);
    expect(document.view.getCurrentLayout().k).toBe("most");
  });

  it("aren't taken for those that were made under the answers which a link hands on", async () => {
    phone = await startApp({ tp: 1 });
    const run = async (did: string, st: number) => {
      root().jumpTo({ did, st });
      await phone.settle();
      const prompt = current().prompts.get(0);
      prompt.setAnswerValue(prompt.suggestion.items.slice(0, 1));
      current().answerPrompts();
      await phone.settle();
      return current();
    };
    const goods = await run("chosenGoods", 14081);
    goods.model.noteEdit({ id: "W" }, "count", { r: 1, v: { v: 2 } });
    const regions = await run("prompted", 768);
    const link = { did: "chosenGoods", objType: 55 };
    regions.onExecuteNewObject({}, { ...link, linkAnswers: '<hl srct="2" aopam="1"><prms></prms></hl>' });
    await phone.settle();
    expect([goods.destroyed, regions.nextController.did]).toEqual([undefined, "chosenGoods"]);
    phone.app.goBack();
    regions.onExecuteNewObject({}, link);
    expect(current()).toBe(goods);
  });

  it("are those of a link, too, also in a window that was never open", async () => {
    const { stock } = await openStock();
    stock.onLink(stock, { url: "zorv://document?evt=2048258&txData=Remark,Wet" });
    await phone.settle();
    expect(phone.told["applyTransactionDataChange"]!.at(-1)![2]).toContain('"fieldKey":"remark"');
    expect([stock.model.hasEdits(), stock.model.getFirstUnitInstanceByName("Remark")]).toEqual([true, undefined]);
  });

  it("of a field below a group are told once, whatever group they were made in", async () => {
    const { model }: any = await open("supplierGroups");
    let sent = phone.server.sent.length;
    const remark = (v: string) => model.getUnitInstance("grouped-remark", 1).dataChanged(0, "", { v, dv: v });
    const choose = async (supplier: string) => {
      current().onGroupBy({ gbUnits: [{ key: "supplier", value: `h${supplier};supplier` }] });
      await phone.settle();
    };
    const submit = async () => {
      model.sendTransactionActions("", 8);
      await phone.settle();
      const changes = phone.server.sent.slice(sent).map(({ updateChanges }) => updateChanges);
      sent = phone.server.sent.length;
      return Array.from(changes.join().matchAll(/ value="(\w+)"/g), ([, value]) => value);
    };
    await choose("Calder");
    remark("first");
    await choose("Bright");
    remark("second");
    await choose("Calder");
    expect(await submit()).toEqual(["first", "second"]);
    phone.answers.isOnline = false;
    remark("third");
    expect(await submit()).toEqual(["third"]);
  });

  it("are asked about only while there are some", async () => {
    const { stock, write } = await openStock();
    write("Shelf%201");
    write("Shelf%202");
    await phone.settle();
    stock.model.sendTransactionActions("submit", 8);
    await phone.settle();
    phone.app.goBack();
    expect([question(), stock.destroyed]).toEqual([undefined, true]);
  });

  it("outlive a newer version on the server, which comes when they are submitted and nothing is open", async () => {
    const { stock, write } = await openStock();
    phone.server.server.settings.version = "newer";
    const executions = () => phone.server.sent.filter(({ taskId }) => taskId === "RWExecute").length;
    const comeBack = async () => {
      root().jumpTo({ did: "plain", st: 768 });
      await phone.settle();
      phone.app.goBack();
    };
    write("Shelf%201");
    await comeBack();
    await phone.settle();
    expect([executions(), stock.model.getFirstUnitInstanceByName("Shelf").rv]).toEqual([1, "Shelf 1"]);

    stock.model.sendTransactionActions("submit", 8);
    await comeBack();
    const dialog = phone.app.showDialog({ title: "Open" });
    await phone.settle();
    expect([executions(), phone.app.isDialogUp()]).toEqual([1, true]);
    dialog.close();
    await phone.settle();
    expect(executions()).toBe(2);
  });
});

it("answers that were given up don't come into force with a newer version", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "prompted", st: 768 });
  await phone.settle();
  const choose = (count: number) => {
    const prompt = current().prompts.get(0);
    prompt.setAnswerValue(prompt.suggestion.items.slice(0, count));
  };
  choose(1);
  current().answerPrompts();
  await phone.settle();
  const report = current();
  report.reprompt();
  choose(2);
  phone.app.goBack();
  phone.server.server.settings.version = "newer";
  report.checkCache();
  await phone.settle();
  const { promptsAnswerXML } = phone.server.sent.findLast(({ taskId }) => taskId === "reportExecute")!;
  expect(promptsAnswerXML.match(/<e /g)).toHaveLength(1);
});

it("a newer version shows the page that people were at, or the first one when that is gone", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "paged", st: 768 });
  await phone.settle();
  phone.server.server.settings.version = "newer";
  const report = current();
  const update = async () => {
    report.checkCache();
    await phone.settle();
    const { es, ph } = report.pageByData;
    const { ix } = ph.h.find(({ cet }: any) => cet);
    return [es[ix].en, report.view.gridData.gvs.items[0].items[0].v];
  };
  const first = await update();
  const { es, ph } = report.pageByData;
  const ix = es.findIndex(({ en }: any) => en === "1980");
  for (const item of ph.h) item.cet = Number(item.ix === ix);
  expect(await update()).toEqual(["1980", expect.not.stringContaining(first[1])]);
  report.pageByData.es[ix].ei = "gone";
  expect(await update()).toEqual(first);
});

it("refreshes itself while it is on the screen", async () => {
  const document: any = await open();
  document.model.rf = "30";
  const check = vi.spyOn(document, "checkCache").mockImplementation(() => {});
  document.afterViewVisible();
  await phone.settle(65_000);
  expect(check).toHaveBeenCalledTimes(2);
  // It would close what the user is at.
  const dialog = phone.app.showDialog({ title: "Open" });
  await phone.settle(65_000);
  expect(check).toHaveBeenCalledTimes(2);
  dialog.close();
  root().jumpTo({ did: "plain", st: 768 });
  await phone.settle(65_000);
  const before = check.mock.calls.length;
  await phone.settle(65_000);
  expect(check).toHaveBeenCalledTimes(before);
  phone.app.goBack();
  await phone.settle(35_000);
  expect(check.mock.calls.length).toBeGreaterThan(before);
});

it("a newer version keeps the layout, the panels and what was chosen in selectors, or people are told", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "world", st: 14081 });
  await phone.settle();
  const document: any = current();
  const { model, view } = document;
  const region = { ck: "L2\u001Echoose-region\u001Echoose-region", tks: "grid-countries", include: true };
  const choose = async (ctlKey: string) => {
    model.slice({ type: 2, ...region, ctlKey, eid: "hEurope;region" });
    await phone.settle();
  };
  const update = async () => {
    document.checkCache();
    await phone.settle();
    const dataOf = (layout: string, key: string): any =>
      childrenOf(findParent(model.getLayoutDataNode(layout), key))!.find(({ k }) => k === key);
    const chosen = dataOf("L2", "choose-region").ces.map(({ n }: any) => n);
    const { selKey } = dataOf("L1", "views");
    return [view.getCurrentView().k, selKey, chosen, dataOf("L2", "grid-countries").gvs.items.length];
  };
  model.slice({ type: 3, tks: "views", eid: "view-age" });
  await phone.settle();
  document.onLayoutChange(1);
  await phone.settle();
  await choose("choose-region");
  phone.server.server.settings.version = "newer";
  const europe = ["L2", "view-age", ["Europe"], 19];
  expect([await update(), await update()]).toEqual([europe, europe]);
  expect(messages()).toEqual([]);
  // What stands at a place of a graph may be something else by now.
  model.choices.take([{ act: "graphSelector", nodeKey: "graph" }], "L2", () => undefined);
  expect(await update()).toEqual(europe);
  const lost = expect.stringContaining("without what you had chosen");
  expect(messages()).toEqual([lost]);
  // The author has taken that selector out of the newer version.
  model.choices.take([{ act: "setSelectorElements", ctlKey: "gone" }], "L2", () => undefined);
  expect(await update()).toEqual(["L2", "view-people", ["(All)"], 62]);
  expect(messages()).toEqual([lost, lost]);
});

it("a newer version keeps the group, also one that was chosen while it was made", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "regionByRegion", st: 14081 });
  await phone.settle();
  const document: any = current();
  const region = () => {
    const { elms, idx } = document.model.getLayoutDataNode("L1").gbys.groupbys[0].unit;
    return elms[idx].v;
  };
  const choose = (value: string) => document.onGroupBy({ gbUnits: [{ key: "region", value }] });
  choose("hEurope;region");
  await phone.settle();
  phone.server.server.settings.version = "newer";
  document.checkCache();
  await phone.settle();
  expect([document.model.mid, region()]).toEqual([expect.not.stringMatching(/^MSG1$/), "hEurope;region"]);
  document.checkCache();
  await phone.settle(400);
  choose("hAmerica;region");
  await phone.settle();
  expect(region()).toBe("hAmerica;region");
});

it("a tablet shows charts and tables as they are beside its questions", async () => {
  phone = await startApp({ tp: 1 });
  phone.answers["isTablet"] = true;
  root().jumpTo({ did: "regions", st: 14081 });
  await phone.settle();
  const { view, frame } = current();
  const chart: HTMLCanvasElement = view.domNode.appendChild(document.createElement("canvas"));
  chart.getContext("2d")!.fillRect(0, 0, 20, 20);
  // Some charts have no room yet.
  view.domNode.prepend(Object.assign(document.createElement("canvas"), { width: 0 }));
  const copy: HTMLElement = frame.getMaskNode();
  const [, drawn] = copy.querySelectorAll("canvas");
  expect(drawn!.toDataURL()).toBe(chart.toDataURL());
  expect(copy.querySelector("style")?.textContent).toContain(".report-value");
});

it("the pages of a document are asked for once, though people tap again on a slow network", async () => {
  phone = await startApp({ tp: 1 });
  root().jumpTo({ did: "regionByRegion", st: 14081 });
  await phone.settle();
  const document: any = current();
  const answers: any[] = [];
  vi.spyOn(document.model, "getPageByTree").mockImplementation((callbacks) => answers.push(callbacks));
  const tree = document.pageByData;
  document.set("pageByData", undefined);
  document.showGroupByDialog();
  document.showGroupByDialog();
  // The phone's bar draws its buttons anew, and nobody taps.
  document.getPageByTree();
  const asked = () => phone.told.showDialog?.length ?? 0;
  const before = asked();
  for (const { success } of answers) success(structuredClone(tree));
  expect([answers.length, asked() - before]).toEqual([3, 1]);
});
