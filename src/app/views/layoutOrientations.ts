/** Which layout of a document shows when the device is turned. */
import type { LayoutDefinition } from "../../models/document";

/** The host's orientations. A layout that supports both has the two bits. */
export const PORTRAIT = 1;
const LANDSCAPE = 2;
type Orientation = typeof PORTRAIT | typeof LANDSCAPE;

export interface Judgement {
  isSupported: boolean;
  /** Key of the layout to show in its place. */
  newKey?: string;
  /** There is none for this orientation: the layout stays as it is. */
  isStale?: boolean;
}

const orientationOf = (defn: LayoutDefinition) => Number(defn["or"] ?? PORTRAIT | LANDSCAPE);

/** Layouts at markers of a map are never a page. */
export const supports = (defn: LayoutDefinition, orientation: number): boolean =>
  !defn["iw"] && !!(orientationOf(defn) & orientation);

/** Pairs the first layout for portrait alone with the first one for landscape alone, and so on. */
export class LayoutOrientations {
  private readonly keys: Record<Orientation, string[]> = { [PORTRAIT]: [], [LANDSCAPE]: [] };
  /** The layout of each orientation that was left last. */
  private readonly last: Partial<Record<Orientation, string>> = {};

  constructor(private readonly layouts: () => readonly LayoutDefinition[]) {
    for (const defn of layouts()) if (!defn["iw"]) this.keys[orientationOf(defn) as Orientation]?.push(defn.k);
  }

  /** Whether some layouts are for one orientation alone. */
  get isSpecific(): boolean {
    return this.keys[PORTRAIT].length + this.keys[LANDSCAPE].length > 0;
  }

  judge(defn: LayoutDefinition, orientation: number): Judgement {
    if (supports(defn, orientation)) return { isSupported: true };
    const own = orientationOf(defn) as Orientation;
    const others = this.keys[orientation as Orientation];
    if (!this.keys[own] || !others || defn["iw"]) return { isSupported: false };
    const partner = others[this.keys[own].indexOf(defn.k)] ?? this.last[orientation as Orientation];
    const newKey = partner ?? this.layouts().find((one) => supports(one, orientation))?.k;
    this.last[own] = defn.k;
    return newKey ? { isSupported: false, newKey } : { isSupported: false, isStale: true };
  }
}
