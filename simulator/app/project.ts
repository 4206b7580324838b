/** The sample project on the simulator's server: its folders, and in them reports and documents over the public tables. */

import { NAMES } from "../samples/worldGoods";

/** What a folder lists. */
export interface ProjectObject {
  /**
   * An id alone doesn't tell entries apart. "paged" is listed as a report and as a graph,
   * "gridGroups" as a report under "Every style" and as a document at the top level, and all the
   * entries in "Letters of the world" share "letters". Code that looks an entry up by its id has
   * to compare type and subtype too, and for the letters even those are equal.
   */
  did: string;
  /**
   * The text to show, not a key: the object "plain" is "Countries" in its folder and "Countries,
   * every Monday" among the subscriptions. For the letters it comes from NAMES, and together with
   * the description it is all that differs between them.
   */
  n: string;
  /**
   * May be missing, as for the reports directly in "Every style", or empty, as for the top folder.
   * Whoever shows it has to cope with both.
   */
  desc?: string;
  /** Type and subtype. */
  t: number;
  /**
   * Needed beside the type wherever a graph must not pass for a grid: both entries "paged" have
   * type 3, and just 768 against 769 separates them. The two "gridGroups" already differ in type,
   * 3 against 55.
   */
  st: number;
}
/**
 * A folder is an object itself, so folders can lie in folders to any depth and a list can mix them
 * with reports, as the top folder does: three folders, then documents.
 */
export interface ProjectFolder extends ProjectObject {
  /**
   * Present even when nothing is in the folder, since this key is what makes an object a folder
   * for isFolder. The order is kept by the functions below, which go through it from first to
   * last.
   */
  items: ProjectObject[];
}

/**
 * These pairs are spread into the entries, which add id, name and description. An entry that took
 * the wrong pair would still compile, as all three have the same shape.
 */
const REPORT = { t: 3, st: 768 };
/**
 * Shares its type with REPORT and differs in the subtype alone, so a check of the type by itself
 * takes in both.
 */
const GRAPH = { t: 3, st: 769 };
const DOCUMENT = { t: 55, st: 14081 };

/**
 * The items come as separate arguments, so that nested calls read like the tree they build, and a
 * list made by code has to be spread, as with the letters. Without items the rest parameter is an
 * empty array, not undefined: "folder-empty" is thus a folder like the others, and walks over it
 * simply find nothing.
 */
const folder = (did: string, n: string, desc: string, ...items: ProjectObject[]): ProjectFolder => ({
  did,
  n,
  desc,
  t: 8,
  st: 2048,
  items,
});

