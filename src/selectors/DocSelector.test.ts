import "../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { cdp } from "vitest/browser";
import { Model } from "../core/Model";
import { Obj } from "../core/Obj";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { page } from "../host/page";
import { type SelectionEvent, SELECTOR_STYLES as STYLE, type UnitDefinition } from "../models/document";
import type { SelectorElement } from "../models/elementIds";
import type { AttrQualDocSelector } from "./AttrQualDocSelector";
import { chosenIndices, type SelectorData } from "./choice";
import type { DocSelector } from "./DocSelector";
import { DocSelectorViewFactory } from "./DocSelectorViewFactory";
import { ListDocSelector } from "./ListDocSelector";

const joined = (...keys: string[]) => keys.join("\u001E");
const ALL = { v: "u;", n: "(All)" };
const elements = (count: number): SelectorElement[] =>
  Array.from({ length: count }, (_, n) => ({ v: `h${n};a`, n: `E${n}` }));

let slices: SelectionEvent[];
let model: any;
beforeEach(() => {
  document.body.innerHTML = "";
  vi.stubGlobal("zorvConfig", { onMobileDevice: true });
  page.zorvApp = { isTouchApp: () => true };
  slices = [];
  model = new Obj({
    slice: (event: SelectionEvent) => !slices.push(event),
    getCGBMap: () => ({ G: "grid" }),
    getTargetInfoWin: () => [],
  });
});

/** A selector as the builder makes it, in a parent that may be a portlet. `session` is what people had begun in the one before. */
function make(defn: UnitDefinition, data: SelectorData, parent?: object, session?: object): any {
  const definition = defn.set
    ? defn
    : new Model({ ck: joined("L1", "S", "C"), ckey: "C", tks: "W1", ct: 2, fmts: {}, ...defn });
  const node: any = { k: "S", id: `S${Math.random()}`, defn: definition, data };
  const selector = new DocSelectorViewFactory().newDocSelector(model, node);
  selector.k = "S";
  Object.assign(selector, { defn: definition, session });
  selector.update(node);
  if (parent) selector.parent = parent;
  selector.placeholder = document.body.appendChild(document.createElement("i"));
  selector.render();
  return selector;
}
const chosen = ({ content }: DocSelector) => Object.keys(content.selectedIndices).map(Number);
const tap = ({ content }: DocSelector, index: number) => content.doItemSelect(content.items[index]);
const list = { style: STYLE.CHECKBOX, multi: true };

test("what is chosen follows from the definition and the data", () => {
  const all = [ALL, ...elements(3), { v: "t;", n: "Total" }];
  const of = (defn: UnitDefinition, data: SelectorData, first?: SelectorElement[], isFirst?: boolean) =>
    Object.keys(
      chosenIndices({ multi: true, showall: true, ...defn }, { elms: all, ces: [], ...data }, first, isFirst),
    ).join("");
  const unset = { unset: true };
  expect([
    of({}, { ces: [ALL] }),
    of({ include: false }, { ces: [ALL] }),
    of({}, { ces: [all[2]!, { v: "gone" }] }),
    of({ dfm: 1 }, unset),
    of({ sus: 2, suc: 2, htot: true }, unset),
    of({ sus: 4, suc: 2, htot: true }, unset),
    of({ sus: 2, suc: 9, htot: true, include: false }, unset),
    of({ sus: 2, suc: 1, htot: true, include: false }, unset),
    of({ sus: 1 }, unset, [all[3]!]),
    of({ sus: 2 }, unset, [], true),
    of({ multi: false }, { ces: [ALL] }),
  ]).toEqual(["01234", "", "2", "01234", "12", "23", "", "23", "3", "", "0"]);
});

