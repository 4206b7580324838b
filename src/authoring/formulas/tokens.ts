/** The tokens of a formula: what they hold, and how typing changes them. */
import { zorvquib } from "../../core/root";

/** Object types of the server that formulas deal with. */
export const OBJECT = { METRIC: 4, FUNCTION: 11, ATTRIBUTE: 12, FORM: 21 } as const;

/** A server object, as searches and drags bring it. */
export interface FormulaObject {
  did?: string;
  n?: string;
  t?: number | string;
  st?: number;
  /** An attribute's forms. */
  fs?: AttributeForm[];
  /** The attribute is derived. */
  da?: unknown;
  [member: string]: any;
}

export interface AttributeForm {
  fid?: string;
  /** The id that the metadata gives it, where it has one of its own. */
  fmdid?: string;
  fnm?: string;
  /** Reports offer it. */
  obf?: unknown;
  [member: string]: any;
}

export interface Token {
  /** The text. The server may send numbers. */
  v?: string | number;
  /** One of `TYPE`; absent for what was typed. */
  tp?: number | string;
  lv?: number;
  /** -1: the server can't make anything of it; 1: changed here. */
  sta?: number;
  /** The object that it stands for. */
  oi?: FormulaObject;
  /** It stands for an object that it doesn't carry. */
  rfd?: unknown;
  /** An id that belongs to the text; with `extp` 8 that of an attribute's form. */
  exv?: string;
  extp?: number;
  /** Typed or changed since the server has seen the formula. */
  isNew?: boolean;
  isDelimiter?: boolean;
  /** A form of an attribute is being typed behind "@"; `at` is the attribute when `oi` is gone. */
  ift?: boolean;
  at?: FormulaObject;
  [member: string]: any;
}

export const TYPE = {
  TEXT: 2,
  START: 33,
  OTHER_START: 37,
  END: -1,
  SORT_ORDER: 259,
  CONSTANT: 261,
  OPERATOR: 289,
} as const;

const DELIMITER = /^[(){}\-+*/<>|~,]$/;
/** Char, varchar and long varchar. */
export const QUOTABLE_DATATYPES: Record<number, true> = { 8: true, 9: true, 10: true };

/** What stands between the arguments of a function, where a comma may be that of a number. */
export const argDelimiter: string = zorvquib.global.zorvConfig?.decimalSep === "," ? ";" : ",";

export const isDelimiterText = (text: string): boolean => DELIMITER.test(text);
/** In what is typed, a semicolon between arguments ends a name as well. In a paste it may belong to one. */
export const endsName = (text: string): boolean => text === argDelimiter || isDelimiterText(text);
export const textOf = ({ v }: Token): string => `${v ?? ""}`;
export const isDelimiter = (token: Token): boolean => !!token.isDelimiter || endsName(textOf(token));
export const isObject = ({ oi, rfd }: Token): boolean => !!(oi || rfd);
export const isAttribute = (object?: FormulaObject): boolean => object?.t === OBJECT.ATTRIBUTE;

/** A name as formulas write it. */
export function brackets(name?: string): string {
  return name && /[ @(){}\-+*/<>|~,]/.test(name) ? `[${name}]` : (name ?? "");
}

/** The text of an attribute with one of its forms; without a form it waits for one. */
export const formText = (attribute?: FormulaObject, form = ""): string => `${brackets(attribute?.n)}@${brackets(form)}`;

export function quotes(dataType: number, value: string): string {
  return QUOTABLE_DATATYPES[dataType] && !/^".*"$/.test(value) ? `"${value}"` : value;
}

export function unquotes({ tp }: Token, value: string, dataType?: number): string {
  const isQuoted = Number(tp) === TYPE.CONSTANT && (dataType === undefined || QUOTABLE_DATATYPES[dataType]);
  if (!isQuoted || value.length < 2) return value;
  const inner = value.slice(1, -1);
  return inner && !inner.trim() ? value : inner;
}

export const newText = (v: string): Token => ({ v, isNew: true });
/** A token for one typed character. */
export const newCharacter = (v: string): Token => (endsName(v) ? { v, isDelimiter: true, isNew: true } : newText(v));

export function splitToken(token: Token, offset: number): [Token, Token] {
  const text = textOf(token);
  return [newText(text.slice(0, offset)), newText(text.slice(offset))];
}

export const mergeTokens = (first: Token, second: Token): Token => newText(textOf(first) + textOf(second));

/** Takes away what only held for the former text. */
function forget(token: Token): void {
  for (const name of ["oi", "rfd", "at", "exv", "extp", "tp", "ift"]) delete token[name];
}

/** Replaces characters, by default all from the start on. What is changed is text again, whatever it stood for. */
export function spliceToken(token: Token, start: number, count?: number, inserted = ""): void {
  const text = textOf(token);
  const attribute = isAttribute(token.oi) ? token.oi : token.at;
  forget(token);
  token.v = text.slice(0, start) + inserted + (count === undefined ? "" : text.slice(start + count));
  token.sta = 1;
  token.isNew = true;
  token.ift = !!attribute && token.v.includes("@");
  if (token.ift) token.at = attribute;
}

/** Makes the token stand for an object. */
export function setObject(token: Token, object: FormulaObject): void {
  forget(token);
  Object.assign(token, { v: brackets(object.n), oi: object, sta: 1, isNew: true });
}

/** Completes the reference to an attribute's form. */
export function setForm(token: Token, form: FormulaObject): void {
  const attribute = token.oi ?? token.at;
  const v = formText(attribute, form.n);
  Object.assign(token, { v, exv: form.did, extp: 8, sta: 1, oi: attribute, isNew: true });
  delete token.at;
}
