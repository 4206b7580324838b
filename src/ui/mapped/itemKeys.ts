/**
 * The keyboard's way through a mapped list or tree: arrows go from item to item and open the nodes of a tree, Enter and the
 * space bar press an item.
 */
import { dom } from "../../widgets/dom";
import type { ListBase2 } from "./ListBase2";

const ITEMS = ".zorvquib-itemwrap > :not(.zorvquib-TreeNode), .zorvquib-TreeNode-div";

/** Tells the widgets from the element up to the list, as a press does. */
function press(list: ListBase2, element: HTMLElement, event: KeyboardEvent): void {
  for (let at = dom.findWidget(element); at; at = at.parent) {
    for (const name of ["mousedown", "mouseup"]) at.captureDomEvent?.(name, window, event);
    if (at === list) return;
  }
}

export function hearKeys(list: ListBase2): void {
  const root = list.domNode!;
  root.tabIndex = 0;
  root.addEventListener("keydown", (event) => {
    const target = event.target as HTMLElement;
    if (event.defaultPrevented || target.isContentEditable || target.closest("input, textarea, select")) return;
    const { key } = event;
    const item = target.closest<HTMLElement>(ITEMS);
    if (key === "Enter" || key === " ") {
      if (!item) return;
      event.preventDefault();
      press(list, item, event);
      return;
    }
    if (item && (key === "ArrowLeft" || key === "ArrowRight")) dom.findWidget(item)?.expand?.(key === "ArrowRight");
    const items = [...root.querySelectorAll<HTMLElement>(ITEMS)].filter((one) => one.offsetParent);
    const at = item ? items.indexOf(item) : -1;
    const places: Record<string, number> = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: items.length - 1 };
    const next = items[places[key] ?? -1];
    if (!next) return;
    event.preventDefault();
    next.tabIndex = -1;
    next.focus();
  });
}
