import "../../widgets/touch/touchScreen.fixture";
import { expect, test, vi } from "vitest";
import { mix, type Props, scriptClass } from "../../core/classes";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { _IsIncFetchTouchList, type FetchCallbacks } from "./_IsIncFetchTouchList";
import { MobileCheckList } from "./MobileCheckList";
import { MobileReviewList } from "./MobileReviewList";
import { SelectBoxList } from "./SelectBoxList";
import { SimpleList } from "./SimpleList";

@scriptClass("test.FetchingList")
class FetchingList extends mix(SimpleList, _IsIncFetchTouchList) {}

/** A list at the top left with rows of 50 pixels. */
function show<L extends SimpleList>(list: L): L {
  list.cssText = "position:absolute;left:0;top:0;width:200px;line-height:50px";
  list.placeholder = document.body.appendChild(document.createElement("i"));
  list.render();
  return list;
}
const rows = (count: number, from = 0) =>
  Array.from({ length: count }, (_, n) => ({ n: `Row ${from + n}`, v: from + n }));
const looks = (list: SimpleList) =>
  [...list.itemsContainerNode!.children].map((node) => (node.classList.contains("selected") ? "x" : "-")).join("");

test("a tap selects, a swipe scrolls", async () => {
  const list = show(new SimpleList({ items: rows(20), height: "300px" }));
  await finger.tap(20, 120);
  expect([list.selectedIndex, list._listTarget.textContent, looks(list).slice(0, 4)]).toEqual([2, "Row 2", "--x-"]);
  await finger.press(20, 250);
  await finger.move(20, 220);
  await finger.move(20, 50);
  await wait(60);
  await finger.lift();
  expect([list.selectedIndex, list.getScrollPos().y > 100]).toEqual([2, true]);
});

test.each([
  ["held still", 0, {}, "---", "-x-"],
  ["held still, with its look", 0, { highlightOnSelect: true }, "-x-", "-x-"],
  ["moved away", 60, { highlightOnSelect: true }, "-x-", "---"],
  ["moved away from the selected one", 60, { highlightOnSelect: true, selectedIndex: 1 }, "-x-", "-x-"],
])("a finger %s", async (_what, way, props, during, after) => {
  const list = show(new SimpleList({ items: rows(3), ...props }));
  await finger.press(20, 70);
  await wait(450);
  expect(looks(list)).toBe(during);
  if (way) await finger.move(20 + way, 70);
  await finger.lift();
  expect(looks(list)).toBe(after);
});

test("the scroller knows how much there is, and where each item lies", () => {
  const short = show(new SimpleList({ items: rows(3), height: "300px" }));
  expect([short.scrollerConfig.vScroll, short.scrollerConfig.offset]).toEqual([false, undefined]);

  const scrollerConfig = { offsetIdx: 10 };
  const list = show(new SimpleList({ items: rows(40), height: "300px", hasEvenRows: true, scrollerConfig }));
  const { offset, origin } = list.scrollerConfig;
  expect([offset!.y, origin!.y, list.rowHeight]).toEqual([{ start: 0, end: 1700 }, 500, 50]);
  const measured = vi.spyOn(list.itemsContainerNode!, "offsetHeight", "get");
  expect([list.getItemsContainerHeight(), measured.mock.calls.length]).toEqual([2000, 0]);

  for (const hasEvenRows of [true, false]) {
    list.hasEvenRows = hasEvenRows;
    for (const index of [0, 1, 17, 39]) {
      list.scrollerConfig.origin!.y = list.getItemOffset(index);
      expect(Math.abs(list.getOffsetIndex() - index)).toBeLessThan(3);
    }
  }
  list.scrollerConfig.origin!.y = 99_999;
  expect(list.getOffsetIndex()).toBe(0);

  list.setDimensions("100px", "150px");
  expect([list.domNode!.clientHeight, list.scrollerConfig.offset!.y!.end]).toEqual([100, 1900]);
  list.scrollToItem(4);
  expect(list.getScrollPos().y).toBe(200);
});

test("in a dialog, a list begins at what is chosen once it has its height", () => {
  const list = show(new MobileCheckList({ items: rows(80), multiSelect: false, selectedIndex: 60, isElastic: true }));
  expect([list.getScrollPos().y, list.countToRender()]).toEqual([0, 50]);
  list.set("height", "300px");
  list.updateScroller();
  expect([looks(list).indexOf("x"), list.getScrollPos().y]).toEqual([60, list.getItemOffset(60)]);
});

test("a check list ends with its last name, also when only later names take two lines", () => {
  const items = rows(300).map(({ n, v }) => ({ v, n: v < 60 ? n : `${n} has a name that is too long for a line` }));
  const list = show(new MobileCheckList({ items, height: "300px", icnCssText: "display:flow-root" }));
  for (let screens = 0; screens < 200; screens++) list._scroller!.scrollTo(0, list.getScrollPos().y + 300);
  const { bottom } = list.itemsContainerNode!.getBoundingClientRect();
  expect([list._getItemNode(299)?.textContent, Math.round(bottom)]).toEqual([items[299]!.n, 300]);
});

test("an item is drawn again together with those that depend on it", () => {
  const items: any[] = rows(3);
  items[0].dependents = [items[2]];
  items[2].dependents = [items[0]];
  const list = show(new SimpleList({ items, itemsFloat: true }));
  for (const item of items) item.n += "!";
  const node = list.updateItem(0);
  list.addItems(rows(1, 3));
  const texts = [...list.itemsContainerNode!.children].map(({ textContent }) => textContent);
  expect([node!.textContent, texts]).toEqual(["Row 0!", ["Row 0!", "Row 1", "Row 2!", "Row 3", ""]]);
});

