import "../../../css/browser.css";
import "../../../css/dials.css";
import "../../../css/mapped.css";
import "../../ui/dialogs/webMessages";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import type { IncFetchOBList } from "./IncFetchOBList";
import { ObjectBrowser } from "./ObjectBrowser";
import { ObjectPicker } from "./ObjectPicker";

/** The requests that wait for an answer. */
let requests: any[];
let shown: any[];
beforeEach(() => {
  requests = [];
  shown = [];
  const serverRequest = (params: any, callbacks: any, config: any) => requests.push({ params, callbacks, config });
  vi.stubGlobal("zorvApp", { serverRequest });
  vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
});
afterEach(() => {
  for (const one of shown) one.destroy();
  vi.restoreAllMocks();
});

const folder = (did: string, more?: object) => ({ did, n: `Folder ${did}`, t: 8, ...more });
const report = (did: string, more?: object) => ({ did, n: `Report ${did}`, t: 3, st: 768, ...more });
const reports = (count: number, from = 1) => Array.from({ length: count }, (_, n) => report(`${from + n}`));

async function answer(data: object, at = requests.length - 1) {
  const [{ callbacks }] = requests.splice(at, 1);
  callbacks.success(data);
  callbacks.complete?.();
  // Nothing opens until the new page has been there for a moment.
  await new Promise((resolve) => setTimeout(resolve, 320));
}
function fail(message: string) {
  const { callbacks } = requests.pop();
  callbacks.failure({ message });
  callbacks.complete?.();
}

function open(props?: object): ObjectBrowser {
  const browser = new ObjectBrowser({ closeOnSelect: false, height: "300px", ...props });
  shown.push(browser);
  browser.placeholder = document.body.appendChild(document.createElement("div"));
  browser.render();
  browser.browse();
  return browser;
}
const texts = (browser: ObjectBrowser) =>
  [...browser.booklet.domNode!.querySelectorAll<HTMLElement>(".zorvquib-OBListItemText")]
    .filter((node) => node.offsetParent)
    .map((node) => node.textContent);
const press = (browser: ObjectBrowser, name: string) =>
  userEvent.click(
    [...browser.domNode!.querySelectorAll(".zorvquib-OBListItemText")].find((n) => n.textContent === name)!,
  );
const scrolling = (browser: ObjectBrowser) => browser.obList as IncFetchOBList;
const title = ({ titleBar }: ObjectBrowser) => titleBar.title.domNode!.textContent;

test("folders that were opened are there again, until another one takes their place", async () => {
  const browser = open({ rootFolderType: 26, browsableTypes: "3,8" });
  expect(requests[0].params).toEqual({
    taskId: "searchMetadata",
    styleName: "QuibFolderStyle",
    blockCount: 50,
    includeAncestorInfo: "true",
    includeObjectDesc: false,
    encodeObjectInfo: false,
    rootFolderType: 26,
    objectType: "3,8",
  });
  expect(requests[0].config).toMatchObject({ silent: true });
  await answer({ ...folder("A"), items: [folder("B"), folder("C")] });
  await press(browser, "Folder B");
  expect(requests[0].params.rootFolderID).toBe("B");
  const anc = { items: [{ ...folder("A"), items: [folder("B")] }] };
  await answer({ ...folder("B & <i>"), did: "B", pf: "A", anc, items: [report("1")] });
  expect([title(browser), texts(browser), browser.canGoUp]).toEqual(["Folder B & <i>", ["Report 1"], true]);
  browser.goUp();
  expect([title(browser), requests.length, browser.canGoUp]).toEqual(["Folder A", 0, false]);
  browser.browseFolder("B", "");
  browser.goToPage(0);
  expect([requests.length, browser.currentPage]).toEqual([0, 0]);
  const listOfB = browser.pageCache[1]!._w;
  browser.browseFolder("C", "");
  await answer({ ...folder("C") });
  expect([texts(browser), listOfB.destroyed, browser.pageCache.map(({ did }) => did)]).toEqual([
    ["([Empty])"],
    true,
    ["A", "C"],
  ]);
});

test("a folder that can't be opened leaves the others as they are", async () => {
  const browser = open();
  await answer({ ...folder("A"), items: [folder("shut", { acg: 33 }), folder("B")] });
  await press(browser, "Folder shut");
  expect(requests).toEqual([]);
  await press(browser, "Folder B");
  fail("No access");
  expect([zorvquib.alert.mock.calls, title(browser)]).toEqual([[["No access"]], "Folder A"]);
  await press(browser, "Folder B");
  expect(requests).toHaveLength(1);
  // What was asked for before comes too late.
  browser.browse({ rootFolderID: "X" });
  await answer(folder("B"), 0);
  expect(browser.pageCache).toEqual([]);
  browser.destroy();
  await answer(folder("X"));
});

