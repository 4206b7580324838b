import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { type Props, scriptClass } from "../../core/classes";
import { Model } from "../../core/Model";
import { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { Container } from "../../widgets/Container";
import { _Formattable } from "../../widgets/mixins/_Formattable";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _ContainsDocObjects } from "../_ContainsDocObjects";
import { DocGridGraph } from "../graphs/DocGridGraph";
import { _HasToolbar } from "./_HasToolbar";
import { _MakesPortlets } from "./_MakesPortlets";
import { DocPanel } from "./DocPanel";
import { DocPanelStack } from "./DocPanelStack";
import type { DocPortlet } from "./DocPortlet";
import type { DocResizablePortlet } from "./DocResizablePortlet";
import { MobileDocPanel } from "./MobileDocPanel";
import { MobileDocPanelStack } from "./MobileDocPanelStack";
import "./FilterPanelMenu";
import { PanelUnit, showStack } from "./stack.fixture";

@scriptClass("test.Builder")
class Builder extends _MakesPortlets(
  class extends Obj {
    createPortlet(_type: number, _node: any, widget: any): any {
      return widget;
    }
  },
) {}

/** Stands for a subsection. */
@scriptClass("test.Section")
class Section extends _HasPopup(_ContainsDocObjects(_Formattable(Container))) {
  override markupString = `<div id="{@id}" style="position:relative;width:500px;height:400px"></div>`;
  override markupSlots = {
    containerNode(this: Container) {
      return this.domNode;
    },
  };
  override getFormats() {
    return { width: "500px", height: "400px" };
  }
  openPopupMenu(name: string, config: object) {
    this.openPopup(name, config);
  }
}

const sent: any[] = [];
const model: any = {
  getZoomProps: () => ({ dpi: 100, zf: 1 }),
  getZoomFactor: () => 1,
  getLayoutUnitDefn: () => ({ ttl: "Panel" }),
  updateUnitFormat: (unit: any, _type: number, format: object, callbacks: any, extras: any) =>
    sent.push({ unit, format, callbacks, extras }),
};
const ttl = { height: "24px", "background-color": "#000000" };
const fmts = () => ({ left: "10px", top: "20px", width: "300px", height: "200px", "z-index": "2", ttl });

function build(type: number, defn: Props, data: Props = {}, more: Props = {}, config?: Props): any {
  const node = { k: "U", id: "", defn: { t: type, ttl: "Sales", fmts: fmts(), ...defn }, data };
  const unit = new PanelUnit({ k: "U", defn: node.defn, node, model, ...more });
  return new Builder().createPortlet(type, node as any, unit, config);
}
function show(portlet: any): any {
  const section: any = new Section({ placeholder: document.body.appendChild(document.createElement("i")) });
  section.render();
  section.addChildren([portlet]);
  return portlet;
}
const iconsOf = (bar: any) =>
  (bar?.children ?? []).filter(({ visible }: any) => visible).map(({ cssClass }: any) => cssClass.split(" ").at(-1));

beforeEach(() => {
  page.zorvApp = { isTouchApp: () => false, isTablet: () => true } as any;
  sent.length = 0;
});

test("the frame takes the unit's place and size, the title bar a part of the height", () => {
  const portlet = show(build(106, {}));
  const { portletContainerNode: frame, content, titleNode } = portlet;
  expect([frame.offsetLeft, frame.offsetTop, frame.offsetWidth, frame.offsetHeight]).toEqual([10, 20, 300, 200]);
  expect([content.getFormats().height, titleNode.offsetHeight, titleNode.textContent]).toEqual(["176px", 24, "Sales"]);
  expect([titleNode.className, content.getFormats().left]).toEqual([
    "zorvquib-portlet-titlebar light quib-theme-dark",
    undefined,
  ]);
  // The next widget of the unit has the same definition.
  const again = show(build(106, portlet.defn));
  expect([again.portletContainerNode.offsetHeight, again.content.getFormats().height]).toEqual([200, "176px"]);
  // A title without a height takes what its letters need.
  const natural = show(build(106, { fmts: { ...fmts(), ttl: {} } }));
  expect(natural.titleNode.offsetHeight).toBeGreaterThan(10);
  expect(natural.content.getFormats().height).toBe(`${200 - natural.titleNode.offsetHeight}px`);
});

