/**
 * The photos that people have added to a unit of a document, for what was chosen there. They outlive the unit's uploader: a
 * document that is fetched anew, as after a turn of the phone, has another one, and a document may be closed before its photos
 * are submitted.
 */
import { all } from "../core/registry";
import { localStore } from "../core/util/storage";
import type { Edit } from "../models/doc/edits";

export interface Photo {
  /** Of its unit, and of what was chosen there. */
  unit: string;
  row: number;
  address: string;
  companion: unknown;
  /** What tells the document of it. */
  edit?: Edit | undefined;
  /** Submitted or discarded: its row may have been made ready for another one. */
  isSettled?: boolean;
}

export class TakenPhotos {
  /** In the order of their rows. */
  photos: Photo[] = [];
  /** People are asked about those that were left behind. The uploader may have a successor before they answer. */
  question?: { destroyed?: boolean };

  constructor(
    readonly unit: string,
    /** Id of the model that came with the document when it was opened. */
    readonly opening: string,
  ) {}

  /** The row of the next photo, and the number of those before it. */
  get count(): number {
    return (this.photos.at(-1)?.row ?? -1) + 1;
  }

  get isOpen(): boolean {
    return this.opening in all;
  }

  get waiting(): Photo[] {
    return this.photos.filter(({ isSettled }) => !isSettled);
  }

  /** The row has a photo, whoever has taken it. */
  note(row: number, address: string): void {
    if (this.photos.some((photo) => photo.row === row)) return;
    this.photos.push({ unit: this.unit, row, address, companion: undefined, isSettled: true });
    this.photos.sort((one, other) => one.row - other.row);
  }

  add(address: string, companion: unknown): Photo {
    const photo = { unit: this.unit, row: this.count, address, companion };
    this.photos.push(photo);
    return photo;
  }
}

/** Id of an uploader → the unit for which the phone app was last asked for photos. It doesn't tell when no more will come. */
export const askedFor: Record<string, string> = {};

let known: TakenPhotos[] = [];

export function takenPhotosOf(unit: string, opening: string): TakenPhotos {
  known = known.filter(({ isOpen, waiting }) => isOpen || waiting.length);
  const found = known.find((one) => one.unit === unit && one.opening === opening);
  if (found) return found;
  const made = new TakenPhotos(unit, opening);
  known.push(made);
  return made;
}

/** The photos that were neither submitted nor discarded when their document was closed. */
export const photosLeftBehind = (unit: string): Photo[] =>
  known.flatMap((one) => (one.unit === unit && !one.isOpen ? one.waiting : []));

/** What was submitted, by unit and row. The phone may end the page while submissions wait for a network. */
type Submitted = Record<string, Record<number, string>>;
const SUBMITTED = "SubmittedPhotos";
/** Seconds. */
const MONTH = 30 * 24 * 3600;

let submitted: Submitted | undefined;

const readSubmitted = (): Submitted => (submitted ??= localStore.getItem(SUBMITTED) ?? {});

export const submittedPhotos = (unit: string): [row: number, address: string][] =>
  Object.entries(readSubmitted()[unit] ?? {}).map(([row, address]) => [Number(row), address]);

export function keepSubmitted(unit: string, photos: [row: number, address: string][]): void {
  const units = readSubmitted();
  if (photos.length) units[unit] = Object.fromEntries(photos);
  else delete units[unit];
  localStore.setItem(SUBMITTED, units, MONTH);
}
