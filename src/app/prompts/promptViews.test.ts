import "../../../css/android/all.css";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { useLocale } from "../../core/locale/locales.fixture";
import { publisher } from "../../core/publisher";
import { zorvquib } from "../../core/root";
import type { WebConstantPrompt } from "../../filtering/prompts/WebConstantPrompt";
import type { WebElementsPrompt } from "../../filtering/prompts/WebElementsPrompt";
import type { PromptRecord } from "../../filtering/prompts/WebPrompt";
import { WebPrompts } from "../../filtering/prompts/WebPrompts";
import { page } from "../../host/page";
import { ElementsPicker } from "./ElementsPicker";
import { PromptsController } from "./PromptsController";
import { PromptsView } from "./PromptsView";

const value = (style: string, ttl: string, more: PromptRecord = {}): PromptRecord => ({
  ...{ ptp: 1, datatp: 8, ttl, prs: [{ n: "DisplayStyle", v: style }], ...more },
});
const elements = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ v: `e:${at}`, n: `Element ${at}`, t: 1 }));

let before: unknown;
let dialogs: any[];
beforeEach(() => {
  before = page.zorvApp;
  dialogs = [];
  page.zorvApp = {
    isTablet: () => false,
    isTouchApp: () => true,
    getScreenDimensions: () => ({ w: 360, h: 616 }),
    showDialog: (config: unknown) => void dialogs.push(config),
    closeDialog: vi.fn(),
    onMobileDevice: () => true,
  };
  vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
});
afterEach(() => {
  page.zorvApp = before;
  vi.unstubAllGlobals();
});

function show(prompts: PromptRecord[], more: object = {}) {
  const list = new WebPrompts({ rsl: { prompts }, host: { n: "Sales", st: 768 } });
  const controller = { prevController: {}, answerPrompts: vi.fn() };
  const placeholder = document.body.appendChild(document.createElement("div"));
  const config = { prompts: list, supportedPrompts: list.prompts, controller, height: "500px", width: "360px" };
  const view = new PromptsView({ ...config, placeholder, ...more });
  view.render();
  view.setDimensions?.("500px", "360px");
  const rows = () => [...view.domNode!.querySelectorAll<HTMLElement>(".item")];
  const tap = (selector: string, at = 0) => {
    const target = rows()[at]!.querySelector(selector) ?? rows()[at]!;
    view.promptList.touchTap({ target, evt: { target } } as any);
  };
  return { view, list, controller, rows, tap };
}

describe("the rows of prompts", () => {
  test("show texts as texts, and what they are answered with", () => {
    const { rows } = show([
      value("Text box", "<b>Name</b>", { ans: { text: "<i>x" }, reqd: true }),
      value("Switch", "Totals", { ans: { text: "1" }, mn: "Adds a row" }),
      value("Barcode", "Shelf"),
    ]);
    expect(rows().map((row) => ["h3", "h4"].map((name) => row.querySelector(name)!.textContent))).toEqual([
      ["<b>Name</b>*", "<i>x"],
      ["Totals", "Adds a row"],
      ["Shelf", ""],
    ]);
    expect(rows().map(({ className }) => className.replace("item ", "").trim())).toEqual([
      "st1 req has-ans",
      "st4 has-ans on",
      "bar st9",
    ]);
  });

  test("keep the mark and the count when they are cut, and a held finger shows the whole title", () => {
    const long = "A title that is far too long for the row of a phone that is held upright";
    const origin = { did: "A" };
    const { rows, view } = show([{ ptp: 2, ttl: long, reqd: true, orgn: origin, ans: { elms: elements(40) } }]);
    expect(rows()[0]!.querySelector("h3")!.textContent).toMatch(/^A title .*\*…$/);
    expect(rows()[0]!.querySelector("h4")!.textContent).toMatch(/^Element 0, .*… \(40\)$/);
    view.promptList.touchSelectBegin({ target: rows()[0] } as any);
    expect(vi.mocked(zorvquib.alert).mock.lastCall![0]).toContain(`${long}<br />`);
  });

  test("step and switch in place", () => {
    const range = { datatp: 1, min: "0", max: "1" };
    const { rows, tap, list } = show([value("Stepper", "Places", range), value("Switch", "Totals")]);
    tap(".up");
    expect([rows()[0]!.querySelector(".value")!.textContent, rows()[0]!.classList.contains("max")]).toEqual([
      "1",
      true,
    ]);
    tap(".item-icon", 1);
    expect([rows()[1]!.classList.contains("on"), (list.get(1) as WebConstantPrompt).answer]).toEqual([true, "1"]);
    expect(dialogs).toEqual([]);
  });
});

