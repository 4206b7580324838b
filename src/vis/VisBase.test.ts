import { beforeEach, describe, expect, test, vi } from "vitest";
import { scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { page } from "../host/page";
import { EnumFilterClearActionType } from "./enums";
import { EnumVizStyles } from "./styles";
import { Vis } from "./Vis";
import { VisBase } from "./VisBase";

@scriptClass("test.Box")
class Box extends VisBase {
  override markupString = `<div id="{@id}"></div>`;
}

const fmts = { top: "1px", width: "50px", "background-color": "rgb(1, 2, 3)", border: "0" };

beforeEach(() => {
  page.zorvApp = { isSollern: true };
});

test("the unit's background arrives with its data, and every rendering paints it", () => {
  const sent = vi.fn();
  const callback = () => ({ success: () => {} });
  const docModel = {
    currlaykey: "L2",
    getUpdateColorMapCallback: callback,
    getUpdateThemePaletteCallback: vi.fn(callback),
  };
  const controller = { _getXtabCallback: vi.fn(callback) };
  const model = new Obj({ docModel, getDataService: () => ({ retrieveServerJson: sent }) });
  const box = new Box({ k: "W1", model, controller });
  box.update({ data: { nsj: true } });
  expect(docModel.getUpdateThemePaletteCallback).toHaveBeenCalledWith(true);
  expect(controller._getXtabCallback).toHaveBeenCalledWith(box, false);
  const layouts = [{ k: "L1" }, { k: "L2", units: { W1: { fmts } } }];
  sent.mock.lastCall![1].success({ defn: { layouts } });
  expect(box.bgFormats).toEqual({ "background-color": fmts["background-color"] });
  box.render();
  expect(box.domNode!.style.backgroundColor).toBe(fmts["background-color"]);
  expect(new Box().formatHandlers).toBeUndefined();
  page.zorvApp.isSollern = false;
  box.reRender();
  expect(box.domNode!.style.backgroundColor).toBe("");
  sent.mock.lastCall![1].success({});
  expect(box.bgFormats).toEqual({ "background-color": fmts["background-color"] });
});

test("in a portlet the widget takes over its size only", () => {
  const place = (isPortlet: boolean) => {
    const box = new Box({ builder: { isPortlet: () => isPortlet } });
    box.update({ defn: { fmts } });
    return [box.top, box.width];
  };
  expect([place(true), place(false)]).toEqual([
    [undefined, "50px"],
    ["1px", "50px"],
  ]);
});

test("the innermost rectangles of a heat map have an action of their own", () => {
  const controller = { onInner: () => {}, onOuter: vi.fn() };
  const act = (vn: string, level: number) => {
    const xtab = { modelData: { vis: { vn } }, levelAttributes: [{}, {}] };
    const model = { xtab, getHMAction: () => ({ h: "onInner" }), getAction: () => ({ h: "onOuter" }) };
    return new Box({ model, controller }).findAction([{ selections: [[{ level: 0 }, { level }]] }])!.h;
  };
  expect(act(EnumVizStyles.HEAT_MAP, 1)).toBe("onInner");
  expect([act(EnumVizStyles.HEAT_MAP, 0), act(EnumVizStyles.NETWORK, 1)]).toEqual(["onOuter", "onOuter"]);
});

test("document visualizations have the members of the others", () => {
  const vis = new Vis({ node: { data: { k: "W1", nsj: true } } });
  expect([vis.update(), vis.isVis(), vis.getModel().k]).toEqual([true, true, "W1"]);
  expect(Vis.DataParser({}).getTotalRows()).toBe(0);
});

describe("a filter of the visualization", () => {
  const item = (tn: string, v?: string) => ({ tn, v });
  const east = item("Region", "East");
  const west = item("Region", "West");
  const box = () => new Box();

  test("is told in words", () => {
    const cases: [data: object[], keepOnly: boolean, menu: string | undefined, linking: string][] = [
      [[east, west], false, "[Not Region = East [OR] West]", "[Not Region = ] East [OR] West"],
      [[east, [west]], true, "Region = East [OR] West", "Region =  East [OR] West"],
      [[[east, item("Year", "2020")]], false, "[Not Region = East Year = 2020]", "Region = East Year = 2020"],
      [[item("A"), item("B", "$& ##")], true, "A = [NULL] [OR] B = $& ##", "A = [NULL] B = $& ##"],
      [[item("##", "##")], true, "## = ##", "## =  ##"],
      [[], false, undefined, ""],
    ];
    for (const [data, keepOnly, menu, linking] of cases) {
      const entry: any = { data, keepOnly };
      expect(box().getMenuStringForSelectorData(entry)).toBe(menu);
      expect(box().getMenuStringForLinkingSelectorData(entry)).toBe(linking);
    }
    expect(box().getFilterMenuPairs([{ data: [] }, { data: [east], keepOnly: true }])).toEqual([
      { menuString: '[Clear] ""', ctxt: 0 },
      { menuString: '[Clear] "Region = East"', ctxt: 1 },
    ]);
  });

  test("is taken back by the controller", () => {
    const calls: unknown[][] = [];
    const note =
      (name: string) =>
      (...args: unknown[]) =>
        calls.push([name, ...args]);
    const names = ["applyKeepOnly", "clearFiltersForVis", "clearLinkingFilter"];
    const widget = new Box({ controller: Object.fromEntries(names.map((name) => [name, note(name)])) });
    for (const type of [...Object.values(EnumFilterClearActionType), 9])
      widget.filterMenuHandler({ type, idx: 4 }, "at");
    expect(calls).toEqual([
      ["clearFiltersForVis", widget, [1, 0, 2, 3], "at"],
      ["applyKeepOnly", widget, "at", undefined, 4],
      ["clearFiltersForVis", widget, [1], "at"],
      ["clearLinkingFilter", { type: 3, idx: 4 }, "at"],
      ["clearFiltersForVis", widget, [0, 2], "at"],
      ["clearFiltersForVis", widget, [3], "at"],
    ]);
  });

  test("leaves the template limit or joins it", () => {
    const held = [{ data: [east], keepOnly: true }, { data: [west] }];
    const getSelectorDataFromTemplateLimit = vi.fn(() => held);
    const node = { data: { tpl: "limit" } };
    const widget = new Box({ node, model: { ...node, getSelectorDataFromTemplateLimit } });
    // The classes above hold the grid data itself as their model.
    const above = new Vis({ node, model: node.data, xtabModel: { getSelectorDataFromTemplateLimit } });
    for (const one of [widget, above]) {
      expect([one.getSelectorObjectsFromTemplateLimit(), one.getSelectorDataForKeepOnly(null, -2)]).toEqual([
        held,
        [held[1]],
      ]);
      expect(getSelectorDataFromTemplateLimit.mock.calls.splice(0)).toEqual([["limit"], ["limit"]]);
    }
    const added = { data: [item("Year", "2020")] };
    expect(widget.getSelectorDataForKeepOnly(added, -1)).toEqual([added]);
    expect(widget.getSelectorDataForKeepOnly([added], -2)).toEqual([held[1], added]);
    expect(widget.getSelectorDataForKeepOnly(null, 0)).toEqual([held[1]]);
    expect(widget.getSelectorDataForKeepOnly(null, 7)).toEqual(held);
    expect(getSelectorDataFromTemplateLimit).toHaveBeenLastCalledWith("limit");
    expect([widget.hasKeepOnly(null), widget.hasKeepOnly([]), widget.hasKeepOnly(held)]).toEqual([true, false, true]);
  });
});
