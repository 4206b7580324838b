/**
 * Rows with controls that are still to come hold a field that nobody sees: who goes on from the row above them waits there, and types
 * ahead.
 */
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";

const TAB = "\t";

interface Grid {
  maskNode?: HTMLElement;
  restVertically?(): void;
}

/** The keyboard's "Next" leads there as well, where it has come from field to field. */
export function newWaitingField(grid: Grid, isNext: boolean): HTMLInputElement {
  const field = document.createElement("input");
  field.style.cssText = "position:absolute;width:1px;opacity:0;pointer-events:none";
  field.tabIndex = isNext ? 0 : -1;
  // Another "Next" would lead beyond the rows.
  field.enterKeyHint = "enter";
  field.addEventListener("focus", ({ relatedTarget }) => {
    field.value = "";
    field.inputMode = (relatedTarget as HTMLElement | null)?.inputMode ?? "";
    // They may have failed to come before.
    grid.restVertically?.();
    css.addClass(grid.maskNode, "wait");
  });
  return field;
}

/** Tab in a field that takes the keys for rows to come: what follows is for the next one. */
export function keepTab(event: KeyboardEvent): void {
  const field = event.target as HTMLInputElement;
  if (event.keyCode !== Enum_Keys.TAB || !field.matches("input") || field.closest("[ei]")) return;
  event.preventDefault();
  field.value += TAB;
}

/** What was typed before the first Tab, and the rest. */
export function splitAhead(text: string): [own: string, rest: string] {
  const end = text.indexOf(TAB);
  return end < 0 ? [text, ""] : [text.slice(0, end), text.slice(end)];
}

/** Types that text in the field that has the focus, and where Tab leads from there. */
export function typeAhead(text: string): void {
  const [own, rest] = splitAhead(text);
  if (own) document.execCommand("insertText", false, own);
  if (!rest) return;
  const tab = new KeyboardEvent("keydown", { keyCode: Enum_Keys.TAB, bubbles: true, cancelable: true });
  const field = document.activeElement as HTMLElement;
  // Where nothing leads on, what follows would be added to this one.
  if (field.dispatchEvent(tab)) field.blur();
  else typeAhead(rest.slice(1));
}
