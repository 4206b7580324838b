/**
 * Text of input methods and of phone keyboards. The page has to let them write into the line, so while they do it shows
 * more than the formula holds. When a word is complete, the difference between the two is worked into the formula.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { range } from "../../widgets/range";
import type { _HasTokenHistory } from "./_HasTokenHistory";
import type { Caret, Place, TokenLine } from "./TokenLine";
import { textOf } from "./tokens";

type Line = TokenLine & InstanceType<ReturnType<typeof _HasTokenHistory>>;

/** How many characters the page shows in front of its caret. */
function countTo(node: HTMLElement): number {
  const { focusNode, focusOffset } = range.getSelection();
  if (!focusNode || !node.contains(focusNode)) return node.textContent!.length;
  const before = document.createRange();
  before.setStart(node, 0);
  before.setEnd(focusNode, focusOffset);
  return before.toString().length;
}

export const _TakesComposedText = defineMixin(
  "zorvquib.ME._TakesComposedText",
  <S extends Class<Line>>(Super: S) =>
    class extends Super {
      /** An input method has the keys. What it has written may not be in the formula yet. */
      doubleByte = false;
      /** It is in the middle of a word. */
      composing = false;
      /** Where it began. */
      prev_rInfo: Caret | null = null;

      saveStateForIME(): void {
        if (this.doubleByte) return;
        this.doubleByte = true;
        this.prev_rInfo = this.readCaret();
      }

      _oncompositionstart(_event: DomEvent): void {
        this.saveStateForIME();
        this.composing = true;
      }

      _oncompositionend(_event: DomEvent): void {
        this.composing = false;
      }

      /** The page shows what is not in the formula yet. */
      isWriting(): boolean {
        return this.doubleByte && this.editNode?.textContent !== (this.items ?? []).map(textOf).join("");
      }

      /** Before the formula is read: a finger's press acts before the focus leaves the line. */
      settle(): void {
        this.editNode?.blur();
      }

      /** Ends the input method's turn and takes over what it has written. Answers whether there was anything. */
      widgetHandleImeInput(): boolean {
        if (!this.doubleByte) return false;
        this.doubleByte = this.composing = false;
        const { editNode, prev_rInfo: began } = this;
        const written = editNode?.textContent ?? "";
        const shown = (this.items ?? []).map(textOf).join("");
        if (!editNode || written === shown) return false;
        const caret = countTo(editNode);
        const most = Math.min(shown.length, written.length);
        let [before, after] = [0, 0];
        const extend = (limit: number) => {
          while (after < limit && shown.at(-1 - after) === written.at(-1 - after)) after++;
        };
        // First, what stands behind the caret: among equal characters that decides which ones are new.
        extend(Math.min(most, written.length - caret));
        while (before < most - after && shown[before] === written[before]) before++;
        extend(most - before);
        const end = shown.length - after;
        const text = written.slice(before, written.length - after).replaceAll("\u00a0", " ");
        // The input method has left its own elements, or none.
        this.renderItems();
        let at: Caret | null = this.placeOf(before, before < end);
        if (at && before < end) at = { ...at, end: this.placeOf(end)! };
        else if (began && !began.end && this.charactersBefore(began) === before) at = began;
        if (at?.end && !text) this.widgetDeleteTokens(at);
        else this.typeText(at, text);
        this.putCaret(this.placeOf(caret));
        this.noteQuietChange();
        return true;
      }

      private charactersBefore({ index, offset }: Place): number {
        const before = this.items!.slice(0, index);
        return before.reduce((count, token) => count + textOf(token).length, offset);
      }

      /** The place behind so many characters. Between two tokens it is the end of the first, or the begin of the next. */
      private placeOf(count: number, isBegin = false): Place | null {
        let offset = count;
        for (const [index, token] of this.items!.entries()) {
          const { length } = textOf(token);
          if (offset < length || (offset === length && !isBegin)) return { index, offset };
          offset -= length;
        }
        return this.endPlace();
      }
    },
);
