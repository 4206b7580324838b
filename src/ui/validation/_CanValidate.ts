/** Lets a widget check its value by data type, range, length and pattern, and keeps the outcome as its status. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import { date, readWhen } from "../../core/locale/date";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { listSeparator, locales } from "../../core/locale/locales";
import { num, thousandsSigns } from "../../core/locale/num";
import { string } from "../../core/util/string";
import type { Widget } from "../../widgets/Widget";
import { type Kind, kindOf, type Status, type Validator, validation } from "./validation";

const { STATUSCODE, TRIGGER } = validation;

type Bound = number | string | null;

export interface Constraints {
  /** When the value is checked: flags of `TRIGGER`. */
  trigger?: number;
  /** For numbers and dates. */
  min?: Bound;
  max?: Bound;
  /** For texts. They count only together. */
  minLen?: Bound;
  maxLen?: Bound;
  regExp?: RegExp | null;
  validator?: Validator | null;
  /** More characters that a number may hold, as they are written in a pattern's set. */
  allowedFormatChars?: string;
  /** Marks a text box whose value is invalid. */
  invalidCssClass?: string;
}

type Fault = [code: number, msg: string];
const isSet = (bound: unknown): bound is number | string => bound != null && bound !== "";

export const _CanValidate = defineMixin(
  "zorvquib._CanValidate",
  <S extends Class<Widget & { value?: any }>>(Super: S) =>
    class extends Super {
      /** Each widget has its own. */
      constraints: Constraints = null!;
      required = false;
      /** The server's data type; null for no checks by type. */
      dtp: number | null = DTP.INTEGER;
      /** The value holds several ones, parted by the list separator. */
      isList = false;
      /** Valid dates and times are written anew in the locale's form. */
      autoFormat = false;
      /** The user is in the middle of the text, which stays as it is. Widgets that take typed text say so here. */
      isTyping = false;
      validationStatus: Status | null = null;
      onValid?(status: Status): void;
      onInvalid?(status: Status): void;
      onClearValidation?(): void;

      override init(props?: Props): void {
        super.init(props);
        this.constraints = { trigger: TRIGGER.NONE, ...this.constraints };
      }

      /** A value that is going to be written anew is stored that way at once: its change is told one time. */
      override set(name: string, value?: any, ...more: any[]): this {
        if (name !== "value" || !this.autoFormat || this.isTyping || !this.validatesOn(TRIGGER.VALUESET)) {
          return super.set(name, value, ...more);
        }
        return super.set(name, this.checkAll(value).code > STATUSCODE.VALID ? value : this.formatted(value), ...more);
      }

      _set_value(_name: string, value: any): boolean {
        if (value === this.value) return false;
        this.value = value;
        if (this.validatesOn(TRIGGER.VALUESET)) this.validate();
        return true;
      }

      validatesOn(trigger: number): boolean {
        return ((this.constraints?.trigger ?? TRIGGER.NONE) & trigger) !== 0;
      }

      /** Checks the value and keeps the outcome. */
      validate(): void {
        const status = this.checkAll(this.value);
        const isInvalid = status.code > STATUSCODE.VALID;
        if (!isInvalid && this.autoFormat && !this.isTyping) this.format();
        this.set("validationStatus", status);
        if (isInvalid) this.onInvalid?.(status);
        else this.onValid?.(status);
      }

      isValid(): boolean {
        if (!this.validationStatus) this.validate();
        return this.validationStatus!.code === STATUSCODE.VALID;
      }

      clearValidation(): void {
        this.set("validationStatus", this.newStatus(STATUSCODE.VALID));
        this.onClearValidation?.();
      }

      /** Writes the dates and times of the value in the locale's form. */
      format(): void {
        this.set("value", this.formatted(this.value));
      }

      /** Checks one text. Its length counts the blanks at its ends; all else is checked without them. */
      doValidation(text?: string | null): Status {
        const given = `${text ?? ""}`;
        const trimmed = given.trim();
        const fault = this.findFault(trimmed, given.length);
        if (fault) return this.newStatus(...fault);
        const answer = this.constraints?.validator?.call(this, trimmed);
        return answer ? this.newStatus(answer.code, answer.msg) : this.newStatus(STATUSCODE.VALID);
      }

      /** Checks a value, which may be a list. */
      checkAll(value: unknown): Status {
        const items = this.itemsOf(value);
        let status!: Status;
        for (const item of items) {
          status = this.doValidation(item);
          if (status.code <= STATUSCODE.VALID) continue;
          if (items.length > 1) status.msg = fillPlaces(locales.validation.invalidValueInListError, item.trim() || " ");
          break;
        }
        return status;
      }

      newStatus(code: number, msg = ""): Status {
        return { id: this.id, code, msg };
      }

      private itemsOf(value: unknown): string[] {
        const text = `${value ?? ""}`;
        return this.isList ? text.split(listSeparator(this.dtp)) : [text];
      }

      /** The value with its dates and times in the locale's form. What can't be read is left out. */
      private formatted(value: any): any {
        if (kindOf(this.dtp) !== "date") return value;
        const infos = this.itemsOf(value).map((item) => readWhen(item, this.dtp));
        const texts = infos.map((info) => (info ? date.formatDateAndOrTime(info, this.dtp) : ""));
        return texts.filter(Boolean).join(listSeparator(this.dtp));
      }

      private findFault(text: string, length: number): Fault | undefined {
        const { validation: messages } = locales;
        const { minLen, maxLen, regExp } = this.constraints ?? {};
        const kind = kindOf(this.dtp);
        if (!text && this.required) return [STATUSCODE.INVALID_EMPTY, messages.requiredFieldError];
        const fault = text && kind ? this.findFaultOfKind(text, kind) : undefined;
        if (fault) return fault;
        if (kind === "text" && isSet(minLen) && isSet(maxLen) && (length < Number(minLen) || length > Number(maxLen))) {
          const message = desc(9211, "This field must have # to ## characters.");
          return [STATUSCODE.INVALID, fillPlaces(message, minLen, maxLen)];
        }
        // A search takes no notice of where a global pattern has stopped before.
        if (!regExp || text.search(regExp) >= 0) return undefined;
        return [STATUSCODE.INVALID_REGEX, desc(9205, "This field failed regular expression validation.")];
      }

      private findFaultOfKind(text: string, kind: Kind): Fault | undefined {
        const { validation: messages } = locales;
        if ((kind === "integer" || kind === "number") && !this.allowedCharacters(kind).test(text)) {
          const type = kind === "integer" ? messages.integerDataType : messages.numericDataType;
          return [STATUSCODE.INVALID_CHAR, fillPlaces(messages.invalidCharError, type)];
        }
        if (kind === "date" && !this.isDateText(text)) {
          return [STATUSCODE.INVALID_BAD_DATESTRING, messages.invalidDateStringError];
        }
        if ((kind === "integer" || kind === "number" || kind === "bigNumber") && !num.isNumeric(text)) {
          return [STATUSCODE.INVALID_BAD_NUMERICFORMAT, messages.invalidNumericFormatError];
        }
        return this.findFaultOfRange(text, kind);
      }

      private isDateText(text: string): boolean {
        if (this.dtp === DTP.DATE) return date.isDate(text);
        return this.dtp === DTP.TIME ? date.isTime(text) : date.isDateAndOrTime(text);
      }

      /** Made anew each time, since the server's locale may arrive while the widget is there. */
      private allowedCharacters(kind: Kind): RegExp {
        const { DECIMALSEPARATOR, THOUSANDSEPARATOR } = locales.number;
        const separators = [thousandsSigns(THOUSANDSEPARATOR)];
        if (kind === "number") separators.push(DECIMALSEPARATOR);
        if (this.isList) separators.push(listSeparator(this.dtp));
        const set = separators.map(string.regEscape).join("");
        return new RegExp(`^[${this.constraints?.allowedFormatChars ?? ""}\\d${set}-]*$`);
      }

      private findFaultOfRange(text: string, kind: Kind): Fault | undefined {
        const [min, max] = [this.constraints?.min, this.constraints?.max].map((bound) => (isSet(bound) ? bound : null));
        if (min == null && max == null) return undefined;
        // A time lies on no day, and so within any days.
        if ((kind !== "integer" && kind !== "number" && kind !== "date") || this.dtp === DTP.TIME) return undefined;
        const isDate = kind === "date";
        if (!(isDate ? date.inDateTimeRange(text, min, max) : num.inNumericRange(text, min, max))) return undefined;
        const { outofRangeError, noLessMinError, noGreaterMaxError } = locales.validation;
        const message = min == null ? noGreaterMaxError : max == null ? noLessMinError : outofRangeError;
        const write = (bound?: Bound) => (isDate ? bound : num.toLocaleString(bound));
        // The place for the data type stays empty, and so does the blank behind it.
        const sentence = message.replace(/(^|[^#])#(?!#) ?/, "$1");
        return [STATUSCODE.INVALID_OUTOFRANGE, fillPlaces(sentence, undefined, write(min), write(max))];
      }
    },
);
