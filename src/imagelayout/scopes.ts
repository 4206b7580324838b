/** Which rows of the grid data belong to which map. */
import type { TitlePlace } from "../models/grid/headerRows";
import type { GridTitle, HeaderCell } from "../models/gridData";

/** The rows of a map, and the elements that its shapes stand for. */
export interface Scope {
  startLine: number;
  endLine: number;
  /** Element name in lower case → its place among the elements, and its row. */
  areaBubbleAttrElems: Record<string, { headerIndex: number; lineIndex: number }>;
}

/** For each title the places of its forms among the cells of a row. */
export const findFormIndices = (places: readonly TitlePlace[]): number[][] =>
  places.map(({ forms, first }) => forms.map((_, form) => first + form));

const newScope = (line: number): Scope => ({
  startLine: line,
  endLine: line,
  areaBubbleAttrElems: Object.create(null),
});

/** A scope for each run of rows with one element of the layout's attribute; one for all without such an attribute. */
export function findScopes(
  rows: readonly (readonly HeaderCell[])[],
  titles: readonly GridTitle[],
  forms: readonly number[][],
  layout: number,
  shape: number,
): Scope[] {
  if (shape < 0 || (layout >= 0 && !rows.length)) return [];
  const elements = titles[shape]?.es ?? [];
  const [layoutForm, shapeForm] = [forms[layout]?.[0], forms[shape]?.[0] ?? 0];
  const scopes = [newScope(0)];
  let current = layoutForm === undefined ? undefined : rows[0]?.[layoutForm]?.idx;
  rows.forEach((cells, line) => {
    if (layoutForm !== undefined && cells[layoutForm]?.idx !== current) {
      scopes.push(newScope(line));
      current = cells[layoutForm]?.idx;
    }
    const scope = scopes.at(-1)!;
    if (layout >= 0) scope.endLine = line;
    const headerIndex = cells[shapeForm]?.idx ?? -1;
    const name = headerIndex >= 0 ? elements[headerIndex]?.n : undefined;
    if (name === undefined || (layout < 0 && name === "")) return;
    scope.endLine = line;
    scope.areaBubbleAttrElems[String(name).toLowerCase()] = { headerIndex, lineIndex: line };
  });
  return scopes;
}
