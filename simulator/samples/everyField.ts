/** The check of vans, with every control that the server knows: in fields, in a grid and in a window over the document. */
import type { TransactionInfo } from "../../src/grid/edit/_HasCellControls";
import type { ControlConfig } from "../../src/grid/edit/controls/DICConfig";
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Attribute, Metric, Table } from "../reports/table";
import { buttons, field, fieldControl, named, newLayout, numbered, offAndOn, TITLE } from "./forms";
import { population } from "./tables";

const MARKS = ["Bad", "Poor", "Fair", "Good", "Best"];
const countries = [...new Set(population.rows.map(({ country }) => country))].sort();
const pictures = ["up", "down"].map((v) => ({ v, n: `${location.origin}/pictures/${v}.svg` }));

interface Question {
  name: string;
  dic: ControlConfig;
  /** What each of the vans has there. */
  answers: readonly (string | number)[];
  /** Pixels of the field and of the column. */
  height?: number;
  width?: number;
}

const questions: Record<string, Question> = {
  driver: { name: "Driver", dic: { t: 1, dt: 9, req: true, ml: 40, ikn: true }, answers: ["Ada", "Ben", "Cleo"] },
  mail: {
    name: "E-mail",
    dic: { t: 1, dt: 9, vm: 2, ikn: true },
    answers: ["ada@work.example", "ben@work.example", ""],
    width: 160,
  },
  code: { name: "Code word", dic: { t: 1, dt: 9, psw: true }, answers: ["", "", ""] },
  distance: {
    name: "Kilometres",
    dic: { t: 1, dt: 6, emin: true, min: 0, ikn: true },
    answers: [48215.5, 1204, 90311.25],
  },
  service: { name: "Next service", dic: { t: 5, dt: 14 }, answers: ["3/9/2027", "4/12/2027", "11/2/2027"] },
  back: {
    name: "Back at",
    dic: { t: 5, dt: 16, ict: true },
    answers: ["2/3/2027 2:30:00 PM", "2/4/2027 9:00:00 AM", "2/3/2027 6:45:00 PM"],
    width: 190,
  },
  start: { name: "Starts at", dic: { t: 6, dt: 15, itv: 15 }, answers: ["6:15:00 AM", "1:30:00 PM", "6:00:00 AM"] },
  damage: {
    name: "Damage",
    dic: { t: 8, dt: 9, sp: true, pl: 30 },
    answers: ["A scratch on the left door", "A dent\nand a scratch\nat the back", ""],
    width: 190,
  },
  lights: { name: "Lights work", dic: { t: 2, dt: 1, stl: 0, vls: offAndOn }, answers: [1, 1, 0] },
  kit: { name: "First-aid kit", dic: { t: 2, dt: 1, stl: 1, vls: offAndOn }, answers: [1, 0, 1] },
  notes: {
    name: "Notes",
    dic: { t: 8, dm: 1, dt: 9 },
    answers: ["Winter tyres are on", "", ""],
    width: 180,
    height: 64,
  },
  country: {
    name: "Goes to",
    dic: { t: 3, st: 0, ipt: 1, dt: 9, vls: named(countries) },
    answers: ["France", "Italy", "Spain"],
  },
  fuel: {
    name: "Tank",
    dic: { t: 3, st: 1, ipt: 1, dt: 9, ipr: 3, vls: named(["Full", "Half", "Empty"]) },
    answers: ["Full", "Half", "Full"],
    width: 212,
  },
  load: { name: "Load in %", dic: { t: 4, ipt: 0, dt: 1, min: 0, max: 100, itv: 5 }, answers: [80, 35, 0] },
  cold: {
    name: "Degrees",
    // The server may send any of these numbers as a text.
    dic: { t: 4, dm: "1", ipt: 0, dt: 6, min: 0, max: 8, itv: 0.5 },
    answers: [4.5, 6, 2],
    width: 150,
  },
  costs: { name: "Costs go", dic: { t: 7, ipt: 1, dt: 9, vls: pictures }, answers: ["down", "up", "down"] },
  clean: {
    name: "Cleanness",
    dic: { t: 10, ipt: 1, dt: 1, stl: 0, vls: numbered(MARKS) },
    answers: [4, 3, 5],
    width: 170,
  },
  comfort: {
    name: "Comfort",
    dic: { t: 10, ipt: 1, dt: 1, stl: 1, vls: numbered(MARKS) },
    answers: [3, 2, 4],
    width: 170,
  },
  ride: {
    name: "Ride",
    dic: { t: 14, ipt: 1, dt: 1, vls: numbered(MARKS), mint: "worst", maxt: "best" },
    answers: [4, 4, 2],
    width: 200,
    height: 56,
  },
  boxes: { name: "Boxes", dic: { t: 12, dt: 1, min: 0, max: 99, itv: 1, ikn: true }, answers: [12, 7, 0], width: 130 },
  seal: { name: "Seal", dic: { t: 13, dt: 9 }, answers: ["40063813", "40063814", "40063815"] },
  // Phones have no such control, and say so.
  tyres: { name: "Tyres", dic: { t: 11, dt: 9 }, answers: ["Winter", "Summer", "Winter"] },
  signed: { name: "Signed", dic: { t: 9, dt: 9, sgl: true }, answers: ["", "", ""], width: 130, height: 56 },
};

