import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { useLocale } from "../../core/locale/locales.fixture";
import { page } from "../../host/page";
import { finger } from "../../widgets/touch/fingers.fixture";
import { MetricQualification } from "./MetricQualification";
import { type MetricCondition, MetricSelectorUtility as utility } from "./MetricSelectorUtility";
import { MetricSlider } from "./MetricSlider";
import { shortNumber } from "./summary";

afterEach(() => useLocale("English"));
beforeEach(() => {
  document.body.innerHTML = "";
  page.zorvApp = { isTouchApp: () => true, isMobile: true };
  vi.stubGlobal("zorvConfig", { onMobileDevice: true });
});

const constants = (...texts: string[]) => texts.map((v) => ({ v, dtp: 5 }));
const texts = ({ cs }: MetricCondition) => cs!.map(({ v }) => v);

function shown<C extends MetricSlider | MetricQualification>(
  Control: new (props: object) => C,
  condition: MetricCondition,
  range: object = { low: 0, high: 100, cnt: 40 },
  props: object = {},
): C & { onchange: ReturnType<typeof vi.fn> } {
  const place = document.body.appendChild(document.createElement("div"));
  place.style.width = "332px";
  const placeholder = place.appendChild(document.createElement("i"));
  const control = new Control({ placeholder, width: "332px", onchange: vi.fn(), ...props });
  control.render();
  control.updateData(range, { qua: 0, ...condition });
  return control as any;
}

test("every operator has a function for each kind, by which it is found again", () => {
  for (const kind of [0, 1, 2, 3, 4]) {
    for (let operator = 0; operator < (kind ? 10 : 12); operator++) {
      const { f, ft } = utility.getFuncInfo(operator, kind);
      expect([kind, utility.getOpIdxByfunc(f, ft)]).toEqual([kind, operator]);
      // A function of both ends stands for the upper one.
      if (kind) expect([1, 2, 3, 4]).toContain(utility.getQuaByFunc(f, ft));
    }
  }
  expect([utility.getOpIdxByfunc(0, 1), utility.getOpIdxByfunc(17, 0)]).toEqual([-1, -1]);
});

test("numbers are short in the summary, and as their format has them elsewhere", () => {
  const write = (value: number, format = {}) => shortNumber(0, value, format);
  expect([1500, 2000, 999_999, -2500, 12].map((value) => write(value))).toEqual([
    "1.5K",
    "2K",
    "1000K",
    "(2.5K)",
    "12",
  ]);
  expect(write(1500, { cat: 4, fm: "#,##0" })).toBe("1,500");
  expect([1, 3].map((kind) => utility.formatNumber(kind, 12.5))).toEqual(["12", "12.5%"]);
});

const SHARES = { numFmts: { cat: 4, dp: 1, fm: "0.0%" } };

test.each([
  ["17", 1, constants("20", "60"), "20 - 60"],
  ["11", 1, constants("60"), "≤ 60"],
  ["8", 1, constants("60"), "> 60"],
  ["10", 1, constants("20"), "≥ 20"],
  ["6", 1, constants("20"), "= 20"],
  ["54", 1, [], "Is Null"],
  ["17", 1, constants("-5", "200"), "-5 - 200"],
  ["17", 1, [], "All"],
])("a slider says what function %s of its data means", (f, ft, cs, summary) => {
  const slider = shown(MetricSlider, { f: Number(f), ft, cs });
  // Texts that were looked up while the modules loaded stand in brackets.
  expect(slider.summaryNode.textContent!.replace(/[[\]]/g, "")).toBe(summary);
});

test.each<[sign: string, operator: number, ranks: string, percent: string]>([
  [">", utility.OP._GREATER, "Rank exclude # 6", "Exclude # 6%"],
  ["≥", utility.OP._GREATER_EQUAL, "Rank exclude # 5", "Exclude # 6%"],
  ["<", utility.OP._LESS, "Rank # 5", "# 6%"],
  ["≤", utility.OP._LESS_EQUAL, "Rank # 6", "# 6%"],
])("ranks %s 6 are told by how many there are up to the limit", (_, operator, ranks, percent) => {
  const told = [1, 2, 3, 4].map((qua) => {
    const condition = { ...utility.getFuncInfo(operator, qua), qua, cs: constants(qua > 2 ? "6%" : "6") };
    const { textContent } = shown(MetricSlider, condition).summaryNode;
    return textContent!.replace(/[[\]]/g, "").replace(/top|bottom/i, "#");
  });
  expect(told).toEqual([ranks, ranks, percent, percent]);
});

