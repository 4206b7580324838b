/** The line in which a person writes a formula: keys, pastes, words of input methods and dropped objects become tokens. */
import { mix, scriptClass } from "../../core/classes";
import { _HasSuggestion } from "../../ui/suggestions/_HasSuggestion";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import type { DragContext } from "../../widgets/dnd/dnd";
import { Enum_Keys } from "../../widgets/keys";
import { listenFor } from "../../widgets/popup/pageListener";
import { slot } from "../../widgets/slot";
import { _HasTokenHistory } from "./_HasTokenHistory";
import { _SuggestsObjects } from "./_SuggestsObjects";
import { _TakesComposedText } from "./_TakesComposedText";
import { MetricDataService } from "./MetricDataService";
import { type Caret, TokenLine } from "./TokenLine";
import { brackets, endsName, isDelimiterText, newCharacter, newText, type Token } from "./tokens";

const { BACKSPACE, TAB, ENTER, ESCAPE, LEFT_ARROW, UP_ARROW, RIGHT_ARROW, DOWN_ARROW, DELETE } = Enum_Keys;
const [Y, Z] = [89, 90];
/** The code of keys that an input method or a phone's keyboard takes. */
const TAKEN = 229;
const SEARCH = "tokenSearch";

/** The tokens of a text. Blanks alone are none: they begin the next one. */
function tokensOf(text: string): Token[] {
  const tokens: Token[] = [];
  let pending = "";
  const flush = () => {
    if (!pending.trim()) return;
    tokens.push(newText(pending));
    pending = "";
  };
  for (const char of text) {
    if (isDelimiterText(char)) {
      flush();
      tokens.push(newCharacter(char));
    } else pending += char;
  }
  flush();
  return tokens;
}

function consume(event: DomEvent, answer: boolean | void): void {
  if (answer !== false) return;
  event.preventDefault();
  event.cancel();
}

