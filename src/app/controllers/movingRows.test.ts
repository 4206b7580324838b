import "../../../css/android/all.css";
import "../../documents/graphs/DocGridGraph";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import { expect, it, vi } from "vitest";
import { ask } from "../../../simulator/tasks/ask.fixture";
import { PROJECT_ID } from "../../../simulator/tasks/session";
import { seeded } from "../../core/random.fixture";
import { all } from "../../core/registry";
import { BarcodeReader } from "../../host/BarcodeReader";
import { nameRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";
import { finger } from "../../widgets/touch/fingers.fixture";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

const DOCUMENT = "movingRows";
const [SUBMIT, RECALCULATE] = [8, 16];
const MOODS = ["normal", "slow", "failing"] as const;

/** What the grid's data say of each of the goods. */
function countsIn(data: GridData): Map<string, string> {
  const names = [...nameRows(data).values()];
  return new Map(data.gvs!.items!.map(({ items }, row) => [names[row]!.text, items![0]!.v!]));
}

/** What the server holds of a document, in its first layout. */
async function readStored({ server }: StartedApp["server"], objectID: string, k: string): Promise<Map<string, string>> {
  const { id: messageID } = await ask(server, "RWExecute", { objectID });
  const { data } = await ask(server, "docRefresh", { messageID });
  const units: any[] = data.layouts[0].sections[0].subsections[0].objects;
  return countsIn(units.find((unit) => unit.k === k));
}

it.each([
  ["most", 1, MOODS],
  ["few", 3, MOODS],
  ["blocks", 7, MOODS],
  ["submitted", 1, MOODS],
  ["graph", 9, MOODS],
  // Some requests are never answered.
  ["most", 500, ["normal", "silent"] as const],
])(
  "each number stays with its goods while the server sorts or filters by it, or people are told: %s %i",
  async (k, seed, moods) => {
    const random = seeded(seed);
    const phone = await startApp({ tp: 3, rs: { did: DOCUMENT, st: 14081, pid: PROJECT } });
    const { server } = phone.server;
    const document = (phone.app.rootController as any).getCurrent();
    const { model, view } = document;
    if (k !== "most") view.showLayout({ k });
    await phone.settle(3000);
    const grid = () => findGrid(`goods-${k}`);
    const entered = new Map<string, string>();
    for (let step = 0; step < 60; step++) {
      const chance = random(10);
      if (chance < 5) {
        // The way back to the layout may have failed.
        if (!grid()) view.showLayout({ k });
        const { kc = {}, interactiveCellsArray: cells } = grid() ?? {};
        const keys = Object.keys(kc).filter((key) => kc[key].isMv && !kc[key].row.text.endsWith("Total"));
        const key = keys[random(keys.length)];
        if (!key) continue;
        // Behind their shelf.
        const goods = kc[key].row.text.split(" ").at(-1);
        const counter = grid().controlOf(Number(key));
        if (random(2)) {
          for (let taps = 1 + random(3); taps && !counter.isHandedOver; taps--) {
            counter.stepBy(1);
            entered.set(goods, `${counter.numericValue}`);
            await phone.settle(random(40));
          }
          continue;
        }
        counter.finishInput();
        const value = `${random(20) * 5 + 1}`;
        entered.set(goods, value);
        grid().dataChanged(Number(key), cells[key].rv, { v: value, dv: value });
      } else if (chance === 8) model.sendTransactionActions("", RECALCULATE);
      else if (chance === 9) {
        for (const layout of ["shelves", k]) {
          view.showLayout({ k: layout });
          await phone.settle(5000);
        }
      } else if (chance === 5) server.settings.server = moods[random(moods.length)]!;
      else await phone.settle([20, 300, 1500, 5000][random(4)]);
    }
    server.settings.server = "normal";
    if (!grid()) view.showLayout({ k });
    await phone.settle(60_000);
    model.sendTransactionActions("", SUBMIT);
    await phone.settle(5000);
    // Who waits for an answer that never comes stops it, and submits again.
    if (model.hasEdits()) {
      phone.app.cancelRequests();
      await phone.settle(5000);
      model.sendTransactionActions("", SUBMIT);
    }
    await phone.settle(5000);

    const stored = await readStored(phone.server, DOCUMENT, "goods-most");

    const told = vi.mocked(window.alert).mock.calls.join();
    const wrong = [...entered].filter(([goods, value]) => stored.get(goods) !== value && !told.includes(`${goods}: `));
    expect(wrong).toEqual([]);
    for (const [goods, count] of countsIn(grid().gridData)) expect([goods, count]).toEqual([goods, stored.get(goods)]);
  },
);

/** A list in which people type, scroll and go to other layouts. `first` is that of the first layout. */
async function openList(did: string, k: string, unit: string, first = "goods-most") {
  const phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  const controller = (phone.app.rootController as any).getCurrent();
  const { model, view } = controller;
  const { settings } = phone.server.server;
  const before = await readStored(phone.server, did, first);
  const entered = new Map(before);
  let shown = unit;
  const zones = () => findGrid(shown).zones;
  const rows = (slot: string): HTMLTableRowElement[] => [...zones()[slot].tableNode.rows];
  const inputOf = (row: number) => rows("_BR")[row]!.querySelector("input")!;
  const list = {
    settings,
    settle: phone.settle,
    /** The goods, from the first row on, each with the number beside it. */
    read: () => rows("_BL").map((row, at) => [row.textContent.trim(), inputOf(at)?.value] as const),
    /** The goods whose boxes are ticked. */
    readMarks: () =>
      rows("_BL").flatMap((row) => (row.querySelector(".checked") ? row.lastElementChild!.textContent.trim() : [])),
    async show(layout: string, itsUnit = unit) {
      shown = itsUnit;
      view.showLayout({ k: layout });
      await phone.settle();
    },
    async scrollTo(at: number, most = 3) {
      // Rows are as high as they were taken to be only when they are there.
      for (let times = 0; times < most; times++) {
        for (const scroller of findGrid(shown)._scroller.y) scroller.scrollTo(0, at);
        findGrid(shown).restVertically();
        await phone.settle(3000);
      }
    },
    async count(row: number, value: number, time?: number) {
      const input = inputOf(row);
      entered.set(rows("_BL")[row]!.textContent.trim(), `${value}`);
      input.focus();
      input.value = `${value}`;
      input.dispatchEvent(new InputEvent("input", { bubbles: true }));
      input.blur();
      await phone.settle(time);
    },
    /** Taps plus or minus of these goods. The finger stays where it is, and meets what stands there by then. */
    async tap(goods: string, sign: "plus" | "minus", times: number, pause: number) {
      const input = inputOf(list.read().findIndex(([name]) => name === goods));
      const { left, top, width, height } = input
        .closest(".zorvquib-StepperDIC")!
        .querySelector(`.${sign}`)!
        .getBoundingClientRect();
      for (; times; times--) {
        await finger.tap(left + width / 2, top + height / 2);
        await phone.settle(pause);
      }
    },
    /** Taps the number of these goods, and types another one with so much time before each key. */
    async type(goods: string, value: string, pause: number) {
      const input = inputOf(list.read().findIndex(([name]) => name === goods));
      input.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
      input.focus();
      input.click();
      entered.set(goods, value);
      for (const key of value) {
        await phone.settle(pause);
        document.execCommand("insertText", false, key);
      }
    },
    stop: () => phone.app.cancelRequests(),
    /** Another unit has the server calculate. */
    async calculateElsewhere() {
      model.sendTransactionUpdates();
      await phone.settle(600);
    },
    /** The phone was turned, or has a network again. */
    reload: () => view.reloadLayout(),
    async sort(isAscending: boolean, time?: number) {
      const { model } = findGrid(shown);
      model.sort(
        model.getSortGridAction(undefined, "12!goods!name!21!!1", 1, isAscending),
        controller._getXtabCallback(model.xtab),
      );
      await phone.settle(time);
    },
    async connect(isOnline: boolean, time = 3000) {
      phone.answers["isOnline"] = isOnline;
      settings.network = isOnline ? "online" : "offline";
      phone.app.onConnectivityChanged(isOnline);
      await phone.settle(time);
    },
    async choose(choice: object) {
      model.slice({ type: 2, ...choice });
      await phone.settle();
    },
    async submitInVain() {
      settings.server = "failing";
      model.sendTransactionActions("", SUBMIT);
      await phone.settle();
    },
    /** Without a network; the phone sends it when that is back. */
    async submitLater() {
      await list.connect(false);
      model.sendTransactionActions("", SUBMIT);
      await phone.settle();
      await list.connect(true);
      expect(phone.server.server.sendWaiting(PROJECT_ID)).toBe(true);
    },
    /** Each of the goods has what was entered for it, or what it had. */
    async submit() {
      settings.server = "normal";
      model.sendTransactionActions("", SUBMIT);
      await phone.settle(15_000);
      expect([...(await readStored(phone.server, did, first))].sort()).toEqual([...entered].sort());
    },
  };
  await list.show(k);
  return list;
}

it("the first rows take counts after one in the last rows, and show them", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  await list.scrollTo(1e5);
  await list.count(19, Number(list.read()[18]![1]) + 1);
  await list.scrollTo(0);
  await list.count(2, Number(list.read()[2]![1]) + 1);
  await list.submit();
});

