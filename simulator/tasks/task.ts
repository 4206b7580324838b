import type { Settings } from "../phone/settings";

/** What a task may ask and change about the server and the phone. */
export interface Server {
  settings: Settings;
  /** Begins a session with a project, and answers its state text. */
  openSession(projectId: string): string;
  /** The id of the project that the session is with. */
  getProject(sessionState: string): string;
}

/** Answers a server task; what it throws goes back as a failure. Parameters are texts, records in them JSON. */
export type Task = (parameters: Record<string, any>, server: Server) => unknown;

export class TaskError extends Error {
  constructor(
    message: string,
    /** A signed 32-bit number. */
    readonly code: number,
    /** The HTTP status. */
    readonly status = 500,
  ) {
    super(message);
  }
}
