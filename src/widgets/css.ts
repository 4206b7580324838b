/** Style classes and style values of elements and widgets. */
import { publish } from "../core/root";
import { dom } from "./dom";

type Names = string | readonly string[] | null | undefined;
type Styled = { cssClass?: string };

/** One name, several in one text, or a list. */
const namesIn = (names: Names): string[] =>
  (typeof names === "string" ? names : (names ?? []).join(" ")).match(/\S+/g) ?? [];

/** The widths of the four sides in whole pixels, and what two sides take together. */
export interface SideWidths {
  t: number;
  r: number;
  b: number;
  l: number;
  /** Top and bottom. */
  h: number;
  /** Left and right. */
  w: number;
}

function readSides(widths: string | null | undefined, dpi: number): SideWidths {
  const pixels = namesIn(widths).map((size) => Math.round((dpi * (Number.parseFloat(size) || 0)) / 72));
  const [t = 0, r = t, b = t, l = r] = pixels;
  return { t, r, b, l, h: t + b, w: l + r };
}

/** The element's own events of that type: those of its children come up to it too. */
function listen(node: Element, type: string, callback: (event: any) => unknown, once: boolean): void {
  const listener = (event: Event) => {
    if (event.target !== node) return;
    if (once) node.removeEventListener(type, listener);
    callback.call(node, event);
  };
  node.addEventListener(type, listener);
}

export const css = publish("zorvquib.css", {
  DISPLAY_TABLE: dom.isNSIE ? "block" : "table",
  DISPLAY_CELL: dom.isNSIE ? "block" : "table-cell",
  /** The style member that sets a minimum height. */
  MINHEIGHT: dom.isIE6 ? "height" : "minHeight",

  addClass<N extends Element | null | undefined>(node: N, names: Names): N {
    const held = node?.classList;
    // Even an unchanged class text, when written, makes the engine work out the styles again.
    if (held) for (const name of namesIn(names)) if (!held.contains(name)) held.add(name);
    return node;
  },

  removeClass(node: Element | null | undefined, names: Names): void {
    const held = node?.classList;
    if (held) for (const name of namesIn(names)) if (held.contains(name)) held.remove(name);
  },

  toggleClass(node: Element | null | undefined, name: Names, on?: unknown): void {
    if (on) css.addClass(node, name);
    else css.removeClass(node, name);
  },

  /** The element carries the class for that many milliseconds. */
  flashClass(node: Element, name: string, ms: number): void {
    css.addClass(node, name);
    setTimeout(css.removeClass, ms, node, name);
  },

  /** For a widget that is still to be rendered: its element and its listeners are not told. */
  addWidgetCssClass(widget: Styled, names: Names): void {
    const held = namesIn(widget.cssClass);
    for (const name of namesIn(names)) if (!held.includes(name)) held.push(name);
    widget.cssClass = held.join(" ");
  },

  removeWidgetCssClass(widget: Styled, names: Names): void {
    const held = namesIn(widget.cssClass);
    for (const name of namesIn(names)) {
      const at = held.indexOf(name);
      if (at >= 0) held.splice(at, 1);
    }
    widget.cssClass = held.join(" ");
  },

  applyShadow(node: HTMLElement, offsetX: number, offsetY: number, blur: number, color: string): void {
    node.style.boxShadow = `${offsetX}px ${offsetY}px ${blur}px ${color}`;
  },

  removeShadow(node: HTMLElement): void {
    node.style.boxShadow = "";
  },

  /** From 0, invisible, to 100. */
  setOpacity(node: HTMLElement, percent: number): void {
    node.style.opacity = `${percent / 100}`;
  },

  /** The style property and value of a gradient: from top to bottom for type 0, else from left to right. */
  buildGradient(type: number, startColor: string, endColor: string): { n: string; v: string } | null {
    if (!dom.supports(dom.cssFeatures.GRADIENTS)) return null;
    if (dom.isFF) {
      const from = type === 0 ? "top" : "left";
      return { n: "background-image", v: `-moz-linear-gradient(${from},${startColor},${endColor})` };
    }
    const way = type === 0 ? "left top, left bottom" : "left top, right top";
    return { n: "background", v: `-webkit-gradient(linear,${way},from(${startColor}),to(${endColor}))` };
  },

  /** Style text; with `topOnly` the lower corners are square. */
  buildRoundCorners(radius: number, topOnly?: unknown): string {
    if (!dom.supports(dom.cssFeatures.ROUND_CORNERS)) return "";
    if (dom.isFF) return `border-radius:${radius}px${topOnly ? ` ${radius}px 0 0` : ""};`;
    if (!topOnly) return `-webkit-border-radius:${radius}px;`;
    return ["left", "right"]
      .map((side) => `-webkit-border-top-${side}-radius:${radius}px;-webkit-border-bottom-${side}-radius:0`)
      .join(";");
  },

  /** Reads one to four sizes in points, as style shorthands order them. */
  getBorderWidthsOrPaddings: readSides,
  getBorderWidths: readSides,
  getPaddings: readSides,

  /** For the end of a fade: an invisible element is put aside, where it catches no touches, ready to be shown again. */
  parkAfterFade(event?: any): boolean {
    const node: HTMLElement = dom.eventTarget(window, event);
    if (css.getStyleValue(node, "opacity") !== "0") return false;
    node.style.left = "-10000px";
    setTimeout(css.setOpacity, 0, node, 99);
    return true;
  },

  /** The computed value of a style property, named in camel case. */
  getStyleValue(node: Element, property: string): string | null {
    return (css.getComputedStyle(node) as any)[property === "float" ? "cssFloat" : property] || null;
  },

  /** Sets a style property, or each of a list to the value at the same place of the other. */
  setStyleValue(node: HTMLElement, names: string | readonly string[], values: any): void {
    const style = node.style as any;
    if (typeof names === "string") style[names] = values;
    else for (const [index, name] of names.entries()) style[name] = values[index];
  },

  /** Bound: called as a member of anything but the window, the engine's own method fails. */
  getComputedStyle: window.getComputedStyle.bind(window),

  getCssTextFromObj(styles: Record<string, unknown>): string {
    let text = "";
    for (const name in styles) text += `${name}:${styles[name]};`;
    return text;
  },

  /** Calls back once, when the element's next transition ends. */
  onTransitionEnd: (node: Element, callback: (event: any) => unknown): void =>
    listen(node, "transitionend", callback, true),

  /** Calls back whenever an animation of the element ends. */
  onAnimationEnd: (node: Element, callback: (event: any) => unknown): void =>
    listen(node, "animationend", callback, false),

  convertCssToCamelCase: (text: string): string =>
    text.replace(/-([a-z])/gi, (_, letter: string) => letter.toUpperCase()),

  /** Lists the page's style sheets and their sizes; with a filter, those whose address contains it. */
  printCSSInfo(filter?: string): void {
    for (const sheet of document.styleSheets) {
      if (filter && !sheet.href?.includes(filter)) continue;
      let [rules, selectors] = [0, 0];
      try {
        rules = sheet.cssRules.length;
        for (const rule of sheet.cssRules) selectors += (rule as CSSStyleRule).selectorText?.split(",").length ?? 0;
      } catch {
        // The engine shows no rules of a sheet from elsewhere.
      }
      console.log(`Stylesheet: ${sheet.href ?? "Inline CSS Block"}`);
      console.log(`Total rules: ${rules}`);
      console.log(`Total selectors: ${selectors}`);
    }
  },
});
