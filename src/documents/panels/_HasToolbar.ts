/** Gives a unit a row of buttons that each go through several states, in the unit's own frame or above the unit. */
import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import type { Widget } from "../../widgets/Widget";

/** A button's key → what it is. */
export type ToolbarConfig = Record<string, ToolbarEntry>;
interface ToolbarEntry {
  /** The style classes that the button goes through, from state to state. */
  css: readonly string[];
  /** The unit's method that does the work. True brings the next state. */
  callback: string;
}

const BUTTON = "zorvquib-Button zorvquib-InteractiveButton zorvquib-oivmSprite";
/** Pixels that a floating bar needs above its unit. */
const BAR_HEIGHT = 27 * plainPixel();

const newElement = (name: string, cssClass = "", ...children: Node[]): HTMLElement => {
  const element = document.createElement(name);
  element.className = cssClass;
  element.append(...children);
  return element;
};

export const _HasToolbar = defineMixin(
  "zorvquib._HasToolbar",
  <S extends Class<Widget & { defn?: any; containerNode?: HTMLElement }>>(Super: S) =>
    class extends Super {
      /** The same entries as `getToolbarCfg` answers. */
      toolbarCfg?: ToolbarConfig;

      /** Nothing for no toolbar. */
      getToolbarCfg(): ToolbarConfig | undefined {
        return undefined;
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const config = this.getToolbarCfg();
        // A unit with a title has its buttons there.
        if (!config || this.defn?.ttl !== undefined) return result;
        const node = this.domNode!;
        const bar = this.buildToolbar(config, "floating");
        const host = this.containerNode ?? node;
        host.prepend(bar);
        css.addClass(host, "hasToolBar");
        const room = dom.position(node).y - dom.position(node.parentElement).y;
        if (room < BAR_HEIGHT) bar.style.top = `${-Math.max(room, 0)}px`;
        return result;
      }

      renderToolbar(node: HTMLElement): void {
        const config = this.getToolbarCfg();
        if (config) node.prepend(this.buildToolbar(config, "fixed"));
      }

      onClick(event: any): void {
        const text = (event.getTarget?.() ?? event.target) as HTMLElement;
        const entry = this.toolbarCfg?.[text.getAttribute("ix") ?? ""];
        if (!entry || (this as any)[entry.callback]?.(event) !== true) return;
        const state = (Number(text.getAttribute("cix")) + 1) % entry.css.length;
        text.setAttribute("cix", `${state}`);
        text.parentElement!.className = `${BUTTON} ${entry.css[state]}`;
      }

      private buildToolbar(config: ToolbarConfig, kind: "floating" | "fixed"): HTMLElement {
        const base = `zorvquib-${kind}-toolbar`;
        const buttons = Object.entries(config).map(([key, entry]) => {
          const text = newElement("div", "zorvquib-Button-text");
          text.setAttribute("ix", key);
          text.setAttribute("cix", "0");
          const button = newElement("div", `${BUTTON} ${entry.css[0]}`, text);
          button.addEventListener("click", (event) => this.onClick(event));
          return button;
        });
        const row = newElement("tr", "", newElement("td", `${base}-cell`, ...buttons));
        return newElement("div", `${base}-lightbox`, newElement("table", base, newElement("tbody", "", row)));
      }
    },
);
