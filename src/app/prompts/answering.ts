/** What all editors of prompts do: they open beside the prompt's row, and offer it an answer that it may refuse. */
import type { Props } from "../../core/classes";
import { pageDPI } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import type { WebPrompt } from "../../filtering/prompts/WebPrompt";
import type { WebElement } from "../../filtering/server/WebElements";
import { page } from "../../host/page";
import { failureText } from "../../host/request";
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";
import { Button } from "../../widgets/touch/controls";
import type { PromptsList } from "./PromptsList";

/** Pixels between a row and its dialog on a tablet. */
const ANCHOR_OFFSETS: SizesByDPI = { 160: 10, 213: 10, 240: 15, 320: 20 };

/** Offers the prompt its answer. Answers whether it was taken; the user reads why it wasn't. */
export function answer(list: PromptsList, prompt: WebPrompt, index: number, ...values: unknown[]): boolean {
  try {
    prompt.setAnswerValue(...values);
  } catch (error) {
    tellError(error);
    return false;
  }
  update(list, index);
  return true;
}

/** A request that fails has mostly told it already. */
export function tellError(error: any): void {
  if (!error?.handledError) zorvquib.alert(failureText(error));
}

/** Answers of the phone app and the server come when the list may have gone. */
export function update(list: PromptsList, index: number): void {
  if (all[list.id] === list && list.hasRendered) list.updateItem(index);
}

/** For editors of a single answer: an optional question that has one can be left open again. */
export const canClear = (prompt: WebPrompt): boolean => !prompt.req && !!prompt.getDisplayValue(false, false);

interface DialogOptions {
  /** What Clear does. Without it there is no such button. */
  onClear?: false | (() => unknown);
  /** What OK does; false keeps the dialog open. Without it there is no such button. */
  onOK?(this: any): unknown;
  /** A view of the factory's in place of the plain dialog. */
  viewName?: string;
}

/** Opens a dialog beside its row. When it closes, the row is no longer chosen. */
export function openDialog(list: PromptsList, index: number, config: Props, options: DialogOptions = {}): void {
  const { onClear, onOK, viewName } = options;
  const app = page.zorvApp;
  const view = list.parent;
  const isTablet = app.isTablet();
  const { id } = list;
  const full: Props = {
    ...config,
    cssClass: ["prompts-dialog", config["cssClass"], isTablet && app.isLandscape() && "prompts-landscape"]
      .filter(Boolean)
      .join(" "),
    buttons: [
      Button.newButton(desc(221, "Cancel")),
      ...(onClear ? [Button.newButton(desc(2827, "Clear"), onClear)] : []),
      ...(onOK ? [Button.newButton(desc(1442, "OK"), onOK)] : []),
    ],
    onClose() {
      config["onClose"]?.();
      view.closePrompt?.();
      (all[id] as PromptsList | undefined)?.clearSelect();
    },
    ...(isTablet && {
      anchor: list._getItemNode(index),
      anchorOrientation: "h",
      autoClose: true,
      anchorOffset: sizeFor(pageDPI(), ANCHOR_OFFSETS),
    }),
  };
  view.openPrompt(() => app.showDialog(full, viewName));
}

/** The first list, and what of the second it lacks. */
export function merge(first: readonly WebElement[], second: readonly WebElement[]): WebElement[] {
  const known = new Set(first.map(({ v }) => v));
  return [...first, ...second.filter(({ v }) => !known.has(v))];
}
