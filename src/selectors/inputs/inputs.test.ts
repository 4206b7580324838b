import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { writeDynamicDate } from "../../ui/calendar/dynamicDate";
import { AttrQualInputBox } from "./AttrQualInputBox";
import { SearchBoxSelector } from "./SearchBoxSelector";
import { TextBoxSelector } from "./TextBoxSelector";

/** The requests for elements that are under way. */
let requests: any[];
beforeEach(() => {
  document.body.innerHTML = "";
  requests = [];
  page.zorvApp = {
    serverRequest: (params: object, callbacks: object) => requests.push({ params, ...callbacks }),
  };
});

function shown<C>(Control: new (props: object) => C, props: object = {}): C {
  const control: any = new Control({
    placeholder: document.body.appendChild(document.createElement("i")),
    onitemsChange: vi.fn(),
    onchange: vi.fn(),
    ...props,
  });
  control.render();
  return control;
}
const valuesOf = ({ items }: { items: any[] }) => items.map(({ v }) => v);
const later = (done: () => void) => vi.waitFor(done);

test("each typed text becomes a value once, and Backspace takes the last one back", async () => {
  const field = shown(TextBoxSelector);
  await userEvent.click(field.domNode!);
  await userEvent.keyboard("abc{Enter}");
  await later(() => expect(field.state).toBe(TextBoxSelector.STATE.ADDING));
  await userEvent.keyboard("de{Enter}");
  await later(() => expect(field.state).toBe(TextBoxSelector.STATE.ADDING));
  expect(valuesOf(field)).toEqual(["abc", "de"]);
  await userEvent.keyboard("{Backspace}");
  await later(() => expect(field.state).toBe(TextBoxSelector.STATE.ADDING));
  await userEvent.keyboard("abc{Enter}");
  expect([valuesOf(field), field.state]).toEqual([["abc"], TextBoxSelector.STATE.DEFAULT]);
});

test("known elements are found by any part of their name, and chosen ones make room for others", () => {
  const items = Array.from({ length: 300 }, (_, n) => ({ v: `${n}`, n: `R&amp;D ${n}` }));
  const field = shown(SearchBoxSelector, {
    candidates: { isComplete: true, items },
    items: items.slice(0, 55),
    suggestCount: 50,
    REQUEST_THRESHOLD: 55,
  });
  const found = (text: string) => field.getSuggestion(text) as any[];
  expect([found("r&d").length, found("r&d")[0].v, found("amp").length, found("299").length]).toEqual([50, "55", 0, 1]);
  expect([found("*").length, requests]).toEqual([50, []]);
});

test.each([
  ["İbrahim Işık", "ibrahim"],
  ["İbrahim Işık", "IŞIK"],
  ["STRAẞE", "strasse"],
  ["Νάξος", "σ"],
  ["Αθήνα", "ΑΘΗΝΑ"],
  ["Μαΐου", "ΜΑΪΟΥ"],
  ["Κάιρο", "ιρο"],
])("%s is found by %s", (n, text) => {
  const field = shown(SearchBoxSelector, { candidates: { isComplete: true, items: [{ v: "1", n }] } });
  expect(field.getSuggestion(text)).toMatchObject([{ n }]);
});

test("the server is asked block by block, down to the last element", async () => {
  const parent = { multi: true, defn: { dsid: "D", fs: ["F1"] }, model: { mid: "M" }, ckey: "C" };
  const items = [{ v: "h0;city", n: "Town 0" }];
  const field = shown(SearchBoxSelector, { noCache: true, srcid: "city", suggestCount: 50, parent, items });
  const block = (from: number, count: number) =>
    Array.from({ length: count }, (_, n) => ({ v: `h${from + n};other`, n: `Town ${from + n}` }));
  await userEvent.click(field.domNode!);
  await userEvent.keyboard("%");
  expect(requests).toEqual([]);
  await userEvent.keyboard("{Backspace}ow");
  const { params, success, complete } = requests.at(-1);
  expect(params).toMatchObject({
    searchPattern: "ow",
    blockBegin: 1,
    // One may be chosen already.
    blockCount: 51,
    searchForms: "F1",
    datasetID: "D",
  });
  success({ es: block(1, 51), bb: 1, bc: 51, sz: 52 });
  complete();
  const { list } = field.suggestionPopup;
  expect([list.items.length, list.items[0].t, list.items[1].v]).toEqual([52, -100, "h1;city"]);

  const before = requests.length;
  field.fetchMore();
  field.fetchMore();
  expect([requests.length - before, requests.at(-1).params.blockBegin]).toEqual([1, 52]);
  requests.at(-1).success({ es: block(52, 1), bb: 52, bc: 51, sz: 52 });
  requests.at(-1).complete();
  field.fetchMore();
  expect([requests.length - before, list.items.length]).toEqual([1, 53]);

  // What comes late of an earlier search belongs to no list.
  requests.find(({ params }) => params.searchPattern === "o").success({ es: block(1, 50), bb: 1, bc: 50, sz: 90 });
  field.fetchMore();
  expect(requests.length - before).toBe(1);

  // "All search results" are all that was found, and not itself.
  field.handleSuggestionItemSelect(list.items[0]);
  expect([field.items.length, valuesOf(field)[52]]).toEqual([53, "h52;city"]);
});

