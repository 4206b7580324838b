/**
 * The values of leaves and groups. The leaves' values stay in the columns they were read into; what a group makes of a
 * metric is worked out when somebody asks for it, and kept until the next aggregation.
 */
import { rawValue } from "../../charts/values";
import type { GridData } from "../../models/gridData";
import type { HeatMapData } from "./_HasHeatMapData";
import { Aggregate } from "./Aggregate";
import type { HeatMapEntity } from "./HeatMapEntity";
import { Aggregation } from "./metrics";

const countRows = ({ ghs }: GridData) => ghs?.rhs?.items?.length ?? 0;

/** The numbers of a value column by data row; empty cells are not-a-number. */
function readColumn(data: GridData, column: number): Float64Array {
  const rows = data.gvs?.items;
  const values = new Float64Array(countRows(data));
  for (let row = 0; row < values.length; row++) values[row] = rawValue(rows?.[row]?.items?.[column]);
  return values;
}

/** The column of a slot; the slot after the last metric counts rows. */
function getColumn(map: HeatMapData, slot: number): Float64Array | undefined {
  const count = map.metricArray.length - 1;
  if (!(slot >= 0 && slot <= count)) return undefined;
  return (map.columns[slot] ??=
    slot < count ? readColumn(map.model!, slot) : new Float64Array(countRows(map.model!)).fill(1));
}

function fold(map: HeatMapData, entity: HeatMapEntity, slot: number, column: Float64Array): Aggregate {
  const made = new Aggregate();
  if (!entity.entityChildren) {
    for (const row of entity.mergedRows!) made.addValue(column[row]!);
    return made;
  }
  const aggregation = map.aggFunctions[slot];
  for (const child of entity.entityChildren) {
    if (child.deleted) continue;
    if (!child.entityChildren) {
      if (child.sizeValue > 0) {
        const value = child.mergedRows
          ? pick(getAggregate(map, child, slot, column), aggregation, Number.NaN)
          : column[child.rowIndex]!;
        made.addValue(value);
      }
    } else if (getAggregate(map, child, map.sizeMetricIndex).count) {
      made.addGroup(getAggregate(map, child, slot, column));
    }
  }
  return made;
}

const getAggregate = (
  map: HeatMapData,
  entity: HeatMapEntity,
  slot: number,
  column = getColumn(map, slot)!,
): Aggregate => ((entity.aggValues ??= [])[slot] ??= fold(map, entity, slot, column));

/** `withoutPositive` is the geometric mean of values none of which is above 0. */
function pick(aggregate: Aggregate, aggregation: number | undefined, withoutPositive: number): number {
  switch (aggregation) {
    case Aggregation.Avg:
      return aggregate.avg;
    case Aggregation.Cnt:
      return aggregate.count;
    case Aggregation.Max:
      return aggregate.max;
    case Aggregation.Min:
      return aggregate.min;
    case Aggregation.GeoAvg:
      return aggregate.positiveCount ? aggregate.geomAvg : withoutPositive;
    default:
      return aggregate.total;
  }
}

/** The entity's value of a metric, by the metric's way to sum up; not-a-number when there is none. */
export function getEntityValue(map: HeatMapData, entity: HeatMapEntity, slot: number): number {
  const column = getColumn(map, slot);
  if (!column) return Number.NaN;
  const { entityChildren, mergedRows, rowIndex } = entity;
  if (!entityChildren && !mergedRows) return column[rowIndex]!;
  return pick(getAggregate(map, entity, slot, column), map.aggFunctions[slot], entityChildren ? 0 : Number.NaN);
}

/** With its sign. */
export const getRawSizeValue = (map: HeatMapData, entity: HeatMapEntity): number =>
  getEntityValue(map, entity, map.sizeMetricIndex);

function getSizeValue(map: HeatMapData, entity: HeatMapEntity): number {
  const value = getRawSizeValue(map, entity);
  if (value < 0) map.hasNegativeSizeValue = true;
  return Math.abs(value);
}

export const getColorValue = (map: HeatMapData, entity: HeatMapEntity): number =>
  getEntityValue(map, entity, map.colorMetricIndex);

/** Smallest and largest of the numbers it was given. */
class Range {
  min = Number.NaN;
  max = Number.NaN;

  widen(value: number): void {
    if (value < this.min || Number.isNaN(this.min)) this.min = value;
    if (value > this.max || Number.isNaN(this.max)) this.max = value;
  }
}

function aggregateEntity(map: HeatMapData, entity: HeatMapEntity, sizes: Range, colors: Range): void {
  entity.aggValues = undefined;
  entity.deleted = true;
  entity.hasChildDeleted = false;
  const sizeColumn = getColumn(map, map.sizeMetricIndex)!;
  const colorColumn = getColumn(map, map.colorMetricIndex)!;
  for (const child of entity.entityChildren!) {
    if (child.entityChildren) {
      aggregateEntity(map, child, sizes, colors);
      if (child.hasChildDeleted) entity.hasChildDeleted = true;
    } else {
      const isSingle = !child.mergedRows;
      const size = isSingle ? sizeColumn[child.rowIndex]! : getRawSizeValue(map, child);
      if (size < 0) map.hasNegativeSizeValue = true;
      child.sizeValue = Math.abs(size);
      if (child.deleted) {
        entity.hasChildDeleted = true;
      } else {
        sizes.widen(child.sizeValue);
        colors.widen(isSingle ? colorColumn[child.rowIndex]! : getColorValue(map, child));
      }
    }
    if (!child.deleted) entity.deleted = false;
  }
  entity.sizeValue = getSizeValue(map, entity);
}

/** Works out which groups are left, the size of every entity, and the ranges of the leaves' values. */
export function calculateValuesInTree(map: HeatMapData): void {
  const sizes = new Range();
  const colors = new Range();
  aggregateEntity(map, map.root!, sizes, colors);
  map.smin = sizes.min;
  map.smax = sizes.max;
  map.cmin = colors.min;
  map.cmax = colors.max;
}

/** Applies the saved limits to the colour range, and hands it to the theme. */
export function applyColorRange(map: HeatMapData): void {
  const { mlmax, mlmin, colorTheme } = map;
  if (!Number.isNaN(mlmax)) {
    map.cmax = mlmax;
    if (Number.isNaN(mlmin) && mlmax < map.cmin) map.cmin = mlmax;
  }
  if (!Number.isNaN(mlmin)) {
    map.cmin = mlmin;
    if (Number.isNaN(mlmax) && mlmin > map.cmax) map.cmax = mlmin;
  }
  colorTheme.min = map.cmin;
  colorTheme.max = map.cmax;
  colorTheme.checkMinMax();
}
