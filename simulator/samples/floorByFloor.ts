/** The inspection of a building: each floor has what was found there before, however much that is, and a form for what is found now. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Table } from "../reports/table";
import { buttons, field, fieldControl, newLayout, TITLE } from "./forms";

const UPPER = ["First", "Second", "Third", "Fourth", "Fifth"];
/**
 * The order counts: the sections repeat in it, and the devices below take the first entry for the
 * cellar.
 */
const floors = ["Cellar", "Ground floor", ...UPPER.map((name) => `${name} floor`), "Attic"];
/** Most is found where people cook and eat. */
const found: Record<string, string> = {
  Cellar: "Two lamps are out.\nThe pump is loud.",
  "Ground floor": `Kitchen
The hood over the stove is full of grease, and so is its filter.
The door to the cold room closes by itself, and can't be opened from inside.
The switch beside the sink has no cover.
Three tiles are loose in front of the oven.
The blanket for fires hangs behind the fridge.
Dining room
Chairs stand in the way to the exit, as they did the year before.
The sign over the exit is dark.
The carpet has come off at the stairs.
A pane of the front door is cracked.
Toilets
The hand dryer has a loose cable.
The window can't be opened.`,
  "First floor": `Hall
The curtains hang over the heaters.
The doors to the balcony are locked, and nobody has a key.
Four lamps over the stage are out, and one of them hangs by its cable.
Boxes stand in front of the fire hose.
The handrail to the stage is loose.
Wardrobe
The smoke detector has no battery.
The door drags on the floor.
A shelf isn't fixed to the wall.
Store
Paint and thinner stand beside the fuse box.
The extinguisher was due in March.`,
  Attic: "Rain comes in beside the chimney.",
};
/**
 * "Cellar" becomes "hCellar;floor". The repeated section and the texts of each floor both use this
 * form, so they have to get it from here.
 */
const elementOf = (floor: string) => `h${floor};floor`;
/** A field that has a value of its own on each floor. */
const ownText = (unit: AuthoredUnit, textOf: (floor: string) => string): AuthoredUnit => ({
  ...unit,
  ownBy: { by: ["floor"], first: Object.fromEntries(floors.map((floor) => [elementOf(floor), textOf(floor)])) },
});

const devices: Table = {
  rows: floors.flatMap((floor, at) => {
    // The ids come from the full list before it is cut, so the fire hose has the id 1 on all
    // floors. The cellar keeps 1 and 2, the fire hose and the pump; the others keep 0 and 1. With
    // eight floors that makes 16 rows.
    const all = ["Extinguisher", "Fire hose", "Pump"].map((device, id) => ({ floor, id, device, code: "" }));
    // The cellar has others.
    return at ? all.slice(0, 2) : all.slice(1);
  }),
  attributes: [
    { id: "floor", name: "Floor", key: "floor" },
    {
      ...{ id: "device", name: "Device", key: "id" },
      forms: [
        { id: "name", name: "Device", source: "device", width: 130 },
        { id: "code", name: "Code", source: "code", width: 200 },
      ],
    },
  ],
  metrics: [],
};
/**
 * The path through device and code follows the ids of the attribute and its form above. When one
 * of them is renamed, this has to change too. Both the unit and its report get this object.
 */
const txi = { sci: true, dic: { att: { device: { code: { t: 13, dt: 9 } } } } };
const scanned: AuthoredUnit = {
  ...{ k: "devices", t: T.GRID, at: [8, 92, 344, 132], look: TITLE, defn: { txi, ttl: "Devices" } },
  report: {
    ...{ k: "devices", title: "Devices", visName: "", table: devices, txi },
    shape: { rows: ["device"], formTitles: true, merged: true, metrics: [], actions: { device: { bits: EDITABLE } } },
  },
};

const GREY = { color: "#66737f" };
/**
 * What is passed in look comes after the size and can replace it.
 */
const part = (k: string, height: number, units: AuthoredUnit[], look = {}, defn = {}): AuthoredUnit => ({
  ...{ k, t: T.SUBSECTION, units, defn },
  look: { width: "360px", height: `${height}px`, ...look },
});

/**
 * The text found before has a height of 0 in its place and none in its look, because it runs from
 * one line to fourteen below its heading. Floors that found doesn't list, such as the second, show
 * "Nothing". The key in ck is that of this same field.
 */
const floor: AuthoredUnit = {
  ...{ k: "floor", t: T.DETAILS, repeats: floors.map(elementOf) },
  units: [
    part(
      "before",
      56,
      [
        ownText(field("floor-name", [8, 8, 344, 20], "", {}, { font: "bold 16px Arial" }), (name) => name),
        ownText(
          field(
            "found-before",
            [8, 32, 344, 0],
            "",
            {},
            { ...GREY, height: undefined, padding: "0px 0px 8px", "white-space": "pre-wrap" },
          ),
          (name) => `Last year\n${found[name] ?? "Nothing"}`,
        ),
      ],
      { "background-color": "#eef2f6" },
      { vc: true, ck: { "found-before": 1 } },
    ),
    part("now", 236, [
      field("defect-name", [8, 20, 92, 20], "Defect", {}, GREY),
      ownText(
        field("defect", [100, 8, 252, 72], "", { n: "Defect", ...fieldControl({ t: 8, dm: 1, dt: 9 }) }),
        () => "",
      ),
      scanned,
    ]),
  ],
};

/**
 * The buttons name units of other sections by key: the defect and the devices of the floors, and
 * the signature of the footer. A button from 8 to 48 and a gap of 8 make the height of 56.
 */
const head = newLayout("L1", "Floors", buttons("floors", ["defect", scanned.k, "signature"]), 56);
const signature: AuthoredUnit = {
  ...{ k: "end", t: T.FOOTER },
  units: [
    part("end-1", 80, [
      field("signature-name", [8, 28, 92, 20], "Signature", {}, GREY),
      field("signature", [100, 8, 252, 64], "", { n: "Signature", ...fieldControl({ t: 9, dt: 9, sgl: true }) }),
    ]),
  ],
};

/**
 * The first layout keeps its key and name from head. The section with the buttons comes first,
 * then the floors, then the footer.
 */
export const floorByFloor: AuthoredDocument = {
  title: "Floor by floor",
  layouts: [
    { ...head, sections: [...head.sections, floor, signature] },
    newLayout("L2", "Rules", [
      field(
        "rules",
        [12, 12, 336, 60],
        "Write down what you see, also where it was there before.",
        {},
        { "white-space": "normal" },
      ),
    ]),
  ],
};
