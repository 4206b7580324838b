/** Sizes of layout slots that depend on the screen's density: classes register them, the application's start applies them. */
import type { Class } from "../core/classes";
import { enlargement, pageDPI } from "../core/density";
import { publish } from "../core/root";
import { clone } from "../core/util/clone";
import type { LayoutConfig } from "./_HasLayout";

/** Dots per inch → pixels. */
export type SizesByDPI = Record<number, number>;

interface Registration {
  c: Class<{ layoutConfig?: LayoutConfig }>;
  /** Height or width. */
  d: "h" | "w";
  /** The slot's name. */
  s: string;
  v: SizesByDPI;
}

/** The size for the density, between those of the table where it lies between them: new devices have densities of their own. */
export function sizeFor(dpi: number, sizes: SizesByDPI): number | undefined {
  const known = Object.keys(sizes).map(Number);
  if (!known.length) return undefined;
  const below = known.findLast((at) => at <= dpi) ?? known[0]!;
  const above = known.find((at) => at >= dpi) ?? below;
  const share = above > below ? (dpi - below) / (above - below) : 0;
  return Math.round((sizes[below]! * (1 - share) + sizes[above]! * share) * enlargement(dpi));
}

export const DPIManager = publish("zorvquib.DPIManager", {
  classes: [] as Registration[],
  /** The application has started: what comes now is applied at once. */
  isSet: false,

  registerClass(Target: Registration["c"], dimension: "h" | "w", slot: string, sizes: SizesByDPI): void {
    DPIManager.classes.push({ c: Target, d: dimension, s: slot, v: sizes });
    if (DPIManager.isSet) DPIManager.setDPI();
  },

  /** Writes the sizes for this device into the classes' default layouts, each registration once. */
  setDPI(): void {
    const dpi = pageDPI();
    for (const { c, d, s, v } of DPIManager.classes) {
      const template = c.prototype;
      // A class that inherits its layout gets its own, or its size would be the superclass's too.
      if (!Object.hasOwn(template, "layoutConfig")) {
        template.layoutConfig = clone(template.layoutConfig) ?? undefined;
      }
      const size = sizeFor(dpi, v);
      if (size !== undefined) ((template.layoutConfig ??= {})[d] ??= {})[s] = `${size}px`;
    }
    DPIManager.classes = [];
    DPIManager.isSet = true;
  },
});
