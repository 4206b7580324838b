/**
 * The colours of element combinations: given by hand in the document, else handed out from the palette in the order in
 * which combinations are first asked for. They belong to the page: a combination keeps its colour when the document is
 * shown again.
 */
import type { ManualColor, ManualColors } from "../document";

/** Integers with blue in the highest byte. */
export const DEFAULT_PALETTE = [
  11826975, 1381846, 1810715, 950271, 12407690, 2276796, 13614615, 8355711, 15255470, 9869567, 9101208, 7912447,
  14004421, 9296859, 15063710, 13092807,
];

const SEPARATOR = "\u001E";
/** Stands for the level of a metric. */
const METRIC_LEVEL = "-1";
const METRIC = 2;

/** A level (an attribute) and the element that it shows. */
type Pair = readonly [level: string, element: string];

/** Level key → element key → the colour record. */
const manual = new Map<string, Map<string, { color: any }>>();
/** Level key → element key → colour, and the place in the palette from which the next one comes. */
const assigned = new Map<string, { colors: Map<string, number>; next: number }>();

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** The same combination has the same keys, whatever the order of its elements. */
function keysOf(pairs: Pair[]): [levelKey: string, elementKey: string] {
  const sorted = pairs.toSorted((a, b) => compare(a[0], b[0]) || compare(a[1], b[1]));
  return [sorted.map(([level]) => level).join(SEPARATOR), sorted.map(([, element]) => element).join(SEPARATOR)];
}

/** Nothing for a metric that was made in the document: the entry names only its place on some grid. */
function readPair({ emt, at, mt, ei = "" }: ManualColor["k"]["chn"][number]): Pair | undefined {
  if (Number(emt) === METRIC) return mt && [METRIC_LEVEL, mt.did];
  return at && [at.did, ei];
}

function readColor(text?: string): { color: any } | undefined {
  try {
    return JSON.parse(text ?? "null") ?? undefined;
  } catch {
    return undefined;
  }
}

/** Takes the colours given by hand from a document's definition. An entry whose colour was taken back has none. */
export function readManualColors(records?: ManualColors[]): void {
  manual.clear();
  for (const { k, v } of records?.flatMap(({ epmv = [] }) => epmv) ?? []) {
    const pairs = k.chn.map(readPair);
    const color = readColor(v?.vv);
    if (!color || pairs.includes(undefined)) continue;
    const [levelKey, elementKey] = keysOf(pairs as Pair[]);
    if (!manual.has(levelKey)) manual.set(levelKey, new Map());
    manual.get(levelKey)!.set(elementKey, color);
  }
}

export const forgetAssignedColors = (): void => assigned.clear();

export function colorOf(
  levels: readonly unknown[],
  elements: readonly string[],
  palette: readonly number[],
): { color: any; isManual: boolean } {
  const [levelKey, elementKey] = keysOf(elements.map((element, n) => [String(levels[n]), element]));
  let level = assigned.get(levelKey);
  if (!level) assigned.set(levelKey, (level = { colors: new Map(), next: 0 }));
  let color = level.colors.get(elementKey);
  if (color === undefined) {
    // The document may have got a smaller palette meanwhile.
    level.colors.set(elementKey, (color = palette[level.next % palette.length]!));
    level.next = (level.next + 1) % palette.length;
  }
  const given = manual.get(levelKey)?.get(elementKey);
  return given ? { color: given.color, isManual: true } : { color, isManual: false };
}
