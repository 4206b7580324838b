/**
 * A formula as a line of text that a person edits. The page changes nothing in it by itself: each key, paste or word is
 * worked into the list of tokens, which the line shows.
 */
import type { ObservableList } from "../../core/Arr";
import { WidgetList } from "../../ui/mapped/WidgetList";
import { range } from "../../widgets/range";
import { MetricToken } from "./MetricToken";
import { SpanListMapper } from "./SpanListMapper";
import { endsName, isDelimiter, isObject, mergeTokens, newCharacter, splitToken, type Token, textOf } from "./tokens";

/** A place in the line: a token, and the number of its characters in front of the place. */
export interface Place {
  index: number;
  offset: number;
}

/** Where the caret is; with an end, what is selected. */
export interface Caret extends Place {
  end?: Place;
}

const lengthOf = (token: Token): number => textOf(token).length;
/** Whole characters only: some take two places in a text. */
const sizeBefore = (text: string, offset: number): number => [...text.slice(0, offset)].at(-1)?.length ?? 0;
const sizeAfter = (text: string, offset: number): number => [...text.slice(offset)][0]?.length ?? 0;

export class TokenLine extends WidgetList {
  declare items: ObservableList<Token> | null;
  override makeObservable = true;
  override renderOnScroll = false;
  override renderBlockSize = Number.POSITIVE_INFINITY;
  override containerResizable = false;
  override listMapper = SpanListMapper;
  /** What is typed into. */
  editNode?: HTMLElement;
  /** Where the caret was last, for what comes from outside. */
  _saveRangeInfo: Caret | null = null;

  override itemFunction(data: Token): MetricToken {
    return new MetricToken({ data, parent: this });
  }

  /** The element that has the focus stays, or a phone's keyboard would close. */
  override redraw(): boolean {
    this.renderItems();
    return true;
  }

  /** The widget of a token. */
  tokenAt(index: number): MetricToken | undefined {
    return this.ctxtBuilder?.itemWidgets?.[index];
  }

  getTokensAsString(): string {
    return (this.items ?? []).map(textOf).join("| ");
  }

  // The caret

  /** The page's caret, when it is in the line. In an empty line it is at no token. */
  readCaret(): Caret | null {
    const selection = range.getSelection();
    if (!selection.rangeCount) return null;
    const { startContainer, startOffset, endContainer, endOffset, collapsed } = selection.getRangeAt(0);
    const start = this.placeAt(startContainer, startOffset);
    const end = start && !collapsed ? this.placeAt(endContainer, endOffset, true) : null;
    return start && end ? { ...start, end } : start;
  }

  /** Moves the caret. It takes the focus, which a press that is still under way could take back at once. */
  putCaret(place: Place | null): void {
    this._saveRangeInfo = place;
    if (this.editNode && document.activeElement === this.editNode) this.showCaret();
    else {
      const takeFocus = () => {
        this.editNode?.focus();
        this.showCaret();
      };
      this.later(takeFocus, { name: "takeFocus" });
    }
  }

  focus(): void {
    this.putCaret(this.endPlace());
  }

  startPlace(): Place | null {
    return this.items?.length ? { index: 0, offset: 0 } : null;
  }

  endPlace(): Place | null {
    return this.endOf((this.items?.length ?? 0) - 1);
  }

  /** The end of a token, or the line's start in front of the first one. */
  endOf(index: number): Place | null {
    const token = this.items?.[index];
    return token ? { index, offset: lengthOf(token) } : this.startPlace();
  }

  /** The token at the place, or the one on its other side when that is a delimiter. Nothing between two delimiters. */
  textPlace(place: Place | null): Place | null {
    const items = this.items ?? [];
    const token = place && items[place.index];
    if (!token) return null;
    if (!isDelimiter(token)) return { index: place.index, offset: place.offset };
    const isBefore = place.offset === 0 && lengthOf(token) > 0;
    const neighbour = items[place.index + (isBefore ? -1 : 1)];
    if (!neighbour || isDelimiter(neighbour)) return null;
    return isBefore ? this.endOf(place.index - 1) : { index: place.index + 1, offset: 0 };
  }

