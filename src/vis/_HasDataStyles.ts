import { type Class, defineMixin } from "../core/classes";
import { withLetters } from "../host/cellStyles";
import type { Widget } from "../widgets/Widget";

/** A picture of what shows, with the styles that it needs, for what lies behind a dialog. */
export function copyOf(styles?: HTMLElement, shown?: HTMLElement): HTMLElement {
  const node = document.createElement("div");
  for (const one of [styles, shown]) if (one) node.append(one.cloneNode(true));
  return node;
}

/**
 * Gives the styles that come with a report's data a sheet of their own, which lives as long as the rendering: every report
 * names its styles alike. A document has the sheets of its layouts.
 */
export const _HasDataStyles = defineMixin(
  "zorvquib._HasDataStyles",
  <S extends Class<Widget & { model?: any }>>(Super: S) =>
    class extends Super {
      xtabStyleSheet?: HTMLStyleElement;

      override preBuildRendering(): boolean | void {
        this.removeStyles();
        const { model } = this;
        this.updateXtabStyles((model?.data ?? model)?.cssString);
        return super.preBuildRendering();
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        this.removeStyles();
      }

      /** Adds rules until the next rendering. */
      updateXtabStyles(rules?: string): void {
        // Every block of rows brings the same ones: the browser would style all cells anew.
        if (!rules || this.xtabStyleSheet?.textContent?.endsWith(rules)) return;
        this.xtabStyleSheet ??= document.head.appendChild(document.createElement("style"));
        this.xtabStyleSheet.append(withLetters(rules));
      }

      getMaskNode(): HTMLElement {
        return copyOf(this.xtabStyleSheet, this.domNode);
      }

      private removeStyles(): void {
        this.xtabStyleSheet?.remove();
        this.xtabStyleSheet = undefined;
      }
    },
);
