/** The style sheet with the grid styles of every layout that a document has shown. */

import { withLetters } from "../host/cellStyles";
import type { XtabStyles } from "../models/document";

/** Style name → text. */
type Styles = Map<string, string>;

export class GridStyleSheet {
  element?: HTMLStyleElement;
  private readonly layouts = new Map<string, Styles>();

  has(layoutKey: string): boolean {
    return this.layouts.has(layoutKey);
  }

  /** The layout begins anew. */
  forget(layoutKey: string): void {
    this.layouts.delete(layoutKey);
  }

  /** Takes styles over. One whose name is there takes its place, or goes behind it. */
  add(layoutKey: string, given: XtabStyles = {}): void {
    let styles = this.layouts.get(layoutKey);
    if (!styles) this.layouts.set(layoutKey, (styles = new Map()));
    const parts = typeof given === "string" ? { "": { css: given, app: false } } : given;
    for (const [name, { css = "", app }] of Object.entries(parts)) {
      const isBehind = app === true || app === "true" || Number(app) === 1;
      const readable = withLetters(css);
      styles.set(name, isBehind ? (styles.get(name) ?? "") + readable : readable);
    }
  }

  /** Behind all other style sheets, which it overrides. */
  show(): void {
    this.element ??= document.createElement("style");
    const text = [...this.layouts.values()].map((styles) => [...styles.values()].join("")).join("\n");
    if (text.trim() && this.element.textContent !== text) this.element.textContent = text;
    if (document.head.lastChild !== this.element) document.head.append(this.element);
  }

  remove(): void {
    this.element?.remove();
  }
}
