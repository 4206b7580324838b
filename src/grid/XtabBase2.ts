import { type Props, scriptClass } from "../core/classes";
import { Xtab, type XtabNode } from "./base/Xtab";
import { XtabZone } from "./zone/XtabZone";

/** The crosstab of the document viewer. */
@scriptClass("zorvquib.XtabBase2")
export class XtabBase2 extends Xtab {
  gridInfo?: any;

  protected override createZone(settings: Props = {}): any {
    return new XtabZone(settings);
  }

  protected override showsMessage(): boolean {
    return true;
  }

  override update(node: XtabNode): boolean {
    super.update(node);
    this.gridInfo = this.gridData?.gsi;
    return true;
  }
}
