import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { modelOf } from "../../simulator/reports/SampleReport";
import { heatMaps } from "../../simulator/samples/heatMaps";
import { declare, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { zorvquib } from "../core/root";
import { page } from "../host/page";
import { AndroidVis } from "./AndroidVis";
import { AndroidVisBase } from "./AndroidVisBase";

const markup = `<div id="{@id}" style="{@cssText}position:absolute;top:{@top}px;left:{@left}px">{@en@text}</div>`;

@scriptClass("test.Chart")
class Chart extends AndroidVis {
  override markupString = markup;
  text = "";
  declare renderings: number;
  override init(props?: object) {
    this.renderings = 0;
    super.init(props);
  }
  override initFromVisProps(properties: any) {
    this.text = properties?.title ?? "";
  }
  override onRender() {
    this.renderings++;
  }
}

const make = (node: object, more?: object) => new Chart({ node, placeholder: "here", ...more });
const fmts = { top: "10px", left: "20px", height: "34px", width: "50px", "z-index": "3" };

beforeEach(() => {
  document.body.innerHTML = `<div id="here"></div>`;
  page.zorvApp = {};
});
afterEach(() => {
  zorvquib.DocPortlet = undefined;
});

describe("a visualization takes", () => {
  test("its data, properties, place and size before the markup is built", () => {
    const data = { k: "W1", vp: { title: "<b>" }, layoutModel: {}, extProps: { zoom: 2 } };
    const xtabModel = new Obj({});
    const chart = make({ data, defn: { fmts } }, { xtabModel }) as any;
    chart.update();
    chart.render();
    expect(chart.model).toBe(data);
    expect(chart.xtabModel.data).toBe(data);
    expect(chart).toMatchObject({ top: 10, left: 20, height: 34, width: 50, zIndex: "3", zoom: 2, offsetTop: 10 });
    expect(chart.layoutModel).toBe(data.layoutModel);
    const { top, left, height } = document.getElementById(chart.id)!.style;
    expect([top, left, height, chart.domNode.textContent]).toEqual(["10px", "20px", "34px", "<b>"]);
    chart.update({ data: { k: "W2" }, defn: { units: { W2: { fmts: { left: "5px" } } } } });
    expect(chart).toMatchObject({ model: { k: "W2" }, left: "5px", top: 10, fmts: { left: "5px" }, text: "" });
  });

  test("only the height of its formats in a portlet", () => {
    zorvquib.DocPortlet = declare(Obj);
    const formats = { ...fmts };
    const chart = make({ data: {}, defn: { fmts: formats } }, { parent: new zorvquib.DocPortlet() });
    chart.update();
    // What its title leaves.
    formats.height = "24px";
    chart.render();
    expect([chart.height, chart.left, chart.top]).toEqual([24, Number.NaN, Number.NaN]);
    expect(chart.domNode!.style.height).toBe("24px");
  });

  test("the whole content area in an information window that fills the screen", () => {
    page.zorvApp = { rootView: { getContentDimensions: () => ({ w: 320, h: 480 }) } };
    const size = (defn: object) => {
      const view = { fullScreenInfoWindow: true, hasRendered: true, getCurrentLayout: () => ({ defn }) };
      const chart = make({ data: {}, defn: { fmts } }, { controller: { view } });
      chart.update();
      return [chart.width, chart.height];
    };
    expect(size({ visName: "HeatMapVisualizationStyle" })).toEqual(["320px", "480px"]);
    expect(size({})).toEqual(["50px", "34px"]);
  });

  test("the data of a model that a document's builder gives it", () => {
    const getPageByTree = vi.fn();
    const chart = make({}, { controller: { getPageByTree } });
    const model = new Obj({ data: { mid: "M1" } });
    chart.setModel(model);
    expect([chart.model.mid, chart.xtabModel, chart.getMessageID()]).toEqual(["M1", model, "M1"]);
    expect(getPageByTree).toHaveBeenCalledWith(false);
    chart.destroy();
    expect(model.destroyed).toBe(true);
  });
});

describe("a new size", () => {
  test("renders the widget anew in its place, unless it may not", () => {
    const cases: [more: object, times: number][] = [
      [{}, 2],
      [{ skipReRender: true }, 1],
      [{ reRenderOnDimensionChg: false }, 1],
      [{ skipReRender: true, reRenderOnDimensionChg: false }, 0],
    ];
    for (const [more, times] of cases) {
      document.body.innerHTML = `<i></i><div id="here"></div><b></b>`;
      const chart = make({ data: {}, defn: { fmts } }, more);
      expect(chart.setDimensions("30px", "40px")).toBe(true);
      chart.render();
      expect(chart.setDimensions("100px", "200px")).toBe(true);
      expect(chart.setDimensions("100px", "200px")).toBe(false);
      expect(chart.renderings).toBe(1 + times);
      expect([...document.body.children].map(({ tagName }) => tagName)).toEqual(["I", "DIV", "B"]);
      expect(document.body.children[1]).toBe(chart.domNode);
      expect(chart.domNode!.style.height).toBe("100px");
    }
  });

  test("comes from its formats; one of 0 hides it", () => {
    const defn = { fmts: { ...fmts } };
    const chart = make({ data: {}, defn });
    chart.render();
    defn.fmts.width = "0px";
    chart.resize();
    expect(chart.domNode!.style.display).toBe("none");
    defn.fmts.width = "70px";
    chart.resize();
    expect([chart.domNode!.style.display, chart.width]).toEqual(["", 70]);
  });

  test("of a hidden widget shows when it does", () => {
    const defn = { fmts: { ...fmts } };
    const chart = make({ data: {}, defn });
    chart.render();
    chart.set("visible", false);
    defn.fmts.width = "70px";
    chart.resize();
    expect(chart.domNode!.style.display).toBe("none");
    chart.renderings = 0;
    // What it measured while it was hidden is wrong.
    chart.set("visible", true);
    expect([chart.domNode!.style.display, chart.renderings]).toEqual(["block", 1]);
    chart.set("visible", false).set("visible", true);
    expect(chart.renderings).toBe(1);
  });
});

test("whoever shows the empty state is told about each rendering", () => {
  const told: any[] = [];
  const chart = make({ data: {} }, { ontoggleCtrlOverlay: (event: object) => void told.push(event) });
  chart.render();
  chart.reRender();
  expect(told).toHaveLength(2);
  expect(told[1]).toMatchObject({ visible: false, controls: [{ text: "[Drag objects here.]" }] });
  chart.renderErrorMessage("<i>No data</i>");
  expect(chart.domNode!.querySelector(".zorvquib-message")!.textContent).toBe("<i>No data</i>");
});

describe("a touch", () => {
  test("goes to the controller's handler for the action that the model finds", () => {
    const onVisSelector = vi.fn();
    const chart = make({}, { controller: { onVisSelector } });
    const act = (h?: string) => {
      chart.xtabModel = { getAction: ([cell]: any[]) => h && { h, a: cell } } as any;
      return chart.performAction(["cell"]);
    };
    expect([act("onVisSelector"), act("onLink"), act()]).toEqual([true, false, false]);
    expect(onVisSelector.mock.calls).toEqual([[chart, "cell"]]);
  });

  test("is told apart by whether it selects outside information windows", () => {
    const units = {
      grid: { pnk: "panel" },
      panel: {},
      inside: { pnk: "stack" },
      stack: { pnk: "window" },
      window: { ifw: 1 },
    };
    const chart = make({});
    const cell = (...tks: string[]): any => ({ scObjList: tks.map((keys) => ({ sc: { tks: keys } })) });
    expect(chart.hasNoninfowindowTarget(cell("grid"))).toBe(false);
    const docModel = { defn: { layouts: [{ units: {} }, { loaded: true, units: {} }, { loaded: true, units }] } };
    chart.xtabModel = { docModel } as any;
    expect(chart.hasNoninfowindowTarget(cell("inside\u001Ewindow", "toString"))).toBe(false);
    expect(Object.keys(chart.selectorTargets!)).toEqual(["inside", "window"]);
    expect(chart.hasNoninfowindowTarget(cell("grid\u001Einside"))).toBe(true);
    expect(Object.keys(chart.selectorTargets!)).toEqual(["grid", "inside"]);
  });

  test("may select several elements", () => {
    const chart = make({});
    const find = (ct: unknown) => {
      chart.model = { sc: { ct, exp: "filter" } };
      return [chart.findSelectorControl()?.ct, chart.isMultiSelect, chart.getExp()];
    };
    expect([find(5), find("6"), find(1)]).toEqual([
      [undefined, undefined, "filter"],
      ["6", true, "filter"],
      [undefined, true, "filter"],
    ]);
  });
});

test("the grid data of another unit of the layout are found by its key", () => {
  const alert = vi.spyOn(zorvquib, "alert").mockImplementation(() => {});
  const tree: any = {
    k: "L",
    children: [
      { k: "P", children: [{ k: 12, data: { k: "deep" } }] },
      { k: "12", data: {} },
    ],
  };
  const getChildren = vi.fn((node: any) => node.children ?? []);
  const chart = make({ data: { k: "own", layoutModel: { getChildren }, layoutNode: tree } });
  chart.update();
  expect([chart.getModel("")?.k, chart.getModel()?.k]).toEqual(["own", "own"]);
  expect(getChildren).not.toHaveBeenCalled();
  expect(chart.getModel("12")).toEqual({ k: "deep" });
  expect(alert).not.toHaveBeenCalled();
  expect(chart.getModel("none")).toEqual({});
  expect(alert.mock.lastCall![0]).toContain("reset your properties");
});

test("the grid data are read by position", () => {
  const data = modelOf(heatMaps.heatmap);
  const chart = make({ data });
  chart.update();
  const parser = chart.getDataParser();
  expect(parser.getTotalRows()).toBe(data.gvs!.items!.length);
  const header = parser.getRowHeaders(0).getHeader(1)!;
  const title = AndroidVis.Title(data.gts!.row![1]);
  expect(header.getName()).toBe(title.getHeaderName(header.getElementIndex()));
  expect(AndroidVis.DataParser(data).getMetricValue(0, 0).getValue()).toBe(data.gvs!.items![0]!.items![0]!.v);
  const titles = chart.getRowsAndCols().map(({ n }) => n);
  expect(titles).toEqual([...data.gts!.row!, ...data.gts!.col!].map(({ n }) => n));
});

describe("a class of its own above the base", () => {
  @scriptClass("test.Plain")
  class Plain extends AndroidVisBase {
    override markupString = markup;
  }

  const sent = vi.fn();
  const told = (who: string) => ({ success: () => sent(who) });
  const docModel = {
    getUpdateColorMapCallback: () => told("colors"),
    getUpdateThemePaletteCallback: () => told("theme"),
  };
  const makePlain = (more?: object) =>
    new Plain({
      k: "W1",
      placeholder: "here",
      model: new Obj({ k: "W1", docModel, getDataService: () => ({ retrieveServerJson: sent }) }),
      controller: { _getXtabCallback: () => told("widget") },
      ...more,
    });

  test("asks the server for data that are still to come", () => {
    const plain = makePlain();
    expect(plain.update({ data: { nsj: 1, wid: 2 } })).toBe(false);
    expect(plain).toMatchObject({ waitingForData: true, updated: true });
    const [request, callbacks, options] = sent.mock.lastCall!;
    expect(request).toEqual({ host: plain, nodes: ["W1"], slices: [2] });
    expect(options).toMatchObject({ preserveUndo: true, style: { params: { treesToRender: 3 } } });
    sent.mockClear();
    callbacks.success();
    expect(sent.mock.calls.flat()).toEqual(["colors", "theme", "widget"]);
    expect(plain.update({ data: {} })).toBe(true);
    expect(plain.waitingForData).toBe(false);
  });

  test("reads its template's properties, and whether it is shown", () => {
    const es = [{ oid: "M1", n: "Cost", otp: 4, prop: { n: "Own", color: 1 } }];
    const data: any = {
      invisible: true,
      prop: { a: 1 },
      gsi: { tma: 1 },
      gts: { row: [{ otp: 12 }, { otp: "-1", es }] },
    };
    const plain = makePlain();
    plain.update({ data, defn: { fmts } });
    expect(plain).toMatchObject({ gridInfo: { tma: 1 }, invisible: true, left: "20px" });
    expect(plain.tmsProps).toEqual({ tpltProp: { a: 1 }, mxProp: [{ M1: { n: "Own", t: 4, color: 1 } }] });
  });
});