it("a count finds its goods when their rows have moved, and people have been at another layout", async () => {
  const list = await openList(DOCUMENT, "few", "goods-blocks");
  await list.show("blocks");
  await list.scrollTo(1e5);
  await list.count(19, 999);
  await list.connect(false);
  await list.show("few");
  await list.show("blocks");
  await list.count(2, 777);
  await list.connect(true);
  await list.submit();
});

it("a count finds its goods when the answer that moves them comes while people are at another layout", async () => {
  const list = await openList("afterSubmit", "both", "sums-above", "again-list");
  await list.show("sums");
  list.settings.server = "slow";
  await list.count(2, 998, 2750);
  await list.connect(false, 100);
  await list.show("both");
  await list.connect(true);
  await list.submit();
});

it("a count finds its goods when the server hears of their layout with a request for further rows", async () => {
  const list = await openList(DOCUMENT, "submitted", "goods-blocksSubmitted");
  await list.show("blocksSubmitted");
  await list.count(5, 998);
  await list.show("submitted");
  await list.connect(false);
  await list.show("blocksSubmitted");
  list.settings.server = "slow";
  await list.connect(true, 0);
  await list.scrollTo(1e5);
  await list.submit();
});

it.each(["submitted", "markedBlocks"])(
  "the last count of goods is stored when people have sorted since the first: %s",
  async (k) => {
    const list = await openList(DOCUMENT, k, `goods-${k}`);
    const [goods] = list.read()[2]!;
    const rowOf = () => list.read().findIndex(([name]) => name === goods);
    await list.count(rowOf(), 126);
    await list.sort(true);
    await list.count(rowOf(), 131);
    await list.submitLater();
    await list.submit();
  },
);

