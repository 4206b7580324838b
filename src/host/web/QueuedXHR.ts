import { type Props, scriptClass } from "../../core/classes";
import { addCSRFTokenToTaskParams } from "../../core/loader";
import { type AnyMap, attempt, publish } from "../../core/root";
import { clone } from "../../core/util/clone";
import { hash } from "../../core/util/hash";
import { wrapCallbacks } from "../request";
import type { PreviousRequest, UploadConfig, WebCallbacks } from "./answers";
import { jsonp, routeToWebServer } from "./jsonp";
import { SimpleXHR } from "./SimpleXHR";

interface QueuedRequest extends PreviousRequest {
  useCache?: boolean;
  /** Of uploads. */
  data?: Blob | string | null;
  config?: UploadConfig;
}

/** An answer kept for requests with the same address and parameters. */
interface KeptAnswer {
  baseUrl: string;
  params: AnyMap;
  res: any;
}

/** How long a kept answer takes, in milliseconds: callers rely on getting it after their own call. */
const KEPT_ANSWER_DELAY = 10;

/** Sends requests and uploads one after the other. */
@scriptClass("zorvquib.QueuedXHR")
export class QueuedXHR extends SimpleXHR {
  /** What waits for the running request. */
  declare queue: QueuedRequest[];
  /** How many requests count as running. */
  requestCount = 0;
  declare lookup: KeptAnswer[];
  /** The callbacks of the running request: only its own end starts the next one. */
  declare private running?: WebCallbacks;

  override init(props?: Props): void {
    this.queue = [];
    this.lookup = [];
    super.init(props);
  }

  /** `override` cancels the running request and all that wait; otherwise this one waits too. */
  override request(
    method: string,
    baseUrl: string,
    callback?: WebCallbacks | null,
    params: AnyMap = {},
    override?: unknown,
    webServerURL?: string | null,
    isResourceFeed?: unknown,
    _webServerParams?: unknown,
    useCache?: boolean,
  ): void {
    const routed = routeToWebServer(params, callback, webServerURL, isResourceFeed);
    if (routed) this.start({ method, baseUrl, callback, params: routed, useCache }, override);
  }

  /** Posts the parameters and the data as a form with a file. */
  upload(
    method: string,
    baseUrl: string,
    callback: WebCallbacks | null | undefined,
    params: AnyMap,
    data?: Blob | string | null,
    config: UploadConfig = {},
    override?: unknown,
    _webServerParams?: unknown,
    useCache?: boolean,
  ): void {
    const withToken = addCSRFTokenToTaskParams({ ...params });
    this.start({ method, baseUrl, callback, params: withToken, useCache, data, config }, override);
  }

  /** Ends the turn of the running request and starts the next one. */
  advanceQueue(): void {
    this.running = undefined;
    this.requestCount = 0;
    const next = this.queue.shift();
    if (next) this.start(next);
  }

  /** Stops the running request and drops those that wait. Answers whether one was running. */
  override cancel(): boolean {
    const isStopped = this.stopAll();
    this.advanceQueue();
    return isStopped;
  }

  hasRequests(): boolean {
    return this.requestCount > 0 || jsonp.hasRequests();
  }

  protected stopAll(): boolean {
    const isStopped = super.cancel();
    this.running = undefined;
    const waiting = this.queue;
    // A new list first: what the callbacks send must stay.
    this.queue = [];
    for (const { callback } of waiting.reverse()) attempt(() => callback?.complete?.());
    return isStopped;
  }

  private start(request: QueuedRequest, override?: unknown): void {
    if (this.requestCount > 0) {
      if (!override) {
        this.queue.push(request);
        return;
      }
      this.stopAll();
    }
    this.requestCount = 1;
    if (request.useCache && this.answerFromCache(request)) return;
    const callback = this.takeTurn(request);
    try {
      if (request.config) this.sendForm({ ...request, callback }, request.config);
      else this.sendXhr({ ...request, callback });
    } catch (error) {
      // An address that can't be opened must not hold up the others.
      this.endTurn(callback);
      throw error;
    }
  }

  private takeTurn({ baseUrl, callback, params, useCache }: QueuedRequest): WebCallbacks {
    const own: WebCallbacks = { complete: () => this.endTurn(wrapped) };
    if (useCache) {
      // The caller may change the parameters before the answer comes.
      const asked = clone(params) ?? {};
      own.success = (res) => void this.lookup.push({ baseUrl, params: asked, res });
    }
    const wrapped = wrapCallbacks(callback, own);
    this.running = wrapped;
    return wrapped;
  }

  private endTurn(callback: WebCallbacks): void {
    if (this.running === callback) this.advanceQueue();
  }

  private answerFromCache({ baseUrl, callback, params }: QueuedRequest): boolean {
    const kept = this.lookup.find((one) => one.baseUrl === baseUrl && hash.equals(one.params, params));
    if (!kept) return false;
    setTimeout(() => callback?.success?.(kept.res), KEPT_ANSWER_DELAY);
    attempt(() => callback?.complete?.());
    this.advanceQueue();
    return true;
  }

  private sendForm(request: QueuedRequest, config: UploadConfig): void {
    const { baseUrl, callback, params, data } = request;
    const xhr = this.createXhr();
    const isAsync = !!config.async;
    xhr.open("POST", baseUrl, isAsync);
    if (config.authToken) {
      xhr.setRequestHeader("X-ZORV-AuthToken", config.authToken);
      if (params.projectId) xhr.setRequestHeader("X-ZORV-ProjectId", params.projectId);
    }
    const form = new FormData();
    for (const name in params) if (params[name] != null) form.append(name, params[name]);
    if (data) form.append("myFile", data instanceof Blob ? data : new Blob([data]), params.fileName ?? undefined);
    if (callback?.progress && this.reportsProgress(xhr)) {
      xhr.upload.onprogress = (event) => callback.progress!(event, config);
    }
    this.dispatch(xhr, request, isAsync, form);
  }
}

/** The queue that the whole page shares. */
export const xhr = publish("zorvquib.xhr", new QueuedXHR());
