/**
 * A condition on a metric as a stretch of its values, ranks or percentages: it stays, or with `include` off it goes. A tap
 * on a handle opens a box to type its value.
 */

import { withPoint } from "../../charts/values";
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import { NumberKind } from "../../core/locale/numberMasks";
import type { AnyMap } from "../../core/root";
import { clamp } from "../../core/util/number";
import { ValidationTextBox } from "../../ui/validation/ValidationTextBox";
import { validation } from "../../ui/validation/validation";
import { Button } from "../../widgets/Button";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { Popup } from "../../widgets/popup/Popup";
import { MobileSliderSelector, type Part } from "../controls/MobileSliderSelector";
import type { DocSelector } from "../DocSelector";
import {
  type Constant,
  fromTyped,
  isPercent,
  isRank,
  isShare,
  type MetricCondition,
  MetricSelectorUtility,
  type NumberFormat,
  OP,
  Q,
  readNumber,
  toConstant,
  toTyped,
} from "./MetricSelectorUtility";
import { shortNumber, summarize } from "./summary";

/** The metric's values: the ends, how many elements they belong to, and whether there are none. */
interface DataRange {
  low?: number | string | null;
  high?: number | string | null;
  cnt?: number | string | null;
  nov?: unknown;
}

/** Pixels of the slider beside its track, and the track of a slider that has no width. */
const TRACK_REST = 23 * plainPixel();
const TRACK = 81 * plainPixel();
/** The most decimals that numbers are rounded to. */
const MAX_DECIMALS = 20;
/** Category → decimals that the values have beyond those that show. */
const MORE_DECIMALS: Record<number, number> = { [NumberKind.PERCENT]: 2, [NumberKind.FRACTION]: 4 };
/** Operators that no stretch can show. */
const NOT_SHOWN: readonly number[] = [OP._IN, OP._NOT_IN, OP._IS_NULL, OP._IS_NOT_NULL];

const isMissing = (value: unknown): boolean => value == null || value === "";

/** `read` makes a plain number of what is typed. */
const newValuePopup = (read: (text: string) => string): Props =>
  configure(Popup, {
    cssClass: "edvl",
    locksHover: true,
    children: [
      configure(ValidationTextBox, {
        alias: "box",
        dtp: DTP.REAL,
        required: true,
        validationDelay: 0,
        explainsFaults: true,
        constraints: { trigger: validation.TRIGGER.ALL },
        doValidation(text) {
          return ValidationTextBox.prototype.doValidation.call(this, read(`${text ?? ""}`));
        },
        onvalidationStatusChange() {
          this.parent.apply?.set("enabled", this.isValid());
        },
        onEnter() {
          this.parent.apply.onclick();
        },
      }),
      configure(Button, {
        alias: "apply",
        cssClass: "icn apply",
        title: desc(2164, "Apply"),
        onclick() {
          const { box, opener, handle } = this.parent;
          if (box.isValid()) opener.typeValue(handle, box.value);
        },
      }),
    ],
    /** Who presses elsewhere has done typing, and who goes back gives it up. */
    onClose(pressed) {
      const { box, opener, handle } = this as AnyMap;
      if (pressed && box.isValid()) opener.leaveValue(handle, box.value);
    },
    nudge() {
      const { domNode, opener, handle, box } = this as AnyMap;
      const { x, y, w, h } = dom.position(opener[`${handle}Node`], true);
      const { offsetWidth: width, offsetHeight: height } = domNode;
      const most = window.scrollX + window.innerWidth - width;
      domNode.style.left = `${clamp(x + (w - width) / 2, 0, Math.max(most, 0))}px`;
      const hasRoomBelow = y + h + height <= window.scrollY + window.innerHeight;
      domNode.style.top = `${hasRoomBelow ? y + h : Math.max(y - height, 0)}px`;
      box.focus();
    },
  });

/** The ends of a metric's range are raw values, which may have a comma. */
const readEnd = (end: unknown): number => Number(withPoint(`${end ?? ""}`));

@scriptClass("zorvquib.MetricSlider")
export class MetricSlider extends mix(MobileSliderSelector, _HasPopup) {
  override cssClass = "scm";
  override hasRange = true;
  /** Kind, function and its type, and constants of the condition. */
  qua?: number;
  f?: number | null;
  ft?: number | null;
  cs: Constant[] = [];
  opId: number = OP._BETWEEN;
  numFmts?: NumberFormat;
  da: DataRange = {};
  /** The ends of the track, and the distance from one place to the next. */
  low = 0;
  high = 1;
  step = 1;
  /** The values of the handles; a typed one may lie between two places or beyond the track. */
  values: [number, number] = [0, 1];
  /** Nothing is left out. */
  unSet = true;
  /** Without a range of values, a track shows that does nothing. */
  staticStatus = false;
  /** For the selector, which takes them back: what changed. */
  changeInclude = false;
  changeQual = false;
  docSelector?: DocSelector;
  /** The popup, or its configuration until it opens first. */
  editValueRef: any = null;
  onchange?(): void;
  makeSelection?(): void;

