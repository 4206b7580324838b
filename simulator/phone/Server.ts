import { speakTo } from "../reports/language";
import { tasks } from "../tasks";
import { copyTasks, keepAnswer, noConnection } from "../tasks/copies";
import { PROJECT_ID } from "../tasks/session";
import { TaskError } from "../tasks/task";
import { phoneTasks, runTransaction, sendWaiting } from "../tasks/waiting";
import type { Settings } from "./settings";

const USER_NOT_FOUND = -2147209051;
const DELAY = 150;
const SLOW_DELAY = 4000;

export type Answer = (ok: boolean, data: unknown) => void;

/** The server behind the phone app: runs the tasks of `simulator/tasks/` and misbehaves as the settings say. */
export class Server {
  /** Request id → its timer; a request that is never answered has none. */
  private waiting = new Map<string, ReturnType<typeof setTimeout> | undefined>();
  /** Session state → the id of its project. */
  private sessions = new Map<string, string>();
  private count = 0;

  constructor(readonly settings: Settings) {
    speakTo(settings);
  }

  openSession(projectId: string): string {
    const sessionState = `session-${++this.count}`;
    this.sessions.set(sessionState, projectId);
    return sessionState;
  }

  getProject(sessionState: string): string {
    return this.sessions.get(sessionState) ?? PROJECT_ID;
  }

  /** The sessions that the page holds are no longer known. */
  expireSession(): void {
    this.sessions.clear();
  }

  request(payload: string, requestId: string, answer: Answer): void {
    const mood = this.settings.server;
    const work = () => {
      this.waiting.delete(requestId);
      const [ok, data] = this.run(readParameters(payload));
      answer(ok, data);
      if (mood === "twice") answer(ok, data);
    };
    const delay = mood === "slow" ? SLOW_DELAY : DELAY;
    this.waiting.set(requestId, mood === "silent" ? undefined : setTimeout(work, delay));
  }

  /** Answers whether the request was still waiting. */
  cancel(requestId: string): boolean {
    clearTimeout(this.waiting.get(requestId));
    return this.waiting.delete(requestId);
  }

  /** Forgets what the page that is gone has asked. */
  cancelAll(): void {
    for (const requestId of [...this.waiting.keys()]) this.cancel(requestId);
  }

  /** Sends a project's transactions that wait on the device. Answers whether all went well. */
  sendWaiting(projectId: string): boolean {
    return this.settings.network === "online" && sendWaiting(projectId, this);
  }

  private run(parameters: Record<string, any>): [ok: boolean, data: unknown] {
    const { server, network } = this.settings;
    const { taskId, sessionState } = parameters;
    const isOffline = network === "offline";
    const isTransaction = taskId === "DocTransaction";
    const ownTask = phoneTasks[taskId] ?? (isOffline && (isTransaction ? runTransaction : copyTasks[taskId]));
    try {
      if (ownTask) return [true, ownTask(parameters, this)];
      if (isOffline) throw noConnection();
    } catch (error) {
      const { message, code } = error as TaskError;
      return [false, { message, code, status: 0 }];
    }
    if (server === "garbled") return [true, "<html><body>502 Bad Gateway</body></html>"];
    if (server === "empty") return [true, ""];
    try {
      if (server === "failing") throw new TaskError("The server failed to run the task.", 0);
      if (sessionState && !this.sessions.has(sessionState)) {
        throw new TaskError("The session has expired.", USER_NOT_FOUND);
      }
      const task = isTransaction ? runTransaction : tasks.get(taskId);
      if (!task) throw new TaskError(`The simulator has no answer to the task "${taskId}".`, 0);
      const answer = task(parameters, this);
      keepAnswer(parameters, answer);
      return [true, answer];
    } catch (error) {
      const { message, code = 0, status = 500, ...more } = error as TaskError;
      return [false, { message, code, status, ...more }];
    }
  }
}

/**
 * The payload is an address with a query, or JSON that holds the address besides the parameters. The phone app asks the
 * server by the address, so that all parameters are texts.
 */
function readParameters(payload: string): Record<string, string> {
  const url: string = payload.startsWith("{") ? JSON.parse(payload).url : payload;
  return Object.fromEntries(new URLSearchParams(url.slice(url.indexOf("?") + 1)));
}
