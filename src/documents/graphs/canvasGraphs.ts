/** The graphs that the page draws itself, for phone apps that take binary data. */
import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { _CanvasGraph } from "./_CanvasGraph";
import type { DisplayList } from "./display/displayList";
import { MobileDocXtabGraph } from "./MobileDocXtabGraph";
import { MobileGraph } from "./MobileGraph";

@scriptClass("zorvquib.graph.MobileXtabCanvasGraph")
export class MobileXtabCanvasGraph extends mix(MobileGraph, _CanvasGraph) {}

@scriptClass("zorvquib.graph.MobileDocXtabCanvasGraph")
export class MobileDocXtabCanvasGraph extends mix(MobileDocXtabGraph, _CanvasGraph) {
  /** New data has a new drawing. */
  override update(node?: any): boolean {
    this.graphData = undefined;
    return super.update(node);
  }

  /** The server draws for a size. */
  override resizeForDisplayState(height: number, width: number, place?: boolean): void {
    this.graphData = undefined;
    super.resizeForDisplayState(height, width, place);
  }

  override setModel({ data }: { data?: DisplayList }): void {
    this.graphData = data;
    this.marked = undefined;
  }

  override retrieveGraphSrc(height: any, width: any): void {
    if (this.graphData) {
      super.retrieveGraphSrc(height, width);
      this.mark(this.marked);
      return;
    }
    const [h, w] = [height, width].map((size) => Number.parseInt(size, 10)) as [number, number];
    if (!(h > 0 && w > 0)) return;
    const { id, node } = this;
    const success = (answer: DisplayList | string) => {
      const data: DisplayList = typeof answer === "string" ? JSON.parse(answer) : answer;
      // The unit has gone, or has newer data meanwhile.
      if (all[id] !== this || node !== this.node || !this.hasRendered) return;
      this.setModel({ data });
      super.retrieveGraphSrc(height, width);
      this.parent?.updateScroller?.();
    };
    this.docModel.needService().getRWGraphImage({ w, h, k: this.k, sid: this.sliceId }, { success });
  }
}
