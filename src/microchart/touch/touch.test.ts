import "../../../css/android/all.css";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { GridData, SelectorControl } from "../../models/gridData";
import type { TappedCell } from "../../models/xtab/cell";
import { chart, placeOf, rowTexts, show } from "../chart.fixture";
import { type FixtureOptions, microData } from "../gridData.fixture";
import { NativeVisMicroChart } from "../NativeVisMicroChart";

const ALL = "OA:(All)";
const UNIT = "W8";
/** A unit in an information window, and its window. */
const WINDOW_UNIT = "W9";

let performed: TappedCell[];
beforeEach(() => {
  document.body.style.cssText = "margin:0;height:600px";
  performed = [];
});

const selector = (ckey: string, more: Partial<SelectorControl> = {}): SelectorControl => ({
  ...{ ckey, ck: ckey, tks: UNIT, all: "true" },
  ...more,
});

/** `opensWindow` gives the page a document in which one unit lies in an information window. */
function open(options: FixtureOptions): void {
  const units = { [UNIT]: {}, [WINDOW_UNIT]: { pnk: "P" }, P: { ifw: true } };
  const docModel = { defn: { layouts: [{ loaded: true, units }] }, attachEventListener: () => ({ clear() {} }) };
  const getAction = (cells: TappedCell[]) => {
    performed.push(cells[0]!);
    return undefined;
  };
  show(microData(options), { xtabModel: { docModel, getAction }, isAndroid: false });
}

/** Data that come with a selection: the first leaf of "B". */
function selectedData(options: FixtureOptions) {
  const data = microData(options);
  for (const row of [4, 5]) for (const item of data.ghs!.rhs!.items![row]!.items!.slice(0, 2)) item.cet = "S";
  return data;
}

/** Taps a cell, and answers what the tap has selected: element by selector. */
function tap(name: string, column = 0, count = 1): Record<string, string> | undefined {
  const [x, y] = placeOf(name, column);
  performed = [];
  const target = document.elementFromPoint(x, y);
  chart.touchTap({ target, count, pageX: x, pageY: y, clientX: x, clientY: y, evt: {} } as any);
  const entries = performed[0]?.scObjList;
  return entries && Object.fromEntries(entries.map(({ sc, eid }) => [sc.ckey!, eid!]));
}

/** As after a look at another layout. */
function comeBack(): void {
  const { controller, model, xtabModel } = chart;
  chart.destroy();
  show(model!, { controller, xtabModel, isAndroid: false });
}

/** The texts of the marked cells. */
const marked = () =>
  [...chart.domNode!.querySelectorAll<HTMLElement>("tr[rowtype='1'] > td")]
    .filter(({ style }) => style.backgroundColor)
    .map(({ textContent }) => textContent)
    .filter(Boolean);

describe("rows whose attributes all drive selectors", () => {
  const rows = (more: Partial<SelectorControl>[] = [{}, {}]) =>
    open({ counts: [2, 2, 2], metrics: 1, selectors: more.map((one, n) => selector(`S${n}`, one)) });

  test("are selected as a whole, and no longer by another tap", () => {
    rows();
    expect(tap("BB1")).toEqual({ S0: "hB;Att0", S1: "hB1;Att1" });
    expect([marked(), performed[0]]).toEqual([["B", "B1", "11 u"], expect.objectContaining({ at: 2, k: "W1" })]);
    expect([tap("BB1"), performed[0]!.anchor, marked()]).toEqual([{ S0: ALL, S1: ALL }, null, []]);
    tap("AA1");
    expect([tap("BB2"), marked()]).toEqual([{ S0: "hB;Att0", S1: "hB2;Att1" }, ["B", "B2", "11 u"]]);
  });

  test("keep the mark of an element that has to stay selected", () => {
    rows([{ all: "false" }, {}]);
    tap("BB1");
    // Both rows of the element.
    expect([tap("BB1"), marked()]).toEqual([{ S1: ALL }, ["B", "B"]]);
    expect(tap("BB1")).toBeUndefined();
    expect([tap("AA2"), marked()]).toEqual([{ S0: "hA;Att0", S1: "hA2;Att1" }, ["A", "A2", "11 u"]]);
  });

  test("arrive selected, and stay so in a new rendering", () => {
    show(selectedData({ counts: [2, 2, 2], metrics: 1, selectors: [selector("S0"), selector("S1")] }));
    expect(marked()).toEqual(["B", "B1", "11 u"]);
    tap("AA1");
    chart.setDimensions("300px", "400px");
    expect(marked()).toEqual(["A", "A1", "11 u"]);
  });

  test("are no longer selected when the information window closes that they opened", async () => {
    rows([{ tks: WINDOW_UNIT }, { tks: WINDOW_UNIT }]);
    tap("AA1");
    expect(marked()).toHaveLength(3);
    chart.closeInfoWindow({ psKey: WINDOW_UNIT });
    await expect.poll(marked).toEqual([]);
  });
});

