/** The document's model, its data service and the simulated server together. */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { connectServer, type ServerApp } from "../../../simulator/serverApp.fixture";
import { registry } from "../../core/registry";
import { DocModel } from "../DocModel";
import type { Edits } from "../doc/edits";
import type { DocumentAnswer, UnitNode } from "../document";
import type { GridData } from "../gridData";
import { ResultSetDocumentModel } from "../ResultSetDocumentModel";
import { DocDataServiceXt } from "../reports/DocDataServiceXt";
import { linkGrid } from "../xtab/linkedGrid.fixture";
import { ViewerDocXtabModel } from "../xtab/ViewerDocXtabModel";
import type { UICmd } from "./UICmd";
import { UICmdMgr } from "./UICmdMgr";

const page = globalThis as any;
let app: ServerApp;
const settle = () => vi.advanceTimersByTimeAsync(10_000);

beforeEach(() => {
  vi.useFakeTimers();
  page.zorvMobileApp = {
    showProgress() {},
    hideProgress() {},
    getOrientation: () => 1,
    isOnline: () => true,
  };
  app = connectServer({
    modelFactory: {
      newDataService: (_kind: string, props: object) => new DocDataServiceXt(props),
      newPromptsModel: () => ({}),
    },
  });
});

/** Opens the document with a grid of regions, which selects in a grid of countries. */
async function open() {
  const controller: any = { getContentDimensions: () => ({ w: 300, h: 200 }) };
  const model = new ResultSetDocumentModel({ controller });
  model.execute({ did: "regions" });
  await settle();
  model.currlaykey = "L1";
  return model;
}

/** The unit as the page would show it now. */
function unitOf(model: DocModel, key: string): UnitNode {
  const find = (parent?: UnitNode): UnitNode | undefined => {
    for (const node of model.getChildren(parent) as UnitNode[]) {
      const found = node.k === key ? node : find(node);
      if (found) return found;
    }
    return undefined;
  };
  return find()!;
}
const dataOf = (model: DocModel, key: string) => unitOf(model, key).data as GridData;
const rowsOf = ({ gts, ghs }: GridData) =>
  (ghs?.rhs?.items ?? []).map(({ items = [] }) => gts!.row![0]!.es![items[0]!.idx]!.n!);
const valuesOf = ({ gvs }: GridData, column = 0) =>
  (gvs?.items ?? []).map(({ items = [] }) => Number(items[column]!.rv));

/** The model of one of the document's grids, as its widget makes it. */
function gridOf(docModel: DocModel, key: string): ViewerDocXtabModel {
  const data = linkGrid(dataOf(docModel, key));
  const model = new ViewerDocXtabModel({ docModel, xtab: { k: key, sid: 1 } });
  model.set("data", data);
  return model;
}

/** Takes over the units that an answer brings, as the document's controller does. */
const updating = (model: DocModel) =>
  model.newCallback({
    success: ({ data, pukeys }: DocumentAnswer) => void model.partialUpdate(data, model.getTargetDefn(pukeys)),
  });

const headerOf = (grid: ViewerDocXtabModel, name: string) =>
  grid.data!.ghs!.rhs!.items!.map(({ items }) => items![0]!).find(({ _e }) => _e!.n === name)!;

