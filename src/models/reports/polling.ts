/** Requests whose answer may take the server long: it says that it is running until the page has asked often enough. */
import { mobileApp } from "../../core/bridges";
import { desc } from "../../core/locale/descriptors";
import type { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import { type RequestCallbacks, type RequestRecord, type TaskParams, UNREADABLE_ANSWER } from "../../host/request";

/** What an answer says about the execution behind it. */
export type Status = "none" | "ready" | "prompts" | "error" | "running";

const STATUS: readonly Status[] = ["ready", "ready", "prompts", "error"];
/** Milliseconds between two polls. */
const PAUSE = 1000;
/** So many questions in a row that get lost, or an answer without content, end the polling. */
const MOST_EMPTY_ANSWERS = 10;

/** Numbers the pauses among the requests on their way. */
let pauses = 0;

export function statusOf(answer?: { status?: unknown } | null): Status {
  const status = Number.parseInt(String(answer?.status), 10);
  return Number.isNaN(status) ? "none" : (STATUS[status] ?? "running");
}

/**
 * Waits before the next poll. Meanwhile nothing is on its way, but the user can cancel it like a request that is. The owner may
 * go before its end, and nobody else would take the progress down.
 */
function pause(owner: Obj, callbacks: RequestCallbacks, poll: () => void): void {
  const requests: Map<string, RequestRecord> | undefined = page.zorvApp.serverProxy?.requests;
  const id = `pause${++pauses}`;
  const end = () => {
    requests?.delete(id);
    if (owner.destroyed) mobileApp()?.hideProgress();
    else poll();
  };
  const timer = setTimeout(end, owner.destroyed ? 0 : PAUSE);
  const canceled = () => {
    clearTimeout(timer);
    if (owner.destroyed) return false;
    callbacks.canceled?.();
    callbacks.complete?.(true);
    return true;
  };
  requests?.set(id, { id, callback: { canceled }, params: { taskId: "pollStatus" }, config: {} });
}

/**
 * Sends a task and asks for its status until it has ended. An execution shows the progress and leaves it up for the
 * request that fetches the results, which takes it down. `complete` runs after each request on the way.
 */
export function requestResult(
  owner: Obj,
  { useRefreshProgress, ...params }: TaskParams,
  isExecution: boolean,
  callbacks: RequestCallbacks,
): void {
  const src = "pollForResult";
  const projectId = projectOf(owner);
  let msgID: string | undefined;
  let emptyAnswers = 0;
  let hasEnded = false;

  const fail: RequestCallbacks["failure"] = (error, record) => {
    mobileApp()?.hideProgress();
    callbacks.failure?.(error, record);
  };
  /** The execution goes on though a question got lost. The server's own errors have a code, those of a login a method. */
  const askAgain: RequestCallbacks["failure"] = (error, record) => {
    if (hasEnded || Number(error.code) || error.method || ++emptyAnswers === MOST_EMPTY_ANSWERS) {
      fail(error, record);
      return;
    }
    error.noErrorMessage = true;
    pause(owner, callbacks, poll);
  };
  const succeed = (answer: any, record?: RequestRecord) => {
    hasEnded = true;
    if (answer && msgID) answer.id ??= msgID;
    try {
      callbacks.success?.(answer, record);
    } catch (error) {
      // Nobody else would hear of an answer that can't be used. The error's own text is for developers.
      console.error((error as Error).stack);
      const told = { message: UNREADABLE_ANSWER };
      if (record?.callback.failure) record.callback.failure(told, record);
      else fail(told, record);
    }
  };
  const send = (task: TaskParams, own: RequestCallbacks, config: object) => {
    const { complete, canceled } = callbacks;
    page.zorvApp.serverRequest(task, { failure: fail, ...own, complete, canceled }, { ...config, projectId });
  };
  const poll = () => send({ taskId: "pollStatus", msgID }, { success: hearStatus, failure: askAgain }, { src });
  const hearStatus = (answer: any, record?: RequestRecord) => {
    msgID = answer?.id ?? msgID;
    emptyAnswers = answer ? 0 : emptyAnswers + 1;
    const status = statusOf(answer);
    // Only an execution is told by its status. Anything else can be fetched now.
    if (status === "ready" && !isExecution) begin();
    else if (status === "ready" || status === "prompts") succeed(answer, record);
    else if (status === "error" || emptyAnswers === MOST_EMPTY_ANSWERS) {
      const message = "Error checking the status of running report/document.";
      fail(Object.assign(answer ?? {}, { message }), record);
    } else pause(owner, callbacks, poll);
  };
  const hearAnswer = (answer: any, record?: RequestRecord) => {
    msgID = answer?.id;
    const status = statusOf(answer);
    if (status === "running") {
      // The progress stays until the last answer.
      Object.assign(record!.config, { hideWait: false, hideProgress: false });
      poll();
    } else if (status === "error") fail(answer, record);
    else succeed(answer, record);
  };

  const begin = () => {
    const progressStateText = useRefreshProgress ? [desc(10078, "Refreshing data. Please wait.")] : [];
    const showing = { showProgress: isExecution, useRefreshProgress, progressStateText };
    const hiding = { hideProgress: !isExecution, hideWait: !isExecution };
    send(params, { success: hearAnswer, needsAnswer: true }, { src, ...showing, ...hiding });
  };
  begin();
}
