/** Cards: what authors lay below other units, to give these a ground without being around them. Most are rectangles. */
import { EnumRWUnitType as T, type UnitDefinition, type UnitNode } from "../models/document";
import type { Formats } from "../widgets/mixins/_Formattable";

const isRectangle = ({ t }: Partial<UnitDefinition> = {}): boolean =>
  Number(t) === T.RECTANGLE || Number(t) === T.ROUNDEDRECTANGLE;

/** Those of the frame around the unit, where it has one. */
const formatsOf = ({ fmts }: Partial<UnitDefinition> = {}): Formats | undefined => fmts?.["p_fmts"] ?? fmts;
const levelOf = (formats?: Formats): number => Number.parseInt(formats?.["z-index"], 10) || 0;
const levelOfNode = ({ defn }: UnitNode): number => levelOf(formatsOf(defn));

/** Pixels. A share of the container counts as all of it. */
const sizeOf = (size = ""): number => (size.endsWith("%") ? Number.POSITIVE_INFINITY : Number.parseFloat(size) || 0);

/** What two units share along one side. */
function shared(one: Formats, other: Formats, start: "left" | "top", size: "width" | "height"): number {
  const [a, b] = [sizeOf(one[start]), sizeOf(other[start])];
  return Math.max(0, Math.min(a + sizeOf(one[size]), b + sizeOf(other[size])) - Math.max(a, b));
}

/** Where the unit stands in its container, also while it fills that or shows its title alone. */
const placeOf = (unit: any): Formats => ({ ...unit.getFormats?.(), ...unit.getNorms?.() });

/** Whether most of the unit lies within the card. Their formats tell, so that the page has nothing to lay out. */
function isOn(card: Formats, unit: Formats): boolean {
  const height = shared(card, unit, "top", "height");
  return (
    !!height && height * shared(card, unit, "left", "width") > (sizeOf(unit["width"]) * sizeOf(unit["height"])) / 2
  );
}

/** Their own formats don't tell what is seen there. */
const FILLED = new Set<number>([T.IMAGE, T.PANELSTACK]);

const isColored = (formats?: Formats): boolean => !!(formats?.["background-color"] || formats?.fx);

/** Most units have nothing that could hide what lies below them. */
function mayHide(defn: Partial<UnitDefinition> = {}): boolean {
  const { thresholds = {}, t } = defn;
  return isColored(formatsOf(defn)) || FILLED.has(Number(t)) || Object.values<Formats>(thresholds).some(isColored);
}

const PLAIN = new Set<number>([T.TEXTFIELD, T.IMAGE, T.HTMLCONTAINER]);

/** Whether it is the ground of one of the others, which came before it. */
function isBelow({ defn = {} }: UnitNode, others: readonly UnitNode[]): boolean {
  const place = formatsOf(defn);
  if (!place || !PLAIN.has(Number(defn.t)) || !mayHide(defn)) return false;
  return others.some((other) => levelOfNode(other) > levelOf(place) && isOn(place, formatsOf(other.defn) ?? {}));
}

/**
 * The same units. What was sent below others comes before them: they look for it when they are drawn. The keyboard's "Next"
 * follows this order, too.
 */
export function cardsFirst(nodes: readonly UnitNode[]): UnitNode[] {
  const sorted: UnitNode[] = [];
  let highest = Number.NEGATIVE_INFINITY;
  for (const node of nodes) {
    const level = levelOfNode(node);
    const comesFirst = level < highest && (isRectangle(node.defn) || isBelow(node, sorted));
    const others = comesFirst ? sorted.splice(sorted.findIndex((other) => levelOfNode(other) > level)) : [];
    // Of units with one level, the last one lies over the others.
    const isCovered = (other: UnitNode) => levelOfNode(other) === level;
    sorted.push(...others.filter(isCovered), node, ...others.filter((other) => !isCovered(other)));
    highest = Math.max(highest, level);
  }
  return sorted;
}

/** What has the colour of the unit, if there is one: of a stack its selected panel, of a frame what it holds. */
function coloredOf(unit: any): any {
  const { content = unit } = unit;
  return [content.getSelectedPanel?.(), content, unit].find((one) => one?.getLightness?.() !== undefined);
}

/** What lies over what: the lowest unit comes first, and of those with one level the last one lies on top. */
const inOrder = (units: readonly any[]): any[] =>
  units
    .map((unit) => ({ unit, level: levelOf(placeOf(unit)) }))
    .sort((a, b) => a.level - b.level)
    .map(({ unit }) => unit);

/** The topmost unit whose colour is seen behind most of the given one. There is none on a picture. */
export function findCard(units: readonly any[], unit: any): any {
  const own = placeOf(unit);
  const isMeant = (one: any) => one === unit || (one.visible && !one.invisible && mayHide(one.defn));
  const order = inOrder(units.filter(isMeant));
  for (const card of order.slice(0, order.indexOf(unit)).reverse()) {
    if (!isOn(placeOf(card), own)) continue;
    const colored = coloredOf(card);
    if (colored || card.isSeen?.()) return colored;
  }
  return undefined;
}

/** They are drawn for what is seen behind them. */
const DRAWN = new Set<number>([T.GRID, T.GRIDGRAPH, T.QUIBVISUALIZATION]);

/** What has been drawn and lies on the card takes the theme for its present colour. */
export function followCard(units: readonly any[], card: any): void {
  // Texts and panels are drawn anew by themselves.
  if (isRectangle(card.defn)) card.refresh();
  if (!mayHide(card.defn)) return;
  const place = placeOf(card);
  const follow = (unit: any) => {
    unit.followGround?.();
    if (DRAWN.has(Number(unit.defn?.t))) unit.later("refresh", { name: "followCard" });
    else unit.children?.forEach(follow);
  };
  const order = inOrder(units);
  for (const unit of order.slice(order.indexOf(card) + 1)) {
    if (unit.hasRendered && isOn(place, placeOf(unit))) follow(unit);
  }
}
