/** What the `status` of an answer says. One that has timed out brings nothing, and counts as a failure. */
import { desc } from "../../core/locale/descriptors";
import type { RequestCallbacks, ServerError } from "../../host/request";
import type { DocumentAnswer } from "../document";

const UNFINISHED = 2;
const TIMED_OUT = 4;

const statusOf = (answer?: DocumentAnswer | null): number => Number.parseInt(String(answer?.status), 10);

export const isUnfinished = (answer?: DocumentAnswer | null): boolean => statusOf(answer) === UNFINISHED;
export const hasTimedOut = (answer?: DocumentAnswer | null): boolean => statusOf(answer) === TIMED_OUT;
export const newTimeout = (): ServerError => ({ message: desc(5781, "Request timed out.") });

/** The same callbacks for a request whose answer may have timed out. */
export const withoutTimeouts = (callbacks: RequestCallbacks): RequestCallbacks => ({
  ...callbacks,
  success: (answer, record) => {
    if (hasTimedOut(answer)) callbacks.failure?.(newTimeout(), record);
    else callbacks.success?.(answer, record);
  },
});

/** The code of a transaction that has no edits. */
export const NOTHING_TO_SUBMIT = 0x800424e4;
/** Codes come as negative numbers too. */
export const codeOf = (error?: ServerError): number => Number.parseInt(String(error?.code), 10) >>> 0;
