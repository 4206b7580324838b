/** How a layout of a document comes to the page, which may be upright or lie. */
import type { LayoutDefinition } from "../../models/document";

/** The host's orientations. A layout that supports both has the two bits. */
export const PORTRAIT = 1;
const LANDSCAPE = 2;
type Orientation = typeof PORTRAIT | typeof LANDSCAPE;

/** What a layout shows in. */
export interface Situation {
  /** How the device is held, and how it is as far as the server knows. */
  orientation: number;
  serverOrientation?: number;
  isOnline: boolean;
  /** The server makes layouts as large as the page. */
  isFitted: boolean;
  /** It has to make this one anew in any case. */
  isOutdated?: boolean;
}

/** It shows as it is, the server makes it anew for the device as it is held, or the layout with that key takes its place. */
export type Coming = "stay" | "make anew" | { swapFor: string };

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

  /** How the layout comes, or what becomes of it on the page. Without a network it shows as it is. */
  judge(defn: LayoutDefinition, situation: Situation): Coming {
    const { orientation, serverOrientation, isOnline, isFitted, isOutdated } = situation;
    if (!supports(defn, orientation)) {
      const key = this.findPartner(defn, orientation as Orientation);
      return key ? { swapFor: key } : "stay";
    }
    const isTurned = isFitted && !(defn.lastOrientation === orientation && serverOrientation === orientation);
    return isOnline && (isTurned || isOutdated) ? "make anew" : "stay";
  }

  /** Another one has taken the layout's place, which it may get back. */
  leave(defn: LayoutDefinition): void {
    this.last[orientationOf(defn) as Orientation] = defn.k;
  }

  /** There may be none for that orientation. */
  private findPartner(defn: LayoutDefinition, orientation: Orientation): string | undefined {
    const own = this.keys[orientationOf(defn) as Orientation];
    const others = this.keys[orientation];
    if (!own || !others || defn["iw"]) return undefined;
    const paired = others[own.indexOf(defn.k)] ?? this.last[orientation];
    return paired ?? this.layouts().find((one) => supports(one, orientation))?.k;
  }
}
