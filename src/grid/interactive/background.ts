/** What a transparent grid lies on. */
import type { GridData } from "../../models/gridData";

interface Formatted {
  fmts?: Record<string, any>;
}

interface LoadedLayout extends Formatted {
  loaded?: boolean;
  units?: Record<string, Formatted>;
}

const COLOR = "background-color";

/** The colour of the nearest unit around the grid that has one, or that of the layout. */
export function backgroundBehind(
  data: GridData & { parent?: any },
  layouts?: readonly LoadedLayout[],
): string | undefined {
  const layout = layouts?.findLast(({ loaded }) => loaded);
  if (!data.parent || !layout) return undefined;
  for (let at = data.parent; at; at = at.parent) {
    const color = layout.units?.[at.k]?.fmts?.[COLOR];
    if (color) return color;
  }
  return layout.fmts?.[COLOR];
}