test.each<[what: string, defn: UnitDefinition, taps: number[], sent: object]>([
  ["one element", { style: STYLE.RADIO }, [2], { eid: "h1;a" }],
  ["several in their order", {}, [3, 1], { eid: joined("h0;a", "h2;a") }],
  ["pairs", { ct: 1 }, [1], { eid: "h0;a;E0" }],
  ["all, which is no pair", { ct: 1 }, [0], { eid: "u;" }],
  ["nothing", {}, [1, 1], { eid: "" }],
  ["nothing, which unsets", { nsb: 1 }, [1, 1], { unset: true, ckey: "C" }],
  ["nothing, which is all", { nsb: 2 }, [1, 1], { eid: "u;" }],
  ["what is left out", { include: false }, [1], { eid: "h0;a", include: false }],
])("a tap sends %s", (_what, defn, taps, sent) => {
  const selector = make({ ...list, showall: true, ...defn }, { elms: [ALL, ...elements(3)], ces: [] });
  for (const index of taps) tap(selector, index);
  expect(slices).toHaveLength(taps.length);
  expect(slices.at(-1)).toMatchObject({ src: "S", ctlKey: "C", ck: joined("L1", "S", "C"), tks: "W1", ...sent });
});

test.each([STYLE.PULLDOWN, STYLE.LIST, STYLE.LINK])(
  "style %i strikes through what it leaves out, and nothing else",
  (style) => {
    const struck = ({ domNode }: DocSelector) =>
      [...domNode!.querySelectorAll(".item, .zorvquib-ui-Pulldown-text")]
        .filter((node) => getComputedStyle(node).textDecorationLine === "line-through")
        .map(({ textContent }) => textContent);
    const elms = [ALL, ...elements(3)];
    for (const [defn, ces, expected] of [
      [{}, [elms[1]!], []],
      [{ include: false }, [elms[1]!], ["E0"]],
      [{ include: false }, [ALL], []],
      [{ include: false, multi: true }, [ALL], []],
      [{ include: false, multi: true }, [elms[2]!], ["E1"]],
    ] as const) {
      const selector = make({ style, showall: true, ...defn }, { elms, ces: [...ces] });
      expect(struck(selector)).toEqual(expected);
      if (style === STYLE.PULLDOWN) expect(selector.domNode.textContent).toContain(ces[0]!.n);
    }
  },
);

test("selectors of one definition follow each other, and nothing is sent back", () => {
  const data = () => ({ elms: [ALL, ...elements(3)], ces: [ALL] });
  const first = make({ ...list, showall: true }, data());
  const { defn } = first.node;
  const second = make(defn, data());
  expect([chosen(first), chosen(second), slices]).toEqual([[0, 1, 2, 3], [0, 1, 2, 3], []]);
  tap(first, 1);
  expect([chosen(second), slices.length]).toEqual([[2, 3], 1]);
  // A choice that is taken back, or names what isn't there.
  defn.set("cek", ["gone"]);
  defn.set("cek", null);
  expect([chosen(first), chosen(second), slices.length]).toEqual([[], [], 1]);
});

test.each([{ nsb: 1 }, { nsb: 2 }])(
  "who has unticked a whole list can choose from it, whatever comes meanwhile: %o",
  (rule) => {
    const defn = { ...list, showall: true, ...rule };
    const data = (ces: object[] = [ALL], unset = true) => ({ elms: [ALL, ...elements(2)], ces, unset });
    const first = make(defn, data());
    let selectors = [first, make(first.node.defn, data())];
    const afterNews = (isWholeLayout: boolean) => {
      if (isWholeLayout) {
        const [one, other] = selectors.map((selector) => selector.leaveSession());
        const made = make(defn, data(), undefined, one);
        selectors = [made, make(made.node.defn, data(), undefined, other)];
      } else for (const selector of selectors) selector.update({ ...selector.node, data: data() });
      return selectors.map(chosen);
    };
    const news = [true, false, true];
    const none = [[], []];
    const all = [
      [0, 1, 2],
      [0, 1, 2],
    ];
    tap(first, 0);
    expect(news.map(afterNews)).toEqual([none, none, none]);
    // Chosen one by one, in another layout.
    first.update({ ...first.node, data: data(elements(2), false) });
    expect(chosen(first)).toEqual([1, 2]);
    selectors[0].clearSelector();
    expect(news.map(afterNews)).toEqual([all, all, all]);
  },
);

