import "../widgets/touch/touchScreen.fixture";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { finger, wait } from "../widgets/touch/fingers.fixture";
import { Widget } from "../widgets/Widget";
import { BarcodeReader } from "./BarcodeReader";
import { NativeBridge } from "./NativeBridge";
import {
  AlertDialog,
  type Dialog,
  EditTextDialog,
  LayoutDialog,
  ListDialog,
  TwoLevelPageByDialog,
} from "./nativeDialogs";

const page = globalThis as any;
const host = { showDialog: vi.fn(), updateDialog: vi.fn(), readBarcodes: vi.fn() };
beforeEach(() => {
  page.zorvMobileApp = host;
});
afterEach(() => {
  vi.clearAllMocks();
});

/** What the phone is told last. */
const sent = (call = host.showDialog) => JSON.parse(call.mock.lastCall![0]);
const items = [
  { n: "North", v: 1 },
  { n: "South", v: 2 },
];
const time = { hour: 9, min: 30, sec: 1 };
const date = { year: 2026, month: 3, day: 14 };

@scriptClass("test.Below")
class Below extends mix(Widget, _TouchGestures) {
  override markupString = `<div id="{@id}" style="position:absolute;left:0;top:0;width:200px;height:100px"></div>`;
}

// Ahead of the tests whose dialogs end at any time.
test.each([
  ["a message", () => new AlertDialog().onNegativeButtonClick()],
  ["a text", () => new EditTextDialog({ buttons: [{ text: "Cancel" }, { text: "OK" }] }).onPositiveButtonClick("5")],
  ["its bar", () => new NativeBridge().selectNavItem({ queryKey: { act: "5" } })],
])("who taps twice in %s of the phone app taps nothing below it", async (_what, answer) => {
  page.zorvApp = { rootController: { jumpTo: vi.fn() } };
  const below = new Below({ touchTap: vi.fn() });
  below.render();
  document.body.append(below.domNode!);
  let time = 0;
  below.domNode!.addEventListener("touchstart", (event) => (time = event.timeStamp), true);
  const tap = async (after: number) => {
    await wait(after);
    time = 0;
    await finger.tap(100, 50);
    await expect.poll(() => time).toBeGreaterThan(0);
  };
  await tap(300);
  // Fingers have a clock of their own.
  const clock = vi.spyOn(performance, "now").mockReturnValue(time);
  answer();
  clock.mockRestore();
  await tap(150);
  expect(below.touchTap).toHaveBeenCalledTimes(1);
  await tap(300);
  await expect.poll(() => below.touchTap).toHaveBeenCalledTimes(2);
  below.destroy();
});

test.each([
  ["ListDialog", { items, selectedIndex: 0 }, { type: 1, items, choiceMode: 1, selectedIndex: 0 }],
  ["LayoutDialog", { items }, { type: 1, items: [{ n: "North" }, { n: "South" }], choiceMode: 1 }],
  ["EditTextDialog", { value: "5", type: "text", rows: 2 }, { type: 3, textValue: "5", textType: "text", rows: 2 }],
  [
    "SliderDialog",
    { value: 0, dv: 3, sliderBar: { min: 0, max: 5, interval: 0.25 } },
    { type: 5, min: 0, max: 5, interval: 0.25, intervalDecimal: 2, value: 0, dv: 3 },
  ],
  [
    "SliderDialog",
    { value: 10, min: 0, max: 50, interval: 5 },
    { type: 5, min: 0, max: 50, interval: 5, intervalDecimal: 0, value: 10, dv: 10 },
  ],
  ["TimePickerDialog", { value: { time }, is24HourMode: true }, { type: 6, hour: 9, min: 30, is24Hour: true }],
  ["DatePickerDialog", { dtValue: { date } }, { type: 7, ...date }],
  [
    "DateTimePickerDialog",
    { dtValue: { date, time }, is24HourMode: false },
    { type: 8, ...date, hour: 9, min: 30, is24Hour: false },
  ],
])("%s describes its control", (name, control, described) => {
  const dialog: Dialog = new zorvquib.android.nativedialog[name]({ title: "Pick", children: [control] });
  dialog.show();
  const { negativeButtonText, ...config } = sent();
  expect(config).toEqual({ quibId: dialog.id, title: "Pick", ...described });
  expect(negativeButtonText).toBe(dialog instanceof ListDialog ? "[Cancel]" : undefined);
});

