/** Colours of charts: their texts, what can be read on them, and the one that a visualization stands on. */
import type { Triple } from "../core/util/color";
import type { DocModel } from "../models/DocModel";
import type { LayoutDefinition, UnitDefinition } from "../models/document";
import { findGround, readColor, seenBackground } from "../widgets/ground";
import type { Chart } from "./chart";

const WHITE: Triple = [255, 255, 255];
/** A luma above it is light to charts. */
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

export const isLight = ([r, g, b]: readonly number[]): boolean => (299 * r! + 587 * g! + 114 * b!) / 1000 > MIDDLE_LUMA;

/** Reads "#rgb", "#rrggbb", "rgb(…)" and "rgba(…)"; any other text is not light. */
export function isLightColor(text?: string | null): boolean {
  const rgb = readColor(text ?? "");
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

/** The colour of the nearest unit around the data that has one, or else that of the layout. */
export function colorAround(data?: Around, layouts?: readonly LayoutDefinition[]): string | undefined {
  const layout = layouts?.findLast(({ loaded }) => loaded);
  const colorOf = (unit?: UnitDefinition): string | undefined => {
    const found = unit?.fmts?.[BACKGROUND];
    return found === "transparent" ? undefined : found;
  };
  for (let at = data?.parent; at; at = at.parent) {
    const found = colorOf(layout?.units?.[at.k]);
    if (found) return found;
  }
  return colorOf(layout);
}

/** The background that the units around a visualization give it, or else its layout. */
export function getAncestorBgColor(visualization: Standing): string | undefined {
  const model = Object.hasOwn(visualization, "xtabModel") ? visualization.xtabModel : undefined;
  const docModel = model && Object.hasOwn(model, "docModel") ? model.docModel : undefined;
  return colorAround(visualization.modelData ?? visualization.model, docModel?.defn?.layouts);
}

/** The same as it is seen. A page of the visualization's own shows nothing of its document: there the definition tells. */
export const groundOf = (visualization: Standing & { domNode?: HTMLElement }): string | undefined =>
  seenBackground(findGround(visualization.domNode)) ?? getAncestorBgColor(visualization);