/** Each question with its field below the one before, for that van. The server may have locked them. */
function newForm(prefix: string, van: number, top: number, width: number, isLocked = false): AuthoredUnit[] {
  const gap = 8;
  const nameWidth = 92;
  let y = top;
  return Object.entries(questions).flatMap(([k, { name, dic, answers, height = 40 }]) => {
    const at = y;
    y += height + gap;
    const shown = field(
      `${prefix}${k}`,
      [nameWidth + gap, at, width - nameWidth - 2 * gap, height],
      `${answers[van]}`,
      { n: name, ...fieldControl(dic) },
    );
    if (isLocked) shown.data = { ...shown.data, tta: 1 };
    return [field(`${prefix}${k}-name`, [gap, at + 12, nameWidth, 20], name, {}, { color: "#66737f" }), shown];
  });
}

const TO_DRAW = 9;
const NOT_ON_PHONES = 11;
/** Writes into the fields what the last van has there. */
const LAST_WEEK = `zorv://document?evt=2048258&txData=${Object.values(questions)
  .filter(({ dic }) => dic.t !== TO_DRAW && dic.t !== NOT_ON_PHONES)
  .map(({ name, answers }) => [name, answers[2]!].map(encodeURIComponent).join(","))
  .join(";")}`;

const heightOf = (units: AuthoredUnit[]) => Math.max(...units.map(({ at }) => at![1] + at![3])) + 8;

const isNumber = ([, { answers }]: [string, Question]) => typeof answers[0] === "number";
const columns = Object.entries(questions);
const forms = columns.filter((one) => !isNumber(one));
const figures = columns.filter(isNumber);
const van: Attribute = {
  id: "van",
  name: "Van",
  key: "id",
  forms: [
    { id: "name", name: "Van", source: "name" },
    ...forms.map(([id, { name, dic, width = 120 }]) => ({
      ...{ id, name, source: id, width, dt: dic.dt },
      // The raw values of dates are counts of days.
      ...(id === "service" && { type: 8 }),
    })),
  ],
};
const metrics = figures.map(([id, { name, width = 120 }]): Metric => ({ id, name, source: id, width, format: "0.##" }));
const vans: Table = {
  rows: ["Van 1", "Van 2", "Van 3"].map((name, at) => ({
    id: at,
    name,
    ...Object.fromEntries(columns.map(([id, { answers }]) => [id, answers[at]])),
  })),
  attributes: [van],
  metrics,
};
const txi: TransactionInfo = {
  sci: true,
  dic: {
    att: { van: Object.fromEntries(forms.map(([id, { dic }]) => [id, dic])) },
    mtx: Object.fromEntries(figures.map(([id, { dic }]) => [id, dic])),
  },
};

