/** Selectors and builders as others know them: hosts that bring a menu, and class files that bring a selector of their own. */
import "../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { Model } from "../core/Model";
import { Obj } from "../core/Obj";
import { zorvquib } from "../core/root";
import "../documents/MobileDocBuilder";
import { page } from "../host/page";
import {
  type SelectionEvent,
  SELECTOR_STYLES as STYLE,
  EnumRWUnitType as T,
  type UnitDefinition,
} from "../models/document";
import type { SelectorData } from "./choice";
import "./DocSelectorViewFactory";

const elms = ["North", "South", "West"].map((n) => ({ v: `h${n};region`, n }));
const ALL = { v: "u;", n: "(All)" };

let slices: SelectionEvent[];
let model: any;
beforeEach(() => {
  document.body.innerHTML = "";
  vi.stubGlobal("zorvConfig", { onMobileDevice: true });
  page.zorvApp = { isTouchApp: () => true };
  slices = [];
  const metrics = [
    { did: "top", f: "RankDescending", dt: 8 },
    { did: "cost", dt: 6 },
  ];
  model = new Obj({
    slice: (event: SelectionEvent) => void slices.push(event),
    getZoomFactor: () => 2,
    getDatasetUnits: ([kind]: string[], filter: (unit: object) => boolean) =>
      kind === "mx" ? metrics.filter(filter) : [],
  });
});

function make(defn: UnitDefinition, data: SelectorData = { elms, ces: [] }, parent?: object): any {
  const definition = defn.set ? defn : new Model({ ckey: "C", tks: "W1", ct: 2, fmts: {}, ...defn });
  const node: any = { k: "S", id: `S${Math.random()}`, defn: definition, data: { ...data } };
  const selector = new zorvquib.android.DocSelectorViewFactory().newDocSelector(model, node);
  selector.defn = definition;
  if (parent) selector.parent = parent;
  selector.update(node);
  selector.placeholder = document.body.appendChild(document.createElement("i"));
  selector.render();
  return selector;
}
const inFilterPanel = { isInFilterPanel: () => true };

const QUERIES = [
  ...["supportsInclude", "isSelectionExcluded", "isSolrSelector", "isMetricSelector", "isRankMetricSelector"],
  ...["isNumericMetricSelector", "isAttributeSelector", "isDerivedAttributeSelector", "isRecursiveAttributeSelector"],
  ...["isAttrQualSelector", "isAttrElemListSelector", "allowsOrientationChange", "isSearchBox"],
  ...["allowsTogglingMultiSelect", "allowsSameSizeItems", "supportsSetTarget", "supportSelectionColor"],
];

test.each<[what: string, defn: UnitDefinition, yes: string[]]>([
  [
    "a list of elements",
    { srct: 12, style: STYLE.LINK },
    [
      ...["supportsInclude", "isAttributeSelector", "isAttrElemListSelector", "allowsOrientationChange"],
      ...["allowsTogglingMultiSelect", "allowsSameSizeItems", "supportsSetTarget", "supportSelectionColor"],
    ],
  ],
  [
    "a tree that leaves out what is chosen",
    { srct: "12", srcst: "3076", style: STYLE.SEARCH_BOX, include: false },
    [
      ...["supportsInclude", "isSelectionExcluded", "isAttributeSelector", "isRecursiveAttributeSelector"],
      ...["isAttrElemListSelector", "isSearchBox", "allowsTogglingMultiSelect", "supportsSetTarget"],
    ],
  ],
  [
    "a range of dates from a cube",
    { srct: 12, srcst: 3077, srcid: "solr", style: STYLE.ATTR_QUAL },
    ["isSolrSelector", "isAttributeSelector", "isDerivedAttributeSelector", "isAttrQualSelector"],
  ],
  [
    "a metric's slider",
    { srct: 4, srcid: "cost", style: STYLE.METRIC_SLIDER },
    ["supportsInclude", "isMetricSelector", "isNumericMetricSelector"],
  ],
  ["a rank", { srct: 4, srcid: "top", style: STYLE.METRIC_QUAL }, ["isMetricSelector", "isRankMetricSelector"]],
  [
    "a custom group",
    { srct: 1, srcst: 257, style: STYLE.RADIO },
    ["allowsOrientationChange", "allowsSameSizeItems", "supportsSetTarget"],
  ],
  [
    "a visualization",
    { srct: 12, style: STYLE.VISUALIZATION },
    ["isAttributeSelector", "isAttrElemListSelector", "allowsOrientationChange", "supportsSetTarget"],
  ],
])("%s tells a menu what it can do", (_what, defn, yes) => {
  if (defn["srcid"] === "solr") model.isFromSolrCube = (id: string) => id === "solr";
  const selector = make(defn);
  expect(QUERIES.filter((query) => selector[query]())).toEqual(yes);
});

