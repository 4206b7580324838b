import { describe, expect, test, vi } from "vitest";
import { DTP, ET, FN, TP } from "../../core/locale/exprCodes";
import { useLocale } from "../../core/locale/locales.fixture";
import { clone } from "../../core/util/clone";
import { hash } from "../../core/util/hash";
import type { ExprNode } from "../filters/ExprNode";
import { ConditionModel, type EditEvent, LEVEL_OPTIONAL, type Step } from "./ConditionModel";

const region = { did: "region", n: "Region", t: TP.ATTR };
const year = { did: "year", n: "Year", t: TP.ATTR };
const sales = { did: "sales", n: "Sales", t: TP.METRIC };
const costs = { did: "costs", n: "Costs", t: TP.METRIC };
const prompt = { did: "ask", n: "Which?", t: TP.PROMPT, st: 2563 };
const name = { did: "name", n: "Name", dtp: 8 };
const is = (fn: number, fnt = 1) => ({ did: `${fnt},${fn}`, n: "Any" });
const typed = (v?: string) => ({ v, dtp: 8 });
const constants = (...values: string[]) => values.map((v) => typed(v));
/** What a list hands over when the box itself is chosen. */
const box = { did: "text" };

const onForm = { et: ET.AQ, a: region, fm: name, fn: FN.EQUAL, cs: constants("a") };
const onMetric = { et: ET.MQ, m: sales, fn: FN.EQUAL, fnt: 1, cs: constants("5") };

const make = (node: ExprNode): ConditionModel =>
  hash.make(clone({ ...node, dimtyTypes: LEVEL_OPTIONAL }), ConditionModel);
/** The condition without what is empty, as a filter reads it. */
const read = (model: ConditionModel) =>
  clone(JSON.parse(JSON.stringify(model.get(), (_, value) => value ?? undefined)));

describe("a step of the condition", () => {
  const cases: [what: string, before: ExprNode, steps: [Step, unknown][], after: ExprNode, isComplete: boolean][] = [
    ["an attribute begins anew", onMetric, [["target", region]], { et: ET.AQ, a: region }, false],
    ["a metric needs no form", onForm, [["target", sales]], { et: ET.MQ, m: sales }, false],
    [
      "a prompt leaves nothing behind",
      { et: ET.XML, p: prompt, n: "Old" },
      [
        ["target", region],
        ["fm", { ...is(FN.IN_LIST), t: "fn" }],
        ["es", { added: [{ v: "1", n: "North" }], itemIdField: "v" }],
      ],
      { et: ET.AE, a: region, fn: FN.IN_LIST, es: [{ v: "1", n: "North" }] },
      true,
    ],
    [
      "a new prompt has its own name",
      { et: ET.XML, p: prompt, n: "Old" },
      [["target", { ...prompt, did: "b" }]],
      { et: ET.XML, p: { ...prompt, did: "b" } },
      true,
    ],
    [
      "a comparison leaves nothing behind",
      { ...onForm, et: ET.AC, cs: null, a2: year, fm2: name },
      [
        ["fm", { ...is(FN.IN_LIST), t: "fn" }],
        ["es", { added: [{ v: "1", n: "North" }], itemIdField: "v" }],
      ],
      { et: ET.AE, a: region, fn: FN.IN_LIST, es: [{ v: "1", n: "North" }] },
      true,
    ],
    ["another operator", onForm, [["fn", is(FN.LESS)]], { ...onForm, fn: FN.LESS }, true],
    [
      "a list of values",
      onForm,
      [
        ["fn", is(FN.IN_LIST)],
        ["c0", typed("New York; b")],
      ],
      { et: ET.AL, a: region, fm: name, fn: FN.IN_LIST, cs: constants("New York", "b") },
      true,
    ],
    [
      "a list keeps its values when it excludes them",
      { ...onForm, et: ET.AL, fn: FN.IN_LIST, cs: constants("a", "b", "c") },
      [["fn", is(FN.NOT_IN_LIST)]],
      { ...onForm, et: ET.AL, fn: FN.NOT_IN_LIST, cs: constants("a", "b", "c") },
      true,
    ],
    [
      "a prompt answers for a whole list",
      { ...onForm, et: ET.AL, fn: FN.IN_LIST, cs: constants("a", "b") },
      [["c0", prompt]],
      { ...onForm, et: ET.AL, fn: FN.IN_LIST, cs: [{ p: prompt }] },
      true,
    ],
    [
      "one bound is left of two",
      { ...onMetric, fn: FN.BETWEEN, cs: constants("5", "9") },
      [["fn", is(FN.GREATER)]],
      { ...onMetric, fn: FN.GREATER },
      true,
    ],
    [
      "an emptied bound keeps its place",
      { ...onMetric, fn: FN.BETWEEN, cs: constants("5", "9") },
      [["c0", typed("")]],
      { ...onMetric, fn: FN.BETWEEN, cs: constants("", "9") },
      false,
    ],
    [
      "the upper bound may come first",
      { et: ET.MQ, m: sales, fn: FN.BETWEEN, fnt: 1 },
      [["c1", typed("9")]],
      { et: ET.MQ, m: sales, fn: FN.BETWEEN, fnt: 1, cs: [{}, typed("9")] },
      false,
    ],
    [
      "another metric to compare with",
      onMetric,
      [["c0", costs]],
      { et: ET.MC, m: sales, fn: FN.EQUAL, fnt: 1, m2: costs },
      true,
    ],
    [
      "a value in place of the other metric",
      { et: ET.MC, m: sales, fn: FN.EQUAL, fnt: 1, m2: costs },
      [["c0", typed("5")]],
      onMetric,
      true,
    ],
    [
      "another attribute, of which the form is missing",
      onForm,
      [["c0", year]],
      { et: ET.AC, a: region, fm: name, fn: FN.EQUAL, a2: year },
      false,
    ],
    ["what was typed stays when its box is chosen", onForm, [["c0", box]], onForm, true],
    [
      "a box without a value is no constant",
      { ...onForm, cs: [{ p: prompt }] },
      [["c0", box]],
      { ...onForm, cs: [{}] },
      false,
    ],
    [
      "a test for emptiness takes no constant",
      onForm,
      [["fn", is(FN.IS_NULL)]],
      { et: ET.AQ, a: region, fm: name, fn: FN.IS_NULL },
      true,
    ],
    ["a negation", onForm, [["not", { did: "21" }]], { ...onForm, not: true }, true],
  ];
  test.each(cases)("%s", (_what, before, steps, after, isComplete) => {
    const model = make(before);
    for (const [step, value] of steps) model.edit(step, value);
    expect(read(model)).toEqual(after);
    expect(model.completed).toBe(isComplete);
  });
});