test("a handle that is dragged makes the condition of its stretch, which reads back as it was", async () => {
  const slider = shown(MetricSlider, { f: 17, ft: 1, cs: [] });
  const drag = async (node: HTMLElement, by: number) => {
    const [x, y] = middleOf(node);
    await finger.press(x, y);
    await finger.move(x + by / 2, y);
    await finger.move(x + by, y);
    await finger.lift();
  };
  // 300 pixels for 100 steps.
  await drag(slider.toNode, -120);
  expect([slider.f, slider.ft, texts(slider), slider.unSet]).toEqual([11, 1, ["60"], false]);
  await drag(slider.fromNode, 60);
  expect([slider.f, texts(slider)]).toEqual([17, ["20", "60"]]);
  const { cs, f, ft } = slider;
  slider.updateExpr({ cs, f, ft, qua: 0 });
  expect([slider.from, slider.to]).toEqual([20, 60]);
  // A finger that trembles moves nothing.
  await drag(slider.toNode, 1);
  expect(slider.onchange).toHaveBeenCalledTimes(2);

  slider.set("include", false);
  expect([slider.f, slider.changeInclude, slider.summaryNode.textContent]).toEqual([44, true, "Not 20 - 60"]);
  await drag(slider.fromNode, -300);
  await drag(slider.toNode, 300);
  expect([slider.unSet, texts(slider), slider.summaryNode.textContent]).toEqual([true, [], "All"]);
});

test("a tap on a handle opens a box for its value, which may lie between two steps", async () => {
  const slider = shown(MetricSlider, { f: 11, ft: 1, cs: constants("60") }, { low: 0, high: 10_000, cnt: 40 });
  const { left, top } = slider.toNode.getBoundingClientRect();
  await finger.tap(left + 16, top + 16);
  const { box, apply } = slider.editValueRef;
  expect([box.value, document.activeElement]).toEqual(["60", box.inputNode]);
  box.set("value", "5abc7");
  apply.onclick();
  expect(slider.onchange).not.toHaveBeenCalled();
  box.set("value", "61.5");
  apply.onclick();
  expect([texts(slider), slider.editValueRef.visible]).toEqual([["61.5"], false]);

  // Beside a button for all choices a press elsewhere takes the value, too.
  slider.docSelector = { waitsForButton: () => true } as any;
  for (const text of ["70", "70"]) {
    slider.handleTapped("to");
    box.set("value", text);
    slider.editValueRef.close(document.body);
  }
  slider.handleTapped("to");
  box.set("value", "80");
  slider.editValueRef.close();
  expect([texts(slider), slider.onchange.mock.calls.length]).toEqual([["70"], 2]);
});

test.each<[at: string, cs: string[], f: number, tapped: "from" | "to", typed: string, summary: string]>([
  ["near each other", ["50", "54"], 17, "from", "20", "20 - 54"],
  ["near each other", ["50", "54"], 17, "to", "80", "50 - 80"],
  ["at the left end", ["0"], 11, "to", "-20", "≤ -20"],
  ["at the right end", ["100"], 10, "from", "120", "≥ 120"],
])("of two handles %s (%j) a tap means the nearer one", async (_, cs, f, tapped, typed, summary) => {
  const slider = shown(MetricSlider, { f, ft: 1, cs: constants(...cs) });
  await finger.tap(...middleOf(slider[`${tapped}Node`]));
  slider.editValueRef.box.set("value", typed);
  slider.editValueRef.apply.onclick();
  expect(slider.summaryNode.textContent).toBe(summary);
});

