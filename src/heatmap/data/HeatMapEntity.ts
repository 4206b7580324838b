import { plainPixel } from "../../core/density";
import type { Rect } from "../layout/rectangles";
import type { Aggregate } from "./Aggregate";

/**
 * A node of the heat map's tree: the root, a group for each element of the outer row titles, a leaf for each combination
 * of elements. Only the root and the groups have `entityChildren`.
 */
export class HeatMapEntity {
  /** The children in the order of the rows, deleted ones too. */
  entityChildren?: HeatMapEntity[] = undefined;
  /** All data rows of a leaf that stands for several. */
  mergedRows?: number[] = undefined;
  /** The text on the map; `label` is the display name. */
  text: string;
  deleted = false;
  /** A leaf below is deleted. */
  hasChildDeleted = false;
  /** What decides the area: the absolute value of the size metric, as of the last aggregation. May be not-a-number. */
  sizeValue = Number.NaN;
  /** By slot, where several values became one; filled when first asked for. */
  aggValues?: Aggregate[] = undefined;
  /** Where the last layout put it; absent when it takes no room. */
  size?: Rect = undefined;
  /** The colour as the page writes it; set before each drawing. */
  color = "";

  /** Members of the editor's tree. */
  declare isExpanded?: boolean;
  declare isSelected?: boolean;

  constructor(
    /** 0 for the first row title, and for the root. */
    readonly level: number,
    readonly parentEntity: HeatMapEntity | undefined,
    /** Place among the parent's children. */
    readonly position: number,
    /** The first data row that belongs to it. */
    readonly rowIndex: number,
    readonly label: string,
  ) {
    this.text = label;
  }

  /** The data rows of a leaf, in order. */
  get indices(): number[] {
    return this.mergedRows ?? [this.rowIndex];
  }

  /** The positions on the way from the root, joined by ":"; the root's is empty. */
  get idx(): string {
    const above = this.parentEntity?.idx;
    return above === undefined ? "" : above ? `${above}:${this.position}` : String(this.position);
  }
}

/** Whether it takes room on the map. */
export const isUsable = ({ deleted, sizeValue }: HeatMapEntity): boolean => !deleted && sizeValue > 0;

/** The sizes of all that take room. */
export function totalSize(entities: HeatMapEntity[]): number {
  let total = 0;
  for (const entity of entities) if (isUsable(entity)) total += entity.sizeValue;
  return total;
}

/** The least width and height of a rectangle with a label. */
const LEAST_LABEL = { w: 36 * plainPixel(), h: 6 * plainPixel() };

export const canHoldLabel = ({ size }: HeatMapEntity): boolean =>
  !!size && size.w >= LEAST_LABEL.w && size.h >= LEAST_LABEL.h;

/** The display names from the top level down to the entity. */
export function displayPath(entity: HeatMapEntity): string[] {
  const names: string[] = [];
  for (let at = entity; at.parentEntity; at = at.parentEntity) names.unshift(at.label);
  return names;
}
