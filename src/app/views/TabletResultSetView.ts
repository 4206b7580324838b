import { scriptClass } from "../../core/classes";
import { ResultSetView } from "./ResultSetView";

@scriptClass("zorvquib.android.large.ui.ResultSetView")
export class TabletResultSetView extends ResultSetView {
  override getMaskNode(): HTMLElement | undefined {
    const view = this.getContentView();
    return view?.getMaskNode ? view.getMaskNode() : view?.domNode?.cloneNode(true);
  }
}