const ids = ["van", ...metrics.map(({ id }) => id)];

/** The answers for all vans of a table. */
const fleetOf = (k: string, top: number, table: Table, shape: Partial<Shape>): AuthoredUnit => ({
  k,
  t: T.GRID,
  at: [8, top, 344, 386 - top],
  defn: { txi },
  report: {
    k,
    title: "The fleet",
    visName: "",
    table,
    txi,
    shape: {
      rows: ["van"],
      formTitles: true,
      merged: true,
      metrics: metrics.map(({ id }) => id),
      actions: Object.fromEntries(ids.map((id) => [id, { bits: EDITABLE }])),
      ...shape,
    },
    grid: { lhv: 2 },
  },
});

const fleet = fleetOf("fleet", 56, vans, {
  // The last van is on its way.
  actions: Object.fromEntries(ids.map((id) => [id, { bits: EDITABLE, locked: ["h2;van"] }])),
});

/** Each depot has vans of the same names. */
const depots: Table = {
  ...vans,
  rows: ["North", "South"].flatMap((depot, at) =>
    Array.from({ length: 30 }, (_, id) => ({ ...vans.rows[(id + at) % 3], depot, id, name: `Van ${id + 1}` })),
  ),
  attributes: [van, { id: "depot", name: "Depot", key: "depot" }],
};
const depot: SampleSelector = {
  k: "depot",
  ckey: "depot",
  title: "Depot",
  style: SELECTOR_STYLES.BUTTON,
  attribute: "depot",
  more: { horiz: true, iwm: 1 },
};
const depotFleet = fleetOf("depot-fleet", 124, depots, {
  choices: { depot: { attribute: "depot", include: true, elements: ["hNorth;depot"] } },
});
depotFleet.report!.selectors = [depot];

const inWindow = newForm("second-", 1, 8, 300);
const second: AuthoredUnit = {
  k: "second",
  t: T.PANELSTACK,
  at: [0, 0, 320, 420],
  look: { ...TITLE, "background-color": "#ffffff" },
  defn: { ifw: true, ttl: "Van 2" },
  units: [
    {
      k: "second-panel",
      t: T.PANEL,
      look: { overflow: "auto", width: "300px", height: `${heightOf(inWindow)}px` },
      defn: { l: true },
      units: inWindow,
    },
  ],
};

const first = newForm("first-", 0, 56, 360);
const locked = newForm("last-", 2, 8, 360, true);
const keysOf = (units: AuthoredUnit[]) => units.filter(({ defn }) => defn?.txi).map(({ k }) => k);

export const everyField: AuthoredDocument = {
  title: "Every field",
  layouts: [
    newLayout(
      "L1",
      "Van 1",
      [
        ...buttons("first", [...keysOf(first), "second"]),
        field("second-link", [260, 10, 92, 20], "Van 2", { ifw: "second" }, { color: "#2768a2" }),
        field("as-last-week", [260, 32, 92, 20], "As last week", { url: LAST_WEEK }, { color: "#2768a2" }),
        ...first,
        second,
      ],
      heightOf(first),
    ),
    newLayout("L2", "All vans", [...buttons("fleet", ["fleet"]), fleet]),
    newLayout("L3", "Last week", locked, heightOf(locked)),
    newLayout("L4", "Vans of a depot", [
      ...buttons("depot", [depotFleet.k]),
      {
        k: depot.k,
        t: T.SELECTOR,
        at: [8, 56, 344, 60],
        look: { font: "14px Arial" },
        selector: [depotFleet.report!, depot],
      },
      depotFleet,
    ]),
  ],
};
