import { beforeEach, expect, it } from "vitest";
import "../../../css/xtab.css";
import { mix, scriptClass } from "../../core/classes";
import { _Formattable } from "../../widgets/mixins/_Formattable";
import { DocInteractiveGridXtab } from "../DocInteractiveGridXtab";
import { dataOf, plain, showGrid } from "../grid.fixture";
import { MobileXtab } from "../MobileXtab";
import "../zone/cleanMarkup";
import { _IsDocXtab } from "./_IsDocXtab";

const page = globalThis as any;
beforeEach(() => {
  page.zorvApp = { isTouchApp: () => true, useBinaryFormat: true };
});

@scriptClass("test.DocXtab")
class DocXtab extends mix(MobileXtab, _Formattable, _IsDocXtab) {}

const OWN_SIZE = { width: undefined, height: undefined };
const defnOf = (fmts: object) => ({ t: 521, fmts });

it("a grid has the size of its unit, hides while there is none, and comes back with the next", () => {
  const fmts: Record<string, any> = { width: "50%", height: "300px", left: "10px", "background-color": "red" };
  const grid = showGrid(DocXtab, dataOf(plain, { lhv: 3 }), { ...OWN_SIZE, defn: defnOf(fmts) });
  expect([grid.heightLimit, grid.widthLimit, grid.scrollboxNodeCssText]).toEqual([300, 50, "height:300px;"]);
  expect([grid.domNode!.style.left, grid.viewport!.style.backgroundColor]).toEqual(["10px", "red"]);

  Object.assign(fmts, { width: "0px" });
  grid.resize();
  expect([grid.domNode!.style.display, grid.forcedHidden]).toEqual(["none", true]);
  Object.assign(fmts, { width: "400px", height: "200px" });
  grid.resize();
  const { display } = grid.domNode!.style;
  expect([display, grid.viewport!.style.width, grid.heightLimit, grid.scrollboxHeight! < 200]).toEqual([
    "block",
    "400px",
    200,
    true,
  ]);
});

it("a grid without a width ends with its part, wherever it begins, and can be swiped to its last column", async () => {
  const part = document.body.appendChild(document.createElement("div"));
  part.style.width = "300px";
  for (const lhv of [0, 1, 2, 3]) {
    const placeholder = part.appendChild(document.createElement("div"));
    const defn = defnOf({ left: "120px", height: "200px" });
    const grid = showGrid(DocXtab, dataOf(plain, { lhv }), { ...OWN_SIZE, defn, placeholder });
    await expect.poll(() => !!grid._scroller).toBe(true);
    const { _BL, _BR } = grid.zones!;
    const width = (_BL?.tableNode?.offsetWidth ?? 0) + _BR!.tableNode!.offsetWidth;
    expect([grid.domNode!.offsetWidth, -grid._TMAX.x]).toEqual([180, width - 180]);
  }
});

// The headers take 140 pixels, a value 100.
it.each([
  [239, 2],
  [240, 3],
])("with %i pixels left for the grid, row headers stay when a value has room beside them", (room, locked) => {
  const parent = { getRoomFor: () => room };
  const defn = defnOf({ height: "200px" });
  const grid = showGrid(DocXtab, dataOf(plain, { lhv: 3 }), { ...OWN_SIZE, defn, parent });
  expect(grid.lockHeadersCase).toBe(locked);
});

it.each<[any]>([[DocXtab], [DocInteractiveGridXtab]])("all rows can be reached in another size", async (Grid) => {
  const fmts = { width: "300px", height: "100px" };
  const grid = showGrid(Grid, dataOf(plain, { lhv: 2 }), { ...OWN_SIZE, defn: defnOf(fmts) });
  await expect.poll(() => !!grid._scroller).toBe(true);
  for (const height of [250, 100]) {
    Object.assign(fmts, { width: "400px", height: `${height}px` });
    grid.resize();
    // Rows that are not in view are written a little later.
    const hidden = () => grid._TR.offsetHeight + grid.zones._BR.domNode.offsetHeight - height;
    await expect.poll(() => -grid._TMAX.y === hidden()).toBe(true);
  }
  // The columns of an interactive grid share the width.
  if (Grid === DocInteractiveGridXtab) expect(grid.zones._BR.tableNode.offsetWidth).toBe(400);
});

it("the unit's formats share the width of an interactive grid, whose own size stands in for them", () => {
  const tableWidth = (fmts: object, props: object) => {
    const grid = showGrid(DocInteractiveGridXtab, dataOf(plain, { lhv: 2 }), { defn: defnOf(fmts), ...props });
    grid.renderPortalState();
    expect(grid.domNode!.isConnected).toBe(true);
    return grid.zones!._BR!.tableNode!.offsetWidth;
  };
  expect(tableWidth({ width: "320px", height: "200px" }, OWN_SIZE)).toBe(320);
  expect(tableWidth({}, { width: "280px" })).toBe(280);
});

