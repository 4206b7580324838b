/*
 * Drives lists in a real page and compares three things that must agree: the `items` array, the
 * status by index in the build context, and the elements inside the container. `show` renders a
 * list at a fresh placeholder, and the tests then scroll, change, select, page or drag it and look
 * at the page again. Positions, hit tests and scroll sizes come from the browser's layout.
 * Rendering around the view runs on timers, so checks that depend on it poll, wait longer than the
 * list's delays, or call `fill` themselves.
 */
import { seeded } from "../../core/random.fixture";
import "../../../css/mapped.css";
import { expect, test, vi } from "vitest";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import "../../widgets/dnd/dnd";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import "../../widgets/Label";
import { List } from "./List";
import type { ListBase2 } from "./ListBase2";
import { ListHoriz } from "./ListHoriz";
import { ListMapper } from "./ListMapper";
import { WidgetList } from "./WidgetList";
import { Wrappers } from "./Wrappers";

type Kind = new (props: Props) => ListBase2;
/**
 * The id equals the index and the text repeats it, so "Row 7" still tells where an item began
 * after it has moved. Two calls give the same ids again.
 */
const rows = (count: number, name = "Row") =>
  Array.from({ length: count }, (_, tzlid) => ({ tzlid, n: `${name} ${tzlid}` }));
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function show<L extends ListBase2 = List>(props: Props, Class: new (props: Props) => L = List as any): L {
  const placeholder = document.body.appendChild(document.createElement("div"));
  // Given props replace the defaults whole: a test that passes its own `cssText` loses the size
  // and font set here. The placeholder comes last and can't be overridden.
  const list = new Class({ cssText: "height:200px;width:300px;font:16px/24px sans-serif", ...props, placeholder });
  list.render();
  return list;
}

/**
 * The context is replaced by each new rendering of the items, so it is read from the list on every
 * call and must not be kept.
 */
const isRendered = (list: ListBase2, index: number) => list.ctxtBuilder!.itemStatus[index] === 1;
const rendered = (list: ListBase2) => list.items!.map((_, index) => index).filter((index) => isRendered(list, index));
/** [0, 1, 2, 5] → "0-2 5-5" */
const ranges = (indices: number[]) =>
  indices
    .filter((index, n) => index !== indices[n - 1]! + 1)
    .map((from) => `${from}-${indices.find((index) => index >= from && !indices.includes(index + 1))}`)
    .join(" ");
const wrapper = (list: ListBase2, index: number) => list.listMapper!.findWrapper(list.itemsContainerNode!, index)!;
const marked = (list: ListBase2) => [...list.domNode!.querySelectorAll(".selected")].map((node) => node.textContent);

// Blocks of 50 at both ends are rendered first. With 250 items the other 150 still have an element
// each; with 1000 the 900 in the middle share one, which makes 50 + 1 + 50 = 101.
test.each([
  [250, 250],
  [1000, 101],
])(
  "a list of %s items begins with those at its ends and renders others as they come into view",
  async (count, elements) => {
    const list = show({ items: rows(count) });
    const ends = `0-49 ${count - 50}-${count - 1}`;
    expect([list.itemsContainerNode!.children.length, ranges(rendered(list))]).toEqual([elements, ends]);
    // Longer than the 50 ms scroll delay, so the fill that the first rendering schedules has run
    // and found nothing missing near the top.
    await wait(120);
    expect(ranges(rendered(list))).toBe(ends);

    const top = () => document.elementFromPoint(10, list.domNode!.getBoundingClientRect().top + 5)!.textContent;
    const scrollTo = (index: number) => {
      // An item inside a gap has no element to measure, so its place comes from the wrappers'
      // offsets. One pixel more puts the view inside the item and not on the border to the one
      // before.
      list.domNode!.scrollTop = Wrappers.of(list.listMapper!, list.itemsContainerNode!).offsetOf(index) + 1;
    };
    scrollTo(150);
    await expect.poll(top).toBe("Row 150");
    // Items around the view are still being rendered in this time. Their real heights must not
    // push another item to the top.
    await wait(300);
    expect(top()).toBe("Row 150");

    const onBlock = vi.fn();
    // Item 80 is still missing here: the fill around item 150 reaches at most one block of 50
    // above the view, to about item 100. While paused, scrolling to it leaves a blank place.
    list.pauseScrollRendering(true);
    scrollTo(80);
    await wait(150);
    expect([isRendered(list, 80), top()!.trim()]).toEqual([false, ""]);
    // The promise resolves when a fill finds nothing more to render. Had the list not been paused,
    // the call would return at once without running a callback, and this would hang.
    await new Promise<void>((resolve) => list.pauseScrollRendering(false, onBlock, resolve));
    expect([isRendered(list, 80), onBlock.mock.calls.length > 0, top()]).toEqual([true, true, "Row 80"]);

    // What is still to be rendered must not come after the end.
    scrollTo(150);
    // Called by hand because the browser's scroll event would come too late: `unrender` takes the
    // listener away. Without an event this just schedules a fill, which `unrender` must cancel.
    list._onscroll();
    list.unrender();
    expect(list.isLater("fill")).toBe(false);
  },
);

