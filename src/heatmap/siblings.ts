/** What the layouts share: sizes of siblings and the gaps between them. */
import type { HeatMapEntity } from "./HeatMapEntity";

/** Whether it takes room on the map. */
export const isUsable = ({ deleted, sizeValue }: HeatMapEntity): boolean => !deleted && sizeValue > 0;

/** The sizes of all usable ones. */
export function totalSize(entities: HeatMapEntity[]): number {
  let total = 0;
  for (const entity of entities) if (isUsable(entity)) total += entity.sizeValue;
  return total;
}

/** What an entity at the end of its row gives to the gap. */
export const halfGap = (gap: number): number => gap >> 1 || 1;

/** A length less its part of a gap, unless nothing would be left. */
export const trim = (length: number, part: number): number => (length > part ? length - part : length);
