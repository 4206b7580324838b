/** Sizes of layout slots that depend on the screen's density: classes register them, the application's start applies them. */
import { mobileApp } from "../core/bridges";
import type { Class } from "../core/classes";
import { enlargement, nearestDensity } from "../core/density";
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

/** The table's size for the density, or for the nearest one that it knows: new devices have densities of their own. */
export function sizeFor(dpi: number, sizes: SizesByDPI): number | undefined {
  const known = Object.keys(sizes).map(Number);
  return known.length ? Math.round(sizes[nearestDensity(dpi, known)]! * enlargement(dpi)) : undefined;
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
    const dpi = mobileApp()!.getDeviceDPI();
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
