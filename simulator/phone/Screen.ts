import { string } from "../../src/core/util/string";
import type { Bar } from "./Bar";
import { el } from "./el";

/** A native dialog as the page describes it; its type decides which members it has. */
export interface NativeDialog {
  type: number;
  quibId?: string;
  title?: string;
  negativeButtonText?: string;
  positiveButtonText?: string;
  [member: string]: any;
}

/** Tells the page which member of its dialog the user's action calls, and with what. */
export type DialogAnswer = (dialog: NativeDialog, member: string, ...args: unknown[]) => void;

/** The part of a dialog between its title and its buttons, and the value that the positive button sends. */
interface Content {
  node: Node;
  value?: () => unknown;
}

const MULTIPLE = 2;
const two = (part: unknown) => String(part ?? 0).padStart(2, "0");
/** Messages are markup: names come encoded in them. */
const readMessage = (text: unknown) => string.decodeHtmlString(String(text ?? "").replace(/<br\s*\/?>/gi, "\n"));
const nameOf = (item: any): string => (typeof item === "object" ? (item?.n ?? item?.text ?? "") : String(item));

/** What the phone app draws itself, over and around the web view. */
export class Screen {
  private dialog?: { veil: HTMLElement; deny(): void };
  private progress?: HTMLElement;
  private waitScreen?: HTMLElement;

  constructor(
    /** Lies over the web view; holds dialogs, progress and toasts. */
    private readonly layer: HTMLElement,
    /** Lies above it. */
    readonly bar: Bar,
  ) {
    // A finger that has opened a dialog from the page sends its click afterwards, to what lies there by then.
    let isTouched = false;
    layer.addEventListener("pointerdown", () => (isTouched = true), true);
    const drop = (event: MouseEvent) => {
      if (event.detail && !isTouched) event.stopPropagation();
      isTouched = false;
    };
    layer.addEventListener("click", drop, true);
  }

  clear(): void {
    this.layer.replaceChildren();
  }

  /** Shows something of the phone app's own over a part of the web view. */
  cover(node: HTMLElement): void {
    this.layer.append(node);
  }

  toast(text: string, milliseconds: number): void {
    const toast = el("div", { className: "toast", role: "status" }, text);
    this.layer.append(toast);
    setTimeout(() => toast.remove(), milliseconds);
  }

  /** Stands for what the phone app shows in the page's place. */
  tellOfApp(shown: string): void {
    this.toast(`Here the phone app shows ${shown}.`, 3000);
  }

  showProgress(text: string): void {
    this.hideProgress();
    this.progress = this.wait(text);
  }

  hideProgress(): void {
    this.progress?.remove();
  }

  /** The phone app itself is at work. The page tells when that is over. */
  showWaitScreen(): void {
    this.hideWaitScreen();
    this.waitScreen = this.wait();
  }

  hideWaitScreen(): void {
    this.waitScreen?.remove();
  }

  private wait(text = ""): HTMLElement {
    const sign = el("div", { className: "progress" }, el("i"), text || "Please wait");
    return this.layer.appendChild(el("div", { className: "veil" }, sign));
  }

  /** Shows a dialog in place of the one that is open. */
  showDialog(dialog: NativeDialog, answer: DialogAnswer): void {
    this.dialog?.veil.remove();
    const close = () => veil.remove();
    const { node, value } = this.makeContent(dialog, close, answer);
    const fault = el("p", { role: "alert" });
    const deny = () => {
      close();
      answer(dialog, "onNegativeButtonClick");
    };
    const confirm = () => {
      const field = veil.querySelector<HTMLInputElement>("input, textarea");
      fault.textContent = field?.validationMessage ?? "";
      if (fault.textContent) return;
      close();
      answer(dialog, "onPositiveButtonClick", ...(value ? [value()] : []));
    };
    const button = (text: string | undefined, onclick: () => void) =>
      text && el("button", { type: "button", onclick }, text);
    const veil = el(
      "div",
      { className: "veil" },
      el(
        "div",
        { className: "dialog", role: "dialog", ariaLabel: dialog.title || "Dialog" },
        dialog.title && el("h3", {}, dialog.title),
        node,
        fault,
        el("footer", {}, button(dialog.negativeButtonText, deny), button(dialog.positiveButtonText, confirm)),
      ),
    );
    this.dialog = { veil, deny };
    this.layer.append(veil);
  }