test("a choice that gets through shows in the selector that stands there by then", () => {
  let request: any;
  model.slice = (_event: SelectionEvent, callbacks: object) => {
    request = callbacks;
    return true;
  };
  const data = () => ({ elms: elements(3), ces: [elements(3)[0]!] });
  const first = make({ style: STYLE.LINK }, data());
  tap(first, 1);
  const { id } = first;
  first.destroy();
  const second = make({ style: STYLE.LINK }, data());
  all[id] = Object.assign(second, { id });
  request.success();
  request.complete();
  expect(chosen(second)).toEqual([1]);
  // Nor is it lost with the next one.
  tap(second, 2);
  request.complete();
  expect(chosen(second)).toEqual([1]);
});

test("a choice that doesn't get through is taken back by all selectors, and can be made again", () => {
  const requests: any[] = [];
  model.slice = (event: SelectionEvent, callbacks: object) => requests.push({ event, ...callbacks });
  const end = (outcome?: "success") => {
    const request = requests.shift();
    request[outcome!]?.();
    request.complete();
  };
  const data = () => ({ elms: elements(3), ces: [elements(3)[0]!] });
  const first = make({ style: STYLE.LINK }, data());
  const second = make(first.node.defn, data());
  const shown = () => [chosen(first), chosen(second)];
  tap(first, 1);
  expect(shown()).toEqual([[1], [1]]);
  end();
  expect([shown(), requests.length]).toEqual([[[0], [0]], 0]);

  tap(first, 1);
  tap(first, 2);
  end("success");
  expect(chosen(first)).toEqual([2]);
  end();
  expect(chosen(first)).toEqual([1]);
});

test.each([STYLE.PULLDOWN, STYLE.SCROLLER, STYLE.LIST, STYLE.LINK])(
  "an answer brings a selector of style %i up to date, sends nothing and leaves the same content alone",
  (style) => {
    for (const multi of [false, true]) {
      const selector = make({ style, multi }, { elms: elements(4), ces: [elements(4)[1]!] });
      const { domNode } = selector.content;
      const update = (ces: SelectorElement[], elms = elements(4)) => {
        selector.update({ ...selector.node, data: { elms, ces } });
        selector.refresh();
        return chosen(selector);
      };
      expect([update([elements(4)[2]!]), selector.content.domNode === domNode]).toEqual([[2], true]);
      expect(update([elements(3)[1]!], elements(3))).toEqual([1]);
      selector.node.defn.set("cek", ["h2;a"]);
      expect([chosen(selector), slices]).toEqual([[2], []]);
    }
  },
);

test.each([STYLE.PULLDOWN, STYLE.SCROLLER, STYLE.LIST, STYLE.RADIO, STYLE.BUTTON, STYLE.LINK])(
  "names of elements read the same in style %i, and are no markup",
  (style) => {
    const named = [{ v: "h9;a", n: "Arts &amp; Crafts <img src=x>" }, ...elements(2)];
    for (const multi of [false, true]) {
      const { content, domNode } = make({ style, multi }, { elms: named, ces: [named[0]!] });
      content.togglePopup?.();
      expect(domNode.textContent).toContain("Arts & Crafts <img src=x>");
      expect(document.querySelector("img")).toBeNull();
    }
  },
);

test.each<[what: string, defn: UnitDefinition, sent: object | undefined, shown: string]>([
  ["counts as all", { nsb: 2 }, { eid: "u;" }, "(All)"],
  ["counts as all, of which nothing is left out", { nsb: 2, include: false }, { eid: "u;" }, "(All)"],
  ["brings back what was there at first", { nsb: 1 }, { unset: true }, "(All)"],
  ["brings back a default", { nsb: 1, sus: 2, suc: 2 }, { unset: true }, "E0, E1"],
  ["is a choice", {}, { eid: "" }, ""],
  ["is too little", { min: 1 }, undefined, "E2"],
])("a pulldown without ticks %s when people press OK, and says so", (_what, defn, sent, shown) => {
  zorvquib.alert = vi.fn();
  const data = { elms: [ALL, ...elements(3)], ces: [{ v: "h2;a", n: "E2" }] };
  const selector = make({ style: STYLE.PULLDOWN, multi: true, showall: true, ...defn }, data);
  const { content, node, domNode } = selector;
  content.getPopupList().select([]);
  content.submitSelections();
  const read = () => domNode.querySelector(".zorvquib-ui-Pulldown-text").textContent;
  const before = read();
  selector.update(node);
  expect([before, read(), slices.length, zorvquib.alert.mock.calls.length]).toEqual([
    ...[shown, shown],
    ...(sent ? [1, 0] : [0, 1]),
  ]);
  if (sent) expect(slices[0]).toMatchObject(sent);
});