describe("editors", () => {
  const press = (text: string) =>
    dialogs
      .at(-1)
      .buttons.find((one: any) => one.text.includes(text))
      .onclick();

  test("stay open while the prompt refuses the answer", () => {
    const { tap, list, rows } = show([value("Text box", "Code", { max: "3" })]);
    tap("h3");
    const [input] = dialogs[0].children;
    input.onEnter("four");
    expect([
      vi.mocked(zorvquib.alert).mock.calls.length,
      vi.mocked(page.zorvApp.closeDialog).mock.calls.length,
    ]).toEqual([1, 0]);
    input.onEnter("abc");
    expect([vi.mocked(page.zorvApp.closeDialog).mock.calls.length, (list.get(0) as WebConstantPrompt).answer]).toEqual([
      1,
      "abc",
    ]);
    expect(rows()[0]!.querySelector("h4")!.textContent).toBe("abc");
    dialogs[0].onClose();
    expect(rows()[0]!.className).not.toMatch(/selected|main-btn/);
  });

  test("take a number with its thousands", () => {
    useLocale("German");
    const { tap, list } = show([value("Text box", "Price", { datatp: 6 })]);
    tap("h3");
    const read = ["1.234", "1.234,5", "0,5"].map((typed) => {
      dialogs[0].children[0].onEnter(typed);
      return (list.get(0) as WebConstantPrompt).answer;
    });
    useLocale("English");
    expect(read).toEqual(["1234", "1234.5", "0.5"]);
  });

  test("don't open when the report has gone on", () => {
    const { tap, controller } = show([value("Text box", "Code")]);
    controller.prevController = undefined as any;
    tap("h3");
    expect(dialogs).toEqual([]);
  });

  test("scan a code from its sign, and let it be typed otherwise", () => {
    const readBarcodes = vi.fn();
    vi.stubGlobal("zorvMobileApp", { readBarcodes, forceRepaint() {}, isOnline: () => true });
    const { tap, list } = show([value("Barcode", "Price", { datatp: 30 })]);
    tap(".item-icon");
    expect([readBarcodes.mock.calls.length, dialogs.length]).toEqual([1, 0]);
    zorvquib.BarcodeReader.onBarcodeResult(readBarcodes.mock.lastCall![0], -1, "12345");
    expect((list.get(0) as WebConstantPrompt).answer).toBe("1.2345");
    tap("h3");
    expect(dialogs.length).toBe(1);
  });

  test.each([
    ["merge what was scanned with the answer, without doubles", "", "Element 0, Nine"],
    ["take what was scanned in place of the one answer", "1", "Nine"],
  ])("%s", (_, max, expected) => {
    const readBarcodes = vi.fn();
    vi.stubGlobal("zorvMobileApp", { readBarcodes, forceRepaint() {}, isOnline: () => true });
    Object.assign(page.zorvApp, {
      getConfiguration: () => ({ getTaskUrlByProject: () => "" }),
      getCurrentProjectId: () => "P",
    });
    const { tap, list } = show([
      {
        ptp: 2,
        ttl: "Shelf",
        max,
        orgn: { did: "A" },
        suggest: elements(3),
        ans: { elms: elements(1) },
        prs: [{ n: "DisplayStyle", v: "Barcode" }],
      },
    ]);
    tap(".item-icon");
    const items = [...(max ? [] : [{ tzlid: "e:0", n: "Element 0" }]), { tzlid: "e:9", n: "Nine" }];
    zorvquib.BarcodeReader.onBarcodeResult(readBarcodes.mock.lastCall![0], -1, JSON.stringify({ items }));
    expect((list.get(0) as WebElementsPrompt).getDisplayValue()).toBe(expected);
  });

  test("keep the days that were looked up, and give up the others when they close", () => {
    const requests: any[] = [];
    const calendar = { getSelectedDates: () => [] as string[] };
    const openDialogs = [{ calendar, close: () => dialogs.at(-1).onClose() }];
    const serverRequest = (_task: unknown, callbacks: unknown) => void requests.push(callbacks);
    Object.assign(page.zorvApp, { openDialogs, serverRequest, later: (work: () => void) => work() });
    const prs = [{ n: "DisplayStyle", v: "Calendar" }];
    const { tap, rows } = show([{ ptp: 2, ttl: "Days", prs, orgn: { did: "A", dateFormID: "F" } }]);
    const shown = () => {
      tap("h3");
      return [rows()[0]!.querySelector("h4")!.textContent, dialogs.at(-1).children[0].selectedDates.length];
    };
    shown();
    calendar.getSelectedDates = () => ["1/2/2026"];
    press("OK");
    requests[0].success({ items: [{ tzlid: "h1;A:1", n: "The second of January", emt: 1 }], totalSize: 1 });
    expect(shown()).toEqual(["1/2/2026", 1]);
    calendar.getSelectedDates = () => ["1/2/2026", "1/3/2026"];
    press("OK");
    requests[1].failure({ message: "off" });
    openDialogs[0]!.close();
    expect(shown()).toEqual(["1/2/2026", 1]);
  });

  test("with one choice answer at once, with several by a button", () => {
    const record = { ptp: 2, ttl: "Region", orgn: { did: "A" }, suggest: elements(3) };
    const { tap, list } = show([
      { ...record, max: "1" },
      { ...record, max: "", min: "2" },
    ]);
    tap("h3");
    const [, single] = dialogs[0].children as [unknown, ElementsPicker];
    expect(dialogs[0].buttons.length).toBe(1);
    single.singleSelect(1);
    expect([
      (list.get(0) as WebElementsPrompt).getDisplayValue(),
      vi.mocked(page.zorvApp.closeDialog).mock.calls.length,
    ]).toEqual(["Element 1", 1]);
    tap("h3", 1);
    const [, several] = dialogs[1].children as [unknown, ElementsPicker];
    several.addSelect(0);
    expect(press("OK")).toBe(false);
    several.addSelect(2);
    expect(press("OK")).toBe(true);
    expect((list.get(1) as WebElementsPrompt).getDisplayValue()).toBe("Element 0, Element 2");
  });
});

