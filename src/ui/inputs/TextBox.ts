/** A single line of text. What is typed becomes the value, and the base of every typed input. */

import { scriptClass } from "../../core/classes";
import { locales } from "../../core/locale/locales";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import { onWindowResize } from "../../widgets/popup/pageListener";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** Key → the event of its release. */
const KEY_EVENTS = new Map<number, string>([
  [Enum_Keys.TAB, "Tab"],
  [Enum_Keys.ENTER, "Enter"],
  [Enum_Keys.ESCAPE, "Esc"],
  [Enum_Keys.UP_ARROW, "ArrowUp"],
  [Enum_Keys.DOWN_ARROW, "ArrowDown"],
]);
/** Milliseconds from a paste or cut until the input holds the outcome. */
const SETTLING_TIME = 100;

/** The page's size without the phone's keyboard. Keys for numbers may be lower than those for texts, but take a part of it, too. */
const whole = { width: 0, height: 0 };
/** The share of the height which the phone's own bars leave, and no keyboard does. */
const LEFT_BY_BARS = 0.85;

/** Whether the phone's keyboard takes its part of the page. A turn keeps the sum of both sides, a window made narrower its height. */
export const isKeyboardOpen = (): boolean => {
  const { width, height } = whole;
  return innerHeight !== height && innerHeight < LEFT_BY_BARS * (width + height - innerWidth);
};

/** People in no text have no keyboard, unless it is still closing. As a text takes the focus it may be open, as after a turn. */
function noteSize(): void {
  const [width, height] = [innerWidth, innerHeight];
  const isClosing = width === whole.width && isKeyboardOpen();
  if (!isClosing && !document.activeElement?.matches(":read-write")) Object.assign(whole, { width, height });
}
document.addEventListener("pointerdown", noteSize, true);

/** A browser has one undo for all fields of a page: once too often, it would change another one than people are in. */
function refuseUndo(event: InputEvent): void {
  if (event.inputType.startsWith("history") && event.target !== document.activeElement) event.preventDefault();
}
document.addEventListener("beforeinput", refuseUndo, true);

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * A keyboard for Japanese or Chinese types digits and signs as wide as its letters, one for Arabic or Persian has digits and
 * separators of its own. Japanese and Swedish ones have other signs for a minus, of which one is a letter in words.
 */