test("limits keep a choice back, and contradictory ones don't count", () => {
  const selector = make({ ...list, min: 2, max: 2 }, { elms: elements(4), ces: [] });
  zorvquib.alert = vi.fn();
  for (const index of [0, 1]) tap(selector, index);
  expect(zorvquib.alert).not.toHaveBeenCalled();
  // One too many is taken back.
  tap(selector, 2);
  expect([chosen(selector), zorvquib.alert.mock.calls.length]).toEqual([[0, 1], 1]);
  expect(slices.map(({ eid }) => eid)).toEqual([joined("h0;a", "h1;a")]);
  const free = make({ ...list, min: 3, max: 1 }, { elms: elements(4), ces: [] });
  tap(free, 0);
  expect(slices).toHaveLength(2);
  // A condition has no elements to count.
  expect(make({ style: STYLE.ATTR_QUAL, min: 1 }, { dt: 14 }).canApply()).toBe(true);
});

test("a filter panel collects the choices, or tells the user at once which one can't be", () => {
  const panel = { isAuto: false, buffer: [] as object[], applyEnabled: true };
  const stack = {
    isAutoApply: () => panel.isAuto,
    bufferSlice: (event: object) => panel.buffer.push(event),
    set: (_name: string, value: boolean) => (panel.applyEnabled = value),
  };
  const portlet = { isInFilterPanel: () => true, getFilterPanel: () => stack, isHorizFP: () => false };
  const selector = make({ ...list, min: 1 }, { elms: elements(3), ces: [] }, portlet);
  tap(selector, 0);
  tap(selector, 0);
  expect([panel.buffer.length, panel.applyEnabled, slices]).toEqual([1, false, []]);
  panel.isAuto = true;
  zorvquib.alert = vi.fn();
  tap(selector, 1);
  tap(selector, 1);
  expect([slices.length, selector.err, zorvquib.alert.mock.calls.length]).toEqual([1, true, 1]);
});

test("what waits in a filter panel ends when none of its elements is there any more", () => {
  const ended: (string | undefined)[] = [];
  const stack = {
    ...{ isAutoApply: () => false, bufferSlice: (event: SelectionEvent) => stack._bufferedSlices.push(event) },
    _bufferedSlices: [] as SelectionEvent[],
    endWaiting(key?: string) {
      ended.push(key);
      stack._bufferedSlices = [];
    },
  };
  const portlet = { isInFilterPanel: () => true, getFilterPanel: () => stack, isHorizFP: () => false };
  const selector = make(list, { elms: elements(4), ces: [] }, portlet);
  tap(selector, 0);
  tap(selector, 1);
  const narrow = (from: number) =>
    selector.update({ ...selector.node, data: { elms: elements(4).slice(from), ces: [] } });
  narrow(1);
  expect([ended, chosen(selector)]).toEqual([[], [0]]);
  narrow(2);
  expect([ended, chosen(selector)]).toEqual([[selector.ckey], []]);
});

test.each([
  [STYLE.BUTTON, 1],
  [STYLE.BUTTON, 0],
  [STYLE.CHECKBOX, 0],
])("a finger reaches the last choice of a row in a narrow filter panel: style %i, widths %i", (style, iwm) => {
  const portlet = { isInFilterPanel: () => true, isHorizFP: () => false };
  const defn = { style, horiz: true, iwm, fmts: { width: "330px" } };
  document.body.style.cssText = "position:relative;width:150px";
  const { content } = make(defn, { elms: elements(9), ces: [] }, portlet);
  const [row, last] = [content.domNode, content._getItemNode(8)].map((node) => node.getBoundingClientRect());
  document.body.style.cssText = "";
  expect([row.width, last.right > row.right]).toEqual([150, true]);
  expect(content.scrollerConfig.offset?.x.end).toBeCloseTo(last.right - row.right, 0);
});

