import { mix, scriptClass } from "../../core/classes";
import { dom } from "../../widgets/dom";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import type { Touch } from "../../widgets/touch/touchRecord";
import { _MobileGraphAreaHelper } from "./_MobileGraphAreaHelper";
import type { TouchArea } from "./areas";
import { readNumbers } from "./display/numbers";
import { GraphBase } from "./GraphBase";

/** A report that is shown as a graph. While a finger is on it, it tells the values there. */
@scriptClass("zorvquib.MobileGraph")
export class MobileGraph extends mix(GraphBase, _TouchGestures, _MobileGraphAreaHelper) {
  override cssImageClass = "zorvquib-ReportGraph";
  /** Pixels. */
  declare height?: any;
  declare width?: any;
  override graphData?: any;

  override setModel(model: any): void {
    super.setModel(model);
    this.setGraphData(model.data);
  }

  setGraphData(data: any): void {
    this.graphData = data;
    this.controller?.getPageByTree?.(false);
  }

  override refresh(): void {
    if (this.model) this.graphData = this.model.data;
    super.refresh();
  }

  setDimensions(height: any, width: any): void {
    if (height === this.height && width === this.width) return;
    Object.assign(this, { height, width });
    if (this.hasRendered) this.controller?.refresh(this);
  }

  override preBuildRendering(): boolean | void {
    this.as = this.graphData?.gd?.g?.as;
    return super.preBuildRendering();
  }

  override getFormats() {
    return { height: this.height, width: this.width, top: 0, left: 0 };
  }

  override retrieveGraphSrc(_height: any, _width: any): void {
    const picture = `data:image/png;base64,${this.graphData?.ib?.eb ?? ""}`;
    if (this.imgNode.src !== picture) this.imgNode.src = picture;
  }

  override touchTap(touch: Touch): void {
    this.displayTooltips([]);
    this.controller?.viewTap?.(touch);
  }

  override touchSelectBegin({ pageX, pageY }: Touch): void {
    this.syncTooltips(pageX, pageY);
  }

  override touchSelectMove({ pageX, pageY }: Touch): void {
    this.syncTooltips(pageX, pageY);
  }

  /** Shows the values of the data points there; the server knows them. */
  syncTooltips(pageX: number, pageY: number): void {
    const { x, y } = dom.position(this.domNode!, true);
    const { graphData } = this;
    const success = ({ Areas }: { Areas?: TouchArea[] }) => {
      // They would show over what has taken the graph's place, or tell the values of other data.
      if (this.hasRendered && graphData === this.graphData) this.displayTooltips(readNumbers(Areas ?? []), x, y);
    };
    this.model?.dataService?.handleUserSingleTap(-1, "", pageX - x, pageY - y, false, { success });
  }
}
