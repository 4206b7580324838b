import { beforeEach, describe, expect, it, vi } from "vitest";
import { EnumReadystate } from "../../core/loader";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { DocModel } from "../DocModel";
import type { DataNode, DocumentDefinition, UnitNode } from "../document";
import { joined, sampleAnswer, sampleDefinition, sampleLayout, showWidget } from "./document.fixture";

let model: DocModel;

function make(): void {
  const data = { layouts: [sampleLayout(), { k: "L2", sections: [] }] };
  model = new DocModel({ defn: sampleDefinition(), data, currlaykey: "L1" });
}

/** Opens the tree down to the units of the one subsection, as the document's view does. */
function units(skipsCache = false): Record<string, UnitNode> {
  let nodes = model.getChildren(null, skipsCache);
  for (let depth = 0; depth < 3; depth++) nodes = model.getChildren(nodes[0], skipsCache);
  return Object.fromEntries(nodes.map((node) => [node.k, node]));
}

beforeEach(() => {
  page.zorvApp = {};
  make();
});

describe("definitions", () => {
  it("become observable when they are looked up, once, where their type has something to tell", () => {
    const grid = model.getLayoutUnitDefn("grid")!;
    const told = vi.fn();
    (grid as any).attachEventListener("dsChange", undefined, told);
    grid.set!("n", "silent");
    grid.set!("ds", 1);
    expect(told).toHaveBeenCalledTimes(1);
    expect(grid).toMatchObject({ n: "silent", readyState: EnumReadystate.IDLE, _lkz: "L1" });
    expect(model.getLayoutUnitDefn("grid")).toBe(grid);
    expect(model.getRawLayoutUnitDefn("inner")!.scriptClass).toBeUndefined();
    expect(model.getLayoutUnitDefn("text")!.scriptClass).toBeUndefined();
    expect(model.getLayoutUnitDefn("toString")).toBeUndefined();
    expect(model.getLayoutUnitDefn("other")).toBeUndefined();
    expect(model.getLayoutUnitDefn("other", "L2")).toMatchObject({ _lkz: "L2" });
    // The layout stands for itself, and it is one object however it is asked for.
    expect(model.getLayoutUnitDefn("L1")).toBe(model.getCurrentLayoutDef());
  });

  it("take over an answer's members, and whoever listens goes on listening", () => {
    const grid = model.getLayoutUnitDefn("grid")!;
    const [part, told, mapChanged] = [
      model.getLayoutUnitDefn("both")! && model.getLayoutUnitDefn("both_0")!,
      vi.fn(),
      vi.fn(),
    ];
    (grid as any).attachEventListener("dsChange", undefined, told);
    model.attachEventListener("CGBMapChange", undefined, mapChanged);
    const fresh: DocumentDefinition = {
      layouts: [
        {
          k: "L1",
          cgbMap: { G: "ignored", H: "text" },
          units: {
            grid: { t: 521, n: "New", id: "from outside" },
            both: { t: 527, fmts: { gd: { width: "9px" } } },
            text: { t: 106, n: "not listed" },
            added: { t: 106 },
          },
        },
      ],
    };
    model.updateDefnCache(fresh, ["grid", "both", "unknown"]);
    grid.set!("ds", 2);
    expect(told).toHaveBeenCalledTimes(1);
    expect(grid.n).toBe("New");
    expect(part.fmts).toEqual({ width: "9px" });
    expect(model.getLayoutUnitDefn("text")!.n).toBeUndefined();
    expect(model.getLayoutUnitDefn("added")).toBeDefined();
    expect(mapChanged.mock.calls[0]![0].cgbMap).toEqual({ G: "grid", H: "text" });
    expect(model.getCGBMap()).toEqual({ G: "grid", H: "text" });
    model.updateDefnCache(undefined, ["grid"]);
    expect([grid.n, mapChanged.mock.calls.length]).toEqual(["New", 1]);
  });

  it("are found for several keys, and by name", () => {
    expect(model.getTargetDefn("")).toBeUndefined();
    expect(Object.keys(model.getTargetDefn(joined("grid", "gone"))!)).toEqual(["grid", "gone"]);
    expect(model.getUnitDefinitions("grid,text", ",")!["text"]).toBe(model.getLayoutUnitDefn("text"));
    expect(model.getTargetInfoWin(joined("grid", "window"))).toEqual(["window"]);
    const widget = showWidget(model.getWidgetId({ k: "grid", wid: 1 }), {});
    expect(model.getFirstUnitInstanceByName("Sales")).toBe(widget);
    expect(model.getFirstUnitInstanceByName("None")).toBeUndefined();
  });

  it("give defaults on a page that shows a single widget", () => {
    const alone = new DocModel({ defn: sampleDefinition(), data: {} });
    expect(alone.getZoomProps()).toEqual({ dpi: 96, zf: 1 });
    expect(alone.getChildren()).toEqual([]);
    expect(alone.getLayoutUnitDefn("grid")).toBeUndefined();
    expect(alone.getLayoutDataCache("")).toBeUndefined();
    expect(alone.getDataService()).toBeUndefined();
  });
});