test("targets that follow a group-by stay with the selector, each once", () => {
  const selector = make({ ...list, cgb: "G" }, { elms: elements(2), ces: [] });
  expect(selector.tks).toBe(joined("W1", "grid"));
  model.raiseEvent({ name: "CGBMapChange", cgbMap: { G: "W1" } });
  expect(selector.tks).toBe("W1");
  selector.update(selector.node);
  expect(selector.tks).toBe(joined("W1", "grid"));
});

test("a panel selector follows the panels, and gives way to their dots", () => {
  // What the selector can know before there is a widget.
  const stack: any = new Model({ selKey: "h0;a" });
  model.getLayoutUnitDefn = () => stack;
  const panels = { ct: "3", style: STYLE.PULLDOWN };
  const selector = make(panels, { elms: elements(3), ces: [elements(3)[0]!] });
  for (const key of ["h1;a", "h2;a"]) stack.set("selKey", key);
  expect([chosen(selector), slices]).toEqual([[2], []]);
  selector.content.choose(1);
  expect(slices).toHaveLength(1);

  const definition: UnitDefinition = {};
  model.getLayoutUnitDefn = () => definition;
  const hidden = make({ ...panels, dk: 1 }, { elms: elements(3), ces: [] });
  expect([hidden.visible, definition.dk]).toEqual([false, true]);
});

test("a row of buttons shows the one of the panel that people swipe to, and stays where they tap one", () => {
  const stack: any = new Model({ selKey: "h0;a" });
  model.getLayoutUnitDefn = () => stack;
  const defn = { ct: "3", style: STYLE.BUTTON, horiz: true, fmts: { width: "150px" } };
  const selector = make(defn, { elms: elements(9), ces: [] });
  const { content } = selector;
  const open = (key: string) => {
    stack.set("selKey", key);
    return content.getScrollPos().x;
  };
  const { end } = content.scrollerConfig.offset.x;
  expect([end > 0, open("h8;a")]).toEqual([true, end]);
  tap(selector, 1);
  expect([open("h1;a"), open("h0;a")]).toEqual([end, 0]);
  // The answer to a swipe may come when people are in another layout.
  selector.unrender();
  stack.set("selKey", "h3;a");
  expect(chosen(selector)).toEqual([3]);
});

test("the element for all leaves the list of a range slider, and comes back when the slider goes", () => {
  const data: SelectorData = { elms: [ALL, ...elements(3)], ces: [ALL] };
  const slider = make({ style: STYLE.SCROLLER, multi: true, showall: true }, data);
  slider.update(slider.node);
  expect([slider.content.items.length, slider.content.getSummary()]).toEqual([3, "E0 - E2"]);
  slider.destroy();
  expect([data.elms![0], data.elms!.length, data.del]).toEqual([ALL, 4, undefined]);
});

test("a long list sends the few that are not chosen, together with the change of sign and when no command runs", async () => {
  vi.useFakeTimers();
  page.zorvApp.isQX = true;
  const added: any[] = [];
  const update = {
    actions: [] as object[],
    callback: {},
    extras: {},
  };
  const service = {
    newUpdateWithoutCmd: () => update,
    getSelectorShowAllAction: ({ showAll }: any) => ({ act: "showAll", showAll }),
  };
  Object.assign(model, {
    getDataService: () => service,
    sliceDeferred: (_update: object, { events }: SelectionEvent) => added.push(...Object.values(events!)),
  });
  const ces = elements(1001).slice(0, 599);
  const selector = make({ ...list, srct: 12 }, { elms: elements(1001), ces });
  const commands: any[] = [];
  selector.controller = { cmdMgr: { state: 2, execute: (command: object) => commands.push(command) } };
  tap(selector, 599);
  expect(added).toMatchObject([
    { changeInclude: true, include: false },
    { eid: expect.any(String), include: false },
  ]);
  expect([added[1].eid.split("\u001E").length, slices]).toEqual([401, []]);
  expect([update.actions, selector.wait, commands.length]).toEqual([[{ act: "showAll", showAll: false }], true, 0]);
  selector.controller.cmdMgr.state = 1;
  await vi.advanceTimersByTimeAsync(1000);
  const submit = vi.fn();
  commands[0].execute.call({ submit });
  submit.mock.calls[0]![1].complete();
  expect(selector.wait).toBe(false);
  // What the data says under the new sign is what was sent.
  selector.update(selector.node);
  expect([selector.include, chosen(selector).length]).toEqual([false, 401]);
});

