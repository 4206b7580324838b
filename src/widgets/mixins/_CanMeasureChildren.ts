/** A container as high and as wide as its children are together. */
import { type Class, defineMixin } from "../../core/classes";
import type { Container } from "../Container";

function sum(container: Container, size: "getHeight" | "getWidth", position?: number): number {
  if (!container.domNode) return 0;
  const children = container.children ?? [];
  const counted = typeof position === "number" ? [children[position - 1]] : children;
  return counted.reduce((total, child) => total + child[size](), 0);
}

/** With a position, counted from 1, only that child counts. */
export const _CanMeasureChildren = defineMixin(
  "zorvquib._CanMeasureChildren",
  <S extends Class<Container>>(Super: S) =>
    class extends Super {
      getHeight(position?: number): number {
        return sum(this, "getHeight", position);
      }

      getWidth(position?: number): number {
        return sum(this, "getWidth", position);
      }
    },
);
