/** Documents of another host, whose model lacks what only the app's own has. */
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../selectors/DocSelectorViewFactory";
import { expect, it } from "vitest";
import { all } from "../../core/registry";
import { without } from "../../core/without.fixture";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

const OWN =
  "awaitedWindows awaitsVersion choiceFor findEdited findInfoWindow findKeyByName findUnitNode finishInput getFixedHeight " +
  "isEnding isOnShow leavesEdits";

let phone: StartedApp;
const find = (isMeant: (widget: any) => unknown) =>
  Object.values<any>(all).find((one) => one.hasRendered && isMeant(one));

/** Whether the count shows in the end, and whether it still waits. */
async function countAndPress(value: string, action: number): Promise<unknown> {
  count(findGrid("articles"), 0, value);
  const button = find(({ aa }) => aa === action);
  button.executeAction();
  await phone.settle();
  return [findGrid("articles").gridData.gvs.items[0].items[0].v === value, button.model.hasEdits()];
}

it.each<[what: string, did: string, act: () => Promise<unknown>, expected: unknown]>([
  ["a button submits", "suppliers", () => countAndPress("7", 8), [true, false]],
  ["a button discards", "suppliers", () => countAndPress("8", 4), [false, false]],
  [
    "filters that wait are applied",
    "filmsOfKinds",
    async () => {
      const panel = find(({ k, isPanelStack }) => isPanelStack && k === "kinds-filters");
      panel.bufferSlice({ ctlKey: "kinds-Genre", eid: "hDrama;genre", tks: "kinds-films" });
      const { applyEnabled } = panel;
      panel.applyBufferedSlices();
      await phone.settle();
      return [applyEnabled, JSON.stringify(phone.server.sent).includes("hDrama")];
    },
    [true, true],
  ],
])("%s", async (_, did, act, expected) => {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  await phone.settle();
  const { model } = (phone.app.rootController as any).getCurrent();
  const other = without(model, OWN);
  for (const one of Object.values<any>(all)) if (one.hasRendered && one.model === model) one.model = other;
  expect(await act()).toEqual(expected);
});
