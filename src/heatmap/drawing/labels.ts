/** Chooses the entities that get a label, gives each its place and colour, and settles overlaps. */
import { plainPixel } from "../../core/density";
import { string } from "../../core/util/string";
import { intToHexColor } from "../colors/colors";
import type { ColorTheme } from "../colors/VisHeatMapColorTheme";
import { canHoldLabel, type HeatMapEntity } from "../data/HeatMapEntity";
import { intersect, overlaps, type Rect, touches } from "../layout/rectangles";
import { firstLines, type LabelFont, type LabelText, newTextMeasurer } from "./labelText";

/** How labels are sized: by their level, or as large as the rectangle allows where they show values. */
export const LabelSize = { ON: 0, OFF: 1, PROPORTIONAL: 2 } as const;

/** Room on each side of a label, and that of the outermost groups where there are several levels. */
const LABEL_PADDING = 2 * plainPixel();
const LGD_GUTTER = 5 * plainPixel();
/** A text that is cut keeps at least so much, in font sizes: a letter or two tell nothing. */
const LEAST_CUT = 2.5;
/** Labels are shown for so many levels at a time. */
const SHOWN_LEVELS = 3;
/** Pixels by which the labels of a group and of its child may overlap in width and in height. */
const MOST_OVERLAP = 5 * plainPixel();
/** The smallest font size of texts that fill their rectangle. */
const LEAST_SIZE = Math.round(9 * plainPixel());

const UP = 1;
const DOWN = 2;

export interface Label {
  e: HeatMapEntity;
  s: Rect;
  /** How its box was moved: 0 not, 1 up, 2 down. */
  m: number;
  css: string;
  markup: string;
  lh: number;
  /** A font size of its own. */
  fs?: number;
}

export interface LabelOptions {
  levels: number;
  /** The first level that gets labels. */
  firstLevel: number;
  /** The visible part of the zoomed map. */
  view: Rect;
  labelSize: number;
  showsValues: boolean;
  /** By style class. */
  fonts: Record<string, LabelFont>;
}

/** The style class of a label, by the number of levels and the place among the levels shown. */
export function labelClassForLevel(level: number, levels: number): string {
  if (levels === 1) return "heatmap-one-level-1";
  if (levels === 2 && level === 1) return "heatmap-two-level-2";
  return `heatmap-multi-level-${level + 1}`;
}

/** The largest size at which the text fits into the box, or the smallest one where none does. */
function proportionalSize(text: LabelText, { w, h }: Rect): number {
  let low = LEAST_SIZE;
  // A line is as high as its font is large: nothing larger than the box can fit.
  let high = Math.max(low, Math.floor(h));
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (text.fits(middle, w, h)) low = middle;
    else high = middle - 1;
  }
  return low;
}

function cut(label: Label, markup: string): void {
  label.markup = markup;
  label.css += " heatmap-cut-text";
}

class LabelMaker {
  private readonly measurers: ((markup: string) => LabelText)[];

  constructor(private readonly options: LabelOptions) {
    const { levels, fonts } = options;
    this.measurers = Array.from({ length: SHOWN_LEVELS }, (_, level) =>
      newTextMeasurer(fonts[labelClassForLevel(level, levels)]!),
    );
  }

  /** The label of an entity that can hold one, or nothing when its text has no room. */
  make(entity: HeatMapEntity, level: number): Label | undefined {
    const { levels, showsValues } = this.options;
    const css = labelClassForLevel(level, levels);
    const label =
      showsValues && !entity.entityChildren
        ? this.makeValueLabel(entity, level, css)
        : this.makeNameLabel(entity, level, css);
    if (!label) return undefined;
    const { x, y, w, h } = entity.size!;
    label.s.x = x + ((w - label.s.w) >> 1);
    label.s.y = y + ((h - label.s.h) >> 1);
    return label;
  }

  private makeValueLabel(entity: HeatMapEntity, level: number, css: string): Label | undefined {
    const { w, h } = entity.size!;
    const inner = { x: 0, y: 0, w: w - 2 * LABEL_PADDING, h };
    const text = this.measurers[level]!(entity.text);
    const fs = this.options.labelSize === LabelSize.PROPORTIONAL ? proportionalSize(text, inner) : undefined;
    const lh = fs ?? this.options.fonts[css]!.size;
    const most = Math.floor(inner.h / lh);
    if (!most || (text.cutsWords(lh, inner.w) && inner.w < LEAST_CUT * lh)) return undefined;
    const lines = text.linesAt(lh, inner.w);
    const s = { x: 0, y: 0, w: Math.min(text.widthAt(lh), inner.w), h: Math.min(lines, most) * lh };
    const classes = `${css} ${fs ? "heatmap-showMetric-text" : "heatmap-trun-text"} heatmap-value-text`;
    const label: Label = { e: entity, s, m: 0, css: classes, markup: entity.text, lh, fs };
    if (lines > most) {
      // A value is shown whole or not at all. A name that is too long by itself ends in dots.
      const whole = text.wholeLinesAt(lh, inner.w, most);
      if (whole) {
        label.markup = firstLines(entity.text, whole);
        s.h = text.linesAt(lh, inner.w, whole) * lh;
      } else cut(label, text.cutAt(lh, inner.w, most));
    }
    return label;
  }

