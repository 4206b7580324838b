import { describe, expect, it, test } from "vitest";
import { expr } from "./expr";
import { locales } from "./locales";

const { DTP, ET, FN, FNT, TP, STP } = expr;

test("the number of constants that a function takes", () => {
  const counts = [
    [FN.BETWEEN],
    [FN.IS_NULL],
    [FN.EQUAL],
    [3, FNT.RANK],
    [13, FNT.PER],
    [FN.BETWEEN, FNT.RANK],
    [FN.NOT_BETWEEN, FNT.DEF],
  ].map(([fn, fnt]) => expr.fnCstCount(fn!, fnt));
  expect(counts).toEqual([2, 0, 1, 2, 2, 1, 2]);
});

test("kinds of functions, also as texts", () => {
  expect([22, "57", 6].map(expr.fn_List)).toEqual([true, true, false]);
  expect([6, "11", 17].map(expr.fn_AC_MC)).toEqual([true, true, false]);
});

test.each([
  ["Equals", ET.AQ, FN.EQUAL, undefined, DTP.CHAR],
  ["Contains", ET.AQ, 76, FNT.DEF, DTP.CHAR],
  ["Equals", ET.AC, FN.EQUAL, FNT.DEF, DTP.DATE],
  ["", ET.AQ, 76, FNT.DEF, DTP.REAL],
  ["", ET.AL, FN.EQUAL, undefined, undefined],
  ["", ET.AQ, FN.EQUAL, undefined, "constructor" as unknown as number],
  ["Highest", ET.MQ, 1, FNT.RANK, undefined],
  ["Exclude lowest", ET.MC, 5, FNT.RANK, DTP.REAL],
  ["", ET.MQ, FN.IN_LIST, undefined, undefined],
  ["In List", ET.AE, FN.IN_LIST, undefined, undefined],
  ["", ET.F, FN.EQUAL, undefined, undefined],
])("the name %j for condition type %d, function %d", (name, et, fn, fnt, dtp) => {
  expect(expr.fnName(et, fn, fnt, dtp).replace(/[[\]]/g, "")).toBe(name);
});

it("offers the functions of a new locale, in the same lists where others hold them", () => {
  const former = locales.expression;
  const { BRANCH_FNS, ELEM_FNS, DIMTYLEVELS } = expr;
  const item = (did: string, n: string) => ({ did, n, t: 1, tp: 1 });
  locales.update({
    expression: {
      ...former,
      BranchQual: [{ did: "19", n: "UND" }],
      Element: [item("1,22", "In Liste")],
      Attribute: [item("1,6", "Gleich"), item("1,76", "Enthält"), item("2,1", "Höchste")],
    },
  });
  const dids = (list: { did: string }[]) => list.map(({ did }) => did);
  expect(expr.BRANCH_FNS).toBe(BRANCH_FNS);
  expect([BRANCH_FNS["19"], BRANCH_FNS["20"]]).toEqual(["UND", "[OR]"]);
  expect(expr.ELEM_FNS).toBe(ELEM_FNS);
  expect(ELEM_FNS).toEqual([{ did: "1,22", n: "In Liste", t: "fn", tp: 1 }]);
  expect(expr.DIMTYLEVELS).toBe(DIMTYLEVELS);
  expect(dids(DIMTYLEVELS)).toEqual(["1", "2", "3"]);
  expect([0, 1, 2].map((type) => dids(expr.FORM_FNS[type]!))).toEqual([["1,6", "2,1"], ["1,6", "1,76"], ["1,6"]]);
  expect(expr.FORM_FNS[0]![0]).toEqual({ did: "1,6", n: "Gleich", tp: 1 });
  locales.update({ expression: former });
  expect(expr.fnName(ET.AQ, FN.EQUAL, null, DTP.CHAR)).toBe("[Equals]");
});

describe("the targets of a condition", () => {
  it("finds them at every level and gives them their types", () => {
    const region = { did: "region" };
    const targets = expr.findTargets(
      {
        et: ET.ANDOR,
        nds: [
          { et: ET.AQ, a: { did: "region", t: TP.ATTR }, cs: [{ p: { did: "asked" } }] },
          { et: ET.AE, a: region },
          { et: ET.F, f: { did: "filter" } },
          {
            et: ET.MQ,
            m: { did: "sales" },
            dmy: {
              uts: [
                { utp: -1, utgt: { did: "year" } },
                { utp: -2, utgt: { did: "time" } },
                { utp: -1, n: "Named only" },
              ],
            },
          },
        ],
      },
      "did",
    );
    expect({ ...targets }).toEqual({
      region: { did: "region", t: TP.ATTR },
      asked: { did: "asked", t: TP.PROMPT },
      filter: { did: "filter", t: TP.FILTER, st: STP.FILTER },
      sales: { did: "sales", t: TP.METRIC },
      year: { did: "year", t: TP.ATTR },
    });
    expect(targets["region"]).toBe(region);
  });

  it("answers the given map without a condition", () => {
    const map = {};
    expect(expr.findTargets(null, "did", map)).toBe(map);
  });
});

test("objects sorted by group and name", () => {
  const objects = [
    { n: "Report", t: TP.REPORT },
    { n: "sales", t: TP.METRIC },
    { n: "Filter", t: TP.FILTER, st: STP.FILTER },
    { n: "Year", t: TP.ATTR },
    { n: "Sales", t: TP.METRIC },
    { n: "group", t: TP.FILTER, st: STP.CUSTOMGROUP },
  ];
  const names = expr.getSortedObjectsByTypeGroup(objects).map(({ n }) => n);
  expect(names).toEqual(["group", "Year", "sales", "Sales", "Filter", "Report"]);
  expect(objects[0]!.n).toBe("Report");
  expect(expr.getSortedObjectsByTypeGroup()).toEqual([]);
});

test("codes that follow from other codes", () => {
  expect([2, "8", 4, "", undefined, 99].map(expr.mapBaseFormTypeToDataType)).toEqual([5, 14, 8, -1, -1, 8]);
  expect([-1, 22, 7, 23, 16, 24, 30, 11].map((type) => expr.DTP2PROMPT_STP[type])).toEqual([
    2560,
    2562,
    2564,
    2563,
    2565,
    2561,
    2571,
    undefined,
  ]);
  expect([14, 25, 34, 99].map((type) => expr.DTP2FN_DTP[type])).toEqual([0, 1, 0, undefined]);
  expect(expr.ETs.size).toBe(12);
});
