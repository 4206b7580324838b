import { plainPixel } from "../core/density";

/** Pixels that stand for a plain one in a grid: it is enlarged with its document. */
export const zoomOf = (grid: any): number => Math.max(grid?.model?.docModel?.getZoomFactor?.() ?? 0, plainPixel());
