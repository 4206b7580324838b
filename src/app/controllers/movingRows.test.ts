import "../../documents/graphs/DocGridGraph";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import { expect, it, vi } from "vitest";
import { ask } from "../../../simulator/tasks/ask.fixture";
import { seeded } from "../../core/random.fixture";
import { all } from "../../core/registry";
import { nameRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";
import { PROJECT, startApp } from "../app.fixture";

const DOCUMENT = "movingRows";
const [SUBMIT, RECALCULATE] = [8, 16];
const MOODS = ["normal", "slow", "failing"] as const;

/** What the grid's data say of each of the goods. */
function countsIn(data: GridData): Map<string, string> {
  const names = [...nameRows(data).values()];
  return new Map(data.gvs!.items!.map(({ items }, row) => [names[row]!.text, items![0]!.v!]));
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
    const grid = () => Object.values<any>(all).find((one) => one.k === `goods-${k}` && one.hasRendered && one.zones);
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

    const { id: messageID } = await ask(server, "RWExecute", { objectID: DOCUMENT });
    const { data } = await ask(server, "docRefresh", { messageID });
    const units: any[] = data.layouts[0].sections[0].subsections[0].objects;
    const stored = countsIn(units.find(({ k: key }) => key === "goods-most"));
    const told = vi.mocked(window.alert).mock.calls.join();
    const wrong = [...entered].filter(([goods, value]) => stored.get(goods) !== value && !told.includes(`${goods}: `));
    expect(wrong).toEqual([]);
    for (const [goods, count] of countsIn(grid().gridData)) expect([goods, count]).toEqual([goods, stored.get(goods)]);
  },
);
