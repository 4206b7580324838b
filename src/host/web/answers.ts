/** Reads what a web server answers: texts, errors in headers, expired sessions. */
import type { AnyMap } from "../../core/root";
import { base64 } from "../../core/util/base64";
import { readMessage, type ServerError } from "../request";

/** A failed request: the page's own request object, or a record that stands in for one. */
export interface FailedRequest {
  status: number;
  responseText?: string;
  getResponseHeader(name: string): string | null;
}

/** What is needed to send a request again once the user has a new session. */
export interface PreviousRequest {
  method: string;
  baseUrl: string;
  callback?: WebCallbacks | null;
  params: AnyMap;
}

export interface WebCallbacks {
  success?(answer: any, request?: XMLHttpRequest): void;
  failure?(request: FailedRequest): void;
  /** There was no answer at all: no connection, or the page is on its way out. */
  unreachable?(request: FailedRequest): void;
  /** Runs last, whatever the outcome. */
  complete?(): void;
  /** How much has come in; of an upload, how much has gone out, with the upload's configuration. */
  progress?(event: ProgressEvent, config?: UploadConfig): void;
  /** `success` gets the text of the answer as it came. */
  textResponse?: boolean;
  /** An empty answer, or the page that a failing server sends in its place, counts as a failure. */
  needsAnswer?: boolean;
  /** Of script requests: no answer came in time. */
  timeout?(): void;
  /** Of script requests: takes the place of the application's own handler. */
  onSessionExpired?(previous: PreviousRequest): void;
}

export interface UploadConfig {
  /** The page waits for the answer when it is absent. */
  async?: boolean;
  authToken?: string;
  [member: string]: any;
}

const CODE_HEADER = "X-ZORV-TaskErrorCode";
const MESSAGE_HEADER = "X-ZORV-TaskFailureMsg";

const SESSION_EXPIRED_CODES = new Set([
  2147760371, // BRASK_SERVER_NAME_NOT_INITIALIZED
  2147760372, // BRASK_INVALID_SESSION_ID
  2147758245, // E_BRASK_USERMGR_USER_NOTFOUND
  2147759877, // E_BRASK_CONNECT_FAILED
]);

export function isSessionExpired(request: FailedRequest): boolean {
  if (request.status === 401) return true;
  // Codes come signed and unsigned.
  return SESSION_EXPIRED_CODES.has(Number.parseInt(request.getResponseHeader(CODE_HEADER) ?? "", 10) >>> 0);
}

/** The request answers headers as texts from now on; messages come as encoded words. */
export function decodeHeaders(request: XMLHttpRequest): void {
  const read = request.getResponseHeader.bind(request);
  request.getResponseHeader = (name) => base64.decodeHttpHeader(read(name));
}

/** The error that a server proxy gives its callers. */
export function readHttpError(request: FailedRequest): ServerError {
  return {
    code: request.getResponseHeader(CODE_HEADER) || request.status || "-999",
    message: readMessage(request.getResponseHeader(MESSAGE_HEADER), request.responseText),
  };
}

/** What stands in for the failed request of a script, which has neither status nor headers. */
export const makeFailedRequest = (status: number, code: unknown, message: unknown): FailedRequest => ({
  status,
  getResponseHeader: (name) => String((name === CODE_HEADER ? code : name === MESSAGE_HEADER && message) || ""),
});

/** JSON as data, any other text without the white space around it. */
export function readAnswer(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text.trim();
  }
}
