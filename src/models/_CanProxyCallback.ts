import { mobileApp } from "../core/bridges";
import { type Class, defineMixin, type Props } from "../core/classes";
import type { Obj } from "../core/Obj";
import { page } from "../host/page";
import { projectOf } from "../host/project";
import {
  type RequestCallbacks,
  type RequestConfig,
  type ServerError,
  type TaskParams,
  wrapCallbacks,
} from "../host/request";
import { own } from "./doc/tree";

/** The outcomes that the host may report. */
const OUTCOMES = ["success", "complete", "failure"];

/** Names one callback set of an object. */
export interface CallbackName {
  method: string;
  index: string;
}

/** Where the host reports to: the address of a page function, and what it hands back with every report. */
export interface CallbackMemo {
  target: string;
  memo: CallbackName;
}

/** Lets the host call back into a model, and hear of the outcome of the model's requests. */
export const _CanProxyCallback = defineMixin(
  "zorvquib._CanProxyCallback",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Method name → index → callback set. */
      declare callbacks: Record<string, Record<string, RequestCallbacks>>;
      /** The model hears of outcomes itself and reports none to the host. */
      isCallbackReceiver = false;

      override init(props?: Props): void {
        this.callbacks = {};
        super.init(props);
      }

      /** Every callback set of the model's requests passes here. */
      newCallback<C extends object>(callbacks: C): C {
        return callbacks;
      }

      getCallback(method: string, index = "index"): RequestCallbacks | undefined {
        return own(own(this.callbacks, method), index);
      }

      removeCallback(method: string, index = "index"): void {
        const byIndex = own(this.callbacks, method);
        if (!byIndex) return;
        delete byIndex[index];
        if (!Object.keys(byIndex).length) delete this.callbacks[method];
      }

      getCallbackMemo(method = "anonymous", index = "index"): CallbackMemo {
        return { target: `zorvquib.all["${this.id}"].receiveCallback`, memo: { method, index } };
      }

      /** The host reports an outcome to the callback set that the memo names. */
      receiveCallback(outcome: string, { method, index }: CallbackName, data?: unknown): void {
        if (OUTCOMES.includes(outcome)) this.getCallback(method, index)?.[outcome]?.(data);
      }

      /** Sends a server task whose outcome the host hears of too. */
      anonymous(
        params: TaskParams,
        callbacks: RequestCallbacks | null | undefined,
        config: RequestConfig | null | undefined,
        memo: CallbackMemo,
      ): void {
        if (this.isCallbackReceiver) return;
        const relay = this.relayToHost(memo, "anonymous", "index");
        page.zorvApp.serverRequest(params, wrapCallbacks(relay, callbacks ?? {}), {
          ...config,
          projectId: projectOf(this),
        });
      }

      private relayToHost({ target, memo }: CallbackMemo, method: string, index: string): RequestCallbacks {
        const send = (outcome: string, ...data: unknown[]) =>
          mobileApp()?.sendCallback?.(outcome, target, JSON.stringify(memo), ...data.map((one) => JSON.stringify(one)));
        return {
          success: (answer: unknown) => void send("success", answer),
          complete: () => {
            send("complete");
            this.removeCallback(method, index);
          },
          failure: (error: ServerError) => void send("failure", error),
        };
      }
    },
);
