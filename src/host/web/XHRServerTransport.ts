import { all } from "../../core/registry";
import { publish } from "../../core/root";
import { page } from "../page";
import { mark } from "../profiling";
import type { ServerTransport } from "../request";
import { type FailedRequest, readAnswer, readHttpError } from "./answers";
import { SimpleXHR } from "./SimpleXHR";

/** Request id → what is on its way. */
const requests = new Map<string, SimpleXHR>();

/** Carries a server proxy's requests over the web instead of the host. */
export const XHRServerTransport: ServerTransport = publish("zorvquib.XHRServerTransport", {
  serverRequest(proxyId, requestId, { params, callback, config, taskURL }) {
    const request = new SimpleXHR();
    requests.set(requestId, request);
    mark(true, "XHRServerTransport", "transportRequest");
    const sessionState = page.zorvConfig.isAddSessionState && page.zorvApp?.sessionState;
    if (sessionState && !params.sessionState) params.sessionState = sessionState;
    const respond = (ok: boolean, data: unknown) => all[proxyId]?.response(requestId, ok, data);
    const fail = (failed: FailedRequest) => respond(false, readHttpError(failed));
    request.request(
      config.method || "POST",
      taskURL || "",
      {
        textResponse: callback.textResponse,
        success(answer) {
          // An error hides in the text for callers that want the answer as text.
          const data: any = typeof answer === "string" && answer.startsWith("{") ? readAnswer(answer) : answer;
          respond(true, data?.zorverr ? data : answer);
        },
        failure: fail,
        unreachable: fail,
        complete: () => void requests.delete(requestId),
      },
      params,
    );
  },

  cancelRequest(requestId) {
    const isStopped = requests.get(requestId)?.cancel() ?? false;
    requests.delete(requestId);
    mark(false, "XHRServerTransport", "transportRequest");
    return isStopped;
  },
} satisfies ServerTransport);
