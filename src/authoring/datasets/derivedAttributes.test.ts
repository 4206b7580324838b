/*
 * Checks how an attribute's forms are converted to other types, and how a date gives attributes
 * for its periods. Formula texts are first read on their own; after that, editors are opened
 * through the fixture, changed by picking or typing, and confirmed with `press`. What reaches the
 * mocked callback is compared once `read` has cut the formula XML down to its token texts. Where
 * the server is involved, a stub only records the requests and the test answers them by hand, so
 * it controls when the callback may come.
 */
import { expect, test, vi } from "vitest";
import { type Conversion, readConversion } from "./conversions";
import { DatasetUnitMenuUtils as utils } from "./DatasetUnitMenuUtils";
import { openEditor } from "./editor.fixture";

/**
 * The id doubles as the name. `more` is spread last, so a case can override a default, as `obf:
 * false` does for form X.
 */
const form = (fid: string, more?: object) => ({ fid, fnm: fid, obf: true, bftp: 3, ...more });
const attribute = (fs: any[], more?: object) => ({ did: "A", n: "Order Date", t: 12, fs, ...more });

/** The texts of a formula's tokens, functions by their names or ids. */
const read = (formula: string) =>
  [...new DOMParser().parseFromString(formula, "text/xml").querySelectorAll("tkn")]
    .slice(1, -1)
    .map((token) => token.getAttribute("v"))
    .join(" ");

// A row without a third entry expects the pattern "Default", and so does a blank pattern.
// Parentheses inside `[A)]` or the string ")" must not end the call. `ToString(A) + ToString(B)`
// starts and ends like a call, but its first call closes early, so it is no conversion.
test.each<[string | undefined, Conversion["func"], string?]>([
  [undefined, "keepOriginal"],
  ["tostring (A@ID) ", "ToString"],
  ['ToString<Pattern="0>0 (K)">(A@ID)', "ToString", "0>0 (K)"],
  ['ToDateTime< Pattern = " ">((A)+(B))', "ToDateTime"],
  ["ToString(A) + ToString(B)", "keepOriginal"],
  ['ToNumber([A)]@ID + ")")', "ToNumber"],
  ["ToNumber()", "keepOriginal"],
])("the formula %s is a conversion only as a whole", (formula, func, pattern = "Default") => {
  expect(readConversion(formula)).toEqual({ func, pattern });
});

test("forms are converted into those of a new attribute", () => {
  const callback = vi.fn();
  // A key of `links` joins the ids of attribute and form with a space: "A X" is form X of
  // attribute A.
  const open = (links: Record<string, unknown>, ...fs: any[]) =>
    openEditor(utils.getConfDataTypeMenuCfg({ als: { links } }, attribute(fs), null, callback));
  const { contents, ok, press } = open({}, form("ID"));
  const [, types, patterns, advanced] = contents;
  const state = () => [ok.enabled, patterns.visible, advanced.visible];
  expect([types.items.length, state()]).toEqual([4, [false, false, false]]);
  types.selectItemByField("v", "ToDateTime");
  expect(state()).toEqual([true, false, true]);
  advanced.onclick();
  expect(state()).toEqual([true, true, true]);
  types.selectItemByField("v", "ToNumber");
  expect(state()).toEqual([true, false, false]);
  types.selectItemByField("v", "keepOriginal");
  expect(state()).toEqual([false, false, false]);
  types.selectItemByField("v", "ToDateTime");
  patterns.set("isEditing", true);
  // Setting the text fires no event by itself, so the input event that typing would cause is
  // dispatched by hand.
  patterns.selectedNode.textContent = "MM/DD";
  patterns.selectedNode.dispatchEvent(new InputEvent("input", { bubbles: true }));
  press();
  const [isNew, [made]] = callback.mock.lastCall!;
  expect([isNew, made.n, made.bft, read(made.formula)]).toEqual([
    ...[true, "ID", 8],
    'ToDateTime <Pattern="MM/DD">( [Order Date]@ID )',
  ]);

  // What isn't offered is linked all the same.
  const linked = open({ "A X": [] }, form("ID"), form("N"), form("X", { obf: false }));
  linked.contents[1].children[1].selectItemByField("v", "ToNumber");
  linked.press();
  // N keeps type 3 and its plain token because nothing was picked for it, while X is absent from
  // the result.
  expect(callback.mock.lastCall![1].map(({ n, bft, formula }: any) => [n, bft, read(formula)])).toEqual([
    ["ID", 2, "ToNumber ( [Order Date]@ID )"],
    ["N", 3, "[Order Date]@N"],
  ]);
});

