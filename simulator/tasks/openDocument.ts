/** What the server holds of a document that is open. */
import type { AuthoredDocument, WindowFormat } from "../reports/authored";
import type { Room } from "../reports/document";
import type { Edits } from "../reports/edits";
import type { SampleReport } from "../reports/SampleReport";

export type Units = readonly SampleReport[];

export interface OpenDocument {
  id: string;
  /** By state id: undo and redo go back and forth between them. */
  states: Units[];
  stid: number;
  edits: Edits;
  /** What the phone shows of it without a network: the server hears of a submit later. */
  onPhone?: Edits | undefined;
  /** A document that was laid out: what shows of it, and the room that the page has for it. */
  authored?: AuthoredDocument;
  layout: string;
  panels: Map<string, string>;
  windows: Map<string, WindowFormat>;
  automatic: Map<string, boolean>;
  /** What grids and charts have chosen for others, by control key. */
  chosen: Map<string, string[]>;
  room?: Room;
}

export const stateOf = ({ states, stid }: OpenDocument): Units => states[stid]!;
