/** What the info box and the labels say about an entity. */
import { num } from "../../core/locale/num";
import { string } from "../../core/util/string";
import type { HeatMapData } from "./_HasHeatMapData";
import { getEntityValue } from "./aggregation";
import { titleElements } from "./entityTree";
import type { HeatMapEntity } from "./HeatMapEntity";
import { Aggregation, formatAggregationLabel } from "./metrics";

/** The text of an aggregated value; "-" when there is none. */
function formatMetricValue(map: HeatMapData, column: number, value: number): string {
  if (Number.isNaN(value)) return "-";
  if (map.aggFunctions[column] === Aggregation.Cnt) return String(value);
  return num.formatByMask(map.getFormatString(column), value) as string;
}

/** Whether the entity shows aggregated values rather than those of its data row. */
const isAggregated = (map: HeatMapData, entity: HeatMapEntity) => map.aggregated || !!entity.entityChildren;

/** The text of an entity's value of a metric; `value` where that is not to be its own. */
function metricText(
  map: HeatMapData,
  entity: HeatMapEntity,
  column: number,
  value = getEntityValue(map, entity, column),
): string {
  if (isAggregated(map, entity)) return formatMetricValue(map, column, value);
  return map.model!.gvs?.items?.[entity.rowIndex]?.items?.[column]?.v ?? "";
}

function makeLine(isGray: boolean, caption: string, value: string): string {
  const css = isGray ? "heatmap-tooltip-gray" : "heatmap-tooltip-black";
  return (
    `<div class="heatmap-inline"><div class="${css}-bold">${string.toMarkup(caption)}</div>` +
    `<div class="${css}-bold"><p>:&nbsp;</p></div><div class="${css}">${string.toMarkup(value)}</div></div>`
  );
}

/** The lines of the info box: the levels down to the entity's own, the size, the colour, the other metrics. */
export function buildEntityDetails(map: HeatMapData, entity: HeatMapEntity): string {
  const { aggFunctions, sizeMetricIndex: size, colorMetricIndex: color } = map;
  const titles = map.model!.gts!.row!;
  let markup = "";
  for (let level = 0; level < entity.level; level++) {
    const names = titleElements(map, entity.rowIndex, level).map(({ n }) => n);
    markup += makeLine(true, titles[level]!.n, names.join(" "));
  }
  markup += makeLine(false, titles[entity.level]!.n, map.getEntityDisplayName(entity));

  const metricLine = (column: number, isGray: boolean) => {
    const name = map.getMetricName(column);
    const caption = isAggregated(map, entity) ? formatAggregationLabel(name, aggFunctions[column]) : name;
    markup += makeLine(isGray, caption, metricText(map, entity, column));
  };
  const isColorShown = !entity.entityChildren && color !== size;
  const isMetric = (column: number) => column < aggFunctions.length;
  if (isMetric(size)) metricLine(size, false);
  if (isColorShown && isMetric(color)) metricLine(color, false);
  for (let column = 0; column < aggFunctions.length; column++) {
    if (column !== size && !(isColorShown && column === color)) metricLine(column, true);
  }
  return markup;
}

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