test.each(["0%", "%0", "+0%;-0%"])(
  "a share that reads as %s has steps of a few percent, however many there are",
  (fm) => {
    const slider = shown(MetricSlider, {}, { low: -0.4, high: 2.1, cnt: 40 }, { numFmts: { cat: 4, dp: 0, fm } });
    expect(slider.step).toBeLessThan(0.05);
    slider.from = 1;
    slider.placed();
    expect(slider.summaryNode.textContent).toMatch(/^≥ [-%]+3\d%?$/);
    for (const [typed, sent] of [
      ["%12.5", "0.125"],
      ["-%12.5", "-0.125"],
    ]) {
      slider.typeValue("from", typed);
      expect(texts(slider)).toEqual([sent]);
    }
  },
);

test.each<[end: string, other: string, handle: "from" | "to", typed: string, sent: string, summary: string]>([
  ["the lower end", "that of the upper one", "from", "0%", "0", "≥ 0.0%"],
  ["the upper end", "that of the lower one", "to", "700%", "7", "≤ 700.0%"],
  ["the other end", "that end", "from", "700%", "7", "≥ 700.0%"],
  ["the other end", "that end", "to", "0%", "0", "≤ 0.0%"],
])("a value beyond %s is the only limit, without %s, which is rounded", (_, __, handle, typed, sent, summary) => {
  const slider = shown(MetricSlider, {}, { low: 0.06349, high: 5.81261, cnt: 40 }, SHARES);
  slider.typeValue(handle, typed);
  expect([texts(slider), slider.summaryNode.textContent]).toEqual([[sent], summary]);
  const { cs, f, ft, values } = slider;
  slider.updateExpr({ cs, f, ft });
  expect(slider.values).toEqual(values);
});

test("where people read millions, a slider takes the plain amount; its raw ends may have a comma", () => {
  const numFmts = { cat: 7, dp: 1, fm: "#,##0.0,," };
  const slider = shown(MetricSlider, {}, { low: "-312500,5", high: "22422599,2", cnt: 40 }, { numFmts });
  expect([slider.low, slider.high, slider.highNode.textContent]).toEqual([-312500.5, 22422599.2, "22.4"]);
  slider.typeValue("from", "5000000");
  expect([texts(slider), slider.summaryNode.textContent]).toEqual([["5000000"], "≥ 5.0"]);
});

test("a range beyond all measure still has steps, and one that is not known does nothing", () => {
  const huge = shown(MetricSlider, {}, { low: -1e17, high: 1e18, cnt: 3 }, { width: "24px" });
  expect(huge.span).toBeLessThan(10);
  const unknown = shown(MetricSlider, { f: 17, ft: 1, cs: constants("2", "3") }, {});
  expect([unknown.staticStatus, unknown.canDrag("from"), unknown.summaryNode.textContent]).toEqual([
    true,
    false,
    "\u00A0",
  ]);
});

test("the editor takes values that fit the operator and the kind, and sends them when they are applied", () => {
  const editor = shown(MetricQualification, { f: 17, ft: 1, cs: constants("20", "60") });
  const isReady = (operator: number, ...values: string[]) => {
    editor.pickOperator(operator);
    for (const [index, box] of [editor.vldTbL, editor.vldTbH].entries()) box.set("value", values[index] ?? "");
    return editor.apply.enabled;
  };
  expect([editor.vldTbL.value, editor.vldTbH.value, editor.vldTbH.visible]).toEqual(["20", "60", true]);
  expect([isReady(6, "5;7", "8"), isReady(6, "5"), isReady(6, "5", "7"), isReady(5, "5abc7")]).toEqual([
    false,
    false,
    true,
    false,
  ]);
  expect([isReady(8, "5;;7"), isReady(8, "5;7;"), isReady(8, "5;7")]).toEqual([false, false, true]);
  editor.submit();
  expect([texts(editor), editor.opId, editor.include]).toEqual([["5", "7"], 8, true]);

  // There is nothing left to fill in.
  editor.pickOperator(10);
  expect([editor.onchange.mock.calls.length, texts(editor), editor.vldTbL.visible]).toEqual([2, [], false]);

  const percent = shown(MetricQualification, { f: 1, ft: 3, cs: constants("12.5%"), qua: 3 });
  percent.vldTbL.set("value", "101");
  expect(percent.apply.enabled).toBe(false);
  percent.vldTbL.set("value", "30");
  percent.submit();
  expect([texts(percent), percent.func.items.length]).toEqual([["30%"], 10]);
});

