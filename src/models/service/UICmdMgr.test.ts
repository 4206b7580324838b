/*
 * Runs a real command manager and data service over held requests, so each test decides when the
 * server answers and which state id it gives. `execute` starts a command, `answer` settles a
 * request, and `history` shows what that did to the list of commands. The model is a stub whose
 * callbacks write to `told`, which gives the order of refreshes. A command has to be answered or
 * cancelled before the next starts, unless it was sent silently; otherwise the manager throws and
 * empties its history.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import type { ManipulationAction, UpdateExtras } from "../doc/service";
import { DocDataService } from "./DocDataService";
import { CMD_PHASE, type UICmd, type UICmdProps } from "./UICmd";
import { UICmdMgr } from "./UICmdMgr";

let { underWay, answer, cancelAll } = {} as ReturnType<typeof holdRequests>;
let manager: UICmdMgr;
let service: DocDataService;
let told: string[];
let uiState: string;

/** Notes when its callbacks run. */
const noting = (name: string) => ({ success: () => void told.push(name) });

beforeEach(() => {
  vi.useFakeTimers();
  ({ underWay, answer, cancelAll } = holdRequests());
  told = [];
  uiState = "start";
  // Model, controller and manager refer to one another, so the controller is made first and gets
  // its manager last.
  const controller: any = { onCmdMgrChanged() {} };
  const model = {
    controller,
    getZoomFactor: () => 1,
    getUIState: () => uiState,
    restoreUIState: (state: string) => void told.push(`shows ${state}`),
    // This callback and the next note different names, so a test can tell a full rebuild from a
    // mere update of the datasets.
    getRebuildCallback: () => noting("rebuilt"),
    getDatasetsUpdateCallback: () => noting("datasets"),
    addUpdateObjects(action: ManipulationAction, objects: object[]) {
      action.partialUpdate = { objects };
    },
  };
  service = new DocDataService({ model, stid: 0 });
  controller.cmdMgr = manager = new UICmdMgr({ model, controller, dataService: service });
});

/**
 * Naming a node makes the action partial, so a command that sends it doesn't count as a full
 * update.
 */
const partial = { act: "a", partialRetrieval: { nodes: ["N"] } };
/** What the last request asks of the server. */
const sent = () => JSON.parse(underWay.at(-1)!.params.params);

/**
 * Passes empty callbacks rather than none, because `submit` would otherwise fall back to the
 * rebuild callback; "rebuilt" in `told` therefore comes from an undo or redo. `props` may replace
 * the `execute` given here.
 */
function execute(
  props: UICmdProps & { action?: never } = {},
  action: ManipulationAction = partial,
  extras?: UpdateExtras,
) {
  manager.execute({
    execute(this: UICmd) {
      this.submit(action, {}, extras);
    },
    ...props,
  });
  return manager.curCmd!;
}
/** Runs commands one after the other; each leads to the next state of the document. */
function run(count: number, props?: UICmdProps): void {
  for (let n = 0; n < count; n++) {
    execute(props);
    answer({ stid: service.stid! + 1 });
  }
}
/**
 * The position is the index of the last command that is done, or -1 when none is: undoing two of
 * five commands moves it from 4 to 2.
 */
const history = () => [manager.cmds.length, manager.pos, manager.canUndo(), manager.canRedo()];

describe("the history", () => {
  it("goes back to the server's state before a command and forth to the one after it", () => {
    service.stid = 7;
    uiState = "before";
    execute();
    uiState = "after";
    // The two keys, split at the separator, become the nodes that undo and redo ask for. An empty
    // `data` object still counts as a tree that was brought, hence `treesToRender` 2 in the redo
    // below.
    answer({ stid: 8, pukeys: "N\u001EM", data: {} });
    expect(history()).toEqual([1, 0, true, false]);
    manager.undo();
    // Has no effect while the first undo waits for its answer: one request is under way.
    manager.undo();
    const retrieval = { nodes: ["N", "M"] };
    expect(underWay.length).toBe(1);
    expect(sent()).toMatchObject({ actions: [{ act: "undo", stid: 7, killJob: false }], partialRetrieval: retrieval });
    answer({ stid: 7 });
    expect([history(), told]).toEqual([
      [1, -1, false, true],
      ["rebuilt", "shows before"],
    ]);
    manager.redo();
    expect(sent()).toMatchObject({ actions: [{ act: "redo", stid: 8 }], style: { params: { treesToRender: 2 } } });
    answer({ stid: 8 });
    expect([history(), told.at(-1)]).toEqual([[1, 0, true, false], "shows after"]);
  });

  it("keeps a command that sends two requests at once", () => {
    manager.execute({
      execute() {
        this.submit(partial, {});
        this.submit(partial, {});
      },
    });
    answer({ stid: 1 });
    // The first answer has already completed the command, so this one adds no second entry, but it
    // still moves `redoStateId` on to 2.
    answer({ stid: 2 });
    expect([history(), manager.curCmd!.redoStateId]).toEqual([[1, 0, true, false], 2]);
  });

  it("keeps the last twenty commands", () => {
    const discard = vi.fn();
    run(1, { discard });
    run(19);
    expect(discard).not.toHaveBeenCalled();
    // The twenty-first command pushes out the oldest one, whose `discard` then runs.
    run(1);
    expect([discard.mock.calls.length, history()]).toEqual([1, [20, 19, true, false]]);
  });

  it("loses what was undone to a new command, but not to one that sends nothing", () => {
    run(5);
    for (let n = 0; n < 2; n++) {
      manager.undo();
      answer({ stid: 1 });
    }
    expect(history()).toEqual([5, 2, true, true]);
    execute({ execute() {} }).cancel();
    expect(history()).toEqual([5, 2, true, true]);
    // The two undone commands go and the new one takes their place: three that were left plus one
    // make four, at position 3.
    run(1);
    expect(history()).toEqual([4, 3, true, false]);
  });

  it("loses what was undone to a request outside of the commands, unless that changes nothing", () => {
    run(2);
    manager.undo();
    answer({ stid: 1 });
    service.downloadGridData({ nodeKey: "N" });
    expect(manager.canRedo()).toBe(true);
    service.saveRW({});
    expect(history()).toEqual([1, 0, true, false]);
  });

  it("ends when a command starts in another, and when one fails", () => {
    execute();
    expect(() => execute()).toThrow("Invalid state.");
    expect(history()).toEqual([0, -1, false, false]);
    // Each call adds a finished command and then a failing one. A spared code leaves both, so the
    // count grows by two; any other code empties the history. A list with 4294967295 spares code 6
    // too.
    const fail = (code: number, skipUICmdMgrOnFailure?: number[]) => {
      run(1);
      execute({}, partial, { skipUICmdMgrOnFailure });
      answer({ code }, false);
      return manager.cmds.length;
    };
    // Drops the request that the first command left unanswered.
    underWay.length = 0;
    expect([fail(5), fail(5, [5]), fail(6, [4294967295]), fail(6, [5])]).toEqual([0, 2, 4, 0]);
    expect(() => manager.execute({})).toThrow("Missing abstract method: zorvquib.qx.controllers.UICmd.execute");
    expect(manager.canRedo()).toBe(false);
  });
});

