import type { Settings } from "../phone/settings";

/** What a task may ask and change about the server and the phone. */
export interface Server {
  settings: Settings;
  /** Begins a session of that user with a project, and answers its state text. */
  openSession(project: string, user: string): string;
  /** The server's id of the project that a request is for: by its session, or named where there is none. */
  getProject(parameters: Record<string, any>): string;
  /** Whether anybody has logged in to the project. */
  isKnown(project: string): boolean;
  /** The language in which a project writes its numbers and dates. */
  getLanguage(project: string): string;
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