  override init(props?: Props): void {
    super.init(props);
    this.editValueRef = newValuePopup((text) => fromTyped(text, this.kind, this.numFmts));
  }

  override preBuildRendering(): boolean | void {
    this.readState();
    return super.preBuildRendering();
  }

  updateData(range: DataRange, condition: MetricCondition): void {
    this.da = range;
    this.updateExpr(condition);
  }

  updateExpr(condition?: MetricCondition | null): void {
    if (condition) {
      const { cs, f, ft, qua = this.qua } = condition;
      Object.assign(this, { cs: cs ?? [], f, ft, qua });
    }
    this.readState();
  }

  /** Brings track and handles in line with the data and the condition. */
  override readState(): void {
    if (this._drag) return;
    const { da, qua } = this;
    this.include = this.docSelector?.include ?? this.include;
    this.staticStatus = [da.low, da.high, da.cnt, qua].some(isMissing);
    this.measureTrack();
    const { low, high, cs } = this;
    const operator = MetricSelectorUtility.getOpIdxByfunc(this.f, this.ft);
    this.opId = operator >= 0 ? operator : OP._BETWEEN;
    const isShown = !this.staticStatus && operator >= 0 && !NOT_SHOWN.includes(operator) && cs.length > 0;
    this.unSet = !this.staticStatus && !isShown;
    const read = (index: number, byDefault: number) => {
      const value = readNumber(num.toLocaleString(cs[index]?.v ?? ""), this.kind);
      return Number.isNaN(value) ? byDefault : value;
    };
    this.values = isShown ? stretchOf(this.opId, read(0, low), read(1, high), low, high) : [low, high];
    this.showValues();
  }

  private get kind(): number {
    return Number(this.qua ?? Q._G);
  }

  private get isIdle(): boolean {
    return this.staticStatus || !!this.da.nov;
  }

  /** The ends and the steps of the track: whole numbers where the track has room for them. */
  private measureTrack(): void {
    const { da, kind, staticStatus } = this;
    if (staticStatus) [this.low, this.high] = [1, 7];
    else if (isRank(kind)) [this.low, this.high] = [1, Number(da.cnt)];
    else if (isPercent(kind)) [this.low, this.high] = [0, 100];
    else [this.low, this.high] = [this.round(readEnd(da.low)), this.round(readEnd(da.high))];
    const length = Number.parseFloat(this.width ?? "") - TRACK_REST;
    const most = Math.max((length > 0 ? length : TRACK) - 2, 1);
    const size = this.high - this.low || 1;
    // Shares have small steps beyond 100 %, too: that is 1.
    const isLarge = size > 1 && !isShare(kind, this.numFmts);
    if (isRank(kind) || (isLarge && size <= most)) this.step = 1;
    else this.step = isLarge ? this.round(size / most) : size / most;
    this.span = Math.max(Math.floor((this.high - this.low) / this.step), 1);
  }

  private round(value: number): number {
    const { dp, cat } = this.numFmts ?? {};
    const category = isShare(this.kind, this.numFmts) ? NumberKind.PERCENT : Number(cat);
    const decimals = (Number(dp) || 0) + (MORE_DECIMALS[category] ?? 0);
    return Number(value.toFixed(clamp(decimals, 0, MAX_DECIMALS)));
  }

  private valueAt(place: number): number {
    return place >= this.span ? this.high : this.round(this.low + place * this.step);
  }

  private placeOf(value: number): number {
    return clamp(Math.round((value - this.low) / this.step), 0, this.span);
  }

  private showValues(): void {
    const [x, y] = this.values;
    this.from = this.placeOf(x);
    this.to = this.placeOf(y);
    this.showPlaces();
  }

  override showPlaces(): void {
    super.showPlaces();
    if (!this.domNode) return;
    this.lowNode.textContent = this.isIdle ? "" : this.formatNumber(this.low);
    this.highNode.textContent = this.isIdle ? "" : this.formatNumber(this.high);
  }

  formatNumber(value: number): string {
    return shortNumber(this.kind, value, this.numFmts);
  }

  override getSummary(): string {
    if (this.isIdle) return "";
    const { _drag, low, high, kind, numFmts } = this;
    // What a finger is about to choose.
    const [x, y] = _drag ? [this.valueAt(Math.round(this.from)), this.valueAt(Math.round(this.to))] : this.values;
    const operator = _drag ? operatorOf(x, y, low, high, this.include) : this.opId;
    // A condition beyond the values of now holds for those to come.
    const isAll = _drag ? x <= low && y >= high : this.unSet;
    if (isAll && !(NOT_SHOWN.includes(operator) && !isMissing(this.f))) return desc(2058, "All");
    const list = this.cs.map(({ v }) => toTyped(v, kind, numFmts)).join(listSeparator(DTP.REAL));
    return summarize(kind, operator, x, y, list, (value) => this.formatNumber(value));
  }