it("a count in the last rows is stored when people submit again after a submit that has failed", async () => {
  const list = await openList(DOCUMENT, "blocksSubmitted", "goods-blocksSubmitted");
  await list.scrollTo(1e5);
  await list.count(12, 510);
  await list.submitInVain();
  await list.submit();
});

it("a list whose sort was stopped on its way back still has all its goods", async () => {
  const list = await openList(DOCUMENT, "blocksSubmitted", "goods-blocksSubmitted");
  list.settings.server = "slow";
  await list.sort(true, 2500);
  list.stop();
  list.settings.server = "normal";
  await list.scrollTo(1e5);
  await list.scrollTo(0);
  expect(new Set(list.read().map(([name]) => name)).size).toBe(20);
});

it("marks stay with their goods when counts move rows in blocks that are out of view", async () => {
  const list = await openList(DOCUMENT, "markedBlocks", "goods-markedBlocks");
  const goods = list.read().map(([name]) => name);
  await list.count(6, Number(list.read()[4]![1]) + 1, 20);
  list.settings.server = "slow";
  await list.scrollTo(1e5, 1);
  await list.settle(1500);
  const late = list.read()[17]![0];
  await list.count(17, 996, 1500);
  list.settings.server = "normal";
  await list.settle(20_000);
  await list.scrollTo(0);
  expect(list.readMarks().sort()).toEqual([goods[6], late].sort());
  await list.submit();
});

