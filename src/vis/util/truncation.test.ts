import { beforeEach, describe, expect, test, vi } from "vitest";
import {
  splitTokenIfTooLong,
  splitWordIfTooLong,
  type TextToken,
  truncateTextToLineWithWordWrap,
  truncateTextToLineWithWordWrapForTokens,
} from "./truncation";

const font = { fontFamily: "ten-a-letter", fontSize: "12px" };

/** An "i" is 2 pixels wide, a "W" 20, other letters and blanks 10. A power is measured with its marks: 110 more. */
beforeEach(() => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "measureText").mockImplementation(
    (text) => ({ width: [...text].reduce((sum, c) => sum + (c === "i" ? 2 : c === "W" ? 20 : 10), 0) }) as TextMetrics,
  );
});

describe("words", () => {
  const cases: [what: string, text: string, max: number, lines: number | undefined, shown: string][] = [
    ["fits", "ab cd", 100, 1, "ab cd"],
    ["keeps its blanks", " ab  cd ", 100, 1, " ab  cd "],
    ["is exactly as wide", "abcd efgh", 90, 1, "abcd e..."],
    ["shows the beginning of the next word", "aaaaa bbbb cccccc", 95, 2, "aaaaa bbbb c..."],
    ["has no room for a letter of it", "aaaaa bbbb cccccc", 80, 2, "aaaaa bbbb ..."],
    ["has no room for a blank", "aaaaa bbbb cccccc", 75, 2, "aaaaa bbbb..."],
    ["begins with wide letters", "aaaaaa WWiiiiiiiii", 127, 1, "aaaaaa W..."],
    ["begins with narrow letters", "aaaaaa iiiiWWW", 130, 1, "aaaaaa iiiiW..."],
    ["gives up a word of three letters", "aaaa bbb cccc", 80, 1, "aaaa  ..."],
    ["gives up as much as the dots need", "aaaa WWWW cccc", 130, 1, "aaaa WW..."],
    ["takes all lines without a count", "aaaa bbbb cccc dddd", 45, 0, "aaaa bbbb cccc dddd"],
    ["splits a long word", "abcdefghkl", 45, undefined, "abcd efgh kl"],
    ["cuts no character in two", "a😀😀😀😀😀😀", 66, 1, "a😀😀..."],
    ["has no room for anything", "abc", 5, 1, "..."],
    ["is empty", "", 100, 1, ""],
  ];
  test.each(cases)("a text that %s", (_what, text, max, lines, shown) => {
    expect(truncateTextToLineWithWordWrap(text, font, max, lines)).toBe(shown);
  });

  test("the details tell what happened", () => {
    const shorten = (text: string, max: number, lines?: number, noSplit?: boolean) =>
      truncateTextToLineWithWordWrap(text, font, max, lines, true, noSplit);
    expect(shorten("aaaa bb cccc", 75)).toEqual({
      text: "aaaa bb cccc",
      truncated: false,
      maxLineLen: 70,
      canWordWrap: true,
    });
    expect(shorten("aaaa bb cccc", 75, 1)).toMatchObject({ truncated: true, maxLineLen: 75, canWordWrap: true });
    expect(shorten("abcdefgh", 45)).toMatchObject({ truncated: false, maxLineLen: 40, canWordWrap: false });
    expect(shorten("a abcdefgh", 45, undefined, true)).toMatchObject({ text: "a abcde...", canWordWrap: true });
  });

  test("only what is too long is split", () => {
    expect(splitWordIfTooLong(["abc", "WWWabcdefg", ""], 50, font)).toEqual(["abc", "WW", "Wabc", "defg", ""]);
  });
});

describe("tokens", () => {
  const texts = (tokens: TextToken[]) => tokens.map(({ v }) => v);
  const shorten = (values: string[], max: number, lines: number) =>
    texts(
      truncateTextToLineWithWordWrapForTokens(
        values.map((v) => ({ v })),
        font,
        max,
        lines,
      ),
    );

  test("they follow each other without blanks, and the dots take their place", () => {
    expect(shorten(["aaaa", "bb"], 70, 1)).toEqual(["aaaa", "bb"]);
    expect(shorten(["aaaa", "bb", "cccc"], 95, 1)).toEqual(["aaaa", "bb", "..."]);
    expect(shorten(["aaaa", "bb", "cccccc"], 115, 1)).toEqual(["aaaa", "bb", "cc", "..."]);
    expect(shorten(["aaaa", "bb", "c"], 70, 1)).toEqual(["aaaa", "..."]);
    expect(shorten(["aaaa", "b", "c"], 60, 1)).toEqual(["aaa", "..."]);
    expect(shorten(["aaaa", "bbbb"], 75, 1)).toEqual(["aaaa", "..."]);
    expect(shorten(["a", "b"], 20, 1)).toEqual(["..."]);
  });

  test("the tokens given keep their texts, and their widths once measured", () => {
    const tokens: TextToken[] = [{ v: "aaaa" }, { v: "2", isSuper: true }, { v: "b", textWidth: 7 }];
    const shown = truncateTextToLineWithWordWrapForTokens(tokens, font, 167, 1);
    expect(tokens.map(({ v, textWidth }) => [v, textWidth])).toEqual([
      ["aaaa", 40],
      ["2", 120],
      ["b", 7],
    ]);
    expect(shown.at(-1)).toMatchObject({ v: "...", textWidth: 30 });
  });

  test("long ones are split, which can be asked beforehand", () => {
    const tokens = [{ v: "ab" }, { v: "abcdefgh", isSuper: false }];
    expect(splitTokenIfTooLong(tokens, 45, font)).toEqual([
      { v: "ab", textWidth: 20 },
      { v: "abcd", isSuper: false, textWidth: 40 },
      { v: "efgh", isSuper: false, textWidth: 40 },
    ]);
    expect(truncateTextToLineWithWordWrapForTokens(tokens, font, 45, 1, true, true)).toEqual({ canWordWrap: false });
    expect(truncateTextToLineWithWordWrapForTokens(tokens, font, 200, 1, true, true)).toMatchObject({
      text: tokens,
      truncated: false,
      maxLineLen: 100,
      canWordWrap: true,
    });
  });
});
