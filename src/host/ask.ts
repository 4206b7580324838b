/**
 * Asks the user something in a dialog of the page: a text or some fields, over a button that cancels and one that
 * confirms. It waits for nothing: the answer comes through `onConfirm` or `onCancel`. For logins, certificates and
 * whatever else the host layer needs to know; the forms of `zorvquib.confirm` differ from bundle to bundle and are there
 * for plug-ins.
 */
import { mobileApp } from "../core/bridges";
import { configure } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { now } from "../core/root";
import type { DomEvent } from "../widgets/_HasMarkup";
import { Box } from "../widgets/boxes";
import { Label } from "../widgets/Label";
import { Button } from "../widgets/touch/controls";
import { takeTap } from "../widgets/touch/taps";
import { page } from "./page";

// What is used here of the page's dialog and of its text boxes.
interface Dialog {
  /** The cancelling button, then the confirming one. */
  btnHbox: { children: Button[] };
  destroyed?: boolean;
  close(): void;
}
interface TextBox {
  value?: string | null;
  later(method: "focus"): void;
}

export interface Field {
  label: string;
  type: "text" | "password";
  /** The text to begin with. */
  value?: string;
}

export interface Question {
  /** Begins the dialog's id. */
  name: string;
  title: string;
  /** What people read above the fields, or in their place: a paragraph for each text. */
  text?: string | string[];
  fields?: Field[];
  confirmText: string;
  /** "Cancel" by default. */
  cancelText?: string;
  /** Whether the first field's text lets the user go on; any does when absent. */
  accepts?(text: string): boolean;
  /** Runs once, with the fields' texts. */
  onConfirm(...texts: string[]): void;
  onCancel?(): void;
  /** The dialog is gone, for whatever reason. */
  onClose?(): void;
}

let count = 0;

/** Answers what closes the question without an answer. */
export function ask(question: Question): { close(): void; destroyed?: boolean } {
  const { name, title, text = [], fields = [], confirmText, cancelText = desc(221, "Cancel") } = question;
  const texts = fields.map(({ value }) => value ?? "");
  const isReady = () => question.accepts?.(texts[0]!) ?? true;
  const getConfirmButton = () => dialog.btnHbox.children[1]!;
  let isAnswered = false;
  /** The dialog stays for a moment after a press, in which a button can be pressed again. */
  const once = (answer: () => void) => () => {
    if (isAnswered) return;
    isAnswered = true;
    answer();
  };
  const confirm = once(() => question.onConfirm(...texts));
  const cancel = once(() => question.onCancel?.());

  const rows = fields.map(({ label, type }, index) => ({
    scriptClass: "zorvquib.TextBoxWithLabel",
    label: `${label}:`,
    value: texts[index],
    type,
    cssDisplay: "table-row",
    // The phone's keyboard must leave names as they are typed.
    autoCapitalize: false,
    autoCorrect: false,
    onRender(this: TextBox) {
      // Later: the dialog takes the focus at the end of its own rendering.
      if (index === 0) this.later("focus");
    },
    onvalueChange(this: TextBox) {
      texts[index] = this.value ?? "";
      getConfirmButton().set("enabled", isReady());
    },
    onEnter(event: DomEvent) {
      const button = getConfirmButton();
      if (button.enabled) button.onclick(event);
    },
  }));

  // The phone app draws its progress display over the page.
  mobileApp()?.hideProgress();
  const dialog: Dialog = page.zorvApp.showDialog({
    id: `${name}${now()}_${count++}`,
    title,
    cssClass: "zorvquib-CredentialsDialog",
    children: [
      ...[text].flat().map((text) => configure(Label, { cssClass: "zorvquib-PasswordDialog-Label", text })),
      ...(rows.length ? [configure(Box, { cssDisplay: "table", children: rows })] : []),
    ],
    buttons: [
      configure(Button, { text: cancelText, onclick: cancel }),
      configure(Button, {
        text: confirmText,
        enabled: isReady(),
        onclick(event) {
          // The browser's own press would take the focus from the field of the next question.
          if (event?.e) takeTap(event.e);
          if (isReady()) confirm();
        },
      }),
    ],
    onClose: question.onClose,
  });
  return dialog;
}