test("what is chosen goes to the opener", async () => {
  const got: any[] = [];
  const opener = { take: (chosen: any) => got.push([chosen].flat().map(({ did }: any) => did)) };
  const browser = open({ onSelectCB: [opener, "take"] });
  await answer({ ...folder("A"), items: [folder("B"), report("1"), report("2")] });
  await press(browser, "Report 2");
  await press(browser, "Report 2");
  browser.browse({ multiSelect: true });
  await answer({ ...folder("A"), items: [folder("B"), report("1"), report("2")] });
  await press(browser, "Report 1");
  browser.obList!.toggleSelect(0);
  expect(got).toEqual([["2"], ["2"], ["1"], ["B", "1"]]);
  browser.browse({ multiSelect: false, useDblSelect: true, closeOnSelect: true });
  await answer({ ...folder("A"), items: [report("3")] });
  await press(browser, "Report 3");
  expect([got.length, browser.visible]).toEqual([4, true]);
  await userEvent.dblClick(browser.obList!.domNode!.querySelector(".zorvquib-OBListItem")!);
  expect([got.at(-1), browser.visible]).toEqual([["3"], false]);
});

test("a list fetches what follows when it is at its end, also after a failure", async () => {
  const browser = open({ scrollableIncFetch: true, browsableViewMedias: "2048" });
  await answer({ ...folder("A"), items: reports(50), bb: 1, bc: 50, sz: 120 });
  const scrollDown = async () => {
    scrolling(browser).scrollNode!.scrollTop = 1e6;
    await expect.poll(() => requests.length).toBe(1);
    return requests[0].params;
  };
  expect((await scrollDown()).blockBegin).toBe(51);
  expect(browser.booklet.waiting).toBe(true);
  fail("Gone");
  expect([browser.booklet.waiting, browser.obList!.items!.length]).toEqual([false, 50]);
  browser.browseFolder("B", "");
  await answer(folder("B"));
  browser.goToPage(0);
  scrolling(browser).scrollNode!.scrollTop = 0;
  await new Promise(requestAnimationFrame);
  expect(await scrollDown()).toMatchObject({ blockBegin: 51, rootFolderID: "A" });
  await answer({ items: [report("51"), { ...report("52"), t: 55, dvm: 1 }, { ...report("53"), t: 55, dvm: 2048 }] });
  expect(texts(browser).slice(50)).toEqual(["Report 51", "Report 53"]);
  expect((await scrollDown()).blockBegin).toBe(101);
  await answer({ items: reports(20, 101) });
  expect(scrolling(browser).supportsIncFetch).toBe(false);
});

async function search(browser: ObjectBrowser, text: string) {
  const { inputNode } = browser.searchUpBar.obSearchBox;
  await userEvent.fill(inputNode, text);
  await userEvent.type(inputNode, "{Enter}");
}

test.each([true, false])("a search takes the folder's place until it is cleared; scrolls: %s", async (scrolls) => {
  const browser = open({ scrollableIncFetch: scrolls, multiSelect: true });
  await answer({ ...folder("A"), items: reports(50), bb: 1, bc: 50, sz: 120 });
  browser.obList!.singleSelect(3);
  await search(browser, "r");
  expect(requests).toEqual([]);
  await search(browser, "rep");
  expect(requests[0].params).toMatchObject({ rootFolderID: "A", searchPattern: "rep", recursive: 1 });
  await answer({ items: reports(50, 201), sz: 70, bb: 1 });
  expect([texts(browser)[0], browser.obList!.getSelectedItems()]).toEqual(["Report 201", []]);
  if (scrolls) scrolling(browser).scrollNode!.scrollTop = 1e6;
  else browser.obIncFetch.set("cp", 2);
  await expect.poll(() => requests.length).toBe(1);
  expect(requests[0].params).toMatchObject({ searchPattern: "rep", recursive: 1, blockBegin: 51, rootFolderID: "A" });
  await answer({ items: reports(20, 251), bb: 51 });
  expect(texts(browser)).toHaveLength(scrolls ? 70 : 20);
  browser.searchUpBar.obSearchBox.searchNode.click();
  expect([texts(browser).length, texts(browser)[0]]).toEqual([50, "Report 1"]);
  if (scrolls) scrolling(browser).scrollNode!.scrollTop = 1e6;
  else browser.obIncFetch.set("cp", 3);
  await expect.poll(() => requests.length).toBe(1);
  expect(requests[0].params).toMatchObject({ blockBegin: scrolls ? 51 : 101 });
  expect(requests[0].params).not.toHaveProperty("searchPattern");
});