it("a request for something else ticks no other goods while rows that have moved wait for people to leave them", async () => {
  const list = await openList(DOCUMENT, "markedBlocks", "goods-markedBlocks");
  const goods = list.read().map(([name]) => name);
  await list.type(goods[5]!, "999", 60);
  await list.type(goods[3]!, "98", 600);
  await list.calculateElsewhere();
  await list.type(goods[2]!, "97", 600);
  await list.calculateElsewhere();
  (document.activeElement as HTMLElement).blur();
  await list.settle();
  expect(list.readMarks().sort()).toEqual([goods[5], goods[3], goods[2]].sort());
  await list.submit();
});

it.each([
  ["before a first key", 100, 1000],
  ["between two keys", 300, 150],
])(
  "a number that people are in stays where it is when the rows come in another order %s",
  async (_when, wait, pause) => {
    const list = await openList(DOCUMENT, "most", "goods-most");
    const goods = list.read().map(([name]) => name);
    await list.type(goods[9]!, "991", 60);
    // The first answer moves the rows; the next ones are known to do so.
    for (const [value, at] of [
      ["72", 15],
      ["83", 4],
      ["94", 19],
    ] as const) {
      await list.type(goods[at]!, value, pause);
      expect(list.read().map(([name]) => name)).toEqual(goods);
      await list.settle(wait);
    }
    (document.activeElement as HTMLElement).blur();
    await list.settle();
    const counts = list.read().map(([, count]) => Number(count));
    expect(counts).toEqual([...counts].sort((a, b) => b - a));
    await list.submit();
  },
);

it("amounts typed down a list have their sums beside them, and go along when people choose other goods", async () => {
  const list = await openList("shopOrders", "L1", "orders", "orders");
  const goods = list.read().map(([name]) => name);
  for (const [at, amount] of ["20000000", "3", "7", "45", "9"].entries()) await list.type(goods[at]!, amount, 700);
  // The first one is beyond a limit that no value of the list had reached, and asks for a wider column.
  expect(findGrid("orders").zones._BR.tableNode.rows[0].textContent).toContain("48,000,000.00");
  await list.choose({ ctlKey: "department", tks: "orders", eid: "hSoil;department" });
  expect(list.read()[0]).toEqual(["Bark", "0"]);
  await list.submit();
});

it("what people type right after the network has come back stays, though the list was to come anew", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  await list.connect(false);
  // Its row is about to move.
  await list.count(1, 1);
  await list.connect(true, 0);
  await list.type(list.read()[1]![0], "64", 900);
  (document.activeElement as HTMLElement).blur();
  await list.settle();
  await list.submit();
});

it("people type on after a submit that has failed, and nothing covers the page", async () => {
  const list = await openList(DOCUMENT, "most", "goods-most");
  const [, second, , , fifth] = list.read().map(([name]) => name);
  await list.count(0, 101);
  await list.submitInVain();
  list.settings.server = "slow";
  const showProgress = vi.fn();
  vi.stubGlobal("zorvMobileApp", Object.assign(Object.create((globalThis as any).zorvMobileApp), { showProgress }));
  await list.type(second!, "157", 150);
  await list.type(fifth!, "45", 600);
  expect(showProgress).not.toHaveBeenCalled();
  (document.activeElement as HTMLElement).blur();
  await list.settle(20_000);
  await list.submit();
});

