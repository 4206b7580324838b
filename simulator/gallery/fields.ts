/** The fields of forms in their states. */
import { pictures, plainSize, type Section, withMixins, zorvquib } from "./section";

/**
 * Describes form fields in the states a user can meet: plain, wrong, disabled, ticked, required
 * and the like. Small factories hold the common properties, and what a sample adds is spread last,
 * so it wins over the defaults, even over the scriptClass. Samples that must show a result without
 * any typing act in onRender, once the widget has its nodes. Pictures are turned into addresses of
 * their own before a widget gets them.
 */
const box = (more?: object) => ({ scriptClass: "zorvquib.TextBox", cssDisplay: "block", size: 12, ...more });
const check = (name: string, more?: object) => ({ scriptClass: `zorvquib.${name}`, label: "Region", ...more });

/**
 * Goes into the constraints as their trigger. A sample that brings its own constraints replaces
 * the whole object, not single entries, so it must name the trigger again, as "From 1 to 10" does
 * along with its min and max.
 */
const ALWAYS = 7;
/** A box that checks what is typed. */
const checked = (more?: object) =>
  box({ scriptClass: "zorvquib.ValidationTextBox", constraints: { trigger: ALWAYS }, ...more });
const showStatus = {
  onRender(this: any) {
    // Without this call the verdict would wait for the user: here 11 is held against a maximum of
    // 10, and an empty box against being required, as soon as they are drawn.
    this.validate();
  },
};

/** Made for the mouse: touch pages use subclasses. */
const tapped = (name: string) => withMixins(name, "_TapsClick");

/** An address of its own for a picture: what comes without one lies on the server. */
const addressOf = (picture: string) => {
  // What follows the first comma of a data address is the picture itself, here percent-encoded
  // text. A picture in base64 would not come out as SVG.
  const svg = decodeURIComponent(picture.slice(picture.indexOf(",") + 1));
  // A string as the pattern replaces only the first match, so the outermost svg element gets the
  // size and nested ones keep theirs.
  const sized = svg.replace("<svg", `<svg width="40" height="40"`);
  // The type matters, because an image element draws SVG from a blob only when the blob is
  // declared as such.
  return URL.createObjectURL(new Blob([sized], { type: "image/svg+xml" }));
};
const status = (names: string[]) => {
  const statusList = names.map((n) => ({ n }));
  // The current status is the very object from the list, not a copy, so it can be found there by
  // identity. A single name gives a list of one.
  return { scriptClass: "zorvquib.ui.StatusButton", statusList, status: statusList[0] };
};

/**
 * All of this is evaluated when the module loads, including the picture addresses and the look-up
 * of the e-mail validator. That is why the latter uses an optional chain: a bundle with no
 * validation then leaves the validator undefined instead of stopping the whole gallery.
 */
export const fields: Section[] = [
  {
    title: "Text fields",
    width: 160,
    samples: {
      Plain: box({ value: `5 "kg"` }),
      "With a hint": box({ hint: "Amount" }),
      "While it is empty": box({ emptyText: "Search" }),
      Wrong: box({ value: "12,,5", textValid: false }),
      Disabled: box({ value: "West", enabled: false }),
      "Between texts": {
        scriptClass: "zorvquib.TextBoxWithLabel",
        label: "Price",
        rightLabel: "EUR",
        value: "1,204",
        size: 5,
      },
      "Several lines": {
        scriptClass: "zorvquib.TextArea",
        cssDisplay: "block",
        rows: 3,
        cols: 14,
        value: "West\nSouth",
      },
      "Changed in place": { scriptClass: "zorvquib.EditableLabel", text: "Revenue  by region" },
    },
  },
  {
    title: "Text fields that check what is typed",
    width: 160,
    samples: {
      "A whole number": checked({ value: "1,204" }),
      "From 1 to 10": checked({ value: "11", constraints: { trigger: ALWAYS, min: 1, max: 10 }, ...showStatus }),
      "A date that is typed": checked({ dtp: 14, autoFormat: true, hint: "M/d/yyyy" }),
      "Must be there": checked({ required: true, ...showStatus }),
      Disabled: checked({ value: "7", enabled: false }),
      "Back to the last good text": checked({
        scriptClass: "zorvquib.ui.editors.controls.ValidationTextBox",
        value: "12",
        dtp: 1,
      }),
      "With its message below": {
        scriptClass: "zorvquib.android.ui.ValidationTextInput",
        labelTxt: "E-mail",
        valProps: {
          dtp: 9,
          size: 12,
          constraints: { trigger: ALWAYS, validator: zorvquib.validation?.VALIDATOR.VALIDATE_EMAIL },
        },
        onRender(this: any) {
          this.txt.set("value", "ann@work");
        },
      },
      "With a warning": checked({
        constraints: { trigger: 2 },
        onvalidationStatusChange(this: any, { value }: any) {
          // A code above 0 counts as invalid and brings its message; a code of 0 passes invalid as
          // false, so the same call also reports that the text is good again.
          this.showWarning({ invalid: value.code > 0, errorMsg: value.msg });
        },
      }),
    },
  },
  {
    title: "Ticks and choices",
    width: 100,
    samples: {
      "Check box": check("CheckBox"),
      Ticked: check("CheckBox", { checked: true }),
      Disabled: check("CheckBox", { checked: true, enabled: false }),
      Choice: check("RadioButton", { name: "region", checked: true }),
      "Other choice": check("RadioButton", { name: "region" }),
      Picture: check("ImageCheckBox"),
      "Picture, ticked": check("ImageCheckBox", { checked: true }),
      "Without label": { scriptClass: "zorvquib.ui.Checkbox", checked: true },
    },
  },
  {
    title: "Buttons that show a state",
    samples: {
      "Chosen or typed": {
        scriptClass: "zorvquib.ui.editors.controls.ComboBox",
        items: ["$", "€", "£", "¥"].map((n) => ({ n })),
        selectedValue: "€",
        cssText: "width:7rem",
      },
      "With a menu": status(["Show details", "Show summary"]),
      "One status": status(["Refresh"]),
      "Neither on nor off": { scriptClass: tapped("TristateCheckBox"), text: "Approved" },
      "On or off": { scriptClass: tapped("TristateCheckBox"), text: "Approved", grayed: false },
      "Pictures in turn": {
        scriptClass: tapped("ImageToggle"),
        imageList: Object.entries(pictures).map(([v, picture]) => ({ n: addressOf(picture), v })),
        value: "chart",
        width: plainSize(48),
        height: plainSize(48),
      },
    },
  },
];