test("cells select the element of their attribute where others drive no selector", () => {
  open({ counts: [2, 2, 2], metrics: 1, selectors: [selector("S0")] });
  expect([tap("BB1", 1), tap("BB1", 0), marked()]).toEqual([undefined, { S0: "hB;Att0" }, ["B", "B"]]);
  expect([tap("BB2", 0), marked()]).toEqual([{ S0: ALL }, []]);
  // They tell the others of their row.
  open({ counts: [2, 2, 2, 2], metrics: 1, selectors: [selector("S0"), selector("S1")] });
  expect(tap("BB2", 1)).toEqual({ S1: "hB2;Att1" });
  expect(performed[0]!.scObjList![0]!.around).toEqual(["hB;Att0", "hB2;Att1"]);
});

test.each<[string, Partial<FixtureOptions>, column: number, names: string[]]>([
  ["rows", {}, 0, ["BB1", "AA2"]],
  ["cells", { selectors: [selector("S0")] }, 0, ["BB1", "AA2"]],
  ["nodes", { vp: { itd: "true", exps: { tree: { allExpanded: "true" } } } }, 1, ["B2", "A"]],
])("%s are marked as before when the server refuses a selection", (_, more, column, [first, second]) => {
  open({ counts: [2, 2, 2], metrics: 1, selectors: [selector("S0"), selector("S1")], ...more });
  const seen = [marked()];
  // The last one takes the selection back.
  for (const name of [first!, second!, second!]) {
    tap(name, column);
    seen.push(marked());
    chart.takeBackChoice!();
    expect(marked()).toEqual(seen.at(-2));
    tap(name, column);
    expect(marked()).toEqual(seen.at(-1));
  }
  expect(new Set(seen.map(String)).size).toBe(3);
});

