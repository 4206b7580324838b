/** People count below filters that change other filters, or the lists of all layouts: each number stays with its goods. */
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../selectors/DocSelectorViewFactory";
import { describe, expect, it, vi } from "vitest";
import { PROJECT_ID } from "../../../simulator/tasks/session";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

let phone: StartedApp;
const current = (): any => (phone.app.rootController as any).getCurrent();
const find = (isMeant: (widget: any) => unknown) =>
  Object.values<any>(all).find((one) => one.hasRendered && one.controller === current() && isMeant(one));

const [SUPPLIER, HALL, CAME] = ["hall-supplier", "hall", "came-supplier"];
const choose = (selector: string, name: string) => async () => {
  const { content } = find(({ k, selectorControlChange }) => k === selector && selectorControlChange);
  content.doItemSelect(content.items.find(({ n }: any) => n === name));
  await phone.settle();
};
const show = (k: string) => async () => {
  current().view.showLayout({ k });
  await phone.settle();
};
const openPanel = (k: string) => async () => {
  find(({ isPanelStack, node }) => isPanelStack && node.data.panels.some((panel: any) => panel.k === k)).selectPanel(k);
  await phone.settle();
};
const swipeDown = async () => {
  const viewer = current().view.getSelectedLayoutWidget();
  viewer._scroller.scrollTo(0, 1000);
  viewer.scrollDone(viewer.getScrollPos());
  await phone.settle();
};
const openWindow = (k: string) => async () => {
  const { id } = current().model.getInfoWindow(k);
  current().view.showInfoWindow(id, k, document.body);
  await phone.settle();
};
const closeWindow = async () => phone.app.goBack();
const submit = async () => {
  find(({ aa }) => aa === 8).executeAction();
  await phone.settle();
};
const connect = async (isOnline: boolean) => {
  phone.answers["isOnline"] = isOnline;
  phone.server.server.settings.network = isOnline ? "online" : "offline";
  phone.app.onConnectivityChanged(isOnline);
  await phone.settle();
};
const numbersIn = (list: string): string[] => findGrid(list).gridData.gvs.items.map(({ items }: any) => items.at(-1).v);

