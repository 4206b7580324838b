/**
 * Every size is a plain one, of which an inch has 160. The page of the grid, which carries the app, is laid out in the dots
 * of the screen where the web view allows it, the page of a single chart in plain pixels: so a style sheet writes its sizes
 * in rem, and a script takes them times `plainPixel()`. Two kinds are exceptions: tables of sizes by density (`SizesByDPI`),
 * and what stands inside a document, which goes by the letters around it (`em`, `pixelBeside`).
 *
 * A module works out its sizes once, at its load. So a unit test can't show a dense screen.
 */
import { mobileApp } from "./bridges";

/** The density at which a dot is a plain pixel. */
export const PLAIN_DENSITY = 160;
const PLAIN_REM = 16;
const PLAIN_LETTERS = 14;

/** Pixels of the page in a plain one. Constants of modules may use it: the page has its rem before its bundle. */
export const plainPixel = (): number =>
  (Number.parseFloat(document.documentElement.style.fontSize) || PLAIN_REM) / PLAIN_REM;

/** Whether the page is laid out in the dots of a screen that has more than plain pixels. */
export const isInDots = (): boolean => plainPixel() !== 1;

/** Dots per inch for what has its sizes by density. Web views that keep to plain pixels have the plain ones. */
export const pageDPI = (): number =>
  document.documentElement.style.fontSize
    ? Math.round(PLAIN_DENSITY * plainPixel())
    : (mobileApp()?.getDeviceDPI?.() ?? PLAIN_DENSITY);

/** The same beside the letters of an element, which may stand in an enlarged document: what "--u" is in style sheets. */
export const pixelBeside = (node: Element): number =>
  Math.max(plainPixel(), (Number.parseFloat(getComputedStyle(node).fontSize) || 0) / PLAIN_LETTERS);

/** The page's rem in pixels, when it is laid out in the dots of a screen. */
export const remFor = (dpi: number): number => (PLAIN_REM * dpi) / PLAIN_DENSITY;

/**
 * Pixels of the page that limit a picture, for its style. The style sheet enlarges pictures that have no size of their own,
 * and what limits them with them.
 */
export const pictureLimit = (pixels: number): string => `calc(${pixels}px / var(--zoom, 1))`;

/** Dots of the screen in a pixel of the page: a canvas with as many is as sharp as the screen. */
export const dotsInPixel = (): number => devicePixelRatio / plainPixel();

/** The densities, in dots per inch, that have style sheets of their own. */
export const DENSITIES: readonly number[] = [160, 213, 240, 320];

/** The known density that comes nearest: new devices have densities of their own. */
export const nearestDensity = (dpi: number, known = DENSITIES): number =>
  known.reduce((best, at) => (Math.abs(at - dpi) < Math.abs(best - dpi) ? at : best));

/** By how much everything is larger on a device that is denser than all of them. */
export const enlargement = (dpi: number): number => Math.max(dpi / DENSITIES.at(-1)!, 1);
