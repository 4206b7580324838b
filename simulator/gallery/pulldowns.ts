/** Controls that show a choice and open a list to change it. */
import type { Section } from "./section";

const REGIONS = ["West", "South", "East", "Central"];
/**
 * Makes new objects at each call, so pulldowns with the same names do not share their items.
 */
const items = (names: string[]) => names.map((n) => ({ n }));
/**
 * The index is one less than the number in the name: the sample that selects 149 starts at Product
 * 150, far down its list.
 */
const products = items(Array.from({ length: 200 }, (_, n) => `Product ${n + 1}`));
/**
 * Some names share words, so a search for "profit" or "revenue" fits two of them; one has
 * characters that mean something in HTML.
 */
const metrics = ["Revenue", "R&D <2026>", "Profit", "Profit margin", "Revenue per order", "Units"];
/**
 * Starts with the four regions; `more` comes last and can bring other items, as the searches do,
 * or `options` for the dialog.
 */
const pulldown = (name: string, more?: object) => ({
  scriptClass: `zorvquib.${name}`,
  items: items(REGIONS),
  cssText: "width:9rem",
  ...more,
});

/**
 * The ids count from 0, so the value "d2" below means East and "d1" South. "North" is neither an
 * id nor a name here, which makes it a text of one's own for the sample that allows typing.
 */
const ids = REGIONS.map((n, index) => ({ n, tzlid: `d${index}` }));
/**
 * Each call builds its own configuration of the popup, so the two buttons differ only in their
 * direction and share nothing.
 */
const button = (direction: string) => ({
  scriptClass: "zorvquib.DropDownButton",
  text: "Sort",
  direction,
  popupRef: {
    scriptClass: "zorvquib.Popup",
    slot: "popupNode",
    locksHover: true,
    children: ["By name", "By value"].map((text) => ({
      scriptClass: "zorvquib.Label",
      text,
      cssText: "padding:0.5rem",
    })),
  },
});

/**
 * Indices count every entry, also one put before the regions: with "(All)" at 0, which `allIdx`
 * points to, the selected 1 and 3 are West and East. The lists with `options` instead give their
 * extra first entry the value "-1", which no region has. The pulldown without a choice gets its
 * text as `value`, with tags in it, and no index.
 */
export const pulldowns: Section[] = [
  {
    title: "Pulldowns",
    samples: {
      "One choice of four": pulldown("ui.Pulldown", { selectedIndex: 1 }),
      "Nothing chosen yet": pulldown("ui.Pulldown", { value: "<i>Region</i>" }),
      "Long list on the page": pulldown("ui.Pulldown", { items: products, selectedIndex: 149, isHostedWithin: false }),
      "Disabled pulldown": pulldown("ui.Pulldown", { selectedIndex: 0, enabled: false }),
      "With a search": pulldown("ui.SearchablePulldown", {
        items: items(metrics),
        selectedIndex: 0,
        isHostedWithin: false,
      }),
      "A search or a text of one's own": pulldown("ui.SearchablePulldown", {
        items: items(metrics),
        allowCustomText: true,
        allowEmptyText: true,
        isHostedWithin: false,
      }),
      "Several choices": pulldown("ui.MultiSelectPulldown", {
        items: items(["(All)", ...REGIONS]),
        allIdx: 0,
        selectedIndices: { 1: true, 3: true },
      }),
      "In a dialog": pulldown("android.DropDownList", {
        name: "Region",
        options: [{ n: "Any region", v: "-1" }, ...REGIONS.map((n) => ({ n, v: n }))],
      }),
    },
  },
  {
    title: "Drop-downs of editors, for a mouse",
    samples: {
      "Opens below": button("down"),
      "Opens above": button("up"),
      "By the id of its item": pulldown("Pulldown", { items: ids, value: "d2", fixWidth: true, popupToBody: true }),
      "Value from a list": pulldown("SearchablePulldown", { items: ids, value: "d1", searchEnabled: true }),
      "Value from a list or typed": pulldown("SearchablePulldown", {
        items: ids,
        value: "North",
        allowCustomInput: true,
      }),
      "Drawn by the browser": {
        scriptClass: "zorvquib.DropDownList",
        title: "Region ",
        unset: true,
        options: [{ n: "Choose", v: "-1" }, ...REGIONS.map((n) => ({ n, v: n }))],
      },
    },
  },
];
