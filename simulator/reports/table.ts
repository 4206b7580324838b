/** A table of facts as reports see it: attributes whose elements group its rows, and metrics that sum them up. */
import { DTP } from "../../src/core/locale/exprCodes";
import { writeWhen } from "./language";

export type Row = Record<string, any>;

/** Where a value of a row comes from: a column's name, or a function of the row. */
export type Source = string | ((row: Row) => unknown);

/** One of the ways in which an attribute shows its elements. */
export interface Form {
  id: string;
  name: string;
  source: Source;
  /** Pixels of its column; by its texts when absent, and 0 leaves it to the browser. */
  width?: number;
  /** Data type of dates and times, which are English texts. */
  dt?: number;
  /** Base form type: 1 a date with its time, 4 the address of a picture, 7 markup, 8 a date (anything that `Date` reads). */
  type?: number;
}

export interface Attribute {
  id: string;
  name: string;
  /** Tells the elements apart and puts them in order. */
  key: Source;
  /** The key itself when absent. */
  forms?: Form[];
}

export interface Metric {
  id: string;
  name: string;
  source: Source;
  /** How the values of several rows become one; "sum" when absent. */
  total?: "sum" | "avg" | "min" | "max" | "count";
  /** Pixels of its column; by its values when absent, 0 leaves it to the browser, and below that it isn't on show. */
  width?: number;
  /** Number format mask, such as "#,##0.00", "$#,##0" or "0.0%". */
  format: string;
  /** Goes over the rows above, or is a share of all rows: each edit changes values far away. */
  over?: "running" | "share";
  /** The first that fits a value applies. */
  thresholds?: Threshold[];
}

/** Marks values from `from` on and below `below`, by a colour and perhaps a text or a picture in place of the value. */
export interface Threshold {
  from?: number;
  below?: number;
  color?: string;
  /** The numbers keep the colour that they have in the grid. */
  isFillOnly?: boolean;
  text?: string;
  image?: string;
}

export interface Table {
  rows: readonly Row[];
  attributes: Attribute[];
  metrics: Metric[];
  /** The same rows as they were when the server last sorted and filtered them; by what they hold now when absent. */
  calculated?: Table;
}

const MARKUP = 7;
const DATE = 8;
const MOMENT = 1;

export const read = (row: Row, source: Source): any => (typeof source === "string" ? row[source] : source(row));

/** Days since 1899-12-30, as date values travel. Their time is the fraction. */
export function serialMoment(value: unknown): number {
  const date = new Date(value as string);
  const day = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86400000 + 25569;
  return day + (date.getHours() * 3600 + date.getMinutes() * 60 + date.getSeconds()) / 86400;
}
export const serialDay = (value: unknown): number => Math.floor(serialMoment(value));

/** The form's text for the element that the row belongs to, and its raw value when that is another. */
export function formText({ source, type, dt }: Form, row: Row): { n: string; rv?: string } {
  const value = read(row, source) ?? "";
  if (type === MOMENT) {
    const text = new Date(value).toLocaleString("en-US").replace(",", "");
    return { n: writeWhen(text, DTP.TIMESTAMP), rv: String(serialMoment(value)) };
  }
  if (type === MARKUP) return { n: value };
  // Names are markup.
  if (type !== DATE || value === "")
    return {
      n: writeWhen(String(value), dt)
        .replace(/&(?=#?\w+;)/g, "&amp;")
        .replaceAll("<", "&lt;"),
    };
  return { n: writeWhen(new Date(value).toLocaleDateString("en-US"), DTP.DATE), rv: String(serialDay(value)) };
}

export const formsOf = ({ id, name, key, forms }: Attribute): Form[] =>
  forms ?? [{ id: `${id}-key`, name, source: key }];

/** The element's id in terse form. A backslash escapes what has a meaning there; "\N" is the empty element. */
export const elementId = ({ id }: Attribute, key: unknown): string =>
  `h${key == null ? "\\N" : String(key).replace(/[\\;]/g, "\\$&")};${id}`;

/** The attribute that an element id belongs to. */
export const attributeOf = (element: string): string => element.slice(element.lastIndexOf(";") + 1);

const TEXT = 3;

/** What the document's datasets say of the table. */
export const datasetOf = ({ attributes }: Table) => ({
  att: attributes.map((attribute) => ({
    did: attribute.id,
    n: attribute.name,
    t: 12,
    fs: formsOf(attribute).map(({ id, name, type = TEXT }) => ({ fid: id, fnm: name, bftp: type, obf: true })),
  })),
});
