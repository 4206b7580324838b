/** Shortens the content of an element until it fits, and shows by an ellipsis that something is missing. */
import { type Class, defineMixin } from "../../core/classes";
import { dom } from "../dom";
import type { Widget } from "../Widget";

/** The element's height or width as it is drawn. */
const extent = (node: Element, isVertical: unknown): number => dom.position(node)[isVertical ? "h" : "w"];

/**
 * The largest count of 0 to `count` that fits, or -1. A longer cut is not always the wider one, so the last few are
 * tried one by one.
 */
function mostThatFits(count: number, fits: (count: number) => boolean): number {
  let [low, high] = [0, count];
  while (high - low >= 4) {
    const middle = (low + high) >> 1;
    if (fits(middle)) low = middle + 1;
    else high = middle - 1;
  }
  let best = -1;
  for (let n = Math.max(low - 1, 0); n <= high && fits(n); n++) best = n;
  return best;
}

/** Adds a copy of the element far above the page, as large in one direction as its content wants to be. */
function addCopy(element: HTMLElement, isVertical: unknown): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  copy.removeAttribute("id");
  copy.removeAttribute("onclick");
  Object.assign(copy.style, { position: "absolute", top: "-10000px", maxHeight: "none", maxWidth: "none" });
  copy.style[isVertical ? "height" : "width"] = "auto";
  element.after(copy);
  return copy;
}

/** The other direction is the element's own: the width decides where the lines of a text break. */
function alignCopy(copy: HTMLElement, element: HTMLElement, isVertical: unknown): void {
  const cross = isVertical ? "width" : "height";
  copy.style[cross] = getComputedStyle(element)[cross];
}

export const _SupportsEllipsisText = defineMixin(
  "zorvquib._SupportsEllipsisText",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      ellipsisText = "…";
      /** "end", or "middle" to keep both ends of the text. */
      ellipsisPosition = "end";
      /** The caller's key → the copy in which its texts are measured. */
      _ellTestNodes?: Map<string, HTMLElement>;
      /** A hidden element → the shortened copy that is shown in its place, and the element's own display value. */
      _ellStandIns?: Map<HTMLElement, { copy: HTMLElement; display: string }>;

      override unrender(keepDom?: boolean): void {
        this._ellTestNodes = undefined;
        this._ellStandIns = undefined;
        super.unrender(keepDom);
      }

      /**
       * Shortens a text to the element's width, or to its height. Answers whether it was too long. Elements of one kind
       * share a key, and with it the copy that is measured.
       */
      ellipsize(key: string, element: HTMLElement, isVertical?: unknown): boolean {
        const content = element.firstElementChild ? "innerHTML" : "textContent";
        const text = element[content];
        const limit = text ? extent(element, isVertical) : 0;
        // Without a size it is not on show yet.
        if (!text || !limit) return false;
        const copies = (this._ellTestNodes ??= new Map());
        let copy = copies.get(key);
        if (copy && dom.contains(this.domNode, copy, true)) copy[content] = text;
        else copies.set(key, (copy = addCopy(element, isVertical)));
        alignCopy(copy, element, isVertical);
        if (extent(copy, isVertical) <= limit) return false;
        const short = this.shorten(text, (shown) => {
          copy[content] = shown;
          return extent(copy, isVertical) <= limit;
        });
        if (short !== undefined) element[content] = short;
        return true;
      }

      /**
       * Shortens texts and elements together. The element keeps its content, hidden, and a shortened copy takes its
       * place; the next call looks at the element again. Answers whether it was too long.
       */
      ellipsizeElements(_key: string, element: HTMLElement, isVertical?: unknown): boolean {
        const standIns = (this._ellStandIns ??= new Map());
        const before = standIns.get(element);
        if (before) {
          before.copy.remove();
          element.style.display = before.display;
          standIns.delete(element);
        }
        const limit = extent(element, isVertical);
        if (!limit) return false;
        const copy = addCopy(element, isVertical);
        alignCopy(copy, element, isVertical);
        const fits = () => extent(copy, isVertical) <= limit;
        if (fits()) {
          copy.remove();
          return false;
        }
        this.shortenNode(copy, fits);
        copy.style.cssText = element.style.cssText;
        standIns.set(element, { copy, display: element.style.display });
        element.style.display = "none";
        return true;
      }

      /** The longest cut of the text that fits, or nothing when not even the ellipsis does. */
      shorten(text: string, fits: (shown: string) => boolean): string | undefined {
        // Not by code units: half a pictogram is no character.
        const characters = Array.from(text);
        const cut = (count: number): string => {
          const half = count >> 1;
          if (this.ellipsisPosition === "end") return characters.slice(0, count).join("") + this.ellipsisText;
          if (this.ellipsisPosition !== "middle") return text;
          const end = half ? characters.slice(-half).join("") : "";
          return characters.slice(0, half).join("") + this.ellipsisText + end;
        };
        const count = mostThatFits(characters.length, (n) => fits(cut(n)));
        return count < 0 ? undefined : cut(count);
      }

      /** Takes away what is behind the first part that is too much, and shortens that part by the same rules. */
      shortenNode(node: ChildNode, fits: () => boolean): void {
        if (node instanceof Text) {
          const { data } = node;
          const short = this.shorten(data, (shown) => {
            node.data = shown;
            return fits();
          });
          node.data = short ?? data;
          return;
        }
        const parts = [...node.childNodes];
        if (parts.length > 1) {
          const ellipsis = document.createElement("span");
          ellipsis.textContent = this.ellipsisText;
          const show = (count: number) => (node as Element).replaceChildren(...parts.slice(0, count));
          const count = mostThatFits(parts.length, (n) => {
            show(n);
            node.appendChild(ellipsis);
            return fits();
          });
          show(Math.max(count, 0) + 1);
        }
        if (node.lastChild) this.shortenNode(node.lastChild, fits);
      }
    },
);
