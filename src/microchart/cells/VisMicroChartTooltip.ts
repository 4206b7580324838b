import { scriptClass } from "../../core/classes";
import { AndroidVisTooltip } from "../../vis/AndroidVisTooltip";

/** Tells what the touched chart of a cell shows. */
@scriptClass("zorvquib.VisMicroChartTooltip")
export class VisMicroChartTooltip extends AndroidVisTooltip {
  show = false;

  setBorderColor(color: string): void {
    this.domNode!.style.borderColor = color;
  }

  override toggle(isShown: boolean): void {
    super.toggle(isShown);
    this.show = isShown;
    if (this.domNode) this.domNode.style.visibility = isShown ? "visible" : "hidden";
  }
}
