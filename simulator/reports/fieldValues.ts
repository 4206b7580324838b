/** What people type and choose in the controls of fields and cells, and what these show of it. */
import { DTP } from "../../src/core/locale/exprCodes";
import { string } from "../../src/core/util/string";
import type { ControlConfig } from "../../src/grid/edit/controls/DICConfig";
import { formatNumber, parseNumber, readWhen, toEnglish, writeWhen } from "./language";

const NUMBERS: readonly unknown[] = [DTP.INTEGER, DTP.DOUBLE];
const [TEXT_FIELD, TOGGLE] = [1, 7];

/** The raw value of an edit. Of numbers, only those of text fields come in the phone's language. */
export function readEdited({ t, dt }: Partial<ControlConfig>, text: string): string {
  const isTyped = t === TEXT_FIELD && NUMBERS.includes(dt);
  const number = isTyped && text ? parseNumber(toEnglish(text)) : Number.NaN;
  return Number.isNaN(number) ? readWhen(text, dt) : String(number);
}

/** The field's text, as markup, and its raw value. Nobody hears of a password. */
export function writeField({ t, dt, vls, psw }: ControlConfig, value: string) {
  if (psw) return { v: "", rv: "" };
  const name = t !== TOGGLE && vls?.find(({ v }) => String(v) === value)?.n;
  const isNumber = NUMBERS.includes(dt) && value !== "";
  const shown = isNumber ? formatNumber(Number(value), "0.##########") : writeWhen(value, dt);
  return { v: string.encodeHtmlString(name || shown, true), rv: isNumber ? value : shown };
}
