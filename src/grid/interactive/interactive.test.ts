import { beforeEach, expect, it, vi } from "vitest";
import "../../../css/xtab.css";
import type { GridData } from "../../models/gridData";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { AndroidInteractiveGridXtab } from "../AndroidInteractiveGridXtab";
import { DocInteractiveGridXtab } from "../DocInteractiveGridXtab";
import { dataOf, plain, showGrid } from "../grid.fixture";
import "../zone/cleanMarkup";
import { type ColumnLayout, defaultProperties, findPositions, valueHeaders } from "./columns";
import { rowsOfStack } from "./stack";

const page = globalThis as any;
beforeEach(() => {
  vi.useFakeTimers();
  page.zorvApp = { isTouchApp: () => true, useBinaryFormat: true };
});

const toggled = (more: object) => ({ tg: true, cc: 0, cl: 1, ...more });
const layoutOf = (...groups: object[]): ColumnLayout => ({
  cws: groups.map(() => ({ w: "50" })),
  cg: { cgc: groups.length, ...groups } as ColumnLayout["cg"],
});

it("a grid without properties shows all attributes in one column and all metrics in another", () => {
  const { cols, ...others } = defaultProperties(dataOf());
  expect(others).toEqual({ bn: "0", gr: "0", ar: "1", ct: "1", daf: "R:R-key" });
  expect(cols.cws).toEqual([{ w: "50" }, { w: "50" }]);
  expect([cols.cg[0].cl, cols.cg[1].cl, cols.cg[1].mix1]).toEqual([2, 2, 1]);
  const alone = defaultProperties({ gts: { row: dataOf().gts!.row } } as GridData);
  expect([alone.cols.cws, alone.cols.cg.cgc]).toEqual([[{ w: "100" }], 1]);
});

it("metrics are found once, in any order; what the grid lacks leaves no gap", () => {
  const headers = [3, 5, 8].map((mix) => ({ idx: mix, mix }));
  const layout = layoutOf(
    toggled({ cl: 3, cc: 2, mix0: "4", mix1: "8", mix2: "3" }),
    toggled({ mix0: 9 }),
    toggled({ attForms: [{ idx: 0 }] }),
  );
  layout.cws[2] = { w: "70" };
  for (let rendering = 0; rendering < 2; rendering++) {
    findPositions(layout, headers);
    expect(layout.cg).toEqual({
      cgc: 2,
      0: toggled({ cl: 2, cc: 1, mix0: 2, mix1: 0 }),
      1: toggled({ attForms: [{ idx: 0 }] }),
    });
    expect(layout.cws).toEqual([{ w: "50" }, { w: "70" }]);
  }
});

it("a title shows the next of its columns, in the title and in the rows", () => {
  const newData = (shape = plain) => {
    const cols = layoutOf(toggled({ attForms: [{ idx: 1 }] }), toggled({ cl: 2, mix0: 1, mix1: 0 }));
    return dataOf(shape, { lhv: 2, vp: { ct: "0", cols } });
  };
  const grid = showGrid(AndroidInteractiveGridXtab, newData());
  const widths = (name: "_TR" | "_BR") =>
    [...grid.zones![name]!.domNode!.querySelectorAll("tr")[0]!.cells].map((td) => td.offsetWidth);
  expect([widths("_TR"), widths("_BR")]).toEqual([
    [200, 200, 0],
    [200, 200, 0],
  ]);
  const [, metric] = valueHeaders(grid.gridData!);
  expect(grid.igToggle(metric)).toBe(true);
  expect([widths("_TR"), widths("_BR")]).toEqual([
    [200, 0, 200],
    [200, 0, 200],
  ]);
  // The next rendering keeps it, also with other rows.
  for (const only of [[], ["h4;C", "h5;C"]]) {
    grid.update({ data: newData({ ...plain, only }) });
    grid.refresh();
    expect(widths("_BR")).toEqual([200, 0, 200]);
  }
  expect(grid.igToggle(grid.gridData!.gts!.row![1])).toBe(false);
  expect(grid.igToggle(undefined)).toBe(false);
  // Beside locked row headers all columns show.
  const locked = showGrid(AndroidInteractiveGridXtab, dataOf(plain, { lhv: 3 }));
  expect(locked.igToggle(valueHeaders(locked.gridData!)[0])).toBe(false);
});

