/** A condition on one form of an attribute: from and to, of dates mostly, or a text to search for. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { date } from "../../core/locale/date";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { DTP, FN, FNT } from "../../core/locale/exprCodes";
import { DateTextBox } from "../../ui/calendar/DateTextBox";
import { type DynamicConstant, readDynamicConstant, writeDynamicConstant } from "../../ui/calendar/dynamicDate";
import { ValidationTextBox } from "../../ui/validation/ValidationTextBox";
import { validation } from "../../ui/validation/validation";
import { Box } from "../../widgets/boxes";
import { Label } from "../../widgets/Label";

/** A condition as the unit's data has it. */
export interface AttributeCondition {
  cs?: DynamicConstant[] | null;
  f?: number | null;
  ft?: number | null;
  fid?: string;
  /** The ends of the data, as texts of dates. */
  min?: string;
  max?: string;
}

interface Field extends ValidationTextBox {
  dynDateValue?: string | null;
  defaultDate?: string | null;
  /** What the box held when it was filled or submitted last. */
  _lastInput?: string;
}

/** Milliseconds that a typed date may still change. */
const TYPING_TIME = 3000;
/** Stands for an end that a condition doesn't have. */
const NO_END = "*";

/** The functions that take what another one leaves. */
const OPPOSITES: Record<number, number> = {
  [FN.BETWEEN]: FN.NOT_BETWEEN,
  [FN.NOT_BETWEEN]: FN.BETWEEN,
  [FN.GREATER_EQUAL]: FN.LESS,
  [FN.LESS]: FN.GREATER_EQUAL,
  [FN.LESS_EQUAL]: FN.GREATER,
  [FN.GREATER]: FN.LESS_EQUAL,
};

@scriptClass("zorvquib.qx.ui.rw.selectors.AttrQualInputBox")
export class AttrQualInputBox extends Box {
  override cssClass = "Attr-Qual-InputBox";
  override cssDisplay = "flex";
  /** The attribute, its type, and the condition. */
  srcid = "";
  srct: number | string = "";
  cs: DynamicConstant[] = [];
  f: number = FN.BETWEEN;
  ft: number = FNT.DEF;
  fid?: string;
  dt: number = DTP.DATE;
  min = "";
  max = "";
  include = true;
  /** Nothing is asked for. */
  unset = false;
  showAdvanced = true;
  canSelectDisabledDate = true;
  fromInput!: Field;
  /** Only with a range. */
  toInput?: Field;
  /** The boxes are being filled, not used. */
  _isFilling = false;
  onchange?(): void;
  makeSelection?(): void;

  override init(props?: Props): void {
    super.init(props);
    const hasRange = this.f !== FN.SEARCH;
    const newSide = (alias: "fromInput" | "toInput", cssClass: string, text: string) => {
      const box = new Box({ cssClass });
      if (hasRange) box.addChildren(configure(Label, { text, cssClass: "input-label" }));
      this[alias] = box.addChildren(this.newField(alias === "fromInput" && hasRange ? "" : "go"));
      return box;
    };
    const sides = [newSide("fromInput", "from-box", desc(146, "From:"))];
    if (hasRange) sides.push(newSide("toInput", "to-box", desc(147, "To:")));
    this.addChildren(sides);
    this.fill();
  }

  update(condition: AttributeCondition): void {
    this.cs = condition.cs ?? [];
    for (const name of ["f", "ft", "fid", "min", "max"] as const) {
      if (condition[name]) (this as AttributeCondition)[name] = condition[name] as any;
    }
    this.fill();
  }

  _onincludeChange(): void {
    this.f = OPPOSITES[this.f] ?? this.f;
    if (!this.parent?._inSyncPhase) this.onchange?.();
  }

  get hasDates(): boolean {
    return this.dt === DTP.DATE || this.dt === DTP.TIMESTAMP;
  }

  private newField(enterKeyHint: string): Props {
    const owner = this;
    const { dt: dtp, showAdvanced, canSelectDisabledDate, hasDates } = this;
    const members = {
      dtp,
      enterKeyHint,
      explainsFaults: true,
      cssDisplay: "inline-block",
      constraints: { trigger: validation.TRIGGER.ALL },
      onvalueChange(this: Field) {
        owner.fieldChanged(this);
      },
      /** It has done its work. */
      onEnter(this: Field) {
        owner.enter(this);
        this.blur();
      },
      postblur(this: Field) {
        owner.enter(this);
      },
    };
    if (!hasDates) return configure(ValidationTextBox, members);
    const dates = { showAdvanced, canSelectDisabledDate, calendarToBody: true, autoFormat: false };
    return configure(DateTextBox, { ...members, ...dates });
  }

