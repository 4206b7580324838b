import { beforeEach, describe, expect, it, vi } from "vitest";
import { holdRequests, type ServerApp } from "../../../simulator/serverApp.fixture";
import { seeded } from "../../core/random.fixture";
import type { RequestRecord } from "../../host/request";
import { DocModel } from "../DocModel";
import type { Edits } from "../doc/edits";
import type { ManipulationAction, UpdateExtras } from "../doc/service";
import { DocDataService } from "./DocDataService";
import { Update } from "./Update";

let app: ServerApp;
let { underWay, answer, cancelAll } = {} as Omit<ReturnType<typeof holdRequests>, "app">;
let model: DocModel;
let service: DocDataService;
let heard: string[];

const page = globalThis as any;

beforeEach(() => {
  heard = [];
  ({ app, underWay, answer, cancelAll } = holdRequests({
    modelFactory: { newDataService: (_kind: string, props: object) => new DocDataService(props) },
  }));
  page.zorvMobileApp = {
    isOnline: () => true,
    showProgress: () => heard.push("shown"),
    hideProgress: () => heard.push("hidden"),
  };
  model = new DocModel({ defn: {}, data: {}, bs: "first", mid: "M" });
  service = model.getDataService() as DocDataService;
});

const taskOf = ({ params }: RequestRecord) => params;
const changeIn = (record: RequestRecord) => JSON.parse(record.params.params);
const hear = () => {
  const note = (name: string) => () => void heard.push(name);
  return { success: note("success"), failure: note("failure"), complete: note("complete"), canceled: note("canceled") };
};

describe("a change of the document", () => {
  const send = (actions?: ManipulationAction | ManipulationAction[], extras?: UpdateExtras) => {
    service.submitUpdates(actions, {}, extras);
    return underWay.at(-1)!;
  };

  it("goes out as one task with the document's state", () => {
    const { params, config } = send();
    expect(params).toMatchObject({ taskId: "quibRWManipulation", rwb: "first", messageID: "M", stateID: -1 });
    expect(params.params).toBe('{"actions":[],"style":{"params":{"treesToRender":2}}}');
    expect(params).toMatchObject({ zoomFactor: 1 });
    expect(params).not.toHaveProperty("updateChanges");
    expect(config).toMatchObject({ showProgress: true, waitBoxCfg: { showCancel: true }, preserveUndo: false });
  });

  it("follows its options and leaves them as they are", () => {
    const shared = { showProgress: true, waitBoxCfg: { title: "T" } };
    const extras = {
      config: shared,
      message: "Wait",
      hideCancel: true,
      noUpdate: true,
      params: { suppressData: true },
    };
    const { params, config } = send(undefined, { ...extras, style: { name: "S", params: { treesToRender: 3 } } });
    expect(JSON.parse(params.params).style).toEqual({ name: "S", params: { treesToRender: 3 } });
    expect(params.suppressData).toBe(true);
    expect(config).toMatchObject({ preserveUndo: true, waitBoxCfg: { title: "T", message: "Wait" } });
    expect(config.waitBoxCfg).not.toHaveProperty("showCancel");
    expect(shared).toEqual({ showProgress: true, waitBoxCfg: { title: "T" } });
  });

  it("says once for all actions what comes back, unless one action wants everything", () => {
    const actions = () => [
      service.getUpdateTemplateAction("N", { act: "sort", selectors: ["S"] }),
      { act: "b", partialRetrieval: { nodes: ["N"] } } as ManipulationAction,
    ];
    const given = actions();
    const partial = changeIn(send(given));
    expect(partial).toMatchObject({ partialRetrieval: { nodes: ["N"] }, partialUpdate: { selectors: ["S"] } });
    expect(partial.actions[1]).toEqual({ act: "b" });
    // The caller may send them again.
    expect(given).toEqual(actions());
    const whole = changeIn(send([{ ...given[1]!, disablePU: true }]));
    expect(whole).toMatchObject({ actions: [{ act: "b", partialRetrieval: { nodes: ["N"] } }] });
    expect([whole.partialRetrieval, whole.actions[0].disablePU]).toEqual([undefined, undefined]);
  });

  it("is asked for again until the server has finished, and is one request to the caller", () => {
    service.submitUpdates({ act: "a" }, hear());
    answer({ status: 2, bs: "second" });
    expect(underWay.length).toBe(1);
    expect(changeIn(underWay[0]!).actions).toEqual([]);
    expect(taskOf(underWay[0]!).rwb).toBe("second");
    expect(heard).toEqual(["shown", "shown"]);
    answer({ status: "2" });
    answer({ status: 1 });
    expect(heard).toEqual(["shown", "shown", "shown", "success", "complete", "hidden"]);
  });

  it("fails when the server never finishes", () => {
    service.submitUpdates({ act: "a" }, hear());
    let count = 0;
    for (; underWay.length; count++) answer({ status: 2 });
    expect(count).toBe(11);
    expect(heard.filter((name) => name !== "shown")).toEqual(["failure", "hidden", "complete", "hidden"]);
    expect(app.errors).toMatchObject([{ message: expect.stringContaining("Request timed out.") }]);
  });
});

