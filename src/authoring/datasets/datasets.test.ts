/*
 * Checks the lookups, signs and sorting of dataset objects, then the menus and editors that define
 * new metrics, and last the number format. The small builders make units whose id equals their
 * name, so results can be compared by name. Menus are tested by calling an entry's fn, editors by
 * changing their contents and pressing OK; in both cases the mock callback's last call shows what
 * was handed over. Contents are addressed by position, so a changed order of widgets breaks these
 * tests.
 */
import { describe, expect, test, vi } from "vitest";
import { DatasetUnitMenuUtils as utils } from "./DatasetUnitMenuUtils";
import { openEditor as open } from "./editor.fixture";
import { QXComponentMap } from "./QXComponentMap";

const form = (more: object) => ({ fid: "F", obf: true, ...more });
const attribute = (n: string, more?: object) => ({ did: n, n, t: 12, ...more });
const metric = (n: string, more?: object) => ({ did: n, n, t: 4, ...more });
const revenue = metric("Revenue");
const cost = metric("Cost");

describe("objects of datasets", () => {
  // Day exists both as an attribute and as a metric, so an id alone doesn't identify an object
  // here.
  const datasets = [
    { did: "A", att: [attribute("Day", { fs: [form({ bftp: 8 })] })], mx: [metric("Day"), revenue] },
    { did: "B", att: [attribute("Region", { de: true })] },
  ];

  test("are found by kind and id", () => {
    expect([
      utils.getUnitFromDataset(datasets, "Day", 4)?.t,
      utils.getUnitFromDataset(datasets, "Day", 12)?.t,
      utils.getUnitFromDataset(datasets, "Revenue", 12),
      utils.getDatasetFromAttributeId(datasets, "Region")?.did,
      utils.hasOldDEOverDatasets("Region", datasets),
      utils.hasCGorCon(datasets[0]!),
    ]).toEqual([4, 12, null, "B", true, false]);
    // Attributes come before metrics, and case doesn't separate names: by character codes "B"
    // would stand before "a".
    const units = [metric("a"), attribute("b"), attribute("B"), attribute("a")];
    expect(utils.getSortedDatasetUnits(units).map(({ n, t }) => `${n}${t}`)).toEqual(["a12", "b12", "B12", "a4"]);
  });

  // The sign begins with "ic" and the type, so 12 gives "ic12". A letter for special kinds may
  // follow, and the subtype comes as a class of its own.
  test.each([
    [attribute("x", { da: true, fs: [form({ fgr: 2 })] }), "ic12g"],
    [metric("x", { um: true }), "ic4d"],
    [attribute("x", { st: 3076 }), "ic12 st3076"],
    [attribute("x", { fs: [form({ bftp: 8 })] }), "ic12t"],
    [attribute("x", { t: 47, st: 12033, ndetype: 2 }), "ic47 st12033 nde4ra"],
  ])("have a sign for what they are %#", (unit, cssClass) => {
    expect(utils.getUnitCssClass(unit)).toBe(cssClass);
  });

  test("go into the filter panel once, and only where there is one", () => {
    const components = new QXComponentMap();
    const docModel = {
      getCurrentLayoutKey: () => "K",
      controller: { view: { builder: { getLayoutQXMap: () => components } } },
      addFilterStackSelectors: vi.fn(),
    };
    class Filters {
      getFilterDefinitions = () => [{ srcid: "Region" }];
    }
    // Has to exist before the first check, since the panel's definitions are what tells that
    // Region is already there.
    components.createComponent(1, Filters);
    const isValid = (unit: any) => utils.isValidAddToFP(docModel, unit);
    expect([isValid(attribute("Region")), isValid(attribute("Day"))]).toEqual([false, true]);
    // The lock alone keeps an attribute out, but a form with iidx lets it in again.
    const locked = (more: object) => isValid(attribute("x", { lock: true, fs: [form(more)] }));
    expect([locked({}), locked({ iidx: true })]).toEqual([false, true]);
    expect(utils.isValidAddToFP({}, attribute("Day"))).toBe(false);
  });
});

