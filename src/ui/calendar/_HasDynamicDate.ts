/** Lets a calendar hold a date that moves with the current day, and gives it the controls for it and its buttons. */
import { type Class, configure, defineMixin, type Props } from "../../core/classes";
import { date, type TimeInfo } from "../../core/locale/date";
import { desc } from "../../core/locale/descriptors";
import { Model } from "../../core/Model";
import type { ObjEvent } from "../../core/Obj";
import { Button } from "../../widgets/Button";
import { Box } from "../../widgets/boxes";
import type { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import { NumStepperContentProvider } from "../steppers/NumStepperContentProvider";
import { NO_BASE, readDynamicDate, resolveDynamicDate, TODAY, writeDynamicDate } from "./dynamicDate";

/** The offsets from today, as the controls show them. */
export interface AdvancedValues extends Model {
  baseDate: typeof NO_BASE | typeof TODAY;
  toAddDays: boolean;
  daysToAdjust: number;
  toAddMonths: boolean;
  monthsToAdjust: number;
}

interface DatedCalendar extends Container {
  dayView?: HTMLElement;
  updateSelectedDate(clear?: boolean): void;
  updateValue(keepDynamic?: boolean): void;
}

const OFFSETS = ["toAddDays", "daysToAdjust", "toAddMonths", "monthsToAdjust", "baseDate"] as const;
const signed = (isAdded: boolean, count: number) => (isAdded ? count : -count);

export const _HasDynamicDate = defineMixin(
  "zorvquib._HasDynamicDate",
  <S extends Class<Container>>(Super: S) =>
    class extends Super {
      declare value: string | null | undefined;
      declare dtp: number;
      declare timeVal: Required<Pick<TimeInfo, "hour" | "min" | "sec">>;
      declare changeValueOnOK: boolean;
      declare lastValue?: string;
      /** Offers the controls. */
      showAdvanced = false;
      /** The date moves with the current day; days can't be pressed meanwhile. */
      isAdvanced = false;
      /** It did until a moment ago, and OK has yet to write that it no longer does. */
      wasAdvanced = false;
      /** The dynamic date as text, or null. */
      dynDateValue: string | null = null;
      advancedValues?: AdvancedValues;
      buttonsNode!: HTMLElement;
      /** What `changeValueOnOK` was before the dynamic date was turned off. */
      _changeValueOnOKWas?: boolean;

      showButtons(): void {
        const isShown = this.wasAdvanced || this.changeValueOnOK || (this.showAdvanced && this.isAdvanced);
        if (this.buttonsNode) this.buttonsNode.style.display = isShown ? "" : "none";
      }

      postdynDateValueChange(): void {
        if (!this.hasRendered) return;
        // A change that the controls have made leaves them under the finger.
        if (!this.showsDynamicDate()) this.buildChildren();
        (this as unknown as DatedCalendar).updateSelectedDate();
      }

      private showsDynamicDate(): boolean {
        // They went when the popup around was closed.
        if (!!(this as any).checkLabel !== !!this.showAdvanced) return false;
        if (!this.advancedValues || !!this.dynDateValue !== this.isAdvanced) return false;
        const [wanted, shown] = [readDynamicDate(this.dynDateValue), this.offsets()];
        return !this.isAdvanced || (wanted.days === shown.days && wanted.months === shown.months);
      }

      postisAdvancedChange(): void {
        css.toggleClass((this as unknown as DatedCalendar).dayView, "ddSelected", this.isAdvanced);
        this.showButtons();
      }

      /** Makes the controls anew, as the dynamic date has them. */
      buildChildren(): void {
        this.destroyChildren();
        if (this.showAdvanced) this.readDynamicValue();
        const buttons = [
          Button.newWebButton(desc(2140, "Cancel"), () => this.parent?.close?.()),
          Button.newWebButton(desc(1442, "OK"), () => this.confirm(), true),
        ].map((button) => ({ ...button, slot: "buttonsNode" }));
        this.addChildren([...(this.showAdvanced ? this.newAdvancedControls() : []), ...buttons]);
        this.showButtons();
        // The value may have been made on another day.
        if (this.showAdvanced) this.computeDate();
      }

      private readDynamicValue(): void {
        const { days, months } = readDynamicDate(this.dynDateValue);
        const isAdvanced = !!this.dynDateValue;
        if (!this.advancedValues) {
          this.advancedValues = this.addDisposable(new Model()) as AdvancedValues;
          for (const name of OFFSETS) this.advancedValues.attachEventListener(`${name}Change`, this.id, "computeDate");
        }
        // Read, not chosen: nothing is computed of it.
        Object.assign(this.advancedValues, {
          toAddDays: days >= 0,
          daysToAdjust: Math.abs(days),
          toAddMonths: months >= 0,
          monthsToAdjust: Math.abs(months),
          baseDate: isAdvanced ? TODAY : NO_BASE,
        });
        this.set("isAdvanced", isAdvanced);
        const time = isAdvanced && this.value ? date.parseDateAndOrTime(this.value)?.time : null;
        if (time) this.timeVal = { hour: time.hour ?? 0, min: time.min ?? 0, sec: time.sec ?? 0 };
      }

      private newAdvancedControls(): Props[] {
        const values = this.advancedValues!;
        const toggle = () => this.toggleDynamicDate();
        const press = () => {
          const { checkbox } = (this as any).checkLabel;
          checkbox.set("checked", !checkbox.checked);
        };
        const adjustRow = (unit: "days" | "months", sign: "toAddDays" | "toAddMonths", text: string): Props => {
          const provider = new NumStepperContentProvider({
            item: { interval: 1, min: 0, value: values[`${unit}ToAdjust`] },
          });
          provider.onTraverse = () => values.set(`${unit}ToAdjust`, provider.curVal);
          return configure(Box, {
            alias: `${unit}AdjustBox`,
            cssClass: "dateAdjustBox",
            cssDisplay: "flex",
            children: [
              {
                scriptClass: "zorvquib.ui.Pulldown",
                items: [
                  { n: desc(9424, "plus"), did: 0 },
                  { n: desc(9425, "minus"), did: 1 },
                ],
                selectedIndex: values[sign] ? 0 : 1,
                onitemSelected: (_item: unknown, index: number) => values.set(sign, index === 0),
              },
              { scriptClass: "zorvquib.ui.editors.controls.Stepper", provider, orientation: "horizontal" },
              configure(Label, { text }),
            ],
          });
        };
        return [
          configure(Box, {
            alias: "checkLabel",
            cssClass: "checkLabel",
            cssDisplay: "flex",
            slot: "advancedNode",
            children: [
              {
                scriptClass: "zorvquib.ui.Checkbox",
                alias: "checkbox",
                checked: this.isAdvanced,
                oncheckedChange: toggle,
              },
              configure(Label, {
                text: desc(13844, "Dynamic Date"),
                onclick: press,
                ontouchend: press,
              }),
            ],
          }),
          configure(Box, {
            alias: "advancedPanel",
            cssClass: "advancedPanel",
            slot: "advancedNode",
            visible: this.isAdvanced,
            children: [
              configure(Label, { text: desc(9423, "Today"), cssClass: "tdLabel" }),
              adjustRow("days", "toAddDays", desc(707, "Days")),
              adjustRow("months", "toAddMonths", desc(710, "Months")),
            ],
          }),
        ];
      }

      toggleDynamicDate(): void {
        if (this.isAdvanced) {
          this.wasAdvanced = true;
          this._changeValueOnOKWas = this.changeValueOnOK;
          this.set("changeValueOnOK", true);
        }
        this.set("isAdvanced", !this.isAdvanced);
        (this as any).advancedPanel?.set("visible", this.isAdvanced);
        this.advancedValues!.set("baseDate", this.isAdvanced ? TODAY : NO_BASE);
        // The popup has another height now.
        if (this.isAdvanced) this.parent?.nudge?.();
      }

      /** A day was pressed: it holds from now on. */
      endDynamicDate(): void {
        if (!this.showAdvanced) return;
        const { checkLabel } = this as any;
        if (checkLabel?.checkbox.checked) checkLabel.checkbox.set("checked", false);
        this.advancedValues?.set("baseDate", NO_BASE);
      }

      /** The next value is shown: what a dynamic date that was turned off had changed is as before. */
      restoreAfterDynamicDate(): void {
        if (!this.wasAdvanced) return;
        this.wasAdvanced = false;
        this.set("changeValueOnOK", this._changeValueOnOKWas);
      }

      /** Makes the value of the offsets. */
      computeDate(_event?: ObjEvent): void {
        const { advancedValues: values, dtp, timeVal } = this;
        if (values?.baseDate !== TODAY) return;
        const day = resolveDynamicDate(this.offsets());
        // It is shown also when it is the text that the calendar wrote last.
        this.lastValue = undefined;
        this.set("value", date.formatDateAndOrTime({ date: day, time: dtp === 16 ? timeVal : null }));
      }

      private offsets() {
        const { toAddDays, daysToAdjust, toAddMonths, monthsToAdjust } = this.advancedValues!;
        return { days: signed(toAddDays, daysToAdjust), months: signed(toAddMonths, monthsToAdjust) };
      }

      /** Stores the dynamic date, or that there is none. */
      writeDynamicDate(isKept: boolean): void {
        const isDynamic = isKept && this.advancedValues?.baseDate === TODAY;
        this.set("dynDateValue", isDynamic ? writeDynamicDate(this.offsets(), this.value ?? "", this.timeVal) : null);
      }

      private confirm(): void {
        if (this.changeValueOnOK || this.isAdvanced || this.wasAdvanced) {
          (this as unknown as DatedCalendar).updateValue(true);
        }
      }
    },
);
