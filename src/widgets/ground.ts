/** What things in the page stand on: how it is seen behind them, and which theme can be read there. */
import { all } from "../core/registry";
import { color, type Triple } from "../core/util/color";
import { _HasUITheme } from "./mixins/_HasUITheme";

const { LIGHT_THEME, DARK_THEME } = _HasUITheme.EnumThemeNames;
const COLORS = /rgba?\s*\([^)]*\)?|#([\da-f]{3}){1,2}\b/gi;

/** What the page says of most elements. */
const CLEAR = "rgba(0, 0, 0, 0)";

/** Begins a gradient that comes with the formats of a unit. */
const FORMATTED = "-webkit-gradient";

/** Red, green and blue, and how much they cover of what lies behind, from 0 to 1. */
type Layer = [...Triple, cover: number];

function readLayer(text: string): Layer {
  if (text.startsWith("#")) return [...color.hex2rgb(text), 1];
  const [r, g, b, cover = 1] = text
    .slice(text.indexOf("(") + 1)
    .split(",")
    .map(Number.parseFloat);
  return [r!, g!, b!, cover];
}

/** A colour as "#rgb", "#rrggbb", "rgb(…)" or "rgba(…)", or the middle of a gradient; any other text is none. */
export function readColor(text = ""): Layer | undefined {
  const layers = (text.match(COLORS) ?? []).map(readLayer);
  const mean = (part: number) => layers.reduce((sum, layer) => sum + layer[part]!, 0) / layers.length;
  return layers.length ? [mean(0), mean(1), mean(2), mean(3)] : undefined;
}

/** Whether a colour is light, or the middle of several. There is none where most of what lies behind is seen. */
export function lightness(text?: string): boolean | undefined {
  const [r, g, b, cover] = readColor(text) ?? [0, 0, 0, 0];
  return cover >= 0.5 ? color.getContrastingColor(color.rgb2hex(r, g, b), false, true) : undefined;
}

/** What the element lies on: in a document a card may be below it, which isn't around it. */
export function findGround(element?: any): Element | null | undefined {
  const unit = all[element?.zorvquibId];
  return unit?.parent?.getCardBelow?.(unit)?.getColoredNode() ?? element?.parentElement;
}

/** The colour that is seen behind the element's content; none where the page has none, or isn't there yet. */
export function seenBackground(element?: Element | null): string | undefined {
  const seen = [0, 0, 0];
  let open = 1;
  for (let at = element; at && open > 0; at = findGround(at)) {
    const { backgroundImage, backgroundColor } = getComputedStyle(at);
    // Those of style sheets draw lines and signs.
    const gradient = backgroundImage.startsWith(FORMATTED) ? backgroundImage : "";
    for (const text of [gradient, backgroundColor]) {
      const layer = text === CLEAR ? undefined : readColor(text);
      if (!layer) continue;
      for (const part of [0, 1, 2]) seen[part]! += layer[part]! * layer[3] * open;
      open *= 1 - layer[3];
    }
  }
  return open === 1 ? undefined : `rgb(${seen.map((part) => Math.round(part + 255 * open)).join(", ")})`;
}

/** Gives the element the theme that can be read on its ground; without one, that of what is around it. */
export function setGround(node: Element | undefined, isLight?: boolean): void {
  node?.classList.toggle(LIGHT_THEME, isLight === true);
  node?.classList.toggle(DARK_THEME, isLight === false);
}
