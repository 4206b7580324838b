/** The transactions that were submitted while the device was offline, by project and document. */
import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { clone } from "../../core/util/clone";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import type { OwnedConfig, RequestCallbacks, ServerError, TaskParams } from "../../host/request";

const PENDING = "pending";
const FAILED = "failed";

interface Transaction {
  timestamp: string | number;
  n: string;
}

interface Project {
  /** Its ids in the device's configuration and on the server. */
  pid: string;
  realPid: string;
  pn: string;
  list: Record<string, QueuedDocument>;
}

export interface QueuedDocument {
  name: string;
  pending?: Transaction[];
  failed?: Transaction[];
  /** On the board's copies: the document's id, and its project. */
  id?: string;
  p?: Project;
}

/** What the board shows. Raises "recordChanged". */
@scriptClass("zorvquib.TransactionBoardModel")
export class BoardModel extends Obj {
  /** The keys name project and document: a copy of a project has the same documents. */
  docsTx: Record<string, QueuedDocument> = {};

  getOfflineRecords(key?: string): any {
    return key ? this.docsTx[key] : this.docsTx;
  }

  getKey(id: string, project = page.zorvApp.getCurrentProjectId()): string {
    return `${project} ${id}`;
  }

  tell(docsTx: Record<string, QueuedDocument>): void {
    this.docsTx = docsTx;
    this.raiseEvent({ name: "recordChanged", data: docsTx });
  }
}

const hasPending = ({ list }: Project): boolean => Object.values(list).some(({ pending }) => pending?.length);
const isEmpty = (map: object): boolean => !Object.keys(map).length;
const listOf = (isPending: boolean) => (isPending ? PENDING : FAILED);

@scriptClass("zorvquib.OfflineTransactionModel")
export class OfflineTransactionModel extends Obj {
  static readonly PENDING = PENDING;
  static readonly FAILED = FAILED;

  /** Real project id → project. */
  declare prjModel: Record<string, Project>;
  declare ntfBoardModel: BoardModel;
  emptyTransactionQueue = true;
  /** The phone app has sent everything the last time. */
  lastSubmission = false;

  override init(props?: Props): void {
    super.init(props);
    this.prjModel = {};
    this.ntfBoardModel = new BoardModel();
    this.refresh();
  }

  getBoardModel(): BoardModel {
    return this.ntfBoardModel;
  }

  hasOfflineTransactions(): boolean {
    return !this.emptyTransactionQueue;
  }

  /** Whether edits of that project wait to be sent. */
  hasPending(pid?: string): boolean {
    const project = Object.values(this.prjModel).find((one) => one.pid === pid);
    return !!project && hasPending(project);
  }

  /** Asks what waits. `next` runs once that is known. */
  refresh(next?: () => void): void {
    if (page.zorvApp.isHosted()) {
      this.take({});
      return;
    }
    const success = (queue?: Record<string, Record<string, QueuedDocument>>) => {
      this.take(queue ?? {});
      next?.();
    };
    // Whoever stops all requests means another one: nobody sees this one, and it takes no step back for itself.
    const callbacks = {
      success,
      failure: (error: ServerError) => page.zorvApp.onerror(error),
      canceled: () => this.refresh(next),
    };
    const options = { noTaskURL: true, skipLogin: true, silent: true } as const;
    this.request({ taskId: "getOfflineTransaction" }, callbacks, options);
  }

  private request(task: TaskParams, callbacks: RequestCallbacks, options: OwnedConfig): void {
    page.zorvApp.serverRequest(task, callbacks, options);
  }

  private take(queue: Record<string, Record<string, QueuedDocument>>): void {
    const { prjModel: projects } = this;
    this.emptyTransactionQueue = isEmpty(queue);
    let isChanged = false;
    for (const realPid of Object.keys(projects)) {
      if (queue[realPid]) continue;
      delete projects[realPid];
      isChanged = true;
    }
    for (const [realPid, list] of Object.entries(queue)) {
      const known = page.zorvApp.getConfiguration().getProjectByRealPid(realPid);
      if (!known) continue;
      const project = projects[realPid];
      if (project?.pid === known.pid && hash.equals(project!.list, list)) continue;
      projects[realPid] = { pid: known.pid!, realPid, pn: known.pn!, list };
      isChanged = true;
    }
    if (isChanged) this.tellBoard();
  }

  private tellBoard(): void {
    const documents: Record<string, QueuedDocument> = {};
    for (const project of Object.values(this.prjModel)) {
      // Copies: a project and its documents must not hold each other.
      for (const [id, document] of Object.entries(project.list)) {
        documents[this.ntfBoardModel.getKey(id, project.pid)] = { ...clone(document)!, id, p: project };
      }
    }
    this.ntfBoardModel.tell(documents);
  }

  private taskFor(name: string, key: string, isPending: boolean, timeStamp: string | number) {
    const { p, id: documentId } = this.ntfBoardModel.docsTx[key]!;
    return { project: p!, task: { taskId: name, projectId: p!.realPid, documentId, isPending, timeStamp } };
  }

  /** Fetches the document as it was with the transaction's changes. */
  editTransactionRecord(
    key: string,
    isPending: boolean,
    timeStamp: string | number,
    callbacks: RequestCallbacks,
  ): void {
    const { project, task } = this.taskFor("editOfflineTransaction", key, isPending, timeStamp);
    const { w: availableWidth, h: availableHeight } = page.zorvApp.getContentDimensions();
    const options = { projectId: project.pid, skipLogin: true };
    this.request({ ...task, availableWidth, availableHeight }, callbacks, options);
  }

  deleteTransactionRecord(
    key: string,
    isPending: boolean,
    timeStamp: string | number,
    callbacks: RequestCallbacks,
  ): void {
    const { task } = this.taskFor("deleteOfflineTransaction", key, isPending, timeStamp);
    const success = () => {
      const left = this.forget(key, isPending, timeStamp);
      callbacks.success?.(left);
    };
    this.request(task, { ...callbacks, success }, { noTaskURL: true, skipLogin: true });
  }

  /** Answers what is left of the list. */
  private forget(key: string, isPending: boolean, timeStamp: string | number): Transaction[] {
    const { docsTx } = this.ntfBoardModel;
    const name = listOf(isPending);
    const document = docsTx[key];
    const { p: project, id = "" } = document ?? {};
    // The board may have been filled anew meanwhile.
    if (!document || !project) return [];
    for (const one of [document, project.list[id]]) {
      if (one) one[name] = one[name]?.filter(({ timestamp }) => String(timestamp) !== String(timeStamp));
    }
    if (document.pending?.length || document.failed?.length) return document[name] ?? [];
    delete docsTx[key];
    delete project.list[id];
    if (isEmpty(project.list)) delete this.prjModel[project.realPid];
    if (isEmpty(docsTx)) this.emptyTransactionQueue = true;
    this.ntfBoardModel.tell(docsTx);
    return [];
  }

  /** Has the phone app send what waits, project by project. */
  submitOfflineTransaction(): void {
    if (this.lastSubmission && this.emptyTransactionQueue) return;
    for (const project of Object.values(this.prjModel)) {
      if (hasPending(project)) page.zorvApp.submitTransactionQueue(project.realPid, "submitOfflineTransaction");
    }
  }

  onSubmitDone(ok: boolean): void {
    this.lastSubmission = ok;
    this.refresh();
  }
}
