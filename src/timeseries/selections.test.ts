import { expect, test } from "vitest";
import type { ChartModel } from "../charts/chart";
import { legendName, lineActs, rowsAct, tappedPoint } from "./selections";

const year = { id: "Y", n: "Year", es: ["2023", "2024"], eid: ["y3", "y4"] };
const month = { id: "M", n: "Month", es: ["Jan", "Feb"], eid: ["m1", "m2"] };
const region = { id: "R", n: "Region", es: ["North", "South"], eid: ["rN", "rS"] };
const items = [
  { n: "Revenue", id: "rev", cs: 1 },
  { n: "Cost", id: "cost", cs: 1 },
];
const selector = (name: string, more = {}) => ({ sc: { ck: name, tks: "W5", ...more }, at: 1 });
const links = { links: [{ url: "x" }] };

/** February 2024, the cost of the south. */
const POINT = { rowIdx: 3, serieIdx: 1 };
function modelWith({ rows = {}, columns = {}, metrics = {} }): ChartModel {
  return {
    categories: { items: [] },
    mvalues: [],
    series: [
      { v: [], rv: [], hi: [0, 0] },
      { v: [], rv: [], hi: [1, 1] },
    ],
    rowHeaders: [{ ...year, ...rows }, month],
    colHeaders: [
      { ...region, ...columns },
      { items, ...metrics },
    ],
    ri: [
      [0, 0],
      [0, 1],
      [1, 0],
      [1, 1],
    ],
  };
}

test("a point selects in the selectors of its row and its line", () => {
  const model = modelWith({ rows: selector("A"), columns: selector("B"), metrics: selector("C") });
  expect(tappedPoint(model, POINT, false)).toEqual({
    at: 3,
    scObjList: [
      { sc: { ck: "A", tks: "W5" }, es: "2024", eid: "y4" },
      { sc: { ck: "C", tks: "W5" }, es: "Cost", eid: "cost" },
      { sc: { ck: "B", tks: "W5" }, es: "South", eid: "rS" },
    ],
  });
  expect(tappedPoint(model, POINT, true)!.scObjList!.map(({ eid }) => eid)).toEqual(Array(3).fill("OA:(All)"));
  for (const all of [false, "false"]) {
    expect(tappedPoint(modelWith({ rows: selector("A", { all }) }), POINT, true)).toBeUndefined();
  }
});

test("a point follows the link of its element, or else that of its metric", () => {
  const linked = { lm: [links] };
  const byElement = modelWith({ rows: linked, metrics: { lm: [links, links] } });
  expect(tappedPoint(byElement, POINT, false)).toMatchObject({ at: 4, node: { _e: { id: "y4", n: "2024" } } });
  const model = modelWith({ metrics: { lm: [{}, links] } });
  const [yearLevel, monthLevel] = model.rowHeaders!;
  const [regionLevel, metricLevel] = model.colHeaders!;
  expect(tappedPoint(model, POINT, false)).toEqual({
    at: 4,
    node: {
      titleInfo: metricLevel,
      mix: 1,
      axis: 2,
      _lp: {
        titleInfo: yearLevel,
        _e: { id: "y4", n: "2024" },
        axis: 1,
        _lp: { titleInfo: monthLevel, _e: { id: "m2", n: "Feb" } },
      },
      _tp: { titleInfo: regionLevel, _e: { id: "rS", n: "South" } },
    },
  });
  expect([rowsAct(byElement), rowsAct(model), lineActs(model, POINT)]).toEqual([true, false, true]);
  expect(lineActs(model, { rowIdx: 0, serieIdx: 0 })).toBe(false);
  expect(tappedPoint(modelWith({}), POINT, false)).toBeUndefined();
});

test("a line has the names of its elements", () => {
  const { colHeaders, series } = modelWith({});
  expect(legendName({ colHeaders }, series[1]!, 1)).toBe("South Cost");
  expect(legendName({ colHeaders: [{ items }] }, { hi: [1] }, 1)).toBe("Cost");
  expect(legendName({ colHeaders: [{ items }] }, { hi: [0, 1] }, 3)).toBe("Cost");
  expect(legendName({}, { hi: [] }, 0)).toBe("null");
});
