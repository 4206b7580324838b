/** A document to which people add photos, each kind in a place of its own. The server keeps ten rows for each of them. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { Table } from "../reports/table";

const newRows = (): Table => ({
  rows: Array.from({ length: 10 }, (_, id) => ({ id, photo: "", note: "", taken: 0 })),
  attributes: [
    {
      id: "row",
      name: "Row",
      key: "id",
      forms: [
        { id: "photo", name: "Photo", source: "photo" },
        { id: "note", name: "Note", source: "note" },
      ],
    },
  ],
  metrics: [{ id: "taken", name: "Taken", source: "taken", format: "0" }],
});

const TITLE = {
  ttl: { height: "28px", font: "bold 13px Arial", color: "#ffffff", "background-color": "#2768a2", padding: "0px 8px" },
  border: "1px solid #2768a2",
};

const uploader = (k: string, at: Place, title: string): AuthoredUnit => ({
  k,
  t: T.QUIBVISUALIZATION,
  at,
  look: TITLE,
  defn: { ttl: title, tt: 2 },
  report: {
    k,
    title,
    visName: "AndroidPhotoUploaderStyle",
    table: newRows(),
    shape: { rows: ["row"], formTitles: true, metrics: ["taken"] },
  },
});

const action = (k: string, aa: number, left: number, dpTxt: string): AuthoredUnit => ({
  k,
  t: T.SELECTOR,
  at: [left, 8, 110, 40],
  defn: { ct: "4", style: SELECTOR_STYLES.BUTTON, aa, dpTxt, ckey: k, tks: "goods\u001Epapers", fmts: {} },
});

export const photoDocument: AuthoredDocument = {
  title: "Photos of a delivery",
  layouts: [
    {
      k: "L1",
      n: "Delivery",
      width: 360,
      sections: [
        {
          k: "part",
          t: T.DETAILS,
          units: [
            {
              k: "body",
              t: T.SUBSECTION,
              look: { width: "360px", height: "260px" },
              units: [
                action("submit", 8, 8, "Submit"),
                action("discard", 4, 126, "Discard"),
                uploader("goods", [8, 64, 168, 150], "What is damaged"),
                uploader("papers", [184, 64, 168, 150], "The papers"),
              ],
            },
          ],
        },
      ],
    },
  ],
};
