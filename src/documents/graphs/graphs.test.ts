import "../../../css/android/all.css";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page } from "../../host/page";
import { touchManager } from "../../widgets/touch/touchManager";
import type { Widget } from "../../widgets/Widget";
import type { TouchArea } from "./areas";
import { MobileDocXtabCanvasGraph, MobileXtabCanvasGraph } from "./canvasGraphs";
import { DocGridGraph } from "./DocGridGraph";
import { DocXtabGraph } from "./DocXtabGraph";
import { GraphBase } from "./GraphBase";
import { MobileDocXtabGraph } from "./MobileDocXtabGraph";
import { MobileGraph } from "./MobileGraph";
import { type Placement, placeTooltips } from "./tooltipLayout";

const SEPARATOR = "\u001E";
const area = (X: number, more: Partial<TouchArea> = {}): TouchArea => ({
  ...{ Shape: 7, Coords: [X - 5, 10, X + 5, 90], Point: { X, Y: 40 }, Text: `<b>${X}</b>` },
  ...{ SID: 0, GID: X, ...more },
});
const tooltips = () =>
  [...document.querySelectorAll<HTMLElement>(`.${GraphBase.tooltipCLS}`)]
    .filter((box) => box.offsetParent)
    .map(({ textContent }) => textContent);

let before: unknown;
beforeEach(() => {
  before = page.zorvApp;
  page.zorvApp = { getScreenDimensions: () => ({ w: 800, h: 600 }), onMobileDevice: () => true };
});
afterEach(() => {
  page.zorvApp = before;
});

function render<T extends Widget>(graph: T): T {
  graph.placeholder = document.body.appendChild(document.createElement("div"));
  graph.render();
  return graph;
}

/** A document whose service answers when the test lets it. */
function newDocument() {
  const answers: { success(answer: unknown): void }[] = [];
  const ask = (...args: any[]) => void answers.push(args.at(-1));
  const service = { getRWGraphImage: vi.fn(ask), handleUserSingleTap: vi.fn(ask), setGridDisplayMode: vi.fn() };
  return {
    mid: "M1",
    service,
    answer: (content: unknown) => answers.shift()!.success(content),
    getDataService: () => service,
    getTargetInfoWin: (keys: string) => keys.split(SEPARATOR).filter((key) => key.startsWith("window")),
    showInfoWin: vi.fn(),
    slice: vi.fn(),
  };
}
const NODE = (data = {}) => ({
  k: "W5",
  data: { sid: 3, ...data },
  defn: { t: 522, ck: "C1", fmts: { height: "100px", width: "200px" } },
});
function documentGraph<T extends DocXtabGraph>(Graph: new (props: object) => T, data?: object, model = newDocument()) {
  const node = NODE(data);
  const graph = new Graph({ k: node.k, defn: node.defn, model, node });
  graph.update(node);
  return { graph: render(graph), model };
}
const touch = (x: number, y: number): any => ({ pageX: x, pageY: y, evt: {} });

describe("a picture", () => {
  test("has a map of its areas, whose texts stay texts", () => {
    const as = [
      { shape: 6, coords: "1,2,3,4,5,6", tooltip: 'a"><img>&#13b&#32c' },
      { shape: 100, coords: "50,60,10", tks: "" },
      { shape: 3, coords: "", tty: 2 },
    ];
    const { graph } = documentGraph(DocXtabGraph, { as });
    const map = () => [...graph.mapNode!.children].map((one) => [one.getAttribute("shape"), one.hasAttribute("href")]);
    const expected = [
      ["poly", false],
      ["circle", true],
      ["default", false],
    ];
    expect(map()).toEqual(expected);
    expect(graph.imgNode.useMap).toBe(`#${graph.mapNode!.id}`);
    graph.refreshMap();
    expect(map()).toEqual(expected);
    expect(graph.domNode!.querySelectorAll("img").length).toBe(1);
    const [polygon, circle, empty] = graph.mapNode!.children as unknown as [Element, Element, Element];
    expect(polygon.getAttribute("ttl")).toBe('a"><img>\nb c');
    graph.updatingTooltipHelper(circle, { x: 1, y: 2 });
    expect(graph.richTooltip).toMatchObject({ left: 50, top: 60, posType: "BL" });
    graph.updatingTooltipHelper(empty, { x: 1, y: 2 });
    expect(graph.richTooltip).toMatchObject({ left: 1, top: 2 });
    graph.updatingTooltipHelper(polygon, { x: 1, y: 2 });
    expect(graph.richTooltip!.content).not.toContain("<img");
  });

  test("gives way to an error text, even an empty one", () => {
    const { graph } = documentGraph(DocXtabGraph, { eg: "<i>No data</i>" });
    expect([graph.domNode!.textContent, graph.imgNode.style.display]).toEqual(["<i>No data</i>", "none"]);
    const report = new MobileGraph({
      model: { data: {} },
      graphData: { ib: { eb: "iVBOR" } },
      height: 100,
      width: 100,
    });
    expect(render(report).imgNode.src).toBe("data:image/png;base64,iVBOR");
  });

  test("targets what its group-by units control, and selects where it is clicked", () => {
    const as = [{ shape: 7, coords: "0,0,100,100", tgbs: ["a", "b", "a"].join(SEPARATOR), ifw: "window1", cks: "c" }];
    const { graph, model } = documentGraph(DocXtabGraph, { as });
    expect(as[0]).toMatchObject({ tks: `a${SEPARATOR}b` });
    const { left, top } = graph.domNode!.getBoundingClientRect();
    const place = { clientX: left + 20, clientY: top + 30, bubbles: true, cancelable: true };
    graph.mapNode!.firstElementChild!.dispatchEvent(new MouseEvent("click", place));
    const anchor = { w: 1, h: 1, widget: graph };
    expect(model.showInfoWin.mock.lastCall!.slice(0, 3)).toMatchObject(["window1", anchor, "h"]);
    expect(model.slice).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ type: 522, src: "W5", ck: "C1", cks: "c", sid: 3, x: 20, y: 30 }),
      expect.anything(),
    );
  });
});

