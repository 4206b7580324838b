/**
 * Dialogs that the phone app draws. A dialog sends its description as JSON; the app answers by calling members of the
 * object that the registry holds under the description's `quibId`.
 */
import { mobileApp } from "../core/bridges";
import { type Props, scriptClass } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import { num } from "../core/locale/num";
import { Obj } from "../core/Obj";
import type { AnyMap } from "../core/root";
import { noteAnswer } from "../widgets/touch/taps";

interface DialogButton {
  text: string;
  /** The positive button's gets what the user entered or chose. */
  onclick?(answer?: any): unknown;
}

@scriptClass("zorvquib.android.nativedialog.Dialog")
export class Dialog extends Obj {
  /** Tells the app what to draw. */
  type?: number;
  title?: string;
  /** The first is the negative button, the second the positive one. */
  buttons?: DialogButton[];
  /** The first is the page control that the dialog stands for, or its configuration. */
  children?: any[];
  /** What the app is told. */
  declare config: AnyMap;
  onClose?(): void;

  override init(props?: Props): void {
    this.config = {};
    super.init(props);
  }

  show(): void {
    this.populateConfig();
    mobileApp()?.showDialog(JSON.stringify(this.config));
  }

  close(): void {
    noteAnswer();
    this.onClose?.();
    this.destroy();
  }

  populateConfig(): void {
    const [negative, positive] = this.buttons ?? [];
    Object.assign(this.config, { type: this.type, quibId: this.id, title: this.title || "" });
    if (negative) this.config.negativeButtonText = negative.text;
    if (positive) this.config.positiveButtonText = positive.text;
  }

  /** Called by the app, as is the next. */
  onNegativeButtonClick(): void {
    this.buttons?.[0]?.onclick?.call(this);
    this.close();
  }

  onPositiveButtonClick(answer?: unknown): void {
    this.buttons?.[1]?.onclick?.call(this, answer);
    this.close();
  }

  getControl(): any {
    return this.children?.[0] ?? {};
  }

  /** Replaces what the open dialog shows. */
  sendUpdate(): void {
    mobileApp()?.updateDialog(JSON.stringify(this.config));
  }
}

@scriptClass("zorvquib.android.nativedialog.ListDialog")
export class ListDialog extends Dialog {
  static CHOICE_MODES = { NONE: 0, SINGLE: 1, MULTIPLE: 2 };

  override type = 1;
  choiceMode = ListDialog.CHOICE_MODES.SINGLE;
  /** Called by the app with the index of the pick; closes the dialog itself if it should close. */
  onSelectionChange?(...pick: number[]): void;

  override populateConfig(): void {
    const { items, selectedIndex, selectedIndices } = this.getControl();
    const { SINGLE, MULTIPLE } = ListDialog.CHOICE_MODES;
    const { choiceMode } = this;
    Object.assign(this.config, { items, choiceMode });
    if (choiceMode === SINGLE) {
      this.buttons = [{ text: desc(221, "Cancel") }];
      this.config.selectedIndex = selectedIndex;
    } else if (choiceMode === MULTIPLE) this.config.selectedIndices = selectedIndices;
    super.populateConfig();
  }

  getItem(index: number): any {
    return this.config.items[index];
  }
}

/** Groups of items, each with a choice of its own. */
@scriptClass("zorvquib.android.nativedialog.TwoLevelPageByDialog")
export class TwoLevelPageByDialog extends ListDialog {
  override type = 2;
  override choiceMode = ListDialog.CHOICE_MODES.NONE;

  override getItem(group: number, index?: number): any {
    return this.config.items[group].items[index!];
  }

  update(groups: any[]): void {
    this.config.items = groups;
    this.sendUpdate();
  }
}

/** Chooses a layout of a document. The app is told the names only: a layout holds far more. */
@scriptClass("zorvquib.android.nativedialog.LayoutDialog")
export class LayoutDialog extends ListDialog {
  override populateConfig(): void {
    super.populateConfig();
    this.setItems(this.config.items);
  }

  update(items: any[], selectedIndex: number): void {
    this.setItems(items);
    this.config.selectedIndex = Math.max(selectedIndex, 0);
    this.sendUpdate();
  }

  setItems(items: any[] = []): void {
    this.config.items = items.map(({ n }) => ({ n }));
  }
}

@scriptClass("zorvquib.android.nativedialog.EditTextDialog")
export class EditTextDialog extends Dialog {
  override type = 3;
  /** Limits of the text, which the app checks. */
  validator?: object;

  override populateConfig(): void {
    super.populateConfig();
    const { textValue, value, textType, type, rows } = this.getControl();
    const { validator } = this;
    Object.assign(this.config, { textValue: textValue || value, textType: textType || type, rows, validator });
  }
}

@scriptClass("zorvquib.android.nativedialog.AlertDialog")
export class AlertDialog extends Dialog {
  override type = 4;

  override populateConfig(): void {
    super.populateConfig();
    this.config.text = this.getControl().text;
  }
}

@scriptClass("zorvquib.android.nativedialog.SliderDialog")
export class SliderDialog extends Dialog {
  override type = 5;

  override populateConfig(): void {
    super.populateConfig();
    const control = this.getControl();
    const { value } = control;
    const { min, max, interval } = control.sliderBar ?? control;
    const intervalDecimal = num.countOfDecimals(interval, ".");
    Object.assign(this.config, { min, max, interval, value, dv: value || control.dv, intervalDecimal });
  }
}

interface DateAndTime {
  date?: { year: number; month: number; day: number };
  time?: { hour: number; min: number };
}

function addDate(config: AnyMap, { dtValue }: { dtValue?: DateAndTime }): void {
  const { year, month, day } = dtValue?.date ?? {};
  Object.assign(config, { year, month, day });
}

function addTime(config: AnyMap, control: { dtValue?: DateAndTime; value?: any; is24HourMode?: boolean }): void {
  const { hour, min } = (control.dtValue ?? control.value)?.time ?? {};
  Object.assign(config, { hour, min, is24Hour: control.is24HourMode });
}

@scriptClass("zorvquib.android.nativedialog.TimePickerDialog")
export class TimePickerDialog extends Dialog {
  override type = 6;

  override populateConfig(): void {
    super.populateConfig();
    addTime(this.config, this.getControl());
  }
}

@scriptClass("zorvquib.android.nativedialog.DatePickerDialog")
export class DatePickerDialog extends Dialog {
  override type = 7;

  override populateConfig(): void {
    super.populateConfig();
    addDate(this.config, this.getControl());
  }
}

@scriptClass("zorvquib.android.nativedialog.DateTimePickerDialog")
export class DateTimePickerDialog extends DatePickerDialog {
  override type = 8;

  override populateConfig(): void {
    super.populateConfig();
    addTime(this.config, this.getControl());
  }
}
