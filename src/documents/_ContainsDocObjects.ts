/** Gives a container of document units the size that its formats say, and the highest place in the stack of its units. */
import { type Class, defineMixin } from "../core/classes";
import type { Container } from "../widgets/Container";
import { _Formattable, type Formats } from "../widgets/mixins/_Formattable";
import { findCard, followCard } from "./cards";

/** What `_Formattable` brings. */
interface FormattedContainer extends Container {
  getFormats(): Formats | undefined;
}

/** The pixels of a format; NaN for a share or a missing one. */
export const pixelsOf = (size: unknown): number =>
  String(size ?? "").endsWith("%") ? Number.NaN : Number.parseInt(String(size), 10);

export const _ContainsDocObjects = defineMixin(
  "zorvquib._ContainsDocObjects",
  <S extends Class<FormattedContainer>>(Super: S) =>
    class extends Super {
      /** Pixels, once they are known. Whoever gives the container another size stores it here, or clears it. */
      _fixedHeight?: number;
      _fixedWidth?: number;

      getHeight(): number {
        return this.measure("_fixedHeight", "height", "clientHeight");
      }

      getWidth(): number {
        return this.measure("_fixedWidth", "width", "clientWidth");
      }

      /** Pixels inside a unit that begins there and ends with this container. */
      getRoomFor(unit: any, left: unknown = unit.getFormats()?.["left"]): number {
        return Math.max(this.getWidth() - (pixelsOf(left) || 0) - _Formattable.getBorderWidths(unit).w, 0);
      }

      getMaxZIndex(): number {
        const indices = (this.children ?? []).map((child) => Number.parseInt(child.getFormats?.()?.["z-index"], 10));
        return Math.max(0, ...indices.filter((index) => !Number.isNaN(index)));
      }

      /** What the unit lies on, though it isn't inside. */
      getCardBelow(unit: any): any {
        return findCard(this.children ?? [], unit);
      }

      /** The card has another colour, or is gone: that holds for what lies on it, too. */
      followCard(card: any): void {
        followCard(this.children ?? [], card);
      }

      private measure(
        fixed: "_fixedHeight" | "_fixedWidth",
        size: "height" | "width",
        client: "clientHeight" | "clientWidth",
      ): number {
        if (!this.domNode) return 0;
        if (this[fixed]) return this[fixed];
        const pixels = pixelsOf(this.getFormats()?.[size]);
        return Number.isNaN(pixels) ? this.domNode[client] || 0 : (this[fixed] = pixels);
      }
    },
);
