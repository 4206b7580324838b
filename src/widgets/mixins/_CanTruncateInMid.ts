/** Gives the style sheet the last characters of texts that are too long, to show them behind the ellipsis. */
import { type Class, defineMixin } from "../../core/classes";
import type { Widget } from "../Widget";

const MID_TRUNCATE = "mid-truncate";
/** Characters of the tail, and of the tail in an element with little room. */
const TAIL = 6;
const SHORT_TAIL = 2;
/** Elements up to this width, in pixels, have no tail. */
const LEAST_WIDTH = 40;

function tailOf(element: HTMLElement): string {
  const text = element.textContent ?? "";
  const { clientWidth, scrollWidth } = element;
  if (clientWidth >= scrollWidth || clientWidth <= LEAST_WIDTH) return "";
  const isNarrow = clientWidth < (scrollWidth / text.length) * (TAIL + 3) + 20;
  return text.slice(isNarrow ? -SHORT_TAIL : -TAIL);
}

export const _CanTruncateInMid = defineMixin(
  "zorvquib._CanTruncateInMid",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** Marks the elements that have a tail, the root or any below. */
      midTruncateCssClass = MID_TRUNCATE;

      populateTail(element: HTMLElement): void {
        element.dataset.tail = tailOf(element);
      }

      override widgetResized(): void {
        super.widgetResized();
        const root = this.domNode;
        if (!root) return;
        const elements = [...root.querySelectorAll<HTMLElement>(`.${MID_TRUNCATE}`)];
        if (root.classList.contains(MID_TRUNCATE)) elements.unshift(root);
        // All are measured before the first is written to.
        const tails = elements.map(tailOf);
        elements.forEach((element, index) => {
          element.dataset.tail = tails[index];
        });
      }
    },
);
