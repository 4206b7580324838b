/** A condition on a metric as an operator and its values, which hold when the user presses Apply. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { num } from "../../core/locale/num";
import { NumberKind } from "../../core/locale/numberMasks";
import { page } from "../../host/page";
import { SelectBox } from "../../ui/lists/SelectBox";
import { ValidationTextBox } from "../../ui/validation/ValidationTextBox";
import { validation } from "../../ui/validation/validation";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import type { DocSelector } from "../DocSelector";
import {
  type Constant,
  fromTyped,
  type MetricCondition,
  MetricSelectorUtility,
  type NumberFormat,
  OP,
  Q,
  toConstant,
  toTyped,
} from "./MetricSelectorUtility";

const { STATUSCODE, TRIGGER } = validation;

/** Several values in one box. */
const SEPARATOR = ";";
const NULL_TESTS: readonly number[] = [OP._IS_NULL, OP._IS_NOT_NULL];
const LISTS: readonly number[] = [OP._IN, OP._NOT_IN];
const RANGES: readonly number[] = [OP._BETWEEN, OP._NOT_BETWEEN];
const MOMENTS: readonly number[] = [NumberKind.DATE, NumberKind.TIME];

/** Texts, dates and truth values can only be there or not. */
const isNumericType = (dtp: unknown): boolean => {
  const type = Number(dtp ?? DTP.UNKNOWN);
  return !((type >= DTP.CHAR && type <= DTP.TIMESTAMP) || (type >= DTP.MBCHAR && type <= DTP.PATTERN));
};

@scriptClass("zorvquib.MetricQualification")
export class MetricQualification extends Box {
  override cssClass = "qs";
  override cssDisplay = "flex";
  /** Kind, function and its type, and constants of the condition that holds. */
  qua: number = Q._G;
  f?: number | null;
  ft?: number | null;
  cs: Constant[] = [];
  /** The operator that shows. */
  opId: number = OP._GREATER_EQUAL;
  /** The metric's data type and number format. */
  dt?: number | string;
  numFmts?: NumberFormat;
  /** The operator names what stays. */
  include = true;
  /** For the selector, which takes them back: that flag, or the kind, is another one than before. */
  changeInclude = false;
  changeQual = false;
  /** No condition holds any more. */
  unSet = false;
  /** Operator and texts as they were filled in or submitted last. */
  private held = "";
  docSelector?: DocSelector;
  func!: SelectBox;
  vldTbL!: ValidationTextBox;
  vldTbH!: ValidationTextBox;
  apply!: Button;
  onchange?(): void;
  makeSelection?(): void;

  override init(props?: Props): void {
    super.init(props);
    this.cs = [...(this.cs ?? [])];
    const newBox = (alias: string) =>
      configure(ValidationTextBox, {
        alias,
        dtp: DTP.VARCHAR,
        validationDelay: 0,
        explainsFaults: true,
        cssDisplay: "block",
        constraints: { trigger: TRIGGER.ALL, validator: (text: string) => this.check(text) },
        onvalidationStatusChange: () => this.updateApply(),
        onEnter: () => this.enter(),
        postblur: () => this.join(),
      });
    this.addChildren([
      configure(SelectBox, {
        alias: "func",
        size: 1,
        onselectionChange() {
          if (this.selectedItem) this.parent.pickOperator(this.selectedItem.v);
        },
      }),
      newBox("vldTbL"),
      newBox("vldTbH"),
      configure(Button, {
        alias: "apply",
        cssClass: "icn apply",
        title: desc(2164, "Apply"),
        onclick: () => this.submit(),
      }),
    ]);
    this.showCondition();
  }

  updateData(_range: object, condition: MetricCondition): void {
    this.updateExpr(condition);
  }

  /** What is being typed stays, unless the condition is another one. */
  updateExpr(condition?: MetricCondition | null): void {
    const { cs, f, ft, qua = this.qua } = condition ?? this;
    const next = { cs: cs ?? [], f, ft, qua };
    const isSame = (["f", "ft", "qua"] as const).every((name) => `${next[name] ?? ""}` === `${this[name] ?? ""}`);
    if (isSame && valuesOf(next.cs) === valuesOf(this.cs)) return;
    Object.assign(this, next);
    this.showCondition();
  }

  _onquaChange(): void {
    if (this.docSelector?._inSyncPhase) return;
    this.cs = [];
    this.f = this.ft = undefined;
    this.showCondition();
    this.changeQual = true;
    this.onchange?.();
  }

  /** Brings operator and values in line with the condition. */
  private showCondition(): void {
    const { func, vldTbL, vldTbH, cs, qua, numFmts } = this;
    const operator = MetricSelectorUtility.getOpIdxByfunc(this.f, this.ft);
    this.opId = operator >= 0 ? operator : isNumericType(this.dt) ? OP._GREATER_EQUAL : OP._IS_NULL;
    this.include = MetricSelectorUtility.getIncludeByOp(this.opId);
    this.changeInclude = this.changeQual = false;
    const items = this.getOperators();
    if (items.length !== func.items.length) func.set("items", items);
    func.set(
      "selectedIndex",
      func.items.findIndex(({ v }) => v === this.opId),
    );
    const texts = this.hasMoments ? cs.map(({ v }) => v) : cs.map(({ v }) => toTyped(v, qua, numFmts));
    vldTbL.set("value", LISTS.includes(this.opId) ? texts.join(SEPARATOR) : (texts[0] ?? ""));
    vldTbH.set("value", texts[1] ?? "");
    this.unSet = false;
    this.showBoxes();
    this.held = this.written;
  }