  // Changes by the user, and those of the selector

  override canDrag(part: Part): boolean {
    return !this.isIdle && (part === "from" || part === "to");
  }

  override placed(): void {
    const { from, to, values } = this;
    // A handle that has not moved keeps a value between two places.
    this.values = [
      from === this.placeOf(values[0]) ? values[0] : this.valueAt(from),
      to === this.placeOf(values[1]) ? values[1] : this.valueAt(to),
    ];
    this.makeSelection?.();
    this.selectRange();
  }

  override handleTapped(handle: "from" | "to"): void {
    if (this.isIdle) return;
    this.openPopup("editValueRef", { handle });
    const { box } = this.editValueRef;
    box.set("value", this.writeValue(handle));
    box.inputNode.select();
  }

  /** For a host with taps of its own. */
  openEditValue({ isfrt }: { isfrt?: unknown }): void {
    this.handleTapped(isfrt ? "from" : "to");
  }

  typeValue(handle: "from" | "to", text: string): void {
    this.takeValue(handle, this.readValue(text));
    this.closePopup();
  }

  /** Where choices wait for a button, what was typed joins them. A mere visit is no change. */
  leaveValue(handle: "from" | "to", text: string): void {
    const value = this.readValue(text);
    const isNew = value !== this.readValue(this.writeValue(handle));
    if (isNew && this.docSelector?.waitsForButton()) this.takeValue(handle, value);
  }

  private writeValue(handle: "from" | "to"): string {
    return toTyped(this.values[handle === "from" ? 0 : 1], this.kind, this.numFmts);
  }

  private readValue(text: string): number {
    return num.parseNumeric(fromTyped(text.trim(), this.kind, this.numFmts));
  }

  private takeValue(handle: "from" | "to", value: number): void {
    if (Number.isNaN(value)) return;
    const [x, y] = handle === "from" ? [value, this.values[1]] : [this.values[0], value];
    // An end of the track is no limit, on whichever side of the value it lies.
    const isInOrder = x <= y || x === this.low || y === this.high;
    this.values = isInOrder ? [x, y] : [y, x];
    this.selectRange();
  }

  _onincludeChange(): void {
    if (this.docSelector?._inSyncPhase) this.showPlaces();
    else if (!this.staticStatus) {
      this.changeInclude = true;
      this.selectRange();
    }
  }

  /** Values of another type mean nothing: the whole range is chosen. */
  _onquaChange({ value, valueWas }: { value: number; valueWas: number }): void {
    if (this.docSelector?._inSyncPhase) return;
    const typeOf = (kind: number) => MetricSelectorUtility.getFuncInfo(this.opId, Number(kind)).ft;
    if (typeOf(value) !== typeOf(valueWas) && !this.staticStatus) {
      this.cs = [];
      this.f = this.ft = undefined;
      this.readState();
    }
    this.changeQual = true;
    this.selectRange();
  }

  /** Makes the condition of the handles' values and reports it. */
  selectRange(): void {
    const { low, high, include, kind } = this;
    const [x, y] = this.values;
    this.opId = operatorOf(x, y, low, high, include);
    this.unSet = x === low && y === high;
    const isRange = this.opId === OP._BETWEEN || this.opId === OP._NOT_BETWEEN;
    const isPoint = this.opId === OP._EQUALS || this.opId === OP._NOT_EQUALS;
    const constants = this.unSet ? [] : isRange ? [x, y] : isPoint ? [y] : [y === high ? x : y];
    this.cs = constants.map((value) => toConstant(num.toLocaleString(value), kind));
    Object.assign(this, MetricSelectorUtility.getFuncInfo(this.opId, kind));
    this.showValues();
    this.onchange?.();
  }
}

/** The handles' values for a condition: the end of the track stands for a side without a limit. */
function stretchOf(operator: number, a: number, b: number, low: number, high: number): [number, number] {
  switch (operator) {
    case OP._EQUALS:
    case OP._NOT_EQUALS:
      return [a, a];
    case OP._LESS_EQUAL:
    case OP._GREATER:
      return [low, a];
    case OP._GREATER_EQUAL:
    case OP._LESS:
      return [a, high];
    default:
      return [Math.min(a, b), Math.max(a, b)];
  }
}

/** An end of the track is no limit: it is rounded, and leaves out what lies a little beyond it. */
function operatorOf(x: number, y: number, low: number, high: number, include: boolean): number {
  if (x !== low && y === high) return include ? OP._GREATER_EQUAL : OP._LESS;
  if (x === low && y !== high) return include ? OP._LESS_EQUAL : OP._GREATER;
  if (x === y) return include ? OP._EQUALS : OP._NOT_EQUALS;
  return include ? OP._BETWEEN : OP._NOT_BETWEEN;
}
