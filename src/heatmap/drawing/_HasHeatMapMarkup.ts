import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { localeText } from "../../core/locale/descriptors";
import type { AndroidVis } from "../../vis/AndroidVis";
import type { Rect } from "../layout/rectangles";
import { type LayoutProperties, layoutProperties } from "./dimensions";
import { markupSlots, markupString, STYLE_RULES } from "./markup";

/** The heat map's elements, the veil over them while it works, and the message when it can't. */
export const _HasHeatMapMarkup = defineMixin(
  "zorvquib._HasHeatMapMarkup",
  <S extends Class<AndroidVis>>(Super: S) =>
    class extends Super {
      override cssClass = "VisHeatMap";
      override markupString = markupString;
      override markupSlots = markupSlots;
      /** Why the map can't be shown; empty otherwise. */
      error = "";
      LayoutProperties!: LayoutProperties;
      heatMapSize!: Rect;
      legendSize!: Rect;
      /** Pixels of the frames around the selected rectangle and around that of the info box. */
      highlightBoxWidth = Math.round(3 * plainPixel());
      waitIconString = localeText("LOADING", 8445, "Loading");
      /** What the widget has added to the page's head. */
      declare insertedStyles: HTMLStyleElement[];

      // Slots of the markup
      canvasOuterContainer!: HTMLElement;
      canvasContainer!: HTMLElement;
      scrollNode!: HTMLElement;
      canvas!: HTMLElement;
      selectionHighlightBox!: HTMLElement;
      legend!: HTMLElement;
      sizeLegend!: HTMLElement;
      sizeLegendTitle!: HTMLElement;
      sizeLegendLabel!: HTMLElement;
      colorLegend!: HTMLElement;
      colorLegendTitle!: HTMLElement;
      colorLegendLabel!: HTMLTableElement;
      colorLegendBand!: HTMLCanvasElement;
      legendTooltip!: HTMLElement;
      editorButton!: HTMLElement;
      waitIcon!: HTMLElement;
      infoBoxPuppet!: HTMLElement;
      /** Takes on a style class so that its colour can be read. */
      cssDiv!: HTMLElement;

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        super.destroy(keepDom);
        for (const element of this.insertedStyles ?? []) element.remove();
      }

      addCSSToHead(): void {
        if (!this.insertedStyles) this.addAdjustedClassToDocument(STYLE_RULES);
      }

      /** Each rule gets an element of its own. */
      addAdjustedClassToDocument(rules: string): void {
        this.insertedStyles ??= [];
        for (const [rule] of rules.matchAll(/\.[^}]*\}/g)) {
          const element = document.createElement("style");
          element.textContent = rule;
          this.insertedStyles.push(element);
        }
        document.head.append(...this.insertedStyles);
      }

      adjustLocalDPI(): void {
        this.LayoutProperties = layoutProperties(document.body.clientHeight);
      }

      override buildDom(): HTMLElement | undefined {
        return this.error ? this.buildErrorBox() : super.buildDom();
      }

      /** The box takes the place of the map, or only its text that of an earlier one. */
      override renderErrorMessage(message: unknown): void {
        const isShown = !!this.error;
        this.error = message instanceof Error ? message.message : String(message);
        if (isShown) this.domNode!.firstElementChild!.textContent = this.error;
        else {
          const node = this.domNode!;
          this.domNode = this.buildErrorBox();
          node.replaceWith(this.domNode);
        }
      }

      buildErrorBox(): HTMLElement {
        const box = document.createElement("div");
        Object.assign(box, { id: this.id, zorvquibId: this.id, className: "heatmap-error quib-theme-light" });
        Object.assign(box.style, {
          left: `${this.left || 0}px`,
          top: `${this.top || 0}px`,
          // Less the border.
          width: `${this.width - 2}px`,
          height: `${this.height - 2}px`,
          zIndex: this.zIndex ?? "",
        });
        const text = document.createElement("div");
        text.className = "zorvquib-message";
        text.textContent = this.error;
        box.append(text);
        return box;
      }

      showWaitIcon(): void {
        Object.assign(this.waitIcon.style, { display: "flex", left: "0", top: "0" });
      }

      hideWaitIcon(): void {
        Object.assign(this.waitIcon.style, { left: "-100000px", top: "-100000px" });
      }
    },
);

export type HeatMapMarkup = Mixed<typeof _HasHeatMapMarkup>;
