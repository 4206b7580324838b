import type { Props } from "../../core/classes";
import { scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Base } from "../../core/Obj";
import { emptyFn, getMissingFn } from "../../core/root";
import { array } from "../../core/util/array";
import { EnumWebAPIErrorCodes } from "../../host/errorCodes";
import { type RequestCallbacks, type ServerError, wrapCallbacks } from "../../host/request";
import type { ManipulationAction, UpdateExtras } from "../doc/service";
import type { DocumentAnswer } from "../document";
import { splitKeys } from "../elementIds";
import type { Actions } from "./actions";
import type { RetrievalHint } from "./RetrievalKeysConfig";
import type { UICmdMgr } from "./UICmdMgr";
import type { Update } from "./Update";
import type { PartialUpdate, UpdatedObject } from "./UpdateKeysConfig";

export const CMD_ACT_TYPE = { UNDO: 1, EXEC: 2, REDO: 3 } as const;
export const CMD_STATE = { BUSY: 1, INTERIM: 2, DONE: 3, SILENT: 4, CANCELED: 5 } as const;
/** Which of a command's requests one is. */
export const CMD_PHASE = { FIRST: 1, MIDDLE: 2, LAST: 3 } as const;

/** What the creator of a command says about its undo and redo. */
export interface UndoInfo {
  /** Takes the answers; by default the whole document is built anew. */
  callback?: RequestCallbacks;
  /** Options of the requests; worked out from the command's own answers when they are absent. */
  extras?: UpdateExtras;
  treesToRender?: number;
  /** The answers always bring the whole document. */
  disablePU?: boolean;
  /** The nodes that the answers bring; those of the command's own answers join them. */
  puKeys?: string[];
  extraPuKeys?: string[];
  puObjs?: UpdatedObject[];
  puFilters?: RetrievalHint["filters"];
  /** Nothing has to be refreshed. */
  silent?: boolean;
  /** What the page does by itself. A true answer makes the request silent. */
  undo?(): unknown;
  redo?(): unknown;
}

export interface UICmdProps extends Props {
  /** Runs with the command as receiver, and sends its changes with `submit` or the like. */
  execute?(this: UICmd): void;
  discard?(): void;
  urInfo?: UndoInfo;
}

const silentExtras = (): UpdateExtras => ({
  params: { suppressData: true },
  preserveUndo: true,
  config: { silent: true },
});

const DEFN = 1;
const DATA = 2;
const BOTH = 3;

/** Whether the answer to an action can bring less than the whole document. */
function isPartial({ partialRetrieval, partialUpdate }: ManipulationAction): boolean {
  const { nodes, selectors, objects }: PartialUpdate = partialUpdate ?? {};
  return [partialRetrieval?.nodes, nodes, selectors, objects].some((keys) => keys?.length);
}

function codeOf(error: ServerError): number {
  const code = Number.parseInt(String(error.code), 10);
  if (!Number.isNaN(code)) return code;
  return Number.parseInt(error.getResponseHeader?.("X-ZORV-TaskErrorCode"), 10);
}

/** A change of the document that can be undone: it remembers the server's states before and after it. */
@scriptClass("zorvquib.qx.controllers.UICmd")
export class UICmd extends Base {
  static CMD_ACT_TYPE = CMD_ACT_TYPE;
  static CMD_STATE = CMD_STATE;
  static CMD_PHASE = CMD_PHASE;

  declare mgr: UICmdMgr;
  action: number = CMD_ACT_TYPE.EXEC;
  state: number = CMD_STATE.INTERIM;
  undoStateId?: number;
  redoStateId?: number;
  /** What the page showed before and after. */
  undoUIState?: unknown;
  redoUIState?: unknown;
  declare urInfo: UndoInfo;
  /** How many requests have gone out. */
  submitCount = 0;
  /** The trees that answers have brought, as bits. */
  answeredTrees = 0;
  /** A request has changed the document in a way that shows everywhere. */
  isFullUpdate = false;
  resetsMgr = false;
  private isComplete = false;

