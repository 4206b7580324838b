import { scriptClass } from "../../core/classes";
import { addCSRFTokenToTaskParams, getPersistedParams } from "../../core/loader";
import { Base } from "../../core/Obj";
import { type AnyMap, err, now } from "../../core/root";
import { dom } from "../../widgets/dom";
import { page } from "../page";
import { toQuery } from "../query";
import { isUnreadable, UNREADABLE_ANSWER } from "../request";
import {
  decodeHeaders,
  isSessionExpired,
  makeFailedRequest,
  type PreviousRequest,
  readAnswer,
  type WebCallbacks,
} from "./answers";
import { routeToWebServer } from "./jsonp";

/** Sends one request at a time over the web, to the page's own server. */
@scriptClass("zorvquib.SimpleXHR")
export class SimpleXHR extends Base {
  /** Adds what the server wants with every task. */
  isTask = true;
  /** False blocks the page until the answer is there. */
  async = true;
  /** The request under way. */
  declare xhr?: XMLHttpRequest;
  /** The last answer. */
  declare response?: any;

  request(
    method: string,
    baseUrl: string,
    callback?: WebCallbacks | null,
    params: AnyMap = {},
    webServerURL?: string | null,
    isResourceFeed?: unknown,
  ): void {
    const routed = routeToWebServer(params, callback, webServerURL, isResourceFeed);
    if (routed) this.sendXhr({ method, baseUrl, callback, params: routed });
  }

  /** Stops the request under way; its callbacks don't run. Answers whether there was one. */
  cancel(): boolean {
    const { xhr } = this;
    if (!xhr) return false;
    this.xhr = undefined;
    xhr.onloadend = xhr.onprogress = null;
    xhr.abort();
    return true;
  }

  protected sendXhr(request: PreviousRequest): void {
    const method = request.method.toUpperCase();
    const { xhrHeaders, ...params } = this.isTask ? this.addTaskParams(request.params) : { ...request.params };
    Object.assign(params, getPersistedParams());
    const encoded = toQuery(params);
    const url = request.baseUrl || (this.isTask && page.zorvConfig.taskURL) || "";
    const xhr = this.createXhr();
    xhr.open(method, method === "GET" && encoded ? `${url}?${encoded}` : url, this.async);
    for (const name in xhrHeaders) xhr.setRequestHeader(name, xhrHeaders[name]);
    if (method === "POST") xhr.setRequestHeader("Content-type", "application/x-www-form-urlencoded");
    const { callback } = request;
    if (callback?.progress && this.reportsProgress(xhr)) xhr.onprogress = (event) => callback.progress!(event);
    this.dispatch(xhr, request, this.async, method === "POST" ? encoded : null);
  }

  protected createXhr(): XMLHttpRequest {
    try {
      return new XMLHttpRequest();
    } catch {
      throw new Error("zorvquib.SimpleXHR: Could not create an XHR object.");
    }
  }

  protected reportsProgress(xhr: XMLHttpRequest): boolean {
    return "upload" in xhr && !dom.isSafari;
  }

  protected dispatch(xhr: XMLHttpRequest, request: PreviousRequest, isAsync: boolean, body: string | FormData | null) {
    this.xhr = xhr;
    const receive = () => {
      this.xhr = undefined;
      this.receive(xhr, request);
    };
    if (isAsync) {
      xhr.onloadend = receive;
      xhr.send(body);
      return;
    }
    try {
      xhr.send(body);
    } catch {
      // No connection: the status, which is 0 then, tells it as it does for requests that don't block.
    }
    receive();
  }

  private addTaskParams(given: AnyMap): AnyMap {
    const params: AnyMap = { taskContentType: "json", taskEnv: "xhr", ...given, xts: now() };
    const app = page.zorvApp;
    if (app?.name) params[app.name] = app.servletState ?? page.zorvConfig.servletState ?? "";
    return addCSRFTokenToTaskParams(params);
  }

  private receive(xhr: XMLHttpRequest, request: PreviousRequest): void {
    const { callback, params } = request;
    if (typeof callback !== "object" || !callback) return;
    const app = page.zorvApp;
    const isExpired = isSessionExpired(xhr);
    try {
      if (xhr.status === 200 || xhr.status === 304) {
        const { status, responseText: text } = xhr;
        this.response = callback.textResponse ? text : readAnswer(text);
        const isLost = callback.needsAnswer && isUnreadable(text, true);
        if (isLost) callback.failure?.(makeFailedRequest(status, "", UNREADABLE_ANSWER));
        else callback.success?.(this.response, xhr);
      } else if (xhr.status === 0) callback.unreachable?.(xhr);
      else if (isExpired && app?.onSessionExpired) app.onSessionExpired(request);
      else {
        decodeHeaders(xhr);
        callback.failure?.(xhr);
      }
    } catch (error) {
      err(error as Error);
      throw error;
    } finally {
      callback.complete?.();
      if (!isExpired && !params.notRestartSessionManager) app?.sessionManager?.restart();
    }
  }
}