describe("a finger", () => {
  test("sees the values of what it touches until the next touch beside the bars of the app", () => {
    const { graph, model } = documentGraph(MobileDocXtabGraph);
    model.answer("data:,");
    graph.touchSelectBegin(touch(30, 30));
    model.answer({ Areas: Array.from({ length: 11 }, (_, at) => area(10 * (11 - at))) });
    expect(tooltips().length).toBeLessThanOrEqual(10);
    expect(tooltips()).toContain("<b>10</b>");
    expect(tooltips()).not.toContain("<b>110</b>");
    touchManager.notify("elsewhere");
    expect(tooltips()).toEqual([]);

    graph.touchSelectMove(touch(30, 30));
    graph.destroy();
    model.answer({ Areas: [area(50)] });
    expect(document.querySelector(`.${GraphBase.tooltipCLS}`)).toBeNull();
  });

  test("selects, opens information windows, and takes the selection back", async () => {
    const { graph, model } = documentGraph(MobileDocXtabGraph);
    model.answer("data:,");
    Object.assign(graph, { graphData: { Selected: [] } });
    const { x, y } = graph.domNode!.getBoundingClientRect();
    graph.touchTap(touch(x + 10, y + 20));
    model.answer({ Areas: [area(10, { Selectable: 1 })], tks: `W7${SEPARATOR}window2`, tty: 2 });
    await expect.poll(() => model.slice.mock.calls.length).toBe(1);
    expect(model.showInfoWin.mock.lastCall![0]).toBe("window2");
    expect(model.slice.mock.lastCall![0]).toMatchObject({ x: 10, y: 20, tty: 2, showLoadingIcon: true });
    // Another touch of the same bar is the same choice.
    const touched = { chosen: '[[0,10,"<b>10</b>"]]', isFromNone: true };
    expect(model.slice.mock.lastCall![0].touched).toEqual(touched);
    graph.touchTap(touch(x + 90, y + 90));
    model.answer({});
    await expect.poll(() => model.slice.mock.calls.length).toBe(2);
    expect(model.slice.mock.lastCall![0]).toMatchObject({ showLoadingIcon: false, touched: undefined });
    graph.touchTap(touch(x + 10, y + 20));
    model.answer({ Areas: [area(10, { Selectable: -1 })], tks: "window2" });
    await expect.poll(() => model.slice.mock.calls.length).toBe(3);
    expect(model.slice.mock.lastCall![0].touched.chosen).toBe("");
    expect(model.showInfoWin).toHaveBeenCalledTimes(1);
    // Nothing but the window would show that the selection was taken back.
    Object.assign(model, { defn: { layouts: [{ loaded: true, units: { window2: { ifw: true } } }] } });
    graph.touchTap(touch(x + 10, y + 20));
    model.answer({ Areas: [area(10, { Selectable: -1 })], tks: "window2" });
    expect(model.showInfoWin).toHaveBeenCalledTimes(2);
  });

  const box = (left: number, width = 100, top = 300): Placement => ({ left, top, width, height: 20 });
  const room = { width: 360, titleHeight: 48, margin: 8 };
  test.each<[string, Placement[], ([number, number] | null)[]]>([
    ["one right of its point", [box(50)], [[162, 300]]],
    ["one left of its point at the edge", [box(200)], [[200, 300]]],
    ["one at the margin", [box(-50, 300)], [[8, 300]]],
    ["one below the title", [box(50, 100, 10)], [[162, 68]]],
    [
      "two on both sides",
      [box(100), box(110)],
      [
        [100, 300],
        [222, 300],
      ],
    ],
    [
      "two wide ones in a column",
      [box(-80, 300), box(-70, 300)],
      [
        [8, 300],
        [8, 260],
      ],
    ],
    [
      "two in a column right of their points",
      [box(-30), box(-20)],
      [
        [82, 300],
        [82, 260],
      ],
    ],
    [
      "six wide ones: the last is left out",
      Array.from({ length: 6 }, () => box(-80, 300)),
      [[8, 300], [8, 260], [8, 220], [8, 180], [8, 140], null],
    ],
  ])("sees %s", (_, boxes, expected) => {
    placeTooltips(boxes, room);
    expect(boxes.map(({ left, top, isHidden }) => (isHidden ? null : [left, top]))).toEqual(expected);
  });
});

