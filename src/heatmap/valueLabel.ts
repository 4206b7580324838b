import { string } from "../core/util/string";
import type { HeatMapData } from "./_HasHeatMapData";
import { metricText } from "./details";
import type { HeatMapEntity } from "./HeatMapEntity";

/** Markup: the name, the values that give size and colour, and below them the others. */
export function buildValueLabel(map: HeatMapData, entity: HeatMapEntity): string {
  const { aggFunctions, sizeMetricIndex: size, colorMetricIndex: color } = map;
  const line = (column: number, value?: number) => string.toMarkup(metricText(map, entity, column, value));
  const main = [string.toMarkup(map.getEntityDisplayName(entity))];
  if (map.checkMetricValid(size)) main.push(line(size, entity.sizeValue));
  if (color !== size && map.checkMetricValid(color)) main.push(line(color));
  const others = aggFunctions.map((_, column) => (column === size || column === color ? "" : line(column)));
  const join = (lines: string[]) => lines.filter(Boolean).join("<br>");
  const rest = join(others);
  return `<b>${join(main)}</b>${rest && `<br><span>${rest}</span>`}`;
}