// The container holds 100 items of 20px, so a view of 400px from 1500 on shows about items 75 to
// 95. The answer is coarse: it must cover these but may reach further.
test.each([
  [1500, { start: 50, end: 99 }],
  [1000, { start: 0, end: 75 }],
])("the range of 100 items for a view from %s on", (y, range) => {
  const container = document.body.appendChild(document.createElement("div"));
  container.innerHTML = `<div style="height:20px"></div>`.repeat(100);
  expect(ListMapper.findScrollRange(container, 100, y, 400, 0, 0, 0, 0)).toEqual(range);
  container.remove();
});

test.each([[List], [ListHoriz], [WidgetList]] as unknown as [Kind][])(
  "%o of 100,000 items has few elements and the right item at every place",
  async (Kind) => {
    const config = { items: rows(100_000), itemConfig: { scriptClass: "zorvquib.Label" }, font: "" };
    const itemFunction = (item: any, _: number, parent: any) => new zorvquib.Label({ text: item.n, parent });
    // `WidgetList` gets a function that makes its widgets; the other two kinds do without it.
    const list = show(Kind === (WidgetList as any) ? { ...config, itemFunction } : config, Kind);
    const box = list.scrollboxNode!;
    const elements = () => list.domNode!.querySelectorAll("*").length;
    expect(elements()).toBeLessThan(450);
    // `ListHoriz` scrolls sideways and the others downwards, so the larger of the two sizes is the
    // one that grows with the items.
    const size = () => Math.max(box.scrollHeight, box.scrollWidth);
    const before = size();
    for (const share of [0.5, 0.25, 0.9, 0.4]) {
      // Both directions are set, and the browser ignores the one that can't scroll.
      box.scrollTo(share * box.scrollWidth, share * box.scrollHeight);
      const { left, top } = box.getBoundingClientRect();
      await vi.waitFor(() => {
        const node = document.elementFromPoint(left + 30, top + 10)!;
        const index = list.listMapper!.findIndex(list, list.itemsContainerNode!, node);
        // The sizes of gaps are estimates, so a share of 0.5 may land anywhere between items
        // 49,000 and 51,000. What is found there must still show the text of its own index.
        expect(Math.abs(index / 100_000 - share)).toBeLessThan(0.01);
        expect(node.textContent).toBe(`Row ${index}`);
      });
    }
    // Rendering replaces estimated sizes by real ones; the scrollbar must not jump by a tenth or
    // more because of it.
    expect(Math.abs(size() / before - 1)).toBeLessThan(0.1);
    list.scrollTo(list.items![70_000]);
    expect(isRendered(list, 70_000)).toBe(true);
  },
);

test("a long list that was rendered while it was hidden scrolls when it shows", async () => {
  const parent = document.body.appendChild(document.createElement("div"));
  parent.style.display = "none";
  const list = show({ items: rows(100_000) });
  list.unrender();
  list.placeholder = parent.appendChild(document.createElement("i"));
  list.render();
  await wait(300);
  // A hidden list has no heights, so no number of rendered items would ever fill the view. The
  // filling has to stop by itself soon after the 100 at the ends.
  expect(rendered(list).length).toBeLessThan(200);
  parent.style.display = "";
  // The style was changed behind the list's back, so no change of `visible` tells it to look
  // again. The scroll event does.
  list.domNode!.scrollTop = 10;
  await expect.poll(() => list.domNode!.scrollHeight).toBeGreaterThan(1_000_000);
  parent.remove();
});