describe("a drawing", () => {
  const red = { Alpha: 255, SimpleColor: { R: 255, G: 0, B: 0 } };
  const bar = [{ Ins: 101 }, { Ins: 121, X: 0, Y: 0, W: 50, H: 50 }, { Ins: 501, Format: 0, DarkerFactor: 1 }];
  const list = { GH: 100, GW: 80, UnitList: [{ IsAnimated: 0, InstructionList: bar }], FormatList: [red] };
  const pixel = (canvas: HTMLCanvasElement, x: number, y: number) => [
    ...canvas.getContext("2d")!.getImageData(x, y, 1, 1).data,
  ];

  test("shows its selection, and an error text in place of all canvases", () => {
    const Areas = [area(20, { OID: 286, SID: 3, GID: 1 }), area(60, { OID: 100, SID: 3, GID: 1 })];
    const model = { data: { ...list, Selected: [3, 1], Areas } };
    const graph = new MobileXtabCanvasGraph({ height: 200, width: 200 });
    graph.setModel(model);
    render(graph);
    expect([graph.graphNode.width, graph.graphNode.height, graph.domNode!.clientHeight > 0]).toEqual([80, 100, true]);
    expect(pixel(graph.graphNode, 10, 10)).toEqual([255, 0, 0, 255]);
    expect([20, 60].map((x) => pixel(graph.selectionNode!, x, 50)[3]! > 0)).toEqual([true, false]);
    Object.assign(model, { data: { data: { eg: "Too much data" } } });
    graph.refresh();
    expect([graph.textNode.textContent, graph.graphNode.style.display]).toEqual(["Too much data", "none"]);
    Object.assign(model, { data: list });
    graph.refresh();
    expect([graph.textNode.textContent, graph.graphNode.style.display]).toEqual(["", "block"]);
  });

  test("looks the same where a server writes numbers as texts", () => {
    const name = { Ins: 701, Format: 1, Text: "007", StartPoint: { X: 5, Y: 70 } };
    const font = { Alpha: 255, Color: { R: 0, G: 0, B: 255 }, Size: 20, Name: "sans-serif" };
    const arc = { Ins: 122, X: 60, Y: 20, Radius: 15, StartAngle: 0, EndAngle: 3, AntiClockwise: false };
    const numbers = {
      ...list,
      UnitList: [{ IsAnimated: 0, InstructionList: [...bar, name, { Ins: 101 }, arc, bar[2]] }],
      FormatList: [red, font],
      ...{ Selected: [3, 1], Areas: [area(20, { OID: 286, SID: 3, GID: 1 })] },
    };
    const texts = JSON.stringify(numbers).replace(/(?<=[:[,])(-?[\d.]+|false)(?=[,}\]])/g, '"$1"');
    const pictures = [JSON.stringify(numbers), texts].map((data) => {
      const graph = new MobileXtabCanvasGraph({ height: 200, width: 200 });
      graph.setModel({ data: JSON.parse(data) });
      render(graph);
      return [graph.graphNode, graph.selectionNode!].map((canvas) => canvas.toDataURL());
    });
    expect(pictures[1]).toEqual(pictures[0]);
  });

  test("is fetched once for the data of a document's unit and its size", () => {
    const { graph, model } = documentGraph(MobileDocXtabCanvasGraph);
    expect(model.service.getRWGraphImage.mock.lastCall![0]).toEqual({ w: 200, h: 100, k: "W5", sid: 3 });
    model.answer(JSON.stringify(list));
    expect(pixel(graph.graphNode, 10, 10)).toEqual([255, 0, 0, 255]);
    graph.redraw();
    expect(model.service.getRWGraphImage).toHaveBeenCalledTimes(1);
    graph.touchSelectBegin(touch(30, 30));
    graph.update(NODE());
    graph.redraw();
    // Nothing of the old data shows beside the new ones.
    expect(pixel(graph.graphNode, 10, 10)).toEqual([0, 0, 0, 0]);
    model.answer({ Areas: [area(30)] });
    expect(tooltips()).toEqual([]);
    expect(model.service.getRWGraphImage).toHaveBeenCalledTimes(2);
    model.answer(list);
    graph.resizeForDisplayState(300, 400);
    expect(model.service.getRWGraphImage.mock.lastCall![0]).toMatchObject({ w: 400, h: 300 });
    graph.destroy();
    expect(() => model.answer(list)).not.toThrow();
  });

  test("that got lost is asked for again by a tap, which chooses nothing", () => {
    const { graph, model } = documentGraph(MobileDocXtabCanvasGraph);
    const { getRWGraphImage, handleUserSingleTap } = model.service;
    const tap = () => {
      graph.touchTap(touch(30, 30));
      return [getRWGraphImage.mock.calls.length, handleUserSingleTap.mock.calls.length];
    };
    expect(tap()).toEqual([1, 0]);
    getRWGraphImage.mock.lastCall![1].complete();
    expect(tap()).toEqual([2, 0]);
  });
});

