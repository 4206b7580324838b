/** How much larger than usual a graph's texts are: by its own model, or else by its document's. */
export function zoomFactorOf(model: any): number {
  const own = (one: any) => one?.zoomFactor ?? one?.getZoomFactor?.();
  return Number(own(model) ?? own(model?.docModel)) || 1;
}
