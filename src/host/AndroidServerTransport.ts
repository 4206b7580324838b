import { mobileTransport } from "../core/bridges";
import { publish } from "../core/root";
import { page } from "./page";
import { mark } from "./profiling";
import { toQuery } from "./query";
import type { ServerTransport } from "./request";

/** Has the host carry requests to the server. The host answers by calling `response` of the proxy. */
export const AndroidServerTransport: ServerTransport = publish("zorvquib.android.AndroidServerTransport", {
  serverRequest(proxyId, requestId, { params, taskURL }) {
    const url = `${taskURL ?? ""}?${toQuery(params)}`;
    // Stays with the parameters: the host reads it there.
    params.hostUrl = taskURL;
    const payload = page.zorvApp?.useBinaryFormat ? JSON.stringify({ params, url }) : url;
    const transport = mobileTransport();
    if (!transport) throw new Error("The app can't be reached, so nothing was sent to the server.");
    mark(true, "AndroidServerTransport", "transportRequest");
    transport.serverRequest(proxyId, requestId, payload, "response", "progress");
  },

  cancelRequest(requestId) {
    mark(false, "AndroidServerTransport", "transportRequest");
    return mobileTransport()?.cancelRequest(requestId);
  },
} satisfies ServerTransport);
