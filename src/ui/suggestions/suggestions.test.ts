import { show } from "../../widgets/show.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { mix, scriptClass } from "../../core/classes";
import { zorvquib } from "../../core/root";
import "../../widgets/Tooltip";
import { wait } from "../../widgets/touch/fingers.fixture";
import { Widget } from "../../widgets/Widget";
import { _HasSuggestion } from "./_HasSuggestion";
import "./LegacySuggestionList";
import { SimpleObjectInputBox } from "./SimpleObjectInputBox";
import "./SuggestionList";

@scriptClass("zorvquib.test.Suggesting")
class Suggesting extends mix(Widget, _HasSuggestion) {
  typed = "";
  override markupString = `<div id="{@id}">Field</div>`;
  override getSearchPattern() {
    return this.typed;
  }
}

let elsewhere: HTMLElement;
beforeEach(() => {
  document.body.innerHTML = "";
  elsewhere = document.body.appendChild(document.createElement("button"));
  elsewhere.textContent = "Elsewhere";
});

const items = (...names: string[]) => names.map((n) => ({ n }));
const numbered = (count: number) => items(...Array.from({ length: count }, (_, n) => `West ${n}`));
const listed = () =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-suggest-list .item")]
    .filter((item) => item.offsetHeight)
    .map((item) => item.textContent);

test.each<[text: string, known: number, isComplete: boolean, shown: number, isAsked: boolean]>([
  ["we", 5, false, 0, true],
  ["wes", 18, false, 0, true],
  ["we", 18, false, 15, false],
  ["wes", 20, false, 15, false],
  ["west", 30, true, 15, false],
  ["est", 30, true, 0, false],
])("%s with %i matches, all known: %s, shows %i and asks the server: %s", (text, known, isComplete, shown, isAsked) => {
  const getCandidatesThroughTaskCall = vi.fn();
  const candidates = { items: [...items("East"), ...numbered(known)], isComplete };
  const widget = show(new Suggesting({ candidates, getCandidatesThroughTaskCall }));
  widget.showSuggestion(text);
  expect([listed().length, getCandidatesThroughTaskCall.mock.calls.length]).toEqual([shown, Number(isAsked)]);
});

test("answers are kept once, and shown while they are what is searched for", () => {
  const requests: any[] = [];
  const widget = show(
    new Suggesting({
      candidates: { items: [{ n: "North Region", did: "1" }] },
      getCandidatesThroughTaskCall: (params: any, callbacks: any) => requests.push({ ...params, ...callbacks }),
    }),
  );
  const type = (typed: string) => {
    widget.typed = typed;
    widget.showSuggestion(typed);
  };
  const region = () => ({ n: "North Region", did: "1" });
  type("r");
  type("re");
  expect(requests[1]).toMatchObject({ pattern: "re", blockBegin: 1, blockCount: -1, isSuggest: true });
  requests[1].success({ items: [region(), { n: "Report", did: "2" }, { n: "Retail", did: "3" }] });
  expect(listed()).toEqual(["North Region", "Report", "Retail"]);
  // The answer for less comes late, and brings less.
  requests[0].success({ items: [region()] });
  expect([listed().length, widget.candidates.items.length]).toEqual([3, 3]);
  type("rep");
  requests[2].success({ items: [{ n: "Report", did: "2" }] });
  expect([listed(), widget.candidates.items.length]).toEqual([["Report"], 3]);
  widget.typed = "x";
  requests[2].success({ items: [region()] });
  expect(listed()).toEqual(["Report"]);
  const alert = vi.spyOn(zorvquib as any, "alert").mockImplementation(() => {});
  requests[2].failure({ getResponseHeader: () => "No access" });
  expect(alert).toHaveBeenCalledWith("No access");
  alert.mockRestore();
});

// The window is 600 pixels high, and a list with room for itself 290.
test.each([
  ["below it", 100, 120, [120, 410]],
  ["above it", 400, 420, [110, 400]],
  ["in the room below it", 240, 360, [360, 600]],
  ["in the room above it", 250, 370, [0, 250]],
])("the list of a field stands %s", (_, top, bottom, expected) => {
  const field = document.body.appendChild(document.createElement("p"));
  field.style.cssText = `position:absolute;margin:0;top:${top}px;height:${bottom - top}px`;
  const candidates = { items: numbered(15), isComplete: true };
  const getSuggestionPos = () => ({ target: field, left: "0px", top: `${bottom}px` });
  const widget = show(new Suggesting({ candidates, getSuggestionPos }));
  widget.showSuggestion("w");
  const place = widget.suggestionPopup.domNode.getBoundingClientRect();
  expect([place.top, place.bottom]).toEqual(expected);
});

test("the highlight moves round the list by way of nothing, and the list may end with the browser", () => {
  const candidates = { items: items("West", "Western"), isComplete: true };
  const widget = show(new Suggesting({ candidates, browseItemVisible: true }));
  widget.showSuggestion("w");
  const marked = (move?: "nextHighlight" | "preHighlight") => {
    if (move) widget[move]();
    return widget.getSelected()?.n ?? null;
  };
  expect([marked(), marked("nextHighlight"), marked("nextHighlight"), marked("nextHighlight")]).toEqual([
    "West",
    "Western",
    "[Browse...]",
    null,
  ]);
  expect([marked("preHighlight"), marked("nextHighlight"), marked("nextHighlight")]).toEqual([
    "[Browse...]",
    null,
    "West",
  ]);
  widget.showSuggestion("x");
  expect([listed(), !!document.querySelector(".item.bro")]).toEqual([["[Browse...]"], true]);
});

