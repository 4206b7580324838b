/** The graphs that the page draws itself, for phone apps that take binary data. */
import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import type { Touch } from "../../widgets/touch/touchRecord";
import { _CanvasGraph } from "./_CanvasGraph";
import type { DisplayList } from "./display/displayList";
import { MobileDocXtabGraph } from "./MobileDocXtabGraph";
import { MobileGraph } from "./MobileGraph";

@scriptClass("zorvquib.graph.MobileXtabCanvasGraph")
export class MobileXtabCanvasGraph extends mix(MobileGraph, _CanvasGraph) {}

@scriptClass("zorvquib.graph.MobileDocXtabCanvasGraph")
export class MobileDocXtabCanvasGraph extends mix(MobileDocXtabGraph, _CanvasGraph) {
  /** The request for the drawing, while it is under way. */
  private asked?: object | undefined;

  /** Nobody chooses in a drawing that isn't there. It may have got lost. */
  override touchTap(touch: Touch): void {
    if (this.graphData || this.eg != null) super.touchTap(touch);
    else if (!this.asked) this.redraw();
  }

  /** New data has a new drawing. */
  override update(node?: any): boolean {
    this.graphData = this.asked = undefined;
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
    const { id } = this;
    const success = (answer: DisplayList | string) => {
      const data: DisplayList = typeof answer === "string" ? JSON.parse(answer) : answer;
      // The unit has gone, or has newer data or another size meanwhile.
      if (all[id] !== this || callbacks !== this.asked || !this.hasRendered) return;
      this.setModel({ data });
      super.retrieveGraphSrc(height, width);
      this.parent?.updateScroller?.();
    };
    const complete = () => {
      if (callbacks === this.asked) this.asked = undefined;
    };
    const callbacks = { success, complete };
    this.asked = callbacks;
    this.docModel.getDataService()!.getRWGraphImage({ w, h, k: this.k, sid: this.sliceId }, callbacks);
  }
}
