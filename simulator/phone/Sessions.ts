/** Who is logged in where, and in whose session each report and document was opened. */
import { isForgotten } from "../tasks/reports";
import { COPY, COPY_ID } from "../tasks/session";
import { TaskError } from "../tasks/task";

interface Session {
  /** The server's id of the project. */
  project: string;
  user: string;
  /** The web server that has opened it. */
  host: string;
  hasEnded?: boolean;
}

const USER_NOT_FOUND = -2147209051;
const MESSAGE_NOT_FOUND = -2147468986;

const describe = ({ user, project }: Session): string => `${user} in ${project === COPY_ID ? COPY : "Sample reports"}`;

export class Sessions {
  private readonly sessions = new Map<string, Session>();
  /** Message id → the session in which that report or document was opened. */
  private readonly owners = new Map<string, Session>();

  open(session: Session): string {
    const state = `session-${this.sessions.size + 1}`;
    this.sessions.set(state, session);
    return state;
  }

  get(state?: string): Session | undefined {
    return this.sessions.get(state ?? "");
  }

  describe(state: string): string {
    const session = this.get(state);
    return session ? describe(session) : "nobody";
  }

  isKnown(project: string): boolean {
    return [...this.sessions.values()].some((session) => session.project === project);
  }

  endAll(): void {
    for (const session of this.sessions.values()) session.hasEnded = true;
  }

  /**
   * Refuses what doesn't belong to the request's session. A request in another project's or user's session is a fault of the
   * page, which then shows in every test.
   */
  check({ taskId, sessionState, messageID, msgID = messageID, rwb }: Record<string, any>, host: string): void {
    const session = this.get(sessionState);
    if (sessionState && (!session || session.hasEnded || (host && session.host !== host))) {
      throw new TaskError("The session has expired.", USER_NOT_FOUND);
    }
    const message: string | undefined = msgID ?? rwb?.split(" ")[0];
    if (message && isForgotten(message)) throw new TaskError("The document is no longer there.", MESSAGE_NOT_FOUND);
    if (!session) return;
    const owner = this.owners.get(message ?? "");
    if (!owner || (owner.project === session.project && owner.user === session.user)) return;
    reportError(new Error(`${taskId} of ${describe(owner)} came in the session of ${describe(session)}.`));
    throw new TaskError(`The server knows no message "${message}".`, MESSAGE_NOT_FOUND);
  }

  /** An answer may bring a report or a document that was opened anew. */
  note({ sessionState }: Record<string, any>, answer: any): void {
    const session = this.get(sessionState);
    const message = answer?.id ?? answer?.mid;
    if (session && message && !this.owners.has(message)) this.owners.set(message, session);
  }
}
