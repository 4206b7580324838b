/** What people sign and scan in views of the phone's own, while they turn it. */
import { expect, it } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../grid/zone/cleanMarkup";
import { counting } from "../../../simulator/samples/suppliers";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { BarcodeReader } from "../../host/BarcodeReader";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";

let phone: StartedApp;
const current = (): any => (phone.app.rootController as any).getCurrent();
const find = (k: string, wid = 1) =>
  Object.values<any>(all).find((one) => one.hasRendered && one.k === k && one.node?.data.wid === wid);

async function open(did: string, isTablet = false): Promise<void> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  phone.answers.isTablet = isTablet;
  phone.app.getSessionState = () => "";
}

async function scroll(y: number): Promise<void> {
  const viewer = current().view.getSelectedLayoutWidget();
  viewer._scroller.scrollTo(0, y);
  viewer.scrollDone(viewer.getScrollPos());
  await phone.settle();
}

async function openWindow(): Promise<void> {
  const { view, model } = current();
  view.showInfoWindow(model.getInfoWindow("second").id, "second", document.body);
  await phone.settle();
}

/** The phone is turned before it answers. */
async function bring(value: string): Promise<void> {
  await phone.turn("landscape");
  const [, answerTo] = phone.told["captureSignature"]?.at(-1) ?? [];
  if (answerTo) zorvquib.all[answerTo.split('"')[1]].signatureCaptured(value);
  else BarcodeReader.onBarcodeResult(phone.told["readBarcodes"]!.at(-1)![0], -1, value);
  await phone.settle();
}

const told = () => phone.server.sent.map(({ updateChanges = "" }) => updateChanges).join("");

it.each([
  ["signed in a field that the turned page has still to draw", "first-signed", false, () => scroll(1e4)],
  ["scanned in a window that a tablet closes", "second-seal", true, openWindow],
])(
  "what is %s reaches the server unseen, and shows after another layout and back",
  async (_what, k, isTablet, goTo) => {
    await open("everyField", isTablet);
    await goTo();
    find(k).dicWidget.showInPopup();
    await scroll(0);
    await bring("ada.png");
    expect(find(k)).toBeUndefined();
    for (const layout of ["L3", "L1"]) {
      current().view.showLayout({ k: layout });
      await phone.settle();
    }
    expect(told()).toContain(`rw_field_key="${k}" key="" columns="" types="3" value="ada.png"`);
    await goTo();
    expect(find(k).domNode.innerHTML).toContain("ada.png");
  },
);

it("a code that is scanned in one of several lists with the same goods is that of its own list", async () => {
  await open("floorByFloor");
  await scroll(700);
  const devices = find("devices", 4);
  const hose = Object.keys(devices.kc).find((key) => devices.kc[key].row.text.startsWith("Fire hose"))!;
  devices.showPopupDIC(devices.nm[hose]);
  await scroll(0);
  await bring("12345");
  expect(find("devices", 4)).toBeUndefined();
  current().model.sendTransactionActions("", 8);
  await phone.settle();
  expect(told()).toMatch(/slice_id="4".* ordinal="1" value="12345"/);
});

it("a code that is scanned in the window of a later card, which a tablet closes, is submitted for that card", async () => {
  Object.assign(counting.txi.dic.mtx.count, { t: 13 });
  await open("supplierWindows", true);
  const { model, view } = current();
  view.showLayout({ k: "L7" });
  await phone.settle();
  model.showInfoWin("L7-window", find("L7-count", 2).domNode, "v");
  await phone.settle();
  const articles = Object.values<any>(all).find(({ k, hasRendered }) => k === "L7-articles" && hasRendered);
  articles.showPopupDIC(articles.nm[Object.keys(articles.kc).find((key) => articles.kc[key].isMv)!]);
  await bring("12345");
  model.sendTransactionActions("", 8);
  await phone.settle();
  expect(told()).toMatch(/slice_id="2".* value="12345"/);
});
