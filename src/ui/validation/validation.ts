/** What the checks of typed texts share: their codes, their patterns, and checks for addresses and numbers of people. */
import { desc } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { publish } from "../../core/root";

/** The outcome of a check. */
export interface Status {
  /** The checked widget. */
  id?: string;
  /** One of `STATUSCODE`: invalid when it is greater than `VALID`. */
  code: number;
  /** What to tell the user; empty when the text is valid. */
  msg: string;
}

/** Checks a text without the blanks at its ends; nothing stands for a valid one. */
export type Validator = (this: any, text: string) => { code: number; msg: string } | null | undefined;

export type Kind = "integer" | "number" | "bigNumber" | "text" | "date";

/** What the data types of the server have in common for a check. Those that are missing here get none. */
const KINDS: Record<Kind, readonly number[]> = {
  integer: [DTP.INTEGER, DTP.UNSIGNED],
  number: [DTP.NUMERIC, DTP.DECIMAL, DTP.REAL, DTP.DOUBLE, DTP.FLOAT, DTP.SHORT, DTP.LONG],
  /** Beyond what the page counts exactly. The last one is a whole number of 64 bits. */
  bigNumber: [DTP.BIGDECIMAL, 34],
  text: [DTP.CHAR, DTP.VARCHAR, DTP.LONGVARCHAR, 17, 18, DTP.MBCHAR, DTP.PATTERN],
  date: [DTP.DATE, DTP.TIME, DTP.TIMESTAMP],
};

export const kindOf = (dtp: unknown): Kind | undefined =>
  (Object.keys(KINDS) as Kind[]).find((kind) => KINDS[kind].includes(Number(dtp)));

const STATUSCODE = {
  UNKNOWN: -1,
  VALID: 0,
  INVALID: 1,
  INVALID_EMPTY: 2,
  INVALID_CHAR: 3,
  INVALID_OUTOFRANGE: 4,
  INVALID_REGEX: 5,
  /** For the validators of owners. */
  INVALID_VALIDATOR: 6,
  INVALID_BAD_NUMERICFORMAT: 7,
  INVALID_BAD_DATESTRING: 8,
} as const;

/** When a text is checked: flags that add up. */
const TRIGGER = {
  NONE: 0,
  ONBLUR: 1,
  ONKEYUP: 2,
  /** Whenever the value changes. */
  VALUESET: 4,
  ALL: 7,
} as const;

/** Each matches a whole text. */
const REGEXP = {
  US_ZIP: /^\d{5}(?:[- ]?\d{4})?$/,
  EMAIL_ADDRESS: /^[\w.-]+@(?:[A-Za-z\d-]+\.)+[A-Za-z\d]{2,}$/,
  SOCIAL_SECURITY_NUMBER: /^(?!000|666)\d{3}([\s-]?)(?!00)\d{2}\1(?!0000)\d{4}$/,
  PHONE_NUMBER: /^(?!-)[ \d().+-]+$/,
  FILE_NAME: /^[^:*?"<>|/\\()]+$/,
  FOLDER_PATH_WIN: /^(?:[A-Za-z]:|\\\\[^:*?"<>|/\\]+|[^:*?"<>|/\\]*)(?:\\[^:*?"<>|/\\]+)*\\?$/,
  FOLDER_PATH_UNIX: /^\/?(?:[^:*?"<>|/\\]+\/)*[^:*?"<>|/\\]*$/,
  PRINTER_PATH_SINGLE: /^[^$%:*?"<>|/\\]*$/,
  PRINTER_PATH_MULTIPLE: /^(?:\/|\\\\)[^$%:*?"<>|/\\]+(?:[/\\][^$%:*?"<>|/\\]+)*[/\\]?$/,
} as const;

const isInt = (dtp: unknown): boolean => kindOf(dtp) === "integer";
const isNumeric = (dtp: unknown): boolean => ["number", "bigNumber"].includes(kindOf(dtp)!);
const isString = (dtp: unknown): boolean => kindOf(dtp) === "text";

const invalid = (msg: string) => ({ code: STATUSCODE.INVALID, msg });
const digitsOf = (text: string) => text.replace(/\D/g, "");

/** For a widget whose data type is a number. */
const isNumber = ({ dtp }: { dtp: unknown }): boolean => isInt(dtp) || isNumeric(dtp);

/** Ready for the `validator` of a widget's constraints. */
const VALIDATOR = {
  DEMO(text) {
    const number = Number.parseInt(text, 10);
    const isValid = number === 0 || number === 1 || number > 10;
    return isValid ? undefined : invalid("This field must be either 0, 1 or greater than 10");
  },

  VALIDATE_PHONENO(text) {
    if (digitsOf(text).length < 10) return invalid(desc(9203, "A telephone number must contain at least 10 digits."));
    if (REGEXP.PHONE_NUMBER.test(text)) return undefined;
    return invalid(desc(9204, "The telephone number contains invalid characters."));
  },

  VALIDATE_ZIPCODE(text) {
    if (REGEXP.US_ZIP.test(text)) return undefined;
    if (isNumber(this)) return invalid(desc(9208, "A zip code must be 5 digits or 5+4 digits."));
    return invalid(isString(this.dtp) ? desc(9206, "The zip code is invalid") : "");
  },

  VALIDATE_EMAIL(text) {
    const at = text.indexOf("@");
    if (at < 0) return invalid(desc(9197, "The email address is missing an at sign (@)."));
    if (!text.includes(".", at)) return invalid(desc(9198, "The email address is missing a period on the domain."));
    return REGEXP.EMAIL_ADDRESS.test(text) ? undefined : invalid(desc(9207, "The email address is invalid."));
  },

  VALIDATE_SSN(text) {
    if (isNumber(this) && digitsOf(text).length !== 9) {
      return invalid(desc(9209, "A Social Security Number must be 9 digits."));
    }
    if (REGEXP.SOCIAL_SECURITY_NUMBER.test(text)) return undefined;
    return invalid(desc(9210, "The Social Security Number is invalid."));
  },
} satisfies Record<string, Validator>;

export const validation = publish("zorvquib.validation", {
  STATUSCODE,
  TRIGGER,
  REGEXP,
  VALIDATOR,
  isInt,
  isNumeric,
  isString,
});