  execute: (this: UICmd) => void = getMissingFn();
  /** The command leaves the history. */
  discard: () => void = emptyFn;

  override init(props?: Props): void {
    super.init(props);
    // The answers add to it.
    this.urInfo = { ...this.urInfo };
  }

  /** Sends changes. After the answer to a request of the last phase the command is done. */
  submit(
    actions: Actions,
    callbacks?: RequestCallbacks | null,
    extras?: UpdateExtras | null,
    phase: number = CMD_PHASE.LAST,
  ): void {
    const { mgr } = this;
    const given = callbacks ?? mgr.model.getRebuildCallback();
    const isLast = phase === CMD_PHASE.LAST;
    const list = array.ensureArray(actions);
    this.state = CMD_STATE.BUSY;
    this.isFullUpdate ||= list.some(({ disablePU }) => disablePU) || !list.some(isPartial);
    mgr.dataService.submitUpdates(
      list,
      {
        ...given,
        submission: () => this.onSubmission(),
        success: (answer, record) => {
          if (this.action !== CMD_ACT_TYPE.EXEC) mgr.handleError();
          this.takeAnswer(answer);
          this.state = isLast ? CMD_STATE.DONE : CMD_STATE.INTERIM;
          given.success?.(answer, record);
          if (isLast) this.completeSubmit();
        },
        failure: (error, record) => {
          const spared: number[] = extras?.skipUICmdMgrOnFailure ?? [];
          if (!spared.includes(codeOf(error)) && !spared.includes(EnumWebAPIErrorCodes.E_UNUSED)) mgr.onFailure();
          given.failure?.(error, record);
        },
        canceled: () => {
          given.canceled?.();
          mgr.dataService.later(() => this.cancel(true));
        },
        complete: (id) => {
          if (isLast) this.release();
          given.complete?.(id);
        },
      },
      extras,
    );
  }

  submitUpdate({ actions, callback, extras }: Update, phase?: number): void {
    this.submit(actions, callback, extras, phase);
  }

  /** Another request of the command follows. */
  submitInterim(actions: Actions, callbacks?: RequestCallbacks | null, extras?: UpdateExtras | null): void {
    this.submit(actions, callbacks, extras, CMD_PHASE.MIDDLE);
  }

  /** Sends changes that the page shows already; the next command need not wait for the answer. */
  submitSilent(actions: Actions): void {
    const { mgr } = this;
    this.state = CMD_STATE.SILENT;
    mgr.onSuccess(this);
    this.redoUIState = mgr.model.getUIState();
    mgr.dataService.submitUpdates(
      actions,
      {
        submission: () => this.onSubmission(),
        success: (answer) => {
          this.state = CMD_STATE.DONE;
          this.redoStateId = answer?.stid ?? mgr.dataService.stid;
        },
        failure: () => mgr.onFailure(),
      },
      silentExtras(),
    );
  }

  undoRedo(killJob?: boolean): void {
    const { mgr, urInfo, action } = this;
    if (action === CMD_ACT_TYPE.EXEC) mgr.handleError();
    const isUndo = action === CMD_ACT_TYPE.UNDO;
    const request: ManipulationAction = isUndo
      ? { act: "undo", stid: this.undoStateId, killJob: !!killJob }
      : { act: "redo", stid: this.redoStateId };
    if (this.changePage(isUndo) || urInfo.silent) this.undoRedoSilently(request);
    else this.undoRedoAndRefresh(request, isUndo, killJob);
  }

  /** Of several requests that could be the last one, the first to be answered ends the command. */
  completeSubmit(): void {
    if (this.isComplete) return;
    this.isComplete = true;
    const { mgr } = this;
    this.state = CMD_STATE.DONE;
    mgr.onSuccess(this);
    this.finishUndoInfo();
    this.redoUIState = mgr.model.getUIState();
    if (this.resetsMgr) mgr.reset();
  }

