/** What widgets and the document know of an edit, which is a value that people have entered in a cell or a field. */
import type { UnitDefinition } from "../document";
import type { RowName } from "../grid/rowNames";
import type { GridData } from "../gridData";
import type { DataChange, RowMark } from "../service/DocRequests";
import type { Choices } from "./Choices";

/** A value as the control reports it: the text that it shows, and the raw value. */
export interface Change {
  dv: any;
  v: any;
  /** Id of the entry that was chosen from a list: others may have the same value. */
  eid?: string | undefined;
}

/** What tells an edit at once. */
export type EditRecord = { manipulation?: number } & (RowMark | DataChange);

/** Where a value belongs, as far as the document reads it. Widgets keep more there for what they tell the server. */
export interface EditPlace {
  /** The number that the row has by now. Fields have none. */
  o?: number;
  /** It had that number, and is in none of the rows that the page has by now. */
  isFormer?: boolean;
  /** Names the row, whose number may change. */
  row?: RowName | undefined;
  /** The row is marked, or all are: there is no value. */
  rowop?: boolean;
  /** It is a metric's value, in that column. */
  isMv?: boolean;
  co?: number | undefined;
}

/** An edit. Each one stores a new record: the document knows by it which edits a request carried. */
export interface Edit {
  /** The value before. */
  r: any;
  v: Change;
  context?: EditPlace | undefined;
  /** The record that tells it at once. */
  update?: EditRecord | undefined;

  /** Its key in the widget's `updatedCellsMap`, where that isn't its place. */
  key?: number | string | undefined;

  // The document's own notes

  /** Names the value in its unit, whatever the number of its row. */
  place?: string;
  /** Grows from entry to entry. */
  nth?: number;
  /** The number of the choices under which it was made. */
  choice?: number;
  /** These choices, where they are certain. */
  chosen?: Choices | undefined;
  /** The value before all edits. */
  original?: any;
  /** A request has told this mark, or one before it: otherwise a mark that is taken back isn't told. */
  wasTold?: boolean | undefined;
  /** The server has it. */
  hasArrived?: boolean;
  /** The last one in this place that the server has. */
  lastArrived?: Edit | undefined;
  /** Nobody knows a number for its row: it waits for rows with its goods. */
  isAway?: boolean;
  /** All rows have come anew since the server has it. */
  isIncluded?: boolean;
  /** Its widget had gone when it was made: the data on the page lack it until it is included. */
  isUnseen?: boolean | undefined;
}

/** What a widget holds for each edited cell or field. */
export type Edits = Record<string, Edit>;

/** A widget whose data the user edits. */
export interface TransactionWidget {
  id: string;
  destroyed?: boolean;
  /** Key and definition of its unit. */
  k?: string;
  defn?: UnitDefinition | null;
  /** The slice of its data. */
  sid?: number;
  /** The number of the choices from which its rows come; absent where nobody knows. */
  choice?: number;
  /** What is being typed or counted becomes an edit. */
  finishInput?(): void;
  /** People have typed half a number. */
  isTyping?: boolean;
  /** Has the rows looked for that edits wait for. */
  fetchAwaited?(): void;
  /** The same for what was begun in rows that have another number in these data, or none. */
  finishMovedRows?(data: GridData, isFurther?: boolean): void;
  /** Whether the row with that number is still to come: all are when the server calculates. */
  awaitsRow?(row?: number): boolean;
  txModel?: unknown;
  /** The server calculates with its edits: it asks for that. */
  txar?: boolean;
  autoRefresh?(): void;
  /** It has asked, and waits for its rows. */
  recalculating?: boolean;
  /** It mustn't ask now. */
  keepsRows?: boolean;
  /** Whether what shows lacks the edits, and nobody knows when it will have them. */
  markOutdated?(isOutdated?: boolean): void;
  /** The edits as XML. What the phone is to keep `repeats` the marks that the server has. `isElsewhere`: no others belong to them. */
  getUpdates(edits: readonly Edit[], repeats?: boolean, isElsewhere?: boolean): string | undefined;
  /** Forgets all edits. */
  clear(): void;
  updatedCellsMap?: Edits | null;
  /** Marks the required values that are missing. Answers whether there are none. */
  checkRequiredObjects?(): boolean;
  /** Takes these marks away. Cells have them only beside what was entered, and are drawn anew without that. */
  forgetMissing?(): void;
  /** The user has submitted or discarded the edits, also those that earlier requests had taken along. */
  transactionEnded?(isSubmitted?: boolean): void;
}

/** What people have taken back is none. */
export const isChange = ({ v, original }: Edit): boolean => `${v.v}` !== `${original}`;

/** People have taken back a mark that no request has told: there is nothing to tell. */
export const isTakenBack = ({ wasTold, original, r, v }: Edit): boolean => !wasTold && original === v.v && r !== v.v;

/** In the order in which people have entered them: one may set another. */
export const inTurn = (edits: readonly Edit[]): Edit[] => edits.toSorted((a, b) => (a.nth ?? 0) - (b.nth ?? 0));