  private getOperators(): { n: string; v: number }[] {
    const all = MetricSelectorUtility.getOperatorNames().map((n, v) => ({ n, v }));
    if (Number(this.qua) !== Q._G) return all.filter(({ v }) => !NULL_TESTS.includes(v));
    return isNumericType(this.dt) ? all : all.filter(({ v }) => NULL_TESTS.includes(v));
  }

  pickOperator(operator: number): void {
    if (operator === this.opId) return;
    this.opId = operator;
    this.include = MetricSelectorUtility.getIncludeByOp(operator);
    this.changeInclude = this.include !== this.docSelector?.include;
    this.showBoxes();
    // There is nothing to fill in.
    if (page.zorvApp?.isMobile && NULL_TESTS.includes(operator)) this.report([]);
    else this.join();
  }

  /** The boxes that the operator needs, each checked by its rules. */
  private showBoxes(): void {
    this.vldTbL.set("visible", !NULL_TESTS.includes(this.opId));
    this.vldTbH.set("visible", RANGES.includes(this.opId));
    const boxes = this.shownBoxes();
    for (const box of boxes) {
      box.enterKeyHint = box === boxes.at(-1) ? "go" : "";
      // Lists need a sign that the keys for a number lack.
      box.isNumeric = !this.hasMoments && !LISTS.includes(this.opId);
      box.validate();
    }
    this.updateApply();
  }

  /** The values are days or times, whose ranks and percentages are numbers. */
  private get hasMoments(): boolean {
    return MOMENTS.includes(Number(this.numFmts?.cat)) && Number(this.qua) === Q._G;
  }

  private shownBoxes(): ValidationTextBox[] {
    return [this.vldTbL, this.vldTbH].filter(({ visible }) => visible);
  }

  private get written(): string {
    return [this.opId, ...this.shownBoxes().map(({ value }) => value)].join(SEPARATOR);
  }

  /** An empty box is no mistake yet. Where a condition holds, empty ones take it back. */
  private updateApply(): void {
    const boxes = this.shownBoxes();
    const isReady = boxes.every((box) => !!box.value && box.isValid());
    this.apply?.set("enabled", isReady || (this.hasCondition && boxes.every(({ value }) => !value)));
  }

  private get hasCondition(): boolean {
    return this.cs.length > 0 || NULL_TESTS.includes(MetricSelectorUtility.getOpIdxByfunc(this.f, this.ft));
  }

  private check(text: string): { code: number; msg: string } | undefined {
    if (Number(this.numFmts?.cat) === NumberKind.DATE) return undefined;
    if (!text) return undefined;
    const { qua, numFmts } = this;
    const values = text.split(SEPARATOR);
    const isRefused = (value: string) =>
      this.hasMoments
        ? !/^-?\d(.*\d)?$/.test(value.trim())
        : MetricSelectorUtility.doValidation(fromTyped(value.trim(), qua, numFmts), { qua }, {}).invalid === true;
    if ((values.length === 1 || LISTS.includes(this.opId)) && !values.some(isRefused)) return undefined;
    return { code: STATUSCODE.INVALID_VALIDATOR, msg: desc(6103, "Please fix any invalid data") };
  }

  submit(): void {
    if (!this.apply.enabled) return;
    const { hasMoments, qua, numFmts } = this;
    const isList = LISTS.includes(this.opId);
    const dtp = hasMoments && !isList ? DTP.DATE : DTP.REAL;
    const texts = this.shownBoxes().map(({ value }) => `${value ?? ""}`);
    const isEmpty = texts.length > 0 && !texts.some(Boolean);
    const values = isEmpty ? [] : isList ? texts[0]!.split(SEPARATOR) : texts;
    const constantOf = (text: string) =>
      hasMoments ? text : fromTyped(text, qua, numFmts).replace(num.getThousandSepRegex(), "");
    this.report(
      values.map((text) => toConstant(constantOf(text.trim()), qua, dtp)),
      isEmpty,
    );
    this.makeSelection?.();
  }

  /** The boxes have done their work, unless one of them is still to be filled in. */
  private enter(): void {
    this.submit();
    const boxes = this.shownBoxes();
    const isHalfDone = boxes.some(({ value }) => value) && !boxes.every(({ value }) => value);
    if (!isHalfDone) for (const box of boxes) box.blur();
  }

  private report(constants: Constant[], unSet = false): void {
    Object.assign(this, { cs: constants, unSet, held: this.written });
    this.onchange?.();
    this.updateApply();
  }

  /** What people see when they press the button for all choices is among them. A mere visit is no change. */
  private join(): void {
    if (this.written !== this.held && this.docSelector?.waitsForButton()) this.submit();
  }
}

const valuesOf = (constants: Constant[]): string => constants.map(({ v }) => v).join(SEPARATOR);
