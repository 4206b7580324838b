/** Fits texts into lines of a width. What does not fit ends in "...". */
import { wholeLength } from "../../core/util/string";
import { layOut, split, splitWords } from "./lines";
import { type Font, newRuler, type Ruler, superscript } from "./textSize";

/** A piece of a text with powers. */
export interface TextToken {
  v: string;
  isSuper?: boolean;
  /** Filled in by the first measurement. */
  textWidth?: number;
}

export interface Fitted<T> {
  text: T;
  /** Something was cut off. */
  truncated: boolean;
  /** Pixels of the widest line; all there are when the text was cut. */
  maxLineLen: number;
  /** No word had to be split. */
  canWordWrap: boolean;
}

const ELLIPSIS = "...";

/** How much of the beginning fits into the room, less than the whole text. */
function prefixLength(text: string, width: number, room: number, widthOf: Ruler): number {
  const most = text.length - 1;
  const fits = (length: number) => widthOf(text.slice(0, length)) <= room;
  let length = Math.max(0, Math.min(most, Math.floor((text.length * room) / width) || 0));
  while (length > 0 && !fits(length)) length--;
  while (length < most && fits(length + 1)) length++;
  return wholeLength(text, length);
}

/** The length of the shortest end that is at least that wide; of the whole text when that is still too narrow. */
function suffixLength(text: string, width: number, widthOf: Ruler): number {
  let length = 1;
  while (length < text.length && widthOf(text.slice(-length)) < width) length++;
  return text.length - wholeLength(text, text.length - length);
}

export const splitWordIfTooLong = (words: readonly string[], max: number, font: Font): string[] =>
  splitWords(words, max, newRuler(font));

/** Ends the text after its last line with as much of the next word as there is room for. */
function endWords(words: string[], end: number, last: number, max: number, widthOf: Ruler): string {
  const text = words.slice(0, end).join(" ");
  const room = max - last - widthOf(ELLIPSIS);
  if (room >= 0) {
    const roomBehindGap = room - widthOf(" ");
    if (roomBehindGap < 0) return text + ELLIPSIS;
    const next = words[end] ?? "";
    return `${text} ${next.slice(0, prefixLength(next, widthOf(next), roomBehindGap, widthOf))}${ELLIPSIS}`;
  }
  const shown = text.endsWith(" ") ? text.slice(0, -1) : text;
  // A word of three letters makes room for the three dots.
  if (shown.length - (shown.lastIndexOf(" ") + 1) === 3) return `${shown.slice(0, -3)} ${ELLIPSIS}`;
  return shown.slice(0, -suffixLength(shown, widthOf(ELLIPSIS), widthOf)) + ELLIPSIS;
}

/**
 * Cuts a text to what a box of the width shows in that many lines, all lines when there is no count. The box wraps it at
 * its blanks. With `noSplit` words that are too wide stay whole.
 */
export function truncateTextToLineWithWordWrap(
  text: string,
  font: Font,
  max: number,
  lineCount: number | undefined,
  details: true,
  noSplit?: unknown,
): Fitted<string>;
export function truncateTextToLineWithWordWrap(
  text: string,
  font: Font,
  max: number,
  lineCount?: number,
  details?: false,
  noSplit?: unknown,
): string;
export function truncateTextToLineWithWordWrap(
  text: string,
  font: Font,
  max: number,
  lineCount?: number,
  details?: boolean,
  noSplit?: unknown,
): Fitted<string> | string {
  const widthOf = newRuler(font);
  const given = (text || "").split(" ");
  const words = noSplit ? given : splitWords(given, max, widthOf);
  const widths = words.map((word, n) => {
    const width = widthOf(word);
    if (noSplit || !(width > max)) return width;
    // Not even one character fits.
    words[n] = "";
    return max;
  });
  const { end, last, widest } = layOut(widths, widthOf(" "), max, lineCount);
  const truncated = end < words.length || last >= max;
  const fitted = truncated ? endWords(words, end, last, max, widthOf) : words.join(" ");
  if (!details) return fitted;
  const canWordWrap = words.length === given.length;
  return { text: fitted, truncated, maxLineLen: truncated ? max : widest, canWordWrap };
}

