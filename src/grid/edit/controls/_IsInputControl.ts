/** Makes a widget the control of a cell or field: it gets the value, and tells its owner when another one holds. */
import { type Class, defineMixin, findAncestor, type Props } from "../../../core/classes";
import { date, readWhen } from "../../../core/locale/date";
import { DTP, NUMBER_DTPS } from "../../../core/locale/exprCodes";
import { locales } from "../../../core/locale/locales";
import { num } from "../../../core/locale/num";
import { string } from "../../../core/util/string";
import { page } from "../../../host/page";
import type { Change } from "../../../models/doc/edits";
import { isKeyboardOpen } from "../../../ui/inputs/TextBox";
import { stepValue } from "../../../ui/sliders/scale";
import { dom } from "../../../widgets/dom";
import { Enum_Keys } from "../../../widgets/keys";
import { setInfoWindowLock } from "../../../widgets/popup/infoWindowLock";
import type { Widget } from "../../../widgets/Widget";
import { findInList } from "../records";
import { type ControlConfig, DICConfig } from "./DICConfig";
import { AndroidDICFactory, DICFactory, type Draft, type Selected } from "./DICFactory";

/** The room in a cell, and its paddings: left, right, top, bottom, and their sums. */
export interface OpenerSize {
  /** Pixels of the text. */
  fs: number;
  lp: number;
  rp: number;
  tp: number;
  bp: number;
  hp: number;
  vp: number;
  iw: number;
  ih: number;
}

export interface ControlItem {
  v: any;
  n: string;
  eid?: string | undefined;
}

const FONT = ["fontFamily", "fontSize", "fontStyle", "fontWeight", "fontVariant", "textAlign"] as const;
/** Milliseconds. Who sees what was typed and then takes a button of the phone app touches nothing in this page. */
export const REST_TIME = 1000;
/** The most items of a range; what is longer can't be chosen from. */
const MOST_ITEMS = 10_000;

export const isNumberType = (type?: number): boolean => NUMBER_DTPS.has(Number(type));

/** Whether they are one value of a list: the cell may have as text what is a number in the list. */
export const isSame = (a: unknown, b: unknown): boolean => String(a) === String(b);

/** The phone app knows the halves of a day by their English names, whatever the language. */
export function swapHalves(text: string, toPhone: boolean): string {
  const { AM_NAME = "AM", PM_NAME = "PM" } = locales.datetime;
  const swap = (made: string, own: string, english: string) =>
    toPhone ? made.replace(own, english) : made.replace(english, own);
  return swap(swap(text, AM_NAME, "AM"), PM_NAME, "PM");
}

/** The values are those between two ends. Without a word on that, a list of values is what it is. */
export const isRange = ({ ipt, vls }: ControlConfig): boolean => (ipt == null ? !vls : !Number(ipt));

/** A value of the range in the locale's form, with the decimals that its steps have. */
export function textInRange({ min, itv }: ControlConfig, value: number): string {
  const decimals = Math.max(...[min, itv, value].map((one) => num.countOfDecimals(`${one ?? ""}`, ".")));
  return num.toLocaleString(decimals ? value.toFixed(decimals) : `${value}`);
}

/** The value that lies so many steps above the lower end. */
export function rangeItem(range: ControlConfig, steps: number): ControlItem {
  const v = stepValue(Number(range.min) || 0, Number(range.itv) || 0, steps);
  return { v, n: textInRange(range, v) };
}

function rangeItems(range: ControlConfig): ControlItem[] {
  const items = [rangeItem(range, 0)];
  const last = Number(range.max ?? 0) + 1e-5;
  while (Number(range.itv) > 0 && items.length < MOST_ITEMS) {
    const item = rangeItem(range, items.length);
    if (item.v >= last) break;
    items.push(item);
  }
  return items;
}

/**
 * Whether people stay in the text that they are typing when they press there, on a control in its cell: without the phone's
 * keyboard the rows would move, and the next taps would meet others.
 */
