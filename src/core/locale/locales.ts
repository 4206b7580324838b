/**
 * The locale tables: names, patterns and messages that numbers, dates, filter expressions and validation read. The
 * month names and the forms of numbers and dates are the phone's, the other texts are looked up once, here; the server
 * may replace whole tables.
 */
import { mobileApp } from "../bridges";
import { publish, zorvquib } from "../root";
import { hash } from "../util/hash";
import { desc, requiresDescs } from "./descriptors";
import { NUMBER_DTPS } from "./exprCodes";
import { phoneForms } from "./phoneForms";

/** A choice in a filter expression. */
export interface Operator {
  /** The operator's id; for a qualification its function type and function id, joined by a comma. */
  did: string;
  /** The name shown. */
  n: string;
  /** Function type: 1 plain, 2 rank, 3 percent. The expression constants rewrite it. */
  t?: number | string;
  /** Function type, as it was made. */
  tp?: number;
}

export interface NamedColor {
  n: string;
  v: string;
}

const ENGLISH_MONTHS = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];

// One request brings every text that is looked up below, where the page has a server of its own.
requiresDescs(
  ...[521, 522, 523, 524, 525, 526, 529, 530, 534, 535, 546, 547, 587, 686, 687, 688, 696, 746, 1101, 1102],
  ...[1956, 1957, 1958, 1959, 1960, 1961, 1962, 1963, 1964, 1965, 1966, 1967, 2171, 2202, 2203, 2204, 2219, 2220],
  ...[2784, 2785, 2786, 2795, 2796, 3086, 3344, 3852, 3853, 3854, 3855, 3856, 3857, 3858, 3859, 3860, 3861, 3862],
  ...[3863, 3945, 3946, 4406, 4407, 5282, 5283, 5924, 5925, 6076, 6077, 6078, 6079, 6080, 6081, 6082, 7899, 7900],
  ...[7901, 7902, 7903, 9379, 9380, 9381, 9382, 9383, 9384, 9385, 12298, 13889, 13890, 13896, 13897],
);

const app = mobileApp();
/** The phone's web view has the phone's language. */
const forms = app && phoneForms(navigator.language);

const datetime = {
  /** January first, in the phone's language. */
  MONTHNAME_SHORT: ENGLISH_MONTHS.map((name, month) => app?.getShortMonthName?.(month) ?? name.slice(0, 3)),
  MONTHNAME_FULL: ENGLISH_MONTHS.map((name, month) => app?.getFullMonthName?.(month) ?? name),
  /** Sunday first. */
  dayShortNames: ["S", "M", "T", "W", "T", "F", "S"],
  dayNames: [
    desc(9379, "Sunday"),
    desc(9380, "Monday"),
    desc(9381, "Tuesday"),
    desc(9382, "Wednesday"),
    desc(9383, "Thursday"),
    desc(9384, "Friday"),
    desc(9385, "Saturday"),
  ],
  DATEINPUTFORMATS: ["M/d/yy", "M/d/yyyy", "MMM d, yy"],
  TIMEINPUTFORMATS: ["h:mm a", "H:mm", "h:mm:ss a", "H:mm:ss", "h:mm:ss a z"],
  DATEOUTPUTFORMAT: "M/d/yyyy",
  TIMEOUTPUTFORMAT: "h:mm:ss a",
  DATEDISPLAYFORMAT: "M/d/yy",
  TIMEDISPLAYFORMAT: "h:mm:ss",
  AM_NAME: "AM",
  PM_NAME: "PM",
  /** Its last two digits are the last two-digit year that belongs to the 2000s. */
  TWODIGITYEARSTART: "2029",
  ...forms?.datetime,
};

const number = {
  NUMBERINPUTFORMATS: { "0": "#,##0.###" } as Record<string, string>,
  INTEGERINPUTFORMATS: { "0": "#,##0" } as Record<string, string>,
  NUMBEROUTPUTFORMAT: "#0.##########",
  INTEGEROUTPUTFORMAT: "#0",
  DECIMALSEPARATOR: ".",
  THOUSANDSEPARATOR: ",",
  ...forms?.number,
};