test.each([
  ["several choices", true, [1, 2, 1], "--x", [[1], [1, 2], [1, 2]]],
  ["one choice", false, [1, 2], "--x", [[1], [1, 2]]],
  ["one choice, unselected", false, [1, -1], "---", [[1], [1]]],
])("the touched rows of a check list of %s glow", async (_what, multiSelect, taps, after, glowing) => {
  const list = show(new MobileCheckList({ items: rows(3), multiSelect }));
  const nodes = [...list.itemsContainerNode!.children];
  const lit = () => [...nodes.keys()].filter((index) => nodes[index]!.classList.contains("glow"));
  const seen = taps.map((index) => {
    if (index < 0) list.clearSelect();
    else list.touchTap({ target: nodes[index]!.querySelector("h3") } as any);
    return lit();
  });
  expect([looks(list), seen]).toEqual([after, glowing]);
  await wait(130);
  expect(lit()).toEqual([]);
});

test("a review list shows its items, and deletes them when its dialog says so", async () => {
  const parent = { selectionHidden: true, setDeleteActions: vi.fn(), updateTitleBarButtonClass: vi.fn() };
  const list = show(new MobileReviewList({ items: rows(3) }));
  list.parent = parent;
  const heard = vi.fn();
  const button = () => parent.updateTitleBarButtonClass.mock.lastCall?.[0];
  await finger.tap(20, 25);
  expect([looks(list), list.selectedIndices, button()]).toEqual(["---", {}, undefined]);
  list.touchSelectBegin({ target: list._getItemNode(0) } as any);
  expect(parent.setDeleteActions).toHaveBeenCalledWith("delete");
  parent.selectionHidden = false;
  await finger.tap(20, 25);
  expect([looks(list), button()]).toEqual(["x--", "btnCheckSemi"]);
  Object.assign(list, { postselectionChange: heard });
  list.selectAll();
  expect([looks(list), button()]).toEqual(["---", "btnCheckNone"]);
  list.selectAll();
  expect([looks(list), button(), heard.mock.calls.length]).toEqual(["xxx", "btnCheckFull", 0]);
  await finger.tap(20, 25);
  expect([looks(list), button()]).toEqual(["-xx", "btnCheckSemi"]);
  list.parent = undefined!;
});

test("a tap on a name opens the choices for its value", async () => {
  const showDialog = vi.fn();
  const closeDialog = vi.fn();
  page.zorvApp = { showDialog, closeDialog };
  const choices = [{ n: "Day" }, { n: "Week", on: 1 }, { n: "Year" }];
  const selectListChange = vi.fn();
  const items = [{ n: "<i>Unit</i>", v: "R&D", items: choices }, { n: "Other" }];
  const list = show(new SelectBoxList({ items, selectListChange }));
  expect(list._getItemNode(0)!.textContent).toBe("<i>Unit</i>R&D");
  for (let count = 1; count < 3; count++) {
    await finger.tap(20, 20);
    expect(showDialog).toHaveBeenCalledTimes(count);
  }
  const { title, children } = showDialog.mock.lastCall![0];
  const { scriptClass: _class, ...props } = children[0] as Props;
  expect([title, props.selectedIndex]).toEqual(["<i>Unit</i>", 1]);
  const inDialog = show(new MobileCheckList(props));
  inDialog.singleSelect(1);
  expect(closeDialog).not.toHaveBeenCalled();
  inDialog.singleSelect(2);
  expect([closeDialog.mock.calls.length, selectListChange.mock.calls]).toEqual([1, [[0, choices[2]]]]);
});

test("the end of the list fetches the next items, one block at a time, until there are no more", async () => {
  const asked: [FetchCallbacks, number][] = [];
  const source = { totalSize: 120, next: (callbacks: FetchCallbacks, edge: number) => asked.push([callbacks, edge]) };
  const list = show(new FetchingList({ items: rows(50), height: "300px", ifDataHelper: source, itemIdField: "v" }));
  const pastEnd = () => {
    list.scrollToItem(list.items.length - 1);
    const touch = { delta: { x: 0, y: -30 }, direction: { y: true }, velocity: { x: 0, y: 0 }, gesture: {} };
    list._scroller!.scrollEnd(touch as any);
  };
  expect(list.scrollerConfig.offset!.y).toEqual({
    start: 0,
    end: 2200,
    incFetch: true,
    supportedEdges: 2,
    pageSize: 200,
  });
  pastEnd();
  pastEnd();
  expect([asked.length, asked[0]![1]]).toEqual([1, 2]);
  asked[0]![0].success({ items: rows(50, 50) });
  expect([list.items.length, list.scrollerConfig.offset!.y!.end]).toEqual([100, 4700]);
  pastEnd();
  asked[1]![0].success(null, rows(20, 100));
  pastEnd();
  expect([asked.length, list.items.length, list.supportsIncFetch]).toEqual([2, 120, false]);

  Object.assign(list, { supportsIncFetch: true, ifDataHelper: { ...source, totalSize: -1 } });
  list.updateScroller();
  pastEnd();
  asked[2]![0].success();
  pastEnd();
  expect([asked.length, list.items.length]).toEqual([4, 120]);
  zorvquib.alert = vi.fn();
  const error = { message: "no answer", handledError: false };
  asked[3]![0].failure(error);
  expect([zorvquib.alert.mock.calls, asked.length]).toEqual([[["Error in fetching next: no answer"]], 4]);
  expect(error.handledError).toBe(true);
  pastEnd();
  expect(asked).toHaveLength(5);
  // People have stopped it.
  asked[4]![0].complete!();
  pastEnd();
  expect(asked).toHaveLength(6);
});