it.each([150, 400])("a finger that taps on while rows move, once in %i ms, counts no other goods", async (pause) => {
  const list = await openList(DOCUMENT, "most", "goods-most");
  const before = new Map(list.read());
  const readCounted = () => list.read().flatMap(([goods, count]) => (before.get(goods) === count ? [] : goods));
  const goods = list.read().map(([name]) => name);
  // It goes to the end of the list.
  await list.count(0, 0, 100);
  await list.tap(goods[2]!, "plus", 8, pause);
  expect(list.read().map(([name]) => name)).toEqual(goods);
  for (let left = 500; left && list.read()[0]![0] === goods[0]; left--) await list.settle(10);
  // These taps were on their way.
  await list.tap(list.read()[2]![0], "plus", 3, pause);
  expect(readCounted().sort()).toEqual([goods[0], goods[2]].sort());
  // Who taps on means the goods that are there by now.
  const seen = list.read()[2]![0];
  await list.tap(seen, "plus", Math.ceil(2400 / pause), pause);
  expect(readCounted()).toContain(seen);
  await list.settle(600);
  const next = list.read()[3]![0];
  await list.tap(next, "plus", 1, pause);
  expect(readCounted()).toContain(next);
});

it("a finger that taps on counts no other goods when a picture moves the list; one that goes on down the list counts each", async () => {
  const list = await openList(DOCUMENT, "submitted", "goods-submitted");
  const goods = list.read().map(([name]) => name);
  let before = list.read();
  const findCounted = () => {
    const now = list.read();
    const counted = now.flatMap(([name, count], row) => (count === before[row]![1] ? [] : name));
    before = now;
    return counted;
  };
  for (const name of goods.slice(0, 3)) await list.tap(name, "plus", 1, 100);
  expect(findCounted()).toEqual(goods.slice(0, 3));
  const [row] = findGrid("goods-submitted").zones._BR.tableNode.rows;
  row.style.height = `${row.offsetHeight * 2}px`;
  await list.tap(goods[1]!, "plus", 3, 250);
  expect(findCounted()).toEqual([]);
  await list.settle(500);
  await list.tap(goods[1]!, "plus", 1, 250);
  expect(findCounted()).toEqual([goods[1]]);
  // Something else in between, such as the button of another panel, and the next goods have come there.
  row.style.height = "";
  await finger.tap(1, 1);
  await list.tap(goods[2]!, "plus", 1, 250);
  expect(findCounted()).toEqual([goods[2]]);
});

it("a finger that taps on counts no other goods when the list comes anew after it has moved or got another size", async () => {
  const list = await openList(DOCUMENT, "submitted", "goods-submitted");
  const tapOn = async () => {
    const before = list.read();
    await list.tap(before[5]![0], "plus", 3, 150);
    expect(list.read()).toEqual(before);
  };
  const [goods] = list.read()[5]!;
  await list.count(5, 0, 3000);
  await list.tap(goods, "plus", 1, 100);
  findGrid("goods-submitted").refresh();
  list.reload();
  await list.settle(200);
  expect(list.read()[5]![0]).not.toBe(goods);
  await tapOn();
  list.reload();
  await list.settle(200);
  await tapOn();
});

it("a list that comes anew while people are in a number keeps its place, and names beside their numbers", async () => {
  const list = await openList("warehouse", "L1", "warehouse-counts", "warehouse-counts");
  const topsIn = (slot: string): number[] =>
    Array.from(findGrid("warehouse-counts").zones[slot].tableNode.tBodies, (page: any) => page.offsetTop);
  await list.scrollTo(1500);
  const number = findGrid("warehouse-counts").zones._BR.tableNode.rows[35].querySelector("input");
  number.focus();
  number.click();
  list.reload();
  await list.settle();
  expect(findGrid("warehouse-counts").scrollboxTop).toBe(1500);
  await list.scrollTo(1e5);
  expect(topsIn("_BL")).toEqual(topsIn("_BR"));
});

