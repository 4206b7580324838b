import { type Props, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { type AnyMap, attempt, type Lacking, now } from "../core/root";
import { page } from "./page";
import { mark } from "./profiling";
import {
  isUnreadable,
  type RequestCallbacks,
  type RequestConfig,
  type RequestRecord,
  readError,
  reportFailure,
  type ServerTransport,
  type TaskParams,
  UNREADABLE_ANSWER,
  wrapCallbacks,
} from "./request";
import { type FailedRequest, readHttpError, type UploadConfig, type WebCallbacks } from "./web/answers";
import { xhr } from "./web/QueuedXHR";
import { SimpleXHR } from "./web/SimpleXHR";

/** Counts the requests of the page: two in the same millisecond need different ids. */
let requestCount = 0;
/** The graphs of the page that are loading their pictures. */
const loadingGraphs = new Set<string>();

/** What answers an application object's requests, which may be a host's own. */
export type AnyServerProxy = Lacking<ServerProxy, "leaveAddresses" | "requests" | "showProject">;

/** Sends server tasks through its transport and keeps each one until it is answered or cancelled. */
@scriptClass("zorvquib.ServerProxy")
export class ServerProxy extends Obj {
  declare transport: ServerTransport;
  /** Request id → what is on its way. */
  declare requests: Map<string, RequestRecord>;

  override init(props?: Props): void {
    this.requests = new Map();
    super.init(props);
  }

  /** Answers the request's id. */
  request(
    callbacks: RequestCallbacks | null | undefined,
    params: TaskParams,
    cancelPrevious?: boolean,
    config: RequestConfig = {},
  ): string {
    const id = `${now()}${params.taskId}${requestCount++}`;
    const wrapped = wrapCallbacks(callbacks, { complete: (id) => this.deleteRequest(id as string) });
    // In the new set only: callers send several requests with the same one.
    wrapped.canceled = () => {
      attempt(() => callbacks?.canceled?.());
      attempt(() => wrapped.complete!(true));
      return this.transport.cancelRequest(id);
    };
    try {
      if (cancelPrevious) this.cancelRequests();
      const record = this.createRequest(id, wrapped, params, config);
      wrapped.submission?.(id, false, record);
      this.submitRequest(record);
    } catch (error) {
      try {
        reportFailure(wrapped, error);
      } finally {
        wrapped.complete!(id);
      }
    }
    return id;
  }

  createRequest(id: string, callback: RequestCallbacks, params: TaskParams, config: RequestConfig): RequestRecord {
    const record: RequestRecord = { id, callback, params, config };
    this.requests.set(id, record);
    return record;
  }

  submitRequest(record: RequestRecord): void {
    this.transport.serverRequest(this.id, record.id, record);
  }

  /** Called by the transport or the host. An answer that nobody waits for any more is ignored. */
  response(id: string, ok: boolean, data?: any): void {
    mark(false, "AndroidServerTransport", "transportRequest");
    const record = this.getRequest(id);
    if (!record) return;
    record.gotResponse = true;
    const { callback } = record;
    try {
      if (ok && isUnreadable(data, callback.needsAnswer)) callback.failure?.({ message: UNREADABLE_ANSWER }, record);
      else if (ok && !data?.zorverr) callback.success?.(data, record);
      else callback.failure?.(readError(data), record);
    } finally {
      callback.complete?.(id);
    }
  }

  /** The transport names this operation to the host. Nothing in the page shows how far a request is. */
  progress(): void {}

  /**
   * Cancels every unanswered request, or only what people wait for. Answers whether they knew of one: it is stopped for them,
   * also when its answer is on its way into the page already.
   */
  cancelRequests(byPeople = false): boolean {
    const isKnown = ({ config }: RequestRecord) => config.isAwaited?.() ?? !config.silent;
    const records = [...this.requests.values()].filter((record) => !byPeople || isKnown(record));
    // Taken out first: a callback may send a new request, which must stay.
    for (const { id } of records) this.requests.delete(id);
    let isStopped = false;
    for (const record of records) {
      attempt(() => {
        if (record.gotResponse) return;
        if (isKnown(record)) isStopped = true;
        record.callback.canceled!();
      });
    }
    return isStopped;
  }

  /** Requests go out at once, and one that has gone out is only cancelled together with all others. */
  cancelRequest(_id: string): boolean {
    return false;
  }

  getRequest(id: string): RequestRecord | undefined {
    return this.requests.get(id);
  }

  deleteRequest(id: string): void {
    this.requests.delete(id);
  }

  hasRequests(): boolean {
    return this.requests.size > 0 || loadingGraphs.size > 0;
  }

  /** Sends a task over the web, without an id and beyond the reach of `cancelRequests`. */
  serverRequestParallel(params: TaskParams, callbacks: RequestCallbacks = {}, request = new SimpleXHR()): void {
    const fail = (failed: FailedRequest) => callbacks.failure?.(readHttpError(failed));
    request.request(
      "POST",
      page.zorvConfig.taskURL,
      {
        success: (answer) => callbacks.success?.(answer),
        failure: fail,
        unreachable: fail,
        complete: () => callbacks.complete?.(),
      },
      params,
    );
  }

  /** Posts a file over the web, in the page's shared queue. */
  upload(
    callbacks: WebCallbacks | null | undefined,
    params: AnyMap,
    data?: Blob | string | null,
    config?: UploadConfig,
    override?: boolean,
    webServerParams?: unknown,
    useCache?: boolean,
  ): void {
    xhr.upload("POST", page.zorvConfig.taskURL, callbacks, params, data, config, override, webServerParams, useCache);
  }

  /** The page shows something of that project from now on. */
  showProject(_id: string): void {}

  /** The servers of these projects have another address from now on. */
  leaveAddresses(_projectIds: string[]): void {}

  /** Whether the user will be asked for something before the request can go out. */
  userInteractionRequired(_record: RequestRecord): boolean {
    return false;
  }

  addLoadingGraph(key: string): void {
    loadingGraphs.add(key);
  }

  removeLoadingGraph(key: string): void {
    loadingGraphs.delete(key);
  }
}