test("in a long list that changes and scrolls, every element stays with its item", () => {
  // The fixed seed repeats the same sequence of actions in each run, so a failing step can be
  // reached again.
  const random = seeded(7);
  const list = show({
    items: rows(5000),
    makeObservable: true,
    multiSelect: true,
    // Heights run from 20px to 50px, so no place can be computed from the index alone.
    itemMarkupFunction: ({ n, tzlid }: any) =>
      `<p class="row" style="margin:0;height:${20 + (tzlid % 7) * 5}px">${n}</p>`,
  });
  // The observable list changes in place and the container is not rendered anew, so these
  // references hold for the whole test.
  const items = list.items!;
  const container = list.itemsContainerNode!;
  const wrappers = Wrappers.of(list.listMapper!, container);
  const selection = [10, 2500, 4990].map((index) => items[index]);
  list.select([10, 2500, 4990]);
  const actions = [
    () => {
      list.domNode!.scrollTop = random(list.domNode!.scrollHeight);
      // A fill renders one block and schedules the next. Calling it until none is scheduled
      // completes the view without waiting for timers.
      do list.fill();
      while (list.isLater("fill"));
    },
    () => list.scrollTo(random(items.length)),
    () => {
      // Half of the additions aim at the first index of a gap, where new items border on items
      // without elements. Without such a gap, or with one at index 0, the place is random.
      const edge = wrappers.gaps[random(2)]?.index;
      list.add(rows(random(40) + 1, "New"), random(2) && edge ? edge : random(items.length + 1));
    },
    () => list.add(rows(1001, "Many"), random(items.length + 1)),
    () => {
      const from = random(items.length);
      const gone = Array.from({ length: random(60) + 1 }, (_, n) => from + n);
      // Selected items are spared, since the selection is compared at each step. The observable
      // list takes the others out one by one, from the highest index down.
      list.remove(gone.filter((index) => !selection.includes(items[index]) && index < items.length));
    },
    () => (items as any).remove(items.indexOf(selection[1]) + 1, 300),
  ];
  for (let step = 0; step < 60; step++) {
    // Steps 0, 10, 20 and so on draw from all six actions, the others from the first three.
    actions[random(step % 10 ? 3 : actions.length)]!();
    if (step % 10 > 5) actions[4]!();
    const nodes = [...container.children] as HTMLElement[];
    // One element a step is looked up through the mapper, starting from its content where it has
    // any. For the others the counted index stands in for the answer.
    const probe = random(nodes.length);
    let index = 0;
    nodes.forEach((node, position) => {
      const gap = wrappers.gaps.find((one) => one.node === node);
      const found = position === probe ? list.listMapper!.findIndex(list, container, node.firstChild ?? node) : index;
      const text = isRendered(list, index) ? items[index].n : "\u00a0";
      if (!gap && (found !== index || node.textContent !== text || wrapper(list, index) !== node)) {
        throw new Error(`Step ${step}: item ${index} (${items[index]?.n}) shows "${node.textContent}"`);
      }
      // A gap stands for `count` items and any other element for one: after a gap of 900 at index
      // 50, the next element belongs to item 950.
      index += gap?.count ?? 1;
    });
    expect(index).toBe(items.length);
    // An item is either rendered or part of a gap. It is enough to look at both ends of a gap,
    // where additions and scrolling eat into it.
    const claimed = wrappers.gaps.filter(({ index, count }) =>
      [index, index + count - 1].some((n) => isRendered(list, n)),
    );
    expect(claimed).toEqual([]);
    expect(nodes.length).toBeLessThan(3000);
    expect(list.getSelectedItems()).toEqual(selection);
  }
  list.scrollTo(selection[1]);
  expect(marked(list)).toContain("Row 2500");
});