/** Qualification operator → descriptor id, default name and what follows the name. */
const QUALIFICATIONS: Record<string, [id: number, name: string, suffix?: string]> = {
  "1,6": [2795, "Equals"],
  "1,7": [2796, "Does not equal"],
  "1,8": [521, "Greater than"],
  "1,10": [522, "Greater than or equal to"],
  "1,9": [523, "Less than"],
  "1,11": [524, "Less than or equal to"],
  "1,17": [696, "Between"],
  "1,44": [746, "Not between"],
  "1,76": [686, "Contains"],
  "1,79": [2784, "Does not contain"],
  "1,77": [687, "Begins with"],
  "1,80": [2785, "Does not begin with"],
  "1,78": [688, "Ends with"],
  "1,81": [2786, "Does not end with"],
  "1,18": [525, "Like"],
  "1,43": [526, "Not Like"],
  "1,54": [2202, "Is Null"],
  "1,55": [2203, "Is Not Null"],
  "1,22": [587, "In"],
  "1,57": [2204, "Not In"],
  "2,1": [529, "Highest"],
  "2,2": [530, "Lowest"],
  "3,1": [4407, "Highest %"],
  "3,2": [4406, "Lowest %"],
  "2,13": [13897, "Rank between highest"],
  "2,4": [1101, "Exclude highest"],
  "2,3": [13896, "Rank between lowest"],
  "2,5": [1102, "Exclude lowest"],
  "3,13": [13890, "Between highest", "%"],
  "3,4": [1101, "Exclude highest", "%"],
  "3,3": [13889, "Between lowest", "%"],
  "3,5": [1102, "Exclude lowest", "%"],
};

function qualification(did: string, [id, name, suffix = ""] = QUALIFICATIONS[did]!): Operator {
  const type = Number(did[0]);
  return { did, n: desc(id, name) + suffix, t: type, tp: type };
}

/** Records of its own for every list, from operators separated by blanks. */
const qualifications = (dids: string): Operator[] => dids.split(" ").map((did) => qualification(did));

const expression = {
  METRICVALIDATIONLEVEL: "0",
  PRESERVEWHITESPACE: false,
  Include: [
    { did: "1", n: desc(3945, "Include") },
    { did: "2", n: desc(3946, "Exclude") },
  ] as Operator[],
  BranchQual: [
    { did: "19", n: desc(5282, "AND") },
    { did: "20", n: desc(5283, "OR") },
    { did: "21", n: desc(12298, "NOT") },
    { did: "19_21", n: desc(5924, "AND NOT") },
    { did: "20_21", n: desc(5925, "OR NOT") },
  ] as Operator[],
  RootOperator: [
    { did: "19", n: desc(534, "All selections") },
    { did: "20", n: desc(535, "Any selection") },
  ] as Operator[],
  ExprType: [
    { did: "2", n: desc(546, "Qualify") },
    { did: "5", n: desc(547, "Select") },
  ] as Operator[],
  DimtyLevels: [
    { did: "1", n: desc(2171, "Default") },
    { did: "2", n: desc(3086, "Metric") },
    { did: "3", n: desc(3344, "Report") },
  ] as Operator[],
  Attribute: qualifications(
    "1,6 1,7 1,8 1,10 1,9 1,11 1,17 1,44 1,76 1,79 1,77 1,80 1,78 1,81 1,18 1,43 1,54 1,55 1,22 1,57",
  ),
  Metric: qualifications("1,6 1,7 1,8 1,10 1,9 1,11 1,17 1,44 1,54 1,55 1,22 1,57 2,1 2,2 3,1 3,2"),
  MetricRP: qualifications("2,13 2,4 2,3 2,5 3,13 3,4 3,3 3,5"),
  MDXAttribute: qualifications("1,6 1,7 1,8 1,10 1,9 1,11 1,17 1,44 1,22 1,57"),
  MDXMetric: qualifications("1,6 1,7 1,8 1,10 1,9 1,11 1,17"),
  SAPAttribute: qualifications("1,6 1,7 1,22 1,57 1,8 1,10 1,9 1,11 1,17"),
  Element: [qualification("1,22", [2219, "In List"]), qualification("1,57", [2220, "Not In List"])],
};

/** The validation code fills the markers: "#" a data type or the rejected value, "##" the minimum, "###" the maximum. */
const validation = {
  requiredFieldError: desc(6078, "This field is required."),
  invalidCharError: desc(7899, "This field contains invalid characters for #."),
  invalidDateStringError: desc(7900, "This field contains invalid date/time string."),
  invalidNumericFormatError: desc(7901, "This field contains numeric value with incorrect format."),
  outofRangeError: desc(6079, "This field should be # between ## and ###."),
  noLessMinError: desc(6081, "This field should be # greater than or equal to ##."),
  noGreaterMaxError: desc(6080, "This field should be # less than or equal to ###."),
  failRegexTestError: desc(6082, "This field failed regular expression validation."),
  invalidValueInListError: desc(7902, "One of the value (#) in this list is not valid."),
  integerDataType: desc(6076, "an Integer value"),
  numericDataType: desc(6077, "a Number value"),
  dateDataType: desc(7903, "a Date/Time value"),
};

