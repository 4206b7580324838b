/** The fonts of style classes, for measuring texts before they are in the page. Each is asked for once in a rendering. */
import { type ComputedFont, getComputedFontStyle } from "../vis/util/textSize";

export class Fonts {
  private readonly known = new Map<string, ComputedFont>();

  constructor(
    /** An element outside of sight, inside the widget. */
    private readonly span: HTMLElement,
  ) {}

  /** The span with the class. */
  show(cssClass: string, isBold = false): HTMLElement {
    this.span.className = `quib-measuring-span ${cssClass}`;
    this.span.style.fontWeight = isBold ? "bold" : "";
    return this.span;
  }

  of(cssClass: string, isBold = false): ComputedFont {
    const key = `${isBold}${cssClass}`;
    let font = this.known.get(key);
    if (!font) this.known.set(key, (font = getComputedFontStyle(this.show(cssClass, isBold))));
    return font;
  }
}
