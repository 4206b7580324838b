/** What the application object, the server proxy and its transport hand each other for one server task. */
import type { AnyMap } from "../core/root";
import { func } from "../core/util/func";

/** The parameters of a server task, by name. */
export interface TaskParams {
  taskId: string;
  [name: string]: any;
}

/** What a failed request tells. An exception on the way out arrives as it was thrown. */
export interface ServerError {
  /** The server's code, a signed 32-bit number. */
  code?: number | string;
  message?: string;
  /** A fault of the page's own code has one. */
  stack?: string;
  /** The HTTP status. */
  status?: number | string;
  /** The server wants a new certificate of the device. */
  requireDeviceCertificate?: boolean;
  /** The error display must not show it. */
  noErrorMessage?: boolean;
  /** It has been shown. */
  handledError?: boolean;
  useToast?: boolean;
  /** Who sent the request. */
  method?: string;
  [member: string]: any;
}

export interface RequestCallbacks {
  /** Runs just before the request goes out; it may still change the record's parameters. */
  submission?(id: string, isResubmission: boolean, record: RequestRecord): void;
  success?(data: any, record?: RequestRecord): void;
  /** The record is absent when the request never went out. */
  failure?(error: ServerError, record?: RequestRecord): void;
  /** Runs last whatever the outcome, with the request's id, or with true after a cancellation. */
  complete?(idOrCanceled?: string | true): void;
  canceled?(): unknown;
  /** Over the web: the answer stays text. */
  textResponse?: boolean;
  /** An answer that says nothing, or only "true" or a number, counts as a failure: the server may not have done the task. */
  needsAnswer?: boolean;
  [member: string]: any;
}

export interface RequestConfig {
  /** The phone's id of the project whose server, session and login the request takes. */
  projectId?: string;
  /** The device configuration; `serverRequest` sets it. */
  mobileConfig?: any;
  /** The sender's name, kept as `method` of an error. */
  src?: string;
  /** No wait display, no error report. */
  silent?: boolean;
  /**
   * Whether people wait for it where they are: the back action stops it, and does nothing else. When absent, they do unless it
   * is silent.
   */
  isAwaited?(): boolean;
  /** The application's wait message: shown at the start, taken down after a failure or a cancellation. */
  showWait?: boolean;
  /** Takes the wait message down at the end. */
  hideWait?: boolean;
  /** The host's progress indicator, as `showWait`. */
  showProgress?: boolean;
  hideProgress?: boolean;
  /** The lines on the progress indicator. */
  progressStateText?: string[];
  useRefreshProgress?: boolean;
  noErrorMessage?: boolean;
  /** Cancels every unanswered request first. */
  override?: boolean;
  /** The request goes to no project's server. */
  noTaskURL?: boolean;
  /** Goes out without a session when there is none. */
  skipLogin?: boolean;
  /** HTTP method of the web transport, "POST" when absent. */
  method?: string;
  [member: string]: any;
}

/** Whoever sends says whose request it is: `projectOf` knows. One that the phone app answers itself is of no project. */
export type OwnedConfig = RequestConfig & ({ projectId: string } | { noTaskURL: true });

/** A request on its way: registered with the proxy until its `complete` has run. */
export interface RequestRecord {
  id: string;
  callback: RequestCallbacks;
  params: TaskParams;
  config: RequestConfig;
  gotResponse?: boolean;
  /** The address of the server's task servlet. */
  taskURL?: string;
}

/** Carries requests to the server. The answer comes as `response` of the proxy that the registry holds under the id. */
export interface ServerTransport {
  serverRequest(proxyId: string, requestId: string, record: RequestRecord): void;
  /** Answers whether the request was stopped. */
  cancelRequest(requestId: string): unknown;
}

/** These end a request: each layer has something to take down or to put back then. */
const ENDS = ["failure", "complete", "canceled"];

/**
 * Adds a layer's own callbacks to a set: the given ones run first. A member that the caller left empty must not take
 * the place of the layer's, and at the end of a request the layer's run even though the given ones throw.
 */
export function wrapCallbacks<C extends object>(given: C | null | undefined, own: C): C {
  const wrapped: AnyMap = func.wrapMethods(given, { ...own });
  for (const name in own) wrapped[name] ??= own[name];
  for (const name of ENDS) {
    const [first, last] = [(given as AnyMap)?.[name], (own as AnyMap)[name]];
    if (typeof first !== "function" || typeof last !== "function") continue;
    wrapped[name] = function (...args: unknown[]) {
      try {
        first.apply(this, args);
      } finally {
        last.apply(this, args);
      }
    };
  }
  return wrapped as C;
}

/** Hands an exception to whoever sent the request; it goes on when nobody listens. */
export function reportFailure(callbacks: RequestCallbacks, error: unknown): void {
  if (!callbacks.failure) throw error;
  callbacks.failure(error as Error);
}

/** The text for a failure that tells nothing. */
const UNEXPECTED_ERROR = "Unexpected error, please contact your administrator";

/** The text for an answer that is none, such as the page that a failing server or network sends in its place. */
export const UNREADABLE_ANSWER = "The server's answer can't be read. Please try again later.";

const isWebPage = (text: string) => /^\s*<(!doctype\s+)?html\b/i.test(text);

const isText = (data: unknown): data is string => typeof data === "string" && !!data.trim();

/** Whether an answer is none that a server would give to a task it has something to say about. */
export const saysNothing = (data: unknown): boolean => !isText(data) && (typeof data !== "object" || data === null);

/** Whether an answer is none: a web page, or nothing where something must be said. */
export const isUnreadable = (data: unknown, needsAnswer = false): boolean =>
  isText(data) ? isWebPage(data) : needsAnswer && saysNothing(data);

/** The first of the texts that says something, as a message for the user. */
export function readMessage(...texts: unknown[]): string {
  const text = texts.find((one) => typeof one === "string" && one.trim()) as string | undefined;
  if (!text) return UNEXPECTED_ERROR;
  return isWebPage(text) ? UNREADABLE_ANSWER : text;
}

/** What a failed task tells the user. Over the web the server's words are in a header. */
export const failureText = (error?: any): string =>
  readMessage(error?.getResponseHeader?.("X-ZORV-TaskFailureMsg"), error?.message, error);

/** Makes an error with a message of whatever came with a failed answer. */
export function readError(data: unknown): ServerError {
  if (typeof data !== "object" || data === null) return { message: readMessage(data) };
  const error = data as ServerError;
  const inner: AnyMap | undefined = error.zorverr;
  if (inner?.code !== undefined) error.code ??= inner.code;
  error.message = readMessage(error.message, inner?.message);
  return error;
}