const PALETTE = `
  Black #000000, Brown #993300, Olive Green #333300, Dark Green #003300, Dark Teal #003366, Dark Blue #000080,
  Indigo #333399, Grey-80% #333333, Dark Red #800000, Orange #FF6600, Dark Yellow #808000, Green #008000, Teal #008080,
  Blue #0000FF, Blue-Grey #666699, Grey-50% #808080, Red #FF0000, Light Orange #FF9900, Lime #99CC00, Sea Green #339966,
  Aqua #33CCCC, Light Blue #3366FF, Violet #800080, Grey-40% #969696, Pink #FF00FF, Gold #FFCC00, Yellow #FFFF00,
  Bright Green #00FF00, Turquoise #00FFFF, Sky Blue #00CCFF, Plum #993366, Grey-25% #C0C0C0, Rose #FF99CC, Tan #FFCC99,
  Light Yellow #FFFF99, Light Green #CCFFCC, Light Turquoise #CCFFFF, Pale Blue #99CCFF, Lavender #CC99FF, White #ffffff`;

const color = {
  colors: PALETTE.split(",").map((entry): NamedColor => {
    const [n, v] = entry.trim().split(" #") as [string, string];
    return { n, v: `#${v}` };
  }),
  userPalette: ["#F00E0E", "#080000", "#E81A1A", "#6E0909", "#4F2828", "#141212", "#D60202", "#C40404"].map(
    (v): NamedColor => ({ n: v, v }),
  ),
};

/** Stands between the values of a list that is one text. Between numbers it is another sign than the one before decimals. */
export function listSeparator(dtp?: number | null): string {
  const separator = zorvquib.global.zorvConfig?.listSep || ";";
  return separator === locales.number.DECIMALSEPARATOR && NUMBER_DTPS.has(Number(dtp)) ? ";" : separator;
}

function fillGaps<T extends object>(table: T, own: T): void {
  for (const name in own) table[name] ||= own[name];
}

export type DateTimeTable = typeof datetime;

export const locales = publish("zorvquib.locales", {
  /** Whether `load` has succeeded. */
  isLoaded: false as boolean,
  datetime,
  number,
  expression,
  validation,
  color,

  /** Fetches the server's locale tables once; `onLoaded` runs when they are there, and never when that fails. */
  load(onLoaded?: () => void): void {
    if (locales.isLoaded) {
      onLoaded?.();
      return;
    }
    const { zorvConfig: config, zorvApp } = zorvquib.global;
    const params: Record<string, string> = { taskId: "getLocaleInfo" };
    if (config?.isAddSessionState && zorvApp?.sessionState) params["sessionState"] = zorvApp.sessionState;
    const callbacks = {
      success(answer: object) {
        locales.update(answer);
        onLoaded?.();
        locales.isLoaded = true;
      },
      failure(request: { getResponseHeader(name: string): string | null }) {
        zorvquib.global.alert(request.getResponseHeader("X-ZORV-TaskFailureMsg"));
      },
    };
    zorvquib.xhr.request("POST", config?.taskURL, callbacks, params);
  },

  /** Replaces whole tables by those of a server's answer; tables that it lacks stay. */
  update(answer?: object | null): void {
    if (!answer) return;
    const before = locales.expression;
    // Anything but a table would break what reads the table of that name.
    const tables = Object.entries(hash.obj2array(answer)).filter(([, value]) => value && typeof value === "object");
    hash.copy(Object.fromEntries(tables), locales);
    // What every number and date is read and written with may be missing. The page's own separators could contradict the
    // one that is there, and its own input formats the order of day and month.
    const { number: numbers, datetime: dates } = locales;
    numbers.DECIMALSEPARATOR ||= ".";
    numbers.THOUSANDSEPARATOR ??= "";
    dates.DATEINPUTFORMATS ??= [];
    fillGaps(dates, datetime);
    fillGaps(locales.validation, validation);
    // The expression constants hold lists made from the table.
    if (locales.expression !== before) zorvquib.expr?.onLocaleUpdated();
  },
});
