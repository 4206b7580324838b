/** Draws the server's display list on a canvas in place of a picture. */

import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { dom } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import type { _MobileGraphAreaHelper } from "./_MobileGraphAreaHelper";
import type { DisplayList } from "./display/displayList";
import { drawDisplayList } from "./display/instructions";
import { readNumbers } from "./display/numbers";
import { GraphBase } from "./GraphBase";
import { clearCanvas } from "./highlights";

/** The drawings whose numbers are numbers. */
const read = new WeakSet<DisplayList>();

/** A report's drawing comes with data that are no part of it. */
function readOnce(list: DisplayList): DisplayList {
  if (read.has(list)) return list;
  const { GH, GW, UnitList, FormatList, Selected, Areas } = list;
  read.add(Object.assign(list, readNumbers({ GH, GW, UnitList, FormatList, Selected, Areas })));
  return list;
}

export const _CanvasGraph = defineMixin(
  "zorvquib.graph._CanvasGraph",
  <S extends Class<GraphBase & Mixed<typeof _MobileGraphAreaHelper>>>(Super: S) =>
    class extends Super {
      override graphData?: any;
      unsupportedError = "This text is displayed if your browser does not support HTML5 Canvas element.";
      graphNode!: HTMLCanvasElement;
      selectionNode?: HTMLCanvasElement;

      override markupString =
        `<div class="{@cssClassPrefix} {@cssClass}" title="{@tooltip}" style="{@cssText}{@domNodeCssText}">` +
        `<div class="{@cssClassPrefix}-txt"></div>` +
        `<canvas id="{@id}" height="{@height}" width="{@width}">{@unsupportedError}</canvas>{@map}` +
        `<canvas id="{@id}-highlight" class="mobile-graph-selection-canvas"></canvas>` +
        `<canvas id="{@id}-highlight" class="${GraphBase.canvasCLS}"></canvas></div>`;
      override markupSlots = {
        textNode: slot(0),
        graphNode: slot(1),
        imgNode: slot(1),
        mapNode: () => null,
        selectionNode(this: GraphBase) {
          return [...this.domNode!.children].at(-2);
        },
        highlightNode: slot(-1),
      };

      /** There is no picture to which a map of areas could belong. */
      override refreshMap(): void {}

      override unrender(_keepDom?: boolean): void {
        const node = this.domNode;
        super.unrender();
        node?.remove();
      }

      override invalidate(): void {
        clearCanvas(this.graphNode);
      }

      override retrieveGraphSrc(height: any, width: any): void {
        const { graphNode, selectionNode, highlightNode, textNode } = this;
        const list = readOnce(this.graphData ?? {});
        const text = list.data?.eg;
        const canvases = [graphNode, selectionNode!, highlightNode!];
        for (const { style } of canvases) style.display = text ? "none" : "block";
        textNode.className = text ? "zorvquib-message" : `${this.cssClassPrefix}-txt`;
        textNode.textContent = text ?? "";
        textNode.style.display = text ? "block" : "none";
        if (text) return;
        const h = list.GH || Number.parseInt(height, 10) || 0;
        const w = list.GW || Number.parseInt(width, 10) || 0;
        // This empties them, too.
        for (const canvas of canvases) Object.assign(canvas, { height: h, width: w });
        this.displayTooltips([]);
        drawDisplayList(graphNode.getContext("2d")!, list);
        if (list.Selected) this.highlightAreaInInit(selectionNode, list.Selected);
      }

      /** Where a picture of the screen is cut out. */
      getCaptureDimensions(): { x: number; y: number; w: number; h: number } {
        const { width: w, height: h } = this.graphNode;
        return { ...dom.position(this.graphNode, true), w, h };
      }
    },
);
