import { type Class, type Props, scriptClass } from "../../core/classes";
import { addCSRFTokenToTaskParams } from "../../core/loader";
import { type AnyMap, publish } from "../../core/root";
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

/** Sends requests and uploads one after the other. `request` takes its arguments in an order of its own. */
@scriptClass("zorvquib.QueuedXHR")
export class QueuedXHR extends (SimpleXHR as Class<Omit<SimpleXHR, "request">> as Class<SimpleXHRParts>) {
  /** What waits for the running request. */
  declare queue: QueuedRequest[];
  /** How many requests count as running. */
  requestCount = 0;
  declare lookup: KeptAnswer[];
}
