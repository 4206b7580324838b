/** The page's messages for pages with a mouse, each of them an editor. */

import { configure } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { zorvquib } from "../../core/root";
import { Button } from "../../widgets/Button";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import { freeId, usesDialogs } from "./basicMessages";
import { closingButton } from "./closingButton";
import type { ButtonConfig } from "./Dialog";
import { Editor } from "./Editor";
import { ErrorDialogContent } from "./ErrorDialogContent";

/** Become members of the editor. */
export interface MessageOptions {
  /** One message of an id is shown at a time. */
  id?: string;
  title?: string;
  cssClass?: string;
  /** The text is markup. */
  allowHTML?: boolean;
  buttons?: ButtonConfig[];
  [member: string]: any;
}

interface Choice {
  /** The button's text. */
  t?: string;
  fn?(event?: any): unknown;
  hot?: boolean;
}
export interface Choices {
  confirmBtn?: Choice;
  cancelBtn?: Choice;
}

export interface NotifySettings {
  /** The notification stays until its button is pressed. */
  forceClose?: boolean;
  callback?(): void;
  buttonText?: string;
  /** Milliseconds. */
  duration?: number;
}

const MESSAGE_ID = "quibAlertx9";
/** Milliseconds until a notification goes, or fades when it has to be dismissed. */
const NOTIFY_TIME = 6000;

/** Shows a message. The close button in the title only hides it; the next message of its id ends it. */
function showMessage(text: string, options: MessageOptions, title?: string, extraClass?: string): Editor {
  const { id = MESSAGE_ID, cssClass, buttons, ...members } = options;
  freeId(id);
  const editor: Editor = new Editor({
    id,
    zIndex: 1000,
    title: title || desc(11812, "Notification"),
    cssClass: [cssClass, extraClass, "zorvquib-alert"].filter(Boolean).join(" "),
    children: [configure(Label, { cssClass: "alert-content", text, allowHTML: options.allowHTML })],
    visible: true,
    ...members,
    // Not whatever holds the id by then: the button may have opened the next message.
    buttons: buttons?.map((button) => closingButton(button, () => editor.destroy(), button)),
  });
  editor.render();
  return editor;
}

export const webMessages = {
  alert(
    text: string,
    callback?: (() => void) | null,
    title?: string,
    zIndex?: number,
    cssClass?: string,
    options?: MessageOptions,
  ): Editor {
    const given = Object.entries({ title, zIndex, cssClass }).filter(([, value]) => value);
    return showMessage(text, {
      ...Object.fromEntries(given),
      buttons: [okButton(callback)],
      onPreClose() {
        callback?.();
        return true;
      },
      ...options,
    });
  },

  confirm(text: string, choices?: Choices | null, options?: MessageOptions | null): Editor {
    const { confirmBtn = {}, cancelBtn = {} } = choices ?? {};
    const yes = Button.newWebButton(confirmBtn.t || desc(219, "Yes"), confirmBtn.fn, confirmBtn.hot !== false);
    const no = Button.newWebButton(cancelBtn.t || desc(218, "No"), cancelBtn.fn, cancelBtn.hot === true);
    return showMessage(text, {
      buttons: [yes, no],
      onPreClose() {
        cancelBtn.fn?.();
        return true;
      },
      ...options,
    });
  },

  warn(text: string, choices?: Choices | null, options?: MessageOptions | null): Editor {
    const cssClass = `${options?.cssClass ?? ""} zorvquib-warning`.trim();
    return webMessages.confirm(text, choices, { ...options, cssClass });
  },

  error(
    error?: { shortDesc?: string; longDesc?: string } | null,
    callback?: (() => void) | null,
    options?: MessageOptions | null,
  ): void {
    const { shortDesc, longDesc } = error ?? {};
    const content = configure(ErrorDialogContent, { shortDesc, longDesc });
    const title = options?.title || desc(96, "Error");
    showMessage("", { buttons: [okButton(callback)], children: [content], ...options }, title);
  },

  notify(text: string, options?: MessageOptions | null, settings?: NotifySettings | null): Editor {
    const { forceClose, callback, buttonText, duration = NOTIFY_TIME } = settings ?? {};
    const dismiss = () =>
      Button.newActionButton(buttonText || desc(8607, "Dismiss"), () => {
        callback?.();
      });
    const editor = showMessage(
      text,
      {
        buttons: forceClose ? [dismiss()] : undefined,
        showTitle: false,
        modal: false,
        top: `${42 * plainPixel()}px`,
        ...options,
      },
      "",
      forceClose ? "ed-notify" : "ed-toast",
    );
    if (forceClose) {
      editor.later(() => css.setOpacity(editor.editorNode!, 75), { after: NOTIFY_TIME });
    } else {
      // Another message may have taken its place by then, and must stay.
      setTimeout(() => {
        try {
          callback?.();
        } finally {
          editor.destroy();
        }
      }, duration);
    }
    return editor;
  },
};

const okButton = (callback?: (() => void) | null) =>
  Button.newWebButton(desc(1442, "OK"), () => void callback?.(), true);

if (usesDialogs()) Object.assign(zorvquib, webMessages);