test.each<[pattern: string, text: string, props: object, expected: string]>([
  ["&", "A &amp; B", {}, "A <b>&amp;</b> B"],
  ["re", "North Region, store", {}, "North <b>Re</b>gion, store"],
  ["or re", "North Region", { nameWildcards: 1 }, "N<b>or</b>th <b>Re</b>gion"],
  ["a.", "ab a.b", {}, "ab <b>a.</b>b"],
  ["re", "Region", { highlightPattern: false }, "Region"],
])("%s in %s", (pattern, text, props, expected) => {
  expect(new Suggesting(props).getHighlightedText(pattern, text)).toBe(expected);
});

test("several suggestions are taken with the control key", async () => {
  const chosen: any[] = [];
  const widget = show(
    new Suggesting({
      candidates: { items: numbered(3), isComplete: true },
      onSuggestionItemSelect: (item: any) => chosen.push(item),
      allowsSeveral: () => true,
    }),
  );
  const click = (index: number) => userEvent.click(document.querySelectorAll(".zorvquib-suggest-list .item")[index]!);
  widget.showSuggestion("w");
  await click(1);
  expect([chosen.map(({ n }) => n), listed()]).toEqual([["West 1"], []]);
  widget.showSuggestion("w");
  await userEvent.keyboard("{Control>}");
  await click(0);
  await click(2);
  expect(chosen).toHaveLength(1);
  await userEvent.keyboard("{/Control}");
  expect([chosen[1].map(({ n }: any) => n), listed()]).toEqual([["West 0", "West 2"], []]);
});

test("a field for several objects, by keys", async () => {
  const heard: string[] = [];
  const box = show(
    new SimpleObjectInputBox({
      emptyText: "Search region",
      candidates: { items: items("West", "Western <b>", "East"), isComplete: true },
      maxObjectCount: 3,
      onitemsChange: ({ value }: any) => heard.push(value.map(({ n }: any) => n).join()),
    }),
  );
  const { DEFAULT, ADDING, EMPTY, FULL } = SimpleObjectInputBox.STATE;
  const chips = () => [...box.domNode.querySelectorAll(".elem")].map((chip: any) => chip.textContent);
  expect([box.state, box.emptyTextNode.offsetHeight > 0]).toEqual([EMPTY, true]);
  await userEvent.click(box.domNode);
  expect([box.state, document.activeElement]).toEqual([ADDING, box.inputBox]);
  // The same text may be typed once more.
  await userEvent.keyboard("w{Backspace}w");
  expect(listed()).toHaveLength(2);
  await userEvent.keyboard("e{ArrowDown}{Enter}");
  expect([chips(), listed()]).toEqual([["Western <b>"], []]);
  await vi.waitFor(() => expect(document.activeElement).toBe(box.inputBox));
  // What comes from elsewhere leaves the typed text and the caret alone.
  await userEvent.keyboard("est{ArrowLeft}");
  box.set("items", [...box.items, { n: "South" }]);
  expect([chips(), box.inputBox.value, box.inputBox.selectionStart, document.activeElement]).toEqual([
    ["Western <b>", "South"],
    "est",
    2,
    box.inputBox,
  ]);
  await userEvent.keyboard("{Escape}");
  expect([box.state, box.inputBox.value]).toEqual([DEFAULT, ""]);
  await userEvent.click(box.domNode);
  await userEvent.keyboard("{Backspace}");
  expect(chips()).toEqual(["Western <b>"]);
  await vi.waitFor(() => expect(document.activeElement).toBe(box.inputBox));
  await userEvent.keyboard("ea");
  await userEvent.click(document.querySelector(".zorvquib-suggest-list .item")!);
  expect(chips()).toEqual(["Western <b>", "East"]);
  box.set("items", numbered(3));
  await wait(20);
  expect(box.state).toBe(FULL);
  await userEvent.click(box.domNode);
  expect(box.state).toBe(FULL);
  await userEvent.click(box.domNode.querySelectorAll(".zorvquib-SimpleObjectInputBox-del")[1]);
  expect([chips(), box.state]).toEqual([["West 0", "West 2"], DEFAULT]);
  await userEvent.click(box.domNode);
  await userEvent.keyboard("w");
  await userEvent.click(elsewhere);
  expect([box.state, listed()]).toEqual([DEFAULT, []]);
  expect(heard.at(-1)).toBe("West 0,West 2");
});

test("suggestions say where their object lies", async () => {
  const request = vi.fn();
  const xhr = zorvquib.xhr;
  zorvquib.xhr = { request };
  const candidates = {
    items: [
      { n: "Region & State", did: "1", t: 12, desc: "Where" },
      { n: "Rank", did: "5", t: 11, pars: items("Metric", "By") },
    ],
    isComplete: true,
  };
  const props = {
    suggestionListClass: "zorvquib.LegacySuggestionList",
    showFunctionSyntaxAsPath: true,
    showDesc: true,
  };
  const widget = show(new Suggesting({ candidates, ...props, showPath: true, typed: "r" }));
  widget.showSuggestion("r");
  const [region, rank] = document.querySelectorAll<HTMLElement>(".zorvquib-suggest-list .item");
  expect(region!.innerHTML).toBe("<b>R</b>egion &amp; State");
  await userEvent.hover(region!);
  await vi.waitFor(() => expect(request).toHaveBeenCalled());
  const [, , callbacks, params] = request.mock.calls[0]!;
  expect(params).toEqual({ taskId: "getObjectDetails", objectID: "1", objectType: 12 });
  callbacks.success("<r><path><f>Shared</f><f>Geography</f></path></r>");
  expect(region!.title).toMatch(/^Shared> Geography > Region & State\s+Where$/);
  await userEvent.hover(rank!);
  expect(rank!.title.trim()).toBe("Rank(Metric, By)");
  zorvquib.xhr = xhr;
});