test.each<[string, number, Props, Props, string[], string[]]>([
  ["a shape can be minimized and restored", 101, { ds: 2 }, {}, [], ["mn", "rs"]],
  ["a graph without export has no buttons", 522, { eo: 0 }, {}, [], []],
  ["a selector stands for itself", 111, {}, {}, [], []],
  ["a filter opens and closes", 111, { iifp: true, ds: 1 }, {}, ["ex"], []],
  ["a grid-graph switches", 527, { qsm: 1, ttl: undefined }, {}, ["tbGraph"], []],
  ["panels go on and back", 8, {}, { sw: true }, ["tbPrev"], ["tbNext"]],
  ["an information window closes", 8, { ifw: true }, {}, [""], ["zorvquib-DocInfoWindow-close"]],
  ["a filter panel has a menu", 8, { ifp: true }, {}, ["ifp"], ["tbDown"]],
])("%s", (_, type, defn, marks, left, right) => {
  const node: any = { k: "U", defn: { t: type, ttl: "", fmts: fmts(), ...defn }, data: {}, ...marks };
  const unit = new PanelUnit({ k: "U", defn: node.defn, node, model });
  const portlet: DocPortlet = new Builder().createPortlet(type, node, unit);
  expect([iconsOf(portlet.leftToolbar), iconsOf(portlet.rightToolbar)]).toEqual([left, right]);
});

test("on a phone an information window shows the title itself", () => {
  const defn = { ifw: true };
  expect(build(8, defn, { selKey: "p" }, { titleSrc: 0 }).title).toBe("Panel");
  page.zorvApp.isTablet = () => false;
  const unit = build(8, defn, { selKey: "p" }, { titleSrc: 0 });
  expect([unit.title, unit.scriptClass]).toEqual(["Panel", "test.PanelUnit"]);
  // At a map's marker it is small.
  const small = build(8, defn, { selKey: "p" }, { titleSrc: 0 }, { isAtMarker: true });
  expect([small.title, small.scriptClass]).toEqual(["Panel", "zorvquib.DocPortlet"]);
});

test("a selector's title tells how many elements are chosen", () => {
  const elms = Array.from({ length: 10 }, (_, n) => ({ v: `${n}` }));
  const countOf = (defn: Props, count = 3) =>
    build(111, { sec: true, ...defn }, { elms, ces: elms.slice(0, count) }).count;
  expect([countOf({ multi: true, include: true }), countOf({ multi: true, include: false }), countOf({})]).toEqual([
    "[3 of 10]",
    "[7 of 10]",
    "10",
  ]);
  // There is a place for those that are chosen later.
  expect(countOf({ multi: true }, 0)).toBe("");
});

const placeOf = ({ portletContainerNode: frame, content }: any) => [
  frame.offsetLeft,
  frame.offsetTop,
  frame.offsetWidth,
  frame.offsetHeight,
  content.domNode.style.height,
];

test.each([
  ["a shape", {}],
  // Its own model is the grid data.
  ["a visualization", { model: {}, getDocModel: () => model }],
])("%s fills its section and comes back when the server agrees", (_, more) => {
  const portlet: DocResizablePortlet = show(build(101, {}, {}, more));
  const before = placeOf(portlet);
  portlet.onmaximize();
  expect(placeOf(portlet)).toEqual(before);
  expect(sent[0]).toMatchObject({
    format: {
      FormattingView: { WindowState: 2 },
      FormattingSize: { OldHeight: "2", OldWidth: "3", Height: "4", Width: "5" },
    },
    extras: { params: { suppressData: true } },
  });
  sent.shift().callbacks.success({});
  expect([placeOf(portlet), iconsOf(portlet.rightToolbar)]).toEqual([
    [0, 0, 500, 400, "376px"],
    ["mn", "rs"],
  ]);
  portlet.onminimize();
  sent.shift().callbacks.success({});
  expect(placeOf(portlet)).toEqual([10, 20, 300, 24, "0px"]);
  portlet.onrestore();
  sent.shift().callbacks.success({});
  expect(placeOf(portlet)).toEqual([10, 20, 300, 200, "176px"]);
});

test("what a frame covers can't be reached while people are in it, and what stands beside it can", () => {
  const portlet: DocResizablePortlet = show(build(101, {}));
  const places = ["left:20px;top:250px", "left:20px;top:500px"];
  const [covered, beside] = places.map((place) => {
    const domNode = document.createElement("div");
    domNode.style.cssText = `position:absolute;width:100px;height:40px;${place}`;
    portlet.domNode!.after(domNode);
    portlet.parent.children.push({ domNode });
    return domNode;
  });
  const field = document.createElement("input");
  portlet.contentNode!.append(field);
  const readInert = () => [covered, beside].map((node) => node!.inert);
  field.focus();
  const before = readInert();
  portlet.onmaximize();
  sent.shift().callbacks.success({});
  const within = readInert();
  field.blur();
  const after = readInert();
  field.focus();
  portlet.onrestore();
  sent.shift().callbacks.success({});
  const restored = readInert();
  portlet.onmaximize();
  sent.shift().callbacks.success({});
  portlet.destroy();
  expect([before, within, after, restored, readInert()]).toEqual([
    [false, false],
    [true, false],
    [false, false],
    [false, false],
    [false, false],
  ]);
});

