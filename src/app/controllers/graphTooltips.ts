import { zorvquib } from "../../core/root";
import { EnumMenuOptions } from "../EnumMenuOptions";

/** Takes away what graphs tell about the points under the finger. */
export const hideGraphTooltips = (): void => zorvquib.GraphBase?.hideTooltips?.();

/** Whether a menu entry takes a picture, on which the tooltips stay. */
export function isPicture(group: number | string): boolean {
  const { SHARE, ANNOTATION } = EnumMenuOptions;
  return Number(group) === SHARE || Number(group) === ANNOTATION;
}