test("Enter ends the typing, unless the other value is still missing", async () => {
  const editor = shown(MetricQualification, {});
  editor.pickOperator(6);
  const [from, to] = [editor.vldTbL.inputNode!, editor.vldTbH.inputNode!];
  await userEvent.type(from, "5{Enter}");
  expect([document.activeElement, editor.onchange.mock.calls.length]).toEqual([from, 0]);
  await userEvent.type(to, "7{Enter}");
  expect([document.activeElement, texts(editor)]).toEqual([document.body, ["5", "7"]]);
});

test("where choices wait for a button, a value joins them when its box is left; a mere visit is no change", () => {
  useLocale("German");
  const docSelector = { waitsForButton: () => true };
  const editor = shown(MetricQualification, { f: 10, ft: 1, cs: constants("7.5") }, {}, { docSelector });
  const visit = (text: string) => {
    const input = editor.vldTbL.inputNode!;
    input.focus();
    input.value = text;
    input.blur();
    return [editor.onchange.mock.calls.length, texts(editor)];
  };
  expect(visit("7,5")).toEqual([0, ["7.5"]]);
  expect(visit("8,5")).toEqual([1, ["8,5"]]);
  expect(visit("8,5")).toEqual([1, ["8,5"]]);
  editor.pickOperator(5);
  expect(editor.onchange).toHaveBeenCalledTimes(2);
  expect([visit(""), editor.unSet]).toEqual([[3, []], true]);
  docSelector.waitsForButton = () => false;
  expect(visit("9")).toEqual([3, []]);
});

test.each([
  ["with a value", 10, constants("200")],
  ["without one", 54, []],
])("a condition %s is taken back with empty boxes, once", (_, f, cs) => {
  const editor = shown(MetricQualification, { f, ft: 1, cs });
  editor.pickOperator(3);
  editor.vldTbL.set("value", "");
  expect(editor.apply.enabled).toBe(true);
  editor.onchange.mockImplementation(() => Object.assign(editor, utility.getFuncInfo(editor.opId, 0)));
  editor.submit();
  expect([texts(editor), editor.unSet, editor.apply.enabled]).toEqual([[], true, false]);
  editor.vldTbL.set("value", "5");
  editor.submit();
  expect([texts(editor), editor.unSet]).toEqual([["5"], false]);
});

test("an answer with the same condition leaves alone what is being typed", () => {
  const condition = { f: 10, ft: 1, cs: constants("20"), qua: 0 };
  const editor = shown(MetricQualification, condition);
  editor.vldTbL.set("value", "25");
  editor.updateData({}, { ...condition, cs: constants("20") });
  expect(editor.vldTbL.value).toBe("25");
  editor.updateData({}, { ...condition, cs: constants("30") });
  expect(editor.vldTbL.value).toBe("30");
});

test("a metric of times takes a time, and a number for its rank", () => {
  const editor = shown(MetricQualification, { f: 10, ft: 1 }, {}, { numFmts: { cat: 3 } });
  const isReady = (text: string) => {
    editor.vldTbL.set("value", text);
    return editor.apply.enabled;
  };
  expect([isReady("0:45:30"), isReady("abc")]).toEqual([true, false]);
  editor.updateExpr({ f: 18, ft: 2, qua: 1 });
  expect([isReady("0:45:30"), isReady("3")]).toEqual([false, true]);
});

test("only lists of dates are sent as numbers", () => {
  const editor = shown(MetricQualification, {}, {}, { numFmts: { cat: 2 } });
  const types = [0, 6, 8, 9].map((operator) => {
    editor.pickOperator(operator);
    for (const box of [editor.vldTbL, editor.vldTbH]) box.set("value", "1/2/2024");
    editor.submit();
    return editor.cs.map(({ dtp }) => dtp);
  });
  expect(types).toEqual([[14], [14, 14], [5], [5]]);
});

