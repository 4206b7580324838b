import type { Edit } from "./edits";

/** By the id of its widget and its place there. */
export type SubmittedEdits = Map<string, Edit>;

interface QueueRecord {
  timestamp: string | number;
}

export const nameEdit = (widgetId: string, place: string): string => `${widgetId} ${place}`;

/**
 * What was submitted without a network. This version of the document lacks it, also when the phone has sent it by now: rows
 * that come show it all the same.
 */
export class Submissions {
  /** In their order. `time` names the record in the phone's queue. */
  private waiting: { edits: SubmittedEdits; time?: string | undefined }[] = [];
  /** All that was submitted since this version came, also what doesn't wait. */
  readonly told: Edit[] = [];

  find(name: string): Edit | undefined {
    return this.waiting.findLast(({ edits }) => edits.has(name))?.edits.get(name);
  }

  /** Whether rows of that widget show some of it. */
  showIn(widgetId: string, choice: number): boolean {
    const isThere = ([name, edit]: [string, Edit]) =>
      name === nameEdit(widgetId, edit.place!) && edit.choice === choice;
    return this.waiting.some(({ edits }) => [...edits].some(isThere));
  }

  /** The phone keeps these. */
  add(edits: SubmittedEdits): void {
    // This version still has the value from before all of them.
    for (const [name, edit] of edits) edit.original = this.find(name)?.original ?? edit.original;
    this.waiting.push({ edits });
    this.told.push(...edits.values());
  }

  /** The server has these since. */
  replace(edits: SubmittedEdits): void {
    for (const former of this.waiting) for (const name of edits.keys()) former.edits.delete(name);
    this.told.push(...edits.values());
  }

  /** The queue has changed: the last record is that of the last submission. Those that have failed were refused. */
  takeQueue({ pending = [], failed = [] }: { pending?: QueueRecord[]; failed?: QueueRecord[] }): void {
    const last = this.waiting.at(-1);
    const times = pending.map(({ timestamp }) => String(timestamp)).sort();
    if (last) last.time ??= times.at(-1);
    for (const { timestamp } of failed) this.drop(timestamp);
  }

  /** People have deleted that record, or correct it. */
  drop(time: string | number): void {
    this.waiting = this.waiting.filter((one) => one.time !== String(time));
  }
}