describe("the document's state", () => {
  it("is that of the last answer which tells one", () => {
    service.getPageByTree();
    answer({ bs: "of no account" });
    service.saveRW({});
    answer({ bs: "second", mid: "N", stid: 0, cbKey: "K" });
    expect([service.rwb, model.bs, service.msgId, service.stid, service.cbKey]).toEqual([
      "second",
      "second",
      "N",
      0,
      "K",
    ]);
    service.saveRW({});
    answer({ bs: "", mid: "" });
    expect([service.rwb, service.msgId, service.stid]).toEqual(["second", "N", 0]);
  });

  it("stays while a command undoes its changes in the page", () => {
    service.blockRequests = true;
    expect(() => service.saveRW({}, hear())).toThrow(
      "The data service is currently ignoring all requests to the server.",
    );
    expect([underWay, heard]).toEqual([[], []]);
  });
});

/** An editable grid as the document knows it: each edit stores a record under the key of its cell. */
class Sheet {
  updatedCellsMap: Edits = {};
  constructor(readonly id: string) {}
  edit(cell: string): void {
    model.deltaUpdate(this);
    this.updatedCellsMap[cell] = { r: "", v: { v: cell, dv: cell } };
  }
  getUpdates(): string {
    return Object.keys(this.updatedCellsMap).join("");
  }
  clear(): void {
    this.updatedCellsMap = {};
  }
}

