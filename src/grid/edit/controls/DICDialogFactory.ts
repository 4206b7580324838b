/** Has the phone app draw the dialog in which a value is edited. */
import type { Props } from "../../../core/classes";
import { ref } from "../../../core/registry";
import { publish } from "../../../core/root";
import { string } from "../../../core/util/string";
import { findInList } from "../records";
import type { ControlConfig } from "./DICConfig";

type Apply = (control: any, answer: any) => void;

const DIALOGS = "zorvquib.android.nativedialog.";

interface Kind {
  dialog: string;
  /** Hands the dialog's answer to the control, as its value otherwise. */
  take?: Apply;
}

const textKind: Kind = {
  dialog: "EditTextDialog",
  take: (control, answer) => control.set("value", string.decodeHtmlString(`${answer ?? ""}`)),
};

/** By control type. */
const KINDS: Record<number, (config: ControlConfig) => Kind> = {
  1: () => textKind,
  8: () => textKind,
  3: () => ({ dialog: "ListDialog" }),
  4: () => ({ dialog: "SliderDialog" }),
  5: ({ ict }) =>
    ict
      ? { dialog: "DateTimePickerDialog", take: (control, answer) => control.updateDateAndTime(read(answer)) }
      : { dialog: "DatePickerDialog", take: (control, answer) => control.updateDate(read(answer).date) },
  6: () => ({ dialog: "TimePickerDialog", take: (control, answer) => control.updateTime(read(answer).time) }),
};

const read = (answer: any) => (typeof answer === "string" ? JSON.parse(answer) : answer);

/** What the phone app checks of a text before it lets the user go. */
function newValidator({ vm, min, max, emin, emax, ml, mnl, rgx, dt, req }: ControlConfig): object {
  return {
    type: vm,
    ...(emin && { min }),
    ...(emax && { max }),
    ...(ml && { ml }),
    ...(mnl && { mnl }),
    ...(rgx && { rgx }),
    ...(dt && { dt }),
    req: !!(req || emin),
  };
}

export const DICDialogFactory = publish("zorvquib.android.nativedialog.DICDialogFactory", {
  /** Makes the dialog for the control in the configuration's `widget`. */
  createDICDialog(config: Props): any {
    const control = config.widget;
    const dic: ControlConfig = control.dic;
    const { dialog: name, take } = KINDS[dic.t]?.(dic) ?? textKind;
    const [cancel, ok] = config.buttons ?? [];
    const full: Props = { ...config, scriptClass: DIALOGS + name, children: [control] };
    if (dic.t === 3) {
      const items = control._items ?? control.items;
      control.items = items;
      control.selectedIndex = items.indexOf(findInList(items, control.value, control.eid));
      delete full.buttons;
      full.onSelectionChange = function (this: any, index: number) {
        control.chooseItem(items[index] ?? {});
        control.applyChanges();
        this.close();
      };
      return ref(full);
    }
    if (name === "EditTextDialog") full.validator = newValidator(dic);
    const apply = take ?? ((target: any, answer: any) => target.set("value", answer));
    full.buttons = [
      { text: cancel?.text },
      {
        text: ok?.text,
        onclick: (answer: any) => {
          apply(control, answer);
          return control.applyChanges();
        },
      },
    ];
    return ref(full);
  },

  showDialog(config: Props): void {
    DICDialogFactory.createDICDialog(config).show();
  },
});

export const showNativeDialog = (config: Props): void => DICDialogFactory.showDialog(config);