type Steps = (() => Promise<void>)[];
/** What was submitted in one test is still there in the next. */
let entered = 0;
describe.each([
  ["with a network", false],
  ["when the network goes", true],
])("a number is stored for its goods alone %s", (_when, isLost) => {
  it.each<[where: string, did: string, before: Steps, list: string, after: Steps, back: Steps]>([
    [
      "of a hall that another supplier lacks",
      ...["chosenHalls", [], "hall-of-supplier"],
      [choose(SUPPLIER, "Dunmore"), choose(SUPPLIER, "Bright")],
      [choose(HALL, "North")],
    ],
    [
      "in a list that doesn't follow the supplier",
      ...["chosenHalls", [choose(SUPPLIER, "Calder")], "hall-of-all"],
      [],
      [choose(HALL, "South"), choose(HALL, "North")],
    ],
    [
      "in a list to which people swipe after they have chosen",
      ...["hallsOnOnePage", [choose(SUPPLIER, "Calder"), swipeDown], "far-of-all"],
      [],
      [],
    ],
    [
      "in a panel to which they go after that",
      ...[
        "chosenHalls",
        [
          show("L2"),
          openPanel("panel-of-all-panel"),
          openPanel("panel-of-supplier-panel"),
          choose(SUPPLIER, "Calder"),
          openPanel("panel-of-all-panel"),
        ],
        "panel-of-all",
      ],
      [],
      [],
    ],
    [
      "in a layout to which they go after that",
      ...["chosenHalls", [show("L3"), show("L1"), choose(SUPPLIER, "Calder"), show("L3")], "alone-of-all"],
      [],
      [],
    ],
    [
      "in a layout after they have chosen a supplier that lacks the hall",
      ...["chosenHalls", [show("L3"), show("L1"), choose(SUPPLIER, "Dunmore"), show("L3")], "alone-of-all"],
      [],
      [],
    ],
    [
      "in a panel after they have chosen a supplier that lacks the hall",
      ...[
        "chosenHalls",
        [
          show("L2"),
          openPanel("panel-of-all-panel"),
          openPanel("panel-of-supplier-panel"),
          choose(SUPPLIER, "Dunmore"),
          openPanel("panel-of-all-panel"),
        ],
        "panel-of-all",
      ],
      [],
      [],
    ],
    [
      "in a panel that came with the document, to which they swipe after that",
      ...["hallsOnOnePage", [choose(SUPPLIER, "Dunmore"), swipeDown, swipeDown, openPanel("low-of-all-panel")]],
      ...["low-of-all", [], []],
    ],
    [
      "in a window that they have seen before, with the same goods",
      ...[
        "chosenHalls",
        [show("L5"), openWindow("halls-window"), closeWindow, choose(SUPPLIER, "Calder"), openWindow("halls-window")],
        "window-of-all",
      ],
      [],
      [],
    ],
    [
      "after a look at a filter that has lost its choice out of sight",
      ...[
        "chosenHalls",
        [
          show("L2"),
          openPanel("hall-panel"),
          ...["South", "North"].map((name) => choose(HALL, name)),
          openPanel("hall-supplier-panel"),
          choose(SUPPLIER, "Dunmore"),
          openPanel("hall-panel"),
        ],
        "panel-of-supplier",
      ],
      [],
      [],
    ],
    [
      "in a list that follows its filter by a group of the layout",
      ...["chosenHalls", [show("L4")], "grouped-halls"],
      [choose("hall-grouped", "Bright")],
      [choose("hall-grouped", "Bright")],
    ],
    [
      "in another layout than the filter",
      ...["filteredDeliveries", [choose(CAME, "Bright"), show("L2")], "came-damaged"],
      [show("L1"), choose(CAME, "Calder"), show("L2")],
      [show("L1"), choose(CAME, "Bright"), show("L2")],
    ],
  ] as any)("%s", async (_where, did, before, list, after, back) => {
    phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
    phone.app.getConfiguration().setRealPid(PROJECT, PROJECT_ID);
    const heard = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
    for (const step of before) await step();
    const value = `${++entered}`;
    const wanted = numbersIn(list).with(0, value);
    count(findGrid(list), 0, value);
    for (const step of after) await step();
    // Those of other goods, by now.
    const others = numbersIn(list);
    if (after.length) expect(others).not.toEqual(wanted);
    if (isLost) {
      await connect(false);
      await submit();
      await connect(true);
      phone.app.onSubmitTransactionQueueDone(phone.server.server.sendWaiting(PROJECT_ID));
      await phone.settle();
    }
    // What was entered for earlier choices has stayed.
    const isLeft = isLost && after.length > 0;
    expect([heard.mock.calls.length, current().model.hasEdits()]).toEqual([Number(isLeft), isLeft || !isLost]);
    if (isLeft || !isLost) await submit();
    if (after.length) expect(numbersIn(list)).toEqual(others);
    for (const step of back) await step();
    expect(numbersIn(list)).toEqual(wanted);
    expect(heard).toHaveBeenCalledTimes(Number(isLeft));
  });
});

it("a list to read in a panel out of sight follows a choice that another one has lost", async () => {
  phone = await startApp({ tp: 3, rs: { did: "hallsOnOnePage", st: 14081, pid: PROJECT } });
  const steps = [swipeDown, swipeDown, openPanel("low-of-all-read-panel"), openPanel("low-of-all-panel")];
  for (const step of steps) await step();
  const before = numbersIn("low-of-all");
  for (const step of [choose(SUPPLIER, "Dunmore"), openPanel("low-of-all-read-panel")]) await step();
  expect(numbersIn("low-of-all-read")).toEqual(numbersIn("far-of-all"));
  expect(numbersIn("far-of-all")).not.toEqual(before);
});
