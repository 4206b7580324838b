import "../../../css/android/all.css";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/NativeDocInteractiveGridXtab";
import "../../grid/zone/cleanMarkup";
import { expect, it } from "vitest";
import { PROJECT, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

/** What stands where in the list. */
function look({ domNode, zones }: any): string[] {
  const list: DOMRect = domNode.getBoundingClientRect();
  return Object.keys(zones).flatMap((slot) =>
    Array.from<HTMLElement, string>(zones[slot].tableNode.querySelectorAll("td"), (td) => {
      const { left, top, right, bottom, width } = td.getBoundingClientRect();
      const isSeen = width > 0 && left < list.right && right > list.left && top < list.bottom && bottom > list.top;
      const isChosen = td.className.includes("sc_") || !!td.closest(".ig-selected-row");
      const place = [left - list.left, top - list.top].map(Math.round);
      // The text of a box is out of sight.
      const box = td.querySelector(".Android-tristate");
      const text = box ? `ticked: ${box.matches(".checked")}` : td.textContent!.trim();
      return isSeen ? `${slot} ${place} ${text}${isChosen ? " chosen" : ""}` : "";
    }).filter(Boolean),
  );
}

it.each([
  ["year", []],
  ["sharing", ["Shelf", "Goods"]],
  ["stacked", []],
  ["groups", ["Counted"]],
  ["chosen", ["Bolts 1", "Clamps 1"]],
])("after a count the list looks and acts as if it had come with it: %s", async (k, [before, after]: string[]) => {
  const phone = await startApp({ tp: 3, rs: { did: "listKinds", st: 14081, pid: PROJECT } });
  const { view } = (phone.app.rootController as any).getCurrent();
  const grid = () => findGrid(`goods-${k}`);
  const show = async (layout: string) => {
    view.showLayout({ k: layout });
    await phone.settle();
  };
  const scroll = async (x: number, y: number) => {
    const { x: across = [], y: down = [] } = grid()._scroller ?? {};
    for (const scroller of [...across, ...down]) scroller.scrollTo(x, y);
    grid().restVertically();
    await phone.settle();
  };
  const tap = async (text?: string) => {
    const cells: HTMLElement[] = [...grid().domNode.querySelectorAll("td")];
    const target = cells.find((td) => td.offsetWidth && td.textContent!.trim() === text);
    if (target) grid().performActionForXtab({ target });
    await phone.settle();
  };
  const act = async () => {
    const seen = [look(grid())];
    for (const [x, y] of [
      [1e5, 0],
      [0, 1e5],
      [0, 0],
    ] as const) {
      await scroll(x, y);
      seen.push(look(grid()));
    }
    return seen;
  };
  if (k !== "year") await show(k);
  await tap(before);
  count(grid(), 5, "2500");
  await phone.settle();
  await tap(after);
  const seen = await act();
  await show(k === "year" ? "chosen" : "year");
  await show(k);
  expect(seen).toEqual(await act());
});

it.each([
  ["a preview", "listKinds", "chosen", "goods-chosen", "2500", ["2,500", "5,000"], []],
  ["a counter", "schoolClass", "last", "class-last", "20", ["Ada", "", "11.00"], [1]],
])(
  "while people type on, %s and its sums look as the server has them",
  async (_what, did, layout, k, typed, row, marked) => {
    const phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
    (phone.app.rootController as any).getCurrent().view.showLayout({ k: layout });
    await phone.settle();
    const grid = findGrid(k);
    const [first, next] = Object.keys(grid.nm).filter((key) => grid.nm[key].offsetWidth);
    grid.dataChanged(Number(first), grid.interactiveCellsArray[first!].rv, { v: typed, dv: typed });
    grid.controlOf(next).group.showPopupDIC(next);
    const { inputNode: input } = grid.controlOf(next);
    input.focus();
    input.value = "7";
    const td: HTMLTableCellElement = grid.nm[first!];
    const control = td.firstElementChild;
    await phone.settle();
    expect(document.activeElement === input && input.value === "7" && td.firstElementChild === control).toBe(true);
    const cells = [...(td.parentElement as HTMLTableRowElement).cells].filter(({ offsetWidth }) => offsetWidth);
    expect(cells.map(({ textContent }) => textContent.trim())).toEqual(row);
    expect(cells.flatMap(({ className }, at) => (className.includes("threshold") ? [at] : []))).toEqual(marked);
  },
);

it("what people enter while the server calculates stays as they have typed it, though it is the same number", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "listKinds", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "chosen" });
  await phone.settle();
  const grid = findGrid("goods-chosen");
  const [first] = Object.keys(grid.nm).map(Number);
  const enter = (value: string) => {
    grid.controlOf(first).set("value", value);
    grid.controlOf(first).applyChanges();
  };
  enter("2500");
  // The server has it, and its answer is on the way.
  await phone.settle(340);
  enter("02500");
  await phone.settle(100);
  expect(grid.nm[first!].textContent.trim()).toBe("02500");
});

it.each([0, 1500])(
  "who has counted all that was missing of a good, which leaves the list, stays at those beside it: %i",
  async (top) => {
    const phone = await startApp({ tp: 3, rs: { did: "listKinds", st: 14081, pid: PROJECT } });
    (phone.app.rootController as any).getCurrent().view.showLayout({ k: "missing" });
    await phone.settle();
    const grid = findGrid("goods-missing");
    for (const scroller of grid._scroller.y) scroller.scrollTo(0, top);
    grid.restVertically();
    await phone.settle();
    const firstSeen = () =>
      look(grid)
        .filter((cell) => cell.startsWith("_BL"))
        .slice(0, 3);
    // With the box that marks all.
    const titles = () => look(grid).filter((cell) => cell.startsWith("_TL"));
    const before = [firstSeen(), titles()];
    const { tc } = grid.rw.row;
    const last = Math.ceil(top / grid.zones._BR.effectiveRh) + 3;
    count(grid, last, "96");
    await phone.settle();
    expect([grid.rw.row.tc, firstSeen(), titles()]).toEqual([tc - 1, ...before]);
  },
);

it("after a remark of several lines all names stand beside their own numbers, and the last one is in reach", async () => {
  const phone = await startApp({ tp: 3, rs: { did: "listKinds", st: 14081, pid: PROJECT } });
  (phone.app.rootController as any).getCurrent().view.showLayout({ k: "remarks" });
  await phone.settle();
  const { zones, kc, viewport, _scroller, dicGroupMap } = findGrid("goods-remarks");
  const tops = ({ tableNode }: any) =>
    Array.from<Element, number>(tableNode.rows, (row) => row.getBoundingClientRect().top);
  const before = tops(zones._BR);
  const remarks = Object.values<any>(dicGroupMap).find(({ dic }) => dic.t === 8)!.widgetsMap;
  const remark = remarks[Object.keys(remarks).find((key) => kc[key].o === 1)!];
  remark.set("value", "Two\nare\nwet\nand\nheavy");
  remark.applyChanges();
  await phone.settle(100);
  const [names, numbers] = [tops(zones._BL), tops(zones._BR)];
  expect(names).toEqual(numbers);
  expect(numbers[2]! - before[2]!).toBeGreaterThan(40);
  for (const scroller of _scroller.y) scroller.scrollTo(0, 1e5);
  const [list, frame] = [zones._BR.tableNode, viewport].map((node) => node.getBoundingClientRect().bottom);
  expect(list - frame).toBeLessThan(2);
});