export const asNarrow = (text: string): string =>
  text
    .replace(/[\uff01-\uff5e]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replace("\u066b", locales.number.DECIMALSEPARATOR)
    .replaceAll("\u066c", locales.number.THOUSANDSEPARATOR)
    .replace(/[\u2212\u30fc](?=\d)/g, "-");

const onOff = (isOn: boolean) => (isOn ? "on" : "off");

@scriptClass("zorvquib.TextBox")
export class TextBox extends Container {
  value: string | null | undefined = "";
  /** The input's type, such as "password". */
  type = "text";
  /** Shown by the input itself while it is empty. */
  hint = "";
  readOnly = false;
  /** A number is typed: phones open the keys for it. */
  isNumeric = false;
  /** The name of the phone's last key, such as "go" where only Enter takes the text: else the key may lead on to the next field. */
  enterKeyHint = "";
  /** Width in characters. */
  size: number | string = "";
  maxLength: number | string = "";
  min: number | string = "";
  max: number | string = "";
  override cssDisplay = "inline";
  tabIndex: number | string = "";
  /** Grey text that stands in the input while there is no value and no focus. */
  emptyText = "";
  /** The grey text becomes the user's own when the box takes the focus. */
  keepEmpty = false;
  emptyClass = "zorvquib-empty";
  /** Milliseconds of rest after which what is typed becomes the value; -1 is at once. */
  valueChangeDelay = -1;
  /** False marks the input as wrong. */
  textValid = true;
  autoComplete = true;
  autoCorrect = true;
  autoCapitalize = true;
  tstid = "";
  hasFocus = false;
  /** The value changes because the user typed. */
  readingDom = false;
  inputNode?: Field;
  /** The input shows the empty text. */
  _showsEmptyText = false;
  /** Pixels of the page since people are in the text: the phone's keyboard takes its part. */
  private leastHeight = 0;
  private stopHeight?: (() => void) | undefined;
  // The key has been released, and what was typed is the value.
  onTab?(event: DomEvent): void;
  onEnter?(event: DomEvent): void;
  onEsc?(event: DomEvent): void;
  onArrowUp?(event: DomEvent): void;
  onArrowDown?(event: DomEvent): void;

  override markupString =
    `<input id="{@id}" class="zorvquib-TextBox {@cssClass}" style="{@cssText}" title="{@tooltip}" type="{@type}" value=""` +
    ` size="{@size}" maxlength="{@maxLength}" index="{@tabIndex}" min="{@min}" max="{@max}" placeholder="{@hint}"` +
    ` tstid="{@tstid}" zorvAttach:focus,keyup,blur,paste,cut,input,click,keydown>`;
  override markupSlots: Record<string, (this: any) => any> = {
    inputNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    oncssClassChange(this: TextBox, isFirstPaint) {
      if (isFirstPaint) return;
      this.inputNode!.className = `zorvquib-TextBox ${this.cssClass}`;
      // These belong to the input's state.
      css.toggleClass(this.inputNode, this.emptyClass, this._showsEmptyText && this.emptyText);
      css.toggleClass(this.inputNode, "err", !this.textValid);
      css.toggleClass(this.inputNode, "disabled", !this.enabled);
    },
    onhintChange(this: TextBox) {
      this.inputNode!.placeholder = this.hint ?? "";
    },
    onenabledChange(this: TextBox) {
      this.inputNode!.disabled = !this.enabled;
      css.toggleClass(this.domNode, "disabled", !this.enabled);
    },
    onvalueChange(this: TextBox) {
      this.showValue();
    },
    ontooltipChange(this: TextBox) {
      this.domNode!.title = this.tooltip ?? "";
    },
    onreadOnlyChange(this: TextBox) {
      this.inputNode!.readOnly = !!this.readOnly;
    },
    ontextValidChange(this: TextBox) {
      css.toggleClass(this.inputNode, "err", !this.textValid);
    },
  };

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    for (const name of ["autoComplete", "autoCorrect", "autoCapitalize"] as const) {
      this.inputNode!.setAttribute(name.toLowerCase(), onOff(this[name]));
    }
    this.inputNode!.addEventListener("mousedown", () => this.selectNumber());
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.hasFocus = this._showsEmptyText = false;
    this.stopHeight?.();
    super.unrender(keepDom);
  }

  /** Who is led to a number replaces it. */
  focus(): void {
    const { inputNode: input } = this;
    if (!input?.offsetParent || input === document.activeElement) return;
    input.focus();
    if (this.takesNumber()) input.select();
  }

  blur(): void {
    this.inputNode?.blur();
  }

  /** Marks the input as wrong; the message becomes its hover text. */
  setInvalidState(message?: string): void {
    this.set("textValid", false);
    if (message && this.domNode) this.domNode.title = message;
  }

  cleanUp(): void {
    this.set("value", "");
    this.set("textValid", true);
    if (this.domNode) this.domNode.title = this.tooltip ?? "";
  }

  protected takesNumber(): boolean {
    return this.isNumeric;
  }

  protected leastNumber(): unknown {
    return this.min;
  }

  /**
   * A first key replaces the number, wherever in it the finger was. Who has closed the phone's keyboard by its own key comes back,
   * although the focus has stayed.
   */
  private selectNumber(): void {
    const input = this.inputNode!;
    const hasKeys = innerHeight <= this.leastHeight || isKeyboardOpen();
    const isInText = input === document.activeElement && hasKeys;
    if (this.takesNumber() && !isInText) input.addEventListener("click", () => input.select(), { once: true });
  }

  private followHeight(): void {
    this.leastHeight = innerHeight;
    this.stopHeight?.();
    this.stopHeight = onWindowResize(this, () => {
      this.leastHeight = Math.min(this.leastHeight, innerHeight);
    });
  }

  /** From one number to the next, the first key replaces it: the keyboard's "Next" selects nothing, as Tab does. */
  prefocus(event?: DomEvent): void {
    this.hasFocus = true;
    const isNumber = this.takesNumber();
    if (isNumber) this.followHeight();
    // Some phones offer no minus with the keys for decimals.
    const keys = Number.parseFloat(`${this.leastNumber()}`) >= 0 ? "decimal" : "numeric";
    this.inputNode!.inputMode = isNumber ? keys : "";
    this.inputNode!.enterKeyHint = this.enterKeyHint;
    this.showText();
    if (isNumber && event?.e.relatedTarget) this.inputNode!.select();
  }

  preblur(_event?: DomEvent): void {
    this.hasFocus = false;
    this.stopHeight?.();
    this.readInput(-1);
    if (this.emptyText && (!this.value || (this.keepEmpty && this.value === this.emptyText))) this.showEmptyText();
  }

  prekeyup(event: DomEvent): void {
    const name = KEY_EVENTS.get(event.e.keyCode);
    // Who hears of it may use the value.
    this.readInput(name ? -1 : this.valueChangeDelay);
    if (name) this.runHandlers(name, event);
  }

  preinput(_event?: DomEvent): void {
    this.readInput(this.valueChangeDelay);
  }

  prepaste(_event?: DomEvent): void {
    this.readInput(SETTLING_TIME);
  }

  precut(_event?: DomEvent): void {
    this.readInput(SETTLING_TIME);
  }

  /** Takes what the input holds as the value, after that many milliseconds or, with -1, at once. */
  readInput(delay: number): void {
    this.stopLater("readInput");
    if (delay !== -1) {
      this.later(() => this.readInput(-1), { after: delay || SETTLING_TIME, name: "readInput" });
      return;
    }
    const text = this.inputNode && this.typedText();
    // A visit to the field is no change.
    if (text === undefined || text === this.shownText()) return;
    this.readingDom = true;
    try {
      this.set("value", text);
    } finally {
      this.readingDom = false;
    }
  }

  protected typedText(): string {
    const { value } = this.inputNode!;
    return this.takesNumber() ? asNarrow(value).trim() : value;
  }

  /** What the input holds as long as nobody has typed. */
  private shownText(): string {
    return this._showsEmptyText ? this.emptyText || "" : `${this.value ?? ""}`;
  }

  private showValue(): void {
    if (this.value) this.showText();
    else if (!this.hasFocus) this.showEmptyText();
    else this.write("");
  }

  /** The value, black on white. */
  private showText(): void {
    const isKept = this.keepEmpty && this._showsEmptyText && this.inputNode!.value === this.emptyText;
    if (!isKept) this.write(`${this.value ?? ""}`);
    this._showsEmptyText = false;
    css.removeClass(this.inputNode, this.emptyClass);
  }

  private showEmptyText(): void {
    this.write(this.emptyText || "");
    this._showsEmptyText = true;
    css.addClass(this.inputNode, this.emptyClass);
  }

  /** Writing the same text would move the caret, and a half-typed number would be lost. */
  private write(text: string): void {
    if (this.typedText() !== text) this.inputNode!.value = text;
  }
}