describe("the nodes of a tree", () => {
  const options = (more: Partial<SelectorControl>[] = [{}, {}], regions = 2): FixtureOptions => ({
    ...{ counts: [regions, 2, 2], metrics: 1, vp: { itd: "true", exps: { tree: { allExpanded: "true" } } } },
    selectors: more.map((one, n) => selector(`S${n}`, one)),
  });
  const tree = (more?: Partial<SelectorControl>[]) => open(options(more));

  test("are selected with those around them", () => {
    tree();
    expect(tap("B2", 1)).toEqual({ S0: "hB;Att0", S1: "hB2;Att1" });
    expect(marked()).toEqual(["B", "B2", "11 u"]);
    // Another branch has no such element: its first one takes the place.
    expect(tap("A", 1)).toEqual({ S0: "hA;Att0", S1: "hA1;Att1" });
    expect(tap("A", 1)).toEqual({ S0: ALL, S1: ALL });
    expect(marked()).toEqual([]);
  });

  test("arrive selected, and stay so until people select something else", () => {
    const selected = ["B", "B1", "11 u"];
    show(selectedData(options()));
    comeBack();
    expect(marked()).toEqual(selected);
    tap("B", 1);
    expect(marked()).toEqual([]);
    comeBack();
    expect(marked()).toEqual([]);
    tap("A2", 1);
    chart.update({ data: selectedData(options()) });
    chart.refresh();
    expect(marked()).toEqual(selected);
  });

  test("stay selected where the selector asks for it", () => {
    tree([{ all: "false" }, {}]);
    tap("A2", 1);
    expect(tap("A2", 1)).toEqual({ S1: ALL });
    expect([tap("A", 1), performed, marked()]).toEqual([undefined, [], ["A"]]);
  });

  test("stay selected while a filter hides them", () => {
    tree();
    tap("B2", 1);
    const filter = (regions: number) => {
      chart.update({ data: microData(options(undefined, regions)) });
      chart.refresh();
      return marked();
    };
    expect([filter(1), filter(2)]).toEqual([[], ["B", "B2", "11 u"]]);
    filter(1);
    expect(tap("A", 1)).toEqual({ S0: "hA;Att0", S1: "hA1;Att1" });
  });

  test("stay selected while a filter hides them, and new data mark others", () => {
    const selectors: Partial<SelectorControl>[] = [{}, { all: "false" }];
    /** Hides "B2", and marks one of the outer nodes. */
    const filter = (outer: "A" | "B") => {
      tree(selectors);
      tap("B2", 1);
      const data = microData({ ...options(selectors), counts: [2, 1, 2] });
      for (const { items } of data.ghs!.rhs!.items!) if (items![0]!.idx === "AB".indexOf(outer)) items![0]!.cet = "S";
      chart.update({ data });
      chart.refresh();
      return marked();
    };
    expect([filter("A"), tap("B", 1)]).toEqual([["A"], { S0: "hB;Att0", S1: "hB1;Att1" }]);
    expect([filter("B"), tap("B", 1), marked()]).toEqual([["B"], { S0: ALL, S1: "hB2;Att1" }, []]);
    comeBack();
    expect([marked(), tap("A", 1)]).toEqual([[], { S0: "hA;Att0", S1: "hA1;Att1" }]);
  });

  test("are taken back with the next tap once their information window has closed", async () => {
    tree([{ tks: WINDOW_UNIT }, { tks: WINDOW_UNIT }]);
    tap("B2", 1);
    chart.closeInfoWindow({ psKey: WINDOW_UNIT });
    await expect.poll(marked).toEqual([]);
    comeBack();
    expect([marked(), tap("A", 1), marked()]).toEqual([[], { S0: "hA;Att0", S1: ALL }, ["A"]]);
  });

  test("open their window each time where they can't be taken back, and go on in another branch", async () => {
    const stays = { all: "false", tks: WINDOW_UNIT } as const;
    const closeWindow = async () => {
      chart.closeInfoWindow({ psKey: WINDOW_UNIT });
      await expect.poll(marked).toEqual([]);
    };
    tree([stays, stays]);
    tap("B2", 1);
    await closeWindow();
    expect(tap("A", 1)).toEqual({ S0: "hA;Att0", S1: "hA1;Att1" });
    // The page shows the choice as well.
    tree([{}, { ...stays, tks: ["P", UNIT].join("\u001E") }]);
    const opened = [1, 2].map(() => [tap("B2", 1), !!performed[0]!.anchor]);
    expect(opened).toEqual(Array(2).fill([{ S0: "hB;Att0", S1: "hB2;Att1" }, true]));
  });

  test("open by a tap on their arrow, or by two anywhere", () => {
    tree();
    tap("A", 0);
    expect(rowTexts()).toHaveLength(4);
    tap("A", 2, 2);
    expect(rowTexts()).toHaveLength(6);
  });

  test("open and close all together between two fingers", () => {
    tree();
    const pinch = (from: number, to: number) => {
      const [x, y] = placeOf("B", 1);
      const target = document.elementFromPoint(x, y);
      const at = (distance: number) => ({
        evt: { touches: [0, distance].map((more) => ({ pageX: x, pageY: y + more, target })) },
      });
      chart.touchMultiBegin(at(from) as any);
      chart.touchMultiMove(at(to) as any);
      chart.touchMultiEnd(at(to) as any);
      return rowTexts().length;
    };
    expect([pinch(100, 40), pinch(40, 100), pinch(100, 40)]).toEqual([2, 6, 2]);
    tap("A", 0);
    expect([rowTexts().length, pinch(100, 40)]).toEqual([4, 2]);
  });
});