/** The objects' ids are those that the server executes. */
export const sharedReports = folder(
  "folder-shared",
  "Shared Reports",
  "",
  folder(
    "folder-world",
    "The world",
    "Countries and their people",
    { ...REPORT, did: "plain", n: "Countries", desc: "Every country in every year" },
    { ...DOCUMENT, did: "world", n: "The world in figures", desc: "A document with several layouts" },
    { ...DOCUMENT, did: "glance", n: "The world at a glance", desc: "Small charts that can fill the page" },
    { ...DOCUMENT, did: "chosenGlance", n: "Chosen regions at a glance", desc: "The same, and asks for the regions" },
    { ...DOCUMENT, did: "heldBothWays", n: "The world, held both ways", desc: "Other layouts when it is turned" },
    { ...DOCUMENT, did: "inShort", n: "The world in short", desc: "All of it on the page at once" },
    { ...DOCUMENT, did: "twoCountries", n: "Two countries", desc: "Pictures, buttons and what an author adds" },
    { ...DOCUMENT, did: "mapsAndGraphs", n: "Maps and graphs", desc: "Pictures of the server, and maps" },
    { ...DOCUMENT, did: "filteredCharts", n: "Charts below filters", desc: "Few values, and all of them again" },
    { ...DOCUMENT, did: "mapsInPanels", n: "Maps in panels", desc: "One at a time, below a list and a window" },
    {
      ...DOCUMENT,
      did: "countriesOfRegion",
      n: "Countries of a region",
      desc: "A list as long as the region is large",
    },
    { ...DOCUMENT, did: "cards", n: "Country by country", desc: "A document with 250 units" },
    { ...DOCUMENT, did: "regionByRegion", n: "One region at a time", desc: "A document with groups" },
    { ...DOCUMENT, did: "longUnits", n: "Longer than the screen", desc: "Lists, panels and a text to write in" },
    { ...DOCUMENT, did: "everyYear", n: "People in every year", desc: "A list that is wider than the phone" },
    { ...DOCUMENT, did: "wide", n: "Half a century", desc: "A document that is wider than the phone" },
    { ...REPORT, did: "start", n: "The world's regions", desc: "Each region leads to its countries" },
    { ...REPORT, did: "paged", n: "Countries by year", desc: "One year at a time" },
    { ...REPORT, did: "prompted", n: "Countries of chosen regions", desc: "Asks for the regions" },
    { ...REPORT, did: "questions", n: "Countries after many questions", desc: "Asks one question of each kind" },
    { ...GRAPH, did: "paged", n: "Countries as bars", desc: "A graph of one year" },
    {
      ...DOCUMENT,
      did: "regions",
      n: "Regions and their countries",
      desc: "A document in which regions choose countries",
    },
    { ...DOCUMENT, did: "regionRows", n: "Regions in rows", desc: "Each row of a grid chooses countries" },
  ),
  folder(
    "folder-work",
    "At work",
    "What people fill in on the way",
    { ...DOCUMENT, did: "counted", n: "Stocktaking with its buttons", desc: "Edits are submitted or discarded" },
    { ...DOCUMENT, did: "markets", n: "Markets", desc: "What a sales representative takes along" },
    { ...DOCUMENT, did: "stock", n: "Stocktaking", desc: "A document with a grid to edit" },
    { ...DOCUMENT, did: "warehouse", n: "Stock of the warehouse", desc: "A hundred goods of five suppliers" },
    { ...DOCUMENT, did: "movingRows", n: "Goods by what is left", desc: "Their rows move with what people enter" },
    { ...DOCUMENT, did: "listKinds", n: "Counts in lists of many kinds", desc: "Wide, stacked and in groups" },
    { ...DOCUMENT, did: "afterSubmit", n: "Goods, and what comes after", desc: "Buttons that lead on" },
    { ...DOCUMENT, did: "bothSides", n: "Goods on both sides", desc: "A list for each way to hold the phone" },
    { ...DOCUMENT, did: "suppliers", n: "Articles of a supplier", desc: "Each supplier has the same articles" },
    { ...DOCUMENT, did: "supplierTasks", n: "One supplier at a time", desc: "Begins anew after each submit" },
    { ...DOCUMENT, did: "supplierGroups", n: "One supplier after the other", desc: "The same articles in groups" },
    { ...DOCUMENT, did: "supplierOrders", n: "Orders of a supplier", desc: "Opens for the supplier of a link" },
    { ...DOCUMENT, did: "supplierDelays", n: "Delays of a supplier", desc: "Begins with those that are late" },
    {
      ...DOCUMENT,
      did: "supplierHalls",
      n: "Halls of a supplier",
      desc: "Asks for the articles, in groups of two levels",
    },
    { ...DOCUMENT, did: "supplierVisits", n: "Before a visit", desc: "Some suppliers have news to read first" },
    { ...DOCUMENT, did: "chosenHalls", n: "Counts of a hall", desc: "Each supplier has halls of its own" },
    { ...DOCUMENT, did: "hallsOnOnePage", n: "All halls on one page", desc: "A long page with lists to count in" },
    { ...DOCUMENT, did: "filteredDeliveries", n: "What came in March", desc: "Filters that all layouts follow" },
    { ...DOCUMENT, did: "growingFilters", n: "Halls behind filters", desc: "Filters as long as their lists" },
    { ...DOCUMENT, did: "shifts", n: "Packed in a day", desc: "Each shift has a column" },
    { ...DOCUMENT, did: "schoolClass", n: "Tests of a class", desc: "They take turns in one column" },
    { ...DOCUMENT, did: "shopOrders", n: "Orders of a garden shop", desc: "And its plan for the year" },
    { ...DOCUMENT, did: "nightShift", n: "The night shift", desc: "Charts and grids on dark grounds" },
    { ...DOCUMENT, did: "recyclingYard", n: "The recycling yard", desc: "A colour for each material" },
    { ...DOCUMENT, did: "yardChoices", n: "Bin by bin", desc: "Ways to choose a bin, and all again" },
    { ...DOCUMENT, did: "supplierWindows", n: "Goods in windows", desc: "Each supplier opens its articles" },
    { ...DOCUMENT, did: "chosenGoods", n: "Stocktaking of chosen goods", desc: "Asks for the goods" },
    { ...DOCUMENT, did: "delivery", n: "Photos of a delivery", desc: "Each photo waits for its submission" },
    { ...DOCUMENT, did: "deliveries", n: "Deliveries", desc: "A document made for a tablet" },
    { ...REPORT, did: "wall", n: "Countries on the wall", desc: "Fills the whole screen" },
    { ...DOCUMENT, did: "wallCharts", n: "Charts on the wall", desc: "A document that fills the whole screen" },
    { ...DOCUMENT, did: "stockNumbers", n: "What the stock is worth", desc: "Calculated anew with every edit" },
    { ...DOCUMENT, did: "everyField", n: "Every field", desc: "The check of a van, with every control" },
    { ...DOCUMENT, did: "machineCheck", n: "Check of a machine", desc: "What is asked follows the answers" },
    { ...DOCUMENT, did: "accident", n: "Report of an accident", desc: "Every question needs an answer" },
    { ...DOCUMENT, did: "floorByFloor", n: "Floor by floor", desc: "What is wrong in a building" },
    { ...DOCUMENT, did: "inspected", n: "Goods and their state", desc: "Every control that stands in its cell" },
    { ...DOCUMENT, did: "shelves", n: "Goods on two shelves", desc: "A panel for each shelf" },
    { ...DOCUMENT, did: "scanned", n: "Goods and their codes", desc: "The codes are scanned" },
    folder("folder-empty", "Archive", "Nothing yet"),
  ),
  folder(
    "folder-styles",
    "Every style",
    "A report for each way to show data",
    { ...REPORT, did: "gridGroups", n: "Groups in a grid" },
    { ...REPORT, did: "cars", n: "Pictures in a grid" },
    { ...REPORT, did: "heatmap", n: "Heat map" },
    { ...REPORT, did: "heatmapPages", n: "Heat map with pages" },
    { ...REPORT, did: "timeseries", n: "Time series" },
    { ...REPORT, did: "microchart", n: "Micro charts" },
    { ...REPORT, did: "imagelayout", n: "Image layout" },
    { ...REPORT, did: "capitals", n: "Map" },
    { ...REPORT, did: "pictures", n: "Pictures" },
    folder(
      "folder-letters",
      "Letters of the world",
      "ชื่อสินค้า, براغي, HUẾ",
      ...Object.entries(NAMES).flatMap(([desc, names]) => names.map((n) => ({ ...DOCUMENT, did: "letters", n, desc }))),
    ),
  ),
  { ...DOCUMENT, did: "films", n: "Films", desc: "A document with selectors of every style" },
  { ...DOCUMENT, did: "filteredFilms", n: "Films with filters", desc: "A document with a filter panel" },
  { ...DOCUMENT, did: "filmsOnConditions", n: "Films on conditions", desc: "Budgets, days and titles to type" },
  { ...DOCUMENT, did: "filmsOfKinds", n: "Films of a kind", desc: "Filters that each group has for itself" },
  { ...DOCUMENT, did: "filmsOfAnyKind", n: "Films of any kind", desc: "All groups at once, or one of them" },
  { ...DOCUMENT, did: "filmsAtNight", n: "Films at night", desc: "White letters in selectors of each style" },
  { ...DOCUMENT, did: "filmsBesideFilters", n: "Films below their filters", desc: "Filters that stand side by side" },
  { ...DOCUMENT, did: "filmsInMoments", n: "Films in a moment", desc: "Filters that count at once" },
  { ...DOCUMENT, did: "filmsLeftOut", n: "Films left out", desc: "By their day, their rank and where they earned" },
  { ...DOCUMENT, did: "gridGroups", n: "Thresholds and bands", desc: "Countries in 2005" },
);

