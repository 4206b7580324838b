/** The fields of forms in their states. */
import type { Section } from "./section";

const box = (more?: object) => ({ scriptClass: "zorvquib.TextBox", cssDisplay: "block", size: 12, ...more });
const check = (name: string, more?: object) => ({ scriptClass: `zorvquib.${name}`, label: "Region", ...more });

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
    },
  },
];
