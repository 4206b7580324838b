/** Which rows of an editable grid are marked, and which marks the server has still to hear of. */

import { numberRows } from "../../models/grid/rowNames";
import type { GridData } from "../../models/gridData";

/** States of a row. Of a subtotal, nothing can be marked. */
export const MARKED = 1;
export const UNMARKED = -1;
export const FIXED = 0;

/** Stands for all rows. */
export const ALL = -1;

/** A header whose element is marked, with all the rows that it spans. */
export interface HeaderMark {
  o: number;
  rs: number;
  /** Index of the cell. */
  k: number;
}

export class RowMarks {
  /** Row ordinal → state. */
  rs: Record<number, number> = {};
  /** Row ordinal, or `ALL` → the state that it got since the last load. */
  rsDelta: Record<number, number> = {};
  /** Row ordinal → mark of its header, in grids whose rows are marked through headers. */
  mghMarks?: Record<number, HeaderMark>;
  /** The rows that the server held as marked when they came. */
  private loaded = new Set<number>();
  /** Rows whose marks have gone to the server: taking such a mark back is news. */
  private written = new Set<string>();
  /** Name of the goods → what the server has still to hear of their row, while nobody knows its number. */
  private away: Record<string, number> = {};
  /** The marks that have arrived there. */
  private arrived: Record<number, number> = {};

  constructor(marksHeaders = false) {
    if (marksHeaders) this.mghMarks = {};
  }

  /** The user marks a row, or takes its mark back. */
  setRow(row: number, state: number): void {
    const { rsDelta } = this;
    this.rs[row] = state;
    delete this.arrived[row];
    const isBack = !!rsDelta[row] && rsDelta[row] !== state;
    const isHeld = !this.written.has(`${row}`) && this.loaded.has(row) === (state === MARKED);
    if (isBack && isHeld) delete rsDelta[row];
    else if (isBack || rsDelta[ALL] !== state) rsDelta[row] = state;
  }

  setAll(state: number): void {
    this.rs[ALL] = state;
    this.rsDelta = { [ALL]: state };
    if (this.mghMarks) this.mghMarks = {};
    this.written.clear();
    this.arrived = {};
  }

  /** A row with a changed value is marked. */
  markChanged(row: number): void {
    if (this.rs[row] !== FIXED) this.rs[row] = MARKED;
    this.rsDelta[row] = MARKED;
    delete this.arrived[row];
  }

  /** A changed header marks its rows through its element: they need no marks of their own. */
  markHeader(mark: HeaderMark): void {
    const { o, rs } = mark;
    const marks = this.mghMarks!;
    if (this.rs[o] !== FIXED) this.rs[o] = MARKED;
    if (!marks[o] || marks[o].rs < rs) marks[o] = mark;
    for (const key in this.rsDelta) if (Number(key) >= o && Number(key) < o + rs) delete this.rsDelta[key];
  }

  /** Rows have come from the server, with those that it holds as marked. */
  load(first: number, end: number, marked?: readonly { o: number }[]): void {
    for (const key in this.rs) {
      if (Number(key) >= first && Number(key) < end && !this.isUnderWay(key)) delete this.rs[key];
      if (Number(key) >= first && Number(key) < end) this.loaded.delete(Number(key));
    }
    if (marked) this.take(marked);
  }

  /** The marked rows, as data have them. */
  get list(): { o: number }[] {
    const rows = Object.keys(this.rs).map(Number);
    return rows.filter((row) => row !== ALL && this.rs[row] === MARKED).map((o) => ({ o }));
  }

  /** The server's data begin anew. What it can't know yet still holds. */
  renew(marksHeaders: boolean, marked?: readonly { o: number }[]): void {
    this.rs = {};
    this.mghMarks = marksHeaders ? {} : undefined;
    this.loaded.clear();
    this.take(marked ?? []);
  }

  /**
   * The marks for rows that the server has sorted anew: what it has still to hear follows the goods. `findRow` answers their
   * number, their name while that is unknown, or nothing for a row that has gone.
   */
  follow(findRow: (before: number) => number | string | undefined): RowMarks {
    const made = new RowMarks(!!this.mghMarks);
    made.away = { ...this.away };
    const kept = Object.keys(this.rsDelta).filter((key) => this.isUnderWay(key));
    const moved = kept.flatMap((key) => {
      const row = Number(key) === ALL ? ALL : findRow(Number(key));
      return row === undefined ? [] : { key, row, state: this.rsDelta[Number(key)]! };
    });
    made.written = new Set(moved.filter(({ key }) => this.written.has(key)).map(({ row }) => `${row}`));
    for (const { row, state } of moved) {
      if (typeof row === "string") made.away[row] = state;
      else made.rsDelta[row] = state;
    }
    for (const row of Object.keys(this.rs).map(Number)) if (findRow(row) === row) made.rs[row] = this.rs[row]!;
    Object.assign(made.rs, made.rsDelta);
    return made;
  }

  /** The goods of a row have another number by now, which nobody knows. */
  leave(row: number, name: string): void {
    const state = this.rsDelta[row];
    if (state !== undefined) this.away[name] = state;
    delete this.rsDelta[row];
    delete this.rs[row];
  }

  /** Whether marks wait for rows with their goods. */
  get areAway(): boolean {
    return Object.keys(this.away).length > 0;
  }

  /** Rows have come: the numbers of their goods are known again. Answers whether there is something to tell by now. */
  place(data: GridData): boolean {
    // Hardly ever is there one, and lists are long.
    if (!this.areAway) return false;
    const numbers = numberRows(data);
    const found = Object.keys(this.away).filter((name) => numbers.has(name));
    for (const name of found) {
      const row = numbers.get(name)!;
      this.rs[row] = this.rsDelta[row] = this.away[name]!;
      delete this.away[name];
    }
    return !!found.length;
  }

  private isUnderWay(key: string): boolean {
    const state = this.rsDelta[Number(key)];
    return state !== undefined && this.arrived[Number(key)] !== state;
  }

  private take(marked: readonly { o: number }[]): void {
    for (const { o } of marked) {
      this.rs[o] = MARKED;
      this.loaded.add(o);
    }
    const kept = Object.keys(this.rsDelta).filter((key) => this.isUnderWay(key));
    this.rsDelta = Object.fromEntries(kept.map((key) => [key, this.rsDelta[Number(key)]!]));
    this.written = new Set(kept.filter((key) => this.written.has(key)));
    this.arrived = {};
    Object.assign(this.rs, this.rsDelta);
  }

  /** A request that may find another session tells the marks that the server has, too. */
  repeat(): void {
    for (const key in this.rs) if (this.rs[key] === MARKED) this.rsDelta[key] ??= MARKED;
  }

  /** The marks go into a request. They stay: the next one repeats them. */
  noteWritten(): void {
    for (const key in this.rsDelta) this.written.add(key);
  }

  /** Such a request has succeeded, and nothing was marked since. */
  noteArrived(): void {
    this.arrived = { ...this.rsDelta };
  }
}
