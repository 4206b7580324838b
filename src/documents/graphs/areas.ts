/** The places of a graph that hear touches or clicks: its bars, slices and markers. */
import { string } from "../../core/util/string";
import { build } from "../../widgets/template";
import type { Spot } from "./display/displayList";

/** An area of the map over a picture. */
export interface GraphArea {
  /** A code of the server's, until the map is built; then the name that the page knows. */
  shape: number | string;
  /** Pixels: corners of a polygon; left, top, right and bottom; or the middle of a circle and its radius. */
  coords: string;
  tooltip?: string;
  /** Keys of the units that a click changes, and what kind they are. */
  tks?: string;
  tty?: number;
  id?: string;
  /** Its index. */
  aid?: number;
  /** Markup of further attributes. */
  extra?: string;

  // Of graphs in documents

  /** Keys of the information windows that it opens. */
  ifw?: string;
  cks?: string;
  /** Keys of the group-by units that it targets. */
  tgbs?: string;
  /** Links and drills. */
  lm?: { links?: GraphLink[] }[];
  dp?: DrillPath[];
}
export interface GraphLink {
  n?: string;
  url?: string;
  target?: { n?: string; did?: string };
}
export interface DrillPath {
  n: string;
  tp?: number;
  key: string;
  dwi?: boolean;
}

/** An area under the finger, as the server tells it. */
export interface TouchArea {
  /** See `highlights.ts`. */
  Shape: number;
  Coords: number[];
  /** The data point. */
  Point: Spot;
  Text: string;
  /** Colour of the series, six digits. */
  SC?: string;
  /** 1 when it can be selected, -1 when the tap takes the selection back. */
  Selectable?: number;
  OID?: number | string;
  /** Series and group, negative for none. */
  SID: number;
  GID: number;
}

const SHAPES = new Map([
  [6, "poly"],
  [7, "rect"],
  [100, "circle"],
]);

export const areaShapeName = (code: number | string): string =>
  SHAPES.get(Number.parseInt(String(code), 10)) ?? "default";

/** The server writes line breaks and blanks as character references, with or without their semicolon. */
const plainText = (text = ""): string => text.replace(/&#13;?/g, "\n").replace(/&#32;?/g, " ");

export const AREA_MARKUP = `<area shape="{@en@shape}" coords="{@en@coords}" ttl="{@en@tooltip}" aid="{@en@aid}"{@extra}>`;

/** Prepares the areas, whose records change, and answers their elements. A second time gives the same. */
export function buildAreas(areas: GraphArea[], id: string, markup: string): HTMLElement[] {
  return areas.map((area, aid) => {
    Object.assign(area, { id, aid, tooltip: plainText(area.tooltip) });
    if (typeof area.shape === "number") area.shape = areaShapeName(area.shape);
    if (area.tks !== undefined || Number(area.tty) === 1) area.extra = ` href="#" `;
    return build(markup, { ...area, extra: area.extra ?? "" })!;
  });
}

/** The top left corner around an area's points; where it has none, that of the pointer. */
export function cornerOf(coords: string | null, pointer: { x: number; y: number }): { x: number; y: number } {
  const values = (coords ?? "").split(",").map(Number.parseFloat);
  // A circle ends with its radius.
  const corner = { x: Number.POSITIVE_INFINITY, y: Number.POSITIVE_INFINITY };
  for (let at = 0; at + 1 < values.length; at += 2) {
    corner.x = Math.min(corner.x, values[at]!);
    corner.y = Math.min(corner.y, values[at + 1]!);
  }
  const known = (value: number, other: number) => (Number.isFinite(value) ? value : other);
  return { x: known(corner.x, pointer.x), y: known(corner.y, pointer.y) };
}

/** As the page shows it: a text, with its line breaks. */
export const tooltipMarkup = (text: string): string => string.toMarkup(text);
