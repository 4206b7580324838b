/** The report of an accident, which must tell all of it: the server refuses one with an answer missing. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Table } from "../reports/table";
import { buttons, field, fieldControl, named, newLayout, TITLE } from "./forms";

const HALLS = ["Hall A", "Hall B", "Ramp", "Yard"];
const questions: [name: string, height: number, dic: object][] = [
  ["Who tells it", 40, { t: 1, dt: 9, ml: 40, ikn: true }],
  ["When it was", 40, { t: 5, dt: 14 }],
  ["Where it was", 40, { t: 3, st: 0, ipt: 1, dt: 9, vls: named(HALLS) }],
  ["What happened", 150, { t: 8, dm: 1, dt: 9 }],
  ["Who was there", 40, { t: 8, dt: 9 }],
  ["What was done", 150, { t: 8, dm: 1, dt: 9 }],
  ["Who was called", 40, { t: 1, dt: 9, ml: 40, ikn: true }],
  ["What must change", 150, { t: 8, dm: 1, dt: 9 }],
  ["Who does it", 40, { t: 3, st: 1, ipt: 1, dt: 9, ipr: 2, vls: named(["We", "Others"]) }],
];

let end = 56;
const answers = questions.flatMap(([n, height, dic], at): AuthoredUnit[] => {
  const top = end;
  end += height + 8;
  return [
    field(`asked-${at}`, [8, top + 12, 104, 20], n, {}, { color: "#66737f" }),
    field(`told-${at}`, [116, top, 236, height], "", { n, ...fieldControl({ ...dic, req: true }) }),
  ];
});

const damages: Table = {
  rows: ["Forklift", "Rack", "Goods", "Gate", "Floor"].map((thing, id) => ({ id, thing, damage: "", costs: 0 })),
  attributes: [
    {
      id: "thing",
      name: "Thing",
      key: "id",
      forms: [
        { id: "name", name: "Thing", source: "thing", width: 90 },
        { id: "damage", name: "What it has", source: "damage", width: 130 },
      ],
    },
  ],
  metrics: [{ id: "costs", name: "Costs", source: "costs", format: "0", width: 120 }],
};
const txi = {
  sci: true,
  dic: {
    att: { thing: { damage: { t: 1, dt: 9, ml: 40, req: true, ikn: true } } },
    mtx: { costs: { t: 12, dt: 1, min: 0, max: 9900, itv: 100, ikn: true } },
  },
};
const damaged: AuthoredUnit = {
  k: "damaged",
  t: T.GRID,
  at: [8, 56, 344, 300],
  look: TITLE,
  defn: { txi, ttl: "What was damaged" },
  report: {
    k: "damaged",
    title: "What was damaged",
    visName: "",
    table: damages,
    txi,
    shape: {
      rows: ["thing"],
      formTitles: true,
      merged: true,
      metrics: ["costs"],
      actions: { thing: { bits: EDITABLE }, costs: { bits: EDITABLE } },
    },
  },
};

/** The buttons of the first layout have no targets: they send all of it. */
export const accident: AuthoredDocument = {
  title: "Report of an accident",
  layouts: [
    newLayout("L1", "Accident", [...buttons("accident", []), ...answers], end),
    newLayout("L2", "Damage", [...buttons("damage", ["damaged"]), damaged]),
  ],
};