test("on a page that is lower than its section a unit shows as a whole, and the server hears of the section", () => {
  page.zorvApp.getContentDimensions = () => ({ h: 300, w: 500 });
  const portlet: DocResizablePortlet = show(build(101, {}));
  portlet.onmaximize();
  const { Height } = sent[0].format.FormattingSize;
  sent.shift().callbacks.success({});
  expect([Height, placeOf(portlet)]).toEqual(["4", [0, 0, 500, 300, "276px"]]);
  // So it does in a layout that comes anew.
  const whole = { ...fmts(), left: "0px", top: "0px", width: "500px", height: "400px" };
  const { height, p_fmts } = build(101, { ds: 2, fmts: whole }).defn.fmts;
  expect([height, p_fmts.height]).toEqual(["276px", "300px"]);
});

test("nothing lies over a title that stands alone, whatever its unit draws there", () => {
  const portlet: DocResizablePortlet = show(build(101, { ds: 1 }, {}, { cssText: "top:-24px;height:48px" }));
  const { x, y } = portlet.titleNode!.getBoundingClientRect();
  const isFree = () => portlet.titleNode!.contains(document.elementFromPoint(x + 9, y + 9));
  expect(isFree()).toBe(true);
  portlet.onrestore();
  sent.shift().callbacks.success({});
  expect(isFree()).toBe(false);
  portlet.onminimize();
  sent.shift().callbacks.success({});
  portlet.content.refresh();
  expect(isFree()).toBe(true);
});

test("a closed frame that has no height of its own opens to that of its unit", () => {
  const closed = { ...fmts(), height: "24px" };
  const portlet = show(build(101, { ds: 1, fmts: closed }, {}, { cssText: "height:50px" }));
  portlet.onrestore();
  sent.shift().callbacks.success({});
  expect([portlet.portletContainerNode.offsetHeight, portlet.shadowNode.style.height]).toEqual([74, "74px"]);
});

test("what was drawn in a closed frame is drawn anew when that opens, and all else stays as it was", () => {
  const portlet: DocResizablePortlet = show(build(101, {}, {}, { cssText: "height:50px" }));
  const { content } = portlet;
  const heights: number[] = [];
  content.afterRender = () => heights.push(content.domNode.offsetHeight);
  const closeAndOpen = (meanwhile?: () => void) => {
    for (const press of ["onminimize", "onrestore"] as const) {
      portlet[press]();
      sent.shift().callbacks.success({});
      if (press === "onminimize") meanwhile?.();
    }
  };
  closeAndOpen();
  expect(heights).toEqual([]);
  closeAndOpen(() => content.refresh());
  expect(heights).toEqual([0, 50]);
  closeAndOpen();
  expect(heights).toEqual([0, 50]);
});

test("a refused change leaves no trace in what is rendered next", () => {
  const portlet: DocResizablePortlet = show(build(101, {}));
  const before = JSON.stringify(portlet.defn.fmts);
  portlet.onmaximize();
  sent[0].callbacks.failure({});
  expect([JSON.stringify(portlet.defn.fmts), portlet.getState()]).toEqual([before, 0]);
});

test("definitions that tell their state show it once", () => {
  const defn = new Model({ t: 521, ttl: "Grid", fmts: fmts(), audibles: { "*": false, ds: true } });
  const node: any = { k: "U", defn, data: {} };
  const unit: any = new PanelUnit({ k: "U", defn, node, model, resize: vi.fn() });
  const portlet = show(new Builder().createPortlet(521, node, unit));
  portlet.onmaximize();
  sent[0].callbacks.success({});
  expect(unit.resize).toHaveBeenCalledOnce();
});

test("a button of a unit's own bar goes to its next state when its work is done", () => {
  @scriptClass("test.Barred")
  class Barred extends _HasToolbar(PanelUnit) {
    isDone = false;
    override toolbarCfg = { zoom: { css: ["in", "out"], callback: "zoom" } };
    override getToolbarCfg() {
      return this.toolbarCfg;
    }
    zoom() {
      return this.isDone;
    }
  }
  const unit = show(new Barred());
  const text: HTMLElement = unit.domNode.querySelector("[ix=zoom]");
  const states = [false, true, true].map((isDone) => {
    unit.isDone = isDone;
    text.click();
    return text.parentElement!.classList.item(3);
  });
  expect(states).toEqual(["in", "out", "in"]);
  expect(show(new Barred({ defn: { ttl: "" } })).domNode.querySelector("[ix]")).toBeNull();
});

