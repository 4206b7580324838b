/** Goods whose rows move, come and go with what people enter: the server sorts or filters them by the edited counts. */
import { FN, FNT } from "../../src/core/locale/exprCodes";
import { EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredLayout } from "../reports/authored";
import { EDITABLE } from "../reports/gridData";
import type { Shape } from "../reports/pivot";
import type { Table } from "../reports/table";
import { buttons, newLayout, TITLE } from "./forms";

const GOODS =
  "Adhesive,Bolts,Clamps,Dowels,Earplugs,Fuses,Gloves,Hinges,Inks,Jacks,Keys,Labels,Masks,Nails,Oil,Paint,Rope,Screws,Tape,Washers".split(
    ",",
  );

const table: Table = {
  rows: GOODS.map((name, id) => ({
    id,
    name,
    shelf: "ABCDE"[id % 5],
    count: 5 + ((id * 7) % 20) * 5,
    price: 2 + (id % 3),
  })),
  attributes: [
    { id: "goods", name: "Goods", key: "id", forms: [{ id: "name", name: "Goods", source: "name" }] },
    { id: "shelf", name: "Shelf", key: "shelf" },
  ],
  metrics: [
    { id: "count", name: "Counted", source: "count", format: "0" },
    { id: "worth", name: "Worth", source: ({ count, price }) => count * price, format: "#,##0" },
  ],
};

const dic = { mtx: { count: { t: 12, dt: 1, min: 0, max: 999, itv: 5, ikn: true } } };

/** A layout with one list of the goods. */
function list(k: string, ttl: string, shape: Partial<Shape>, txi: object = {}): AuthoredLayout {
  const actions = { count: { bits: EDITABLE } };
  return newLayout(k, ttl, [
    ...buttons(k, [`goods-${k}`]),
    {
      k: `goods-${k}`,
      t: T.GRID,
      at: [8, 60, 344, 520],
      look: TITLE,
      defn: { ttl, txi: { sci: true, tca: 0, dic, ...txi } },
      report: {
        k: `goods-${k}`,
        title: ttl,
        visName: "",
        table,
        grid: { lhv: 3 },
        shape: { rows: ["goods"], metrics: ["count", "worth"], merged: true, actions, ...shape },
      },
    },
  ]);
}

const most = [{ by: "count", descending: true }];
const few = {
  few: { metric: "count", include: true, condition: { f: FN.LESS, ft: FNT.DEF, constants: ["50"] } },
};

export const movingRows: AuthoredDocument = {
  title: "Goods by what is left of them",
  layouts: [
    list("most", "Most first", { sort: most }, { txar: true }),
    list("submitted", "Most first, once submitted", { sort: most }),
    list("few", "Less than fifty", { choices: few }, { txar: true }),
    list("blocks", "Most first, in blocks", { sort: most, block: { first: 1, count: 8 } }, { txar: true }),
    list("shelves", "By shelf", { rows: ["shelf", "goods"], sort: most, totals: ["goods"] }, { txar: true }),
  ],
};