test("the observable list of items tells the page what came and went", async () => {
  const [onadd, onremove, onchange] = [vi.fn(), vi.fn(), vi.fn()];
  const list = show({
    items: rows(6),
    makeObservable: true,
    renderOnScroll: false,
    multiSelect: true,
    onadd,
    onremove,
  });
  const texts = () => [...list.itemsContainerNode!.children].map((node) => node.textContent);
  const { domNode } = list;
  // Indices follow their items: two items added at 1 turn 1 and 4 into 3 and 6.
  list.select([1, 4]);
  list.add([{ n: "A" }, { n: "<b>" }], 1);
  expect([texts().slice(0, 4), list.sortSelectedIndices()]).toEqual([
    ["Row 0", "A", "<b>", "Row 1"],
    [3, 6],
  ]);
  // Without an index the item goes behind the first selected one, 3 + 1 = 4, and the second
  // selected index becomes 7. Taking out 1 and 2 then leaves 1 and 5.
  expect(list.add([{ n: "Behind the first selected one" }])).toBe(4);
  expect(list.remove([1, 2])).toBe(1);
  expect([texts()[2], list.sortSelectedIndices()]).toEqual(["Behind the first selected one", [1, 5]]);
  expect([list.remove({ tzlid: "unknown" }), list.remove(null), list.remove(99), texts().length]).toEqual([
    -1, -1, -1, 7,
  ]);

  // The neighbour takes the place of the item that goes, and stays selected.
  list.select([3, 4]);
  // Set after the selection was made, so that just the change caused by the removal is counted.
  list.onchange = onchange;
  const [gone, neighbour] = texts().slice(3);
  list.remove(3);
  expect(onchange.mock.calls.map(([{ added, removed }]) => [added, removed])).toEqual([[null, [3]]]);
  expect([list.sortSelectedIndices(), marked(list), texts().includes(gone!)]).toEqual([[3], [neighbour], false]);

  list.add(rows(60, "New"), -1);
  // Six items were left and one block of 50 comes at once; the last 10 follow after the block
  // delay.
  expect(rendered(list).length).toBe(56);
  await expect.poll(() => rendered(list).length).toBe(66);
  // Removing two indices at once counts as two removals, and the calls that found nothing count as
  // none.
  expect([onadd.mock.calls.length, onremove.mock.calls.length, list.domNode === domNode]).toEqual([3, 3, true]);

  // The list made these observable lists itself, so it must also take them out of the registry
  // when they are replaced or when it is destroyed.
  const ids = [(list.items as any).id];
  list.set("items", rows(2));
  ids.push((list.items as any).id);
  expect(ids.map((id) => id in all)).toEqual([false, true]);
  list.destroy();
  expect(ids[1] in all).toBe(false);
});

test("items move, are copied, and leave a list that is rendered anew", () => {
  const order = () => list.items!.map(({ n }) => n.slice(4)).join("");
  const list = show({ items: rows(8), cssText: "height:60px" });
  list.domNode!.scrollTop = 50;
  // A target counts places before anything is taken out, so for item 3 both 3 and 4 mean that it
  // stays.
  expect([list.move(3, 3), list.move(3, 4), list.move({ tzlid: "unknown" }, 0), order()]).toEqual([
    false,
    false,
    false,
    "01234567",
  ]);
  // Targets shrink by the moved items that lie before them. Moving 2 and 3 to 6 inserts at 6 - 2 =
  // 4; moving 2 and 5 to 5 inserts both at 5 - 1 = 4.
  expect([list.move([2, 3], 6), order(), list.move([2, 5], 5), order()]).toEqual([true, "01452367", true, "01524367"]);
  expect([list.duplicate(1, null, { tzlid: 9 }), list.duplicate({ tzlid: "unknown" })]).toEqual([2, -1]);
  expect([order(), list.items![2]]).toEqual(["011524367", { tzlid: 9, n: "Row 1" }]);
  // Each change has rendered the list anew.
  expect(list.domNode!.scrollTop).toBe(50);
});