test("a choice of elements outlives views, searches and blocks that are still to come", () => {
  const picker = new ElementsPicker({ itemIdField: "v", multiSelect: true, height: "300px" });
  picker.placeholder = document.body.appendChild(document.createElement("div"));
  const offered = { items: elements(3), totalSize: 5, next: vi.fn() };
  picker.set("browseElements", offered);
  picker.addSelectedItems([{ v: "e:4", n: "Element 4", t: 1 }]);
  picker.render();
  const chosen = () => picker.getSelectedItems().map(({ v }: any) => v);
  const shown = () => [...picker.domNode!.querySelectorAll(".item")].map(({ textContent }) => textContent);
  picker.addSelect(0);
  picker.enterSearchMode();
  expect([shown(), picker.elasticHeight]).toEqual([[], 300]);
  picker.search({ items: [elements(8)[7]!], totalSize: 1, next() {} });
  picker.addSelect(0);
  expect(chosen().sort()).toEqual(["e:0", "e:4", "e:7"]);
  picker.clearSearch();
  expect([shown(), chosen().sort()]).toEqual([[], ["e:0", "e:4"]]);
  picker.exitSearchMode(true);
  expect([shown().length, picker.selectedIndices]).toEqual([3, { 0: true }]);
  picker.set("viewAll", false);
  expect(shown().sort()).toEqual(["Element 0", "Element 4"]);
  picker.set("viewAll", true);
  expect([shown().length, chosen().sort(), picker.supportsIncFetch]).toEqual([3, ["e:0", "e:4"], true]);
  picker.addItems(elements(5).slice(3));
  expect(picker.selectedIndices).toEqual({ 0: true, 4: true });
});

test("a search shows its first matches, and who looks at what is chosen comes back to the same place", () => {
  const picker = new ElementsPicker({ itemIdField: "v", multiSelect: true, height: "300px" });
  picker.placeholder = document.body.appendChild(document.createElement("div"));
  picker.set("browseElements", { items: elements(100), totalSize: 200, next() {} });
  picker.render();
  const topOf = (node: Element) => node.getBoundingClientRect().top;
  const scrolled = () => topOf(picker.domNode!) - topOf(picker.itemsContainerNode!);
  picker.scrollToItem(50);
  const place = scrolled();
  expect(place).toBeGreaterThan(1000);
  for (const viewAll of [false, true]) picker.set("viewAll", viewAll);
  expect(scrolled()).toBe(place);
  picker.enterSearchMode();
  for (const count of [80, 0, 60]) {
    picker.search({ items: elements(count), totalSize: count, next() {} });
    expect(scrolled()).toBeLessThanOrEqual(0);
    picker.scrollToItem(30);
  }
});

test("a report runs while the device is online", () => {
  vi.stubGlobal("zorvMobileApp", { isOnline: () => false });
  const { view } = show([value("Text box", "Code")]);
  expect([view.cmdButton.text, view.cmdButton.enabled]).toEqual([expect.stringContaining("Run Report"), false]);
  publisher.publish(publisher.NO_SRC, publisher.CONNECTIVITY_CHANGED_EVENT, true);
  expect(view.cmdButton.enabled).toBe(true);
});

test("answers that the server fails over are told in its words", () => {
  const onerror = (page.zorvApp.onerror = vi.fn());
  const prompts = { prepareAnswer: ({ failure }: any) => failure({ code: 5, message: "No such day" }) };
  PromptsController.prototype.answerPrompts.call({ id: "", prompts } as any);
  expect(onerror.mock.calls).toEqual([[{ code: 5, message: "No such day" }]]);
});
