import { type Class, defineMixin } from "../core/classes";
import { withLetters } from "../host/cellStyles";
import type { Widget } from "../widgets/Widget";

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

      private removeStyles(): void {
        this.xtabStyleSheet?.remove();
        this.xtabStyleSheet = undefined;
      }
    },
);