test("converted forms change into others, from the formulas that the server has", () => {
  const requests: any[] = [];
  (globalThis as any).zorvApp = {
    serverRequest: (params: any, callbacks: any) => requests.push({ params, callbacks }),
  };
  const callback = vi.fn();
  const fs = ["A", "B", "C"].map((fid) => form(fid, { obf: false, f: 'ToString<Pattern="x">(Sales)' }));
  const config = utils.getConfDataTypeMenuCfg({ mid: "M" }, attribute(fs, { da: true }), null, callback);
  const { contents, press } = openEditor(config);
  const rows = contents.filter(({ cssClass }) => cssClass === "func-input");
  expect(rows.map(({ children }) => children[1].items.length)).toEqual([3, 3, 3]);
  rows[0].children[1].selectItemByField("v", "ToNumber");
  const patterns = contents.filter(({ cssClass }) => cssClass === "pattern-input")[2].children[1];
  expect(patterns.text).toBe("x");
  patterns.set("selectedIndex", 0);
  press();
  // The editor is gone before the server answers, and the callback still has to get its result.
  config.destroy();
  const tokens = ["!", "ToString", "<", "Pattern", "=", '"x"', ">", "(", "Sales", ")", ""];
  expect(requests.map(({ params }) => [params.metricId, params.frmid, params.msgID])).toEqual([["A", "A", "M"]]);
  requests[0].callbacks.success({ tks: { items: tokens.map((v) => ({ v })) } });
  expect(callback).not.toHaveBeenCalled();
  // Changed meanwhile: it is no conversion any more.
  requests[1].callbacks.success({ tks: { items: ["!", "Cost", ""].map((v) => ({ v })) } });
  const [isNew, changed] = callback.mock.lastCall!;
  // B was left alone and is missing here. The old `ToString` around Sales is replaced, not nested
  // in `ToNumber`; Cost has no conversion to strip, so it is wrapped whole.
  expect([isNew, ...changed.map(({ did, bft, formula }: any) => [did, bft, read(formula)])]).toEqual([
    false,
    ["A", 2, "ToNumber ( Sales )"],
    ["C", 3, "ToString ( Cost )"],
  ]);
});

test("a date gives attributes for the times around it", () => {
  const callback = vi.fn();
  const date = attribute([form("N"), form("Day", { bftp: 8 })]);
  const { contents, ok, press } = openEditor(utils.getCreateTimeDAEditorCfg(date, callback));
  expect(ok.enabled).toBe(false);
  contents[0].addSelect([2, 1]);
  expect(ok.enabled).toBe(true);
  press();
  const ids = { Year: "6F7DF5F8449111D5BEA300B0D01A55EF", Quarter: "6F7DF5F7449111D5BEA300B0D01A55EF" };
  const concat = "6F7DF5FF449111D5BEA300B0D01A55EF";
  const day = "[Order Date]@Day";
  const made = callback.mock.lastCall![0].map(({ name, forms }: any) => [
    name,
    ...forms.map(({ n, bft, formula }: any) => `${n} ${bft} ${read(formula)}`),
  ]);
  // If Quarter gives 3 for a day in 2024, the second ID is 2024 * 10 + 3 = 20243, which keeps the
  // same quarter of different years apart. Functions appear by id here, unlike in conversions.
  expect(made).toEqual([
    ["Order Date ([Quarter of Year])", `ID 0 ${ids.Quarter} ( ${day} )`, `DESC 0 ${concat} ("Q" , This@ID)`],
    [
      "Order Date ([Quarter])",
      `ID 0 ${ids.Year} ( ${day} ) * 10 +  ${ids.Quarter} ( ${day} )`,
      `DESC 0 ${concat} ("Q" , ${ids.Quarter} ( ${day} ) ,  ", " , ${ids.Year} ( ${day} ))`,
      `DATE 8 59E10CE2ADDD4A6DAC2416A72999A9ED ( ${day} )`,
    ],
  ]);
  // Without a form of type 8 there is no date to start from, hence no editor.
  expect(utils.getCreateTimeDAEditorCfg(attribute([form("N")]), callback)).toBeNull();
});