test("what a list shows of its data can't become markup of the page; its selection is marked from the start", () => {
  const items = [{ n: "R&amp;D <i>1</i>" }, { n: 'A "B"' }, { n: "C" }];
  const list = show({ items, selectedIndex: 1 });
  // Entities in the data are read as the characters they stand for, while tags come out as plain
  // text.
  expect([...list.itemsContainerNode!.children].map((node) => node.textContent)).toEqual([
    "R&D <i>1</i>",
    'A "B"',
    "C",
  ]);
  expect(marked(list)).toEqual(['A "B"']);
  list.singleSelect(2);
  expect(marked(list)).toEqual(["C"]);
  // There is no assertion here: the call fails the test by throwing.
  list.listMapper!.buildItemWrappers([{}], list.listBuilder, list, { itemStatus: [], itemFunc: () => "" }, 1, 0);

  const own = (markup: string) => {
    const { itemsContainerNode } = show({ items, selectedIndex: 0, itemMarkupFunction: () => markup });
    return itemsContainerNode!.firstElementChild!.innerHTML;
  };
  // The mark goes to the outermost element. A ">" inside a quoted title must not pass for the end
  // of the tag, and a class further inside must not be taken for the element's own.
  expect([own(`<b title="a > b" class='x'><i class="y"></i></b>`), own("<b><i class='y'></i></b>")]).toEqual([
    `<b title="a &gt; b" class="x selected"><i class="y"></i></b>`,
    `<b class="selected"><i class="y"></i></b>`,
  ]);
});

test("the widgets of a list begin in view, and end with their items, the next rendering or the list", async () => {
  const made: any[] = [];
  const itemFunction = ({ n, isMissing }: any, _: number, parent: any) => {
    if (isMissing) return undefined;
    made.push(new zorvquib.Label({ text: n, parent }));
    return made.at(-1);
  };
  const items = rows(200);
  Object.assign(items[60]!, { isMissing: true });
  const list = show({ items, itemFunction, makeObservable: true, multiSelect: true }, WidgetList);
  expect(ranges(rendered(list))).toBe("0-50 150-199");
  const done = vi.fn();
  list.domNode!.scrollTop = wrapper(list, 60).offsetTop;
  list.fill(undefined, done);
  // The callback runs when a fill renders nothing. If item 60, which gets no widget, counted as
  // rendered each time, the fill would never end.
  await expect.poll(() => done.mock.calls.length).toBe(1);
  expect([isRendered(list, 59), isRendered(list, 60), isRendered(list, 61)]).toEqual([true, false, true]);

  list.select([1, 2]);
  // Widgets are recorded in the order they are made, so these belong to items 1 and 2.
  const [, gone, kept] = made;
  list.remove(1);
  expect([gone.destroyed, kept.selected, kept.destroyed, list.sortSelectedIndices()]).toEqual([
    true,
    true,
    undefined,
    [1],
  ]);
  const before = [...made];
  list.set("items", rows(3));
  expect([before.every((widget) => widget.destroyed), made.length - before.length]).toEqual([true, 3]);
  list.unrender();
  list.render();
  // Counts the living widgets: there would be six if those of the earlier rendering survived the
  // new one.
  expect([made.filter((widget) => !widget.destroyed).length, list.domNode!.textContent]).toEqual([
    3,
    "Row 0Row 1Row 2",
  ]);
  list.destroy();
  expect(made.every((widget) => widget.destroyed)).toBe(true);
});

test("pages follow the scrolling, and the scrolling the pages", async () => {
  const pages: unknown[] = [];
  const list = show({
    items: rows(40),
    itemMarkup: `<div style="height:25px">{@en@n}</div>`,
    usePaging: true,
    pageSize: 400,
    page: 1,
    onpageChange: ({ value }: any) => void pages.push(value),
  });
  const box = list.domNode!;
  // 40 items of 25px are 1000px, which takes three pages of 400px, counted from 0. Page 1
  // therefore begins at 400.
  expect([list.totalPages, box.scrollTop, list.itemsContainerNode!.style.paddingBottom]).toEqual([3, 400, "400px"]);
  list.set("page", 2);
  expect([box.scrollTop, list.page]).toEqual([800, 2]);
  await wait(50);
  list.set("page", 7);
  expect([box.scrollTop, list.page]).toEqual([800, 2]);
  box.scrollTop = 30;
  await expect.poll(() => list.page).toBe(0);
  // Page 7 is reported as it was set, but neither its correction to the last page nor the page
  // given at the start is.
  expect(pages).toEqual([2, 7, 0]);
});

