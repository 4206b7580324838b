import "../../documents/graphs/DocGridGraph";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import { expect, it, vi } from "vitest";
import { ask } from "../../../simulator/tasks/ask.fixture";
import { seeded } from "../../core/random.fixture";
import { nameRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";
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
        const keys = Object.keys(kc).filter((key) => kc[key].isMv && !kc[key].goods.text.endsWith("Total"));
        const key = keys[random(keys.length)];
        if (!key) continue;
        // Behind their shelf.
        const goods = kc[key].goods.text.split(" ").at(-1);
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
    const turn = async (getOrientation: number) => {
      const getScreenDimensions = getOrientation === 2 ? "360|500" : "500|360";
      Object.assign(phone.answers, { getOrientation, getScreenDimensions });
      for (const name of ["orientationchange", "resize"]) window.dispatchEvent(new Event(name));
      await phone.settle(5000);
    };
    await turn(2);
    const value = nextCount();
    const goods = count(findGrid("goods-lying"), 3, value);
    // The server has heard it, and sorted its rows.
    await phone.settle(345);
    phone.app.cancelRequests();
    await turn(1);
    if (returns) await turn(2);
    model.sendTransactionActions("", SUBMIT);
    await phone.settle();
    const told = vi.mocked(window.alert).mock.calls.join();
    expect(withCount(await readStored(phone.server, "bothSides", "goods-upright"), value)).toEqual([goods]);
    expect(told.includes(`${goods}: ${value}`)).toBe(!returns);
  },
);

it("a count in rows that the server has sorted since reaches no other goods when they don't come", async () => {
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
  count(findGrid("goods-blocks"), 2, nextCount());
  await phone.settle(340);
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
});