test("a frame without a size follows its unit from the grid to the graph and back", () => {
  const defn: Props = { t: 527, qsm: 1, ttl: "Both", fmts: { left: "10px", top: "20px", ttl } };
  const node = { k: "U", id: "", defn, data: {} };
  const service = { setGridDisplayMode() {} };
  const unit = new DocGridGraph({ k: "U", defn, node, model: { ...model, getDataService: () => service } });
  const sizes = ["width:120px;height:50px", "width:200px;height:30px"];
  unit.addChildren(sizes.map((cssText) => new PanelUnit({ cssText, defn: {}, node: {} })));
  const { portletContainerNode: frame } = show(new Builder().createPortlet(527, node as any, unit));
  const switchTo = (value: number) => {
    defn["qsm"] = value;
    unit.showOther({ value });
    return [frame.clientWidth, frame.clientHeight];
  };
  expect([switchTo(1), switchTo(2), switchTo(1)]).toEqual([
    [120, 74],
    [200, 54],
    [120, 74],
  ]);
});

test.each([
  ["beside it ends with its part", undefined, 700, 490],
  ["in its place is as wide as what shows", 1, 120, 120],
])("when its frame is restored, a grid without a width and with a graph %s", (_, qsm, own, width) => {
  const defn: Props = { t: 527, qsm, gp: 0, ga: 50, ttl: "Both", fmts: { ...fmts(), width: undefined } };
  const node = { k: "U", id: "", defn, data: {} };
  const unit = new DocGridGraph({ k: "U", defn, node, model });
  const drawn: number[] = [];
  const newPart = () => {
    const part: any = new PanelUnit({ cssText: `width:${own}px;height:50px`, defn: { fmts: {} }, node: {} });
    const resize = () => drawn.push(Number.parseInt(part.getFormats().width, 10));
    return Object.assign(part, { resize, resizeForDisplayState: resize });
  };
  unit.addChildren([newPart(), newPart()]);
  const portlet = show(new Builder().createPortlet(527, node as any, unit));
  const run = (what: string) => {
    portlet[what]();
    sent.shift().callbacks.success({});
    return [...drawn.splice(0), portlet.portletContainerNode.offsetWidth];
  };
  run("onminimize");
  expect(run("onrestore")).toEqual([width, width, width]);
  expect(run("onmaximize")).toEqual([500, 500, 500]);
  expect(run("onrestore")).toEqual([width, width, width]);
});

// Filter panels

const filters = { p: ["f1", "f2", "f3"] };
/** A filter panel whose filters are 40, 60 and 20 pixels high with their titles. */
function showFilters(Stack: any = DocPanelStack, Panel: any = DocPanel, border?: string) {
  const builder = new Builder();
  const shown = showStack<any>(Stack, Panel, filters, { ifp: true, ttl: "Filters" }, (stack, node) => {
    const { build: buildUnits } = stack.builder;
    stack.builder.build = (nodes: any[]) =>
      buildUnits(nodes).map((unit: any, index: number) => {
        if (!(unit instanceof PanelUnit)) return unit;
        Object.assign(unit.defn, { ttl: unit.k, fmts: { ttl: { height: "15px" }, border } });
        Object.assign(unit, {
          ckey: `c${unit.k}`,
          tks: `t${unit.k}`,
          type: 1,
          emptyData: () => Object.assign(unit.node.data, { unset: true }),
          cssText: `height:${[25, 45, 5][index]}px`,
        });
        return builder.createPortlet(111, unit.node, unit);
      });
    const section: any = new Section();
    section.addChildren([builder.createPortlet(8, node, stack)]);
    return section;
  });
  const portlets: any[] = shown.stack.children![0].children;
  return { ...shown, portlets, frame: shown.stack.parent };
}
const topsOf = (portlets: any[]) => portlets.map(({ portletContainerNode: node }) => node.offsetTop);

test("filters stand one below the other, and move up when one closes", () => {
  const { portlets, model } = showFilters();
  expect(topsOf(portlets)).toEqual([3, 46, 109]);
  model.updateUnitFormat = (_unit: any, _type: any, _format: any, { success }: any) => success({});
  portlets[1].touchTap();
  expect([topsOf(portlets), iconsOf(portlets[1].leftToolbar)]).toEqual([[3, 46, 64], ["ex"]]);
  portlets[1].touchTap();
  expect(topsOf(portlets)).toEqual([3, 46, 109]);
});

