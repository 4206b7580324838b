/** The markup of months in a column. Months count from 0 here. */
import { scriptClass } from "../../../core/classes";
import { locales } from "../../../core/locale/locales";
import { Base } from "../../../core/Obj";
import { string } from "../../../core/util/string";

export interface MonthOptions {
  /** Days of the neighbouring months show their numbers too. */
  incl?: boolean;
  /** Always six weeks. */
  showAddlWeek?: boolean;
  /** A template for a day, in place of the plain one: "{@attributes}" and "{@day}". */
  mkp?: string;
}

export interface MonthOfYear {
  m: number;
  y: number;
}

/** Ends the floating of the elements before it. */
const CLEARING = `<div class="clearingDiv"></div>`;
const DAY = "<div{@attributes}>{@day}</div>";
const MONTH = "zorvquib-CalendarMV";

@scriptClass("zorvquib.android.ui.CalendarMarkupBuilder")
export class CalendarMarkupBuilder extends Base {
  getHeaderHTML(): string {
    return "";
  }

  getContentHTML(_from: MonthOfYear, _to: MonthOfYear, _options?: MonthOptions): string {
    return "";
  }

  /** One element for each day, from the Sunday on or before the 1st to the end of the last week. */
  getSingleMonthHelper(month: number, year: number, { incl, showAddlWeek, mkp = DAY }: MonthOptions = {}): string {
    const before = new Date(year, month, 1).getDay();
    const length = new Date(year, month + 1, 0).getDate();
    const cells = showAddlWeek ? 42 : Math.ceil((before + length) / 7) * 7;
    let markup = "";
    for (let cell = 0; cell < cells; cell++) {
      const day = new Date(year, month, cell - before + 1).getDate();
      const isOwn = cell >= before && cell < before + length;
      markup += string.apply(mkp, { attributes: isOwn ? ` d="${day}"` : "", day: isOwn || incl ? day : "" });
    }
    return markup + CLEARING;
  }
}

/** Writes whole years, each month below its name. */
@scriptClass("zorvquib.android.large.ui.CalendarMarkupBuilder")
export class LargeCalendarMarkupBuilder extends CalendarMarkupBuilder {
  /** The weekdays, by their first letters. */
  override getHeaderHTML(): string {
    const cells = locales.datetime.dayNames!.map((name) => `<div>${string.toMarkup(name.slice(0, 3))}</div>`);
    return cells.join("") + CLEARING;
  }

  override getContentHTML(from: MonthOfYear, to: MonthOfYear, options?: MonthOptions): string {
    let markup = "";
    for (let at = from.y * 12 + from.m; at <= to.y * 12 + to.m; at++) {
      const [m, y] = [at % 12, Math.floor(at / 12)];
      const name = string.toMarkup(locales.datetime.MONTHNAME_SHORT![m]);
      markup +=
        `<div class="${MONTH}-Container" m="${m + 1}" y="${y}"><div class="${MONTH}-MonthLabel">${name}<br>${y}</div>` +
        `<div class="${MONTH}-DatesList">${this.getSingleMonthHelper(m, y, options)}</div>${CLEARING}</div>`;
    }
    return markup + CLEARING;
  }
}
