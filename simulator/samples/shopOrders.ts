/** What a garden shop orders: the dearest articles first, with limits that the head office sets; and its plan for the year. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { buttons, newLayout, TITLE } from "./forms";

/** The articles of each department, with what one of them costs. */
const DEPARTMENTS = {
  Plants: { Asters: 2.4, Box: 8.9, Cherry: 24.5, Dahlias: 3.2, Elder: 11.75, Ferns: 4.6, Ginkgo: 32, Heather: 1.95 },
  Tools: { Axe: 27.9, Broom: 6.3, Clippers: 14.2, Dibber: 5.1, Edger: 18.6, Fork: 21.4, Gloves: 3.75, Hoe: 12.8 },
  Soil: { Bark: 4.15, Clay: 5.6, Compost: 3.9, Gravel: 2.85, Lime: 6.7, Mulch: 4.4, Peat: 7.2, Sand: 1.8 },
};

/**
 * Ids are given after the departments are joined, so they stay unique: Plants have 0 to 7, Tools 8
 * to 15 and Soil 16 to 23. All amounts start at 0, hence all order values are equal until
 * something is ordered.
 */
const articles: Table = {
  rows: Object.entries(DEPARTMENTS)
    .flatMap(([department, prices]) => Object.entries(prices).map(([name, price]) => ({ department, name, price })))
    .map((row, id) => ({ ...row, id, amount: 0 })),
  attributes: [
    { id: "article", name: "Article", key: "id", forms: [{ id: "name", name: "Article", source: "name", width: 92 }] },
    { id: "department", name: "Department", key: "department" },
  ],
  metrics: [
    { id: "amount", name: "Amount", source: "amount", format: "0" },
    {
      id: "value",
      name: "Order value",
      // Ten Ginkgos at 32 come to 320 and reach the lower limit. With 32 of them it is 1,024,
      // which meets both limits, and the higher one stands first in the list.
      source: ({ amount, price }) => amount * price,
      format: "#,##0.00",
      thresholds: [
        { from: 1000, color: "#f3c1b6" },
        { from: 250, color: "#fbe6a2" },
      ],
    },
  ],
};

/**
 * The position is the key of the month, so January is 0 and the peak of the plan, at 5, is June.
 */
const MONTHS = "Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec".split(",");

/**
 * Sales fall by 500 for each month away from June. Plants have 1500 in January, 4000 in June and
 * 1000 in December, and each later department has 500 more in every month.
 */
const plan: Table = {
  rows: Object.keys(DEPARTMENTS).flatMap((department, at) =>
    MONTHS.map((name, month) => ({ department, name, month, sales: 500 * (8 + at - Math.abs(month - 5)) })),
  ),
  attributes: [
    { id: "department", name: "Department", key: "department" },
    { id: "month", name: "Month", key: "month", forms: [{ id: "name", name: "Month", source: "name" }] },
  ],
  metrics: [{ id: "sales", name: "Sales", source: "sales", format: "0", width: 116 }],
};

/** The server calculates with each number. */
const sheet = (at: AuthoredUnit["at"], itv: number, report: Omit<SampleReport, "visName">): AuthoredUnit => {
  // Only the first metric is edited. For the orders that is the amount, from which the order value
  // follows.
  const [edited = ""] = report.shape.metrics;
  // The step differs by sheet, 1 for orders and 100 for sales, and there is no upper limit.
  const dic = { mtx: { [edited]: { t: 12, dt: 1, min: 0, itv, ikn: true } } };
  // A copy, so the caller's shape stays as it was. Actions that a caller passes would be replaced.
  const shape = { ...report.shape, merged: true, actions: { [edited]: { bits: EDITABLE } } };
  // The spread keeps the table and selectors, while visName, grid and shape are set after it and
  // win.
  return {
    k: report.k,
    t: T.GRID,
    at,
    look: TITLE,
    defn: { ttl: report.title, txi: { sci: true, tca: 0, txar: true, dic } },
    report: { ...report, visName: "", grid: { lhv: 3 }, shape },
  };
};

/**
 * Its key has to be the one under which the orders keep their choice.
 */
const department: SampleSelector = {
  k: "department",
  ckey: "department",
  title: "Department",
  style: SELECTOR_STYLES.BUTTON,
  attribute: "department",
  more: { horiz: true, iwm: 1 },
};

/**
 * Plants have eight articles and a block holds six, so two are left for the next block. Since the
 * sort is by order value, a new amount can move its article to another block.
 */
const orders = sheet([8, 132, 344, 448], 1, {
  k: "orders",
  title: "Orders for Monday",
  table: articles,
  selectors: [department],
  shape: {
    rows: ["article"],
    metrics: ["amount", "value"],
    sort: [{ by: "value", descending: true }],
    block: { first: 1, count: 6 },
    choices: { department: { attribute: "department", include: true, elements: ["hPlants;department"] } },
  },
});

/**
 * Plants add up to 30000 in the year, Tools to 36000 and Soil to 42000, which makes 108000 in the
 * corner. June has 13500.
 */
const sales = sheet([8, 60, 344, 312], 100, {
  k: "sales",
  title: "Planned sales",
  table: plan,
  shape: {
    rows: ["department"],
    columns: ["month"],
    metrics: ["sales"],
    totals: ["department", "month"],
    hasPlainTotals: true,
  },
});

/**
 * The selector gets the same report object that the grid shows, not a copy of it.
 */
export const shopOrders: AuthoredDocument = {
  title: "Orders of a garden shop",
  layouts: [
    newLayout("L1", "Orders", [
      ...buttons("orders", [orders.k]),
      {
        k: department.k,
        t: T.SELECTOR,
        at: [8, 60, 344, 60],
        look: { font: "14px Arial" },
        selector: [orders.report!, department],
      },
      orders,
    ]),
    newLayout("L2", "Plan", [...buttons("plan", [sales.k]), sales]),
  ],
};
