/** The editor for the form of numbers. */
import { type Section, zorvquib } from "./section";

/**
 * Describes number format editors: one complete format serves as the base, and each sample lays
 * over it just the entries that differ.
 */
const fixed = {
  category: 0,
  decimalPlaces: 2,
  thousandSeparator: -1,
  currencySymbol: "$",
  currencyPosition: 0,
  format: "#,##0.00;(#,##0.00)",
  negativeNumbers: 3,
};
const formatter = (more?: object) => {
  const formatValue = { ...fixed, ...more };
  // The data object gets a copy, so writing to it leaves formatValue as it was.
  return { scriptClass: "zorvquib.qx.ui.NumberFormatter", formatValue, myData: new zorvquib.Obj({ ...formatValue }) };
};

export const formats: Section[] = [
  {
    title: "Formats of numbers",
    width: 260,
    samples: {
      "Fixed places": formatter(),
      "Currency behind the number": formatter({ category: 1, currencySymbol: "€", currencyPosition: 3 }),
      "A mask of one's own": formatter({ category: 7, format: '[>=1000]#,##0,"K";0' }),
    },
  },
];
