/** How the cells of written rows look: which texts are cut, and which have changed. */
import { color } from "../../core/util/color";
import { isCutOff } from "../../widgets/cutOff";
import { seenBackground } from "../../widgets/ground";

/** A body whose cells are cut one by one, and a cell that is cut. */
const MEASURED = "xtab-measured";
const CUT = "xtab-cut";
const WHITE = "rgb(255, 255, 255)";
/** Milliseconds that a changed cell shows in another colour. */
const FLASH = 300;

/**
 * Cuts only the texts that have no room: the browser goes through all clips at every step of a scroll. Grids whose values
 * change in their place cut all. `fitted` holds the cells that are done: those with pictures never are.
 */
export function cutTexts(body: HTMLTableSectionElement, fitted: WeakSet<Element>): void {
  body.classList.add(MEASURED);
  const cells = Array.from(body.querySelectorAll("td")).filter((td) => !fitted.has(td));
  for (const td of cells) if (!td.querySelector("img")) fitted.add(td);
  const isCut = cells.map((td) => {
    if (isCutOff(td)) return true;
    // Rows are as high as their texts. Markup with styles of its own may lie anywhere.
    return !!td.firstElementChild && (td.scrollHeight > td.clientHeight || !!td.querySelector("[style]"));
  });
  cells.forEach((td, at) => {
    if (isCut[at] !== td.classList.contains(CUT)) td.classList.toggle(CUT, isCut[at]);
  });
}

/** Shows for a moment that the cells have other values. Who lights them again meanwhile changes nothing of their own look. */
export function highlight(cells: readonly HTMLElement[]): void {
  const colours = cells.map((td) => color.getHighlightColor(color.rgbStr2rgb(seenBackground(td) ?? WHITE), true));
  cells.forEach((td, at) => {
    const ground = colours[at]!;
    // A shadow fills the cell: Chromium may crash while the backgrounds of cells are animated.
    const boxShadow = `inset 0 0 0 100rem ${ground}`;
    const lit = { boxShadow, color: color.getContrastingColor(ground, "#ffffff", "#000000") };
    td.animate([lit, lit], FLASH);
  });
}
