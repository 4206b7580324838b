import { type Props, scriptClass } from "../../core/classes";
import { type AnyMap, attempt } from "../../core/root";
import { clone } from "../../core/util/clone";
import { hash } from "../../core/util/hash";
import type { FailedRequest } from "./answers";
import { QueuedXHR } from "./QueuedXHR";

interface CacheEntry {
  url: string;
  params: AnyMap;
  res: any;
}

/** Answers for every call of the page. */
const globalCache: CacheEntry[] = [];

/** The receivers of an answer may change its members: each gets a copy of its own. */
const copyAnswer = (answer: any) =>
  Array.isArray(answer) ? answer.slice() : answer && typeof answer === "object" ? hash.copy(answer) : answer;

/** A request that a widget owns; its callbacks are members. */
@scriptClass("zorvquib.AjaxCall")
export class AjaxCall extends QueuedXHR {
  static readonly CACHELEVEL_LOCAL = "local";
  static readonly CACHELEVEL_GLOBAL = "global";

  method = "POST";
  /** The task address of the page when it is empty. */
  url = "";
  declare params?: AnyMap;
  /** Takes the answer from the cache when it is there. */
  readCache = false;
  writeCache = false;
  /** "local" keeps the answers for this object alone. */
  cacheLevel = "";
  /** Waits for this object's running request instead of cancelling it. */
  useQueue = false;
  declare private localCache: CacheEntry[];

  onsuccess?(answer: any, request?: XMLHttpRequest): void;
  onerr?(request: FailedRequest): void;
  oncomplete?(): void;
  oncancel?(): void;

  override init(props?: Props): void {
    this.localCache = [];
    super.init(props);
  }

  /** Stops the request without a word: the owner is on its way out. */
  override destroy(): void {
    this.queue = [];
    this.oncancel = undefined;
    this.cancel();
  }

  send(): void {
    const { url, writeCache } = this;
    const { xts: _time, ...params } = this.params ?? {};
    const cache = this.cacheLevel === AjaxCall.CACHELEVEL_LOCAL ? this.localCache : globalCache;
    const kept = this.readCache && cache.find((entry) => entry.url === url && hash.equals(entry.params, params));
    if (kept) {
      this.response = copyAnswer(kept.res);
      this.onsuccess?.(this.response);
      return;
    }
    const asked = clone(params) ?? {};
    this.request(
      this.method,
      url,
      {
        success: (answer, request) => {
          if (writeCache) cache.push({ url, params: asked, res: copyAnswer(answer) });
          this.onsuccess?.(answer, request);
        },
        failure: (request) => this.onerr?.(request),
        complete: () => this.oncomplete?.(),
      },
      this.params,
      !this.useQueue,
    );
  }

  protected override stopAll(): boolean {
    const isStopped = super.stopAll();
    attempt(() => this.oncancel?.());
    return isStopped;
  }
}
