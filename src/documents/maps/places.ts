/** Finds out where the rows of a grid lie on the earth. */

import { readNumber } from "../../charts/values";
import { string } from "../../core/util/string";
import { completeRows, findTitlePlaces, isSubtotal } from "../../models/grid/headerRows";
import type { GridData, GridTitle } from "../../models/gridData";

/** Where the grid says the places are: ids of attributes or forms. */
export interface PlaceProperties {
  /** A form holds whole points. */
  usePt: boolean;
  fpt?: string;
  flong?: string;
  flat?: string;
}

export interface Place {
  row: number;
  name: string;
  elementId?: string;
  latitude: number;
  longitude: number;
}

interface Column {
  at: number;
  title: GridTitle;
}

const MOST = 1000;

/** The places among a row's cells of its longitude, its latitude and its name; nothing when one is missing. */
function findColumns(data: GridData, { usePt, fpt, flong, flat }: PlaceProperties): Column[] | undefined {
  const ids = usePt ? [fpt, fpt] : [flong, flat];
  const found: (Column | undefined)[] = ids.map(() => undefined);
  let name: Column | undefined;
  findTitlePlaces(data).forEach(({ forms, first }, n) => {
    const title = data.gts!.row![n]!;
    ids.forEach((id, which) => {
      if (id === undefined) return;
      const form = forms.findIndex((one) => one.id === id);
      if (title.id === id || form >= 0) found[which] ??= { at: first + Math.max(form, 0), title };
    });
    if (forms.length) name ??= { at: first, title };
  });
  const columns = [...found, name];
  return columns.every((column) => column) ? (columns as Column[]) : undefined;
}

export const hasPlaces = (data: GridData, properties: PlaceProperties): boolean => !!findColumns(data, properties);

/** Tells which rows sum up several places, and lie nowhere themselves. */
export function findTotals(data: GridData, properties: PlaceProperties): (row: number) => boolean {
  const [longitudes] = findColumns(data, properties) ?? [];
  const rows = completeRows(data, findTitlePlaces(data));
  return (row) => {
    const cell = longitudes && rows[row]?.[longitudes.at];
    return !!cell && isSubtotal(cell);
  };
}

/** Longitude and latitude of a text such as "POINT (13.4 52.5)". */
const readPoint = (text: string): [string, string] => {
  const [longitude = "", latitude = ""] = text
    .replace(/POINT ?\(|\)/g, "")
    .trim()
    .split(/\s+/);
  return [longitude, latitude];
};

export function findPlaces(data: GridData, properties: PlaceProperties): { places: Place[]; attribute?: string } {
  const places: Place[] = [];
  const [longitudes, latitudes, name] = findColumns(data, properties) ?? [];
  if (!longitudes || !latitudes || !name) return { places };
  const rows = completeRows(data, findTitlePlaces(data));
  rows.slice(0, MOST).forEach((cells, row) => {
    const elementAt = ({ at, title }: Column) => title.es?.[cells[at]?.idx ?? -1];
    const first = string.decodeHtmlString(`${elementAt(longitudes)?.n ?? ""}`);
    const second = string.decodeHtmlString(`${elementAt(latitudes)?.n ?? ""}`);
    const [longitude, latitude] = (properties.usePt ? readPoint(first) : [first, second]).map(readNumber) as [
      number,
      number,
    ];
    if (Number.isNaN(longitude) || Number.isNaN(latitude)) return;
    const element = elementAt(name);
    places.push({
      row,
      longitude,
      latitude,
      name: string.decodeHtmlString(`${element?.n ?? ""}`),
      elementId: element?.id,
    });
  });
  return { places, attribute: name.title.id };
}

/** The bounds of the places: the least and the greatest of each. */
export function boundsOf(places: readonly Place[]): { south: number; west: number; north: number; east: number } {
  const bounds = { south: 90, west: 180, north: -90, east: -180 };
  for (const { latitude, longitude } of places) {
    bounds.south = Math.min(bounds.south, latitude);
    bounds.north = Math.max(bounds.north, latitude);
    bounds.west = Math.min(bounds.west, longitude);
    bounds.east = Math.max(bounds.east, longitude);
  }
  return bounds;
}
