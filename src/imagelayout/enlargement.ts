/** How much larger everything is drawn on dense screens. */
import { mobileApp } from "../core/bridges";

/** Dots per inch of a screen for which the sizes are made, and its pixels of a rem. */
const PLAIN_DENSITY = 149;
const PLAIN_REM = 16;
/** Zoom type of documents that bring the sizes of the screen's own dots. */
const ZOOMED = 2;

/** From 1 on. */
export function findEnlargement(docModel?: { zt?: number | string; defn?: any }): number {
  // The page of the app is laid out in the screen's own dots, and its rem has grown with them.
  const ofPage = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / PLAIN_REM || 1;
  const layout: any = Object.values(docModel?.defn?.layouts ?? {}).find(({ loaded }: any) => loaded);
  const isZoomed = Number(docModel?.zt) === ZOOMED && !!layout?.fch;
  const ofDocument = isZoomed ? (mobileApp()?.getDeviceDPIX?.() ?? PLAIN_DENSITY) / PLAIN_DENSITY : 1;
  return Math.max(ofPage, ofDocument, 1);
}

export const enlarge = <S extends Record<string, number>>(sizes: S, factor: number): S =>
  Object.fromEntries(Object.entries(sizes).map(([name, size]) => [name, size * factor])) as S;

/** Its sizes are those of the widget. */
export function enlargeTooltip(
  tooltip: HTMLElement,
  widget: { tooltipFontSize: number; tooltipBorderWidth: number; tooltipBorderRadius: number },
  factor: number,
): void {
  if (factor <= 1) return;
  const px = (size: number) => `${size}px`;
  Object.assign(tooltip.style, {
    fontSize: px(widget.tooltipFontSize),
    borderWidth: px(widget.tooltipBorderWidth),
    borderRadius: px(widget.tooltipBorderRadius),
    boxShadow: `${px(3 * factor)} ${px(3 * factor)} ${px(4 * factor)} RGBA(0,0,0,0.45)`,
  });
  tooltip.querySelector("table")!.style.margin = `${px(5 * factor)} ${px(7 * factor)}`;
}
