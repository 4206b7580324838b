/**
 * Lists of items. Those for touch select by taps. Those for a mouse only show in here, since the page of a phone hears
 * no clicks; the ones with inputs of the browser react all the same.
 */
import { type Section, withMixins, zorvquib } from "./section";

const FRAME = "border:0.0625rem solid var(--line);";
const REGIONS = ["West", "South", "East", "Central"];
/**
 * Called by `map` with the index: West, the first, gets the value "u;", and South gets "South",
 * its own name.
 */
const region = (n: string, index: number) => ({ n, v: index ? n : "u;" });
/**
 * Members of `more` come last and replace the defaults, so a sample can bring its own items.
 * Samples with a class made of mixins pass an empty name and must set `scriptClass` after they
 * spread the result, or the name without a class would remain.
 */
const list = (name: string, more?: object) => ({
  scriptClass: `zorvquib.${name}`,
  items: REGIONS.map(region),
  cssText: FRAME,
  ...more,
});
/**
 * Numbers go on after `from`: `rows(20, 40)` gives Order 41 to Order 60.
 */
const rows = (count: number, from = 0) => Array.from({ length: count }, (_, n) => ({ n: `Order ${from + n + 1}` }));
/**
 * Built once, when the module loads; the scrolled list and the list box both get this same array,
 * so a change to an item would show in both.
 */
const long = { items: rows(100_000), height: "10rem" };
const several = { multiSelect: true };

/**
 * Stands in for a server. The sample starts with 20 items of 60, so two answers of 20 complete it.
 */
const fetched = (size: number) => ({
  totalSize: size,
  // Called for the next piece; it takes no position from the caller but works it out from the list
  // itself.
  next({ success }: any) {
    // Finds the list by the sample's id, `fetchingList`, so the two names must stay the same. The
    // length is read at the request and not when the answer comes: with 20 items shown, the piece
    // holds Order 21 to Order 40.
    const shown = zorvquib.all.fetchingList.items.length;
    // The delay makes the answer come after `next` has returned, as that of a server would. The
    // rows are the second argument; the first is null.
    setTimeout(() => success(null, rows(20, shown)), 300);
  },
});

export const lists: Section[] = [
  {
    title: "Touch lists",
    samples: {
      "One choice": list("android.SimpleList", { items: rows(30), height: "10rem", highlightOnSelect: true }),
      "Fetched in pieces": {
        ...list("", { items: rows(20), height: "10rem", id: "fetchingList", ifDataHelper: fetched(60) }),
        scriptClass: withMixins("android.SimpleList", "android._IsIncFetchList"),
      },
      "Clears itself": {
        ...list(""),
        scriptClass: withMixins("android.SimpleList", "android._HasLingeringListSelections"),
        postselectionChange(this: any) {
          this.setClearHandler(800);
        },
      },
      "Several marks": list("ui.MobileCheckList", { selectedIndices: { 1: true } }),
      "One mark": list("ui.MobileCheckList", { multiSelect: false, selectedIndex: 2 }),
      "For review": list("ui.MobileReviewList", {
        parent: { hasInitBindings: true, selectionHidden: false, updateTitleBarButtonClass() {} },
      }),
      "Names with values": list("android.ui.SelectBoxList", {
        items: [{ n: "Region", v: "South", items: REGIONS.map((n) => ({ n, on: n === "South" })) }],
        // Keeps the two records of a choice in step: the value of the row, and the `on` of its
        // choices. After a tap on East, `v` is "East", and South loses its mark.
        selectListChange(this: any, index: number, { n }: any) {
          this.items[index].v = n;
          // Choices are told apart by name, so the names within one row must differ; two equal
          // ones would both be marked.
          for (const choice of this.items[index].items) choice.on = choice.n === n;
          // Comes last, so that the row is updated from the new value and marks.
          this.updateItem(index);
        },
      }),
    },
  },
  {
    title: "Lists for a mouse",
    samples: {
      "Several, with keys": list("ui.List", { multiSelect: true, useListModKeys: true, selectedIndex: 1 }),
      "Scrolled, 100,000 items": list("ui.ScrollableList", { ...long, renderOnScroll: true }),
      "With tooltips": {
        ...list("", { items: REGIONS.map((n) => ({ n, ttp: `${n}: R&D` })), useRichTooltip: true }),
        scriptClass: withMixins("ui.List", "ui._HasListTooltip"),
      },
      "Check marks": list("ui.CheckList", { minimumSelectCnt: 1, selectedIndices: { 0: true } }),
      "Radio marks": list("ui.CheckList", { multiSelect: false, selectedIndex: 0 }),
      "Side by side": list("ui.CheckList", {
        items: ["Yes", "No"].map(region),
        multiSelect: false,
        selectedIndex: 0,
        orientation: "h",
      }),
      "Without marks": list("ui.CheckList", { hideCheckMark: true, selectedIndex: 1 }),
    },
  },
  {
    title: "Tables of items",
    width: 300,
    samples: {
      "One row, with its ends": list("TableLayoutList", {
        items: [1, 2, 3, 4].map((v) => ({ n: `${v}`, v })),
        value: 3,
        getLeftEndTitle: () => "Poor",
        getRightEndTitle: () => "Good",
      }),
      "Two in a row": list("TableLayoutList", { itemsPerRow: 2, styleCssClass: "radio", value: "South" }),
    },
  },
  {
    title: "List boxes for a mouse",
    samples: {
      "Rows, 100,000 of them": list("ListBox", { ...long, ...several, selectedIndex: 1 }),
      Cells: list("ListBoxHoriz", { ...several, items: REGIONS.slice(0, 3).map(region) }),
      Buttons: list("ButtonList", { ...several, selectedIndex: 1 }),
      "Buttons side by side": list("ButtonListHoriz", { ...several, items: REGIONS.slice(0, 3).map(region) }),
      "Radio buttons": list("RadioList", { selectedIndex: 1 }),
      "Radio buttons side by side": list("RadioListHoriz", { items: REGIONS.slice(0, 2).map(region) }),
      "Check boxes": list("CheckList", { ...several, selectedIndex: 1 }),
      "Check boxes side by side": list("CheckListHoriz", { ...several, items: REGIONS.slice(0, 2).map(region) }),
      "The browser's own": list("SelectBox", { size: 4, selectedIndex: 1, cssText: "" }),
      "The browser's own, dropping down": list("SelectBox", { size: 1, selectedIndex: 1, cssText: "" }),
    },
  },
];
