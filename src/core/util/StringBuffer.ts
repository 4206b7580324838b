import { scriptClass } from "../classes";

/** Collects the parts of a long text and joins them once. */
@scriptClass("zorvquib.StringBuffer")
export class StringBuffer {
  buf?: unknown[];
  /** The last part's index, -1 when there is none. */
  len?: number;

  append(part: unknown): this {
    if (!this.buf) this.reset();
    this.len = this.buf!.push(part) - 1;
    return this;
  }

  reset(): void {
    this.buf = [];
    this.len = -1;
  }

  /** Null and undefined parts count as empty texts. */
  toString(separator?: string | null): string {
    return this.buf?.join(separator || "") ?? "";
  }
}
