/*
 * Supplies what stands behind the prompts: the content view's own mask node if it can make one,
 * otherwise a deep clone of its DOM, with the charts painted in again by their order.
 */
import { scriptClass } from "../../core/classes";
import { ResultSetView } from "./ResultSetView";

@scriptClass("zorvquib.android.large.ui.ResultSetView")
export class TabletResultSetView extends ResultSetView {
  override getMaskNode(): HTMLElement | undefined {
    const view = this.getContentView();
    const copy: HTMLElement | undefined = view?.getMaskNode ? view.getMaskNode() : view?.domNode?.cloneNode(true);
    // The copy of a canvas is empty.
    const drawn: NodeListOf<HTMLCanvasElement> | undefined = view?.domNode?.querySelectorAll("canvas");
    copy?.querySelectorAll("canvas").forEach((canvas, at) => {
      const chart = drawn?.[at];
      // A canvas without width or height is passed over, because drawImage throws on it.
      if (chart?.width && chart.height) canvas.getContext("2d")!.drawImage(chart, 0, 0);
    });
    return copy;
  }
}
