/** Gives the style sheet the last characters of texts that are too long, to show them behind the ellipsis. */

import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { wholeLength } from "../../core/util/string";
import type { Widget } from "../Widget";

const MID_TRUNCATE = "mid-truncate";
/** Characters of the tail, and of the tail in an element with little room. */
const TAIL = 6;
const SHORT_TAIL = 2;
/** Elements up to this width, in pixels, have no tail. */
const LEAST_WIDTH = 40 * plainPixel();

function tailOf(element: HTMLElement): string {
  const text = element.textContent ?? "";
  const { clientWidth, scrollWidth } = element;
  if (clientWidth >= scrollWidth || clientWidth <= LEAST_WIDTH) return "";
  const isNarrow = clientWidth < (scrollWidth / text.length) * (TAIL + 3) + 20;
  return text.slice(wholeLength(text, Math.max(text.length - (isNarrow ? SHORT_TAIL : TAIL), 0)));
}

/** Where the last letter ends that fits whole before the tail and its dots, in pixels; nothing for a text in pieces. */
function endOfHead(element: HTMLElement, tail: string): number | undefined {
  const text = element.firstChild;
  if (!tail || !(text instanceof Text) || text.data.length < tail.length) return undefined;
  const range = document.createRange();
  const measure = (from: number, to: number) => {
    range.setStart(text, from);
    range.setEnd(text, to);
    return range.getBoundingClientRect();
  };
  const { length } = text.data;
  const { left } = element.getBoundingClientRect();
  const dots = Number.parseFloat(getComputedStyle(element).fontSize);
  const room = element.clientWidth - measure(length - tail.length, length).width - dots;
  const endOf = (count: number) => measure(0, count).right - left - element.clientLeft;
  let [low, high] = [0, length];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (endOf(middle) <= room) low = middle;
    else high = middle - 1;
  }
  return endOf(low);
}

const measureEnd = (element: HTMLElement) => {
  const tail = tailOf(element);
  return { tail, head: endOfHead(element, tail) };
};

/** The style sheet lays the tail over the text, from the end of the head on. */
function writeEnd({ dataset, style }: HTMLElement, { tail, head }: ReturnType<typeof measureEnd>): void {
  dataset.tail = tail;
  style.setProperty("--head", head === undefined ? "" : `${head}px`);
}

export const _CanTruncateInMid = defineMixin(
  "zorvquib._CanTruncateInMid",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** Marks the elements that have a tail, the root or any below. */
      midTruncateCssClass = MID_TRUNCATE;

      populateTail(element: HTMLElement): void {
        writeEnd(element, measureEnd(element));
      }

      override widgetResized(): void {
        super.widgetResized();
        const root = this.domNode;
        if (!root) return;
        const elements = [...root.querySelectorAll<HTMLElement>(`.${MID_TRUNCATE}`)];
        if (root.classList.contains(MID_TRUNCATE)) elements.unshift(root);
        // All are measured before the first is written to.
        const ends = elements.map(measureEnd);
        elements.forEach((element, index) => {
          writeEnd(element, ends[index]!);
        });
      }
    },
);
