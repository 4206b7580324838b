/** Stands in for the platform's requests in tests, which answer them by hand. */
import { vi } from "vitest";
import { page } from "../page";

export class FakeXHR {
  /** Every request sent since `install`. */
  static sent: FakeXHR[] = [];

  static install(): void {
    FakeXHR.sent = [];
    vi.stubGlobal("XMLHttpRequest", FakeXHR);
    page.zorvConfig = { taskURL: "taskProc" };
    page.zorvApp = undefined;
  }

  static get last(): FakeXHR {
    return FakeXHR.sent.at(-1)!;
  }

  status = 0;
  responseText = "";
  upload: { onprogress?: (event: any) => void } = {};
  onloadend?: (() => void) | null;
  onprogress?: ((event: any) => void) | null;
  /** Method, address and whether it lets the page go on. */
  opened: unknown[] = [];
  headers: Record<string, string> = {};
  body: any;
  isAborted = false;
  private answerHeaders: Record<string, string> = {};

  open(...opened: unknown[]): void {
    if (opened[1] === "bad address") throw new Error("bad address");
    this.opened = opened;
  }
  setRequestHeader(name: string, value: string): void {
    this.headers[name] = value;
  }
  getResponseHeader(name: string): string | null {
    return this.answerHeaders[name] ?? null;
  }
  send(body: any): void {
    this.body = body;
    FakeXHR.sent.push(this);
  }
  abort(): void {
    this.isAborted = true;
  }

  /** The fields of a request that posts text. */
  get fields(): Record<string, string> {
    return Object.fromEntries(new URLSearchParams(this.body));
  }

  answer(status: number, text = "", code = "", message = ""): void {
    this.status = status;
    this.responseText = text;
    this.answerHeaders = { "X-ZORV-TaskErrorCode": code, "X-ZORV-TaskFailureMsg": message };
    this.onloadend?.();
  }
}
