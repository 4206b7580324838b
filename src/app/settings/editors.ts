/** How the rows of the settings take a new value: at once, or from a dialog in the page or of the phone app. */
import { configure, type Props } from "../../core/classes";
import type { TimeInfo } from "../../core/locale/date";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { page } from "../../host/page";
import { MobileDateTimePicker } from "../../ui/calendar/DateTimePicker";
import { TextInput } from "../../ui/inputs/TextInput";
import { MobileCheckList } from "../../ui/lists/MobileCheckList";
import { ValidationTextInput } from "../../ui/validation/ValidationTextInput";
import { validation } from "../../ui/validation/validation";
import { Button } from "../../widgets/touch/controls";
import { chooseFromList } from "../controllers/chooseFromList";
import { isSameValue, readTime, type SettingsItem, STYLES } from "./records";
import type { SettingsView } from "./SettingsView";

const HOUR = 60;

/** What the user reads of a number outside the limits of its row. */
function findFault({ limits }: SettingsItem, text: unknown): string | undefined {
  if (!limits) return undefined;
  const number = Number.parseInt(String(text), 10);
  if (number >= limits.min && number <= limits.max) return undefined;
  const message = desc(7883, "Enter a number between ## and ###.");
  return fillPlaces(message, undefined, limits.min, limits.max);
}

/** Rows without limits keep what was typed: a code may begin with 0. A blank at its end belongs to passwords only. */
function readText({ style, limits, pwd }: SettingsItem, text: unknown): unknown {
  if (style === STYLES.NUMBER && limits) return Number.parseInt(String(text), 10);
  return pwd ? (text ?? "") : `${text ?? ""}`.trimEnd();
}

/** `onOK` gets what the phone app answers; false keeps the dialog of the page open. */
function openDialog(
  title: string,
  child: Props,
  onOK: (this: any, answer?: any) => unknown,
  nativeClass: string,
  more?: Props,
): any {
  const app = page.zorvApp;
  const isNative = !!app.useBinaryFormat;
  return app.showDialog({
    title,
    children: [child],
    buttons: [Button.newButton(desc(221, "Cancel")), Button.newButton(desc(1442, "OK"), onOK)],
    ...(isNative && { isNative, scriptClass: `zorvquib.android.nativedialog.${nativeClass}`, ...more }),
  });
}

function editText(view: SettingsView, item: SettingsItem): void {
  const { style, limits, pwd, nm, v } = item;
  const isNumber = style === STYLES.NUMBER;
  const textType = isNumber ? "number" : pwd ? "password" : "text";
  const textValue = String(v ?? "");
  const apply = (text: unknown) => view.change(item, readText(item, text));
  if (page.zorvApp.useBinaryFormat) {
    // A password stays in the page; an empty answer keeps it.
    const answer = (text: unknown) => {
      if (!(pwd && !text) && !findFault(item, text)) apply(text);
    };
    openDialog(nm, { textValue: pwd ? "" : textValue, textType }, answer, "EditTextDialog", {
      ...(isNumber && limits && { validator: limits }),
    });
    return;
  }
  const onEnter = (text: unknown) => {
    apply(text);
    dialog.close();
  };
  const config = { alias: "textInput", textValue, textType, onEnter };
  const input = isNumber
    ? configure(ValidationTextInput, {
        ...config,
        valProps: {
          dtp: DTP.UNSIGNED,
          constraints: {
            ...limits,
            trigger: validation.TRIGGER.ONKEYUP,
            validator(text: string) {
              const msg = findFault(item, text);
              return msg ? { code: validation.STATUSCODE.INVALID, msg } : null;
            },
          },
        },
      })
    : configure(TextInput, config);
  const dialog = openDialog(
    nm,
    input,
    () => {
      const { textInput } = dialog;
      if (isNumber) {
        textInput.validate();
        if (!textInput.isValid()) return false;
      }
      apply(textInput.getValue());
      return true;
    },
    "",
  );
}

function editChoice(view: SettingsView, item: SettingsItem): void {
  const { nm: title, v, items = [] } = item;
  const selectedIndex = items.findIndex((choice) => isSameValue(v, choice.v));
  if (page.zorvApp.useBinaryFormat) {
    chooseFromList({ title, items, selectedIndex, onChoose: (choice) => view.change(item, choice.v) });
    return;
  }
  const list = configure(
    MobileCheckList,
    { alias: "choices", items, multiSelect: false, selectedIndex },
    { isElastic: true },
  );
  const dialog = openDialog(
    title,
    list,
    () => {
      const chosen = items[dialog.choices.selectedIndex];
      if (chosen) view.change(item, chosen.v);
    },
    "",
  );
}

function editTime(view: SettingsView, item: SettingsItem): void {
  const shown = new Date(readTime(item.v));
  const time = { hour: shown.getUTCHours(), min: shown.getUTCMinutes() };
  const apply = ({ hour = 0, min = 0 }: TimeInfo) => view.change(item, hour * HOUR + min);
  if (page.zorvApp.useBinaryFormat) {
    const answer = (text: string) => apply(JSON.parse(text).time);
    openDialog(item.nm, { value: { time }, is24HourMode: false }, answer, "TimePickerDialog");
    return;
  }
  const picker = new MobileDateTimePicker({ value: { date: null, time }, dtp: DTP.TIME, hideSwitchers: true });
  openDialog(item.nm, picker, () => apply(picker.getTime()!), "");
}

/** Does what a tap on the row asks for. */
export function openEditor(view: SettingsView, item: SettingsItem): void {
  switch (item.style) {
    case STYLES.BUTTON:
    case STYLES.VIEW_BUTTON:
      item.fn?.();
      break;
    case STYLES.CHECK:
      view.change(item, isSameValue(item.v, item.on) ? item.off : item.on);
      break;
    case STYLES.NUMBER:
    case STYLES.TEXT:
      editText(view, item);
      break;
    case STYLES.LIST:
      editChoice(view, item);
      break;
    case STYLES.TIME:
      editTime(view, item);
      break;
  }
}
