import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { dom } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/touchRecord";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { intersect, type Rect } from "../layout/rectangles";
import type { VisHeatMapBase } from "../VisHeatMapBase";

const grow = ({ x, y, w, h }: Rect, by: number): Rect => ({ x: x - by, y: y - by, w: w + 2 * by, h: h + 2 * by });

/** Finds the entity under a finger, and frames entities. */
export const _HasHeatMapFrames = defineMixin(
  "zorvquib._HasHeatMapFrames",
  <S extends Class<VisHeatMapBase>>(Super: S) =>
    class extends Super {
      /** The frame of the info box. */
      highlightBox?: HTMLElement;
      /** The entity that it was last around. */
      previousHighlighted?: HeatMapEntity;

      /** Whether the element belongs to the drawn map: rectangles and labels. */
      isRectangle(element: Node | null): boolean {
        return this.canvas.contains(element);
      }

      /** The entity that a label names. */
      getIdxObjectByTarget(element: Node): HeatMapEntity | undefined {
        return this.getObjectByIdx(dom.findAncestorByAttr(element, "idx", true, this.domNode)?.value ?? "");
      }

      /** A label stands for the entity that it names; a `deep` look finds the rectangle below it. */
      getEntityByTouch({ pageX, pageY }: Touch, deep?: boolean): HeatMapEntity | undefined {
        // Frames and the info box may lie over the map.
        const element = document
          .elementsFromPoint(pageX - window.scrollX, pageY - window.scrollY)
          .find((at) => at === this.domNode || this.isRectangle(at));
        if (!element || element === this.domNode) return undefined;
        const named = deep ? undefined : this.getIdxObjectByTarget(element);
        const { x, y } = dom.position(this.canvas, true);
        return named ?? this.canvasObject!.getEntity({ x: pageX - x, y: pageY - y });
      }

      /**
       * Frames an entity with the box: that of the selection lies on the map and scrolls with it, that of the info box lies
       * on the page around what is in sight. Answers the place inside the frame; null when there is nothing to frame.
       */
      highlightEntity(box?: HTMLElement, entity?: HeatMapEntity): Rect | null {
        if (!box || !entity?.size) return null;
        const { highlightBoxWidth: border, scaleFactor, heatMapSize } = this;
        const { w, h } = heatMapSize;
        const map = { x: 0, y: 0, w: Math.ceil(w * scaleFactor), h: Math.ceil(h * scaleFactor) };
        let framed = intersect(grow(entity.size, border), map);
        if (box === this.highlightBox) {
          this.previousHighlighted = entity;
          const { x, y } = this.getScrollPos();
          framed = intersect(framed, { x, y, w, h });
          const place = dom.position(this.canvasContainer, true);
          if (framed) framed = { ...framed, x: framed.x + place.x - x, y: framed.y + place.y - y };
        }
        if (!framed) return null;
        const inside = grow(framed, -border);
        // Of the smallest rectangles at the edge less than the borders is left.
        inside.w = Math.max(inside.w, 0);
        inside.h = Math.max(inside.h, 0);
        Object.assign(box.style, {
          left: `${framed.x}px`,
          top: `${framed.y}px`,
          width: `${inside.w}px`,
          height: `${inside.h}px`,
          display: "block",
        });
        return inside;
      }
    },
);

export type HeatMapFrames = Mixed<typeof _HasHeatMapFrames>;
