/** Breaks texts into lines: whoever shortens texts in a way of its own can build on it, with a ruler of its own. */
import { wholeLength } from "../../core/util/string";
import type { Ruler } from "./textSize";

/** Pieces of a text that is wider than `max`, each with its width. */
export function split(text: string, width: number, max: number, widthOf: Ruler): [piece: string, width: number][] {
  const pieces: [string, number][] = [];
  let rest = text;
  let restWidth = width;
  while (restWidth > max && rest) {
    let length = Math.max(1, Math.round((rest.length * max) / restWidth));
    let piece: string;
    let pieceWidth: number;
    do {
      piece = rest.slice(0, wholeLength(rest, length) || 2);
      pieceWidth = widthOf(piece);
    } while (pieceWidth > max && --length);
    pieces.push([piece, pieceWidth]);
    rest = rest.slice(piece.length);
    restWidth = widthOf(rest);
  }
  if (rest || !pieces.length) pieces.push([rest, restWidth]);
  return pieces;
}

/**
 * Fills lines with pieces of the given widths, as many as fit; between two pieces of a line lies the gap. Answers the
 * position behind the last piece shown and the widths of the last and of the widest line. `lineCount` limits the lines
 * when it is a positive whole number.
 */
export function layOut(widths: readonly number[], gap: number, max: number, lineCount?: number) {
  const count = widths.length;
  const edges = [0];
  let sum = 0;
  for (const width of widths) {
    sum += width;
    edges.push(sum);
    sum += gap;
  }
  const lineWidth = (from: number, to: number) => edges[to]! - edges[from]! - (from && from !== to ? gap : 0);
  let [start, end, lines, widest] = [0, 0, 0, 0];
  for (; end <= count; end++) {
    const width = lineWidth(start, end);
    if (width > max || (end < count && lineWidth(start, end + 1) <= max)) continue;
    widest = Math.max(widest, width);
    if (++lines === lineCount || end === count) break;
    start = end;
  }
  end = Math.min(end, count);
  return { end, last: lineWidth(start, end), widest };
}

/** The words that are wider than `max` in pieces, the others whole. */
export function splitWords(words: readonly string[], max: number, widthOf: Ruler): string[] {
  const pieces: string[] = [];
  for (const word of words) {
    const width = widthOf(word);
    if (width > max) for (const [piece] of split(word, width, max, widthOf)) pieces.push(piece);
    else pieces.push(word);
  }
  return pieces;
}
