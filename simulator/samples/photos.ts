/** A document to which people add photos, each kind in a place of its own. The server keeps ten rows for each of them. */
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit, Place } from "../reports/authored";
import type { Table } from "../reports/table";
import { buttons, field, newLayout, TITLE } from "./forms";

/** Ten rows, or as many for each supplier. */
const newRows = (suppliers: readonly string[]): Table => ({
  rows: suppliers.flatMap((supplier) =>
    Array.from({ length: 10 }, (_, id) => ({ supplier, id, photo: "", note: "", taken: 0 })),
  ),
  attributes: [
    { id: "supplier", name: "Supplier", key: "supplier" },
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

export const uploader = (k: string, at: Place, title: string, suppliers = [""]): AuthoredUnit => ({
  k,
  t: T.QUIBVISUALIZATION,
  at,
  look: TITLE,
  defn: { ttl: title, tt: 2 },
  report: {
    k,
    title,
    visName: "AndroidPhotoUploaderStyle",
    table: newRows(suppliers),
    shape: { rows: ["row"], formTitles: true, metrics: ["taken"], only: [`h${suppliers[0]};supplier`] },
  },
});

export const photoDocument: AuthoredDocument = {
  title: "Photos of a delivery",
  layouts: [
    newLayout(
      "L1",
      "Delivery",
      [
        ...buttons("photos", ["goods", "papers"]),
        uploader("goods", [8, 64, 168, 150], "What is damaged"),
        uploader("papers", [184, 64, 168, 150], "The papers"),
      ],
      260,
    ),
    newLayout(
      "L2",
      "Handing in",
      [
        ...buttons("all", ["goods", "papers"]),
        field("thanks", [8, 64, 344, 40], "This submits the photos of what is damaged and of the papers.", {}),
      ],
      260,
    ),
  ],
};