/** Two lists of one tree side by side, "01234567" and "ab", for the mouse. */
function showPair(more?: object) {
  // Both lists spread the same props and so hold the same `tree` object.
  const props = { dropZone: true, allowDrop: () => true, multiSelect: true, itemDisplayField: "n", tree: {}, ...more };
  const place = (left: number) => `position:absolute;top:0;left:${left}px;width:200px;height:300px`;
  const items = (names: string) => [...names].map((n) => ({ n, tzlid: n }));
  return [
    show({ ...props, items: items("01234567"), draggable: true, cssText: place(0) }),
    show({ ...props, items: items("ab"), cssText: place(300) }),
  ] as const;
}
const order = (list: ListBase2) => list.items!.map(({ n }) => n).join("");
/**
 * The share picks the half of the item: 0.25 drops before it, 0.75 behind it.
 */
const at = (list: ListBase2, index: number, share = 0.25): [number, number] => {
  const { left, top, height } = wrapper(list, index).getBoundingClientRect();
  return [left + 40, top + height * share];
};

test.each([true, false])(
  "the mouse drags items within a list and to another one; observable: %s",
  async (makeObservable) => {
    const [from, to] = showPair({ makeObservable });
    const avatar = () => document.querySelector<HTMLElement>(".zorvquib-dnd-avatar")!;
    // Both lists together keep 10 items. A drag needs the wrappers at their final places, so the
    // next one waits until all are rendered.
    const allRendered = () => expect.poll(() => rendered(from).length + rendered(to).length).toBe(10);
    await mouse.drag(at(from, 5), at(from, 0));
    expect([order(from), from.sortSelectedIndices(), avatar().textContent]).toEqual(["50123467", [0], "5"]);
    await allRendered();
    await mouse.drag(at(from, 0), at(from, 7, 0.75));
    await allRendered();
    from.select([2, 3]);
    await mouse.press(...at(from, 2));
    await mouse.move(at(from, 2), at(from, 5, 0.75), 6);
    const cue = from.dropCueNode!.getBoundingClientRect();
    // The lower half of item 5 means place 6, so the cue lies on the upper edge of item 6.
    expect([avatar().textContent, from.dropCuePos!.idx, cue.top]).toEqual([
      "2 selections",
      6,
      wrapper(from, 6).getBoundingClientRect().top,
    ]);
    await mouse.release(...at(from, 5, 0.75));
    expect([order(from), from.sortSelectedIndices(), from.dropCuePos]).toEqual(["01462375", [4, 5], null]);

    // The pressed item is one of the two selected, so both go and arrive selected.
    await mouse.drag(at(from, 4), at(to, 1));
    expect([order(from), order(to), to.sortSelectedIndices()]).toEqual(["014675", "a23b", [1, 2]]);
    await allRendered();
    await mouse.drag(at(from, 5), at(to, 3, 0.75));
    expect([order(from), order(to), to.sortSelectedIndices()]).toEqual(["01467", "a23b5", [4]]);
  },
);

test("with the control key, dragged items stay and the other list gets copies", () => {
  const [from, to] = showPair({ allowCopy: true });
  const inner = { n: "inner" };
  from.items![0].items = [inner];
  from.singleSelect(0);
  const point = (list: ListBase2, index: number, ctrlKey = true) => {
    const [x, y] = at(list, index);
    return { hWin: window, e: { ctrlKey }, node: wrapper(list, index), pos: { x, y }, widget: list } as any;
  };
  // A drag made by hand: the data must be in the context before the drop, and `ondragend` comes
  // last, when the source would otherwise give its items away.
  const ctxt: any = { id: 1, src: point(from, 0), tgt: point(to, 0) };
  ctxt.src.data = from.getDragData(ctxt);
  to.ondrop(ctxt);
  from.ondragend(ctxt);
  expect([order(from), order(to), to.items![0].items]).toEqual(["01234567", "0ab", [inner]]);
  // The copy is deep: changing a child in one list must not change it in the other.
  expect(to.items![0].items[0]).not.toBe(inner);
});
