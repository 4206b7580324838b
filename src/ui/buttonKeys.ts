import { dom } from "../widgets/dom";

const BUTTONS = ".zorvquib-Button, .zorvquib-DropDownButton-boxNode";

/** The tab key reaches the buttons inside the element; Enter and the space bar press them. */
export function giveKeys(parent: HTMLElement): void {
  for (const button of parent.querySelectorAll<HTMLElement>(BUTTONS)) {
    button.tabIndex = 0;
    button.role = "button";
  }
  parent.addEventListener("keydown", (event) => {
    const target = event.target as HTMLElement;
    if (!target.matches(BUTTONS) || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    event.stopPropagation();
    // Those that drop down open when they are pressed.
    const name = target.matches(".zorvquib-Button") ? "click" : "mousedown";
    dom.findWidget(target)?.captureDomEvent(name, window, event);
  });
}