/** What the user gets regularly: of this project, or of its copy. */
export const subscriptions: (ProjectObject & { sub_id: string; unread?: boolean; copy?: boolean })[] = [
  { ...REPORT, did: "plain", n: "Countries, every Monday", sub_id: "subscription-1", unread: true },
  { ...DOCUMENT, did: "regions", n: "Regions, every month", sub_id: "subscription-2", copy: true },
  { ...GRAPH, did: "paged", n: "Countries as bars, every year", sub_id: "subscription-3" },
];

/**
 * Asks whether the key is there, not what type the object has or how long the list is, so the
 * empty archive counts as a folder. An object that isn't a folder must therefore not carry `items`
 * at all, not even as undefined: the walks below would try to go through it.
 */
const isFolder = (item: ProjectObject): item is ProjectFolder => "items" in item;

/** A folder by its id, below the given one. */
export function findFolder(id: string, from = sharedReports): ProjectFolder | undefined {
  // The starting folder is a candidate too, so "folder-shared" gives the whole tree of reports.
  // What comes back is the folder in the tree itself, not a copy: a change to its items would be
  // seen by all who use the project.
  if (from.did === id) return from;
  // Depth first, in the order of the lists. For "folder-empty" the search goes through
  // "folder-world" in vain, then through the documents of "folder-work" to its last item, and ends
  // there without a look at "folder-styles".
  for (const item of from.items) {
    // The item has to be passed on as the new start. Without it the default would begin at the top
    // again, and the recursion would not end. For a report this is false, for a folder without a
    // match undefined.
    const found = isFolder(item) && findFolder(id, item);
    // Returns on a match alone; returning the result of the first folder in any case would leave
    // its siblings unsearched.
    if (found) return found;
  }
  // Also the answer for the id of a report, such as "plain", because ids are compared for folders
  // alone.
  return undefined;
}

/** Every object of the project that isn't a folder. */
export const objectsIn = ({ items }: ProjectFolder): ProjectObject[] =>
  items.flatMap((item) => (isFolder(item) ? objectsIn(item) : item));