describe("new metrics", () => {
  const breakBy = [{ did: "Y", t: 12, dmy: 3, n: "Year <b>" }];
  // What the callback gets for an entry of breakBy: did and t are renamed and dmy is kept, while
  // the name is not passed on.
  const chosen = [{ id: "Y", type: 12, dmy: 3 }];

  test("are offered for two metrics in both directions", () => {
    const callback = vi.fn();
    const menu = utils.getMultipleMetricsCalculationMenus([revenue, cost], "D", callback);
    const entries = menu.getMenuItems();
    // The first five entries are skipped. Both orders are expected for the ratio, the difference
    // and the relative difference.
    expect(entries.map(({ n }) => n).slice(5)).toEqual([
      ...["", "Revenue/Cost", "Cost/Revenue", "", "Revenue-Cost", "Cost-Revenue", ""],
      ...["(Revenue-Cost)/Cost", "(Cost-Revenue)/Revenue"],
    ]);
    // The last entry is "(Cost-Revenue)/Revenue", so cost comes first in the items and revenue,
    // the divisor, second.
    entries.at(-1)!.fn();
    expect(callback.mock.lastCall).toEqual([{ dsid: "D", funcType: 2, funcType2: 4, items: [cost, revenue] }]);
    // A selection that contains an attribute gets no menus.
    expect(utils.getMultipleMetricsCalculationMenus([revenue, cost, attribute("x")], "D", callback).menus).toEqual([]);
  });

  test("aggregate what an aggregate is made of", () => {
    const callback = vi.fn();
    const aggregate = (ft: number) => {
      const unit = metric("Total", { mexp: { ft, args: [{ did: "Fact", t: 13 }] } });
      utils.getAggregateByMenu(unit, callback).getMenuItems()[1]!.fn();
      return callback.mock.lastCall;
    };
    // For a metric with ft 12 the aggregate applies to its argument, the fact; with 99 it applies
    // to the metric itself. The same entry gives 14 both times.
    expect([aggregate(12), aggregate(99)]).toEqual([
      [{ did: "Fact", t: 13 }, 14],
      [{ did: "Total", t: 4 }, 14],
    ]);
  });

  test("have a window of whole rows", () => {
    const callback = vi.fn();
    const openEditor = () => open(utils.getMovingTotalMenu("item", breakBy, callback));
    // Each call opens a fresh editor, so the values tried below start from the default window of
    // 1.
    openEditor().press();
    expect(callback.mock.lastCall).toEqual(["item", 139, 1, chosen]);
    const { contents, ok, press } = openEditor();
    const isOpen = (value: string) => {
      contents[1].children[1].set("value", value);
      return ok.enabled;
    };
    // Zero, negative numbers, fractions and words keep the button off. The 7 stands last so that
    // the press which follows finds a valid value.
    expect(["0", "-3", "2.5", "x", "7"].map(isOpen)).toEqual([false, false, false, false, true]);
    press();
    // toBe also demands a number: the typed text "7" would fail.
    expect(callback.mock.lastCall![2]).toBe(7);
  });

  test("are calculated from a metric and another one or a number, also one that is still being typed", () => {
    const callback = vi.fn();
    const openEditor = () => open(utils.getCalculationMetricEditor([revenue, cost], revenue, callback));
    const operand = (id: string) => ({ id, type: 4 });
    // The text has to be in place before the key event, because that event is what makes the
    // pulldown take it. No item is ever selected this way.
    const type = (pulldown: any, text: string) => {
      pulldown.set("isEditing", true);
      pulldown.selectedNode.textContent = text;
      pulldown.selectedNode.dispatchEvent(new KeyboardEvent("keyup", { bubbles: true }));
    };
    const two = openEditor();
    // The left side already holds revenue, and the button waits for the right side.
    expect(two.ok.enabled).toBe(false);
    two.contents[2].set("selectedIndex", 1);
    expect(two.ok.enabled).toBe(true);
    two.contents[1].singleSelect(4);
    two.press();
    expect(callback.mock.lastCall).toEqual([operand("Revenue"), operand("Cost"), 2, 4]);
    // A typed operand arrives as a constant, and still as text, without an id or type.
    const typed = openEditor();
    type(typed.contents[2], "100");
    typed.press();
    expect(callback.mock.lastCall!.slice(0, 2)).toEqual([operand("Revenue"), { cst: "100" }]);
    const numbers = openEditor();
    type(numbers.contents[0], "3");
    type(numbers.contents[2], "2");
    numbers.press();
    // Two numbers make no metric: the press adds no call to the two before it, and the right side
    // is marked.
    expect([callback.mock.calls.length, numbers.ok.enabled]).toEqual([2, false]);
    const isMarked = () => numbers.contents[2].domNode.classList.contains("invalid");
    expect(isMarked()).toBe(true);
    // One metric is enough. Choosing it on the left clears the mark on the right, although the 2
    // there hasn't changed.
    numbers.contents[0].set("selectedIndex", 0);
    expect([isMarked(), numbers.ok.enabled]).toEqual([false, true]);
  });
});

test("a number format is handed over when its kind or mask has changed", () => {
  const onChange = vi.fn();
  expect(utils.generateNumberFormat(null)).toEqual({
    ...{ category: -3, decimalPlaces: 2, thousandSeparator: 0, currencySymbol: "$" },
    ...{ currencyPosition: "0", format: "", negativeNumbers: "3" },
  });
  // The starting format has kind 0, and the button stays off until another kind is picked.
  const format = { nct: 0, nfs: "#,##0.00;(#,##0.00)", ndp: "2", nth: "-1", nnn: "3" };
  const { contents, ok, press } = open(utils.getNumberFormatEditor(revenue, format, onChange));
  expect(ok.enabled).toBe(false);
  contents[0].pickKind(4);
  expect(ok.enabled).toBe(true);
  press();
  // The callback gets the new format first and the earlier one second, hence 4 and then 0.
  expect(onChange.mock.lastCall!.map(({ category }: any) => category)).toEqual([4, 0]);
});