  /** What is chosen for each side. A single constant belongs to the one that the function names. */
  private findSides(): (DynamicConstant | undefined)[] {
    const { cs, f, toInput } = this;
    const ends = cs.map((one) => (one.v === NO_END && toInput ? undefined : one));
    const isUpper = ends.length === 1 && (f === FN.LESS_EQUAL || f === FN.GREATER);
    return isUpper ? [undefined, ends[0]] : ends;
  }

  private fill(): void {
    if (this.dt === DTP.TIMESTAMP) this.cs = this.cs.map(withTime);
    const { min, max, fromInput, toInput } = this;
    const [from, to] = this.findSides();
    this._isFilling = true;
    try {
      for (const field of toInput ? [fromInput, toInput] : [fromInput]) {
        field.set("min", min);
        field.set("max", max);
        field.defaultDate = field === toInput ? max : min;
      }
      fillField(fromInput, from, toInput ? min : "");
      if (toInput) fillField(toInput, to, max);
    } finally {
      this._isFilling = false;
    }
  }

  /** A date from the calendar holds at once, a typed one when the user is done. */
  private fieldChanged(field: Field): void {
    if (this._isFilling) return;
    if (field.readingDom) field.dynDateValue = null;
    if (!this.hasDates) return;
    if (!field.readingDom) this.submit(field);
    else this.later(() => this.enter(field), { after: TYPING_TIME, name: "submit" });
  }

  private enter(field: Field): void {
    if (!this._isFilling && `${field.value ?? ""}` !== field._lastInput) this.submit(field);
  }

  /** What can't be read stays in its box, and the condition as it is. */
  submit(field: Field): void {
    this.stopLater("submit");
    const { fromInput, toInput, min, max } = this;
    for (const one of [fromInput, toInput]) one?.validate();
    if (!fromInput.isValid() || toInput?.isValid() === false) return;
    field._lastInput = `${field.value ?? ""}`;
    let [from, to] = this.findSides();
    from = constantOf(fromInput, toInput && min, from);
    to = toInput && constantOf(toInput, max, to);
    // A search index takes no range with one end.
    if (toInput && (from || to) && this.parent?.isSolrSelector?.()) {
      from ??= { v: NO_END };
      to ??= { v: NO_END };
    }
    this.cs = [from, to].filter((one) => one !== undefined);
    this.unset = !this.cs.length;
    if (toInput) {
      const f = from && to ? FN.BETWEEN : from ? FN.GREATER_EQUAL : to ? FN.LESS_EQUAL : FN.BETWEEN;
      this.f = this.parent?.include === false ? OPPOSITES[f]! : f;
    }
    this.onchange?.();
    this.makeSelection?.();
  }

  /** The range in a few words, for hosts that list the filters of a document. */
  getSummaryText(): string {
    const { cs, f, unset, parent } = this;
    const [from = "", to = ""] = cs.map(({ v }) => v ?? "");
    if (unset || !(from || to) || (f !== FN.BETWEEN && f !== FN.NOT_BETWEEN)) return "";
    const text = fillPlaces(desc(4804, "Between ## and ###"), undefined, from, to);
    return parent?.include === false ? `${desc(1099, "Not")} ${text}` : text;
  }

  /** Whether the range holds all of the data. */
  coversAll(): boolean {
    const { fromInput, toInput, min, max } = this;
    if (!toInput || !this.hasDates) return this.unset || !this.cs.length;
    const compare = (text: string | null | undefined, end: string) =>
      text && end ? date.compareDateAndOrTime(text, end) : 0;
    return compare(fromInput.value, min) <= 0 && compare(toInput.value, max) >= 0;
  }
}

/** Only the text of a moving constant tells its time. */
function withTime(constant: DynamicConstant): DynamicConstant {
  const time = constant.isDyn ? date.parseDateAndOrTime(constant.v)?.time : undefined;
  return time ? { ...constant, dh: time.hour, dmi: time.min, ds: time.sec } : constant;
}

/**
 * The end of the range, which stands in the box while nothing is chosen, is no condition. What was chosen before stays one,
 * also where the range ends there by now.
 */
function constantOf(
  { dynDateValue, value }: Field,
  end?: string,
  chosen?: DynamicConstant,
): DynamicConstant | undefined {
  if (dynDateValue) return readDynamicConstant(dynDateValue);
  return value && (value !== end || value === chosen?.v) ? { v: value } : undefined;
}

/** What is being typed stays as long as the condition is the same. */
function fillField(field: Field, constant: DynamicConstant | undefined, byDefault: string): void {
  const text = constant?.v ?? byDefault ?? "";
  const dynDateValue = constant ? writeDynamicConstant(constant) : null;
  if (text === field._lastInput && dynDateValue === (field.dynDateValue ?? null)) return;
  field._lastInput = text;
  field.dynDateValue = dynDateValue;
  field.set("value", text);
}
