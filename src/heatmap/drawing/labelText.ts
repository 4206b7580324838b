/**
 * Texts of labels, measured once: how many lines one takes at a font size and width is then plain arithmetic, where the
 * page would have to be laid out for every label and every size tried.
 */
import { string } from "../../core/util/string";
import { newRuler, type Ruler } from "../../vis/util/textSize";

export interface LabelFont {
  family: string;
  /** In pixels. */
  size: number;
}

/** Where a line may end: behind blanks and hyphens, and between signs of East Asia. */
const ENDS = /(?<=[\s\u200B\u2010-\u2014-])(?=\S)|(?<=[\u2E80-\uD7AF\uF900-\uFAFF\uFF00-\uFF60])/;
/** Thai, Lao, Burmese and Khmer have no blanks between words: lines end where the browser knows that a word does. */
const WITHOUT_BLANKS = /[\p{Script=Thai}\p{Script=Lao}\p{Script=Myanmar}\p{Script=Khmer}]{2,}/gu;
let words: Intl.Segmenter | undefined;

/** The parts of a line that stay together. */
const piecesOf = (line: string): string[] => line.replace(WITHOUT_BLANKS, markWords).split(ENDS);

/** Puts a mark without width between the words, behind which a line may end. */
function markWords(text: string): string {
  words ??= new Intl.Segmenter(undefined, { granularity: "word" });
  return Array.from(words.segment(text), ({ segment }) => segment).join("\u200B");
}

interface Piece {
  text: string;
  /** Without and with the blanks behind it. */
  width: number;
  advance: number;
}

/** All widths are for a font size of 1 pixel. */
export class LabelText {
  /** By line of the text. */
  private readonly lines: Piece[][];
  private readonly widestLine: number;
  private readonly widestWord: number;

  constructor(lines: string[], widthOf: Ruler) {
    const blank = widthOf("a a") - widthOf("aa");
    this.widestLine = Math.max(...lines.map(widthOf));
    this.lines = lines.map((line) =>
      piecesOf(line).map((piece) => {
        const word = piece.trimEnd();
        const width = widthOf(word);
        return { text: piece, width, advance: width + (piece.length - word.length) * blank };
      }),
    );
    this.widestWord = Math.max(...this.lines.flat().map(({ width }) => width));
  }

  /** Of the text without wrapping, in whole pixels. */
  widthAt(size: number): number {
    return Math.ceil(this.widestLine * size) + 1;
  }

  /**
   * The number of lines in a box, of the whole text or of its first lines. A word that is wider than the box has a line of
   * its own. `shown` takes up the lines.
   */
  linesAt(size: number, width: number, first = this.lines.length, shown?: string[]): number {
    const most = width / size;
    let count = 0;
    for (const pieces of first < this.lines.length ? this.lines.slice(0, first) : this.lines) {
      let at = 0;
      count++;
      for (const piece of pieces) {
        if (at && at + piece.width > most) {
          count++;
          at = 0;
        }
        at += piece.advance;
        if (shown) shown[count - 1] = (shown[count - 1] ?? "") + piece.text;
      }
    }
    return count;
  }

  /** The markup of the first lines in a box, which go on in dots. */
  cutAt(size: number, width: number, count: number): string {
    const shown: string[] = [];
    this.linesAt(size, width, undefined, shown);
    const lines = shown.slice(0, count).map((line) => string.toMarkup(line.trimEnd()));
    return `${lines.join("<br>")}…`;
  }

  /** How many of the text's own lines such a number of lines in a box holds whole. */
  wholeLinesAt(size: number, width: number, most: number): number {
    let whole = this.lines.length;
    while (whole && this.linesAt(size, width, whole) > most) whole--;
    return whole;
  }

  /** Whether the box holds the text without cutting a word, and with some air around it. */
  fits(size: number, width: number, height: number): boolean {
    const air = size / 4;
    return size * this.linesAt(size, width - air) + air <= height && !this.cutsWords(size, width - air);
  }

  cutsWords(size: number, width: number): boolean {
    return this.widestWord * size > width;
  }
}

const BOLD = /<b>(?!.*<\/b>)/s;
const PLAIN = /<span>(?!.*<\/span>)/s;

/** The first lines of a label's markup. */
export function firstLines(markup: string, count: number): string {
  const kept = markup
    .split(/(?=<br>)/)
    .slice(0, count)
    .join("");
  return kept + (BOLD.test(kept) ? "</b>" : PLAIN.test(kept) ? "</span>" : "");
}

/** The lines that a label's markup shows. */
const linesOf = (markup: string): string[] =>
  markup
    .split(/<br\/?>/)
    .filter(Boolean)
    .map((line) => string.decodeHtmlString(line.replace(/<[^>]*>/g, "")));

/** Measures the markup of labels, which are in bold. What comes again is not measured again. */
export function newTextMeasurer({ family, size }: LabelFont): (markup: string) => LabelText {
  const ruler = newRuler({ fontFamily: family, fontSize: `${size}px`, fontWeight: "bold" });
  const known = new Map<string, LabelText>();
  return (markup) => {
    let text = known.get(markup);
    if (!text) known.set(markup, (text = new LabelText(linesOf(markup), (line) => ruler(line) / size)));
    return text;
  };
}
