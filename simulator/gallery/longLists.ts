/** Each way to choose from a list, with thousands of items: only those that come into view are written. */
import { plainSize, type Section } from "./section";

/**
 * All samples here share these 4,000 items. The name counts from 1 and the value from 0: the
 * second item is "Order 2" with the value "h1;order".
 */
const items = Array.from({ length: 4000 }, (_, n) => ({ n: `Order ${n + 1}`, v: `h${n};order` }));
/**
 * The defaults come before `more`, so a sample may replace any of them; the one in a dialog adds
 * the same items again as `options`.
 */
const pulldown = (name: string, more?: object) => ({
  scriptClass: `zorvquib.${name}`,
  items,
  cssText: "width:9rem",
  isHostedWithin: false,
  ...more,
});
/**
 * No document stands behind these selectors, so a small object answers `getFormats` with no
 * formats at all. The height is worked out when the module loads, from 120 pixels at 160 dots per
 * inch.
 */
const selector = (name: string, more?: object) => ({
  scriptClass: `zorvquib.android.selectors.${name}`,
  docSelector: { getFormats: () => ({}) },
  items,
  height: plainSize(120),
  ...more,
});

export const longLists: Section[] = [
  {
    title: "Long lists",
    samples: {
      "Chooses one": pulldown("ui.Pulldown", { selectedIndex: 0 }),
      "Chooses several": pulldown("ui.MultiSelectPulldown", { selectedIndices: { 1: true } }),
      "Chooses by a search": pulldown("ui.SearchablePulldown", { selectedIndex: 0 }),
      "Chooses in a dialog": pulldown("android.DropDownList", { name: "Order", options: items }),
      "A selector with boxes": selector("CheckList", { multiSelect: true, selectedIndices: { 1: true } }),
      "A selector as a list": selector("ListBox", { selectedIndex: 1 }),
    },
  },
];
