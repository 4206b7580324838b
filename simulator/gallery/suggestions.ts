/** Fields that offer what matches the typed text. */
import type { Section } from "./section";

const CITIES =
  "Aberdeen, Austin, Boston, Chicago, Dallas, Denver, New Orleans, New York, Portland, Salem, San Diego, San Francisco, São Paulo, Seattle, Zürich";
/**
 * The ids count up from c0 for Aberdeen to c14 for Zürich. A city inserted in between shifts the
 * ids behind it, and can shift what the slices in the samples below pick out.
 */
const cities = CITIES.split(", ").map((n, index) => ({ n, did: `c${index}`, t: 12, path: "Geography > Cities" }));

const field = (more?: object) => ({ scriptClass: "zorvquib.SimpleObjectInputBox", emptyText: "Search city", ...more });
const known = { candidates: { items: cities, isComplete: true } };

/** Tells what it has found in the label behind it. */
const search = {
  scriptClass: "zorvquib.SearchBox2",
  rootID: "cities",
  // This is a method because an arrow function would not get the widget as `this`. `found` is the
  // alias of the label beside the search. An empty result joins to an empty text, which `||` turns
  // into "Nothing found".
  onitemsChange(this: any, { value }: any) {
    this.parent.found?.set("text", value.map(({ n }: any) => n).join(", ") || "Nothing found");
  },
  serverRequest({ searchPattern }: any, { success, complete }: any) {
    // Letter case is ignored but accents count: "san" finds San Diego and San Francisco, not São
    // Paulo. An empty pattern matches all 15 cities.
    const items = cities.filter(({ n }) => n.toLowerCase().includes(searchPattern.toLowerCase()));
    setTimeout(() => {
      success({ items, totalSize: items.length, blockBegin: 1 });
      complete();
    }, 300);
  },
};

export const suggestions: Section[] = [
  {
    title: "Fields for several objects",
    width: 300,
    samples: {
      "No city yet": field(known),
      "Two cities": field({ ...known, items: cities.slice(1, 3) }),
      "Two at most": field({ ...known, items: cities.slice(6, 8), maxObjectCount: 2 }),
      "From the server, after a pause": field({
        useKeyDelay: true,
        getCandidatesThroughTaskCall({ pattern }: any, { success }: any) {
          const items = cities.filter(({ n }) => n.toLowerCase().includes(pattern.toLowerCase()));
          // Each city is copied, so that a change to an item that was handed out doesn't reach
          // `cities`, which the other samples share.
          setTimeout(() => success({ items: items.map((item) => ({ ...item })), sz: items.length }), 300);
        },
      }),
      "With its place": field({
        ...known,
        suggestionListClass: "zorvquib.ui.ScrollableSuggestionList",
        showPath: true,
      }),
    },
  },
  {
    title: "Searches",
    width: 300,
    samples: {
      "On the server": {
        scriptClass: "zorvquib.Box",
        children: [search, { scriptClass: "zorvquib.Label", alias: "found", cssText: "padding:0.5rem 0" }],
      },
      "Of mobile views": {
        scriptClass: "zorvquib.android.ui.SearchBox",
        cssDisplay: "block",
        hint: "Search",
        value: "Boston",
      },
    },
  },
];
