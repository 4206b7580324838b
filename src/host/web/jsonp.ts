import type { AnyMap } from "../../core/root";
import { now, publish, zorvquib } from "../../core/root";
import { page } from "../page";
import { toQuery } from "../query";
import { isSessionExpired, makeFailedRequest, type WebCallbacks } from "./answers";

/** What the server hands to the page's function. */
interface ScriptAnswer {
  status: number;
  content?: any;
  errorCode?: number | string;
  errorMsg?: string;
}

/** Asks web servers other than the page's own: the answer is a script that calls a function of the page. */
export const jsonp = publish("zorvquib.jsonp", {
  /** Numbers the functions. */
  jsc: now(),
  /** For an answer, in milliseconds. */
  timeToWait: 20000,
  requestCount: 0,

  request(url: string, params: AnyMap, callback: WebCallbacks = {}): void {
    const name = `jsonp${jsonp.jsc++}`;
    const sent = { ...params, jsonp: `${name}(@R@);`, taskContentType: "jsonp", taskEnv: "jsonp", xts: now() };
    const script = document.createElement("script");
    script.src = `${url}?${toQuery(sent)}`;

    const end = (answer?: ScriptAnswer) => {
      clearTimeout(timer);
      jsonp.requestCount--;
      // A script that comes too late still finds its function, which then does nothing.
      if (answer) delete zorvquib.global[name];
      else zorvquib.global[name] = () => delete zorvquib.global[name];
      script.remove();
      try {
        if (!answer) callback.timeout?.();
        else if (answer.status === 200) callback.success?.(answer.content);
        else fail(answer);
      } finally {
        callback.complete?.();
      }
    };
    const fail = ({ status, errorCode, errorMsg }: ScriptAnswer) => {
      const failed = makeFailedRequest(status, errorCode, errorMsg);
      const app = page.zorvApp;
      if (!app?.onSessionExpired || !isSessionExpired(failed)) callback.failure?.(failed);
      else
        (callback.onSessionExpired ? callback : app).onSessionExpired!({
          method: "GET",
          baseUrl: url,
          callback,
          params,
        });
    };
    const timer = setTimeout(end, jsonp.timeToWait);
    zorvquib.global[name] = (answer?: ScriptAnswer) => end(answer ?? undefined);
    jsonp.requestCount++;
    document.head.prepend(script);
  },

  hasRequests: (): boolean => jsonp.requestCount > 0,
});

/**
 * Sends a request for another web server on its way: as a script, or through the page's own server when that one feeds
 * resources. Answers the parameters with which the page's server is to be asked, if it is.
 */
export function routeToWebServer(
  params: AnyMap,
  callback: WebCallbacks | null | undefined,
  webServerURL?: string | null,
  isResourceFeed?: unknown,
): AnyMap | undefined {
  if (!webServerURL) return params;
  if (isResourceFeed === true) return { ...params, srcURL: webServerURL };
  jsonp.request(webServerURL, params, callback ?? {});
  return undefined;
}