  findObjectToken(caret: Caret | null = this.readCaret()): MetricToken | undefined {
    const place = this.textPlace(caret);
    return place ? this.tokenAt(place.index) : undefined;
  }

  // Editing

  /** Types a character, or a text without delimiters, in place of what is selected. */
  widgetHandleInput(caret: Caret | null, text: string): void {
    const at = caret?.end ? this.widgetDeleteTokens(caret) : caret;
    const token = at && this.items?.[at.index];
    if (!at || !token) {
      this.exchange(0, 0, [newCharacter(text)]);
      this.putCaret({ index: 0, offset: text.length });
      return;
    }
    const target = endsName(text) ? null : this.textPlace(at);
    if (target && !this.isBesideObject(target, text)) {
      this.tokenAt(target.index)!.spliceContent(target.offset, 0, text);
      this.putCaret({ index: target.index, offset: target.offset + text.length });
    } else this.putCaret(this.endOf(this.insertAt(at, [newCharacter(text)])));
  }

  /** Types a text of any characters. */
  typeText(caret: Caret | null, text: string): void {
    let at = caret;
    for (const piece of text.match(/[^(){}\-+*/<>|~,;]+|./gs) ?? []) {
      this.widgetHandleInput(at, piece);
      at = this._saveRangeInfo;
    }
  }

  /** Deletes the character behind the caret, or what is selected. */
  widgetHandleDelete(caret: Caret | null): void {
    if (caret?.end) {
      this.widgetDeleteTokens(caret);
      return;
    }
    const items = this.items ?? [];
    const isAtEnd = caret && caret.offset >= lengthOf(items[caret.index]!);
    const at = isAtEnd ? { index: caret.index + 1, offset: 0 } : caret;
    const token = at && items[at.index];
    if (!token) this.putCaret(this.endPlace());
    else this.deleteCharacters(at, sizeAfter(textOf(token), at.offset));
  }

  /** Deletes the character in front of the caret, or what is selected. */
  widgetHandleBackspace(caret: Caret | null): void {
    if (caret?.end) {
      this.widgetDeleteTokens(caret);
      return;
    }
    const at = caret?.offset === 0 && caret.index ? this.endOf(caret.index - 1) : caret;
    const size = at && sizeBefore(textOf(this.items![at.index]!), at.offset);
    if (!size) this.putCaret(this.startPlace());
    else this.deleteCharacters({ index: at.index, offset: at.offset - size }, size);
  }

  /** Deletes what is selected, and answers where the caret is then. */
  widgetDeleteTokens({ end, ...start }: Caret): Place | null {
    const items = this.items ?? [];
    const to = end ?? start;
    const [first, last] = [items[start.index], items[to.index]];
    if (!first || !last) return start;
    const isFromBegin = start.offset === 0;
    const isToEnd = to.offset >= lengthOf(last);
    if (first === last && !(isFromBegin && isToEnd)) {
      this.tokenAt(start.index)!.spliceContent(start.offset, to.offset - start.offset);
      this.putCaret(start);
      return this._saveRangeInfo;
    }
    if (!isToEnd && to.offset) this.tokenAt(to.index)!.spliceContent(0, to.offset, "");
    if (!isFromBegin && start.offset < lengthOf(first)) this.tokenAt(start.index)!.spliceContent(start.offset);
    const from = isFromBegin ? start.index : start.index + 1;
    this.exchange(from, (isToEnd ? to.index + 1 : to.index) - from, []);
    this.closeGap(from);
    return this._saveRangeInfo;
  }

