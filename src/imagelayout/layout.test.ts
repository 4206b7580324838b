import { expect, it } from "vitest";
import { completeRows, findTitlePlaces } from "../models/grid/headerRows";
import { findCellLayout, getEmptySpace } from "./cellLayout";
import { getPolygonCentroid, isPointInPolygon, PlaceIndex } from "./geometry";
import { ImageLayoutSelections } from "./ImageLayoutSelections";
import { colorWithOpacity, getNewColorForOpacityChange } from "./map/drawing";
import { Axis, doHitTest } from "./matrix/Axis";
import { WidgetMatrixForAndroid } from "./matrix/WidgetMatrixForAndroid";
import { WidgetMatrixManagerForAndroid } from "./matrix/WidgetMatrixManagerForAndroid";
import { findFormIndices, findScopes } from "./scopes";

const room = (width: number, height: number, ratio = 1) => ({ width, height, ratio, title: 25, side: 150 });

it("maps stand where they leave the least space empty, or scroll", () => {
  expect(findCellLayout(room(400, 300), 5)).toEqual({ columns: 2, rows: 3, width: 200, height: 225, scrolls: true });
  expect(findCellLayout(room(400, 400), 2)).toMatchObject({ columns: 2, rows: 1, scrolls: false });
  expect([getEmptySpace(room(400, 400), 2, 1, 2), getEmptySpace(room(400, 400), 1, 2, 2)]).toEqual([70000, 78750]);
});

it("each run of rows with one element gets a map", () => {
  const titles: any[] = [
    { fs: [{}, {}], es: [{ n: "A" }, { n: "/a" }, { n: "B" }, { n: "/b" }] },
    { fs: [{}], es: [{ n: "Texas" }, { n: "Ohio" }] },
  ];
  const rows = [[0, 1, 0], [1], [2, 3, 0], [0, 1, 1]].map((cells) => ({ items: cells.map((idx) => ({ idx })) }));
  const data: any = { gts: { row: titles }, ghs: { rhs: { items: rows } } };
  const places = findTitlePlaces(data);
  const forms = findFormIndices(places);
  const complete = completeRows(data, places);
  const scopes = findScopes(complete, titles, forms, 0, 1);
  expect(scopes.map(({ startLine, endLine }) => [startLine, endLine])).toEqual([
    [0, 1],
    [2, 2],
    [3, 3],
  ]);
  expect({ ...scopes[0]!.areaBubbleAttrElems }).toEqual({
    texas: { headerIndex: 0, lineIndex: 0 },
    ohio: { headerIndex: 1, lineIndex: 1 },
  });
  expect(findScopes(complete, titles, forms, -1, 1)).toHaveLength(1);
  expect(findScopes([], titles, forms, 0, 1)).toEqual([]);
});

it("shapes have a middle and an inside, whichever way they are drawn", () => {
  const square = [0, 0, 10, 0, 10, 10, 0, 10];
  expect(getPolygonCentroid(square)).toEqual([[5, 5]]);
  expect(getPolygonCentroid([0, 10, 10, 10, 10, 0, 0, 0])).toEqual([[5, 5]]);
  expect(getPolygonCentroid([0, 0, 1, 1, 2, 2])).toBeUndefined();
  const inside = (x: number, y: number) => isPointInPolygon(square, x, y);
  expect([inside(5, 5), inside(11, 5), inside(0, 5), inside(10, 5)]).toEqual([true, false, false, true]);
  expect(isPointInPolygon([0, 0, 9, 9], 4, 4)).toBe(false);
});

it("a place is looked up among the shapes that are near it", () => {
  const index = new PlaceIndex(30);
  for (let at = 0; at < 5000; at++) index.add(`${at}`, { left: at * 40, top: 0, right: at * 40 + 20, bottom: 20 });
  expect(index.at(4010, 10)).toEqual(["100"]);
  expect(index.at(4010, 100)).toEqual([]);
});

it("rows are found by their sums, and those that were never in view keep their estimate", () => {
  const axis = new Axis();
  axis.reset(4, 100, false);
  expect(axis.setSizes(new Map([[1, 150]]))).toBe(50);
  expect(axis.sums).toEqual([100, 250, 350, 450]);
  expect(
    axis.setSizes(
      new Map([
        [1, 50],
        [3, 10],
      ]),
    ),
  ).toBe(-190);
  expect([axis.sums, axis.sizes[0]]).toEqual([[100, 150, 250, 260], undefined]);
  expect([0, 100, 101, 250, 999].map((place) => axis.hitTest(place))).toEqual([0, 0, 1, 2, 3]);
  expect(doHitTest([], 5)).toBe(0);
});

