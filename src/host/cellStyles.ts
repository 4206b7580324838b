import { lightness } from "../widgets/ground";
import { _HasUITheme } from "../widgets/mixins/_HasUITheme";

const { DARK_THEME } = _HasUITheme.EnumThemeNames;

/** What a grid writes on light grounds. */
const ON_LIGHT = "--grid-text:#25303b;--grid-soft:#66737f;--grid-link:#2768a2;color:var(--grid-text)";
/** Cells whose fill is the grid's own, whatever the data says: titles, groups, and what was touched. */
const OWN_FILL = `[trType="title"] td,.ig-title,.iggroup,.ig-selected-row > td,.xtab-selected-cell,[class*=" sc_"]`;

/**
 * Styles of cells as the data brings them. Where one fills its cells with a light colour and says nothing of their letters,
 * those of a dark ground could not be read: they are dark there, unless another style has a colour for them.
 */
export function withLetters(styles: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(styles);
  const filled = Array.from(sheet.cssRules).flatMap((rule) => {
    const { selectorText, style } = rule as CSSStyleRule;
    return style && !style.color && lightness(style.backgroundColor) ? selectorText : [];
  });
  return filled.length ? `:where(.${DARK_THEME} :is(${filled}):not(${OWN_FILL})){${ON_LIGHT}}${styles}` : styles;
}