describe("links", () => {
  const links = [{ links: [{ n: "Details" }] }];

  test("of the only attribute that has one are those of the whole row", () => {
    open({ counts: [2, 2], metrics: 1, titles: [{ lm: links, at: 6 }] });
    tap("B", 2);
    // The bit of a selector is not the link's.
    expect(performed[0]).toMatchObject({ at: 4, node: { _e: { id: "hB;Att0" }, titleInfo: { lm: links } } });
    expect(marked()).toEqual([]);
  });

  test("of a metric know the elements around it", () => {
    const data = { counts: [2, 2, 2], metrics: 1 };
    const title = { lm: links };
    open({ ...data, more: {} });
    chart.model!.gts!.col![0]!.lm = title.lm;
    chart.refresh();
    tap("AA2", 3);
    expect(performed[0]).toMatchObject({
      at: 4,
      mix: 0,
      node: { _lp: { _e: { id: "hA2;Att1" }, _lp: { _e: { id: "hA;Att0" } } } },
    });
  });
});

describe("a chart", () => {
  test("tells what it shows, until something else happens", () => {
    open({ counts: [3, 4], metrics: 2 });
    tap("B", 1);
    const tip = () => chart._tooltip!.domNode!;
    expect([tip().checkVisibility(), tip().textContent]).toEqual([
      true,
      expect.stringMatching(/Title 1:.*Metric 0:1\d u/),
    ]);
    expect(chart.touchedPoint.checkVisibility()).toBe(true);
    tap("B", 1);
    expect([tip().checkVisibility(), chart.touchedPoint.checkVisibility()]).toEqual([false, false]);
  });
});

describe("sorting", () => {
  const sorted = () => {
    const [call] = applySorts.mock.calls.splice(0);
    return call!;
  };
  const applySorts = vi.fn();
  const header = (column: number) => {
    const target = chart.colInfos[column]!.thRef;
    chart.touchTap({ target, count: 1 } as any);
  };

  test("of a document goes from upwards to downwards and back, and takes the last answer only", () => {
    // The phone app is there as well.
    vi.stubGlobal("zorvMobileTransport", { applySorts: expect.unreachable });
    const held: { data: GridData } = { data: { k: "W1", visName: "held", prevSelected: { mrow: 1, mcol: -1 } } };
    const docModel = {
      getDataService: () => ({ applySorts }),
      attachEventListener: () => ({ clear() {} }),
      getCurrentLayoutKey: () => "L1",
      getLayoutDataCache: () => ({ [chart.id]: held }),
    };
    show(microData({ counts: [3, 2], metrics: 1 }), { xtabModel: { docModel } });
    header(0);
    const [, type, list, { success }] = sorted();
    expect([type, list]).toEqual([2, [{ id: "Att0", fid: "F", asc: true }]]);
    expect(chart.colInfos[0]!.thRef!.querySelector("canvas")).not.toBeNull();
    header(0);
    expect(sorted()[2]).toEqual([{ id: "Att0", fid: "F", asc: false }]);
    header(2);
    const [, , other, last] = sorted();
    expect([other, chart.colInfos[0]!.sortOrder]).toEqual([[{ id: "Met0", fid: "", asc: true }], 0]);
    const answer = (first: string) => {
      const data = microData({ counts: [3, 2], metrics: 1 });
      data.gts!.row![0]!.es![0]!.n = first;
      return data;
    };
    last.success(answer("new"));
    success(answer("late"));
    expect(rowTexts()[0]).toContain("new");
    // The document shows them again when its layout comes back.
    expect([held.data["visName"], held.data.gts!.row![0]!.es![0]!.n]).toEqual(["held", "new"]);
    // Another row stands in the place of the selected one.
    expect(held.data.prevSelected).toBeUndefined();
    // The rows stay as they were.
    header(0);
    sorted()[3].failure(new Error("offline"));
    expect([0, 2].map((column) => chart.colInfos[column]!.sortOrder)).toEqual([0, 1]);
  });

  test("is left to the phone app, which knows where the charts stood", () => {
    vi.stubGlobal("zorvMobileTransport", { applySorts, beforeRenderStart() {}, onRenderComplete() {} });
    show(microData({ counts: [3, 2], metrics: 1 }), { xtabModel: {} }, NativeVisMicroChart);
    header(2);
    expect(sorted()).toEqual(["W1", 2, "Met0", "", true, 2, 1, 0, 0]);
    header(1);
    expect(applySorts).not.toHaveBeenCalled();
  });
});
