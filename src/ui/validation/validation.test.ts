import { afterEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { useLocale } from "../../core/locale/locales.fixture";
import { all } from "../../core/registry";
import { Widget } from "../../widgets/Widget";
import { _CanValidate } from "./_CanValidate";
import { validation } from "./validation";

@scriptClass("zorvquib.test.Checked")
class Checked extends mix(Widget, _CanValidate) {
  override value: any;
}

const { REGEXP, STATUSCODE, TRIGGER, VALIDATOR } = validation;
const [INTEGER, DOUBLE, TEXT, DATE, TIME, TIMESTAMP, LONG] = [1, 6, 9, 14, 15, 16, 34];

const checked = (props: object): Checked => new Checked(props);

afterEach(() => {
  useLocale("English");
  vi.unstubAllGlobals();
  for (const id in all) if (all[id] instanceof Checked) all[id]?.destroy();
});

/** The messages come in the brackets of texts that the page's table lacks. */
const plain = (message: string) => message.replace(/[[\]]/g, "");

test.each<[props: object, value: unknown, code: keyof typeof STATUSCODE, message?: string]>([
  [{ required: true }, "   ", "INVALID_EMPTY", "This field is required."],
  [{}, null, "VALID"],
  [{}, " 1,234 ", "VALID"],
  [{}, "12a", "INVALID_CHAR", "This field contains invalid characters for an Integer value."],
  [{}, "1.5", "INVALID_CHAR"],
  [{}, "12,34", "INVALID_BAD_NUMERICFORMAT"],
  [{ constraints: { allowedFormatChars: "$" } }, "$5", "INVALID_BAD_NUMERICFORMAT"],
  [{ dtp: DOUBLE }, "1.2.3", "INVALID_BAD_NUMERICFORMAT", "This field contains numeric value with incorrect format."],
  [{ dtp: DOUBLE }, "1,234.5", "VALID"],
  [{ constraints: { min: 1, max: 10 } }, 11, "INVALID_OUTOFRANGE", "This field should be between 1 and 10."],
  [{ constraints: { min: 0 } }, "-1", "INVALID_OUTOFRANGE", "This field should be greater than or equal to 0."],
  [{ constraints: { max: "5" } }, "6", "INVALID_OUTOFRANGE", "This field should be less than or equal to 5."],
  [{ dtp: LONG, constraints: { max: 10 } }, "11", "VALID"],
  [{ isList: true }, "1;x;3", "INVALID_CHAR", "One of the value (x) in this list is not valid."],
  [{ isList: true }, "1;2;3", "VALID"],
  [{ dtp: TEXT, constraints: { minLen: 2, maxLen: 4 } }, " ab ", "VALID"],
  [{ dtp: TEXT, constraints: { minLen: 2, maxLen: 4 } }, "abcde", "INVALID", "This field must have 2 to 4 characters."],
  [{ dtp: TEXT, constraints: { minLen: 2 } }, "a", "VALID"],
  [{ dtp: null, constraints: { regExp: /^\d{3}$/g } }, "12a", "INVALID_REGEX"],
  [{ dtp: null, constraints: { validator: VALIDATOR.VALIDATE_PHONENO } }, "", "INVALID"],
  [{ dtp: DATE }, "2/30/2026", "INVALID_BAD_DATESTRING", "This field contains invalid date/time string."],
  [{ dtp: DATE }, "3/7/2026 9:05", "INVALID_BAD_DATESTRING"],
  [{ dtp: TIME }, "9:05 PM", "VALID"],
  [{ dtp: TIMESTAMP }, "3/7/26 9:05", "VALID"],
  [{ dtp: DATE, constraints: { max: "3/6/2026" } }, "3/7/2026", "INVALID_OUTOFRANGE"],
  [{ dtp: 11 }, "anything", "VALID"],
])("%j: %j is %s", (props, value, code, message) => {
  const widget = checked({ ...props, value });
  expect(widget.isValid()).toBe(code === "VALID");
  expect(widget.validationStatus).toMatchObject({ id: widget.id, code: STATUSCODE[code] });
  if (message) expect(plain(widget.validationStatus!.msg)).toBe(message);
});

test("numbers and dates are read and written as the locale has them", () => {
  // The widget was there before the locale.
  const number = checked({ dtp: DOUBLE, constraints: { min: 0.5, max: 2000.5 } });
  const date = checked({ dtp: TIMESTAMP, autoFormat: true });
  const tryAll = (...values: string[]) =>
    values.map((value) => {
      number.value = value;
      number.validate();
      return number.validationStatus!.code;
    });
  const written = (value: string) => {
    date.value = value;
    date.validate();
    return date.value;
  };
  expect([tryAll("1,234.5", "12,5"), written("3/7/26 21:05")]).toEqual([[0, 7], "3/7/2026 9:05:00 PM"]);
  useLocale("German");
  expect([tryAll("1.234,5", "12,5", "1,234.5"), written("7.3.26 21:05")]).toEqual([[0, 0, 7], "07.03.2026 21:05:00"]);
  tryAll("0,25");
  expect(plain(number.validationStatus!.msg)).toBe("This field should be between 0,5 and 2000,5.");
  useLocale("French");
  expect([tryAll("1 234,5", "1\u202F234,5"), written("7 mars 2026")]).toEqual([[0, 0], "07/03/2026"]);
  useLocale("Japanese");
  expect([tryAll("1,234.5"), written("2026年3月7日 9:05")]).toEqual([[0], "2026/03/07 9:05:00"]);
  useLocale("Danish");
  // With points it looks like a day long ago.
  expect(checked({ dtp: TIME, value: "06.15.00", constraints: { min: "7.3.2026" } }).isValid()).toBe(true);
});

test("a date that code sets is told once, in the locale's form", () => {
  const heard: string[] = [];
  const constraints = { trigger: TRIGGER.VALUESET };
  const widget = checked({
    dtp: DATE,
    autoFormat: true,
    isList: true,
    constraints,
    onvalueChange(this: Checked, { value }: any) {
      heard.push(`${value} ${this.validationStatus!.code}`);
    },
  });
  widget.set("value", "3/7/26;Mar 8, 26");
  widget.set("value", "3/7/26;soon");
  expect(heard).toEqual(["3/7/2026;3/8/2026 0", "3/7/26;soon 8"]);
  widget.isTyping = true;
  widget.set("value", "3/7/20");
  expect(widget.value).toBe("3/7/20");
});

test.each<[name: keyof typeof REGEXP, good: string[], bad: string[]]>([
  ["US_ZIP", ["12345", "12345-6789", "123456789", "12345 6789"], ["1234", "12345-678", "12345  6789"]],
  ["EMAIL_ADDRESS", ["a.b-c_d@x.co.uk"], ["a@b", "a@b.c", "a b@c.de", "a@b..de"]],
  [
    "SOCIAL_SECURITY_NUMBER",
    ["123-45-6789", "123456789", "123 45 6789"],
    ["123-45 6789", "000-12-3456", "666-12-3456", "123-00-4567", "123-45-0000"],
  ],
  ["PHONE_NUMBER", ["+49 (30) 123.45-6"], ["-123", "12a", ""]],
  ["FILE_NAME", ["Sales 2026.xls"], ["a/b", "a(1)", ""]],
  ["FOLDER_PATH_WIN", ["C:\\a b\\c\\", "\\\\server\\share", "a\\b", ""], ["C:\\a/b", "a\\\\b", "a:b"]],
  ["FOLDER_PATH_UNIX", ["/usr/local/", "a/b", "", "/"], ["a//b", "a\\b"]],
  ["PRINTER_PATH_SINGLE", ["Printer 2", ""], ["a/b", "5%"]],
  ["PRINTER_PATH_MULTIPLE", ["\\\\server\\printer", "/a/b/"], ["printer", "//a", "/a//b"]],
])("%s", (name, good, bad) => {
  expect([...good, ...bad].filter((text) => REGEXP[name].test(text))).toEqual(good);
});

test.each<[name: keyof typeof VALIDATOR, dtp: number, text: string, message?: string]>([
  ["DEMO", INTEGER, "5", "This field must be either 0, 1 or greater than 10"],
  ["DEMO", INTEGER, "11"],
  ["VALIDATE_PHONENO", TEXT, "+49 123", "A telephone number must contain at least 10 digits."],
  ["VALIDATE_PHONENO", TEXT, "0123456789 x", "The telephone number contains invalid characters."],
  ["VALIDATE_ZIPCODE", INTEGER, "1234", "A zip code must be 5 digits or 5+4 digits."],
  ["VALIDATE_ZIPCODE", TEXT, "1234", "The zip code is invalid"],
  ["VALIDATE_EMAIL", TEXT, "ab.de", "The email address is missing an at sign (@)."],
  ["VALIDATE_EMAIL", TEXT, "a.b@de", "The email address is missing a period on the domain."],
  ["VALIDATE_EMAIL", TEXT, "a@b.c", "The email address is invalid."],
  ["VALIDATE_EMAIL", TEXT, "a@b.de"],
  ["VALIDATE_SSN", INTEGER, "12345", "A Social Security Number must be 9 digits."],
  ["VALIDATE_SSN", TEXT, "12345", "The Social Security Number is invalid."],
])("%s for type %i: %s", (name, dtp, text, message) => {
  const answer = VALIDATOR[name].call({ dtp }, text);
  expect(answer && plain(answer.msg)).toBe(message);
});