  private makeNameLabel(entity: HeatMapEntity, level: number, css: string): Label | undefined {
    const { w, h } = entity.size!;
    const { size } = this.options.fonts[css]!;
    const markup = string.toMarkup(entity.text);
    const text = this.measurers[level]!(markup);
    const margin = level === 0 && this.options.levels > 1 ? LGD_GUTTER : 0;
    const lh = size + margin;
    if (lh > h) return undefined;
    const s = { x: 0, y: 0, w: text.widthAt(size) + 2 * margin, h: lh };
    const label: Label = { e: entity, s, m: 0, css: `${css} heatmap-trun-text`, markup, lh };
    const inner = w - 2 * (margin || LABEL_PADDING);
    if (s.w <= inner) return label;
    const most = Math.floor(h / lh);
    if (s.w >> 1 > inner * most) return undefined;
    const isWrapped = most > 1 && level === Math.min(this.options.levels, SHOWN_LEVELS) - 1;
    const lines = isWrapped ? text.linesAt(size, inner) : 1;
    const isCut = !isWrapped || lines > most || text.cutsWords(size, inner);
    if (isCut && inner < LEAST_CUT * size) return undefined;
    s.w = inner;
    if (isWrapped) {
      label.css += " heatmap-wrapped-text";
      s.h = lh * Math.min(lines, most);
      if (lines > most) cut(label, text.cutAt(size, inner, most));
    }
    return label;
  }
}

/** The labels of the visible part, by level, each level in the order of the tree. */
export function chooseLabels(root: HeatMapEntity, options: LabelOptions): Label[][] {
  const { firstLevel, view } = options;
  const maker = new LabelMaker(options);
  const chosen: Label[][] = Array.from({ length: SHOWN_LEVELS }, () => []);
  const visit = (entity: HeatMapEntity) => {
    for (const child of entity.entityChildren!) {
      if (child.deleted || !overlaps(child.size, view)) continue;
      const level = child.level - firstLevel;
      if (level >= 0 && canHoldLabel(child)) {
        const label = maker.make(child, level);
        if (label) chosen[level]!.push(label);
      }
      if (child.entityChildren && level < SHOWN_LEVELS - 1) visit(child);
    }
  };
  visit(root);
  return chosen;
}

const collide = (a: Rect, b: Rect): boolean => {
  const shared = intersect(a, b);
  return !!shared && overlaps(a, b) && (shared.w > MOST_OVERLAP || shared.h > MOST_OVERLAP);
};

/** Moves the labels of a group and its child apart, where both have room for it. */
function part(parent: Label, child: Label): void {
  const isAbove = parent.s.y <= child.s.y;
  const [upper, lower] = isAbove ? [parent, child] : [child, parent];
  const distance = ((upper.s.y + upper.s.h - lower.s.y) >> 1) + 1;
  const lowerEnd = lower.e.size!.y + lower.e.size!.h;
  const hasRoom = upper.s.y - distance >= upper.e.size!.y && lower.s.y + lower.s.h + distance <= lowerEnd;
  // A group's label that was moved for one child doesn't go back for another.
  if (!hasRoom || parent.m === (isAbove ? DOWN : UP)) return;
  upper.s.y -= distance;
  lower.s.y += distance;
  parent.m = isAbove ? UP : DOWN;
}

/** Settles overlaps. Answers what is shown, in the order of the elements. */
export function settleLabels([outer = [], middle = [], inner = []]: Label[][]): Label[] {
  const outerOf = new Map(outer.map((label) => [label.e, label]));
  const middleOf = new Map(middle.map((label) => [label.e, label]));
  const hidesBehind = (parent: Label | undefined, label: Label) => !!parent && collide(parent.s, label.s);
  for (const label of middle) {
    const parent = outerOf.get(label.e.parentEntity!);
    if (hidesBehind(parent, label)) part(parent!, label);
  }
  // Looked at once more: the group's label may have moved onto a child that had room before.
  const shownMiddle = middle.filter((label) => !hidesBehind(outerOf.get(label.e.parentEntity!), label));
  const shownInner = inner.filter(({ e, s }) => {
    const parent = e.parentEntity!;
    return !touches(s, middleOf.get(parent)?.s) && !touches(s, outerOf.get(parent.parentEntity!)?.s);
  });
  return [...shownMiddle, ...outer, ...shownInner];
}

// Colours

const WHITE = "#FFFFFF";
export const BLACK = "#000000";
/** Of groups on mostly dark leaves, by level among those shown. */
const ON_DARK = [WHITE, "#E6E7E8", "#D1D3D4"];

/** Colours that don't come from the theme are no hexadecimal texts; they count as dark. */
const readColor = (color: string): number => Number(`0x${color.slice(1)}`);

/** The area of the bright leaves under the box less that of the dark ones. */
function brightnessUnder(box: Rect, entity: HeatMapEntity, theme: ColorTheme): number {
  let sum = 0;
  for (const child of entity.entityChildren!) {
    const shared = child.deleted ? undefined : intersect(child.size, box);
    if (!shared) continue;
    if (child.entityChildren) sum += brightnessUnder(box, child, theme);
    else sum += shared.w * shared.h * (theme.isBrightColor(readColor(child.color)) ? 1 : -1);
  }
  return sum;
}

/** What can be read on the leaves under a label; `level` counts from the first level shown. */
export function labelColor(box: Rect, entity: HeatMapEntity, level: number, theme: ColorTheme): string {
  if (theme.isWhite) return BLACK;
  if (level === 0) return WHITE;
  if (!entity.entityChildren) return intToHexColor(theme.getContrastColor(readColor(entity.color)));
  return brightnessUnder(box, entity, theme) > 0 ? BLACK : ON_DARK[level]!;
}