it("a finger that catches a gliding list counts nothing", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  await list.scrollTo(1e5);
  await list.scrollTo(0);
  const counts = () => list.read().map(([, count]) => count);
  const before = counts();
  const grid = findGrid("goods-blocks");
  /** The goods in the middle of the list. */
  const find = () => {
    const middle = grid.domNode.getBoundingClientRect().top + 80;
    const buttons: HTMLElement[] = [...grid.domNode.querySelectorAll(".plus")];
    return list.read()[buttons.findIndex((button) => button.getBoundingClientRect().top > middle)]![0];
  };
  const up = { x: 0, y: 100 };
  const swipe = { delta: { x: 0, y: -100 }, accelDelta: up, velocity: { x: 0, y: 1 }, direction: { y: true }, evt: {} };
  grid.touchSwipeBegin(swipe);
  grid.touchSwipeEnd(swipe);
  await list.tap(find(), "plus", 1, 100);
  expect(counts()).toEqual(before);
  await list.tap(find(), "plus", 1, 100);
  expect(counts()).not.toEqual(before);
});

it("a count finds its goods when the network comes back while the list asks for further rows", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  await list.show("submitted", "goods-submitted");
  await list.count(12, 993);
  await list.submit();
  list.settings.server = "slow";
  await list.connect(false);
  await list.show("blocks", "goods-blocks");
  await list.count(1, 97, 5000);
  await list.connect(true, 20_000);
  await list.submit();
});

it("a count that was entered while the server calculated finds its goods in rows that nobody looks at", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  list.settings.server = "slow";
  await list.scrollTo(1e5);
  await list.scrollTo(0);
  await list.count(3, 992, 300);
  await list.scrollTo(1e5, 1);
  await list.count(18, 11, 500);
  await list.scrollTo(0);
  await list.settle(12_000);
  await list.submit();
  expect(window.alert).not.toHaveBeenCalled();
});

it("the end of a list to which people have swiped without a network comes with the network", async () => {
  const list = await openList(DOCUMENT, "blocksSubmitted", "goods-blocksSubmitted");
  const readAll = () => list.read().filter(([, count]) => count);
  await list.connect(false);
  await list.scrollTo(1e5);
  expect(readAll().length).toBeLessThan(20);
  await list.connect(true);
  expect(readAll().length).toBe(20);
});

it("a list that gets another size after a count still has all its goods", async () => {
  const list = await openList(DOCUMENT, "blocks", "goods-blocks");
  await list.scrollTo(1e5);
  await list.scrollTo(0);
  await list.count(0, 994, 3000);
  const grid = findGrid("goods-blocks");
  grid.height = "250px";
  grid.refresh();
  await list.settle(3000);
  const seen = new Set<string>();
  for (let at = 0; at < 1500; at += 200) {
    await list.scrollTo(at, 1);
    for (const [name, count] of list.read()) if (count) seen.add(name);
  }
  expect(seen.size).toBe(20);
});