test("elements of a dataset are fetched once; a failure is told and takes the cover away", () => {
  const requests: any[] = [];
  page.zorvApp.serverRequest = (params: object, callbacks: object) => requests.push({ params, ...callbacks });
  zorvquib.alert = vi.fn();
  const selector = make({ ...list, subTp: 2, srcid: "region" }, { elms: [], ces: [] });
  selector.update(selector.node);
  expect([requests.length, requests[0].params.attributeID, selector.wait]).toEqual([1, "region", true]);
  requests[0].failure({ message: "No connection" });
  requests[0].complete();
  expect([selector.wait, zorvquib.alert.mock.calls]).toEqual([false, [["No connection"]]]);

  selector.update(selector.node);
  // New data may come before the elements, and later without them.
  for (const isThere of [false, true]) {
    selector.update({ ...selector.node, data: { elms: [], ces: [] } });
    if (isThere) break;
    requests[1].success({ es: [{ v: "hAsia;old", n: "Asia" }] });
    requests[1].complete();
  }
  expect([requests.length, selector.content.items]).toMatchObject([2, [{ v: "hAsia;region", n: "Asia" }]]);
});

test("names that are links or pictures show as their texts where the attribute has a form for markup", () => {
  const textless = ["<img>", "<a><img></a>"];
  const names = [
    '<a href="x">R&amp;D &amp;lt;img></a>',
    '&lt;img src="x" alt="Acme">',
    "<b>Bold</b>",
    "Plain",
    undefined,
    ...textless,
  ];
  let elms: SelectorElement[] = [];
  const shown = (bftp: number) => {
    model.datasets = { D: { att: [{ did: "team", fs: [{ fid: "F", obf: true, bftp }] }] } };
    elms = names.map((n, v) => ({ v: `${v}`, n }));
    const { content } = make({ style: STYLE.LIST, srcid: "team" }, { elms, ces: [] });
    return [...content.domNode.querySelectorAll(".item")].map(({ textContent }) => textContent);
  };
  expect(shown(7)).toEqual(["R&D <img>", "Acme", "<b>Bold</b>", "Plain", "\u00A0", ...textless]);
  // Whoever reads names takes them for encoded: a text mustn't become markup again.
  expect(elms[0]!.n).toBe("R&amp;D &lt;img&gt;");
  expect(shown(3)[1]).toBe('<img src="x" alt="Acme">');
});

test.each<[what: string, defn: UnitDefinition, data: SelectorData, shown: number[]]>([
  ["what it began with", {}, { unset: true, ces: [ALL] }, [0, 1, 2]],
  ["all, which it began with before people chose", {}, { ces: elements(1) }, [0, 1, 2]],
  ["none, where it begins so", { sus: 1 }, { ces: elements(1) }, []],
])("a selector that is cleared shows %s", (_what, defn, data, shown) => {
  const selector = make({ ...list, showall: true, ...defn }, { elms: [ALL, ...elements(2)], ...data });
  selector.clearSelector();
  selector.update(selector.node);
  expect(chosen(selector)).toEqual(shown);
});

test("a cleared selector tells what is unset, and shows it", () => {
  const data = { elms: [ALL, ...elements(2)], ces: [elements(2)[0]!] };
  const selector = make({ ...list, showall: true }, data);
  selector.clearSelector(true);
  expect([slices[0], chosen(selector)]).toMatchObject([{ eid: "u;", forceApply: true, ckey: "C" }, [0, 1, 2]]);
  const typed = make({ style: STYLE.TEXT_BOX, multi: true }, { vs: [{ v: "a" }] });
  typed.clearSelector();
  // The data that the page holds says the same.
  typed.update(typed.node);
  expect([typed.content.items, slices.length]).toEqual([[], 2]);
});

