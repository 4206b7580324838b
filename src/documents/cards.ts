/** Cards: rectangles that authors lay below other units, to give these a ground without being around them. */
import { EnumRWUnitType as T, type UnitDefinition, type UnitNode } from "../models/document";
import { type Formats, lightnessOf } from "../widgets/mixins/_Formattable";

const isCard = ({ t }: Partial<UnitDefinition> = {}): boolean =>
  Number(t) === T.RECTANGLE || Number(t) === T.ROUNDEDRECTANGLE;

const levelOf = (formats?: Formats): number => Number.parseInt(formats?.["z-index"], 10) || 0;
const levelOfNode = ({ defn }: UnitNode): number => levelOf(defn?.fmts?.["p_fmts"] ?? defn?.fmts);

/** Pixels. A share of the container counts as all of it. */
const sizeOf = (size = ""): number => (size.endsWith("%") ? Number.POSITIVE_INFINITY : Number.parseFloat(size) || 0);
const placeOf = ({ left, top, width, height }: Formats) =>
  [sizeOf(left), sizeOf(top), sizeOf(width), sizeOf(height)] as const;

const shared = (a: number, aSize: number, b: number, bSize: number): number =>
  Math.max(0, Math.min(a + aSize, b + bSize) - Math.max(a, b));

/** The same units. A card that was sent below others comes before them: they look for it when they are drawn. */
export function cardsFirst(nodes: readonly UnitNode[]): UnitNode[] {
  const sorted: UnitNode[] = [];
  for (const node of nodes) {
    let at = sorted.length;
    if (isCard(node.defn)) while (at && levelOfNode(sorted[at - 1]!) > levelOfNode(node)) at--;
    sorted.splice(at, 0, node);
  }
  return sorted;
}

/** The topmost card that holds most of the unit. Their formats tell, so that the page has nothing to lay out. */
export function findCard(units: readonly any[], unit: any): any {
  const own: Formats = unit.getFormats?.() ?? {};
  const [left, top, width, height] = placeOf(own);
  let found: any;
  let highest = Number.NEGATIVE_INFINITY;
  for (const card of units) {
    if (card === unit) break;
    if (!isCard(card.defn) || !card.visible || card.invisible) continue;
    const formats: Formats = card.getFormats() ?? {};
    const level = levelOf(formats);
    if (level < highest || level > levelOf(own) || lightnessOf(formats) === undefined) continue;
    const [x, y, w, h] = placeOf(formats);
    if (shared(x, w, left, width) * shared(y, h, top, height) <= (width * height) / 2) continue;
    found = card;
    highest = level;
  }
  return found;
}
