/** What the fields of documents hold, and how people of a language type and read it. */
import { DTP } from "../../src/core/locale/exprCodes";
import { string } from "../../src/core/util/string";
import type { ControlConfig } from "../../src/grid/edit/controls/DICConfig";
import { parseNumber, toEnglish } from "./table";

const NUMBERS: readonly unknown[] = [DTP.INTEGER, DTP.DOUBLE];
const [TEXT_FIELD, TOGGLE, TEXT_AREA] = [1, 7, 8];

/** The raw value of an edit: numbers that are typed come in the language's form. */
export function readField({ t, dt }: ControlConfig, text: string, locale: string): string {
  const isTyped = NUMBERS.includes(dt) && [TEXT_FIELD, TEXT_AREA].includes(t);
  const number = isTyped && text ? parseNumber(toEnglish(text, locale)) : Number.NaN;
  return Number.isNaN(number) ? text : String(number);
}

/** The field's text, as markup, and its raw value. Nobody hears of a password. */
export function writeField({ t, dt, vls, psw }: ControlConfig, value: string, locale: string) {
  if (psw) return { v: "", rv: "" };
  const name = t !== TOGGLE && vls?.find(({ v }) => String(v) === value)?.n;
  const number = NUMBERS.includes(dt) && value ? Number(value) : Number.NaN;
  const shown = Number.isNaN(number)
    ? value
    : number.toLocaleString(locale, { useGrouping: false, maximumFractionDigits: 10 });
  return { v: string.encodeHtmlString(name || shown, true), rv: value };
}