test.each([
  ["each key", false],
  ["Enter alone", true],
])("where %s searches, Enter takes only what the typed text has found", async (_, hitEnterToTest) => {
  zorvquib.alert = vi.fn();
  const field = shown(SearchBoxSelector, { noCache: true, srcid: "country", hitEnterToTest });
  const searched = () => requests.map(({ params }) => params.searchPattern).join();
  const answer = (...names: string[]) =>
    requests.at(-1).success({ es: names.map((n) => ({ v: `h${n};x`, n })), bb: 1, sz: names.length });
  await userEvent.click(field.domNode!);
  await userEvent.keyboard("p{Enter}");
  answer("Dominican Rep.", "Peru");
  await userEvent.keyboard("e{Enter}{Enter}");
  expect([searched(), valuesOf(field), field.inputBox.value]).toEqual(["p,pe", [], "pe"]);
  requests.at(-1).failure({ code: 1, message: "No connection" });
  await userEvent.keyboard("{Shift}");
  expect(searched()).toBe("p,pe");
  await userEvent.keyboard("{Enter}");
  expect(searched()).toBe("p,pe,pe");
  answer("Peru");
  // Who has closed the list gets it again.
  field.hideSuggestion();
  await userEvent.keyboard("{Enter}");
  expect(searched()).toBe("p,pe,pe,pe");
  answer("Peru");
  await userEvent.keyboard("{Enter}");
  expect(valuesOf(field)).toEqual(["hPeru;country"]);
});

test.each([
  ["Kenya{Enter}", ["Kenya"], ["Kenya"], ""],
  [" New Zealand{Enter}", ["New Zealand"], ["New Zealand"], ""],
  ["4711{Enter}", ["Bolt (4711)"], ["Bolt (4711)"], ""],
  ["4711{Enter}", ["Bolt \uff084711\uff09"], ["Bolt \uff084711\uff09"], ""],
  ["4711{Enter}", ["4711-2"], [], "4711"],
  // It is chosen already, and another text may come.
  ["Peru{Enter}", ["Peru"], [], ""],
  ["Peru{Enter}", ["Peru", "Peru 2"], [], "Peru"],
  ["Niger{Enter}", ["Nigeria"], [], "Niger"],
  ["Kenya", ["Kenya"], [], "Kenya"],
  ["Kenya{Enter}x{Backspace}", ["Kenya"], [], "Kenya"],
  ["Kenya{Enter}{Escape}", ["Kenya"], [], ""],
])("the keys %s, before the server has found %j, choose %j and leave '%s'", async (keys, names, chosen, left) => {
  const field = shown(SearchBoxSelector, { noCache: true, srcid: "x", items: [{ v: "hPeru;x", n: "Peru" }] });
  await userEvent.click(field.domNode!);
  await userEvent.keyboard(keys);
  requests.at(-1).success({ es: names.map((n) => ({ v: `h${n};x`, n })), bb: 1, sz: names.length });
  expect([field.items.map(({ n }) => n), field.inputBox.value]).toEqual([["Peru", ...chosen], left]);
});

test("a search without a match says so, and a failure unless the server has only lost the search", async () => {
  zorvquib.alert = vi.fn();
  const field = shown(SearchBoxSelector, { noCache: true, srcid: "city" });
  await userEvent.click(field.domNode!);
  await userEvent.keyboard("x");
  requests[0].success({ sz: 0 });
  expect(field.suggestionPopup.list.items).toMatchObject([{ t: -101 }]);
  requests[0].failure({ code: 2147762262 - 2 ** 32, message: "Gone" });
  requests[0].failure({ code: 2147762262, message: "Broken" });
  expect(zorvquib.alert.mock.calls).toEqual([["Broken"]]);
});

const DATES = { dt: 14, min: "1/1/2024", max: "12/31/2024" };
const sides = ({ fromInput, toInput }: AttrQualInputBox) => [fromInput.value, toInput?.value];

test.each([
  [17, ["2/1/2024", "3/1/2024"], ["2/1/2024", "3/1/2024"]],
  [10, ["2/1/2024"], ["2/1/2024", "12/31/2024"]],
  [11, ["2/1/2024"], ["1/1/2024", "2/1/2024"]],
  [17, ["*", "2/1/2024"], ["1/1/2024", "2/1/2024"]],
  [17, ["", ""], ["", ""]],
  [17, [], ["1/1/2024", "12/31/2024"]],
])("function %i with the dates %j fills the boxes, whatever the function was before", (f, dates, expected) => {
  const box = shown(AttrQualInputBox, DATES);
  box.update({ f, cs: dates.map((v) => ({ v })) });
  expect([sides(box), (box.onchange as any).mock.calls]).toEqual([expected, []]);
});