it("answers for features, keys and waiting widths", () => {
  model.features["a"] = true;
  const asked = ["a", "a,!b", "a,b", "!a", "", "b"];
  expect(asked.filter((names) => model.hasFeatures(names))).toEqual(["a", "a,!b"]);
  expect([model.getNextKey(), model.getNextKey()]).toEqual(["W0", "W1"]);
  model.addAutoWidthID("x");
  expect([model.getAutoWidthIDs(), model.getAutoWidthIDs()]).toEqual([["x"], undefined]);
});

describe("unit nodes", () => {
  it("have ids made of layout, unit and instance", () => {
    const end = `*t${model.buildTime}`;
    const { text, grid, both } = units();
    expect(model.getChildren()[0]!.id).toBe(`*kL1${end}`);
    expect(text!.id).toBe(`*lL1*ktext${end}`);
    expect(grid!.id).toBe(`*lL1*kgrid*x1${end}`);
    expect(model.getWidgetId({ k: "grid", wid: 0 }, "")).toBe(`*kgrid*x0${end}`);
    // Also when only the second part is asked for.
    const [graph] = model.getChildren(both, false, 1, 1);
    expect(graph).toMatchObject({ k: "both", id: `*lL1*kboth*x1${end}_1`, data: { k: "both", wid: 1 } });
    expect(graph!.defn).toMatchObject({ t: 522, fmts: { width: "2px" } });
    expect(model.getChildren(both)[0]!.defn).toMatchObject({ t: 521, fmts: { width: "1px" }, txi: { a: 1 } });
  });

  it("come as a range or by keys, with the number of all", () => {
    const row: DataNode = { k: "L1", sections: [{ k: "a" }, { k: "b" }, { k: "c" }, { k: "a", wid: 2 }] };
    const keysOf = ({ nodes, total }: { nodes: UnitNode[]; total: number }) => [
      nodes.map(({ k }) => k).join(""),
      total,
    ];
    expect(keysOf(model.getChildren(row, true, 1, 2, true))).toEqual(["bc", 4]);
    expect(keysOf(model.getChildren(row, true, 2, 0, true))).toEqual(["ca", 4]);
    expect(keysOf(model.getChildrenByKey(row, true, ["c", "x", "a"], true))).toEqual(["ca", 4]);
    // An empty list counts as the children.
    expect(model.getChildren({ k: "L1", sections: [], subsections: [{ k: "a" }] })).toEqual([]);
  });

  it("leave out information windows, which are kept for later", () => {
    const { window } = units();
    expect(window).toBeUndefined();
    const node = model.getInfoWindow("Details")!;
    expect(node).toMatchObject({ k: "window", defn: { ifw: true }, p: { k: "row" } });
    const shown = vi.fn();
    model.attachEventListener("showInfoWin", undefined, shown);
    model.showInfoWin("window", "here", "h");
    model.showInfoWin("grid", "here", "h");
    expect(shown.mock.calls.map(([{ psId, psKey, anchor }]) => [psId, psKey, anchor])).toEqual([
      [node.id, "window", "here"],
    ]);
    // An answer brought new contents: looking at the parent again must not undo that.
    model.updateDataCache(sampleAnswer("new").data, { window: 1 });
    const held = model.getLayoutDataCache("L1")![node.id];
    units();
    expect(model.getLayoutDataCache("L1")![node.id]).toBe(held);
    expect(Object.keys(units(true))).toContain("window");
  });

  it("know the units around them, also once an answer has replaced them, which no request tells", () => {
    const { stack } = units();
    const inner = () => model.getChildren(model.getChildren(stack)[0])[0]!.data;
    for (const value of ["old", "new"]) {
      model.updateDataCache(sampleAnswer(value).data, { grid: 1, inner: 1 });
      const around: string[] = [];
      for (let at = inner()["parent"]; at; at = at.parent) around.push(at.k);
      expect(around.join()).toBe("p1,stack,row,rows,L1");
      expect(JSON.stringify({ ...inner() })).toBe(JSON.stringify({ ...inner(), parent: undefined }));
    }
    expect(inner()["value"]).toBe("new");
  });

  it("keep fixed page headers apart on phones, where they leave enough of the page", () => {
    const row = { t: 9, fmts: { height: "150px" } };
    const defn = {
      layouts: [{ k: "L", units: { h: { t: 6, dk: "-1" }, i: { t: 6 }, f: { t: 7, dk: -1 }, s: { t: 3 }, row } }],
    };
    const layout: DataNode = {
      k: "L",
      sections: ["h", "i", "s", "f"].map((k) => ({ k, subsections: [{ k: "row" }] })),
    };
    const phone = new DocModel({ defn, data: { layouts: [layout] }, currlaykey: "L" });
    const keys = (node = { ...layout }) =>
      [phone.getFixedHeaders(node), phone.getFixedFooters(node), phone.getNonFixedSections(node)].map((nodes) =>
        nodes.map(({ k }) => k).join(""),
      );
    expect(keys()).toEqual(["", "", "hisf"]);
    page.zorvApp.isMobile = true;
    const built = { ...layout };
    const hold = (h: number) => (page.zorvApp.getScreenDimensions = () => ({ h, w: 0 }));
    hold(616);
    expect([keys(), keys(built)]).toEqual(Array(2).fill(["h", "f", "is"]));
    // What has been built is only drawn anew.
    hold(360);
    expect([keys(), keys(built)]).toEqual([
      ["", "", "hisf"],
      ["h", "f", "is"],
    ]);
  });
});

