/** A document in which people take photos of one item at a time: each item has rows with the same numbers. */
import { expect, it } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../imagelayout/PhotoUploader";
import { all } from "../../core/registry";
import { joined } from "../../models/doc/document.fixture";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

const ITEMS = ["Kettle", "Lamp", "Mixer", "Radio"];
let phone: StartedApp;
const current = (): any => (phone.app.rootController as any).getCurrent();
const uploader = (k = "chosen") =>
  Object.values<any>(all).find((one) => one.k === k && one.txModel === current().model);

async function show(k: string): Promise<void> {
  current().view.showLayout({ k });
  await phone.settle();
}

async function open(did = "delivery", layout = "L3"): Promise<void> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  await show(layout);
}

async function openAgain(): Promise<void> {
  for (const one of Object.values<any>(all)) one.destroy?.();
  await open();
}

function startChoosing(item: string): void {
  const selector = { ck: joined("L3", "item", "item"), ctlKey: "item", tks: "chosen", include: true };
  current().model.slice({ type: 2, ...selector, eid: `h${item};supplier` });
}

/** Answers how many photos the item has. */
async function choose(item: string): Promise<number> {
  startChoosing(item);
  await phone.settle();
  return uploader().photoNum;
}

async function countAll(): Promise<number[]> {
  const counts = [];
  for (const item of ITEMS) counts.push(await choose(item));
  return counts;
}

/** The phone app brings each photo when it has uploaded it. */
const bring = (name: string, k?: string) => uploader(k).photoUploaded(`${name}.jpg`, "");

function take(name: string, k?: string): void {
  uploader(k).touchTap();
  bring(name, k);
}

async function submit(): Promise<void> {
  current().model.sendTransactionActions(joined("L3", "chosen-submit", "chosen-submit"), 8);
  await phone.settle();
}

it("ten photos of several items leave room for others of each, also in the document that is opened again", async () => {
  await open();
  for (const [nth, item] of ITEMS.entries()) {
    expect(await choose(item)).toBe(0);
    for (let left = ITEMS.length - nth; left; left--) take(item);
  }
  await submit();
  await openAgain();
  expect(await countAll()).toEqual([4, 3, 2, 1]);
  take("Radio");
  await submit();
  expect([await countAll(), phone.told["showDialog"]]).toEqual([[4, 3, 2, 2], undefined]);
});

it("photos that were not submitted are offered with their item, when the page was closed", async () => {
  await open();
  await choose("Lamp");
  take("first");
  take("second");
  await openAgain();
  const offered = [];
  for (const item of ["Mixer", "Lamp"]) {
    await choose(item);
    offered.push(document.body.textContent!.match(/(\d|A) photos? w\w+ not submitted/)?.[0]);
  }
  expect(offered).toEqual([undefined, "2 photos were not submitted"]);
});

it("a photo that comes when something else was chosen is added to what it was taken for", async () => {
  await open();
  const before = await choose("Radio");
  take("first");
  startChoosing("Lamp");
  bring("second");
  await phone.settle();
  const lamps = uploader().photoNum;
  bring("third");
  expect(uploader().photoNum).toBe(lamps);
  expect(await choose("Radio")).toBe(before + 3);
  await submit();
  await openAgain();
  expect(await choose("Radio")).toBe(before + 3);
});

it.each([
  ["a window", "L5", "L6"],
  ["a panel that hadn't come with the document", "L6", "L5"],
])(
  "people who only look at what is chosen for their photos, in %s, find these when they come back",
  async (_where, layout, other) => {
    await open("yardChoices", layout);
    const k = `${layout}-photos`;
    take("first", k);
    take("second", k);
    const { model } = current();
    const [stack, panel] = [`${layout}-bins`, `${layout}-choose`];
    if (model.isInfoWindow(stack)) model.showInfoWin(stack, uploader(k).domNode, "h");
    else model.slice({ type: 3, tks: stack, ck: stack, eid: panel, sid: 1 });
    await phone.settle();
    expect(model.choices.knows(`${layout}-bin`)).toBe(true);
    await show(other);
    await show(layout);
    expect(uploader(k).photoNum).toBe(2);
  },
);

it("ten photos beside a list that the server calculates leave room for others", async () => {
  await open("afterSubmit", "photos");
  count(findGrid("photos-list"), 2, "96");
  await phone.settle();
  for (let nth = 0; nth < 10; nth++) take(`${nth}`, "photos-taken");
  expect(uploader("photos-taken").photoNum).toBe(10);
  current().model.sendTransactionActions(joined("photos", "photos-submit", "photos-submit"), 8);
  await phone.settle();
  expect(uploader("photos-taken").photoNum).toBe(0);
});