test.each([
  ["German", DTP.DOUBLE, "1,5; 2,25", "1,5", "2,25"],
  ["German", DTP.CHAR, "Berlin, Hamburg", "Berlin", "Hamburg"],
  ["English", DTP.DOUBLE, "1.5, 2.25", "1.5", "2.25"],
] as const)(
  "commas part a list, but not numbers that have them before decimals: %s, %i",
  (locale, dtp, v, ...values) => {
    vi.stubGlobal("zorvConfig", { listSep: "," });
    useLocale(locale);
    const model = make({ ...onForm, et: ET.AL, fn: FN.IN_LIST, cs: null });
    model.edit("c0", { v, dtp });
    useLocale("English");
    expect(model.cs).toEqual(values.map((value) => ({ v: value, dtp })));
  },
);

test("a level gets and loses its members; a metric may need one", () => {
  const model = make({ ...onMetric });
  model.dimtyTypes = undefined;
  model.edit("dmy", { added: [region, year] });
  expect([model.completed, model.dmy!.uts!.map(({ n, utp }) => [n, utp])]).toEqual([
    true,
    [
      ["Region", -1],
      ["Year", -1],
    ],
  ]);
  model.edit("dmy", { removed: [region, year] });
  expect([model.completed, model.dmy!.uts]).toEqual([false, []]);
});

test("steps are told, but not those that change nothing or are silent", () => {
  const told: unknown[] = [];
  const model = make(onForm);
  model.onedit = ({ prop, value, valueWas }: EditEvent) => void told.push([prop, value, valueWas]);
  model.edit("not", { did: 21 });
  model.edit("not", { did: 21 });
  model.edit("fm", model.fm);
  model.edit("c1", {}, true);
  const held = model.a;
  model.edit("target", year);
  expect(told).toEqual([
    ["not", true, false],
    ["target", year, held],
  ]);
});
