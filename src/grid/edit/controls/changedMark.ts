/** The mark at the corner of a cell or control whose value has been changed. */
import { plainPixel } from "../../../core/density";

const CLASS = "flag-container";
/** Pixels of the mark. */
export const MARK_SIZE = 8 * plainPixel();

export const isChangedMark = (node: Element | null | undefined): boolean => node?.className === CLASS;

/** Puts the mark before the node, that many pixels from the left of what it is placed in. */
export function insertChangedMark(parent: Element, before: Node | null, left: number, top = 0): HTMLElement {
  const container = document.createElement("div");
  container.className = CLASS;
  const mark = document.createElement("div");
  mark.className = "dirty-cell";
  mark.style.left = `${left}px`;
  mark.style.top = `${top}px`;
  container.append(mark);
  parent.insertBefore(container, before);
  return container;
}