it.each([
  ["at once", 0],
  ["with a calculation after each", 3000],
])("of a total and the counts below it the last one is stored: entered %s", async (_when, pause) => {
  const phone = await startApp({ tp: 3, rs: { did: DOCUMENT, st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  view.showLayout({ k: "shelves" });
  await phone.settle();
  for (const [goods, value] of [
    ["B Bolts", "30"],
    ["B Total", "100"],
    ["B Bolts", "7"],
  ] as const) {
    const grid = findGrid("goods-shelves");
    count(grid, Object.values<any>(grid.kc).find(({ isMv, row }) => isMv && row.text === goods).o, value);
    await phone.settle(pause);
  }
  model.sendTransactionActions("", SUBMIT);
  await phone.settle();
  expect((await readStored(phone.server, DOCUMENT, "goods-most")).get("Bolts")).toBe("7");
});

it("of two fields with one value the last entry is stored", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "afterSubmit", st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  view.showLayout({ k: "state" });
  await phone.settle();
  const find = (k: string) => Object.values<any>(all).find((one) => one.k === k && one.dicWidget);
  const enter = (k: string, v: string) => find(k).dataChanged(0, "", { v, dv: v });
  enter("above", "Fair");
  enter("below", "Wet");
  enter("above", "Best");
  model.sendTransactionActions("", SUBMIT);
  await phone.settle();
  expect([find("above").value, find("below").value]).toEqual(["Best", "Best"]);
});

it("of two lists with the same goods the last count is stored, also when its row isn't on show any more", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "afterSubmit", st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  const show = async (k: string) => {
    view.showLayout({ k });
    await phone.settle();
  };
  const countAdhesive = (k: string, value: string) => {
    const grid = findGrid(k);
    const { o } = Object.values<any>(grid.kc).find(({ isMv, row }) => isMv && row.text === "Adhesive");
    count(grid, o, value);
  };
  await show("both");
  countAdhesive("both-above", "3");
  await show("one");
  countAdhesive("shelf-list", "8");
  model.slice({ type: 2, ctlKey: "shelf", tks: "shelf-list", eid: "hB;shelf" });
  await phone.settle();
  await show("both");
  model.sendTransactionActions("", SUBMIT);
  await phone.settle();
  expect((await readStored(phone.server, "afterSubmit", "again-list")).get("Adhesive")).toBe("8");
});

/** Each count is another one: the server keeps those of former openings. */
let counted = 0;
const nextCount = () => `${--counted}`;
const withCount = (stored: Map<string, string>, value: string) =>
  [...stored].flatMap(([goods, count]) => (count === value ? goods : []));

it.each([
  ["submit it from there", false],
  ["come back first", true],
])(
  "a count whose calculation got lost before the phone was turned reaches no other goods when people %s",
  async (_what, returns) => {
    const phone = await startApp({ tp: 3, rs: { did: "bothSides", st: 14081, pid: PROJECT } });
    await phone.settle();
    const { model } = (phone.app.rootController as any).getCurrent();
    await phone.turn("landscape", 5000);
    const value = nextCount();
    const goods = count(findGrid("goods-lying"), 3, value);
    // The server has heard it, and sorted its rows.
    await phone.settle(345);
    phone.app.cancelRequests();
    await phone.turn("portrait", 5000);
    if (returns) await phone.turn("landscape", 5000);
    model.sendTransactionActions("", SUBMIT);
    await phone.settle();
    const told = vi.mocked(window.alert).mock.calls.join();
    expect(withCount(await readStored(phone.server, "bothSides", "goods-upright"), value)).toEqual([goods]);
    expect(told.includes(`${goods}: ${value}`)).toBe(!returns);
  },
);

it.each([
  ["don't come", 340, false],
  ["have waited for people", 1000, true],
])(
  "a count in rows that the server has sorted since reaches no other goods when they %s",
  async (_what, wait, isIn) => {
    const phone = await startApp({ tp: 3, rs: { did: DOCUMENT, st: 14081, pid: PROJECT } });
    const { model, view } = (phone.app.rootController as any).getCurrent();
    view.showLayout({ k: "blocks" });
    await phone.settle();
    const connect = async (isOnline: boolean) => {
      phone.answers.isOnline = isOnline;
      phone.server.server.settings.network = isOnline ? "online" : "offline";
      phone.app.onConnectivityChanged(isOnline);
      await phone.settle(3000);
    };
    if (isIn) findGrid("goods-blocks").zones._BR.tableNode.rows[6].querySelector("input").focus();
    count(findGrid("goods-blocks"), 2, nextCount());
    await phone.settle(wait);
    // The rows that are on their way belong to the last rendering.
    findGrid("goods-blocks").refresh();
    await phone.settle(20);
    phone.answers.isOnline = false;
    const value = nextCount();
    const goods = count(findGrid("goods-blocks"), 4, value);
    await connect(false);
    await connect(true);
    model.sendTransactionActions("", SUBMIT);
    await phone.settle();
    const told = vi.mocked(window.alert).mock.calls.join();
    const stored = withCount(await readStored(phone.server, DOCUMENT, "goods-most"), value);
    expect(stored).toEqual(told.includes(`${goods}: ${value}`) ? [] : [goods]);
  },
);

it("a code that is scanned while the phone is turned is submitted, also for a row that has still to come", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "scanned", st: 14081, pid: PROJECT } });
  const { model } = (phone.app.rootController as any).getCurrent();
  const codes = findGrid("codes");
  for (const scroller of codes._scroller.y) scroller.scrollTo(0, 1e5);
  codes.restVertically();
  await phone.settle();
  const key = Object.keys(codes.kc).find((one) => codes.kc[one].o === 14 && !codes.kc[one].isMv)!;
  codes.showPopupDIC(codes.nm[key]);
  // The list is below the end of the page then.
  await phone.turn("landscape");
  BarcodeReader.onBarcodeResult(phone.told["readBarcodes"]!.at(-1)![0], -1, "12345");
  await phone.settle();
  const sent = vi.spyOn(phone.server.server, "request");
  model.sendTransactionActions("", SUBMIT);
  await phone.settle();
  expect(decodeURIComponent(sent.mock.calls.join())).toContain(`ordinal="14" value="12345"`);
  expect(window.alert).not.toHaveBeenCalled();
});

