/** The look of a row by its theme and, in a tree, by its level. Its cells take their parts of it over. */
import type { Triple } from "../../core/util/color";
import type { TreeNode } from "../model/tree";
import { THEME } from "../theme";

interface Look {
  background?: string;
  color?: string;
  /** Colour of the line above the row. */
  line?: string;
}

/** In lists: the look of all rows, with the line below them. */
const FLAT: Record<number, Look> = {
  [THEME.dark]: { background: "#1f1f1f", color: "#e0e0e0", line: "#3f3f3f" },
  [THEME.light]: { background: "#f7f7f7", color: "#333333", line: "#c0c0c0" },
  [THEME.onDark]: { line: "#808080" },
  [THEME.onLight]: { line: "#808080" },
};

const black = (opacity: number) => `rgba(0, 0, 0, ${opacity})`;
const white = (opacity: number) => `rgba(255, 255, 255, ${opacity})`;
const TRANSPARENT = black(0);
const DEEPEST = 3;

/** In trees: the look of each level, the last one for all below it. */
const TREE: Record<number, Look[]> = {
  [THEME.dark]: [
    { background: "#1f1f1f", line: white(0.15) },
    { background: "#2a2a2a", line: white(0.2) },
    { background: "#363636", line: white(0.1) },
    { background: "#404040", line: white(0.1) },
  ],
  [THEME.light]: [
    { background: "#f7f7f7", line: black(0.15) },
    { background: "#eaeaea", line: black(0.2) },
    { background: "#dedede", line: black(0.1) },
    { background: "#d1d1d1", line: white(0.1) },
  ],
  [THEME.onDark]: [
    { line: white(0.1) },
    { background: white(0.05), line: white(0.2) },
    { background: white(0.1), line: white(0.1) },
    { background: white(0.15), line: white(0.1) },
  ],
  [THEME.onLight]: [
    { line: black(0.3) },
    { background: black(0.05), line: black(0.2) },
    { background: black(0.1), line: black(0.1) },
    { background: black(0.15), line: white(0.1) },
  ],
};

const TEXT: Record<number, string> = { [THEME.dark]: "#e0e0e0", [THEME.light]: "#333333" };

/** The arrows of each level where the theme has fixed colours. */
const ARROWS: Record<number, string> = { [THEME.light]: "77,77,77", [THEME.dark]: "194,194,194" };
const ARROW_OPACITY = [1, 0.8, 0.6];

export const flatStyle = (theme: number): string => {
  const { background = "", color = "", line } = FLAT[theme] ?? {};
  return `background-color:${background};color:${color};--quib-below:${line}`;
};

/**
 * A row that opens a branch lies below the one before it, whose shadow falls on it. `isDocked` rows lie above all
 * others.
 */
export function treeStyle(
  theme: number,
  node: TreeNode,
  before: TreeNode | undefined,
  isDocked: boolean,
  names?: Triple,
) {
  const { level } = node;
  const { background = "", line } = TREE[theme]?.[Math.min(level, DEEPEST)] ?? {};
  const isFixed = theme === THEME.dark || theme === THEME.light;
  const opensBranch = (before && before.level < level) || (isDocked && level > 0);
  const isFirst = isFixed && (isDocked || !before);
  const depth = theme === THEME.light || theme === THEME.onLight ? 0.2 : 0.5;
  const parts = [
    `background-color:${background}`,
    `color:${TEXT[theme] ?? ""}`,
    `font-weight:${level ? "normal" : "bold"}`,
    `--quib-above:${opensBranch || isFirst ? TRANSPARENT : line}`,
  ];
  if (opensBranch) parts.push(`--quib-shadow:inset 0 0.3125rem 0.1875rem -0.1875rem ${black(depth)}`);
  if (level && !isFixed && names) parts.push(`--quib-name:rgba(${names},0.8)`);
  return parts.join(";");
}

/** The colour of a row's arrow. `names` is that of the names, where the theme has none of its own. */
export function arrowColor(theme: number, level: number, names?: Triple): string {
  const own = ARROWS[theme];
  if (own) return `rgba(${own},${ARROW_OPACITY[Math.min(level, 2)]})`;
  return names ? `rgba(${names},${level ? 0.7 : 0.8})` : "";
}
