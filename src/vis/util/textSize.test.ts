import { expect, test, vi } from "vitest";
import {
  getCache,
  getComputedFontStyle,
  measureSuperTextWidth,
  measureTextHeight,
  measureTextSize,
  measureTextWidth,
  measureTextWidthWithCanvas,
  measureTextWidthWithSpan,
  psPt2CssPt,
} from "./textSize";

const font = { fontFamily: "Arial", fontSize: "20px" };

test("canvas and page agree on the width of a text", () => {
  const text = "Rotterdam 17 <b>&amp; more</b>";
  const width = measureTextWidthWithCanvas(text, font);
  expect(width).toBeGreaterThan(150);
  expect(Math.abs(measureTextWidthWithSpan(text, font, 0, "auto", true) - width)).toBeLessThanOrEqual(1);
  expect(measureTextWidthWithCanvas(text, font, 5)).toBe(width + 5);
  expect(measureTextWidthWithCanvas(text, { ...font, fontWeight: "bold" })).toBeGreaterThan(width);
  expect(measureTextWidth("", font, 5)).toBe(0);
  for (const measure of [measureTextWidthWithCanvas, measureTextWidthWithSpan]) {
    expect(measure(" ", font)).toBe(measure("\u00A0", font));
    expect(measure(" ", font)).toBeGreaterThan(0);
  }
});

test("a bare size counts as points on the canvas and as pixels in the page", () => {
  const text = "the same text";
  const sized = (fontSize: string | number) => ({ ...font, fontSize });
  expect(measureTextWidthWithCanvas(text, sized(12))).toBe(measureTextWidthWithCanvas(text, sized("16px")));
  expect(measureTextWidthWithSpan(text, sized(12))).toBe(measureTextWidthWithSpan(text, sized("12px")));
});

test("the page shows a marked text as a power", () => {
  expect(measureTextWidthWithSpan("<sup>2</sup>", font)).toBeLessThan(measureTextWidthWithSpan("2", font) + 1);
  // The canvas knows no markup.
  expect(measureSuperTextWidth(true, "2", font)).toBe(measureTextWidth("<sup>2</sup>", font));
});

test("heights follow the width of the box, in whatever order they are measured", () => {
  const text = "some words that need more than one line";
  const oneLine = measureTextHeight(text, font, 0, "auto", "normal", true, true);
  expect(measureTextHeight(text, font, 0, 100)).toBeGreaterThan(2 * oneLine);
  expect(measureTextHeight("unbreakableunbreakable", font, 0, 100, "break-all")).toBeGreaterThan(oneLine);
  expect(measureTextWidthWithSpan("unbreakableunbreakable", font)).toBeGreaterThan(100);
  expect(measureTextHeight(text, font, 3, 100)).toBe(measureTextHeight(text, font, 0, "100px") + 3);
  expect(measureTextSize("word", font)).toEqual({ width: measureTextWidth("word", font), height: oneLine });
  const known = JSON.parse(getCache()).Arial["20px"].normal.normal;
  expect(known["100px"][text]).toBe(measureTextHeight(text, font, 0, 100));
});

test("a text is measured once, one without width each time, and the cache does not grow without end", () => {
  const measured = vi.spyOn(CanvasRenderingContext2D.prototype, "measureText");
  const widthOf = (text: string, skipCacheRead?: boolean) => measureTextWidthWithCanvas(text, font, 0, skipCacheRead);
  const countFor = (work: () => void) => {
    measured.mockClear();
    work();
    return measured.mock.calls.length;
  };
  expect(countFor(() => [widthOf("once"), widthOf("once")])).toBe(1);
  expect(countFor(() => widthOf("once", true))).toBe(1);
  expect(countFor(() => [widthOf("\u200B"), widthOf("\u200B")])).toBe(2);
  for (let n = 0; n <= 10_000; n++) widthOf(`${n}`);
  expect(countFor(() => widthOf("once"))).toBe(1);
  measured.mockRestore();
});

test("a word that was measured tells how wide its parts are, unless the font joins its letters", () => {
  const measured = vi.spyOn(CanvasRenderingContext2D.prototype, "measureText");
  const sized = { fontFamily: "Georgia", fontSize: "13.3px" };
  const partsOf = (word: string) =>
    [...word].flatMap((_, at) => [word.slice(0, at), word.slice(at), word.slice(at, at + 5)]).filter(Boolean);
  const check = (word: string) => {
    measureTextWidthWithCanvas(word, sized);
    const widths = partsOf(word).map((part) => measureTextWidthWithCanvas(part, sized));
    const count = measured.mock.calls.length;
    expect(widths).toEqual(partsOf(word).map((part) => measureTextWidthWithCanvas(part, sized, 0, true)));
    measured.mockClear();
    return count;
  };
  check("AVATAR-Tokyo/Wörth.17");
  // New words of known letters.
  expect(["Tokyo/Wörth.1717-AVATAR", "1717-AVATAR-AVATAR"].map(check)).toEqual([4, 1]);

  measured.mockImplementation((text) => ({ width: text.length * 10 - (text.includes("ffi") ? 5 : 0) }) as TextMetrics);
  sized.fontFamily = "joins-letters";
  check("head-office-17");
  measured.mockRestore();
});

test("the font of an element comes with what its paddings take", () => {
  const node = document.body.appendChild(document.createElement("div"));
  node.style.cssText = "font:italic bold 13px Arial;padding:1px 2.6px 1px 3px";
  expect(getComputedFontStyle(node)).toEqual({
    fontFamily: "Arial",
    fontSize: "13px",
    fontStyle: "italic",
    fontWeight: "700",
    fontVariant: "normal",
    bonus: 5,
  });
  node.remove();
  expect([psPt2CssPt("16px"), psPt2CssPt(15, Math.round)]).toEqual(["12pt", "11pt"]);
});
