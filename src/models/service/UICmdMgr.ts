import type { Props } from "../../core/classes";
import { scriptClass } from "../../core/classes";
import { Base } from "../../core/Obj";
import type { RequestCallbacks } from "../../host/request";
import type { ManipulationAction } from "../doc/service";
import type { DocRequests } from "./DocRequests";
import { CMD_ACT_TYPE, CMD_STATE, UICmd, type UICmdProps } from "./UICmd";
import type { UpdatedObject } from "./UpdateKeysConfig";

/** What commands need of the document's model. */
export interface CommandedDocument {
  getUIState(): unknown;
  restoreUIState(state: unknown): void;
  /** Builds the document's view anew from an answer. */
  getRebuildCallback(): RequestCallbacks;
  /** Shows the datasets anew. */
  getDatasetsUpdateCallback(): RequestCallbacks;
  /** Marks on an action what the page refreshes. */
  addUpdateObjects(action: ManipulationAction, objects: UpdatedObject[]): void;
}

const STATES = { IDLE: 1, BUSY: 2 } as const;

/**
 * The history of a document's commands: the controller that offers undo and redo makes it and shows it as its `cmdMgr`.
 * One command runs at a time.
 */
@scriptClass("zorvquib.qx.controllers.UICmdMgr")
export class UICmdMgr extends Base {
  static STATES = STATES;

  /** The oldest first. */
  declare cmds: UICmd[];
  /** Index of the last command that is done and not undone. */
  pos = -1;
  /** So many commands are kept. */
  size = 20;
  controller?: { onCmdMgrChanged?(): void };
  declare dataService: DocRequests;
  declare model: CommandedDocument;
  state: number = STATES.IDLE;
  /** The command that runs, or ran last. */
  curCmd?: UICmd;
  /** Undone commands that a new one cut off. They come back when it is cancelled before it has sent anything. */
  declare private delayed: UICmd[];

  override init(props?: Props): void {
    this.cmds = [];
    this.delayed = [];
    super.init(props);
  }

  /** Makes a command and runs it. */
  execute(props: UICmdProps): void {
    if (this.state !== STATES.IDLE) this.handleError();
    this.orReset(() => {
      const own = { undoUIState: this.model.getUIState(), action: CMD_ACT_TYPE.EXEC };
      const cmd = new UICmd({ ...own, ...props, mgr: this });
      this.delayed = this.cmds.splice(this.pos + 1);
      if (this.cmds.length >= this.size) this.cmds.shift()!.discard();
      this.pos = this.cmds.push(cmd) - 1;
      this.begin(cmd);
      cmd.execute();
    });
  }

  /** `killJob` stops what the server still does for the command. */
  undo(killJob?: boolean): void {
    if (!this.canUndo()) return;
    this.orReset(() => {
      const cmd = this.cmds[this.pos--]!;
      this.begin(cmd);
      cmd.action = CMD_ACT_TYPE.UNDO;
      cmd.redoUIState = this.model.getUIState();
      cmd.undoRedo(killJob);
    });
  }

  redo(): void {
    if (!this.canRedo()) return;
    this.orReset(() => {
      const cmd = this.cmds[++this.pos]!;
      this.begin(cmd);
      cmd.action = CMD_ACT_TYPE.REDO;
      cmd.undoUIState = this.model.getUIState();
      cmd.undoRedo();
    });
  }

  canUndo(): boolean {
    return this.state === STATES.IDLE && this.pos >= 0;
  }

  canRedo(): boolean {
    return this.state === STATES.IDLE && this.pos < this.cmds.length - 1;
  }

  /** The running command when it waits for its next request. */
  getInterimCmd(): UICmd | undefined {
    const cmd = this.cmds[this.pos];
    return this.state === STATES.BUSY && cmd?.state === CMD_STATE.INTERIM ? cmd : undefined;
  }

  isUndoRedo(): boolean {
    return this.state === STATES.BUSY && this.curCmd?.action !== CMD_ACT_TYPE.EXEC;
  }

  // Told by the data service and the commands

  /** A request outside of any command changes the document: what was undone can't be redone any more. */
  onSubmitUpdates(): void {
    if (this.state !== STATES.IDLE) return;
    for (const cmd of this.cmds.splice(this.pos + 1)) cmd.discard();
    this.tellController();
  }

  onSuccess(cmd: UICmd): void {
    if (this.state === STATES.IDLE) this.handleError();
    if (cmd !== this.curCmd) this.handleError("Wrong command");
    this.state = STATES.IDLE;
    this.discardDelayed();
    this.tellController();
  }

  onFailure(): void {
    this.discardDelayed();
    this.reset();
  }

  /** Takes the command out of the history, and back on the server when that has heard of it. */
  onCancel(cmd: UICmd, killJob?: boolean): void {
    // The history may have been reset meanwhile, or gone on.
    if (this.cmds.at(-1) !== cmd) return;
    this.state = STATES.IDLE;
    if (cmd.submitCount) {
      this.undo(killJob);
      this.discardDelayed();
    } else this.pos--;
    if (this.cmds.at(-1) === cmd) this.cmds.pop()!.discard();
    this.cmds.push(...this.delayed);
    this.delayed = [];
    this.tellController();
  }

  reset(): void {
    for (const cmd of this.cmds) cmd.discard();
    this.cmds = [];
    this.pos = -1;
    this.curCmd = undefined;
    this.state = STATES.IDLE;
    this.tellController();
  }

  resetState(): void {
    this.state = STATES.IDLE;
  }

  handleError(message = "Invalid state."): never {
    this.reset();
    throw new Error(message);
  }

  private begin(cmd: UICmd): void {
    this.curCmd = cmd;
    this.state = STATES.BUSY;
  }

  private orReset(work: () => void): void {
    try {
      work();
    } catch (error) {
      this.reset();
      throw error;
    }
  }

  private discardDelayed(): void {
    for (const cmd of this.delayed) cmd.discard();
    this.delayed = [];
  }

  private tellController(): void {
    this.controller?.onCmdMgrChanged?.();
  }
}
