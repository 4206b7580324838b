/**
 * The people of each country in every year, in a list that is wider than a phone. Other countries come from above it. The first
 * list has no width of its own.
 */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import type { Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { newLayout, TITLE } from "./forms";
import { population } from "./tables";

/**
 * One object serves as the control in the first layout and as an entry in the selectors of the
 * filtered report, so its key is written once and both refer to the same selector.
 */
const region: SampleSelector = {
  k: "region-of-years",
  ckey: "region-of-years",
  title: "Region",
  style: SELECTOR_STYLES.PULLDOWN,
  attribute: "region",
  more: { showall: true },
};

const years: Shape = { rows: ["country"], columns: ["year"], metrics: ["population"] };

/**
 * What is passed in more comes last and so replaces the defaults, as the narrower shape of the
 * grouped list does. The key goes to both the unit and its report.
 */
function list(k: string, more: Partial<SampleReport> = {}): AuthoredUnit & { report: SampleReport } {
  const ttl = "Population";
  const report: SampleReport = {
    k,
    title: ttl,
    visName: "",
    table: population,
    shape: years,
    grid: { lhv: 3 },
    ...more,
  };
  return { k, t: T.GRID, at: [8, 72, 344, 500], look: TITLE, defn: { ttl }, report };
}

const filtered = list("filtered-years", { selectors: [region] });
// Changing the unit in place keeps its report, which the selector above it also refers to. The old
// defn is spread first, or its title would be lost.
Object.assign(filtered, { look: { ...TITLE, width: undefined }, defn: { ...filtered.defn, eo: 2 } });

export const everyYear: AuthoredDocument = {
  title: "People in every year",
  layouts: [
    newLayout("L1", "Below a filter", [
      {
        k: region.k,
        t: T.SELECTOR,
        at: [8, 4, 168, 60],
        look: { font: "14px Arial" },
        selector: [filtered.report, region],
      },
      filtered,
    ]),
    {
      ...newLayout("L2", "In groups", [list("grouped-years", { shape: { ...years, only: ["hAmerica;region"] } })]),
      groupBy: "region",
    },
  ],
};