test("filters make room for one that gets longer by itself, and move up when it gets shorter", async () => {
  const { portlets } = showFilters();
  const { style } = portlets[1].content.domNode;
  for (const [height, below] of [
    [65, 129],
    [5, 69],
  ]) {
    style.height = `${height}px`;
    await vi.waitFor(() => expect(topsOf(portlets)).toEqual([3, 46, below]));
  }
});

test("filters with borders stand within their panel, one below the other, and come to rest", async () => {
  const { stack, portlets } = showFilters(MobileDocPanelStack, MobileDocPanel, "4px solid");
  const [panel] = stack.children;
  const stackings = vi.spyOn(panel, "afterStacking");
  await new Promise((done) => setTimeout(done, 200));
  const ends = portlets.map(({ portletContainerNode: { offsetLeft, offsetWidth } }) => offsetLeft + offsetWidth);
  expect([topsOf(portlets), ends]).toEqual([[3, 54, 125], Array(3).fill(panel.domNode.clientWidth - 2)]);
  expect(stackings.mock.calls.length).toBeLessThan(5);
});

test("a finger reaches the filters below the panel's edge", () => {
  const { stack, portlets, frame } = showFilters(MobileDocPanelStack, MobileDocPanel);
  const [panel] = stack.children;
  expect(topsOf(portlets)).toEqual([3, 46, 109]);
  expect(panel._scroller.offset).toEqual({ y: { start: 0, end: 132 - frame.contentNode.offsetHeight } });
});

const buttonsOf = (frame: any) => frame.buttonbar.children.map(({ enabled }: any) => enabled);

test("choices wait for Apply, and wait again when it fails", () => {
  const { stack, service, frame } = showFilters();
  const [clear, apply] = frame.buttonbar.children;
  expect(buttonsOf(frame)).toEqual([true, false]);
  stack.bufferSlice({ type: 1, tks: "a", eid: "1", ck: "k" });
  stack.bufferSlice({ type: 1, tks: "b", eid: "2", ck: "k" });
  expect(buttonsOf(frame)).toEqual([true, true]);
  const service_ = Object.assign(service, { getSelectorElementsAction: ({ eid }: any) => ({ act: "set", eid }) });
  apply.onclick({});
  expect([service_.sent[0]!.actions, buttonsOf(frame)]).toEqual([
    [
      { act: "set", eid: "1" },
      { act: "set", eid: "2" },
    ],
    [true, false],
  ]);
  stack.bufferSlice({ type: 1, tks: "a", eid: "3", ck: "k" });
  service.answer(null);
  expect(stack._bufferedSlices!.map(({ eid }: Props) => eid)).toEqual(["1", "2", "3"]);
  // Clear forgets them and takes back what every filter has chosen.
  Object.assign(service, { getUnsetSelectorAction: ({ ckey }: any) => ({ act: "unset", ckey }) });
  clear.onclick({});
  expect(service.sent[0]!.actions).toEqual(["cf1", "cf2", "cf3"].map((ckey) => ({ act: "unset", ckey })));
  expect(stack.children![0].children[0].content.node.data).toMatchObject({ unset: true });
});

test("the menu closes all filters with one request and switches to automatic", () => {
  const { stack, service, frame, portlets, model } = showFilters();
  const open = () => {
    frame.rightToolbar.btnMenu.onclick({});
    return frame.parent._lastOpened;
  };
  const menu = open();
  const { left, right, bottom } = menu.domNode.getBoundingClientRect();
  expect(left >= 0 && right <= innerWidth && bottom <= innerHeight).toBe(true);
  const textsIn = (one: any) =>
    one.children.flatMap((box: any) => box.children.filter(({ visible }: any) => visible)).map(({ text }: any) => text);
  expect(textsIn(menu)).toHaveLength(5);
  menu.changeAll(1);
  expect(service.sent.shift()!.actions).toHaveLength(3);
  expect(topsOf(portlets)).toEqual([3, 21, 39]);
  const height = frame.contentNode.offsetHeight;
  model.updateUnitFormat = vi.fn((_unit, _type, _format, { success }) => success());
  open().switchAutoApply();
  expect(model.updateUnitFormat.mock.calls[0][2]).toEqual({ FormattingLayout: { CtlAutoSubmit: 1 } });
  expect([stack.isAutoApply(), frame.buttonbarNode.offsetHeight]).toEqual([true, 0]);
  expect(frame.contentNode.offsetHeight).toBeGreaterThanOrEqual(height);
  expect(textsIn(open())).toHaveLength(4);
});
