/** What was packed in each shift, with the metrics in rows, where a sum can be edited as well; and for each customer. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import { METRICS, type Shape } from "../reports/pivot";
import type { Table } from "../reports/table";
import { buttons, newLayout, TITLE } from "./forms";

/**
 * The position is the customer's id and is added to the number, so Calder Works ends in 815.
 */
const CUSTOMERS = ["Arden & Sons", "Brightwater", "Calder Works"];

/**
 * Nine rows, one for each shift and customer. Early has 4, 5 and 6 boxes, which makes 15, while
 * Late has 18 and Night 21. Each shift has 6 pallets.
 */
const table: Table = {
  rows: ["Early", "Late", "Night"].flatMap((shift, at) =>
    CUSTOMERS.map((name, id) => ({ shift, at, name, id, number: 40063813 + id, boxes: 4 + at + id, pallets: 1 + id })),
  ),
  attributes: [
    { id: "shift", name: "Shift", key: "at", forms: [{ id: "name", name: "Shift", source: "shift" }] },
    {
      id: "customer",
      name: "Customer",
      key: "id",
      forms: [
        { id: "name", name: "Customer", source: "name" },
        { id: "number", name: "Number", source: "number", width: 92 },
      ],
    },
  ],
  metrics: [
    { id: "boxes", name: "Boxes", source: "boxes", format: "0" },
    { id: "pallets", name: "Pallets", source: "pallets", format: "0" },
  ],
};

/**
 * The sums of a shift, 15, 18 and 21 boxes or 6 pallets, are all multiples of 3, the value of itv.
 * Numbers of a single customer, such as 4 or 5, need not be.
 */
const counter = { t: 12, dt: 1, min: 0, max: 999, itv: 3, ikn: true };

/**
 * The given shape is spread first, so the settings after it hold for both sheets. Pallets keep
 * their action and control even in a sheet that doesn't show them.
 */
const sheet = (
  k: string,
  ttl: string,
  top: number,
  shape: Pick<Shape, "rows" | "columns" | "totals" | "metrics">,
  lhv = 0,
): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [8, top, 344, 200],
  look: TITLE,
  defn: { ttl, txi: { sci: true, tca: 0, dic: { mtx: { boxes: counter, pallets: counter } } } },
  report: {
    k,
    title: ttl,
    visName: "",
    table,
    grid: { lhv },
    shape: {
      ...shape,
      merged: true,
      formTitles: true,
      actions: { boxes: { bits: EDITABLE }, pallets: { bits: EDITABLE } },
    },
  },
});

/**
 * In the first sheet a cell adds up three customers; in the second it stands for one row of the
 * table. The first ends at 260, which leaves 8 before the second.
 */
const sheets = [
  // Its names stay beside the columns.
  sheet(
    "by-shift",
    "Shifts",
    60,
    { rows: [METRICS], columns: ["shift"], totals: ["shift"], metrics: ["boxes", "pallets"] },
    1,
  ),
  sheet("by-customer", "Customers", 268, { rows: ["customer", "shift"], metrics: ["boxes"] }),
];

export const shifts: AuthoredDocument = {
  title: "Packed in a day",
  layouts: [newLayout("L1", "Day", [...buttons("packed", ["by-shift", "by-customer"]), ...sheets])],
};