describe("the user's edits", () => {
  const carried = ({ params }: RequestRecord): string[] => params.updateChanges?.match(/\[\d+\]/g) ?? [];

  it.each<[name: string, ...ends: (() => void)[]]>([
    ["fails", () => answer({ message: "No" }, false)],
    ["is cancelled", () => cancelAll()],
    ["times out", () => answer({ status: 4 })],
    ["gets an error page for an answer", () => answer("<html>Bad gateway</html>")],
    ["gets nothing for an answer", () => answer(null)],
    ["is not finished, and then fails", () => answer({ status: 2 }), () => answer({}, false)],
  ])("go out again when their request %s", (_name, ...ends) => {
    const sheet = new Sheet("s");
    sheet.edit("[1]");
    service.submitUpdates({ act: "a" });
    expect(carried(underWay[0]!)).toEqual(["[1]"]);
    for (const end of ends) end();
    expect(underWay).toEqual([]);
    service.saveRW({});
    expect(carried(underWay[0]!)).toEqual(["[1]"]);
    answer();
    service.saveRW({});
    expect([carried(underWay[0]!), sheet.getUpdates()]).toEqual([[], ""]);
  });

  it("stay when nothing could be sent", () => {
    new Sheet("s").edit("[1]");
    const { serverProxy } = app;
    app.serverProxy = undefined;
    service.saveRW({});
    app.serverProxy = serverProxy;
    service.saveRW({});
    expect(carried(underWay[0]!)).toEqual(["[1]"]);
  });

  /** Requests that overlap and end in every way, in any order. */
  it("all reach the server, and none of them after it has them", () => {
    const random = seeded(11);
    for (let round = 0; round < 200; round++) {
      const sheets = [new Sheet(`${round}a`), new Sheet(`${round}b`)];
      const received = new Set<string>();
      const made: string[] = [];
      /** Request id → the edits that the requests before it took along, when the server had not finished these. */
      const held = new Map<string, string[]>();
      const respond = (record: RequestRecord, status: number) => {
        const edits = [...carried(record), ...(held.get(record.id) ?? [])];
        const before = underWay.length;
        app.serverProxy!.response(record.id, status > 0, { status });
        if (status === 1) for (const edit of edits) received.add(edit);
        if (underWay.length > before) held.set(underWay.at(-1)!.id, edits);
      };
      for (let step = 0; step < 15; step++) {
        const chosen = random(8);
        if (chosen < 2) {
          made.push(`[${made.length}]`);
          sheets[random(2)]!.edit(made.at(-1)!);
        } else if (chosen < 4) service.submitUpdates({ act: "a" });
        else if (chosen === 4 && !random(3)) cancelAll();
        else if (underWay.length) {
          const [record] = underWay.splice(random(underWay.length), 1);
          respond(record!, [0, 1, 1, 2, 4][random(5)]!);
        }
      }
      cancelAll();
      service.saveRW({});
      for (const edit of carried(underWay[0]!)) {
        expect(received).not.toContain(edit);
        received.add(edit);
      }
      answer();
      expect([...received].sort()).toEqual(made.sort());
      expect(sheets.map((sheet) => sheet.getUpdates())).toEqual(["", ""]);
    }
  });

  it("are handed to the phone app as they are made, or to the server without it", () => {
    const transport = { applyTransactionMarkRow: vi.fn(), applyTransactionDataChange: vi.fn() };
    page.zorvMobileTransport = transport;
    const mark = { nodeKey: "N", sliceId: 3, rowOrdinal: 5, actionType: 2 };
    const change = { nodeKey: "N", cells: [{ newValue: "7" }], autoRefresh: false };
    service.txMarkRows(mark, hear());
    service.txChangeData(change, hear());
    expect(underWay.map(taskOf)).toMatchObject([
      { taskId: "markRow", ...mark },
      { taskId: "changeData", ...change },
    ]);
    app.isNativeAndroid = true;
    service.txMarkRows(mark);
    service.txChangeData(change);
    expect(underWay.length).toBe(2);
    expect(transport.applyTransactionMarkRow).toHaveBeenCalledWith("N", 3, 5, 2);
    // A text field has no slice; the phone app can't take an absent value.
    expect(transport.applyTransactionDataChange).toHaveBeenCalledWith("N", null, '[{"newValue":"7"}]', false);
  });

  it("go along once more when the server has said nothing to them, which is no failure", () => {
    const sheet = new Sheet("s");
    sheet.edit("[1]");
    service.txChangeData({ nodeKey: "N", cells: [{}] }, hear());
    answer(null);
    expect(heard).toEqual(["success", "complete"]);
    service.saveRW({});
    expect(carried(underWay[0]!)).toEqual(["[1]"]);
    answer();
    expect(sheet.getUpdates()).toBe("");
  });

  it("are all submitted, also those whose own requests are lost", () => {
    const sheet = new Sheet("s");
    sheet.edit("[1]");
    service.txChangeData({ nodeKey: "N", cells: [{}] });
    underWay.length = 0;
    sheet.edit("[2]");
    service.sendTransactionActions({ keyContext: "K", actions: 8 });
    expect(carried(underWay[0]!)).toEqual(["[1]", "[2]"]);
    answer();
    service.saveRW({});
    expect([carried(underWay[0]!), sheet.getUpdates()]).toEqual([[], ""]);
  });

  it("are submitted with the transaction that waits; who handles the answer handles errors", () => {
    service.sendTransactionActions({ keyContext: "K", actions: 8, txrcd: { pending: 1, timestamp: 5 } });
    const transaction = { taskId: "DocTransaction", rwb: "first", keyContext: "K", messageID: "M" };
    expect(taskOf(underWay[0]!)).toMatchObject({ ...transaction, actions: 8, isPending: 1, timestamp: 5 });
    answer({ message: "No" }, false);
    service.sendTransactionActions({ keyContext: "K", actions: 4 }, {});
    expect(taskOf(underWay[0]!)).not.toHaveProperty("isPending");
    answer({ message: "Neither" }, false);
    expect(app.errors.map(({ message }) => message)).toEqual(["No"]);
    // Its sender must not take it for submitted.
    service.sendTransactionActions({ keyContext: "K", actions: 8 }, hear());
    answer({ status: 4 });
    expect(heard).toEqual(["failure", "complete"]);
  });
});

describe("an update", () => {
  const trees = (treesToRender: number) => ({ style: { params: { treesToRender } } });

  it("gathers actions, callbacks and options for one request", () => {
    const shared = { success: () => heard.push("first") };
    const update = service.newUpdateWithoutCmd({ callback: shared });
    update.add({ act: "a" }, { success: () => heard.push("second") }, trees(1));
    update.addUpdate(new Update({ actions: [{ act: "b" }], extras: trees(2) }));
    expect(update.setTreesToRender(0)).toBe(3);
    update.submit();
    expect(changeIn(underWay[0]!)).toMatchObject({ actions: [{ act: "a" }, { act: "b" }], ...trees(3) });
    heard = [];
    answer();
    expect(heard.slice(0, 2)).toEqual(["first", "second"]);
    expect(Object.keys(shared)).toEqual(["success"]);
  });

  it("goes through the command that it belongs to", () => {
    const cmd = { submit: vi.fn() };
    service.submitCmd(cmd, { actions: { act: "a" } });
    expect(cmd.submit).toHaveBeenCalledWith([{ act: "a" }], {}, {});
    expect(underWay).toEqual([]);
  });

  it("leaves the data out when it asks for no tree", () => {
    const extras: UpdateExtras[] = [trees(0), trees(2), {}];
    for (const one of extras) service.addSuppressData(one);
    expect(extras.map(({ params }) => params)).toEqual([{ suppressData: true }, undefined, undefined]);
  });
});
