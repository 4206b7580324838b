/** The editors that the rows of a prompt list open. Each gives its value to the prompt, which may refuse it. */
import { configure, type Props } from "../../core/classes";
import { date } from "../../core/locale/date";
import { desc } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { locales } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { GeoLocation } from "../../filtering/prompts/GeoLocation";
import type { WebConstantPrompt } from "../../filtering/prompts/WebConstantPrompt";
import type { WebElementsPrompt } from "../../filtering/prompts/WebElementsPrompt";
import type { WebGeoConstantPrompt } from "../../filtering/prompts/WebGeoConstantPrompt";
import { PromptTypes, STYLES, type WebPrompt } from "../../filtering/prompts/WebPrompt";
import { BarcodeReader } from "../../host/BarcodeReader";
import { page } from "../../host/page";
import { MobileDateTimePicker } from "../../ui/calendar/DateTimePicker";
import { TextInput } from "../../ui/inputs/TextInput";
import { MobileSlider } from "../../ui/sliders/MobileSlider";
import { Label } from "../../widgets/Label";
import { Button } from "../../widgets/touch/controls";
import { answer, canClear, openDialog, tellError, update } from "./answering";
import { openElementEditor } from "./elementEditor";
import type { PromptsList } from "./PromptsList";

function editText(list: PromptsList, prompt: WebPrompt, index: number): void {
  const isNumber = !!(prompt as WebConstantPrompt).isNumericDataType?.();
  // The prompt takes any point for a decimal one; here it may part thousands.
  const take = (value?: string | null) => {
    const typed = value?.trimEnd();
    return answer(list, prompt, index, isNumber && num.isNumeric(typed) ? num.toString(typed, true) : typed);
  };
  const input = configure(TextInput, {
    id: "plTxtInputxz",
    alias: "textInput",
    isNumeric: isNumber,
    textValue: prompt.getDisplayValue(false, false) || "",
    onEnter(value) {
      if (take(value)) page.zorvApp.closeDialog();
    },
  });
  openDialog(
    list,
    index,
    { title: prompt.title, children: [input] },
    {
      onOK: () => take((all["plTxtInputxz"] as TextInput).getValue()),
    },
  );
}

function editSlider(list: PromptsList, prompt: WebConstantPrompt, index: number): void {
  const shown = prompt.getDisplayValue(true, false);
  const value = new Label({ cssClass: "value", text: String(shown) });
  const show = ({ value: next }: { value: unknown }) => value.set("text", num.toLocaleString(next));
  const slider = new MobileSlider({
    value: num.parseNumeric(shown),
    min: Number(prompt.min),
    max: Number(prompt.max),
    interval: prompt.interval,
  });
  slider.attachEventListener("slidingValueChange", undefined, show);
  slider.attachEventListener("valueChange", undefined, show);
  const title = configure(Label, { cssClass: "title", text: prompt.mn });
  const onresizeCurtain = () => slider.resize();
  openDialog(
    list,
    index,
    { title: prompt.title, cssClass: "edtSlider", children: [value, title, slider], onresizeCurtain },
    { onOK: () => answer(list, prompt, index, String(slider.value)) },
  );
}

/** For a date with its time, or with the data type for one of them. */
function editDateTime(list: PromptsList, prompt: any, index: number, dtp: number = DTP.TIMESTAMP): void {
  const isElements = prompt.promptType === PromptTypes.ELEMENTS_PROMPT;
  const read = (text: unknown) => date.parseDateAndOrTime(text ?? "");
  const picker = new MobileDateTimePicker({
    value: read(isElements ? prompt.getDisplayValue() : prompt.answer),
    min: read(prompt.min),
    max: read(prompt.max),
    minuteInterval: prompt.interval,
    hideSwitchers: dtp === DTP.DATE,
    dtp,
  });
  const onOK = () => {
    const { date: day, time } = picker.getDateTime();
    const { DATEOUTPUTFORMAT, TIMEOUTPUTFORMAT } = locales.datetime;
    const parts = [date.formatDateInfo(day, DATEOUTPUTFORMAT), date.formatTimeInfo(time, TIMEOUTPUTFORMAT)];
    const text = parts.filter(Boolean).join(" ");
    return answer(list, prompt, index, isElements ? [text] : text);
  };
  const onClear = canClear(prompt) && (() => answer(list, prompt, index, isElements ? [] : ""));
  openDialog(list, index, { title: prompt.title, children: [picker] }, { onClear, onOK });
}

