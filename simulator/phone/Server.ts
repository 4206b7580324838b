import { speakTo } from "../reports/language";
import { tasks } from "../tasks";
import { copyTasks, keepAnswer, noConnection } from "../tasks/copies";
import { forgetOpened } from "../tasks/reports";
import { COPY_ID, PROJECT_ID } from "../tasks/session";
import { TaskError } from "../tasks/task";
import { phoneTasks, runOnPhone, runTransaction, sendWaiting } from "../tasks/waiting";
import { Sessions } from "./Sessions";
import type { Settings } from "./settings";

const DELAY = 150;
const SLOW_DELAY = 4000;

export type Answer = (ok: boolean, data: unknown) => void;

/** The server behind the phone app: runs the tasks of `simulator/tasks/` and misbehaves as the settings say. */
export class Server {
  /** Request id → its timer; a request that is never answered has none. */
  private waiting = new Map<string, ReturnType<typeof setTimeout> | undefined>();
  private readonly sessions = new Sessions();
  /** The web server to which the request goes that runs at this time. */
  private host = "";

  constructor(readonly settings: Settings) {
    speakTo(settings);
  }

  openSession(project: string, user: string): string {
    return this.sessions.open({ project, user, host: this.host });
  }

  getProject({ sessionState, projectID }: Record<string, any>): string {
    return projectID ?? this.sessions.get(sessionState)?.project ?? PROJECT_ID;
  }

  isKnown(project: string): boolean {
    return this.sessions.isKnown(project);
  }

  /** A server of its own is one in another country. */
  getLanguage(project: string): string {
    const { locale, servers } = this.settings;
    if (servers === "one" || project !== COPY_ID) return locale;
    return locale === "de-DE" ? "en-US" : "de-DE";
  }

  /** Who has sent a request, and in which project. */
  describe(sessionState: string): string {
    return this.sessions.describe(sessionState);
  }

  /** The sessions that the page holds are no longer known. */
  expireSession(): void {
    this.sessions.endAll();
  }

  /** Reports and documents that are open are no longer known, whoever has opened them. */
  forgetOpened(): void {
    forgetOpened();
  }

  request(payload: string, requestId: string, answer: Answer): void {
    const mood = this.settings.server;
    const way = (mood === "slow" ? SLOW_DELAY : DELAY) / 2;
    const travel = (arrive: () => void) => void this.waiting.set(requestId, setTimeout(arrive, way));
    const work = () => {
      const [host, parameters] = readRequest(payload);
      this.host = host;
      speakTo({ locale: this.getLanguage(this.getProject(parameters)) });
      const [ok, data] = this.run(parameters);
      speakTo(this.settings);
      // Who cancels the request by now doesn't learn of what was done.
      travel(() => {
        this.waiting.delete(requestId);
        answer(ok, data);
        if (mood === "twice") answer(ok, data);
      });
    };
    if (mood === "silent") this.waiting.set(requestId, undefined);
    else travel(work);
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
    const { taskId } = parameters;
    const isOffline = network === "offline";
    const isTransaction = taskId === "DocTransaction";
    const ownTask = phoneTasks[taskId] ?? (isOffline && (isTransaction ? runOnPhone : copyTasks[taskId]));
    try {
      if (ownTask) {
        const answer = ownTask(parameters, this);
        this.sessions.note(parameters, answer);
        return [true, answer];
      }
      if (isOffline) throw noConnection();
    } catch (error) {
      const { message, code } = error as TaskError;
      return [false, { message, code, status: 0 }];
    }
    if (server === "garbled") return [true, "<html><body>502 Bad Gateway</body></html>"];
    if (server === "empty") return [true, ""];
    try {
      if (server === "failing") throw new TaskError("The server failed to run the task.", 0);
      this.sessions.check(parameters, this.host);
      const task = isTransaction ? runTransaction : tasks.get(taskId);
      if (!task) throw new TaskError(`The simulator has no answer to the task "${taskId}".`, 0);
      const answer = task(parameters, this);
      this.sessions.note(parameters, answer);
      keepAnswer(parameters, answer, this);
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
function readRequest(payload: string): [host: string, parameters: Record<string, string>] {
  const url: string = payload.startsWith("{") ? JSON.parse(payload).url : payload;
  const { host, searchParams } = new URL(url, location.href);
  return [url.startsWith("?") ? "" : host, Object.fromEntries(searchParams)];
}