describe("in a document", () => {
  it("a selection in one grid filters the other", async () => {
    const model = await open();
    const regions = gridOf(model, "W11");
    const refreshed = vi.fn();
    model.attachEventListener("partialUpdate", undefined, refreshed);
    const choose = async (...names: string[]) => {
      model.slice(regions.getAction(names.map((name) => headerOf(regions, name)))!.a);
      await settle();
      return rowsOf(dataOf(model, "W12"));
    };
    const asia = ["Afghanistan", "Bangladesh", "India", "Pakistan"];
    expect(await choose("South Asia")).toEqual(asia);
    expect(refreshed.mock.lastCall![0].ids.def).toEqual({ W12: true });
    expect(await choose("South Asia", "Asia-Pacific")).toEqual(expect.arrayContaining([...asia, "Japan"]));
  });

  it("nothing in place of the document or of a change is a failure that is told", async () => {
    const heard: string[] = [];
    const callbacks = {
      success: () => heard.push("success"),
      failure: ({ message }: { message?: string }) => heard.push(message!),
      complete: () => heard.push("complete"),
    };
    const model = await open();
    app.server.settings.server = "empty";
    model.execute({ did: "regions" }, callbacks);
    await settle();
    const text = "The server's answer can't be read. Please try again later.";
    expect(heard.splice(0)).toEqual([text, "complete"]);
    model.slice({ type: 111, eid: "u;", ctlKey: "C1", tks: "W12" });
    model.getDataService()!.submitUpdates({ act: "format" }, callbacks);
    await settle();
    expect(heard).toEqual([text, "complete"]);
    expect(app.errors.map(({ message }) => message)).toEqual([text, text, text]);
    expect(rowsOf(dataOf(model, "W12")).length).toBeGreaterThan(3);
  });

  it("a document that is damaged inside is a failure that is told", async () => {
    vi.spyOn(console, "error").mockReturnValue();
    const { request } = app.server;
    app.server.request = (payload: string, id: string, answer: (ok: boolean, data?: any) => void) =>
      request.call(app.server, payload, id, (ok: boolean, data: any) =>
        answer(ok, data?.defn ? { ...data, defn: { layouts: {} } } : data),
      );
    const heard: string[] = [];
    const hear = (name: string) => (error?: any) => void heard.push(`${name} ${error?.message ?? ""}`.trim());
    const model = new ResultSetDocumentModel({ controller: { getContentDimensions: () => ({ w: 300, h: 200 }) } });
    model.execute({ did: "regions" }, { success: hear("success"), failure: hear("failure") });
    await settle();
    const message = "The server's answer can't be read. Please try again later.";
    expect([heard, app.errors.map((error) => error.message)]).toEqual([[`failure ${message}`], [message]]);
  });

  it("a grid is sorted, pivoted and drilled into", async () => {
    const model = await open();
    const countries = () => gridOf(model, "W12");
    countries().sort(
      countries().getSortAction(countries().data!.ghs!.chs!.items![0]!.items![0]!, false),
      updating(model),
    );
    await settle();
    expect(rowsOf(countries().data!).slice(0, 3)).toEqual(["China", "India", "United States"]);
    const move = { act: "pivot", nodeKey: "W12", unitId: "life", unitType: 4, unitPos: 1 };
    countries().pivot(move, updating(model));
    await settle();
    expect(countries().data!.gts!.col![0]!.es!.map(({ n }) => n)).toEqual(["Life expectancy", "Population"]);
    const drill = gridOf(model, "W11").getDrillAction([headerOf(gridOf(model, "W11"), "America")], {
      k: "country",
      dpi: 0,
    });
    gridOf(model, "W11").drillGrid({ ...drill, nodeKey: "W11" }, updating(model));
    await settle();
    expect(rowsOf(dataOf(model, "W11"))).toContain("Canada");
    expect(rowsOf(dataOf(model, "W11"))).not.toContain("France");
  });

  it("changes are undone and done again", async () => {
    const model = await open();
    const service = model.getDataService() as DocDataServiceXt;
    const document = Object.assign(model, {
      restoreUIState() {},
      getRebuildCallback: () => ({ success: (answer: DocumentAnswer) => model.loadLayout(answer) }),
      getDatasetsUpdateCallback: () => ({}),
      addUpdateObjects() {},
    });
    const manager = new UICmdMgr({ model: document, dataService: service });
    model.controller.cmdMgr = manager;
    const first = () => rowsOf(dataOf(model, "W12"))[0];
    const sort = { act: "sort", sortKey: "12!country!country-key!21!!1", isAsc: false };
    manager.execute({
      execute(this: UICmd) {
        this.submit(service.getUpdateTemplateAction("W12", sort), updating(model));
      },
      urInfo: { callback: updating(model) },
    });
    await settle();
    const shown = [first()];
    for (const step of ["undo", "redo"] as const) {
      manager[step]();
      await settle();
      shown.push(first());
    }
    expect(shown).toEqual(["Venezuela", "Afghanistan", "Venezuela"]);
  });
});