function editDates(list: PromptsList, prompt: WebPrompt, index: number): void {
  const isElements = prompt.promptType === PromptTypes.ELEMENTS_PROMPT;
  if (!isElements && prompt.promptType !== PromptTypes.CONSTANT_PROMPT) {
    throw new Error(desc(8397, "Error: Unknown prompt type."));
  }
  if (!isElements || Number.parseInt(String(prompt.max), 10) === 1) {
    editDateTime(list, prompt, index, DTP.DATE);
    return;
  }
  const elements = prompt as WebElementsPrompt;
  const read = (name: string) => date.parseDate(elements.prs?.[name] ?? "");
  const calendar: Props = {
    alias: "calendar",
    min: read("LocalizedMinDate"),
    max: read("LocalizedMaxDate"),
    selectedDates: elements.getAnswerAsDateArray(),
    isMultiSelect: true,
  };
  const { clientHeight: targetListHeight = 0, clientWidth: targetListWidth = 0 } = list.parent.domNode ?? {};
  const { dateAnswer } = elements;
  let isOpen = true;
  const onClose = () => {
    isOpen = false;
    // Days that nobody could look up are given up with the dialog.
    elements.dateAnswer = dateAnswer;
  };
  const config = {
    title: desc(8383, "Select Dates"),
    targetListHeight,
    targetListWidth,
    children: [calendar],
    onClose,
  };
  const app = page.zorvApp;
  const onOK = () => {
    const dialog = app.openDialogs.findLast((one: any) => one.calendar);
    const days = dialog.calendar.getSelectedDates();
    try {
      elements.setAnswerValue(days);
    } catch (error) {
      tellError(error);
      return false;
    }
    elements.syncDateAnswer({
      success() {
        if (!isOpen) return;
        dialog.close();
        // The calendar reads them again: the names of their elements may be no dates.
        answer(list, elements, index, days);
      },
      // Later: the press that led here is still going on.
      failure: (error) => void setTimeout(() => tellError(error)),
    });
    return false;
  };
  openDialog(list, index, config, { onOK, viewName: "CalendarDialog" });
}

function askForPlace(list: PromptsList, prompt: WebGeoConstantPrompt, index: number): void {
  const find = () =>
    GeoLocation.getCurrentLocation({
      success: (latitude, longitude) => void answer(list, prompt, index, latitude, longitude),
      failure(message) {
        prompt.setError(message);
        update(list, index);
      },
    });
  zorvquib.confirm(desc(8384, '"Calvorn" Would Like to use Your Current Location.'), [
    Button.newButton(desc(221, "Cancel")),
    Button.newButton(desc(1442, "OK"), find),
  ]);
}

function scanValue(list: PromptsList, prompt: WebConstantPrompt, index: number): void {
  const success = (code: string) => {
    // The first digit stands before the separator.
    const isBigNumber = prompt.promptType === PromptTypes.CONSTANT_PROMPT && prompt.dataType === DTP.BIGDECIMAL;
    const separator = page.zorvApp.getLocaleInfo?.()?.number?.DECIMALSEPARATOR ?? ".";
    answer(list, prompt, index, isBigNumber ? code.slice(0, 1) + separator + code.slice(1) : code);
  };
  const failure = (message: string) => {
    (prompt as { setError?(error: unknown): void }).setError?.(message);
    update(list, index);
  };
  BarcodeReader.readBarcodes(null, { success, failure }, "");
}

type Editor = (list: PromptsList, prompt: any, index: number) => void;

const EDITORS = new Map<number | undefined, Editor>([
  [STYLES.TEXT, editText],
  [STYLES.LIST, openElementEditor],
  [STYLES.SLIDER, editSlider],
  [STYLES.CALENDAR, editDates],
  [STYLES.TIME, editDateTime],
  [STYLES.GEO, askForPlace],
  [STYLES.BARCODE, (list, prompt, index) => (list.isIconTap() ? scanValue : editText)(list, prompt, index)],
  [
    STYLES.SWITCH,
    (list, prompt: WebConstantPrompt, index) => {
      prompt.toggleSwitch();
      list.updateItem(index);
    },
  ],
]);

export const openEditor: Editor = (list, prompt, index) => EDITORS.get(prompt.getStyle())?.(list, prompt, index);
