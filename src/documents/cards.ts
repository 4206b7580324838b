/** Cards: rectangles that authors lay below other units, to give these a ground without being around them. */
import { EnumRWUnitType as T, type UnitDefinition, type UnitNode } from "../models/document";
import { type Formats, lightnessOf } from "../widgets/mixins/_Formattable";

const isCard = ({ t }: Partial<UnitDefinition> = {}): boolean =>
  Number(t) === T.RECTANGLE || Number(t) === T.ROUNDEDRECTANGLE;

const levelOf = (formats?: Formats): number => Number.parseInt(formats?.["z-index"], 10) || 0;
const levelOfNode = ({ defn }: UnitNode): number => levelOf(defn?.fmts?.["p_fmts"] ?? defn?.fmts);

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

/** Pixels. A share of the container counts as all of it. */
const sizeOf = (size = ""): number => (size.endsWith("%") ? Number.POSITIVE_INFINITY : Number.parseFloat(size) || 0);

/** What two units share along one side. */
function shared(one: Formats, other: Formats, start: "left" | "top", size: "width" | "height"): number {
  const [a, b] = [sizeOf(one[start]), sizeOf(other[start])];
  return Math.max(0, Math.min(a + sizeOf(one[size]), b + sizeOf(other[size])) - Math.max(a, b));
}

/** The topmost card that holds most of the unit. Their formats tell, so that the page has nothing to lay out. */
export function findCard(units: readonly any[], unit: any): any {
  const own: Formats = unit.getFormats?.() ?? {};
  const most = (sizeOf(own["width"]) * sizeOf(own["height"])) / 2;
  let found: any;
  for (const card of units) {
    if (card === unit) break;
    const place: Formats | undefined = isCard(card.defn) && card.defn.fmts;
    const height = place && shared(place, own, "top", "height");
    if (!height || height * shared(place, own, "left", "width") <= most || !card.visible || card.invisible) continue;
    const level = levelOf(place);
    if (level > levelOf(own) || (found && level < levelOf(found.defn.fmts))) continue;
    if (lightnessOf(card.getFormats()) !== undefined) found = card;
  }
  return found;
}
