/** What suppliers have delivered: a document for a tablet, whose author hasn't thought of phones. */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { serialDay, type Table } from "../reports/table";
import { TITLE } from "./forms";

const WIDTH = 768;
const FONT = "14px Arial";
const SUPPLIERS = ["Arden", "Bright", "Calder", "Dunmore"];
/** Their names are markup: links, or a picture. */
const CARRIERS = [
  '<a href="https://example.com/ash">Ash &amp; Elm</a>',
  `<img src="${location.origin}/pictures/globe.svg" alt="World Freight">`,
  "Our own lorry",
];

/** Each supplier has delivered in a season of its own. The first one ends on the day on which Europe's clocks change. */
const table: Table = {
  rows: SUPPLIERS.flatMap((supplier, season) =>
    Array.from({ length: 12 }, (_, n) => ({
      supplier,
      day: new Date(2024, 7 + season * 3, 11 + n * 7, 12 + n, 30),
      carrier: n % 3,
      pallets: 2 + ((n * 5 + season) % 9),
    })),
  ),
  attributes: [
    { id: "supplier", name: "Supplier", key: "supplier" },
    {
      id: "delivered",
      name: "Delivered",
      key: ({ day }) => day.getTime(),
      forms: [{ id: "delivered-day", name: "Day", source: "day", type: 1 }],
    },
    {
      id: "carrier",
      name: "Carrier",
      key: "carrier",
      forms: [{ id: "carrier-link", name: "Carrier", source: ({ carrier }) => CARRIERS[carrier], type: 7 }],
    },
  ],
  metrics: [
    { id: "pallets", name: "Pallets", source: "pallets", format: "0" },
    { id: "day", name: "Last", source: ({ day }) => serialDay(day), total: "max", format: "0" },
  ],
};

const supplier: SampleSelector = {
  k: "delivery-supplier",
  ckey: "delivery-supplier",
  title: "Supplier",
  style: STYLE.BUTTON,
  attribute: "supplier",
  more: { horiz: true },
};
const delivered: SampleSelector = {
  k: "delivery-day",
  ckey: "delivery-day",
  title: "Delivered",
  style: STYLE.ATTR_QUAL,
  attribute: "delivered",
  narrowedBy: [supplier],
};
const last: SampleSelector = {
  k: "delivery-last",
  ckey: "delivery-last",
  title: "Last",
  style: STYLE.METRIC_QUAL,
  metric: "day",
  more: { numFmts: { cat: 2, fm: "m/d/yyyy" } },
};
/** The same names in every way to choose them. */
const carriers = [STYLE.PULLDOWN, STYLE.CHECKBOX, STYLE.LINK, STYLE.SEARCH_BOX].map(
  (style): SampleSelector => ({
    k: `delivery-carrier-${style}`,
    ckey: `delivery-carrier-${style}`,
    title: "Carrier",
    style,
    attribute: "carrier",
    more: { multi: style === STYLE.CHECKBOX || style === STYLE.SEARCH_BOX, showall: style === STYLE.PULLDOWN },
  }),
);
const selectors = [supplier, delivered, last, ...carriers];

const newReport = (k: string, title: string, rows: string[]): SampleReport => ({
  k,
  title,
  visName: "",
  table,
  shape: {
    rows,
    metrics: ["pallets"],
    choices: { [supplier.ckey]: { attribute: "supplier", include: true, elements: ["hArden;supplier"] } },
  },
  selectors,
});
const reports = [
  newReport("delivery-days", "Day by day", ["delivered", "carrier"]),
  newReport("delivery-sums", "All in all", ["supplier"]),
];

const newSelector = (selector: SampleSelector, at: Place): AuthoredUnit => ({
  k: selector.k,
  t: T.SELECTOR,
  at,
  look: { font: FONT, ttl: { height: "20px", font: FONT } },
  selector: [reports[0]!, selector],
});

const units = [
  newSelector(supplier, [8, 8, 752, 70]),
  newSelector(delivered, [8, 86, 752, 90]),
  newSelector(last, [8, 184, 372, 70]),
  ...carriers.map((selector, at) => newSelector(selector, [8 + at * 190, 670, 182, at ? 150 : 60])),
  ...reports.map(
    (report, column): AuthoredUnit => ({
      k: report.k,
      t: T.GRID,
      at: [8 + column * 380, 262, 372, 400],
      look: TITLE,
      defn: { ttl: report.title, eo: 2 },
      report,
    }),
  ),
];

export const deliveries: AuthoredDocument = {
  title: "Deliveries",
  layouts: [
    {
      k: "L1",
      n: "Deliveries",
      width: WIDTH,
      sections: [
        {
          k: "deliveries",
          t: T.DETAILS,
          units: [{ k: "deliveries-1", t: T.SUBSECTION, look: { width: `${WIDTH}px`, height: "830px" }, units }],
        },
      ],
    },
  ],
};