const PICTURE = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="20" height="70"/>`)}`;

it("rows that are still on the server can be scrolled to, however high pictures have made the first ones", async () => {
  const data = dataOf({ ...plain, block: { first: 1, count: 10 } }, { lhv: 3 });
  for (const { items } of data.gvs!.items!) Object.assign(items![0]!, { ts: 4, v: PICTURE });
  const grid = showGrid(DocXtab, data, { ...OWN_SIZE, defn: defnOf({ width: "300px" }) });
  await expect.poll(() => grid.heightLimit).toBeGreaterThan(700);
  await expect.poll(() => grid._TMAX.y).toBeLessThan(-70);
});

it.each([0, 1, 2, 3])("a late picture makes its row higher for all zones, lock-headers case %i", async (lhv) => {
  const data = dataOf(plain, { lhv });
  Object.assign(data.gvs!.items![3]!.items![1]!, { ts: 4, v: "data:," });
  const grid = showGrid(DocXtab, data, { ...OWN_SIZE, defn: defnOf({ width: "300px", height: "200px" }) });
  await expect.poll(() => !!grid._scroller).toBe(true);
  grid.domNode!.querySelector("img")!.src = PICTURE;
  const { _BL, _BR } = grid.zones!;
  const heightsOf = ({ tableNode }: NonNullable<typeof _BR>) =>
    Array.from(tableNode!.rows, (row) => Math.round(row.getBoundingClientRect().height));
  await expect.poll(() => Math.max(...heightsOf(_BL ?? _BR!))).toBeGreaterThanOrEqual(70);
  expect(heightsOf(_BL ?? _BR!)).toEqual(heightsOf(_BR!));
  // The last row is there for a swipe.
  const hidden = () => (lhv & 2 ? grid._TR!.offsetHeight : 0) + _BR!.tableNode!.offsetHeight - 200;
  await expect.poll(() => Math.abs(grid._TMAX.y + hidden())).toBeLessThan(1);
});

it("late pictures keep all within reach: values beside wide names, and the end of the page", async () => {
  const data = dataOf({ ...plain, hasNoWidths: true }, { lhv: 3 });
  data.gts!.row![0]!.es![0]!.n = `<img src="${PICTURE.replace("%2220", "%22400")}">`;
  const ranges: number[] = [];
  const grid: any = showGrid(DocXtab, data, { ...OWN_SIZE, defn: defnOf({ width: "300px" }) });
  grid.parent = { updateScroller: () => ranges.push(grid.domNode.offsetHeight) };
  const height = grid.domNode.offsetHeight;
  await expect.poll(() => grid.lockHeadersCase).toBe(2);
  expect(ranges.at(-1)).toBeGreaterThan(height);
});

it("the cell that selects in other units is marked, until another one does", () => {
  const selector = { ck: "CK", ckey: "C1", tks: "W2", all: true };
  const data = dataOf({ ...plain, actions: { C: { selector } } }, { lhv: 3 });
  const grid = showGrid(DocXtab, data, { defn: defnOf({}), controller: { onGridSelector() {} } });
  const td = (text: string) =>
    [...grid.domNode!.querySelectorAll("td")].find(({ textContent }) => textContent === text)!;
  const marked = () => [...grid.domNode!.querySelectorAll(".sc_G1")].map(({ textContent }) => textContent);
  for (const [text, selected] of [
    ["City 1", ["City 1"]],
    ["City 2", ["City 2"]],
    // Tapped again, it selects all.
    ["City 2", []],
  ] as const) {
    const before = marked();
    expect(grid.defaultAction(td(text))).toBe(true);
    expect(marked()).toEqual(selected);
    // The server may refuse it.
    grid.takeBackChoice!();
    expect(marked()).toEqual(before);
    grid.defaultAction(td(text));
    expect(marked()).toEqual(selected);
  }
  expect(grid.defaultAction(td("1"))).toBe(false);
});

it("a grid that is drawn anew keeps the mark of what its open window shows, and no longer than that", () => {
  const selector = { ck: "CK", ckey: "C1", tks: "W2" };
  const data = dataOf({ ...plain, actions: { C: { selector } } }, { lhv: 3 });
  const grid = showGrid(DocXtab, data, { defn: defnOf({}), controller: { onGridSelector() {} } });
  grid.model.showsInWindowOnly = () => true;
  const marked = () => {
    grid.refresh();
    return grid.domNode!.querySelectorAll(".sc_G1").length;
  };
  grid.defaultAction([...grid.domNode!.querySelectorAll("td")].find(({ textContent }) => textContent === "City 1")!);
  expect(marked()).toBe(1);
  const zone = Object.values<any>(grid.zones!).find(({ hiliteKey }) => hiliteKey);
  zone.hiliteKey = undefined;
  expect(marked()).toBe(0);
});