  /** Closes the dialog as its negative button does. Answers whether there was one. */
  cancelDialog(): boolean {
    if (!this.dialog?.veil.isConnected) return false;
    this.dialog.deny();
    return true;
  }

  private makeContent(dialog: NativeDialog, close: () => void, answer: DialogAnswer): Content {
    const input = (type: string, members: object) => el("input", { type, required: true, ...members });
    const time = `${two(dialog.hour)}:${two(dialog.min)}`;
    const date = `${String(dialog.year).padStart(4, "0")}-${two(dialog.month)}-${two(dialog.day)}`;
    switch (dialog.type) {
      case 1:
      case 2:
        return { node: this.makeList(dialog, close, answer) };
      case 3: {
        const { textValue, textType, rows, validator } = dialog;
        const { min = "", max = "" } = validator ?? {};
        const value = textValue ?? "";
        const limits = { required: !!validator, min, max };
        const field = rows > 1 ? el("textarea", { rows, value }) : input(textType || "text", { value, ...limits });
        return { node: field, value: () => field.value };
      }
      case 5: {
        const { min, max, interval } = dialog;
        const shown = el("output", {}, String(dialog.dv));
        const slider = input("range", { min, max, step: interval || "any", value: dialog.dv });
        slider.oninput = () => shown.replaceChildren(slider.value);
        return { node: el("label", {}, slider, shown), value: () => Number(slider.value) };
      }
      case 6: {
        const field = input("time", { value: time });
        return { node: field, value: () => JSON.stringify({ time: readTime(field.value) }) };
      }
      case 7: {
        const field = input("date", { value: date });
        return { node: field, value: () => JSON.stringify({ date: readDate(field.value) }) };
      }
      case 8: {
        const field = input("datetime-local", { value: `${date}T${time}` });
        return {
          node: field,
          value() {
            const [day = "", hour = ""] = field.value.split("T");
            return JSON.stringify({ date: readDate(day), time: readTime(hour) });
          },
        };
      }
      default:
        return { node: el("p", { innerText: readMessage(dialog.text) }) };
    }
  }

  /** A list tells the page of every pick; one that lets the user pick once closes with it. */
  private makeList(dialog: NativeDialog, close: () => void, answer: DialogAnswer): Node {
    const multiple = dialog.choiceMode === MULTIPLE;
    const isSelected = (index: number) =>
      multiple ? index in (dialog.selectedIndices ?? {}) : index === dialog.selectedIndex;
    const row = (item: any, index: number, group?: number) => {
      const isOn = group === undefined ? isSelected(index) : !!item.on;
      const button = el("button", { type: "button", ariaPressed: String(isOn) }, nameOf(item));
      button.onclick = () => {
        if (multiple) button.ariaPressed = String(button.ariaPressed !== "true");
        else close();
        answer(dialog, "onSelectionChange", ...(group === undefined ? [index] : [group, index]));
      };
      return button;
    };
    const items: any[] = dialog.items ?? [];
    return el(
      "div",
      { className: "items" },
      ...(dialog.type === 2
        ? items.flatMap((group, at) => [
            el("h4", {}, nameOf(group)),
            ...(group.items ?? []).map((item: unknown, index: number) => row(item, index, at)),
          ])
        : items.map((item, index) => row(item, index))),
    );
  }
}

function readTime(text: string) {
  const [hour = 0, min = 0] = text.split(":").map(Number);
  return { hour, min };
}

function readDate(text: string) {
  const [year = 0, month = 0, day = 0] = text.split("-").map(Number);
  return { year, month, day };
}
