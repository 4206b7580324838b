/** A document in which people take photos of one item at a time: each item has rows with the same numbers. */
import { expect, it } from "vitest";
import "../../imagelayout/PhotoUploader";
import { all } from "../../core/registry";
import { joined } from "../../models/doc/document.fixture";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";

const ITEMS = ["Kettle", "Lamp", "Mixer", "Radio"];
const DOCUMENT = { did: "delivery", st: 14081, pid: PROJECT };
let phone: StartedApp;
const current = (): any => (phone.app.rootController as any).getCurrent();
const uploader = () => Object.values<any>(all).find((one) => one.k === "chosen" && one.txModel === current().model);

async function open(): Promise<void> {
  phone = await startApp({ tp: 3, rs: DOCUMENT });
  current().view.showLayout({ k: "L3" });
  await phone.settle();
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
const bring = (name: string) => uploader().photoUploaded(`${name}.jpg`, "");

function take(name: string): void {
  uploader().touchTap();
  bring(name);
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