test("a typed date counts when the user is done, and one that is wrong never", async () => {
  const box = shown(AttrQualInputBox, DATES);
  const { fromInput } = box;
  fromInput.dynDateValue = writeDynamicDate({ days: -1, months: 0 }, "1/1/2024", { hour: 0, min: 0, sec: 0 });
  await userEvent.clear(fromInput.inputNode!);
  await userEvent.type(fromInput.inputNode!, "2/30/2024{Enter}");
  expect(box.onchange).not.toHaveBeenCalled();
  await userEvent.clear(fromInput.inputNode!);
  await userEvent.type(fromInput.inputNode!, "2/3/2024");
  expect(box.onchange).not.toHaveBeenCalled();
  // An answer in between leaves the text alone.
  box.update({ cs: [], min: DATES.min, max: DATES.max });
  expect(fromInput.value).toBe("2/3/2024");
  await userEvent.keyboard("{Enter}");
  expect(box.onchange).toHaveBeenCalledTimes(1);
  expect([box.f, box.cs]).toEqual([10, [{ v: "2/3/2024" }]]);
  // Its keyboard would lie over what was filtered.
  expect(document.activeElement).toBe(document.body);
});

test.each([
  ["lets days through", true, 11, 10],
  ["leaves days out", false, 8, 9],
])(
  "a selector that %s is taken back by emptying its box, also when the range has grown",
  (_, include, until, since) => {
    for (const [side, f] of [["toInput", until] as const, ["fromInput", since] as const]) {
      const box = shown(AttrQualInputBox, { ...DATES, parent: { include } });
      box[side]!.set("value", "2/3/2024");
      expect([box.f, box.cs, box.unset]).toEqual([f, [{ v: "2/3/2024" }], false]);
      const { cs } = box;
      box.update({ f, cs, min: "1/1/2023", max: "12/31/2025" });
      box[side]!.set("value", "");
      expect([box.cs, box.unset]).toEqual([[], true]);
    }
  },
);

test("a chosen day stays a condition when another filter lets the range begin there", () => {
  const box = shown(AttrQualInputBox, DATES);
  box.fromInput.set("value", "2/3/2024");
  const { f, cs } = box;
  box.update({ f, cs, min: "2/3/2024", max: "12/31/2024" });
  box.toInput!.set("value", "5/5/2024");
  expect([box.f, box.cs]).toEqual([17, [{ v: "2/3/2024" }, { v: "5/5/2024" }]]);
});

test("a search index gets a sign for the end that nobody has chosen", () => {
  const box = shown(AttrQualInputBox, { ...DATES, parent: { isSolrSelector: () => true } });
  box.toInput!.set("value", "2/3/2024");
  expect([box.f, box.cs]).toEqual([17, [{ v: "*" }, { v: "2/3/2024" }]]);
  box.toInput!.set("value", "");
  expect([box.cs, box.unset]).toEqual([[], true]);
});

test("the calendars follow the range of the last answer", () => {
  const box = shown(AttrQualInputBox, DATES);
  const range = { min: "3/5/2025", max: "3/20/2025" };
  box.update({ cs: [{ v: "" }, { v: "" }], ...range });
  expect([box.fromInput, box.toInput]).toMatchObject([
    { ...range, defaultDate: range.min },
    { ...range, defaultDate: range.max },
  ]);
});

test("a date that moves with the calendar keeps its offsets", () => {
  const box = shown(AttrQualInputBox, DATES);
  const text = writeDynamicDate({ days: -7, months: 1 }, "5/1/2024", { hour: 0, min: 0, sec: 0 });
  box.fromInput.set("dynDateValue", text);
  box.fromInput.set("value", "5/1/2024");
  expect(box.cs[0]).toMatchObject({ isDyn: true, ddo: -7, dmo: 1, v: "5/1/2024" });
  const other = shown(AttrQualInputBox, DATES);
  other.update({ f: box.f, cs: box.cs });
  expect(other.fromInput.dynDateValue).toBe(text);
});

test("a moment that moves with the calendar keeps its time when the other end changes", async () => {
  const v = "5/1/2024 3:04:00 PM";
  const box = shown(AttrQualInputBox, {
    ...DATES,
    dt: 16,
    cs: [{ isDyn: true, dyt: 3, ddo: -1, v }, { v: "6/1/2024" }],
  });
  await userEvent.clear(box.toInput!.inputNode!);
  await userEvent.type(box.toInput!.inputNode!, "7/1/2024 1:00:00 PM{Enter}");
  expect([box.cs[0], box.cs[1]]).toMatchObject([{ ddo: -1, dh: 15, dmi: 4, v }, { v: "7/1/2024 1:00:00 PM" }]);
});

test("a text is searched for in one box", async () => {
  const box = shown(AttrQualInputBox, { dt: 8, f: 158 });
  await userEvent.type(box.fromInput.inputNode!, "Boston{Enter}");
  expect([box.toInput, box.f, box.cs, box.unset]).toEqual([undefined, 158, [{ v: "Boston" }], false]);
  box.update({ cs: [] });
  expect(box.fromInput.value).toBe("");
});