export function keepsKeyboard(target: Element): boolean {
  const isText = (node: Element | null) => !!node?.matches(":read-write");
  if (!isText(document.activeElement) || isText(target) || !isKeyboardOpen()) return false;
  const widget = dom.findWidget(target);
  const control = widget?.showByDefault ? widget : widget && findAncestor(widget, "showByDefault", true);
  if (!control || control.enabled === false) return false;
  // Who misses a number by a little must not go on typing in the last one: of a counter, its buttons count alone.
  return !control.domNode?.querySelector(":read-write") || !!target.closest(".zorvquib-Button");
}

function sizeOf(node: HTMLElement, width: number): OpenerSize {
  const style = getComputedStyle(node);
  const [lp, rp, tp, bp] = (["paddingLeft", "paddingRight", "paddingTop", "paddingBottom"] as const).map(
    (name) => Number.parseFloat(style[name]) || 0,
  ) as [number, number, number, number];
  const [hp, vp] = [lp + rp, tp + bp];
  const fs = Number.parseFloat(style.fontSize);
  return {
    fs,
    lp,
    rp,
    tp,
    bp,
    hp,
    vp,
    iw: Math.max(width - hp, 0),
    ih: Math.max(node.clientHeight - vp, 0),
  };
}

/** What the control classes may offer. */
interface ControlHooks {
  value?: any;
  getCurValue?(forDisplay?: boolean): any;
  getDisplayValue?(value?: any): any;
  getInputNode?(): HTMLElement | undefined;
  inputNode?: HTMLInputElement | HTMLTextAreaElement;
  readInput?(delay: number): void;
  focus?(): void;
  _onvalueChange?(event?: any): void;
  /** A preview in the cell; from the mixin for it. */
  renderPreview?(): void;
}