describe("a grid with a graph", () => {
  function make(defn: object) {
    const child = () => {
      const formats: Record<string, string> = {};
      return {
        ...{ formats, visible: true, clearFormats() {}, clearCache() {}, getFormats: () => formats },
        ...{ renderPortalState: vi.fn(), resizeForDisplayState: vi.fn() },
        set(name: "visible", value: boolean) {
          this[name] = value;
        },
      };
    };
    const [grid, graph] = [child(), child()];
    const model = newDocument();
    const fmts = { height: "500px", width: "301px" };
    const unit = new DocGridGraph({ k: "W8", model, defn: { fmts, ...defn } });
    unit.getGridWidget = () => grid;
    unit.getGraphWidget = () => graph;
    return { unit, grid, graph, model };
  }

  test.each([
    [
      { gp: 1, ga: 40 },
      { top: "300px", height: "200px", width: "301px" },
      { top: "0px", height: "300px" },
    ],
    [
      { gp: 2, ga: 50 },
      { left: "0px", width: "151px", height: "500px" },
      { left: "151px", width: "150px" },
    ],
  ])("shares the room as %o say", (defn, gridFormats, graphFormats) => {
    const { unit, grid, graph } = make(defn);
    unit.resize();
    expect([grid.formats, graph.formats]).toMatchObject([gridFormats, graphFormats]);
    expect([grid.visible, graph.visible, grid.renderPortalState.mock.calls.length]).toEqual([true, true, 1]);
  });

  test("says once for both that there are no data, until there are some", () => {
    const { unit, grid } = make({});
    const seen = () => [unit.msgNode, unit.containerNode].map((node) => node!.style.display);
    Object.assign(grid, { node: { data: { eg: "No data" } } });
    render(unit);
    expect([unit.msgNode!.textContent, ...seen()]).toEqual(["No data", "block", "none"]);
    Object.assign(grid, { node: { data: {} } });
    unit.refresh();
    expect(seen()).toEqual(["none", "block"]);
  });

  test("shows again with a size, also when it was drawn anew without one", () => {
    const { unit } = make({});
    render(unit);
    const resizeTo = (height: string) => {
      unit.defn.fmts.height = height;
      unit.resize();
      return unit.domNode!.style.display;
    };
    resizeTo("0px");
    unit.refresh();
    expect(resizeTo("500px")).toBe("block");
  });

  test("shows one of them where it switches, and tells the server", () => {
    const { unit, grid, graph, model } = make({ qsm: 1 });
    unit.viewMode = 1;
    unit.defn.set = (_: string, value: number) => {
      unit.defn.qsm = value;
      unit.domNode = document.createElement("div");
      unit.showOther({ value });
    };
    unit.quickSwitch();
    expect([grid.visible, graph.visible]).toEqual([false, true]);
    expect(model.service.setGridDisplayMode.mock.lastCall!.slice(0, 2)).toEqual(["W8", 2]);
    unit.quickSwitch();
    expect([grid.visible, graph.visible]).toEqual([true, false]);
    unit.domNode = undefined;
  });
});