test("pages of a folder belong to it, wherever the user is when they come", async () => {
  const browser = open({ extraDDItems: [{ n: "More" }] });
  const bar = browser.obIncFetch;
  const isBarThere = () => browser.domNode!.classList.contains("show-inc-fetch");
  await answer({ ...folder("A"), items: [folder("B")], bb: 1, bc: 50, sz: 120 });
  expect([bar.np, bar.cp, isBarThere()]).toEqual([3, 1, true]);
  // Nobody has searched for it yet.
  browser.searchUpBar.obSearchBox.inputNode.value = "rep";
  bar.set("cp", "2");
  expect(requests[0].params).not.toHaveProperty("searchPattern");
  browser.browseFolder("B", "");
  await answer({ ...folder("B"), items: [report("1")], bb: 1, bc: 50, sz: 1 });
  await answer({ items: [report("51")], bb: 51 });
  expect([texts(browser), isBarThere()]).toEqual([["Report 1"], false]);
  browser.goToPage(0);
  expect([texts(browser), bar.cp, isBarThere()]).toEqual([["Report 51"], 2, true]);
  bar.set("cp", 3);
  fail("Gone");
  expect([texts(browser), bar.cp]).toEqual([["Report 51"], 2]);
});

test("the title opens the way to the folder", async () => {
  const browser = open({ showCompletePath: false });
  const anc = { items: [folder("top", { items: [folder("mid", { items: [folder("A")] })] })] };
  await answer({ ...folder("A"), pf: "mid", anc, sc: [folder("mid"), folder("other")], items: [report("1")] });
  const opener = browser.titleBar.title;
  await userEvent.click(opener.boxNode);
  const names = () =>
    [...opener.popupRef.domNode.querySelectorAll(".zorvquib-TreeNode-text")]
      .filter((node: any) => node.offsetParent)
      .map((node: any) => node.textContent);
  expect(names()).toEqual(["Folder mid", "Folder A", "Folder other"]);
  await expect.poll(() => document.activeElement?.className).toContain("ListBase2");
  await userEvent.keyboard("{ArrowDown}{ArrowLeft}");
  expect(names()).toEqual(["Folder mid", "Folder other"]);
  // The folder on show doesn't open again.
  await userEvent.keyboard("{ArrowRight}{ArrowDown}{Enter}");
  expect([requests.length, opener.popupRef.visible]).toEqual([0, true]);
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect([requests[0].params.rootFolderID, opener.popupRef.visible]).toEqual(["other", false]);
});

test("the keyboard walks through folders", async () => {
  const browser = open();
  await answer({ ...folder("A"), items: [report("1"), folder("B")] });
  browser.obList!.domNode!.focus();
  await userEvent.keyboard("{End}{Enter}");
  expect(requests[0].params.rootFolderID).toBe("B");
  await answer({ ...folder("B"), items: [folder("C")] });
  await userEvent.keyboard("{ArrowDown} ");
  expect(requests[0].params.rootFolderID).toBe("C");
});

test("the picker hands over an object of a wanted type only", async () => {
  const OKFn = vi.fn();
  const picker = new ObjectPicker({ OKFn });
  shown.push(picker);
  picker.open(null);
  expect(requests[0].params).toMatchObject({ folderLinksContextId: 4, objectType: "8,257,1024,3072,12032" });
  const metric = { did: "m", n: "Sales", t: 4, st: 1024 };
  const region = { did: "a", n: "Region", t: 12, st: 3072 };
  await answer({ ...folder("A"), items: [report("1"), metric, region] });
  const ok = picker.domNode!.querySelector<HTMLElement>(".hot")!;
  await press(picker.ob, "Region");
  expect(ok.classList.contains("disabled")).toBe(false);
  await press(picker.ob, "Report 1");
  expect(ok.classList.contains("disabled")).toBe(true);
  await press(picker.ob, "Region");
  picker.close();
  // Opened next for metrics.
  picker.supportedTypes = new Set([4]);
  picker.browse();
  picker.open(null);
  expect(picker.item).toBe(undefined);
  await answer({ ...folder("A"), items: [metric] });
  await press(picker.ob, "Sales");
  await userEvent.click(ok);
  expect([OKFn.mock.calls, picker.visible, picker.item]).toEqual([[[metric]], false, undefined]);
});