test("a selector names the styles that it may switch to", () => {
  const stylesOf = (defn: UnitDefinition, parent?: object) =>
    make(defn, undefined, parent)
      .getSelectorStyleList()
      .map(({ n, v }: { n: string; v: number }) => `${v} ${n}`)
      .join();
  const fs = [{ fid: "ID", idf: true, bftp: 8 }];
  model.datasets = {
    D: {
      att: [
        { did: "day", fs },
        { did: "group", de: true, fs },
      ],
    },
  };
  const free = "6 Link Bar,5 Button Bar,3 Radio Buttons,0 Drop-down,2 List Box";
  expect(stylesOf({ srct: 12, srcid: "day" })).toBe(`4 Check Boxes,1 Slider,9 Search Box,${free},11 Calendar`);
  expect(stylesOf({ srct: 1 })).toBe(`4 Check Boxes,1 Slider,${free}`);
  expect(stylesOf({ srct: 12, srcid: "group" }, inFilterPanel)).toBe(
    "4 Check Boxes,1 Slider,9 Search Box,3 Radio Buttons,0 Drop-down",
  );
  expect(stylesOf({ srct: 12, srcst: 3076 })).toBe("4 Check Boxes,9 Search Box");
  expect(stylesOf({ srct: 4 })).toBe("7 Slider,8 Qualification");
  expect(stylesOf({ srct: 8 })).toBe("");
  expect(make({ srct: 12, srcst: 3076, style: STYLE.CHECKBOX }, undefined, inFilterPanel).supportsInclude()).toBe(
    false,
  );
});

test("a menu chooses all elements with one request, again after people have changed that, and none", () => {
  page.zorvApp.showSelectAllMenuOptionForSelector = 1;
  const selector = make({ style: STYLE.CHECKBOX, multi: true }, { elms: [ALL, ...elms], ces: [ALL] });
  const chosen = () => Object.keys(selector.content.selectedIndices).join("");
  const choose = (isOn: boolean) => {
    selector.set("selectAll", isOn);
    return [chosen(), slices.length];
  };
  expect([selector.spm, choose(true)]).toEqual([true, ["123", 1]]);
  selector.content.toggleSelect(2);
  expect([choose(true), choose(false)]).toEqual([
    ["123", 3],
    ["", 4],
  ]);
});

test("where the app says so, a pulldown is as high as the layout's zoom makes it, with one arrow, also after a choice", () => {
  const boxOf = (selector: any) => selector.contentNode.firstElementChild.firstElementChild;
  const height = boxOf(make({})).offsetHeight;
  page.zorvApp.isSollern = true;
  const selector = make({});
  for (const index of [1, 2]) {
    selector.content.choose(index);
    const box = boxOf(selector);
    expect([box.offsetHeight, box.querySelectorAll(".zorvquib-ui-Pulldown-arrow").length]).toEqual([2 * height, 1]);
  }
});

test("a host moves the handles of a slider, opens the box for a value, and reads a range of dates", () => {
  const slider = make({ style: STYLE.SCROLLER, multi: true });
  slider.content.slideHosted(null, 1, 3);
  const single = make({ style: STYLE.SCROLLER });
  single.content.slideHosted(2);
  expect(slices.map(({ eid }) => eid)).toEqual(["hSouth;region\u001EhWest;region", "hWest;region"]);

  const { content } = make({ style: STYLE.METRIC_SLIDER, srct: 4 }, { min: 0, max: 9, cnt: 3, qt: 0 });
  content.openEditValue({ isfrt: false });
  expect(content.editValueRef.box.value).toBe("9");

  const days = { dt: 14, f: 17, cs: [{ v: "1/1/2024" }, { v: "2/1/2024" }] };
  const textOf = (data: object, defn = {}) =>
    make({ style: STYLE.ATTR_QUAL, srct: 12, ...defn }, { ...days, ...data }).content.getSummaryText();
  expect([textOf({}), textOf({}, { include: false }), textOf({ f: 10 }), textOf({ cs: [{ v: "" }] })]).toEqual([
    "Between 1/1/2024 and 2/1/2024",
    "Not Between 1/1/2024 and 2/1/2024",
    "",
    "",
  ]);
});

// What class files bring