/** Tokens are measured as what they stand for. */
const rulerOf =
  ({ isSuper }: TextToken, widthOf: Ruler): Ruler =>
  (text) =>
    widthOf(superscript(isSuper, text));

function splitTokens(tokens: readonly TextToken[], max: number, widthOf: Ruler): TextToken[] {
  return tokens.flatMap((token) => {
    const { v, isSuper } = token;
    const width = (token.textWidth ??= widthOf(superscript(isSuper, v)));
    if (!(width > max)) return token;
    return split(v, width, max, rulerOf(token, widthOf)).map(([piece, textWidth]) => ({
      v: piece,
      isSuper,
      textWidth,
    }));
  });
}

/** The tokens that are wider than `max` in pieces, the others as they are. */
export const splitTokenIfTooLong = (tokens: readonly TextToken[], max: number, font: Font): TextToken[] =>
  splitTokens(tokens, max, newRuler(font));

function endTokens(tokens: TextToken[], end: number, last: number, max: number, widthOf: Ruler): TextToken[] {
  const width = widthOf(ELLIPSIS);
  const ellipsis: TextToken = { v: ELLIPSIS, isSuper: false, textWidth: width };
  const cut = (token: TextToken, length: number): TextToken[] => {
    const v = token.v.slice(0, length);
    return v ? [{ ...token, v, textWidth: rulerOf(token, widthOf)(v) }] : [];
  };
  const room = max - last - width;
  if (room >= 0) {
    const next = tokens[end];
    const length = next ? prefixLength(next.v, next.textWidth!, room, rulerOf(next, widthOf)) : 0;
    return [...tokens.slice(0, end), ...(next ? cut(next, length) : []), ellipsis];
  }
  // From the end on, tokens go until there is room.
  let missing = width;
  for (let n = end - 1; n >= 0; n--) {
    const token = tokens[n]!;
    const ruler = rulerOf(token, widthOf);
    const length = suffixLength(token.v, missing, ruler);
    if (token.v && ruler(token.v.slice(-length)) >= missing) {
      return [...tokens.slice(0, n), ...cut(token, token.v.length - length), ellipsis];
    }
    missing -= token.textWidth!;
  }
  return [ellipsis];
}

/**
 * As `truncateTextToLineWithWordWrap`, for tokens, which follow each other without gaps. With `checkWrapOnly` the answer
 * for tokens that would have to be split says just that.
 */
export function truncateTextToLineWithWordWrapForTokens(
  tokens: readonly TextToken[],
  font: Font,
  max: number,
  lineCount: number | undefined,
  details: true,
  checkWrapOnly?: false,
): Fitted<TextToken[]>;
export function truncateTextToLineWithWordWrapForTokens(
  tokens: readonly TextToken[],
  font: Font,
  max: number,
  lineCount: number | undefined,
  details: true,
  checkWrapOnly: boolean,
): Fitted<TextToken[]> | { canWordWrap: false };
export function truncateTextToLineWithWordWrapForTokens(
  tokens: readonly TextToken[],
  font: Font,
  max: number,
  lineCount?: number,
  details?: false,
): TextToken[];
export function truncateTextToLineWithWordWrapForTokens(
  tokens: readonly TextToken[],
  font: Font,
  max: number,
  lineCount?: number,
  details?: boolean,
  checkWrapOnly?: boolean,
): Fitted<TextToken[]> | { canWordWrap: false } | TextToken[] {
  const widthOf = newRuler(font);
  const pieces = splitTokens(tokens, max, widthOf);
  const canWordWrap = pieces.length === tokens.length;
  if (checkWrapOnly && !canWordWrap) return { canWordWrap };
  // Not even one character of those fits.
  const kept = pieces.map((token) => (token.textWidth! > max ? { ...token, v: "", textWidth: max } : token));
  const widths = kept.map(({ textWidth }) => textWidth!);
  const { end, last, widest } = layOut(widths, 0, max, lineCount);
  const truncated = end < kept.length || last >= max;
  const fitted = truncated ? endTokens(kept, end, last, max, widthOf) : kept;
  return details ? { text: fitted, truncated, maxLineLen: truncated ? max : widest, canWordWrap } : fitted;
}
