/** Saved colours that stand at values of a metric, and how they become colours along the colour range. */
import { rawValue } from "../../charts/values";
import type { GridData } from "../../models/gridData";
import { parseXml, unescapeMarkup } from "../data/savedXml";

export interface ValueRange {
  min: number | null;
  max: number | null;
}

/** The smallest and largest number of the metric with the object id; null when there is none. */
export function getMaxMinByMetricID({ gts, gvs }: GridData, id: string): ValueRange {
  const range: ValueRange = { min: null, max: null };
  const column = (gts?.col ?? []).map(({ es = [] }) => es.findIndex(({ oid }) => oid === id)).find((at) => at >= 0);
  if (column === undefined) return range;
  for (const { items } of gvs?.items ?? []) {
    const value = rawValue(items?.[column]);
    if (Number.isNaN(value)) continue;
    if (range.min === null || value < range.min) range.min = value;
    if (range.max === null || value > range.max) range.max = value;
  }
  return range;
}

/** The saved text's parts: the metric's id, the stops and the bands. */
export function readAbsoluteColors(text: string) {
  const metric = parseXml(unescapeMarkup(text).replaceAll("&amp;", "&"))?.getElementsByTagName("m")[0];
  const read = (name: string) => metric?.getAttribute(name) ?? "";
  return metric && { id: read("id"), stops: read("bl").split(","), bands: read("ba") };
}

/** Pairs of value and colour as a text of stops. The first and the last pair stand for the ends, whatever their value. */
export function convertFixedValueToBlendString(texts: string[], { min, max }: ValueRange): string {
  if (texts.length % 2) return "";
  const stops: (string | number)[] = [];
  for (let at = 0; at < texts.length; at += 2) {
    const value = Number.parseInt(texts[at]!, 10);
    if (at === 0) stops.push(0, texts[at + 1]!);
    else if (at === texts.length - 2) stops.push(1, texts[at + 1]!);
    else if (value >= min! && value <= max! && max! > min!) stops.push((value - min!) / (max! - min!), texts[at + 1]!);
  }
  return stops.join(",");
}

/** Bands between values, where "min" and "max" are the ends of the range, as a text of bands. */
export function convertFixedValueToBandString(text: string, { min, max }: ValueRange): string {
  const items = text.split(",");
  if (items.length % 4) {
    console.log("warning: Invalid band color string. In heatmap color theme");
    return "";
  }
  const width = max! - min!;
  /** In a range of one value every band has the colour of the last one that holds it. */
  let color: string | undefined;
  const boundOf = (item: string, low: number, high: number) =>
    item === "min" ? low : item === "max" ? high : Number.parseFloat(item);
  if (!width) {
    for (let at = 0; at < items.length; at += 4) {
      const start = boundOf(items[at]!, Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY);
      const end = boundOf(items[at + 1]!, Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY);
      if (start <= min! && end >= min!) color = items[at + 2];
    }
  }
  return items
    .map((item, at) => {
      const place = at % 4;
      if (place === 2) return color ?? item;
      if (place === 3) return item;
      const value = boundOf(item, min!, max!);
      if (!Number.isNaN(value)) return width ? (value - min!) / width : place;
      console.log("warning: invalid band string. In heatmap color theme");
      return item;
    })
    .join(",");
}