test.each([
  [0, 10, "3.000", "3000"],
  [0, 17, "-1.234,5", "-1234,5"],
  [0, 22, "3.000; 1,5", "3000;1,5"],
  [2, 10, "24.12.2026", "24.12.2026"],
  [2, 22, "24.12.2026;6.1.2027", "24.12.2026;6.1.2027"],
  // As in Finnish.
  [3, 10, "14.30.05", "14.30.05"],
])("where points part thousands, a metric of category %i and function %i takes %s", (cat, f, typed, shows) => {
  useLocale("German");
  const condition = { f, ft: 1 };
  const editor = shown(MetricQualification, condition, {}, { numFmts: { cat } });
  for (const box of [editor.vldTbL, editor.vldTbH]) box.set("value", typed);
  editor.submit();
  const again = shown(MetricQualification, { ...condition, cs: editor.cs }, {}, { numFmts: { cat } });
  expect([texts(editor)[0], again.vldTbL.value]).toEqual([shows.split(";")[0], shows]);
});

test.each([
  ["English", 10, ["12.5"], ["0.125"], ["12.5%"]],
  ["English", 17, ["-1.1%", "1,250"], ["-0.011", "12.5"], ["-1.1%", "1250%"]],
  ["English", 22, ["7; 29 %;0"], ["0.07", "0.29", "0"], ["7%;29%;0%"]],
  ["German", 10, ["1.250,5 %"], ["12,505"], ["1250,5%"]],
  ["German", 57, ["12,5%;-7"], ["0,125", "-0,07"], ["12,5%;-7%"]],
] as const)(
  "where people read percent, they type it: in %s, function %i sends %j as %j",
  (language, f, typed, sent, shows) => {
    useLocale(language);
    const condition = { f, ft: 1 };
    const editor = shown(MetricQualification, condition, {}, SHARES);
    const boxes = ({ vldTbL, vldTbH }: MetricQualification) => [vldTbL, vldTbH].filter(({ visible }) => visible);
    for (const [index, box] of boxes(editor).entries()) box.set("value", typed[index]);
    editor.submit();
    expect(texts(editor)).toEqual(sent);
    // The server may write its numbers with a point.
    for (const cs of [editor.cs, constants(...sent.map((text) => text.replace(",", ".")))]) {
      const again = shown(MetricQualification, { ...condition, cs }, {}, SHARES);
      expect(boxes(again).map(({ value }) => value)).toEqual(shows);
    }
  },
);

test("the box at a slider's handle takes percent, with or without its sign, where people read it", () => {
  useLocale("German");
  const type = (slider: MetricSlider, text: string) => {
    slider.handleTapped("from");
    const { box, apply } = slider.editValueRef;
    const before = box.value;
    box.set("value", text);
    apply.onclick();
    return [before, ...texts(slider), slider.summaryNode.textContent];
  };
  const shares = shown(MetricSlider, { f: 10, ft: 1, cs: constants("0.07") }, { low: -0.5, high: 5.8, cnt: 9 }, SHARES);
  expect(type(shares, "12,5")).toEqual(["7%", "0,125", "≥ 12,5%"]);
  expect(type(shares, "-2,5 %")).toEqual(["12,5%", "-0,025", "≥ -2,5%"]);
  expect(type(shares, "5%7")).toEqual(["-2,5%", "-0,025", "≥ -2,5%"]);
  shares.updateExpr({ f: 22, ft: 1, cs: constants("0.125", "1") });
  expect(shares.summaryNode.textContent).toMatch(/12,5%.100%$/);

  const ranks = shown(MetricSlider, { qua: 3 });
  expect(type(ranks, "30%").slice(0, 2)).toEqual(["0%", "30%"]);
  const values = shown(MetricSlider, { f: 10, ft: 1, cs: constants("7.5") });
  expect(type(values, "30%")).toEqual(["7,5", "7.5", "≥ 8"]);
});

test("a metric of texts can only be tested for being there", () => {
  const editor = shown(MetricQualification, {}, {}, { dt: 9 });
  expect([editor.func.items.map(({ v }) => v), editor.opId]).toEqual([[10, 11], 10]);
});
