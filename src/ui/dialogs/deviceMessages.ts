/** The page's messages on a device: dialogs of the application, toasts and progress of the phone app. */

import { mobileApp } from "../../core/bridges";
import { configure } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { Button } from "../../widgets/touch/controls";
import "./AndroidDialog";
import { AndroidTextArea } from "./AndroidTextArea";
import { usesDialogs } from "./basicMessages";
import type { ButtonConfig } from "./Dialog";

const TITLE = "Calvorn Mobile";
const TOAST_TIME = 3500;

/** Texts come from anywhere, the server's errors included; some callers put line breaks between theirs. */
const toMarkup = (text: unknown) => string.toMarkup(String(text ?? "").replace(/<br\s*\/?>/gi, "\n"));

function showMessage(text: unknown, buttons: ButtonConfig[], title?: string): void {
  const { zorvApp } = page;
  // The flag is read at each call. When it is set, the native dialog gets the text exactly as the
  // caller gave it; otherwise `toMarkup` makes markup of it, in which line breaks survive and any
  // other tag shows as plain text.
  const isNative = !!zorvApp.useBinaryFormat;
  zorvApp.showDialog({
    title: title || TITLE,
    buttons,
    children: [
      configure(
        AndroidTextArea,
        { text: isNative ? text : toMarkup(text), cssClass: "zorvquib-androidAlert" },
        { isElastic: true },
      ),
    ],
    ...(isNative && { isNative, scriptClass: "zorvquib.android.nativedialog.AlertDialog" }),
  });
}

export const deviceMessages = {
  alert(text: unknown, callback?: (() => void) | null, title?: string): void {
    // `void` drops whatever the callback returns, so the button's handler gives undefined.
    showMessage(text, [Button.newButton(desc(1442, "OK"), () => void callback?.())], title);
  },

  /** The first button is the negative one. */
  confirm(text: unknown, buttons: ButtonConfig[], title?: string): void {
    // The dialog gets the caller's own array; the buttons aren't wrapped as they are in
    // `webMessages`.
    showMessage(text, buttons, title);
  },

  toast(text: string, milliseconds?: number | null, callback?: (() => void) | null): void {
    // A duration of 0 is kept; only null and undefined become 3500.
    const duration = milliseconds ?? TOAST_TIME;
    page.zorvApp.showToastNotification(text, duration);
    // Nothing here hears the toast end, so a timer of the same length stands in for it.
    if (callback) setTimeout(callback, duration);
  },

  mask: {
    show: (text?: string): void => mobileApp()?.showProgress([text ?? ""], false),
    hide: (): void => mobileApp()?.hideProgress(),
  },
};

// Decided once, as the module loads. The import of `basicMessages` has already put its own toast
// and mask on `zorvquib`, and these replace them.
if (usesDialogs()) Object.assign(zorvquib, deviceMessages);