test("the answers run the button's action, then end the dialog", () => {
  const told: unknown[] = [];
  const ask = (buttons: object[]) => {
    const dialog = new AlertDialog({ buttons, children: [{ text: "Saved" }], onClose: () => told.push("closed") });
    dialog.show();
    return dialog;
  };
  const ok = ask([{ text: "OK", onclick: () => told.push("ok") }]);
  expect(sent()).toEqual({ type: 4, quibId: ok.id, title: "", negativeButtonText: "OK", text: "Saved" });
  all[sent().quibId].onNegativeButtonClick();
  expect([told, all[ok.id]]).toEqual([["ok", "closed"], undefined]);

  ask([{ text: "Cancel" }, { text: "OK", onclick: (answer: string) => told.push(answer) }]).onPositiveButtonClick("5");
  // A question may need only one of its answers.
  const question = ask([{ text: "Yes", onclick: () => told.push("yes") }, { text: "No" }]);
  expect(sent()).toMatchObject({ negativeButtonText: "Yes", positiveButtonText: "No" });
  question.onPositiveButtonClick();
  expect(told.slice(2)).toEqual(["5", "closed", "closed"]);
});

test("a list of several choices keeps its buttons; open lists take new items", () => {
  const buttons = [{ text: "Cancel" }, { text: "OK" }];
  const children = [{ items, selectedIndices: [1] }];
  new ListDialog({ choiceMode: ListDialog.CHOICE_MODES.MULTIPLE, buttons, children }).show();
  expect(sent()).toMatchObject({ choiceMode: 2, selectedIndices: [1], positiveButtonText: "OK" });

  const layouts = new LayoutDialog({ children });
  layouts.show();
  layouts.update([{ n: "Plan", k: "L2" }], -1);
  expect(sent(host.updateDialog)).toMatchObject({ quibId: layouts.id, items: [{ n: "Plan" }], selectedIndex: 0 });

  const groups = [{ items: [{ n: "2025" }] }, { items }];
  const pageBy = new TwoLevelPageByDialog({ children: [{ items: groups }] });
  pageBy.show();
  expect([sent(), pageBy.getItem(1, 0)]).toMatchObject([{ type: 2, choiceMode: 0, items: groups }, { n: "North" }]);
});

test("barcodes: the answer to the latest scan counts, once", () => {
  page.zorvApp = {
    getCurrentProjectId: () => "P1",
    getConfiguration: () => ({ getTaskUrlByProject: (id: string) => `https://${id}/taskProc` }),
  };
  const told: string[] = [];
  const scan = (name: string, parameters?: object) => {
    const note = (outcome: string) => (data: string) => void told.push(`${name} ${outcome} ${data}`);
    BarcodeReader.readBarcodes(parameters, { success: note("success"), failure: note("failure") }, "Scan");
    return host.readBarcodes.mock.lastCall![0];
  };
  const first = scan("first", { barcodeDIC: true });
  expect(host.readBarcodes.mock.lastCall!.slice(1)).toEqual([
    "Scan",
    JSON.stringify({ barcodeDIC: true, blockBegin: 0, blockCount: -1, serverUrl: "https://P1/taskProc" }),
    null,
    null,
    "zorvquib.BarcodeReader.onBarcodeResult",
  ]);
  const second = scan("second");
  zorvquib.BarcodeReader.onBarcodeResult(first, -1, "4006");
  for (let times = 0; times < 2; times++) zorvquib.BarcodeReader.onBarcodeResult(second, "-1", "4007");
  const cancelled = scan("third");
  for (const code of ["0", "-1"]) BarcodeReader.onBarcodeResult(cancelled, code, "4008");
  BarcodeReader.onBarcodeResult(scan("fourth"), 2, "");
  expect(told).toEqual(["second success 4007", "fourth failure Error reading bare code."]);
});
