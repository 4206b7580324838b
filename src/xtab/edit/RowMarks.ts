/** Which rows of an editable grid are marked, and which marks the server has still to hear of. */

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
  /** Rows whose marks have gone to the server: taking such a mark back is news. */
  private readonly written = new Set<number>();

  constructor(marksHeaders = false) {
    if (marksHeaders) this.mghMarks = {};
  }

  /** The user marks a row, or takes its mark back. */
  setRow(row: number, state: number): void {
    const { rsDelta } = this;
    this.rs[row] = state;
    const isBack = !!rsDelta[row] && rsDelta[row] !== state;
    if (isBack && !this.written.has(row)) delete rsDelta[row];
    else if (isBack || rsDelta[ALL] !== state) rsDelta[row] = state;
  }

  setAll(state: number): void {
    this.rs[ALL] = state;
    this.rsDelta = { [ALL]: state };
    if (this.mghMarks) this.mghMarks = {};
    this.written.clear();
  }

  /** A row with a changed value is marked. */
  markChanged(row: number): void {
    if (this.rs[row] !== FIXED) this.rs[row] = MARKED;
    this.rsDelta[row] = MARKED;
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
    for (const key in this.rs) if (Number(key) >= first && Number(key) < end) delete this.rs[key];
    this.setLoaded(marked);
  }

  setLoaded(marked?: readonly { o: number }[]): void {
    if (!marked) return;
    for (const { o } of marked) this.rs[o] = MARKED;
    this.rsDelta = {};
    this.written.clear();
  }

  /** The marks go into a request. They stay: the next one repeats them. */
  noteWritten(): void {
    for (const key in this.rsDelta) this.written.add(Number(key));
  }
}
