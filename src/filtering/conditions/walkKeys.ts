import { dom } from "../../widgets/dom";

/** Enter and the space bar choose what has the focus in a column. */
export function giveWalkKeys(columns: HTMLElement): void {
  columns.addEventListener("keydown", (event) => {
    const target = event.target as HTMLElement;
    const isKey = event.key === "Enter" || event.key === " ";
    if (!isKey || !target.matches(".item, .dial-item, .zorvquib-walkstep-browse")) return;
    event.preventDefault();
    const widget = dom.findWidget(target);
    const dial = target.matches(".dial-item") && widget.parent;
    if (dial) dial.singleSelect(dial.ctxtBuilder.itemWidgets.indexOf(widget));
    else widget.captureDomEvent("click", window, event);
  });
}
