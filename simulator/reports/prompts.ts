/** Questions of every kind, beside the one for the countries, and what their answers make of the report. */
import { FN, FNT } from "../../src/core/locale/exprCodes";
import type { PromptRecord } from "../../src/filtering/prompts/WebPrompt";
import type { Choice } from "./choices";
import { formatNumber, parseNumber, toEnglish, writeWhen } from "./language";
import type { Shape } from "./pivot";
import type { Table } from "./table";

const INTEGER = 1;
const NUMBER = 6;
const TEXT = 8;
const DATE = 14;
const MOMENT = 16;
const FLAG = 24;

/** The days of some years, among which people choose in a calendar. */
export const days: Table = {
  rows: Array.from({ length: 6000 }, (_, n) => ({ date: new Date(2020, 0, 1 + n) })),
  attributes: [
    {
      id: "calendar-day",
      name: "Day",
      key: ({ date }) => date.getTime(),
      forms: [{ id: "date", name: "Date", source: "date", type: 8 }],
    },
  ],
  metrics: [],
};

const ask = (
  pin: number,
  ttl: string,
  mn: string,
  datatp: number,
  properties: Record<string, string>,
  more: PromptRecord = {},
): PromptRecord => ({
  ...{ ptp: 1, dptp: 1, pin, ttl, mn, datatp, min: "", max: "", hasAns: false, ...more },
  loc: { pin, did: `question-${pin}`, t: 10 },
  prs: Object.entries(properties).map(([n, v]) => ({ n, v })),
});

const COUNTRY = { did: "country", n: "Country", t: 12 };
const FILMS = { did: "title", n: "Title", t: 12 };

const [WITHOUT, POPULATION, LIFE, CHILDREN, TOTALS, FROM, UNTIL] = [2, 3, 4, 5, 6, 7, 8];

export const otherQuestions = (): PromptRecord[] => [
  ask(WITHOUT, "Names to leave out", "", TEXT, { DisplayStyle: "Text box" }, { max: "40" }),
  ask(
    POPULATION,
    "Least population in millions",
    "Smaller countries are left out",
    NUMBER,
    { DisplayStyle: "Text box" },
    { min: "0", max: "1500", reqd: true, ans: { text: "10" } },
  ),
  ask(
    LIFE,
    "Least life expectancy",
    "In years",
    INTEGER,
    { DisplayStyle: "Stepper", Interval: "5" },
    { min: "0", max: "80" },
  ),
  ask(
    CHILDREN,
    "Most children per woman",
    "",
    NUMBER,
    { DisplayStyle: "Slider", Interval: "0.5" },
    // Servers write numbers with a point or as the phone's language does.
    { min: "0.5", max: formatNumber(9.5, "0.0"), ans: { text: formatNumber(8.5, "0.0") } },
  ),
  ask(TOTALS, "Totals", "Adds a row for each region", FLAG, { DisplayStyle: "Switch" }, { ans: { text: "1" } }),
  ask(FROM, "From", "", DATE, { DisplayStyle: "Text box" }, { ans: { text: writeWhen("1/5/2005", DATE) } }),
  ask(
    UNTIL,
    "Until",
    "",
    DATE,
    { DisplayStyle: "Text box", ShowTime: "-1", Interval: "5" },
    { ans: { text: writeWhen("12/31/2005 11:59:59 PM", MOMENT) } },
  ),
  ask(9, "Try the scanner", "", TEXT, { DisplayStyle: "Barcode" }),
  ask(10, "Latitude", "", NUMBER, { DisplayStyle: "GeoLocation", GeographicCoordinate: "0" }, { ans: { text: "" } }),
  ask(11, "Longitude", "", NUMBER, { DisplayStyle: "GeoLocation", GeographicCoordinate: "1" }, { ans: { text: "" } }),
  ask(13, "Try to scan several", "", TEXT, { DisplayStyle: "Barcode" }, { ptp: 2, dptp: 2, orgn: COUNTRY }),
  ask(
    12,
    "Try the calendar",
    "Days until today",
    DATE,
    { DisplayStyle: "Calendar", LocalizedMaxDate: writeWhen(new Date().toLocaleDateString("en-US"), DATE) },
    { ptp: 2, dptp: 2, orgn: { did: "calendar-day", n: "Day", t: 12, dateFormID: "date" } },
  ),
  ask(16, "Try the place where you are", "", TEXT, { DisplayStyle: "GeoLocation" }, { ptp: 2, dptp: 2, orgn: COUNTRY }),
  ask(14, "Try a long list", "Some names take two lines", TEXT, {}, { ptp: 2, dptp: 2, orgn: FILMS }),
  ask(15, "Try a single choice", "", TEXT, {}, { ptp: 2, dptp: 2, orgn: FILMS, max: "1" }),
];

const onMetric = (metric: string, f: number, limit: number): Choice => ({
  metric,
  include: true,
  condition: { f, ft: FNT.DEF, constants: [String(limit)] },
});

const YEARS = Array.from({ length: 11 }, (_, count) => 1955 + 5 * count);
/** The years on that side of a date, whatever its language. */
const years = (day: string, isWanted: (year: number, limit: number) => boolean): Choice => ({
  attribute: "year",
  include: true,
  elements: YEARS.filter((year) => isWanted(year, Number(/\d{4}/.exec(day)))).map((year) => `h${year};year`),
});

/** Question → what its answer lets through. */
const CHOICES: Record<number, (answer: string, number: number) => Choice> = {
  [WITHOUT]: (text) => ({ attribute: "country", include: false, texts: [text] }),
  [POPULATION]: (_, millions) => onMetric("population", FN.GREATER_EQUAL, millions * 1e6),
  [LIFE]: (_, least) => onMetric("life", FN.GREATER_EQUAL, least),
  [CHILDREN]: (_, most) => onMetric("fertility", FN.LESS_EQUAL, most),
  [FROM]: (day) => years(day, (year, first) => year >= first),
  [UNTIL]: (day) => years(day, (year, last) => year <= last),
};

/** What the answers, by the numbers of their questions, make of the report. */
export function heedAnswers(shape: Shape, answers: ReadonlyMap<number, string>): Shape {
  const choices = Object.entries(CHOICES).flatMap(([pin, choose]) => {
    const answer = answers.get(Number(pin));
    return answer ? [[`question-${pin}`, choose(answer, parseNumber(toEnglish(answer)))]] : [];
  });
  return { ...shape, choices: Object.fromEntries(choices), totals: answers.get(TOTALS) === "1" ? ["country"] : [] };
}