test("a search box without a list of elements asks the server, and shows what is chosen", () => {
  const box = { style: STYLE.SEARCH_BOX, srcid: "region", multi: true };
  const found = (data: SelectorData) => {
    const { content } = make(box, { ...data, ces: elements(1) });
    return [content.items.length, content.getSuggestion("E2")];
  };
  page.zorvApp.serverRequest = vi.fn();
  expect([found({ elms: elements(3) }), found({})]).toEqual([
    [1, [elements(3)[2]]],
    [1, -1],
  ]);
  expect(page.zorvApp.serverRequest).toHaveBeenCalledTimes(1);
});

test("a condition without values takes back those that the server holds", () => {
  page.zorvApp.isMobile = true;
  const selector = make({ style: STYLE.METRIC_QUAL, srct: 4 }, { qt: 0, f: 10, ft: 1, cs: [{ v: "5", dtp: 5 }] });
  selector.content.pickOperator(10);
  expect(slices).toMatchObject([{ f: 54, ft: 1, cs: "" }]);
});

test("a condition on an attribute is made on the form that is meant for it", () => {
  const fs = [
    { fid: "a", bftp: 3 },
    { fid: "b", idf: true, bftp: 3 },
    { fid: "c", iidx: true, bftp: 8 },
    { fid: "d", idf: true, bftp: 3 },
  ];
  model.datasets = { D: { att: [{ did: "day", fs }] } };
  const qualification = { style: STYLE.ATTR_QUAL, srcid: "day", srct: 12 };
  const selector: AttrQualDocSelector = make(qualification, { min: 45292, max: 45657 });
  const { fromInput, toInput } = selector.content;
  expect([fromInput.value, toInput.value, selector.isSelectAll()]).toEqual(["1/1/2024", "12/31/2024", true]);
  toInput.set("value", "");
  fromInput.set("value", "1/2/2024");
  expect(slices.at(-1)).toMatchObject({ fid: "c", f: 10, cs: "1/2/2024", dtp: 14, unset: false });
  expect(selector.isSelectAll()).toBe(false);
  // The data has the condition, and its one constant stays where it was.
  selector.update(selector.node);
  expect([fromInput.value, toInput.value]).toEqual(["1/2/2024", "12/31/2024"]);
  fromInput.set("value", "");
  toInput.set("value", "");
  expect(slices.at(-1)).toMatchObject({ unset: true });
  expect(slices.at(-1)!.fid).toBeUndefined();
});

test("a range of moments keeps its hours on the days on which clocks change", async () => {
  const setZone = (timezoneId: string) => (cdp() as any).send("Emulation.setTimezoneOverride", { timezoneId });
  await setZone("Europe/Berlin");
  try {
    const [spring, autumn] = [46110, 46320];
    const range = { dt: 16, min: spring + 12 / 24, max: autumn + 23.5 / 24 };
    const { fromInput, toInput } = make({ style: STYLE.ATTR_QUAL, srcid: "moment", srct: 12 }, range).content;
    expect(new Date(2026, 9, 25, 12).getTimezoneOffset()).toBe(-60);
    expect([fromInput.value, toInput.value]).toEqual(["3/29/2026 12:00:00 PM", "10/25/2026 11:30:00 PM"]);
  } finally {
    await setZone("");
  }
});

test("a selector for an action has the class that submits edits, in any style", () => {
  const factory = new DocSelectorViewFactory();
  const node: any = { defn: { ct: "4", style: STYLE.BUTTON }, data: {} };
  const Selector = factory.getDocSelectorClass(model, node);
  expect([Selector.prototype.scriptClass, Selector.prototype instanceof ListDocSelector]).toEqual([
    "zorvquib.DocActionXSelector",
    true,
  ]);
  const selector = make({ ct: "4", style: STYLE.BUTTON, aa: 4 }, {});
  selector.executeAction = vi.fn();
  tap(selector, 0);
  tap(selector, 0);
  expect([selector.executeAction.mock.calls.length, slices]).toEqual([2, []]);
});