const ALL = "OA:(All)";
/** What is tapped, which of those with that text, what it chooses, and what is marked then. */
type Choice = [text: string, nth: number, eid: string, ...marked: string[]];
it.each<[string, number, Choice[]]>([
  [
    "rows",
    2,
    [
      ["North", 0, "hNorth;R", "NorthCity 000"],
      ["North", 1, ALL],
      ["City 5", 0, "h5;C", "SouthCity 55-5"],
      ["South", 0, "hSouth;R", "SouthCity 55-5"],
      ["City 5", 0, ALL, "SouthCity 44-4"],
      ["South", 1, ALL],
    ],
  ],
  [
    "headers in a zone of their own",
    3,
    [
      ["North", 0, "hNorth;R", "North"],
      ["City 5", 0, "h5;C", "North", "City 5"],
      ["North", 2, ALL, "City 5"],
      ["City 5", 0, ALL],
    ],
  ],
])("the data say what is chosen, whoever draws them next: %s", (_, lhv, choices) => {
  const selectorOf = (ckey: string) => ({ selector: { ck: ckey, ckey, tks: "W2", all: true } });
  const data = dataOf({ ...plain, actions: { R: selectorOf("regions"), C: selectorOf("cities") } }, { lhv });
  const onGridSelector = vi.fn();
  const newGrid = () => showGrid(DocInteractiveGridXtab, data, { defn: {}, controller: { onGridSelector } });
  let grid = newGrid();
  const marked = () => [
    ...new Set(Array.from(grid.domNode!.querySelectorAll(".ig-selected-row, .sc_G1"), (node) => node.textContent)),
  ];
  for (const [text, nth, eid, ...expected] of choices) {
    const tap = () => {
      const cells = [...grid.domNode!.querySelectorAll("td")].filter(({ textContent }) => textContent === text);
      grid.performActionForXtab({ target: cells[nth]! } as Touch);
      expect([onGridSelector.mock.lastCall![1].eid, ...marked()]).toEqual([eid, ...expected]);
    };
    const before = marked();
    tap();
    // The server may refuse it.
    grid.takeBackChoice!();
    expect(marked()).toEqual(before);
    tap();
    grid.refresh();
    expect(marked()).toEqual(expected);
    grid = newGrid();
    expect(marked()).toEqual(expected);
  }
});

it("a chosen row that is written after those in view is marked as a row, too", () => {
  const selector = { ck: "cities", ckey: "cities", tks: "W2", all: true };
  const data = dataOf({ ...plain, actions: { C: { selector } } }, { lhv: 2 });
  const newGrid = () => {
    const grid = showGrid(DocInteractiveGridXtab, data, {
      ...{ defn: {}, height: "120px" },
      controller: { onGridSelector: vi.fn() },
    });
    vi.advanceTimersByTime(2000);
    return grid;
  };
  const grid = newGrid();
  const cells = [...grid.domNode!.querySelectorAll("td")];
  grid.performActionForXtab({ target: cells.find(({ textContent }) => textContent === "City 9")! } as Touch);
  const { domNode } = newGrid();
  expect(
    [".ig-selected-row", ".sc_G1"].map((marks) =>
      Array.from(domNode!.querySelectorAll(marks), (node) => node.textContent),
    ),
  ).toEqual([["WestCity 99-9"], []]);
});

it("themes are named by number; a transparent one asks what lies behind the grid", () => {
  const themeOf = (ct?: string) => {
    const data = dataOf(plain, { lhv: 2 });
    data.vp = { ...defaultProperties(data), ct };
    return showGrid(AndroidInteractiveGridXtab, data).cssClass.replace("zorvquib-InteractiveGrid ", "");
  };
  expect([undefined, "0", "3", "2"].map(themeOf)).toEqual(["black", "white", "gray", "transparent light"]);
});

it("a stack of rows is found from each of them, across the ends of pages", () => {
  const row = (name: string, type: string) => `<tr id="${name}"><td></td><td class="x ${type}"></td></tr>`;
  const table = document.createElement("table");
  table.innerHTML =
    `<tbody>${row("a", "no-stack")}${row("b", "stack-top")}</tbody>` +
    `<tbody>${row("c", "stack-middle")}${row("d", "stack-bottom-last")}${row("e", "stack-top")}</tbody>`;
  const stackOf = (name: string) => rowsOfStack(table.querySelector(`#${name}`)!).map(({ id }) => id);
  expect(["a", "b", "c", "d"].map(stackOf).map((ids) => ids.sort().join(""))).toEqual(["a", "bcd", "bcd", "bcd"]);
});

it.each(["A name", "A name<br>of several<br>lines<br>and more"])(
  "the header of a group stays in view until the next group pushes it out: %s",
  (n) => {
    const vp = { ct: "0", gr: "1", cols: layoutOf(toggled({ attForms: [{ idx: 1 }] }), toggled({ mix0: 0 })) };
    const data = dataOf(plain, { lhv: 2, vp });
    for (const city of data.gts!.row![1]!.es!) city.n = n;
    const grid = showGrid(AndroidInteractiveGridXtab, data);
    vi.advanceTimersByTime(20);
    const { titleNode, domNode } = grid.ss!;
    expect([titleNode.textContent, domNode!.offsetHeight]).toEqual(["North", 27]);
    const [scroller] = grid._scroller!.y;
    const rows = [...grid.zones!._BR!.tableNode!.rows];
    // Lines stand close together, however much room the row has for one.
    expect(rows[1]!.offsetHeight).toBeLessThan(3 * 53);
    const south = rows.find(({ textContent }) => textContent === "South")!.offsetTop;
    const headers = [south - 1, south, south + 30, 0].map((y) => {
      scroller!.scrollTo(0, y);
      return titleNode.textContent;
    });
    expect(headers).toEqual(["North", "South", "South", "North"]);
  },
);