it("a key that comes while an open editor is drawn anew is in its text", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "accident", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "L2" });
  await phone.settle();
  const things = findGrid("damaged");
  const key = Object.keys(things.kc).find((one) => !things.kc[one].isMv)!;
  const inputNode = () => things.controlOf(Number(key)).inputNode;
  const type = (text: string) => document.execCommand("insertText", false, text);
  things.showPopupDIC(things.nm[key]);
  await phone.settle();
  inputNode().focus();
  type("a");
  // Its headers may need another place as soon as they are measured.
  for (const key of "bc") {
    things.refresh();
    type(key);
  }
  await phone.settle();
  type("d");
  expect(inputNode().value).toBe("abcd");
});

it("a calculation that the server refuses is asked for again once people scroll to its rows", async () => {
  const phone = await startApp({ tp: 3, rs: { did: DOCUMENT, st: 14081, pid: PROJECT } });
  const { model, view } = (phone.app.rootController as any).getCurrent();
  view.showLayout({ k: "blocks" });
  await phone.settle();
  const grid = findGrid("goods-blocks");
  const asked = vi.spyOn(phone.server.server, "request").mockImplementation((payload, _id, answer) => {
    const isRefused = payload.includes("gridIncrementalFetch");
    setTimeout(() => answer(!isRefused, isRefused ? { message: "No", code: -5 } : {}), 100);
  });
  count(grid, 2, nextCount());
  // It takes the count along, and brings no rows.
  model.getDataService().saveThresholds({}, {});
  await phone.settle();
  const requests: number[] = [];
  for (const at of [1e5, 0, 1e5]) {
    asked.mockClear();
    for (const scroller of grid._scroller.y) scroller.scrollTo(0, at);
    grid.restVertically();
    await phone.settle();
    requests.push(asked.mock.calls.length);
  }
  expect(requests).toEqual([1, 0, 1]);
});

it.each([
  ["a calculation of the upper one", "above", false],
  ["a submit", "below", true],
])(
  "the sums of two lists are up to date when people count in the lower one after %s has failed",
  async (_what, list, isSubmit) => {
    const phone = await startApp({ tp: 3, rs: { did: "afterSubmit", st: 14081, pid: PROJECT } });
    const { view, model } = (phone.app.rootController as any).getCurrent();
    view.showLayout({ k: "sumsBlocks" });
    await phone.settle();
    const { settings } = phone.server.server;
    settings.server = isSubmit ? "normal" : "failing";
    count(findGrid(`sumsBlocks-${list}`), 3, nextCount());
    await phone.settle();
    settings.server = "failing";
    if (isSubmit) model.sendTransactionActions("", SUBMIT);
    await phone.settle();
    settings.server = "normal";
    count(findGrid("sumsBlocks-below"), 2, nextCount());
    await phone.settle();
    expect(model.hasOpenEdits).toBe(false);
  },
);
