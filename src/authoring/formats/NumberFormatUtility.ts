/** Shows what a mask makes of a sample. */
import { locales } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import { publish } from "../../core/root";

/** Takes parts out of a text, and puts them back: a place holder has neither letters nor digits nor points. */
export function setAside(text: string, parts: RegExp): { rest: string; restore(changed: string): string } {
  const taken: string[] = [];
  const rest = text.replace(parts, (part) => {
    taken.push(part);
    return "\u0001";
  });
  return { rest, restore: (changed) => changed.replace(/\u0001/g, () => taken.shift() ?? "") };
}

const LITERALS = /"[^"]*"/g;

/** The 10th of July, four seconds past 8:07, in this month and year. */
function sampleOf(run: string): string {
  const count = run.length;
  const today = new Date();
  const { MONTHNAME_FULL, MONTHNAME_SHORT, dayNames } = locales.datetime;
  switch (run[0]) {
    case "y":
      return String(today.getFullYear()).slice(count > 2 ? 0 : -2);
    case "m":
      if (count > 2) return (count > 3 ? MONTHNAME_FULL : MONTHNAME_SHORT)[today.getMonth()];
      return count === 2 ? "07" : "7";
    case "d":
      if (count > 2) return count > 3 ? dayNames[today.getDay()] : "Mon";
      return count === 2 ? "10" : "1";
    default: {
      const digit = run[0] === "h" ? "8" : "4";
      return `0${digit}`.repeat(count >> 1) + (count % 2 ? digit : "");
    }
  }
}

export const NumberFormatUtility = publish("zorvquib.qx.util.NumberFormatUtility", {
  /** `isDate` takes the mask for that of a date whatever it holds. */
  applyFormatToNumber(mask: string, value: any, isDate?: unknown): any {
    const { rest, restore } = setAside(mask, LITERALS);
    if (isDate || /[mydhs]/.test(rest)) return restore(rest.replace(/m+|y+|d+|h+|s+/g, sampleOf));
    return num.isNumeric(value) ? num.formatByMask(mask, num.parseNumeric(value)) : value;
  },
});