export const _IsAndroidInputControl = defineMixin(
  "zorvquib._IsAndroidInputControl",
  <S extends Class<Widget & ControlHooks>>(Super: S) =>
    class extends Super {
      declare dic: ControlConfig;
      /** The editable widget. */
      owner: any = null;
      /** Index of the cell. */
      declare k: number;
      /** The control stands in its cell. */
      showByDefault = false;
      hasPreview = false;
      group?: any;
      openerType?: number;
      openerNode: HTMLElement | null = null;
      ownerCell?: any;
      /** The value applied last, and what it shows as; markup. */
      lv: any = null;
      dv: any;
      /** Id of the entry that people have chosen from a list, and the one applied last, where another has the same value. */
      eid?: string | undefined;
      private appliedId?: string | undefined;
      /** Another value holds than the one that the control began with. */
      dicChanged = false;
      popup?: any;
      /** Another control goes on with what was begun here. */
      isHandedOver = false;
      /** What was begun here waits until people open the control. */
      isLeft = false;
      openerStyle?: OpenerSize;
      /** What the control and the cell's paddings need of a column that is as wide as its content, as CSS text. */
      leastWidth = "";
      inlineExtraCssText?: string;
      /** Runs when Tab has led on. */
      cleanup(): void {}

      get factory(): typeof AndroidDICFactory {
        return AndroidDICFactory;
      }

      override init(props?: Props): void {
        super.init(props);
        const { dic } = this;
        if (page.zorvApp?.useBinaryFormat) this.value = this.inLocaleForm(this.value);
        this.lv = this.value;
        this.appliedId = this.eid;
        if (dic.wm && !dic.w) dic.wm = 0;
      }

      /** The phone app has dates and times in a form of its own. */
      private inLocaleForm(value: any): any {
        const type = Number(this.dic.dt);
        if (type !== DTP.DATE && type !== DTP.TIME && type !== DTP.TIMESTAMP) return value;
        const info = value && readWhen(swapHalves(`${value}`, false), type);
        return info ? date.formatDateAndOrTime(info, type) : value;
      }

      /** The values to choose from. */
      getItems(): ControlItem[] {
        const { dic } = this;
        if (isRange(dic)) return rangeItems(dic);
        for (const item of dic.vls ?? []) item.n ??= this.textOfItem(item.v);
        return (dic.vls ?? []) as ControlItem[];
      }

      protected textOfItem(value: any): string {
        return isNumberType(this.dic.dt) ? num.toLocaleString(value) : string.toMarkup(value);
      }

      // Rendering

      override preBuildRendering(): boolean | void {
        this.openerNode ??= this.owner?.domNode ?? null;
        if (this.showByDefault && this.openerNode) {
          this.openerStyle = this.getOpenerNodeStyle();
          if (this.inlineExtraCssText && !this.cssText.includes(this.inlineExtraCssText)) {
            this.cssText = `${this.cssText};${this.inlineExtraCssText}`;
          }
          this.takePlace(this.openerNode);
        }
        return super.preBuildRendering();
      }

      /** The control goes where the cell shows its text. */
      protected takePlace(opener: HTMLElement): void {
        if (this.domNode || this.parent) return;
        this.placeholder = document.createElement("i");
        opener.replaceChildren(this.placeholder);
        // Beside a control that fills its cell, dots would tell of more text.
        opener.style.textOverflow = "clip";
      }

      override afterRender(): void {
        super.afterRender();
        const input = this.getInputNode?.();
        if (!this.showByDefault && input && this.openerNode) {
          const style = getComputedStyle(this.openerNode);
          for (const name of FONT) input.style[name] = style[name];
        }
        if (DICConfig.isKeyNavigable(this.dic)) this.registerKeyEvents(this.domNode!);
        this.domNode!.addEventListener("mousedown", (event) => {
          if (keepsKeyboard(event.target as Element)) event.preventDefault();
        });
      }

      getOpenerNodeStyle(): OpenerSize {
        const size: OpenerSize = this.group?.ons ?? sizeOf(this.openerNode!, this.getOpenerWidth());
        if (this.group) this.group.ons = size;
        return size;
      }

      /** Pixels. The column of a cell may not be on show. */
      protected getOpenerWidth(): number {
        const { owner, openerNode: opener, leastWidth } = this;
        if (leastWidth && owner?.fitsContent?.(opener)) opener!.style.minWidth = leastWidth;
        return owner?.widthOf?.(opener) ?? opener!.clientWidth;
      }

      // The value

      /** People have chosen that entry of the list. */
      chooseItem({ v, eid }: ControlItem): void {
        this.eid = findInList(this.dic.vls, v)?.eid === eid ? undefined : eid;
        this.set("value", v);
        if (this.showByDefault) this.applyChanges();
      }

      /** What happens in the cell holds at once; a popup waits for OK. */
      override _onvalueChange(event?: any): void {
        super._onvalueChange?.(event);
        if (`${this.value}` === `${this.lv}`) return;
        this.dicChanged = true;
        if (this.showByDefault && this.hasRendered) this.applyChanges();
      }

      /** Tells the owner of another value. False when the control refuses it. */
      applyChanges(): boolean {
        if (this.isHandedOver) return true;
        const current = this.getCurValue ? this.getCurValue() : this.value;
        // Who leaves a value as it stands has entered it where one is asked for.
        const isAsked = !!this.openerNode?.closest(".required") && `${current ?? ""}` !== "";
        if (this.isApplied(current) && !isAsked) return true;
        const value = page.zorvApp?.useBinaryFormat ? this.inPhoneForm(current) : current;
        const shown = this.getDisplayValue ? this.getDisplayValue(current) : current;
        const before = this.lv;
        const { eid } = this;
        this.lv = value;
        this.dv = shown;
        this.appliedId = eid;
        this.dicChanged = true;
        this.tellOwner(before, { dv: shown, v: value, ...(eid !== undefined && { eid }) });
        return true;
      }

      /** Whether people have entered another value, which would be lost with the control's popup. */
      hasInput(): boolean {
        this.readInput?.(-1);
        return !this.isApplied(this.getCurValue ? this.getCurValue() : this.value);
      }

      /** The value applied last may stand there in the phone's form. */
      private isApplied(value: any): boolean {
        const isHeld = [value, this.inPhoneForm(value)].some((one) => `${one}` === `${this.lv}`);
        return isHeld && this.eid === this.appliedId;
      }

      /** Its widget stands alone in the page: nothing asks later for what is being typed. */
      protected get isAlone(): boolean {
        return !!this.owner?.txModel?.isHeldByPhone;
      }

      /** The control leaves the page, and none goes on with it: what is being typed in its cell is an edit. */
      finishInput(): void {
        if (this.showByDefault && this.selected) this.applyChanges();
      }

      protected tellOwner(before: any, change: Change): void {
        this.owner?.dataChanged?.(this.k, before, change, this.openerNode);
      }

      private inPhoneForm(value: any): any {
        const type = Number(this.dic.dt);
        return type === DTP.TIME || type === DTP.TIMESTAMP ? swapHalves(`${value}`, true) : value;
      }

      cancelChanges(): void {
        this.eid = this.appliedId;
        this.set("value", this.lv);
      }

      /**
       * What was begun and does not hold yet. Another control goes on with it, since this one's rendering ends: who takes it
       * marks this one as `isHandedOver`, and what it loses with the page's focus is no edit any more.
       */
      getDraft(): Draft | undefined {
        const { isLeft } = this;
        if (!isLeft && (!this.popup || this.popup.destroyed)) return undefined;
        this.readInput?.(-1);
        return { isOpen: true, isLeft, value: this.value, selected: this.selected };
      }

      /** What is selected in the text of the control while people are in it. */
      get selected(): Selected | undefined {
        const { inputNode } = this;
        if (!inputNode || document.activeElement !== inputNode) return undefined;
        return [inputNode.selectionStart ?? 0, inputNode.selectionEnd ?? 0];
      }

      /** Goes on with what was begun in the control that stood here before. */
      continueDraft({ value }: Draft): void {
        this.set("value", value);
      }

      // Opening and leaving

      showInPopup(): void {
        if (this.popup && !this.popup.destroyed) return;
        this.isLeft = false;
        this.popup = this.factory.createDICPopup(this.owner, this);
        if (!page.zorvApp?.useBinaryFormat) this.focus?.();
      }

      registerKeyEvents(node: HTMLElement): void {
        node.addEventListener("keydown", (event) => {
          if (event.keyCode === Enum_Keys.TAB) this.onTabDown(event);
        });
      }

      onTabDown(event: Event): void {
        dom.preventDefault(window, event);
        if (this.applyChanges() === false) return;
        this.popup?.close();
        this.owner?.editNext?.(this.k);
        this.cleanup();
      }

      /** A control that goes while it is open takes its popup along: nothing in it would work any more. */
      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        const { popup } = this;
        this.popup = undefined;
        if (popup && !popup.destroyed) popup.close();
        super.destroy(keepDom);
      }
    },
);

/** For documents: the control keeps an information window around it open, and its owner hears the control's key. */
export const _IsInputControl = defineMixin(
  "zorvquib._IsInputControl",
  <S extends Class<Widget & ControlHooks>>(Super: S) =>
    class extends _IsAndroidInputControl(Super) {
      override get factory(): typeof AndroidDICFactory {
        return DICFactory;
      }

      protected override textOfItem(value: any): string {
        return isNumberType(this.dic.dt) ? num.toLocaleString(value) : `${value}`;
      }

      protected override tellOwner(before: any, change: Change): void {
        this.owner?.dataChanged?.(this.k, before, change, this.openerNode, this.dic.k);
      }

      override showInPopup(): void {
        super.showInPopup();
        this.setInfoWindowLock(true);
      }

      setInfoWindowLock(isOn: boolean): void {
        setInfoWindowLock(this.owner, this, isOn);
      }

      /** Its popup has closed: the information window may, too. */
      lockPopup(): void {
        this.setInfoWindowLock(false);
      }
    },
);