/** A control that paints what it is given when it renders. */
const newDial = () =>
  zorvquib.declare(zorvquib.Widget, null, {
    scriptClass: "zorvquib.acme.Dial",
    markupString: `<div id="{@id}" class="dial">{@label}</div>`,
    preBuildRendering(this: any) {
      this.label = this.items
        .map(({ n }: any, index: number) => (this.selectedIndices[index] ? `[${n}]` : n))
        .join(" ");
      return this._super();
    },
    select(this: any, indices: number[]) {
      this.told = indices;
    },
    turn(this: any, index: number) {
      this.selectedIndex = index;
      this.selectedIndices = { [index]: true };
      this.onchange();
    },
  });

function bring(Base: any, members: object): void {
  zorvquib["acme"] = { Dial: newDial(), DialSelector: zorvquib["declare"](Base, null, members) };
  zorvquib["DocSelectorViewFactory"].CLASS_MAP[STYLE.RADIO] = "acme.DialSelector";
}

test("a class file's control has its name alone: it is filled, sends its choices, and hears of those of others", () => {
  const given: unknown[] = [];
  bring(zorvquib["ListDocSelector"], {
    getWidgetClass(this: any, selector: unknown, style: number, isHoriz: boolean) {
      given.push(selector === this, style, isHoriz);
      return "acme.Dial";
    },
    getWidgetConfig(this: any, selector: unknown, style: number, defn: unknown, elements: unknown) {
      given.push(selector === this, style, defn === this.node.defn, elements === this.node.data.elms);
      return this._super(selector, style, defn, elements);
    },
    newSelectorWidget(this: any, selector: unknown) {
      return Object.assign(this._super(selector), { unit: "km" });
    },
  });
  const first = make({ style: STYLE.RADIO, horiz: true }, { elms, ces: [elms[0]!] });
  expect(given).toEqual([true, STYLE.RADIO, true, true, true, STYLE.RADIO, true]);
  expect([first.content.unit, first.domNode.textContent]).toEqual(["km", "[North] South West"]);

  const second = make(first.node.defn);
  first.content.turn(1);
  expect(slices).toMatchObject([{ eid: "hSouth;region", ctlKey: "C" }]);
  expect(second.content.told).toEqual([1]);
  // As after a request that has failed: what the data says by then.
  first.node.defn.set("cek", undefined);
  expect(first.domNode.textContent).toBe("North [South] West");
  second.update({ ...second.node, data: { elms: elms.slice(1), ces: [elms[2]!] } });
  second.refresh();
  expect(second.domNode.textContent).toBe("South [West]");
});

test("a class file builds the event and tells other selectors in a way of its own", () => {
  const ear: any = new Obj({ heard: [] });
  bring(zorvquib["DocSelector"], {
    getWidgetConfig(this: any, ...step: unknown[]) {
      const { elms: items } = this.node.data;
      return { ...this._super(...step), scriptClass: "acme.Dial", items, selectedIndices: this.selIdx };
    },
    _buildEvent(this: any, event: SelectionEvent, { items, selectedIndex }: any) {
      event.eid = items[selectedIndex].v;
      this.node.defn.set("cek", { at: selectedIndex });
    },
    getCekEvtListener: () => ({
      cekContextId: ear.id,
      cekEvtListener(this: any, { value }: any) {
        this.heard.push(value.at);
      },
    }),
  });
  const selector = make({ style: STYLE.RADIO });
  selector.content.turn(2);
  expect([slices.map(({ eid }) => eid), ear.heard]).toEqual([["hWest;region"], [2]]);
  // The device is turned: the layout is built anew from the same data.
  expect(make(selector.node.defn, selector.node.data).domNode.textContent).toBe("North South [West]");
});

test("a host builds documents with what has a name, and adds to the panel stacks", () => {
  const Builder = zorvquib["declare"](zorvquib["DocBuilder"], [zorvquib["rw"]._IsCorvantDocBuilder], {
    createSelectorFactory: () => new zorvquib["DocSelectorViewFactory"](),
    newPanelStack(this: any, ...step: unknown[]) {
      return Object.assign(this._super(...step), { isMarked: true });
    },
  });
  const nodeOf = (k: string, defn: object) => ({
    k,
    id: k,
    defn: new Model({ fmts: {}, ttl: k, ...defn }),
    data: { elms },
  });
  const nodes = [nodeOf("Halls", { t: T.PANELSTACK }), nodeOf("Region", { t: T.SELECTOR, style: STYLE.LINK })];
  const built = new Builder({}).build(nodes, model);
  expect(built.map(({ title, content }: any) => [title, content.scriptClass, !!content.isMarked])).toEqual([
    ["Halls", "zorvquib.DocPanelStack", true],
    ["Region", "zorvquib.ListDocSelector", false],
  ]);
});