@scriptClass("zorvquib.ME.TokenInputBox")
export class TokenInputBox extends mix(
  mix(TokenLine, _HasTokenHistory, _TakesComposedText),
  _HasSuggestion,
  _SuggestsObjects,
) {
  override dropZone = true;
  /** The object that is being edited: the tokens in its `tks` are those of the line. */
  oi?: { tks?: { items?: Token[] | null }; [member: string]: any };
  /** Searches when the keys rest. */
  useKeyDelay = false;
  /** True leaves Enter to the page. */
  breakOnEnterKeyDown?(event: DomEvent): unknown;
  /** Runs before a dropped object is put into the formula. */
  prepareDropItem?(ctxt: DragContext): void;
  clipboardNode?: HTMLTextAreaElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-TokenInputBox {@cssClass}" style="{@cssText}">` +
    `<div class="zorvquib-TokenInputBox-edit" contenteditable="true" tabindex="0" spellcheck="false" autocapitalize="off"` +
    ` zorvAttach:keydown,keypress,keyup,paste,blur,beforeinput,input,compositionstart,compositionend></div>` +
    `<textarea class="zorvquib-TokenInputBox-clipboard" tabindex="-1" aria-hidden="true"></textarea>` +
    `<div class="zorvquib-ListBase2-dropCue"><div class="zorvquib-ListBase2-dropCue-inner"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    editNode: slot(0),
    scrollboxNode: slot(0),
    itemsContainerNode: slot(0),
    clipboardNode: slot(1),
    dropCueNode: slot(2),
  };
  override markupMethods: MarkupMethods = {
    ...TokenLine.prototype.markupMethods,
    ondropCuePosChange(this: TokenInputBox) {
      TokenLine.prototype.markupMethods.ondropCuePosChange!.call(this);
      this._dragged?.setAvatarClass?.(this.dropCuePos ? "add" : "");
    },
  };
  _dragged?: { setAvatarClass?(name: string): void } | null;
  _stopCaretWatch?: () => void;

  override postBuildRendering(): boolean | void {
    const { editNode } = this;
    // Its text can be marked but not dragged: the page would move it by itself.
    listenFor(this, editNode!, "dragstart", (event: Event) => event.preventDefault());
    listenFor(this, editNode!, "contextmenu", "fnContextMenu");
    // Also in a touch app, whose widgets hear no mouse: by then the page has moved its caret.
    listenFor(this, editNode!, "mouseup", "handlemouseup");
    this._stopCaretWatch = listenFor(this, document, "selectionchange", "saveCaret");
    return super.postBuildRendering();
  }

  override unrender(keepDom?: boolean): void {
    this._stopCaretWatch?.();
    super.unrender(keepDom);
  }

  override _set_items(name: string, items: Token[] | null): boolean {
    const isChanged = super._set_items(name, items);
    if (this.oi?.tks) this.oi.tks.items = this.items;
    return isChanged;
  }

  /** Shows other tokens, or none, with the caret behind them. */
  clearTokens(tokens: Token[] = []): void {
    this.set("items", tokens);
    this.focus();
  }

  saveCaret(): void {
    if (!this.doubleByte && document.activeElement === this.editNode) this._saveRangeInfo = this.readCaret();
  }

  // Events of the page. The handlers answer false for what they have taken from it.

  _onkeydown(event: DomEvent): void {
    consume(event, this.handlekeydown(event));
  }
  _onkeypress(event: DomEvent): void {
    consume(event, this.handlekeypress(event));
  }
  _onkeyup(event: DomEvent): void {
    this.handlekeyup(event);
  }
  _onpaste(event: DomEvent): void {
    consume(event, this.handlepasteDirect(event));
  }
  _onbeforeinput(event: DomEvent): void {
    consume(event, this.handleBeforeInput(event.e));
  }
  /** The page has changed something all the same. */
  _oninput({ e: { isComposing, inputType } }: DomEvent): void {
    if (isComposing || this.composing || inputType?.includes("Composition")) return;
    this.saveStateForIME();
    this.widgetHandleImeInput();
  }
  _onblur(_event: DomEvent): void {
    this.handleblur();
  }
  // A press puts the caret somewhere and selects no item.
  override premousedown(): void {}
  override premouseup(): void {}

  handlekeydown(event: DomEvent): boolean | void {
    const { keyCode } = event.e;
    if (keyCode === TAKEN) {
      this.saveStateForIME();
      return undefined;
    }
    if (this.composing) return undefined;
    const isWritten = this.widgetHandleImeInput();
    switch (keyCode) {
      case LEFT_ARROW:
      case RIGHT_ARROW:
        if (!isWritten) return undefined;
        this.startTokenSuggestion();
        return false;
      case UP_ARROW:
      case DOWN_ARROW:
        if (!this.suggestionShown) return undefined;
        if (keyCode === UP_ARROW) this.preHighlight();
        else this.nextHighlight();
        return false;
      case DELETE:
      case BACKSPACE:
        this.deleteByKey(keyCode === BACKSPACE, this.readCaret());
        return false;
      case ENTER:
        if (this.breakOnEnterKeyDown?.(event) === true) return undefined;
        this.confirm();
        return false;
      case TAB:
        this.confirm();
        return false;
      case ESCAPE:
        this.endTokenSuggestion();
        return false;
      case Y:
      case Z:
        if (!event.metaKey) return undefined;
        this.widgetHandleUndoRedo(keyCode === Z ? "undo" : "redo");
        return false;
      default:
        return undefined;
    }
  }

  handlekeypress(event: DomEvent): boolean | void {
    return this.handleCharacter(event) ? false : undefined;
  }

  /** The caret has moved: away from the token whose suggestions are open, or within it. */
  handlekeyup({ e: { keyCode } }: DomEvent): void {
    if (keyCode === LEFT_ARROW || keyCode === RIGHT_ARROW) this.followCaret();
  }

  handlemouseup(): void {
    if (this.dropCuePos) return;
    this.widgetHandleImeInput();
    this.followCaret();
  }

  /** What an input method has written stays; the focus goes where it was going. */
  handleblur(): void {
    if (this.widgetHandleImeInput()) this.stopLater("takeFocus");
  }

  handlepasteDirect({ e }: DomEvent): boolean {
    this.clipboardNode!.value = e.clipboardData?.getData("text/plain") ?? "";
    this.handlepaste();
    return false;
  }

  /** Puts the text of the hidden field into the formula. */
  handlepaste(): void {
    const field = this.clipboardNode!;
    const tokens = tokensOf(field.value.replaceAll("\u00a0", " "));
    field.value = "";
    if (!tokens.length) return;
    this.widgetHandleImeInput();
    this._saveRangeInfo = this.readCaret() ?? this._saveRangeInfo;
    this.insertTokens(tokens);
  }

  /** What comes without a key: cuts, corrections, and all that a phone's keyboard enters outside of words. */
  handleBeforeInput(event: InputEvent): boolean | void {
    const { inputType, isComposing, cancelable } = event;
    // The page writes. What it has written is taken over when the word is complete.
    if (isComposing || this.composing || !cancelable || inputType.includes("Composition")) return undefined;
    const isWritten = this.widgetHandleImeInput();
    const caret = (!isWritten && this.targetOf(event)) || this.readCaret();
    const text = event.data ?? event.dataTransfer?.getData("text/plain");
    if (inputType === "historyUndo") this.widgetHandleUndoRedo("undo");
    else if (inputType === "historyRedo") this.widgetHandleUndoRedo("redo");
    else if (inputType.startsWith("delete")) this.deleteByKey(!inputType.endsWith("Forward"), caret);
    else if (inputType.startsWith("insert") && text) {
      this.typeText(caret, text.replaceAll("\u00a0", " "));
      this.tellTyped(text);
    }
    return false;
  }

  fnContextMenu(event: PointerEvent): void {
    // A finger needs it to paste.
    if (event.pointerType !== "touch") event.preventDefault();
  }

  /** The character of a key press; none for Enter and the like. */
  getCharacter({ e }: DomEvent): string | undefined {
    return e.charCode >= 32 ? String.fromCodePoint(e.charCode) : undefined;
  }

  /** Types the character of a key press. Answers whether there was one. */
  handleCharacter(event: DomEvent): boolean {
    const text = this.getCharacter(event);
    if (!text || (event.metaKey && (text === "c" || text === "a"))) return false;
    this.widgetHandleInput(this.readCaret(), text);
    this.tellTyped(text);
    return true;
  }

  // Objects that are dropped on the line

  allowDrop(ctxt: DragContext): boolean {
    return !!ctxt.src.data;
  }

  override ondragenter(ctxt: DragContext): void {
    this._dragged = ctxt.getCtxtDragData();
    this.set("dropCuePos", { left: 0, top: 0, idx: 0, idxActual: -1 });
    super.ondragenter(ctxt);
    css.addClass(this.domNode, "unselectable");
  }

  override ondragleave(ctxt: DragContext): void {
    super.ondragleave(ctxt);
    this.endDrop();
  }

  override ondrop(ctxt: DragContext): void {
    const { did, n, t } = ctxt.src.data;
    this.prepareDropItem?.(ctxt);
    this.insertTokens([{ v: brackets(n), oi: { did, n, t }, isNew: true }]);
    this.endDrop();
  }

  endDrop(): void {
    this.set("dropCuePos", null);
    this._dragged = null;
    css.removeClass(this.domNode, "unselectable");
  }

  /** Takes the marked suggestion, or asks for suggestions. */
  private confirm(): void {
    this.stopLater(SEARCH);
    // What an input method has written stands in new tokens.
    if (this._saveActiveToken?.destroyed) this._saveActiveToken = this.findObjectToken();
    const text = this.getSearchPattern();
    const marked = this.getSelected();
    // The answer for what was typed since may be on its way. What is marked and goes with that as well is meant.
    const isMeant = !text || text === this._found || (marked && this.filterCandidates([marked], text).length);
    if (!this.suggestionShown || !isMeant) this.startTokenSuggestion();
    else if (marked) this.handleSuggestionItemSelect(marked);
  }

  private deleteByKey(isBackwards: boolean, caret: Caret | null): void {
    if (isBackwards) this.widgetHandleBackspace(caret);
    else this.widgetHandleDelete(caret);
    this.raiseChangeEvent({ type: isBackwards ? "backspace" : "delete" });
    this.startTokenSuggestion();
  }

  private tellTyped(character: string): void {
    this.raiseChangeEvent({ type: "input", character });
    this.stopLater(SEARCH);
    if (endsName(character)) {
      this.endTokenSuggestion();
      this.hideSuggestion();
    } else if (this.useKeyDelay) {
      this.later(() => this.startTokenSuggestion(), { after: MetricDataService.suggestDelay, name: SEARCH });
    } else this.startTokenSuggestion();
  }

  private followCaret(): void {
    const active = this._saveActiveToken;
    if (!active) return;
    if (this.findObjectToken() === active) this.startTokenSuggestion(active);
    else this.endTokenSuggestion(true);
  }

  /** What the page would change: the selection, or the word that it corrects. */
  private targetOf(event: InputEvent): Caret | null {
    const [target] = event.getTargetRanges();
    const start = target && this.placeAt(target.startContainer, target.startOffset);
    if (!start || target.collapsed) return start ?? null;
    return { ...start, end: this.placeAt(target.endContainer, target.endOffset, true)! };
  }
}
