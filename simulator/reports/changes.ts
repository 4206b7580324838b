/** What a user's changes of a grid make of its shape, from the keys and records that the page sends. */
import { drill, METRICS, pivot, type Shape, slice } from "./pivot";
import { attributeOf, type Table } from "./table";

const METRIC = 4;
const COLUMNS = 2;

/** Takes a sort key apart: object type, object, two fields of titles, elements around the header, axis. */
export function sort(shape: Shape, key: string, ascending: boolean): Shape {
  const [, type, by = "", elements = ""] = /^(.*?)!(.*?)!.*?!.*?!(.*)!\d*$/s.exec(key) ?? [];
  const under = elements
    .split(/(?<!\\);/)
    .filter(Boolean)
    .map((id) => id.replaceAll("\\;", ";"));
  return { ...shape, sort: [{ by, descending: !ascending, ...(Number(type) === METRIC && { under }) }] };
}

/** Moves a metric among the metrics, or a unit (the metrics as one without `id`) to a place, from 1, on an axis. */
export function move(shape: Shape, id: string | undefined, position: number, axis?: number): Shape {
  const insert = (list: string[], item: string) => list.filter((one) => one !== item).toSpliced(position - 1, 0, item);
  if (id && shape.metrics.includes(id)) return { ...shape, metrics: insert(shape.metrics, id) };
  const unit = id ?? METRICS;
  const { rows, columns = [] } = shape;
  const across = rows.includes(METRICS) || columns.includes(METRICS) ? columns : [...columns, METRICS];
  const toColumns = Number(axis) === COLUMNS;
  const without = (list: string[]) => list.filter((one) => one !== unit);
  return {
    ...shape,
    rows: toColumns ? without(rows) : insert(rows, unit),
    columns: toColumns ? insert(across, unit) : without(across),
  };
}

/** The element ids in the texts that name headers: axis, unit and element, or its place in the unit, joined by "A". */
function readElements(table: Table, shape: Shape, headers: string | string[]): string[] {
  const { rows, columns } = pivot(table, shape);
  return (typeof headers === "string" ? headers.split(",") : headers).flatMap((text) => {
    const [, axis, unit, element = ""] = /^(\d)A(\d+)A(.*)$/s.exec(text) ?? [];
    if (!/^\d+$/.test(element)) return element;
    const { units } = Number(axis) === COLUMNS ? columns : rows;
    return units[Number(unit) - 1]?.elements[Number(element)]?.id ?? [];
  });
}

/** Replaces the attribute of the first header by another, within the elements of all headers. */
export function drillDown(table: Table, shape: Shape, to: string, headers: string | string[]): Shape {
  const elements = readElements(table, shape, headers).filter((element) =>
    table.attributes.some(({ id }) => id === attributeOf(element)),
  );
  if (!elements.length) return shape;
  return [...new Set(elements.map(attributeOf))].reduce(
    (made, attribute) => slice(made, attribute, elements),
    drill(shape, elements, to),
  );
}