describe("a command", () => {
  it("may take several requests", () => {
    manager.execute({
      execute(this: UICmd) {
        this.submitInterim(partial, { success: () => void told.push("first") });
      },
    });
    answer({ stid: 1 });
    // After an interim answer the command stays current and can't be undone yet. The undo state is
    // taken at its first request only (0), the redo state from the latest answer (2).
    const cmd = manager.getInterimCmd()!;
    expect([cmd, manager.canUndo()]).toEqual([manager.curCmd, false]);
    cmd.submitUpdate(service.newUpdateWithoutCmd({ actions: partial }), CMD_PHASE.LAST);
    answer({ stid: 2 });
    expect([history(), cmd.undoStateId, cmd.redoStateId]).toEqual([[1, 0, true, false], 0, 2]);
  });

  it("refreshes on undo what its own answers have refreshed", () => {
    const undo = (action: ManipulationAction, stid: number) => {
      told = [];
      execute({}, action);
      answer({ stid, defn: {}, data: {} });
      manager.undo();
      const { style, partialRetrieval } = sent();
      answer({ stid: stid - 1 });
      return [style.params.treesToRender, partialRetrieval, told[0]];
    };
    // No `pukeys` came back for the partial action, so no trees are rendered and the datasets are
    // updated instead. The action below names no parts, which makes it a full update: the bits 1
    // for `defn` and 2 for `data` give 3.
    expect(undo(partial, 1)).toEqual([0, undefined, "datasets"]);
    expect(undo({ act: "a" }, 1)).toEqual([3, undefined, "rebuilt"]);
  });

  it("that is cancelled is taken back on the server", () => {
    run(1);
    execute();
    cancelAll();
    // `submit` puts the cancelling off with `later`, so the undo request goes out only once the
    // timers run.
    vi.advanceTimersByTime(0);
    expect(underWay[0]!.config.waitBoxCfg).toEqual({ message: expect.stringContaining("Canceling...") });
    expect(sent().actions).toMatchObject([{ act: "undo", stid: 1, killJob: true }]);
    answer({ stid: 1 });
    expect(history()).toEqual([1, 0, true, false]);
  });

  it("may undo its change in the page and need no answer; what is undone can still be redone", () => {
    const undo = () => {
      // Requests are blocked while the page undoes its own part, so this one throws. The true
      // answer then makes the undo silent, and the history moves before the server has answered.
      expect(() => service.saveRW({})).toThrow("ignoring all requests");
      return true;
    };
    run(1, { urInfo: { undo } });
    manager.undo();
    expect(history()).toEqual([1, -1, false, true]);
    expect(underWay[0]).toMatchObject({ params: { suppressData: true }, config: { silent: true } });
    // Neither can the server's wish to be asked again.
    answer({ status: 2 });
    answer({ stid: 0 });
    expect(history()).toEqual([1, -1, false, true]);
    // The block ended with the page's part, so this request does go out.
    service.saveRW({});
    expect(underWay.length).toBe(1);
  });

  it("may leave the next one no need to wait", () => {
    manager.execute({
      execute(this: UICmd) {
        this.submitSilent(partial);
      },
    });
    // A silent command enters the history before its request is sent; only `redoStateId` has to
    // wait for the answer.
    expect(manager.canUndo()).toBe(true);
    answer({ stid: 4 });
    expect(manager.cmds[0]).toMatchObject({ undoStateId: 0, redoStateId: 4 });
  });
});
