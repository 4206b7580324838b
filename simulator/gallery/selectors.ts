/** The controls of documents' selectors, as each style shows them. */
import { plainSize, type Section, zorvquib } from "./section";

/**
 * The last name has its ampersand written as an entity already, unlike the plain names of the
 * other galleries.
 */
const REGIONS = ["(All)", "Africa", "America", "Asia", "Europe &amp; Central Asia"];
/**
 * The first entry, the one for all, has the value "u;" and fits the `allIdx` of 0 below; the
 * others carry their index, so America is "h2;region".
 */
const items = REGIONS.map((n, index) => ({ n, v: index ? `h${index};region` : "u;" }));
/**
 * Eleven years in steps of five, from 1955 to 2005; index 4, which the slider with one year
 * selects, is 1975.
 */
const YEARS = Array.from({ length: 11 }, (_, index) => ({ n: `${1955 + 5 * index}`, v: `h${index};year` }));

/** Tells in the gallery what a document would be told. */
const docSelector = { include: true, node: { defn: {} }, defn: {}, getFormats: () => ({ color: "#2768a2" }) };
/**
 * All controls made here share one `docSelector`. `more` comes last, so the sliders can replace
 * the regions with years.
 */
const control = (name: string, more: object = {}) => ({
  scriptClass: `zorvquib.${name}`,
  docSelector,
  items,
  allIdx: 0,
  ...more,
});
/**
 * The indices mean America and Asia among the regions, but 1965 and 1970 where a slider brings the
 * years.
 */
const several = { multiSelect: true, selectedIndices: { 2: true, 3: true } };
const one = { selectedIndex: 2 };

/**
 * Copied into each update, so the sliders do not share the object.
 */
const range = { low: 0, high: 7500, cnt: 40 };
/** The slider of a metric whose values lie between 0 and 7,500, with a condition. */
const metric = (name: string, condition: object, more: object = {}) => {
  // Most conditions leave out `qua`, which then counts as 0.
  const { f, ft, cs, qua = 0 }: any = condition;
  // Whether the condition includes or excludes follows from `f`: 44 is in the list and gives
  // false, while 17 and 1 give true. The copy of `docSelector` keeps this from reaching the other
  // samples.
  return {
    scriptClass: `zorvquib.${name}`,
    docSelector: { ...docSelector, include: ![8, 9, 44].includes(f) },
    numFmts: { cat: 0, dp: 0, fm: "#,##0" },
    // The data and the condition are not part of the configuration; they are handed over once the
    // widget is rendered.
    onRender(this: any) {
      // Does so only while there is no data with a count, so rendering again does not put the
      // first condition back over a later one.
      if (!this.da?.cnt) this.updateData({ ...range, ...more }, { f, ft, cs, qua });
    },
  };
};
/**
 * Each value stays a text, whatever it stands for: `values("1500", "5000")` gives two objects, and
 * "12.5%" keeps its sign.
 */
const values = (...list: string[]) => list.map((v) => ({ v, dtp: 5 }));
/** A day of 2027 as the phone's language has it. */
const dayText = (month: number, day: number) =>
  zorvquib.date.formatDateInfo({ year: 2027, month, day }, zorvquib.locales.datetime.DATEOUTPUTFORMAT);
/**
 * Unlike `metric`, this passes the condition as plain members of the configuration, with no update
 * after rendering.
 */
const condition = (more: object) => ({ scriptClass: "zorvquib.qx.ui.rw.selectors.AttrQualInputBox", ...more });

/**
 * Samples that spread `metric` put their own members after it: the one with days thus replaces the
 * number format, and the narrow one adds its width without touching the condition.
 */
export const selectors: Section[] = [
  {
    title: "Selectors of elements",
    width: 200,
    samples: {
      "A list with one choice": control("android.selectors.CheckList", one),
      "A list with several choices": control("android.selectors.CheckList", several),
      "List box, scrolled": control("android.selectors.ListBox", { ...several, height: plainSize(100) }),
      "Link bar": control("android.selectors.LinkBar", one),
      "Button bar": control("android.selectors.ButtonBar", one),
      "A bar of buttons": control("android.selectors.ButtonBar", {
        ...one,
        isHoriz: true,
        itemWidthMode: 0,
        items: items.slice(0, 4),
      }),
      "Links side by side, scrolled": control("android.selectors.LinkBar", {
        ...one,
        isHoriz: true,
        itemWidthMode: 1,
        width: plainSize(170),
        height: plainSize(30),
      }),
    },
  },
  {
    title: "Selectors with a slider",
    width: 300,
    samples: {
      "One year": control("android.selectors.Slider", { items: YEARS, selectedIndices: { 4: true } }),
      "Some years": control("android.selectors.Slider", { ...several, items: YEARS }),
      "All but these": control("android.selectors.Slider", { ...several, items: YEARS, include: false }),
      "Values of a metric": metric("MetricSlider", { f: 17, ft: 1, cs: values("1500", "5000") }),
      "All but these values": metric("MetricSlider", { f: 44, ft: 1, cs: values("1500", "5000") }),
      "The highest ranks": metric("MetricSlider", { f: 1, ft: 2, cs: values("10"), qua: 1 }),
    },
  },
  {
    title: "Selectors with conditions",
    width: 300,
    samples: {
      "A metric's values": metric("MetricQualification", { f: 17, ft: 1, cs: values("1500", "5000") }),
      "The same in a narrow unit": {
        ...metric("MetricQualification", { f: 17, ft: 1, cs: values("1500", "5000") }),
        cssText: `width:${plainSize(200)}`,
      },
      "A percentage": metric("MetricQualification", { f: 1, ft: 3, cs: values("12.5%"), qua: 3 }),
      "A metric's days": {
        ...metric("MetricQualification", { f: 17, ft: 1, cs: values(dayText(1, 5), dayText(2, 28)) }),
        numFmts: { cat: 2 },
      },
      "Dates, from and to": condition({ dt: 14, cs: values(dayText(1, 15), dayText(6, 30)) }),
      "A text": condition({ dt: 8, f: 158, cs: [{ v: "Boston" }] }),
      "Typed values": {
        scriptClass: "zorvquib.TextBoxSelector",
        emptyText: "Search customer",
        items: ["4711", "4712"].map((v) => ({ v, n: v })),
      },
      "Searched elements": {
        scriptClass: "zorvquib.SearchBoxSelector",
        emptyText: "Search year",
        candidates: { isComplete: true, items: YEARS },
        items: YEARS.slice(0, 2),
        suggestCount: 50,
      },
    },
  },
];
