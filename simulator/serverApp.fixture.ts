/** For tests of models and services: an application object whose requests reach the simulated server, without a phone. */
import { mix, scriptClass } from "../src/core/classes";
import { Obj } from "../src/core/Obj";
import { all } from "../src/core/registry";
import { _CanMakeServerProxyRequests } from "../src/host/_CanMakeServerProxyRequests";
import { page } from "../src/host/page";
import { toQuery } from "../src/host/query";
import type { RequestRecord, ServerError, ServerTransport, TaskParams } from "../src/host/request";
import { ServerProxy } from "../src/host/ServerProxy";
import { Server } from "./phone/Server";
import { DEFAULTS, type Settings } from "./phone/settings";

@scriptClass("simulator.ServerApp")
export class ServerApp extends mix(Obj, _CanMakeServerProxyRequests) {
  declare server: Server;
  /** The parameters of every task sent, in order. */
  declare sent: TaskParams[];
  /** The errors that would have been shown. */
  declare errors: ServerError[];
  [member: string]: any;

  getCurrentProjectId = () => "PROJECT";
  getConfiguration = () => ({});
  showMessage() {}
  hideMessage() {}
  handleError(error: ServerError) {
    this.errors.push(error);
  }
}

/** Makes the page's application object, with further members as given. */
export function connectServer(members: object = {}, settings: Partial<Settings> = {}): ServerApp {
  const server = new Server({ ...DEFAULTS, version: "current", ...settings });
  const sent: TaskParams[] = [];
  const transport: ServerTransport = {
    serverRequest(proxyId, requestId, { params }) {
      sent.push({ ...params });
      server.request(`?${toQuery(params)}`, requestId, (ok, data) => {
        all[proxyId]?.response(requestId, ok, data === undefined ? data : JSON.parse(JSON.stringify(data)));
      });
    },
    cancelRequest: (requestId) => server.cancel(requestId),
  };
  const serverProxy = new ServerProxy({ transport });
  const app = new ServerApp({ server, sent, errors: [], serverProxy, ...members });
  page.zorvApp = app;
  return app;
}

/** Makes the page's application object, whose requests wait in order for the test's own answers. */
export function holdRequests(members: object = {}) {
  const underWay: RequestRecord[] = [];
  const transport: ServerTransport = {
    serverRequest: (_proxyId, _requestId, record) => void underWay.push(record),
    cancelRequest: () => true,
  };
  const app = new ServerApp({ sent: [], errors: [], serverProxy: new ServerProxy({ transport }), ...members });
  page.zorvApp = app;
  return {
    app,
    underWay,
    /** Answers the oldest request. */
    answer: (data: unknown = {}, ok = true) => app.serverProxy!.response(underWay.shift()!.id, ok, data),
    cancelAll() {
      app.cancelRequests();
      underWay.length = 0;
    },
  };
}
