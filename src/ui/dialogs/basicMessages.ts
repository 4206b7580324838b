/** Short messages and the mask of the page, drawn by the page itself. */
import { all, registry } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { Box } from "../../widgets/boxes";
import { dom } from "../../widgets/dom";
import { Label } from "../../widgets/Label";

export interface ToastOptions {
  /** Tells several toasts apart; one of an id is shown at a time. */
  id?: string;
  cssClass?: string;
  /** Takes the toast in place of the page's body. */
  dom?: HTMLElement;
}

/** Whether messages are dialogs. Otherwise `alert` and `confirm` are the browser's own. */
export const usesDialogs = (): boolean => !!page.zorvConfig && !page.zorvConfig.simpleDialog;

/** Ends whatever holds the id, so that a new object can have it. */
export function freeId(id: string): void {
  const held = all[id];
  try {
    held?.destroy?.();
  } catch {
    // What is left of it no longer matters.
  }
  registry.remove(held);
}

let shownMask: Box | undefined;

export const basicMessages = {
  toast(text: string, milliseconds?: number | null, callback?: (() => void) | null, options: ToastOptions = {}): void {
    const id = `${options.id ? `${options.id}-` : ""}quibToast9`;
    freeId(id);
    const label = new Label({ id, cssClass: options.cssClass || "toastCss", text });
    label.render();
    (options.dom ?? document.body).append(label.domNode!);
    if (!options.dom) dom.bottomCenter(label.domNode!);
    const end = () => {
      try {
        callback?.();
      } finally {
        label.destroy();
      }
    };
    setTimeout(end, milliseconds ?? 3000);
  },

  mask: {
    show(): void {
      if (shownMask) return;
      shownMask = new Box({ cssClass: "fullscreen-mask" });
      shownMask.render();
      document.body.append(shownMask.domNode!);
    },
    hide(): void {
      shownMask?.destroy();
      shownMask = undefined;
    },
  },
};

Object.assign(zorvquib, basicMessages);
