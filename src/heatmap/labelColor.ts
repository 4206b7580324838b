import { intToHexColor } from "./colors";
import type { HeatMapEntity } from "./HeatMapEntity";
import { intersect, type Rect } from "./rectangles";
import type { ColorTheme } from "./VisHeatMapColorTheme";

const WHITE = "#FFFFFF";
export const BLACK = "#000000";
/** Of groups on mostly dark leaves, by level among those shown. */
const ON_DARK = [WHITE, "#E6E7E8", "#D1D3D4"];

/** Colours that don't come from the theme are no hexadecimal texts; they count as dark. */
const readColor = (color: string): number => Number(`0x${color.slice(1)}`);

/** The area of the bright leaves under the box less that of the dark ones. */
function brightnessUnder(box: Rect, entity: HeatMapEntity, theme: ColorTheme): number {
  let sum = 0;
  for (const child of entity.entityChildren!) {
    const shared = child.deleted ? undefined : intersect(child.size, box);
    if (!shared) continue;
    if (child.entityChildren) sum += brightnessUnder(box, child, theme);
    else sum += shared.w * shared.h * (theme.isBrightColor(readColor(child.color)) ? 1 : -1);
  }
  return sum;
}

/** What can be read on the leaves under a label; `level` counts from the first level shown. */
export function labelColor(box: Rect, entity: HeatMapEntity, level: number, theme: ColorTheme): string {
  if (level === 0) return WHITE;
  if (!entity.entityChildren) return intToHexColor(theme.getContrastColor(readColor(entity.color)));
  return brightnessUnder(box, entity, theme) > 0 ? BLACK : ON_DARK[level]!;
}