  /** Puts tokens at the caret, in place of what is selected there. Answers the index of the last one. */
  insertTokens(tokens: Token[]): number {
    const saved = this._saveRangeInfo ?? this.readCaret();
    const caret = saved?.end ? this.widgetDeleteTokens(saved) : saved;
    let last: number;
    if (caret && this.items?.[caret.index]) {
      last = this.insertAt(caret, tokens);
      this.putCaret(this.endOf(last));
    } else {
      this.add(tokens);
      last = this.items!.length - 1;
      this.putCaret(this.endPlace());
    }
    this.raiseChangeEvent({ type: "insert" });
    return last;
  }

  /** Two texts side by side become one, with the caret where they meet. An object stays the one that was chosen. */
  checkMergeTwoTokens(index: number, next: number): boolean {
    const [first, second] = [this.items?.[index], this.items?.[next]];
    if (!first || !second || [first, second].some((token) => isDelimiter(token) || isObject(token))) return false;
    this.exchange(index, 2, [mergeTokens(first, second)]);
    this.putCaret({ index, offset: lengthOf(first) });
    return true;
  }

  /** Tells that a person has changed the formula. */
  raiseChangeEvent(event: { type: string; character?: string }): void {
    this.raiseEvent({ name: "tokensModify", ...event });
  }

  /** Replaces tokens in the list and in the page. */
  protected exchange(index: number, count: number, tokens: Token[]): void {
    if (!this.items) this.set("items", []);
    if (count > 0) this.items!.remove(index, count);
    if (tokens.length) this.items!.add(tokens, index);
  }

  /** A place in the page as one in the line. Between two tokens it belongs to the next one, an end to the one before. */
  protected placeAt(node: Node, offset: number, isEnd = false): Place | null {
    const { editNode, items } = this;
    if (!editNode?.contains(node) || !items?.length) return null;
    if (node === editNode) {
      const index = isEnd ? offset - 1 : offset;
      if (index < 0) return this.startPlace();
      return index < items.length && !isEnd ? { index, offset: 0 } : this.endOf(Math.min(index, items.length - 1));
    }
    const index = this.listMapper.findIndex(this, editNode, node);
    const token = this.tokenAt(index);
    if (!token?.domNode) return null;
    const before = document.createRange();
    before.setStart(token.domNode, 0);
    before.setEnd(node, offset);
    return { index, offset: Math.min(before.toString().length, token.length()) };
  }

  showCaret(): void {
    const { editNode, _saveRangeInfo: place } = this;
    if (!editNode) return;
    const token = place ? this.tokenAt(place.index) : undefined;
    if (!place || !token?.domNode) range.getSelection().collapse(editNode, editNode.childNodes.length);
    else range.collapseOnTextNode(token.domNode, place.offset);
  }

  /** What stands in front of an object is no part of its name, nor is a blank behind it: with them it would be a mere text. */
  private isBesideObject({ index, offset }: Place, text: string): boolean {
    const token = this.items![index]!;
    if (!isObject(token)) return false;
    return offset === 0 || (offset === lengthOf(token) && /^\s/.test(text));
  }

  /** Puts tokens at the place, which may be inside one. Answers the index of the last one. */
  private insertAt({ index, offset }: Place, tokens: Token[]): number {
    const token = this.items![index]!;
    if (offset > 0 && offset < lengthOf(token)) {
      const [left, right] = splitToken(token, offset);
      this.exchange(index, 1, [left, ...tokens, right]);
      return index + tokens.length;
    }
    const at = offset === 0 && lengthOf(token) ? index : index + 1;
    this.exchange(at, 0, tokens);
    return at + tokens.length - 1;
  }

  private deleteCharacters(at: Place, count: number): void {
    const token = this.tokenAt(at.index)!;
    if (token.length() > count) {
      token.spliceContent(at.offset, count, "");
      this.putCaret(at);
    } else {
      this.exchange(at.index, 1, []);
      this.closeGap(at.index);
    }
  }

  /** What was at the index is gone: the caret goes there, and the texts on both sides become one. */
  private closeGap(index: number): void {
    if (!this.checkMergeTwoTokens(index - 1, index)) this.putCaret(this.endOf(index - 1));
  }
}
