import { plainPixel } from "../../core/density";

/** How much larger than usual a graph's texts are: by its own model, or else by its document's. */
export function zoomFactorOf(model: any): number {
  const own = (one: any) => one?.zoomFactor ?? one?.getZoomFactor?.();
  return Number(own(model) ?? own(model?.docModel)) || 1;
}

/** The letters beside a graph, for what lies on the page itself: as large as those of its document. */
export const tipSize = (model: any): string => `${Math.max(zoomFactorOf(model) / plainPixel(), 1)}em`;
