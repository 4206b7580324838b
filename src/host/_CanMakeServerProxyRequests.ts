import { mobileApp } from "../core/bridges";
import { type Class, defineMixin } from "../core/classes";
import type { Obj } from "../core/Obj";
import {
  type OwnedConfig,
  type RequestCallbacks,
  type RequestConfig,
  type RequestRecord,
  reportFailure,
  type ServerError,
  type TaskParams,
  wrapCallbacks,
} from "./request";
import type { AnyServerProxy } from "./ServerProxy";

/** What the mixin needs of the application object. */
export interface RequestingApp {
  /** Absent in the pages whose widgets ask the server for nothing. */
  serverProxy?: AnyServerProxy;
  getCurrentProjectId(): string;
  /** The device configuration. */
  getConfiguration(): unknown;
  showMessage(text?: string): void;
  hideMessage(): void;
  handleError(error: ServerError, owner?: { hideMessage(): void }): void;
}

/** Shows that people wait for a request, if they do. */
export function showWait(app: RequestingApp, config: RequestConfig): void {
  if (config.silent) return;
  if (config.showWait) app.showMessage();
  if (config.showProgress) mobileApp()?.showProgress(config.progressStateText ?? [], !!config.useRefreshProgress);
}

/** The callbacks that show the wait and the errors of a request. */
function makeFeedback(app: RequestingApp, config: RequestConfig): RequestCallbacks {
  const method = config.src ?? "";
  /** Behind the wait for another request, people would go on with what that one is about to change. */
  const isAwaited = ({ config: other, gotResponse }: RequestRecord) =>
    other !== config && !gotResponse && !other.silent && (other.showWait || other.showProgress);
  const hide = (hidesWait?: boolean, hidesProgress?: boolean) => {
    if ([...(app.serverProxy?.requests?.values() ?? [])].some(isAwaited)) return;
    if (hidesWait) app.hideMessage();
    if (hidesProgress) mobileApp()?.hideProgress();
  };
  const release = () => hide(config.showWait, config.showProgress);
  return {
    submission(_id, isResubmission) {
      if (!isResubmission) showWait(app, config);
    },
    failure(error) {
      release();
      // Where the certificate is missing, people are offered a new one instead of a message.
      if (!error.requireDeviceCertificate && (config.noErrorMessage || error.noErrorMessage)) return;
      error.method = method;
      app.handleError(error, app);
    },
    complete() {
      hide(config.hideWait, config.hideProgress);
    },
    canceled: release,
  };
}

/** Gives the application object its server requests. */
export const _CanMakeServerProxyRequests = defineMixin(
  "zorvquib._CanMakeServerProxyRequests",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Sends one server task. Everything comes through the callbacks. */
      serverRequest(
        this: RequestingApp,
        params: TaskParams,
        callbacks: RequestCallbacks | null | undefined,
        config: OwnedConfig,
      ): void {
        try {
          // One record for all layers: a callback may still change what happens at the end.
          const fullConfig: RequestConfig = { ...config };
          const wrapped = config?.silent ? (callbacks ?? {}) : wrapCallbacks(callbacks, makeFeedback(this, fullConfig));
          try {
            if (!this.serverProxy) throw new Error("This page has no connection to the server.");
            // Classes that come at run time may name none.
            fullConfig.projectId ||= this.getCurrentProjectId();
            fullConfig.mobileConfig = this.getConfiguration();
          } catch (error) {
            reportFailure(wrapped, error);
            return;
          }
          this.serverProxy.request(wrapped, params, !!fullConfig.override, fullConfig);
        } catch (error) {
          this.handleError(error as Error);
        }
      }

      cancelRequests(this: RequestingApp, byPeople?: boolean): boolean {
        return this.serverProxy?.cancelRequests(byPeople) ?? false;
      }
    },
);
