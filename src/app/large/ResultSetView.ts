import { scriptClass } from "../../core/classes";
import { ResultSetView as PhoneResultSetView } from "../views/ResultSetView";

@scriptClass("zorvquib.android.large.ui.ResultSetView")
export class ResultSetView extends PhoneResultSetView {
  override getMaskNode(): HTMLElement | undefined {
    const view = this.getContentView();
    return view?.getMaskNode ? view.getMaskNode() : view?.domNode?.cloneNode(true);
  }
}
