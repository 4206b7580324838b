/** Colours of charts: their texts, what can be read on them, and the one that a visualization stands on. */
import { color, type Triple } from "../core/util/color";
import type { DocModel } from "../models/DocModel";
import type { Chart } from "./chart";

const WHITE: Triple = [255, 255, 255];
/** A luma above it is light. */
const MIDDLE_LUMA = 150;

/** Empty when the components are not three. */
export function rgb2rgbStr(rgb?: readonly (number | string)[] | null, alpha?: number | string | null): string {
  if (!Array.isArray(rgb) || rgb.length !== 3) return "";
  return alpha == null ? `rgb(${rgb})` : `rgba(${rgb},${alpha})`;
}

/** The four components of an "rgba(…)" text. */
export function rgbaStr2rgba(text: string): string[] | undefined {
  const plain = text.replace(/\s/g, "");
  const start = plain.indexOf("rgba(");
  return start < 0 ? undefined : plain.slice(start + 5, -1).split(",");
}

/** What is seen of a colour under a layer of another one. */
export function getRGBWithOpacity(under: Triple, opacity: number, over: Triple = WHITE): Triple | undefined {
  if (typeof opacity !== "number" || Number.isNaN(opacity)) return undefined;
  return under.map((part, n) => Math.trunc(part * (1 - opacity) + over[n]! * opacity)) as Triple;
}

/** Black or white, whichever shows on the chart's background. Its red part decides. */
export const getColor = ({ themeColor }: Pick<Chart, "themeColor">): string =>
  Number.parseInt(themeColor.replace("#", ""), 16) > 0x7fffff ? "#000000" : "#ffffff";

export const isLight = ([r, g, b]: Triple): boolean => (299 * r + 587 * g + 114 * b) / 1000 > MIDDLE_LUMA;

function readColor(text: string): Triple | undefined {
  const parts = /^rgba?\s*\(([^)]*)\)?/i.exec(text);
  if (parts) return parts[1]!.split(",").slice(0, 3).map(Number) as Triple;
  return /^#([\da-f]{3}){1,2}$/i.test(text) ? color.hex2rgb(text) : undefined;
}

/** Reads "#rgb", "#rrggbb", "rgb(…)" and "rgba(…)"; any other text is not light. */
export function isLightColor(text?: string | null): boolean {
  const rgb = text ? readColor(text.trim()) : undefined;
  return !!rgb && isLight(rgb);
}

const BACKGROUND = "background-color";

/** The units around a visualization, from its grid data on. */
interface Around {
  k?: string;
  parent?: Around & { k: string };
}

/** What a visualization knows of its place. */
export interface Standing {
  xtabModel?: { docModel?: Pick<DocModel, "defn"> };
  modelData?: Around;
  model?: Around;
}

/** The background that the units around a visualization give it, or else its layout. */
export function getAncestorBgColor(visualization: Standing): string | undefined {
  const model = Object.hasOwn(visualization, "xtabModel") ? visualization.xtabModel : undefined;
  const docModel = model && Object.hasOwn(model, "docModel") ? model.docModel : undefined;
  const layout = docModel?.defn?.layouts?.findLast(({ loaded }) => loaded);
  if (!layout) return undefined;
  const data = visualization.modelData ?? visualization.model;
  for (let at = data?.parent; at && layout.units; at = at.parent) {
    const found = layout.units[at.k]?.fmts?.[BACKGROUND];
    if (found) return found;
  }
  return layout.fmts?.[BACKGROUND];
}