describe("edits", () => {
  /** Writes values into the first column as an editable grid does. */
  class Sheet {
    id = "sheet";
    updatedCellsMap: Edits = {};
    constructor(private readonly model: DocModel) {}
    enter(row: number, v: number): void {
      this.model.deltaUpdate(this);
      this.updatedCellsMap[row] = { r: 0, v: { v, dv: v } };
    }
    getUpdates(): string {
      const cells = Object.entries(this.updatedCellsMap).map(
        ([row, { v }]) =>
          `<cli cordinal="0" metric_id="population"><updt types="2" rordinal="${row}" value="${v.v}"/></cli>`,
      );
      return cells.length ? `<gr rw_tree_type="1" rw_node_key="W12" slice_id="1">${cells.join("")}</gr>` : "";
    }
    clear(): void {
      this.updatedCellsMap = {};
    }
  }
  const populations = (model: DocModel) => valuesOf(dataOf(model, "W12")).slice(0, 2);

  it("are calculated with, discarded or submitted", async () => {
    const model = await open();
    const sheet = new Sheet(model);
    const [first, second] = populations(model);
    sheet.enter(0, 5);
    model.sendTransactionUpdates();
    await settle();
    expect(populations(model)).toEqual([5, second]);
    model.sendTransactionActions("", 4);
    await settle();
    expect(populations(model)).toEqual([first, second]);
    sheet.enter(1, 6);
    model.sendTransactionActions("", 8);
    await settle();
    model.sendTransactionActions("", 4);
    await settle();
    expect([populations(model), sheet.getUpdates()]).toEqual([[first, 6], ""]);
    expect(app.errors).toEqual([]);
  });

  it("stay in their document when a chart of it is sorted while it is open twice", async () => {
    const model = await open();
    await open();
    model.slice({ type: 111, eid: "hSouth Asia;region", ctlKey: "C1", tks: "W12" });
    await settle();
    const rows = rowsOf(dataOf(model, "W12"));
    new Sheet(model).enter(0, 5);
    model.getDataService()!.applySorts("W12", 2, [{ id: "", fid: "", asc: false }]);
    await settle();
    model.sendTransactionActions("", 8);
    await settle();
    expect([rowsOf(dataOf(model, "W12")), populations(model)[0], app.errors]).toEqual([rows, 5, []]);
  });

  it("survive whatever happens to their requests", async () => {
    const model = await open();
    const sheet = new Sheet(model);
    sheet.enter(0, 5);
    for (const server of ["failing", "garbled", "empty"] as const) {
      app.server.settings.server = server;
      model.sendTransactionUpdates();
      await settle();
    }
    app.server.settings.server = "silent";
    model.sendTransactionUpdates();
    await settle();
    app.cancelRequests();
    // Nobody waits for the first one, but for what leads the server back after that.
    expect(app.errors.length).toBe(2);
    app.server.settings.server = "normal";
    model.slice({ type: 111, eid: "u;", ctlKey: "C1", tks: "W12" });
    sheet.enter(1, 6);
    await settle();
    expect(populations(model)[0]).toBe(5);
    model.sendTransactionUpdates();
    await settle();
    expect(populations(model)).toEqual([5, 6]);
  });
});

it("a graph's picture comes with what is under the finger", async () => {
  const model = await open();
  const service = model.getDataService() as DocDataServiceXt;
  const drawn = vi.fn();
  const tapped = vi.fn();
  service.getRWGraphImage({ k: "W11", w: 60, h: 50, encodeImage: true }, { success: drawn });
  service.handleUserSingleTap(1, "W11", 5, 49, false, { success: tapped });
  await settle();
  expect(drawn.mock.calls[0]![0]).toMatch(/^data:image\/png;base64,iVBOR/);
  // Only the phone app knows.
  expect(tapped).not.toHaveBeenCalled();
  app.onMobileDevice = () => true;
  service.handleUserSingleTap(1, "W11", 5, 49, false, { success: tapped });
  await settle();
  expect(tapped.mock.calls[0]![0].Areas).toMatchObject([{ Text: expect.stringContaining("America: ") }]);
});

it("a grid on a page of its own gets its further rows", async () => {
  const model = new DocModel({ defn: { layouts: [{ k: "L1", loaded: true, units: { W5: { t: 115 } } }] }, data: {} });
  const grid = { id: "theGrid", dataDownloaded: vi.fn(), dataDownloadErr: vi.fn() };
  registry.add(grid);
  const fetch = { xtabId: "theGrid", nodeKey: "W5", rowPosition: 101, maxRows: 50, memo: { blockNum: 2 } };
  model.downloadGridData(fetch);
  await settle();
  const [{ data }, memo] = grid.dataDownloaded.mock.calls[0]!;
  expect([data.rw.row.bb, data.gvs.items.length, memo]).toEqual([101, 50, { blockNum: 2 }]);
  expect(grid.dataDownloadErr).not.toHaveBeenCalled();
});