it("headers keep to the columns below them when these get other widths", () => {
  const [master, headers] = Array.from({ length: 2 }, () => new WidgetMatrixForAndroid({ nCols: 3 }));
  const manager = new WidgetMatrixManagerForAndroid({ master, hSlaves: [headers] });
  manager.setDimensions(1, 3, 100, 100);
  manager.binding();
  manager.feedChartWidthInfo([50, undefined, 70]);
  expect([0, 1, 2].map((column) => headers!.cols.sizeOf(column))).toEqual([50, 100, 70]);
});

it("colours take an opacity, and overlays make up for another one", () => {
  const cases: [string | undefined, string | undefined][] = [
    ["#4C4C4C", "RGBA(76,76,76,0.5)"],
    ["#abc", "RGBA(170,187,204,0.5)"],
    ["rgb(10, 20, 30)", "RGBA(10, 20, 30,0.5)"],
    ["RGBA(1,2,3,0.8)", "RGBA(1,2,3,0.5)"],
    ["transparent", "transparent"],
    ["", undefined],
  ];
  for (const [color, expected] of cases) expect(colorWithOpacity(color, 0.5)).toBe(expected);
  expect(getNewColorForOpacityChange("#000", false, "#fff", 0.5, 1)).toBe("RGBA(255,255,255,1)");
  expect(getNewColorForOpacityChange("#000", false, "#fff", 0.8, 0.5)).toMatch(/^RGBA\(0,0,0,0\.37/);
  expect(getNewColorForOpacityChange("#000", true, "#abc", 0.7, 0.5)).toMatch(/^RGBA\(255,255,255,0\.28/);
});

it("decimals count in the sizes of the bubbles, and a total has no part in them", () => {
  const items = [{ idx: 0 }, { idx: 1 }, { idx: 2, etk: -1 }].map((cell) => ({ items: [cell] }));
  const values = ["0,5", "0,75", "15"].map((rv) => ({ items: [{ rv }] }));
  const model: any = { gts: { row: [{ fs: [{}] }] }, ghs: { rhs: { items } }, gvs: { items: values } };
  const widget = new ImageLayoutSelections({ model });
  widget.initParas();
  widget.getSizeByIndex();
  expect(widget.getBubbleSizeParas()).toMatchObject({ minValue: 0.5, maxValue: 0.75 });
});

it("a touched shape follows the links of a metric", () => {
  const row: any[] = [{ es: [{ id: "hTexas;state", n: "Texas" }] }];
  const linked = { lm: [{}, { links: [{ n: "Search" }] }], es: [{ n: "Households" }, { n: "Share" }] };
  const widgetOf = (column: object) => new ImageLayoutSelections({ model: { gts: { row, col: [column] } } });
  const widget = widgetOf(linked);
  expect([widget.pointCanBeSelected(), widgetOf({ es: linked.es }).pointCanBeSelected()]).toEqual([true, false]);
  const hit = { touchVal: "Texas", hdrIndex: 0, lineIndex: 0, point: { x: 0, y: 0 } };
  expect(widget.getActionObj(hit).node).toMatchObject({ titleInfo: linked, mix: 1, _lp: { _e: row[0].es[0] } });
});

it("what is selected on maps belongs to their data, until people or the server take it back", () => {
  const units = { W2: {} };
  const row = [{ fs: [{}], sc: { tks: "W2" }, es: ["Texas", "Ohio"].map((n) => ({ id: n, n })) }];
  const items = [{ items: [{ idx: 0, cet: "state" }] }, { items: [{ idx: 1 }] }];
  const model: any = { gts: { row }, ghs: { rhs: { items } } };
  const newWidget = () => {
    const xtabModel = { docModel: { defn: { layouts: [{ loaded: true, units }] } } };
    const widget = new ImageLayoutSelections({ id: "map", model, xtabModel, areaBubbleAttrIndex: 0, miniCharts: {} });
    widget.initParas();
    widget.hasNonifwTarget = widget.hasNoninfowindowTarget();
    widget.takeSelection();
    return widget;
  };
  const selected = ({ currSelectedObj, defaultSelectedObjs }: ImageLayoutSelections) =>
    currSelectedObj?.touchVal ?? Object.values(defaultSelectedObjs).map(({ nodeName }) => nodeName);
  const first = newWidget();
  expect(selected(first)).toEqual(["Texas"]);
  const [texas, ohio] = ["Texas", "Ohio"].map((touchVal, line) => ({
    ...{ touchVal, hdrIndex: line, lineIndex: line, point: { x: 0, y: 0 } },
  }));
  // A tap on it takes it back.
  expect([first.wasSelected(texas), first.wasSelected(ohio), first.wasSelected()]).toEqual([true, false, true]);
  first.select(ohio!);
  first.destroy();
  const second = newWidget();
  expect(selected(second)).toBe("Ohio");
  first.takeBackChoice!();
  expect(selected(second)).toEqual(["Texas"]);
  second.select(null);
  expect(selected(second)).toEqual([]);
});
