import { expect, it } from "vitest";
import { METRICS } from "../../../simulator/reports/pivot";
import { dataOf, showGrid } from "../grid.fixture";
import { NativeMobileXtab } from "../NativeMobileXtab";

const page = globalThis as any;

const PLAIN = {};
const CTRL = { ctrlKey: true };
const SHIFT = { shiftKey: true };

/** A crosstab of regions and cities, with the metrics beside each other for each region. */
function show(lhv = 3) {
  page.zorvApp = { isTouchApp: () => true };
  const grid = showGrid(
    NativeMobileXtab,
    dataOf({ rows: ["C"], columns: ["R", METRICS], metrics: ["S", "K"] }, { lhv }),
  );
  const find = (text: string, name: "_BR" | "_BL" | "_TR" | "_TL" = "_BR", nth = 0) =>
    [...grid.zones![name]!.domNode!.querySelectorAll("td")].filter((td) => td.textContent === text)[nth]!;
  const select = (td: HTMLElement, keys: object) =>
    grid.doSelection({ ctrlKey: false, shiftKey: false, ...keys } as any, window, td);
  const dimmed = () =>
    [...grid.domNode!.querySelectorAll("td")]
      .filter(({ style }) => style.opacity === "0.5")
      .map((td) => td.textContent);
  const copied = () => (document.activeElement as HTMLTextAreaElement).value;
  return { grid, find, select, dimmed, copied };
}

it("cells are selected one by one, and their texts wait for the copy command", () => {
  const { grid, find, select, dimmed, copied } = show();
  select(find("1"), PLAIN);
  expect([dimmed(), copied()]).toEqual([["1"], "1"]);
  // Once more is still one cell.
  select(find("1"), { ...CTRL, ...SHIFT });
  expect(copied()).toBe("1");
  select(find("-1"), CTRL);
  expect(copied()).toBe("Sales\tCost\t\n1\t-1\t\n");
  select(find("2"), PLAIN);
  expect(dimmed()).toEqual(["2"]);
  // Without an earlier selection Shift selects the cell alone.
  grid.lastSelectedTD = null;
  select(find("3"), SHIFT);
  expect(dimmed()).toEqual(["3"]);
});

it("headers are selected by element, in ranges, and taken back", () => {
  const { grid, find, select, dimmed } = show();
  const cityAt = (nth: number) => grid.zones!._BL!.domNode!.querySelectorAll("td")[nth]!;
  select(cityAt(1), PLAIN);
  select(cityAt(3), SHIFT);
  expect(dimmed()).toEqual(["City 1", "City 2", "City 3"]);
  // An action on one of them covers all.
  expect(grid.getActionCells(grid.getCellForNode(cityAt(2))).map(({ v }) => v)).toEqual(["City 1", "City 2", "City 3"]);
  select(cityAt(2), CTRL);
  expect(dimmed()).toEqual(["City 1", "City 3"]);
  select(find("North", "_TR"), PLAIN);
  expect(dimmed()).toEqual(["North"]);
  select(find("South", "_TR"), SHIFT);
  expect(new Set(dimmed())).toEqual(new Set(["North", "South"]));
});

it("a title marks the cells below it for copying, and not itself", () => {
  const { find, select, dimmed, copied } = show(1);
  select(find("City", "_BL"), PLAIN);
  expect(dimmed()).toEqual(Array.from({ length: 12 }, (_, at) => `City ${at}`));
  select(find("Cost"), PLAIN);
  expect(dimmed()).toContain("-11");
  expect(dimmed()).not.toContain("11");
  expect(copied()).toMatch(/^Cost\tCost\t/);
});
