/** Measures texts without laying out the page for each: the page is asked for every font once only. */
import { getComputedFontStyle } from "../charts/textFitting";
import { css } from "../widgets/css";

export interface Font {
  cssClass?: string;
  family?: string;
  size?: number | string;
  /** Of the size; points by default. */
  unit?: string;
  bold?: boolean;
}

interface Measured {
  font: string;
  paddings: number;
}

const sidePaddings = ({ paddingLeft, paddingRight }: CSSStyleDeclaration): number =>
  (Number.parseFloat(paddingLeft) || 0) + (Number.parseFloat(paddingRight) || 0);

export class TextRuler {
  private readonly fonts = new Map<string, Measured>();
  private readonly context: CanvasRenderingContext2D;

  constructor(
    /** An element outside of sight. */
    private readonly span: HTMLElement,
    canvas: HTMLCanvasElement,
  ) {
    this.context = canvas.getContext("2d")!;
  }

  /** The width of the text, with the paddings that its style class has. */
  widthOf(text: string, given: Font, withoutPadding = false): number {
    if (!text) return 0;
    const { font, paddings } = this.find(given);
    return this.measure(text, font) + (withoutPadding ? 0 : paddings);
  }

  /** The width of the text in the element. */
  widthIn(text: string, element: Element, withPaddings = false): number {
    const style = css.getComputedStyle(element);
    return this.measure(text, getComputedFontStyle(style)) + (withPaddings ? Math.round(sidePaddings(style)) : 0);
  }

  /** The span in that font. */
  show({ cssClass = "", family = "", size = "", unit = "pt", bold }: Font): HTMLElement {
    const { span } = this;
    span.className = `quib-measuring-span ${cssClass}`;
    span.style.font = "";
    span.style.fontFamily = family;
    span.style.fontSize = size === "" ? "" : `${size}${unit}`;
    span.style.fontWeight = bold ? "bold" : "normal";
    return span;
  }

  private find(given: Font): Measured {
    const { cssClass, family, size, unit, bold } = given;
    const key = [cssClass, family, size, unit, bold].join("|");
    let found = this.fonts.get(key);
    if (!found) {
      const style = css.getComputedStyle(this.show(given));
      this.fonts.set(key, (found = { font: getComputedFontStyle(style), paddings: sidePaddings(style) }));
    }
    return found;
  }

  private measure(text: string, font: string): number {
    if (this.context.font !== font) this.context.font = font;
    return Math.ceil(this.context.measureText(text).width);
  }
}