  cancel(killJob?: boolean): void {
    this.state = CMD_STATE.CANCELED;
    if (this.isFullUpdate) this.answeredTrees = BOTH;
    this.finishUndoInfo();
    this.mgr.onCancel(this, killJob);
  }

  /** After this command nothing can be undone. */
  resetCmdMgrOnComplete(): void {
    this.resetsMgr = true;
  }

  /** One value while the command is executed or redone, another while it is undone. */
  getStateValue<T>(done: T, undone: T): T {
    return this.action === CMD_ACT_TYPE.UNDO ? undone : done;
  }

  private onSubmission(): void {
    if (!this.submitCount++) this.undoStateId = this.mgr.dataService.stid;
  }

  private takeAnswer(answer?: DocumentAnswer): void {
    const { urInfo } = this;
    this.redoStateId = answer?.stid ?? this.mgr.dataService.stid;
    this.answeredTrees |= (answer?.defn ? DEFN : 0) | (answer?.data ? DATA : 0);
    if (urInfo.disablePU || !answer?.pukeys) return;
    urInfo.puKeys = [...(urInfo.puKeys ?? []), ...splitKeys(answer.pukeys), ...(urInfo.extraPuKeys ?? [])];
    delete urInfo.extraPuKeys;
  }

  /** The manager is free again, unless it has gone on with another command. */
  private release(): void {
    if (this.mgr.curCmd === this) this.mgr.resetState();
  }

  private finishUndoInfo(): void {
    const { urInfo, mgr } = this;
    if (urInfo.extras) return;
    let treesToRender = urInfo.treesToRender ?? this.answeredTrees;
    if (!urInfo.disablePU && !this.isFullUpdate && !urInfo.puKeys?.length) {
      treesToRender = 0;
      urInfo.callback = wrapCallbacks(mgr.model.getDatasetsUpdateCallback(), urInfo.callback ?? {});
    }
    urInfo.extras = { style: { params: { treesToRender } } };
  }

  /** Has the page undo or redo its own part, which must send nothing. Answers whether nothing is left to refresh. */
  private changePage(isUndo: boolean): boolean {
    const { urInfo, mgr } = this;
    mgr.dataService.blockRequests = true;
    try {
      return !!(isUndo ? urInfo.undo?.() : urInfo.redo?.());
    } finally {
      mgr.dataService.blockRequests = false;
    }
  }

  private undoRedoSilently(request: ManipulationAction): void {
    const { mgr } = this;
    const success = () => {
      this.state = CMD_STATE.DONE;
    };
    this.state = CMD_STATE.SILENT;
    // The manager must still be busy: a request of an idle one would drop what can be redone.
    const callbacks = { success, failure: () => mgr.onFailure() };
    mgr.dataService.submitUpdates({ ...request, disablePU: true }, callbacks, silentExtras());
    if (mgr.curCmd === this) mgr.onSuccess(this);
  }

  private undoRedoAndRefresh(request: ManipulationAction, isUndo: boolean, killJob?: boolean): void {
    const { mgr, urInfo } = this;
    const { puKeys: nodes, puObjs, puFilters: filters } = urInfo;
    if (nodes?.length) request.partialRetrieval = { nodes, filters };
    if (puObjs) mgr.model.addUpdateObjects(request, puObjs);
    if (!nodes?.length && !puObjs) request.disablePU = true;
    const own: RequestCallbacks = {
      success: () => {
        this.state = CMD_STATE.DONE;
        mgr.onSuccess(this);
        mgr.model.restoreUIState(isUndo ? this.undoUIState : this.redoUIState);
      },
      failure: () => mgr.onFailure(),
      complete: () => this.release(),
    };
    const extras: UpdateExtras = { ...urInfo.extras };
    if (isUndo) extras.hideCancel = true;
    if (isUndo && killJob) extras.message = desc(14586, "Canceling...");
    this.state = CMD_STATE.BUSY;
    mgr.dataService.submitUpdates(
      request,
      wrapCallbacks(urInfo.callback ?? mgr.model.getRebuildCallback(), own),
      extras,
    );
  }
}
