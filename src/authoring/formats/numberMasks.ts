/** Makes the masks that the number formatter offers. */
import { num } from "../../core/locale/num";
import type { Option } from "./FormatDefinition";
import { setAside } from "./NumberFormatUtility";

export const CONDENSE = '[>=1000000]#,##0,,"M";[>=1000]#,##0,"K";0';

/** Where the currency symbol stands: 0 and 2 before the number, 1 and 3 behind it; the last two with a blank between. */
const [RIGHT, LEFT_APART, RIGHT_APART] = [1, 2, 3];

interface Wishes {
  /** Decimal places. */
  places: number;
  /** Without separators of thousands. */
  isPlain?: boolean;
  position?: number;
  symbol?: string;
}

const digits = (count: number, base: number): string =>
  count > 0 ? `.${Array.from({ length: count }, (_, index) => index % base).join("")}` : "";
const zeros = (count: number): string => (count > 0 ? `.${"0".repeat(count)}` : "");

/** One of the offered forms of negative numbers, as the wishes change it. */
export function adjustNegative({ n, v, f = "", r }: Option, { places, isPlain, position, symbol }: Wishes): Option {
  let [text, mask] = [n, f];
  if (isPlain) [text, mask] = [text.replaceAll(",", ""), mask.replaceAll(",", "")];
  if (position === RIGHT || position === RIGHT_APART) {
    const sign = position === RIGHT ? "$" : " $";
    text = text.replace("$", "").replace(/\.\d\d/g, (part) => part + sign);
    mask = mask.replaceAll('"$"', "").replace(/\.\d\d/g, (part) => `${part}"${sign}"`);
  } else if (position === LEFT_APART) [text, mask] = [text.replaceAll("$", "$ "), mask.replaceAll("$", "$ ")];
  text = text.replace(/\.\d\d/g, digits(places, 9));
  mask = mask.replace(/\.\d\d/g, zeros(places));
  if (symbol && symbol !== "$") {
    // A quotation mark would end the literal that the symbol is.
    const literal = symbol.replaceAll('"', "");
    [text, mask] = [text.split("$").join(literal), mask.split("$").join(literal)];
  }
  return { n: text, v, f: mask, ...(r && { r }) };
}

export const getScientific = (places: number) => ({
  n: `1${digits(places, 10)}E+03`,
  f: `0${zeros(places)}E+0#`,
});

/** Gives a mask more or fewer decimal places. Literals, conditions and colours stay as they are. */
export function shiftDecimals(mask: string, step: number): string {
  const { rest, restore } = setAside(mask, /"[^"]*"|\[[^\]]*\]/g);
  const units = /\d(?!\d|,\d)/g;
  const places = num.getDecimalLength(rest);
  const point = rest.indexOf(".");
  const unit = (point > 0 ? rest[point - 1] : rest.match(units)?.[0]) ?? "0";
  const changed = unit + zeros(places + step);
  return restore(rest.replace(places ? /\d\.\d+/g : units, () => changed));
}
