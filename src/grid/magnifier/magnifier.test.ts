import { beforeEach, expect, it, vi } from "vitest";
import "../../../css/xtab.css";
import { gridData } from "../../../simulator/reports/gridData";
import { METRICS, type Shape } from "../../../simulator/reports/pivot";
import { ref } from "../../core/registry";
import type { GridData } from "../../models/gridData";
import { cities, dataOf, showGrid } from "../grid.fixture";
import { NativeMobileXtab } from "../NativeMobileXtab";

const page = globalThis as any;
let dialogs: any[];
let isTablet: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  isTablet = false;
  dialogs = [];
  page.zorvMobileApp = { getDeviceDPI: () => 160, forceRepaint() {}, getImage: (address: string) => address };
  page.zorvApp = {
    isTouchApp: () => true,
    isTablet: () => isTablet,
    isLandscape: () => false,
    getScreenDimensions: () => ({ w: 600, h: 500 }),
    showPopup(config: any, anchor: Element) {
      const dialog = ref({ ...config, anchor });
      dialogs.push(dialog);
      dialog.render();
      return dialog;
    },
    closeDialog: () => dialogs.pop()?.close(),
  };
});

const links = {
  links: [
    { n: "Open", url: "a" },
    { n: "Compare", url: "b" },
  ],
};
const shape = {
  rows: ["R", "C"],
  columns: [METRICS],
  metrics: ["S", "K"],
  actions: { S: { links }, C: { drillsTo: ["R"] } },
};

function show(lhv: number, hides: Shape["hides"] = [], more?: Partial<GridData>) {
  const controller = { onLink: vi.fn(), onDrill: vi.fn() };
  const data = dataOf({ ...shape, hides }, { lhv, rh: 30, ...more });
  const grid = showGrid(NativeMobileXtab, data, { width: "500px", controller });
  const td = (text: string) => [...grid.domNode!.querySelectorAll("td[ei]")].find((one) => one.textContent === text)!;
  const hold = (text: string) => {
    const { left, top } = td(text).getBoundingClientRect();
    const at = { clientX: left + 5, clientY: top + 5, pageX: left + 5, pageY: top + 5 };
    grid.touchSelectBegin(at as any);
  };
  const rows = () =>
    [...(grid.magnifier?.containerNode?.querySelectorAll("table.content tr") ?? [])].map((row) =>
      [...row.children].map((cell) => cell.textContent),
    );
  return { grid, controller, td, hold, rows };
}

it.each([0, 1, 2, 3])("a held cell tells its value and the headers around it, lock-headers case %i", (lhv) => {
  const { grid, hold, rows, td } = show(lhv);
  hold("5");
  expect(rows()).toEqual([
    ["Sales", "5"],
    ["Region", "South"],
    ["City", "City 5"],
  ]);
  expect(td("5").className).toContain("xtab-selected-cell");
  hold("City 2");
  expect(rows()).toEqual([
    ["City", "City 2"],
    ["Region", "North"],
  ]);
  expect(td("5").className).not.toContain("xtab-selected-cell");
  // A title tells nothing.
  hold("City");
  expect([grid.magnifier, grid.magnifiedNode]).toEqual([null, null]);
});

it.each([0, 1, 2, 3])("without names a held cell tells its own value, lock-headers case %i", (lhv) => {
  const { hold, rows } = show(lhv, ["rows"]);
  hold("-5");
  expect(rows()).toEqual([["Cost", "-5"]]);
});

it("shows a number whole beside a long word, and leads on from the first rows to all", () => {
  page.zorvApp.getScreenDimensions = () => ({ w: 240, h: 500 });
  const attributes = ["R", "S", "T", "U", "V"].map((id) => ({ id, name: id, key: "region" }));
  const metrics = [{ id: "P", name: "Durchschnittspreis", source: () => 1234567.89, format: "0.00" }];
  const table = { ...cities, attributes, metrics };
  const { grid, hold } = show(3, [], gridData(table, { rows: attributes.map(({ id }) => id), metrics: ["P"] }));
  hold("4938271.56");
  const { editorNode, containerNode } = grid.magnifier!;
  const find = (selector: string) => containerNode!.querySelector<HTMLElement>(selector)!;
  const number = find(".value");
  expect([number.textContent, number.scrollWidth]).toEqual(["4938271.56", number.clientWidth]);
  expect(number.getBoundingClientRect().right).toBeLessThanOrEqual(editorNode!.getBoundingClientRect().right);
  const rows = () => [...containerNode!.querySelectorAll("tr")].filter(({ offsetHeight }) => offsetHeight).length;
  expect([rows(), find(".showAll").offsetHeight > 0]).toEqual([3, true]);
  expect(containerNode!.scrollHeight).toBe(containerNode!.clientHeight);
  grid.magnifier!.touchTap({ target: find(".showAll") } as any);
  expect([rows(), find(".showAll").offsetHeight]).toEqual([6, 0]);
});

it.each([
  ["phone", ".InfoViewer-nTab.Link"],
  // Its tabs are wider than their texts.
  ["tablet", ".InfoViewer-TabWrapper.Link"],
])("drills and links of the cell are offered in tabs: %s", (device, link) => {
  isTablet = device === "tablet";
  const { grid, hold, controller } = show(3);
  hold("3");
  const { magnifierHelper, magnifier } = grid;
  expect(magnifierHelper.tabs.map(({ name }) => name)).toEqual(["CellInfo", "Link"]);
  const tap = (selector: string, at = 0) =>
    magnifier!.touchTap({ target: magnifier!.domNode!.querySelectorAll(selector)[at] } as any);
  tap(link);
  expect(magnifier!.domNode!.querySelector(".actionMenu:not(.hide)")!.textContent).toBe("OpenCompare");
  tap(".linkTo", 1);
  expect(controller.onLink.mock.lastCall).toMatchObject([grid, { url: "b" }]);
  expect(grid.magnifier).toBeNull();
});

it("follows the finger at most every 50 ms", () => {
  const { grid, rows, td } = show(3);
  const moveTo = (text: string) => {
    const { left, top } = td(text).getBoundingClientRect();
    grid.touchSelectMove({ clientX: left + 5, clientY: top + 5, pageX: 0, pageY: 0 } as any);
  };
  moveTo("1");
  moveTo("2");
  expect(rows()).toEqual([]);
  vi.advanceTimersByTime(50);
  expect(rows()[0]).toEqual(["Sales", "2"]);
});