describe("an answer", () => {
  /** Gives every unit on the way to the grid a widget, and the panel of the stack too. */
  function showAll(): Record<string, UnitNode> {
    const [layout] = model.getChildren();
    const [rows] = model.getChildren(layout);
    const [row] = model.getChildren(rows);
    const shown: Record<string, UnitNode> = { row: row!, ...units() };
    const [p1] = model.getChildren(shown["stack"]);
    for (const { id } of [layout!, rows!, row!, shown["grid"]!, shown["stack"]!, p1!]) showWidget(id, {});
    return { ...shown, p1: p1!, window: model.getInfoWindow("Details")! };
  }
  const idsOf = (...nodes: (UnitNode | undefined)[]) => Object.fromEntries(nodes.map((node) => [node!.id, true]));

  it("replaces the units that it is meant for, and names the widgets concerned", () => {
    const { row, grid, p1, window } = showAll();
    const [inner] = model.getChildren(p1);
    const ids = model.updateDataCache(sampleAnswer("new").data, { grid: 1, p1: 1, p2: 1, window: 1 });
    expect(ids).toEqual({
      upd: idsOf(grid, p1, inner, window),
      tgts: idsOf(grid, p1, window),
      secs: idsOf(row),
      def: { grid: true, p1: true, inner: true, window: true },
      ifws: { window: window!.id },
    });
    expect(units()["grid"]!.data["value"]).toBe("new");
    expect(model.getChildren(p1)[0]).toMatchObject({ id: inner!.id, data: { value: "new" } });
    expect(units()["selector"]!.data["ces"]).toEqual([]);
  });

  it("changes nothing without targets or a loaded layout", () => {
    const nothing = { upd: {}, tgts: {}, secs: {}, def: {}, ifws: {} };
    units();
    expect(model.updateDataCache(sampleAnswer("new").data)).toEqual(nothing);
    expect(model.updateDataCache({ layouts: [{ k: "L1" }] }, { grid: 1 })).toEqual(nothing);
    expect(units()["grid"]!.data["value"]).toBe("old");
  });

  it("leaves a panel out that isn't the selected one", () => {
    const { stack } = showAll();
    const { data } = sampleAnswer("new");
    const panels = [
      { k: "p2", wid: 1, objects: [{ k: "inner", wid: 2 }] },
      { k: "p1", wid: 1 },
    ];
    data!.layouts![0]!.sections![0]!.subsections![0]!.objects![2] = { k: "stack", wid: 1, selKey: "p1", panels };
    const { def, tgts } = model.updateDataCache(data, { stack: 1, p2: 1 });
    expect(def).toEqual({ stack: true, p1: true });
    expect(tgts).toEqual(idsOf(stack));
  });

  it("with a part of what nobody has seen yet leaves the rest there", () => {
    const [layout] = model.getChildren();
    const panelOf = (tree: any) => tree.sections[0].subsections[0].objects[2].panels[0];
    panelOf(model.data!.layouts![0]).objects.push({ k: "text" });
    model.updateDataCache(sampleAnswer("new").data, { inner: 1 });
    let node: UnitNode | undefined = model.getChildren(layout)[0];
    for (const k of ["row", "stack", "p1"]) node = model.getChildren(node).find((one) => one.k === k);
    const units = model.getChildren(node);
    expect([units.map(({ k }) => k), units[0]!.data["value"]]).toEqual([["inner", "text"], "new"]);
  });

  it("gives the document what it didn't hold yet, in a tree of its own", () => {
    const { data } = sampleAnswer("new");
    const row = data!.layouts![0]!.sections![0]!.subsections![0]!;
    row.objects!.push({ k: "added", objects: [{ k: "deep" }] });
    model.updateDataCache(data, { added: 1 });
    const held = model.data!.layouts![0]!.sections![0]!.subsections![0]!.objects!;
    expect(held.map(({ k }) => k).join()).toBe("grid,both,stack,window,text,selector,added");
    row.objects!.at(-1)!.objects!.push({ k: "later" });
    expect(held.at(-1)!.objects).toHaveLength(1);
  });

  it.each([
    ["a;b.c", { a: 2, b: { c: 2, d: 1 }, e: 1 }],
    ["!b.d", { a: 2, b: { c: 2, d: 1 }, e: 2 }],
    // What was asked for without a filter comes back with an empty one.
    ["", { a: 2, b: { c: 2 }, e: 2 }],
  ])("that brings a unit in part (%s) leaves its other members", (filter, expected) => {
    const { grid } = showAll();
    const held = grid!.data;
    Object.assign(held, { a: 1, b: { c: 1, d: 1 }, e: 1 });
    const { data } = sampleAnswer("new");
    Object.assign(data!.layouts![0]!.sections![0]!.subsections![0]!.objects![0]!, { a: 2, b: { c: 2 }, e: 2 });
    model.updateDataCache(data, { grid: 1 }, undefined, { data: { grid: filter } });
    expect(units()["grid"]!.data).toMatchObject(expected);
    expect(units()["grid"]!.data === held).toBe(filter !== "");
  });

  it("replaces a whole layout, which is then built from it", () => {
    units();
    const rebuilt = vi.fn();
    model.attachEventListener("rebuildLayout", undefined, rebuilt);
    model.loadLayout(sampleAnswer("new"), 1);
    expect(rebuilt.mock.calls[0]![0]).toMatchObject({ unloadCache: true, restoreIW: false });
    expect(units()["grid"]!.data["value"]).toBe("new");
    expect(model).toMatchObject({ bs: "state new", data: { elems: "new" }, currlaykey: "L1" });
    // Also one that isn't on show, and one that comes alone.
    model.replaceLayout("L2", { data: { layouts: [{ k: "L2", sections: [{ k: "fresh" }] }] } });
    expect(model.getChildren(model.getChildren()[1])[0]!.k).toBe("fresh");
    expect(model.getChildren().map(({ k }) => k)).toEqual(["L1", "L2"]);
  });

  it("leaves nothing of a layout that it replaces", () => {
    const other = model.getLayoutUnitDefn("other", "L2")!;
    const show = () => {
      const { grid, both } = units();
      model.getChildren(both);
      return grid!.defn!;
    };
    let [held, shown] = [show(), Object.keys(all).length];
    for (let n = 0; n < 3; n++) {
      model.loadLayout({ ...sampleAnswer("new"), defn: sampleDefinition() });
      const fresh = show();
      expect([held["destroyed"], fresh["destroyed"], Object.keys(all).length]).toEqual([true, undefined, shown]);
      expect(model.getInfoWindow("Details")!.defn!["destroyed"]).toBeUndefined();
      held = fresh;
    }
    expect([other["destroyed"], model.getLayoutUnitDefn("other", "L2")]).toEqual([undefined, other]);
  });

  it("adds a layout only when it is told to", () => {
    const layouts = [{ k: "L1" }, { k: "L3", units: {} }, { k: "L2" }];
    const keys = () => [model.data!.layouts!, model.defn!.layouts!].map((list) => list.map(({ k }) => k).join());
    model.replaceLayout("L3", { data: { layouts }, defn: { layouts } });
    expect(keys()).toEqual(["L1,L2", "L1,L2"]);
    model.replaceLayout("L3", { data: { layouts }, defn: { layouts } }, true);
    expect(keys()).toEqual(["L1,L3,L2", "L1,L3,L2"]);
    expect(model.getLayoutUnitDefn("L3", "L3")).toBeDefined();
  });
});
