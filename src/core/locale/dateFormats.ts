/** The letters of date and time formats: what each one reads from a text and writes into one. */
import { string } from "../util/string";
import { locales } from "./locales";

export interface DateInfo {
  /** The part of the text that was read. */
  match?: string;
  year?: number;
  /** 1 is January; 0 stands for a name that no month has. */
  month?: number;
  day?: number;
}

export interface TimeInfo {
  /** The part of the text that was read. */
  match?: string;
  /** 0 to 23. */
  hour?: number;
  min?: number;
  sec?: number;
}

/** A format as a regular expression, with the capture group of each field. */
export type Pattern<Field extends string> = { [F in `${Field}Index`]?: number } & {
  formatStr: string;
  reStr: string;
  /** Matches a text that is nothing else. */
  reEquals: RegExp;
  /** Finds the format in a longer text. */
  reContains: RegExp;
};

interface Token<Info, Field> {
  field: Field;
  /** The pattern it reads, or the name of the locale's names that it reads. */
  reads: string;
  write(info: Info): string | number | undefined;
}

/** A token, or the text between two tokens. */
type Piece<Info, Field> = string | Token<Info, Field>;

export type DateField = "year" | "month" | "day";
export type TimeField = "hour" | "min" | "sec" | "ampm" | "zone";

/** The text of the value, filled with zeros on the left up to the width. */
export const formatInteger = (value: unknown, width: number): string => String(value ?? "").padStart(width, "0");

const twoDigits = (value = 0) => (value < 10 ? formatInteger(value, 2) : value);
const ONE_OR_TWO = "\\d{1,2}";
const TWO = "\\d{2}";

/** Of the tokens that begin alike the longest stands first, here and below. */
const dateTokens: Record<string, Token<DateInfo, DateField>> = {
  dd: { field: "day", reads: TWO, write: (date) => twoDigits(date.day) },
  d: { field: "day", reads: ONE_OR_TWO, write: (date) => date.day },
  yyyy: { field: "year", reads: "\\d{4}", write: (date) => date.year },
  yy: { field: "year", reads: TWO, write: (date) => twoDigits(date.year! % 100) },
  MMMM: { field: "month", reads: "MONTHNAME_FULL", write: (date) => locales.datetime.MONTHNAME_FULL[date.month! - 1] },
  MMM: { field: "month", reads: "MONTHNAME_SHORT", write: (date) => locales.datetime.MONTHNAME_SHORT[date.month! - 1] },
  MM: { field: "month", reads: TWO, write: (date) => twoDigits(date.month) },
  M: { field: "month", reads: ONE_OR_TWO, write: (date) => date.month },
};

const marker: Token<TimeInfo, TimeField> = {
  field: "ampm",
  reads: "AMPM",
  write: ({ hour = 0 }) => (hour < 12 ? locales.datetime.AM_NAME : locales.datetime.PM_NAME),
};
const zone = (letter: string): Token<TimeInfo, TimeField> => ({ field: "zone", reads: "[^]+?", write: () => letter });

const timeTokens: Record<string, Token<TimeInfo, TimeField>> = {
  HH: { field: "hour", reads: TWO, write: (time) => twoDigits(time.hour) },
  H: { field: "hour", reads: ONE_OR_TWO, write: (time) => time.hour },
  hh: { field: "hour", reads: TWO, write: ({ hour = 0 }) => twoDigits(hour % 12 || 12) },
  h: { field: "hour", reads: ONE_OR_TWO, write: ({ hour = 0 }) => hour % 12 || 12 },
  mm: { field: "min", reads: TWO, write: (time) => twoDigits(time.min) },
  m: { field: "min", reads: ONE_OR_TWO, write: ({ min = 0 }) => min },
  ss: { field: "sec", reads: TWO, write: (time) => twoDigits(time.sec) },
  s: { field: "sec", reads: ONE_OR_TWO, write: ({ sec = 0 }) => sec },
  "AM/PM": marker,
  tt: marker,
  a: marker,
  z: zone("z"),
  Z: zone("Z"),
};

/** Answers an operation that splits a format into its pieces, and each format once. */
function splitter<Info, Field>(tokens: Record<string, Token<Info, Field>>, quoted = "") {
  const finder = new RegExp(quoted + Object.keys(tokens).join("|"), "g");
  const known = new Map<string, Piece<Info, Field>[]>();
  return (format: string): readonly Piece<Info, Field>[] => {
    let pieces = known.get(format);
    if (pieces) return pieces;
    pieces = [];
    let end = 0;
    for (const { 0: found, index } of format.matchAll(finder)) {
      if (index > end) pieces.push(format.slice(end, index));
      pieces.push(tokens[found] ?? (found === "''" ? "'" : found.slice(1, -1).replaceAll("''", "'")));
      end = index + found.length;
    }
    if (end < format.length) pieces.push(format.slice(end));
    known.set(format, pieces);
    return pieces;
  };
}

export const splitDate = splitter(dateTokens);
/** In a time format, text between single quotes stands for itself and two quotes for one; date formats don't quote. */
export const splitTime = splitter(timeTokens, "''|'(?:[^']|'')+'|");

/** Turn the direction of the writing, unseen. */
const MARKS = /[\u061c\u200e\u200f]/g;

/** The text with the blanks that a keyboard has, and without marks. */
export const asTyped = (text: string): string => text.replace(MARKS, "").replace(/\s/g, " ");

/** The pattern of a text that people may type so: the server's have special blanks and marks. */
export const typedPattern = (text: string): string =>
  string.regEscape(text).replace(MARKS, "$&?").replace(/\s/g, "\\s");

/**
 * The pattern that reads the format. `names` holds the alternations of the locale's names; a date is found only at the
 * start of a longer text, a time anywhere in it.
 */
export function patternOf<Field extends string>(
  formatStr: string,
  pieces: readonly Piece<any, Field>[],
  names: Record<string, string>,
  atStart: boolean,
): Pattern<Field> {
  const groups: Record<string, number> = {};
  let group = 0;
  let reStr = "";
  for (const piece of pieces) {
    if (typeof piece === "string") {
      reStr += typedPattern(piece);
    } else {
      group++;
      groups[`${piece.field}Index`] ??= group;
      reStr += `(${names[piece.reads] ?? piece.reads})`;
    }
  }
  const reEquals = new RegExp(`^${reStr}$`);
  // The date must not end within a number or a word; one that ends in a full stop or a "日" may have its time right behind.
  const reContains = new RegExp(atStart ? `^${reStr}(?!\\B\\w)` : reStr);
  return { ...groups, formatStr, reStr, reEquals, reContains } as Pattern<Field>;
}

function write<Info>(info: Info, pieces: readonly Piece<Info, string>[]): string {
  let text = "";
  for (const piece of pieces) text += typeof piece === "string" ? piece : (piece.write(info) ?? "");
  return text;
}

/** The date in the format; empty without a date or a format. */
export const formatDateInfo = (date?: DateInfo | null, format?: string | null): string =>
  date && format ? write(date, splitDate(format)) : "";

/** The time in the format; empty without a time or a format. */
export const formatTimeInfo = (time?: TimeInfo | null, format?: string | null): string =>
  time && format ? write(time, splitTime(format)) : "";
